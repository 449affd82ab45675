#include "meta/chat/ClanChatOverlay.h"

#include <algorithm>

#include "app/Settings.h"
#include "engine/Camera.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/RenderTextures.h"
#include "framework/TransformS.h"
#include "meta/chat/ChatEntries.h"
#include "meta/chat/ClanChat.h"

namespace Brindlemark {

void ClanChatOverlay::Construct(UIComponent* parent, ClanChat* chat) {
    UICanvas::Construct(parent, false, "OverlayChatMessageBox");
    m_chat = chat;
    EventS::SubscribeToEvent(m_entity, ClanChat::EVENT_SOURCE, ClanChat::HAPPENED,
                             {this, &ClanChatOverlay::Tell});
    EventS::SubscribeToEvent(m_entity, ClanChat::EVENT_SOURCE, ClanChat::COVERED,
                             {this, &ClanChatOverlay::Clear});
}

void ClanChatOverlay::Unlink() {
    UICanvas::Unlink();
    m_chat = nullptr;
}

/// Not while another screen covers it, or the player sees only a picture of the game.
void ClanChatOverlay::Tell(const Any& data) {
    const auto* event = data.As<Data::ChatEventDataObject>();
    if (!event || !m_chat || !m_camera->IsEnabled() || RenderTextureManager::IsOn() ||
        !Settings::showClanChatOverlay)
        return;
    if (const auto* entry = dynamic_cast<const ClanChat::Entry*>(event)) m_chat->See(*entry);
    UIComponent* shown = AddOverlayMessage(this, *m_chat, *event);
    if (!shown) return;
    shown->Update();
    shown->Hide();
    m_messages.insert(m_messages.begin(), {shown});
}

void ClanChatOverlay::Step() {
    UICanvas::Step();
    if (m_messages.empty()) return;
    const float seconds = Main::GetDeltaTime();
    Age(seconds);
    constexpr int64_t kMostShown = 4;
    const auto waiting = std::find_if(m_messages.rbegin(), m_messages.rend(),
                                      [](const Message& message) { return !message.hasEntered; });
    if (waiting == m_messages.rend() ||
        std::ranges::count(m_messages, true, &Message::hasEntered) >= kMostShown)
        return;
    LetIn(static_cast<size_t>(m_messages.rend() - waiting) - 1, seconds);
}

/// While others wait, a message makes room as soon as it could be read.
void ClanChatOverlay::Age(float seconds) {
    constexpr float kCrowded = 6.8f;
    const bool isCrowded = !std::ranges::all_of(m_messages, &Message::hasEntered);
    constexpr int64_t kMostShown = 4;
    for (size_t i = m_messages.size(); i-- > 0;) {
        Message& message = m_messages[i];
        if (!message.hasEntered) continue;
        message.secondsLeft -= seconds;
        const bool makesRoom = isCrowded && message.secondsLeft <= kCrowded &&
                               std::ranges::count(m_messages, true, &Message::hasEntered) >= kMostShown;
        if (message.secondsLeft > 0 && !makesRoom) continue;
        if (message.shown) message.shown->DestroyNow();
        m_messages.erase(m_messages.begin() + static_cast<ptrdiff_t>(i));
    }
}

void ClanChatOverlay::LetIn(size_t index, float seconds) {
    constexpr float kLength = 0.066f, kSpacing = 0.01f;
    Message& message = m_messages[index];
    if (m_entering <= 0) {
        m_entering = kLength;
        message.shown->Show();
    }
    m_entering -= seconds;
    const float share = std::clamp(1 - m_entering / kLength, 0.0f, 1.0f), gap = kSpacing * m_actualWidth;
    const float bottom = -m_actualHeight / 2, height = share * message.shown->GetActualHeight();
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
