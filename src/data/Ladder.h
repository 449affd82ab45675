#pragma once

#include <string>
#include <vector>

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class LeaguesThresholdDataObject;
class RankThresholdDataObject;

/// Of what can be won on the way up.
enum class RewardState { CLAIMABLE, CLAIMED, NOT_EARNED };

/// Rewards that were claimed: steps by their rank or league.
using ClaimedSteps = OrderedMap<int, std::vector<int>>;

struct LadderStep {
    int rating = 0;      ///< from which on it is reached
    std::string reward;  ///< a chest; "" for none
    int group = 0;       ///< the rank or league, from 0
    int step = 0;        ///< in the group; 0 begins it
    bool isCheckpoint = false;
};

/// The way up through ranks, leagues or a season: steps by rising ratings, and who may claim what. Game and
/// server climb the same one.
class Ladder {
  public:
    Ladder() = default;
    explicit Ladder(std::vector<LadderStep> steps) : steps(std::move(steps)) {}
    explicit Ladder(const std::vector<Ref<RankThresholdDataObject>>& ranks);
    /// Their steps know their places already.
    explicit Ladder(const std::vector<Ref<LeaguesThresholdDataObject>>& leagues);

    /// The place of the last step that a rating has reached; -1 below the first one.
    int StepAt(int rating) const;
    /// Its rank or league.
    int GroupAt(int rating) const;
    /// The place of the step with exactly this rating, or else -1.
    int Find(int rating) const;
    /// Where a rank or league begins, or else -1.
    int StartOf(int group) const;

    static bool IsClaimed(const LadderStep& step, const ClaimedSteps& claimed);
    /// For a player whose best rating is this. Where everybody begins, nothing is earned.
    static RewardState StateOf(const LadderStep& step, const ClaimedSteps& claimed, int best);
    /// The place of the first reward that waits to be claimed, or else -1.
    int FirstUnclaimed(const ClaimedSteps& claimed, int best) const;

    int Size() const { return static_cast<int>(steps.size()); }
    const LadderStep& operator[](int place) const { return steps.at(static_cast<size_t>(place)); }

    std::vector<LadderStep> steps;
};

}  // namespace Brindlemark
