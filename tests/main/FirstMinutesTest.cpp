/*
 * Plays the lessons from the first start to the free lobby and checks the pace, the rewards and
 * the prices on the way. FirstMinutes::PlayOn is the shared loop: in each round it calls Disobey,
 * does what is shown, calls Touched and looks at results. The derived fixtures bend that loop
 * through Disobey, Touched and Note, with random input, news, a troubled server or a kill.
 * ExpectToKnowTheGame then holds those different ways to the same rating and goods. KilledMinutes
 * runs in two roles, told apart by an environment variable: the test itself, and the game that it
 * starts again and again.
 */
#include <sys/wait.h>

#include <csignal>
#include <fstream>
#include <random>
#include <set>

#include "Long.h"
#include "battle/units/AnimationManager.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "data/News.h"
#include "engine/Sdk.h"
#include "engine/Skeleton.h"
#include "framework/ServerTime.h"
#include "main/Learner.h"
#include "meta/battle/FtueBattleState.h"
#include "meta/news/MessageCenter.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/progression/MenuRankProgressionState.h"
#include "support/OtherProcess.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {
namespace {

namespace Files = Engine::Files;

/// Somebody who has never played.
class FirstMinutes : public Learner {
  protected:
    static constexpr int kRatingAtEnd = 80;

    void SetUp() override {
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }

    /// Each touch with the game's time, and a picture of what there was to see.
    void Note(const std::string& what) override {
        const int step = static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep);
        const double now = Main::m_gameTimeSinceAppStarted;
        const std::string text = what == "Bubble" ? m_player.TextOf(what) : "";
        std::cerr << "[" << static_cast<int>(now - m_start) << " s] step " << step << ": " << what << " "
                  << text << "\n";
        // m_start is the game's time at the first screen, moved on by whatever Disobey has used
        // up.
        if (m_touches++ == 0) {
            EXPECT_LE(now - m_start, 10) << "seconds before anything happens";
        }
        // Counts different texts without another touch between them. Bubbles A, A and B followed
        // by a button give 1, 1, 2 and 0, since a repeated text isn't counted and anything but a
        // bubble starts anew.
        if (text.empty()) m_bubbles = 0;
        if (!text.empty() && text != m_text) ++m_bubbles;
        m_text = text;
        EXPECT_LE(m_bubbles, 4) << "texts in a row";
        const std::string name = "lesson_" + std::to_string(step) + "_" + what;
        // Insertion fails for a name that was seen before, so a repeated touch in the same step
        // brings no second picture.
        if (m_seen.insert(name).second) TakePictureNow(name);
    }

