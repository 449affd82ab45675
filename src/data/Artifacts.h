#pragma once

#include <optional>

#include "data/Callbacks.h"
#include "data/DataObject.h"

namespace Brindlemark::Artifacts {

using Corbeline::DataObject;

/// The effect that every copy of an artifact has.
class ArtifactPrimaryEffectMetaData : public DataObject {
  public:
    RECORD(ArtifactPrimaryEffectMetaData)
    std::string effectId;
    std::string effectType;  ///< the effect's class
    float tierBaseVal = 0;
    float tierIncrementVal = 0;
    float levelBaseVal = 0;
    float levelIncrementVal = 0;
    std::vector<std::string> triggers;
    // How the values are shown: "percentage", "percentageInverse", "integer" or "seconds".
    std::string tierUIType;
    std::string levelUIType;
    OrderedMap<std::string, std::string> values;

    float GetTierValue(int tier) const { return tierBaseVal + tierIncrementVal * static_cast<float>(tier); }
    float GetArtifactLevelIncrementValue(int tier, int level) const;
};

class ArtifactAttunementValues;

/// An effect that comes with higher tiers. How strong it is, chance decides.
class ArtifactSecondaryEffectMetaData : public DataObject {
  public:
    RECORD(ArtifactSecondaryEffectMetaData)
    std::string effectId;
    std::string effectType;  ///< the effect's class
    float baseVal = 0;
    float stepIncrement = 0;
    std::vector<int> maxStepsPerTier;  ///< from tier 1
    std::string valueUIType;
    std::vector<std::string> triggers;
    OrderedMap<std::string, std::string> values;

    /// How many steps chance can give at that tier, and what the effect is worth then.
    int GetMaxSteps(int tier) const;
    float GetMaxValue(int tier) const {
        return baseVal + stepIncrement * static_cast<float>(GetMaxSteps(tier));
    }

    /// Of an artifact's effect with that index. It grows with the artifact's tier, for the same roll.
    float CalculateSecondaryEffectValue(int index, int itemTier,
                                        const ArtifactAttunementValues* attunements) const;
};

/// A kind of artifact.
class ArtifactItemMetaData : public DataObject {
  public:
    RECORD(ArtifactItemMetaData)
    std::string artifactId;
    std::string rarity;  ///< "bronze", "silver" or "gold"
    std::string artifactRarity;
    // The fragments that it takes.
    std::string levelColor;
    std::string attunementColor;
    std::vector<std::string> customPool;
    std::string faction;  ///< only units of it have something of the artifact; empty for all others
    Ref<ArtifactPrimaryEffectMetaData> primaryEffect;
    std::vector<Ref<ArtifactSecondaryEffectMetaData>> secondaryEffects;
    OrderedMap<std::string, std::string> values;
};

/// How strong chance made the secondary effects.
class ArtifactAttunementValues : public DataObject {
  public:
    RECORD(ArtifactAttunementValues)
    int tier = 0;  ///< the artifact's at that time
    std::vector<int> rolls;
};

/// A secondary effect opens with a tier, and is worth something once the artifact was attuned after that.
enum class ArtifactSecondaryEffectUnlockStatus { UnlockedAndActive, UnlockedButInactive, Locked };

/// What comes next for an artifact.
enum class ArtifactLevelUpStatus { CanTierUp, CanLevelUp, MaxLevel };

/// What a player has of an artifact.
class ArtifactInventoryItem : public DataObject {
  public:
    RECORD(ArtifactInventoryItem)
    std::string artifactId;
    int tier = 0;
    int level = 0;
    int amount = 0;  ///< copies for the next tier
    int slot = 0;    ///< in an army
    Ref<ArtifactAttunementValues> attunements;
    Ref<ArtifactAttunementValues> pendingAttunements;  ///< the player has yet to accept them

    ArtifactLevelUpStatus GetLevelUpStatus() const;
    /// With the accepted attunement, or with another one.
    ArtifactSecondaryEffectUnlockStatus GetSecondaryEffectIndexUnlockStatus(int index) const {
        return GetSecondaryEffectIndexUnlockStatus(index, attunements);
    }
    ArtifactSecondaryEffectUnlockStatus GetSecondaryEffectIndexUnlockStatus(
        int index, const ArtifactAttunementValues* values) const;

