#include "meta/chat/ClanChatOverlay.h"

#include <algorithm>

#include "common/Settings.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/RenderTextures.h"
#include "framework/TransformS.h"
#include "meta/chat/ChatEntries.h"
#include "meta/chat/ClanChat.h"

namespace Brindlemark {

/// Between messages, in widths of the list.
static constexpr float kSpacing = 0.01f;

void ClanChatOverlay::Construct(UIComponent* parent, ClanChat* chat) {
    UICanvas::Construct(parent, false, "OverlayChatMessageBox");
    m_chat = chat;
    EventS::SubscribeToEvent(m_entity, ClanChat::EVENT_SOURCE, ClanChat::HAPPENED,
                             {this, &ClanChatOverlay::Tell});
    EventS::SubscribeToEvent(m_entity, ClanChat::EVENT_SOURCE, ClanChat::COVERED,
                             {this, &ClanChatOverlay::Clear});
}

/// Not while another screen covers it, or the player sees only a picture of the game.
void ClanChatOverlay::Tell(const Any& data) {
    auto* event = data.As<Data::ChatEventDataObject>();
    if (!event || !m_chat || m_isAway || !m_camera->IsEnabled() || RenderTextureManager::IsOn() ||
        !Settings::showClanChatOverlay)
        return;
    if (auto* entry = dynamic_cast<ClanChat::Entry*>(event)) m_chat->See(entry);
    UIComponent* shown = AddOverlayMessage(this, *m_chat, *event);
    if (!shown) return;
    shown->Update();
    shown->Hide();
    m_messages.insert(m_messages.begin(), {shown});
}

void ClanChatOverlay::StayAway(bool isAway) {
    if (std::exchange(m_isAway, isAway) == isAway) return;
    const float down = isAway ? -static_cast<float>(UIManager::ScreenHeight) : 0;
    Slide({.to = {0, down}, .seconds = isAway ? 0.15f : 0.35f});
}

void ClanChatOverlay::Step() {
    UICanvas::Step();
    if (m_messages.empty()) return;
    const float seconds = Main::GetDeltaTime();
    Age(seconds);
    const size_t next = Next();
    if (next < m_messages.size() && HasRoomFor(m_messages[next])) LetIn(next, seconds);
}

/// The oldest one that isn't there yet, or none: their number.
size_t ClanChatOverlay::Next() const {
    for (size_t i = m_messages.size(); i-- > 0;)
        if (!m_messages[i].hasEntered) return i;
    return m_messages.size();
}

/// One that is too high for that stands alone.
bool ClanChatOverlay::HasRoomFor(const Message& next) const {
    constexpr int kMostShown = 4;
    int shown = 0;
    float height = next.shown->GetActualHeight();
    for (const Message& message : m_messages) {
        if (!message.hasEntered) continue;
        ++shown;
        height += message.shown->GetActualHeight() + kSpacing * m_actualWidth;
    }
    return shown == 0 || (shown < kMostShown && height <= m_actualHeight);
}

/// While others wait, a message makes room as soon as it could be read.
void ClanChatOverlay::Age(float seconds) {
    constexpr float kCrowded = 6.8f;
    for (size_t i = m_messages.size(); i-- > 0;) {
        Message& message = m_messages[i];
        if (!message.hasEntered) continue;
        message.secondsLeft -= seconds;
        const size_t next = Next();
        const bool makesRoom =
            message.secondsLeft <= kCrowded && next < m_messages.size() && !HasRoomFor(m_messages[next]);
        if (message.secondsLeft > 0 && !makesRoom) continue;
        if (message.shown) message.shown->DestroyNow();
        m_messages.erase(m_messages.begin() + static_cast<ptrdiff_t>(i));
    }
}

void ClanChatOverlay::LetIn(size_t index, float seconds) {
    constexpr float kLength = 0.066f;
    Message& message = m_messages[index];
    if (m_entering <= 0) {
        m_entering = kLength;
        message.shown->Show();
    }
    m_entering -= seconds;
    const float share = std::clamp(1 - m_entering / kLength, 0.0f, 1.0f), gap = kSpacing * m_actualWidth;
    const float whole = message.shown->GetActualHeight(), height = share * whole;
    const float bottom = std::min(-m_actualHeight / 2, m_actualHeight / 2 - whole);
    TransformS::SetScale(message.shown->m_TC, Vector3(1, std::max(share, 0.01f), 1));
    message.shown->StandAway({0, bottom + height / 2});
    float top = bottom + height + gap;
    for (size_t i = index + 1; i < m_messages.size(); ++i) {
        UIComponent* older = m_messages[i].shown;
        older->StandAway({0, top + older->GetActualHeight() / 2});
        top += older->GetActualHeight() + gap;
    }
    message.hasEntered = m_entering <= 0;
}

void ClanChatOverlay::Clear() {
    for (const Message& message : m_messages)
        if (message.shown) message.shown->DestroyNow();
    m_messages.clear();
    m_entering = 0;
}

}  // namespace Brindlemark
