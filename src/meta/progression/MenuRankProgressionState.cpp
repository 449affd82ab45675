#include "meta/progression/MenuRankProgressionState.h"

#include "base/Numbers.h"
#include "battle/modes/BattleFight.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/gacha/GachaState.h"
#include "meta/progression/Corner.h"
#include "meta/progression/RankButton.h"
#include "meta/progression/RatingPath.h"
#include "meta/progression/StepCard.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/LessonPopup.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/Tooltips.h"
#include "net/Requests.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void MenuRankProgressionState::Open(BmState* screen, Visit visit) {
    SoundManager::PlayUISound("/UIButtonGeneral");
    if (!screen->m_subStateMachine) New<StateMachine>(screen);
    New<UIScreenFader>(screen)->FadeOutAndIn({screen, [screen, visit = std::move(visit)] {
                                                  if (!screen->IsRetired())
                                                      screen->m_subStateMachine->ChangeStateImmediately(
                                                          New<MenuRankProgressionState>(screen, visit));
                                              }});
}

void MenuRankProgressionState::Construct(BmState* screen, Visit visit) {
    BmState::Construct(*screen);
    New<StateMachine>(this);
    m_visit = std::move(visit);
    m_isInLeagues = m_visit.rankUp ? *m_visit.rankUp == RankUpKind::League
                                   : RankLadders::PlayerIsAtLeagues(m_playerData->mmr);
    SetAction(Actions::BACK, {this, &MenuRankProgressionState::Close});
    SetAction(UIStepCard::ACTION_CLAIM, {this, [this](const Any& rating) { Claim(rating.Get<int>()); }});
}

void MenuRankProgressionState::Enter() {
    BmState::Enter();
    ShowPath(m_isInLeagues);
    if (m_visit.rankUp) Celebrate();
}

void MenuRankProgressionState::Exit() {
    BmState::Exit();
    if (m_view) m_view->DestroyNow();
}

void MenuRankProgressionState::Close() {
    if (std::exchange(m_isClosing, true)) return;
    SoundManager::PlayUISound("/UIButtonClose");
    const auto leave = [this, beneath = m_parentState] {
        const Delegate<void()> left = std::exchange(m_visit.left, nullptr);
        if (m_stateMachine && m_stateMachine->GetCurrentState() == this) m_stateMachine->ClearState();
        EventS::SendEvent(EVENT_SOURCE, EVENT_LEFT);
        FlyingResourcesManager::SendKeptGains(dynamic_cast<BmState&>(*beneath));
        if (left) left();
    };
    New<UIScreenFader>(m_parentState.Get())->FadeOutAndIn({this, leave});
}

// --- What it shows

UIRatingPath* MenuRankProgressionState::GetPath() const {
    return m_path;
}

void MenuRankProgressionState::ShowPath(bool ofLeagues) {
    m_isInLeagues = ofLeagues;
    if (m_view) m_view->DestroyNow();
    m_view = New<UIWholeScreen>(this, "Rating path");
    const auto openDoor = [this] {
        SoundManager::PlayUISound("/UIButtonGeneral");
        New<UIScreenFader>(m_parentState.Get())->FadeOutAndIn({this, [this] {
                                                                   if (IsRetired()) return;
                                                                   ShowPath(!m_isInLeagues);
                                                                   if (!m_isInLeagues)
                                                                       m_path->ComeFromRight();
                                                               }});
    };
    m_path = MakePath(m_view, m_visit.rankUp.has_value(), {this, openDoor});
    AddExitButton();
    if (ofLeagues) AddSeasonBar();
    m_view->Update();
    if (!ofLeagues) return;
    IntroduceLeagues();
    LeagueInfos::Get({this, [this](const LeagueInfos::Shares& shares) {
                          if (auto* leagues = dynamic_cast<UIBlockLeagueProgression*>(m_path.Get()))
                              leagues->ShowTopPercentages(shares);
                      }});
}

/// Once, when there is the time for it.
void MenuRankProgressionState::IntroduceLeagues() {
    if (!Main::m_currentGame->GetActiveStateOfType<BattleFight>() &&
        GameManager::m_ftueManager->CanStartLeaguesPopup(m_playerData))
        New<UILessonPopup>(this, "ftue_leagues_popup", "tutorial_leagues", FtueSteps::leaguesPopup);
}

UIRatingPath* MenuRankProgressionState::MakePath(UIComponent* parent, bool isRankUp,
                                                 Delegate<void()> openDoor) {
    if (m_isInLeagues)
        return New<UIBlockLeagueProgression>(parent, m_playerData.Get(), isRankUp, std::move(openDoor));
    return New<UIBlockRankProgression>(parent, m_playerData.Get(), isRankUp, std::move(openDoor));
}

/// The path passes beneath.
static void DrawDarkGround(UIComponent* c, float cornerRadius, int segments) {
    UIPainter painter(c);
    painter.Fill(painter.RoundedRect(cornerRadius, segments), "161616A6");
}

