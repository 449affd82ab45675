#include "backend/LocalServer.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "backend/Backend.h"
#include "base/Crypto.h"
#include "engine/WebRequest.h"
#include "engine/WebSocket.h"
#include "support/KeptWorld.h"
#include "support/TestServer.h"

namespace Backend {
namespace {

/// A process that has ended may wait for somebody to ask how.
bool IsRunning(int process) {
    std::ifstream status("/proc/" + std::to_string(process) + "/stat");
    std::string id, name, state;
    status >> id >> name >> state;
    return status && state != "Z";
}

class LocalServerTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_service.reset();
    }

    Ref<Engine::WebRequest> Send(const LocalServer& server, const std::string& target, const Document& body) {
        Ref<Engine::WebRequest> request =
            New<Engine::WebRequest>(server.Address() + target, "POST", WriteBson(body));
        request->SetHeader("PLAY_HASH", Corbeline::HashGenerator::GenerateHash(target, WriteBson(body)));
        request->SetHeader("SESSION_ID", m_session);
        request->SetHeader("SERVER_KEY", server.Key());
        request->Send();
        return request;
    }

    Document Post(const LocalServer& server, const std::string& target, const Document& body) {
        return Receive(target, Send(server, target, body));
    }

    Document Receive(const std::string& target, const Ref<Engine::WebRequest>& request) {
        EXPECT_TRUE(WaitUntil([&] { return request->IsDone(); }));
        EXPECT_EQ(request->Header("play_status"), "OK");
        EXPECT_EQ(request->Header("play_hash"),
                  Corbeline::HashGenerator::GenerateHash(target, request->Body()));
        return ReadBson(request->Body()).value_or(Document());
    }
};

TEST_F(LocalServerTest, KillingItLosesNothing) {
    LocalServer server(m_folder);
    const Document player = Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}, {"locale", "en-US"}});
    const int process = server.ProcessId();
    server.KeepRunning();
    EXPECT_EQ(server.ProcessId(), process);
    kill(process, SIGKILL);
    WaitUntil([&] { return !IsRunning(process); });
    server.KeepRunning();
    const Document again = Post(server, "/v2/auth/login?ts=2", {{"name", ""}, {"locale", "en-US"}});
    EXPECT_EQ(again["playerId"], player["playerId"]);
    EXPECT_EQ(again["name"].AsText(), "Ada");
}

TEST_F(LocalServerTest, ItOutlivesItsFolder) {
    LocalServer server(m_folder);
    const Document who = {{"name", "Ada"}, {"locale", "en-US"}};
    const Document player = Post(server, "/v2/auth/login?ts=1", who);
    Engine::Files::DeleteFolder(m_folder);
    EXPECT_EQ(Post(server, "/v2/auth/login?ts=2", who)["playerId"], player["playerId"]);
    EXPECT_EQ(ReadWorld(m_folder)->player->name, "Ada");

    // Where it can't write, it says so, and goes on once it can.
    Engine::Files::DeleteFolder(m_folder);
    Engine::Files::Write(m_folder, "in the way");
    kill(server.ProcessId(), SIGKILL);
    WaitUntil([&] { return !IsRunning(server.ProcessId()); });
    server.KeepRunning();
    const Ref<Engine::WebRequest> refused = Send(server, "/v2/auth/login?ts=3", who);
    EXPECT_TRUE(WaitUntil([&] { return refused->IsDone(); }));
    EXPECT_EQ(refused->Status(), 500);
    EXPECT_EQ(refused->Header("play_error"), "STORAGE_CLOSED");
    Engine::Files::Delete(m_folder);
    EXPECT_EQ(Post(server, "/v2/auth/login?ts=4", who)["name"].AsText(), "Ada");
}

TEST_F(LocalServerTest, TwoGamesAtOnceSettleAMatchOnce) {
    const LocalServer server(m_folder);
    const auto login = [&](int time) {
        const Document who = {{"name", "Ada"}, {"locale", "en-US"}};
        const Document player = Post(server, "/v2/auth/login?ts=" + std::to_string(time), who);
        m_session = player["sessionId"].AsText();
        return player;
    };
    const Document before = login(1);
    const std::string id = Post(server, "/v6/match/ranked?ts=2", Document::Fields())["match"]["id"].AsText();
    const Document result = {
        {"id", id}, {"playerValue", Sha256Hex(id + "1")}, {"opponentValue", Sha256Hex(id + "0")}};
    const std::string sessions[] = {m_session, login(3)["sessionId"].AsText()};
    std::vector<Ref<Engine::WebRequest>> requests;
    const auto target = [](size_t i) { return "/v7/match/ranked?ts=1" + std::to_string(i); };
    for (size_t i = 0; i < 12; ++i) {
        m_session = sessions[i % 2];
        requests.push_back(Send(server, target(i), result));
    }
    for (size_t i = 0; i < requests.size(); ++i)
        EXPECT_EQ(Receive(target(i), requests[i])["newPlayerRating"].AsInt32(), before["mmr"].AsInt32() + 30);
    const Document after = login(4);
    EXPECT_EQ(after["wins"].AsInt32(), 1);
    EXPECT_EQ(after["resources"]["coins"].AsInt32(), before["resources"]["coins"].AsInt32() + 60);
}

TEST_F(LocalServerTest, ItEndsWithTheGameAlsoWhenThatIsKilled) {
    int process = 0;
    {
        const LocalServer server(m_folder);
        process = server.ProcessId();
        EXPECT_TRUE(IsRunning(process));
    }
    EXPECT_FALSE(IsRunning(process));

    int toTest[2];
    ASSERT_EQ(pipe(toTest), 0);
    const pid_t game = fork();
    if (game == 0) {
        const LocalServer server(m_folder);
        process = server.ProcessId();
        if (write(toTest[1], &process, sizeof process) > 0) pause();
        _exit(1);
    }
    ASSERT_EQ(read(toTest[0], &process, sizeof process), static_cast<ssize_t>(sizeof process));
    EXPECT_TRUE(IsRunning(process));
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    EXPECT_TRUE(WaitUntil([&] { return !IsRunning(process); }));
    close(toTest[0]);
    close(toTest[1]);
}

TEST_F(LocalServerTest, TheRealTimeChannelAnswers) {
    struct Listener : Object {
        void OnFrame(const Bytes& frame) { m_frame = frame; }
        Bytes m_frame;
    };
    const LocalServer server(m_folder);
    const Ref<Listener> listener = New<Listener>();
    Ref<Engine::WebSocket> socket =
        New<Engine::WebSocket>("ws" + server.Address().substr(4) + "/connection/websocket");
    socket->m_binaryReceived = {listener.Get(), &Listener::OnFrame};
    const auto update = [&](auto condition) {
        return WaitUntil([&] {
            socket->Update();
            return condition();
        });
    };
    ASSERT_TRUE(update([&] { return socket->IsOpen(); }));
    // To connect (1) and to ping (2): each with its length, an id, a method and parameters.
    socket->SendBinary({5, 8, 1, 0x1a, 1, 0, 4, 8, 2, 16, 7});
    ASSERT_TRUE(update([&] { return !listener->m_frame.empty(); }));
    // The token is good for a day, and the second answer is an empty one.
    const Bytes expected = {8, 8, 1, 0x1a, 4, 32, 0x80, 0xa3, 5, 2, 8, 2};
    EXPECT_EQ(HexText(listener->m_frame), HexText(expected));
}

}  // namespace
}  // namespace Backend
