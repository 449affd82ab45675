#pragma once

#include <string>

namespace Corbeline {

/// What the game remembers of the player and the device.
class Settings {
  public:
    static inline std::string playerId, playerName, sessionId;
    static inline std::string facebookId, appleId;
    static inline int paymentTier = 0;
    static inline int adProbability = 0;
    static inline bool muteSound = false, muteMusic = false;
    static inline bool perfMode = false;

    /// An account was played on this device before; the player who did so first.
    static inline bool hasExistingAccounts = false;
    static inline std::string firstAbilititesABTestId;
    /// The analytics events that are sent only once.
    static inline std::string persistentFunnelEvents;

    // Of this session only.
    static inline bool devAccount = false;
    static inline bool isChinaUI = false;
    /// The current player's chances of ads; "" has them read anew.
    static inline std::string adProbabilityJson;
};

}  // namespace Corbeline

namespace Brindlemark {

class Settings : public Corbeline::Settings {
  public:
    static inline std::string oldUnitNotifications;
    /// For another player on the same device.
    static void ResetAllNotifications() { oldUnitNotifications.clear(); }
};

}  // namespace Brindlemark
