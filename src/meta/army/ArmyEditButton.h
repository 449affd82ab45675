#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ArmySlotLevelManager;

/// Opens the army's editor, and closes it while that is open. Its edge has the colour of the armies' mode.
class UIArmyEditButton final : public Corbeline::UICButton {
  public:
    TYPE_NAME(UIArmyEditButton)
    enum class ButtonState { Exit, Normal };
    void Construct(UIComponent* parent, ArmySlotLevelManager* armies);
    void ChangeState(ButtonState state);

  private:
    void Draw(UIComponent* c);

    Link<ArmySlotLevelManager> m_armies{Self()};
    ButtonState m_buttonState = ButtonState::Normal;
};

}  // namespace Brindlemark
