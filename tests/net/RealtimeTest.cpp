/*
 * Tests the realtime connection against a WebSocket server that speaks just enough of the protocol
 * to answer commands, keep a short history and fall silent. The test's thread updates the
 * connection and reads the listener's log, while Answer runs on the server's thread and is steered
 * through atomics. Time and network are kept apart: Pass lets the clock run, and WaitFor handles
 * traffic while the clock stands still. That is why delays can be checked to within a few frames
 * however slowly the machine runs. Callbacks add words to one log, which WaitForLog compares and
 * empties.
 */
#include "net/Realtime.h"

#include <google/protobuf/util/delimited_message_util.h>
#include <gtest/gtest.h>

#include <atomic>
#include <sstream>

#include "RealtimeMessages.pb.h"
#include "base/Crypto.h"
#include "data/RealTime.h"
#include "engine/Time.h"
#include "framework/Main.h"
#include "support/TestServer.h"

namespace Centrifugo {
namespace {

using namespace Messages;
using Connection = CentrifugoWebsocketProtobuf;
using Status = Connection::Status;
namespace util = google::protobuf::util;

// Each reply is preceded by its length, so several fit into one frame.
TestFrame FrameOf(const std::vector<Reply>& replies) {
    std::ostringstream stream;
    for (const Reply& reply : replies)
        util::SerializeDelimitedToOstream(reply, &stream);
    return {stream.str()};
}

std::vector<Command> CommandsIn(const TestFrame& frame) {
    google::protobuf::io::ArrayInputStream stream(frame.bytes.data(), static_cast<int>(frame.bytes.size()));
    std::vector<Command> commands;
    // Ends when no further command can be read. Clearing in between keeps a field that one command
    // lacks from being carried over from the one before.
    for (Command command; util::ParseDelimitedFromZeroCopyStream(&command, &stream, nullptr); command.Clear())
        commands.push_back(command);
    return commands;
}

Publication Message(uint32_t seq, const std::string& data) {
    Publication message;
    message.set_seq(seq);
    message.set_data(data);
    return message;
}

/// A connection to a server that keeps the last two messages. Time stands still unless the test lets it pass.
class RealtimeTest : public testing::Test {
  protected:
    void SetUp() override {
        Main::ResetClock();
        Main::SetEPOCHTime();
    }
    void TearDown() override {
        // Goes before the listener, as its delegates and those of its channels write there.
        if (m_connection) m_connection->Destroy();
        m_connection = nullptr;
        m_listener = nullptr;
        EndFrame();
        Main::ResetClock();
        Engine::Time::Reset();
    }

    struct Listener : Object {
        std::string log;
    };

    void Connect(const std::string& address) {
        m_connection =
            New<Connection>(address, "first token",
                            Delegate<void()>(m_listener, [this] { m_listener->log += "token?;"; }), 3600);
    }
    Subscription* Listen(const std::string& channel, bool asksForPresence = false) {
        auto* subscription = New<Subscription>(channel, asksForPresence);
        // The delegates below hold a copy of this function, since they are called long after
        // Listen has returned.
        const auto log = [this](const std::string& what) { m_listener->log += what + ";"; };
        subscription->Subscribed = {m_listener, [=] { log("subscribed"); }};
        subscription->Resubscribed = {m_listener, [=] { log("again"); }};
        subscription->Recover = {m_listener, [=] { log("lost"); }};
        subscription->Refused = {m_listener, [=] { log("refused"); }};
        subscription->JoinEvent = {m_listener, [=](const std::string& user) { log("+" + user); }};
        subscription->LeaveEvent = {m_listener, [=](const std::string& user) { log("-" + user); }};
        subscription->PresenceEvent = {
            m_listener, [=](const std::vector<std::string>& users) { log("with " + users.front()); }};
        subscription->PublicationEvent = {m_listener, [=](const std::string& text) { log(text); }};
        subscription->PublicationEventByteArray = {m_listener,
                                                   [=](const Bytes& bytes) { log(HexText(bytes)); }};
        m_connection->Subscribe(subscription);
        return subscription;
    }

