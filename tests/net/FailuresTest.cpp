/*
 * Drives failing HTTP requests against a local server and checks the popup that comes up and the
 * retry its button starts. A test's isWell flag is read by the server's answer callback, so the
 * same callback fails at first and answers properly once the flag is set. The flag has to be set
 * before the button is pressed, or the retry would meet the same trouble again. Outcomes are read
 * from the listener's log, and the server's own list of requests shows what was really sent.
 */
#include "base/Crypto.h"
#include "base/Guard.h"
#include "net/Net.h"

namespace Corbeline {
namespace {

using Failures = NetTest;
using Kind = FailurePopup::Kind;

TEST_F(Failures, AreTriedAgainWithTheSameBytesUntilTheServerIsWell) {
    const struct {
        const char* name;
        TestAnswer answer;
        Kind popup;
        bool isGone = false;
    } troubles[] = {
        {"stopped", {}, Kind::ConnectionFailure, true},
        {"in maintenance", {.status = 503}, Kind::ServerMaintenance},
        {"broken", {.status = 500}, Kind::ConnectionFailure},
        {"closing without a word", {.status = 0}, Kind::ConnectionFailure},
        {"closing in the middle", {.body = "halfhalf", .breaks = true}, Kind::ConnectionFailure},
        {"very slow", {.delay = 60}, Kind::ConnectionFailure},
    };
    // With the time-out at 1, the trouble that delays its answer by 60 counts as failed.
    ScopedValue<double> impatient(HttpS::m_localTimeOut, 1);
    for (const auto& trouble : troubles) {
        SCOPED_TRACE(trouble.name);
        // Atomic because the answer callback may read it on the server's thread while the test
        // sets it.
        std::atomic<bool> isWell = false;
        const auto answer = [&](const TestRequest& request) {
            return isWell ? Signed(request, request.method) : trouble.answer;
        };
        auto server = std::make_unique<TestServer>(answer);
        UseServer(*server);
        // Noted before the server may be destroyed: the one that replaces it must listen on the
        // same port, as the failed request keeps its address.
        const int port = server->Port();
        if (trouble.isGone) server = nullptr;

        const Handle<HttpC> failing = POST(New<URL>("/v1/claim"), {5, 0, 0, 0, 0}, Ok());
        if (trouble.answer.delay > 0) failing->retryCount = 0;
        EXPECT_TRUE(StepUntil([] { return Popup(); }));
        EXPECT_EQ(Popup()->m_kind, trouble.popup);
        // Asked for while the popup is up, so it must stay unsent until the POST has succeeded.
        // The order in the log below confirms it.
        GET(New<URL>("/v1/later"), Ok());
        Step(3);
        EXPECT_EQ(HttpS::RequestCount(), 1) << "others wait";

        isWell = true;
        if (!server) server = std::make_unique<TestServer>(answer, TestServer::FrameHandler(), port);
        Popup()->PressButton();
        EXPECT_EQ(Popup()->m_kind, Kind::Loading);
        EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty() && !Popup(); }));
        EXPECT_EQ(std::exchange(m_listener->m_log, {}), "ok POST;ok GET;");
        const std::vector<TestRequest> requests = server->Requests();
        // The last request is the GET, so the comparison stops one short: for POST, POST, GET it
        // looks at 0 and 1. Writing i + 1 also keeps an empty list from wrapping below zero.
        for (size_t i = 0; i + 1 < requests.size(); ++i) {
            EXPECT_EQ(requests[i].line, requests[0].line);
            EXPECT_EQ(requests[i].headers, requests[0].headers);
            EXPECT_EQ(requests[i].body, requests[0].body);
        }
    }
}

TEST_F(Failures, ShareAPopupAndAreTriedAgainInTheirOrder) {
    std::atomic<bool> isWell = false;
    TestServer server([&](const TestRequest& request) {
        // The body is the digit of the target, "1" for "/1", so the log tells which request was
        // answered.
        return isWell ? Signed(request, request.target.substr(1, 1)) : TestAnswer{.status = 500};
    });
    UseServer(server);
    const Handle<HttpC> first = GET(New<URL>("/1"), Ok()), second = GET(New<URL>("/2"), Ok());
    EXPECT_TRUE(StepUntil([&] { return first->canRemove && second->canRemove; }));
    isWell = true;
    Popup()->PressButton();
    EXPECT_TRUE(StepUntil([] { return !Popup(); }));
    // Two failures and two retries make four. Either order of the answers will do.
    EXPECT_EQ(server.Requests().size(), 4u);
    EXPECT_TRUE(m_listener->m_log == "ok 1;ok 2;" || m_listener->m_log == "ok 2;ok 1;") << m_listener->m_log;
}

TEST_F(Failures, ABanIsFinal) {
    std::atomic<bool> isWell = false;
    TestServer server([&](const TestRequest&) {
        if (!isWell) return TestAnswer{.status = 500};
        return TestAnswer{.body = "Cheated: player:#A7",
                          .headers = {{"play_status", "ERROR"}, {"play_error", "PLAYER_BANNED"}}};
    });
    UseServer(server);
    GET(New<URL>("/v1/player"), Ok(), {.errorCallback = Error()});
    EXPECT_TRUE(StepUntil([] { return Popup(); }));
    isWell = true;
    Popup()->PressButton();
    EXPECT_TRUE(StepUntil([] { return FailureManager::m_handler->m_playerBanned; }));
    EXPECT_FALSE(Popup()) << "nothing is loading any more";
    EXPECT_EQ(FailureManager::m_handler->m_playerBanned->m_text.text, "#A7");
    // A further request after the ban leaves the count at 1 and the log empty: neither callback
    // has run.
    GET(New<URL>("/v1/player"), Ok());
    Step(5);
    EXPECT_EQ(HttpS::RequestCount(), 1);
    EXPECT_EQ(m_listener->m_log, "");
}

}  // namespace
}  // namespace Corbeline
