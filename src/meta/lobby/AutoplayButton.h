#pragma once

#include "ui/widgets/FrameworkComponents.h"

class DefaultValueListener;
class ObservableValue;

namespace Brindlemark {

class LobbyBaseState;

/// Lets battles follow each other by themselves, as long as there are rolls for them.
class UICAutoplayButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICAutoplayButton)
    void Construct(UIComponent* view, LobbyBaseState* lobby);
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void Toggle();
    void ShowState();
    void ShowSpent(int amount);
    void Draw(UIComponent* c);

    Link<ObservableValue> m_rolls{Self()};
    Link<DefaultValueListener> m_listener{Self()};
    Handle<Corbeline::UICSpriteFitted> m_icon;
    Handle<Corbeline::UICTextFitted> m_count, m_spent;
};

}  // namespace Brindlemark
