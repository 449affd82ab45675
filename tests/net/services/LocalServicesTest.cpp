#include "Long.h"
#include "engine/Platform.h"
#include "net/Net.h"
#include "net/services/LocalSocial.h"
#include "net/services/LocalSupport.h"
#include "support/Damage.h"

namespace Corbeline {
namespace {

/// Services that the game's server plays, as the game sees them.
class LocalServices : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        UseServer(m_server);
        m_social.Initialize("", {});
        m_support.Install("", "",
                          {m_listener, [this](const std::string&, const OrderedMap<std::string, Any>& data) {
                               m_unread = data.At("count").Get<int64_t>();
                           }});
    }
    void TearDown() override {
        Engine::Platform::SetAddressOpener(nullptr);
        NetTest::TearDown();
    }

    std::string Wait() {
        StepUntil([this] {
            m_nearEnd.Update();
            return !m_listener->m_log.empty();
        });
        return std::exchange(m_listener->m_log, "");
    }
    std::string LogIn() {
        m_social.LogIn({"user_friends"},
                       {m_listener, [this](bool success) { m_listener->m_log += success ? "in" : "out"; }});
        return Wait();
    }
    std::string Get(const std::string& path) {
        m_social.Get(path, {m_listener,
                            [this](const std::string* json) { m_listener->m_log += json ? *json : "none"; }});
        return Wait();
    }

    /// What the server answers next. Its thread reads it.
    std::mutex m_lock;
    TestAnswer m_answer;
    void Answer(const std::string& json, const std::string& error = {}) {
        const std::scoped_lock guard(m_lock);
        m_answer = {.body = json,
                    .headers = {{"play_status", error.empty() ? "OK" : "ERROR"}, {"play_error", error}}};
    }
    TestServer m_server{[this](const TestRequest&) {
        const std::scoped_lock guard(m_lock);
        return m_answer;
    }};
    int64_t m_unread = 0;
    NearEnd m_nearEnd;
    LocalSocial m_social{m_nearEnd};
    LocalSupport m_support{m_nearEnd};
};

TEST_F(LocalServices, PlayersStayLoggedInUntilTheyAreRefused) {
    Answer("", "LOGIN_REFUSED");
    EXPECT_EQ(LogIn(), "out");
    EXPECT_FALSE(m_social.IsLoggedIn());
    Answer(R"({"token":"a b"})");
    EXPECT_EQ(LogIn(), "in");
    EXPECT_EQ(m_server.Requests().back().body, R"({"permissions":["user_friends"]})");
    Answer(R"({"id":"7"})");
    EXPECT_EQ(Get("/me?fields=id,permissions"), R"({"id":"7"})");
    EXPECT_TRUE(m_server.Requests().back().target.starts_with("/social/graph/me?ts="));
    EXPECT_TRUE(m_server.Requests().back().target.ends_with("&token=a%20b"));
    {
        const std::scoped_lock guard(m_lock);
        m_answer = {.status = 0};
    }
    EXPECT_EQ(Get("/me"), "none");
    EXPECT_TRUE(m_social.IsLoggedIn()) << "the server may come back";
    Answer("", "TOKEN_ERROR");
    EXPECT_EQ(Get("/me"), "none");
    EXPECT_FALSE(m_social.IsLoggedIn());
    EXPECT_FALSE(Popup()) << "what fails elsewhere is no failure of the game";
}

TEST_F(LocalServices, DamagedAnswersHarmNobody) {
    static int s_opened;
    s_opened = 0;
    Engine::Platform::SetAddressOpener([](const std::string&) { return ++s_opened > 0; });
    const std::string sound = R"({"token":"t","id":"7","count":3,"page":"http://a/b"})";
    Random random(1);
    for (int i = 0; i < WholeOrShort(1000, 50); ++i) {
        Answer(std::string(AsText(Damaged(AsBytes(sound), random))));
        LogIn();
        Get("/me");
        m_support.OpenQuestions({{"PlayerTag", "A"}});
        m_support.RequestUnreadCount();
    }
    Answer(sound);
    EXPECT_EQ(LogIn(), "in");
    s_opened = 0;
    m_support.OpenQuestions({{"PlayerTag", "A"}});
    m_support.RequestUnreadCount();
    EXPECT_TRUE(StepUntil([&] {
        m_nearEnd.Update();
        return s_opened > 0 && m_unread == 3;
    }));
}

}  // namespace
}  // namespace Corbeline
