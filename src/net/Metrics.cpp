#include "net/Metrics.h"

#include <algorithm>
#include <set>

#include "app/Settings.h"
#include "base/Crypto.h"
#include "base/DateTime.h"
#include "base/Text.h"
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
    SetAutoPlay(isAutoPlayActive);
    Sdk::analytics->SetUserProperty("season_pass", isSeasonPassActive ? "on" : "off");
    Sdk::analytics->SetUserProperty("current_rank", std::to_string(playerRank));
}

void Metrics::SetAutoPlay(bool isActive) {
    Sdk::analytics->SetUserProperty("autoplay", isActive ? "on" : "off");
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

void Metrics::SendBattlesWon(int wins) {
    constexpr int kReported[] = {5, 10, 15, 20, 100, 200, 500};
    if (std::ranges::count(kReported, wins) > 0) Corbeline::SendEvent("battle_won_" + std::to_string(wins));
}

/// Each installation reports the first ranks once.
static bool IsReported(int rank, const std::string& event) {
    constexpr int kFirst = 2, kLast = 6;
    if (rank < kFirst || rank > kLast) return false;
    const std::string sent = Settings::persistentFunnelEvents;
    const std::vector<std::string> events = Split(sent, ':');
    if (std::ranges::count(events, event) > 0) return true;
    Settings::persistentFunnelEvents = sent.empty() ? event : sent + ":" + event;
    return false;
}

void Metrics::SendRankUp(int rank) {
    const std::string number = std::to_string(rank), event = "RANK_PROGRESSION_rank_" + number + "_start";
    Sdk::analytics->SetUserProperty("current_rank", number);
    Sdk::analytics->LogEvent("pvp_rank_up", {{"new_rank", number}});
    if (!IsReported(rank, event)) Corbeline::SendEvent(event);
}

void Metrics::SendLeagueUp(int league) {
    Corbeline::SendEvent("league_" + std::to_string(league));
}

void Metrics::SendSkirmishEventMatchWon(bool won, int day, int eventNumber, int wave, int playerRank,
                                        const std::string& matchId) {
    Sdk::analytics->LogEvent(won ? "skirmish_match_win" : "skirmish_match_loss",
                             {{"skirmish_number", std::to_string(day)},
                              {"skirmish_week_id", std::to_string(eventNumber)},
                              {"match_number", std::to_string(wave)},
                              {"player_rank", std::to_string(playerRank)},
                              {"match_id", matchId}});
}

void Metrics::SendUnitsUnlocked(int groups) {
    constexpr int kReported[] = {10, 20, 30, 40, 50, 100};
    if (std::ranges::count(kReported, groups) > 0)
        Corbeline::SendEvent("units_unlocked_" + std::to_string(groups));
}

// --- Offers

void Metrics::SendOfferEvent(const char* event, const std::string& source, const std::string& offer) {
    Sdk::analytics->LogEvent(event, {{"popup_offer_type", source}, {"popup_offer_id", offer}});
}

void Metrics::SendAdEvent(const char* event, const std::string& source) {
    Sdk::analytics->LogEvent(event, {{"ad_type", "rewarded_video"}, {"source", source}});
}

void Metrics::SendShopEvent(const char* event, const std::vector<std::string>& offers) {
    Engine::SdkParameters parameters;
    for (size_t i = 0; i < offers.size(); ++i)
        parameters.Set("offer_id_" + std::to_string(i + 1), offers[i]);
    Sdk::analytics->LogEvent(event, parameters);
}

}  // namespace Brindlemark
