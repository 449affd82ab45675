#include "battle/units/UnitFactions.h"

#include <array>

#include "content/I18n.h"
#include "framework/SortingAlgorithms.h"

namespace Brindlemark {

namespace {

struct Faction {
    std::string_view name, nameKey, picture;
};
constexpr std::array<Faction, 5> kFactions{{
    {"Order", "faction_human", "faction_icon_order"},
    {"Nature", "faction_beast", "faction_icon_nature"},
    {"Construct", "faction_construct", "faction_icon_construct"},
    {"Chaos", "faction_undead", "faction_icon_chaos"},
    {"Ethreal", "", "faction_icon_order"},
}};

struct Role {
    std::string_view name, picture, nameKey;
};
constexpr std::array<Role, 4> kRoles{{
    {"tank", "unitclass_icon_tank", "unitrole_tank"},
    {"damageMelee", "unitclass_icon_melee", "unitrole_melee"},
    {"damageRanged", "unitclass_icon_ranged", "unitrole_ranged"},
    {"support", "unitclass_icon_support", "unitrole_support"},
}};

constexpr std::array<std::string_view, 11> kImmunities{
    "immunity_stun",  "immunity_mindcontrol", "immunity_freeze",     "immunity_burn",  "immunity_plague",   "immunity_force",
    "immunity_slow", "immunity_fear",        "immunity_demoralize", "immunity_charm", "immunity_teleport"};

/// The first one for a number that doesn't exist.
template <class Table, class Number>
const auto& RowOf(const Table& table, Number number) {
    const auto place = static_cast<size_t>(number);
    return table[place < table.size() ? place : 0];
}

}  // namespace

std::string UnitFactionHelpers::UnitFactionToLocalizationString(UnitTypes faction) {
    const auto number = static_cast<size_t>(faction);
    return number < kFactions.size() ? std::string(kFactions[number].nameKey) : std::string();
}

std::string UnitFactionHelpers::UnitFactionBitmapToLocalizedString(int bitmap) {
    std::string text;
    for (int faction = 0; faction < FACTION_AMOUNT; ++faction) {
        if (!DoesFactionBitmapIncludeFaction(bitmap, faction)) continue;
        if (!text.empty()) text += "/";
        text += I18n::Translate(UnitFactionToLocalizationString(static_cast<UnitTypes>(faction)));
    }
    return text;
}

std::string UnitFactionHelpers::UnitFactionToUnitFactionSpriteFrameName(UnitTypes faction) {
    return std::string(RowOf(kFactions, faction).picture);
}

std::vector<UnitTypes> UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(int bitmap) {
    std::vector<UnitTypes> factions;
    for (const UnitTypes faction : {UnitTypes::ORDER, UnitTypes::CHAOS, UnitTypes::NATURE, UnitTypes::CONSTRUCT})
        if (DoesFactionBitmapIncludeFaction(bitmap, faction)) factions.push_back(faction);
    return factions;
}

int UnitFactionHelpers::FormatBitMapFromUnitTypeInts(const std::vector<int>& factions) {
    uint32_t bitmap = 0;
    for (const int faction : factions)
        bitmap |= 1u << (faction & 31);
    return static_cast<int>(bitmap);
}

UnitTypes UnitFactionHelpers::GetUnitFactionID(std::string_view name) {
    for (size_t i = 0; i < kFactions.size(); ++i)
        if (kFactions[i].name == name) return static_cast<UnitTypes>(i);
    return UnitTypes::ORDER;
}

UnitRoles UnitRoleHelpers::GetUnitRoleFromString(std::string_view name) {
    for (size_t i = 0; i < kRoles.size(); ++i)
        if (kRoles[i].name == name) return static_cast<UnitRoles>(i);
    return UnitRoles::TANK;
}

bool UnitRoleHelpers::IsRole(std::string_view name) {
    return std::ranges::find(kRoles, name, &Role::name) != kRoles.end();
}

std::string UnitRoleHelpers::GetUISpriteFrameNameForRoleEnum(UnitRoles role) {
    return std::string(RowOf(kRoles, role).picture);
}

std::string UnitRoleHelpers::GeTranslationKeyForRoleEnum(UnitRoles role) {
    return std::string(RowOf(kRoles, role).nameKey);
}

std::vector<UnitRoles>& UnitRoleHelpers::SortUnitRolesForDisplayOnUI(std::vector<UnitRoles>& roles) {
    SortingAlgorithms::InsertionSort(roles, 0, static_cast<int>(roles.size()) - 1,
                                     [](UnitRoles a, UnitRoles b) { return a > b; });
    return roles;
}

std::string UnitDebuffImmunities::GetUIElementForImmunityType(ImmunityTypes type) {
    const auto place = static_cast<size_t>(type) - 1;
    return place < kImmunities.size() ? std::string(kImmunities[place]) : std::string();
}

}  // namespace Brindlemark
