/*
 * Keeps the player's season: counts points along the season path, hands out chests for path steps,
 * ranks and leagues, and moves the player into the next season. A step number is derived from
 * rankPoints whenever it is needed, and the claimed lists in the player's record keep a reward
 * from being given twice. The claim endpoints demand that a step is reached and unclaimed before
 * they open anything. BeginSeason opens what was left unclaimed before it resets the counters.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "data/Season.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// A Monday. The sample game's first season began there.
constexpr int64_t kFirstSeason = 1'704'067'200'000;

const SeasonConfigDataObject& Rules(const Call& call) {
    return *call.Definitions().seasonData;
}

int StepsOnPath(const Call& call) {
    return static_cast<int>(Rules(call).rpRequirements.size());
}

/// The last step that the player has reached, on the path or behind it; -1 for none.
int LastStep(const Call& call) {
    // Each requirement is the price of one step, not a running total. With requirements 100 and
    // 200, offseasonStepRp 50 and 420 points, the path takes 300 and ends at step 1; the remaining
    // 120 pay for two more steps, so the result is 3.
    int left = call.Player().rankPoints, step = -1;
    for (const int needed : Rules(call).rpRequirements) {
        if (left < needed) return step;
        left -= needed;
        ++step;
    }
    return step + left / Rules(call).offseasonStepRp;
}

bool IsClaimed(const std::vector<int>& claimed, int step) {
    return std::find(claimed.begin(), claimed.end(), step) != claimed.end();
}

// Without a reward nothing is opened; an amount of 0 or less still opens one chest.
void OpenReward(Call& call, const RewardDataObject* reward, std::vector<Ref<ClaimedGachaData>>& opened) {
    for (int i = 0; reward && i < std::max(reward->amount, 1); ++i)
        opened.push_back(OpenChest(call, reward->gacha, call.Player().rank));
}

// Doesn't check whether the step is reached or already claimed; callers have to do that first.
void OpenStep(Call& call, int step, std::vector<Ref<ClaimedGachaData>>& opened) {
    call.Player().claimedSeasonPathRewards.Edit().push_back(step);
    // Steps are counted from 0, so the first one behind the path has the path's length as its
    // number. Each of these gives the same chest.
    if (step >= StepsOnPath(call)) {
        opened.push_back(
            OpenChest(call, call.Definitions().eraConfig->postSeasonRewardGacha, call.Player().rank));
        return;
    }
    const size_t place = static_cast<size_t>(step);
    OpenReward(call, Rules(call).freeRewards[place].Get(), opened);
    const auto& premium = Rules(call).premiumRewards;
    // The premium list may be shorter than the path; the steps beyond its end have just the free
    // reward.
    if (call.Player().seasonData->seasonPass && place < premium.size())
        OpenReward(call, premium[place].Get(), opened);
}

const DataObject* ClaimStep(Call& call) {
    // Both names are in use.
    const int step = call.Int(call.arguments["index"].IsNull() ? "rewardIndex" : "index");
    Demand(step >= 0 && step <= LastStep(call) && !IsClaimed(call.Player().claimedSeasonPathRewards, step));
    std::vector<Ref<ClaimedGachaData>> opened;
    OpenStep(call, step, opened);
    return ClaimAnswer(call, std::move(opened));
}

/// Notes that a step of a rank or league is claimed; refuses to do so twice.
void ClaimOnce(OrderedMap<int, std::vector<int>>& claimed, int group, int step) {
    // The first claim in a group creates its list here.
    std::vector<int>& steps = claimed[group];
    Demand(!IsClaimed(steps, step));
    steps.push_back(step);
}

const DataObject* ClaimRankReward(Call& call) {
    const int mmr = call.Int("mmr");
    Demand(mmr > 0 && mmr <= call.Player().topRewardMmr);
    int rank = -1, step = -1;
    for (const Ref<Brindlemark::RankThresholdDataObject>& threshold :
         call.Definitions().progressionThresholds) {
        // An entry with a rank starts a new group and the ones without continue it. Entries with
        // rank, without, with get the pairs 0/0, 0/1 and 1/0 for rank and step, and these are what
        // the claimed list stores.
        step = threshold->rank ? 0 : step + 1;
        if (threshold->rank) ++rank;
        if (threshold->mmr != mmr) continue;
        Demand(!threshold->reward.empty());
        ClaimOnce(call.Player().claimedRankRewards, rank, step);
        return ClaimAnswer(call, {OpenChest(call, threshold->reward, rank)});
    }
    Refuse("NOT_FOUND");
}

const DataObject* ClaimLeagueReward(Call& call) {
    const auto& leagues = Rules(call).leagueConfig->leagues;
    const int league = call.Int("leagueIndex"), step = call.Int("rewardIndex");
    Demand(league >= 0 && league < static_cast<int>(leagues.size()));
    const auto& steps = leagues[static_cast<size_t>(league)]->substeps;
    Demand(step >= 0 && step < static_cast<int>(steps.size()));

    const PlayerData& player = call.Player();
    // The season's record counts as well, so a reward stays within reach after the rating has
    // dropped. There may be no record yet.
    const int best = std::max(player.mmr, player.seasonRecord ? player.seasonRecord->mmr : 0);
    const Brindlemark::LeaguesThresholdDataObject& reached = *steps[static_cast<size_t>(step)];
    // A substep is placed relative to its league: with a league at 4000 and an offset of 200, a
    // rating of 4200 is needed.
    Demand(best >= leagues[static_cast<size_t>(league)]->mmr + reached.mmrOffset);
    ClaimOnce(call.Player().claimedLeagueRewards, league, step);
    return ClaimAnswer(call, {OpenChest(call, reached.reward, player.rank)});
}

const DataObject* ForgetPreviousSeason(Call& call) {
    // Its rewards were given when it ended; the player has seen them now.
    call.Player().previousSeasonRewards = nullptr;
    return nullptr;
}

// Steps on the path and behind it share ClaimStep, because their numbers run on without a break.
constexpr Route kRoutes[] = {
    {"/v1/inventory/claimSeasonReward", &ClaimStep},
    {"/v1/inventory/claimOffseasonReward", &ClaimStep},
    {"/v1/inventory/claimRankReward", &ClaimRankReward},
    {"/v1/league/claimReward", &ClaimLeagueReward},
    {"/v1/player/claimPreviousSeason", &ForgetPreviousSeason},
};

}  // namespace

int SeasonAt(int64_t time) {
    // Times before the first season count as season 1.
    return 1 + static_cast<int>(std::max<int64_t>(time - kFirstSeason, 0) / kSeasonMs);
}

int64_t SeasonStart(int season) {
    return kFirstSeason + (season - 1) * kSeasonMs;
}

void AddSeasonPoints(Call& call, int points) {
    call.Player().rankPoints += points;
    // LastStep reads rankPoints, so they have to be raised first. The index stops at the path's
    // last step, while the points go on counting for the steps behind it.
    call.Player().seasonPathIndex = std::min(LastStep(call), StepsOnPath(call) - 1);
}

void BeginSeason(Call& call) {
    PlayerData& player = call.Player();
    const int season = SeasonAt(call.now);
    // Makes repeated calls within a season harmless to its progress: the rest runs just when the
    // number differs.
    if (player.seasonData->currentSeason == season) return;

    PreviousSeasonRewards* rewards = New<PreviousSeasonRewards>();
    rewards->seasonPass = player.seasonData->seasonPass;
    // Has to come before the reset below, since LastStep needs the old points and OpenStep the old
    // season pass and claimed list.
    for (int step = 0; step <= LastStep(call); ++step) {
        if (!IsClaimed(player.claimedSeasonPathRewards, step)) OpenStep(call, step, rewards->claimedGachas);
    }
    if (!rewards->claimedGachas.empty()) player.previousSeasonRewards = rewards;

    player.seasonData->currentSeason = season;
    player.seasonData->seasonPass = false;
    player.rankPoints = 0;
    player.seasonPathIndex = -1;
    player.claimedSeasonPathRewards.Edit().clear();
    player.claimedLeagueRewards.Clear();
    player.seasonRecord = nullptr;

    const Brindlemark::LeagueConfigDataObject& leagues = *Rules(call).leagueConfig;
    // Without leagues the player's own rating is the limit, which leaves it unchanged below.
    const int firstLeague = leagues.leagues.empty() ? player.mmr : leagues.leagues.front()->mmr;
    if (player.mmr > firstLeague) {
        // The pullback ends at the first league: with that at 4000 and a pullback of 500, 5000
        // becomes 4500 but 4300 becomes 4000. The rank follows the new rating.
        player.mmr = std::max(player.mmr - leagues.seasonChangeLeaguePullbackAmount, firstLeague);
        player.rank = RankAt(call.Definitions(), player.mmr);
    }
}

const std::span<const Route> kSeasonRoutes = kRoutes;

}  // namespace Backend
