#pragma once

#include "meta/widgets/PopupFrames.h"

namespace Brindlemark {

struct WheelSpin;

/// The wheel with its chests, a hand that points at the uppermost one, and what the next turn costs.
class UIWheelPopup final : public UIFramedPopup {
  public:
    TYPE_NAME(UIWheelPopup)
    static constexpr const char* ACTION_SPIN = "ACTION_SPIN_WHEELOFFORTUNE";

    /// The names of the chests, clockwise.
    void Construct(State* state, const std::vector<std::string>& chests, int rank);
    void ShowSpin(const WheelSpin& spin, bool canAfford);

    /// Until Stop() says where it ends.
    void Turn();
    /// The wheel runs out there, and calls back.
    void Stop(int slot, Delegate<void()> stopped);
    /// Whatever it has won.
    void Rest();
    void Step() override;

  private:
    void AddChest(const std::string& chest, float turn, int rank);
    void AddTimer();
    void Shine(int slot);

    Handle<UICanvas> m_wheel, m_button, m_timer, m_shade;
    std::vector<Handle<UICanvas>> m_chests;
    Dropped<Delegate<void()>> m_stopped{Self()};
    int m_slot = 0;
    float m_angle = 0, m_speed = 0;  ///< degrees, and degrees in a second
    // On the way to its end.
    float m_from = 0, m_way = 0, m_time = 0;
    bool m_isTurning = false, m_isStopping = false;
};

}  // namespace Brindlemark