void MenuRankProgressionState::AddExitButton() {
    UIPlace corner = UpperCorner(1, Between(0.07, 0.08), Between(0.0375, 0.02));
    corner.depth = -350;
    auto* place = Add<UICanvas>(m_path->m_window, corner);
    auto* disc = Add<UICanvas>(place, {.width = 1.4 * ParentWidth, .height = 1.4 * ParentHeight, .depth = 1});
    disc->SetDrawHandler({disc, [](UIComponent* c) { DrawDarkGround(c, c->m_actualHeight / 2, 12); }});
    UIButtonDrawer::CreateExitButton(place, {this, &MenuRankProgressionState::Close},
                                     m_isInLeagues ? "B09E80" : "80B0A6");
    m_path->m_window->FreezeToCamera(place);
}

/// Which season it is, and how long it lasts.
void MenuRankProgressionState::AddSeasonBar() {
    auto* bar = Add<UICanvas>(m_path->m_window, {.width = 13 * OwnHeight,
                                                 .height = Between(0.0425, 0.05) * ScreenHeight,
                                                 .align = {.y = 1},
                                                 .offset = {0, -0.15, OwnHeight},
                                                 .depth = -350});
    bar->SetDrawHandler(
        {bar, [](UIComponent* c) { DrawDarkGround(c, 0.01f * UIManager::ScreenAverageSize(), 5); }});
    auto* row = AddSeasonRow(bar, SeasonName());
    Add<UIInfoButton>(row, {.width = 1.5 * ParentHeight},
                      UICToolTip::Paragraph{{}, I18n::Translate("leagues_top_tooltip")});
    m_path->m_window->FreezeToCamera(bar);
}

void MenuRankProgressionState::Celebrate() {
    constexpr float kDelay = 1.1f;
    const bool isLeague = *m_visit.rankUp == RankUpKind::League;
    RankUpRewardsState::Open(
        this, *m_visit.rankUp, isLeague ? RankLadders::GetLeagueAtMmr(m_playerData->mmr) : m_playerData->rank,
        kDelay, {this, [this, isLeague] {
                     m_visit.rankUp = {};
                     if (isLeague) return;
                     const int start = RankLadders::GetRankThreshold(m_playerData->rank)->mmr;
                     if (UIStepCard* card = CardOf(start)) card->Reached();
                 }});
}

// --- Claims

UIStepCard* MenuRankProgressionState::CardOf(int rating) const {
    return m_path ? m_path->CardOf(rating) : nullptr;
}

/// That which a claim completes now.
static std::optional<int> ClaimLesson() {
    if (!IsRewardLessonNext()) return {};
    return static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep);
}

void MenuRankProgressionState::Claim(int rating) {
    const Ladder& ladder = m_isInLeagues ? RankLadders::s_leagues : RankLadders::s_ranks;
    const int place = ladder.Find(rating);
    if (place < 0) return;
    const LadderStep& step = ladder[place];
    const auto seen = [this, rating] {
        if (m_path) m_path->RewardSeen(rating);
    };
    const auto refused = [this, rating] {
        if (UIStepCard* card = CardOf(rating)) card->SetReward(RewardState::CLAIMABLE);
    };
    const RequestCallbacks callbacks =
        ClaimReveal(this, {.taken = {this, &MenuRankProgressionState::TakeClaim},
                           .then = {this, seen},
                           .refused = {this, refused},
                           .look = {.darkness = 0.9f},
                           .keepsGains = true});
    if (m_isInLeagues)
        Data::PlayerData::ClaimLeagueReward(callbacks, step.group, step.step);
    else
        Data::PlayerData::ClaimRankReward(callbacks, rating, step.step, ClaimLesson());
}

void MenuRankProgressionState::TakeClaim(HttpC* c) {
    const Ref<Data::ClaimedPlayerGachaData> answer = AnswerOf<Data::ClaimedPlayerGachaData>(c);
    if (!answer || !answer->player) return;
    const Data::PlayerData& news = *answer->player;
    if (!m_isInLeagues) {
        m_playerData->claimedRankRewards = news.claimedRankRewards;
        if (const std::optional<int> lesson = ClaimLesson())
            GameManager::m_ftueManager->SetFtueStepFinished(m_playerData, static_cast<FtueSteps>(*lesson));
        return;
    }
    m_playerData->claimedLeagueRewards = news.claimedLeagueRewards;
    // Leagues raise their titles.
    if (m_playerData->titleId.empty() || m_playerData->titleId != news.titleId) return;
    m_playerData->titleUpgradeLevel = news.titleUpgradeLevel;
    EventS::SendEvent(UICLocalPlayerBanner::EVENT_SOURCE, UICLocalPlayerBanner::EVENT_UPDATE_TITLE,
                      m_playerData.Get());
}

}  // namespace Brindlemark
