#include "meta/lobby/BaseState.h"

#include "app/GameManager.h"
#include "data/Player.h"
#include "framework/EventS.h"
#include "meta/lobby/LobbyEdges.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"

namespace Brindlemark {

void BaseState::Enter() {
    MenuState::SubMenuState::Init(!GameManager::IsSagaDisabled(*m_playerData));
    LobbyBaseState::Enter();
}

std::span<const EdgeButton> BaseState::Edges() const {
    return UILobbyEdges::BesideTabs();
}

void BaseState::Unlink() {
    LobbyBaseState::Unlink();
    m_childMenuState = nullptr;
}

void BaseState::ShowHome(GameMode mode) {
    m_childMenuState = New<MenuState>(*this, this, mode);
    m_subStateMachine->ChangeState(m_childMenuState);
}

/// A tab that is open already is built anew, since questions and purchases may lie over it.
void BaseState::Open(const LobbyPlace& place) {
    using Bar = Corbeline::UINavigationTabsMainRight;
    using Tabs = MenuState::SubMenuState;
    const bool isShop = place.kind == LobbyPlace::Shop;
    if (place.mode == GameMode::GRB) m_openEvent = GameMode::GRB;
    EventS::SendEvent(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB,
                      New<Corbeline::ChangeTabEventData>(isShop ? Tabs::SHOP : Tabs::Of(place.mode),
                                                         place.shopTab, false, place.block, isShop));
}

void BaseState::ClearForBattle() {
    if (m_childMenuState) m_childMenuState->m_menu->ClearForBattle();
}

}  // namespace Brindlemark
