#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "data/Commanders.h"
#include "data/Inventory.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Season.h"
#include "support/KeptAccount.h"

namespace Backend {
namespace {

class ClockTest : public BackendTest {
  protected:
    /// On the third day of a season. Nothing is left to be claimed when the periods seem to end.
    void PlayInASeason() {
        constexpr int64_t kWednesday = 1'704'067'200'000 + 80 * 14 * kDayMs + 2 * kDayMs;
        m_now = kWednesday + kDayMs / 2;
        auto& rules = *m_game->definitions->seasonData->leagueConfig;
        m_game->newPlayer->mmr = rules.leagues.front()->mmr + 500;
        rules.seasonChangeLeaguePullbackAmount = 100;
        m_game->newPlayer->resources->gems = 5000;
        auto* commander = New<CommanderSlotConfig>();
        commander->commanderId = "test";
        auto* rune = New<AttachedRuneConfig>();
        rune->runeExpirationTime = DateTime::FromUnixMilliseconds(m_now + kDayMs / 3);
        commander->attachedRunes.Set(0, rune);
        m_game->newPlayer->resources->commanders = {commander};
        Login();
        Ask("/v4/shop/purchase?itemId=season_pass");
        Fight("1", "0");
        Ask("/v1/inventory/claimSeasonReward?rewardIndex=0");
        Ask("/v1/skirmish/unlock?day=0");
        EXPECT_EQ(m_error, "");
        Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
        EXPECT_EQ(m_error, "");
        Ask("/v1/quest/claimDailyQuest?id=dailyShopChest");
        Ask("/v1/quest/claimSeasonalQuest?id=seasonPassUser");
        rules.leagues.resize(1);
        rules.leagues.front()->substeps.resize(1);
        Ask("/v1/league/claimReward?leagueIndex=0&rewardIndex=0");
        EXPECT_EQ(m_error, "");
        Hunt();
    }

