#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "Long.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/Files.h"
#include "main/MainRoad.h"
#include "support/TestServer.h"

extern char** environ;

namespace Brindlemark {
namespace {

namespace Files = Engine::Files;

/// The test runs its own program once more, which there plays until it is killed, and writes down what it
/// believes of the player.
class KilledGames : public MainRoad {
  protected:
    struct Entry {
        std::string place;
        Account account;
    };

    /// The data of the game that is killed; none in the test itself.
    const char* const m_victim = std::getenv("VARNHOLD_VICTIM");

    void SetUp() override {
        if (!m_victim) return;
        setenv("VARNHOLD_DATA", m_victim, 1);
        MainRoad::SetUp();
    }
    void TearDown() override {
        if (m_victim) MainRoad::TearDown();
    }

    void PlayForEver() {
        while (true) {
            m_player.WaitForState<MenuState>();
            WriteDown("lobby");
            BattleState* battle = BeginBattle();
            // An action of the frame that sends the result, just before it does.
            battle->SetAction("TWEEN_SETTINGS_OUT",
                              State::Action(battle, [](const std::string&) { WriteDown("sends"); }));
            WaitForResult(battle);
            WriteDown("result");
            ComeHome();
        }
    }
    static void WriteDown(const char* place) {
        std::ofstream journal(Files::PersistentFolder() + "/journal", std::ios::app);
        std::string line = place;
        for (const int value : AccountOf(Self()))
            line += " " + IntText(value);
        journal << line + "\n";
    }
    static std::vector<Entry> Journal(const std::string& folder) {
        std::ifstream journal(folder + "/journal");
        std::vector<Entry> entries;
        for (std::string line; std::getline(journal, line) && !journal.eof();) {
            const std::vector<std::string> words = Split(line, ' ');
            entries.push_back({words[0], {}});
            for (size_t i = 1; i < words.size(); ++i)
                entries.back().account.push_back(ParseInt32(words[i]).value());
        }
        return entries;
    }

    /// In a process group of its own, to which its server belongs too.
    static pid_t StartGame(const std::string& folder) {
        Files::Delete(folder + "/journal");
        const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        const std::string filter =
            std::string("--gtest_filter=") + test->test_suite_name() + "." + test->name();
        const char* const arguments[] = {program.c_str(), filter.c_str(), "--gtest_brief=1", nullptr};
        setenv("VARNHOLD_VICTIM", folder.c_str(), 1);
        posix_spawnattr_t attributes;
        posix_spawnattr_init(&attributes);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
        pid_t game = 0;
        const int error = posix_spawn(&game, program.c_str(), nullptr, &attributes,
                                      const_cast<char* const*>(arguments), environ);
        posix_spawnattr_destroy(&attributes);
        unsetenv("VARNHOLD_VICTIM");
        if (error != 0) throw std::runtime_error("Can't start " + program);
        return game;
    }
};

INSTANTIATE_TEST_SUITE_P(WideScreen, KilledGames, kWide);

/// What the backend has confirmed is there exactly once, and a fight whose result was never sent wasn't
/// fought.
TEST_P(KilledGames, ComeBackToTheLobby) {
    if (m_victim) return PlayForEver();
    using Clock = std::chrono::steady_clock;
    constexpr double kPatience = 60;
    const std::string folder = Files::PersistentFolder() + "/victim";
    Files::MakeFolder(folder);
    const auto battles = [](const Account& account) { return account[5] + account[6]; };
    const auto waitForLobby = [&folder](int times) {
        return WaitUntil(
            [&] {
                const std::vector<Entry> journal = Journal(folder);
                return std::ranges::count(journal, "lobby", &Entry::place) >= times;
            },
            kPatience);
    };

    Random random(1);
    Account kept;
    std::chrono::duration<double> road(0);  // measured first
    for (int life = 0; life <= WholeOrShort(30, 2); ++life) {
        SCOPED_TRACE(life);
        const pid_t game = StartGame(folder);
        const bool isBack = waitForLobby(1);
        if (life == 0) {
            const auto start = Clock::now();
            EXPECT_TRUE(waitForLobby(2));
            road = Clock::now() - start;
        } else {
            std::this_thread::sleep_for(road * random.Value());
        }
        // Each second time its server dies as well.
        kill(life % 2 == 0 ? game : -game, SIGKILL);
        int status = 0;
        waitpid(game, &status, 0);
        ASSERT_TRUE(isBack && WIFSIGNALED(status)) << "the game has ended by itself";

        const std::vector<Entry> journal = Journal(folder);
        if (life > 0) {
            EXPECT_EQ(journal.front().account, kept) << "what it comes back with";
        }
        const Backend::Save server(folder + "/Server/world");  // waits until that one has ended
        kept = AccountOf(*server.GetWorld()->player);
        const auto& [place, account] = journal.back();
        if (place == "sends") {
            EXPECT_LE(battles(kept) - battles(account), 1);
        } else {
            EXPECT_EQ(kept, account) << "killed after " << place;
        }
    }
}

}  // namespace
}  // namespace Brindlemark
