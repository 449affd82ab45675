/*
 * Plays two whole seasons through the service's requests, once per habit, and checks that a player
 * ends up with exactly what the tables promise. SetUp swaps the chests' contents for amounts that
 * can be told apart, and a clock moved by hand leads through the days. On each day played, the
 * test notes what the quest chests owe; at a season's end it works out the path and the leagues
 * from the last points and the best rating. The sums are compared with the growth of two
 * currencies, so a reward lost or given twice shows up.
 */
#include <map>

#include "backend/Backend.h"
#include "base/Crypto.h"
#include "data/Gacha.h"
#include "data/Metagame.h"
#include "data/Quests.h"
#include "data/Season.h"

namespace Backend {
namespace {

using namespace Brindlemark::Data;

constexpr int64_t kHour = 3'600'000, kDay = 24 * kHour;
constexpr int kSeasonDays = 14, kDays = 2 * kSeasonDays;

/// How somebody plays for two seasons.
struct Habit {
    const char* name;
    int battles;
    /// Only on Sundays.
    bool isRare;
    /// Fetches by hand what there is in the evening; else all of it comes by itself later.
    bool claims;
    // Bought after the season's last battle, so the premium rewards of steps reached long before
    // have to be given as well.
    bool buysPassOnLastDay;
};

// GoogleTest finds this by its name and uses it to show the parameter in messages.
void PrintTo(const Habit& habit, std::ostream* stream) {
    *stream << habit.name;
}

/// All chests give currencies that come from nowhere else, in amounts that tell how many there were of each
/// kind.
class Month : public BackendTest, public testing::WithParamInterface<Habit> {
  protected:
    // One amount per entry of QUEST_PERIODS, in its order. Together with kLeague, a sum can be
    // read like digits: 21'003'041 would be two league steps, one chest of the third kind, three
    // of the second and 41 of the first.
    static constexpr int kChest[] = {1, 1000, 1'000'000};
    static constexpr int kLeague = 10'000'000;
    static constexpr int kFree = 1, kPremium = 1000, kBehindPath = 1'000'000;
    // Must match the price in the shop, as the test takes it off the expected gems.
    static constexpr int kPassPrice = 300;

    void SetUp() override {
        BackendTest::SetUp();
        MetaDataObject& rules = *m_game->definitions;
        for (const QuestPeriod& period : QUEST_PERIODS) {
            // The entry's distance from the start of the array is its index into kChest.
            const std::string chest = AddChest("eternite", kChest[&period - QUEST_PERIODS]);
            for (const Ref<QuestChestDataObject>& each : (*rules.questConfig).*period.chests) {
                each->gachaReward = chest;
                // The path is worked out from the points in the last battle's answer. Points from
                // a chest opened after that would be missing there.
                each->seasonXpReward = 0;
            }
        }
        const std::string free = AddChest("gems", kFree), premium = AddChest("gems", kPremium);
        for (const Ref<RewardDataObject>& reward : rules.seasonData->freeRewards)
            reward->gacha = free;
        for (const Ref<RewardDataObject>& reward : rules.seasonData->premiumRewards)
            reward->gacha = premium;
        rules.eraConfig->postSeasonRewardGacha = AddChest("gems", kBehindPath);
        const std::string leagues = AddChest("eternite", kLeague);
        for (const Ref<Brindlemark::League>& league : rules.seasonData->leagueConfig->leagues) {
            for (const Ref<Brindlemark::LeaguesThresholdDataObject>& step : league->substeps)
                step->reward = leagues;
        }
        rules.topFiveRankedRewardConfig->gachaNames.clear();  // hardly anybody else plays
        // Starts below the first league, so that its steps have to be reached by winning.
        m_game->newPlayer->mmr = rules.seasonData->leagueConfig->leagues.front()->mmr - 100;
        m_game->newPlayer->resources->gems = 2000;
        // The start is a Monday at midnight, and whole seasons of 14 days keep it so. Thus day 0
        // is a Monday and day % 7 == 6 a Sunday.
        m_now = 1'704'067'200'000 + 80 * kSeasonDays * kDay;  // a season begins
        Restart();
    }

    // A single entry with a chance of 100 and a fixed amount takes the luck out of the chest. The
    // name, such as "gems1000", is what rewards refer to, so each pair of currency and amount may
    // be added once.
    std::string AddChest(const char* currency, int amount) {
        auto* entry = New<GachaEntryDataObject>();
        entry->category = "resource";
        entry->name = currency;
        entry->amount = amount;
        entry->chanceToAppear = 100;
        auto* chest = New<GachaConfigDataObject>();
        chest->name = currency + std::to_string(amount);
        chest->gachaEntries.emplace_back(entry);
        m_game->definitions->gachas.emplace_back(chest);
        return chest->name;
    }

