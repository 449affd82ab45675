#pragma once

#include "meta/camp/CampButton.h"
#include "ui/widgets/UIRig.h"

namespace Brindlemark {

class Lobby;

namespace Data {
class AdSequenceDataObject;
}

/// A pedlar in the camp, whose goods cost an ad each. Shows the next one, or how long it takes until then.
class UIAdCart final : public UICampButton {
  public:
    TYPE_NAME(UIAdCart)
    /// Called with the cart.
    static constexpr const char* ACTION_AD_CART_HIT = "ACTION_AD_CART_HIT";
    void Construct(UIComponent* parent, Lobby* lobby);
    void Step() override;

  private:
    enum class ButtonState { UNINITIALIZED, COUNTING_DOWN, REWARD_READY, WAITING_FOR_RESET };
    ButtonState GetCurrentState() const;
    void ShowCurrentFooter();
    void AddTimer();
    void AddReward();
    void ResetWhenDue();
    void Pressed();

    Link<Lobby> m_lobby{Self()};
    ButtonState m_buttonState = ButtonState::UNINITIALIZED;
    Handle<UISkeleton> m_rig;
    Handle<UICanvas> m_footer;
    /// Whose goods are shown.
    Handle<Data::AdSequenceDataObject> m_shown;
    bool m_isResetting = false;
    /// Seconds for which the program's first cart waits for the advertisement service.
    static inline float s_patience = 60;
};

}  // namespace Brindlemark
