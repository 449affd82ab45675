#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The season's elixir that works by itself, and how long it still does. A tap explains it.
class UIElixirResourceButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIElixirResourceButton)
    void Construct(UIComponent* parent, const std::string& elixirId, const Delegate<int()>& secondsLeft);

  private:
    void ButtonDrawHandler(UIComponent* c);
};

}  // namespace Brindlemark
