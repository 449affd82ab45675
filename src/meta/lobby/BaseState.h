#pragma once

#include "meta/lobby/LobbyBaseState.h"

namespace Brindlemark {

class MenuState;
class UIBaseState;

/// The lobby whose screen between battles is a menu with a tab for each kind of them.
class BaseState final : public LobbyBaseState {
  public:
    TYPE_NAME(BaseState)
    void Enter() override;
    void Exit() override;
    void ShowHome(GameMode mode) override;
    UIMenuComponents* Components() const override;

    Ref<UIBaseState> m_menu;
    Ref<MenuState> m_childMenuState;  ///< none during battles
    /// The event that the player was in last, to come back to; NONE after leaving it.
    GameMode m_openEvent = GameMode::NONE;
    /// The one whose army stays in the events tab.
    GameMode m_eventArmies = GameMode::NONE;

  private:
    void ClearForBattle() override;
    void Unlink() override;
};

}  // namespace Brindlemark
