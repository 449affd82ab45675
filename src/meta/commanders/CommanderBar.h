#pragma once

#include "ui/core/ObservableValue.h"
#include "ui/widgets/UICanvas.h"

class CommanderSlotConfig;

namespace Brindlemark {

/// A commander's level on a crown, and how much experience they have of what the next one takes.
class UICommanderBar final : public UICanvas {
  public:
    TYPE_NAME(UICommanderBar)
    /// The commander has that much less yet. None stands for one whom the player doesn't have.
    void Construct(UIComponent* parent, const std::string& commanderId, const CommanderSlotConfig* commander,
                   int toCome = 0);
    /// The bar follows.
    void Gain(int experience);

  private:
    Link<ObservableValue> m_experience{Self()};
};

}  // namespace Brindlemark