    /// In the lobby, or in the battle before it.
    void WaitForStart() {
        const auto isThere = [] {
            // The order matters: Lobby() and TheGame() are not asked before there is a current
            // game.
            return Main::m_currentGame && (Lobby() || TheGame().GetActiveStateOfType<BattleState>());
        };
        m_player.WaitUntil(isThere, "the first screen");
    }
    /// Until the lobby is free.
    void PlayOn() {
        constexpr double kLongest = 10 * 60;
        WaitForStart();
        m_start = Main::m_gameTimeSinceAppStarted;
        // The last moment at which something went on: a battle, or a round in which the player
        // touched something.
        double busy = m_start;
        while (!GameManager::m_ftueManager->IsFirstFtueCompleted()) {
            EXPECT_FALSE(m_player.Sees("Record")) << "these battles don't count for it";
            // Nobody waits for long but in a fight.
            const int touches = m_touches;
            const double now = Main::m_gameTimeSinceAppStarted;
            if (TheGame().GetActiveStateOfType<BattleState>()) busy = now;
            // In a battle busy has just been set to now, so the difference is 0 and the limit
            // can't be reached there.
            EXPECT_LT(now - busy, 20) << "seconds with nothing to do at\n"
                                      << Player::DescribeScreen().substr(0, 3000);
            // What players waste themselves doesn't count.
            Disobey();
            const double wasted = Main::m_gameTimeSinceAppStarted - now;
            // Both marks move by the same amount. If Disobey takes 7 seconds, neither the idle
            // time nor the total time grows by them.
            busy += wasted;
            m_start += wasted;
            DoWhatIsShown();
            Touched();
            SeeResult();
            const float pose = PoseBeforeFight();
            m_player.Wait(0.5);
            // The two samples are half a second apart, and the comparison counts just when both
            // fell into the time before the fight.
            if (pose >= 0 && PoseBeforeFight() >= 0) {
                EXPECT_NE(PoseBeforeFight(), pose) << "nobody stands frozen";
            }
            if (m_touches > touches) busy = Main::m_gameTimeSinceAppStarted;
            // A failed EXPECT in one of the called methods doesn't stop the loop by itself, so it
            // is ended here at the first failure.
            ASSERT_FALSE(HasFailure());
            ASSERT_LT(Main::m_gameTimeSinceAppStarted - m_start, kLongest)
                << "stuck at\n"
                << Player::DescribeScreen().substr(0, 3000);
        }
        // The second lobby has one more lesson, which comes after the first lessons count as
        // completed.
        if (GetParam().isSecondLobby) Learn(FtueSteps::lobbyIntro);
        // Completion is recorded while a lesson may still be open, and the lobby isn't free until
        // that one has closed.
        LearnUntil([] { return !TheGame().m_lessons->Current(); }, "the last lesson's end");
    }
    // Called before the shown step is done, with its time taken off the clocks. Touched follows
    // right after the step. Both do nothing for an obedient player.
    virtual void Disobey() {}
    virtual void Touched() {}
    /// Of somebody who waits until the opponent has been introduced.
    static float PoseBeforeFight() {
        const auto* battle = TheGame().GetActiveStateOfType<BattleState>();
        // A time on the animation's track isn't negative, so -1 can stand for "not before a
        // fight". Within PACKING there has to be at least one single unit, whose pose is taken.
        if (!battle || battle->m_subState != BattleSubState::PACKING) return -1;
        const Unit* unit = BrindlemarkUnitSystem::Get().m_singleUnits.At(0);
        return unit->m_animation->m_rig->Current(0)->Time();
    }
    // Counts the finished steps among the nine in kEnds, so it runs from 0 to 9. It serves as the
    // number of the battle, both for the results and for the moments at which KilledMinutes dies.
    static size_t BattlesDone() {
        return static_cast<size_t>(std::ranges::count_if(
            kEnds, [](FtueSteps step) { return GameManager::m_ftueManager->FtueStepIsFinished(step); }));
    }
    // Called in each round, so it sees one result screen several times. The entry is overwritten
    // under the same number as long as no further battle end is finished.
    void SeeResult() {
        const auto* battle = TheGame().GetActiveStateOfType<FtueBattleState>();
        if (!battle || battle->m_subState != BattleSubState::RESULTS || !battle->m_matchResultData) return;
        EXPECT_FALSE(m_player.Sees("No slots available")) << "chests come later";
        EXPECT_FALSE(m_player.Sees("Battle report")) << "a lesson of its own brings it";
        constexpr size_t kPlain = 4;
        // Up to and including the fourth battle there must be no way to the report. From the fifth
        // on nothing is said about it.
        if (BattlesDone() <= kPlain) {
            EXPECT_FALSE(m_player.Sees("Way to the report"));
        }
        m_results[BattlesDone()] = battle->m_matchResultData->result;
        // The keys may be in sight in just one round, so a sighting is kept.
        m_hasSeenKeys |= m_player.Sees("+5");
    }
    void ExpectToKnowTheGame() {
        // Requests may still be under way, and the stored player would lag behind the game's own.
        WaitForAnswers();
        const Ref<Data::PlayerData> stored = Stored();
        EXPECT_EQ(stored->mmr, kRatingAtEnd);
        // A step that is stored twice makes the set smaller than the list.
        const std::set<int> known(stored->ftueList.begin(), stored->ftueList.end());
        EXPECT_EQ(stored->ftueList.size(), known.size()) << "each once";
        EXPECT_GE(known.size(), 31u);
        ExpectGoods(*stored->resources);
        EXPECT_EQ(AccountOf(*stored), AccountOf(Self()));
        m_player.WaitUntil([this] { return m_player.CanTouch("ENTER_ARMY_EDIT_STATE"); }, "the army");
        // In the second lobby the three controls below are not looked for.
        if (GetParam().isSecondLobby) return;
        for (const char* control : {"Event tab", "Shop tab", "ACTION_SETTINGS"})
            EXPECT_TRUE(m_player.CanTouch(control)) << control;
    }

