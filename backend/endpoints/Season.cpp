#include "backend/endpoints/Season.h"

#include <algorithm>
#include <iterator>

#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Shop.h"
#include "data/Ladder.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/SeasonPath.h"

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
    return Brindlemark::SeasonPath(Rules(call)).StepAt(call.Player().rankPoints) - 1;
}

bool IsClaimed(const std::vector<int>& claimed, int step) {
    return std::find(claimed.begin(), claimed.end(), step) != claimed.end();
}

void OpenReward(Call& call, const RewardDataObject* reward, std::vector<Ref<ClaimedGachaData>>& opened) {
    for (int i = 0; reward && i < std::max(reward->amount, 1); ++i)
        opened.push_back(OpenChest(call, reward->gacha, call.Player().rank));
}

/// Keeps the rank at which a reward was claimed, so that players go on seeing what its chest gave them,
/// whatever rank they reach.
void NoteRank(Call& call, int step, bool isPremium) {
    call.Player().seasonData->rewardRanks[step].resize(isPremium ? 2 : 1, call.Player().rank);
}

void OpenPremiumReward(Call& call, int step, std::vector<Ref<ClaimedGachaData>>& opened) {
    NoteRank(call, step, true);
    const auto& premium = Rules(call).premiumRewards;
    if (step < static_cast<int>(premium.size()))
        OpenReward(call, premium[static_cast<size_t>(step)].Get(), opened);
}

void OpenStep(Call& call, int step, std::vector<Ref<ClaimedGachaData>>& opened) {
    call.Player().claimedSeasonPathRewards.Edit().push_back(step);
    if (step >= StepsOnPath(call)) {
        opened.push_back(
            OpenChest(call, call.Definitions().eraConfig->postSeasonRewardGacha, call.Player().rank));
        return;
    }
    NoteRank(call, step, false);
    OpenReward(call, Rules(call).freeRewards[static_cast<size_t>(step)].Get(), opened);
    if (call.Player().seasonData->seasonPass) OpenPremiumReward(call, step, opened);
}

const DataObject* ClaimStep(Call& call) {
    const int step = call.Int("rewardIndex");
    Demand(step >= 0 && step <= LastStep(call) && !IsClaimed(call.Player().claimedSeasonPathRewards, step));
    std::vector<Ref<ClaimedGachaData>> opened;
    OpenStep(call, step, opened);
    return ClaimAnswer(call, std::move(opened));
}

/// Notes that a step of a rank or league is claimed; refuses what isn't reached, and to do so twice.
void ClaimOnce(OrderedMap<int, std::vector<int>>& claimed, const Brindlemark::LadderStep& step, int best) {
    Demand(!step.reward.empty() &&
           Brindlemark::Ladder::StateOf(step, claimed, best) == Brindlemark::RewardState::CLAIMABLE);
    claimed[step.group].push_back(step.step);
}

const DataObject* ClaimRankReward(Call& call) {
    const Brindlemark::Ladder ranks(call.Definitions().progressionThresholds);
    const int place = ranks.Find(call.Int("mmr"));
    if (place < 0) Refuse("NOT_FOUND");
    ClaimOnce(call.Player().claimedRankRewards, ranks[place], call.Player().topRewardMmr);
    return ClaimAnswer(call, {OpenChest(call, ranks[place].reward, ranks[place].group)});
}

Brindlemark::Ladder Leagues(const Call& call) {
    Brindlemark::Ladder ladder;
    int number = 0;
    for (const Ref<Brindlemark::League>& league : Rules(call).leagueConfig->leagues) {
        int step = 0;
        for (const Ref<Brindlemark::LeaguesThresholdDataObject>& each : league->substeps)
            ladder.steps.push_back({league->mmr + each->mmrOffset, each->reward, number, step++});
        ++number;
    }
    return ladder;
}

int BestOfSeason(const PlayerData& player) {
    return std::max(player.mmr, player.seasonRecord ? player.seasonRecord->mmr : 0);
}

