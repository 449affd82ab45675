#include "battle/units/UnitGroupData.h"

#include <limits>

#include "base/Log.h"
#include "base/Numbers.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Units.h"

namespace Brindlemark {

UnitGroupData::UnitGroupData(const Data::UnitGroupDataObject& data)
    : name(data.name),
      unitName(data.unitName),
      rarity(data.rarity),
      unlockRank(data.unlockRank),
      formation(data.formation),
      cost(data.Cost()),
      isLive(data.isLive),
      tags(data.tags),
      displayOrder(data.displayOrder),
      ignoreLevelSaving(HasTag("ignoreLevelSaving")),
      customPool(data.customPool),
      unitSet(data.unitSet),
      isRequestable(data.isRequestable) {
    if (data.unitMultiFactions) {
        constexpr std::string_view kNames[] = {"order", "nature", "construct", "chaos"};
        for (int faction = 0; faction < UnitFactionHelpers::FACTION_AMOUNT; ++faction)
            if (std::ranges::find(*data.unitMultiFactions, kNames[faction]) != data.unitMultiFactions->end())
                unitFactionBitmap |= 1 << faction;
    } else {
        unitFactionBitmap = 1 << (data.unitFaction & 31);
    }
    for (size_t i = data.roles.size(); i-- > 0;)
        if (UnitRoleHelpers::IsRole(data.roles[i]))
            unitRoles.push_back(UnitRoleHelpers::GetUnitRoleFromString(data.roles[i]));

    for (const Ref<Data::UnitParameterDataObject>& parameter : data.parameters) {
        const std::string* count = parameter->parameters.Find(UNIT_COUNT);
        const std::optional<int> parsed = count ? ParseInt32(*count) : 1;
        if (!parsed) LogWarning("unit group " + name + " has no number for its unitCount: " + *count);
        groupInfos.push_back({parameter->level, parsed.value_or(1)});
    }
    std::ranges::stable_sort(groupInfos, {}, &GroupLevelInfo::level);

    const std::vector<std::string>* slots[] = {&data.slot1Tomes, &data.slot2Tomes, &data.slot3Tomes, &data.slot4Tomes};
    for (size_t slot = 0; slot < MAX_NUMBER_OF_SLOTS; ++slot)
        for (size_t type = 0; type < TOME_STRINGS.size(); ++type)
            if (std::ranges::find(*slots[slot], TOME_STRINGS[type]) != slots[slot]->end())
                m_slotTomeTypes[slot].push_back(static_cast<TOME_TYPE>(type));
}

GroupLevelInfo UnitGroupData::GetLevelInfo(int level) const {
    if (groupInfos.empty()) return {1, 1};
    int tier = 0;
    if (const Data::UnitUpgradeConfigDataObject* config = GameConfig::m_unitUpgradeConfigData) {
        for (const int scalingLevel : config->unitGroupSizeScalingLevels) {
            if (scalingLevel > level) break;
            ++tier;
        }
    }
    const auto found = std::ranges::find(groupInfos, std::max(tier, 1), &GroupLevelInfo::level);
    return found == groupInfos.end() ? groupInfos.back() : *found;
}

bool UnitGroupData::HasTag(std::string_view tag) const {
    return std::ranges::find(tags, tag) != tags.end();
}

int UnitGroupData::NumberOfValidSkillSlots() const {
    return static_cast<int>(std::ranges::count_if(m_slotTomeTypes, [](const auto& types) { return !types.empty(); }));
}

std::vector<UnitGroupData::TOME_TYPE> UnitGroupData::GetSlotTypesForAllSlots() const {
    std::vector<TOME_TYPE> all;
    for (int slot = 0; slot < NumberOfValidSkillSlots(); ++slot)
        for (const TOME_TYPE type : GetSlotTypesForIndex(slot))
            if (std::ranges::find(all, type) == all.end()) all.push_back(type);
    return all;
}

UnitGroupData::TOME_TYPE UnitGroupData::GetSlotTypeForString(std::string_view typeName) {
    return static_cast<TOME_TYPE>(std::ranges::find(TOME_STRINGS, typeName) - TOME_STRINGS.begin());
}

namespace {

ComparisonResult Ascending(int a, int b) {
    return a < b ? ComparisonResult::LESS : a == b ? ComparisonResult::EQUAL : ComparisonResult::MORE;
}

int RarityNumber(const UnitGroupData& group) {
    return group.rarity == "gold" ? 2 : group.rarity == "silver" ? 1 : 0;
}

int UnlockProgress(const UnitGroupData& group) {
    const SagaEncounterConfig* encounter = GameConfig::m_sagaConfig.GetSagaEncounterConfig(group.name);
    return encounter ? Data::SagaConfig::CreateProgressValue(encounter->Position()) : std::numeric_limits<int>::max();
}

/// Screens list what was owned last first.
template <class BelongsTo>
void Fill(UnitInventoryCategory& category, const UnitGroupSorting::Inventory& all, BelongsTo belongs) {
    for (size_t i = all.size(); i-- > 0;)
        if (belongs(*all[i].first)) category.categoryContent.push_back(all[i]);
}

}  // namespace

ComparisonResult UnitGroupSorting::SortGroupsBasedOnCost(const UnitGroupData* a, const UnitGroupData* b) {
    return Ascending(a->cost, b->cost);
}
ComparisonResult UnitGroupSorting::SortGroupsBasedOnSortOrder(const UnitGroupData* a, const UnitGroupData* b) {
    return Ascending(a->displayOrder, b->displayOrder);
}
ComparisonResult UnitGroupSorting::SortGroupsBasedUnlockLevel(const UnitGroupData* a, const UnitGroupData* b) {
    return Ascending(UnlockProgress(*a), UnlockProgress(*b));
}
ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringAvailability(const UnitGroupWithAvailability& a,
                                                                            const UnitGroupWithAvailability& b) {
    return Ascending(static_cast<int>(a.second), static_cast<int>(b.second));
}
ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringSheetOrder(const UnitGroupWithAvailability& a,
                                                                          const UnitGroupWithAvailability& b) {
    return Ascending(a.first->displayOrder, b.first->displayOrder);
}
ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringFaction(const UnitGroupWithAvailability& a,
                                                                       const UnitGroupWithAvailability& b) {
    return Ascending(a.first->unitFactionBitmap, b.first->unitFactionBitmap);
}
ComparisonResult UnitGroupSorting::GetUnitGroupOrderConsideringRarity(const UnitGroupWithAvailability& a,
                                                                      const UnitGroupWithAvailability& b) {
    return Ascending(RarityNumber(*a.first), RarityNumber(*b.first));
}

void UnitGroupSorting::RemoveUnitsWhichAreNotLiveFromList(Groups& list) {
    std::erase_if(list, [](const auto& group) { return !group->isLive; });
}

void UnitGroupSorting::SortUnitList(Groups& list) {
    RemoveUnitsWhichAreNotLiveFromList(list);
    using Comparison = ComparisonResult (*)(const UnitGroupData*, const UnitGroupData*);
    SortingAlgorithms::QuickSortWithTiebreakers(
        list, 0, static_cast<int>(list.size()) - 1,
        std::array<Comparison, 2>{&SortGroupsBasedOnCost, &SortGroupsBasedOnSortOrder});
}

UnitGroupSorting::Categories UnitGroupSorting::SplitInventoryIntoOneMasterList(const Inventory& all) {
    Categories categories{{"all_units_category_header", true, {}}};
    Fill(categories[0], all, [](const UnitGroupData&) { return true; });
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::TakeWholeUnitInventory(const Inventory& all) {
    Categories categories = SplitInventoryIntoOneMasterList(all);
    categories[0].categoryNameTranslationKey.clear();
    categories[0].createHeader = false;
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToRarity(const Inventory& all) {
    Categories categories;
    for (const char* rarity : {"bronze", "silver", "gold"}) {
        categories.push_back({std::string(ItemKinds::GetRarityNameForRarityMedal(rarity)), true, {}});
        Fill(categories.back(), all, [&](const UnitGroupData& group) { return group.rarity == rarity; });
    }
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToUnitRoles(const Inventory& all) {
    constexpr std::pair<const char*, UnitRoles> kHeaders[] = {
        {"inventory_header_melee_damage", UnitRoles::DAMAGE_MELEE},
        {"inventory_header_ranged_damage", UnitRoles::DAMAGE_RANGED},
        {"inventory_header_tank", UnitRoles::TANK},
        {"inventory_header_support", UnitRoles::SUPPORT},
    };
    Categories categories;
    for (const auto& [header, role] : kHeaders) {
        categories.push_back({header, true, {}});
        Fill(categories.back(), all, [wanted = role](const UnitGroupData& group) {
            return std::ranges::find(group.unitRoles, wanted) != group.unitRoles.end();
        });
    }
    return categories;
}

UnitGroupSorting::Categories UnitGroupSorting::SplitUnitInventoryAccordingToFaction(const Inventory& all) {
    Categories categories;
    for (const UnitTypes faction : UnitFactionHelpers::UnrollFactionBitmapIntoIndividualFactions(15)) {
        categories.push_back({UnitFactionHelpers::UnitFactionToLocalizationString(faction), true, {}});
        Fill(categories.back(), all, [&](const UnitGroupData& group) {
            return UnitFactionHelpers::DoesFactionBitmapIncludeFaction(group.unitFactionBitmap, faction);
        });
    }
    return categories;
}

}  // namespace Brindlemark
