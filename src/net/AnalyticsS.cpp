#include "net/AnalyticsS.h"

#include "base/Crypto.h"
#include "base/DateTime.h"
#include "base/Numbers.h"
#include "common/Settings.h"
#include "data/GameConfig.h"
#include "data/Members.h"
#include "data/Player.h"
#include "data/Season.h"
#include "engine/Platform.h"
#include "framework/Main.h"
#include "net/Requests.h"

using Brindlemark::Data::PlayerData;
using Corbeline::Settings;
using Engine::Platform::Info;

namespace {

class AnalyticsEventData final : public Corbeline::DataObject {
  public:
    RECORD(AnalyticsEventData)
    std::string eventName;
    AnalyticsS::Values values;
};
RECORD_MEMBERS(AnalyticsEventData, DataObject, eventName, values)

constexpr const char* kNotAvailable = "NA";

std::string DeviceCategory() {
    constexpr const char* kNames[] = {"Unknown", "Handheld", "Console", "Desktop"};
    return kNames[static_cast<int>(Info().type)];
}

/// By the device's clock, since it tells of the player's day.
std::string Timestamp(const DateTime& time) {
    const int offset = RoundToInt32(time.AheadOfUtc().TotalMinutes());
    const int minutes = std::abs(offset);
    return time.Format("yyyy-MM-ddTHH:mm:ss.ff") + (offset < 0 ? "-" : "+") + IntText(minutes / 60, 2) + ":" +
           IntText(minutes % 60, 2);
}

/// What every event tells. The player may be none.
constexpr struct {
    const char* key;
    std::string (*value)(const PlayerData* player);
} kDefaults[] = {
    {"platform", [](const PlayerData*) { return Info().platform; }},
    {"app_id", [](const PlayerData*) { return Info().applicationId; }},
    {"environment", [](const PlayerData*) -> std::string { return "unknown"; }},
    {"device_id", [](const PlayerData*) { return Info().uniqueId; }},
    {"event_id", [](const PlayerData*) { return NewGuid(); }},
    {"app_version", [](const PlayerData*) { return Info().applicationVersion; }},
    {"device_model", [](const PlayerData*) { return Info().model; }},
    {"device_category", [](const PlayerData*) { return DeviceCategory(); }},
    {"device_resolution",
     [](const PlayerData*) { return IntText(Info().screenWidth) + "x" + IntText(Info().screenHeight); }},
    {"client_timestamp_local", [](const PlayerData*) { return Timestamp(DateTime::Now()); }},
    {"client_timestamp_utc", [](const PlayerData*) { return Timestamp(DateTime::UtcNow()); }},
    {"user_id", [](const PlayerData*) { return Settings::playerId.Get(); }},
    {"country",
     [](const PlayerData* player) {
         return player && !player->countryCode.empty() ? player->countryCode : kNotAvailable;
     }},
    {"season_pass",
     [](const PlayerData* player) -> std::string {
         if (!player || !player->seasonData) return kNotAvailable;
         return player->seasonData->seasonPass ? "True" : "False";
     }},
    {"current_rank", [](const PlayerData* player) { return player ? IntText(player->rank) : kNotAvailable; }},
    {"season_number",
     [](const PlayerData*) {
         const auto* season = Brindlemark::GameConfig::m_seasonConfig.Get();
         return season ? IntText(season->seasonNumber) : kNotAvailable;
     }},
    {"MMR", [](const PlayerData* player) { return player ? IntText(player->mmr) : kNotAvailable; }},
};

}  // namespace

void AnalyticsS::Initialize(const std::string& serverURL, float pingDelayInSeconds) {
    m_serverURL = serverURL;
    m_pingDelayInSeconds = pingDelayInSeconds;
}

void AnalyticsS::Shutdown() {
    m_serverURL.clear();
    m_currentDelay = 0;
    s_userProperties = {};
    s_player = nullptr;
}

bool AnalyticsS::IsInitialized() {
    return !m_serverURL.empty() && !Settings::playerId.Get().empty();
}

void AnalyticsS::Update() {
    if (!IsInitialized()) return;
    m_currentDelay += Main::m_dt;
    if (m_currentDelay <= m_pingDelayInSeconds) return;
    m_currentDelay = 0;
    // Those that wait for the server would all go out at once when it is back.
    if (s_player && s_player() && !HttpS::QueuePaused()) SendEvent("client_activity_ping");
}

void AnalyticsS::SendEvent(const std::string& name, const Values& values) {
    if (!IsInitialized()) return;
    AnalyticsEventData* event = New<AnalyticsEventData>();
    event->eventName = name;
    event->values = s_userProperties;
    const PlayerData* player = s_player ? s_player() : nullptr;
    for (const auto& [key, value] : kDefaults) {
        if (!event->values.Find(key)) event->values.Set(key, value(player));
    }
    for (const auto& [key, value] : values)
        event->values.Set(key, value);
    Corbeline::POST(New<Corbeline::URL>("/v1/clientAnalytics/sendEvent", m_serverURL), event->ToBSON(), {},
                    {.failCallback = &Corbeline::FailureOutsideFights});
}

void AnalyticsS::SetUserProperty(const std::string& key, const std::string& value) {
    s_userProperties.Set(key, value);
}