const DataObject* ClaimLeagueReward(Call& call) {
    const int league = call.Int("leagueIndex"), number = call.Int("rewardIndex");
    for (const Brindlemark::LadderStep& step : Leagues(call).steps) {
        if (step.group != league || step.step != number) continue;
        ClaimOnce(call.Player().claimedLeagueRewards, step, BestOfSeason(call.Player()));
        return ClaimAnswer(call, {OpenChest(call, step.reward, call.Player().rank)});
    }
    Refuse("VALIDATION_ERROR");
}

const DataObject* ShowLeagues(Call& call) {
    FreeAnswer* answer = New<FreeAnswer>();
    answer->content = call.game.leagueInfos;
    return answer;
}

/// The best players of a season get a chest each, by their place.
void RewardBest(Call& call, int season, std::vector<Ref<ClaimedGachaData>>& opened) {
    const std::vector<std::string>& chests = call.Definitions().topFiveRankedRewardConfig->gachaNames;
    const std::vector<Ranked> people = RankingOf(call, season);
    const auto self = std::ranges::find(people, call.Player().playerId, &Ranked::person);
    if (self == people.end()) return;
    // Who has the same rating has the same place.
    const auto place = std::ranges::find(people, self->mmr, &Ranked::mmr) - people.begin();
    if (place < std::ssize(chests))
        opened.push_back(OpenChest(call, chests[static_cast<size_t>(place)], call.Player().rank));
}

const DataObject* ForgetPreviousSeason(Call& call) {
    // Its rewards were given when it ended; the player has seen them now.
    call.Player().previousSeasonRewards = nullptr;
    return nullptr;
}

constexpr Route kSeasonEndpoints[] = {
    {"/v1/inventory/claimSeasonReward", &ClaimStep},
    {"/v1/inventory/claimOffseasonReward", &ClaimStep},
    {"/v1/inventory/claimRankReward", &ClaimRankReward},
    {"/v1/league/claimReward", &ClaimLeagueReward},
    {"/v1/league/leagueInfos", &ShowLeagues},
    {"/v1/player/claimPreviousSeason", &ForgetPreviousSeason},
};

}  // namespace

int SeasonAt(int64_t time) {
    return 1 + static_cast<int>(std::max<int64_t>(time - kFirstSeason, 0) / kSeasonMs);
}

int64_t SeasonStart(int season) {
    return kFirstSeason + (season - 1) * kSeasonMs;
}

int RatingNow(const Context& context, int rating, int season) {
    const Brindlemark::LeagueConfigDataObject& rules = *context.Definitions().seasonData->leagueConfig;
    if (season >= SeasonAt(context.now) || rules.leagues.empty()) return rating;
    return rating -
           std::clamp(rating - rules.leagues.front()->mmr, 0, rules.seasonChangeLeaguePullbackAmount);
}

int RatingNow(const Context& context, const PlayerEntry& player) {
    return RatingNow(context, player.rating, player.season);
}

void AddSeasonPoints(Call& call, int points) {
    const int before = LastStep(call);
    call.Player().rankPoints += points;
    call.Player().seasonPathIndex = std::min(LastStep(call), StepsOnPath(call) - 1);
    CountForQuests(call, QuestDataObject::QUEST_EARN_SEASON_EXP, points);
    CountForQuests(call, QuestDataObject::QUEST_SEASON_PATH_PROGRESS, LastStep(call) - before);
}

void OpenSeasonPass(Call& call, std::vector<Ref<ClaimedGachaData>>& opened) {
    Demand(call.Player().seasonData->currentSeason == SeasonAt(call.now), "SEASON_CHANGED");
    Demand(!call.Player().seasonData->seasonPass);
    call.Player().seasonData->seasonPass = true;
    for (const int step : *call.Player().claimedSeasonPathRewards)
        OpenPremiumReward(call, step, opened);
    CountForQuests(call, QuestDataObject::QUEST_SEASON_PASS_USER);
}

