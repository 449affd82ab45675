#include "meta/events/MenuEventsState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "content/SoundManager.h"
#include "data/Events.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TouchAreaS.h"
#include "meta/army/UpgradeMarks.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/EventSlot.h"
#include "meta/events/EventsMenu.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/LockedTabs.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/ModeLocks.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/LoginState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::LoginState;

static bool IsRunning(GameMode mode) {
    if (mode == GameMode::NONE) return false;
    const Data::EventDataObject* event = EventConfigDataLoader::GetEventConfigData(ModeRow::Of(mode).Kind());
    return event && event->SecondsLeftEvent() > 0;
}

void MenuEventsState::Construct(MenuState* menu, UIComponent* container) {
    BmState::Construct(*menu);
    m_menuState = menu;
    m_parentContainer = container;
    for (const char* action : {"Back", "ExitGame", "ACTION_SHOW_BUTTON_SETUP"})
        PassAction(action);
    for (const char* action : ModeBattles::ALL_ACTIONS)
        PassAction(action);
    SetAction(UICEventSlot::ACTION_EVENT_BUTTON_PRESSED,
              {this, [this](const std::string&, const Any& mode) { OpenEvent(mode.Get(GameMode::NONE)); }});
    EventS::SubscribeToEvent(m_stateEntity, EventConfigDataLoader::EVENT_SOURCE,
                             EventConfigDataLoader::EVENT_DATA_CHANGED, {this, [this](EventC*, const Any&) {
                                                                             if (m_eventsMenu) CreateUI();
                                                                         }});
    // What the player is paying for stays open.
    EventS::SubscribeToEvent(m_stateEntity, LoginState::EVENT_SOURCE, LoginState::EVENT_START_RELOGIN,
                             {this, [this](EventC*, const Any&) {
                                  const State* event = m_subStateMachine->GetCurrentState();
                                  if (event && !event->m_subStateMachine->GetCurrentState()) CloseEvent();
                              }});
}

void MenuEventsState::Unlink() {
    BmState::Unlink();
    m_menuState = nullptr;
}

void MenuEventsState::Enter() {
    BmState::Enter();
    EventConfigDataLoader::GetNewData();
    BaseState* lobby = m_menuState->m_lobby;
    UIMenuComponents& besideTabs = *m_menuState->m_menu->m_menuUIComponents;
    besideTabs.CreatePlayerBanner(GameMode::NONE, true, false);
    lobby->m_rightScroller->MoveToCamp(BackgroundScrollerRight::EVENT_CAMP_INDEX);
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showSettings = true,
                                                                   .showRank = true,
                                                                   .showAutospins = true,
                                                                   .showClans = true,
                                                                   .showQuests = true,
                                                                   .showMessageCenter = true,
                                                                   .showSeasonPathButton = true});
    SetupMenuButtons();
    ShowArmy();
    PointAtUpgrades(this);
    const std::string whyLocked = WhyLocked(GameMode::SKIRMISH, *m_playerData);
    if (lobby->m_openEvent != GameMode::NONE && whyLocked.empty()) return OpenEvent(lobby->m_openEvent);
    CreateUI();
    if (whyLocked.empty()) return;
    m_lockedUI = New<UITabIsLocked>(m_menuState->m_menu, whyLocked);
    m_lockedUI->Update();
}

void MenuEventsState::Exit() {
    BmState::Exit();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
    if (m_lockedUI) m_lockedUI->DestroyNow();
}

void MenuEventsState::ShowArmy() {
    BaseState* lobby = m_menuState->m_lobby;
    for (GameMode* remembered : {&lobby->m_openEvent, &lobby->m_eventArmies}) {
        if (!IsRunning(*remembered)) *remembered = GameMode::NONE;
    }
    lobby->ChangeToDifferentArmyslots(lobby->m_eventArmies);
    // The text comes back when the army changes.
    UIMenuComponents& besideTabs = *m_menuState->m_menu->m_menuUIComponents;
    besideTabs.m_armyInstructionText->UpdateArmyPowerText();
    besideTabs.HideArmyPowerInstructionText();
}

void MenuEventsState::CreateUI() {
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
    m_eventsMenu = New<UIEventsMenu>(m_parentContainer, m_menuState->m_lobby);
    m_eventsMenu->m_state = this;  // hears of what is tapped
}

void MenuEventsState::OpenEvent(GameMode mode) {
    if (LoginState::m_loggingIn || m_subStateMachine->GetCurrentState()) return;
    const std::string why = WhyLocked(mode, *m_playerData);
    if (!why.empty()) return UIForegroundText::AddDefaultFloatingTextToUIElement(m_eventsMenu, why);
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
    m_menuState->m_lobby->m_openEvent = mode;
    SoundManager::PlayUISound("/UIButtonGeneral");
    if (mode == GameMode::HUNT)
        m_subStateMachine->ChangeState(New<MenuEventHuntState>(this, m_parentContainer));
    else
        m_subStateMachine->ChangeState(New<MenuSkirmishState>(this, m_parentContainer));
}

void MenuEventsState::CloseEvent() {
    TouchAreaS::CancelAllTouches();
    m_subStateMachine->ClearState();
    m_menuState->m_lobby->m_openEvent = GameMode::NONE;
    ShowArmy();
    SetupMenuButtons();
    CreateUI();
}

}  // namespace Brindlemark
