#pragma once

#include "engine/Sdk.h"

namespace Corbeline {

/// Has the game's own server count what players do, and passes all of it on to the service that stood there.
class GameAnalytics final : public Engine::Analytics {
  public:
    GameAnalytics() : m_next(Engine::Sdk::analytics) { Engine::Sdk::analytics = this; }
    ~GameAnalytics() override {
        if (Engine::Sdk::analytics == this) Engine::Sdk::analytics = m_next;
    }

    bool IsSupported() override { return true; }
    void SetUserId(const std::string& id) override { m_next->SetUserId(id); }
    void SetUserProperty(const std::string& name, const std::string& value) override;
    void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override;

  private:
    Engine::Analytics* const m_next;
};

}  // namespace Corbeline
