/*
 * Checks that the static Settings keep their values across restarts, players, servers, damaged
 * files and killed processes. Most tests assign settings, call Restart() and read them again, so
 * that the second reading has to come from the disk. Many values belong to the current player, and
 * the current player in turn belongs to the current server, so the order in which server, playerId
 * and the other values are set matters throughout. The last test forks real processes and kills
 * them while they write.
 */
#include "common/Settings.h"

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "Long.h"
#include "base/Document.h"
#include "base/Random.h"
#include "data/DataObject.h"
#include "data/InstallationTest.h"
#include "engine/Preferences.h"

namespace {

using Brindlemark::Settings;

class SettingsTest : public InstallationTest {
  protected:
    // Stands in for a new start of the game: what the tests read after it must have been stored,
    // not merely remembered.
    static void Restart() {
        Settings::Shutdown();
        EndFrame();
    }
    void TearDown() override {
        Settings::Shutdown();
        InstallationTest::TearDown();
    }
};

TEST_F(SettingsTest, ANewDeviceHasFirstValues) {
    EXPECT_TRUE(Settings::acceptNotifications);
    EXPECT_TRUE(Settings::showClanChatOverlay);
    EXPECT_FALSE(Settings::muteSound);
    EXPECT_FALSE(Settings::hasExistingAccounts);
    EXPECT_EQ(Settings::playerId.Get(), "");
    EXPECT_EQ(Settings::paymentTier, 0);
    EXPECT_EQ(Settings::accountCreationDate.Get(), DateTime());
    EXPECT_EQ(Settings::HasUnseenArtifactTierUp("ring"), -1);
    EXPECT_TRUE(Settings::GetSeenRaidBosses().empty());
    // The setting reads as true already, so this assignment changes nothing and must not create a
    // file. A real change is written at once, as OnlyChangesAreWritten shows.
    Settings::acceptNotifications = true;
    EXPECT_FALSE(Corbeline::DataObject::LoadBytesFromDisk("Settings/settings")) << "it holds up a frame";
}

TEST_F(SettingsTest, ValuesOfEveryTypeSurviveARestart) {
    const DateTime now = DateTime::FromUnixMilliseconds(1700000000123);
    Settings::playerId = "p1";
    Settings::winCount = 2;
    Settings::acceptNotifications = false;
    Settings::muteSound = true;
    Settings::currentLevelIndex = -7;
    Settings::lastReceivedClanChatTimestamp = now.ToLocal();
    // Values of a player are stored under the player's id followed by a name. 70000 doesn't fit
    // the 16 bits of this setting, which therefore reads as 32767, the nearest value in range, and
    // not as a wrapped number.
    Settings::SetValue("p1currentPVELevelIndex", int64_t{70000});
    // A null in the file counts as no value, so the setting falls back to its first value, true.
    Settings::SetValue("showClanChatOverlay", nullptr);
    Settings::AddUnseenArtifactTierUp("ring", 3);
    // The tier noted first stays until it is removed: "ring" still answers 3 below, not 4.
    Settings::AddUnseenArtifactTierUp("ring", 4);
    Settings::AddUnseenArtifactTierUp("helmet", 1);
    Settings::RemoveUnseenArtifactTierUp("helmet");
    Settings::SetSeenRaidBosses({"troll", "golem"});
    Restart();

    EXPECT_EQ(Settings::playerId.Get(), "p1");
    EXPECT_EQ(Settings::winCount, 2);
    // The key in the file differs from the name in the code: winCount is stored as "winStreak", so
    // renaming either one would lose the values of existing players.
    EXPECT_EQ(Settings::GetValue("p1winStreak"), Document(2));
    EXPECT_FALSE(Settings::acceptNotifications);
    EXPECT_TRUE(Settings::muteSound);
    // This setting also goes to the preferences as 0 or 1, which is where the splash screens look
    // for it.
    EXPECT_EQ(Engine::Preferences::GetInt("muteSound"), 1);
    EXPECT_EQ(Settings::currentLevelIndex.Get(), -7);
    EXPECT_EQ(Settings::currentPVELevelIndex.Get(), 32767);
    EXPECT_TRUE(Settings::showClanChatOverlay);
    EXPECT_EQ(Settings::lastReceivedClanChatTimestamp.Get(), now);
    EXPECT_EQ(Settings::HasUnseenArtifactTierUp("ring"), 3);
    EXPECT_EQ(Settings::HasUnseenArtifactTierUp("helmet"), -1);
    EXPECT_EQ(Settings::GetSeenRaidBosses(), (std::set<std::string>{"golem", "troll"}));

    Settings::autoClaimedRewardsForSeason = "4";
    // Changing the player is enough to switch all of the values below; no restart is needed.
    Settings::playerId = "p2";
    EXPECT_EQ(Settings::winCount, 0);
    EXPECT_EQ(Settings::currentPVELevelIndex.Get(), 0) << "they would find an army that they haven't made";
    EXPECT_TRUE(Settings::GetSeenRaidBosses().empty());
    EXPECT_EQ(Settings::autoClaimedRewardsForSeason.Get(), "") << "theirs were not seen yet";
    EXPECT_EQ(Settings::HasUnseenArtifactTierUp("ring"), -1);
}

/// An older game knew one player for all servers, and the last one played at a friend's.
TEST_F(SettingsTest, EachServerHasItsOwnPlayer) {
    // The bare key "playerId" holds the one player of the older game.
    Settings::SetValue("playerId", "Ada at Bela's");
    // Each row is one start: the server chosen, the player found there, and the player it is left
    // with. A server without a player of its own begins with the old "playerId" value. That is why
    // Cleo's begins with "Ada at Bela's", although "Ada" was the last to play, and why its second
    // start finds "Ada at Cleo's".
    const struct {
        const char *server, *begins, *becomes;
    } starts[] = {{"own", "Ada at Bela's", "Ada"},
                  {"Bela's", "Ada at Bela's", "Ada at Bela's"},
                  {"own", "Ada", "Ada"},
                  {"Cleo's", "Ada at Bela's", "Ada at Cleo's"},
                  {"Bela's", "Ada at Bela's", "Ada at Bela's"},
                  {"Cleo's", "Ada at Cleo's", "Ada at Cleo's"}};
    for (const auto& [server, begins, becomes] : starts) {
        Restart();
        // The server comes first, because playerId is both read and written for the current
        // server.
        Settings::server = server;
        EXPECT_EQ(Settings::playerId.Get(), begins) << server;
        Settings::playerId = becomes;
        Settings::playedAt = server;
    }
    // Without the old value, a new server begins with the player of the server named by playedAt,
    // here Cleo's.
    Settings::SetValue("playerId", nullptr);
    Settings::server = "Dan's";
    EXPECT_EQ(Settings::playerId.Get(), "Ada at Cleo's") << "who played last";
    Settings::server = "Cleo's";
    // "Ada" is known to belong to another server, which rules her out here. A player about whom no
    // server is known can't be ruled out.
    EXPECT_FALSE(Settings::MayBeHere("Ada"));
    EXPECT_TRUE(Settings::MayBeHere("Ada at Cleo's"));
    EXPECT_TRUE(Settings::MayBeHere("somebody from an older game"));
    Settings::SetValue("Ada at an older oneserver", "");
    EXPECT_TRUE(Settings::MayBeHere("Ada at an older one")) << "it may be up to date now";
}

TEST_F(SettingsTest, OnlyTheServerThatGaveASessionIsShownIt) {
    for (const char* player : {"Ada", "Ada at Bela's", "Ada at an older one"})
        Settings::SetSessionOf(player, "hers");
    // The server that gave a session is stored under the player's name followed by "server". The
    // third player gets no such entry, so her session is shown whatever the server is.
    Settings::SetValue("Adaserver", "own");
    Settings::SetValue("Ada at Bela'sserver", "Bela's");
    const struct {
        const char *server, *own, *belas;
    } cases[] = {{"", "", ""}, {"own", "hers", ""}, {"Bela's", "", "hers"}, {"Cleo's", "", ""}};
    for (const auto& [server, own, belas] : cases) {
        Settings::server = server;
        EXPECT_EQ(Settings::SessionOf("Ada"), own) << server;
        EXPECT_EQ(Settings::SessionOf("Ada at Bela's"), belas) << server;
        EXPECT_EQ(Settings::SessionOf("Ada at an older one"), "hers") << "nothing else opens her account";
    }
}

TEST_F(SettingsTest, ACopyServesWhenTheFileIsLostOrDamaged) {
    Settings::playerId = "Ada";
    Settings::sessionId = "hers";
    Settings::KeepCopy();
    const std::string file = Corbeline::DataFilePath("Settings/settings");
    for (const bool isLost : {true, false}) {
        // An unchanged value would not be written, so the count goes up in each round to make sure
        // that there is a file to lose or damage.
        Settings::winCount = Settings::winCount + 1;
        isLost ? Engine::Files::Delete(file) : Engine::Files::Write(file, std::string_view("nonsense"));
        Restart();
        EXPECT_EQ(Settings::sessionId.Get(), "hers") << isLost;
    }
}

TEST_F(SettingsTest, OnlyChangesAreWritten) {
    Settings::playerId = "p1";
    Settings::winCount = 0;
    const std::string file = Corbeline::DataFilePath("Settings/settings");
    // The settings stay loaded while their file is deleted, so a file that appears again betrays a
    // write.
    ASSERT_TRUE(Engine::Files::Delete(file));
    Settings::playerId = "p1";
    Settings::winCount = 0;
    EXPECT_FALSE(Engine::Files::Exists(file));
    Settings::winCount = 1;
    EXPECT_TRUE(Engine::Files::Exists(file));
}

TEST_F(SettingsTest, ResettingNotificationsTouchesNothingElse) {
    Settings::skinNotifications = "gold";
    Settings::elixirNotifications = "red";
    Settings::currentLevelIndex = 2;
    Settings::AddUnseenArtifactTierUp("ring", 3);
    // This number is reset together with the notification texts, while the level index and the
    // unseen tiers are not.
    Settings::playedMatchesWithAbilities = 5;
    Settings::ResetAllNotifications();
    EXPECT_EQ(Settings::skinNotifications.Get() + Settings::elixirNotifications.Get(), "");
    EXPECT_EQ(Settings::playedMatchesWithAbilities, 0);
    EXPECT_EQ(Settings::currentLevelIndex.Get(), 2);
    EXPECT_EQ(Settings::HasUnseenArtifactTierUp("ring"), 3);
}

// A roll holds until its period ends. The first one, made at 1000 with a probability of 100, lasts
// until 1010, so at 1000 a probability of 0 can't change it. At 1015 the period is over, but a new
// roll also needs a reset time that is still ahead: none and 1015 keep the old answer, 1030 rolls
// again and gives false.
TEST_F(SettingsTest, AdsAreRolledOncePerPeriod) {
    constexpr int64_t kNow = 1000;
    Settings::playerId = "p1";
    const auto offer = [](const char* id, std::optional<int64_t> resetTime, int64_t now) {
        Settings::SetShowAdStatistics(id, resetTime, now);
        return Settings::FindAdProbability(id);
    };
    EXPECT_TRUE(Settings::FindAdProbability("never rolled"));
    Settings::adProbability = 100;
    EXPECT_TRUE(offer("chest", kNow + 10, kNow));
    Settings::adProbability = 0;
    EXPECT_TRUE(offer("chest", kNow + 20, kNow)) << "its period has not ended";
    EXPECT_TRUE(offer("chest", {}, kNow + 15)) << "no new period is known";
    EXPECT_TRUE(offer("chest", kNow + 15, kNow + 15)) << "the new period has ended too";
    EXPECT_FALSE(offer("chest", kNow + 30, kNow + 15));
    Settings::SaveAdProbability();
    Restart();

    Settings::adProbability = 100;
    // The saved roll lasts until 1030, so even a probability of 100 doesn't turn it into true. The
    // same call succeeds at the end, once the timer has been reset.
    EXPECT_FALSE(offer("chest", kNow + 30, kNow + 15));
    EXPECT_TRUE(offer("gems", {}, kNow));
    Settings::playerId = "p2";
    EXPECT_TRUE(offer("chest", kNow + 30, kNow + 15)) << "other players have their own rolls";
    Settings::playerId = "p1";
    Settings::ResetAdProbabilityTimer();
    EXPECT_TRUE(offer("chest", kNow + 30, kNow + 15));
}

TEST_F(SettingsTest, AnUnreadableFileIsKeptBesideTheNewOne) {
    const Bytes damaged{1, 2, 3};
    ASSERT_TRUE(Corbeline::DataObject::SaveToDisk(damaged, "Settings/settings", false));
    EXPECT_EQ(Settings::playerId.Get(), "");
    Settings::playerId = "new";
    Restart();
    EXPECT_EQ(Settings::playerId.Get(), "new");
    EXPECT_EQ(Corbeline::DataObject::LoadBytesFromDisk("Settings/settings.unreadable"), damaged);
}

/// What a process that is about to be killed has reached.
struct Progress {
    // A writer raises begun before it writes and done afterwards, so the two differ by one exactly
    // while a write is under way.
    std::atomic<int> begun = 0, done = 0;
};

TEST_F(SettingsTest, AKilledProcessLeavesTheOldOrTheNewValues) {
    // The mapping must be shared: with private memory the child would count in its own copy and
    // the parent would see nothing.
    void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(shared, MAP_FAILED);
    Progress& progress = *new (shared) Progress;
    Settings::playerId = "p1";
    Random random(1);

    int killedWhileWriting = 0;
    const int kills = WholeOrShort(3000, 100);
    for (int i = 0; i < kills; ++i) {
        // Taken before the fork, since the child may finish a write before the parent runs again.
        const int before = progress.done;
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            // The child never leaves this loop, so it can't run on into the checks and the
            // TearDown that belong to the parent.
            while (true) {
                ++progress.begun;
                Settings::SetValue("count", progress.begun.load());
                progress.done = progress.begun.load();
            }
        }
        // However slow the machine is, something has been written.
        while (progress.done == before)
            std::this_thread::yield();
        // Waits of up to 5 ms let the kill strike at different points of a write.
        std::this_thread::sleep_for(std::chrono::microseconds(random.Range(0, 5000)));
        kill(child, SIGKILL);
        // Only when the child is gone do the counters and the file stand still for the checks
        // below.
        waitpid(child, nullptr, 0);

        Restart();
        const int count = Settings::GetValue("count").AsInt32();
        // If the child dies between begun = 8 and done = 8, the file may hold 7 or 8, but nothing
        // else.
        EXPECT_TRUE(count == progress.done || count == progress.begun) << count;
        EXPECT_EQ(Settings::playerId.Get(), "p1");
        killedWhileWriting += progress.begun != progress.done;
        // The next child goes on from what the file really holds; otherwise its first check could
        // compare with a count that was never stored.
        progress.begun = progress.done = count;
    }
    // Kills between two writes prove little, so more than half must have struck during one.
    EXPECT_GT(killedWhileWriting, kills / 2);
    EXPECT_GT(progress.done, 0);
    EXPECT_LE(Engine::Files::List(Corbeline::DataFilePath("Settings/")).size(), 2u) << "drafts pile up";
    munmap(shared, sizeof(Progress));
}

}  // namespace
