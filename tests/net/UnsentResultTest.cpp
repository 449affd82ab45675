#include "net/UnsentResult.h"

#include <functional>

#include "data/Events.h"
#include "data/Match.h"
#include "data/Raid.h"
#include "data/Saga.h"
#include "net/Net.h"

namespace Corbeline {
namespace {

using namespace Brindlemark::Data;

class UnsentResults : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        PlayAs("ada", "Bela's");
    }
    static void PlayAs(const std::string& player, const std::string& server) {
        Settings::server = server;
        Settings::playerId = player;
        Settings::sessionId = player + "'s session";
    }
    /// With nobody there to hear of it. Answers the path and query.
    std::string Win() {
        Config::m_config->SERVER_BASE = kNowhere;
        const HttpC* result = UnsentResult::Keep(POST(New<URL>("/result"), kBody, Ok()));
        const std::string uri = result->url.substr(Config::m_config->SERVER_BASE.size());
        HttpS::ClearAllRequests();
        return uri;
    }
    bool SendAgain() {
        return UnsentResult::SendAgain({m_listener, [log = m_listener] { log->m_log += "login;"; }});
    }

    static constexpr const char* kNowhere = "http://127.0.0.1:1";
    const Bytes kBody = {5, 0, 0, 0, 0};
};

TEST_F(UnsentResults, AreSentBeforeTheNextLogin) {
    const std::string uri = Win();
    Settings::Shutdown();  // the game ends
    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    for (const auto& [player, place] : {std::pair("ada", "another"), std::pair("cleo", "Bela's")}) {
        PlayAs(player, place);
        EXPECT_FALSE(SendAgain()) << player << " at " << place;
    }
    PlayAs("ada", "Bela's");
    ASSERT_TRUE(SendAgain());
    EXPECT_TRUE(StepUntil([&] { return m_listener->m_log == "login;"; }));
    ASSERT_EQ(server.Requests().size(), 1u);
    const TestRequest sent = server.Requests().front();
    EXPECT_EQ(sent.method + " " + sent.target, "POST " + uri);
    EXPECT_EQ(sent.Header("PLAY_HASH"), Sha256Hex(sent.body + uri + kSecret));
    EXPECT_EQ(sent.Header("SESSION_ID"), "ada's session");
    EXPECT_EQ(sent.body, AsText(kBody));
    EXPECT_FALSE(SendAgain()) << "it counts once";
}

TEST_F(UnsentResults, OfOlderGamesAreSentToo) {
    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    Settings::SetValue("adaunsentResult",
                       {{"server", "Bela's"}, {"uri", "/result?ts=7"}, {"method", "POST"}, {"body", kBody}});
    ASSERT_TRUE(SendAgain());
    EXPECT_TRUE(StepUntil([&] { return m_listener->m_log == "login;"; }));
    ASSERT_EQ(server.Requests().size(), 1u);
    const TestRequest sent = server.Requests().front();
    EXPECT_EQ(sent.method + " " + sent.target, "POST /result?ts=7");
    EXPECT_EQ(sent.body, AsText(kBody));
}

/// Whatever becomes of it, nobody is locked out, and only the player gives up a server that is away.
TEST_F(UnsentResults, EndWithTheServersAnswer) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    const struct {
        const char* name;
        TestAnswer answer;
        bool isOverInGame, letsIn, isOverAtStart;
    } cases[] = {
        {"is no longer its battle",
         {.headers = Headers{{"play_status", "ERROR"}, {"play_error", "VALIDATION_ERROR"}}},
         true,
         true,
         true},
        {"another device plays",
         {.headers = Headers{{"play_status", "ERROR"}, {"play_error", "SESSION_ERROR"}}},
         false,
         true,
         false},
        {"fails each time", {.status = 500}, false, true, true},
        {"has no room on its disk",
         {.status = 500, .headers = Headers{{"play_error", "STORAGE_FULL"}}},
         false,
         false,
         false},
        {"is in maintenance", {.status = 503}, false, false, false},
    };
    for (const auto& [name, answer, isOverInGame, letsIn, isOverAtStart] : cases) {
        SCOPED_TRACE(name);
        TestServer server([&answer](const TestRequest&) { return answer; });
        UseServer(server);
        UnsentResult::Keep(POST(New<URL>("/result"), kBody, Ok(), {.errorCallback = Error()}));
        EXPECT_TRUE(StepUntil([] { return Popup(); }));
        HttpS::ClearAllRequests();
        FailureManager::m_handler->DestroyMessage();
        EXPECT_EQ(SendAgain(), !isOverInGame);
        HttpS::ClearAllRequests();

        Win();
        UseServer(server);
        m_listener->m_log.clear();
        ASSERT_TRUE(SendAgain());
        EXPECT_TRUE(StepUntil([&] { return !m_listener->m_log.empty() || Popup(); }));
        EXPECT_EQ(m_listener->m_log, letsIn ? "login;" : "");
        EXPECT_EQ(Popup() == nullptr, letsIn);
        HttpS::ClearAllRequests();
        FailureManager::m_handler->DestroyMessage();
        EXPECT_EQ(SendAgain(), !isOverAtStart);
        HttpS::ClearAllRequests();
    }
}

TEST_F(UnsentResults, AreThoseOfAllBattlesThatCountOrCost) {
    Config::m_config->SERVER_BASE = kNowhere;
    auto* ranked = New<MatchStartDataObject>();
    ranked->ranked = true;
    ranked->match = New<MatchDataObject>();
    const std::pair<const char*, std::function<HttpC*()>> results[] = {
        {"ranked", [&] { return ranked->SendToServer({}); }},
        {"saga", [] { return SagaMatchStartDataObject::SendToServerSaga({}, {}, "win", 3); }},
        {"clan's raid", [] { return New<RaidBattleResultMessage>()->SendToClanRaid({}); }},
        {"world's raid", [] { return New<RaidBattleResultMessage>()->SendToGlobalRaid({}); }},
        {"skirmish", [] { return SkirmishMatchDataObject::Complete(2, 40, {}); }},
        {"hunt",
         [] { return New<HuntBattleTriggerDataObject>()->SendHuntProgressesToServer(1, "c", 3, {}); }},
    };
    for (const auto& [name, send] : results) {
        const HttpC* result = send();
        EXPECT_TRUE(SendAgain()) << name;
        UnsentResult::Forget(result);
        EXPECT_FALSE(SendAgain()) << name;
        HttpS::ClearAllRequests();
    }
}

}  // namespace
}  // namespace Corbeline
