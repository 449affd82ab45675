#include "data/Artifacts.h"

#include <algorithm>

#include "data/Definitions.h"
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

bool ArtifactSlotConfig::Accepts(int slot, const Artifacts::ArtifactInventoryItem& item,
                                 int playerRank) const {
    if (slot < 0 || slot >= static_cast<int>(artifactSlots.size())) return false;
    const ArtifactSlotMetaSetting& setting = *artifactSlots[static_cast<size_t>(slot)];
    const Artifacts::ArtifactItemMetaData* artifact = Definitions::GetArtifactItemMetaData(item.artifactId);
    return artifact && playerRank >= setting.unlockRank &&
           std::ranges::count(setting.compatibleRarities, artifact->rarity) > 0;
}

}  // namespace Brindlemark
