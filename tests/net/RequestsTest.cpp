#include "base/Crypto.h"
#include "net/FacebookManager.h"
#include "net/Net.h"

namespace Corbeline {
namespace {

using Requests = NetTest;

TEST_F(Requests, AreSignedAsTheyAreSent) {
    EXPECT_EQ(HashGenerator::GenerateHash("/v1/player?ts=2024-03-05T07:08:09.123Z"),
              "3affc9396c4b2cb8596b60beac486101c47700fce8537c9e6e474866073c5fee");
    EXPECT_EQ(HashGenerator::GenerateHash("/v1/player?ts=2024-03-05T07:08:09.123Z", Bytes{5, 0, 0, 0, 0}),
              "988fce6430fa0c15808ae0250ca39d2d75afe456337088cbae3cb2b692d05c22");

    TestServer server([](const TestRequest& request) { return Signed(request, {}); });
    UseServer(server);
    const Bytes bson = {5, 0, 0, 0, 0};
    GET(New<URL>("/get"), Ok());
    POST(New<URL>("/post"), bson, Ok());
    POST(New<URL>("/post"), {}, Ok());
    PUT(New<URL>("/put"), bson, Ok());
    DELETE(New<URL>("/delete"), Ok());
    URL* url = New<URL>("/parameters");
    url->AddParameter("text", "Mira the Bold");
    url->AddParameter("escaped", URL::Escape("#A&\u00e9"));
    url->AddParameter("yes", true);
    url->AddParameter("number", int64_t{-5000000000});
    url->AddParameter("real", 0.25);
    GET(url, Ok());
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_listener->m_log, "ok ;ok ;ok ;ok ;ok ;ok ;");

    for (const TestRequest& request : server.Requests()) {
        const bool hasBody = request.body.size() == bson.size();
        EXPECT_EQ(request.Header("PLAY_HASH"),
                  Sha256Hex((hasBody ? request.body : "") + request.target + kSecret));
        EXPECT_EQ(request.Header("Content-Type"), hasBody ? "application/octet-stream" : "");
        const size_t time = request.target.find("?ts=") + 4;
        EXPECT_TRUE(DateTime::ParseIso(request.target.substr(time, 24))) << request.target;
        if (request.target.starts_with("/parameters")) {
            EXPECT_EQ(request.target.substr(time + 24),
                      "&text=Mira%20the%20Bold&escaped=%23A%26%C3%A9&yes=true&number=-5000000000&real=0.25");
        }
    }
}

TEST_F(Requests, TellOnlyTheGamesServerWhoPlays) {
    TestServer server([](const TestRequest& request) { return Signed(request, {}); }), other, files;
    UseServer(server);
    GET(New<URL>("/new"), Ok());
    Settings::playerId = "player";  // whose session it is
    Settings::sessionId = "session";
    GET(New<URL>("/known"), Ok());
    Settings::playedAt = "another server";
    GET(New<URL>("/elsewhere"), Ok());
    GET(New<URL>("/event", other.Address("")), Ok(), {.errorCallback = Error()});
    GET(New<S3URL>(files.Address("/army")), Ok());
    EXPECT_TRUE(StepUntil([&] {
        return server.Requests().size() == 3 && !other.Requests().empty() && !files.Requests().empty();
    }));
    for (const TestServer* asked : {&server, &other, &files}) {
        for (const TestRequest& request : asked->Requests()) {
            const bool isKnown = request.target.starts_with("/known");
            const bool isElsewhere = request.target.starts_with("/elsewhere");
            EXPECT_EQ(request.Header("SESSION_ID"), isKnown ? "session" : "") << request.target;
            EXPECT_EQ(request.Header("PLAYER_ID"), isKnown || isElsewhere ? "player" : "") << request.target;
        }
    }
}

TEST_F(Requests, OnlySignedAnswersAndKnownErrorsReachTheirCallbacks) {
    struct Case {
        std::vector<std::pair<std::string, std::string>> headers;
        const char* log;         ///< of the callbacks, before a button is pressed
        const char* popup = "";  ///< its title
        const char* logAfter = "";
        int logins = 0;
    };
    const auto error = [](std::string code) {
        return std::vector<std::pair<std::string, std::string>>{{"play_status", "ERROR"},
                                                                {"play_error", code}};
    };
    const char* kNoConnection = "Connection error";
    const Case cases[] = {
        {{}, "", kNoConnection, "error ERROR: RESPONSE DIDN'T HAVE STATUS HEADER;"},
        {{{"play_status", "OK"}}, "", kNoConnection, "error ERROR: RESPONSE DIDN'T HAVE HASH;"},
        {{{"play_status", "OK"}, {"play_hash", Sha256Hex("body/elsewheresecret")}},
         "",
         kNoConnection,
         "error ERROR: DATA HASH MISMATCH;"},
        {{{"play_status", "MAYBE"}}, "", kNoConnection, "error ERROR: RESPONSE DIDN'T HAVE STATUS HEADER;"},
        {error("BACKUP_NOT_FOUND (7)"), "error BACKUP_NOT_FOUND;"},
        {error("RESOURCE_COUNTER_ERROR"), "error RESOURCE_COUNTER_ERROR;"},
        {error("team_full"), "error team_full;"},
        {error("PURCHASE_IAP_ERROR"), "error with the request;"},
        {error("SEASON_CHANGED, RESOURCE_COUNTER_ERROR"), "", "SeasonChangePopupTitle", "", 1},
        {error("SESSION_ERROR"), "", "Session error", "", 1},
        {error("no_team_"), "", "Unknown error", "error no_team_;"},
        {{{"play_status", "ERROR"}}, "", "Unknown error", "error ;"},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.logAfter + std::string(expected.log));
        TestServer server(
            [&](const TestRequest&) { return TestAnswer{.body = "body", .headers = expected.headers}; });
        UseServer(server);
        const Handle<HttpC> request = GET(New<URL>("/v1/player"), Ok(), {.errorCallback = Error()});
        EXPECT_TRUE(StepUntil([&] { return request->canRemove; }));
        EXPECT_EQ(std::exchange(m_listener->m_log, {}), expected.log);
        EXPECT_EQ(PopupTitle(), expected.popup);
        if (Popup()) Popup()->PressButton();
        EXPECT_EQ(std::exchange(m_listener->m_log, {}), expected.logAfter);
        EXPECT_EQ(std::exchange(m_game->m_restarts, 0), expected.logins);
        Step(3);
        EXPECT_FALSE(Popup());
        EXPECT_TRUE(HttpS::LiveComponents().empty());
    }
}

