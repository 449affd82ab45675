#include "meta/battle/UIModeBattleState.h"

#include "common/Actions.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIModeResults.h"
#include "meta/widgets/UIRewardScreenContainer.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIModeBattleState::ShowEntryCard(const UIBattleEntryCard::Content& content) {
    m_entryCard = New<UIBattleEntryCard>(this, content);
}

void UIModeBattleState::StartCountDown(Delegate<void()> callback) {
    UIBattleState::StartCountDown(std::move(callback));
    if (m_entryCard) m_entryCard->Leave();
}

void UIModeBattleState::TweenResultTextInPlace() {
    constexpr float kUp = 0.175f, kSeconds = 0.35f;
    if (!m_resultTextCanvas) return;
    const TransformC* tc = m_resultTextCanvas->m_TC;
    const Vector3 up(0, kUp * static_cast<float>(UIManager::ScreenHeight), 0);
    TweenS::AddTransformTween(m_resultTextCanvas->m_TC, TweenedProperty::Position, TweenStyle::CubicInOut,
                              tc->transform->LocalPosition() + up, kSeconds, 0, true);
    m_resultTextCanvas->ScaleTo({.to = 1, .seconds = kSeconds, .style = TweenStyle::CubicInOut});
}

void UIModeBattleState::ShowResults(const std::function<UIModeResults*(UIComponent*)>& make,
                                    bool hasOwnGround) {
    constexpr float kDarkness = 0.4f, kHeight = 0.75f, kAlign = 0.475f;
    RemoveBerserkSigns();
    using Container = UIRewardScreenContainer;
    m_centerContainer = New<Container>(m_battleState.Get(),
                                       hasOwnGround ? 0 : Container::DEFAULT_RIPPED_GACHA_BACKGROUND_ALPHA);
    m_centerContainer->m_backgroundAlpha = kDarkness;
    m_centerContainer->SetDepthOffset(-100);
    m_centerContainer->CreateContentContainer(true, true, kHeight * BMUIConfig::BattleEndScreenHeight(),
                                              kAlign);
    if (!hasOwnGround) DecorateSides(m_centerContainer->m_uiAnchor);
    m_results = make(m_centerContainer->m_uiAnchor);
    m_results->m_endListener = {this, &UIModeBattleState::EndResults};
    m_centerContainer->m_screenHitListener = {m_results, &UIModeResults::ContinueFlow};
    m_battleState->SetAction(Actions::BACK,
                             Delegate<void()>(m_centerContainer, &UIRewardScreenContainer::Tapped));
    m_centerContainer->Update();
    m_centerContainer->TweenIn({this, [this] { m_results->Open(); }});
}

/// The band's ground: it gets darker towards its ends, where else the armies would shine through.
static void DrawGround(UIComponent* c) {
    const UIColor upper = "2a3c86bf", lower = "0e1436bf", end = "0a0f2af0";
    const float x = c->GetActualWidth() / 2, y = c->GetActualHeight() / 2, inner = 0.28f * x;
    UIPainter painter(c);
    painter.Fill({{-inner, -y}, {-inner, y}, {inner, y}, {inner, -y}}, VerticalGradient{lower, upper});
    GGData left({{-x, -y}, {-x, y}, {-inner, y}, {-inner, -y}}),
        right({{inner, -y}, {inner, y}, {x, y}, {x, -y}});
    const UIColor leftColors[] = {end, end, upper, lower}, rightColors[] = {lower, upper, end, end};
    for (size_t i = 0; i < 4; ++i) {
        left.m_vertices[i].color = leftColors[i];
        right.m_vertices[i].color = rightColors[i];
    }
    painter.Show(GeometryGenerator::GenerateFlatMesh(left));
    painter.Show(GeometryGenerator::GenerateFlatMesh(right));
}

/// Else the band would be bare there.
void UIModeBattleState::DecorateSides(UIComponent* band) const {
    band->m_parent->SetDrawHandler(&DrawGround);
    // Rewards leave little room on a tablet.
    const bool isNarrow = UIManager::ScreenAspectRatio() < 1.5f,
               isLost = m_battleState->GetEndResult() == BattleFight::EndResult::Defeat;
    const float width = static_cast<float>(UIManager::ScreenWidth), room = Between(0.095, 0.16, 0.2) * width;
    HangAtSides(band,
                isNarrow ? "raid_torch"
                : isLost ? "result_banner_torn"
                         : "result_banner",
                (isNarrow ? 0.075f : 0.115f) * width, {room, room});
}

void UIModeBattleState::EndResults() {
    m_results->StartExitAnimations();
    TweenElementsOut();
}

}  // namespace Brindlemark
