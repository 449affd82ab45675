#include "backend/server/LocalServer.h"

#include <arpa/inet.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <tuple>

#include "Long.h"
#include "backend/Backend.h"
#include "backend/server/Server.h"
#include "base/Crypto.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "engine/Time.h"
#include "engine/WebRequest.h"
#include "engine/WebSocket.h"
#include "net/Realtime.h"
#include "support/KeptAccount.h"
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

    static int PortOf(const LocalServer& server) {
        return ParseInt32(Split(server.Address(), ':').back()).value();
    }
    static int Connect(const LocalServer& server) {
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<uint16_t>(PortOf(server)));
        const int connection = socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(connect(connection, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        return connection;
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

TEST_F(LocalServerTest, TellsPeopleItsOptions) {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
    for (const auto& [options, code, isAnswer] : {std::tuple{"--help", 0, true},
                                                  {"--port 0 --help", 0, true},
                                                  {"--prot 80", 2, false},
                                                  {"--port", 2, false}}) {
        FILE* output = popen(("'" + program + "/varnhold-backend' " + options + " 2>/dev/null").c_str(), "r");
        char text[2000] = {};
        std::fread(text, 1, sizeof text - 1, output);
        EXPECT_EQ(std::string(text).find("--port N") != std::string::npos, isAnswer) << options;
        EXPECT_EQ(WEXITSTATUS(pclose(output)), code) << options;
    }
}

/// Friends on other machines go on with the address by which they came.
TEST_F(LocalServerTest, OtherMachinesComeInWhenItIsTold) {
    const std::string program =
        std::filesystem::read_symlink("/proc/self/exe").replace_filename("varnhold-backend").string();
    const std::string target = "/v2/auth/login?ts=1";
    const Bytes body = WriteBson({{"name", "Ada"}, {"locale", "en-US"}});
    for (const bool isTold : {false, true}) {
        const std::string options = " --data '" + m_folder + (isTold ? "' --address 0.0.0.0" : "'");
        FILE* output = popen(("echo $$; exec '" + program + "'" + options).c_str(), "r");
        int process = 0, port = 0;
        ASSERT_EQ(std::fscanf(output, "%d %d", &process, &port), 2);
        const std::string address = "127.0.0.2:" + std::to_string(port);
        const Ref<Engine::WebRequest> login =
            New<Engine::WebRequest>("http://" + address + target, "POST", body);
        login->SetHeader("PLAY_HASH", Corbeline::HashGenerator::GenerateHash(target, body));
        login->Send();
        EXPECT_TRUE(WaitUntil([&] { return login->IsDone(); }));
        const Document player = ReadBson(login->Body()).value_or(Document());
        EXPECT_EQ(player["realtimeConfig"]["messagingUrl"].AsText(),
                  isTold ? "ws://" + address + "/connection/websocket" : "");
        kill(process, SIGTERM);
        EXPECT_EQ(pclose(output), 0);
    }
}

/// Else another user of the machine could take it, and the game would send its key there.
TEST_F(LocalServerTest, ItsPortIsNeverFree) {
    LocalServer server(m_folder);
    const std::string address = server.Address(), key = server.Key();
    kill(server.ProcessId(), SIGKILL);
    WaitUntil([&] { return !IsRunning(server.ProcessId()); });
    EXPECT_THROW(close(Listen(PortOf(server))), std::runtime_error);
    EXPECT_TRUE(server.KeepRunning());
    EXPECT_EQ(server.Address(), address);
    EXPECT_NE(server.Key(), key) << "somebody may have learnt it";
}

TEST_F(LocalServerTest, ItOutlivesItsFolder) {
    LocalServer server(m_folder);
    const Document who = {{"name", "Ada"}, {"locale", "en-US"}};
    const Document player = Post(server, "/v2/auth/login?ts=1", who);
    Engine::Files::DeleteFolder(m_folder);
    EXPECT_EQ(Post(server, "/v2/auth/login?ts=2", who)["playerId"], player["playerId"]);
    EXPECT_EQ(ReadAccount(m_folder)->player->name, "Ada");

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

TEST_F(LocalServerTest, LiveConnectionsEndWhenNobodyIsThere) {
    const int listening = Listen(0);
    const pid_t process = fork();
    if (process == 0) {
        Server::s_longestSilence = std::chrono::seconds(4);
        Restart();
        Server(*m_service, listening).Run(false);
        _exit(0);
    }
    sockaddr_in address = {};
    socklen_t size = sizeof address;
    getsockname(listening, reinterpret_cast<sockaddr*>(&address), &size);
    const int gone = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(connect(gone, reinterpret_cast<sockaddr*>(&address), size), 0);
    const std::string greeting =
        "GET / HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n";
    ASSERT_EQ(write(gone, greeting.data(), greeting.size()), std::ssize(greeting));
    const Ref<Engine::WebSocket> there =
        New<Engine::WebSocket>("ws://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/");
    char answer[1000];
    const auto hasEnded = [&] {
        there->Update();
        return recv(gone, answer, sizeof answer, MSG_DONTWAIT) == 0;
    };
    EXPECT_TRUE(WaitUntil(hasEnded, 30));  // the server has yet to start
    EXPECT_TRUE(there->IsOpen());
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
    close(gone);
    close(listening);
}

/// Friends may have slow lines.
TEST_F(LocalServerTest, LongAnswersArePacked) {
    const LocalServer server(m_folder);
    m_session = Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}})["sessionId"].AsText();
    for (const std::string target : {"/files/en-US.i18n", "/v1/meta?ts=2"}) {
        const auto fetch = [&](const char* encodings) {
            Ref<Engine::WebRequest> request = New<Engine::WebRequest>(server.Address() + target);
            request->SetHeader("Accept-Encoding", encodings);
            request->SetHeader("PLAY_HASH", Corbeline::HashGenerator::GenerateHash(target, {}));
            request->SetHeader("SESSION_ID", m_session);
            request->SetHeader("SERVER_KEY", server.Key());
            request->Send();
            EXPECT_TRUE(WaitUntil([&] { return request->IsDone(); }));
            return request;
        };
        const Ref<Engine::WebRequest> plain = fetch("identity"), packed = fetch("gzip, identity");
        EXPECT_GT(plain->Body().size(), 50'000u) << target;
        EXPECT_EQ(packed->Body(), plain->Body()) << target;
        EXPECT_EQ(packed->Header("play_hash"), plain->Header("play_hash")) << target;
        EXPECT_LT(packed->DownloadedBytes(), plain->DownloadedBytes() / 2) << target;
    }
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

TEST_F(LocalServerTest, AFullDiskIsToldAndCostsNothing) {
    const LocalServer server(m_folder);
    const Document who = {{"name", "Ada"}, {"locale", "en-US"}};
    const Document player = Post(server, "/v2/auth/login?ts=1", who);
    m_session = player["sessionId"].AsText();
    const auto limit = [&](rlim_t size) {
        const rlimit files{size, RLIM_INFINITY};
        ASSERT_EQ(prlimit(server.ProcessId(), RLIMIT_FSIZE, &files, nullptr), 0);
    };
    limit(10'000);
    const std::string purchase = "/v4/shop/purchase?ts=2&itemId=recruitersBundle";
    const Ref<Engine::WebRequest> refused = Send(server, purchase, Document::Fields());
    EXPECT_TRUE(WaitUntil([&] { return refused->IsDone(); }));
    EXPECT_EQ(refused->Status(), 500);
    EXPECT_EQ(refused->Header("play_error"), "STORAGE_FULL");
    limit(RLIM_INFINITY);
    const Document has = Post(server, purchase, Document::Fields())["resources"];
    EXPECT_EQ(has["gems"].AsInt32(), player["resources"]["gems"].AsInt32() - 120);
}

TEST_F(LocalServerTest, IdleConnectionsMakeRoom) {
    const LocalServer server(m_folder);
    const rlimit files{100, 100};
    ASSERT_EQ(prlimit(server.ProcessId(), RLIMIT_NOFILE, &files, nullptr), 0);
    std::vector<int> idle;
    for (int i = 0; i < 150; ++i)
        idle.push_back(Connect(server));
    EXPECT_EQ(Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}, {"locale", "en-US"}})["name"].AsText(),
              "Ada");
    std::ranges::for_each(idle, &close);
}

