#include "data/Ladder.h"

#include <gtest/gtest.h>

#include "data/Season.h"

using namespace Brindlemark;

namespace {

/// Ranks begin at 0, 100 and 300; all but the first and the third step have a reward.
Ladder Ranks() {
    return Ladder(Corbeline::DataObject::FromJSON<Data::RankConfigDataObject>(R"({"substeps": [
        {"mmr": 0, "rank": true, "reward": "Start"}, {"mmr": 100, "rank": true, "reward": "A"}, {"mmr": 150},
        {"mmr": 200, "reward": "B"}, {"mmr": 300, "rank": true, "checkpoint": true, "reward": "C"}]})")
                      ->substeps);
}

}  // namespace

TEST(Ladder, KnowsWhereARatingStands) {
    const Ladder ranks = Ranks();
    const struct {
        int rating, place, rank, exact;
    } cases[] = {{-1, -1, -1, -1}, {0, 0, 0, 0},   {99, 0, 0, -1}, {100, 1, 1, 1},
                 {199, 2, 1, -1},  {200, 3, 1, 3}, {300, 4, 2, 4}, {9999, 4, 2, -1}};
    for (const auto& [rating, place, rank, exact] : cases) {
        SCOPED_TRACE(rating);
        EXPECT_EQ(ranks.StepAt(rating), place);
        EXPECT_EQ(ranks.GroupAt(rating), rank);
        EXPECT_EQ(ranks.Find(rating), exact);
    }
    EXPECT_EQ(ranks[3].step, 2);
    EXPECT_TRUE(ranks[4].isCheckpoint);
    EXPECT_EQ(ranks.StartOf(2), 4);
    EXPECT_EQ(ranks.StartOf(3), -1);
}

TEST(Ladder, FindsTheFirstRewardThatWaits) {
    const Ladder ranks = Ranks();
    const struct {
        ClaimedSteps claimed;
        int best, first;
    } cases[] = {{{}, 99, -1},  // where everybody begins nothing was earned
                 {{}, 100, 1},
                 {{{1, {0}}}, 199, -1},  // the step between has no reward
                 {{{1, {0}}}, 200, 3},
                 {{{1, {2}}}, 300, 1},
                 {{{1, {0, 2}}}, 9999, 4},
                 {{{1, {0, 2}}, {2, {0}}}, 9999, -1}};
    for (const auto& [claimed, best, first] : cases)
        EXPECT_EQ(ranks.FirstUnclaimed(claimed, best), first) << best;
    EXPECT_EQ(Ladder::StateOf(ranks[1], {{1, {0}}}, 0), RewardState::CLAIMED) << "also below its rating";
}

TEST(Ladder, CanBeEmpty) {
    const Ladder none;
    EXPECT_EQ(none.StepAt(100), -1);
    EXPECT_EQ(none.GroupAt(100), -1);
    EXPECT_EQ(none.FirstUnclaimed({}, 100), -1);
}