/// Keeps what the season that ends has given by itself, to be shown when the next one begins.
static void ShowInNextSeason(Call& call, const std::vector<Ref<ClaimedGachaData>>& chests,
                             const std::vector<Ref<ClaimedGachaData>>& ofLeagues) {
    if (chests.empty() && ofLeagues.empty()) return;
    // There may be some that the player has yet to see.
    Ref<PreviousSeasonRewards>& rewards = call.Player().previousSeasonRewards;
    if (!rewards) rewards = New<PreviousSeasonRewards>();
    const PlayerSeasonData& ended = *call.Player().seasonData;
    rewards->season = ended.currentSeason;
    rewards->eraName = EraOf(call, ended.currentSeason);
    rewards->seasonPass = ended.seasonPass;
    std::ranges::copy(chests, std::back_inserter(rewards->claimedGachas));
    std::ranges::copy(ofLeagues, std::back_inserter(rewards->leagueGachas));
}

void BeginSeason(Call& call) {
    PlayerData& player = call.Player();
    const int season = SeasonAt(call.now);
    const int last = player.seasonData->currentSeason;
    if (last == season) return;

    std::vector<Ref<ClaimedGachaData>> chests, ofLeagues;
    for (const std::string& chest : std::exchange(call.account.leftSeasonChests, {}))
        chests.push_back(OpenChest(call, chest, player.rank));
    for (int step = 0; step <= LastStep(call); ++step) {
        if (!IsClaimed(player.claimedSeasonPathRewards, step)) OpenStep(call, step, chests);
    }
    const Brindlemark::Ladder leagues = Leagues(call);
    const int best = BestOfSeason(player);
    for (int place; (place = leagues.FirstUnclaimed(player.claimedLeagueRewards, best)) >= 0;) {
        ClaimOnce(player.claimedLeagueRewards, leagues[place], best);
        ofLeagues.push_back(OpenChest(call, leagues[place].reward, player.rank));
    }
    if (season > last) {
        // A clock that was ahead may lead to the same end again.
        const bool isRewarded = call.account.seasonRatings.Find(last) != nullptr;
        call.account.seasonRatings.Set(last, player.mmr);
        if (!isRewarded) RewardBest(call, last, chests);
        RenewSeasonOffers(call);
    }
    ShowInNextSeason(call, chests, ofLeagues);

    call.account.match = nullptr;  // no battle goes on into the next season

    LeftSeason* ended = New<LeftSeason>();
    ended->data = player.seasonData;
    ended->points = player.rankPoints;
    ended->pathIndex = player.seasonPathIndex;
    ended->claimedSteps = player.claimedSeasonPathRewards;
    ended->claimedLeagues = player.claimedLeagueRewards;
    ended->record = player.seasonRecord;
    LeftPeriods<LeftSeason>& left = call.account.leftSeasons;
    Ref<LeftSeason> begun = Exchange(left, last, ended, season);
    const bool isKnown = begun.Get() != nullptr;
    if (!isKnown) begun = New<LeftSeason>();
    player.seasonData = begun->data;
    player.seasonData->currentSeason = season;
    player.rankPoints = begun->points;
    player.seasonPathIndex = begun->pathIndex;
    player.claimedSeasonPathRewards.Edit() = begun->claimedSteps;
    player.claimedLeagueRewards = begun->claimedLeagues;
    player.seasonRecord = begun->record;

    if (!isKnown) begun->ratingChange = RatingNow(call, player.mmr, last) - player.mmr;
    const int rating = player.mmr;
    player.mmr = std::max(rating + begun->ratingChange, std::min(rating, call.game.newPlayer->mmr));
    for (const auto& [number, each] : left)
        each->ratingChange += rating - player.mmr;
    player.rank = RankAt(call.Definitions(), player.mmr);
    // A clock that was ahead may have led here before anything was done in it.
    if (isKnown && !IsIdle(*begun)) return;
    player.seasonRecord = New<SeasonRecord>();
    player.seasonRecord->mmr = player.mmr;
    player.seasonRecord->pos = player.leaderBoardPos = LeaderboardPosition(call);
}

const std::span<const Route> kSeasonRoutes = kSeasonEndpoints;

}  // namespace Backend