    /// Each reward was given once, and each price paid once.
    void ExpectGoods(const Data::PlayerResources& own) {
        const std::map<std::string, std::vector<int>> levels{{"ArcherGroup", {1, 1}},
                                                             {"ShieldbearerGroup", {1}},
                                                             {"SpearmanGroup", {3}},
                                                             {"SwarmerGroup", {1}}};
        std::map<std::string, std::vector<int>> owned;
        // Collects the levels by group. Comparing the maps also finds a group too many. The order
        // within a group can't disturb it, because the one group with two units has both at level
        // 1.
        for (const Ref<Data::InventoryUnit>& unit : own.units)
            owned[unit->groupName].push_back(unit->unitLevel);
        EXPECT_EQ(owned, levels);
        // A group may keep its entry after its fragments were spent, so the amounts are checked
        // and not whether the map is empty.
        for (const auto& [group, amount] : own.fragments)
            EXPECT_EQ(amount, 0) << group;
        EXPECT_EQ(own.gems, GetParam().isSecondLobby ? 40 : 20) << "with the gift of its shop";
        constexpr int kLeast = 380;  // and what has gathered in the camp
        // Anything from 380 to 499 coins passes. The upper limit would catch a reward given twice
        // if it is worth 120 coins or more.
        EXPECT_GE(own.coins, kLeast);
        EXPECT_LT(own.coins, kLeast + 120);
    }

    double m_start = 0;
    int m_touches = 0, m_bubbles = 0;
    std::string m_text;  ///< that was read last
    static constexpr FtueSteps kEnds[] = {
        FtueSteps::firstBattleEnd,   FtueSteps::secondBattleEnd, FtueSteps::thirdBattleEnd,
        FtueSteps::fourthBattleEnd,  FtueSteps::fifthBattleEnd,  FtueSteps::sixthBattleEnd,
        FtueSteps::seventhBattleEnd, FtueSteps::eighthBattleEnd, FtueSteps::ninthBattleEnd};
    std::map<size_t, std::string> m_results;  ///< of the battles
    bool m_hasSeenKeys = false;
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstMinutes, kAllScreensAndLobbies);

TEST_P(FirstMinutes, LeadAnObedientPlayerToTheFreeLobby) {
    // Stands in for the analytics and gathers the values of ftue_step_name, so that the test can
    // ask later whether a step was reported.
    struct Funnel : Engine::Analytics {
        void SetUserProperty(const std::string&, const std::string&) override {}
        void LogEvent(const std::string&, const Engine::SdkParameters& parameters) override {
            for (const auto& [key, value] : parameters)
                if (key == "ftue_step_name") steps.insert(value);
        }
        std::set<std::string> steps;
    } funnel;
    // Declared after funnel, so it is destroyed before it, and the pointer doesn't outlive the
    // object.
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &funnel);
    PlayOn();
    ExpectToKnowTheGame();
    for (const char* reward : {"first", "second", "third", "fourth"}) {
        for (const char* step : {"debrief_reward_click", "reward_claim_click", "reward_close_click"}) {
            const std::string name = std::string("FTUE_") + reward + "_" + step;
            EXPECT_TRUE(funnel.steps.contains(name)) << name << ": the hand was there";
        }
    }
    // The third opponent comes too early. Luck decides some fights, but not many.
    const auto surprises = std::ranges::count_if(
        m_results, [](const auto& battle) { return (battle.second == "win") == (battle.first == 3); });
    EXPECT_EQ(m_results.size(), 9u);
    // A surprise is a victory in the third battle or anything but a victory in another. The third
    // one lost gives false == true, which is none, while the fifth one lost gives false == false,
    // which is one.
    EXPECT_LE(surprises, 2);
    EXPECT_TRUE(m_hasSeenKeys) << "the skull asked for a victory that brings them";
}

