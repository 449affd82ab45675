/*
 * Checks artifact effect values and unlock tiers against small hand-made configurations, including
 * tiers and indexes outside their lists.
 */
#include "data/Artifacts.h"

#include <gtest/gtest.h>

#include "base/Object.h"

using namespace Brindlemark;
using namespace Brindlemark::Artifacts;

TEST(ArtifactsTest, MainEffectsGrowWithTierAndLevel) {
    const Ref<ArtifactPrimaryEffectMetaData> effect = New<ArtifactPrimaryEffectMetaData>();
    effect->levelBaseVal = 1;
    effect->levelIncrementVal = 0.5f;
    EXPECT_EQ(effect->GetArtifactLevelIncrementValue(0, 0), 1);
    // The result is 11.5 above the base, or 23 increments of 0.5.
    EXPECT_EQ(effect->GetArtifactLevelIncrementValue(2, 3), 12.5f);
}

TEST(ArtifactsTest, SecondaryEffectsTakeTheirStepsFromTheRolls) {
    const Ref<ArtifactSecondaryEffectMetaData> effect = New<ArtifactSecondaryEffectMetaData>();
    effect->baseVal = 10;
    effect->stepIncrement = 1;
    effect->maxStepsPerTier = {0, 4, 9};
    const Ref<ArtifactAttunementValues> attunements = New<ArtifactAttunementValues>();
    attunements->rolls = {0, 7000, 9999};
    // Tiers count from 1 into maxStepsPerTier. The values fit roll * (max + 1) / 10000 rounded
    // down: roll 7000 at tier 3 gives 7000 * 10 / 10000 = 7 steps, hence 17. An unknown tier or
    // roll index leaves the base of 10.
    constexpr struct {
        int index, tier;
        float value;
    } kCases[] = {{0, 3, 10}, {1, 1, 10}, {1, 2, 13}, {1, 3, 17}, {2, 2, 14},
                  {2, 3, 19}, {2, 0, 10}, {2, 4, 10}, {3, 3, 10}, {-1, 3, 10}};
    for (const auto& [index, tier, value] : kCases)
        EXPECT_EQ(effect->CalculateSecondaryEffectValue(index, tier, attunements), value) << index << tier;
    EXPECT_EQ(effect->CalculateSecondaryEffectValue(2, 3, nullptr), 10);
}

TEST(ArtifactsTest, SecondaryEffectsOpenByTier) {
    const Ref<ArtifactMetaGameConfig> config = New<ArtifactMetaGameConfig>();
    config->secondaryPowerUnlockTiers = {1, 4};
    EXPECT_FALSE(config->ArtifactSecondaryEffectIndexIsAvailableOnTier(1, 3));
    EXPECT_TRUE(config->ArtifactSecondaryEffectIndexIsAvailableOnTier(1, 4));
    // Index 2 has no unlock tier listed, so even tier 12 doesn't open it.
    EXPECT_FALSE(config->ArtifactSecondaryEffectIndexIsAvailableOnTier(2, 12));
}
