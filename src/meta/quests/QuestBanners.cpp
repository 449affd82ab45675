/*
 * Queues what was completed and slides it in as a banner, one at a time. Achievements come through
 * an event and other quests through the public Tell; both end in Announce, which starts ShowNext
 * if no banner is there. From then on the banner drives itself: MoveOut slides it away, Shown
 * destroys it and calls ShowNext again, until the queue is empty and the root container goes too.
 * While something more important has the place, ShowNext tries again later, and a banner already
 * there goes back into the queue. The two flags for waiting and leaving keep timers, taps and the
 * ticker from starting the same step twice.
 */
#include "meta/quests/QuestBanners.h"

#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/ItemKinds.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/battle/UIBattleState.h"
#include "meta/battle/UIBlockBattleResults.h"
#include "meta/gacha/GachaState.h"
#include "meta/player/QuestManager.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/quests/QuestWidgets.h"
#include "meta/shop/PriceButton.h"
#include "meta/shop/ShopCards.h"
#include "meta/widgets/FindShown.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

using enum RelativeTo;

QuestBanners::QuestBanners(Entity* listener) : m_listener(listener) {
    EventS::SubscribeToEvent(listener, QuestManager::EVENT_SOURCE, QuestManager::EVENT_QUEST_COMPLETED,
                             {this, [this](const Any& data) {
                                  if (const auto* achievement = data.As<QuestData>()) Tell(*achievement);
                              }});
}

// The retry timer hangs on the listener and may still fire after this; ShowNext then stops because
// the object is retired.
void QuestBanners::Destroy() {
    m_queue.clear();
    if (m_place) m_place->DestroyNow();
    Retire();
}

void QuestBanners::Tell(const QuestData& quest) {
    // Tiers count from 0, and the one told of is the one before the active tier. With tier 2
    // active and 3 in all, this is tier 1 and the header ends in "2/3".
    const int tier = quest.ActiveTier() - 1;
    const Data::AchievementTierData& reached = quest.GetTierData(tier);
    const Data::AchievementData& achievement = *quest.m_achievement;
    Announce({.id = achievement.identifier,
              .header = I18n::Translate(achievement.identifier) + " " + std::to_string(tier + 1) + "/" +
                        std::to_string(quest.NumberOfTiers()),
              .description = DescribeQuest(achievement.description, reached.requiredAmount),
              .questType = "achievement",
              .reward = reached.reward});
}

void QuestBanners::Tell(const Data::QuestDataObject& quest) {
    Announce({.id = quest.identifier,
              .header = {},
              .description = DescribeQuest(quest.description, quest.requiredAmount),
              .questType = quest.questType,
              .reward = New<GenericItemData>(std::string(ItemKinds::RESOURCE),
                                             QuestLook::Of(quest.questType).points, 0, quest.points)});
}

void QuestBanners::Announce(QuestNotificationQueueEntry entry) {
    // Only waiting entries are compared, not the banner on show. Two tiers of one achievement
    // share an id, so the second is dropped while the first still waits.
    if (std::ranges::count(m_queue, entry.id, &QuestNotificationQueueEntry::id) > 0) return;
    m_queue.push_back(std::move(entry));
    if (!m_banner) ShowNext();
}

/// What the battle has brought runs up before the player's eyes, or is about to.
static bool IsResultCounted() {
    const auto* battle = Main::m_currentGame->GetActiveStateOfType<BattleState>();
    if (!battle || battle->m_subState != BattleSubState::RESULTS) return false;
    const UIBlockBattleResults* results =
        battle->m_menu ? battle->m_menu->m_blockBattleResults.Get() : nullptr;
    // Without a results block yet, the counting is still to come, so this answers true as well.
    return !results || !results->IsRatingCounted();
}

/// A popup, an offer, a price or the way into a battle lies there, which the player reads first.
static bool IsQuestionAt(const UIComponent& place) {
    const Rect own = place.GetRectInScreenSpace();
    return FindShown([&own](const UIComponent* c) {
        const auto* start = dynamic_cast<const UIBattleStart*>(c);
        const bool isQuestion = start || dynamic_cast<const Corbeline::IPopup*>(c) ||
                                dynamic_cast<const UIShopItemBase*>(c) ||
                                dynamic_cast<const UIPriceButton*>(c);
        // For the battle start only its button counts, so a banner may lie over the rest of it.
        return isQuestion && own.Overlaps((start ? start->BattleButton() : c)->GetRectInScreenSpace());
    });
}

/// A banner would lie over the gold and the points while they are counted, the names of what a chest holds,
/// the rewards of ranks, what a lesson says, or a question.
static bool IsTaken(const UIComponent& place) {
    return IsResultCounted() || Main::m_currentGame->GetActiveStateOfType<GachaState>() ||
           Main::m_currentGame->GetActiveStateOfType<MenuRankProgressionState>() ||
           GameManager::m_ftueManager->m_isTeaching || IsQuestionAt(place);
}