/// The same player, who first tries everything else.
class DisobedientMinutes : public FirstMinutes {
  protected:
    // Tries to get past the hand before following it. A tap where a drag or flick is asked for
    // must not teach the step, and random input must not lead into or out of a battle.
    void Disobey() override {
        const UIPointingHand* hand = Hand();
        if (!hand) return;
        const std::string gesture = hand->m_gesture;
        // Whoever only taps what wants to be dragged or flicked has to be able to try again.
        if (gesture.starts_with("Drag") || gesture == "Flick") {
            const FtueSteps step = GameManager::m_ftueManager->m_nextFtueStep;
            // The hand's start is measured from the middle of the screen, so half the size is
            // added to get a pixel.
            m_player.TapAt(Vector2(m_screenWidth, m_screenHeight) / 2.0f + hand->Start());
            EXPECT_EQ(GameManager::m_ftueManager->m_nextFtueStep, step) << "learnt by a tap";
        }
        // While a flick is asked for, other input isn't held back, and random taps could lead away
        // from the lesson. So one grey control is tried, and the rest is left out.
        if (gesture == "Flick") {  // then all else is allowed
            if (UIComponent* badge = Lobby() ? Lobby()->Find(LobbyControl::Rank) : nullptr)
                m_player.TapAt(PixelOf(badge));
            m_player.Wait(0.2);
            EXPECT_FALSE(TheGame().GetActiveStateOfType<MenuRankProgressionState>()) << "it is grey";
            return;
        }
        const LessonRow* row = TheGame().m_lessons->PointingRow();
        const Ref<BattleState> battle = TheGame().GetActiveStateOfType<BattleState>();
        // A random touch may hit the very thing that the hand points at. Then the row changes, and
        // the loop ends so that the next step is handled from the start.
        for (int i = WholeOrShort(200, 12); i > 0 && TheGame().m_lessons->PointingRow() == row; --i) {
            const Vector2 place(Any(m_screenWidth), Any(m_screenHeight));
            // One in four presses Escape, one in four flicks, and the other half are taps.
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
    // The fixed seed gives the same sequence of random numbers in each run.
    std::mt19937 m_random{7};
};
INSTANTIATE_TEST_SUITE_P(WideScreen, DisobedientMinutes, kWide);

TEST_P(DisobedientMinutes, EndInTheSameLobby) {
    PlayOn();
    ExpectToKnowTheGame();
}

/// Somebody else begins on the same device, before the first one has fought.
class SecondBeginner : public FirstMinutes {
  protected:
    // Doesn't call the base class, so nothing is counted or pictured here. The texts are all that
    // the comparison needs.
    void Note(const std::string& what) override {
        if (what == "Bubble") m_heard.insert(m_player.TextOf(what));
    }
    std::set<std::string> HearUntilFirstFlick() {
        WaitForStart();
        LearnUntil([this] { return Hand() && Hand()->m_gesture == "Flick"; }, "the way to the first battle");
        // Hands the texts over and leaves an empty set. Otherwise the second player's set would
        // contain the first one's, and a text that is missing the second time wouldn't be noticed.
        return std::exchange(m_heard, {});
    }
    std::set<std::string> m_heard;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, SecondBeginner, kWide);

TEST_P(SecondBeginner, HearsTheSame) {
    const std::set<std::string> heard = HearUntilFirstFlick();
    const std::string first = Self().playerId;
    m_player.Tap("ACTION_SETTINGS");
    for (const char* button : {"Change account", "New profile", "Confirm"})
        m_player.Tap(button);
    // The old lobby is still there after the last tap and would satisfy WaitForStart at once, so
    // the test first waits until another player is in place.
    m_player.WaitUntil([&] { return Self().playerId != first; }, "the other player");
    EXPECT_EQ(HearUntilFirstFlick(), heard);
}

/// The same player, for whom there are news that open by themselves.
class ResumedMinutes : public FirstMinutes {
  protected:
    void Disobey() override {
        // Repeated in each round, so that news which arrive or are replaced later are marked too.
        for (const Ref<Data::MessageDataObject>& news : Self().news) {
            news->popup = true;
            news->releaseTime = Corbeline::ServerTime::UtcNow();
        }
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ResumedMinutes, kWide);

TEST_P(ResumedMinutes, EndInTheSameLobby) {
    PlayOn();
    // The news have to wait until the lessons are over, which is why their state is looked for
    // after PlayOn.
    m_player.WaitForState<MessageState>();
    m_player.Wait(0.5);  // until it can be closed
    m_player.Press(Engine::Key::Escape);
    ExpectToKnowTheGame();
}

/// The same player, who has trouble with the server.
class TroubledMinutes : public FirstMinutes {
  protected:
    void Disobey() override {
        // Without a button there is no failure to answer, as in the test with late answers.
        if (!m_button || !m_player.CanTouch(m_button)) return;
        EXPECT_FALSE(m_player.Sees("Lesson points")) << "below the failure";
        // Mending comes before the tap, because the tap sends the game on, and it would run into
        // the same trouble again.
        m_mended = m_server->Mend();
        m_player.Tap(m_button);
    }
    /// Each failure has the button.
    void PlayDespite(const TestAnswer& trouble, const char* button, const std::string& onlyPath = "") {
        WaitForStart();
        // The address is changed when no request is under way, so that the trouble begins with the
        // lessons' own requests.
        WaitForAnswers();
        // A reference to the game's configuration. TroubledServer is given the real address first,
        // and then the same variable is pointed at the troubled one until the scope ends.
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        m_server = std::make_unique<TroubledServer>(address, trouble, onlyPath);
        if (!onlyPath.empty()) m_server->Refuse();
        m_button = button;
        const ScopedValue troubled(address, m_server->Address());
        PlayOn();
        // ExpectToKnowTheGame waits for answers and reads what was stored, so the trouble has to
        // be over by then.
        m_server->MendAll();
        ExpectToKnowTheGame();
    }
    const char* m_button = nullptr;
    std::unique_ptr<TroubledServer> m_server;
    std::set<std::string> m_mended;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TroubledMinutes, kWide);

TEST_P(TroubledMinutes, GoOnAfterEachFailure) {
    PlayDespite({.status = 0}, "Retry");
    for (const char* path : {"/v2/match/tutorial", "/v3/match/completeTutorial",
                             "/v1/inventory/claimRankReward", "/v2/player/ftue"})
        EXPECT_TRUE(m_mended.contains(path)) << path;
}
TEST_P(TroubledMinutes, WaitForLateAnswers) {
    // A slow answer isn't a failure. With no button to press, the loop simply has to live with the
    // delay.
    PlayDespite({.delay = 1.5}, nullptr);
}
TEST_P(TroubledMinutes, LeadOnToTheNextBattleWithoutTheServersAnswer) {
    WaitForStart();
    // PlayOn, which sets this elsewhere, isn't used in this test, but Note measures the time to
    // the first touch from it.
    m_start = Main::m_gameTimeSinceAppStarted;
    const auto hasPlaced = [] {
        return GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::secondBattleEnd);
    };
    LearnUntil(hasPlaced, "the new archers in the army");
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address, {.delay = 10}, "");
    const ScopedValue troubled(address, server.Address());
    // Starts a request that the server holds back for 10 seconds. The hand has to ask for the
    // flick within 5, so it can't have waited for that answer.
    EventConfigDataLoader::GetNewData();
    const double start = Main::m_gameTimeSinceAppStarted;
    LearnUntil([this] { return Hand() && Hand()->m_gesture == "Flick"; }, "the way to the battle");
    EXPECT_LT(Main::m_gameTimeSinceAppStarted - start, 5);
    // Lets the delayed requests finish while the server still exists. It is destroyed at the end
    // of this test.
    server.MendAll();
    WaitForAnswers();
}
TEST_P(TroubledMinutes, LetPlayersClaimAgainWhatWasRefused) {
    PlayDespite({.headers = {{"play_status", "ERROR"}, {"play_error", "NOT_DUE"}}}, "OK",
                "/v1/inventory/claimRankReward");
    EXPECT_TRUE(m_mended.contains("/v1/inventory/claimRankReward"));
}

/// The same player, whose game is killed after each touch, in each battle and while the server is told of it,
/// and goes on there: a program of its own for each time.
class KilledMinutes : public FirstMinutes {
  protected:
    // The folder of the game that is to be killed, or null in the test itself. SetUp, TearDown and
    // the test's body choose their role by it.
    const char* const m_victim = std::getenv("VARNHOLD_LEARNER");

