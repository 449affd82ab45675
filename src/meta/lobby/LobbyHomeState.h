#pragma once

#include "meta/army/ArmyFieldState.h"

namespace Brindlemark {

class LobbyBaseState;

/// What a lobby's screens between battles have in common: the army stands on its field, where it can be
/// touched, and the strips can be flicked.
class LobbyHomeState : public ArmyFieldState {
  public:
    TYPE_NAME(LobbyHomeState)
    void Construct(const IBmState& shared, LobbyBaseState* lobby);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// The game has to start anew. The player is told first.
    bool shouldRelogin = false;

  protected:
    void Unlink() override;

  private:
    Ref<LobbyBaseState> m_lobbyBase;
};

}  // namespace Brindlemark
