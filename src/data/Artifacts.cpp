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

float ArtifactPrimaryEffectMetaData::GetArtifactLevelIncrementValue(int tier, int level) const {
    constexpr int kLevelsPerTier = 10;
    return levelBaseVal + levelIncrementVal * static_cast<float>(level + kLevelsPerTier * tier);
}

float ArtifactSecondaryEffectMetaData::CalculateSecondaryEffectValue(
    int index, int itemTier, const ArtifactAttunementValues* attunements) const {
    constexpr int64_t kDieFaces = 10000;
    if (!attunements || itemTier < 1 || itemTier > std::ssize(maxStepsPerTier) || index < 0 ||
        index >= std::ssize(attunements->rolls))
        return baseVal;
    const int64_t maxSteps = maxStepsPerTier[static_cast<size_t>(itemTier) - 1];
    const int64_t steps = attunements->rolls[static_cast<size_t>(index)] * (maxSteps + 1) / kDieFaces;
    return baseVal + stepIncrement * static_cast<float>(steps);
}

}  // namespace Brindlemark::Artifacts

namespace Brindlemark {

RECORD_MEMBERS(ArtifactMetaGameConfig, Corbeline::DataObject, tierUpCosts, prismaticTierUpCosts, levelUpCosts,
               attuningFragmentCosts, attuningGoldCosts, secondaryPowerUnlockTiers)
RECORD_MEMBERS(ArtifactSlotMetaSetting, Corbeline::DataObject, unlockRank, compatibleRarities)
RECORD_MEMBERS(ArtifactSlotConfig, Corbeline::DataObject, artifactSlots)
RECORD_MEMBERS(ArtifactRewardConfig, Corbeline::DataObject, artifactStarRatingUnlock, artifactRarityOdds,
               bucketSizeToUniqueArtifacts, artifactMultiplier, artifactFragmentMultiplier, elixirMultiplier,
               uniqueElixirsPerAmount)

bool ArtifactMetaGameConfig::ArtifactSecondaryEffectIndexIsAvailableOnTier(int index, int tier) const {
    return index >= 0 && index < std::ssize(secondaryPowerUnlockTiers) &&
           tier >= secondaryPowerUnlockTiers[static_cast<size_t>(index)];
}

bool ArtifactSlotConfig::Accepts(int slot, const Artifacts::ArtifactInventoryItem& item,
                                 int playerRank) const {
    if (slot < 0 || slot >= static_cast<int>(artifactSlots.size())) return false;
    const ArtifactSlotMetaSetting& setting = *artifactSlots[static_cast<size_t>(slot)];
    const Artifacts::ArtifactItemMetaData* artifact = Definitions::GetArtifactItemMetaData(item.artifactId);
    return artifact && playerRank >= setting.unlockRank &&
           std::ranges::count(setting.compatibleRarities, artifact->rarity) > 0;
}

}  // namespace Brindlemark
