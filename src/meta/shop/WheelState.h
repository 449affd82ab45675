#pragma once

#include <optional>

#include "common/BmState.h"
#include "data/Shop.h"

class HttpC;

namespace Brindlemark {

class UIWheelPopup;

/// What the next turn of the wheel costs.
struct WheelSpin {
    std::string type;  ///< as the server calls it: "free", "ad" or "gem"
    int count = 0;     ///< of such turns today
    int gems = 0;
    bool operator==(const WheelSpin&) const = default;
};
/// Free ones come first, then those for an ad, then those for gems, of which the last price stays.
WheelSpin NextSpin(const Data::PlayerWheelOfFortune& today, const Data::WheelOfFortuneConfig& rules);

/// The wheel of fortune: turns, stops at the chest that the server has drawn, and reveals it.
class WheelState final : public BmState {
  public:
    TYPE_NAME(WheelState)
    /// In the sub-machine of the screen.
    static void Open(BmState* screen);
    /// The player's lobby may show the way here.
    static bool IsThere();

    void Construct(BmState* screen);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void Spin();
    void Claim(const WheelSpin& spin);
    void Won(HttpC* answer);
    void ShowPrize();
    void Leave();

    Link<UIWheelPopup> m_popup{Self()};
    Link<Data::WheelOfFortuneResponseDataObject> m_prize{Self()};
    std::optional<std::pair<WheelSpin, bool>> m_shown;  ///< and whether the player can pay for it
    bool m_isBusy = false;
};

}  // namespace Brindlemark
