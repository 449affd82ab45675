/*
 * Checks how season points are laid out on a path of steps. Path builds one from the lengths of
 * its steps, StepAt and FirstUnclaimed ask it about a player, and Plan writes the parts from
 * PlanSeasonGain as one line, so that a case compares with a short string.
 */
#include "data/SeasonPath.h"

#include <gtest/gtest.h>

#include "base/Object.h"
#include "data/Season.h"

using namespace Brindlemark;

namespace {

/// Steps end at 10, 30 and 60; from then on at each further 50.
SeasonPath Path(std::vector<int> lengths = {10, 20, 30}, int offSeason = 50) {
    // The season is held here only until the return; the tests go on with the path alone.
    const Ref<Data::SeasonConfigDataObject> season = New<Data::SeasonConfigDataObject>();
    season->rpRequirements = std::move(lengths);
    season->offseasonStepRp = offSeason;
    return SeasonPath(*season);
}

/// "step:from-to", with "b" for the bonus and "!" where the step is filled.
std::string Plan(const SeasonPath& path, int start, int points, int bonus = 0, int firstLocked = 9999) {
    std::string text;
    for (const SeasonGainPart& part : PlanSeasonGain(path, start, points, bonus, firstLocked))
        text += std::to_string(part.step) + ":" + std::to_string(part.from) + "-" + std::to_string(part.to) +
                (part.isBonus ? "b" : "") + (part.fillsStep ? "! " : " ");
    return text;
}

}  // namespace

TEST(SeasonPath, KnowsTheStepOfEachPlayer) {
    // The end of a step belongs to the next one: 9 is in step 0, 10 in step 1. The first pair
    // gives the others their type.
    for (const auto& [points, step] : {std::pair(-1, 0), {0, 0}, {9, 0}, {10, 1}, {59, 2}, {60, 3}, {110, 4}})
        EXPECT_EQ(Path().StepAt(points), step) << points;
    EXPECT_EQ(Path({10}, 0).StepAt(500), 1) << "there is nothing behind the path";
    // Without lengths the steps of 50 begin at 0, so 70 is in step 1.
    EXPECT_EQ(Path({}).StepAt(70), 1);
    EXPECT_EQ(Path().FirstUnclaimed(60, {0, 2}), 1);
    EXPECT_EQ(Path().FirstUnclaimed(115, {0, 1, 2}), 3);
    // Step 3 ends at 110, so at 109 it cannot be claimed yet.
    EXPECT_EQ(Path().FirstUnclaimed(109, {2, 1, 0}), std::nullopt);
}

TEST(SeasonPath, PlansHowAGainIsShown) {
    // The points come first and the bonus behind them: 5 + 30 = 35, then 35 + 20 = 55. A locked
    // step cuts off the rest, bonus included. A loss runs downwards, fills no step and stops at 0.
    const struct {
        const char* name;
        int start, points, bonus, firstLocked;
        const char* plan;
    } cases[] = {
        {"nothing", 5, 0, 0, 9999, ""},
        {"within a step", 2, 5, 2, 9999, "0:2-7 0:7-9b "},
        {"over several steps", 5, 30, 20, 9999, "0:5-10! 1:10-30! 2:30-35 2:35-55b "},
        {"exactly to the end of a step", 12, 18, 5, 9999, "1:12-30! 2:30-35b "},
        {"beyond the last one", 55, 60, 0, 9999, "2:55-60! 3:60-110! 4:110-115 "},
        {"before a locked step", 5, 10, 5, 1, "0:5-10! "},
        {"a loss", 35, -20, 0, 9999, "2:35-30 1:30-15 "},
        {"a loss of more than there is", 5, -20, 0, 9999, "0:5-0 "},
    };
    for (const auto& [name, start, points, bonus, firstLocked, plan] : cases)
        EXPECT_EQ(Plan(Path(), start, points, bonus, firstLocked), plan) << name;
    EXPECT_EQ(Plan(Path({10}, 0), 5, 20), "0:5-10! ") << "there is nothing behind the path";
}
