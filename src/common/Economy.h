#pragma once

#include <string_view>

class CommanderSlotConfig;

namespace Brindlemark {

namespace Artifacts {
class ArtifactInventoryItem;
}

namespace Data {
class CommanderBaseValue;
class CommanderTalentUpgradeBaseValue;
class GachaConfigDataObject;
class GachaEntryDataObject;
class PlayerData;
class PlayerResources;
}  // namespace Data

/// An army as it stands on the battlefield.
class IArmyOnField {
  public:
    virtual ~IArmyOnField() = default;
    /// How many unit groups of a name stand there.
    virtual int GetUnitCount(std::string_view groupName) const = 0;
    virtual int ArmyPower() const = 0;
};

/// What things cost and give, and how much of them players can have. Rarities are "bronze", "silver" and
/// "gold", those of commanders and their talents the names of their enumerations in any letter case.
/// GameManager inherits this.
class Economy {
  public:
    // --- Army power.
    static int MaxArmyCost(const Data::PlayerData& player);
    /// How much came with the player's rank.
    static int ArmySizeIncrease(const Data::PlayerData& player);
    static int SagaMaxArmyCost(const Data::PlayerData& player);
    /// How much came with the player's region.
    static int SagaArmySizeIncrease(const Data::PlayerData& player);
    /// How many of the player's unit groups of a name don't stand in the army.
    static int PlayerHasAvailableItems(const IArmyOnField& level, const Data::PlayerResources& resources,
                                       std::string_view groupName);
    static bool AbleToAddUnit(const IArmyOnField& level, const Data::PlayerData& player);

    // --- The camp's pools. Rates are the seconds that one takes.
    static int GetGoldTickRate();
    static int GetBrpTickRate();
    static int GetAutoRollTickRate();
    static int GetMaxGoldPile(int rank);
    static int GetMaxRPPile();
    static int GetMaxAutoRollPile();
    static int GetInitialAutoRollPile();
    static int GetMaxAutoRollResourceAmount();

    // --- What ranks multiply.
    static double GetGoldMultiplierForRank(int rank);
    static int GetShardMultiplierForRarityAndRank(int rank, std::string_view rarity);
    /// What a draw from a chest brings: gold and fragments grow with the rank.
    static int AmountIn(const Data::GachaConfigDataObject& chest, const Data::GachaEntryDataObject& entry,
                        int rank);

    // --- Units.
    static int MaxUpgradeLevel();
    static int GetUpgradeFragmentCost(std::string_view rarity, int level);
    static int GetUpgradeCoinCost(std::string_view rarity, int level);
    static int GetMaximumUnits(std::string_view rarity);
    static int GetUnitMinimumLevel(std::string_view /*rarity*/) { return 1; }
    static int GetSellingPriceForFragments(int amount, std::string_view rarity);

    // --- Skills. Levels and slots count from 0.
    static constexpr int MaximumTomeUpgradeLevel = 2, MaximumNumberOfSkillSlots = 3;
    /// -1 for a level that there isn't.
    static int GetTomeUpgradeAmountForLevel(int level);
    static int GetSellingPriceForTomes(int amount, std::string_view rarity);
    /// Tokens that it takes to get a tome back; far too many for what can't be.
    static int GetSkillRefundCost(std::string_view rarity, int level);
    static int GetUnlockRankFromTomeSlot(int slot);
    /// How many slots a unit of a level has.
    static int SkillSlotsUnlocked(int unitLevel);

    static bool CheckIfArtifactIsValidForArtifactSlot(int slotIndex,
                                                      const Artifacts::ArtifactInventoryItem& item,
                                                      int playerRank);

    // --- Commanders. `commanderRank` is their level. None for an unknown rarity.
    static Data::CommanderBaseValue* GetCommanderUpgradeConfig(std::string_view rarity);
    static double GetCommanderLevelupXpCost(int commanderRank, std::string_view rarity);
    static double GetCommanderLevelupGoldCost(int commanderRank, std::string_view rarity);
    static double GetCommanderLevelupPrismaticCost(int commanderRank, std::string_view rarity);
    static bool IsPlayerEligibleForUpgrade(int playerRank, int commanderRank, std::string_view rarity);
    /// 1 also when no rank is enough.
    static int GetPlayerRankRequiredForCommanderUpgrade(int commanderRank, std::string_view rarity);
    static bool HasCommanderMaxedOut(int commanderRank, std::string_view rarity);

    // --- Their runes. A commander can't wear two of a family.
    /// "" for an unknown rune.
    static std::string_view GetRuneFamily(std::string_view runeId);
    static bool CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(int slot,
                                                                 const CommanderSlotConfig& commander);
    static bool CheckIfRuneIsValidForRuneSlot(bool isCraftSlot, std::string_view newRuneId,
                                              const CommanderSlotConfig& commander, int targetSlot);

    // --- Their talents.
    /// Talent points.
    static int GetTalentUnlockCost(std::string_view rarity);
    static Data::CommanderTalentUpgradeBaseValue* GetCommanderTalentUpgradeConfig(std::string_view rarity);
    static int GetCommanderTalentUpgradeGoldCost(std::string_view rarity, int targetLevel);
    static int GetCommanderTalentUpgradePrismaticCost(std::string_view rarity, int targetLevel);
    /// Gems to take all talents of a commander back; free while the tutorial shows it.
    static int GetTalentTreeResetCost(int resetTokensUsed);

    // --- Rating points of a battle.
    static int CalculateRPChange(int oldPoints, int newPoints) { return newPoints - oldPoints; }
    static int CalculateBonusRPGain(int bonus, bool won);
    static int CalculateRPGain(int currentRating, int minimumRating, int maximumRating, int minimumPoints,
                               int maximumPoints);
};

}  // namespace Brindlemark