TEST_F(LocalServerTest, ItRestsWhileNobodyCanComeIn) {
    const LocalServer server(m_folder);
    const Document who = {{"name", "Ada"}, {"locale", "en-US"}};
    Post(server, "/v2/auth/login?ts=1", who);
    const auto limit = [&](rlim_t count) {
        const rlimit files{count, 100};
        ASSERT_EQ(prlimit(server.ProcessId(), RLIMIT_NOFILE, &files, nullptr), 0);
    };
    const auto hundredthsUsed = [&] {
        std::ifstream status("/proc/" + std::to_string(server.ProcessId()) + "/stat");
        std::string ignored;
        for (int i = 0; i < 13; ++i)
            status >> ignored;
        int own = 0, systems = 0;
        status >> own >> systems;
        return own + systems;
    };
    limit(3);
    const int visitor = Connect(server), before = hundredthsUsed();
    usleep(500'000);
    EXPECT_LT(hundredthsUsed() - before, 10);
    limit(100);
    Post(server, "/v2/auth/login?ts=2", who);
    close(visitor);
}

TEST_F(LocalServerTest, OnlyItsGameFillsItsMemory) {
    constexpr int kStrangers = 15;
    constexpr size_t kLarge = 15'000'000, kLittle = 60'000'000;
    const LocalServer server(m_folder);
    const auto memory = [&] {
        size_t all = 0, used = 0;
        std::ifstream("/proc/" + std::to_string(server.ProcessId()) + "/statm") >> all >> used;
        return used * static_cast<size_t>(sysconf(_SC_PAGESIZE));
    };
    const size_t before = memory();
    const std::string text =
        "POST /v2/auth/login HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(kLarge + 1) +
        "\r\n\r\n" + std::string(kLarge, 'x');
    std::vector<int> strangers;
    for (int i = 0; i < kStrangers; ++i) {
        strangers.push_back(Connect(server));
        size_t sent = 0;
        for (ssize_t count = 1; count > 0 && sent < text.size(); sent += static_cast<size_t>(count))
            count = std::max<ssize_t>(
                send(strangers.back(), text.data() + sent, text.size() - sent, MSG_NOSIGNAL), 0);
    }
    EXPECT_LT(memory(), before + kLittle);

    m_session =
        Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}, {"locale", "en-US"}})["sessionId"].AsText();
    Post(server, "/v1/player/updateStreak?ts=2", {{"large", std::string(kLarge, 'x')}});
    std::ranges::for_each(strangers, &close);
}

