/*
 * Checks how push messages and customer support reach the player, with small recorders in place of
 * the services. TestPush keeps the receiver it is given, so a test can deliver messages whenever
 * it likes, and Screen writes down what would be shown. Registration goes over HTTP to a test
 * server, whose last request tells which tokens were sent. The support test needs no server: it
 * moves the clock by hand and counts how often unread answers are asked for.
 */
#include "net/PushNotificationManager.h"

#include "base/Guard.h"
#include "engine/Sdk.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "net/Net.h"
#include "net/SupportManager.h"

namespace Corbeline {
namespace {

using Engine::PushMessage;

struct TestPush final : Engine::Push {
    void Check(const Delegate<void(const std::string& problem)>& done) override { done(""); }
    void Start(const Delegate<void(const std::string& token)>& tokenReceived,
               const Delegate<void(const PushMessage& message)>& messageReceived) override {
        m_receive = messageReceived;
        // The token comes while Start is still running, so the receiver is stored first.
        tokenReceived(m_token);
    }
    std::string m_token = "first";
    Delegate<void(const PushMessage& message)> m_receive;
};

struct Screen final : Engine::Notifications {
    void CreateChannel(const std::string& id, const std::string&, const std::string&,
                       int importance) override {
        m_text += id + " " + std::to_string(importance) + ";";
    }
    void ShowNotification(const std::string& channel, const PushMessage& message,
                          const Delegate<void()>&) override {
        m_text += channel + ": " + message.title + ";";
    }
    std::string m_text;
};

struct Witness : Object {
    // Expects each message to have a "clan" entry, whose value tells the messages apart.
    void OnMessage(const Any& data) { m_seen += data.As<MessageReceivedData>()->data.At("clan") + ";"; }
    std::string m_seen;
};

class PushNotifications : public NetTest {
  protected:
    /// What the server was told.
    std::string Register() {
        // Counted before the start, so the wait below isn't satisfied by the request of an earlier
        // registration. It also waits until no request is live, so the next registration begins
        // with none under way.
        const size_t known = m_server.Requests().size();
        PushNotificationManager::Initialize();
        StepUntil([&] { return m_server.Requests().size() > known && HttpS::LiveComponents().empty(); });
        return WriteJson(ReadBson(AsBytes(m_server.Requests().back().body)).value());
    }

    TestServer m_server{
        [](const TestRequest& request) { return Signed(request, std::string("\5\0\0\0\0", 5)); }};
    TestPush m_push;
    Screen m_screen;
    // These follow the recorders they point to, so they are destroyed before them.
    const ScopedValue<Engine::Push*> m_replacedPush{Engine::Sdk::push, &m_push};
    const ScopedValue<Engine::Notifications*> m_replacedScreen{Engine::Sdk::notifications, &m_screen};
};

TEST_F(PushNotifications, BelongToTheLastToken) {
    UseServer(m_server);
    EXPECT_EQ(Register(), R"({"token":"first"})");
    // The channels are set up at the first start, and foreground is the one with the higher
    // importance.
    EXPECT_EQ(std::exchange(m_screen.m_text, ""),
              "wagon 2;donationRequest 2;resource 2;foreground 4;server 2;");
    m_push.m_token = "second";
    EXPECT_EQ(Register(), R"({"token":"second","oldToken":"first"})");
    // The old token is the one sent last time, even when it hasn't changed.
    EXPECT_EQ(Register(), R"({"token":"second","oldToken":"second"})");
}

TEST_F(PushNotifications, ShowInTheGameOnlyWhatAsksForIt) {
    UseServer(m_server);
    Register();
    m_screen.m_text.clear();
    const Ref<Witness> witness = New<Witness>();
    EventS::SubscribeToEvent(EntityManager::AddEntity(), PushNotificationManager::EVENT_SOURCE,
                             PushNotificationManager::MESSAGE_RECEIVED, {witness, &Witness::OnMessage});
    // Only the second message is shown: the first lacks the foreground key, and the third was
    // already opened. The key's presence counts, as its value is empty here.
    m_push.m_receive({.data = {{"clan", "7"}}, .title = "Quiet"});
    m_push.m_receive({.data = {{"clan", "8"}, {"foreground", ""}}, .title = "Loud"});
    m_push.m_receive({.opened = true, .data = {{"clan", "9"}, {"foreground", ""}}, .title = "Opened"});
    Step(2);
    EXPECT_EQ(m_screen.m_text, "foreground: Loud;");
    // Only the opened message is told as an event.
    EXPECT_EQ(witness->m_seen, "9;");
}

struct Support final : Engine::CustomerSupport {
    void Install(const std::string&, const std::string&,
                 const Delegate<void(const std::string& event, const OrderedMap<std::string, Any>& data)>&
                     happened) override {
        m_happened = happened;
    }
    void RequestUnreadCount() override { ++m_questions; }
    void OpenQuestions(const Engine::SdkParameters& metadata) override {
        m_opened += metadata.At("PlayerTag");
    }
    Delegate<void(const std::string& event, const OrderedMap<std::string, Any>& data)> m_happened;
    int m_questions = 0;
    std::string m_opened;
};

TEST(SupportManagerTest, AsksNowAndThenWhetherAnAnswerWaits) {
    Support support;
    const ScopedValue<Engine::CustomerSupport*> replaced(Engine::Sdk::support, &support);
    const auto pass = [](int seconds) {
        // Ten updates of 0.1 make a second, so pass(4) runs 40 of them.
        for (int i = 0; i < 10 * seconds; ++i) {
            Engine::Time::Advance(0.1f);
            SupportManager::Update();
        }
    };
    SupportManager::Initialize("", "");
    pass(100);
    EXPECT_EQ(support.m_questions, 0) << "nobody has logged in";
    // From here on questions are asked. Until then even 100 seconds brought none.
    SupportManager::SetUser("p-1", "Ada");
    SupportManager::AddCustomMetadata("PlayerTag", "ADA7");
    pass(4);
    EXPECT_EQ(support.m_questions, 0);
    pass(2);
    // The first question falls between the fourth and the sixth second after the user is known,
    // and a further minute brings only two more.
    EXPECT_EQ(support.m_questions, 1);
    pass(60);
    EXPECT_EQ(support.m_questions, 3);
    support.m_happened("receivedUnreadMessageCount", {{"count", int64_t{3}}});
    // An event without a count must be bearable, and it must not take back the notice that the
    // count of 3 has given.
    support.m_happened("receivedUnreadMessageCount", {});
    pass(1);
    EXPECT_TRUE(SupportManager::m_showNotification);
    SupportManager::Open();
    // The metadata added earlier is handed over when the questions open, and opening them also
    // clears the notice by the next second.
    EXPECT_EQ(support.m_opened, "ADA7");
    pass(1);
    EXPECT_FALSE(SupportManager::m_showNotification);
    SupportManager::Shutdown();
    // This test has no fixture, so it puts the clock back itself for the tests that follow.
    Engine::Time::Reset();
    EndFrame();
}

}  // namespace
}  // namespace Corbeline
