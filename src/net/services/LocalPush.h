#pragma once

#include "engine/Sdk.h"

class HttpC;

namespace Brindlemark::Data {
class RealtimeConfig;
}

namespace Centrifugo {
class CentrifugoWebsocketProtobuf;
}

namespace Corbeline {

/// Push messages of the game's server, over a live connection of their own. While the game lies behind
/// others, they show up on the desktop, as on a phone.
class LocalPush final : public Engine::Push {
  public:
    LocalPush();
    ~LocalPush() override;

    bool IsSupported() override { return true; }
    void Check(const Delegate<void(const std::string& problem)>& done) override { done(""); }
    /// Another start takes the place of the one before, since another player may have logged in.
    void Start(const Delegate<void(const std::string& token)>& tokenReceived,
               const Delegate<void(const Engine::PushMessage& message)>& messageReceived) override;

    /// Where messages come from; each login tells it.
    void SetServer(const Brindlemark::Data::RealtimeConfig& server);
    void SetInFront(bool isInFront) { m_isInFront = isInFront; }
    /// Messages arrive within it, and those whose notification was clicked, unless the game is still coming
    /// back.
    void Update(bool isComingBack);

  private:
    void Receive(const std::string& json);
    void RefreshToken();
    void Stop();

    Ref<Brindlemark::Data::RealtimeConfig> m_server;
    Ref<Centrifugo::CentrifugoWebsocketProtobuf> m_connection;
    Handle<HttpC> m_tokenRequest;
    Delegate<void(const Engine::PushMessage& message)> m_messageReceived;
    struct Opened;
    Ref<Opened> m_opened;  ///< those whose notification was clicked
    bool m_isInFront = true;
};

}  // namespace Corbeline
