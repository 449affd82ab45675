#include "ui/widgets/UIHoldToConfirmButton.h"

#include "common/State.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UICRadialProgresser.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::UICButton;
using enum RelativeTo;

void UIHoldToConfirmButton::Construct(UIComponent* parent, const std::string& stateActionCall,
                                      const std::string& tag) {
    UIComponent::Construct(parent, false, tag);
    SetHitStateActionCall(stateActionCall);
}

void UIHoldToConfirmButton::CreateClearArmyButton() {
    SetWidth(1.5f, ParentHeight);
    auto* button = Add<UICButton>(this, {.margins = {0.075, OwnHeight}});
    button->m_text = Add<Corbeline::UICTextbox>(
        button, {.width = 0.9 * ParentWidth, .height = 0.85 * ParentHeight, .depth = -2},
        I18n::Translate("Clear Army"), UIConfig::GetButtonFontData(UIConfig::StoneMaterial()), Align::Center);
    ProvideChildButton(button);
}

void UIHoldToConfirmButton::ProvideChildButton(UICButton* button) {
    m_clearButton = button;
    button->SetHoldActions({this, &UIHoldToConfirmButton::HoldStart},
                           {this, &UIHoldToConfirmButton::HoldEnd});
}

void UIHoldToConfirmButton::HoldStart() {
    m_isConfirmed = false;
    if (!m_radialProgressBar) {
        auto* ring = Add<UICRadialProgresser>(
            this, {.width = 1.9 * ParentWidth, .height = 1 * OwnWidth, .depth = -10});
        ring->m_increaseDuration = 0.6f;
        ring->m_decreaseDuration = 2;
        ring->m_startProgressBoost = 0.2f;
        ring->Update();
        m_radialProgressBar = ring;
    }
    m_radialProgressBar->StartProgressing({this, &UIHoldToConfirmButton::FinishedAction});
    SoundManager::PlayUISound("/UIButtonHold");
}

void UIHoldToConfirmButton::HoldEnd() {
    if (m_radialProgressBar) m_radialProgressBar->StartRegressing();
    if (!m_isConfirmed && !m_disabled) UIForegroundText::AddHint(this, "hold_to_confirm");
}

void UIHoldToConfirmButton::FinishedAction() {
    m_isConfirmed = true;
    if (State* state = GetState()) state->CallAction(m_hitStateActionCall, m_objectData);
}

}  // namespace Brindlemark
