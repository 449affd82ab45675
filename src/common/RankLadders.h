#pragma once

#include "data/GameConfig.h"
#include "data/Ladder.h"

class Frame;

namespace Brindlemark {

class LeagueVisualsDataObject;
class LeaguesThresholdDataObject;

namespace Data {
class RankVisualsDataObject;
}

/// Where a rating stands: on the ladder of ranks, and above it on that of leagues. Ranks and leagues count
/// from 0, as do the steps in each; -1 is below the first. A rating that is just that of a step has reached
/// it. GameManager inherits this.
class RankLadders {
  public:
    static inline Ladder s_ranks, s_leagues;

    // --- Ranks.
    static inline int MaxRankCached = 0;
    static int MaxRank() { return MaxRankCached; }
    static int GetRankAtMmr(int rating);
    /// How many ranks have begun.
    static int GetRankForMmr(int rating) { return GetRankAtMmr(rating) + 1; }
    /// The step that has exactly this rating, counted in its rank; else -1.
    static int GetThresholdIndex(int rating);
    /// The place of the last checkpoint up to and including the next threshold; their number behind the last
    /// one.
    static int GetCheckpointIndexAtMmr(int rating);
    static bool IsThresholdRewardClaimed(int thresholdMmr, const ClaimedSteps& claimed);

    // None where there is no such threshold.
    static RankThresholdDataObject* GetNextThreshold(int rating);
    static RankThresholdDataObject* GetPreviousThreshold(int rating);
    /// 0 below the first threshold.
    static int GetPreviousThresholdMmr(int rating);
    /// Where a rank begins.
    static RankThresholdDataObject* GetRankThreshold(int rank);

    /// They begin anew when there are more ranks than colours.
    static Data::RankVisualsDataObject* GetRankColors(int rank);

    // --- Leagues.
    /// The steps of all leagues.
    static inline std::vector<Ref<LeaguesThresholdDataObject>> m_leagueThresholds;
    /// Makes them of the leagues' own steps, which then know their places.
    static std::vector<Ref<LeaguesThresholdDataObject>> GenerateLeagueThresholds();
    static bool LeagueThresholdDataIsAvailable() { return !m_leagueThresholds.empty(); }
    static bool PlayerIsAtLeagues(int rating);
    static int GetLeagueAtMmr(int rating);
    /// Counted in all leagues.
    static int GetLeagueTotalStepAtMmr(int rating);
    /// None below the first step.
    static LeaguesThresholdDataObject* GetLeagueThresholdAtMmr(int rating);
    static bool IsLeagueThresholdRewardClaimed(const LeaguesThresholdDataObject& step,
                                               const ClaimedSteps& claimed);

    /// "" for a number that no league has.
    static std::string GetLeagueIdForLeagueNumber(int number, bool forceLowerCase);
    /// Without regard to letter case; 0 for an unknown name.
    static int GetLeagueNumberForLeagueName(std::string_view name);
    static LeagueVisualsDataObject* GetLeagueColors(int league);

    /// The picture beside a rating: its league's badge, or a trophy below the leagues.
    static Frame* GetFrameForMMR(int rating);

  protected:
    /// Of the rules that hold now.
    static void BuildLadders();
};

}  // namespace Brindlemark
