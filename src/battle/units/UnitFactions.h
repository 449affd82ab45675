#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Brindlemark {

/// The factions. Bit masks of them have bit n for faction n.
enum class UnitTypes { ORDER, NATURE, CONSTRUCT, CHAOS, ETHEREAL };

class UnitFactionHelpers {
  public:
    static constexpr int FACTION_AMOUNT = 4;  ///< without the ethereal one, which no unit group belongs to

    /// The key of its name; empty for the ethereal one.
    static std::string UnitFactionToLocalizationString(UnitTypes faction);
    /// "Order/Chaos", in the player's language.
    static std::string UnitFactionBitmapToLocalizedString(int bitmap);
    static std::string UnitFactionToUnitFactionSpriteFrameName(UnitTypes faction);
    /// In the order in which screens list them.
    static std::vector<UnitTypes> UnrollFactionBitmapIntoIndividualFactions(int bitmap);
    static bool IsThereOverlapInFactionBitmaps(int a, int b) { return (a & b) > 0; }
    static bool DoesFactionBitmapIncludeFaction(int bitmap, int faction) {
        return static_cast<int>(static_cast<unsigned>(bitmap) & 1u << (faction & 31)) > 0;
    }
    static bool DoesFactionBitmapIncludeFaction(int bitmap, UnitTypes faction) {
        return DoesFactionBitmapIncludeFaction(bitmap, static_cast<int>(faction));
    }
    static int FormatBitMapFromUnitTypeInts(const std::vector<int>& factions);
    static UnitTypes GetUnitFactionID(std::string_view name);
};

enum class UnitRoles { TANK, DAMAGE_MELEE, DAMAGE_RANGED, SUPPORT };

class UnitRoleHelpers {
  public:
    static UnitRoles GetUnitRoleFromString(std::string_view name);
    static bool IsRole(std::string_view name);
    static std::string GetUISpriteFrameNameForRoleEnum(UnitRoles role);
    static std::string GeTranslationKeyForRoleEnum(UnitRoles role);
    static std::vector<UnitRoles>& SortUnitRolesForDisplayOnUI(std::vector<UnitRoles>& roles);
};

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
    TELEPORT,
};

class UnitDebuffImmunities {
  public:
    /// The picture and the text's key have the same name.
    static std::string GetUIElementForImmunityType(ImmunityTypes type);
    static std::string GetTranslationKeyForImmunityType(ImmunityTypes type) {
        return GetUIElementForImmunityType(type);
    }
};

}  // namespace Brindlemark
