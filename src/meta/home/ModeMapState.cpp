#include "meta/home/ModeMapState.h"

#include "content/I18n.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/lobby/ModeMap.h"
#include "net/LoginState.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

void ModeMapState::Construct(ChinaLobbyState* lobby) {
    BmState::Construct(*lobby);
    m_lobby = lobby;
    SetAction("Back", {this, [this] { m_lobby->GoTo({}); }});
    SetAction(UIGameModeSelection::ACTION_EVENT_BUTTON_PRESSED,
              {this, [this](const std::string&, const Any& mode) { OpenMode(mode.Get(GameMode::NONE)); }});
    SetAction(UIGameModeSelection::ACTION_EVENT_TEMP_BUTTON_PRESSED,
              {this, [this] { Refuse(I18n::Translate("event_not_available")); }});
}

void ModeMapState::Unlink() {
    BmState::Unlink();
    m_lobby = nullptr;
}

void ModeMapState::Enter() {
    BmState::Enter();
    m_map = New<UIGameModeSelection>(this, *m_playerData);
}

void ModeMapState::Exit() {
    BmState::Exit();
    if (m_map) m_map->DestroyNow();
}

void ModeMapState::OpenMode(GameMode mode) {
    if (Corbeline::LoginState::m_loggingIn) return;
    const std::string why = WhyLocked(mode, *m_playerData);
    if (!why.empty()) return Refuse(why);
    m_lobby->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
}

void ModeMapState::Refuse(const std::string& why) {
    UIForegroundText::AddDefaultFloatingTextToUIElement(m_map, why);
}

}  // namespace Brindlemark
