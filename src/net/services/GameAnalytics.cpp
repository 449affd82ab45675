/*
 * Hands events and user properties to AnalyticsS first and then to the service that stood there
 * before.
 */
#include "net/services/GameAnalytics.h"

#include "base/Text.h"
#include "net/AnalyticsS.h"

namespace Corbeline {

void GameAnalytics::SetUserProperty(const std::string& name, const std::string& value) {
    constexpr int kLongest = 100;                // that outside services take
    constexpr std::string_view kTheirs = "fh_";  // means something to them alone
    if (!name.starts_with(kTheirs)) AnalyticsS::SetUserProperty(name, value);
    // Only the copy passed on is cut: of 130 UTF-16 units the next service gets the first 100,
    // AnalyticsS all.
    m_next->SetUserProperty(name, Utf16Substring(value, 0, kLongest));
}

void GameAnalytics::LogEvent(const std::string& name, const Engine::SdkParameters& parameters) {
    AnalyticsS::SendEvent(name, parameters);
    m_next->LogEvent(name, parameters);
}

}  // namespace Corbeline
