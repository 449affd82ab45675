#include "data/Commanders.h"

#include "data/Members.h"

RECORD_MEMBERS(AttachedRuneConfig, Corbeline::DataObject, runeId, runeExpirationTime)
RECORD_MEMBERS(UpgradedTalentsConfig, Corbeline::DataObject, talentId, currentLevel)
RECORD_MEMBERS(CommanderSlotConfig, Corbeline::DataObject, active, commanderId, level, commanderXP,
               talentPoints, resetTokensUsed, attachedRunes, attachedTalents, upgradedTalents)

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

}  // namespace Brindlemark::Data
