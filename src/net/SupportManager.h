#pragma once

#include <string>

#include "engine/Sdk.h"

/// Where players get help. States leave breadcrumbs there by themselves.
class SupportManager {
  public:
    static void Initialize(const std::string& appId, const std::string& domain) {
        Engine::Sdk::support->Install(appId, domain, {});
    }
    static void Shutdown() { m_customMetadata = {}; }
    static void SetUser(const std::string& playerId, const std::string& playerName) {
        Engine::Sdk::support->LogOut();
        m_customMetadata.Clear();
        Engine::Sdk::support->ClearBreadcrumbs();
        Engine::Sdk::support->LogIn(playerId, playerName);
    }
    /// Those who help see it along with a question.
    static void AddCustomMetadata(const std::string& key, const std::string& value) {
        m_customMetadata.Set(key, value);
    }
    static void Update() {}

    static inline Engine::SdkParameters m_customMetadata;
};
