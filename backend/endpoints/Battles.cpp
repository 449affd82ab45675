#include "backend/endpoints/Battles.h"

#include <algorithm>
#include <cmath>

#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Ads.h"
#include "backend/endpoints/Boards.h"
#include "backend/endpoints/Chests.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "backend/endpoints/Shop.h"
#include "base/Crypto.h"
#include "data/Ads.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Ladder.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Members.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/Season.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

/// An opponent, and news of the player's clan: a game may have missed that they have another, or none.
class StartWithNews : public MatchStartDataObject {
  public:
    RECORD(StartWithNews)
    bool clanUpdate = false;
    Ref<TeamDataObject> newClan;
    Ref<KickReason> kicked;
    Ref<RaidData> raidData;
};
RECORD_MEMBERS(StartWithNews, MatchStartDataObject, clanUpdate, newClan, kicked, raidData)

const DataObject* FindMatch(Call& call) {
    // On a bad line that of a closed game may be heard when its next start fights already.
    Demand(call.sessionId == call.Player().sessionId, "SESSION_ERROR");
    // The game has yet to learn of the new season.
    Demand(call.Player().seasonData->currentSeason == SeasonAt(call.now), "SEASON_CHANGED");
    EndLeftBattle(call);
    RefillMana(call);
    if (Brindlemark::ShopBlock* offer = call.Text("rollOffer") == "false" ? nullptr : OfferOnTheWay(call)) {
        MatchStartDataObject* found = New<MatchStartDataObject>();
        const bool isTargeted = offer->shopBlockType == ItemKinds::TARGETED_OFFER_SHOP_BLOCK_TYPE;
        (isTargeted ? found->targetedOffer : found->rollOffer) = offer;
        found->totalMana = call.Resources().mana;
        return found;
    }
    if (call.Flag("autoRoll")) Pay(call, ItemKinds::RESOURCE_AUTOROLLS, 1);
    const PlayerData& player = call.Player();
    Random chance = call.Chance();
    const Opponent& opponent = NextOpponent(call, chance);

    RankedMatch* open = New<RankedMatch>();
    open->id = NewGuid();
    open->opponent = opponent.name;
    open->session = call.sessionId;
    call.account.match = open;

    MatchDataObject* match = New<MatchDataObject>();
    match->id = open->id;
    match->opponentId = opponent.name;
    match->opponentArmy = OpponentArmy(call, opponent, chance, ShareForWins(player.wins), false,
                                       ExperienceAfter(player.wins + player.losses));
    match->position = LeaderboardPosition(call);
    match->playerRating = player.mmr;
    match->playerRank = player.rank;
    match->playerRP = player.rankPoints;

    match->opponentProfile = FindProfile(call, opponent.name);

    const ClanUpdateDataObject* news = NewsOfClan(call, call.Text("currentClientClan"));
    StartWithNews* answer = New<StartWithNews>();
    answer->match = match;
    answer->ranked = true;
    answer->totalMana = player.resources->mana;
    if (news) {
        answer->clanUpdate = true;
        answer->newClan = news->newClan;
        answer->kicked = news->kicked;
        answer->raidData = news->raidData;
    }
    return answer;
}

/// The armies have met. Before that, nothing is lost by leaving.
const DataObject* BeginMatch(Call& call) {
    RankedMatch* match = call.account.match.Get();
    if (match && match->id == call.Text("id")) match->hasBegun = true;
    return nullptr;
}

// Results

enum class Outcome { Win, Loss, Draw, Surrender };

