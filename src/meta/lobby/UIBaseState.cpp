#include "meta/lobby/UIBaseState.h"

#include "meta/lobby/BaseState.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

using enum RelativeTo;

void UIBaseState::Construct(BaseState* state) {
    const float size = UIManager::ScaleValueByAspectRatio(0.07f, 0.09f);
    const float fromTop = UIManager::ScaleValueByAspectRatio(0.0175f, 0.0225f);
    UIRootContainer::Construct(state, false, false, true, false, "BaseState");
    auto* corner =
        Add<Corbeline::UIContainer>(this, {.width = UIMaterial::TabsMainSideWidth() * ScreenShortest,
                                           .height = size * ScreenShortest,
                                           .align = {1, 1},
                                           .offset = {0, -fromTop, ScreenShortest}});
    m_settingsButton =
        Add<Corbeline::UICButton>(corner, {.width = 1 * ParentHeight, .height = 1 * ParentHeight},
                                  "ACTION_SETTINGS", UIConfig::WoodMaterial());
    m_settingsButton->SetIcon("icon_settings");
    m_settingsButton->SetTouchAreaSizeMultipler(1.5f);
    New<UIBackgroundShadow>(m_settingsButton);
    Update();
    m_settings = New<HideableUIElement>(corner, Vector2(0.32f, 0), ScreenShortest);
    m_settings->OverrideTweenProperties(TweenStyle::CubicOut, 0.35f, TweenStyle::CubicOut, 0.15f);
    m_settings->d_onShowFinished = {m_settingsButton, [this] { m_settingsButton->EnableTouchAreas(); }};
    m_settings->d_onHideStart = {m_settingsButton, [this] { m_settingsButton->DisableTouchAreas(); }};
    m_settings->HideUI(false);
}

void UIBaseState::Unlink() {
    UIRootContainer::Unlink();
    m_settingsButton = nullptr;
    m_settings = nullptr;
}

void UIBaseState::ShowSettingsButton(bool show) {
    if (show)
        m_settings->ShowUI(true);
    else
        m_settings->HideUI(true);
}

}  // namespace Brindlemark
