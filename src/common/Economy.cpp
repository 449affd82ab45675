/*
 * Answers what things cost, what they yield and how much a player may hold, mostly by looking up
 * the loaded GameConfig and Definitions. The functions keep no state: what they need of the
 * player, army or commander comes in as arguments, and only the price of a talent reset also asks
 * the tutorial. The configuration therefore has to be loaded before they are called, as its
 * objects are used without a check. The functions build on one another, so a change to a small
 * one, such as the lookup of a rank's army power, shows in the limits and checks above it.
 */
#include "common/Economy.h"

#include <algorithm>

#include "base/AtClamped.h"
#include "base/Numbers.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/UnitRules.h"
#include "data/Units.h"

namespace Brindlemark {

using namespace Data;

// A rarity without an entry is worth 0, so the selling prices built on this come out as 0 instead
// of failing.
static int PriceOf(const OrderedMap<std::string, int>& prices, std::string_view rarity) {
    const int* price = prices.Find(rarity);
    return price ? *price : 0;
}

// --- Army power

static int ArmyPowerOfRank(int rank) {
    // The rank isn't checked here or by the callers; ranks outside the table are left to
    // AtClamped.
    return AtClamped(GameConfig::m_rankConfigs, rank)->armyPower;
}

int Economy::MaxArmyCost(const PlayerData& player) {
    return ArmyPowerOfRank(player.rank);
}

// Compares the rank with the one below it, so the lowest rank asks for an index one less than its
// own.
int Economy::ArmySizeIncrease(const PlayerData& player) {
    return ArmyPowerOfRank(player.rank) - ArmyPowerOfRank(player.rank - 1);
}

// A player without saga progress is treated as standing at a default SagaPosition.
static SagaPosition PlaceInSaga(const PlayerData& player) {
    return player.saga ? player.saga->Position() : SagaPosition();
}

int Economy::SagaMaxArmyCost(const PlayerData& player) {
    return GameConfig::m_sagaConfig.GetMaxArmyPower(PlaceInSaga(player));
}

// Steps one region back on a copy, so the player's own position stays as it is, and compares the
// two limits.
int Economy::SagaArmySizeIncrease(const PlayerData& player) {
    SagaPosition before = PlaceInSaga(player);
    --before.region;
    return SagaMaxArmyCost(player) - GameConfig::m_sagaConfig.GetMaxArmyPower(before);
}

// Never negative: with 3 owned and 5 on the field the result is 0, not -2.
int Economy::PlayerHasAvailableItems(const IArmyOnField& level, const PlayerResources& resources,
                                     std::string_view groupName) {
    return std::max(resources.UnitAmountInInventory(groupName) - level.GetUnitCount(groupName), 0);
}

// One group that is both spare and affordable is enough. With a limit of 100 and an army of 90, a
// group costing 10 still fits and one costing 11 doesn't. The limit is the ranked one, not the
// saga's. Groups without a definition are passed over, and that test has to come before the cost
// is read.
bool Economy::AbleToAddUnit(const IArmyOnField& level, const PlayerData& player) {
    return std::ranges::any_of(player.resources->units, [&](const Ref<InventoryUnit>& unit) {
        const UnitGroupDataObject* group = Definitions::GetUnitGroup(unit->groupName);
        return group && PlayerHasAvailableItems(level, *player.resources, unit->groupName) > 0 &&
               MaxArmyCost(player) >= level.ArmyPower() + group->Cost();
    });
}

// --- The camp's pools

int Economy::GetGoldTickRate() {
    return GameConfig::m_inventoryConfigData->gpTickRate;
}

int Economy::GetBrpTickRate() {
    return GameConfig::m_inventoryConfigData->brpTickRate;
}

int Economy::GetAutoRollTickRate() {
    return GameConfig::m_inventoryConfigData->autoRollTickRate;
}

int Economy::GetMaxGoldPile(int rank) {
    // The multiplier is fractional, so the product is made as a double and turned into a whole
    // number only at the end.
    return TruncToInt32(GetGoldMultiplierForRank(rank) * GameConfig::m_inventoryConfigData->maxGoldPile);
}

int Economy::GetMaxRPPile() {
    return GameConfig::m_inventoryConfigData->maxBonusRP;
}

int Economy::GetMaxAutoRollPile() {
    return GameConfig::m_inventoryConfigData->maxAutoRollPool;
}

int Economy::GetInitialAutoRollPile() {
    return GameConfig::m_inventoryConfigData->initialAutoRollPool;
}

int Economy::GetMaxAutoRollResourceAmount() {
    return GameConfig::m_inventoryConfigData->maxAutoRollResourceAmount;
}

// --- What ranks multiply

double Economy::GetGoldMultiplierForRank(int rank) {
    return AtClamped(GameConfig::goldMultiplier, rank);
}

int Economy::GetShardMultiplierForRarityAndRank(int rank, std::string_view rarity) {
    return FragmentMultiplier(rarity, rank, GameConfig::shardMultiplierCommon,
                              GameConfig::shardMultiplierRare, GameConfig::shardMultiplierMythic);
}

int Economy::AmountIn(const GachaConfigDataObject& chest, const GachaEntryDataObject& entry, int rank) {
    if (entry.category == ItemKinds::RESOURCE && entry.name == ItemKinds::RESOURCE_GOLD)
        return GoldAtRank(entry.amount, rank, GameConfig::goldMultiplier);
    // Resources other than gold end here too, with the amount as configured, whatever the rank.
    if (entry.category != ItemKinds::UNIT && entry.category != ItemKinds::UNIT_FRAGMENT) return entry.amount;
    const UnitGroupDataObject* unit = Definitions::GetUnitGroup(entry.name);
    // The chest picks the rarity and calls back for its multiplier; the lambda adds the rank,
    // which the chest isn't given.
    return chest.FragmentsIn(entry, unit ? unit->rarity : "", [rank](std::string_view rarity) {
        return GetShardMultiplierForRarityAndRank(rank, rarity);
    });
}

// --- Units

int Economy::MaxUpgradeLevel() {
    return GameConfig::m_unitUpgradeConfigData->maxLevel;
}

int Economy::GetUpgradeFragmentCost(std::string_view rarity, int level) {
    return GameConfig::m_unitUpgradeConfigData->GetUpgradeFragmentCost(rarity, level);
}

int Economy::GetUpgradeCoinCost(std::string_view rarity, int level) {
    return GameConfig::m_unitUpgradeConfigData->GetUpgradeCoinCost(rarity, level);
}

int Economy::GetMaximumUnits(std::string_view rarity) {
    return MostUnits(rarity);
}

int Economy::GetSellingPriceForFragments(int amount, std::string_view rarity) {
    return PriceOf(GameConfig::m_inventoryConfigData->fragmentSellPrices, rarity) * amount;
}

// --- Skills

int Economy::GetTomeUpgradeAmountForLevel(int level) {
    const TomeConfigDataObject& config = *GameConfig::m_tomeConfig;
    if (level == 0) return config.level1TomeCost;
    if (level == 1) return config.level2TomeCost;
    if (level == 2) return config.level3TomeCost;
    // Not a price: callers have to test for it before they add or compare costs.
    return -1;
}

int Economy::GetSellingPriceForTomes(int amount, std::string_view rarity) {
    return PriceOf(GameConfig::m_tomeConfig->tomeSellPrices, rarity) * amount;
}

int Economy::GetSkillRefundCost(std::string_view rarity, int level) {
    const TomeRefundCostDataObject& costs = *GameConfig::m_tomeConfig->tomeRefundTokenCosts;
    // Ties the rarity names to the config's common, rare and mythic fields. The columns are levels
    // counted from 0, so silver at level 1 reads rareLevel2.
    const struct {
        std::string_view rarity;
        int byLevel[3];
    } rows[] = {{ItemKinds::BRONZE, {costs.commonLevel1, costs.commonLevel2, costs.commonLevel3}},
                {ItemKinds::SILVER, {costs.rareLevel1, costs.rareLevel2, costs.rareLevel3}},
                {ItemKinds::GOLD, {costs.mythicLevel1, costs.mythicLevel2, costs.mythicLevel3}}};
    for (const auto& row : rows) {
        // The range test has to precede the indexing, as a row has just three entries. Gold at
        // level 3 matches no row and falls through to the huge cost below.
        if (row.rarity == rarity && level >= 0 && level < 3) return row.byLevel[level];
    }
    return 10'000'000;
}

int Economy::GetUnlockRankFromTomeSlot(int slot) {
    return AtClamped(GameConfig::m_unitUpgradeConfigData->skillSlotUnlockLevel, slot);
}

// Counts from slot 0 and stops at the first one still locked, so the unlock levels have to rise
// with the slots. With levels 1, 5, 10 and 15, a unit of level 10 passes slots 0 to 2 and gets 3.
// The bound ends the loop for units that meet every level, with 4 as the highest count.
int Economy::SkillSlotsUnlocked(int unitLevel) {
    int slots = 0;
    while (slots <= MaximumNumberOfSkillSlots && unitLevel >= GetUnlockRankFromTomeSlot(slots))
        ++slots;
    return slots;
}

bool Economy::CheckIfArtifactIsValidForArtifactSlot(int slotIndex,
                                                    const Artifacts::ArtifactInventoryItem& item,
                                                    int playerRank) {
    return GameConfig::m_artifactSlotConfig->Accepts(slotIndex, item, playerRank);
}

// --- Commanders

CommanderBaseValue* Economy::GetCommanderUpgradeConfig(std::string_view rarity) {
    return GameConfig::m_commanderLevelUpCostConfig->CostsOf(rarity);
}

// The costs are used as soon as they are found, so the rarity has to be one that the config knows.
// The same goes for the commander functions below that take a rarity.
double Economy::GetCommanderLevelupXpCost(int commanderRank, std::string_view rarity) {
    return Ref(GetCommanderUpgradeConfig(rarity))->XpCost(commanderRank);
}

double Economy::GetCommanderLevelupGoldCost(int commanderRank, std::string_view rarity) {
    return Ref(GetCommanderUpgradeConfig(rarity))->GoldCost(commanderRank);
}

double Economy::GetCommanderLevelupPrismaticCost(int commanderRank, std::string_view rarity) {
    return Ref(GetCommanderUpgradeConfig(rarity))->PrismaticCost(commanderRank);
}

bool Economy::IsPlayerEligibleForUpgrade(int playerRank, int commanderRank, std::string_view rarity) {
    return Ref(GetCommanderUpgradeConfig(rarity))->IsOpen(commanderRank, playerRank);
}

// Entry i of maxLevel is the highest commander level open to player rank i + 1. With limits 5, 10
// and 15, level 7 lies above 5 and within 10, which gives rank 2. Level 3 needs only rank 1, and
// level 20 finds no entry and gives 1 as well. The limits have to rise for this to work.
int Economy::GetPlayerRankRequiredForCommanderUpgrade(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    const std::vector<int>& levels = costs->maxLevel;
    for (size_t i = 1; i < levels.size(); ++i) {
        if (levels[i - 1] < commanderRank && levels[i] >= commanderRank) return static_cast<int>(i) + 1;
    }
    return 1;
}

bool Economy::HasCommanderMaxedOut(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    // The test for an empty list comes first because back() needs an element.
    return !costs->maxLevel.empty() && commanderRank == costs->maxLevel.back();
}

std::string_view Economy::GetRuneFamily(std::string_view runeId) {
    const RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    // Both arms have to be views: a std::string beside the literal would make a temporary that is
    // gone once the function returns.
    return rune ? std::string_view(rune->runeFamily) : "";
}

bool Economy::CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(int slot,
                                                               const CommanderSlotConfig& commander) {
    return GameConfig::m_commanderLevelUpCostConfig->IsRuneSlotOpen(slot, commander.level);
}

bool Economy::CheckIfRuneIsValidForRuneSlot(bool isCraftSlot, std::string_view newRuneId,
                                            const CommanderSlotConfig& commander, int targetSlot) {
    if (isCraftSlot) return true;
    if (!CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(targetSlot, commander)) return false;
    // A family may be worn once, so a match is fine only in the slot being replaced. With the
    // family in slot 1, target 1 is accepted and target 0 refused. A rune of another family in the
    // target slot is no obstacle.
    for (int slot = 0; slot < 3; ++slot) {
        const Ref<AttachedRuneConfig>* worn = commander.attachedRunes.Find(slot);
        if (worn && GetRuneFamily((*worn)->runeId) == GetRuneFamily(newRuneId)) return slot == targetSlot;
    }
    return true;
}

// --- Talents

int Economy::GetTalentUnlockCost(std::string_view rarity) {
    return GameConfig::m_commanderTalentConfig->UnlockCost(rarity);
}

CommanderTalentUpgradeBaseValue* Economy::GetCommanderTalentUpgradeConfig(std::string_view rarity) {
    return GameConfig::m_commanderTalentConfig->UpgradeCostsOf(rarity);
}

// As with the level costs, the rarity has to be known to the config.
int Economy::GetCommanderTalentUpgradeGoldCost(std::string_view rarity, int targetLevel) {
    return Ref(GetCommanderTalentUpgradeConfig(rarity))->GoldCost(targetLevel);
}

int Economy::GetCommanderTalentUpgradePrismaticCost(std::string_view rarity, int targetLevel) {
    return Ref(GetCommanderTalentUpgradeConfig(rarity))->PrismaticCost(targetLevel);
}

int Economy::GetTalentTreeResetCost(int resetTokensUsed) {
    // Asked first, so the tutorial's reset is free however many tokens were used before.
    if (GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderTalents)) return 0;
    return GameConfig::m_resetTokenConfig->Cost(resetTokensUsed);
}

// --- Rating points

int Economy::CalculateBonusRPGain(int bonus, bool won) {
    // A win pays out at most 50 of the bonus: 120 gives 50, and 30 gives 30.
    return won ? std::min(bonus, 50) : 0;
}

int Economy::CalculateRPGain(int currentRating, int minimumRating, int maximumRating, int minimumPoints,
                             int maximumPoints) {
    // Equal bounds would make the divisor below zero.
    if (maximumRating == minimumRating) return minimumPoints;
    return minimumPoints + (currentRating - minimumRating) / (maximumRating - minimumRating) *
                               (maximumPoints - minimumPoints);
}

}  // namespace Brindlemark
