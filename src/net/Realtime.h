#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Bytes.h"
#include "base/Delegate.h"

namespace Engine {
class WebSocket;
}

/// What the server tells by itself, through named channels.
namespace Centrifugo {

namespace Messages {
class Publication;
class Reply;
class SubscribeResult;
}  // namespace Messages

enum class SubscriptionState { UNSUBSCRIBED, SUBSCRIBING, SUBSCRIBED };

/// A channel and who listens to it. Listeners are set before it is given to a connection.
class Subscription final : public Object {
  public:
    TYPE_NAME(Subscription)
    /// With `asksForPresence` it also hears who is in the channel.
    explicit Subscription(std::string channelId, bool asksForPresence = false)
        : ChannelId(std::move(channelId)), queryForPresence(asksForPresence) {}

    /// For the first time, and after each loss of the connection.
    Delegate<void()> Subscribed, Resubscribed;
    /// More was missed meanwhile than the server still knows.
    Delegate<void()> Recover;
    /// The server doesn't let the player listen, or not any more.
    Delegate<void()> Refused;
    /// With the user's id.
    Delegate<void(const std::string& user)> JoinEvent, LeaveEvent;
    Delegate<void(const std::vector<std::string>& users)> PresenceEvent;
    /// A message is a text or bytes.
    Delegate<void(const std::string& text)> PublicationEvent;
    Delegate<void(const Bytes& bytes)> PublicationEventByteArray;

    const std::string ChannelId;
    const bool queryForPresence;
    SubscriptionState ChannelStatus = SubscriptionState::UNSUBSCRIBED;

  private:
    friend class CentrifugoWebsocketProtobuf;
    void TakeResult(const Messages::SubscribeResult& result);
    void Receive(const Messages::Publication& publication);

    int m_subscriptionCount = 0;
    /// The last message that was seen, so that the server can send those after it.
    bool m_recoverable = false;
    std::string m_epoch;
    uint32_t m_seq = 0, m_gen = 0;
};

/// The connection to the server that the channels share. It is there while there are channels, and comes back
/// by itself when it was lost: after a second at first, later after 5 to 15.
class CentrifugoWebsocketProtobuf final : public Object {
  public:
    TYPE_NAME(CentrifugoWebsocketProtobuf)
    enum class Status { DISCONNECTED, CONNECTING, CONNECTED, DISCONNECTING };

    /// The owner is asked for a new token when the last one ends within that time, and until RefreshToken()
    /// brings one.
    CentrifugoWebsocketProtobuf(std::string url, std::string token, Delegate<void()> refreshTokenCallback,
                                int refreshTokenThresholdSeconds);
    void Destroy();

    void Subscribe(Subscription* subscription);
    void Unsubscribe(const std::string& channelId);
    void RefreshToken(const std::string& token);
    /// Ends the connection in an orderly way and forgets all channels.
    void Disconnect();
    /// Breaks it off; it comes back with its channels.
    void Reconnect();

    /// Once per frame. All listeners run within it.
    void Update();

    Status m_status = Status::DISCONNECTED;

  private:
    struct Question {
        int method;
        std::string channel;
    };
    void Connect();
    void Close();
    void StepPing();
    void SocketOpened();
    void SocketClosed();
    void HandleData(const Bytes& frame);
    void HandleReply(const Messages::Reply& reply);
    void HandleResult(const Question& question, const std::string& result);
    void HandlePush(const std::string& bytes);
    void TakeTokenResult(const std::string& result);
    Subscription* Find(const std::string& channelId) const;

    // Commands, each behind its length. Several make a frame.
    std::string Command(int method, const std::string& params = {}, const std::string& channel = {});
    std::string TokenCommand(int method);
    std::string SubscribeCommands(const Subscription& subscription);
    void Send(const std::string& commands);

    const std::string m_url;
    std::string m_token;
    Dropped<Delegate<void()>> m_refreshTokenCallback{Self()};
    const int m_refreshTokenThresholdSeconds;
    double m_tokenExpirationEpochSeconds = 0, m_lastRefreshCheck = 0;  // 0 until the first connection

    Ref<Engine::WebSocket> m_webSocket;
    Dropped<std::map<std::string, Ref<Subscription>>> m_activeChannels{Self()};
    uint32_t m_id = 0;
    std::map<uint32_t, Question> m_questions;  // that are still to be answered, by id

    bool m_pinging = false;  // the server owes an answer
    float m_pingIntervalTimer = 0, m_pingTimer = 0;
    float m_reconnectTimer = 0;
    int m_reconnectCounter = 0;
};

}  // namespace Centrifugo

namespace Brindlemark {

namespace Data {
class RealtimeConfig;
class UserChannelMessage;
}  // namespace Data

/// The channel for messages to this player alone.
class UserRealtimeChannel final : public Object {
  public:
    TYPE_NAME(UserRealtimeChannel)
    using Callback = Delegate<void(Data::UserChannelMessage* message)>;
    void Construct(const Data::RealtimeConfig& config, Centrifugo::CentrifugoWebsocketProtobuf* connection,
                   Callback callback);
    /// Hears nothing any more. The connection goes on listening.
    void UnSubscribe();

  private:
    void RealtimeStreamUpdate(const Bytes& bytes);

    Link<Centrifugo::Subscription> m_subscription{Self()};
    Dropped<Callback> m_callback{Self()};
};

}  // namespace Brindlemark
