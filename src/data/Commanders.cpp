#include "data/Commanders.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "data/Members.h"
#include "framework/ServerTime.h"

RECORD_MEMBERS(AttachedRuneConfig, Corbeline::DataObject, runeId, runeExpirationTime)
RECORD_MEMBERS(UpgradedTalentsConfig, Corbeline::DataObject, talentId, currentLevel)
RECORD_MEMBERS(CommanderSlotConfig, Corbeline::DataObject, active, commanderId, level, commanderXP,
               talentPoints, resetTokensUsed, attachedRunes, attachedTalents, upgradedTalents)

Brindlemark::Data::EquippedCommanderInfo* CommanderSlotConfig::Equipped() const {
    auto* equipped = New<Brindlemark::Data::EquippedCommanderInfo>();
    equipped->commanderId = commanderId;
    equipped->level = level;
    const DateTime soon = Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(1);
    for (const auto& [slot, rune] : attachedRunes)
        if (rune && rune->runeExpirationTime >= soon) equipped->attachedRunes.push_back(rune->runeId);
    equipped->attachedTalents = attachedTalents;
    equipped->upgradedTalents = upgradedTalents;
    return equipped;
}

static int LevelIn(const std::vector<Ref<UpgradedTalentsConfig>>& upgraded, std::string_view talentId) {
    const auto talent = std::ranges::find(upgraded, talentId, &UpgradedTalentsConfig::talentId);
    return talent == upgraded.end() ? 1 : (*talent)->currentLevel;
}

bool CommanderSlotConfig::HasTalent(std::string_view talentId) const {
    return std::ranges::count(attachedTalents, talentId) > 0;
}

int CommanderSlotConfig::TalentLevel(std::string_view talentId) const {
    return LevelIn(upgradedTalents, talentId);
}

namespace Brindlemark::Artifacts {

RECORD_MEMBERS(CommanderMetaData, Corbeline::DataObject, commanderId, isLive, effectType, passiveTalents,
               asset, commanderRarity, values)

std::vector<std::string> CommanderMetaData::Talents() const {
    std::vector<std::string> talents;
    if (!effectType.empty()) talents.push_back(effectType);
    for (const std::string& id : passiveTalents)
        if (std::ranges::count(talents, id) == 0) talents.push_back(id);
    return talents;
}

bool CommanderMetaData::CanLearn(const Data::TalentDataObject& talent,
                                 const std::vector<const Data::TalentDataObject*>& learnt) const {
    if (!talent.isLive || std::ranges::count(learnt, &talent) > 0) return false;
    if (learnt.empty()) return talent.talentId == effectType;
    return std::ranges::count(passiveTalents, talent.talentId) > 0 &&
           std::ranges::any_of(learnt, [&](const Data::TalentDataObject* before) {
               return before && std::ranges::count(before->nextTalent, talent.talentId) > 0;
           });
}

}  // namespace Brindlemark::Artifacts

