#pragma once

#include <string>

#include "base/OrderedMap.h"

namespace Brindlemark::Data {
class PlayerData;
}

/// Sends what players do to the game's own analytics server. Each event also tells of the player, the device
/// and the moment.
class AnalyticsS {
  public:
    using Values = OrderedMap<std::string, std::string>;

    /// At each login. Without an address nothing is sent.
    static void Initialize(const std::string& serverURL, float pingDelayInSeconds);
    static void Shutdown();
    /// Once per frame: tells now and then that the player is still there.
    static void Update();

    static void SendEvent(const std::string& name, const Values& values = {});
    /// Goes along with all later events, in place of what they would tell by themselves under that name.
    static void SetUserProperty(const std::string& key, const std::string& value);

    /// Whose lobby is open; none before there is one. The game sets it.
    static inline const Brindlemark::Data::PlayerData* (*s_player)() = nullptr;

  private:
    static bool IsInitialized();

    static inline std::string m_serverURL;
    static inline float m_pingDelayInSeconds = 0, m_currentDelay = 0;
    static inline Values s_userProperties;
};