/// But nobody waits for an answer that never comes.
TEST_F(Requests, NoFightEndsForANewLogin) {
    FailureManager::s_isFighting = +[] { return true; };
    for (const char* code : {"SESSION_ERROR", "SEASON_CHANGED"}) {
        SCOPED_TRACE(code);
        TestServer server([code](const TestRequest&) {
            return TestAnswer{.headers = {{"play_status", "ERROR"}, {"play_error", code}}};
        });
        UseServer(server);
        GET(New<URL>("/1"), Ok());
        GET(New<URL>("/2"), Ok(), {.errorCallback = Error()});
        EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
        EXPECT_EQ(std::exchange(m_listener->m_log, {}) + PopupTitle(), "error " + std::string(code) + ";");
        EXPECT_EQ(m_game->m_restarts, 0);
    }
}

TEST_F(Requests, ErrorsThatNobodyHandlesRestartTheGameOnce) {
    TestServer server;
    UseServer(server);
    GET(New<URL>("/1"), Ok());
    GET(New<URL>("/2"), Ok());
    EXPECT_TRUE(StepUntil([&] {
        const std::vector<HttpC*> requests = HttpS::LiveComponents();
        return requests[0]->canRemove && requests[1]->canRemove;
    }));
    Popup()->PressButton();
    EXPECT_EQ(m_game->m_restarts, 1);
    EXPECT_TRUE(HttpS::LiveComponents().empty());
    Step(2);
    EXPECT_FALSE(Popup());
    EXPECT_FALSE(HttpS::QueuePaused());
}

TEST_F(Requests, FilesNeedNoSignature) {
    TestServer files([](const TestRequest&) { return TestAnswer{.body = "army"}; });
    GET(New<S3URL>(files.Address("/army")), Ok());
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_listener->m_log, "ok army;");

    TestServer pictures([](const TestRequest& request) { return TestAnswer{.body = request.target}; });
    Config::m_config->FACEBOOK_PICTURES = pictures.Address("");
    m_listener->m_log = "";
    FacebookManager::GetPicture("7/8", Ok(), {}, true);
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_listener->m_log, "ok /7%2F8/picture?width=200&height=200;");
}

TEST_F(Requests, EndpointsOfTheGameReplaceThoseOfTheFramework) {
    EXPECT_EQ(Config::m_serverUrls->Get("PLAYER_LOGIN"), "/v2/auth/login");
    EXPECT_EQ(New<ServerUrls>()->Get("PLAYER_LOGIN"), "/v1/auth/login");
    EXPECT_EQ(Config::m_serverUrls->Get("MESSAGE"), "/v1/message");
    EXPECT_EQ(Config::m_serverUrls->Get("TEAM_RECOMMEND"), "");
}

}  // namespace
}  // namespace Corbeline
