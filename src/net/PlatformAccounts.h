#pragma once

#include "engine/Sdk.h"

// The player's accounts with the device's platform and with others.

namespace Corbeline {

class PushNotificationManager {
  public:
    static void Initialize() { Engine::Sdk::push->Start({}, {}); }
    /// Takes the game's messages off the device's screen.
    static void ClearNotifications() { Engine::Sdk::notifications->ClearNotifications(); }
};

}  // namespace Corbeline
