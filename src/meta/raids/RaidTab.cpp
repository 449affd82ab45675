#include "meta/raids/RaidTab.h"

#include "data/Player.h"
#include "meta/player/ModeLocks.h"

namespace Brindlemark {

void EventMenuSubState::Enter() {
    LobbyScreen::Enter();
    ShowOnField(GameMode::PVE, GameMode::NONE);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true});
    SetupMenuButtons();
    TellWhatArmyLacks(false);
    Lock(WhyLocked(GameMode::PVE, *m_playerData));
}

}  // namespace Brindlemark
