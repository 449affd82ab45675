#pragma once

#include "meta/widgets/HideableUIElement.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

class BaseState;

/// The buttons along the edges of the lobby. Screens say which of them they want.
class UIBaseState final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIBaseState)
    void Construct(BaseState* state);

    /// Slides it in or out. It can be touched once it has arrived.
    void ShowSettingsButton(bool show);

  private:
    void Unlink() override;
    Ref<Corbeline::UICButton> m_settingsButton;
    Ref<HideableUIElement> m_settings;
};

}  // namespace Brindlemark
