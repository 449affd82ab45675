/*
 * Answers questions about limits, prices and yields from the tables in GameConfig, which must be
 * filled before the first call; the code here changes neither the tables nor the player. Ranks and
 * slots are positions in lists, read either through AtClamped, which takes the nearest entry, or
 * after a bounds check with a fixed answer. Rarities arrive as text and choose a table, and the
 * answer to an unknown one differs by method: 0, a default, a prohibitive price or null. Commander
 * and talent costs first fetch the entry of their rarity and then calculate with it.
 */
#include "app/Economy.h"

#include <algorithm>
#include <cmath>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "base/Numbers.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Definitions.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"

namespace Brindlemark {

using namespace Data;
using Artifacts::CommanderMetaData;

/// The nearest entry for a position beyond the list.
template <class T>
static const T& AtClamped(const std::vector<T>& list, int position) {
    // An empty list makes this -1. The inner max then lifts the upper bound to 0, because
    // std::clamp needs bounds in order, and at(0) throws instead of reading past the end. With
    // three entries, position -2 reads entry 0 and position 7 reads entry 2.
    const int last = static_cast<int>(list.size()) - 1;
    return list.at(static_cast<size_t>(std::clamp(position, 0, std::max(last, 0))));
}

// A rarity without a price counts as worth 0, so the selling prices built on this come out as 0
// too.
static int PriceOf(const OrderedMap<std::string, int>& prices, std::string_view rarity) {
    const int* price = prices.Find(rarity);
    return price ? *price : 0;
}

// --- Army power

static int ArmyPowerOfRank(int rank) {
    return AtClamped(GameConfig::m_rankConfigs, rank)->armyPower;
}

int Economy::MaxArmyCost(const PlayerData& player) {
    return ArmyPowerOfRank(player.rank);
}

// What the step from the previous rank to this one added. At rank 0 both lookups are clamped to
// the same entry, so the answer is 0.
int Economy::ArmySizeIncrease(const PlayerData& player) {
    return ArmyPowerOfRank(player.rank) - ArmyPowerOfRank(player.rank - 1);
}

// Players who have no saga yet are treated as standing at a default SagaPosition.
static SagaPosition PlaceInSaga(const PlayerData& player) {
    return player.saga ? player.saga->Position() : SagaPosition();
}

int Economy::SagaMaxArmyCost(const PlayerData& player) {
    return GameConfig::m_sagaConfig.GetMaxArmyPower(PlaceInSaga(player));
}

// Compares the limit here with the one a region earlier at the same remaining position. Only the
// local copy is moved back; the player's saga stays as it is.
int Economy::SagaArmySizeIncrease(const PlayerData& player) {
    SagaPosition before = PlaceInSaga(player);
    --before.region;
    return SagaMaxArmyCost(player) - GameConfig::m_sagaConfig.GetMaxArmyPower(before);
}

// How many of a group are still free to place: with 5 owned and 3 on the field, 2. Never negative,
// even if the field holds more than the inventory.
int Economy::PlayerHasAvailableItems(const IArmyOnField& level, const PlayerResources& resources,
                                     std::string_view groupName) {
    return std::max(resources.UnitAmountInInventory(groupName) - level.GetUnitCount(groupName), 0);
}

// True as soon as one owned group has both a spare unit and a cost that fits under the rank's army
// limit. Reaching the limit exactly is allowed: with a limit of 100 and an army of 90, a group
// that costs 10 still fits. Groups without a definition are passed over. The player's resources
// must be present.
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

// The base pile grows with the multiplier of the rank, and fractions are dropped: a base of 25
// times 1.5 gives 37.
int Economy::GetMaxGoldPile(int rank) {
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
    const std::vector<int>* multipliers = rarity == ItemKinds::GOLD     ? &GameConfig::shardMultiplierMythic
                                          : rarity == ItemKinds::SILVER ? &GameConfig::shardMultiplierRare
                                          : rarity == ItemKinds::BRONZE ? &GameConfig::shardMultiplierCommon
                                                                        : nullptr;
    // A rarity without a table yields 0, while a rank outside a known table yields the neutral 1
    // below. Callers can't treat the two alike.
    if (!multipliers) return 0;
    // A negative rank turns into a huge unsigned number here, so the single comparison below
    // catches both ends. Unlike the gold multiplier, ranks past the list don't keep its last
    // value.
    const size_t position = static_cast<size_t>(rank);
    return position < multipliers->size() ? (*multipliers)[position] : 1;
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

// Any rarity other than gold and silver gets the largest allowance, unknown ones included.
int Economy::GetMaximumUnits(std::string_view rarity) {
    return rarity == ItemKinds::GOLD ? 2 : rarity == ItemKinds::SILVER ? 4 : 8;
}

int Economy::GetSellingPriceForFragments(int amount, std::string_view rarity) {
    return PriceOf(GameConfig::m_inventoryConfigData->fragmentSellPrices, rarity) * amount;
}

// --- Skills

int Economy::GetTomeUpgradeAmountForLevel(int level) {
    // The level is the one already reached, counted from 0, so level 0 asks for the cost of level
    // 1. From level 2 the cost of level 3 follows, and -1 says that there is no further step; it
    // must not be used as an amount.
    const TomeConfigDataObject& config = *GameConfig::m_tomeConfig;
    if (level == 0) return config.level1TomeCost;
    if (level == 1) return config.level2TomeCost;
    if (level == 2) return config.level3TomeCost;
    return -1;
}

int Economy::GetSellingPriceForTomes(int amount, std::string_view rarity) {
    return PriceOf(GameConfig::m_tomeConfig->tomeSellPrices, rarity) * amount;
}

int Economy::GetSkillRefundCost(std::string_view rarity, int level) {
    const TomeRefundCostDataObject& costs = *GameConfig::m_tomeConfig->tomeRefundTokenCosts;
    const struct {
        std::string_view rarity;
        int byLevel[3];
    } rows[] = {{ItemKinds::BRONZE, {costs.commonLevel1, costs.commonLevel2, costs.commonLevel3}},
                {ItemKinds::SILVER, {costs.rareLevel1, costs.rareLevel2, costs.rareLevel3}},
                {ItemKinds::GOLD, {costs.mythicLevel1, costs.mythicLevel2, costs.mythicLevel3}}};
    // Rarity and level have to match together, because the level is used as an index into three
    // entries. Level 1 of a silver skill reads rareLevel2.
    for (const auto& row : rows) {
        if (row.rarity == rarity && level >= 0 && level < 3) return row.byLevel[level];
    }
    // Far above the configured costs one would expect, so an unknown rarity or level can't pass
    // for a free refund.
    return 10'000'000;
}

int Economy::GetUnlockRankFromTomeSlot(int slot) {
    return AtClamped(GameConfig::m_unitUpgradeConfigData->skillSlotUnlockLevel, slot);
}

int Economy::SkillSlotsUnlocked(int unitLevel) {
    int slots = 0;
    // Slots are counted from 0 until the first one that asks for a higher level. The bound on the
    // count is needed because slots beyond the list repeat its last level: a unit that reaches
    // that level would otherwise never leave the loop.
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
    const CommanderLevelUpConfig& config = *GameConfig::m_commanderLevelUpCostConfig;
    // The case of the letters doesn't matter, so "Epic" and "epic" find the same costs. Null is
    // the answer for other text, and the cost and rank methods below use the result without
    // checking it: they need one of the four rarities.
    const auto parsed = ParseEnum<CommanderMetaData::CommandeRarity>(rarity, LetterCase::Ignored);
    if (!parsed) return nullptr;
    switch (*parsed) {
        case CommanderMetaData::CommandeRarity::common:
            return config.commonCommanderCosts;
        case CommanderMetaData::CommandeRarity::rare:
            return config.rareCommanderCosts;
        case CommanderMetaData::CommandeRarity::epic:
            return config.epicCommanderCosts;
        case CommanderMetaData::CommandeRarity::mythic:
            return config.mythicCommanderCosts;
    }
    return nullptr;
}

// The rank is the exponent here, so the cost grows by a constant factor. With 100 + 20 as the base
// sum and a growth rate of 1.5, rank 2 costs 120 * 2.25 = 270. Halves are rounded to the even
// neighbour.
double Economy::GetCommanderLevelupXpCost(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    return RoundHalfEven((costs->baseXP + costs->xpVariable) * std::pow(costs->xpGrowthRate, commanderRank));
}

/// Rounded up to a multiple of the unit.
static double CurrencyCost(double base, double growthRate, int commanderRank, double unit) {
    // Here the rank is the base and the growth rate the exponent, the reverse of the XP formula. A
    // base of 100, a rate of 1.5, rank 3 and a unit of 50 give about 519.6, which is 10.4 units,
    // so 11 units or 550. The unit must not be 0, or the result is not a number.
    return unit * std::ceil(base * std::pow(commanderRank, growthRate) / unit);
}

double Economy::GetCommanderLevelupGoldCost(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    return CurrencyCost(costs->baseGold, costs->currencyGrowthRate, commanderRank, costs->goldVariable);
}

double Economy::GetCommanderLevelupPrismaticCost(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    return CurrencyCost(costs->basePrismatic, costs->currencyGrowthRate, commanderRank,
                        costs->prismaticVariable);
}

// Entry 0 of maxLevel is the cap for player rank 1. Ranks past the list keep the last cap. A rank
// below 1 has to be refused first, since clamping would lend it the cap of rank 1.
bool Economy::IsPlayerEligibleForUpgrade(int playerRank, int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    return playerRank >= 1 && AtClamped(costs->maxLevel, playerRank - 1) >= commanderRank;
}

int Economy::GetPlayerRankRequiredForCommanderUpgrade(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    const std::vector<int>& levels = costs->maxLevel;
    // Looks for the neighbouring caps between which the commander's rank falls. With caps 5, 10
    // and 15, rank 7 lies above entry 0 and within entry 1, so player rank 2 is needed; the + 1
    // turns the index into a rank. Rank 4 is within the first cap and gets the 1 below.
    for (size_t i = 1; i < levels.size(); ++i) {
        if (levels[i - 1] < commanderRank && levels[i] >= commanderRank) return static_cast<int>(i) + 1;
    }
    return 1;
}

bool Economy::HasCommanderMaxedOut(int commanderRank, std::string_view rarity) {
    const Ref<CommanderBaseValue> costs = GetCommanderUpgradeConfig(rarity);
    // The last cap is the highest rank of all when the list ascends. The check for an empty list
    // must come first, because back() on one is undefined.
    return !costs->maxLevel.empty() && commanderRank == costs->maxLevel.back();
}

std::string_view Economy::GetRuneFamily(std::string_view runeId) {
    const RunesDataObject* rune = Definitions::GetRunesMetaData(runeId);
    return rune ? std::string_view(rune->runeFamily) : "";
}

bool Economy::CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(int slot,
                                                               const CommanderSlotConfig& commander) {
    const std::vector<int>& levels = GameConfig::m_commanderLevelUpCostConfig->commanderRuneSlotUnlockLevel;
    // A negative slot becomes a huge position and is refused like one beyond the list.
    const size_t position = static_cast<size_t>(slot);
    return position < levels.size() && commander.level >= levels[position];
}

bool Economy::CheckIfRuneIsValidForRuneSlot(bool isCraftSlot, std::string_view newRuneId,
                                            const CommanderSlotConfig& commander, int targetSlot) {
    if (isCraftSlot || commander.attachedRunes.IsEmpty()) return true;
    if (!CheckIfRuneSlotIsAvailableAtCurrentCommanderRank(targetSlot, commander)) return false;
    // A commander wears one rune of a family at a time. The first slot found with the new rune's
    // family decides: only replacing that very rune is allowed. With the family worn in slot 0,
    // target 0 is valid and target 2 is not.
    for (int slot = 0; slot < 3; ++slot) {
        const Ref<AttachedRuneConfig>* worn = commander.attachedRunes.Find(slot);
        if (worn && GetRuneFamily((*worn)->runeId) == GetRuneFamily(newRuneId)) return slot == targetSlot;
    }
    return true;
}

// --- Talents

template <class Config>
static Config* FindByTalentRarity(const OrderedMap<TalentRarity, Ref<Config>>& configs,
                                  std::string_view rarity) {
    // Null stands both for text that names no rarity and for a rarity without an entry.
    const std::optional<TalentRarity> parsed = ParseEnum<TalentRarity>(rarity, LetterCase::Ignored);
    const Ref<Config>* config = parsed ? configs.Find(*parsed) : nullptr;
    return config ? config->Get() : nullptr;
}

// A rarity without requirements costs no talent points.
int Economy::GetTalentUnlockCost(std::string_view rarity) {
    const auto* requirement =
        FindByTalentRarity(GameConfig::m_commanderTalentConfig->unlockRequirements, rarity);
    return requirement ? requirement->talentPoint : 0;
}

CommanderTalentUpgradeBaseValue* Economy::GetCommanderTalentUpgradeConfig(std::string_view rarity) {
    return FindByTalentRarity(GameConfig::m_commanderTalentConfig->upgradeRequirements, rarity);
}

// Linear in the level to be reached, truncated once at the end: 100 * 1.5 * 3 = 450. The rarity
// must have an upgrade entry, as it is used unchecked.
int Economy::GetCommanderTalentUpgradeGoldCost(std::string_view rarity, int targetLevel) {
    const Ref<CommanderTalentUpgradeBaseValue> costs = GetCommanderTalentUpgradeConfig(rarity);
    return TruncToInt32(costs->baseGold * costs->goldMultiplier * targetLevel);
}

int Economy::GetCommanderTalentUpgradePrismaticCost(std::string_view rarity, int targetLevel) {
    const Ref<CommanderTalentUpgradeBaseValue> costs = GetCommanderTalentUpgradeConfig(rarity);
    return TruncToInt32(costs->basePrismaticFragments * costs->prismaticFragmentsMultiplier * targetLevel);
}

int Economy::GetTalentTreeResetCost(int resetTokensUsed) {
    // Resetting is free while the lesson on commander talents is next. Needs m_ftueManager, which
    // GameManager::Shutdown clears.
    if (GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::commanderTalents)) return 0;
    const ResetTokenConfig& config = *GameConfig::m_resetTokenConfig;
    // Each token used multiplies the price again: with a base of 50 and a multiplier of 2, the
    // first reset costs 50 and the one after three tokens 400.
    return TruncToInt32(std::pow(config.costMultiplier, resetTokensUsed) * config.baseGemCost);
}

// --- Rating points

int Economy::CalculateBonusRPGain(int bonus, bool won) {
    return won ? std::min(bonus, 50) : 0;
}

int Economy::CalculateRPGain(int currentRating, int minimumRating, int maximumRating, int minimumPoints,
                             int maximumPoints) {
    // Equal bounds would make the division below one by zero.
    if (maximumRating == minimumRating) return minimumPoints;
    return minimumPoints + (currentRating - minimumRating) / (maximumRating - minimumRating) *
                               (maximumPoints - minimumPoints);
}

}  // namespace Brindlemark
