#include <algorithm>
#include <numeric>
#include <set>

#include "backend/Backend.h"
#include "data/Metagame.h"
#include "data/Quests.h"

namespace Backend {
namespace {

constexpr int64_t kDay = 86'400'000;

class QuestsTest : public BackendTest {
  protected:
    static const Document& Quest(const Document& quests, const std::string& id) {
        for (const char* list : {"dailyQuests", "weeklyQuests", "seasonalQuests"}) {
            for (const Document& quest : quests[list].AsArray()) {
                if (quest["quest"].AsText() == id) return quest;
            }
        }
        static const Document kNone;
        return kNone;
    }
    /// Wins until the quest is complete, and claims it.
    void Complete(const std::string& claim, const std::string& id, int victories) {
        for (int i = 0; i < victories; ++i)
            Fight("1", "0");
        Ask(claim + id);
        EXPECT_EQ(m_error, "") << id;
    }
};

TEST_F(QuestsTest, CountWhatHappensAndTellIt) {
    m_game->questsAtOnce.Clear();
    const Document before = Login()["questProgress"];
    EXPECT_EQ(Quest(before, "dailyWin")["currentAmount"].AsInt32(-1), 0);
    Fight("1", "0");
    std::map<std::string, int> told;
    for (const Document& message : m_messages) {
        EXPECT_EQ(message["type"].AsInt32(), 2);
        told[message["quest"].AsText()] = message["currentAmount"].AsInt32();
    }
    EXPECT_EQ(told["dailyWin"], 1);
    EXPECT_EQ(told["seasonWin"], 1);
    EXPECT_EQ(told["dailySeasonPoints"], 20);
    EXPECT_FALSE(told.contains("dailyUpgrade"));
    const Document quests = Ask("/v1/quest/getAllWithMeta");
    EXPECT_EQ(Quest(quests, "dailyWin")["currentAmount"].AsInt32(), 1);
    EXPECT_EQ(quests["questMeta"].AsArray().size(), m_game->definitions->dailyWeeklyQuests.size());
    EXPECT_EQ(Quest(Login()["questProgress"], "dailyWin")["currentAmount"].AsInt32(), 1)
        << "a login changes nothing";

    // Nobody hears of what was taken back.
    Ask("/v1/resource/bundle",
        {{"operations",
          Document::Array{{{"operation", "/v1/unit/upgrade"}, {"id", "nobody"}, {"newLevel", 2}}}}});
    EXPECT_NE(m_error, "");
    EXPECT_TRUE(m_messages.empty());
}

TEST_F(QuestsTest, CountEachChestThatTheShopSells) {
    m_game->questsAtOnce.Clear();
    m_game->newPlayer->resources->gems = 1000;
    m_game->newPlayer->mmr = 2000;
    Login();
    Ask("/v4/shop/purchase?itemId=threeGoldenChests");
    EXPECT_EQ(m_error, "");
    Ask("/v4/shop/purchase?itemId=ironBundle");
    EXPECT_EQ(Quest(Login()["questProgress"], "weeklyShopChests")["currentAmount"].AsInt32(), 2)
        << "two were asked for";
}

TEST_F(QuestsTest, PayOnceEachAndOpenTheirChests) {
    m_game->questsAtOnce.Clear();
    Login();
    const std::string claim = "/v1/quest/claimDailyQuest?id=",
                      chest = "/v1/inventory/claimDailyQuestChest?index=";
    Ask(claim + "dailyWin");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "not complete";
    Ask(chest + "0");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "no points";
    Complete(claim, "dailyWin", 2);
    Ask(claim + "dailyWin");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "claimed";
    Ask("/v1/quest/claimWeeklyQuest?id=dailyWin");
    EXPECT_EQ(m_error, "NOT_FOUND") << "of another period";

    const int points = Login()["rankPoints"].AsInt32();
    const Document opened = Ask(chest + "0");
    EXPECT_EQ(opened["seasonXpGain"].AsInt32(), 10);
    EXPECT_EQ(opened["playerSeasonXp"].AsInt32(), points + 10);
    EXPECT_EQ(opened["claimedGachas"][0]["gachaId"].AsText(), "CoinPouch");
    for (const char* index : {"0", "1", "9", "-1"}) {
        Ask(chest + index);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << index;
    }
}

TEST_F(QuestsTest, BeginAnewWithDayWeekAndSeasonAndLoseNothingEarned) {
    m_now = 1'800'273'600'000;  // noon on Monday, 18 January 2027
    const auto ids = [](const Document& quests) {
        std::string all;
        for (const Document& quest : quests.AsArray())
            all += quest["quest"].AsText() + " ";
        return all;
    };
    const Document first = Login()["questProgress"];
    EXPECT_EQ(first["dailyQuests"].AsArray().size(), 4u);
    EXPECT_EQ(first["weeklyQuests"].AsArray().size(), 5u);
    EXPECT_EQ(first["questState"]["nextWeeklyReset"].AsTime().ToUnixMilliseconds(),
              m_now + 6 * kDay + kDay / 2);
    Fight("1", "0");
    Fight("1", "0");

    m_now += kDay;
    const Document second = Ask("/v1/quest/getAllWithMeta");
    EXPECT_EQ(second["state"]["nextDailyReset"].AsTime().ToUnixMilliseconds(), m_now + kDay / 2);
    EXPECT_EQ(second["state"]["dailyPoints"].AsInt32(-1), 0);
    EXPECT_EQ(ids(second["weeklyQuests"]), ids(first["weeklyQuests"]));
    EXPECT_GT(Quest(second, "seasonWin")["currentAmount"].AsInt32(), 0);
    std::set<std::string> days{ids(first["dailyQuests"]), ids(second["dailyQuests"])};
    for (int i = 0; i < 6; ++i) {
        m_now += kDay;
        days.insert(ids(Ask("/v1/quest/getAllWithMeta")["dailyQuests"]));
    }
    EXPECT_GT(days.size(), 3u) << "not the same ones each day";
    EXPECT_EQ(Quest(Ask("/v1/quest/getAllWithMeta"), "weeklyWin")["currentAmount"].AsInt32(), 0);
}

TEST_F(QuestsTest, GiveWhatWasEarnedWhenTheirTimeIsOver) {
    m_game->questsAtOnce.Clear();
    Login();
    Fight("1", "0");
    const int coins = Fight("1", "0")["playerSeasonXp"].AsInt32();
    const Document before = Login();
    m_now += kDay;
    const Document after = Login();
    EXPECT_EQ(after["rankPoints"].AsInt32(), coins + 10) << "the first chest's points";
    EXPECT_GT(after["resources"]["coins"].AsInt32(), before["resources"]["coins"].AsInt32());
    EXPECT_EQ(Login()["rankPoints"], after["rankPoints"]);
}

/// Whichever quests chance chooses.
TEST_F(QuestsTest, BringEnoughForTheLastChest) {
    const Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    for (const Brindlemark::Data::QuestPeriod& period : Brindlemark::Data::QUEST_PERIODS) {
        std::vector<int> points;
        for (const Ref<Brindlemark::Data::QuestDataObject>& quest : rules.dailyWeeklyQuests) {
            if (quest->questType == period.questType) points.push_back(quest->points);
        }
        std::ranges::sort(points);
        if (const int* atOnce = m_game->questsAtOnce.Find(period.questType))
            points.resize(static_cast<size_t>(*atOnce));
        EXPECT_GE(std::accumulate(points.begin(), points.end(), 0),
                  ((*rules.questConfig).*period.chests).back()->pointsRequired)
            << period.questType;
    }
}

TEST_F(QuestsTest, OfASeasonCanBeDoneAfterTheSagaAndWithoutThePass) {
    m_game->definitions->sagaEncounters.resize(1);
    const Document saga = Login()["saga"];
    std::string place = "?";
    for (const char* part : {"region", "chapter", "index"})
        place += part + ("=" + std::to_string(saga[part].AsInt32())) + "&";
    Ask("/v1/saga/startMatchWithEnergy" + place);
    Ask("/v1/saga/completeMatch" + place + "matchResult=win");
    EXPECT_EQ(m_error, "");

    m_now += 14 * kDay;
    const Document quests = Login()["questProgress"];
    EXPECT_TRUE(Quest(quests, "seasonSaga").IsNull()) << "nobody waits there any more";
    int points = 0;
    for (const Ref<Brindlemark::Data::QuestDataObject>& quest : m_game->definitions->dailyWeeklyQuests) {
        if (quest->identifier != "seasonPassUser" && quest->questType == "seasonal" &&
            !Quest(quests, quest->identifier).IsNull())
            points += quest->points;
    }
    EXPECT_GE(points, m_game->definitions->questConfig->seasonalChests.back()->pointsRequired);
}

TEST_F(QuestsTest, AchievementsPayTierByTier) {
    Login();
    const std::string claim = "/v1/inventory/claimQuest?name=Slayer&tier=";
    const auto tell = [this](const std::string& name, int amount) {
        return Ask("/v1/quest?questName=" + name + "&amount=" + std::to_string(amount))["currentAmount"]
            .AsInt32();
    };
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(tell("Slayer", 2500), 500) << "no army is larger";
        EXPECT_EQ(tell("Immortal", 2500), 1) << "once in a battle";
    }
    EXPECT_EQ(tell("Streakster", 2500), 0) << "the server counts them itself";
    for (int i = 0; i < 4; ++i)
        Fight("1", "0");
    EXPECT_EQ(tell("Slayer", 2500), 2500);
    EXPECT_EQ(tell("Slayer", 7), 2500) << "they only rise";
    Ask(claim + "1");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "the first one comes first";
    const int gems = Ask(claim + "0")["resources"]["gems"].AsInt32();
    EXPECT_EQ(Ask(claim + "1")["resources"]["gems"].AsInt32(), gems + 25);
    for (const char* tier : {"1", "2", "3"}) {
        Ask(claim + tier);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << tier;
    }
    Ask("/v1/inventory/claimQuest?name=Streakster&tier=0");
    EXPECT_EQ(m_error, "");
}

}  // namespace
}  // namespace Backend
