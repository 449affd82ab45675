/*
 * Runs the quests of a day, a week and a season, the chests that their points lead to, and the
 * achievements. The three lengths share their code: a QuestPeriod holds pointers to the members
 * with its quests, points, claimed chests and reset time. BeginQuestPeriods has to run first for a
 * player, since it creates the progress that the rest dereferences; it also closes periods that
 * are over and draws new quests. CountForQuests then raises the amounts, and claims turn finished
 * quests into points. Achievements have records of their own, made when first needed.
 */
#include "backend/endpoints/Quests.h"

#include <algorithm>
#include <limits>

#include "backend/endpoints/Items.h"
#include "backend/endpoints/Routes.h"
#include "backend/endpoints/Season.h"
#include "data/Inventory.h"
#include "data/Quests.h"
#include "data/RealTime.h"
#include "data/Saga.h"
#include "data/Units.h"

using Brindlemark::SagaEncounterConfig;
using namespace Brindlemark::Data;

namespace Backend {

namespace {

using Status = DailyWeeklyQuestProgressionStatusDataObject;

// The order has to match QUEST_PERIODS, as LengthOf turns a place in that array into a Length.
enum class Length { Day, Week, Season };
// The place is found by subtracting addresses, so the period has to be the array's own element and
// not a copy.
Length LengthOf(const QuestPeriod& period) {
    return static_cast<Length>(&period - QUEST_PERIODS);
}

PlayerQuestProgressionsDataObject& State(const Call& call) {
    return *call.Player().questProgress->questState;
}

// Periods

constexpr int kFirstMondaysDay = 4;  // in days since 1970

/// Periods are counted, so that each draws its quests by a number of its own.
int NumberAt(const QuestPeriod& period, int64_t time) {
    // The division drops the time of day. The first Monday is day 4, so day 20000 gives week
    // (20000 - 4) / 7 = 2856, like the other days from 19996 to 20002.
    const int day = static_cast<int>(time / kDayMs);
    if (LengthOf(period) == Length::Season) return SeasonAt(time);
    return LengthOf(period) == Length::Week ? (day - kFirstMondaysDay) / 7 : day;
}

/// How often the player can still do what the quest counts. Most deeds have no end.
int64_t LeftToDo(const Call& call, const QuestDataObject& quest) {
    if (quest.logic == QuestDataObject::QUEST_UPGRADE_UNIT) {
        int64_t levels = 0;
        for (const Ref<InventoryUnit>& unit : call.Resources().units)
            levels += std::max(call.Definitions().unitUpgradeCostConfig->maxLevel - unit->unitLevel, 0);
        return levels;
    }
    if (quest.logic == QuestDataObject::QUEST_COMPLETE_SAGA_MATCH) {
        const SagaProgress& saga = *call.Player().saga;
        const auto& encounters = call.Definitions().sagaEncounters;
        // Counts from the player's position to the end, that encounter included: at the third of
        // five, 3 are left. A position that isn't in the list leaves 0.
        const auto next = std::ranges::find(encounters, saga.Position(), &SagaEncounterConfig::Position);
        return saga.sagaComplete ? 0 : encounters.end() - next;
    }
    // The limit of int and not of int64_t, so that CanBeDone can add what is done without an
    // overflow.
    return std::numeric_limits<int>::max();
}

// A quest that needs 5, with 2 done and 2 left to do, can't be finished, since 4 is below 5.
bool CanBeDone(const Call& call, const QuestDataObject& quest, int done = 0) {
    return done + LeftToDo(call, quest) >= quest.requiredAmount;
}

/// New quests for the period, as many as there are at once; chance chooses.
QuestProgressDataObject::Quests DrawQuests(const Call& call, const QuestPeriod& period) {
    std::vector<const QuestDataObject*> all;
    for (const Ref<QuestDataObject>& quest : call.Definitions().dailyWeeklyQuests) {
        if (quest->questType == period.questType && CanBeDone(call, *quest)) all.push_back(quest.Get());
    }
    const int* atOnce = call.game.questsAtOnce.Find(period.questType);
    // The period's number is the seed, so the same candidates lead to the same draw throughout the
    // period.
    Random chance(NumberAt(period, call.now));
    // Striking out quests at random keeps the others in the order of the definitions. When no
    // number is set for the type, all candidates stay.
    while (atOnce && std::ssize(all) > *atOnce)
        all.erase(all.begin() + chance.Range(0, static_cast<int>(all.size())));
    QuestProgressDataObject::Quests quests;
    for (const QuestDataObject* quest : all) {
        Status* status = New<Status>();
        status->playerId = call.Player().playerId;
        status->quest = quest->identifier;
        quests.emplace_back(status);
    }
    return quests;
}

// Claims

const QuestDataObject* Definition(const Call& call, const Status& status) {
    return Find(call.Definitions().dailyWeeklyQuests, &QuestDataObject::identifier, status.quest);
}

/// What can't be done any more counts as done: the game may have changed since the quest was drawn.
void EndHopelessQuests(const Call& call) {
    for (const QuestPeriod& period : QUEST_PERIODS) {
        for (const Ref<Status>& status : (*call.Player().questProgress).*period.quests) {
            const QuestDataObject* quest = Definition(call, *status);
            // A finished quest passes by its own amount and stays as it is. Raising the amount of
            // a hopeless one lets the player claim its points.
            if (quest && !CanBeDone(call, *quest, status->currentAmount))
                status->currentAmount = quest->requiredAmount;
        }
    }
}

bool IsComplete(const Call& call, const Status& status) {
    const QuestDataObject* quest = Definition(call, status);
    return quest && status.State(*quest) == QuestTierState::COMPLETED_NOT_CLAIMED;
}

void TakePoints(Call& call, const QuestPeriod& period, Status& status) {
    status.claimed = true;
    State(call).*period.points += Definition(call, status)->points;
}

/// Gives its points for the season. It has yet to be opened, if it holds anything.
const QuestChestDataObject& TakeChest(Call& call, const QuestPeriod& period, size_t index) {
    // The index isn't tested here, so CanTakeChest has to come first. Noting it as claimed keeps
    // the chest from being taken again.
    const QuestChestDataObject& chest = *((*call.Definitions().questConfig).*period.chests)[index];
    (State(call).*period.claimedChests).push_back(static_cast<int>(index));
    AddSeasonPoints(call, chest.seasonXpReward);
    return chest;
}

bool CanTakeChest(const Call& call, const QuestPeriod& period, size_t index) {
    const auto& chests = (*call.Definitions().questConfig).*period.chests;
    return index < chests.size() &&
           StateOfChest(State(call), period, index, *chests[index]) == QuestTierState::COMPLETED_NOT_CLAIMED;
}

/// What was earned and not fetched in time is given all the same. Chests of a season wait until the player
/// sees them, since the game may still run and shows what there is.
void TakeLeftovers(Call& call, const QuestPeriod& period) {
    // Points come first, because the chests below are judged by the state that TakePoints raises;
    // in the other order, a chest reached by the last quest could be missed.
    for (const Ref<Status>& status : (*call.Player().questProgress).*period.quests) {
        if (IsComplete(call, *status)) TakePoints(call, period, *status);
    }
    for (size_t i = 0; i < ((*call.Definitions().questConfig).*period.chests).size(); ++i) {
        if (!CanTakeChest(call, period, i)) continue;
        const std::string& chest = TakeChest(call, period, i).gachaReward;
        if (chest.empty()) continue;
        if (LengthOf(period) == Length::Season)
            call.account.leftSeasonChests.push_back(chest);
        else
            OpenChest(call, chest, call.Player().rank);
    }
}

// The number is a place in QUEST_PERIODS: 0 for the day, 1 for the week, 2 for the season. A
// second claim is refused, as the quest is then marked as claimed.
template <int number>
const DataObject* ClaimQuest(Call& call) {
    const QuestPeriod& period = QUEST_PERIODS[number];
    Status& status = Get((*call.Player().questProgress).*period.quests, &Status::quest, call.Text("id"));
    Demand(IsComplete(call, status));
    TakePoints(call, period, status);
    ClaimDailyQuestRequestResponse* answer = New<ClaimDailyQuestRequestResponse>();
    answer->weeklyPoints = State(call).weeklyPoints;
    return answer;
}

template <int number>
const DataObject* ClaimChest(Call& call) {
    const QuestPeriod& period = QUEST_PERIODS[number];
    const int index = call.Int("index");
    // The sign is tested before the conversion to size_t, which would turn -1 into a huge number.
    Demand(index >= 0 && CanTakeChest(call, period, static_cast<size_t>(index)));
    const QuestChestDataObject& chest = TakeChest(call, period, static_cast<size_t>(index));
    auto* answer = ClaimAnswer<ClaimDailyQuestRewardChestResponse>(call);
    answer->seasonXpGain = chest.seasonXpReward;
    if (!chest.gachaReward.empty())
        answer->claimedGachas.emplace_back(OpenChest(call, chest.gachaReward, call.Player().rank));
    answer->playerSeasonXp = call.Player().rankPoints;
    answer->claimedSeasonRewards = call.Player().claimedSeasonPathRewards;
    answer->autoElixirExpiration = call.Player().autoElixirExpiration;
    return answer;
}

const DataObject* ListQuests(Call& call) {
    BeginQuestPeriods(call);
    const QuestProgressDataObject& progress = *call.Player().questProgress;
    FetchAllQuestsFromServerAgainResponse* answer = New<FetchAllQuestsFromServerAgainResponse>();
    answer->dailyQuests = progress.dailyQuests;
    answer->weeklyQuests = progress.weeklyQuests;
    answer->seasonalQuests = progress.seasonalQuests;
    answer->state = progress.questState;
    answer->questMeta = call.Definitions().dailyWeeklyQuests;
    return answer;
}

// Achievements

PlayerQuestDataObject& ProgressIn(Call& call, const AchievementData& achievement) {
    // A record is made at the first use, even if the caller then adds nothing to it. The reference
    // is to the record and not to its slot, so it stays valid when the list grows.
    std::vector<Ref<PlayerQuestDataObject>>& records = call.Player().quests;
    if (auto* begun = Find(records, &PlayerQuestDataObject::quest, achievement.identifier)) return *begun;
    PlayerQuestDataObject* record =
        New<PlayerQuestDataObject>(achievement.identifier, achievement.identifier);
    record->playerId = call.Player().playerId;
    records.emplace_back(record);
    return *record;
}

const AchievementData& Achievement(const Call& call, std::string_view name) {
    return Get(call.Definitions().achievements, &AchievementData::identifier, name);
}

constexpr int kLargestArmy = 500;

/// What only the game can count, for which there is its word, and the most of it that a battle brings.
constexpr std::pair<std::string_view, int> kTold[] = {{"Slayer", kLargestArmy}, {"Siegemaster", 1},
                                                      {"ForceOfNature", 1},     {"Immortal", 1},
                                                      {"LikeFacebook", 1},      {"JoinDiscord", 1}};

/// The game tells the whole amount, just before the result of the battle that has brought the last of it.
const DataObject* ReportAchievement(Call& call) {
    PlayerQuestDataObject& record = ProgressIn(call, Achievement(call, call.Text("questName")));
    for (const auto& [name, inABattle] : kTold) {
        if (record.quest != name) continue;
        int& told = call.account.toldAchievements[record.quest];
        // The battle that is still to be counted by CountKills makes the + 1. For Slayer, with 2
        // battles and 900 told, the most is 3 * 500 - 900 = 600: a report of 1700 on a record of
        // 900 asks for 800 and gains 600.
        const int64_t most = (int64_t{call.account.battles} + 1) * inABattle - told;
        const int64_t gained = std::min(int64_t{call.Int("amount")} - record.currentAmount, most);
        if (gained <= 0) break;
        record.currentAmount += static_cast<int>(gained);
        told += static_cast<int>(gained);
    }
    return &record;
}

const DataObject* ClaimTier(Call& call) {
    const AchievementData& achievement = Achievement(call, call.Text("name"));
    PlayerQuestDataObject& record = ProgressIn(call, achievement);
    const int tier = call.Int("tier");
    // Tiers are claimed in order: with 0 and 1 claimed, 2 is the one accepted. A negative tier
    // fails the same test.
    Demand(!achievement.tiers.IsNull() && tier == std::ssize(record.claimedTiers) &&
           tier < std::ssize(*achievement.tiers));
    const AchievementTierData& reached = *(*achievement.tiers)[static_cast<size_t>(tier)];
    Demand(record.currentAmount >= reached.requiredAmount);
    record.SetTierAsClaimed(tier);
    ClaimedGachaData* opened = New<ClaimedGachaData>();
    if (reached.reward) Give(call, *reached.reward, *opened);
    return &call.Player();
}

constexpr Route kQuestEndpoints[] = {
    {"/v1/quest/claimDailyQuest", &ClaimQuest<0>},
    {"/v1/quest/claimWeeklyQuest", &ClaimQuest<1>},
    {"/v1/quest/claimSeasonalQuest", &ClaimQuest<2>},
    {"/v1/inventory/claimDailyQuestChest", &ClaimChest<0>},
    {"/v1/inventory/claimWeeklyQuestChest", &ClaimChest<1>},
    {"/v1/inventory/claimSeasonalQuestChest", &ClaimChest<2>},
    {"/v1/quest/getAllWithMeta", &ListQuests},
    {"/v1/quest", &ReportAchievement},
    // Reports that bring nothing yet.
    {"/v1/achievement/send", nullptr},
    {"/v1/inventory/claimQuest", &ClaimTier},
    // Victories in a row are counted where battles end.
    {"/v1/player/updateStreak", nullptr},
};

}  // namespace

// A period ends where the next begins, with the same Mondays as in NumberAt. For a time on day
// 20000, the week ends with the start of day 4 + 2857 * 7 = 20003, and the day with that of 20001.
int64_t EndOf(const QuestPeriod& period, int64_t time) {
    const int next = NumberAt(period, time) + 1;
    if (LengthOf(period) == Length::Season) return SeasonStart(next);
    return (LengthOf(period) == Length::Week ? kFirstMondaysDay + next * 7 : next) * kDayMs;
}

void BeginQuestPeriods(Call& call) {
    Ref<QuestProgressDataObject>& progress = call.Player().questProgress;
    const bool isFirst = !progress;
    // State dereferences both objects, so they have to exist before the loop. A new player has no
    // period to close and no reset time to read.
    if (isFirst) {
        progress = New<QuestProgressDataObject>();
        progress->questState = New<PlayerQuestProgressionsDataObject>();
    }
    for (const QuestPeriod& period : QUEST_PERIODS) {
        DateTime& reset = State(call).*period.nextReset;
        const int number = NumberAt(period, call.now);
        Ref<LeftQuests> begun;
        if (!isFirst) {
            // The reset is the first moment after the stored period, so one millisecond less falls
            // into it.
            const int last = NumberAt(period, reset.ToUnixMilliseconds() - 1);
            // A different number in either direction ends the stored period, so a clock that was
            // set back does so too.
            if (number == last && call.now < reset.ToUnixMilliseconds()) continue;
            // Has to precede the copies below, so that what is kept of the ended period includes
            // the leftovers and they aren't given again if it returns.
            TakeLeftovers(call, period);
            LeftQuests* ended = New<LeftQuests>();
            ended->quests = (*progress).*period.quests;
            ended->points = State(call).*period.points;
            ended->claimedChests = State(call).*period.claimedChests;
            // The ended period is kept under its number. If something is kept for the new number,
            // its quests, points and claimed chests are taken up again in place of a new draw.
            if (number != last)
                begun = Exchange(call.account.leftQuestPeriods[std::string(period.questType)], last, ended,
                                 number);
        }
        if (!begun) {
            begun = New<LeftQuests>();
            begun->quests = DrawQuests(call, period);
        }
        (*progress).*period.quests = begun->quests;
        State(call).*period.points = begun->points;
        State(call).*period.claimedChests = begun->claimedChests;
        reset = DateTime::FromUnixMilliseconds(EndOf(period, call.now));
    }
    // Covers periods that go on as well, since a deed can run out in the middle of one, as when
    // the saga is complete.
    EndHopelessQuests(call);
}

void CountForQuests(Call& call, std::string_view logic, int amount) {
    for (const QuestPeriod& period : QUEST_PERIODS) {
        for (const Ref<Status>& status : (*call.Player().questProgress).*period.quests) {
            const QuestDataObject* quest = Definition(call, *status);
            if (!quest || quest->logic != logic || status->currentAmount >= quest->requiredAmount) continue;
            // A negative amount counts as 0, and the sum stops at what is required: 8 of 10 and 5
            // more make 10, which is also what the game is told.
            status->currentAmount =
                std::min(status->currentAmount + std::max(amount, 0), quest->requiredAmount);
            QuestRealTimeUpdatePackage* news = New<QuestRealTimeUpdatePackage>();
            news->type = UserChannelMessage::MessageType::questSystemUpdate;
            news->questType = quest->questType;
            news->quest = quest->identifier;
            news->currentAmount = status->currentAmount;
            news->ts = DateTime::FromUnixMilliseconds(call.now);
            call.Tell(*news);
        }
    }
}

// A name without a definition is ignored. Unlike quests, the amount isn't capped at a requirement,
// as later tiers may need more.
void CountForAchievement(Call& call, std::string_view name, int amount) {
    const AchievementData* achievement =
        Find(call.Definitions().achievements, &AchievementData::identifier, name);
    if (achievement) ProgressIn(call, *achievement).currentAmount += amount;
}

// Has to run once for a battle, since the number of battles limits what ReportAchievement accepts.
void CountKills(Call& call, int enemies) {
    ++call.account.battles;
    CountForQuests(call, QuestDataObject::QUEST_KILL_ENEMY_UNITS, std::clamp(enemies, 0, kLargestArmy));
}

const std::span<const Route> kQuestRoutes = kQuestEndpoints;

}  // namespace Backend
