#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brindlemark {

/// The factions. A bitmap of them has bit n for faction n.
enum class UnitTypes { ORDER, NATURE, CONSTRUCT, CHAOS, ETHEREAL };

class UnitFactionHelpers {
  public:
    /// Without the ethereal one, which units only join in battles.
    static constexpr int FACTION_AMOUNT = 4;
    /// As screens list them.
    static constexpr std::array UnitFactionOrder{UnitTypes::ORDER, UnitTypes::CHAOS, UnitTypes::NATURE,
                                                 UnitTypes::CONSTRUCT};

    /// The key of its name; "" for the ethereal one.
    static std::string UnitFactionToLocalizationString(UnitTypes faction);
    /// "Order/Chaos" in the player's language.
    static std::string UnitFactionBitmapToLocalizedString(int bitmap);
    static std::string UnitFactionToUnitFactionSpriteFrameName(UnitTypes faction);

    /// In the order of the screens.
    static std::vector<UnitTypes> UnrollFactionBitmapIntoIndividualFactions(int bitmap);
    /// Replaces the list, in the order of the factions' numbers.
    static void UnrollFactionBitmapIntoIndividualFactions(int bitmap, std::vector<UnitTypes>& factions);
    static bool IsThereOverlapInFactionBitmaps(int a, int b) { return (a & b) > 0; }
    static bool DoesFactionBitmapIncludeFaction(int bitmap, int faction) {
        return IsThereOverlapInFactionBitmaps(bitmap, static_cast<int>(1u << (faction & 31)));
    }
    static bool DoesFactionBitmapIncludeFaction(int bitmap, UnitTypes faction) {
        return DoesFactionBitmapIncludeFaction(bitmap, static_cast<int>(faction));
    }
    static int FormatBitMapFromUnitTypeInts(const std::vector<int>& factions);
    /// As effects name them: "Order", "Nature", "Construct", "Chaos", "Ethreal". ORDER for any other name.
    static UnitTypes GetUnitFactionID(std::string_view name);
};

/// What a unit group is good for.
enum class UnitRoles { TANK, DAMAGE_MELEE, DAMAGE_RANGED, SUPPORT };

class UnitRoleHelpers {
  public:
    /// As records name them: "tank", "damageMelee", "damageRanged", "support".
    static std::optional<UnitRoles> FindRole(std::string_view name);
    /// TANK for an unknown name.
    static UnitRoles GetUnitRoleFromString(std::string_view name) {
        return FindRole(name).value_or(UnitRoles::TANK);
    }
    static std::string GetUISpriteFrameNameForRoleEnum(UnitRoles role);
    static std::string GeTranslationKeyForRoleEnum(UnitRoles role);
    /// From support down to tank. Answers the list.
    static std::vector<UnitRoles>& SortUnitRolesForDisplayOnUI(std::vector<UnitRoles>& roles);
};

/// What some unit groups can't be harmed by.
enum class ImmunityTypes {
    STUN = 1,
    MINDCONTROL,
    FREEZE,
    BURN,
    PLAGUE,
    FORCE,
    SLOW,
    FEAR,
    DEMORALIZED,
    CHARM,
    TELEPORT
};

class UnitDebuffImmunities {
  public:
    static std::string GetUIElementForImmunityType(ImmunityTypes type);
    /// The text's key is named like the picture.
    static std::string GetTranslationKeyForImmunityType(ImmunityTypes type) {
        return GetUIElementForImmunityType(type);
    }
};

}  // namespace Brindlemark
