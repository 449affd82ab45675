#include "meta/lobby/BaseState.h"

#include "common/GameManager.h"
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

void BaseState::ShowHome(GameMode mode) {
    m_childMenuState = New<MenuState>(*this, this, mode);
    m_subStateMachine->ChangeState(m_childMenuState);
}

/// The shop's tab is built anew, since questions and purchases may lie over it, and that of the events when
/// another one was open there than the player wants.
void BaseState::Open(const LobbyPlace& place) {
    using Bar = Corbeline::UINavigationTabsMainRight;
    using Tabs = MenuState::SubMenuState;
    const bool isShop = place.kind == LobbyPlace::Shop, isRaid = place.mode == GameMode::GRB;
    const int tab = isShop ? Tabs::SHOP : Tabs::Of(place.mode);
    const GameMode event = isRaid ? GameMode::GRB : GameMode::NONE;
    const bool isOtherEvent = tab == Tabs::EVENT && m_openEvent != event && m_openEvent != place.mode;
    if (isOtherEvent) m_openEvent = event;
    EventS::SendEvent(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB,
                      New<Corbeline::ChangeTabEventData>(tab, place.ShopTabIndex(), false, place.block,
                                                         isShop || isOtherEvent));
    CallActionThere(m_childMenuState);
}

void BaseState::ClearForBattle() {
    if (m_childMenuState) m_childMenuState->m_menu->ClearForBattle();
}

}  // namespace Brindlemark
