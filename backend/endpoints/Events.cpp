/*
 * Runs a player's two timed events, the hunt of a season and the skirmish of a week, and answers
 * the calls that play them. Hunt and Skirmish create the state when it is first needed and put it
 * away in the account once its season or week has changed, so handlers go through them before they
 * change it. A battle takes two calls: the start notes in the account what is fought for, and the
 * finish demands that note, clears it and pays out. Rewards go through Give and OpenChest, and the
 * answers carry what was opened.
 */
#include <algorithm>
#include <cmath>

#include "backend/bots/Opponents.h"
#include "backend/endpoints/Account.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "base/Crypto.h"
#include "data/Events.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/Units.h"

using namespace Brindlemark::Data;
using Brindlemark::ItemKinds;

namespace Backend {

namespace {

// Goes to the game as the least rank for both events; ListEvents also leaves out the hunt's
// progress below it.
constexpr int kMinimumRank = 3;

DateTime At(int64_t time) {
    return DateTime::FromUnixMilliseconds(time);
}

// The hunt. There is always one, as long as the season

/// Whether the player has such units, or what it takes to recruit them.
bool IsAtHand(const Call& call, const std::string& group) {
    const PlayerResources& resources = *call.Player().resources;
    const int* fragments = resources.fragments.Find(group);
    // Spending fragments can leave an entry with a count of 0, so finding the entry is not enough.
    return (fragments && *fragments > 0) ||
           std::ranges::count(resources.units, group, &InventoryUnit::groupName) > 0;
}

/// A contract that the player doesn't have, for units that the player can have: if possible at once, not only
/// after a chest has brought them.
HuntContractDataObject* NewContract(const Call& call, const PlayerHuntDataObject& hunt, Random& chance) {
    std::vector<const HuntContractDataObject*> others;
    for (const Ref<HuntContractDataObject>& contract : call.game.hunt->contracts) {
        if (std::ranges::count(call.Player().unlocks->unitGroups, contract->logic->sourceUnit.Value()) > 0 &&
            std::ranges::count(hunt.contracts, contract->contractId, &HuntContractDataObject::contractId) ==
                0)
            others.push_back(contract.Get());
    }
    // With every unlocked contract already in the hunt there is nothing to draw, and the call is
    // refused.
    Demand(!others.empty(), "FATAL_ERROR");
    const auto isFar = [&](const HuntContractDataObject* contract) {
        return !IsAtHand(call, contract->logic->sourceUnit.Value());
    };
    // Takes out the far ones unless that would leave nothing. If two of five are at hand, the draw
    // is between those two; if none is, it is between all five.
    if (!std::ranges::all_of(others, isFar)) std::erase_if(others, isFar);
    const size_t chosen = static_cast<size_t>(chance.Range(0, static_cast<int>(others.size())));
    // The account changes the state, amount and cooldown of its contract, so it gets a copy and
    // the shared game data stays as it is.
    HuntContractDataObject* contract = others[chosen]->DeepCopy<HuntContractDataObject>();
    contract->state = HuntContractState::PROGRESSING;
    contract->cooldownSkipCurrency = ItemKinds::RESOURCE_GEM;
    return contract;
}

/// The player's hunt, with new contracts where the time of the old ones is over.
PlayerHuntDataObject& Hunt(Call& call) {
    Ref<PlayerHuntDataObject>& hunt = call.account.hunt;
    const int season = SeasonAt(call.now);
    // Puts the hunt of another season away under its own number, where FinishHunt can still find
    // it. What comes back may be null, and then a new hunt is made below.
    if (hunt && hunt->huntId != season) hunt = Exchange(call.account.leftHunts, hunt->huntId, hunt, season);
    if (!hunt) {
        hunt = New<PlayerHuntDataObject>();
        hunt->playerId = call.Player().playerId;
        hunt->huntId = season;
        hunt->rerollCurrency = ItemKinds::RESOURCE_GEM;
        Random chance = call.Chance();
        // Contracts are added one by one because NewContract leaves out those already in the list;
        // otherwise the same one could be drawn twice.
        for (int i = 0; i < call.game.hunt->contractsAtOnce; ++i)
            hunt->contracts.emplace_back(NewContract(call, *hunt, chance));
    }
    if (hunt->completed) return *hunt;  // no more contracts come
    for (Ref<HuntContractDataObject>& contract : hunt->contracts) {
        // A cooldown counts as over once it ends within kToleranceMs from now, so a call that
        // comes slightly early still gets the new contract.
        if (contract->state != HuntContractState::COMPLETED ||
            contract->cooldownEnd.ToUnixMilliseconds() > call.now + kToleranceMs)
            continue;
        Random chance = call.Chance();
        // The old contract is still in the list during the draw, so it can't follow itself.
        contract = NewContract(call, *hunt, chance);
    }
    return *hunt;
}

// Returns the place in the list, so that RerollContract and SkipCooldown can put another contract
// there. Hunt runs first and may already have replaced one whose cooldown is over, so an id that
// the game still shows can end in NOT_FOUND. The number of a past season does too.
Ref<HuntContractDataObject>& Contract(Call& call) {
    PlayerHuntDataObject& hunt = Hunt(call);
    Demand(call.Int("huntId") == hunt.huntId, "NOT_FOUND");
    for (Ref<HuntContractDataObject>& contract : hunt.contracts) {
        if (contract->contractId == call.Text("contractId")) return contract;
    }
    Refuse("NOT_FOUND");
}

HuntMatchResultData* HuntAnswer(Call& call, PlayerHuntDataObject& hunt,
                                std::vector<Ref<ClaimedGachaData>> opened = {}) {
    HuntMatchResultData* answer = ClaimAnswer<HuntMatchResultData>(call, std::move(opened));
    answer->huntProgress = &hunt;
    return answer;
}

// Notes the contract's id in the account, and FinishHunt takes a result for that id alone. A
// second start overwrites the note, so just the battle begun last can be finished.
const DataObject* StartHunt(Call& call) {
    const HuntContractDataObject& contract = *Contract(call);
    Demand(contract.state == HuntContractState::PROGRESSING);
    // Paid before the note is made, so a refused payment begins no battle.
    if (call.Flag("autoSpin")) Pay(call, ItemKinds::RESOURCE_AUTOROLLS, 1);
    call.account.huntBattle = contract.contractId;

    Random chance = call.Chance();
    // Copied first, since the favourites set next are meant for this battle alone.
    const Ref<Opponent> opponent = NextOpponent(call, chance).DeepCopy<Opponent>();
    opponent->favourites = contract.logic->targetUnitInterests;
    MatchDataObject* match = New<MatchDataObject>();
    match->id = NewGuid();
    match->opponentId = opponent->name;
    match->opponentArmy = OpponentArmy(call, *opponent, chance, 1, true);
    match->opponentProfile = FindProfile(call, opponent->name);
    MatchStartDataObject* answer = New<MatchStartDataObject>();
    answer->match = match;
    return answer;
}

bool CountsFor(const HuntLogicDataObject& result, const HuntLogicDataObject& goal) {
    const auto isOneOf = [](const NullableText& unit, const std::vector<std::string>& interests) {
        return std::ranges::count(interests, unit.Value()) > 0;
    };
    // A goal without a target takes just the deeds reported without one. If the game reports 5
    // kills in all and 3 of them again by target, such a goal gains 5, not 8.
    const bool isRightTarget = goal.targetUnit.Value().empty()
                                   ? result.targetUnit.Value().empty()  // has all deeds, whomever they met
                                   : isOneOf(result.targetUnit, goal.targetUnitInterests);
    return result.logicType == goal.logicType && result.subAmount == goal.subAmount && isRightTarget &&
           isOneOf(result.sourceUnit, goal.sourceUnitInterests);
}

// Turns the amounts of a contract into items for Give. Coins depend on the player's rank, the
// others are given as they stand.
void GiveContractReward(Call& call, const ResourceReward& reward, ClaimedGachaData& opened) {
    const int gold = GoldAtRank(call.Definitions(), reward.coins, call.Player().rank);
    const std::pair<std::string_view, int> amounts[] = {{ItemKinds::RESOURCE_GOLD, gold},
                                                        {ItemKinds::RESOURCE_GEM, reward.gems},
                                                        {ItemKinds::RESOURCE_AUTOROLLS, reward.autoRolls},
                                                        {ItemKinds::RESOURCE_BONUSRP, reward.bonusRP},
                                                        {ItemKinds::RESOURCE_ETERNITE, reward.eternite}};
    for (const auto& [currency, amount] : amounts) {
        // Amounts of 0 are left out, so a reward with nothing in it leaves the opened list empty,
        // which FinishHunt tests.
        if (amount > 0) Give(call, *NewItem(ItemKinds::RESOURCE, currency, amount), opened);
    }
}

/// What a town gives at the player's rank.
ClaimedGachaData* OpenTown(Call& call, size_t town) {
    ClaimedGachaData* opened = New<ClaimedGachaData>();
    const auto& rewards = call.Definitions().huntRewardConfig->townRewards;
    // A town past the end of the rewards brings an empty chest, not a refusal, so the journey goes
    // on.
    if (town >= rewards.size()) return opened;
    const HuntTownReward& reward = *rewards[town];
    const int amount = reward.resourceReward ? reward.resourceReward->GetRewardByRank(call.Player().rank) : 1;
    Give(call, *NewItem(reward.category, reward.identifier, amount), *opened);
    return opened;
}

/// Leads on by as much as the contract is worth, through as many towns as that reaches.
void Travel(Call& call, PlayerHuntDataObject& hunt, int progress,
            std::vector<Ref<ClaimedGachaData>>& opened) {
    const auto& towns = call.game.hunt->towns;
    if (hunt.completed) return;
    hunt.townProgress += progress;
    // One contract can reach several towns. With 8 in hand, 20 more, and towns that need 10 and
    // 15, the 28 open the first and leave 18, which open the second and leave 3.
    while (hunt.townProgress >= towns[static_cast<size_t>(hunt.town)]->requiredProgress) {
        const int needed = towns[static_cast<size_t>(hunt.town)]->requiredProgress;
        opened.emplace_back(OpenTown(call, static_cast<size_t>(hunt.town)));
        // No town follows the last one, so the surplus is cut to what it needed and the hunt ends.
        // Going on would lead past the end of the list.
        if (hunt.town + 1 == std::ssize(towns)) {
            hunt.townProgress = needed;
            hunt.completed = true;
            return;
        }
        hunt.townProgress -= needed;
        ++hunt.town;
    }
}

// Ends the battle that StartHunt noted. Its deeds count for all contracts in progress, not just
// for the one that was chosen, so one battle can complete several.
const DataObject* FinishHunt(Call& call) {
    const HuntBattleTriggerDataObject& deeds = call.Body<HuntBattleTriggerDataObject>();
    // Has to come before the search in leftHunts, since Hunt is what puts the old season's hunt
    // there.
    Ref<PlayerHuntDataObject> hunt = &Hunt(call);
    // The season may have ended meanwhile. The player gets what was fought for.
    if (const Ref<PlayerHuntDataObject>* left = call.account.leftHunts.Find(call.Int("huntId"))) hunt = *left;
    // The note is cleared right after this test, so a repeated call finds it empty and brings no
    // second reward.
    Demand(!call.account.huntBattle.empty() && call.account.huntBattle == call.Text("contractId"));
    call.account.huntBattle.clear();
    std::vector<Ref<ClaimedGachaData>> opened, towns;
    CountKills(call, call.Int("enemiesKilled"));
    CountForQuests(call, QuestDataObject::QUEST_COMPLETE_EVENT_MATCH);
    for (const Ref<HuntContractDataObject>& contract : hunt->contracts) {
        if (contract->state != HuntContractState::PROGRESSING) continue;
        for (const Ref<HuntLogicDataObject>& deed : deeds.results) {
            // Negative amounts count as 0, and one deed adds at most the whole goal. At 7 of 10, a
            // deed of 50 adds 10, and the 17 are cut to 10 below.
            if (CountsFor(*deed, *contract->logic))
                contract->amount += std::clamp(deed->amount, 0, contract->logic->amount);
        }
        if (contract->amount < contract->logic->amount) continue;
        contract->amount = contract->logic->amount;
        contract->state = HuntContractState::COMPLETED;
        // Both ends are stored because SkipCooldown derives its price from the span between them.
        contract->cooldownStart = At(call.now);
        contract->cooldownEnd =
            At(call.now + call.Definitions().huntConfig->contractCooldownMinutes * kMinuteMs);
        CountForQuests(call, QuestDataObject::QUEST_COMPLETE_HUNT);
        ClaimedGachaData* reward = New<ClaimedGachaData>();
        if (contract->reward) GiveContractReward(call, *contract->reward, *reward);
        if (!reward->addedResources.empty()) opened.emplace_back(reward);
        // Progress counts even if the contract had no reward of its own.
        Travel(call, *hunt, contract->progressReward, towns);
    }
    // Games take chests at the end for those of towns.
    std::ranges::copy(towns, std::back_inserter(opened));
    return HuntAnswer(call, *hunt, std::move(opened));
}

// Swaps a contract in progress for another one at a fixed price. What was done for it is lost, and
// it can't come back in the same draw, being still in the list. Completed ones go through
// SkipCooldown.
const DataObject* RerollContract(Call& call) {
    Ref<HuntContractDataObject>& contract = Contract(call);
    Demand(contract->state == HuntContractState::PROGRESSING);
    Pay(call, ItemKinds::RESOURCE_GEM, call.Definitions().huntConfig->contractRerollPriceGems);
    Random chance = call.Chance();
    contract = NewContract(call, *call.account.hunt, chance);
    return HuntAnswer(call, *call.account.hunt);
}

const DataObject* SkipCooldown(Call& call) {
    Ref<HuntContractDataObject>& contract = Contract(call);
    Demand(contract->state == HuntContractState::COMPLETED);
    const double all = static_cast<double>(contract->cooldownEnd.ToUnixMilliseconds() -
                                           contract->cooldownStart.ToUnixMilliseconds());
    const double left = static_cast<double>(contract->cooldownEnd.ToUnixMilliseconds() - call.now);
    const int whole = call.Definitions().huntConfig->contractCooldownSkipPriceGems;
    // With 2 of 8 hours left and a full price of 20, a quarter of 20 is 5, and 1 more makes 6. A
    // cooldown without length costs 1, which also avoids a division by zero.
    const int price = all > 0 ? static_cast<int>(std::floor(left / all * whole)) + 1 : 1;
    // The game asked for what it cost a moment ago.
    Demand(call.Int("expectedPrice") >= price);
    // Takes the price that the game showed, even if it has fallen since: with 7 shown and 6 due,
    // the player pays 7.
    Pay(call, ItemKinds::RESOURCE_GEM, call.Int("expectedPrice"));
    Random chance = call.Chance();
    contract = NewContract(call, *call.account.hunt, chance);
    return HuntAnswer(call, *call.account.hunt);
}

// The skirmish. One begins each Monday and has a challenge for each day. Players see its number, counted
// since the first season began

constexpr int64_t kWeekMs = 7 * kDayMs, kFirstMonday = 1'704'067'200'000;

SkirmishEventDataObject& Skirmish(Call& call) {
    Ref<SkirmishEventDataObject>& skirmish = call.account.skirmish;
    // Whole weeks since the first Monday: 15 days after it, 15 / 7 gives 2, and that skirmish runs
    // from day 14 to day 21. Earlier times count as week 0.
    const int week = static_cast<int>(std::max<int64_t>(call.now - kFirstMonday, 0) / kWeekMs);
    // The state of another week is kept under its number, so that a challenge begun then can still
    // be finished.
    if (skirmish && skirmish->identifier != week)
        skirmish = Exchange(call.account.leftSkirmishes, skirmish->identifier, skirmish, week);
    if (skirmish) return *skirmish;
    // Rewards, prices and the length of a day come with this copy; the lines below add the week's
    // times and number and a few fixed values.
    skirmish = call.game.skirmish->DeepCopy<SkirmishEventDataObject>();
    skirmish->eventType = EnumText(EventTypeBl::skirmish);
    skirmish->identifier = week;
    skirmish->startTime = At(kFirstMonday + week * kWeekMs);
    skirmish->teaseTime = At(kFirstMonday + week * kWeekMs - kDayMs);
    skirmish->endTime = At(kFirstMonday + (week + 1) * kWeekMs);
    skirmish->minRank = kMinimumRank;
    skirmish->slot = 1;
    return *skirmish;
}

// Counts from 0, in days of the length that the event sets. With 1440 minutes a day, 50 hours
// after the start are 3000 minutes, which gives 2, the third day.
int Today(const Call& call, const SkirmishEventDataObject& skirmish) {
    return static_cast<int>((call.now - skirmish.startTime.ToUnixMilliseconds()) /
                            (skirmish.dayLengthInMinutes * kMinuteMs));
}

bool Contains(const std::vector<int>& days, int day) {
    return std::ranges::count(days, day) > 0;
}

// Begins the challenge of today or of a past day that UnlockDay has opened. A day can be started
// again until it is completed.
const DataObject* StartChallenge(Call& call) {
    const SkirmishEventDataObject& skirmish = Skirmish(call);
    const int day = call.Int("day");
    Demand(day < std::ssize(skirmish.rewards) && !Contains(skirmish.completedChallenges, day) &&
           (day == Today(call, skirmish) || Contains(skirmish.unlockedChallenges, day)));
    KeepArmies(call, call.Player().eventLevels, call.Body<EventLevelUpdateData>().eventLevels);
    // Day and week are noted together, since a new week uses the same day numbers. The prize is
    // fixed now as well, by the number of completed days: with one completed, day 4 brings
    // rewards[1].
    call.account.skirmishBattle = day;
    call.account.skirmishBattleWeek = skirmish.identifier;
    // Whichever day it is, it leads one step further on the track of rewards.
    call.account.skirmishPrize = skirmish.rewards[skirmish.completedChallenges.size()];

    // Strengths of three waves, rising towards the 1 that StartHunt uses. Each wave draws an
    // opponent of its own.
    constexpr double kWaves[] = {0.6, 0.75, 0.9};
    SkirmishMatchDataObject* answer = New<SkirmishMatchDataObject>();
    answer->matchId = NewGuid();
    Random chance = call.Chance();
    for (const double strength : kWaves) {
        const LevelMeta* army = OpponentArmy(call, NextOpponent(call, chance), chance, strength);
        // Reads the army again from its BSON form to get a level of the skirmish's type, which
        // also takes the rank set next.
        SkirmishLevelData* level = DataObject::FromBytes<SkirmishLevelData>(army->ToBSON());
        level->rank = call.Player().rank;
        answer->levels.emplace_back(level);
    }
    return answer;
}

/// A lost wave, or one before the last: the day can be tried again.
const DataObject* FinishWave(Call& call) {
    // A result for another day is passed over without a refusal. The note stays in place, so the
    // player can go on with this challenge.
    if (call.account.skirmishBattle != call.Int("day")) return nullptr;
    CountKills(call, call.Int("enemiesKilled"));
    CountForQuests(call, QuestDataObject::QUEST_COMPLETE_EVENT_MATCH);
    return nullptr;
}

const DataObject* FinishChallenge(Call& call) {
    const int day = call.Int("day");
    // Skirmish has to run before the search below, because it puts a past week away. Day -1 is
    // refused, as it stands for no battle.
    Demand(day >= 0 && day < std::ssize(Skirmish(call).rewards) && call.account.skirmishBattle == day);
    // Cleared before anything is given, so a second call for the same win is refused.
    call.account.skirmishBattle = -1;
    CountKills(call, call.Int("enemiesKilled"));
    CountForQuests(call, QuestDataObject::QUEST_WIN_SKIRMISH_CHALLENGE);
    CountForQuests(call, QuestDataObject::QUEST_COMPLETE_EVENT_MATCH);
    const int rank = call.Player().rank;
    std::vector<Ref<ClaimedGachaData>> opened = {OpenChest(call, call.account.skirmishPrize, rank)};
    // The week may have ended meanwhile. The player gets what was fought for, and the new one begins at its
    // start.
    const auto* left = call.account.leftSkirmishes.Find(call.account.skirmishBattleWeek);
    SkirmishEventDataObject& week = left ? **left : *call.account.skirmish;
    // Without this test, a day fought in a week that is found nowhere would be marked in the
    // current one. The prize is paid either way.
    if (week.identifier == call.account.skirmishBattleWeek) {
        week.completedChallenges.push_back(day);
        // A completed day can't be started again, so equal sizes mean that all days are done.
        if (week.completedChallenges.size() == week.rewards.size())
            opened.emplace_back(OpenChest(call, week.completionReward, rank));
    }
    return ClaimAnswer(call, std::move(opened));
}

/// Pays for the challenge of a day that has passed.
const DataObject* UnlockDay(Call& call) {
    SkirmishEventDataObject& skirmish = Skirmish(call);
    const int day = call.Int("day");
    Demand(day >= 0 && day < Today(call, skirmish) && !Contains(skirmish.completedChallenges, day) &&
           !Contains(skirmish.unlockedChallenges, day));
    const int paidBefore =
        std::max(static_cast<int>(skirmish.unlockedChallenges.size()) - skirmish.freeUnlocks, 0);
    // Once the list of prices is used up, no more days can be bought in this week.
    Demand(paidBefore < std::ssize(skirmish.unlockPrices));
    Pay(call, ItemKinds::RESOURCE_GEM, skirmish.unlockPrices[static_cast<size_t>(paidBefore)]);
    // Noted after the payment, so a refused one opens no day. StartChallenge looks here.
    skirmish.unlockedChallenges.push_back(day);
    SkirmishUnlockDataObject* answer = New<SkirmishUnlockDataObject>();
    answer->skirmishEventData = &skirmish;
    answer->playerResources = &call.Resources();
    return answer;
}

const DataObject* ShowSkirmish(Call& call) {
    return &Skirmish(call);
}

// Describes both events and brings them up to date on the way. The frame of the hunt is built anew
// from the season, as the account keeps just the progress.
const DataObject* ListEvents(Call& call) {
    HuntEventDataObject* hunt = New<HuntEventDataObject>();
    const int season = SeasonAt(call.now);
    hunt->eventType = EnumText(EventTypeBl::hunt);
    hunt->identifier = season;
    hunt->startTime = At(SeasonStart(season));
    hunt->teaseTime = At(SeasonStart(season) - kDayMs);
    hunt->endTime = At(SeasonStart(season + 1));
    hunt->minRank = kMinimumRank;
    hunt->towns = call.game.hunt->towns;
    // It begins when players can hunt, so that the first contracts are for the units that they have by then.
    if (call.Player().rank >= kMinimumRank) hunt->huntProgress = &Hunt(call);
    EventListDataObject* list = New<EventListDataObject>();
    list->events = {hunt, &Skirmish(call)};
    return list;
}

// The waves of a skirmish report to completeMatch, the won challenge to complete; just the latter
// pays a prize.
constexpr Route kEventEndpoints[] = {
    {"/v1/gameEvent/getEvents", &ListEvents},    {"/v1/hunt/start", &StartHunt},
    {"/v1/hunt/complete", &FinishHunt},          {"/v1/hunt/reroll", &RerollContract},
    {"/v1/hunt/skipCooldown", &SkipCooldown},    {"/v1/skirmish/event", &ShowSkirmish},
    {"/v2/skirmish/challenge", &StartChallenge}, {"/v1/skirmish/complete", &FinishChallenge},
    {"/v1/skirmish/unlock", &UnlockDay},         {"/v1/skirmish/completeMatch", &FinishWave},
};

}  // namespace

const std::span<const Route> kEventRoutes = kEventEndpoints;

}  // namespace Backend
