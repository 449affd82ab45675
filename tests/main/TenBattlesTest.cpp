#include <set>

#include "Long.h"
#include "common/RankLadders.h"
#include "data/GameConfig.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/SeasonPath.h"
#include "data/Units.h"
#include "main/MainRoad.h"

namespace Brindlemark {
namespace {

/// A new player who likes to fight.
class FirstBattles : public MainRoad {
  protected:
    /// What waits in the lobby.
    static std::set<std::string> ToDo() {
        const Data::PlayerData& self = Self();
        std::set<std::string> todo;
        for (const LadderStep& step : RankLadders::s_ranks.steps) {
            // Steps without a reward are left out, as reaching them gives the player nothing to
            // do.
            if (!step.reward.empty() &&
                Ladder::StateOf(step, self.claimedRankRewards, self.mmr) == RewardState::CLAIMABLE)
                todo.insert("the reward at " + std::to_string(step.rating));
        }
        const int steps = SeasonPath(*GameConfig::m_seasonConfig).StepAt(self.rankPoints);
        // Names every step reached so far: with three steps these are 0, 1 and 2, and a fourth
        // adds only 3.
        for (int step = 0; step < steps; ++step)
            todo.insert("the season's step " + std::to_string(step));
        for (const Data::QuestPeriod& period : Data::QUEST_PERIODS) {
            for (const Data::SortableDailyQuestEntry& quest :
                 self.GetDailyOrWeeklyQuestsThatPlayerCanProgress(period.questType)) {
                if (quest.m_questState == Data::QuestTierState::COMPLETED_NOT_CLAIMED)
                    todo.insert("the quest " + quest.m_metaData->identifier);
            }
        }
        for (const std::string& group : self.unlocks->unitGroups)
            todo.insert(group);
        return todo;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, FirstBattles, kWide);

TEST_P(FirstBattles, AlwaysLeaveSomethingNewToDo) {
    m_player.WaitForState<MenuState>();
    std::set<std::string> known = ToDo();
    for (int i = 1; i <= WholeOrShort(10, 3); ++i) {
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        DefeatOpponent();
        LookAtResult(battle);
        TakePictureNow("battles_" + std::to_string(i));
        const std::set<std::string> todo = ToDo();
        std::set<std::string> news;
        // Needs both ranges sorted, which sets are.
        std::ranges::set_difference(todo, known, std::inserter(news, news.end()));
        EXPECT_FALSE(news.empty()) << "after battle " << i;
        // Known names are kept even when they vanish from the list, so a thing that comes back
        // does not count as new.
        known.insert(todo.begin(), todo.end());
    }
}

}  // namespace
}  // namespace Brindlemark