    /// Answers the season's points.
    int FightOn(bool isWon) {
        const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
        // The result is told by hashes of the match id with "1" for the winner and "0" for the
        // loser; the two sides must be opposite.
        const Document result =
            Ask("/v7/match/ranked", {{"id", id},
                                     {"playerValue", Sha256Hex(id + (isWon ? "1" : "0"))},
                                     {"opponentValue", Sha256Hex(id + (isWon ? "0" : "1"))},
                                     {"enemiesKilled", 40}});
        // Leagues reward the best rating reached, so a later defeat must not lower it.
        m_bestRating = std::max(m_bestRating, result["newPlayerRating"].AsInt32());
        return result["playerSeasonXp"].AsInt32();
    }

    /// The answer is lost, the server ends, and the same request comes again after midnight.
    void AskAcrossMidnight(const std::string& path) {
        // The request is built once and sent twice, so both carry the same ts and signature. The
        // second must get the first answer again, although the server has restarted and the day
        // has changed.
        const Request request = Signed("GET", path + "&ts=" + std::to_string(m_asked++));
        const Answer first = m_service->Handle(request, m_now);
        Restart();
        const Answer second = m_service->Handle(request, m_now + 2 * kHour);
        EXPECT_EQ(first.playError, "");
        EXPECT_EQ(first.body, second.body);
    }

    /// Notes what the tables promise for all that the player has done in the periods of today.
    void NotePromises() {
        const Document quests = Ask("/v1/quest/getAllWithMeta");
        for (const QuestPeriod& period : QUEST_PERIODS) {
            const std::string type(period.questType);
            const std::string reset = type == "daily"    ? "nextDailyReset"
                                      : type == "weekly" ? "nextWeeklyReset"
                                                         : "nextSeasonalReset";
            // Begins with the points already claimed and adds those of quests that are finished
            // but unclaimed, because they count, too, when the period is settled.
            int points = quests["state"][type + "Points"].AsInt32();
            for (const Document& quest : quests[type + "Quests"].AsArray()) {
                for (const Ref<QuestDataObject>& its : m_game->definitions->dailyWeeklyQuests) {
                    if (its->identifier == quest["quest"].AsText() && !quest["claimed"].AsBool() &&
                        quest["currentAmount"].AsInt32() >= its->requiredAmount)
                        points += its->points;
                }
            }
            int chests = 0;
            for (const Ref<QuestChestDataObject>& chest : (*m_game->definitions->questConfig).*period.chests)
                chests += points >= chest->pointsRequired;
            // The reset time tells one period from the next. A weekly period noted on several days
            // keeps one entry, and the latest note replaces the earlier ones.
            m_promised[{type, quests["state"][reset].AsTime().ToUnixMilliseconds()}] =
                chests * kChest[&period - QUEST_PERIODS];
        }
    }

    /// What the path gives for those points.
    int PathFor(int points, bool hasPass) const {
        const SeasonConfigDataObject& path = *m_game->definitions->seasonData;
        int gives = 0;
        // Each step uses up its own points. If the steps needed 100 and 200, 250 points would give
        // one step, as the remaining 150 are too few, and 350 would give both and leave 50 for the
        // part behind the path.
        for (const int needed : path.rpRequirements) {
            if (points < needed) return gives;
            points -= needed;
            gives += kFree + (hasPass ? kPremium : 0);
        }
        // The division drops what doesn't fill a whole step.
        return gives + points / path.offseasonStepRp * kBehindPath;
    }

    /// What the leagues give for that rating.
    int LeaguesFor(int rating) const {
        int gives = 0;
        for (const Ref<Brindlemark::League>& league :
             m_game->definitions->seasonData->leagueConfig->leagues) {
            // Each step at or below the rating pays, not just the highest.
            for (const Ref<Brindlemark::LeaguesThresholdDataObject>& step : league->substeps)
                gives += rating >= league->mmr + step->mmrOffset ? kLeague : 0;
        }
        return gives;
    }

