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

void AchievementDataObject::AddAchievementData(const std::string& key, std::string_view identifier,
                                               const NullableText& value1, const NullableText& value2) {
    if (achievementData.Contains(key)) return;
    std::string report(identifier);
    for (const NullableText* value : {&value1, &value2}) {
        if (!value->IsNull()) report += "," + value->Value();
    }
    achievementData.Set(key, std::move(report));
}

QuestTierState DailyWeeklyQuestProgressionStatusDataObject::State(const QuestDataObject& quest_) const {
    if (claimed) return QuestTierState::CLAIMED;
    return currentAmount >= quest_.requiredAmount ? QuestTierState::COMPLETED_NOT_CLAIMED
                                                  : QuestTierState::NOT_COMPLETED;
}

auto QuestProgressDataObject::QuestsOfType(std::string_view questType) const -> const Quests& {
    return questType == "daily" ? dailyQuests : questType == "seasonal" ? seasonalQuests : weeklyQuests;
}

DailyWeeklyQuestProgressionStatusDataObject* QuestProgressDataObject::GetProgressionObjectForQuest(
    const QuestDataObject& quest) const {
    const Quests& quests = QuestsOfType(quest.questType);
    for (size_t i = quests.size(); i-- > 0;) {
        if (quests[i]->quest == quest.identifier) return quests[i];
    }
    return nullptr;
}

std::string_view AchievementData::GetLogic() const {
    constexpr std::pair<std::string_view, std::string_view> kActions[] = {
        {"Slayer", "kill"},          {"ForceOfNature", "forceOfNature"}, {"Siegemaster", "siegemaster"},
        {"Immortal", "immortal"},    {"LikeFacebook", "likeFacebook"},   {"JoinDiscord", "joinDiscord"},
        {"Streakster", "streakster"}};
    for (const auto& [achievement, action] : kActions) {
        if (achievement == identifier) return action;
    }
    return {};
}

}  // namespace Brindlemark::Data
