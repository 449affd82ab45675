#include "meta/lobby/LobbyHomeState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {

void LobbyHomeState::Construct(const IBmState& shared, LobbyBaseState* lobby) {
    constexpr float kSleepTime = 5;
    ArmyFieldState::Construct(shared, kSleepTime);
    m_lobbyBase = lobby;
    for (const char* action : {"ACTION_SHOW_BUTTON_SETUP", "ACTION_BUTTON_SETUP_LOCK_STATE"})
        PassAction(action);
}

void LobbyHomeState::Unlink() {
    ArmyFieldState::Unlink();
    m_lobbyBase = nullptr;
}

void LobbyHomeState::Enter() {
    m_lobbyBase->m_rightScroller->ResetDragState();
    LobbyBaseState::ClearBattlefield();
    m_lobbyBase->FitBattlefields();
    ArmyFieldState::Enter();
    m_inventory->SyncUnitNodeLevels(*m_currentLevel, true);
}

void LobbyHomeState::Execute() {
    if (shouldRelogin) {
        PauseAction("Back");
        m_lobbyBase->TellNewSeason();
    }
    ArmyFieldState::Execute();
    BrindlemarkUnitSystem::MenuUpdate();
}

void LobbyHomeState::Exit() {
    ArmyFieldState::Exit();
    m_inventory->SetCurrentValuesToUIValues(true);
}

}  // namespace Brindlemark
