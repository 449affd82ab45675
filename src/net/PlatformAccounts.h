#pragma once

#include "data/Config.h"
#include "engine/Sdk.h"

// The player's accounts with the device's platform and with others.

namespace Corbeline {

class FacebookManager {
  public:
    static void Initialize() { Engine::Sdk::social->Initialize(Config::m_config->FB_ID, {}); }
    static void ReturnedFromBackground() {
        if (Engine::Sdk::social->IsInitialized()) Engine::Sdk::social->Activate();
    }
};

}  // namespace Corbeline
