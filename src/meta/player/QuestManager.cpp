#include "meta/player/QuestManager.h"

#include <algorithm>

#include "data/Gacha.h"
#include "data/GameConfig.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "meta/player/Answered.h"
#include "meta/player/NotificationManager.h"
#include "meta/player/PlayerInventoryData.h"
#include "net/Metrics.h"
#include "net/Requests.h"

namespace Brindlemark {

using Data::AchievementData, Data::AchievementTierData, Data::PlayerQuestDataObject, Data::QuestTierState;

// --- An achievement

QuestData::QuestData(AchievementData* achievement)
    : m_achievement(achievement),
      m_progress(New<PlayerQuestDataObject>(achievement->identifier, achievement->identifier)) {}

const AchievementTierData& QuestData::GetTierData(int tier) const {
    return *(*m_achievement->tiers)[static_cast<size_t>(std::clamp(tier, 0, NumberOfTiers() - 1))];
}

QuestTierState QuestData::GetTierState(int tier) const {
    if (std::ranges::count(m_progress->claimedTiers, tier) > 0) return QuestTierState::CLAIMED;
    return Amount() >= GetTierData(tier).requiredAmount ? QuestTierState::COMPLETED_NOT_CLAIMED
                                                        : QuestTierState::NOT_COMPLETED;
}

int QuestData::ActiveTier() const {
    int tier = 0;
    while (tier < NumberOfTiers() && Amount() >= GetTierData(tier).requiredAmount)
        ++tier;
    return tier;
}

int QuestData::CurrentTier() const {
    const std::vector<int>& claimed = m_progress->claimedTiers;
    return claimed.empty() ? 0 : std::clamp(std::ranges::max(claimed) + 1, 0, NumberOfTiers() - 1);
}

bool QuestData::IsTierTitleReward() const {
    if (!m_achievement->IsTieredQuest()) return false;
    const GenericItemData* first = GetTierData(0).reward;
    return first && first->category == ItemKinds::TITLE &&
           std::ranges::all_of(*m_achievement->tiers, [&](const AchievementTierData* tier) {
               return tier->reward && tier->reward->category == first->category &&
                      tier->reward->name == first->name;
           });
}

// --- All of them

QuestManager::QuestManager(const Records& records) {
    for (AchievementData* achievement : GameConfig::m_questConfigurations)
        if (!achievement->tiers.IsNull() && !achievement->tiers->empty())
            m_quests.emplace_back(New<QuestData>(achievement));
    SetUpdatedQuestDatas(records, false);
}

QuestData* QuestManager::Find(std::string_view id) const {
    const auto found = std::ranges::find_if(
        m_quests, [id](const QuestData* q) { return q->m_achievement->identifier == id; });
    return found == m_quests.end() ? nullptr : found->Get();
}

std::vector<Ref<QuestData>> QuestManager::GetCategory(std::string_view category) const {
    std::vector<Ref<QuestData>> quests;
    for (const Ref<QuestData>& quest : m_quests)
        if (quest->m_achievement->category == category) quests.push_back(quest);
    std::ranges::stable_sort(quests, {}, [](const Ref<QuestData>& q) { return q->m_achievement->sortOrder; });
    return quests;
}

int QuestManager::GetClaimableQuestsCount() const {
    return static_cast<int>(
        std::ranges::count_if(m_quests, [](const QuestData* q) { return q->IsClaimable(); }));
}

// --- Progress

void QuestManager::ProgressQuest(std::string_view action) {
    for (size_t i = 0; i < m_quests.size(); ++i) {
        const Ref<QuestData> quest = m_quests[i];
        if (quest->m_achievement->GetLogic() != action) continue;
        const int before = quest->ActiveTier();
        quest->m_isDirty = true;
        ++quest->m_progress->currentAmount;
        if (quest->ActiveTier() != before) Completed(*quest);
    }
}

void QuestManager::SendToServer() {
    for (const Ref<QuestData>& quest : m_quests) {
        if (!std::exchange(quest->m_isDirty, false)) continue;
        if (quest->m_achievement->GetLogic() == "streakster") {
            PlayerQuestDataObject::UpdateStreak(+[] {}, {});
        } else {
            const auto taken = [this](HttpC* c) {
                if (const Ref<PlayerQuestDataObject> record = Corbeline::AnswerOf<PlayerQuestDataObject>(c))
                    SetUpdatedQuestDatas({record}, true);
            };
            const auto failed = [quest](HttpC* c) {
                quest->m_isDirty = true;
                Corbeline::FailureBeforeResult(c);
            };
            quest->m_progress->UpdateQuest({this, taken}, quest->m_achievement->identifier, {this, failed});
        }
    }
}

void QuestManager::SetUpdatedQuestDatas(const Records& records, bool areCelebrated) {
    for (const Ref<PlayerQuestDataObject>& record : records) {
        const Ref<QuestData> quest = record ? Find(record->quest) : nullptr;
        if (!quest) continue;
        const int before = quest->ActiveTier();
        PlayerQuestDataObject& own = *quest->m_progress;
        own.currentAmount = std::max(own.currentAmount, record->currentAmount);
        for (const int tier : record->claimedTiers)
            if (std::ranges::count(own.claimedTiers, tier) == 0) own.SetTierAsClaimed(tier);
        if (areCelebrated) {
            if (quest->ActiveTier() > before) Completed(*quest);
            continue;
        }
        // It is the player's own, in which counting goes on.
        record->currentAmount = own.currentAmount;
        record->claimedTiers = own.claimedTiers;
        quest->m_progress = record;
    }
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUESTS_UPDATED);
}

void QuestManager::ProgressQuestsUsingRealtimeConnectionData(std::string_view id, int amount) {
    const Ref<QuestData> quest = Find(id);
    if (!quest) return;
    const int before = quest->ActiveTier();
    quest->m_progress->currentAmount = amount;
    if (quest->ActiveTier() > before) Completed(*quest);
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUESTS_UPDATED);
}

void QuestManager::Completed(QuestData& quest) {
    Metrics::SendQuestComplete(std::string(quest.m_achievement->GetLogic()));
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_COMPLETED, &quest);
}

// --- Claims

void QuestManager::ClaimQuest(QuestData* quest, BmState* screen, Delegate<void()> refused) {
    const int tier = quest->CurrentTier();
    const Ref<GenericItemData> reward = quest->GetTierData(tier).reward;
    PlayerInventoryData& inventory = *screen->m_inventory;
    const bool isLook = reward && ItemKinds::IsCosmetic(reward->category),
               isNewLook = isLook && !inventory.HasCosmetic(reward->category, reward->name);
    if (isLook) {
        inventory.AddNewCosmeticItem(reward->category, reward->name, reward->upgradeLevel);
    } else if (reward) {
        inventory.AddToResources(reward->name, reward->amount);
    }
    const auto ok = [own = screen->m_inventory](HttpC* answer) { own->TakeAnswer(answer); };
    const auto takeBack = [=, claimed = Ref<QuestData>(quest)] {
        std::erase(claimed->m_progress->claimedTiers, tier);
        if (isNewLook) NotificationManager::ConsumeCosmeticNotification(reward->category, reward->name);
        EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_CLAIMED, claimed);
        if (refused) refused();
    };
    quest->m_progress->ClaimTierReward(tier, Answered(screen, {screen, ok}, {screen, takeBack}),
                                       quest->m_achievement->identifier);
    quest->m_progress->SetTierAsClaimed(tier);
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_CLAIMED, quest);
}

}  // namespace Brindlemark
