#include "engine/WebRequest.h"

#include <gtest/gtest.h>

#include "base/Guard.h"
#include "engine/Files.h"
#include "support/TestServer.h"

namespace Engine {

namespace {

WebRequest* Fetch(const std::string& address) {
    WebRequest* request = New<WebRequest>(address);
    request->SetTimeout(20);
    request->Send();
    EXPECT_TRUE(WaitUntil([&] { return request->IsDone(); })) << address;
    return request;
}

TEST(WebRequest, SendsTheAddressByteForByte) {
    const std::pair<const char*, const char*> cases[] = {
        {"/v1/player?ts=2024-03-05T07:08:09.123Z&value=12", nullptr},
        {"/a/../b/./c//d", nullptr},
        {"/%7Euser%2f%2G%", nullptr},
        {"/search?query=#Тag&name=금강[1]{2}|^`\"<>\\", nullptr},
        {"/?", nullptr},
        {"/two words?name=Mira  Stone", "/two%20words?name=Mira%20%20Stone"},
        {"?at=once", "/?at=once"},
        {"", "/"},
    };
    TestServer server;
    for (const auto& [target, expected] : cases) {
        EXPECT_EQ(Fetch(server.Address(target))->Error(), "");
        EXPECT_EQ(server.Requests().back().target, expected ? expected : target);
    }
}

TEST(WebRequest, SendsWhatItIsGivenAndNoMore) {
    TestServer server;
    for (const std::string method : {"POST", "PUT", "DELETE"}) {
        WebRequest* request = New<WebRequest>(server.Address(), method, Bytes{0, 1, 2});
        request->SetHeader("SESSION_ID", "old");
        request->SetHeader("session_id", "new");
        request->SetHeader("Empty", "");
        request->SetHeader("Broken", "line\r\nInjected: yes");
        request->Send();
        ASSERT_TRUE(WaitUntil([&] { return request->IsDone(); }));
        const TestRequest asked = server.Requests().back();
        EXPECT_EQ(asked.method, method);
        EXPECT_EQ(asked.body, std::string("\0\1\2", 3));
        EXPECT_EQ(asked.Header("SESSION_ID"), "new");
        const auto isThere = [&](const char* name) {
            return std::any_of(asked.headers.begin(), asked.headers.end(),
                               [&](const auto& header) { return header.first == name; });
        };
        EXPECT_TRUE(isThere("Empty"));
        EXPECT_FALSE(isThere("Injected"));
        EXPECT_FALSE(isThere("Content-Type"));
    }
}

TEST(WebRequest, TellsHowItEnded) {
    struct Case {
        const char* name;
        TestAnswer answer;
        bool isNetworkError, isHttpError, isSuccess;
        std::string text;
    };
    const Case cases[] = {
        {"all is well", {.body = "well"}, false, false, true, "well"},
        {"no content", {.status = 204}, false, false, true, ""},
        {"elsewhere", {.status = 302, .headers = {{"Location", "/"}}}, false, false, false, ""},
        {"unknown", {.status = 404, .body = "who?"}, false, true, false, "who?"},
        {"maintenance", {.status = 503}, false, true, false, ""},
        {"no answer", {.status = 0}, true, false, false, ""},
        {"half an answer", {.body = "halfhalf", .breaks = true}, true, false, false, "half"},
        {"too late", {.delay = 30}, true, false, false, ""},
    };
    for (const Case& expected : cases) {
        TestServer server([&](const TestRequest&) { return expected.answer; });
        WebRequest* request = New<WebRequest>(server.Address());
        request->SetTimeout(expected.answer.delay > 0 ? 1 : 20);
        request->Send();
        ASSERT_TRUE(WaitUntil([&] { return request->IsDone(); })) << expected.name;
        EXPECT_EQ(request->IsNetworkError(), expected.isNetworkError) << expected.name;
        EXPECT_EQ(request->IsHttpError(), expected.isHttpError) << expected.name;
        EXPECT_EQ(request->Error().empty(), expected.isSuccess) << expected.name;
        EXPECT_EQ(request->Text(), expected.text) << expected.name;
    }
}

TEST(WebRequest, FailsWithoutServer) {
    std::string nobody;
    {
        TestServer server;
        nobody = server.Address();
    }
    for (const std::string& address :
         {nobody, std::string("nonsense"), std::string(), std::string("ftp://a/b")})
        EXPECT_TRUE(Fetch(address)->IsNetworkError()) << address;
}

TEST(WebRequest, EndsWhenNothingComesAnyMore) {
    const ScopedValue patience(WebRequest::s_longestSilence, 1);
    TestServer server([](const TestRequest&) { return TestAnswer{.body = "halfhalf", .pause = 60}; });
    const Ref<WebRequest> request = New<WebRequest>(server.Address());
    request->Send();
    EXPECT_TRUE(WaitUntil([&] { return request->IsNetworkError(); }));
}

/// After a change of networks all connections are open and dead.
TEST(WebRequest, LeavesAllIdleConnectionsOnceOneIsDead) {
    constexpr int kSeveral = 3;
    std::atomic<bool> hasChanged = false;
    std::atomic<int> dead[2] = {};  // the last one that each server had before
    const auto answer = [&](std::atomic<int>& last) {
        return [&](const TestRequest& request) {
            if (!hasChanged) last = std::max<int>(last, request.connection);
            return TestAnswer{.delay = !hasChanged ? 0.2 : request.connection <= last ? 60.0 : 0.0};
        };
    };
    TestServer server(answer(dead[0])), other(answer(dead[1]));
    /// Answers how many are lost.
    const auto send = [](const TestServer& to, int count) {
        std::vector<Ref<WebRequest>> requests;
        for (int i = 0; i < count; ++i) {
            requests.emplace_back(New<WebRequest>(to.Address()))->SetTimeout(2);
            requests.back()->Send();
        }
        EXPECT_TRUE(WaitUntil([&] { return std::ranges::all_of(requests, &WebRequest::IsDone); }));
        return std::ranges::count_if(requests, &WebRequest::IsNetworkError);
    };
    EXPECT_EQ(send(server, kSeveral) + send(other, kSeveral), 0);
    hasChanged = true;
    EXPECT_EQ(send(server, 1), 1);
    EXPECT_EQ(send(server, kSeveral), 0);
    EXPECT_EQ(send(other, kSeveral), 0);
}

TEST(WebRequest, TrustsNoUnknownCertificate) {
    TestServer server;
    EXPECT_TRUE(Fetch(server.Address("/", "https"))->IsNetworkError());
    EXPECT_TRUE(server.Requests().empty());
}

TEST(WebRequest, UnpacksAndReadsHeadersInAnyCase) {
    const std::string packed(
        "\x1f\x8b\x08\x00\x00\x00\x00\x00\x02\x03\xcb\x48\xcd\xc9\xc9\x07\x00\x86\xa6\x10\x36\x05\x00\x00"
        "\x00",
        25);
    TestServer server([&](const TestRequest&) {
        return TestAnswer{.body = packed, .headers = {{"Content-Encoding", "gzip"}, {"Play_Status", "OK"}}};
    });
    WebRequest* request = New<WebRequest>(server.Address());
    request->SetHeader("Accept-Encoding", "gzip, identity");
    request->Send();
    ASSERT_TRUE(WaitUntil([&] { return request->IsDone(); }));
    EXPECT_EQ(request->Text(), "hello");
    EXPECT_EQ(request->Header("play_status"), "OK");
    EXPECT_TRUE(request->Header("play_error").IsNull());
    EXPECT_EQ(server.Requests()[0].Header("Accept-Encoding"), "gzip, identity");
}

TEST(WebRequest, ReportsProgress) {
    TestServer server(
        [](const TestRequest&) { return TestAnswer{.body = std::string(100000, 'x'), .pause = 60}; });
    Ref<WebRequest> request = New<WebRequest>(server.Address());
    EXPECT_EQ(request->Progress(), 0);
    request->Send();
    EXPECT_TRUE(WaitUntil([&] { return request->Progress() == 0.5f; }));
    EXPECT_EQ(request->DownloadedBytes(), 50000);
    EXPECT_FALSE(request->IsDone());
}

TEST(WebRequest, EndsWhenAbortedOrDroppedWhileOthersGoOn) {
    constexpr size_t kCount = 60;
    TestServer server([](const TestRequest& request) {
        return TestAnswer{.body = "answer", .delay = request.target == "/slow" ? 60.0 : 0.0};
    });
    std::vector<Ref<WebRequest>> requests;
    for (size_t i = 0; i < kCount; ++i) {
        requests.push_back(New<WebRequest>(server.Address("/slow")));
        requests.back()->Send();
    }
    EXPECT_TRUE(WaitUntil([&] { return server.Requests().size() == kCount; })) << "all run at the same time";
    Ref<WebRequest> aborted = requests[0];
    aborted->Abort();
    EXPECT_TRUE(aborted->IsDone());
    EXPECT_TRUE(aborted->IsNetworkError());
    requests.clear();
    EndFrame();
    EXPECT_EQ(Fetch(server.Address("/quick"))->Text(), "answer");
}

TEST(WebRequest, ReadsLocalFiles) {
    const std::string path = Files::PersistentFolder() + "/50% of Mira's picture";
    ASSERT_TRUE(Files::Write(path, "picture"));
    EXPECT_EQ(Fetch("file://" + path)->Text(), "picture");
    EXPECT_EQ(Fetch("file://" + path)->Error(), "");
    EXPECT_TRUE(Fetch("file://" + path + "2")->IsNetworkError());
    EXPECT_TRUE(Fetch("file://" + Files::PersistentFolder())->IsNetworkError());
}

}  // namespace
}  // namespace Engine
