#pragma once

#include "framework/Main.h"
#include "meta/lobby/LobbyBaseState.h"

namespace Brindlemark {

/// A game that only has a lobby.
class LobbyGame final : public IGame {
  public:
    TYPE_NAME(Test.LobbyGame)
    void Initialize(IScene*) override {}
    void Update() override {}
    void LateUpdate() override {}
    void OnApplicationPause(bool) override {}
    void OnApplicationFocus(bool) override {}
    void PauseAll() override {}
    void ResumeAll() override {}
    void RemoveComponent(BasicComponent*) override {}
    void CreateConfig() override {}
    void Login(bool) override {}

    Ref<LobbyBaseState> m_lobby;

  protected:
    void* FindActiveState(void* (*match)(State*)) override { return m_lobby ? match(m_lobby) : nullptr; }
};

/// Lobbies count how often they got new data.
class TestLobby final : public LobbyBaseState {
  public:
    TYPE_NAME(Test.Lobby)
    void StateDataUpdated() override { ++m_updates; }
    int m_updates = 0;
};

}  // namespace Brindlemark
