#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <csignal>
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

using Clock = std::chrono::steady_clock;

/// The test runs its own program once more. There it plays until it is killed, and writes down what it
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
        if (!m_victim) {
            m_folder = Files::PersistentFolder() + "/victim";
            return;
        }
        Files::SetPersistentFolder(m_victim);
        MainRoad::SetUp();
    }
    void TearDown() override {
        if (m_victim) MainRoad::TearDown();
    }

    // --- In the game that is killed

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

    // --- In the test

    /// A process and its server.
    void StartGame() {
        Files::Delete(m_folder + "/journal");
        const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
        constexpr char kThisProgram[] = "/proc/self/exe";
        const std::string filter =
            std::string("--gtest_filter=") + test->test_suite_name() + "." + test->name();
        const char* const arguments[] = {kThisProgram, filter.c_str(), "--gtest_brief=1", nullptr};
        setenv("VARNHOLD_VICTIM", m_folder.c_str(), 1);
        posix_spawnattr_t attributes;
        posix_spawnattr_init(&attributes);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
        const int error = posix_spawn(&m_game, kThisProgram, nullptr, &attributes,
                                      const_cast<char* const*>(arguments), environ);
        posix_spawnattr_destroy(&attributes);
        unsetenv("VARNHOLD_VICTIM");
        if (error != 0) throw std::runtime_error("Can't start the game");
    }
    void Kill(bool serverToo) const {
        kill(serverToo ? -m_game : m_game, SIGKILL);
        int status = 0;
        waitpid(m_game, &status, 0);
        if (!WIFSIGNALED(status)) throw std::runtime_error("The game has ended by itself");
    }
    std::vector<Entry> Journal() const {
        std::ifstream journal(m_folder + "/journal");
        std::vector<Entry> entries;
        for (std::string line; std::getline(journal, line) && !journal.eof();) {
            const std::vector<std::string> words = Split(line, ' ');
            entries.push_back({words[0], {}});
            for (size_t i = 1; i < words.size(); ++i)
                entries.back().account.push_back(ParseInt32(words[i]).value());
        }
        return entries;
    }
    /// Answers how long it took, in seconds.
    double WaitForLobby(int times = 1) const {
        constexpr double kPatience = 60;
        const auto start = Clock::now();
        const auto isThere = [&] {
            const std::vector<Entry> journal = Journal();
            return std::ranges::count(journal, "lobby", &Entry::place) >= times;
        };
        EXPECT_TRUE(WaitUntil(isThere, kPatience)) << "no lobby";
        return std::chrono::duration<double>(Clock::now() - start).count();
    }
    static void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

    std::string m_folder;
    pid_t m_game = 0;
    Random m_random{1};
};

INSTANTIATE_TEST_SUITE_P(WideScreen, KilledGames, kWide);

/// What the backend has confirmed is there exactly once, and a fight whose result was never sent wasn't
/// fought.
TEST_P(KilledGames, ComeBackToTheLobby) {
    if (m_victim) return PlayForEver();
    Files::MakeFolder(m_folder);
    const auto battles = [](const Account& account) { return account[5] + account[6]; };
    Account kept;
    double road = 0;  // measured first
    for (int life = 0; life <= WholeOrShort(30, 2); ++life) {
        SCOPED_TRACE(life);
        StartGame();
        WaitForLobby();
        if (life == 0)
            road = WaitForLobby(2);
        else
            Sleep(road * m_random.Value());
        Kill(life % 2 == 1);

        const std::vector<Entry> journal = Journal();
        if (life > 0) {
            EXPECT_EQ(journal.front().account, kept) << "what it comes back with";
        }
        const Backend::Save server(m_folder + "/Server/world");  // waits until that one has ended
        kept = AccountOf(*server.GetWorld()->player);
        const auto& [place, account] = journal.back();
        if (place == "sends") {
            EXPECT_LE(battles(kept) - battles(account), 1);
        } else {
            EXPECT_EQ(kept, account) << "killed after " << place;
        }
    }
}

TEST_P(KilledGames, StartAgainWhenTheyHadNotEvenStarted) {
    if (m_victim) return PlayForEver();
    double start = 0;
    for (int life = 0; life <= WholeOrShort(15, 1); ++life) {
        SCOPED_TRACE(life);
        Files::DeleteFolder(m_folder);
        Files::MakeFolder(m_folder);
        if (life > 0) {
            StartGame();
            Sleep(start * m_random.Value());
            Kill(life % 2 == 1);
        }
        StartGame();
        start = WaitForLobby();
        Kill(true);
    }
}

}  // namespace
}  // namespace Brindlemark
