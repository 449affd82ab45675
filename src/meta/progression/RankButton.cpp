#include "meta/progression/RankButton.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "common/BmState.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Definitions.h"
#include "data/Gacha.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/progression/Glints.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "meta/progression/PathBar.h"
#include "meta/progression/RatingPath.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/RankBadges.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UICRankProgressionButton::Construct(UIComponent* parent, BmState* screen) {
    UICButton::Construct(parent, ACTION_ENTER_RANK_OVERVIEW);
    SetMargins(0);
    RemoveDrawHandler();
    m_screen = screen;
    m_shown = Now();
    Refresh();
    EventS::SubscribeToEvent(m_entity, MenuRankProgressionState::EVENT_SOURCE,
                             MenuRankProgressionState::EVENT_LEFT,
                             {this, &UICRankProgressionButton::PathWasLeft});
}

void UICRankProgressionButton::Construct(UIComponent* parent, BmState* screen, int ratingBefore) {
    m_heldRating = ratingBefore;
    m_isOfBattle = true;
    Construct(parent, screen);
}

const Data::PlayerData& UICRankProgressionButton::Player() const {
    return *m_screen->m_playerData;
}

void UICRankProgressionButton::TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                            const TouchList& touches) {
    if (!m_shown.isClosed) UICButton::TouchHandler(area, phase, isSecondary, touches);
}

bool IsRewardLessonNext() {
    using enum FtueSteps;
    return GameManager::m_ftueManager->NextFtueStepIsOneOfThese(
        {claimProgressionReward1, claimProgressionReward2, claimProgressionReward3, claimProgressionReward4});
}

/// Beginners are led to their rewards one by one.
static bool IsClosedYet() {
    return GameManager::m_ftueManager->RunFtueBattleState() && !IsRewardLessonNext();
}

UICRankProgressionButton::Shown UICRankProgressionButton::Now() const {
    const int rating = m_heldRating.value_or(Player().mmr);
    const auto waits = [&](const Ladder& ladder, const ClaimedSteps& claimed, int best) {
        // What the battle has reached isn't told before it is counted; what was reached earlier is.
        return ladder.FirstUnclaimed(claimed, best > Player().mmr ? best : std::min(best, rating)) >= 0;
    };
    const bool isClaimable =
        waits(RankLadders::s_ranks, Player().claimedRankRewards, UIBlockRankProgression::BestOf(Player())) ||
        waits(RankLadders::s_leagues, Player().claimedLeagueRewards,
              UIBlockLeagueProgression::BestOf(Player()));
    return {.state = isClaimable ? State::Claimable : State::Normal,
            .rank = RankLadders::GetRankAtMmr(rating),
            .rating = rating,
            .position = Player().leaderBoardPos,
            .isClosed = !m_isOfBattle && IsClosedYet()};
}

void UICRankProgressionButton::Step() {
    UICButton::Step();
    if (!CanFollow()) return;
    Shown now = Now();
    // That the player has risen is told until the badge goes.
    if (m_shown.state == State::RankedUp) now.state = State::RankedUp;
    if (now == m_shown) return;
    const bool isNews = now.state != m_shown.state;
    m_shown = now;
    Refresh();
    m_face->Update();
    if (isNews) PopUp();  // not at each battle while a reward waits
}

/// Out of sight, as the lobby's is in a battle, it waits.
bool UICRankProgressionButton::CanFollow() const {
    return !IsRetired() && !m_heldRating && !m_screen->IsRetired() && m_TAC && m_TAC->m_active;
}

/// Rewards may have been claimed there. Others may still wait.
void UICRankProgressionButton::PathWasLeft() {
    if (!CanFollow()) return;
    m_shown = Now();
    Refresh();
    m_face->Update();
    PopUp();
}

// --- What it shows

void UICRankProgressionButton::Refresh() {
    if (m_face) m_face->DestroyNow();
    m_face = New<UICanvas>(this);
    const bool isGolden = m_shown.state != State::Normal;
    const int league = RankLadders::GetLeagueAtMmr(m_shown.rating);
    auto* background =
        New<UICSpriteFitted>(m_face, SpriteS::GetFrame(isGolden ? "rank_progression_rank_badge_golden"
                                                                : "rank_progression_rank_badge_gray"));
    if (!isGolden)
        background->SetFilter(m_shown.isClosed ? UIColor("#9bb3aa")
                              : league < 0     ? RankLadders::GetRankColors(m_shown.rank)->thresholdColor
                                               : RankLadders::GetLeagueColors(league)->bannerColor);
    AddBadge(background);
    AddBar();
    if (m_change != 0) AddChange();
    if (isGolden) Glints::Add(background, background, Glints::GoldenBadge(), 0.6f);
}

