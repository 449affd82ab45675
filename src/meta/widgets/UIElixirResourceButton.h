#pragma once

#include "base/DateTime.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// The season's elixir that works by itself, and how long the player still has it.
class UIElixirResourceButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIElixirResourceButton)
    /// The action is called when the time has run out, and takes the button away.
    void Construct(UIComponent* parent, const std::string& elixirId, const DateTime& expires,
                   Delegate<void()> destroyAction);

  private:
    void ButtonDrawHandler(UIComponent* c);
};

}  // namespace Brindlemark
