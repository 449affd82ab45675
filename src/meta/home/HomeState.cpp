#include "meta/home/HomeState.h"

#include "common/Actions.h"
#include "framework/Entity.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/HomeView.h"
#include "meta/lobby/WhatWaits.h"
#include "meta/widgets/FlyingResources.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

void HomeState::Construct(ChinaLobbyState* lobby) {
    BmState::Construct(*lobby);
    m_lobby = lobby;
    PassAction(Actions::ACTION_SHOW_BUTTON_SETUP);
    SetAction(Actions::BACK, {this, [this] { m_exitQuestion.Toggle(this); }});
}

void HomeState::Enter() {
    BmState::Enter();
    if (!m_subStateMachine) New<StateMachine>(this);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{});  // the view has its own
    SetupMenuButtons();
    m_view = New<UIHome>(m_lobby);
    m_lobby->ChangeToDifferentArmyslots(GameMode::PVP);  // whose artifacts the player's banner shows
    m_flyingResources = m_lobby->Welcome(this, {this, [this] {
                                                    m_view->SlideIn();
                                                    m_ticks = 0;
                                                }});
    m_flyingResources->SetTarget("autoRolls", Find(LobbyControl::Fight));  // to where they are used
}

void HomeState::Execute() {
    constexpr float kTick = 1 / 60.0f;
    ++m_ticks;
    BmState::Execute();
    if (!IsRetired()) WhatWaits::Open(*m_lobby, this, kTick * static_cast<float>(m_ticks));
}

void HomeState::Exit() {
    BmState::Exit();
    m_exitQuestion.Close();
    if (m_view) m_view->DestroyNow();
    m_inventory->SetCurrentValuesToUIValues(true);
}

UIMenuComponents* HomeState::Components() const {
    return m_view ? m_view->m_components.Get() : nullptr;
}

UIComponent* HomeState::View() const {
    return m_view;
}

UIComponent* HomeState::Find(LobbyControl control) const {
    if (!m_view) return nullptr;
    return control == LobbyControl::Commander ? m_view->m_commander.Get() : m_view->m_buttons->Find(control);
}

}  // namespace Brindlemark
