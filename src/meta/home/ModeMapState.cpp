#include "meta/home/ModeMapState.h"

#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Events.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/events/EventSlot.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/ModeMap.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/player/ModeLocks.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/LoginState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

void ModeMapState::Construct(ChinaLobbyState* lobby) {
    BmState::Construct(*lobby);
    m_lobby = lobby;
    SetAction(Actions::BACK, {this, [this] { m_lobby->GoBack({}); }});
    SetAction(UICEventSlot::ACTION_EVENT_BUTTON_PRESSED,
              {this, [this](const std::string&, const Any& mode) { OpenMode(mode.Get(GameMode::NONE)); }});
    SetAction(UICEventSlot::ACTION_EVENT_TEMP_BUTTON_PRESSED,
              {this, [this] { Refuse(I18n::Translate("event_not_available")); }});
    PassAction(Actions::ACTION_SHOW_BUTTON_SETUP);
    EventS::SubscribeToEvent(m_stateEntity, EventConfigDataLoader::EVENT_SOURCE,
                             EventConfigDataLoader::EVENT_DATA_CHANGED, {this, [this] {
                                                                             if (m_map) m_map->ShowModes();
                                                                         }});
}

/// A hunt that is new is shown here before the commanders at home.
static void ShowHuntFirst(int rank) {
    constexpr int kSecondsLeft = 60;
    FtueManager& lessons = *GameManager::m_ftueManager;
    const Data::EventDataObject* hunt =
        EventConfigDataLoader::GetEventConfigData(ModeRow::Of(GameMode::HUNT).Kind());
    const bool isNew =
        rank >= GameManager::EventsUnlocRank && !lessons.FtueStepIsFinished(FtueSteps::eventsIntroduction);
    if (lessons.NextFtueStepIsThis(FtueSteps::commanderIntro) && isNew && hunt &&
        hunt->SecondsLeftEventStart() <= 0 && hunt->SecondsLeftEvent() > kSecondsLeft)
        lessons.m_nextFtueStep = FtueSteps::eventsIntroduction;
}

void ModeMapState::Enter() {
    BmState::Enter();
    m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{});
    SetupMenuButtons();
    EventConfigDataLoader::GetNewData();
    ShowHuntFirst(m_playerData->rank);
    m_map = New<UIGameModeSelection>(this, *this);
}

void ModeMapState::Exit() {
    SoundManager::PlayUISound("/UIButtonClose");
    BmState::Exit();
    if (m_map) m_map->DestroyNow();
}

UIMenuComponents* ModeMapState::Components() const {
    return m_map ? m_map->m_components.Get() : nullptr;
}

UIComponent* ModeMapState::View() const {
    return m_map;
}

void ModeMapState::OpenMode(GameMode mode) {
    if (Corbeline::LoginState::m_loggingIn) return;
    const Data::EventDataObject* event = EventConfigDataLoader::GetEventConfigData(ModeRow::Of(mode).Kind());
    std::string why = WhyLocked(mode, *m_playerData);
    if (why.empty() && event && m_playerData->rank < event->minRank)
        why = I18n::Translate("event_rank_requirement", {event->minRank});
    if (!why.empty()) return Refuse(why);
    m_lobby->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
}

void ModeMapState::Refuse(const std::string& why) {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_map, why);
}

}  // namespace Brindlemark
