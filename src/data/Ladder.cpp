/*
 * Turns rank or league thresholds into one common list of steps, then finds places in it by rating
 * or group and decides which rewards can be claimed. Places are indexes into that list, with -1
 * for none. Nothing here sorts the steps, so they must come in by rising rating for StepAt to be
 * right.
 */
#include "data/Ladder.h"

#include <algorithm>

#include "data/Season.h"

namespace Brindlemark {

Ladder::Ladder(const std::vector<Ref<RankThresholdDataObject>>& ranks) {
    // The threshold's rank is an increment: 1 opens the next rank, 0 continues the current one.
    // Values of 1, 0, 0, 1 give the ranks 0, 0, 0, 1 and the steps 0, 1, 2, 0.
    int rank = -1, step = -1;
    for (const RankThresholdDataObject* threshold : ranks) {
        rank += threshold->rank;
        step = threshold->rank ? 0 : step + 1;
        steps.push_back({threshold->mmr, threshold->reward, rank, step, threshold->checkpoint});
    }
}

Ladder::Ladder(const std::vector<Ref<LeaguesThresholdDataObject>>& leagues) {
    for (const LeaguesThresholdDataObject* step : leagues)
        steps.push_back(
            {step->mmrTotal, step->reward, step->leagueIndex, step->stepIndex, step->stepIndex == 0});
}

int Ladder::StepAt(int rating) const {
    // The step before the first one above the rating is the one reached. With steps at 0, 100 and
    // 200, a rating of 150 finds place 2 and answers 1, and so does exactly 100. Past the last
    // step, the end iterator leads to the last place.
    const auto above = std::ranges::find_if(steps, [&](const auto& step) { return step.rating > rating; });
    return static_cast<int>(above - steps.begin()) - 1;
}

int Ladder::GroupAt(int rating) const {
    const int place = StepAt(rating);
    // A place of -1 must not get to operator[], where it would become a huge index and make at()
    // throw.
    return place < 0 ? -1 : (*this)[place].group;
}

template <class T>
static int PlaceOf(const std::vector<LadderStep>& steps, T LadderStep::* member, T value) {
    // The first match wins, which is why StartOf gets the beginning of a group and not a later
    // step.
    const auto found = std::ranges::find(steps, value, member);
    return found == steps.end() ? -1 : static_cast<int>(found - steps.begin());
}

int Ladder::Find(int rating) const {
    return PlaceOf(steps, &LadderStep::rating, rating);
}

int Ladder::StartOf(int group) const {
    return PlaceOf(steps, &LadderStep::group, group);
}

bool Ladder::IsClaimed(const LadderStep& step, const ClaimedSteps& claimed) {
    // Claims are kept by the step's number in its group, not by its place on the ladder.
    const std::vector<int>* steps = claimed.Find(step.group);
    return steps && std::ranges::count(*steps, step.step) > 0;
}

RewardState Ladder::StateOf(const LadderStep& step, const ClaimedSteps& claimed, int best) {
    // Asked first, so a claimed step stays CLAIMED even if the best rating given is below it.
    if (IsClaimed(step, claimed)) return RewardState::CLAIMED;
    return step.rating < 1 || step.rating > best ? RewardState::NOT_EARNED : RewardState::CLAIMABLE;
}

int Ladder::FirstUnclaimed(const ClaimedSteps& claimed, int best) const {
    const auto waits = [&](const LadderStep& step) {
        // StateOf doesn't look at the reward, so steps without one have to be passed over here.
        return !step.reward.empty() && StateOf(step, claimed, best) == RewardState::CLAIMABLE;
    };
    const auto found = std::ranges::find_if(steps, waits);
    return found == steps.end() ? -1 : static_cast<int>(found - steps.begin());
}

}  // namespace Brindlemark
