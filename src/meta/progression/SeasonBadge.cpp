#include "meta/progression/SeasonBadge.h"

#include <algorithm>
#include <cmath>

#include "common/GameManager.h"
#include "content/I18n.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/player/QuestEvents.h"
#include "meta/progression/SeasonOverview.h"
#include "meta/widgets/Badges.h"
#include "ui/core/ObservableValue.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted, Corbeline::UICTextFitted;
using Data::PlayerData;

namespace {

const std::initializer_list<UICNotificationMulti::Event> kRewardsChanged = {
    {QuestEvents::SOURCE, QuestEvents::CHEST_CLAIMED},
    {MenuSeasonOverviewState::SEASON_OVERVIEW_EVENT_SOURCE,
     MenuSeasonOverviewState::SEASON_PATH_REWARD_CLAIMED_EVENT},
    {PlayerData::EVENT_SOURCE, PlayerData::RANK_POINTS_CHANGED}};

int UnclaimedRewards(const PlayerData& player) {
    int first = 0;
    return player.GetNumberOfUnclaimedSeasonPathRewards() + player.NumberOfUnclaimedOffSeasonRewards(first);
}

}  // namespace

// --- The badge

const char* UICSeasonPassIcon::FrameOf(bool unlocked) {
    return unlocked ? "season_badge_premium" : "season_badge_free";
}

void UICSeasonPassIcon::Construct(UIComponent* parent, bool unlocked, bool createLock) {
    UICSpriteFitted::Construct(parent, SpriteS::GetFrame(FrameOf(unlocked)));
    m_unlocked = unlocked;
    if (createLock)
        m_lockSprite = Add<UICSpriteFitted>(this,
                                            {.width = Between(0.04, 0.07) * ScreenShortest,
                                             .height = Between(0.04, 0.07) * ScreenShortest,
                                             .align = {1, 0.5},
                                             .offset = {0.1, 0.1, ParentHeight}},
                                            SpriteS::GetFrame("lock"));
}

void UICSeasonPassIcon::Unlock() {
    if (std::exchange(m_unlocked, true)) return;
    if (m_lockSprite) m_lockSprite->Destroy();
    SetFrame(SpriteS::GetFrame(FrameOf(true)));
    Update();
    ScaleTo({.to = 1, .from = 1.3f, .seconds = 0.6f, .style = TweenStyle::CubicOut});
}

void UICSeasonPassIcon::SetLoopingGlare(const PlayerData* player, float pause) {
    constexpr float kUntilMiddle = 0.75f;
    FlashSettings glare{.color = "#898989",
                        .tintAmount = 0.2f,
                        .brightness = 3.1f,
                        .glowiness = 2.05f,
                        .direction = -70,
                        .biasColor = "#606060",
                        .biasAmount = 18.7f,
                        .biasSteepness = 1.1f,
                        .duration = 0.5f,
                        .edgeSteepness = 10,
                        .repeat = true};
    if (m_unlocked)
        std::tie(glare.color, glare.biasColor) = std::pair(UIColor("#FDF4CC"), UIColor("#FF9E00"));
    m_player = player;
    m_pause = pause;
    m_flashEffect = New<UICDirectionalFlashEffect>(this, this);
    m_flashEffect->SetupEffect(glare);
    m_flashEffect->AdjustDelayForWaveTopToReachMidpointAtGivenDelay(kUntilMiddle);
    m_flashEffect->StartEffect();
    UpdatePause();
    for (const auto& [source, name] : kRewardsChanged)
        EventS::SubscribeToEvent(m_entity, source, name, {this, &UICSeasonPassIcon::UpdatePause});
}

void UICSeasonPassIcon::UpdatePause() {
    m_flashEffect->SetLooppingDelay(UnclaimedRewards(*m_player) > 0 ? 0 : m_pause);
}

// --- The button

void UISeasonPathButton::Construct(UIComponent* parent, const PlayerData* player,
                                   ObservableValue* bonusPoints, const char* stateAction, float glarePause) {
    UICButton::Construct(parent, stateAction, UIConfig::WoodMaterial());
    m_player = player;
    m_bonusPoints = bonusPoints;
    m_glarePause = glarePause;
    SetMargins(0);
    SetDrawHandler({this, &UISeasonPathButton::Draw});
    Build();
}

