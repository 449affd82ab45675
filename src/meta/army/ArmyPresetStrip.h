#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class ArmySlotLevelManager;
class HideableUIElement;

/// A dot for each of the player's armies, at the left edge of their half of the field: which one stands
/// there, and which one meets opponents while the player is away. It is only there where players can choose
/// by swiping the field up and down, as a tap on it explains.
class UICArmyPresetSelection final : public UICanvas {
  public:
    TYPE_NAME(UICArmyPresetSelection)
    void Construct(UIComponent* scroller, const ArmySlotLevelManager* armies);
    void Step() override;
    /// Slides out first, also when its parent goes at once.
    void Destroy() override;

  private:
    bool IsOverGroup() const;
    void Refresh();
    void Explain();

    Link<const ArmySlotLevelManager> m_armies{Self()};
    Link<HideableUIElement> m_slider{Self()};
};

}  // namespace Brindlemark
