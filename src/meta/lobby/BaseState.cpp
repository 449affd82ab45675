#include "meta/lobby/BaseState.h"

#include "app/GameManager.h"
#include "data/Player.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIBaseState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/lobby/UIMenuComponents.h"

namespace Brindlemark {

void BaseState::Enter() {
    MenuState::SubMenuState::Init(!GameManager::IsSagaDisabled(*m_playerData));
    LobbyBaseState::Enter();
    m_menu = New<UIBaseState>(this);
}

void BaseState::Exit() {
    LobbyBaseState::Exit();
    m_menu->Destroy();
}

void BaseState::Unlink() {
    LobbyBaseState::Unlink();
    m_menu = nullptr;
    m_childMenuState = nullptr;
}

void BaseState::ShowHome(GameMode mode) {
    m_childMenuState = New<MenuState>(*this, this, mode);
    m_subStateMachine->ChangeState(m_childMenuState);
}

UIMenuComponents* BaseState::Components() const {
    const UIMainMenu* menu = m_childMenuState ? m_childMenuState->m_menu.Get() : nullptr;
    return menu ? menu->m_menuUIComponents.Get() : nullptr;
}

void BaseState::ClearForBattle() {
    if (m_childMenuState) m_childMenuState->m_menu->ClearForBattle();
}

}  // namespace Brindlemark
