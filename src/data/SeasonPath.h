#pragma once

#include <optional>
#include <vector>

namespace Brindlemark {

namespace Data {
class SeasonConfigDataObject;
}

/// The season's path by rank points. Behind its last step others follow without an end, all of one length.
class SeasonPath {
  public:
    SeasonPath() = default;
    explicit SeasonPath(const Data::SeasonConfigDataObject& season);

    /// Those before the off-season.
    int StepCount() const { return static_cast<int>(m_ends.size()); }
    // In rank points.
    int StartOf(int step) const;
    int EndOf(int step) const { return StartOf(step + 1); }
    /// That of a player with so many points. All steps before it have been reached.
    int StepAt(int points) const;
    /// The first one that has been reached and whose reward is still to be had.
    std::optional<int> FirstUnclaimed(int points, const std::vector<int>& claimed) const;

  private:
    std::vector<int> m_ends;
    int m_offSeasonLength = 0;
};

/// How a part of a gain runs along one step of the path.
struct SeasonGainPart {
    int step;
    int from, to;  ///< rank points
    bool isBonus, fillsStep;
};

/// What the season's bar has to show when a player wins points, or loses some. The bonus is counted after the
/// others. It ends before the first step that is still locked.
std::vector<SeasonGainPart> PlanSeasonGain(const SeasonPath& path, int start, int points, int bonus,
                                           int firstLocked);

}  // namespace Brindlemark
