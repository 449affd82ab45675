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
    void Open(const LobbyPlace& place) override;

    Ref<UIBaseState> m_menu;
    Ref<MenuState> m_childMenuState;  ///< none during battles

  private:
    void ClearForBattle() override;
    void Unlink() override;
};

}  // namespace Brindlemark
