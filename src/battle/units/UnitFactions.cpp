/*
 * Turns factions, roles and immunities into picture names and translation keys, and converts
 * factions between names, lists and bitmaps. A row's index in a table is the number of its enum
 * value, so lookups go by number and name searches turn the found index back into an enum. Rows
 * must therefore stay in the order of the enums in the header.
 */
#include "battle/units/UnitFactions.h"

#include <algorithm>

#include "base/Text.h"
#include "content/I18n.h"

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

// ImmunityTypes starts at 1, so row 0 belongs to no type: it keeps STUN on row 1 and is what RowOf
// gives for a number outside the table.
constexpr std::array<std::string_view, 12> kImmunities{
    "",
    "immunity_stun",
    "immunity_mindcontrol",
    "immunity_freeze",
    "immunity_burn",
    "immunity_plague",
    "immunity_force",
    "immunity_slow",
    "immunity_fear",
    "immunity_demoralize",
    "immunity_charm",
    "immunity_teleport",
};

/// The row of that number in a table; the first row for a number that has none.
template <class Row, size_t Count, class Number>
const Row& RowOf(const std::array<Row, Count>& table, Number number) {
    // A negative number wraps to a huge size_t, so one comparison covers both ends: for the
    // immunities, -1 and 12 both give row 0.
    const auto place = static_cast<size_t>(number);
    return table[place < Count ? place : 0];
}

}  // namespace

std::string UnitFactionHelpers::UnitFactionToLocalizationString(UnitTypes faction) {
    const auto number = static_cast<size_t>(faction);
    return number < kFactions.size() ? std::string(kFactions[number].nameKey) : "";
}

std::string UnitFactionHelpers::UnitFactionBitmapToLocalizedString(int bitmap) {
    std::vector<UnitTypes> factions;
    // This overload sorts by number, so bitmap 10 (bits 1 and 3) names NATURE before CHAOS,
    // although screens list CHAOS first.
    UnrollFactionBitmapIntoIndividualFactions(bitmap, factions);
    std::vector<std::string> names;
    for (const UnitTypes faction : factions)
        names.push_back(I18n::Translate(UnitFactionToLocalizationString(faction)));
    return Join(names, "/");
}

std::string UnitFactionHelpers::UnitFactionToUnitFactionSpriteFrameName(UnitTypes faction) {
    return std::string(RowOf(kFactions, faction).picture);
}

std::vector<UnitTypes> UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(int bitmap) {
    // Starting from UnitFactionOrder gives the screens' order without sorting. ETHEREAL isn't in
    // it, so bit 4 is ignored.
    std::vector<UnitTypes> factions(UnitFactionOrder.begin(), UnitFactionOrder.end());
    std::erase_if(factions,
                  [&](UnitTypes faction) { return !DoesFactionBitmapIncludeFaction(bitmap, faction); });
    return factions;
}

void UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(int bitmap,
                                                                   std::vector<UnitTypes>& factions) {
    factions = UnrollFactionBitmapIntoIndividualFactions(bitmap);
    std::ranges::sort(factions);
}

// Sets one bit per number: {0, 3} gives 1 | 8 = 9, duplicates change nothing and an empty list
// gives 0. The mask keeps the shift within 0 to 31.
int UnitFactionHelpers::FormatBitMapFromUnitTypeInts(const std::vector<int>& factions) {
    uint32_t bitmap = 0;
    for (const int faction : factions)
        bitmap |= 1u << (faction & 31);
    return static_cast<int>(bitmap);
}

// The distance from the first row is the faction's number: "Construct" is found at row 2.
UnitTypes UnitFactionHelpers::GetUnitFactionID(std::string_view name) {
    const auto* faction = std::ranges::find(kFactions, name, &Faction::name);
    return faction == kFactions.end() ? UnitTypes::ORDER
                                      : static_cast<UnitTypes>(faction - kFactions.begin());
}

// Empty for an unknown name, so a caller can tell that from "tank", which GetUnitRoleFromString
// can't.
std::optional<UnitRoles> UnitRoleHelpers::FindRole(std::string_view name) {
    const auto* role = std::ranges::find(kRoles, name, &Role::name);
    if (role == kRoles.end()) return std::nullopt;
    return static_cast<UnitRoles>(role - kRoles.begin());
}

std::string UnitRoleHelpers::GetUISpriteFrameNameForRoleEnum(UnitRoles role) {
    return std::string(RowOf(kRoles, role).picture);
}

std::string UnitRoleHelpers::GeTranslationKeyForRoleEnum(UnitRoles role) {
    return std::string(RowOf(kRoles, role).nameKey);
}

// Sorts the caller's own list in place by falling number: TANK, SUPPORT, DAMAGE_MELEE becomes
// SUPPORT, DAMAGE_MELEE, TANK.
std::vector<UnitRoles>& UnitRoleHelpers::SortUnitRolesForDisplayOnUI(std::vector<UnitRoles>& roles) {
    std::ranges::sort(roles, std::greater());
    return roles;
}

std::string UnitDebuffImmunities::GetUIElementForImmunityType(ImmunityTypes type) {
    return std::string(RowOf(kImmunities, type));
}

}  // namespace Brindlemark
