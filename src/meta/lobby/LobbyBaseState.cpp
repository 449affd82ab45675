#include "meta/lobby/LobbyBaseState.h"

#include "base/Log.h"
#include "data/Level.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "meta/startup/TitlePicture.h"

namespace Brindlemark {

void LobbyBaseState::Construct(Data::PlayerData* playerData, const Armies& levelDatas) {
    BmState::Construct({.m_playerData = playerData});
    m_levelDatas = levelDatas;
}

void LobbyBaseState::Enter() {
    BmState::Enter();
    LogMissing("lobbies");
    AddTitlePicture(m_stateEntity);
}

void LobbyBaseState::SetPlayerData(Data::PlayerData* newPlayerData) {
    m_playerData = newPlayerData;
    StateDataUpdated();
}

}  // namespace Brindlemark