    void Pass(double seconds) {
        // Sixty updates make a second. The half rounds to the nearest whole number, so 25.1
        // seconds give 1506 updates even if the product comes out a little low.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5); ++i) {
            Main::m_gameDeltaTime = Main::m_dt;
            Main::m_EPOCHSeconds += Main::m_dtD;
            Engine::Time::Advance(Main::m_dt);
            m_connection->Update();
        }
    }
    bool WaitFor(const std::function<bool()>& condition) {
        // With no time passing, the wait can't set off pings, time-outs or new attempts, however
        // long the server takes.
        Main::m_gameDeltaTime = 0;
        Engine::Time::Advance(0);
        return WaitUntil([&] {
            m_connection->Update();
            EndFrame();
            return condition();
        });
    }
    bool WaitForLog(const std::string& log) {
        // Waits for the length and then compares the text, so a wrong message fails at once with
        // both texts to see. The log is emptied either way.
        const bool isThere = WaitFor([&] { return m_listener->log.size() >= log.size(); });
        EXPECT_EQ(std::exchange(m_listener->log, {}), log);
        return isThere;
    }

    void Push(PushType type, const std::string& data) {
        Messages::Push push;
        push.set_type(type);
        push.set_channel("clan:7");
        push.set_data(data);
        Reply reply;
        // No id is set, as a push doesn't answer a command.
        reply.set_result(push.SerializeAsString());
        m_server.Send(FrameOf({reply}));
    }

    /// Until the server was asked whether it is there, and has answered.
    void PassAPing() {
        // Just past the 25 seconds after which the server is asked. Two frames are expected in
        // all, so this may be called only when exactly one was sent before.
        Pass(25.1);
        EXPECT_TRUE(WaitFor([&] { return m_server.Frames().size() == 2; }));
        // A message sent after the ping gives the connection something to wait for, so that it
        // reads its incoming traffic before the clock goes on.
        Push(PushType::PublicationPush, Message(4, "after it").SerializeAsString());
        WaitForLog("after it;");
    }

    /// On the server's thread.
    std::vector<TestFrame> Answer(const TestFrame& frame) {
        if (m_isSilent) {
            // Counting what was left unanswered lets a test know that the frame has arrived.
            ++m_unanswered;
            return {};
        }
        std::vector<Reply> replies;
        for (const Command& command : CommandsIn(frame)) {
            Reply& reply = replies.emplace_back();
            // Each command gets a reply with its own id. One whose method isn't handled below,
            // such as a ping, gets nothing but that id.
            reply.set_id(command.id());
            if (command.method() == MethodType::Connect || command.method() == MethodType::Refresh) {
                TokenResult result;
                result.set_ttl(static_cast<uint32_t>(m_tokenSeconds));
                reply.set_result(result.SerializeAsString());
            } else if (command.method() == MethodType::Subscribe && m_isClosed) {
                reply.mutable_error()->set_code(103);
            } else if (command.method() == MethodType::Subscribe) {
                ChannelRequest request;
                request.ParseFromString(command.params());
                SubscribeResult result;
                result.set_recoverable(true);
                result.set_seq(static_cast<uint32_t>(m_lastMessage));
                // Missed messages are given only if asked for and if there are at most two. From 4
                // to 6 it works, but from 6 to 9 three are missing and the history is too short.
                result.set_recovered(request.recover() && m_lastMessage - request.seq() <= 2);
                // Added from the newest to the oldest: a client that knows 4 gets 6 and then 5.
                // The connection has to turn them round, as the tests expect 5 first.
                for (int seq = m_lastMessage; result.recovered() && seq > int(request.seq()); --seq)
                    *result.add_publications() = Message(static_cast<uint32_t>(seq), std::to_string(seq));
                reply.set_result(result.SerializeAsString());
            } else if (command.method() == MethodType::Presence) {
                PresenceResult result;
                (*result.mutable_presence())["client"].set_user("Ada");
                reply.set_result(result.SerializeAsString());
            }
        }
        return replies.empty() ? std::vector<TestFrame>() : std::vector{FrameOf(replies)};
    }

