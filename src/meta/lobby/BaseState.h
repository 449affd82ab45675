#pragma once

#include "meta/lobby/LobbyBaseState.h"

namespace Brindlemark {

class MenuState;

/// The lobby whose screen between battles is a menu with a tab for each kind of them.
class BaseState final : public LobbyBaseState {
  public:
    TYPE_NAME(BaseState)
    void Enter() override;
    void ShowHome(GameMode mode) override;
    void Open(const LobbyPlace& place) override;

    Link<MenuState> m_childMenuState{Self()};  ///< the last one stays while a battle runs

  private:
    std::span<const EdgeButton> Edges() const override;
    void ClearForBattle() override;
};

}  // namespace Brindlemark