void UICRankProgressionButton::AddBadge(UIComponent* background) {
    auto* place = Add<UICanvas>(
        background,
        {.width = 0.82 * ParentWidth, .height = 0.56 * ParentHeight, .align = {.y = 0.86}, .depth = -2});
    if (m_shown.state != State::Normal) {
        FontData font = BMUIConfig::GetBannerRankFontData();
        font.colors.outline = font.colors.shadow = "2e1503";  // the badge flashes as bright as the letters
        font.colors.outlineWidth = 0.4f;
        font.colors.shadowDilation = 0.6f;
        auto* text =
            Add<UICTextbox>(place, {.width = 0.78 * ParentWidth, .height = 0.8 * ParentHeight},
                            I18n::Translate(m_shown.state == State::RankedUp ? "RANKED UP" : "CLAIM REWARDS"),
                            font, Align::Center);
        text->SetMinMaxFontSize(0.01f, 0.35f);
        return;
    }
    const int league = RankLadders::GetLeagueAtMmr(m_shown.rating);
    if (league >= 0) {
        New<UICLeagueShieldIcon>(place, league);
    } else {
        auto* shield = New<UICRankShieldIcon>(place, m_shown.rank);
        if (m_shown.isClosed) ShowAs(shield, PictureLook::Grey);
        New<UICTextFitted>(
            shield->m_rankTextCanvas, IntText(m_shown.rank),
            m_shown.isClosed ? BMUIConfig::LightGrayscaleFontData() : BMUIConfig::GetBannerRankFontData());
    }
    // By how much the rating changed takes its place.
    if (m_shown.position > 0 && m_change == 0 && !m_shown.isClosed)
        m_positionText = Add<UICTextFitted>(
            background,
            {.width = 0.7 * ParentWidth, .height = 0.11 * ParentHeight, .align = {.y = 0.13}, .depth = -5},
            "<voffset=-5><size=110%><sprite name=icon_placement><space=1><voffset=0><size=75%>#" +
                IntText(m_shown.position),
            BMUIConfig::GetBannerRankFontData());
}

void UICRankProgressionButton::AddBar() {
    const int rating = m_shown.rating;
    const bool isLeague = RankLadders::PlayerIsAtLeagues(rating);
    const Ladder& ladder = isLeague ? RankLadders::s_leagues : RankLadders::s_ranks;
    const int place = ladder.StepAt(rating);
    const LadderStep* next = place + 1 < ladder.Size() ? &ladder[place + 1] : nullptr;
    // Leagues show the step before, too.
    const int from = place < 0 ? 0 : ladder[isLeague ? std::max(place - 1, 0) : place].rating;
    const int to = next ? next->rating : isLeague ? 1 : UIBlockRankProgression::End();

    auto* strip = Add<UICanvas>(
        m_face,
        {.width = 0.9 * ParentWidth, .height = 0.14 * ParentHeight, .align = {.y = 0.25}, .depth = -3});
    PathBarLook look{.frame = PathBarLook::Frame::Pictures};
    m_isAtEnd = rating > to;
    if (m_isAtEnd) look.Lock();
    m_bar = New<UICRankThresholdProgressBar>(strip, std::max(rating - from, 0), std::max(to - from, 1), 0.0f,
                                             look);
    m_bar->m_barFullAction = {this, &UICRankProgressionButton::BarIsFull};
    m_ratingText =
        Add<UICTextFitted>(strip, {.width = 0.6 * ParentWidth, .height = 0.8 * ParentHeight, .depth = -8},
                           IntText(rating), BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());

    const auto addPodium = [&](double side) {
        return Add<UICSpriteFitted>(strip,
                                    {.width = 1.5 * ParentHeight,
                                     .height = 1.5 * ParentHeight,
                                     .align = {.x = side < 0 ? 0 : 1},
                                     .offset = {0.5 * side, 0, OwnWidth},
                                     .depth = -6},
                                    SpriteS::GetFrame("rank_progression_badge_minibar_podium"));
    };
    m_trophy = Add<UICSpriteFitted>(
        addPodium(-1), {.height = 1.1 * ParentHeight, .offset = {0, 0.15, ParentHeight}, .depth = -1},
        SpriteS::GetFrame("deb_trophy_big"));
    const ClaimedSteps& claimed = isLeague ? Player().claimedLeagueRewards : Player().claimedRankRewards;
    const bool startsRank = next && !isLeague && next->step == 0;
    const bool hasPreview = next ? startsRank || (!next->reward.empty() && !Ladder::IsClaimed(*next, claimed))
                                 : !isLeague && RankLadders::LeagueThresholdDataIsAvailable();
    if (hasPreview) AddPreview(addPodium(1), next, startsRank);
}

