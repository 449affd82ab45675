#pragma once

#include "meta/lobby/LobbyBaseState.h"
#include "support/EmptyGame.h"

namespace Brindlemark {

/// A game that only has a lobby.
class LobbyGame final : public EmptyGame {
  public:
    TYPE_NAME(Test.LobbyGame)

    Ref<LobbyBaseState> m_lobby;

  protected:
    void* FindActiveState(void* (*match)(State*)) override { return m_lobby ? match(m_lobby) : nullptr; }
};

/// Lobbies count how often they got new data.
class TestLobby final : public LobbyBaseState {
  public:
    TYPE_NAME(Test.Lobby)
    void Construct(const IBmState& shared) { BmState::Construct(shared); }
    void Exit() override { BmState::Exit(); }
    void ShowHome(GameMode) override {}
    void StateDataUpdated() override { ++m_updates; }
    int m_updates = 0;
};

}  // namespace Brindlemark
