#include "net/Metrics.h"

#include <set>

#include "base/Crypto.h"
#include "base/DateTime.h"
#include "engine/Preferences.h"
#include "engine/Sdk.h"

using Engine::Sdk;

namespace Corbeline {

/// Both services are told, since one knows what players do and the other where they came from.
static void SetProperty(const std::string& name, const std::string& value) {
    Sdk::analytics->SetUserProperty(name, value);
    Sdk::attribution->SetProperty(name, value);
}

static void SendEvent(const std::string& name) {
    Sdk::analytics->LogEvent(name);
    Sdk::attribution->LogEvent(name);
}

void Metrics::SetUserId(const std::string& id) {
    Sdk::analytics->SetUserId(id);
    Sdk::attribution->SetUserId(id);
    SetProperty("fh_user_id", id);
    Sdk::attribution->Start();
}

/// A value that stays the same from the first start on.
static void SetLastingProperty(const std::string& name, const std::string& firstValue) {
    if (!Engine::Preferences::Contains(name)) Engine::Preferences::SetText(name, firstValue);
    SetProperty(name, Engine::Preferences::GetText(name));
}

void Metrics::SetInstallIdAndInstallDate() {
    SetLastingProperty("fh_install_id", NewGuid());
    SetLastingProperty("fh_install_date", DateTime::Now().Format("yyyy-MM-dd"));
}

void Metrics::SetSessionID() {
    SetProperty("fh_session_id", NewGuid());
    SendEvent("fh_session_start");
}

void Metrics::SendLaunchEvent(const std::string& step) {
    static std::set<std::string> sent;
    const std::string event = "LAUNCH_" + step;
    if (!sent.insert(event).second) return;
    Sdk::analytics->LogEvent(event);
    if (Sdk::social->IsInitialized()) Sdk::social->LogEvent(event);
}

void Metrics::SendPauseEvent() {
    SendEvent("fh_game_pause");
}

void Metrics::SendResumeEvent() {
    SendEvent("fh_game_resume");
}

void Metrics::SendQuitEvent() {
    SendEvent("fh_game_quit");
}

}  // namespace Corbeline

namespace Brindlemark {

void Metrics::Login(bool isAutoPlayActive, bool isSeasonPassActive, int playerRank) {
    Sdk::analytics->SetUserProperty("autoplay", isAutoPlayActive ? "on" : "off");
    Sdk::analytics->SetUserProperty("season_pass", isSeasonPassActive ? "on" : "off");
    Sdk::analytics->SetUserProperty("current_rank", std::to_string(playerRank));
}

void Metrics::SetInGameLanguage(const std::string& language) {
    Sdk::analytics->SetUserProperty("language", language);
}

void Metrics::SetABTestProperties(const std::string& analyticsId, const std::string& groupId,
                                  bool firstAccount) {
    Sdk::analytics->SetUserProperty("ab_analytics_id", analyticsId);
    Sdk::analytics->SetUserProperty("abTest", groupId);
    Sdk::analytics->SetUserProperty("first_account", firstAccount ? "true" : "false");
}

}  // namespace Brindlemark
