#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

class BaseState;
class UIElixirResourceButton;

/// What stands along the edges of the lobby, over all that runs in it.
class UIBaseState final : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIBaseState)
    void Construct(BaseState* state);
    void Step() override;

  private:
    bool ElixirWorks() const;
    void AddElixir();
    void Unlink() override;

    Ref<BaseState> m_lobby;
    Handle<UIElixirResourceButton> m_elixir;
};

}  // namespace Brindlemark
