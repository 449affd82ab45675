#pragma once

#include "base/Delegate.h"
#include "data/Config.h"
#include "engine/Sdk.h"

namespace Corbeline {

/// Advertisements that players watch for rewards.
class AdManager {
  public:
    /// What goes on when the advertisement service has started, whether that worked or not.
    static inline Delegate<void()> m_adMediationInitialized;

    /// Starts the service; only the first call does.
    static void Initialize(const std::string& playerId) {
        if (std::exchange(m_initialized, true)) return;
        Engine::Sdk::ads->Initialize(Config::m_config->ADS_GAME_ID, playerId, &ReportInitialized);
    }
    static void Shutdown() {
        m_adMediationInitialized = nullptr;
        m_initialized = false;
    }

  private:
    static void ReportInitialized(bool) {
        if (m_adMediationInitialized) m_adMediationInitialized();
    }
    static inline bool m_initialized = false;
};

}  // namespace Corbeline
