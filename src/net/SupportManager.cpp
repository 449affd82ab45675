#include "net/SupportManager.h"

#include "engine/Time.h"

using Engine::Sdk;

static constexpr float kSecondsBetweenQuestions = 30, kSecondsToFirst = 5;

void SupportManager::Initialize(const std::string& appId, const std::string& domain) {
    m_customMetadata = {};
    m_showNotification = false;
    if (!std::exchange(s_isInstalled, true)) Sdk::support->Install(appId, domain, &HandleSupportEvent);
}

void SupportManager::Shutdown() {
    Clear();
    s_isInstalled = m_loggedIn = false;
}

void SupportManager::SetUser(const std::string& playerId, const std::string& playerName) {
    Sdk::support->LogOut();
    Clear();
    Sdk::support->LogIn(playerId, playerName);
    m_loggedIn = true;
    m_pingTimer = kSecondsBetweenQuestions - kSecondsToFirst;
}

void SupportManager::Clear() {
    m_customMetadata = {};
    m_unreadMessagesCount = 0;
    m_showNotification = false;
    m_pingTimer = 0;
    Sdk::support->ClearBreadcrumbs();
}

void SupportManager::Open() {
    Sdk::support->OpenQuestions(m_customMetadata);
    m_unreadMessagesCount = 0;
    m_showNotification = false;
    m_pingTimer = 0;
}

void SupportManager::RegisterPushToken(const std::string& token) {
    Sdk::support->RegisterPushToken(token);
}

void SupportManager::Update() {
    m_showNotification = m_unreadMessagesCount > 0;
    if (!m_loggedIn) return;
    m_pingTimer += Engine::Time::UnscaledDelta();
    if (m_pingTimer < kSecondsBetweenQuestions) return;
    m_pingTimer = 0;
    Sdk::support->RequestUnreadCount();
}

void SupportManager::HandleSupportEvent(const std::string& event, const OrderedMap<std::string, Any>& data) {
    const Any* count = data.Find("count");
    if (event == "receivedUnreadMessageCount" && count) m_unreadMessagesCount = count->Get<int64_t>();
}
