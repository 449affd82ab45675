#include "data/Units.h"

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

}  // namespace Brindlemark::Data
