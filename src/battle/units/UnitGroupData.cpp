/*
 * Turns a unit group record into the values that battles and screens read, and orders and splits
 * lists of such groups. The constructor copies the plain fields, replaces an unknown formation and
 * reduces tome classes to slot types, then parses factions, roles and level entries. Group sizes
 * are looked up through a tier that comes from the shared upgrade config, not by the level itself.
 * The sorting half holds no state: its comparisons give three-way results that can be chained as
 * tiebreakers, and its splits hand a title and a test to one template.
 */
#include "battle/units/UnitGroupData.h"

#include <algorithm>
#include <limits>

#include "base/Numbers.h"
#include "base/Walk.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "framework/Debug.h"

namespace Brindlemark {

namespace {

// The match is exact, so a word in another case also ends as "line" with a warning.
std::string KnownFormation(const Data::UnitGroupDataObject& data) {
    for (const char* formation : {"line", "unevenLine", "looseCircle"}) {
        if (data.formation == formation) return formation;
    }
    Debug::LogWarning("Unit group " + data.name + " stands in a line: unknown formation " + data.formation);
    return "line";
}

// Unknown classes and repeats are dropped, so a slot with only unknown classes ends up empty and
// counts as one that takes nothing. The sort gives enum order, whatever order the record has.
std::vector<UnitGroupData::TOME_TYPE> SlotTypes(const std::vector<std::string>& tomeClasses) {
    std::vector<UnitGroupData::TOME_TYPE> types;
    for (const std::string& tomeClass : tomeClasses) {
        const UnitGroupData::TOME_TYPE type = UnitGroupData::GetSlotTypeForString(tomeClass);
        if (type != UnitGroupData::TOME_TYPE::NONE && std::ranges::count(types, type) == 0)
            types.push_back(type);
    }
    std::ranges::sort(types);
    return types;
}

}  // namespace

// Members are initialised in the order of the header, not of this list. HasTag reads tags, so tags
// must stay declared before ignoreLevelSaving.
UnitGroupData::UnitGroupData(const Data::UnitGroupDataObject& data)
    : name(data.name),
      unitName(data.unitName),
      rarity(data.rarity),
      unlockRank(data.unlockRank),
      formation(KnownFormation(data)),
      cost(data.Cost()),
      isLive(data.isLive),
      tags(data.tags),
      displayOrder(data.displayOrder),
      ignoreLevelSaving(HasTag("ignoreLevelSaving")),
      customPool(data.customPool),
      unitSet(data.unitSet),
      isRequestable(data.isRequestable),
      m_slotTomeTypes{SlotTypes(data.slot1Tomes), SlotTypes(data.slot2Tomes), SlotTypes(data.slot3Tomes),
                      SlotTypes(data.slot4Tomes)} {
    ParseFactionsAndRoles(data);
    ParseLevelInfos(data);
}

void UnitGroupData::ParseFactionsAndRoles(const Data::UnitGroupDataObject& data) {
    if (data.unitMultiFactions.IsNull()) {
        unitFactionBitmap = UnitFactionHelpers::FormatBitMapFromUnitTypeInts({data.unitFaction});
    } else {
        // The place in this list is the bit number, so the list must follow the faction numbers
        // and hold at least FACTION_AMOUNT words. A record with "order" and "construct" gives 1 |
        // 4 = 5.
        constexpr std::string_view kFactions[] = {"order", "nature", "construct", "chaos"};
        for (int faction = 0; faction < UnitFactionHelpers::FACTION_AMOUNT; ++faction) {
            if (std::ranges::count(data.unitMultiFactions, kFactions[faction]))
                unitFactionBitmap |= 1 << faction;
        }
    }
    for (const auto& word : Backwards(data.roles)) {
        if (const auto role = UnitRoleHelpers::FindRole(word)) unitRoles.push_back(*role);
    }
}

void UnitGroupData::ParseLevelInfos(const Data::UnitGroupDataObject& data) {
    for (const Ref<Data::UnitParameterDataObject>& parameter : data.parameters) {
        if (!parameter) continue;
        const std::string* text = parameter->parameters.Find("unitCount");
        // A missing unitCount is read as "1", which parses, so count can only be empty when text
        // points at something. That is why the warning may dereference it.
        const std::optional<int> count = ParseInt32(text ? *text : "1");
        if (!count) Debug::LogWarning("Unit group " + name + " has one unit: no number: " + *text);
        groupInfos.push_back({parameter->level, count.value_or(1)});
    }
    if (groupInfos.empty()) {
        Debug::LogWarning("Unit group " + name + " has one unit: no levels are defined");
        groupInfos.push_back({1, 1});
    }
    // GetLevelInfo needs the highest tier at the back. Being stable, the sort keeps the record's
    // order among entries of one level, of which GetLevelInfo finds the first.
    std::ranges::stable_sort(groupInfos, {}, &GroupLevelInfo::level);
}

// Counts the scaling levels that the given level has reached and looks for the entry with that
// tier. With scaling levels 1, 10 and 20, level 15 gives tier 2. Below the first one, or without a
// config, the tier is 1.
GroupLevelInfo UnitGroupData::GetLevelInfo(int level) const {
    if (groupInfos.empty()) return {1, 1};
    int tier = 0;
    if (const Data::UnitUpgradeConfigDataObject* config = GameConfig::m_unitUpgradeConfigData) {
        for (const int tierLevel : config->unitGroupSizeScalingLevels) {
            // Stopping here relies on the config listing its levels in rising order.
            if (tierLevel > level) break;
            ++tier;
        }
    }
    // The tier must match exactly, or the last entry is used: with entries 1 and 2, tier 4 gives
    // entry 2.
    const auto info = std::ranges::find(groupInfos, std::max(tier, 1), &GroupLevelInfo::level);
    return info == groupInfos.end() ? groupInfos.back() : *info;
}

bool UnitGroupData::HasTag(std::string_view tag) const {
    return std::ranges::count(tags, tag) > 0;
}

int UnitGroupData::NumberOfValidSkillSlots() const {
    return static_cast<int>(m_slotTomeTypes.size() -
                            std::ranges::count(m_slotTomeTypes, std::vector<TOME_TYPE>{}));
}

std::vector<UnitGroupData::TOME_TYPE> UnitGroupData::GetSlotTypesForAllSlots() const {
    std::vector<TOME_TYPE> all;
    // The count serves as an end index, which needs the empty slots to be the last ones. A gap
    // would hide the filled slots behind it.
    for (int slot = 0; slot < NumberOfValidSkillSlots(); ++slot) {
        for (const TOME_TYPE type : GetSlotTypesForIndex(slot)) {
            if (std::ranges::count(all, type) == 0) all.push_back(type);
        }
    }
    return all;
}

// The cast keeps the number, so TOME_TYPE has to list its values in the order that SlotTypeOf
// uses.
UnitGroupData::TOME_TYPE UnitGroupData::GetSlotTypeForString(std::string_view tomeClass) {
    return static_cast<TOME_TYPE>(Data::TomeDataObject::SlotTypeOf(tomeClass));
}

// --- For the screens

namespace {

// Compares instead of subtracting, since a difference could overflow: UnlockProgress can return
// the largest int.
ComparisonResult Ascending(int a, int b) {
    return a < b ? ComparisonResult::LESS : a == b ? ComparisonResult::EQUAL : ComparisonResult::MORE;
}

int RarityNumber(const UnitGroupData& group) {
    return group.rarity == ItemKinds::GOLD ? 2 : group.rarity == ItemKinds::SILVER ? 1 : 0;
}

// A group without a saga encounter gets the largest int, which puts it last and makes such groups
// equal to each other.
int UnlockProgress(const UnitGroupData& group) {
    const SagaEncounterConfig* encounter = GameConfig::m_sagaConfig.GetSagaEncounterConfig(group.name);
    return encounter ? Data::SagaConfig::CreateProgressValue(encounter->Position())
                     : std::numeric_limits<int>::max();
}

// The test decides which entries are copied in. A category that ends up empty is still returned
// with its title.
template <class BelongsTo>
UnitInventoryCategory Category(std::string_view titleKey, const UnitGroupSorting::Inventory& all,
                               const BelongsTo& belongs) {
    UnitInventoryCategory category{std::string(titleKey), true, {}};
    for (const auto& unit : Backwards(all)) {
        if (belongs(*unit.group)) category.categoryContent.push_back(unit);
    }
    return category;
}

}  // namespace

ComparisonResult UnitGroupSorting::SortGroupsBasedOnCost(const UnitGroupData* a, const UnitGroupData* b) {
    return Ascending(a->cost, b->cost);
}

ComparisonResult UnitGroupSorting::SortGroupsBasedOnSortOrder(const UnitGroupData* a,
                                                              const UnitGroupData* b) {
    return Ascending(a->displayOrder, b->displayOrder);
}

ComparisonResult UnitGroupSorting::SortGroupsBasedUnlockLevel(const UnitGroupData* a,
                                                              const UnitGroupData* b) {
    return Ascending(UnlockProgress(*a), UnlockProgress(*b));
}

ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringAvailability(const Entry& a, const Entry& b) {
    return Ascending(static_cast<int>(a.status), static_cast<int>(b.status));
}

ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringSheetOrder(const Entry& a, const Entry& b) {
    return Ascending(a.group->displayOrder, b.group->displayOrder);
}

// Compares the bitmaps as plain numbers, so a group of the first two factions (1 | 2 = 3) comes
// before one of the third alone (4).
ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringFaction(const Entry& a, const Entry& b) {
    return Ascending(a.group->unitFactionBitmap, b.group->unitFactionBitmap);
}

ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringRarity(const Entry& a, const Entry& b) {
    return Ascending(RarityNumber(*a.group), RarityNumber(*b.group));
}

void UnitGroupSorting::RemoveUnitsWhichAreNotLiveFromList(Groups& list) {
    std::erase_if(list, [](const UnitGroupData* group) { return !group->isLive; });
}

void UnitGroupSorting::SortUnitList(Groups& list) {
    RemoveUnitsWhichAreNotLiveFromList(list);
    constexpr std::array kComparisons{&SortGroupsBasedOnCost, &SortGroupsBasedOnSortOrder};
    // The size is cast before 1 is taken off, so an empty list passes -1 as its last index and not
    // a wrapped unsigned value.
    SortingAlgorithms::QuickSortWithTiebreakers(list, 0, static_cast<int>(list.size()) - 1, kComparisons);
}

UnitGroupSorting::Categories UnitGroupSorting::SplitInventoryIntoOneMasterList(const Inventory& all) {
    return {Category("all_units_category_header", all, [](const UnitGroupData&) { return true; })};
}

UnitGroupSorting::Categories UnitGroupSorting::TakeWholeUnitInventory(const Inventory& all) {
    Categories categories{Category("", all, [](const UnitGroupData&) { return true; })};
    categories[0].createHeader = false;
    return categories;
}

// A group whose rarity is none of the three words is left out of the result.
UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToRarity(const Inventory& all) {
    Categories categories;
    for (const std::string_view rarity : {ItemKinds::BRONZE, ItemKinds::SILVER, ItemKinds::GOLD}) {
        categories.push_back(
            Category(ItemKinds::GetRarityNameForRarityMedal(rarity), all,
                     [rarity](const UnitGroupData& group) { return group.rarity == rarity; }));
    }
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToUnitRoles(const Inventory& all) {
    constexpr std::pair<const char*, UnitRoles> kTitles[] = {
        {"inventory_header_melee_damage", UnitRoles::DAMAGE_MELEE},
        {"inventory_header_ranged_damage", UnitRoles::DAMAGE_RANGED},
        {"inventory_header_tank", UnitRoles::TANK},
        {"inventory_header_support", UnitRoles::SUPPORT}};
    Categories categories;
    for (const auto& title : kTitles) {
        // Holding title by reference is enough, because Category calls the test only before it
        // returns. A group without any of the four roles is in no category.
        categories.push_back(Category(title.first, all, [&title](const UnitGroupData& group) {
            return std::ranges::count(group.unitRoles, title.second) > 0;
        }));
    }
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToFaction(const Inventory& all) {
    Categories categories;
    for (const UnitTypes faction : UnitFactionHelpers::UnitFactionOrder) {
        categories.push_back(Category(UnitFactionHelpers::UnitFactionToLocalizationString(faction), all,
                                      [faction](const UnitGroupData& group) {
                                          return UnitFactionHelpers::DoesFactionBitmapIncludeFaction(
                                              group.unitFactionBitmap, faction);
                                      }));
    }
    return categories;
}

}  // namespace Brindlemark