TEST_F(LocalServerTest, OtherPagesAndProgramsGetNothing) {
    const LocalServer server(m_folder);
    const std::string target = "/v2/auth/login?ts=1";
    const Bytes body = WriteBson({{"name", "Ada"}, {"locale", "en-US"}});
    const auto login = [&](const std::string& key, const std::string& origin) {
        const Ref<Engine::WebRequest> request =
            New<Engine::WebRequest>(server.Address() + target, "POST", body);
        request->SetHeader("PLAY_HASH", Corbeline::HashGenerator::GenerateHash(target, body));
        if (!key.empty()) request->SetHeader("SERVER_KEY", key);
        if (!origin.empty()) request->SetHeader("Origin", origin);
        request->Send();
        EXPECT_TRUE(WaitUntil([&] { return request->IsDone(); }));
        return std::to_string(request->Status()) + " " + std::string(request->Header("play_error"));
    };
    EXPECT_EQ(login("", ""), "200 SESSION_ERROR");
    EXPECT_EQ(login("guessed", ""), "0 ");
    EXPECT_EQ(login(server.Key(), "http://evil.example"), "403 ");
    EXPECT_EQ(login(server.Key(), server.Address()), "200 ");
    struct stat file = {};
    ASSERT_EQ(stat((m_folder + "/realm.db").c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & (S_IRWXG | S_IRWXO), 0u) << "others can read it";
}

TEST_F(LocalServerTest, KilledBetweenRequestAndAnswerItPaysOnce) {
    constexpr int kPile = 300;
    {
        const LocalServer server(m_folder);
        m_session =
            Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}, {"locale", "en-US"}})["sessionId"].AsText();
    }
    KeptAccount(m_folder)->player->goldPile = kPile;
    const int coins = ReadAccount(m_folder)->player->resources->coins;
    Random chance(1);
    const int lives = WholeOrShort(200, 8);
    for (int life = 0; life < lives; ++life) {
        const std::string target = "/v2/inventory/claimGold?amount=1&ts=" + std::to_string(life);
        {
            const LocalServer server(m_folder);
            const Ref<Engine::WebRequest> request = Send(server, target, Document::Fields());
            usleep(static_cast<useconds_t>(chance.Range(0, 30'000)));
            kill(server.ProcessId(), SIGKILL);
        }
        Post(LocalServer(m_folder), target, Document::Fields());
        ASSERT_EQ(ReadAccount(m_folder)->player->resources->coins, coins + life + 1);
    }
}

/// Each message arrives once and in order, though the connection is lost among them.
TEST_F(LocalServerTest, ALostConnectionLosesNoMessages) {
    using Connection = Centrifugo::CentrifugoWebsocketProtobuf;
    struct Player : Object {
        void Hear(const Bytes& message) {
            const Document news = ReadBson(message).value();
            if (news["quest"].AsText() == "seasonWin") heard.push_back(news["currentAmount"].AsInt32());
        }
        std::vector<int> heard;
    };
    m_game = nullptr;
    const LocalServer server(m_folder);
    const Document player = Post(server, "/v2/auth/login?ts=1", {{"name", "Ada"}, {"locale", "en-US"}});
    m_session = player["sessionId"].AsText();
    const Document& config = player["realtimeConfig"];
    const Ref<Player> ada = New<Player>();
    const Ref<Connection> connection = New<Connection>(
        config["messagingUrl"].AsText(), config["messagingToken"].AsText(), Delegate<void()>(), 3600);
    const Ref<Centrifugo::Subscription> channel =
        New<Centrifugo::Subscription>(config["userChannel"].AsText());
    channel->PublicationEventByteArray = {ada.Get(), &Player::Hear};
    connection->Subscribe(channel);
    const auto wait = [&](auto condition) {
        return WaitUntil([&] {
            Engine::Time::Advance(0.01f);
            connection->Update();
            return condition();
        });
    };
    ASSERT_TRUE(wait([&] { return channel->ChannelStatus == Centrifugo::SubscriptionState::SUBSCRIBED; }));
    int time = 2;
    const auto target = [&](const char* path) {
        return path + ("?rollOffer=false&ts=" + std::to_string(time++));
    };
    for (int victory = 1; victory <= 10; ++victory) {
        const std::string id =
            Post(server, target("/v6/match/ranked"), Document::Fields())["match"]["id"].AsText();
        Post(server, target("/v7/match/ranked"),
             {
                 {"id", id},
                 {"playerValue", Sha256Hex(id + "1")},
                 {"opponentValue", Sha256Hex(id + "0")},
             });
        if (victory == 3) connection->Reconnect();
        if (victory != 6) continue;
        ASSERT_TRUE(wait([&] { return connection->m_status == Connection::Status::CONNECTED; }));
    }
    EXPECT_TRUE(wait([&] { return ada->heard.size() >= 10; }));
    EXPECT_EQ(ada->heard, (std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    connection->Destroy();
}

}  // namespace
}  // namespace Backend
