#include "net/services/BusNotifications.h"

#include <gtest/gtest.h>

#include <sstream>

#include "net/services/TestDesktop.h"
#include "support/Damage.h"
#include "support/LogReader.h"

namespace Corbeline {
namespace {

class BusNotificationsTest : public testing::Test {
  protected:
    void TearDown() override { EndFrame(); }

    void Talk() {
        for (int i = 0; i < 10; ++i) {
            m_notifications.Update();
            m_desktop.Update();
        }
    }
    void Show(const std::string& tag, const std::string& title, const std::string& channel = "foreground") {
        m_notifications.ShowNotification(channel, {.title = title, .text = "a < b & c", .tag = tag},
                                         {m_player, [this, title] { m_clicked += title + ";"; }});
    }
    std::string Shown() const {
        std::ostringstream shown;
        for (const TestDesktop::Notice& notice : m_desktop.m_notices)
            shown << notice.title << ";";
        return shown.str();
    }

    TestDesktop m_desktop;
    BusNotifications m_notifications{m_desktop.Socket()};
    const Ref<Object> m_player = New<Object>();
    std::string m_clicked;
};

TEST_F(BusNotificationsTest, TheLastOneOfATagStaysAndOpensTheGame) {
    Show("gold", "Gold");
    Show("chest", "One chest");
    Show("chest", "Two chests");  // the desktop hasn't answered yet
    Talk();
    EXPECT_EQ(Shown(), "Gold;Two chests;");
    Show("chest", "\xff");
    Show("chest", "Three chests");
    Talk();
    EXPECT_EQ(Shown(), "Gold;Three chests;");
    EXPECT_EQ(m_desktop.m_notices.back().text, "a &lt; b &amp; c");

    m_desktop.Click(1000);  // another program's
    m_desktop.Click(m_desktop.m_notices.back().id);
    m_desktop.Click(m_desktop.m_notices.back().id);
    Talk();
    EXPECT_EQ(m_clicked, "Three chests;");
    m_desktop.Dismiss(m_desktop.m_notices.front().id);
    Talk();
    m_desktop.Click(m_desktop.m_notices.front().id);
    Talk();
    EXPECT_EQ(m_clicked, "Three chests;");
}

TEST_F(BusNotificationsTest, ChannelsSayHowUrgentTheyAre) {
    m_notifications.CreateChannel("wagon", "Wagons", "", 2);
    m_notifications.CreateChannel("foreground", "In game", "", 4);
    m_notifications.ShowNotification("wagon", {.title = "Chest", .tag = "a", .secondsToLive = 30}, {});
    m_notifications.ShowNotification("foreground", {.title = "Hello", .tag = "b"}, {});
    Talk();
    ASSERT_EQ(Shown(), "Chest;Hello;");
    EXPECT_EQ(m_desktop.m_notices[0].urgency, 0);
    EXPECT_EQ(m_desktop.m_notices[0].milliseconds, 30'000);
    EXPECT_EQ(m_desktop.m_notices[1].urgency, 1);
    EXPECT_EQ(m_desktop.m_notices[1].milliseconds, -1);
}

TEST_F(BusNotificationsTest, AllOfThemGoTogether) {
    Show("gold", "Gold");
    Talk();
    Show("chest", "Chest");
    m_notifications.ClearNotifications();  // one isn't there yet
    Talk();
    EXPECT_EQ(Shown(), "");
    Show("chest", "Another chest");
    Talk();
    EXPECT_EQ(Shown(), "Another chest;");
}

TEST_F(BusNotificationsTest, DesktopsMayRefuseAndGo) {
    const LogReader log;
    m_desktop.m_isRefusing = true;
    for (const char* tag : {"a", "b"})
        Show(tag, tag);
    Talk();
    EXPECT_EQ(log.Text(), "The desktop shows no notifications\n");
    m_desktop.m_isRefusing = false;
    Show("a", "Again");
    Talk();
    EXPECT_EQ(Shown(), "Again;");
    m_desktop.Close();
    m_notifications.Update();
    m_notifications.ClearNotifications();
    m_notifications.Update();
}

TEST(BusNotifications, SayOnceThatThereIsNoDesktop) {
    const char* address = getenv("DBUS_SESSION_BUS_ADDRESS");
    const std::string before = address ? address : "";
    setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere/bus", 1);
    const LogReader log;
    BusNotifications notifications;
    for (const char* tag : {"a", "b"})
        notifications.ShowNotification("", {.title = "Chest", .tag = tag}, {});
    notifications.Update();
    notifications.ClearNotifications();
    EXPECT_EQ(log.Lines().size(), 1u) << log.Text();
    address ? setenv("DBUS_SESSION_BUS_ADDRESS", before.c_str(), 1) : unsetenv("DBUS_SESSION_BUS_ADDRESS");
}

TEST(BusNotifications, SurviveDamagedBytes) {
    const LogReader log;
    Random random(1);
    // What a desktop says first, and a signal.
    const std::string greeting = "OK 0123456789abcdef0123456789abcdef\r\nAGREE_UNIX_FD\r\n";
    std::string signal("l\4\1\1\4\0\0\0\7\0\0\0\x10\0\0\0\1\1o\0\1\0\0\0/\0\0\0\0\0\0\0\5\0\0\0", 36);
    for (int i = 0; i < 500; ++i) {
        int ends[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0, ends), 0);
        BusNotifications notifications(ends[1]);
        notifications.ShowNotification("", {.title = "Chest"}, {});
        const Bytes bytes = Damaged(AsBytes(greeting + signal), random);
        ASSERT_GE(write(ends[0], bytes.data(), bytes.size()), 0);
        for (int frame = 0; frame < 3; ++frame)
            notifications.Update();
        close(ends[0]);
        notifications.Update();
    }
}

}  // namespace
}  // namespace Corbeline
