#pragma once

#include "meta/widgets/LobbyScreen.h"

namespace Brindlemark {

class GachaSlot;
class UIBattleMenu;

/// The screen of ranked battles: the camp. A flick of its field begins one; a hand shows how to players who
/// haven't fought yet or learn something in the next battle, to those who tap the tab again or the camp,
/// where a signpost looks like a button, and when two throws were too slow.
class MenuBattleState final : public LobbyScreen {
  public:
    TYPE_NAME(MenuBattleState)
    void Construct(Lobby* lobby, UIComponent* container);
    void Enter() override;
    void Exit() override;

  private:
    void RegisterCamp();
    void OpenSkipTimerPopup(GachaSlot* slot);
    void StartTimer(GachaSlot* slot);
    void SkipTimer(GachaSlot* slot);
    void WatchAd(GachaSlot* slot);
    void Shorten(GachaSlot* slot);
    void Claim(GachaSlot* slot);
    void ReloadSlots();
    void ShowSlots();
    void ShowWayToLesson();

    Handle<UIBattleMenu> m_camp;
};

}  // namespace Brindlemark
