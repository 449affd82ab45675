#include "meta/quests/QuestManager.h"

#include <algorithm>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/inventory/Awaited.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/quests/QuestWidgets.h"
#include "net/Metrics.h"
#include "net/Requests.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using Data::AchievementData, Data::AchievementTierData, Data::PlayerQuestDataObject, Data::QuestTierState;
using enum RelativeTo;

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
    for (AchievementData* achievement : GameManager::m_questConfigurations)
        if (!achievement->tiers.IsNull() && !achievement->tiers->empty())
            m_quests.emplace_back(New<QuestData>(achievement));
    SetUpdatedQuestDatas(records, false);
}

void QuestManager::Destroy() {
    m_notificationQueue.clear();
    if (m_bannerContainer) m_bannerContainer->DestroyNow();
    Retire();
}

void QuestManager::Unlink() {
    m_quests.clear();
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
            quest->m_progress->UpdateQuest({this, taken}, quest->m_achievement->identifier,
                                           {this, [quest] { quest->m_isDirty = true; }});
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
        if (areCelebrated && quest->ActiveTier() > before) Completed(*quest);
    }
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUESTS_UPDATED);
}

void QuestManager::ProgressQuestsUsingRealtimeConnectionData(std::string_view id, int amount) {
    const Ref<QuestData> quest = Find(id);
    if (!quest) return;
    const int before = quest->ActiveTier();
    quest->m_progress->currentAmount = amount;
    if (quest->ActiveTier() > before) Completed(*quest);
}

void QuestManager::Completed(QuestData& quest) {
    Metrics::SendQuestComplete(std::string(quest.m_achievement->GetLogic()));
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_COMPLETED, &quest);
    const int tier = quest.ActiveTier() - 1;
    const AchievementTierData& reached = quest.GetTierData(tier);
    const AchievementData& achievement = *quest.m_achievement;
    Announce({.id = achievement.identifier,
              .header = I18n::Translate(achievement.identifier) + " " + std::to_string(tier + 1) + "/" +
                        std::to_string(quest.NumberOfTiers()),
              .description = DescribeQuest(achievement.description, reached.requiredAmount),
              .questType = "achievement",
              .reward = reached.reward});
}

void QuestManager::DailyWeeklyQuestComplete(const Data::QuestDataObject& quest) {
    Announce({.id = quest.identifier,
              .header = {},
              .description = DescribeQuest(quest.description, quest.requiredAmount),
              .questType = quest.questType,
              .reward = New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                             QuestLook::Of(quest.questType).points, 0, quest.points)});
}

// --- Claims

void QuestManager::ClaimQuest(QuestData* quest, BmState* screen, Delegate<void()> refused) {
    const int tier = quest->CurrentTier();
    const Ref<GenericItemData> reward = quest->GetTierData(tier).reward;
    PlayerInventoryData& inventory = *screen->m_inventory;
    if (reward && ItemKinds::IsCosmetic(reward->category)) {
        inventory.AddNewCosmeticItem(reward->category, reward->name, reward->upgradeLevel);
    } else if (reward) {
        inventory.AddToResources(reward->name, reward->amount);
    }
    const auto ok = [own = screen->m_inventory](HttpC* answer) { own->TakeAnswer(answer); };
    const auto takeBack = [=, claimed = Ref<QuestData>(quest)] {
        std::erase(claimed->m_progress->claimedTiers, tier);
        EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_CLAIMED, claimed);
        if (refused) refused();
    };
    quest->m_progress->ClaimTierReward(tier, Answered(screen, {screen, ok}, {screen, takeBack}),
                                       quest->m_achievement->identifier);
    quest->m_progress->SetTierAsClaimed(tier);
    EventS::SendEvent(EVENT_SOURCE, EVENT_QUEST_CLAIMED, quest);
}

// --- Banners

void QuestManager::Announce(QuestNotificationQueueEntry entry) {
    if (std::ranges::count(m_notificationQueue, entry.id, &QuestNotificationQueueEntry::id) > 0) return;
    m_notificationQueue.push_back(std::move(entry));
    if (!m_banner) ShowNext();
}

void QuestManager::ShowNext() {
    constexpr float kSlide = 0.8f, kStay = 4;
    if (m_banner || IsRetired()) return;
    if (m_notificationQueue.empty()) {
        if (m_bannerContainer) m_bannerContainer->DestroyNow();
        return;
    }
    const QuestNotificationQueueEntry entry = std::move(m_notificationQueue.front());
    m_notificationQueue.pop_front();
    // The first lessons have the screen for themselves.
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) return;
    if (!m_bannerContainer) {
        const double fromEdge = UIManager::ScaleValueByAspectRatio(0.025f, 0.005f);
        m_bannerContainer =
            New<Corbeline::UIRootContainer>(nullptr, false, false, true, true, "Quest banners");
        m_bannerContainer->Place({.width = 0.45 * ScreenAverage,
                                  .height = 0.08 * ScreenAverage,
                                  .margins = {0, 0, -fromEdge, fromEdge, ScreenAverage},
                                  .align = {.y = 0}});
        m_bannerContainer->ShowOverEverything();
    }
    m_banner = New<UICQuestNotificationBanner>(m_bannerContainer, entry);
    m_bannerContainer->Update();
    SoundManager::PlayUISound("/UIQuestCompleted");
    const Vector3 rest = m_banner->m_TC->transform->LocalPosition();
    m_hiddenBelow = rest.y - 2 * m_bannerContainer->GetActualHeight();
    TweenS::AddTransformTween(m_banner->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                              {rest.x, m_hiddenBelow, rest.z}, rest, kSlide, 0, true);
    TimerS::CallLater(m_banner->m_entity, "stays", kSlide + kStay, {this, [this] { MoveOut(kSlide); }});
    m_banner->SetHitAction({this, [this] { MoveOut(kSlide / 2); }});
}

void QuestManager::MoveOut(float seconds) {
    if (!m_banner || std::exchange(m_isBannerLeaving, true)) return;
    TweenS::RemoveAllTweensFromEntity(m_banner->m_entity);
    const Vector3 here = m_banner->m_TC->transform->LocalPosition();
    TweenC* slide =
        TweenS::AddTransformTween(m_banner->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                                  {here.x, m_hiddenBelow, here.z}, seconds, 0, false);
    TweenS::AddTweenEndEventListener(slide, {this, &QuestManager::QuestBannerShown});
}

void QuestManager::QuestBannerShown() {
    m_isBannerLeaving = false;
    if (m_banner) m_banner->DestroyNow();
    ShowNext();
}

}  // namespace Brindlemark
