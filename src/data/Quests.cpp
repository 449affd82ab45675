#include "data/Quests.h"

#include "data/Gacha.h"
#include "data/Members.h"
#include "data/Player.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(QuestDataObject, DataObject, identifier, questType, description, points, logic, requiredAmount)
RECORD_MEMBERS(QuestChestDataObject, DataObject, pointsRequired, seasonXpReward, gachaReward)
RECORD_MEMBERS(QuestChestsConfigDataObject, DataObject, dailyChests, weeklyChests, seasonalChests)
RECORD_MEMBERS(DailyWeeklyQuestProgressionStatusDataObject, DataObject, playerId, quest, currentAmount,
               claimed)
RECORD_MEMBERS(PlayerQuestProgressionsDataObject, DataObject, dailyPoints, weeklyPoints, seasonalPoints,
               dailyChestClaims, weeklyChestClaims, seasonalChestClaims, nextDailyReset, nextWeeklyReset,
               nextSeasonalReset)
RECORD_MEMBERS(QuestProgressDataObject, DataObject, dailyQuests, weeklyQuests, seasonalQuests, questState)
RECORD_MEMBERS(ClaimDailyQuestRequestResponse, DataObject, weeklyPoints)
RECORD_MEMBERS(ClaimDailyQuestRewardChestResponse, DataObject, playerSeasonXp, seasonXpGain,
               claimedSeasonRewards, player, resources, claimedGachas, autoElixirExpiration)
RECORD_MEMBERS(FetchAllQuestsFromServerAgainResponse, DataObject, dailyQuests, weeklyQuests, seasonalQuests,
               state, questMeta)
RECORD_MEMBERS(AchievementTierData, DataObject, requiredAmount, reward)
RECORD_MEMBERS(AchievementData, DataObject, identifier, description, category, sortOrder, tiers)
RECORD_MEMBERS(PlayerQuestDataObject, DataObject, playerId, questId, quest, currentAmount, claimedTiers)
RECORD_MEMBERS(AchievementDataObject, DataObject, achievementData)

}  // namespace Brindlemark::Data
