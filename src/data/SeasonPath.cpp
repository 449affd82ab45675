/*
 * Maps rank points to steps of the season's path and splits a gain or loss into parts, one for
 * each step it touches. SeasonPath copies the thresholds when it is built, so later changes to the
 * season don't reach it. PlanSeasonGain walks the path twice, first for the points and then for
 * the bonus.
 */
#include "data/SeasonPath.h"

#include <algorithm>

#include "data/Season.h"

namespace Brindlemark {

SeasonPath::SeasonPath(const Data::SeasonConfigDataObject& season)
    : m_ends(season.Thresholds()), m_offSeasonLength(std::max(season.offseasonStepRp, 0)) {}

// With ends at 10 and 30 and an off-season length of 5, step 4 starts two lengths behind the path,
// at 40.
int SeasonPath::StartOf(int step) const {
    if (step <= 0) return 0;
    const int onPath = std::min(step, StepCount());
    const int end = onPath == 0 ? 0 : m_ends[static_cast<size_t>(onPath) - 1];
    return end + (step - onPath) * m_offSeasonLength;
}

int SeasonPath::StepAt(int points) const {
    // Points that equal an end already belong to the next step: with ends at 10 and 30, 10 points
    // are in step 1.
    const auto end = std::ranges::upper_bound(m_ends, points);
    if (end != m_ends.end()) return static_cast<int>(end - m_ends.begin());
    const int behind = std::max(points - StartOf(StepCount()), 0);
    return StepCount() + (m_offSeasonLength == 0 ? 0 : behind / m_offSeasonLength);
}

std::optional<int> SeasonPath::FirstUnclaimed(int points, const std::vector<int>& claimed) const {
    for (int step = 0; step < StepAt(points); ++step)
        if (std::ranges::find(claimed, step) == claimed.end()) return step;
    return {};
}

namespace {

/// Each part ends where its step does.
void Run(const SeasonPath& path, int& at, int points, bool isBonus, int firstLocked,
         std::vector<SeasonGainPart>& parts) {
    const int goal = std::max(at + points, 0);
    while (at != goal) {
        const bool rises = goal > at;
        // A loss standing on a border has to run through the step below it, hence the point less.
        const int step = path.StepAt(rises ? at : at - 1);
        const int end = rises ? std::min(goal, path.EndOf(step)) : std::max(goal, path.StartOf(step));
        if (end == at || (rises && step >= firstLocked)) return;
        parts.push_back({step, at, end, isBonus, rises && end == path.EndOf(step)});
        at = end;
    }
}

}  // namespace

std::vector<SeasonGainPart> PlanSeasonGain(const SeasonPath& path, int start, int points, int bonus,
                                           int firstLocked) {
    std::vector<SeasonGainPart> parts;
    // Run moves `start` along, so the bonus begins where the points have ended.
    Run(path, start, points, false, firstLocked, parts);
    Run(path, start, bonus, true, firstLocked, parts);
    return parts;
}

}  // namespace Brindlemark
