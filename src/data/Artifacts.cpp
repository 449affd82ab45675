#include "data/Artifacts.h"

#include "data/Members.h"

namespace Brindlemark::Artifacts {

RECORD_MEMBERS(ArtifactPrimaryEffectMetaData, DataObject, effectId, effectType, tierBaseVal, tierIncrementVal,
               levelBaseVal, levelIncrementVal, triggers, tierUIType, levelUIType, values)
RECORD_MEMBERS(ArtifactSecondaryEffectMetaData, DataObject, effectId, effectType, baseVal, stepIncrement,
               maxStepsPerTier, valueUIType, triggers, values)
RECORD_MEMBERS(ArtifactItemMetaData, DataObject, artifactId, rarity, artifactRarity, levelColor,
               attunementColor, customPool, primaryEffect, secondaryEffects, values)
RECORD_MEMBERS(ArtifactAttunementValues, DataObject, tier, rolls)
RECORD_MEMBERS(ArtifactInventoryItem, DataObject, artifactId, tier, level, amount, slot, attunements,
               pendingAttunements)
RECORD_MEMBERS(RaidConsumableMetaData, DataObject, elixirId, elixirType, effectType, mainGameplayValue,
               valueUIType, isLive, values, sortOrder)

}  // namespace Brindlemark::Artifacts

namespace Brindlemark {

RECORD_MEMBERS(ArtifactMetaGameConfig, Corbeline::DataObject, tierUpCosts, prismaticTierUpCosts, levelUpCosts,
               attuningFragmentCosts, attuningGoldCosts, secondaryPowerUnlockTiers)
RECORD_MEMBERS(ArtifactSlotMetaSetting, Corbeline::DataObject, unlockRank, compatibleRarities)
RECORD_MEMBERS(ArtifactSlotConfig, Corbeline::DataObject, artifactSlots)
RECORD_MEMBERS(ArtifactRewardConfig, Corbeline::DataObject, artifactStarRatingUnlock, artifactRarityOdds,
               bucketSizeToUniqueArtifacts, artifactMultiplier, artifactFragmentMultiplier, elixirMultiplier,
               uniqueElixirsPerAmount)

}  // namespace Brindlemark
