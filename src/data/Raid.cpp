#include "data/Raid.h"

#include "data/Clan.h"
#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Quests.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(RaidBattleModifierScalingConfig, DataObject, tier1, tier2, tier3)
RECORD_MEMBERS(RaidRules, DataObject, pveFeatureUnlockRank, maxRaidScoreLoss, raidWinScoreAmount,
               ratingThresholds, unitLevels, rewardRanks, minimumPlayerScale, modifierCount, modifierScaling,
               raidStartDays, raidStartOffsetMinute, raidDurationMinutes, starRatingRewardPenaltyOnLoss)
RECORD_MEMBERS(RaidConfig, RaidRules)
RECORD_MEMBERS(GlobalRaidConfig, RaidRules)
RECORD_MEMBERS(RaidRotationConfig, DataObject, raidIds)
RECORD_MEMBERS(Raid, DataObject, _id, name, description, portrait, raidType, battleDurationSeconds, levelName,
               healthPool, disabled, bossUnitHealth, bossUnitAttackPower)
RECORD_MEMBERS(RaidModifierData, EffectDataObject, targetingTypes, cooldown, primaryGameplayValue,
               secondaryGameplayValue, primaryValueUIType, secondaryValueUIType)
RECORD_MEMBERS(RaidEncounter, DataObject, _id, raidId, modifiers, end, start, bossLife, bossLifeDamage,
               runningNumber, seasonNumber)
RECORD_MEMBERS(RaidEncounterData, RaidEncounter, raidRewards)
RECORD_MEMBERS(RaidEncounterData::RewardData, DataObject, gachaName, damageThreshold)
RECORD_MEMBERS(GlobalRaidEncounterData, RaidEncounter, raidRewards, raidRewards2)
RECORD_MEMBERS(GlobalRaidEncounterData::RewardData, DataObject, LooseTier, WinTier, damageThreshold)
RECORD_MEMBERS(RaidParticipation, DataObject, damages, damage, lifeDamage, tries, rationsUsed, lastStart)
RECORD_MEMBERS(RaidRun, DataObject, _id, raidEncounterId, raidId, starRating, healthPool, healthPoolDamage,
               resultSent, bossDefeatedTimeStamp)
RECORD_MEMBERS(TeamRaidData, RaidRun, teamId, participants, playerAmountUsedForScaling)
RECORD_MEMBERS(TeamRaidData::ParticipationData, RaidParticipation, accumulatedArmorDamage)
RECORD_MEMBERS(PlayerRaidData, RaidRun, playerId, results, participants, topTries)
RECORD_MEMBERS(PlayerRaidData::ResultsData, RaidParticipation, playerId, accumulatedArmorDamage)
RECORD_MEMBERS(RaidState, DataObject, raid, raidLevel, activeRaid)
RECORD_MEMBERS(RaidData, RaidState, teamRaid, raidEncounter)
RECORD_MEMBERS(GlobalRaidData, RaidState, playerRaid, raidEncounter)
RECORD_MEMBERS(RaidClaimData, DataObject, newRaidData, claimReward, quests)
RECORD_MEMBERS(GlobalRaidClaimData, DataObject, newRaidData, claimReward, quests)
RECORD_MEMBERS(GRBTopClan, DataObject, name, clanTag, bannerID)
RECORD_MEMBERS(UnitBossDamageEntry, DataObject, unitGroupType, powerStonesOnUnit, unitLevel, damageAmount)
RECORD_MEMBERS(RaidBattleResultMetrics, DataObject, damagePerUnitGroup, timeToBreakArmor, forfeited,
               enemiesKilled)
RECORD_MEMBERS(RaidBattleResultMessage, DataObject, teamRaidId, damage, damageThresholdMet, metrics)
RECORD_MEMBERS(RaidBattleRequestResult, DataObject, raidData, playerResources, playerDamages)
RECORD_MEMBERS(GlobalRaidBattleRequestResult, DataObject, globalRaidData, playerResources, playerDamages)
RECORD_MEMBERS(RaidBattleResultResponse, DataObject, teamRaidUpdate)
RECORD_MEMBERS(GlobalRaidBattleResultResponse, DataObject, playerRaidUpdate, topDamagesLeaderboard,
               topTriesLeaderboard, bossLifeDamage, grbClanLeaderboard)
RECORD_MEMBERS(GlobalRaidLeaderBoardEntries, DataObject, data)
RECORD_MEMBERS(RaidLeaderboardEntry, DataObject, _id, raidScore, raidScoreCapEncounterNumber)
RECORD_MEMBERS(RaidLeaderboard, DataObject, seasonNumber, eraName, seasonEndTime, clans, entries)

}  // namespace Brindlemark::Data