void UICRankProgressionButton::AddPreview(UIComponent* podium, const LadderStep* next, bool startsRank) {
    auto* place = Add<UICanvas>(podium, {.width = 1.1 * ParentHeight,
                                         .height = 1.1 * ParentHeight,
                                         .offset = {0, 0.15, ParentHeight},
                                         .depth = -1});
    if (!next) {
        New<UICLeagueShieldIcon>(place, 0);
    } else if (startsRank) {
        auto* shield = New<UICRankShieldIcon>(place, next->group);
        New<UICTextFitted>(shield->m_rankTextCanvas, IntText(next->group),
                           BMUIConfig::GetBannerRankFontData());
    } else if (const Data::GachaConfigDataObject* chest = Definitions::GetGacha(next->reward)) {
        New<UIRig>(place, "Gacha_Template", chest->spineSkinName, "Idle_1");
    }
}

void UICRankProgressionButton::PopUp() {
    if (m_shown.state == State::Normal) return;
    SoundManager::PlayUISound("/UIRewardNotification");
    ScaleTo({.from = 0.6f, .seconds = 0.4f, .style = TweenStyle::ElasticOut});
}

// --- After a battle

void UICRankProgressionButton::CountOn(float delay, UIComponent* trophiesFrom, Delegate<void()> then) {
    constexpr float kDuration = 1;
    const int from = m_shown.rating, change = Player().mmr - from;
    m_rankBefore = m_shown.rank;
    m_then = std::move(then);
    if (change == 0) {
        TimerS::CallLater(m_entity, "no change", 2.5 * delay, {this, &UICRankProgressionButton::End});
        return;
    }
    m_change = change;
    UICanvas* plate = AddChange();
    plate->Update();
    plate->ScaleTo({.from = 0.6f, .seconds = 0.45f, .style = TweenStyle::ElasticOut});
    SoundManager::PlayUISound("/UIHighlight");

    m_counting = TweenS::AddFloatTween(
        m_entity, TweenStyle::Linear, static_cast<float>(from), static_cast<float>(from + change), kDuration,
        delay, {this, [this](float rating) { ShowRating(static_cast<int>(rating)); }});
    TweenS::AddTweenEndEventListener(m_counting, {this, &UICRankProgressionButton::FinishCounting});
    if (!m_isAtEnd)
        m_bar->IncreaseCurrentValueWithTween(change, kDuration / static_cast<float>(std::abs(change)), delay);
    const Handle<UIComponent> source = trophiesFrom;
    TimerS::CallLater(m_entity, "trophies", delay, {this, [this, change, source] {
                                                        if (change < 0) DropTrophies(-change);
                                                        if (change > 0 && source) FlyTrophies(change, source);
                                                    }});
}

/// By how much the battle has changed the rating.
UICanvas* UICRankProgressionButton::AddChange() {
    if (m_positionText) m_positionText->DestroyNow();
    auto* plate = Add<UICSpriteFitted>(
        m_face,
        {.width = 0.66 * ParentWidth, .height = 0.17 * ParentHeight, .align = {.y = 0.02}, .depth = -12},
        SpriteS::GetFrame("rank_progression_badge_trophycount_bg"));
    Add<UICTextFitted>(plate, {.width = 0.8 * ParentWidth, .height = 0.72 * ParentHeight, .depth = -1},
                       (m_change > 0 ? "+" : "") + IntText(m_change),
                       BMUIConfig::GetRPChangeFontData(m_change > 0));
    return plate;
}

void UICRankProgressionButton::ShowRating(int rating) {
    const std::string text = IntText(rating);
    if (!m_ratingText || m_ratingText->Text() == text) return;
    SoundManager::PlayUISound(Player().mmr > m_shown.rating ? "/MatchEnd_GoldGain" : "/WagonFill");
    m_ratingText->SetText(text);
    m_ratingText->Update();
}

