#include <spawn.h>
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <random>
#include <set>

#include "Long.h"
#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/battle/FtueBattleState.h"
#include "meta/lessons/LessonPlayer.h"
#include "meta/widgets/PointingHand.h"
#include "ui/core/UIManager.h"

extern char** environ;

namespace Brindlemark {
namespace {

namespace Files = Engine::Files;

/// Somebody who has never played, knows no lesson, and does what is shown: taps bubbles and whatever the hand
/// points at, drags where it drags, and flicks where it flicks.
class FirstMinutes : public MainRoad {
  protected:
    static constexpr int kRatingAtEnd = 80;

    void SetUp() override {
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }

    static UIPointingHand* FindHand(UIComponent* component) {
        if (component->m_hidden || component->IsRetired()) return nullptr;
        if (auto* hand = dynamic_cast<UIPointingHand*>(component)) return hand;
        for (const Ref<UIComponent>& child : component->m_childs)
            if (UIPointingHand* hand = FindHand(child)) return hand;
        return nullptr;
    }
    UIPointingHand* Hand() {
        return m_player.Sees("Lesson points") ? FindHand(m_player.WaitFor("Lesson points")) : nullptr;
    }

    void DoWhatIsShown() {
        for (const char* button : {"Bubble", "All right", "Reward screen"}) {
            if (!m_player.CanTouch(button)) continue;
            // What a battle has brought is looked at before it is tapped away.
            if (TheGame().GetActiveStateOfType<BattleState>() && std::exchange(m_looks, !m_looks))
                return m_player.Wait(4);
            Note(button);
            return m_player.Tap(button);
        }
        if (m_player.CanTouch("Enter your name")) {
            Note("Name");
            m_player.Type("Wilma");
            return m_player.Tap("Continue");
        }
        const UIPointingHand* hand = Hand();
        if (!hand) return (void)LookAtRewards();
        const std::string gesture = hand->m_gesture;
        const Vector2 start = Vector2(m_screenWidth, m_screenHeight) / 2.0f + hand->Start();
        const Vector2 way = (hand->End() - hand->Start()) / static_cast<float>(m_screenHeight);
        Note(gesture);
        if (gesture == "Flick") return m_player.FlickAt(start, {0, 0.5f});
        if (gesture == "Drag") return m_player.DragAt(start, way);
        m_player.TapAt(start);
    }
    /// Each touch with the game's time, and a picture of what there was to see.
    virtual void Note(const std::string& what) {
        const int step = static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep);
        const double now = Main::m_gameTimeSinceAppStarted;
        std::cerr << "[" << static_cast<int>(now - m_start) << " s] step " << step << ": " << what << "\n";
        ++m_touches;
        m_bubbles = what == "Bubble" ? m_bubbles + 1 : 0;
        EXPECT_LE(m_bubbles, 4) << "texts in a row";
        const std::string name = "lesson_" + std::to_string(step) + "_" + what;
        if (m_seen.insert(name).second) TakePictureNow(name);
    }