    // Asks for finished and unfinished quests alike and ignores the refusals; the totals at the
    // end tell whether anything was given wrongly.
    void ClaimQuests() {
        const Document quests = Ask("/v1/quest/getAllWithMeta");
        for (const auto& [list, claim] : {std::pair("dailyQuests", "claimDailyQuest"),
                                          {"weeklyQuests", "claimWeeklyQuest"},
                                          {"seasonalQuests", "claimSeasonalQuest"}}) {
            for (const Document& quest : quests[list].AsArray())
                Ask(std::string("/v1/quest/") + claim + "?id=" + quest["quest"].AsText());
        }
    }
    void ClaimChestsAndSteps() {
        for (const char* chest :
             {"claimDailyQuestChest", "claimWeeklyQuestChest", "claimSeasonalQuestChest"}) {
            for (const char* index : {"0", "1", "2"})
                Ask(std::string("/v1/inventory/") + chest + "?index=" + index);
        }
        // Steps taken on earlier days are asked for again, which must not pay twice. Those beyond
        // these few are left to come by themselves.
        for (int step = 0; step < 6; ++step)
            Ask("/v1/inventory/claimSeasonReward?rewardIndex=" + std::to_string(step));
        for (const char* step : {"0", "1", "2"})
            Ask(std::string("/v1/league/claimReward?leagueIndex=0&rewardIndex=") + step);
    }

    std::map<std::pair<std::string, int64_t>, int> m_promised;
    int m_bestRating = 0;  ///< of the season
};

INSTANTIATE_TEST_SUITE_P(Players, Month,
                         testing::Values(Habit{"Daily", 10, false, true, false},
                                         Habit{"Sundays", 10, true, false, false},
                                         Habit{"LatePass", 4, false, true, true}),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_P(Month, GivesWhatTheTablesPromiseAndOnce) {
    const Habit& habit = GetParam();
    const int64_t start = m_now;
    int path = 0, points = 0, leagues = 0;
    const Document first = Login();
    for (int day = 0; day < kDays; ++day) {
        const bool isLastOfSeason = day % kSeasonDays == kSeasonDays - 1;
        // Days 3, 8, 13, 18 and 23. Day 13 is also the last of the first season, so there the
        // repeated request crosses the season's end.
        const bool isInterrupted = habit.claims && day % 5 == 3;
        if (!habit.isRare || day % 7 == 6) {
            m_now = start + day * kDay + 10 * kHour;
            Login();
            for (int i = 0; i < habit.battles; ++i) {
                // Claiming before the last battle leaves open whatever that battle finishes, so
                // even a diligent player has something that must come by itself.
                if (i == habit.battles - 1 && habit.claims && !isInterrupted) {
                    ClaimQuests();
                    ClaimChestsAndSteps();
                }
                // Three victories, then a defeat: ten battles make eight victories and two
                // defeats.
                points = FightOn(i % 4 != 3);
                ASSERT_EQ(m_error, "");
            }
            // The last second before midnight, when the day's periods still run but nothing more
            // will be fought.
            m_now = start + (day + 1) * kDay - 1000;
            if (isLastOfSeason && habit.buysPassOnLastDay) {
                Ask("/v4/shop/purchase?itemId=season_pass");
                ASSERT_EQ(m_error, "");
                path -= kPassPrice;
            }
            if (isInterrupted) ClaimQuests();
            NotePromises();
            if (isInterrupted) AskAcrossMidnight("/v1/inventory/claimDailyQuestChest?index=0");
        }
        if (!isLastOfSeason) continue;
        // The exchange sets points back to 0, so the second season is counted by itself; the best
        // rating is treated the same way.
        path += PathFor(std::exchange(points, 0), habit.buysPassOnLastDay);
        leagues += LeaguesFor(std::exchange(m_bestRating, 0));
    }
    // The last list was open over the season's end.
    m_now = start + kDays * kDay + 5;
    Ask("/v1/quest/getAllWithMeta");
    const Document last = Login();
    // Without this, the sums could agree even if no league step had ever been reached.
    EXPECT_GT(leagues, 0);
    int chests = leagues;
    for (const auto& [period, amount] : m_promised)
        chests += amount;
    // Compared with the first login, because a new player may already own some.
    EXPECT_EQ(last["resources"]["eternite"].AsInt32() - first["resources"]["eternite"].AsInt32(), chests);
    EXPECT_EQ(last["resources"]["gems"].AsInt32() - first["resources"]["gems"].AsInt32(), path);
    // One more login must not hand out anything again.
    EXPECT_EQ(Login()["resources"]["eternite"], last["resources"]["eternite"]);
}

}  // namespace
}  // namespace Backend