namespace Brindlemark::Data {

RECORD_MEMBERS(EquippedCommanderInfo, DataObject, commanderId, level, attachedRunes, attachedTalents,
               upgradedTalents)
RECORD_MEMBERS(CommanderBaseValue, DataObject, baseXP, xpGrowthRate, xpVariable, baseGold, basePrismatic,
               currencyGrowthRate, goldVariable, prismaticVariable, maxLevel)
RECORD_MEMBERS(CommanderLevelUpConfig, DataObject, commonCommanderCosts, rareCommanderCosts,
               epicCommanderCosts, mythicCommanderCosts, commanderRuneSlotUnlockLevel)
RECORD_MEMBERS(CommanderUnlockRankConfig, DataObject, minimumRank)
RECORD_MEMBERS(CommanderTalentUnlockRequirement, DataObject, talentPoint)
RECORD_MEMBERS(CommanderTalentUpgradeBaseValue, DataObject, baseGold, basePrismaticFragments, goldMultiplier,
               prismaticFragmentsMultiplier)
RECORD_MEMBERS(CommanderTalentConfig, DataObject, unlockRequirements, upgradeRequirements)
RECORD_MEMBERS(ResetTokenConfig, DataObject, baseGemCost, costMultiplier, maxResetsPerCommander)
RECORD_MEMBERS(CommanderEffectDataObject, DataObject, effectId, effectType, triggers, value, valueType,
               values)
RECORD_MEMBERS(TalentDataObject, DataObject, talentId, talentType, talentRarity, uiAssetName, talentEffects,
               maxLevel, uiSlot, isLive, nextTalent, nextTalentPath)
RECORD_MEMBERS(RunesDataObject, DataObject, runeId, runeFamily, runeType, runeRarity, uiAssetName,
               runeEffects, isLive, duration, upgradeRequirement, rank, values, upgradeResult)

int EquippedCommanderInfo::GetCurrentTalentLevel(std::string_view talentId) const {
    return LevelIn(upgradedTalents, talentId);
}

// What levels cost

double CommanderBaseValue::XpCost(int level) const {
    return RoundHalfEven((baseXP + xpVariable) * std::pow(xpGrowthRate, level));
}

/// Rounded up to a multiple of the unit.
static double CurrencyCost(double base, double growthRate, int level, double unit) {
    return unit * std::ceil(base * std::pow(level, growthRate) / unit);
}

double CommanderBaseValue::GoldCost(int level) const {
    return CurrencyCost(baseGold, currencyGrowthRate, level, goldVariable);
}

double CommanderBaseValue::PrismaticCost(int level) const {
    return CurrencyCost(basePrismatic, currencyGrowthRate, level, prismaticVariable);
}

bool CommanderBaseValue::IsOpen(int level, int playerRank) const {
    if (playerRank < 1 || maxLevel.empty()) return false;
    return maxLevel[std::min(static_cast<size_t>(playerRank), maxLevel.size()) - 1] >= level;
}

CommanderBaseValue* CommanderLevelUpConfig::CostsOf(std::string_view rarity) const {
    using Rarity = Artifacts::CommanderMetaData::CommandeRarity;
    const std::optional<Rarity> parsed = ParseEnum<Rarity>(rarity, LetterCase::Ignored);
    if (!parsed) return nullptr;
    const Ref<CommanderBaseValue> costs[] = {commonCommanderCosts, rareCommanderCosts, epicCommanderCosts,
                                             mythicCommanderCosts};
    return costs[static_cast<size_t>(*parsed)];
}

bool CommanderLevelUpConfig::IsRuneSlotOpen(int slot, int commanderLevel) const {
    const size_t position = static_cast<size_t>(slot);
    return position < commanderRuneSlotUnlockLevel.size() &&
           commanderLevel >= commanderRuneSlotUnlockLevel[position];
}

// What talents cost

int CommanderTalentUpgradeBaseValue::GoldCost(int level) const {
    return TruncToInt32(baseGold * goldMultiplier * level);
}

int CommanderTalentUpgradeBaseValue::PrismaticCost(int level) const {
    return TruncToInt32(basePrismaticFragments * prismaticFragmentsMultiplier * level);
}

template <class Config>
static Config* FindByRarity(const OrderedMap<TalentRarity, Ref<Config>>& configs, std::string_view rarity) {
    const std::optional<TalentRarity> parsed = ParseEnum<TalentRarity>(rarity, LetterCase::Ignored);
    const Ref<Config>* config = parsed ? configs.Find(*parsed) : nullptr;
    return config ? config->Get() : nullptr;
}

int CommanderTalentConfig::UnlockCost(std::string_view rarity) const {
    const CommanderTalentUnlockRequirement* requirement = FindByRarity(unlockRequirements, rarity);
    return requirement ? requirement->talentPoint : 0;
}

CommanderTalentUpgradeBaseValue* CommanderTalentConfig::UpgradeCostsOf(std::string_view rarity) const {
    return FindByRarity(upgradeRequirements, rarity);
}

int ResetTokenConfig::Cost(int resetsBefore) const {
    return TruncToInt32(std::pow(costMultiplier, resetsBefore) * baseGemCost);
}

float CommanderEffectDataObject::ValueAt(int level) const {
    return level >= 1 && level <= std::ssize(value) ? value[static_cast<size_t>(level) - 1] : 0;
}

}  // namespace Brindlemark::Data