/// A step is reached: what it gives shows at once.
void UICRankProgressionButton::BarIsFull() {
    if (m_change == 0 || std::exchange(m_wasBarFull, true)) return;
    FinishCounting();
    Refresh();
    m_face->Update();
    PopUp();
}

void UICRankProgressionButton::FinishCounting() {
    constexpr double kLook = 0.5;
    if (!m_heldRating) return;
    if (m_counting) TweenS::RemoveComponent(m_counting);
    m_heldRating.reset();
    m_shown = Now();
    if (m_shown.rank > m_rankBefore) m_shown.state = State::RankedUp;
    ShowRating(m_shown.rating);  // trophies may still fly or fall
    TimerS::CallLater(m_entity, "counted", kLook, {this, &UICRankProgressionButton::End});
}

void UICRankProgressionButton::End() {
    m_heldRating.reset();
    if (const auto then = std::exchange(m_then, nullptr)) then();
}

/// One for each point, each on an arc of its own.
void UICRankProgressionButton::FlyTrophies(int count, UIComponent* from) {
    constexpr float kFlight = 0.45f;
    const float between = 1 / static_cast<float>(count), height = GetActualHeight();
    const Vector3 source = from->m_TC->transform->Position() - m_TC->transform->Position() -
                           Vector3(0.125f * from->GetActualWidth(), from->GetActualHeight() / 2.2f, 0);
    const Vector3 target = m_trophy->m_TC->transform->Position() - m_TC->transform->Position();
    for (int i = 0; i < count; ++i) {
        const auto index = static_cast<float>(i);
        const float later = std::abs(std::sin(0.5f * index)) * 0.66f * between, bend = std::sin(index / 6);
        auto* trophy = Add<UICSpriteFitted>(
            this, {.width = 0.3 * ParentWidth, .height = 0.3 * ParentWidth, .depth = -150},
            SpriteS::GetFrame("resource_trophy_icon"));
        trophy->SetRogue();
        trophy->Update();
        const auto fly = [trophy, source, target, bend, height](float share) {
            const float arc = (0.65f * bend - 1.25f) * share * (1 - share) * height;
            Vector3 place = glm::mix(source, target, share) + Vector3(0, arc, 0);
            place.z = trophy->m_TC->transform->LocalPosition().z;
            TransformS::SetPosition(trophy->m_TC, place);
        };
        trophy->Hide();
        TweenC* flight = TweenS::AddFloatTween(trophy->m_entity, TweenStyle::CubicInOut, 0, 1,
                                               kFlight - later, between * index + later, {trophy, fly});
        TweenS::SetRemoveComponentAtFinish(flight, true);
        TweenS::AddTweenStartEventListener(flight, {trophy, [trophy] { trophy->Show(); }});
        TweenS::AddTweenEndEventListener(
            flight, {trophy, [trophy] {
                         trophy->ScaleTo({.to = 0.7f, .seconds = 0.1f, .then = {trophy, [trophy] {
                                                                                    trophy->DestroyNow();
                                                                                }}});
                     }});
    }
}

void UICRankProgressionButton::DropTrophies(int count) {
    constexpr float kFall = 0.3f;
    for (int i = 0; i < count; ++i) {
        const auto index = static_cast<float>(i);
        auto* trophy = Add<UICSpriteFitted>(m_trophy, {.depth = -20 + 15 * index / static_cast<float>(count)},
                                            SpriteS::GetFrame("resource_trophy_icon"));
        trophy->Update();
        const float height = trophy->GetActualHeight(), delay = index / static_cast<float>(count);
        const Vector3 place = trophy->m_TC->transform->LocalPosition();
        const Vector3 fall(-0.05f * (std::sin(0.25f * index) + std::sin(index / 1.5f)) * height,
                           -(0.25f * (std::sin(0.5f * index) + std::sin(index / 1.2f)) + 1.65f) * height, 0);
        TweenS::AddTransformTween(trophy->m_TC, TweenedProperty::Position, TweenStyle::CubicIn, place,
                                  place + fall, kFall, delay, true);
        trophy->FadeTo({.to = 0,
                        .seconds = 0.25f,
                        .after = delay + 0.05f,
                        .style = TweenStyle::CubicIn,
                        .then = {trophy, [trophy] { trophy->DestroyNow(); }}});
    }
}

}  // namespace Brindlemark
