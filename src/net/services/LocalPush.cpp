/*
 * Receives push messages as JSON over a Centrifugo connection and decides where they go.
 * SetServer() has to come before Start(), which subscribes to a channel named after this device's
 * token. In front, a message goes straight to the game; otherwise it becomes a notification, and a
 * click on it only puts the message into m_opened. Update() drives the connection and later hands
 * out what was clicked.
 */
#include "net/services/LocalPush.h"

#include "base/Crypto.h"
#include "base/Document.h"
#include "common/Settings.h"
#include "data/RealTime.h"
#include "framework/HttpS.h"
#include "net/Realtime.h"

namespace Corbeline {

using Brindlemark::Data::MessagingToken;
using Brindlemark::Data::RealtimeConfig;
using Centrifugo::CentrifugoWebsocketProtobuf;
using Engine::PushMessage;

/// Names this device to the server, whoever plays on it.
static constexpr Setting<std::string> kPushToken{"pushToken"};

// A separate object, so that the callback of a notification needs no pointer to LocalPush.
struct LocalPush::Opened final : Object {
    TYPE_NAME(Opened)
    std::vector<PushMessage> messages;
};

LocalPush::LocalPush() : m_opened(New<Opened>()) {}

LocalPush::~LocalPush() {
    Stop();
}

void LocalPush::Stop() {
    if (m_connection) m_connection->Destroy();
    m_connection = nullptr;
}

void LocalPush::SetServer(const RealtimeConfig& server) {
    // A running connection only gets the new token; another messagingUrl counts from the next
    // Start().
    m_server = server.DeepCopy<RealtimeConfig>();
    if (m_connection) m_connection->RefreshToken(server.messagingToken);
}

void LocalPush::Start(const Delegate<void(const std::string& token)>& tokenReceived,
                      const Delegate<void(const PushMessage& message)>& messageReceived) {
    constexpr int kRefreshThresholdSeconds = 3600;
    // Stopping comes before the check, so a start without an address still ends the old
    // connection, and tokenReceived isn't called.
    Stop();
    if (!m_server || m_server->messagingUrl.empty()) return;
    // Made only while the setting is empty, so that later starts use the same channel.
    if (kPushToken.Get().empty()) kPushToken = NewGuid();
    m_messageReceived = messageReceived;
    // What the connection calls, it calls within Update().
    m_connection = New<CentrifugoWebsocketProtobuf>(m_server->messagingUrl, m_server->messagingToken,
                                                    Delegate<void()>(nullptr, [this] { RefreshToken(); }),
                                                    kRefreshThresholdSeconds);
    auto* channel = New<Centrifugo::Subscription>("push:" + kPushToken.Get());
    channel->PublicationEvent = {nullptr, [this](const std::string& json) { Receive(json); }};
    m_connection->Subscribe(channel);
    tokenReceived(kPushToken);
}

/// Requests wait while the window is hidden, which may be for days.
void LocalPush::RefreshToken() {
    if (m_tokenRequest) return;
    m_tokenRequest =
        MessagingToken::GetMessagingToken({nullptr, [connection = m_connection](MessagingToken* answer) {
                                               // The answer goes to the connection that asked, as
                                               // Start() may have put another into m_connection by
                                               // now.
                                               if (answer && !connection->IsRetired())
                                                   connection->RefreshToken(answer->messagingToken);
                                           }});
}

static PushMessage Read(const Document& json) {
    PushMessage message;
    message.title = json["title"].AsText();
    message.text = json["text"].AsText();
    message.icon = json["icon"].AsText();
    message.tag = json["tag"].AsText();
    message.secondsToLive = json["secondsToLive"].AsDouble();
    for (const auto& [name, value] : json["data"].AsFields())
        message.data.Set(name, value.AsText());
    return message;
}

void LocalPush::Receive(const std::string& json) {
    const std::optional<Document> document = ReadJson(json);
    if (!document) return;
    PushMessage message = Read(*document);
    // The flag counts at the time of arrival, not when the message was sent.
    if (m_isInFront) return m_messageReceived(message);
    const std::string* channel = message.data.Find("channel");
    Engine::Sdk::notifications->ShowNotification(channel ? *channel : "", message,
                                                 {m_opened, [opened = m_opened, message] {
                                                      opened->messages.push_back(message);
                                                      opened->messages.back().opened = true;
                                                  }});
}

void LocalPush::Update(bool isComingBack) {
    if (m_connection) m_connection->Update();
    if (isComingBack) return;
    // The list is emptied before the first call, so a message added by a handler waits for the
    // next Update() and doesn't disturb the loop.
    for (const PushMessage& message : std::exchange(m_opened->messages, {}))
        m_messageReceived(message);
}

}  // namespace Corbeline
