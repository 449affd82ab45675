/*
 * Answers the requests about two kinds of raids, a clan's and the world's, with shared helpers
 * that a RaidKind steers through pointers to account fields and functions for its rules. RaidOf
 * picks the raid that the player meets, and the other steps work on the Raid it returns. A battle
 * runs through BeginBattle, which takes the payment, and FinishBattle, which adds the damage;
 * TakeReward then closes the raid so that RaidOf moves on. What a player did lives in their
 * account, and KeepResults copies it to the raid's party for the others. The Show functions build
 * the answers from both, so they have to run after the change that they are to show.
 */
#include "backend/raids/Raids.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "backend/bots/Opponents.h"
#include "backend/clans/Clans.h"
#include "backend/endpoints/Account.h"
#include "backend/endpoints/Items.h"
#include "backend/endpoints/Quests.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Quests.h"
#include "data/RealTime.h"

namespace Data = Brindlemark::Data;
using Brindlemark::ItemKinds;
using Brindlemark::Data::RaidBoard;

namespace Backend {

namespace {

using Quests = Data::QuestDataObject;
// The order counts: PayRation tries these from the front, and takes the quest of the first as the
// usual one.
constexpr RaidKind::Ration kClanRations[] = {
    {ItemKinds::RESOURCE_RAID_RATION, Quests::QUEST_USE_PORTAL_KEY},
    {ItemKinds::RESOURCE_RAID_RATION_PREMIUM, Quests::QUEST_USE_PREMIUM_PORTAL_KEY}};
constexpr RaidKind::Ration kWorldRations[] = {
    {ItemKinds::RESOURCE_ETHEREAL_RATION, Quests::QUEST_USE_ETHEREAL_RATIONS}};

}  // namespace

// RaidOf and StarsOf tell the kinds apart by address, so pass on this object itself. For a copy,
// RaidOf would look up no clan.
const RaidKind kClanRaid = {"clan",
                            &Account::clanRaid,
                            &Account::leftClanRaids,
                            [](const MetaDataObject& all) -> const RaidRules& { return *all.raidConfig; },
                            [](const MetaDataObject& all) -> const std::vector<std::string>& {
                                return all.raidRotationConfig->raidIds;
                            },
                            kClanRations,
                            "teamRaidId"};

// The id of the run comes under another name than for clans, as RunIn gives each player a run of
// their own here.
const RaidKind kWorldRaid = {
    "world",
    &Account::worldRaid,
    &Account::leftWorldRaids,
    [](const MetaDataObject& all) -> const RaidRules& { return *all.globalRaidConfig; },
    [](const MetaDataObject& all) -> const std::vector<std::string>& {
        return all.globalRaidRotationConfig->raidIds;
    },
    kWorldRations,
    "playerRaidId"};

namespace {

DateTime Time(int64_t milliseconds) {
    return DateTime::FromUnixMilliseconds(milliseconds);
}

// --- The raid that a player meets

/// Moves the player's own score for the world's raids, once for each in which they fought.
void MoveOwnScore(const Call& call) {
    RaidProgress* own = call.account.worldRaid;
    // Several callers may come here for the same raid, and hasMovedScore lets the score move once.
    // A raid that still runs is left alone, since its outcome can change.
    if (!own || own->hasMovedScore || !own->HasFought() || own->end > call.now) return;
    own->hasMovedScore = true;
    const Raid raid = {kWorldRaid, {own->encounter, own->start, own->end}, "", own->starRating};
    // The score stops at zero: with 3 points and a change of -5, the player has 0, not -2.
    call.account.worldRaidScore = std::max(call.account.worldRaidScore + ScoreChange(call, raid), 0);
}

// An empty id stands for no clan; MayFight and ShowClanRaid test for it.
std::string ClanIdOf(const Call& call) {
    const Clan* clan = ClanOf(call, call.Player().playerId);
    return clan ? clan->Id() : "";
}

// For the world the stars follow the player's own score, for a clan the score that its members
// share. Both bring the score up to date before they read it, so asking for the stars can change
// the account or the clan.
int StarsOf(const Call& call, const RaidKind& kind, const std::string& clan) {
    const RaidRules& rules = kind.rules(call.Definitions());
    if (&kind == &kWorldRaid) {
        MoveOwnScore(call);
        return rules.GetStarRatingForRaidScore(call.account.worldRaidScore);
    }
    if (const Clan* own = FindClan(call, clan)) EndRaidsOf(call, *own);
    // Looked up again after EndRaidsOf, so that the score is read from what that call left behind.
    // Without a clan, the score counts as 0.
    const Clan* moved = FindClan(call, clan);
    return rules.GetStarRatingForRaidScore(moved ? RaidScoreAt(call, *moved, call.now) : 0);
}

/// Brings back what the player did in the last raid with a reward to claim, else in the one that runs. A
/// wrong clock may have led away from it.
void FindProgress(const Call& call, const RaidKind& kind) {
    Ref<RaidProgress>& own = call.account.*kind.progress;
    LeftPeriods<RaidProgress>& left = call.account.*kind.left;
    Ref<RaidProgress> found;
    const auto consider = [&](const Ref<RaidProgress>& raid) {
        const auto order = [&](const RaidProgress& each) {
            const bool isOver = each.end <= call.now;
            // Tuples compare from left to right: a raid that is over and unclaimed beats one that
            // runs, which beats one that is over and claimed. Among equals, the later start wins.
            // So an unclaimed raid of last week comes before today's, and today's before a claimed
            // one.
            return std::tuple(isOver && !each.wasClaimed, !isOver, each.start);
        };
        // Progress in a raid that lies ahead of the clock is passed over, but stays in the account
        // until its time comes.
        const bool hasBegun = raid && raid->start <= call.now + kToleranceMs;
        if (hasBegun && (!found || order(*raid) > order(*found))) found = raid;
    };
    consider(own);
    for (const auto& [number, raid] : left)
        consider(raid);
    // The account's present progress was considered first and only a greater one replaces it, so
    // in the usual case nothing moves.
    if (found == own) return;
    // What is found leaves the list before the present one enters it, so no raid is held in both
    // places. If none has begun, found is null: the present one is put aside and the player has no
    // progress for now.
    if (found) left.Remove(found->encounter);
    if (own) Leave(left, own->encounter, own);
    own = found;
}

/// The one with a reward to claim, as long as there is one; else the one that runs, or comes next.
Raid RaidOf(const Call& call, const RaidKind& kind) {
    // Has to come first, as it may swap the progress that is read in the next line.
    FindProgress(call, kind);
    const RaidProgress* own = call.account.*kind.progress;
    const std::string clan = &kind == &kClanRaid ? ClanIdOf(call) : "";
    // A raid in which the player fought comes back as it was then, with its clan and stars, even
    // if they have changed clans since. This holds while it runs and after its end, until the
    // reward is claimed.
    if (own && !own->wasClaimed && own->HasFought())
        return {kind, {own->encounter, own->start, own->end}, own->clan, own->starRating};
    const RaidRules& rules = kind.rules(call.Definitions());
    Encounter encounter = Encounter::At(rules, call.now + kToleranceMs);
    // Progress without a fight only fixes the number and times of the raid. Clan and stars are
    // still those of now.
    if (own && !own->wasClaimed && call.now < own->end) encounter = {own->encounter, own->start, own->end};
    const auto isOver = [&](const Encounter& each) {
        // A reward can be claimed up to kToleranceMs before the end, when the clock alone would
        // still give the same raid. The number is compared without the clan, so who has claimed
        // number 12 goes on to 13, also after a change of clans.
        const bool wasClaimed = own && own->wasClaimed && own->encounter == each.number;
        return wasClaimed || each.end <= call.now ||
               WasRewarded(call, {kind, each, clan}, call.Player().playerId);
    };
    // Steps on one number at a time, until a raid is neither over nor claimed nor rewarded. That
    // one may still lie ahead, so callers ask HasBegun.
    while (isOver(encounter))
        encounter = Encounter::Of(rules, encounter.number + 1);
    return {kind, encounter, clan, StarsOf(call, kind, clan)};
}

bool HasBegun(const Call& call, const Raid& raid) {
    return raid.encounter.start <= call.now + kToleranceMs;
}

// The last moment to start a battle that can still end in time. If battle and extra seconds came
// to 200, it would be 200000 milliseconds before the end.
int64_t LastStart(const Call& call, const Raid& raid) {
    constexpr int kExtra = Data::RaidState::WAITING_FOR_RESULTS_EXTRA_SECONDS;
    return raid.encounter.end - (BossOf(call, raid).raid->battleDurationSeconds + kExtra) * int64_t{1000};
}

/// Who joins a clan during its raid may fight, too, unless they have fought for another one.
bool MayFight(const Call& call, const Raid& raid) {
    // The raid can be that of a clan which the player has left, as RaidOf keeps it for the reward;
    // hence the comparison with the clan of now. The test for an empty id is needed because two
    // missing clans would compare as equal.
    return call.Player().rank >= raid.kind.rules(call.Definitions()).pveFeatureUnlockRank &&
           (!raid.IsClans() || (!raid.clan.empty() && raid.clan == ClanIdOf(call)));
}

/// None for who hasn't fought in it.
const RaidProgress* OwnProgress(const Call& call, const Raid& raid) {
    const RaidProgress* own = call.account.*raid.kind.progress;
    // The number alone doesn't tell a raid, since all clans go through the same numbers. Number 12
    // fought for another clan is not this raid, so the clan is compared below.
    const bool isThis = own && own->HasFought() && own->encounter == raid.encounter.number;
    return isThis && own->clan == raid.clan ? own : nullptr;
}

// Members of a clan share one run, while in the world's raid the player's id is part of it.
// Starting, finishing and claiming compare the id from the game with this text, so a change here
// makes games' known ids wrong.
std::string RunIn(const Call& call, const Raid& raid) {
    return raid.Id(raid.IsClans() ? "run" : "run of " + call.Player().playerId);
}

/// All who have fought by now.
std::vector<Ref<RaidResults>> ResultsNow(const Call& call, const Raid& raid) {
    const RaidProgress* own = OwnProgress(call, raid);
    // Time stops at the end of the raid, so that a later look shows how it ended. The player's own
    // results come straight from the account, because the party's copy lacks a try until its
    // battle ends.
    return ResultsAt(call, raid, std::min(call.now, raid.encounter.end), own ? own->results.Get() : nullptr);
}

// --- What games get

void Fill(const Context& context, const Raid& raid, Data::RaidEncounter& encounter) {
    const RaidBoss& boss = BossOf(context, raid);
    encounter._id = ObjectId::Parse(raid.Id("encounter")).value();
    encounter.raidId = boss.raid->_id.Text();
    encounter.start = Time(raid.encounter.start);
    encounter.end = Time(raid.encounter.end);
    encounter.runningNumber = raid.encounter.number;
    encounter.seasonNumber = SeasonAt(raid.encounter.start);
    // Each time that the boss comes, another one is the first. Weak bosses have only that.
    const auto& modifiers = boss.modifiers;
    // The whole rounds through the rotation so far. With 5 bosses, raid number 17 gives 17 / 5 =
    // 3. The rotation must have at least one entry.
    const size_t times =
        static_cast<size_t>(raid.encounter.number) / raid.kind.rotation(context.Definitions()).size();
    constexpr size_t kMost = 3;
    // Takes up to three in a circle from that offset: with 4 modifiers and 3 rounds, those at 3, 0
    // and 1. A boss without modifiers skips the loop, so there is no division by zero.
    for (size_t i = 0; i < std::min(modifiers.size(), kMost); ++i)
        encounter.modifiers.push_back(modifiers[(i + times) % modifiers.size()]);
}

// The caller brings hearts and losses, since ShowClans fills the run before it has the results and
// passes 0 until then.
void Fill(const Call& call, const Raid& raid, int hearts, int lost, Data::RaidRun& run) {
    run._id = ObjectId::Parse(RunIn(call, raid)).value();
    run.raidEncounterId = raid.Id("encounter");
    run.raidId = BossOf(call, raid).raid->_id.Text();
    run.starRating = raid.starRating;
    run.healthPool = hearts;
    run.healthPoolDamage = lost;
    run.resultSent = raid.encounter.end <= call.now;
}

/// Only a raid that has begun has a boss, and gets a run.
template <class State, class Encounter>
State* NewState(const Call& call, const Raid& raid) {
    State* state = New<State>();
    state->raidEncounter = New<Encounter>();
    Fill(call, raid, *state->raidEncounter);
    // A raid to come already tells its times and boss id through the encounter, but raid and
    // raidLevel stay unset.
    if (!HasBegun(call, raid)) return state;
    state->raid = BossOf(call, raid).raid;
    state->raidLevel = BossOf(call, raid).level;
    return state;
}

void NoteClaim(const Call& call, const Raid& raid, Data::RaidState& state) {
    // Marks the raid from the first fight on, not just after its end, until the reward is claimed.
    // The run must be in the state already, as its id is what gets noted.
    const RaidProgress* own = OwnProgress(call, raid);
    if (own && !own->wasClaimed) state.activeRaid = state.Run()->_id.Text();
}

Data::TeamRaidData::ParticipationData* InClan(const RaidResults& results) {
    auto* member = New<Data::TeamRaidData::ParticipationData>();
    member->damages = results.damages;
    member->damage = results.damage;
    member->lifeDamage = results.lifeDamage;
    member->tries = results.tries;
    member->rationsUsed = results.rationsUsed;
    // Drops the fraction, so that 99.9 of an armour of 100 shows as 99 and not as a whole one.
    member->accumulatedArmorDamage = TruncToInt32(results.accumulatedArmorDamage);
    member->lastStart = results.lastStart;
    return member;
}

Data::RaidData* ShowClans(const Call& call, const Raid& raid) {
    auto* state = NewState<Data::RaidData, Data::RaidEncounterData>(call, raid);
    for (const auto& [tier, threshold] : call.game.raiders->tiers) {
        auto* reward = New<Data::RaidEncounterData::RewardData>();
        reward->damageThreshold = threshold;
        state->raidEncounter->raidRewards.Set(tier, reward);
    }
    // Without a run, teamRaid stays null; who reads it needs a raid that has begun.
    if (!HasBegun(call, raid)) return state;
    const RaidParty& party = PartyOf(call, raid);
    const int hearts = HeartsOf(call, raid, party);
    auto* run = New<Data::TeamRaidData>();
    state->teamRaid = run;
    Fill(call, raid, hearts, 0, *run);
    run->teamId = raid.clan;
    run->playerAmountUsedForScaling = party.size;
    // Puts in somebody with empty results. This has to happen before the real results are filled
    // in below, as it overwrites what is there.
    const auto add = [run](const std::string& person) {
        run->participants[person] = InClan(*New<RaidResults>());
    };
    std::ranges::for_each(party.people, add);
    // The raid may belong to a clan that is gone by now. Then the people of the party are shown
    // alone.
    if (const Clan* clan = FindClan(call, raid.clan)) {
        for (const Ref<Member>& member : clan->members)
            if (IsPlayer(call, member->id)) add(member->id);
    }
    const std::vector<Ref<RaidResults>> all = ResultsNow(call, raid);
    for (const Ref<RaidResults>& results : all)
        run->participants[results->playerId] = InClan(*results);
    run->healthPoolDamage = HeartsLost(all, hearts);
    state->raidEncounter->bossLife = hearts;
    state->raidEncounter->bossLifeDamage = run->healthPoolDamage;
    NoteClaim(call, raid, *state);
    return state;
}

/// What a place is worth. Who loses gets the next lower chest.
Data::GlobalRaidEncounterData::RewardData* RewardOf(std::span<const Data::RaidRewardTier> tiers,
                                                    size_t tier) {
    auto* reward = New<Data::GlobalRaidEncounterData::RewardData>();
    // A higher grade is a lower chest. With grades 1 to 3, who loses at grade 2 gets the chest of
    // grade 3, and the lowest grade keeps its own chest for both outcomes.
    const auto lower = std::ranges::find(tiers, tiers[tier].grade + 1, &Data::RaidRewardTier::grade);
    reward->WinTier = tiers[tier].chest;
    reward->LooseTier = lower == tiers.end() ? tiers[tier].chest : lower->chest;
    return reward;
}

Data::GlobalRaidData* ShowWorlds(const Call& call, const Raid& raid) {
    auto* state = NewState<Data::GlobalRaidData, Data::GlobalRaidEncounterData>(call, raid);
    const std::span<const Data::RaidRewardTier> tiers = state->Tiers();
    // The last tier is left out here and goes into the common list once. With 4 tiers, damage and
    // tries each get the first 3, and common gets the fourth.
    for (size_t tier = 0; tier + 1 < tiers.size(); ++tier) {
        for (const char* list : {"damage", "tries"})
            state->raidEncounter->raidRewards[list].emplace_back(RewardOf(tiers, tier));
    }
    state->raidEncounter->raidRewards["common"].emplace_back(RewardOf(tiers, tiers.size() - 1));
    const int hearts = HeartsOf(call, raid, PartyOf(call, raid));
    state->raidEncounter->bossLife = hearts;
    if (!HasBegun(call, raid)) return state;
    state->raidEncounter->bossLifeDamage = HeartsLost(ResultsNow(call, raid), hearts);
    state->playerRaid = New<Data::PlayerRaidData>();
    Fill(call, raid, hearts, state->raidEncounter->bossLifeDamage, *state->playerRaid);
    state->playerRaid->playerId = call.Player().playerId;
    const RaidProgress* own = OwnProgress(call, raid);
    // There are three cases: who has fought sees their results, who may fight gets empty ones to
    // start from, and for others the results stay null.
    if (own) {
        state->playerRaid->results = own->results;
    } else if (MayFight(call, raid)) {
        state->playerRaid->results = New<RaidResults>();
        state->playerRaid->results->playerId = call.Player().playerId;
    }
    NoteClaim(call, raid, *state);
    return state;
}

std::vector<Ref<RaidResults>> BoardOf(const Call& call, const Raid& raid, RaidBoard board) {
    std::vector<Ref<RaidResults>> all = ResultsNow(call, raid);
    const auto value = [board](const RaidResults& results) {
        return board == RaidBoard::Damage ? results.damage : int64_t{results.tries};
    };
    std::ranges::sort(all, [&](const Ref<RaidResults>& a, const Ref<RaidResults>& b) {
        // Highest first, and equal values go by player id. The sort itself promises no order among
        // equals, and places decide on rewards, so two requests must not see them differently:
        // with 5 tries each, "a" stands before "b".
        return value(*a) != value(*b) ? value(*a) > value(*b) : a->playerId < b->playerId;
    });
    return all;
}

std::vector<Ref<Data::GRBTopClan>> TopClans(const Call& call) {
    constexpr size_t kMost = 3;
    std::vector<Ref<Data::GRBTopClan>> top;
    for (const ClanHearts& best : HeartsOfClans(call, SeasonAt(call.now))) {
        // Takes the list in the order in which HeartsOfClans gives it and stops after three; a
        // shorter list gives fewer.
        if (top.size() == kMost) break;
        const TeamDataObject& team = *FindClan(call, best.clan)->team;
        Data::GRBTopClan* clan = New<Data::GRBTopClan>();
        clan->name = team.name;
        clan->clanTag = team.clanTag;
        clan->bannerID = team.bannerID;
        top.emplace_back(clan);
    }
    return top;
}

// --- Requests

/// Raids have codes of their own: games show their texts, and anything else ends in a new login.
template <Endpoint endpoint>
const DataObject* InRaids(Call& call) {
    try {
        return endpoint(call);
    } catch (const Refusal& refusal) {
        if (refusal.code == "VALIDATION_ERROR") Refuse("raid_unknown_error");
        // Passes on the same refusal with its own code, such as raid_info_noRations from
        // PayRation.
        throw;
    }
}

// InRaids takes functions of one exact type. ShowClanRaid has another return type and a const
// parameter, so it needs this step between.
const DataObject* ShowClanRaidNow(Call& call) {
    return ShowClanRaid(call);
}

const DataObject* ShowWorldRaidNow(Call& call) {
    return ShowWorlds(call, RaidOf(call, kWorldRaid));
}

template <RaidBoard board>
const DataObject* ShowBoard(Call& call) {
    const Raid raid = RaidOf(call, kWorldRaid);
    // A game may still show an earlier raid. It is refused rather than given the board of a
    // different one.
    Demand(call.Text("raidEncounterId") == raid.Id("encounter"), "raid_info_noActiveRaid");
    auto* answer = New<Data::GlobalRaidLeaderBoardEntries>();
    answer->data = BoardOf(call, raid, board);
    return answer;
}

void PayRation(Call& call, const RaidKind& kind) {
    for (const RaidKind::Ration& ration : kind.rations) {
        // The first ration that can be paid is taken, so premium ones go only when the usual ones
        // have run out. With 0 usual and 2 premium ones, a premium one is paid and both quests
        // count.
        if (!TryPay(call, ItemKinds::RESOURCE, std::string(ration.currency), 1)) continue;
        CountForQuests(call, ration.quest);
        // Quests for battles ask for the usual ration, and count those with a premium one, too.
        const std::string_view usual = kind.rations.front().quest;
        if (ration.quest != usual) CountForQuests(call, usual);
        return;
    }
    Refuse("raid_info_noRations");
}

/// One of each that the army has with it and the player still has.
void DrinkElixirs(Call& call, std::string_view version) {
    const auto& armies = call.Player().eventLevels;
    const auto army =
        std::ranges::find_if(armies, [&](const auto& each) { return each->version == version; });
    Demand(army != armies.end());
    for (const Ref<Data::LevelConsumableSlot>& slot : (*army)->elixirs) {
        // What the player no longer has is left out without a refusal. If two slots name the same
        // elixir and one is left, the first slot uses it and the second is skipped.
        if (!TryPay(call, ItemKinds::ELIXIR, slot->elixirId, 1)) continue;
        for (const std::string_view deed : {Quests::QUEST_USE_ELIXIR, Quests::QUEST_USE_ELIXIR_SEASONAL})
            CountForQuests(call, deed);
    }
}

/// What the player did, also for all others in the raid.
void KeepResults(const Call& call, const Raid& raid) {
    const RaidResults& results = *(call.account.*raid.kind.progress)->results;
    RaidParty& party = EditParty(call, raid);
    // A deep copy, so that later changes in the account don't reach the party before the next call
    // of this. It replaces the player's earlier entry.
    party.results.Set(results.playerId, results.DeepCopy<RaidResults>());
    party.hasNews = true;
}

/// Begins a battle. From here on it is paid, whatever becomes of it.
Raid BeginBattle(Call& call, const RaidKind& kind) {
    const Raid raid = RaidOf(call, kind);
    // These checks stand before the payment, so a refusal here costs the player nothing.
    Demand(MayFight(call, raid), "raid_info_notInRaid");
    Demand(HasBegun(call, raid) && call.Text(kind.run) == RunIn(call, raid), "raid_info_wrongTeamRaidId");
    Demand(call.now <= LastStart(call, raid) + kToleranceMs, "raid_info_battlesClosed");
    const auto& armies = call.Body<Data::EventLevelUpdateData>();
    // Has to come before DrinkElixirs, which looks for the active army among those that are kept
    // here.
    KeepArmies(call, call.Player().eventLevels, armies.eventLevels);
    PayRation(call, kind);
    DrinkElixirs(call, armies.activeArmy);

    Ref<RaidProgress>& own = call.account.*kind.progress;
    // The first battle in this raid starts new progress. The old one is put aside and not dropped,
    // since it may hold a reward that FindProgress brings back.
    if (!OwnProgress(call, raid)) {
        if (own) Leave(call.account.*kind.left, own->encounter, own);
        own = New<RaidProgress>();
        own->encounter = raid.encounter.number;
        own->start = raid.encounter.start;
        own->end = raid.encounter.end;
        own->clan = raid.clan;
    }
    // Once the player has fought, RaidOf returns the stars stored here, so they stay the same for
    // the rest of the raid, even if the score moves meanwhile.
    own->starRating = raid.starRating;
    // FinishBattle accepts a single result for this. If a battle is started again without a
    // result, the player pays again, but still one result counts.
    own->isFighting = true;
    own->results->playerId = call.Player().playerId;
    // Others learn of a try and its ration when the battle ends: games take an update without a new ration
    // for one that they know.
    KeepResults(call, raid);
    ++own->results->tries;
    ++own->results->rationsUsed;
    own->results->lastStart = Time(call.now);
    return raid;
}

const DataObject* BeginClans(Call& call) {
    const Raid raid = BeginBattle(call, kClanRaid);
    auto* answer = New<Data::RaidBattleRequestResult>();
    answer->raidData = ShowClans(call, raid);
    answer->playerResources = &call.Resources();
    return answer;
}

const DataObject* BeginWorlds(Call& call) {
    const Raid raid = BeginBattle(call, kWorldRaid);
    auto* answer = New<Data::GlobalRaidBattleRequestResult>();
    answer->globalRaidData = ShowWorlds(call, raid);
    answer->playerResources = &call.Resources();
    return answer;
}

/// Ends the battle that has begun. A whole armour is a heart, and the next one is whole again. Until its
/// reward is claimed, a raid that is over takes late results: a fight can be paused, and its result has to
/// wait while the server is away.
Raid FinishBattle(Call& call, const RaidKind& kind) {
    const auto& message = call.Body<Data::RaidBattleResultMessage>();
    const Raid raid = RaidOf(call, kind);
    Ref<RaidProgress>& own = call.account.*kind.progress;
    // TakeReward clears isFighting, so a result that arrives after the claim ends here.
    Demand(own && own->isFighting, "raid_info_noActiveRaid");
    Demand(message.teamRaidId == RunIn(call, raid), "raid_info_wrongTeamRaidId");
    // At least 1, since with an armour of 0 a battle without damage would break it and win a
    // heart.
    const int armor = std::max(Data::AtStars(BossOf(call, raid).raid->bossUnitHealth, raid.starRating), 1);
    constexpr double kMostArmors = 10;
    // Refuses infinities, negative values and more than ten armours: with an armour of 5000, up to
    // 50000 is accepted.
    Demand(std::isfinite(message.damage) && message.damage >= 0 && message.damage <= kMostArmors * armor);
    // Cleared after the checks, so that a refused message leaves the battle open for another
    // result.
    own->isFighting = false;
    if (message.metrics) CountKills(call, message.metrics->enemiesKilled);

    RaidResults& results = *own->results;
    results.AddDamage(message.damage);
    std::vector<int64_t>& damages = results.damages.Edit();
    // The min keeps a short list as it is, where a plain resize would fill it up with zeros. The
    // cut comes before the total is taken.
    damages.resize(std::min(damages.size(), RaidResults::COUNTED_TRIES));
    results.damage = results.GetTotalDamage();
    results.accumulatedArmorDamage += static_cast<float>(message.damage);
    if (results.accumulatedArmorDamage >= static_cast<float>(armor)) {
        // What goes beyond the armour is lost, and one battle breaks one armour at most. With an
        // armour of 1000, 700 from before and 800 now make 1500: one heart, and the count starts
        // again from 0, not 500.
        results.accumulatedArmorDamage = 0;
        const int hearts = HeartsOf(call, raid, PartyOf(call, raid));
        // In the world's raid a heart counts only while the boss has one left, though the armour
        // starts anew either way. A clan's members go on collecting hearts beyond the boss's last.
        if (raid.IsClans() || HeartsLost(ResultsNow(call, raid), hearts) < hearts) {
            ++results.lifeDamage;
            // Kept by player and by the clan they are in at this moment, so hearts from before a
            // change of clans stay with the former one.
            if (!raid.IsClans()) ++EditParty(call, raid).heartsFor[results.playerId][ClanIdOf(call)];
        }
    }
    KeepResults(call, raid);
    // Comes after KeepResults, so that the party holds a late result when the raid's end is worked
    // out again.
    if (raid.IsClans()) EndRaidAgain(call, raid);
    return raid;
}

const DataObject* FinishClans(Call& call) {
    const Raid raid = FinishBattle(call, kClanRaid);
    // FinishBattle has made sure that this progress exists, so it can be read without a check.
    TellClanOfBattle(call, raid, *call.account.clanRaid->results);
    auto* answer = New<Data::RaidBattleResultResponse>();
    answer->teamRaidUpdate = ShowClans(call, raid)->teamRaid;
    return answer;
}

const DataObject* FinishWorlds(Call& call) {
    const Raid raid = FinishBattle(call, kWorldRaid);
    CountForQuests(call, Quests::QUEST_COMPLETE_EVENT_MATCH);  // players find it among the events
    // Built after FinishBattle, so that the run, the boss's losses and the boards include this
    // battle.
    const Data::GlobalRaidData* state = ShowWorlds(call, raid);
    auto* answer = New<Data::GlobalRaidBattleResultResponse>();
    answer->playerRaidUpdate = state->playerRaid;
    answer->bossLifeDamage = state->raidEncounter->bossLifeDamage;
    answer->topDamagesLeaderboard = BoardOf(call, raid, RaidBoard::Damage);
    answer->topTriesLeaderboard = BoardOf(call, raid, RaidBoard::Tries);
    answer->grbClanLeaderboard = TopClans(call);
    return answer;
}

/// The raid whose reward the player may have now; it is taken with this.
Raid TakeReward(Call& call, const RaidKind& kind) {
    const Raid raid = RaidOf(call, kind);
    Ref<RaidProgress>& own = call.account.*kind.progress;
    // Without a reward to claim, RaidOf returns the raid that runs or comes next, so the progress
    // itself has to be checked.
    Demand(own && own->HasFought() && !own->wasClaimed, "raid_info_noActiveRaid");
    Demand(call.Text(kind.run) == RunIn(call, raid), "raid_info_wrongTeamRaidId");
    Demand(call.now + kToleranceMs >= raid.encounter.end, "raid_info_cannotClaimRaidNotFinished");
    // From here on RaidOf moves past this raid. Callers have to work out the reward from the raid
    // returned here, and ask RaidOf again just for what comes next.
    own->wasClaimed = true;
    own->isFighting = false;
    EditParty(call, raid).rewarded.push_back(call.Player().playerId);
    return raid;
}

Data::ClaimedPlayerGachaData* OpenChests(Call& call, const RaidRules& rules, int stars,
                                         const std::vector<std::string>& chests) {
    std::vector<Ref<ClaimedGachaData>> opened;
    for (const std::string& chest : chests)
        if (!chest.empty()) opened.emplace_back(OpenChest(call, chest, rules.GetRewardRank(stars)));
    return ClaimAnswer(call, std::move(opened));
}

const DataObject* ClaimClans(Call& call) {
    const Raid raid = TakeReward(call, kClanRaid);
    const RaidRules& rules = kClanRaid.rules(call.Definitions());
    const Data::RaidData* state = ShowClans(call, raid);
    // Tiers count from 1, the list from 0: tier 1 is the entry at 0.
    const int tier = state->GetRewardTier(call.Player().playerId);
    const std::string chest =
        state->raidEncounter->GetGachaName(state->Tiers()[static_cast<size_t>(tier) - 1]);
    auto* answer = New<Data::RaidClaimData>();
    answer->claimReward = OpenChests(call, rules, state->RewardStars(rules), {chest});
    // The reward is taken by now, so this shows the next raid, or another one with a reward to
    // claim.
    answer->newRaidData = ShowClanRaid(call);
    return answer;
}

const DataObject* ClaimWorlds(Call& call) {
    const Raid raid = TakeReward(call, kWorldRaid);
    // RaidOf returns a raid with a reward before it gets to StarsOf, so the score may not have
    // moved for it yet. It has to before the answer reads worldRaidScore below.
    MoveOwnScore(call);
    const RaidRules& rules = kWorldRaid.rules(call.Definitions());
    Data::GlobalRaidData* state = ShowWorlds(call, raid);
    // ShowWorlds leaves out the two boards, so they are filled in before the rewards are worked
    // out.
    state->playerRaid->participants =
        Data::PlayerRaidData::LeaderboardOf(BoardOf(call, raid, RaidBoard::Damage));
    state->playerRaid->topTries = Data::PlayerRaidData::LeaderboardOf(BoardOf(call, raid, RaidBoard::Tries));
    const auto rewards = state->RewardsOf(call.Player().playerId);
    // Just after the end, results move places which the game has asked for. The reward is that of the newest
    // ones. Later, who was overtaken gets to see the new one first.
    constexpr int64_t kUnsettledMs = 5 * kMinuteMs;
    // Until then the chests named by the game aren't compared: 4 minutes after the end, a claim
    // passes with whatever names it has. Afterwards all four texts must match. In both cases the
    // chests opened are those worked out here.
    const bool isFinal = call.now > raid.encounter.end + kUnsettledMs + kToleranceMs;
    Demand(!isFinal ||
           (call.Text("reward1") == rewards[0].chest && call.Text("reward2") == rewards[1].chest &&
            call.Text("reward1Source") == rewards[0].source &&
            call.Text("reward2Source") == rewards[1].source));
    auto* answer = New<Data::GlobalRaidClaimData>();
    answer->claimReward =
        OpenChests(call, rules, state->RewardStars(rules), {rewards[0].chest, rewards[1].chest});
    answer->claimReward->player->globalRaidScore = call.account.worldRaidScore;
    answer->newRaidData = ShowWorlds(call, RaidOf(call, kWorldRaid));
    return answer;
}

/// Somebody's army against the boss of the clan's raid, to be watched.
Brindlemark::ExhibitionRaidBattleDataObject* MeetBoss(const Call& call, const Raid& raid,
                                                      const std::string& id, Data::LevelMeta* army) {
    auto* battle = New<Brindlemark::ExhibitionRaidBattleDataObject>();
    battle->type = Data::UserChannelMessage::MessageType::exhibitionBattleRaid;
    battle->raidData = ShowClans(call, raid);
    battle->starRating = raid.starRating;
    battle->opponent = New<Brindlemark::OpponentData>();
    battle->opponent->profile = FindProfile(call, id);
    battle->opponent->level = army;
    return battle;
}

const DataObject* ShowExhibition(Call& call) {
    const Raid raid = RaidOf(call, kClanRaid);
    const std::string id = call.Text("playerId");
    Demand(call.Text("raidEncounterId") == raid.Id("encounter") && HasBegun(call, raid),
           "raid_info_noActiveRaid");
    Demand(PartyOf(call, raid).Has(id), "raid_info_notInRaid");
    // Opponents are looked up before accounts, and show their army of today. The slot in the
    // request is read for players only.
    if (const Opponent* opponent = FindOpponent(call.game, id))
        return MeetBoss(call, raid, id, ArmyOfToday(call, *opponent));
    const Account* account = call.realm.Find<Account>(id);
    Demand(account != nullptr, "raid_info_notInRaid");
    Data::LevelMeta* army = ArmyNow(call, *account, account->player->eventLevels, call.Text("raidArmySlot"));
    Demand(army != nullptr);
    return MeetBoss(call, raid, id, army);
}

// Each of these goes through InRaids. A route added without it would send VALIDATION_ERROR to
// games unchanged.
constexpr Route kRaidEndpoints[] = {
    {"/v1/raid/current", &InRaids<ShowClanRaidNow>},
    {"/v4/raid/battle", &InRaids<BeginClans>},
    {"/v1/raid/battleResult", &InRaids<FinishClans>},
    {"/v1/raid/claimRaid", &InRaids<ClaimClans>},
    {"/v1/global-raid/current", &InRaids<ShowWorldRaidNow>},
    {"/v4/global-raid/battleWithEthereal", &InRaids<BeginWorlds>},
    {"/v1/global-raid/battleResult", &InRaids<FinishWorlds>},
    {"/v1/global-raid/claimRaid", &InRaids<ClaimWorlds>},
    {"/v1/global-raid/topDamagesLeaderboard", &InRaids<ShowBoard<RaidBoard::Damage>>},
    {"/v1/global-raid/topTriesLeaderboard", &InRaids<ShowBoard<RaidBoard::Tries>>},
    {"/v1/exhibition/raidBattle", &InRaids<ShowExhibition>},
};

}  // namespace

Data::RaidData* ShowClanRaid(const Call& call) {
    const Raid raid = RaidOf(call, kClanRaid);
    // Null for who has no clan and no reward left from an earlier one. Who has left a clan still
    // gets its raid until they claim.
    return raid.clan.empty() ? nullptr : ShowClans(call, raid);
}

const DataObject* BattleOfBestMate(const Call& call) {
    // The player may have yet to claim the reward of an earlier one.
    const std::string clan = ClanIdOf(call);
    // Built by hand, as RaidOf would return the earlier raid.
    const Raid raid = {kClanRaid, Encounter::At(kClanRaid.rules(call.Definitions()), call.now), clan,
                       StarsOf(call, kClanRaid, clan)};
    if (!MayFight(call, raid) || call.now >= raid.encounter.end) return nullptr;
    const Opponent* best = nullptr;
    int64_t most = 0;
    for (const Ref<RaidResults>& results : ResultsNow(call, raid)) {
        const Opponent* mate = FindOpponent(call.game, results->playerId);
        // Players are passed over, and so are mates without damage, as most starts at 0. Among
        // equals the first stays: of 300, 500 and 500, the second is chosen.
        if (!mate || results->damage <= most) continue;
        best = mate;
        most = results->damage;
    }
    return best ? MeetBoss(call, raid, best->name, ArmyOfToday(call, *best)) : nullptr;
}

void AddRaids(const Call& call, PlayerData& player) {
    // Needed for those whose rank ends this function early. For the others it is set again below,
    // because RaidOf may move the score on the way.
    player.globalRaidScore = call.account.worldRaidScore;
    if (player.rank >= kClanRaid.rules(call.Definitions()).pveFeatureUnlockRank) {
        player.raidData = ShowClanRaid(call);
        if (player.raidData) player.activeRaid = player.raidData->activeRaid;
    }
    if (player.rank < kWorldRaid.rules(call.Definitions()).pveFeatureUnlockRank) return;
    player.globalRaidData = ShowWorlds(call, RaidOf(call, kWorldRaid));
    player.activeGRBRaid = player.globalRaidData->activeRaid;
    player.globalRaidScore = call.account.worldRaidScore;
    player.grbTopClan = TopClans(call);
}

// The span only points to the table, which lasts as long as the program.
const std::span<const Route> kRaidRoutes = kRaidEndpoints;

}  // namespace Backend
