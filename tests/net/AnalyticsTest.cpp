#include "net/AnalyticsS.h"

#include "base/Guard.h"
#include "data/Player.h"
#include "data/Season.h"
#include "engine/Sdk.h"
#include "net/AttributionManager.h"
#include "net/Net.h"
#include "net/services/GameAnalytics.h"

namespace Corbeline {
namespace {

using Brindlemark::Data::PlayerData;

/// The game's own analytics server keeps what it gets.
class Analytics : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        s_player = nullptr;
        AnalyticsS::s_player = +[]() -> const PlayerData* { return s_player; };
    }
    void TearDown() override {
        s_player = nullptr;
        AnalyticsS::Shutdown();
        NetTest::TearDown();
    }

    /// The last event that has arrived; null when none does.
    Document TakeEvent() {
        const size_t known = m_seen;
        StepUntil([&] { return m_server.Requests().size() > known && HttpS::LiveComponents().empty(); }, 2);
        m_seen = m_server.Requests().size();
        if (m_seen == known) return {};
        const TestRequest request = m_server.Requests().back();
        EXPECT_TRUE(request.line.starts_with("POST /v1/clientAnalytics/sendEvent?ts=")) << request.line;
        return ReadBson(AsBytes(request.body)).value();
    }

    static inline Ref<PlayerData> s_player;
    TestServer m_server{
        [](const TestRequest& request) { return Signed(request, std::string("\5\0\0\0\0", 5)); }};
    size_t m_seen = 0;
};

TEST_F(Analytics, TellOfPlayerDeviceAndMoment) {
    auto& device = Engine::Platform::Info();
    device.platform = "Linux";
    device.uniqueId = "device-7";
    device.model = "Desk";
    device.SetScreen(1920, 1080);
    AnalyticsS::Initialize(m_server.Address(""), 60);
    AnalyticsS::SendEvent("too early");
    Settings::playerId = "p-1";
    AnalyticsS::SetUserProperty("autoplay", "on");
    AnalyticsS::SendEvent("shop_entered");
    Document event = TakeEvent();
    EXPECT_EQ(m_seen, 1u) << "nobody was known before";
    EXPECT_EQ(event["eventName"].AsText(), "shop_entered");
    const auto text = [&](const char* key) { return event["values"][key].AsText(); };
    const std::string guid = text("event_id"), local = text("client_timestamp_local"),
                      utc = text("client_timestamp_utc");
    EXPECT_EQ(guid.size(), 36u);
    EXPECT_EQ(local.size(), std::string("2024-03-05T16:08:09.12+02:00").size()) << local;
    EXPECT_TRUE(local.ends_with(":30")) << local;
    EXPECT_TRUE(utc.ends_with("+00:00")) << utc;
    EXPECT_NEAR((*DateTime::ParseIso(utc) - DateTime::UtcNow()).TotalSeconds(), 0, 60);
    Document expected = {{"autoplay", "on"},
                         {"platform", "Linux"},
                         {"app_id", "varnhold"},
                         {"environment", "unknown"},
                         {"device_id", "device-7"},
                         {"event_id", guid},
                         {"app_version", "1.0.0"},
                         {"device_model", "Desk"},
                         {"device_category", "Desktop"},
                         {"device_resolution", "1920x1080"},
                         {"client_timestamp_local", local},
                         {"client_timestamp_utc", utc},
                         {"user_id", "p-1"},
                         {"country", "NA"},
                         {"season_pass", "NA"},
                         {"current_rank", "NA"},
                         {"season_number", "NA"},
                         {"MMR", "NA"}};
    EXPECT_EQ(event["values"], expected) << WriteJson(event["values"], true);

    // In the lobby. What the game has set, and what the event says, goes before what is told by itself.
    s_player = New<PlayerData>();
    s_player->countryCode = "FI";
    s_player->rank = 4;
    s_player->mmr = 812;
    s_player->seasonData = New<Brindlemark::Data::PlayerSeasonData>();
    AnalyticsS::SetUserProperty("current_rank", "5");
    AnalyticsS::SendEvent("won", {{"country", "none"}, {"waves", "3"}});
    event = TakeEvent();
    EXPECT_EQ(text("season_pass") + text("MMR") + text("current_rank") + text("country") + text("waves"),
              "False8125none3");
}

TEST_F(Analytics, NoticeNowAndThenThatAPlayerIsThere) {
    Settings::playerId = "p-1";
    const auto update = [](int frames) {
        for (int i = 0; i < frames; ++i)
            AnalyticsS::Update();
    };
    AnalyticsS::Initialize("", 1);
    update(70);
    AnalyticsS::SendEvent("to nobody");
    EXPECT_TRUE(HttpS::LiveComponents().empty());

    AnalyticsS::Initialize(m_server.Address(""), 1);
    update(70);
    EXPECT_TRUE(HttpS::LiveComponents().empty()) << "the lobby isn't there yet";
    s_player = New<PlayerData>();
    update(45);
    EXPECT_TRUE(HttpS::LiveComponents().empty());
    update(10);
    EXPECT_EQ(TakeEvent()["eventName"].AsText(), "client_activity_ping");
}

TEST_F(Analytics, PassOnWhatOthersCount) {
    struct Others : Engine::Analytics {
        void SetUserId(const std::string& id) override { m_text += "id " + id + ";"; }
        void SetUserProperty(const std::string& name, const std::string& value) override {
            m_text += name + "=" + value + ";";
        }
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            m_text += name + " " + parameters.At("rank") + ";";
        }
        std::string m_text;
    } others;
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &others);
    Settings::playerId = "p-1";
    AnalyticsS::Initialize(m_server.Address(""), 60);
    const std::string longName(150, 'x');
    {
        const GameAnalytics analytics;
        Engine::Sdk::analytics->SetUserId("p-1");
        Engine::Sdk::analytics->SetUserProperty("fh_session_id", "s");
        AttributionManager::ConversionDataReceived(WriteJson(
            {{"af_campaign", longName}, {"af_status", ""}, {"af_cost_cents_USD", 12}, {"other", "1"}}));
        Engine::Sdk::analytics->LogEvent("up", {{"rank", "3"}});
    }
    EXPECT_EQ(Engine::Sdk::analytics, &others);
    EXPECT_EQ(others.m_text,
              "id p-1;fh_session_id=s;af_media_source=organic;af_campaign=" + longName.substr(50) +
                  ";af_status=no_data;af_adset=none;af_cost_cents_USD=12;up 3;");
    const Document event = TakeEvent();
    EXPECT_EQ(event["values"]["af_campaign"].AsText(), longName);
    EXPECT_EQ(event["values"]["rank"].AsText(), "3");
    EXPECT_TRUE(event["values"]["fh_session_id"].IsNull());
    AttributionManager::ConversionDataReceived("no JSON");
    EXPECT_TRUE(others.m_text.ends_with(
        "af_campaign=none;af_status=no_data;af_adset=none;af_cost_cents_USD=no_data;"))
        << others.m_text;
}

}  // namespace
}  // namespace Corbeline
