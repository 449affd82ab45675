/*
 * Runs ranked battles from the search for an opponent to the gold for watching an ad. FindMatch
 * opens a match in the world, FinishMatch checks the result against it, pays the rewards and moves
 * it to the finished match, and MultiplyGold pays extra on that one once. The requests therefore
 * have to come in this order and carry the same match id. Changes of rating go through
 * ChangeRating, which keeps rank, season records and unlocked units in step with it.
 */
#include <algorithm>

#include "backend/Endpoints.h"
#include "base/Crypto.h"
#include "data/Ads.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Season.h"
#include "data/Units.h"

using namespace Brindlemark::Data;

namespace Backend {

namespace {

// Opponents

/// One of those that are closest in rating, by chance.
const Opponent& ChooseOpponent(const Call& call) {
    // Relies on opponents being sorted by minimum rating, and on there being at least one. If the
    // first one above the player is at index 7, the choice is among 3 to 6. If even the first is
    // above the player, the end is raised to 1 and that first one is taken.
    const std::vector<Ref<Opponent>>& all = call.game.opponents;
    const auto above = std::find_if(all.begin(), all.end(), [&](const Ref<Opponent>& opponent) {
        return opponent->minMmr > call.Player().mmr;
    });
    constexpr int kClosest = 4;
    const int end = std::max(static_cast<int>(above - all.begin()), 1);
    return *all[static_cast<size_t>(call.Chance().Range(std::max(end - kClosest, 0), end))];
}

/// The level that units of the player's rating have on average.
int UsualLevel(const Call& call, int mmr) {
    // One level for every 75 points of rating, starting from 1: a rating of 160 gives 1 + 2 = 3.
    // The result never exceeds the highest level that units can have.
    constexpr int kMmrForLevel = 75;
    return std::clamp(1 + mmr / kMmrForLevel, 1, call.Definitions().unitUpgradeCostConfig->maxLevel);
}

/// Between the player's own level and the usual one, so that battles are close and upgrades still pay.
int OpponentLevel(const Call& call) {
    // Averages over the groups of the active army. If there are none, because no army has the
    // active version or it is empty, the usual level is used, which also avoids a division by
    // zero.
    const PlayerData& player = call.Player();
    int sum = 0, count = 0;
    for (const Ref<LevelMeta>& army : player.levels) {
        if (army->version != player.activeArmy) continue;
        for (const Ref<Brindlemark::UnitGroupLevelInfo>& group : army->unitGroupsOnSlide) {
            sum += group->unitLevel;
            ++count;
        }
    }
    const int usual = UsualLevel(call, player.mmr);
    // The mean of the two levels in a single division, so that rounding down happens once. Levels
    // 3, 4 and 4 with a usual level of 6 give (11 + 18) / 6 = 4.
    return count == 0 ? usual : (sum + usual * count) / (2 * count);
}

const DataObject* FindMatch(Call& call) {
    // The game has yet to learn of the new season.
    Demand(call.Player().seasonData->currentSeason == SeasonAt(call.now), "SEASON_CHANGED");
    const Opponent& opponent = ChooseOpponent(call);

    OpenMatch* open = New<OpenMatch>();
    open->id = NewGuid();
    // Replaces a match that was never finished. A result for that older one is refused from then
    // on, as its id no longer fits.
    call.world.match = open;

    MatchDataObject* match = New<MatchDataObject>();
    match->id = open->id;
    match->opponentId = opponent.name;
    match->opponentArmy = BuildArmy(call.Definitions(), opponent.army, OpponentLevel(call), opponent.slide);
    match->opponentArmy->playerId = opponent.name;
    match->position = LeaderboardPosition(call);
    match->playerRating = call.Player().mmr;
    match->playerRank = call.Player().rank;
    match->playerRP = call.Player().rankPoints;

    PlayerProfileData* profile = New<PlayerProfileData>();
    profile->playerId = profile->name = opponent.name;
    profile->portraitId = opponent.portraitId;
    profile->countryCode = opponent.countryCode;
    profile->bannerBgId = call.Player().bannerBgId;
    // The opponent appears with the player's own rating and rank, while ShowProfile gives the
    // minimum rating for the same name.
    profile->mmr = call.Player().mmr;
    profile->rank = call.Player().rank;
    match->opponentProfile = profile;

    MatchStartDataObject* answer = New<MatchStartDataObject>();
    answer->match = match;
    answer->ranked = true;
    return answer;
}

// Results

enum class Outcome { Win, Loss, Draw, Surrender };

/// What the two digests say; refuses any others.
Outcome OutcomeOf(const MatchDataObject& match) {
    // The client sends each side's value as a SHA-256 digest of the match id followed by "1", "0"
    // or "-1", so digests made for one match don't fit another. Both sides have to match the same
    // row: "0" for both, for example, is refused.
    struct Row {
        Outcome outcome;
        const char *player, *opponent;
    };
    constexpr Row kOutcomes[] = {{Outcome::Win, "1", "0"},
                                 {Outcome::Loss, "0", "1"},
                                 {Outcome::Draw, "1", "1"},
                                 {Outcome::Surrender, "-1", "0"}};
    for (const Row& row : kOutcomes) {
        if (match.playerValue == Sha256Hex(match.id.Value() + row.player) &&
            match.opponentValue == Sha256Hex(match.id.Value() + row.opponent))
            return row.outcome;
    }
    Refuse("VALIDATION_ERROR");
}

// A draw changes nothing here, not even the streak. A surrender counts as a loss.
void CountResult(PlayerData& player, Outcome outcome) {
    if (outcome == Outcome::Draw) return;
    const bool won = outcome == Outcome::Win;
    ++(won ? player.wins : player.losses);
    player.winStreak = won ? player.winStreak + 1 : 0;
    player.bestWinStreak = std::max(player.bestWinStreak, player.winStreak);
    // One of the two counts has just gone up, so the sum isn't zero. Three wins and one loss give
    // 0.75.
    player.spinWinRatio = static_cast<double>(player.wins) / (player.wins + player.losses);
    // Moves a tenth of the way towards 1 or 0, so recent battles weigh more: from 0.5 a win leads
    // to 0.55 and a loss to 0.45.
    player.slidingWinRate += ((won ? 1 : 0) - player.slidingWinRate) / 10;
}

/// Battles take their gold from the day's pool.
int EarnGold(Call& call, int amount) {
    PlayerData& player = call.Player();
    // The pool is charged before the multiplier for the rank applies. With 30 left, a reward of 50
    // and a multiplier of 1.5, 30 are taken, the pool is empty and the player gets 45. The clamp
    // needs a pool that isn't negative, and taking no more than what is left keeps it so.
    const int taken = std::clamp(amount, 0, player.goldPoolLeft);
    player.goldPoolLeft -= taken;
    const int gold = TruncToInt32(taken * GoldMultiplier(call.Definitions(), player.rank));
    call.Resources().coins += gold;
    return gold;
}

// A win adds the full reward, and a draw leaves the rating alone. A loss or surrender is scaled by
// rank: 20 points at a multiplier of 0.5 cost 10. Players below the first rank use the first
// entry.
void ChangeRatingBy(Call& call, Outcome outcome) {
    const BattleRewards& rewards = *call.game.battleRewards;
    if (outcome == Outcome::Win) return ChangeRating(call, rewards.winMmr);
    if (outcome == Outcome::Draw) return;
    const auto& ranks = call.Definitions().rankConfigs;
    const size_t rank = static_cast<size_t>(std::max(call.Player().rank, 0)) % ranks.size();
    ChangeRating(call, -RoundToInt32(rewards.loseMmr * ranks[rank]->loseMultiplier));
}

// Copies the player's totals into the answer, so it has to run after all the rewards have been
// booked.
void FillResponse(const Call& call, MatchResponseDataObject& response) {
    const PlayerData& player = call.Player();
    response.newPlayerRating = player.mmr;
    response.position = LeaderboardPosition(call);
    response.winRate = player.slidingWinRate;
    response.goldPoolLeft = player.goldPoolLeft;
    response.totalMana = player.resources->mana;
    response.gachaSlots = player.gachaSlots;
    response.unitUnlocks = player.unlocks->unitGroups;
    response.playerSeasonXp = player.rankPoints;
    response.bonusXpLeft = player.resources->bonusRP;
    response.seasonRewardIndex = player.seasonPathIndex;
    response.claimedSeasonRewards = player.claimedSeasonPathRewards;
    response.wins = player.wins;
    response.losses = player.losses;
    response.winStreak = player.winStreak;
    response.bestWinStreak = player.bestWinStreak;
    response.spinWinRatio = player.spinWinRatio;
}

const DataObject* FinishMatch(Call& call) {
    const MatchDataObject& match = call.Body<MatchDataObject>();
    Demand(call.world.match && match.id == call.world.match->id);
    // Comes before any change, so that a result with unknown digests leaves the player as before.
    const Outcome outcome = OutcomeOf(match);
    const bool won = outcome == Outcome::Win;
    const BattleRewards& rewards = *call.game.battleRewards;

    CountResult(call.Player(), outcome);
    // Comes before the gold, which is therefore multiplied for the new rank.
    ChangeRatingBy(call, outcome);
    // A negative amount from the client counts as 0, and using more than there is ends at 0: with
    // 5 left, a use of 8 leaves none.
    call.Resources().mana = std::max(call.Resources().mana - std::max(match.usedMana, 0), 0);
    if (won) AddKeys(call, rewards.winKeys);

    MatchResponseDataObject* response = New<MatchResponseDataObject>();
    response->result = won ? "win" : outcome == Outcome::Draw ? "draw" : "loss";
    // Those who surrender get neither gold nor season points, though the answer calls it a loss
    // like any other.
    if (outcome != Outcome::Surrender) {
        constexpr int kMostBonusPoints = 50;
        response->battleGoldGain = EarnGold(call, won ? rewards.winGold : rewards.loseGold);
        response->seasonXpGain = won ? rewards.winSeasonPoints : rewards.loseSeasonPoints;
        // Wins draw on the stored bonus, at most 50 at a time: 70 stored points give 50 now and
        // leave 20. What is given is taken from the store below.
        response->bonusXpGain = won ? std::min(call.Resources().bonusRP, kMostBonusPoints) : 0;
        call.Resources().bonusRP -= response->bonusXpGain;
        AddSeasonPoints(call, response->seasonXpGain + response->bonusXpGain);
    }
    FillResponse(call, *response);

    // Kept for MultiplyGold, and set before the next line empties the open match. Once that is
    // empty, the same result can't be sent again.
    call.world.match->goldGain = response->battleGoldGain;
    call.world.finishedMatch = std::exchange(call.world.match, nullptr);
    return response;
}

const DataObject* MultiplyGold(Call& call) {
    const MatchDataObject& match = call.Body<MatchDataObject>();
    OpenMatch* finished = call.world.finishedMatch.Get();
    Demand(finished && match.id == finished->id && finished->goldGain > 0);
    CountAd(call, AdPlace::Victory);

    AdResultResponseData* answer = New<AdResultResponseData>();
    // The gold itself was paid by FinishMatch, so only the part above it is added. After 45 gold a
    // multiplier of 2 brings 45 more, and one of 1 or less brings nothing.
    const double multiplier = call.Player().configAdPlacement->victoryRewardsMultiplier;
    answer->goldGain = TruncToInt32(finished->goldGain * std::max(multiplier - 1, 0.0));
    answer->playerAdPlacement = call.Player().playerAdPlacement;
    call.Resources().coins += answer->goldGain;
    // Marks the extra gold as paid, since the check above demands an amount greater than 0.
    finished->goldGain = 0;
    return answer;
}

constexpr Route kRoutes[] = {
    {"/v6/match/ranked", &FindMatch},
    {"/v7/match/ranked", &FinishMatch},
    {"/v7/match/rankedAdWatch", &MultiplyGold},
};

}  // namespace

// Changes the rating and whatever follows from it. The order matters: rank, position and unlocked
// units are all worked out from the new rating.
void ChangeRating(Call& call, int change) {
    PlayerData& player = call.Player();
    // Below where players begin lies the tutorial.
    player.mmr = std::max(player.mmr + change, call.game.newPlayer->mmr);
    player.topRewardMmr = std::max(player.topRewardMmr, player.mmr);
    player.rank = RankAt(call.Definitions(), player.mmr);
    if (!player.seasonRecord) player.seasonRecord = New<SeasonRecord>();
    if (!player.topSeason) player.topSeason = New<SeasonRecord>();
    for (const Ref<SeasonRecord>& record : {player.seasonRecord, player.topSeason}) {
        record->mmr = std::max(record->mmr, player.mmr);
        // The best position is the smallest, but 0 means that there is none yet. Taking the
        // minimum right away would leave it at 0 for good.
        record->pos =
            record->pos == 0 ? LeaderboardPosition(call) : std::min(record->pos, LeaderboardPosition(call));
    }
    for (const Ref<UnitGroupDataObject>& group : call.Definitions().groups) {
        std::vector<std::string>& unlocked = player.unlocks->unitGroups;
        // Adds all live groups up to the new rank that are still missing, so a jump over several
        // ranks loses none. Groups with an unlock rank of 0 aren't added here, and a falling rank
        // takes nothing away.
        if (group->isLive && group->unlockRank > 0 && group->unlockRank <= player.rank &&
            std::find(unlocked.begin(), unlocked.end(), group->name) == unlocked.end())
            unlocked.push_back(group->name);
    }
}

// Counts the opponents who are strictly above the player, so a tie goes to the player. With five
// above, the position is 6; with none, it is 1.
int LeaderboardPosition(const Call& call) {
    return 1 + static_cast<int>(
                   std::count_if(call.game.opponents.begin(), call.game.opponents.end(),
                                 [&](const auto& opponent) { return opponent->minMmr > call.Player().mmr; }));
}

const std::span<const Route> kBattleRoutes = kRoutes;

}  // namespace Backend