void UISeasonPathButton::Build() {
    m_hasPass = m_player->seasonData && m_player->seasonData->seasonPass;
    m_points = m_light =
        m_player->GetTotalPercentageProgressionOnRewards(m_bonusPoints->GetCurrentValue(), m_bonus);
    auto* icon = Add<UICSeasonPassIcon>(this,
                                        {.width = 1 * ParentWidth,
                                         .height = 1.1 * ParentHeight,
                                         .align = {0.5, 1},
                                         .offset = {0, 0.12, OwnHeight}},
                                        m_hasPass);
    icon->SetLoopingGlare(m_player, m_glarePause);
    m_bar = Add<UICProgressBarWithBonus>(
        this,
        {.width = 0.68 * ParentWidth,
         .height = 0.12 * ParentHeight,
         .align = {0.5, 0},
         .offset = {0, 0.09, ParentHeight}},
        Shown(), BonusBarLook{.bonusTop = "921692", .bonusBottom = "be16be", .border = 0.1f});
    auto* badge = New<UICNotificationMulti>(this, RewardNotification);
    badge->SetOffset(0.1f, 0.1f, ParentWidth);
    badge->Listen({this, [this] { return UnclaimedRewards(*m_player); }}, kRewardsChanged);
}

UICProgressBarWithBonus::Progress UISeasonPathButton::Shown() const {
    // The path's very end is a full step.
    const bool isAtEnd = m_points == static_cast<float>(GameConfig::m_seasonConfig->rpRequirements.size());
    const float step = std::floor(m_points) - (isAtEnd ? 1 : 0);
    return {m_points - step, m_light - step, m_light - step + m_bonus};
}

/// Those that come in can be watched: first a light runs ahead, then they follow.
void UISeasonPathButton::FollowPoints() {
    constexpr float kLightSpeed = 0.5f, kSpeed = 0.2f;
    const float seconds = Main::m_gameDeltaTime;
    float bonus = 0;
    const float points =
        m_player->GetTotalPercentageProgressionOnRewards(m_bonusPoints->GetCurrentValue(), bonus);
    if (points < m_points) m_points = m_light = points;
    m_waits = std::max(m_waits - seconds, 0.0f);
    if (m_waits > 0) return;
    if (m_light == points) m_points = std::min(m_points + kSpeed * seconds, points);
    m_light = std::min(m_light + kLightSpeed * seconds, points);
    m_bonus = std::min(m_bonus + kSpeed * seconds, bonus);
}

void UISeasonPathButton::Step() {
    UICButton::Step();
    if (m_player->seasonData && m_player->seasonData->seasonPass != m_hasPass) {
        DestroyChildren();
        Build();
        return Update();
    }
    FollowPoints();
    if (Shown() != m_bar->Shown()) m_bar->SetProgress(Shown());
}

void UISeasonPathButton::Draw(UIComponent* c) const {
    static const ColorsByDirection kBevels{"#ffba00", "#fff2c7", "#ffd855", "#ffba00",
                                           "#e99900", "#ce7900", "#ce7900", "#e99900"};
    UIPainter painter(c);
    const Points outline = painter.CutRect(UIConfig::StoneMaterial()->m_roundedRectRadiusDefault);
    painter.Fill(outline,
                 m_hasPass ? VerticalGradient{"833b00", "aa5800"} : VerticalGradient{"2b3239", "49525b"});
    painter.Stroke(outline, kBevels, UIConfig::WoodMaterial()->m_smallBevelWidth, {.depth = -0.1f});
}

// --- The season before

void UIGenericSeasonIndicator::Construct(UIComponent* parent, const Data::PreviousSeasonRewards& rewards) {
    UICanvas::Construct(parent, false, "SeasonIndicator");
    auto* banner = Add<UICanvas>(this, {.height = 0.6 * ParentHeight, .align = {.y = 1}});
    New<UISprite>(banner, SpriteS::GetFrame("current_era_logo_background"))
        ->SetFilter("#365770");  // the paper becomes blue
    Add<UICSeasonPassIcon>(
        banner,
        {.height = 1.15 * ParentHeight, .align = {0, 1}, .offset = {-0.325, 0.15, OwnHeight}, .depth = -5},
        rewards.seasonPass);
    Add<UICTextFitted>(banner, {.width = 0.685 * ParentWidth, .offset = {0, 0.125, OwnHeight}},
                       I18n::Translate(rewards.eraName), BMUIConfig::GetGenericEraBannerFontData());
    auto* texts =
        Add<UICanvas>(this, {.height = 0.4 * ParentHeight, .align = {.y = 0}, .offset = {0, 0.4, OwnHeight}});
    const int number = rewards.season > 0 ? GameManager::GetSeasonNumber(rewards.season)
                                          : GameManager::GetPreviousSeasonNumber();
    const std::string season = I18n::Translate("season") + " " + std::to_string(number);
    for (const auto& [height, align, text] :
         {std::tuple(0.6, 1.0, season), {0.4, 0.0, I18n::Translate("unclaimed_rewards")}})
        Add<UICTextFitted>(texts, {.height = height * ParentHeight, .align = {.y = align}}, text,
                           BMUIConfig::GetPreviousSeasonRewardsFontData());
}

}  // namespace Brindlemark
