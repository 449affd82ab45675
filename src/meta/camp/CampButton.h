#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class Lobby;

/// Something in the camp that can be tapped. A finger that moves up or down is after the camp itself, which
/// rolls into a battle.
class UICampButton : public Corbeline::UICButton {
  public:
    TYPE_NAME(UICampButton)
    void Construct(UIComponent* parent, Delegate<void()> pressed);
    void TouchHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;

    /// The camp's name in the analytics: beginners have one of their own.
    static std::string ScreenName();

  protected:
    /// Where its building stands: higher and smaller the larger the battlefields are.
    UICanvas* AddBuildingPlace(const Lobby& lobby);
    /// Puts the board behind a bar on which it hangs.
    static void AddBoard(UIComponent* bar);
};

}  // namespace Brindlemark