    /// In the lobby, or in the battle before it.
    void WaitForStart() {
        const auto isThere = [] {
            return Main::m_currentGame && (Lobby() || TheGame().GetActiveStateOfType<BattleState>());
        };
        m_player.WaitUntil(isThere, "the first screen");
    }
    /// Until the lobby is free.
    void PlayOn() {
        constexpr double kLongest = 10 * 60;
        WaitForStart();
        m_start = Main::m_gameTimeSinceAppStarted;
        double busy = m_start;
        while (!GameManager::m_ftueManager->IsFirstFtueCompleted()) {
            // Nobody waits for long but in a fight.
            const int touches = m_touches;
            const double now = Main::m_gameTimeSinceAppStarted;
            if (TheGame().GetActiveStateOfType<BattleState>()) busy = now;
            EXPECT_LT(now - busy, 20) << "seconds with nothing to do";
            Disobey();
            DoWhatIsShown();
            SeeResult();
            m_player.Wait(0.5);
            if (m_touches > touches) busy = Main::m_gameTimeSinceAppStarted;
            ASSERT_FALSE(HasFailure());
            ASSERT_LT(Main::m_gameTimeSinceAppStarted - m_start, kLongest)
                << "stuck at\n"
                << Player::DescribeScreen().substr(0, 3000);
        }
        while (TheGame().m_lessons->Current()) {
            DoWhatIsShown();
            m_player.Wait(0.5);
        }
    }
    virtual void Disobey() {}
    void SeeResult() {
        const auto* battle = TheGame().GetActiveStateOfType<FtueBattleState>();
        if (!battle || battle->m_subState != BattleSubState::RESULTS || !battle->m_matchResultData) return;
        const size_t number = std::ranges::count_if(
            kEnds, [](FtueSteps step) { return GameManager::m_ftueManager->FtueStepIsFinished(step); });
        m_results[number] = battle->m_matchResultData->result;
    }
    void ExpectToKnowTheGame() {
        WaitForAnswers();
        const Ref<Data::PlayerData> stored = Stored();
        EXPECT_EQ(stored->mmr, kRatingAtEnd);
        const std::set<int> known(stored->ftueList.begin(), stored->ftueList.end());
        EXPECT_EQ(stored->ftueList.size(), known.size()) << "each once";
        EXPECT_GE(known.size(), 31u);
        EXPECT_GT(stored->resources->gems, 0);
        EXPECT_EQ(AccountOf(*stored), AccountOf(Self()));
        for (const char* control : {"Event tab", "Shop tab", "ENTER_ARMY_EDIT_STATE", "ACTION_SETTINGS"})
            EXPECT_TRUE(m_player.CanTouch(control)) << control;
    }

    double m_start = 0;
    int m_touches = 0, m_bubbles = 0;
    bool m_looks = true;
    static constexpr FtueSteps kEnds[] = {
        FtueSteps::firstBattleEnd,   FtueSteps::secondBattleEnd, FtueSteps::thirdBattleEnd,
        FtueSteps::fourthBattleEnd,  FtueSteps::fifthBattleEnd,  FtueSteps::sixthBattleEnd,
        FtueSteps::seventhBattleEnd, FtueSteps::eighthBattleEnd, FtueSteps::ninthBattleEnd};
    std::map<size_t, std::string> m_results;  ///< of the battles
    std::set<std::string> m_seen;
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstMinutes, kAllScreens);

TEST_P(FirstMinutes, LeadAnObedientPlayerToTheFreeLobby) {
    PlayOn();
    ExpectToKnowTheGame();
    // The third opponent comes too early. Luck decides some fights, but not many.
    const auto surprises = std::ranges::count_if(
        m_results, [](const auto& battle) { return (battle.second == "win") == (battle.first == 3); });
    EXPECT_EQ(m_results.size(), 9u);
    EXPECT_LE(surprises, 2);
}

/// The same player, who first tries everything else.
class DisobedientMinutes : public FirstMinutes {
  protected:
    void Disobey() override {
        const UIPointingHand* hand = Hand();
        if (!hand || hand->m_gesture == "Flick") return;  // then all is allowed
        const LessonRow* row = TheGame().m_lessons->PointingRow();
        const Ref<BattleState> battle = TheGame().GetActiveStateOfType<BattleState>();
        for (int i = WholeOrShort(200, 12); i > 0 && TheGame().m_lessons->PointingRow() == row; --i) {
            const Vector2 place(Any(m_screenWidth), Any(m_screenHeight));
            switch (m_random() % 4) {
                case 0:
                    m_player.Press(Engine::Key::Escape);
                    break;
                case 1:
                    m_player.FlickAt(place, {0, 0.4f});
                    break;
                default:
                    m_player.TapAt(place);
            }
            EXPECT_EQ(TheGame().GetActiveStateOfType<BattleState>(), battle) << "nobody was led there";
        }
    }
    float Any(int length) {
        return std::uniform_real_distribution<float>(0, static_cast<float>(length))(m_random);
    }
    std::mt19937 m_random{7};
};
INSTANTIATE_TEST_SUITE_P(WideScreen, DisobedientMinutes, kWide);

TEST_P(DisobedientMinutes, EndInTheSameLobby) {
    PlayOn();
    ExpectToKnowTheGame();
}

/// The same player, to whom no answer of the server comes before a second try.
class TroubledMinutes : public FirstMinutes {
  protected:
    void Disobey() override {
        if (!m_player.CanTouch("Retry")) return;
        EXPECT_FALSE(m_player.Sees("Lesson points")) << "below the failure";
        m_mended = m_server->Mend();
        m_player.Tap("Retry");
    }
    std::unique_ptr<TroubledServer> m_server;
    std::set<std::string> m_mended;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TroubledMinutes, kWide);

TEST_P(TroubledMinutes, GoOnAfterEachFailure) {
    WaitForStart();
    WaitForAnswers();
    const ScopedValue<double> impatient(HttpS::m_localTimeOut, 1);
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    m_server = std::make_unique<TroubledServer>(address, TestAnswer{.status = 0}, "");
    const ScopedValue troubled(address, m_server->Address());
    PlayOn();
    m_server->MendAll();
    for (const char* path : {"/v2/match/tutorial", "/v3/match/completeTutorial",
                             "/v1/inventory/claimRankReward", "/v2/player/ftue"})
        EXPECT_TRUE(m_mended.contains(path)) << path;
    ExpectToKnowTheGame();
}

/// The same player, whose game is killed again and again: a program of its own for each time.
class KilledMinutes : public FirstMinutes {
  protected:
    const char* const m_victim = std::getenv("VARNHOLD_LEARNER");

