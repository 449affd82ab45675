#pragma once

#include "app/BmState.h"

namespace Brindlemark {

/// What both lobbies do for the game.
struct LobbyFlags {
    bool m_goldClaimInProgress = false, m_bonusRpClaimInProgress = false, m_autorollClaimInProgress = false;
};
class LobbyBaseState : public BmState, public LobbyFlags {
  public:
    TYPE_NAME(LobbyBaseState)
    using Armies = std::vector<Ref<Data::LevelData>>;

    /// The player's ranked armies by slot; slots without one hold none.
    void Construct(Data::PlayerData* playerData, const Armies& levelDatas);
    void Enter() override;

    /// The player has logged in again, and this is their new record.
    virtual void SetPlayerData(Data::PlayerData* newPlayerData);

    /// The game went to the background in the middle of a battle: opens the settings, unless they are open.
    virtual void PauseGame() {}
    /// The game is back. Brings the clan button up to date and has the clan leaderboards loaded anew; the
    /// menu of the battles shows who donated meanwhile, or asks for a new login when one is needed.
    virtual void ResumeGame() {}

  protected:
    Armies m_levelDatas;
};

/// The lobby.
class BaseState final : public LobbyBaseState {
  public:
    TYPE_NAME(BaseState)
};

/// The lobby that the server chooses for some players.
class ChinaLobbyState final : public LobbyBaseState {
  public:
    TYPE_NAME(ChinaLobbyState)
};

}  // namespace Brindlemark