/// What the two digests say; refuses any others.
Outcome OutcomeOf(const MatchDataObject& match) {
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

void CountResult(PlayerData& player, Outcome outcome) {
    if (outcome == Outcome::Draw) return;
    const bool won = outcome == Outcome::Win;
    ++(won ? player.wins : player.losses);
    player.winStreak = won ? player.winStreak + 1 : 0;
    player.bestWinStreak = std::max(player.bestWinStreak, player.winStreak);
    player.spinWinRatio = static_cast<double>(player.wins) / (player.wins + player.losses);
    // In whole percent, as players see it.
    const double rate = player.slidingWinRate;
    player.slidingWinRate = won ? std::ceil(rate + (100 - rate) / 10) : std::floor(rate - rate / 10);
}

/// Battles take their gold from the day's pool.
int EarnGold(Call& call, int amount) {
    PlayerData& player = call.Player();
    const int taken = std::clamp(amount, 0, player.goldPoolLeft);
    player.goldPoolLeft -= taken;
    const int gold = GoldAtRank(call.Definitions(), taken, player.rank);
    call.Resources().coins += gold;
    return gold;
}

void GainMana(Call& call, int gained) {
    int& mana = call.Resources().mana;
    mana = std::clamp(mana + gained, 0, std::max(call.Definitions().inventoryConfig->maxMana, mana));
}

void ChangeRatingBy(Call& call, Outcome outcome) {
    const BattleRewards& rewards = *call.game.battleRewards;
    if (outcome == Outcome::Win) return ChangeRating(call, rewards.winMmr);
    if (outcome == Outcome::Draw) return;
    const auto& ranks = call.Definitions().rankConfigs;
    const size_t rank = static_cast<size_t>(std::max(call.Player().rank, 0)) % ranks.size();
    double multiplier = ranks[rank]->loseMultiplier;
    for (const Ref<Brindlemark::League>& league : call.Definitions().seasonData->leagueConfig->leagues)
        if (call.Player().mmr >= league->mmr) multiplier = league->loseMultiplier;
    ChangeRating(call, -RoundToInt32(rewards.loseMmr * multiplier));
}

MatchResponseDataObject* Settle(Call& call, Outcome outcome, int usedMana, int enemiesKilled) {
    CountKills(call, enemiesKilled);
    const bool won = outcome == Outcome::Win;
    if (won) CountForQuests(call, QuestDataObject::QUEST_WIN_PVP_MATCH);
    const BattleRewards& rewards = *call.game.battleRewards;
    MatchResponseDataObject* result = New<MatchResponseDataObject>();
    result->result = won ? "win" : outcome == Outcome::Draw ? "draw" : "loss";
    // A victory pays as at the rank at which it was won.
    if (won) result->battleGoldGain = EarnGold(call, rewards.winGold);

    CountResult(call.Player(), outcome);
    ChangeRatingBy(call, outcome);
    RefillMana(call);
    GainMana(call, -std::max(usedMana, 0));
    if (won) AddKeys(call, rewards.winKeys);
    if (won) CountVictoriesInARow(call, call.Player().winStreak);
    if (outcome == Outcome::Surrender) return result;
    call.account.hasFought = true;
    GainMana(call, rewards.mana);

    ClaimedGachaData* learnt = New<ClaimedGachaData>();
    Give(call,
         *NewItem(ItemKinds::RESOURCE, ItemKinds::RESOURCE_COMMANDERXP,
                  won ? rewards.winCommanderXp : rewards.loseCommanderXp),
         *learnt);
    for (const Ref<GenericItemData>& item : learnt->addedResources)
        result->commanderXPGain = item->amount;

    result->seasonXpGain = won ? rewards.winSeasonPoints : rewards.loseSeasonPoints;
    result->bonusXpGain = won ? TakeBonusPoints(call) : 0;
    AddSeasonPoints(call, result->seasonXpGain + result->bonusXpGain);
    return result;
}

const DataObject* FinishMatch(Call& call) {
    const MatchDataObject& match = call.Body<MatchDataObject>();
    const Outcome outcome = OutcomeOf(match);
    Account& account = call.account;
    if (!account.finishedMatch || match.id != account.finishedMatch->id) {
        Demand(account.match && match.id == account.match->id);
        account.match->result = Settle(call, outcome, match.usedMana, match.enemiesKilled);
        account.finishedMatch = std::exchange(account.match, nullptr);
    }
    // A game that asks about a match again has missed the answer: nothing is gained twice.
    MatchResponseDataObject* response = account.finishedMatch->result->DeepCopy<MatchResponseDataObject>();
    FillResponse(call, *response);
    return response;
}

const DataObject* MultiplyGold(Call& call) {
    const MatchDataObject& match = call.Body<MatchDataObject>();
    RankedMatch* finished = call.account.finishedMatch.Get();
    Demand(finished && match.id == finished->id && !finished->hasExtraGold &&
           finished->result->battleGoldGain > 0);
    CountAd(call, AdPlace::Victory);

    AdResultResponseData* answer = New<AdResultResponseData>();
    const double multiplier = call.Player().configAdPlacement->victoryRewardsMultiplier;
    answer->goldGain = TruncToInt32(finished->result->battleGoldGain * std::max(multiplier - 1, 0.0));
    answer->playerAdPlacement = call.Player().playerAdPlacement;
    call.Resources().coins += answer->goldGain;
    finished->hasExtraGold = true;
    return answer;
}

constexpr Route kBattleEndpoints[] = {
    {"/v6/match/ranked", &FindMatch},
    {"/v1/match/ranked/begin", &BeginMatch},
    {"/v7/match/ranked", &FinishMatch},
    {"/v7/match/rankedAdWatch", &MultiplyGold},
};

}  // namespace

