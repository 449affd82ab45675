#pragma once

#include "ui/core/UIComponent.h"

namespace Corbeline {
class UICButton;
}

namespace Brindlemark {

class UICRadialProgresser;

/// Calls an action of the state only after its button was held for a while, which a ring shows.
class UIHoldToConfirmButton final : public UIComponent {
  public:
    TYPE_NAME(UIHoldToConfirmButton)
    void Construct(UIComponent* parent, const std::string& stateActionCall, const std::string& tag = {});

    // One of these gives it its button.

    void CreateClearArmyButton();
    void ProvideChildButton(Corbeline::UICButton* button);

    Ref<Corbeline::UICButton> m_clearButton;

  private:
    void HoldStart();
    void HoldEnd();
    void FinishedAction();

    Handle<UICRadialProgresser> m_radialProgressBar;
    bool m_isConfirmed = false;
};

}  // namespace Brindlemark
