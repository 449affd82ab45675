#include "meta/lobby/MenuState.h"

#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/events/MenuEventsState.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/ModeScreens.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/ModeLocks.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/shop/MenuShopState.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {

using Corbeline::UINavigationTabsMainRight;

void MenuState::SubMenuState::Init(bool sagaEnabled) {
    int next = BATTLE;
    SAGA = sagaEnabled ? ++next : NONE;
    for (int* tab : {&EVENT, &RAID, &SHOP})
        *tab = ++next;
}

int MenuState::SubMenuState::Of(GameMode mode) {
    if (mode == GameMode::NONE) return BATTLE;
    switch (ModeRow::Of(mode).tab) {
        case ModeTab::BATTLE:
            break;
        case ModeTab::SAGA:
            return SAGA == NONE ? BATTLE : SAGA;
        case ModeTab::EVENT:
            return EVENT;
        case ModeTab::RAID:
            return RAID;
    }
    return BATTLE;
}

void MenuState::Construct(const IBmState& shared, BaseState* lobby, GameMode mode) {
    LobbyHomeState::Construct(shared, lobby);
    m_startMode = mode;
    EventS::SubscribeToEvent(m_stateEntity, UINavigationTabsMainRight::EVENT_SOURCE_MAIN_MENU,
                             UINavigationTabsMainRight::EVENT_MAIN_MENU_CHANGE_TAB,
                             {this, &MenuState::ChangeMainMenuTab});
}

void MenuState::CreateView() {
    m_menu = New<UIMainMenu>(this, SubMenuState::Of(m_startMode));
}

void MenuState::SlideViewIn() {
    m_menu->TweenTabsIn();
}

void MenuState::Execute() {
    m_menu->UpdateTabs();
    LobbyHomeState::Execute();
}

void MenuState::Exit() {
    LobbyHomeState::Exit();
    m_menu->Destroy();
}

UIMenuComponents* MenuState::Components() const {
    return m_menu ? m_menu->m_menuUIComponents.Get() : nullptr;
}

UIComponent* MenuState::View() const {
    return m_menu;
}

// --- Tabs

void MenuState::ChangeMainMenuTab(const Any& data) {
    const auto* change = data.As<Corbeline::ChangeTabEventData>();
    LobbyScreen* tab = change ? CreateTab(*change) : nullptr;
    if (!tab) return;
    change->container->DestroyChildren();
    OpenScreen(tab);
    if (m_currentTabIndex != SubMenuState::NONE && change->playSFX)
        SoundManager::PlayUISound("/UIButtonGeneral");
    m_currentTabIndex = change->mainTab;
}

LobbyScreen* MenuState::CreateTab(const Corbeline::ChangeTabEventData& change) {
    using Tab = SubMenuState;
    const int tab = change.mainTab;
    UIComponent* container = change.container;
    if (tab == Tab::NONE) return nullptr;
    if (tab == Tab::EVENT) return New<MenuEventsState>(m_lobby, container);
    if (tab == Tab::SHOP) return New<MenuShopState>(m_lobby, container, change.subTab, change.position);
    for (const GameMode mode : {GameMode::PVP, GameMode::SAGA, GameMode::PVE})
        if (tab == Tab::Of(mode)) return MakeModeScreen(mode, m_lobby, container);
    return nullptr;
}

/// The tab tells whose army it is.
void MenuState::EditorOpened() {
    LobbyHomeState::EditorOpened();
    const int index = SubMenuState::Of(GetArmySlotsType());
    UIComponent* tab = m_menu->m_tabbedContainer->m_tabs->m_childs.at(static_cast<size_t>(index));
    m_tabLight = New<UICSidetabHighlighter>(tab, m_inventory->m_armySlots->GetCurrentArmySlotColor(),
                                            index == SubMenuState::BATTLE);
    m_tabLight->Update();
}

void MenuState::EditorClosed() {
    if (m_tabLight) m_tabLight->DestroyNow();
    LobbyHomeState::EditorClosed();
}

}  // namespace Brindlemark
