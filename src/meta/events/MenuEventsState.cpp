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
#include "meta/field/BackgroundScroller.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/ModeLocks.h"
#include "meta/saga/MenuSagaState.h"
#include "net/LoginState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

using Corbeline::LoginState;

static bool IsRunning(GameMode mode) {
    if (mode == GameMode::NONE) return false;
    if (mode == GameMode::GRB) return true;  // between two raids it waits for the next one
    const Data::EventDataObject* event = EventConfigDataLoader::GetEventConfigData(ModeRow::Of(mode).Kind());
    return event && event->SecondsLeftEvent() > 0;
}

void MenuEventsState::Construct(Lobby* lobby, UIComponent* container) {
    LobbyScreen::Construct(lobby, container);
    SetAction(ACTION_LEAVE, {this, &MenuEventsState::CloseEvent});
    for (const char* action : ModeBattles::ALL_ACTIONS)
        PassAction(action);
    SetAction(UICEventSlot::ACTION_EVENT_BUTTON_PRESSED,
              {this, [this](const std::string&, const Any& mode) { OpenEvent(mode.Get(GameMode::NONE)); }});
    EventS::SubscribeToEvent(m_stateEntity, EventConfigDataLoader::EVENT_SOURCE,
                             EventConfigDataLoader::EVENT_DATA_CHANGED, {this, [this](EventC*, const Any&) {
                                                                             if (m_eventsMenu) CreateUI();
                                                                         }});
    // What the player is paying for stays open, and so does the raid, which has no end in the list of events.
    EventS::SubscribeToEvent(m_stateEntity, LoginState::EVENT_SOURCE, LoginState::EVENT_START_RELOGIN,
                             {this, [this] {
                                  if (m_lobby->m_openEvent != GameMode::GRB) ShowAll();
                              }});
}

void MenuEventsState::Enter() {
    LobbyScreen::Enter();
    EventConfigDataLoader::GetNewData();
    ForgetWhatIsOver();
    ShowOnField(GameMode::SKIRMISH, m_lobby->m_eventArmies);
    ShowButtons({.showRank = true, .showAutospins = true});
    TellWhatArmyLacks(false);
    PointAtUpgrades(this);
    const bool isOpen = WhyLocked(GameMode::SKIRMISH, *m_playerData).empty();
    const bool canOpenEvent = isOpen && !LoginState::m_loggingIn;
    if (m_lobby->m_openEvent != GameMode::NONE && canOpenEvent) return OpenEvent(m_lobby->m_openEvent);
    CreateUI();
    LockUntilRankOf(GameMode::SKIRMISH);
}

void MenuEventsState::Exit() {
    LobbyScreen::Exit();
    m_currentLevel->RemoveUpgradeLevelPlaques(true);
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
}

void MenuEventsState::ForgetWhatIsOver() const {
    for (GameMode* remembered : {&m_lobby->m_openEvent, &m_lobby->m_eventArmies}) {
        // Ranks can fall, too.
        if (!IsRunning(*remembered) || !WhyLocked(*remembered, *m_playerData).empty())
            *remembered = GameMode::NONE;
    }
}

void MenuEventsState::CreateUI() {
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
    m_eventsMenu = New<UIEventsMenu>(m_container, m_lobby);
    m_eventsMenu->m_state = this;  // hears of what is tapped
}

void MenuEventsState::OpenEvent(GameMode mode) {
    if (LoginState::m_loggingIn || m_subStateMachine->GetCurrentState()) return;
    const std::string why = WhyLocked(mode, *m_playerData);
    if (!why.empty()) return UIForegroundText::AddDefaultFloatingTextToUIElement(m_eventsMenu, why);
    if (m_eventsMenu) m_eventsMenu->DestroyNow();
    m_lobby->m_openEvent = mode;
    SoundManager::PlayUISound("/UIButtonGeneral");
    m_subStateMachine->ChangeState(m_lobby->MakeScreen(mode, m_container));
}

void MenuEventsState::ShowAll() {
    const State* event = m_subStateMachine->GetCurrentState();
    if (event && !event->m_subStateMachine->GetCurrentState()) CloseEvent();
}

void MenuEventsState::CloseEvent() {
    const bool isOver = !IsRunning(m_lobby->m_openEvent);
    TouchAreaS::CancelAllTouches();
    m_subStateMachine->ClearState();
    m_lobby->m_openEvent = GameMode::NONE;
    ForgetWhatIsOver();
    m_lobby->ShowCamp(GameMode::SKIRMISH);  // the raid has one of its own
    m_lobby->ChangeToDifferentArmyslots(isOver ? GameMode::PVP : m_lobby->m_eventArmies);
    TellWhatArmyLacks(false);
    SetupMenuButtons();
    CreateUI();
}

}  // namespace Brindlemark
