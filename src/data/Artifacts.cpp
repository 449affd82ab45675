#include "data/Artifacts.h"

#include <algorithm>
#include <cmath>

#include "base/AtClamped.h"
#include "base/Numbers.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Members.h"

namespace Brindlemark::Artifacts {

RECORD_MEMBERS(ArtifactPrimaryEffectMetaData, DataObject, effectId, effectType, tierBaseVal, tierIncrementVal,
               levelBaseVal, levelIncrementVal, triggers, tierUIType, levelUIType, values)
RECORD_MEMBERS(ArtifactSecondaryEffectMetaData, DataObject, effectId, effectType, baseVal, stepIncrement,
               maxStepsPerTier, valueUIType, triggers, values)
RECORD_MEMBERS(ArtifactItemMetaData, DataObject, artifactId, rarity, artifactRarity, levelColor,
               attunementColor, customPool, faction, primaryEffect, secondaryEffects, values)
RECORD_MEMBERS(ArtifactAttunementValues, DataObject, tier, rolls)
RECORD_MEMBERS(ArtifactInventoryItem, DataObject, artifactId, tier, level, amount, slot, attunements,
               pendingAttunements)
RECORD_MEMBERS(RaidConsumableMetaData, DataObject, elixirId, elixirType, effectType, mainGameplayValue,
               valueUIType, isLive, values, sortOrder)

float ArtifactPrimaryEffectMetaData::GetArtifactLevelIncrementValue(int tier, int level) const {
    constexpr int kLevelsPerTier = 10;
    return levelBaseVal + levelIncrementVal * static_cast<float>(level + kLevelsPerTier * tier);
}

int ArtifactSecondaryEffectMetaData::GetMaxSteps(int tier) const {
    return maxStepsPerTier.empty() ? 0 : AtClamped(maxStepsPerTier, tier - 1);
}

ArtifactLevelUpStatus ArtifactInventoryItem::GetLevelUpStatus() const {
    if (level < ItemKinds::MAX_ARTIFACT_LEVEL_PER_TIER) return ArtifactLevelUpStatus::CanLevelUp;
    return tier < ItemKinds::MAX_ARTIFACT_TIER_AMOUNT ? ArtifactLevelUpStatus::CanTierUp
                                                      : ArtifactLevelUpStatus::MaxLevel;
}

ArtifactSecondaryEffectUnlockStatus ArtifactInventoryItem::GetSecondaryEffectIndexUnlockStatus(
    int index, const ArtifactAttunementValues* values) const {
    using enum ArtifactSecondaryEffectUnlockStatus;
    const ArtifactMetaGameConfig& config = *GameConfig::m_artifactMetagameConfig;
    if (!config.ArtifactSecondaryEffectIndexIsAvailableOnTier(index, tier)) return Locked;
    const int attunedTier = values && !values->rolls.empty() ? values->tier : 0;
    return config.ArtifactSecondaryEffectIndexIsAvailableOnTier(index, attunedTier) ? UnlockedAndActive
                                                                                    : UnlockedButInactive;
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

int ArtifactMetaGameConfig::GetSecondaryEffectAmountOnArtifactTier(int tier) const {
    return static_cast<int>(
        std::ranges::count_if(secondaryPowerUnlockTiers, [tier](int own) { return own <= tier; }));
}

static int CostAt(const std::vector<int>& costs, int place) {
    return costs.empty() ? 0 : AtClamped(costs, place);
}

int ArtifactMetaGameConfig::GetArtifactSecondaryEffectSlotUnlockTier(int index) const {
    return CostAt(secondaryPowerUnlockTiers, index);
}
int ArtifactMetaGameConfig::GetLevelUpCostForLevel(int level) const {
    return CostAt(levelUpCosts, level);
}
int ArtifactMetaGameConfig::GetTierUpCostForTier(int tier) const {
    return CostAt(tierUpCosts, tier);
}
int ArtifactMetaGameConfig::GetTierUpPrismaticCostForTier(int tier) const {
    return CostAt(prismaticTierUpCosts, tier);
}
int ArtifactMetaGameConfig::GetAttunementFragmentCost(int tier) const {
    return CostAt(attuningFragmentCosts, tier - 1);
}
int ArtifactMetaGameConfig::GetAttunementGoldCost(int tier) const {
    return CostAt(attuningGoldCosts, tier - 1);
}

/// By star rating, as artifactMultiplier and its like have it.
static int Scaled(int entries, const std::vector<int>& perEntry, int stars, double multiplier) {
    return TruncToInt32(std::ceil(entries * CostAt(perEntry, stars) * multiplier));
}

int ArtifactRewardConfig::GetArtifactAmount(int entries, int stars, double multiplier) const {
    return Scaled(entries, artifactMultiplier, stars, multiplier);
}
int ArtifactRewardConfig::GetElixirCountInGachaEntries(int entries, int stars, double multiplier) const {
    return Scaled(entries, elixirMultiplier, stars, multiplier);
}
int ArtifactRewardConfig::GetScaledArtifactFragments(int entries, int stars, double multiplier) const {
    const bool isScaled = stars >= 0 && !artifactFragmentMultiplier.empty();
    return Scaled(entries, isScaled ? artifactFragmentMultiplier : std::vector{1}, stars, multiplier);
}

bool ArtifactRewardConfig::Contains(std::string_view rarity, int stars) const {
    const int* threshold = artifactStarRatingUnlock.Find(rarity);
    return threshold && stars >= *threshold;
}

bool ArtifactSlotConfig::IsOpen(int slot, int playerRank) const {
    return slot >= 0 && slot < std::ssize(artifactSlots) &&
           playerRank >= artifactSlots[static_cast<size_t>(slot)]->unlockRank;
}

bool ArtifactSlotConfig::Accepts(int slot, const Artifacts::ArtifactInventoryItem& item,
                                 int playerRank) const {
    const Artifacts::ArtifactItemMetaData* artifact = Definitions::GetArtifactItemMetaData(item.artifactId);
    return artifact && IsOpen(slot, playerRank) &&
           std::ranges::count(artifactSlots[static_cast<size_t>(slot)]->compatibleRarities,
                              artifact->rarity) > 0;
}

}  // namespace Brindlemark
