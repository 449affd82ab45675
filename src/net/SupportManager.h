#pragma once

#include <string>

#include "engine/Sdk.h"

/// Where players get help. States leave breadcrumbs there by themselves.
class SupportManager {
  public:
    static void Initialize(const std::string& appId, const std::string& domain);
    static void Shutdown();
    /// After each login.
    static void SetUser(const std::string& playerId, const std::string& playerName);
    /// Those who help see it along with a question.
    static void AddCustomMetadata(const std::string& key, const std::string& value) {
        m_customMetadata.Set(key, value);
    }
    /// Shows the questions that players often have, and what the support has written.
    static void Open();
    static void RegisterPushToken(const std::string& token);
    /// Once per frame: asks now and then whether the support has written.
    static void Update();

    /// An answer waits to be read.
    static inline bool m_showNotification = false;

  private:
    static void Clear();
    static void HandleSupportEvent(const std::string& event, const OrderedMap<std::string, Any>& data);

    static inline Engine::SdkParameters m_customMetadata;
    static inline int64_t m_unreadMessagesCount = 0;
    static inline float m_pingTimer = 0;
    static inline bool s_isInstalled = false, m_loggedIn = false;
};