    void SetUp() override {
        if (!m_victim) return;
        // Asked before anything is started, because a started server would create the database.
        const bool isFirst = !Files::Exists(std::string(m_victim) + "/Server/realm.db");
        Files::SetPersistentFolder(m_victim);
        // Moments that earlier lives have died at, one on each line. Die passes over them, so each
        // life gets further than the last.
        std::ifstream reached(m_reached);
        for (std::string moment; std::getline(reached, moment);)
            m_survived.insert(moment);
        if (isFirst) return FirstMinutes::SetUp();
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }
    void TearDown() override {
        if (m_victim) MainRoad::TearDown();
    }
    void Note(const std::string& what) override {
        const std::string text = what == "Bubble" ? m_player.TextOf(what) : "";
        // Hearing the last text once more is allowed, any other repetition is not. m_heard begins
        // empty in each process, so a text may come again after a kill.
        EXPECT_TRUE(text.empty() || text == m_text || m_heard.insert(text).second) << "again: " << text;
        const LessonRow* row = TheGame().m_lessons->PointingRow();
        const Lesson* lesson = TheGame().m_lessons->Current();
        // The moment is made of step, thing, text and row, to tell touches within one step apart.
        // It is kept here and used in Touched, when the touch has been carried out.
        m_touch = std::to_string(static_cast<int>(GameManager::m_ftueManager->m_nextFtueStep)) + " " + what +
                  " " + text + (row ? std::to_string(row - lesson->rows.data()) : "");
        // Comes last, because it replaces m_text, with which the text was compared above.
        FirstMinutes::Note(what);
    }
    // The moment is taken away as it is used, so a round without a touch passes an empty one,
    // which Die ignores.
    void Touched() override { Die(std::exchange(m_touch, "")); }
    // Uses the hook for the fights, in which there may be nothing to touch. The number is that of
    // the battle ends finished so far, so the first fight gives "fight 0" and "end 0".
    void Disobey() override {
        const auto* battle = TheGame().GetActiveStateOfType<FtueBattleState>();
        if (!battle || battle->m_subState != BattleSubState::BATTLE) return;
        const std::string number = std::to_string(BattlesDone());
        Die("fight " + number);
        WaitFor(battle, BattleSubState::RESULTS);
        Die("end " + number);
    }
    /// The first time that it gets there.
    void Die(const std::string& moment) {
        if (moment.empty() || !m_survived.insert(moment).second) return;
        // The temporary stream is closed at the end of the statement, so the line is written
        // before the signal. Without it the next life would die at the same moment again.
        std::ofstream(m_reached, std::ios::app) << moment << "\n";
        // With a limit of 1 each new moment is deadly. With 20 the first nineteen are just noted,
        // and the twentieth ends the game.
        if (++m_news >= WholeOrShort(1, 20)) raise(SIGKILL);
    }
    /// Answers whether it has played to the end.
    static bool PlayUntilKilled(const std::string& folder) {
        const pid_t child = PlayInOtherProcess("WideScreen/KilledMinutes*/0", {{"VARNHOLD_LEARNER", folder}});
        int status = 0;
        waitpid(child, &status, 0);
        // Two ends are in order: its own SIGKILL, or an exit with 0 after the whole road. A normal
        // exit with another code also ends the caller's loop, but as a failure.
        EXPECT_TRUE(WIFSIGNALED(status) ? WTERMSIG(status) == SIGKILL : WEXITSTATUS(status) == 0);
        return WIFEXITED(status);
    }

    // Made from m_victim, which has to stay declared before it, since members are initialised in
    // the order of their declaration.
    const std::string m_reached = (m_victim ? std::string(m_victim) : "") + "/reached";
    std::set<std::string> m_survived, m_heard;
    std::string m_touch;
    int m_news = 0;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, KilledMinutes, kWide);

TEST_P(KilledMinutes, GoOnWhereTheyWere) {
    if (m_victim) {
        PlayOn();
        return ExpectToKnowTheGame();
    }
    const std::string folder = Files::PersistentFolder() + "/learner";
    Files::MakeFolder(folder);
    // The folder is kept between the lives, so each goes on where the last one was killed. The
    // limit ends a game that dies without getting on.
    for (int kills = 0; !PlayUntilKilled(folder); ++kills) {
        ASSERT_LT(kills, 200);
        ASSERT_FALSE(HasFailure());
    }
}

}  // namespace
}  // namespace Brindlemark
