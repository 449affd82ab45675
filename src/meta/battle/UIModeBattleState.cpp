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

void UIModeBattleState::Unlink() {
    UIBattleState::Unlink();
    m_results = nullptr;
}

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

/// Else the band would be bare there, and the armies would shine through it.
void UIModeBattleState::DecorateSides(UIComponent* band) const {
    const UIColor shade = "0a0e26d0", clear = "0a0e2600";
    for (const bool isRight : {false, true}) {
        // Behind the band's edges, too, which are its neighbours in a list.
        auto* wall = Add<UICanvas>(band->m_parent, {.width = 0.36 * ParentWidth,
                                                    .height = 1 * ParentHeight,
                                                    .align = {.x = isRight ? 1.0f : 0.0f},
                                                    .depth = -0.5f});
        wall->SetRogue();
        wall->SetDrawHandler(UIDrawHandlers::Filled(isRight ? HorizontalGradient{clear, shade}
                                                            : HorizontalGradient{shade, clear}));
    }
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
