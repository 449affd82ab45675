#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Darkens all but one message, and offers to report it. Any other touch closes it.
class ChatReportView final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(ChatReportView)
    /// The message stays where it is in its list, which may drop it meanwhile. The button stands on its
    /// height, so many heights of the screen right of the middle.
    void Construct(State* state, UIComponent* message, double buttonPlace, Delegate<void()> report);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    Handle<UIComponent> m_message, m_button;
    Handle<Engine::Camera> m_messagesCamera;
    float m_height = 0;  ///< of the message, when the button was placed
};

}  // namespace Brindlemark
