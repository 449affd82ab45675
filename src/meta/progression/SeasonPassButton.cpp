#include "meta/progression/SeasonPassButton.h"

#include <algorithm>
#include <cmath>

#include "data/GameConfig.h"
#include "data/Player.h"
#include "data/Season.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/PictureLooks.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/Timers.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using Corbeline::UICSpriteFitted;

// --- The plate

void UICProgressBarWithThresholdsBanner::Construct(UIComponent* parent, int points, int bonusPoints) {
    UICanvas::Construct(parent);
    m_path = SeasonPath(*GameConfig::m_seasonConfig);
    m_points = static_cast<float>(points);
    m_bonusPoints = static_cast<float>(bonusPoints);
    m_bar = New<UICProgressBarWithBonus>(AddSeasonFrame(this), UICProgressBarWithBonus::Progress());
    if (GameConfig::m_seasonConfig->SecondsLeftToThreshold(m_path.StepAt(points)) > 0) m_bar->Seal();
    ShowProgress();
}

void UICProgressBarWithThresholdsBanner::ShowProgress() {
    const int step = m_path.StepAt(static_cast<int>(m_points));
    const auto start = static_cast<float>(m_path.StartOf(step)), end = static_cast<float>(m_path.EndOf(step));
    const auto share = [=](float points) { return (points - start) / std::max(end - start, 1.0f); };
    m_bar->SetProgress({share(m_points), share(m_points), share(m_points + m_bonusPoints)});
}

void UICProgressBarWithThresholdsBanner::UpdateCurrentValuesWithTween(int gain, int converted) {
    Run(gain, 0, {this, [this, converted] { Run(converted, -converted, {}); }});
}

void UICProgressBarWithThresholdsBanner::Run(int points, int bonusPoints, const Delegate<void()>& then) {
    const float start = m_points, bonusStart = m_bonusPoints;
    const float seconds = std::pow(std::max(std::abs(static_cast<float>(points)), 5.0f), 0.2f);
    const auto show = [=, this](float share) {
        m_points = start + share * static_cast<float>(points);
        m_bonusPoints = bonusStart + share * static_cast<float>(bonusPoints);
        ShowProgress();
    };
    TweenC* tween =
        TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0, 1, points == 0 ? 0 : seconds, 0, {this, show});
    TweenS::SetRemoveComponentAtFinish(tween, true);
    TweenS::AddTweenEndEventListener(tween, {this, [then] {
                                                 if (then) then();
                                             }});
}

// --- The button

void UICSeasonPassButton::Construct(UIComponent* parent, const char* action, const Data::PlayerData* player,
                                    bool isGrey) {
    UICButton::Construct(parent, action);
    m_player = player;
    m_bonusPoints = player->resources->bonusRP;
    RemoveDrawHandler();
    SetMargins(0);
    auto* frame = Add<UICSpriteFitted>(this, {.height = 0.75 * ParentHeight, .align = {0, 1}},
                                       SpriteS::GetFrame("current_season_badge"));
    m_icon = Add<UICSeasonPassIcon>(frame, {.height = 0.72 * ParentHeight, .align = {.y = 1}},
                                    player->seasonData && player->seasonData->seasonPass);
    FontData font = BMUIConfig::GetBannerNameFontData();
    if (isGrey) {
        ShowAs(frame, PictureLook::Grey);
        ShowAs(m_icon, PictureLook::Grey);
        font.colors = UIConfig::StoneMaterial()->m_disabledFontColors;
    }
    AddSeasonTimer(frame, {.height = 0.35 * ParentHeight, .align = {.y = 0}, .depth = -5}, font, "", 1);
}

void UICSeasonPassButton::Unlock() {
    m_icon->Unlock();
}

void UICSeasonPassButton::SlideOut() {
    if (!m_hider) m_hider = New<HideableUIElement>(this, Vector2(0, 2), OwnHeight);
    m_hider->HideUI(true);
}

void UICSeasonPassButton::SlideIn() {
    if (m_hider) m_hider->ShowUI(true);
}

UIComponent* UICSeasonPassButton::GetFlyingBonusXpTarget(int amount) {
    constexpr float kStays = 2.5f;
    if (!m_plate) {
        m_plate = Add<UICanvas>(
            this,
            {.height = 0.2 * ParentHeight, .align = {.y = 0}, .offset = {0, 0.25, OwnHeight}, .depth = -2});
        New<UICProgressBarWithThresholdsBanner>(m_plate, m_player->rankPoints, m_bonusPoints);
        m_target = Add<UICSpriteFitted>(m_plate,
                                        {.width = 1.25 * ParentHeight,
                                         .height = 1.25 * ParentHeight,
                                         .align = {.x = 0},
                                         .offset = {-0.5, 0, ParentHeight},
                                         .depth = -8},
                                        SpriteS::GetFrame("rpb_icon"));
        m_plate->Update();
    }
    m_bonusPoints += amount;
    const auto shrink = [plate = m_plate] {
        plate->ScaleTo({.to = 0,
                        .seconds = 0.3f,
                        .after = kStays,
                        .style = TweenStyle::ExpoOut,
                        .then = {plate, [plate] { plate->DestroyNow(); }}});
    };
    m_plate->ScaleTo(
        {.to = 1, .from = 0.6f, .seconds = 0.4f, .style = TweenStyle::ElasticOut, .then = {m_plate, shrink}});
    return m_target;
}

}  // namespace Brindlemark
