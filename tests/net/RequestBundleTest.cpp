/*
 * Checks how RequestBundleManager gathers small operations into requests and keeps them in order
 * with other requests for resources. Upgrade asks for an operation, the test server answers with a
 * short delay, and Requests turns what came into a text such as "1a;2bc;", a counter and the ids
 * for each request. The tests change m_status or m_refused to make the server fail, and step
 * frames until no HttpS is left.
 */
#include "base/Crypto.h"
#include "base/Text.h"
#include "net/Net.h"

namespace Corbeline {
namespace {

using Brindlemark::RequestBundleManager;
using Brindlemark::ServerUrls;

class RequestBundles : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        UseServer(m_server);
        RequestBundleManager::SetBundleSentOkCallback(Ok());
    }
    static void Upgrade(const char* id, const RequestCallbacks& callbacks = {}) {
        // The null field must vanish on the way: Requests expects each operation to have just its
        // path, id and newLevel.
        RequestBundleManager::SendBundleableRequest(
            ServerUrls::UNIT_UPGRADE, {{"id", id}, {"newLevel", 2}, {"absent", nullptr}}, callbacks);
    }

    /// The counter of each request that came, with the ids in its bundle.
    std::string Requests() {
        std::string text;
        for (const TestRequest& request : m_server.Requests()) {
            const size_t counter = request.target.find("resourceRequestCounter=");
            // 23 is the length of "resourceRequestCounter=". Everything after it is taken, so the
            // counter has to be the last parameter. A request without one gives "-".
            text += counter == request.target.npos ? "-" : request.target.substr(counter + 23);
            // A GET has no bundle to read; null then yields no operations, and only the counter is
            // noted.
            const Document bundle = ReadBson(AsBytes(request.body)).value_or(nullptr);
            for (const Document& operation : bundle["operations"].AsArray()) {
                EXPECT_EQ(
                    operation,
                    (Document{{"operation", "/v1/unit/upgrade"}, {"id", operation["id"]}, {"newLevel", 2}}));
                text += operation["id"].AsText();
            }
            text += ";";
        }
        return text;
    }

    // Atomic because a test changes it while the server may be answering. m_refused is a plain
    // string, so set it before the first request.
    std::atomic<int> m_status = 200;
    /// Requests with this text in them are refused.
    std::string m_refused = "nothing";
    TestServer m_server{[this](const TestRequest& request) {
        TestAnswer answer = m_status == 200 ? Signed(request, {}) : TestAnswer{.status = m_status};
        // The refusal lies in the headers, while the status stays 200.
        if (request.body.find(m_refused) != request.body.npos)
            answer.headers = {{"play_status", "ERROR"}, {"play_error", "RESOURCES_ERROR"}};
        answer.delay = 0.05;  // so that none comes within the frame that asks
        return answer;
    }};
};

TEST_F(RequestBundles, GatherWhatComesWhileOneIsOnItsWay) {
    Upgrade("a");
    Upgrade("b");
    Upgrade("c");
    // "a" left at once, so only "b" and "c" wait.
    EXPECT_EQ(RequestBundleManager::RequestsCurrentlyBundled(), 2);
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(Requests(), "1a;2bc;");
    EXPECT_EQ(m_listener->m_log, "ok ;") << "only the last answer is told";
}

TEST_F(RequestBundles, LeaveBeforeOtherRequestsForResources) {
    Upgrade("a");
    Upgrade("b");
    GET(New<URL>("/untagged"), {});
    // A request without a tag doesn't push "b" out; the next one, tagged "All", does.
    EXPECT_EQ(RequestBundleManager::RequestsCurrentlyBundled(), 1);
    GET(New<URL>("/all"), {}, {.queueTags = {"All"}});
    EXPECT_EQ(RequestBundleManager::RequestsCurrentlyBundled(), 0);
    GET(New<URL>("/other"), {}, {.queueTags = {"All", "gacha"}});
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    std::string sent = Requests();
    const size_t untagged = sent.find("-;");
    // erase would throw on npos, so the test stops here if the request is missing.
    ASSERT_NE(untagged, std::string::npos);
    EXPECT_EQ(sent.erase(untagged, 2), "1a;2b;3;4;") << "the one without a tag may come at any time";
}

TEST_F(RequestBundles, AreSentAgainAsTheyWere) {
    m_status = 503;
    Upgrade("a");
    EXPECT_TRUE(StepUntil([] { return Popup(); }));
    Upgrade("b");
    // Gives "b" the chance to leave, which it must not do while the popup is open.
    Step(3);
    EXPECT_EQ(RequestBundleManager::RequestsCurrentlyBundled(), 1);
    m_status = 200;
    Popup()->PressButton();
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    // The repetition keeps counter 1 and doesn't take "b" along.
    EXPECT_EQ(Requests(), "1a;1a;2b;");
}

/// Notes which answer comes to whom.
struct Asker : Object {
    // Both callbacks keep the bare name pointer, so pass a string literal. An answer is noted with
    // the counter at the end of its URL, as in "c3;".
    RequestCallbacks As(const char* name) {
        return {.ok = {this,
                       [this, name](HttpC* c) {
                           m_log +=
                               std::string(name) + std::string(c->url.substr(c->url.rfind('=') + 1)) + ";";
                       }},
                .error = {this, [this, name](const Any& error) {
                              m_log += std::string(name) + error.Get<std::string>() + ";";
                          }}};
    }
    std::string m_log;
};

TEST_F(RequestBundles, GiveEachWhoAsksTheAnswerToTheirOwn) {
    const Ref<Asker> asker = New<Asker>();
    Upgrade("a");
    Upgrade("b");
    Upgrade("c", asker->As("c"));
    Upgrade("d", asker->As("d"));
    Upgrade("e");
    GET(New<URL>("/all"), {}, {.queueTags = {"All"}});
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    // An operation with callbacks travels alone. "e" has none but doesn't join "b", as that would
    // put it ahead of "c" and "d".
    EXPECT_EQ(Requests(), "1a;2b;3c;4d;5e;6;") << "in the order in which they were asked for";
    EXPECT_EQ(asker->m_log, "c3;d4;");
}

TEST_F(RequestBundles, TellWhoAskedOfARefusalAndGoOn) {
    const Ref<Asker> asker = New<Asker>();
    m_refused = "bad";
    Upgrade("bad", asker->As("bad: "));
    Upgrade("b", asker->As("b"));
    EXPECT_TRUE(StepUntil([] { return Popup(); }));
    EXPECT_EQ(PopupTitle(), "Resource error");
    EXPECT_EQ(asker->m_log, "") << "the player reads first";
    Popup()->PressButton();
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    // After the button the error reaches its asker, and "b" still goes out as request 2.
    EXPECT_EQ(asker->m_log, "bad: RESOURCES_ERROR;b2;");
    EXPECT_EQ(m_game->m_restarts, 0);
}

}  // namespace
}  // namespace Corbeline
