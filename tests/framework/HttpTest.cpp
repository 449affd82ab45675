/*
 * Puts requests into a static HTTP queue and checks when they are sent, how often they are tried
 * again and what their handlers hear. A TestServer is the other end: its lambda sets status, body
 * and delay of an answer, and it records what arrives. Adding a request only queues it; a later
 * Step sends it, and further steps report its end to a Listener, whose log the tests compare. The
 * queue is static state, so a test that loops over cases has to leave it empty after each of them.
 */
#include "framework/HttpS.h"

#include "engine/WebRequest.h"
#include "support/Framework.h"

namespace {

/// Requests of which the server has seen the path "/1", "/2" ... tell how they ended.
class Http : public FrameworkTest {
  protected:
    // Gathers the ends of requests in one string, so that a single comparison covers their number,
    // order and result.
    struct Listener : Object {
        void OnComplete(HttpC* c) { m_log += "ok " + std::string(c->request->Text()) + ";"; }
        void OnFailed(HttpC* c) { m_log += "failed " + std::to_string(c->request->Status()) + ";"; }
        std::string m_log;
    };

    // Handlers added after the request was queued are still in time, since nothing is sent before
    // the next Step. The tag is what others can wait for; queueTags lists the running tags that
    // this request itself waits for.
    HttpC* Get(const TestServer& server, std::string tag = {}, HttpTags queueTags = {}) {
        return Listen(HttpS::AddGetComponent(server.Address(), tag, {}, queueTags));
    }
    HttpC* Listen(HttpC* c) {
        c->requestComplete.Add({m_listener, &Listener::OnComplete});
        c->requestFailed.Add({m_listener, &Listener::OnFailed});
        return c;
    }
    void TearDown() override {
        m_listener = nullptr;
        FrameworkTest::TearDown();
    }

