#include "common/RankLadders.h"

#include <algorithm>
#include <limits>

#include "data/Cosmetics.h"
#include "data/ItemKinds.h"
#include "data/Season.h"
#include "framework/SpriteS.h"

namespace Brindlemark {

namespace {

const std::vector<Ref<League>>& Leagues() {
    static const std::vector<Ref<League>> none;
    return GameConfig::m_leagueConfigs ? GameConfig::m_leagueConfigs->leagues : none;
}

}  // namespace

// --- Ranks

void RankLadders::BuildLadders() {
    s_ranks = Ladder(GameConfig::m_rankThresholds);
    m_leagueThresholds = GenerateLeagueThresholds();
    s_leagues = Ladder(m_leagueThresholds);
    MaxRankCached = 0;
    for (const LadderStep& step : s_ranks.steps)
        MaxRankCached = std::max(MaxRankCached, step.group);
}

static RankThresholdDataObject* RankThreshold(int place) {
    const auto& thresholds = GameConfig::m_rankThresholds;
    return place >= 0 && place < std::ssize(thresholds) ? thresholds[static_cast<size_t>(place)].Get()
                                                        : nullptr;
}

int RankLadders::GetRankAtMmr(int rating) {
    return s_ranks.GroupAt(rating);
}

int RankLadders::GetThresholdIndex(int rating) {
    const int place = s_ranks.Find(rating);
    return place < 0 ? -1 : s_ranks[place].step;
}

int RankLadders::GetCheckpointIndexAtMmr(int rating) {
    int place = s_ranks.StepAt(rating) + 1;
    if (place == s_ranks.Size()) return place;
    while (place >= 0 && !s_ranks[place].isCheckpoint)
        --place;
    return place;
}

bool RankLadders::IsThresholdRewardClaimed(int thresholdMmr, const ClaimedSteps& claimed) {
    const int place = s_ranks.Find(thresholdMmr);
    return place >= 0 && Ladder::IsClaimed(s_ranks[place], claimed);
}

RankThresholdDataObject* RankLadders::GetNextThreshold(int rating) {
    return RankThreshold(s_ranks.StepAt(rating) + 1);
}

RankThresholdDataObject* RankLadders::GetPreviousThreshold(int rating) {
    return RankThreshold(s_ranks.StepAt(rating));
}

int RankLadders::GetPreviousThresholdMmr(int rating) {
    const RankThresholdDataObject* previous = GetPreviousThreshold(rating);
    return previous ? previous->mmr : 0;
}

RankThresholdDataObject* RankLadders::GetRankThreshold(int rank) {
    return RankThreshold(s_ranks.StartOf(rank));
}

Data::RankVisualsDataObject* RankLadders::GetRankColors(int rank) {
    const auto& ranks = GameConfig::m_rankConfigs;
    return ranks.at(static_cast<size_t>(std::max(rank, 0)) % std::max<size_t>(ranks.size(), 1))->visuals;
}

// --- Leagues

std::vector<Ref<LeaguesThresholdDataObject>> RankLadders::GenerateLeagueThresholds() {
    std::vector<Ref<LeaguesThresholdDataObject>> steps;
    const std::vector<Ref<League>>& leagues = Leagues();
    for (size_t i = 0; i < leagues.size(); ++i) {
        leagues[i]->index = static_cast<int>(i);
        for (const Ref<LeaguesThresholdDataObject>& step : leagues[i]->substeps) {
            // Without a number, all belong to the first league.
            const int perLeague = GameConfig::m_leagueConfigs->maxSubstepsCountPerLeague;
            const int stepsInLeague = perLeague > 0 ? perLeague : std::numeric_limits<int>::max();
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
    return static_cast<int>(above - leagues.begin()) - 1;
}

int RankLadders::GetLeagueTotalStepAtMmr(int rating) {
    return s_leagues.StepAt(rating);
}

LeaguesThresholdDataObject* RankLadders::GetLeagueThresholdAtMmr(int rating) {
    const int place = s_leagues.StepAt(rating);
    return place < 0 ? nullptr : m_leagueThresholds[static_cast<size_t>(place)].Get();
}

bool RankLadders::IsLeagueThresholdRewardClaimed(const LeaguesThresholdDataObject& step,
                                                 const ClaimedSteps& claimed) {
    return Ladder::IsClaimed(s_leagues[step.stepTotal], claimed);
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
    return name.empty() || league == leagues.end() ? 0 : static_cast<int>(league - leagues.begin());
}

int Data::TitleDataObject::LeagueNumber() const {
    const NullableText league = LeagueId();
    return league.IsNull() ? 1 : RankLadders::GetLeagueNumberForLeagueName(league);
}

LeagueVisualsDataObject* RankLadders::GetLeagueColors(int league) {
    return Leagues().at(static_cast<size_t>(league))->visuals;
}

Frame* RankLadders::GetFrameForMMR(int rating) {
    const int league = GetLeagueAtMmr(rating);
    if (league < 0) return SpriteS::GetFrame(ItemKinds::TROPHY_ICON);
    return SpriteS::GetFrame(std::string(ItemKinds::LEAGUE_BADGE_ICON_PREFIX) +
                             GetLeagueIdForLeagueNumber(league, true));
}

}  // namespace Brindlemark
