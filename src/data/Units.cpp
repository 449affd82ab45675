/*
 * Lists the members of the data records for RECORD_MEMBERS and answers questions about units,
 * groups and upgrade costs from those fields. The methods compute their answer anew on every call
 * and change no record. Lookups by level, slot or name don't report a miss as an error: they give
 * null, an empty list or a shorter list. Upgrade costs go through Grow, which caps the level
 * before it raises the rarity's growth factor to a power.
 */
#include "data/Units.h"

#include <algorithm>
#include <cmath>

#include "data/Definitions.h"
#include "data/ItemKinds.h"
#include "data/Members.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(UnitParameterDataObject, DataObject, level, parameters)
RECORD_MEMBERS(UnitDataObject, VersionedDataObject, name, category, movementType, colliderShape,
               colliderSizeHeight, colliderSizeWidth, unitMass, movementSpeed, targetingRange, targetingType,
               hitpointsBarVerticalOffset, hitpointsBarType, unitType, unitTags, defaultSkin, skins,
               upgradeIconTags, animationSpeed, deathGfx, deathEffect, deathScale, sortingOrder,
               customRotation, values, abilityIds, parameters, baseHealth, baseAttackPower,
               healthGainPerLevel, attackPowerGainPerLevel)
RECORD_MEMBERS(UnitGroupDataObject, VersionedDataObject, name, unitName, displayName, rarity, unlockRank,
               formation, isLive, tags, displayOrder, slot1Tomes, slot2Tomes, slot3Tomes, slot4Tomes,
               parameters, unitFaction, unitMultiFactions, customPool, unitSet, isRequestable, roles)
RECORD_MEMBERS(UnitSetConfigDataObject, DataObject, unitSetId, unitHeaderColor, tooltipHeaderColor)
RECORD_MEMBERS(UnitUpgradeConfigDataObject, DataObject, commonFragmentGrowth, rareFragmentGrowth,
               mythicFragmentGrowth, commonGoldGrowth, rareGoldGrowth, mythicGoldGrowth, commonGoldBaseValue,
               rareGoldBaseValue, mythicGoldBaseValue, maxLevel, maxCostScaleLevel,
               unitGroupSizeScalingLevels, skillSlotUnlockLevel)
RECORD_MEMBERS(UnitBoostingConfig, DataObject, enabled, minRank)
RECORD_MEMBERS(PlayerUnlocks, DataObject, unitGroups)

const UnitParameterDataObject::Parameters* UnitParameterDataObject::OfLevel(
    const std::vector<Ref<UnitParameterDataObject>>& levels, int level) {
    // With two entries for the same level the first one wins. The result points into the entry, so
    // it must not be kept longer than the entry lives.
    for (const UnitParameterDataObject* entry : levels) {
        if (entry->level == level) return &entry->parameters;
    }
    return nullptr;
}

bool UnitDataObject::CountsTowardsWinCondition() const {
    // One of these tags is enough to exclude the unit; a unit without tags counts.
    return std::ranges::none_of(unitTags, [](std::string_view tag) {
        return tag == "structure" || tag == "trap" || tag == "doNotCountTowardsWinCondition";
    });
}

const std::vector<std::string>& UnitGroupDataObject::TomesOfSlot(int slot) const {
    // Static, because the caller gets a reference that has to outlive this call.
    static const std::vector<std::string> kNone;
    const std::vector<std::string>* slots[] = {&slot1Tomes, &slot2Tomes, &slot3Tomes, &slot4Tomes};
    return slot >= 0 && slot < static_cast<int>(std::size(slots)) ? *slots[slot] : kNone;
}

int UnitGroupDataObject::NumberOfValidSkillSlots() const {
    int count = 0;
    // The bound matches the four lists in TomesOfSlot. Gaps don't end the count: tomes in slots 0
    // and 2 alone give 2.
    for (int slot = 0; slot < 4; ++slot)
        count += !TomesOfSlot(slot).empty();
    return count;
}

std::vector<UnitGroupDataObject*> PlayerUnlocks::GetUnitGroupList() const {
    std::vector<UnitGroupDataObject*> groups;
    for (const std::string& name : unitGroups) {
        // Unknown names are skipped, so positions in the result may differ from those in
        // unitGroups; order and duplicates stay.
        if (UnitGroupDataObject* group = Definitions::GetUnitGroup(name)) groups.push_back(group);
    }
    return groups;
}

int UnitGroupDataObject::Cost() const {
    // The tag goes before the rarity: even a gold group that has it costs 0.
    if (std::ranges::count(tags, "ignoreLevelSaving")) return 0;
    return rarity == ItemKinds::GOLD ? 3 : rarity == ItemKinds::SILVER ? 2 : 1;
}

double UnitUpgradeConfigDataObject::Grow(double growth, int level) const {
    // The exponent is 0 at level 1, so costs start at the base value. With maxCostScaleLevel 10,
    // levels 10 and 15 both give growth to the 9th power.
    return std::pow(growth, std::min(level, maxCostScaleLevel) - 1);
}

int UnitUpgradeConfigDataObject::GetUpgradeFragmentCost(std::string_view rarity, int level) const {
    // Fragments have no base value: with a growth of 2, level 1 costs 1 and level 4 costs 8.
    if (rarity == ItemKinds::BRONZE) return RoundToInt32(Grow(commonFragmentGrowth, level));
    if (rarity == ItemKinds::SILVER) return RoundToInt32(Grow(rareFragmentGrowth, level));
    if (rarity == ItemKinds::GOLD) return RoundToInt32(Grow(mythicFragmentGrowth, level));
    return -1;
}

int UnitUpgradeConfigDataObject::GetUpgradeCoinCost(std::string_view rarity, int level) const {
    // Rounded once, after the multiplication: a base of 100 and a growth of 1.5 give 225 at level
    // 3.
    if (rarity == ItemKinds::BRONZE) return RoundToInt32(commonGoldBaseValue * Grow(commonGoldGrowth, level));
    if (rarity == ItemKinds::SILVER) return RoundToInt32(rareGoldBaseValue * Grow(rareGoldGrowth, level));
    if (rarity == ItemKinds::GOLD) return RoundToInt32(mythicGoldBaseValue * Grow(mythicGoldGrowth, level));
    return -1;
}

}  // namespace Brindlemark::Data
