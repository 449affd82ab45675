#include "net/Realtime.h"

#include <google/protobuf/util/delimited_message_util.h>

#include <sstream>

#include "RealtimeMessages.pb.h"
#include "base/Crypto.h"
#include "data/RealTime.h"
#include "engine/Time.h"
#include "engine/WebSocket.h"
#include "framework/Main.h"

namespace Centrifugo {

using namespace Messages;
using google::protobuf::util::ParseDelimitedFromZeroCopyStream;

namespace {

template <class Message>
Message Parse(const std::string& bytes) {
    Message message;
    message.ParseFromString(bytes);
    return message;
}

}  // namespace

// --- A channel

void Subscription::TakeResult(const SubscribeResult& result) {
    const bool isFirst = m_subscriptionCount++ == 0;
    // A server that has started anew counts anew, and may come to the same number.
    const bool isOther = m_recoverable && m_epoch != result.epoch();
    if (!isFirst && m_seq != 0 && (m_seq != result.seq() || isOther)) {
        if (result.recovered()) {
            for (int i = result.publications_size(); i-- > 0;)  // the newest one comes first
                Receive(result.publications(i));
        } else if (Recover) {
            Recover();
        }
    }
    m_recoverable = result.recoverable();
    if (m_recoverable) {
        m_epoch = result.epoch();
        m_seq = result.seq();
        m_gen = result.gen();
    }
    ChannelStatus = SubscriptionState::SUBSCRIBED;
    if (const auto& listener = isFirst ? Subscribed : Resubscribed) listener();
}

/// Bytes come as Base64 in quotation marks.
void Subscription::Receive(const Publication& publication) {
    m_seq = publication.seq();
    const std::string& data = publication.data();
    if (!data.starts_with('"')) {
        if (PublicationEvent) PublicationEvent(data);
        return;
    }
    const size_t end = data.find_last_not_of('"');
    const std::optional<Bytes> bytes = Base64Decode(end == std::string::npos ? "" : data.substr(1, end));
    if (bytes && PublicationEventByteArray) PublicationEventByteArray(*bytes);
}

// --- Its life

CentrifugoWebsocketProtobuf::CentrifugoWebsocketProtobuf(std::string url, std::string token,
                                                         Delegate<void()> refreshTokenCallback,
                                                         int refreshTokenThresholdSeconds)
    : m_url(std::move(url)),
      m_token(std::move(token)),
      m_refreshTokenCallback(Self(), std::move(refreshTokenCallback)),
      m_refreshTokenThresholdSeconds(refreshTokenThresholdSeconds) {}

void CentrifugoWebsocketProtobuf::Destroy() {
    Close();
    Retire();
}

void CentrifugoWebsocketProtobuf::Update() {
    constexpr double kRefreshCheckInterval = 30;
    if (const Ref<Engine::WebSocket> socket = m_webSocket) socket->Update();
    if (IsRetired()) return;

    const double now = Main::m_EPOCHSeconds;
    const bool isEnding = m_tokenExpirationEpochSeconds != 0 &&
                          m_tokenExpirationEpochSeconds < now + m_refreshTokenThresholdSeconds;
    if (isEnding && now - m_lastRefreshCheck > kRefreshCheckInterval) {
        m_lastRefreshCheck = now;
        m_refreshTokenCallback();
    }
    if (m_status == Status::CONNECTED && m_activeChannels.empty()) return Disconnect();
    if (m_status == Status::CONNECTED || m_status == Status::CONNECTING) return StepPing();
    if (m_status != Status::DISCONNECTED || m_activeChannels.empty()) return;
    if (m_reconnectTimer <= 0) return Connect();
    m_reconnectTimer -= Engine::Time::UnscaledDelta();
}

void CentrifugoWebsocketProtobuf::Connect() {
    m_status = Status::CONNECTING;
    m_webSocket = New<Engine::WebSocket>(m_url);
    m_webSocket->m_opened = {this, &CentrifugoWebsocketProtobuf::SocketOpened};
    m_webSocket->m_binaryReceived = {this, &CentrifugoWebsocketProtobuf::HandleData};
    m_webSocket->m_closed = {this, &CentrifugoWebsocketProtobuf::SocketClosed};
    m_webSocket->m_failed = {this, &CentrifugoWebsocketProtobuf::SocketClosed};
}

void CentrifugoWebsocketProtobuf::Close() {
    m_status = Status::DISCONNECTED;
    m_pinging = false;
    m_pingIntervalTimer = m_pingTimer = 0;
    m_questions.clear();
    m_webSocket = nullptr;
}

void CentrifugoWebsocketProtobuf::Reconnect() {
    constexpr int kSecondsPerFailure = 5, kLongest = 3;
    m_reconnectTimer = m_reconnectCounter == 0
                           ? 1
                           : static_cast<float>(std::min(m_reconnectCounter, kLongest) * kSecondsPerFailure);
    ++m_reconnectCounter;
    Close();
}

void CentrifugoWebsocketProtobuf::Disconnect() {
    if (m_status != Status::CONNECTING && m_status != Status::CONNECTED) return;
    m_status = Status::DISCONNECTING;
    for (const auto& [id, subscription] :
         std::exchange(m_activeChannels, std::map<std::string, Ref<Subscription>>()))
        subscription->ChannelStatus = SubscriptionState::UNSUBSCRIBED;
    m_webSocket->Close();
}

void CentrifugoWebsocketProtobuf::SocketOpened() {
    if (m_status != Status::CONNECTING) return;
    std::string commands = TokenCommand(MethodType::Connect);
    for (const auto& [id, subscription] : m_activeChannels)
        commands += SubscribeCommands(*subscription);
    m_pinging = true;
    Send(commands);
}

void CentrifugoWebsocketProtobuf::SocketClosed() {
    if (!m_webSocket) return;
    m_status == Status::DISCONNECTING ? Close() : Reconnect();
}

/// A server that doesn't answer in time counts as lost.
void CentrifugoWebsocketProtobuf::StepPing() {
    constexpr float kInterval = 25, kWaitTime = 5;
    if (m_pinging) {
        m_pingTimer += Main::m_gameDeltaTime;
        if (m_pingTimer > kWaitTime) Reconnect();
    } else if (m_status == Status::CONNECTED) {
        m_pingIntervalTimer += Main::m_gameDeltaTime;
        if (m_pingIntervalTimer < kInterval) return;
        m_pingIntervalTimer = m_pingTimer = 0;
        m_pinging = true;
        Send(Command(MethodType::Ping));
    }
}

// --- Channels and token

Subscription* CentrifugoWebsocketProtobuf::Find(const std::string& channelId) const {
    const auto found = m_activeChannels.find(channelId);
    return found == m_activeChannels.end() ? nullptr : found->second.Get();
}

void CentrifugoWebsocketProtobuf::Subscribe(Subscription* subscription) {
    if (!m_activeChannels.emplace(subscription->ChannelId, subscription).second) return;
    subscription->ChannelStatus = SubscriptionState::SUBSCRIBING;
    if (m_status == Status::CONNECTED) Send(SubscribeCommands(*subscription));
}

void CentrifugoWebsocketProtobuf::Unsubscribe(const std::string& channelId) {
    Subscription* subscription = Find(channelId);
    if (!subscription) return;
    subscription->ChannelStatus = SubscriptionState::UNSUBSCRIBED;
    m_activeChannels.erase(channelId);
    if (m_status != Status::CONNECTED) return;
    ChannelRequest request;
    request.set_channel(channelId);
    Send(Command(MethodType::Unsubscribe, request.SerializeAsString()));
}

void CentrifugoWebsocketProtobuf::RefreshToken(const std::string& token) {
    m_token = token;
    if (m_status == Status::CONNECTED) Send(TokenCommand(MethodType::Refresh));
}

// --- Commands

std::string CentrifugoWebsocketProtobuf::Command(int method, const std::string& params,
                                                 const std::string& channel) {
    Messages::Command command;
    command.set_id(++m_id);
    command.set_method(static_cast<MethodType>(method));
    command.set_params(params);
    m_questions[m_id] = {method, channel};
    std::ostringstream stream;
    google::protobuf::util::SerializeDelimitedToOstream(command, &stream);
    return stream.str();
}

std::string CentrifugoWebsocketProtobuf::TokenCommand(int method) {
    TokenRequest request;
    request.set_token(m_token);
    return Command(method, request.SerializeAsString());
}

std::string CentrifugoWebsocketProtobuf::SubscribeCommands(const Subscription& subscription) {
    const std::string& channel = subscription.ChannelId;
    ChannelRequest request;
    request.set_channel(channel);
    const std::string presence = request.SerializeAsString();
    if (subscription.m_recoverable) {
        request.set_recover(true);
        request.set_seq(subscription.m_seq);
        request.set_gen(subscription.m_gen);
        request.set_epoch(subscription.m_epoch);
    }
    std::string commands = Command(MethodType::Subscribe, request.SerializeAsString(), channel);
    if (subscription.queryForPresence) commands += Command(MethodType::Presence, presence, channel);
    return commands;
}

void CentrifugoWebsocketProtobuf::Send(const std::string& commands) {
    m_webSocket->SendBinary({commands.begin(), commands.end()});
}

// --- Answers

void CentrifugoWebsocketProtobuf::HandleData(const Bytes& frame) {
    google::protobuf::io::ArrayInputStream stream(frame.data(), static_cast<int>(frame.size()));
    for (Reply reply; m_webSocket && ParseDelimitedFromZeroCopyStream(&reply, &stream, nullptr);
         reply.Clear())
        HandleReply(reply);
}

void CentrifugoWebsocketProtobuf::HandleReply(const Reply& reply) {
    constexpr uint32_t kTokenHasEnded = 109;
    const auto question = m_questions.extract(reply.id());
    if (reply.has_error()) {
        if (reply.error().code() == kTokenHasEnded) return m_refreshTokenCallback();
        if (!question || question.mapped().method != MethodType::Subscribe) return;
        const Ref<Subscription> refused = Find(question.mapped().channel);
        if (refused && refused->Refused) refused->Refused();
    } else if (reply.id() == 0) {
        HandlePush(reply.result());
    } else if (question) {
        HandleResult(question.mapped(), reply.result());
    }
}

void CentrifugoWebsocketProtobuf::HandleResult(const Question& question, const std::string& result) {
    const Ref<Subscription> subscription = Find(question.channel);
    switch (question.method) {
        case MethodType::Connect:
            m_status = Status::CONNECTED;
            m_reconnectCounter = 0;
            m_pinging = false;
            return TakeTokenResult(result);
        case MethodType::Refresh:
            return TakeTokenResult(result);
        case MethodType::Ping:
            m_pinging = false;
            return;
        case MethodType::Subscribe:
            if (subscription) subscription->TakeResult(Parse<SubscribeResult>(result));
            return;
        case MethodType::Presence: {
            if (!subscription || !subscription->PresenceEvent) return;
            const auto answer = Parse<PresenceResult>(result);
            std::vector<std::string> users;
            for (const auto& [client, info] : answer.presence())
                users.push_back(info.user());
            subscription->PresenceEvent(users);
        }
    }
}

void CentrifugoWebsocketProtobuf::TakeTokenResult(const std::string& result) {
    m_tokenExpirationEpochSeconds = Main::m_EPOCHSeconds + Parse<TokenResult>(result).ttl();
}

void CentrifugoWebsocketProtobuf::HandlePush(const std::string& bytes) {
    const Push push = Parse<Push>(bytes);
    const Ref<Subscription> subscription = Find(push.channel());
    if (!subscription) return;
    if (push.type() == PushType::PublicationPush)
        return subscription->Receive(Parse<Publication>(push.data()));
    const bool isJoin = push.type() == PushType::JoinPush;
    if (!isJoin && push.type() != PushType::LeavePush) return;
    const auto& listener = isJoin ? subscription->JoinEvent : subscription->LeaveEvent;
    if (listener) listener(Parse<Visit>(push.data()).info().user());
}

}  // namespace Centrifugo

namespace Brindlemark {

void UserRealtimeChannel::Construct(const Data::RealtimeConfig& config,
                                    Centrifugo::CentrifugoWebsocketProtobuf* connection, Callback callback) {
    m_callback = std::move(callback);
    m_subscription = New<Centrifugo::Subscription>(config.userChannel);
    m_subscription->PublicationEventByteArray = {this, &UserRealtimeChannel::RealtimeStreamUpdate};
    connection->Subscribe(m_subscription);
}

void UserRealtimeChannel::UnSubscribe() {
    m_subscription->PublicationEventByteArray = nullptr;
    Retire();
}

void UserRealtimeChannel::RealtimeStreamUpdate(const Bytes& bytes) {
    if (auto* message = Corbeline::DataObject::FromBytes<Data::UserChannelMessage>(bytes))
        m_callback(message);
}

}  // namespace Brindlemark
