#include "data/Commanders.h"

#include <algorithm>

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
        if (rune && rune->runeExpirationTime.ToUtc() >= soon) equipped->attachedRunes.push_back(rune->runeId);
    equipped->attachedTalents = attachedTalents;
    equipped->upgradedTalents = upgradedTalents;
    return equipped;
}

namespace Brindlemark::Artifacts {

RECORD_MEMBERS(CommanderMetaData, Corbeline::DataObject, commanderId, isLive, effectType, passiveTalents,
               asset, commanderRarity, values)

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
    const auto talent = std::ranges::find(upgradedTalents, talentId, &UpgradedTalentsConfig::talentId);
    return talent == upgradedTalents.end() ? 1 : (*talent)->currentLevel;
}

float CommanderEffectDataObject::ValueAt(int level) const {
    return level >= 1 && level <= std::ssize(value) ? value[static_cast<size_t>(level) - 1] : 0;
}

}  // namespace Brindlemark::Data