    void SetUp() override {
        if (!m_victim) return;
        const bool isFirst = !Files::Exists(std::string(m_victim) + "/Server/realm.db");
        Files::SetPersistentFolder(m_victim);
        if (isFirst) return FirstMinutes::SetUp();
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }
    void TearDown() override {
        if (m_victim) MainRoad::TearDown();
    }
    void Note(const std::string& what) override {
        if (what == "Bubble")
            std::ofstream(std::string(m_victim) + "/heard", std::ios::app)
                << m_player.TextOf("Bubble") << "\n";
        if (m_touches >= std::stoi(std::getenv("VARNHOLD_TOUCHES"))) raise(SIGKILL);
        FirstMinutes::Note(what);
    }
    /// Answers whether it has played to the end.
    static bool PlayUntilKilled(const std::string& folder, int touches) {
        const std::string filter = "--gtest_filter=WideScreen/KilledMinutes*/0";
        std::vector<std::string> settings{"VARNHOLD_LEARNER=" + folder,
                                          "VARNHOLD_TOUCHES=" + std::to_string(touches)};
        for (char** setting = environ; *setting; ++setting)
            settings.emplace_back(*setting);
        std::vector<char*> environment, arguments;
        for (std::string& setting : settings)
            environment.push_back(setting.data());
        environment.push_back(nullptr);
        std::string program = "test_main", option = filter;
        arguments = {program.data(), option.data(), nullptr};
        pid_t child = 0;
        int status = 0;
        if (posix_spawn(&child, "/proc/self/exe", nullptr, nullptr, arguments.data(), environment.data()))
            throw std::runtime_error("can't start the program");
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status) ? WTERMSIG(status) == SIGKILL : WEXITSTATUS(status) == 0);
        return WIFEXITED(status);
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, KilledMinutes, kWide);

TEST_P(KilledMinutes, GoOnWhereTheyWere) {
    if (m_victim) {
        PlayOn();
        return ExpectToKnowTheGame();
    }
    const std::string folder = Files::PersistentFolder() + "/learner";
    Files::MakeFolder(folder);
    for (int kills = 0; !PlayUntilKilled(folder, WholeOrShort(1, 12)); ++kills) {
        ASSERT_LT(kills, 150);
        ASSERT_FALSE(HasFailure());
    }
    std::map<std::string, int> heard;
    std::ifstream texts(folder + "/heard");
    for (std::string text; std::getline(texts, text);)
        EXPECT_LE(++heard[text], 3) << text;
}

}  // namespace
}  // namespace Brindlemark
