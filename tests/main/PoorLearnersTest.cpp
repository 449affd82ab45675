#include <algorithm>
#include <list>

#include "base/Log.h"
#include "common/Settings.h"
#include "data/Inventory.h"
#include "data/Shop.h"
#include "main/Learner.h"
#include "meta/lessons/Lessons.h"
#include "meta/player/ShopDataManager.h"
#include "meta/widgets/Tooltips.h"

namespace Brindlemark {
namespace {

int g_warnings = 0;
bool g_isDue = false;

/// Somebody for whom lessons begin that are about what they don't have any more.
class PoorLearners : public Learner {
  protected:
    void SetUp() override {
        Begin({}, [](Data::PlayerData& player) {
            Data::PlayerResources& things = *player.resources;
            things.coins = things.gems = things.mana = 0;
            things.fragments.Clear();
            things.tomes.Clear();
            things.runes.Clear();
            things.artifactFragments.Clear();
            things.artifacts.clear();
            things.commanders.clear();
        });
        m_player.Wait(2);
        GameManager::m_eventDatas->clear();
        Data::ShopData& shop = *ShopDataManager::CurrentShopData();
        std::erase(shop.wagonShop, shop.GetShopBlockWithItem("freeGems"));
        SetLogSink([](LogLevel level, std::string_view text) {
            g_warnings += text.find("lacks what it would point at") != std::string_view::npos;
            FailWithErrors(level, text);
        });
    }
    void TearDown() override {
        SetLogSink(&FailWithErrors);
        Learner::TearDown();
    }
    /// What is the same in both lobbies is tried in the first.
    static bool IsFor(const Lesson& lesson) {
        return Settings::isChinaUI == (lesson.layout == Lesson::Layout::Newer);
    }
    /// It is the only one, and is due as long as it isn't known.
    void Meet(const Lesson& lesson) {
        Lesson& met = m_met.emplace_back(lesson);
        if (met.isDue) met.isDue = [] { return g_isDue; };
        g_isDue = true;
        g_warnings = 0;
        const Ref<Data::PlayerData> knows = New<Data::PlayerData>();
        for (const int step : Self().ftueList)
            if (step != static_cast<int>(lesson.step)) knows->ftueList.push_back(step);
        FtueManager& progress = *GameManager::m_ftueManager;
        progress.ClearProgress();
        progress.UpdateFinishedFtueStepList(knows);
        progress.m_nextFtueStep = lesson.step;
        TheGame().m_lessons->m_tables = {std::span(&met, 1)};
        WaitForAnswers();
        Step(2);
    }
    /// Does all that is shown. Nobody stands there for longer than a few seconds with nothing to do.
    void ExpectToComeToAnEnd(const Lesson& lesson) {
        constexpr double kPatience = 6.5;
        constexpr int kEnough = 60;
        SCOPED_TRACE("step " + std::to_string(static_cast<int>(lesson.step)));
        Meet(lesson);
        const LessonPlayer& lessons = *TheGame().m_lessons;
        double idle = 0;
        for (int i = 0; lessons.Current(); ++i) {
            const LessonRow* row = lessons.PointingRow();
            if (row && row->kind == LessonRow::Kind::Flick) break;  // all is free
            ASSERT_LT(i, kEnough) << "it goes on for ever";
            const bool isSomethingShown = row || UICToolTipCustomizable::IsOneOpen() ||
                                          m_player.CanTouch("Bubble") || m_player.CanTouch("All right") ||
                                          m_player.CanTouch("To the raid!") ||
                                          m_player.CanTouch("Reward screen");
            idle = isSomethingShown ? 0 : idle + 0.5;
            if (idle >= kPatience && lessons.IsFree()) break;  // the flick has no place at home
            if (idle >= kPatience) TakePictureNow("stuck");
            ASSERT_LT(idle, kPatience) << "nothing can be done";
            if (isSomethingShown) DoWhatIsShown();
            for (int frame = 0; frame < 30; ++frame) {
                Step();
                if (!HttpS::LiveComponents().empty()) idle = 0;  // the answer might bring something
            }
        }
        EXPECT_LE(g_warnings, 1);
        TheGame().m_lessons->m_tables.clear();
        Step(2);
    }
    /// Whatever the lesson has opened, until the game asks whether the player wants to leave.
    void CloseAll() {
        if (TheGame().GetActiveStateOfType<BattleState>()) {
            m_player.Tap("ACTION_EXIT_BATTLE_BEFORE_STARTING");
            m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<BattleState>(); }, "the way back");
            WaitForHome();
        }
        const auto isAsked = [this] {
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(0.7);
            return m_player.CanTouch("Stay");
        };
        m_player.WaitUntil(isAsked, "the last question");
        m_player.Tap("Stay");
    }
    void Note(const std::string&) override {}

    std::list<Lesson> m_met;
};
INSTANTIATE_TEST_SUITE_P(Screens, PoorLearners, kBothLobbies);

TEST_P(PoorLearners, AreLetGoByAllLessons) {
    for (const std::span<const Lesson> table : AllLessons()) {
        for (const Lesson& lesson : table) {
            // The name waits for whatever the player writes.
            if (lesson.where == Where::Battle || lesson.step == FtueSteps::giveName || !IsFor(lesson))
                continue;
            ExpectToComeToAnEnd(lesson);
            if (HasFailure()) return;
            CloseAll();
            GoToCamp();
        }
    }
}

TEST_P(PoorLearners, AreLetGoInBattle) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    for (const std::span<const Lesson> table : AllLessons()) {
        for (const Lesson& lesson : table) {
            if (lesson.where != Where::Battle || lesson.step == FtueSteps::massBattle || !IsFor(lesson))
                continue;
            ASSERT_NO_FATAL_FAILURE(ExpectToComeToAnEnd(lesson));
        }
    }
    EXPECT_FALSE(battle->m_paused);
}

}  // namespace
}  // namespace Brindlemark