/// What comes up there has the place at once. The banner is back after it.
void QuestBanners::GiveWay() {
    constexpr float kSlide = 0.3f;
    // The ticker comes here every 0.1 seconds while the slide takes 0.3. Without the check for
    // leaving, the same entry would be queued again on each of these ticks.
    if (!m_banner || m_isBannerLeaving || !IsTaken(*m_place)) return;
    // Goes to the front, so the interrupted banner is the first to return.
    m_queue.push_front(m_told);
    MoveOut(kSlide);
}

/// In battles below the field; between them over the army, beside what can be touched on the right.
void QuestBanners::StandAside() {
    const bool isInBattle = Main::m_currentGame->GetActiveStateOfType<BattleState>();
    // An empty optional equals neither true nor false, so the first call after a reset places the
    // container in any case; later calls do so only when a battle begins or ends.
    if (m_isBesideCamp == !isInBattle) return;
    m_isBesideCamp = !isInBattle;
    const double fromEdge = UIManager::ScaleValueByAspectRatio(0.025f, 0.005f);
    m_place->Place(
        {.width = 0.45 * ScreenAverage,
         .height = 0.08 * ScreenAverage,
         .margins = {0, 0, -fromEdge, fromEdge, ScreenAverage},
         .align = {.y = 0},
         .offset = *m_isBesideCamp ? UIOffset(-0.235, 0.1, ScreenAverage) : UIOffset(0, 0, ScreenAverage)});
    m_place->Update();
}

void QuestBanners::ShowNext() {
    constexpr float kSlide = 0.8f, kStay = 4;
    // A waiting retry will call this again by itself, so an Announce in between only adds to the
    // queue and starts no second timer.
    if (m_banner || m_isWaiting || IsRetired()) return;
    // The first lessons have the screen for themselves.
    if (!GameManager::m_ftueManager->IsFirstFtueCompleted()) m_queue.clear();
    if (m_queue.empty()) {
        if (m_place) m_place->DestroyNow();
        return;
    }
    // Made before the place is checked, because IsTaken compares this container's rectangle with
    // what is shown. The reset makes StandAside lay out the new container even if the side hasn't
    // changed.
    if (!m_place) {
        constexpr double kLook = 0.1;
        m_place = New<Corbeline::UIRootContainer>(nullptr, false, false, true, true, "Quest banners");
        m_place->ShowOverEverything();
        m_isBesideCamp.reset();
        StandAside();
        TimerS::AddTickerComponent(m_place->m_entity, "aside", kLook, 0, false, {this, [this] {
                                                                                     StandAside();
                                                                                     GiveWay();
                                                                                 }});
    }
    if (IsTaken(*m_place)) {
        constexpr double kAgain = 0.5;
        // The entry stays in the queue until the place is free, so nothing is lost while waiting.
        m_isWaiting = true;
        TimerS::CallLater(m_listener, "banners", kAgain, {this, [this] {
                                                              m_isWaiting = false;
                                                              ShowNext();
                                                          }});
        return;
    }
    m_told = std::move(m_queue.front());
    m_queue.pop_front();
    m_banner = New<UICQuestNotificationBanner>(m_place, m_told);
    // The layout has to be done before the resting position and the height are read below.
    m_place->Update();
    SoundManager::PlayUISound("/UIQuestCompleted");
    const Vector3 rest = m_banner->m_TC->transform->LocalPosition();
    // Three heights under the resting place: with a height of 80 and a rest at -300 this is -540.
    // MoveOut uses the same level for the way back.
    m_hiddenBelow = rest.y - 3 * m_place->GetActualHeight();
    TweenS::AddTransformTween(m_banner->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                              {rest.x, m_hiddenBelow, rest.z}, rest, kSlide, 0, true);
    // Counted from the start of the slide, so 0.8 + 4 seconds leave the banner at rest for 4.
    TimerS::CallLater(m_banner->m_entity, "stays", kSlide + kStay, {this, [this] { MoveOut(kSlide); }});
    m_banner->SetHitAction({this, [this] {
                                SoundManager::PlayUISound("/UIButtonClose");
                                MoveOut(kSlide / 2);
                            }});
}

void QuestBanners::MoveOut(float seconds) {
    // Time, a tap and GiveWay can all ask for this; the first one wins. The flag is only set if
    // there is a banner, as otherwise Shown would never come to clear it.
    if (!m_banner || std::exchange(m_isBannerLeaving, true)) return;
    // A tap may come while the banner is still sliding in. That tween would pull against the new
    // one, which starts from wherever the banner is now.
    TweenS::RemoveAllTweensFromEntity(m_banner->m_entity);
    const Vector3 here = m_banner->m_TC->transform->LocalPosition();
    TweenC* slide =
        TweenS::AddTransformTween(m_banner->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                                  {here.x, m_hiddenBelow, here.z}, seconds, 0, false);
    TweenS::AddTweenEndEventListener(slide, {this, &QuestBanners::Shown});
}

void QuestBanners::Shown() {
    // The flag and the banner must both be gone before ShowNext, which does nothing while a banner
    // exists and whose next banner couldn't leave with the flag still set.
    m_isBannerLeaving = false;
    if (m_banner) m_banner->DestroyNow();
    ShowNext();
}

}  // namespace Brindlemark
