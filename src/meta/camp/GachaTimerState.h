#pragma once

#include "common/BmState.h"

class UICanvas;

namespace Brindlemark {

class GachaSlot;
class UIFramedPopup;
class UIPriceButton;

/// Asks whether the player starts the time that a chest takes, or pays gems to have it now. The camp does
/// what is chosen.
class GachaTimerState final : public BmState {
  public:
    TYPE_NAME(GachaTimerState)
    static constexpr const char *ACTION_START_GACHA_TIMER = "ACTION_START_GACHA_TIMER",
                                *ACTION_SKIP_GACHA_TIMER = "ACTION_SKIP_GACHA_TIMER";
    /// Both actions are the screen's, and get the slot.
    void Construct(BmState* screen, GachaSlot* slot, bool canStart);
    void Enter() override;
    void Execute() override;
    void Exit() override;

  private:
    void Confirm();
    void AddChest(UICanvas* place);
    void ShowAnswer();

    Link<GachaSlot> m_slot{Self()};
    std::string m_shownState;
    bool m_canStart = false;
    int m_price = -1;
    bool m_canAfford = false;
    Handle<UIFramedPopup> m_popup;
    Handle<UIPriceButton> m_answer;
};

}  // namespace Brindlemark