    Ref<Listener> m_listener = New<Listener>();
};

TEST_F(Http, SendsFiftyAtATimeInTheirOrder) {
    TestServer server([](const TestRequest&) { return TestAnswer{.delay = 0.2}; });
    // Handles, because finished requests are removed while the test still holds on to them.
    std::vector<Handle<HttpC>> requests;
    for (int i = 0; i < 60; ++i)
        requests.push_back(Get(server));
    EXPECT_TRUE(server.Requests().empty());
    Step();
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(requests[i]->fired, i < 50) << i;
    // Of 60 requests 50 are on their way, which leaves 10 in the queue.
    EXPECT_EQ(HttpS::RequestCount(), 10);
    bool neverMore = true;
    EXPECT_TRUE(StepUntil([&] {
        // Looked at in each step, since every answer frees a place that the queue fills again.
        neverMore &= HttpS::AliveStreams() <= 50;
        return HttpS::LiveComponents().empty();
    }));
    EXPECT_TRUE(neverMore);
    EXPECT_EQ(server.Requests().size(), 60u);
}

TEST_F(Http, WaitForRunningRequestsThatTheirTagsName) {
    struct Request {
        const char* tag;
        HttpTags queueTags;
        bool isSent;
        bool isDownload = false;
    };
    // A request waits while a running one bears a tag from its queueTags: the second "a" waits for
    // the first, but an "a" without queueTags goes at once. An empty tag names nobody. "All" waits
    // for whatever runs, downloads included, whereas a download isn't found by its own tag. In the
    // last case the second download waits for the first although it names no tags.
    const std::vector<Request> cases[] = {
        {{"a", {"a"}, true}, {"a", {"a"}, false}, {"a", {}, true}, {"b", {"b"}, true}},
        {{"", {}, true}, {"b", {"a", "b"}, true}, {"c", {"a", "b"}, false}, {"", {""}, true}},
        {{"", {}, true}, {"", {"All"}, false}, {"", {"a"}, true}},
        {{"", {"All"}, true}, {"", {"All"}, false}},
        {{"a", {}, true, true}, {"", {"a"}, true}},
        {{"a", {}, true, true}, {"", {"All"}, false}},
        {{"", {}, true, true}, {"", {}, false, true}},
    };
    // The long delay keeps what was sent running until its case has been checked.
    TestServer server([](const TestRequest&) { return TestAnswer{.delay = 30}; });
    for (const std::vector<Request>& requests : cases) {
        std::vector<Handle<HttpC>> sent;
        for (const Request& request : requests) {
            sent.push_back(Get(server, request.tag, request.queueTags));
            if (!request.isDownload) continue;
            HttpS::AddToDownloads(sent.back());
            // The request has to be sent as a download before the next one is added, or that one
            // would find nothing running.
            Step();
        }
        Step();
        for (size_t i = 0; i < requests.size(); ++i)
            EXPECT_EQ(sent[i]->fired, requests[i].isSent) << &requests - cases << ", " << i;
        HttpS::ClearAllRequests();
    }
    EXPECT_EQ(m_listener->m_log, "") << "what is cleared says nothing";
}

// Four attempts are the first one and three retries. The handlers hear only of the last, so four
// answers of 429 give a single "failed 429;". A body that breaks off counts as a failure even
// though its status is 200.
TEST_F(Http, TryAgainOnlyWhereItMayHelp) {
    const struct {
        TestAnswer answer;
        size_t attempts;
        const char* log;
    } cases[] = {
        {{.body = "well"}, 1, "ok well;"},
        {{.status = 404}, 1, "failed 404;"},
        {{.status = 503}, 1, "failed 503;"},
        {{.status = 429}, 4, "failed 429;"},
        {{.status = 302}, 4, "failed 302;"},
        {{.status = 0}, 4, "failed 0;"},
        {{.body = "half", .breaks = true}, 4, "failed 200;"},
    };
    for (const auto& [answer, attempts, log] : cases) {
        TestServer server([&](const TestRequest&) { return answer; });
        Get(server);
        EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
        EXPECT_EQ(server.Requests().size(), attempts) << log;
        // The exchange also empties the log for the next case.
        EXPECT_EQ(std::exchange(m_listener->m_log, {}), log);
    }
}

TEST_F(Http, SendTheirBodyAndHeaders) {
    TestServer server;
    HttpS::AddComponent(nullptr, server.Address(), "", {}, "POST");
    HttpS::AddComponent(nullptr, server.Address(), "", {1, 2}, "PUT", {{"user-agent", "Me"}, {"Own", "1"}});
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    ASSERT_EQ(server.Requests().size(), 2u);
    // The requests are told apart by their method, so the order of their arrival doesn't matter.
    for (const TestRequest& request : server.Requests()) {
        const bool isPost = request.method == "POST";
        // A POST without a body sends one zero byte. A caller's "user-agent" replaces the default
        // whatever its case.
        EXPECT_EQ(request.body, isPost ? std::string(1, '\0') : "\1\2");
        EXPECT_EQ(request.Header("User-Agent"), isPost ? "FrameworkQuil" : "Me");
        EXPECT_EQ(request.Header("Own"), isPost ? "" : "1");
        EXPECT_EQ(request.Header("Accept-Encoding"), "gzip, identity");
    }
}

TEST_F(Http, APauseHoldsUntilAllRetriesHaveSucceeded) {
    std::atomic<int> status = 404;
    // The lambda reads status anew for each answer, so that the 200 set further down lets the
    // retry succeed.
    TestServer server([&](const TestRequest&) { return TestAnswer{.status = status}; });
    HttpS::PauseQueue();
    Step();
    EXPECT_FALSE(HttpS::QueuePaused()) << "nothing is to be tried again";

    const Handle<HttpC> failing = Get(server);
    EXPECT_TRUE(StepUntil([&] { return failing->canRemove; }));
    // The request has to join the retry list before the next Step, because a pause with nothing to
    // retry ends there, as seen above.
    HttpS::PauseQueue();
    HttpS::AddToRetryList(failing);
    const Handle<HttpC> waiting = Get(server);
    Step(3);
    EXPECT_TRUE(HttpS::QueuePaused());
    ASSERT_TRUE(failing) << "its answer can still be read";
    EXPECT_FALSE(waiting->fired);

    status = 200;
    failing->ReFireRequest();
    // The request fired again has no answer yet, so it isn't redundant and the pause goes on.
    HttpS::ClearRedundantRetries();
    Step();
    EXPECT_TRUE(HttpS::QueuePaused());
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    EXPECT_EQ(m_listener->m_log, "failed 404;ok ;ok ;");
}

TEST_F(Http, AStoppedQueueStaysSo) {
    TestServer server;
    HttpS::StopQueue();
    const Handle<HttpC> c = Get(server);
    // Resuming ends a pause but not a stop, so the request stays unsent.
    HttpS::ResumeQueue();
    Step(3);
    EXPECT_FALSE(c->fired);
}

TEST_F(Http, HandlersMaySendAndRemoveRequests) {
    TestServer server([](const TestRequest&) { return TestAnswer{.delay = 0.1}; });
    Listen(HttpS::AddGetComponent(server.Address()));
    HttpC* first = HttpS::AddGetComponent(server.Address());
    // This handler empties the queue while the answers are still being handed out, then adds a new
    // request from within the same call.
    first->requestComplete.Add({nullptr, [&](HttpC*) {
                                    HttpS::ClearAllRequests();
                                    Get(server);
                                }});
    HttpC* second = HttpS::AddGetComponent(server.Address());
    second->requestComplete.Add({nullptr, [](HttpC* c) {
                                     if (c->retryCount == 3) c->ReFireRequest();
                                     // With the count at 0 the handler can't fire the request a
                                     // second time.
                                     c->retryCount = 0;
                                 }});
    Step();
    // Waits without stepping, so that all three answers are there when the next Step hands them
    // out.
    EXPECT_TRUE(WaitUntil([] {
        for (HttpC* c : HttpS::LiveComponents()) {
            if (!c->request->IsDone()) return false;
        }
        return true;
    }));
    Step();
    EXPECT_EQ(HttpS::LiveComponents().size(), 1u);
    EXPECT_TRUE(StepUntil([] { return HttpS::LiveComponents().empty(); }));
    // Only the request sent by the clearing handler reports; the one listened to at the start was
    // cleared before its turn.
    EXPECT_EQ(m_listener->m_log, "ok ;");
}

TEST_F(Http, GoWithTheirEntity) {
    TestServer server([](const TestRequest&) { return TestAnswer{.delay = 30}; });
    Entity* entity = EntityManager::AddEntity();
    HttpS::AddComponent(entity, server.Address(), "a", {}, "GET");
    Step();
    EXPECT_EQ(HttpS::AliveStreams(), 1);
    EntityManager::SetActivityOfEntity(entity, {.active = false});
    // Switching the entity off breaks off its running request at once; the component itself goes
    // after the entity is removed.
    EXPECT_EQ(HttpS::AliveStreams(), 0);
    EntityManager::RemoveEntity(entity);
    Step();
    EXPECT_TRUE(HttpS::LiveComponents().empty());
}

}  // namespace