void CountVictoriesInARow(Call& call, int victories) {
    constexpr int kStreak = 3;
    if (victories % kStreak == 0) CountForAchievement(call, "Streakster");
}

int TakeBonusPoints(Call& call) {
    constexpr int kMost = 50;
    const int taken = std::min(call.Resources().bonusRP, kMost);
    call.Resources().bonusRP -= taken;
    return taken;
}

void FillResponse(const Call& call, MatchResponseDataObject& response) {
    const PlayerData& player = call.Player();
    response.newPlayerRating = player.mmr;
    response.position = LeaderboardPosition(call);
    response.winRate = player.slidingWinRate;
    response.goldPoolLeft = player.goldPoolLeft;
    response.totalMana = player.resources->mana;
    response.gachaSlots = player.gachaSlots;
    response.quests = player.quests;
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
    constexpr int kWinsBeforeReview = 10;
    response.showRequestForReview =  // nobody likes a game that they have just lost
        player.wins >= kWinsBeforeReview && player.winStreak > 0 && !call.account.wasAskedForReview;
}

void EndLeftBattle(Call& call) {
    if (!call.account.match || !call.account.match->hasBegun) return;
    const Ref<RankedMatch> match = std::exchange(call.account.match, nullptr);
    const int rating = call.Player().mmr;
    match->result = Settle(call, Outcome::Surrender, 0, 0);
    call.account.finishedMatch = match;
    if (rating == call.Player().mmr) return;
    Ref<LeftBattleDataObject>& left = call.account.leftBattle;
    if (!left) left = New<LeftBattleDataObject>();
    left->opponent = match->opponent;
    left->ratingLoss += rating - call.Player().mmr;
}

void RefillMana(Call& call) {
    int64_t& since = call.account.manaSince;
    const int64_t tick = call.game.battleRewards->manaTickRate * 1000LL;
    if (since == 0 || tick <= 0) since = call.now;
    if (call.now - since < tick || tick <= 0) return;
    const int64_t ticks = (call.now - since) / tick;
    GainMana(call, static_cast<int>(std::min<int64_t>(ticks, call.Definitions().inventoryConfig->maxMana)));
    since += ticks * tick;
}

/// The last checkpoint that the player has reached. In the tutorial nobody falls at all.
static int SafeRating(const Call& call) {
    int safe = std::min(call.game.newPlayer->mmr, call.Player().mmr);
    for (const Brindlemark::LadderStep& step :
         Brindlemark::Ladder(call.Definitions().progressionThresholds).steps)
        if (step.isCheckpoint && step.rating <= call.Player().mmr) safe = std::max(safe, step.rating);
    return safe;
}

void UnlockGroups(const Call& call) {
    std::vector<std::string>& unlocked = call.Player().unlocks->unitGroups;
    for (const Ref<UnitGroupDataObject>& group : call.Definitions().groups) {
        if (group->isLive && group->unlockRank > 0 && group->unlockRank <= call.Player().rank &&
            std::ranges::count(unlocked, group->name) == 0)
            unlocked.push_back(group->name);
    }
}

void ChangeRating(Call& call, int change) {
    PlayerData& player = call.Player();
    const int before = player.mmr;
    player.mmr = std::max(player.mmr + change, SafeRating(call));
    TellClanOfRating(call, player.playerId, player.mmr - before);
    player.topRewardMmr = std::max(player.topRewardMmr, player.mmr);
    player.rank = RankAt(call.Definitions(), player.mmr);
    player.leaderBoardPos = LeaderboardPosition(call);
    if (!player.seasonRecord) player.seasonRecord = New<SeasonRecord>();
    if (!player.topSeason) player.topSeason = New<SeasonRecord>();
    for (const Ref<SeasonRecord>& record : {player.seasonRecord, player.topSeason}) {
        record->mmr = std::max({record->mmr, before, player.mmr});
        record->pos = record->pos == 0 ? player.leaderBoardPos : std::min(record->pos, player.leaderBoardPos);
    }
    UnlockGroups(call);
}

const std::span<const Route> kBattleRoutes = kBattleEndpoints;

}  // namespace Backend