    /// Does once what a contract asks for.
    void Hunt() {
        const Document hunt = Ask("/v1/gameEvent/getEvents")["events"][0]["huntProgress"],
                       contract = hunt["contracts"][0];
        Document deed = contract["logic"];
        deed.Set("amount", 1);
        for (const char* interests : {"sourceUnitInterests", "targetUnitInterests"})
            deed.Set(interests, Document::Array{});
        const std::string id = "?huntId=" + std::to_string(hunt["huntId"].AsInt32()) +
                               "&contractId=" + contract["contractId"].AsText();
        Ask("/v1/hunt/start" + id);
        const Document after = Ask("/v1/hunt/complete" + id, {{"results", Document::Array{deed}}});
        EXPECT_EQ(after["huntProgress"]["contracts"][0]["amount"].AsInt32(), 1) << m_error;
    }
};

/// A device's clock was wrong for one login.
class WrongClock : public ClockTest, public testing::WithParamInterface<int> {};

INSTANTIATE_TEST_SUITE_P(Days, WrongClock, testing::Values(5, 13, 400, -5, -20'000));

TEST_P(WrongClock, CostsNothing) {
    PlayInASeason();
    const auto events = [this] { return WriteJson(Ask("/v1/gameEvent/getEvents")); };
    const std::string eventsBefore = events();
    const Document before = Login();
    const int64_t wrongBy = GetParam() * kDayMs;
    m_now += wrongBy;
    Login();
    events();
    Ask("/v2/inventory/claimGold?amount=1000000");
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    Ask("/v1/news/setLastSeenNews", {{"releaseTime", DateTime::FromUnixMilliseconds(m_now)}});
    m_now -= wrongBy - 1000;
    const Document after = Login();
    for (const char* what : {"mmr", "rank", "rankPoints", "seasonPathIndex", "seasonData",
                             "claimedSeasonPathRewards", "seasonRecord", "questProgress"})
        EXPECT_EQ(WriteJson(after[what]), WriteJson(before[what])) << what;
    EXPECT_EQ(events(), eventsBefore);
    for (const char* currency : {"gems", "coins"})
        EXPECT_GE(after["resources"][currency].AsInt32(), before["resources"][currency].AsInt32())
            << currency;
    EXPECT_EQ(after["resources"]["commanders"], before["resources"]["commanders"]) << "the runes";

    // Nothing stands still until that future comes.
    EXPECT_LE(after["lastGoldPileClaim"].AsInt64(), m_now);
    EXPECT_LE(after["lastSeenNews"].AsTime().ToUnixMilliseconds(), m_now);
    const int coins = Ask("/v2/inventory/claimGold?amount=1000000")["resources"]["coins"].AsInt32();
    m_now += 10 * kMinuteMs;
    EXPECT_GT(Ask("/v2/inventory/claimGold?amount=1000000")["resources"]["coins"].AsInt32(), coins);
    m_now += kDayMs;
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    EXPECT_EQ(m_error, "");
}

/// It was wrong again, each time by other days, before it was right.
class ClocksWrongAgain : public ClockTest, public testing::WithParamInterface<std::vector<int>> {};

INSTANTIATE_TEST_SUITE_P(Days, ClocksWrongAgain,
                         testing::Values(std::vector{20, 400}, std::vector{400, -20'000}, std::vector{-5, 13},
                                         std::vector{20, 40, 60, 80, 100, 120, 140}));

TEST_P(ClocksWrongAgain, CostNothing) {
    PlayInASeason();
    const auto events = [this] { return WriteJson(Ask("/v1/gameEvent/getEvents")); };
    const std::string eventsBefore = events();
    const Document before = Login();
    const int64_t now = m_now;
    for (const int days : GetParam()) {
        m_now = now + days * kDayMs;
        Login();
        events();
    }
    m_now = now;
    const Document after = Login();
    for (const char* what : {"mmr", "rank", "rankPoints", "seasonPathIndex", "seasonData",
                             "claimedSeasonPathRewards", "seasonRecord", "questProgress"})
        EXPECT_EQ(WriteJson(after[what]), WriteJson(before[what])) << what;
    EXPECT_EQ(events(), eventsBefore);
}

TEST_F(ClockTest, ASeasonSeenTooEarlyBeginsWithTheRatingOfItsFirstDay) {
    PlayInASeason();
    m_now += 14 * kDayMs;
    Login();
    m_now -= 14 * kDayMs;
    const int rating = Login()["mmr"].AsInt32();
    Fight("1", "0");
    EXPECT_GT(Login()["mmr"].AsInt32(), rating);
    m_now += 14 * kDayMs;
    const Document player = Login();
    EXPECT_EQ(player["seasonRecord"]["mmr"], player["mmr"]);
}

/// Servers of earlier versions remembered one period of each kind.
TEST_F(ClockTest, FindsPeriodsAgainThatWereLeftThen) {
    PlayInASeason();
    const auto events = [this] { return WriteJson(Ask("/v1/gameEvent/getEvents")); };
    const std::string eventsBefore = events();
    const Document before = Login();
    m_now += 400 * kDayMs;
    Login();
    events();
    m_service.reset();
    {
        KeptAccount account(m_folder);
        const auto keepOne = [](auto& left, auto& only) {
            only = left.ItemAt(0).value;
            left.Clear();
        };
        keepOne(account->leftSeasons, account->leftSeason);
        keepOne(account->leftHunts, account->leftHunt);
        keepOne(account->leftSkirmishes, account->leftSkirmish);
        for (auto& [type, left] : account->leftQuestPeriods) {
            const int number = left.ItemAt(0).key;
            keepOne(left, account->leftQuests[type]);
            account->leftQuests[type]->period = number;
        }
    }
    EndFrame();
    Restart();
    m_now -= 400 * kDayMs;
    const Document after = Login();
    for (const char* what : {"rankPoints", "questProgress"})
        EXPECT_EQ(WriteJson(after[what]), WriteJson(before[what])) << what;
    EXPECT_EQ(events(), eventsBefore);
}

}  // namespace
}  // namespace Backend
