/*
 * Answers questions about two rating ladders kept in GameConfig: ranks with their steps, and
 * leagues with their substeps. The rank lookups walk one flat threshold list whose entries mark
 * where a new rank begins, so rank and step are counted on the way. The league lookups read the
 * league list or m_leagueThresholds, and rely on the totals and indices that
 * GenerateLeagueThresholds computes. Lookups by rating need their lists in ascending order, and an
 * entry at exactly the rating counts as reached. Ranks, steps and leagues are numbered from 0;
 * GetRankAtMmr and GetLeagueAtMmr give -1 below the first entry.
 */
#include "app/RankLadders.h"

#include <algorithm>

#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "data/Season.h"
#include "framework/SpriteS.h"

namespace Brindlemark {

namespace {

using Thresholds = std::vector<Ref<RankThresholdDataObject>>;

const Thresholds& RankThresholds() {
    return GameConfig::m_rankThresholds;
}

Thresholds::const_iterator FirstAbove(int rating) {
    return std::ranges::find_if(RankThresholds(),
                                [&](const auto& threshold) { return threshold->mmr > rating; });
}

/// A threshold's place, counted in ranks and steps.
struct RankStep {
    int rank = -1;
    int step = -1;
    // A nonzero rank field opens a new rank at step 0; otherwise the step goes up by one. Entries
    // with rank 1, 0, 0, 1 land on (0,0), (0,1), (0,2) and (1,0). Both counts start at -1 so that
    // the first entry arrives at 0.
    void GoOnTo(const RankThresholdDataObject& threshold) {
        rank += threshold.rank;
        step = threshold.rank ? 0 : step + 1;
    }
};

// Needs the exact mmr of a threshold; a rating between two thresholds finds nothing.
std::optional<RankStep> FindStep(int thresholdMmr) {
    RankStep place;
    for (const RankThresholdDataObject* threshold : RankThresholds()) {
        place.GoOnTo(*threshold);
        if (threshold->mmr == thresholdMmr) return place;
    }
    return {};
}

// A rank or league without an entry among the claims counts as unclaimed.
bool IsClaimed(const RankLadders::ClaimedSteps& claimed, int rankOrLeague, int step) {
    const std::vector<int>* steps = claimed.Find(rankOrLeague);
    return steps && std::ranges::count(*steps, step) > 0;
}

const std::vector<Ref<League>>& Leagues() {
    // Static because a reference to it is returned, which must outlive the call.
    static const std::vector<Ref<League>> none;
    return GameConfig::m_leagueConfigs ? GameConfig::m_leagueConfigs->leagues : none;
}

}  // namespace

// --- Ranks

int RankLadders::CalculateMaxRankFromRankThresholds() {
    if (RankThresholds().empty()) return 0;
    // Ranks count from 0, so the highest is one less than the number of entries that open one: 5
    // openings give 4.
    return static_cast<int>(std::ranges::count_if(RankThresholds(), [](const auto& t) { return t->rank; })) -
           1;
}

int RankLadders::GetRankAtMmr(int rating) {
    RankStep place;
    for (const RankThresholdDataObject* threshold : RankThresholds()) {
        if (threshold->mmr > rating) break;
        place.GoOnTo(*threshold);
    }
    return place.rank;
}

int RankLadders::GetThresholdIndex(int rating) {
    return FindStep(rating).value_or(RankStep()).step;
}

int RankLadders::GetCheckpointIndexAtMmr(int rating) {
    int checkpoint = -1;
    for (size_t i = 0; i < RankThresholds().size(); ++i) {
        if (RankThresholds()[i]->checkpoint) checkpoint = static_cast<int>(i);
        if (RankThresholds()[i]->mmr > rating) return checkpoint;
    }
    // Once the rating has reached every threshold the result is the list's size, one past the last
    // index.
    return static_cast<int>(RankThresholds().size());
}

bool RankLadders::IsThresholdRewardClaimed(int thresholdMmr, const ClaimedSteps& claimed) {
    const std::optional<RankStep> place = FindStep(thresholdMmr);
    return place && IsClaimed(claimed, place->rank, place->step);
}

RankThresholdDataObject* RankLadders::GetNextThreshold(int rating) {
    const auto next = FirstAbove(rating);
    return next == RankThresholds().end() ? nullptr : next->Get();
}

RankThresholdDataObject* RankLadders::GetPreviousThreshold(int rating) {
    // With thresholds at 0, 100 and 200, a rating of 100 has 200 as the next and 100 as the
    // previous one. Beyond the last threshold this is end(), and std::prev then yields the last
    // entry.
    const auto next = FirstAbove(rating);
    return next == RankThresholds().begin() ? nullptr : std::prev(next)->Get();
}

int RankLadders::GetPreviousThresholdMmr(int rating) {
    const RankThresholdDataObject* previous = GetPreviousThreshold(rating);
    return previous ? previous->mmr : 0;
}

RankThresholdDataObject* RankLadders::GetRankThreshold(int rank) {
    RankStep place;
    for (RankThresholdDataObject* threshold : RankThresholds()) {
        place.GoOnTo(*threshold);
        // The first match is the entry that opens the rank; its later steps keep the same count.
        if (place.rank == rank) return threshold;
    }
    return nullptr;
}

Data::RankVisualsDataObject* RankLadders::GetRankColors(int rank) {
    const auto& ranks = GameConfig::m_rankConfigs;
    // Ranks beyond the configured ones start over: with 10 configs, rank 12 uses entry 2. Negative
    // ranks use entry 0, and the inner max avoids a division by zero when there are no configs.
    return ranks.at(static_cast<size_t>(std::max(rank, 0)) % std::max<size_t>(ranks.size(), 1))->visuals;
}

// --- Leagues

std::vector<Ref<LeaguesThresholdDataObject>> RankLadders::GenerateLeagueThresholds() {
    // The steps are the config's own objects, filled in place, so running this again just writes
    // the numbers anew.
    std::vector<Ref<LeaguesThresholdDataObject>> steps;
    const std::vector<Ref<League>>& leagues = Leagues();
    for (size_t i = 0; i < leagues.size(); ++i) {
        leagues[i]->index = static_cast<int>(i);
        for (const Ref<LeaguesThresholdDataObject>& step : leagues[i]->substeps) {
            const int stepsInLeague = std::max(GameConfig::m_leagueConfigs->maxSubstepsCountPerLeague, 1);
            // The size before the push is the step's place in the whole ladder. With 3 steps per
            // league, place 4 becomes league 1, step 1. The max above keeps the divisor from being
            // 0.
            step->stepTotal = static_cast<int>(steps.size());
            step->leagueIndex = step->stepTotal / stepsInLeague;
            step->stepIndex = step->stepTotal % stepsInLeague;
            step->leagueName = leagues[i]->name;
            step->mmrTotal = leagues[i]->mmr + step->mmrOffset;
            steps.push_back(step);
        }
    }
    return steps;
}

bool RankLadders::PlayerIsAtLeagues(int rating) {
    return GetLeagueThresholdAtMmr(rating) != nullptr;
}

int RankLadders::GetLeagueAtMmr(int rating) {
    const std::vector<Ref<League>>& leagues = Leagues();
    const auto above =
        std::ranges::find_if(leagues, [&](const auto& league) { return league->mmr > rating; });
    // The league before the first one above the rating. If none is above, that is the last league;
    // if all are, -1.
    return static_cast<int>(above - leagues.begin()) - 1;
}

int RankLadders::GetLeagueTotalStepAtMmr(int rating) {
    const auto above =
        std::ranges::find_if(m_leagueThresholds, [&](const auto& step) { return step->mmrTotal > rating; });
    return static_cast<int>(above - m_leagueThresholds.begin()) - 1;
}

LeaguesThresholdDataObject* RankLadders::GetLeagueThresholdAtMmr(int rating) {
    // Runs from the top, so the first match is the highest step reached. Testing before the
    // decrement lets the unsigned index stop at 0 without wrapping.
    for (size_t i = m_leagueThresholds.size(); i-- > 0;) {
        if (m_leagueThresholds[i]->mmrTotal <= rating) return m_leagueThresholds[i];
    }
    return nullptr;
}

bool RankLadders::IsLeagueThresholdRewardClaimed(const LeaguesThresholdDataObject& step,
                                                 const ClaimedSteps& claimed) {
    return IsClaimed(claimed, step.leagueIndex, step.stepIndex);
}

std::string RankLadders::GetLeagueIdForLeagueNumber(int number, bool forceLowerCase) {
    const std::vector<Ref<League>>& leagues = Leagues();
    if (number < 0 || number >= static_cast<int>(leagues.size())) return "";
    const std::string_view name = Trim(leagues[static_cast<size_t>(number)]->name);
    return forceLowerCase ? ToLower(name) : std::string(name);
}

int RankLadders::GetLeagueNumberForLeagueName(std::string_view name) {
    const std::vector<Ref<League>>& leagues = Leagues();
    const auto league = std::ranges::find(leagues, ToLower(Trim(name)),
                                          [](const auto& other) { return ToLower(Trim(other->name)); });
    // Unknown and empty names give 0, which is also the first league's number, so callers can't
    // tell them apart.
    return name.empty() || league == leagues.end() ? 0 : static_cast<int>(league - leagues.begin());
}

int Data::TitleDataObject::LeagueNumber() const {
    const NullableText league = LeagueId();
    return league.IsNull() ? 1 : RankLadders::GetLeagueNumberForLeagueName(league);
}

LeagueVisualsDataObject* RankLadders::GetLeagueColors(int league) {
    // Unlike rank colours this doesn't wrap: a negative number becomes a huge index, and at()
    // throws for it as for any other beyond the list.
    return Leagues().at(static_cast<size_t>(league))->visuals;
}

Frame* RankLadders::GetFrameForMMR(int rating) {
    const int league = GetLeagueAtMmr(rating);
    // Below the first league there is no badge to name, so the trophy icon stands in.
    if (league < 0) return SpriteS::GetFrame(ItemKinds::TROPHY_ICON);
    return SpriteS::GetFrame(std::string(ItemKinds::LEAGUE_BADGE_ICON_PREFIX) +
                             GetLeagueIdForLeagueNumber(league, true));
}

}  // namespace Brindlemark