    // Atomics, because tests change them while the server's thread reads them.
    std::atomic<int> m_tokenSeconds = 86400, m_lastMessage = 4;
    std::atomic<bool> m_isSilent = false, m_isClosed = false;
    std::atomic<int> m_unanswered = 0;
    // Follows the fields that Answer reads, so that it is gone before they are.
    TestServer m_server{{}, [this](const TestFrame& frame) { return Answer(frame); }};
    Ref<Connection> m_connection;
    Ref<Listener> m_listener = New<Listener>();
};

TEST_F(RealtimeTest, ChannelsHearWhatIsTold) {
    Connect(m_server.Address("/", "ws"));
    // A connection with no channel stays closed, even when a second goes by.
    Pass(1);
    EXPECT_EQ(m_connection->m_status, Status::DISCONNECTED) << "nobody listens";
    Listen("clan:7", true);
    WaitForLog("subscribed;with Ada;");
    ASSERT_EQ(m_server.Frames().size(), 1u);
    // Connecting, subscribing and asking who is present travel together in the first frame.
    EXPECT_EQ(CommandsIn(m_server.Frames()[0]).size(), 3u);

    // An object is passed on as text, while a string is taken as Base64: "AAEC" becomes the bytes
    // 00 01 02. A string that can't be decoded is dropped, so the log goes straight on to the
    // visitors.
    Push(PushType::PublicationPush, Message(5, "{\"text\":\"hello\"}").SerializeAsString());
    Push(PushType::PublicationPush, Message(6, "\"AAEC\"").SerializeAsString());
    Push(PushType::PublicationPush, Message(7, "\"no Base64\"").SerializeAsString());
    Visit visit;
    visit.mutable_info()->set_user("Bo");
    Push(PushType::JoinPush, visit.SerializeAsString());
    Push(PushType::LeavePush, visit.SerializeAsString());
    WaitForLog("{\"text\":\"hello\"};000102;+Bo;-Bo;");

    // Giving up the last channel closes the connection. Two seconds are longer than the first
    // delay before a new attempt, so it would show if one were made.
    m_connection->Unsubscribe("clan:7");
    EXPECT_TRUE(WaitFor([&] { return m_connection->m_status == Status::DISCONNECTED; }));
    Pass(2);
    EXPECT_EQ(m_connection->m_status, Status::DISCONNECTED);
}

TEST_F(RealtimeTest, ALostConnectionComesBackWithWhatWasMissed) {
    Connect(m_server.Address("/", "ws"));
    Listen("clan:7");
    WaitForLog("subscribed;");
    const auto lose = [&](int messagesMeanwhile) {
        m_lastMessage += messagesMeanwhile;
        m_server.BreakSockets();
        EXPECT_TRUE(WaitFor([&] { return m_connection->m_status == Status::DISCONNECTED; }));
        // The first new attempt comes after a second, so this is just enough to start it.
        Pass(1.1);
    };
    // From 4 to 6: both missed messages are told before the channel reports that it is back.
    lose(2);
    WaitForLog("5;6;again;");
    lose(0);
    WaitForLog("again;");
    // From 6 to 9 is one more than the server keeps, so the channel is told of the loss instead of
    // getting the messages.
    lose(3);
    WaitForLog("lost;again;");
    m_isClosed = true;  // to this player
    lose(0);
    WaitForLog("refused;");
}

TEST_F(RealtimeTest, AnAddressWithoutAServerIsTriedLessAndLess) {
    std::string nobody;
    {
        // Lives only long enough to provide an address, at which nobody listens afterwards.
        const TestServer gone;
        nobody = gone.Address("/", "ws");
    }
    for (const std::string& address : {nobody, std::string()}) {
        Connect(address);
        Listen("clan:7");
        // A single update, which starts the first attempt.
        Pass(Main::m_dt);
        // The wait grows with each failure and stays at 15 seconds. An address that is empty must
        // behave the same as one where nobody answers.
        for (const double delay : {1, 5, 10, 15, 15}) {
            EXPECT_EQ(m_connection->m_status, Status::CONNECTING);
            EXPECT_TRUE(WaitFor([&] { return m_connection->m_status == Status::DISCONNECTED; }));
            int frames = 0;
            // Counts the frames until the next attempt. The limit of 1200, or 20 seconds, lies
            // above the longest delay, so the loop ends even if no attempt comes.
            for (; m_connection->m_status == Status::DISCONNECTED && frames < 1200; ++frames)
                Pass(Main::m_dt);
            EXPECT_NEAR(frames, delay * 60, 3);
        }
        m_connection->Destroy();
    }
}

TEST_F(RealtimeTest, AServerThatFallsSilentCountsAsLost) {
    Connect(m_server.Address("/", "ws"));
    Listen("clan:7");
    WaitForLog("subscribed;");
    PassAPing();
    m_isSilent = true;
    // The next ping falls due at 25 seconds and stays unanswered.
    Pass(25.1);
    EXPECT_TRUE(WaitFor([&] { return m_unanswered == 1; }));
    // An answer may take five seconds: after about 4.6 the connection still holds, and after 5.6
    // it is given up.
    Pass(4.5);
    EXPECT_EQ(m_connection->m_status, Status::CONNECTED);
    Pass(1);
    EXPECT_EQ(m_connection->m_status, Status::DISCONNECTED);

    // It takes the connection, but never says more.
    Pass(1.1);
    // The second unanswered frame is the one sent on connecting again, so the status can't get
    // past CONNECTING.
    EXPECT_TRUE(WaitFor([&] { return m_unanswered == 2; }));
    EXPECT_EQ(m_connection->m_status, Status::CONNECTING);
    m_isSilent = false;
    // The limit of five seconds holds for connecting too.
    Pass(5.1);
    EXPECT_EQ(m_connection->m_status, Status::DISCONNECTED);
    // This was the second failure in a row, so the delay is now five seconds instead of one.
    Pass(5.1);
    WaitForLog("again;");
}

TEST_F(RealtimeTest, ANewTokenIsAskedForInTime) {
    // 3000 seconds are fewer than the 3600 passed in Connect, so a new token is asked for right
    // after connecting. The 86400 of the other tests doesn't lead to that.
    m_tokenSeconds = 3000;
    Connect(m_server.Address("/", "ws"));
    Listen("clan:7");
    WaitForLog("subscribed;token?;");
    PassAPing();
    // A request for a token that nobody meets is repeated after 30 seconds: 25.1 + 4 = 29.1 is too
    // early, and one second more is enough.
    Pass(4);
    EXPECT_EQ(m_listener->log, "");
    Pass(1);
    EXPECT_EQ(std::exchange(m_listener->log, {}), "token?;");
    m_tokenSeconds = 86400;
    m_connection->RefreshToken("second token");
    // The third frame, after those for connecting and for the ping, carries the new token.
    EXPECT_TRUE(WaitFor([&] { return m_server.Frames().size() == 3; }));
    const Command refresh = CommandsIn(m_server.Frames().back()).at(0);
    EXPECT_EQ(refresh.method(), MethodType::Refresh);
    EXPECT_NE(refresh.params().find("second token"), std::string::npos);
}

TEST_F(RealtimeTest, ThePlayersChannelGivesMessages) {
    using namespace Brindlemark;
    Connect(m_server.Address("/", "ws"));
    Data::RealtimeConfig config;
    config.userChannel = "clan:7";
    const Ref<UserRealtimeChannel> channel = New<UserRealtimeChannel>(
        config, m_connection.Get(),
        UserRealtimeChannel::Callback(m_listener, [this](Data::UserChannelMessage* message) {
            const auto* quest = dynamic_cast<Data::QuestRealTimeUpdatePackage*>(message);
            m_listener->log += quest ? quest->quest + ";" : "other;";
        }));
    EXPECT_TRUE(WaitFor([&] { return m_connection->m_status == Status::CONNECTED; }));
    const auto send = [this](const Bytes& bytes) {
        // Wrapped in quotes, the Base64 text is a JSON string, the form that the connection
        // decodes to bytes.
        Push(PushType::PublicationPush, Message(5, '"' + Base64Encode(bytes) + '"').SerializeAsString());
    };
    Data::QuestRealTimeUpdatePackage progress;
    progress.type = Data::UserChannelMessage::MessageType::questSystemUpdate;
    progress.quest = "kill";
    // Neither bytes that aren't a document nor a document that isn't a message may reach the
    // callback. Only the third is delivered.
    send({1, 2, 3});
    send(config.ToBSON());
    send(progress.ToBSON());
    WaitForLog("kill;");
    channel->UnSubscribe();
    // Another channel keeps the connection open, which would otherwise close with its last one.
    // What is sent next still goes to clan:7 and must not be heard any more.
    Listen("clan:8");
    WaitForLog("subscribed;");
    send(progress.ToBSON());
    Pass(0.5);
    EXPECT_EQ(m_listener->log, "");
}

}  // namespace
}  // namespace Centrifugo