    // --- What players do with it. The game shows it at once; answers have the player's resources. Lessons
    // may end with it.
    using Callbacks = Corbeline::RequestCallbacks;
    using FtueStep = std::optional<int>;
    /// Leaves together with whatever else the player spends on.
    void SendLevelUp(int newLevel, int cost, std::string_view color, FtueStep ftueStep) const;
    HttpC* SendTierUp(int newTier, int copies, int prismatic, const Callbacks& callbacks,
                      FtueStep ftueStep) const;
    HttpC* SendAttune(int fragments, std::string_view color, int gold, const Callbacks& callbacks,
                      FtueStep ftueStep) const;
    /// Those that are pending.
    HttpC* SendAccept(const Callbacks& callbacks) const;
    HttpC* SendDecline(const Callbacks& callbacks) const;
};

/// A kind of elixir.
class RaidConsumableMetaData : public DataObject {
  public:
    RECORD(RaidConsumableMetaData)
    std::string elixirId;
    std::string elixirType;  ///< "auto" for those that are used by themselves
    std::string effectType;  ///< the effect's class
    float mainGameplayValue = 0;
    std::string valueUIType;
    bool isLive = false;
    OrderedMap<std::string, std::string> values;
    int sortOrder = 0;
};

}  // namespace Brindlemark::Artifacts

namespace Brindlemark {

/// What artifacts cost, by the tier or level that they have.
class ArtifactMetaGameConfig : public Corbeline::DataObject {
  public:
    RECORD(ArtifactMetaGameConfig)
    std::vector<int> tierUpCosts;
    std::vector<int> prismaticTierUpCosts;
    std::vector<int> levelUpCosts;
    std::vector<int> attuningFragmentCosts;      ///< from tier 1
    std::vector<int> attuningGoldCosts;          ///< from tier 1
    std::vector<int> secondaryPowerUnlockTiers;  ///< by secondary effect

    bool ArtifactSecondaryEffectIndexIsAvailableOnTier(int index, int tier) const;
    int GetArtifactSecondaryEffectSlotUnlockTier(int index) const;
    int GetSecondaryEffectAmountOnArtifactTier(int tier) const;

    // For the tier or level that an artifact has; the last entries hold for all beyond them.
    int GetLevelUpCostForLevel(int level) const;
    int GetTierUpCostForTier(int tier) const;           ///< copies
    int GetTierUpPrismaticCostForTier(int tier) const;  ///< prismatic fragments
    int GetAttunementFragmentCost(int tier) const;
    int GetAttunementGoldCost(int tier) const;
};

/// A place for an artifact in an army.
class ArtifactSlotMetaSetting : public Corbeline::DataObject {
  public:
    RECORD(ArtifactSlotMetaSetting)
    int unlockRank = 0;
    std::vector<std::string> compatibleRarities;
};

/// The places for artifacts, in their order.
class ArtifactSlotConfig : public Corbeline::DataObject {
  public:
    RECORD(ArtifactSlotConfig)
    std::vector<Ref<ArtifactSlotMetaSetting>> artifactSlots;

    bool IsOpen(int slot, int playerRank) const;
    /// The slot is open, and the artifact fits into it.
    bool Accepts(int slot, const Artifacts::ArtifactInventoryItem& item, int playerRank) const;
};

/// What raid chests hold, by star rating.
class ArtifactRewardConfig : public Corbeline::DataObject {
  public:
    RECORD(ArtifactRewardConfig)
    OrderedMap<std::string, int> artifactStarRatingUnlock;  ///< by rarity
    OrderedMap<std::string, double> artifactRarityOdds;
    std::vector<int> bucketSizeToUniqueArtifacts;
    std::vector<int> artifactMultiplier;
    std::vector<int> artifactFragmentMultiplier;
    std::vector<int> elixirMultiplier;
    std::vector<int> uniqueElixirsPerAmount;

    // How many there are for a chest's entries. Star ratings beyond the last one count as that.
    int GetArtifactAmount(int entries, int stars, double multiplier) const;
    int GetElixirCountInGachaEntries(int entries, int stars, double multiplier) const;
    /// Without a star rating, which is -1, the rating changes nothing.
    int GetScaledArtifactFragments(int entries, int stars, double multiplier) const;
    bool ContainRares(int stars) const { return Contains("silver", stars); }
    bool ContainMythics(int stars) const { return Contains("gold", stars); }

  private:
    bool Contains(std::string_view rarity, int stars) const;
};

}  // namespace Brindlemark
