#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class LobbyBaseState;
class UICNotificationMulti;

/// Opens a small menu with the settings, the messages and the web shop, and has a badge when one of them has
/// something new. In a battle it opens the settings, since the others have to wait.
class UIOptionsButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIOptionsButton)
    void Construct(UIComponent* parent, LobbyBaseState* lobby);
    void Step() override;

  private:
    void Open();

    Link<LobbyBaseState> m_lobby{Self()};
    Handle<UICNotificationMulti> m_badge;
};

}  // namespace Brindlemark
