#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "data/Events.h"
#include "data/Gacha.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Units.h"

namespace Backend {
namespace {

constexpr int kRatingForEvents = 300;

class EventsTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_game->newPlayer->resources->gems = 500;
        m_game->newPlayer->mmr = kRatingForEvents;
        m_now = 1'800'273'600'000;  // noon on Monday, 18 January 2027
        Login();
    }
    Document Event(const char* type) {
        const Document list = Ask("/v1/gameEvent/getEvents");
        for (const Document& event : list["events"].AsArray()) {
            if (event["eventType"].AsText() == type) return event;
        }
        return {};
    }
    /// Hunts for a contract, and does what it asks for that often.
    Document Hunt(const Document& event, const Document& contract, int deeds) {
        const std::string id = "?huntId=" + std::to_string(event["identifier"].AsInt32()) +
                               "&contractId=" + contract["contractId"].AsText();
        const Document match = Ask("/v1/hunt/start" + id)["match"];
        EXPECT_FALSE(match["opponentArmy"]["unitGroupsOnSlide"].AsArray().empty());
        return Ask("/v1/hunt/complete" + id + "&enemiesKilled=5",
                   {{"results", Document::Array{Deed(contract, deeds)}}});
    }
    static Document Deed(const Document& contract, int amount) {
        Document deed = contract["logic"];
        deed.Set("amount", amount);
        deed.Set("sourceUnitInterests", Document::Array{});
        deed.Set("targetUnitInterests", Document::Array{});
        return deed;
    }
};

TEST_F(EventsTest, AHuntLeadsFromTownToTown) {
    m_game->hunt->towns.front()->requiredProgress = 4;
    const Document event = Event("hunt");
    const Document contract = event["huntProgress"]["contracts"][0];
    ASSERT_EQ(event["huntProgress"]["contracts"].AsArray().size(), 3u);
    const int goal = contract["logic"]["amount"].AsInt32();
    const std::string id = "?huntId=" + std::to_string(event["identifier"].AsInt32()) +
                           "&contractId=" + contract["contractId"].AsText();
    Ask("/v1/hunt/complete" + id, {{"results", Document::Array{}}});
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "nobody went hunting";
    EXPECT_EQ(Hunt(event, contract, 1)["huntProgress"]["contracts"][0]["amount"].AsInt32(), 1);
    Restart();
    EXPECT_EQ(Event("hunt")["huntProgress"]["contracts"][0]["amount"].AsInt32(), 1)
        << "the game never heard of it";
    Ask("/v1/hunt/complete" + id, {{"results", Document::Array{contract["logic"]}}});
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "once";
    const Document done = Hunt(event, contract, goal + 7);
    const Document progress = done["huntProgress"], &full = progress["contracts"][0];
    EXPECT_EQ(full["state"].AsText(), "completed");
    EXPECT_EQ(full["amount"].AsInt32(), goal);
    EXPECT_EQ(progress["town"].AsInt32() * 4 + progress["townProgress"].AsInt32(),
              full["progressReward"].AsInt32());
    EXPECT_FALSE(done["claimedGachas"].AsArray().empty());
    Ask("/v1/hunt/start" + id);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "complete";

    // An hour's rest costs 20 gems and one.
    Ask("/v1/hunt/skipCooldown" + id + "&currency=gems&expectedPrice=20");
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    m_now += 1'800'000;
    const Document skipped = Ask("/v1/hunt/skipCooldown" + id + "&currency=gems&expectedPrice=11");
    EXPECT_EQ(skipped["resources"]["gems"].AsInt32(), done["resources"]["gems"].AsInt32() - 11);
    EXPECT_EQ(skipped["huntProgress"]["contracts"][0]["state"].AsText(), "ongoing");
    const std::string other = skipped["huntProgress"]["contracts"][1]["contractId"].AsText();
    const Document rerolled =
        Ask("/v1/hunt/reroll?currency=gems&huntId=" + std::to_string(event["identifier"].AsInt32()) +
            "&contractId=" + other);
    EXPECT_EQ(rerolled["resources"]["gems"].AsInt32(), skipped["resources"]["gems"].AsInt32() - 10);
    for (const Document& next : rerolled["huntProgress"]["contracts"].AsArray())
        EXPECT_NE(next["contractId"].AsText(), other);

    m_now += 14 * 86'400'000LL;
    Login();
    EXPECT_EQ(Event("hunt")["huntProgress"]["town"].AsInt32(-1), 0) << "a new season, a new hunt";
}

using HuntContracts = BackendTest;

TEST_F(HuntContracts, WaitForPlayersWhoCanHunt) {
    Login();
    const Document events = Ask("/v1/gameEvent/getEvents");
    EXPECT_EQ(events["events"][0]["eventType"].AsText(), "hunt");
    EXPECT_TRUE(events["events"][0]["huntProgress"].IsNull());
}

TEST_F(HuntContracts, AskForUnitsThatAreAtHand) {
    const std::string at = "FrostMageGroup FireMageGroup GolemGroup";
    for (const std::string& group : Split(at, ' '))
        m_game->newPlayer->unlocks->unitGroups.push_back(group);
    m_game->newPlayer->resources->gems = 500;
    m_game->newPlayer->mmr = kRatingForEvents;
    Login();
    for (int i = 0; i < 12; ++i) {
        const Document events = Ask("/v1/gameEvent/getEvents");
        for (const Document& event : events["events"].AsArray()) {
            if (event["eventType"].AsText() != "hunt") continue;
            const Document::Array& contracts = event["huntProgress"]["contracts"].AsArray();
            for (const Document& contract : contracts)
                EXPECT_EQ(at.find(contract["logic"]["sourceUnit"].AsText()), at.npos);
            Ask("/v1/hunt/reroll?currency=gems&huntId=" + std::to_string(event["identifier"].AsInt32()) +
                "&contractId=" + contracts[0]["contractId"].AsText());
            EXPECT_EQ(m_error, "");
        }
    }
}

TEST_F(EventsTest, AHuntThatOutlastsTheSeasonCounts) {
    const Document event = Event("hunt"), contract = event["huntProgress"]["contracts"][0];
    const std::string id = "?huntId=" + std::to_string(event["identifier"].AsInt32()) +
                           "&contractId=" + contract["contractId"].AsText();
    Ask("/v1/hunt/start" + id);
    m_now += 14 * 86'400'000LL;
    const Document result =
        Ask("/v1/hunt/complete" + id, {{"results", Document::Array{Deed(contract, 1000)}}});
    EXPECT_EQ(result["huntProgress"]["contracts"][0]["state"].AsText(), "completed");
    EXPECT_FALSE(result["claimedGachas"].AsArray().empty());
    const Document next = Event("hunt")["huntProgress"];
    EXPECT_EQ(next["town"].AsInt32() + next["townProgress"].AsInt32(), 0) << "the next one begins anew";
}

/// At rank 3 gold is worth 1.2 times as much. Towns have amounts of their own for each rank.
TEST_F(EventsTest, AHuntPaysWhatItsCardsPromise) {
    for (const auto& contract : m_game->hunt->contracts) {
        const Brindlemark::Data::ResourceReward& all = *contract->reward;
        EXPECT_EQ(all.gems + all.autoRolls + all.bonusRP + all.eternite, 0)
            << contract->contractId << ": a card shows gold alone where there is some";
    }
    m_game->hunt->towns.front()->requiredProgress = 3;
    m_game->hunt->contracts.resize(4);
    for (const auto& contract : m_game->hunt->contracts) {
        contract->reward->coins = 150;
        contract->logic = m_game->hunt->contracts.front()->logic;  // one battle does for all of them
    }
    const Document event = Event("hunt");
    const Document contract = event["huntProgress"]["contracts"][0];
    const Document won = Hunt(event, contract, contract["logic"]["amount"].AsInt32())["claimedGachas"];
    std::vector<int> gold;
    for (const Document& reward : won.AsArray())
        gold.push_back(reward["addedResources"][0]["amount"].AsInt32());
    EXPECT_EQ(gold, std::vector({180, 180, 180, 500})) << "the town's comes last";
}

TEST_F(EventsTest, HuntersGetContractsForUnitsThatTheyCanHave) {
    const Document::Array units = Login()["unlocks"]["unitGroups"].AsArray();
    Document hunt = Event("hunt")["huntProgress"];
    for (int i = 0; i < 40; ++i) {
        for (const Document& contract : hunt["contracts"].AsArray())
            EXPECT_GT(std::ranges::count(units, contract["logic"]["sourceUnit"]), 0)
                << contract["contractId"].AsText();
        hunt = Ask("/v1/hunt/reroll?currency=gems&huntId=" + std::to_string(hunt["huntId"].AsInt32()) +
                   "&contractId=" + hunt["contracts"][i % 3]["contractId"].AsText())["huntProgress"];
    }
}

TEST_F(EventsTest, RestedContractsAreReplacedByThemselves) {
    const Document event = Event("hunt");
    const Document contract = event["huntProgress"]["contracts"][0];
    Hunt(event, contract, contract["logic"]["amount"].AsInt32());
    m_now += 3'600'000;
    const Document contracts = Event("hunt")["huntProgress"]["contracts"];
    EXPECT_EQ(contracts[0]["state"].AsText(), "ongoing");
    EXPECT_EQ(contracts.AsArray().size(), 3u);
}

TEST_F(EventsTest, AHuntThatIsOverBringsNoMoreContracts) {
    m_game->hunt->towns.resize(1);
    m_game->hunt->towns.front()->requiredProgress = 1;
    const Document event = Event("hunt"), contract = event["huntProgress"]["contracts"][0];
    Hunt(event, contract, contract["logic"]["amount"].AsInt32());
    m_now += 2 * 3'600'000;
    EXPECT_EQ(Event("hunt")["huntProgress"]["contracts"][0]["state"].AsText(), "completed");
}

TEST_F(EventsTest, EachBattleCountsForQuests) {
    m_game->questsAtOnce.Clear();
    m_now += 86'400'000;
    const auto progress = [this](const char* list, std::string_view id) {
        const Document quests = Ask("/v1/quest/getAllWithMeta")[list];
        for (const Document& quest : quests.AsArray())
            if (quest["quest"].AsText() == id) return quest["currentAmount"].AsInt32();
        return -1;
    };
    const auto kills = [&] { return progress("dailyQuests", "dailyKill"); };
    EXPECT_EQ(kills(), 0);
    const Document hunt = Event("hunt");
    Hunt(hunt, hunt["huntProgress"]["contracts"][0], 1);
    EXPECT_EQ(kills(), 5);
    Ask("/v1/skirmish/completeMatch?day=1&enemiesKilled=2");
    EXPECT_EQ(kills(), 5) << "nobody fought";
    Ask("/v2/skirmish/challenge?day=1", {{"eventLevels", Document::Array{}}});
    Ask("/v1/skirmish/completeMatch?day=1&enemiesKilled=2");
    Ask("/v1/skirmish/complete?day=1&enemiesKilled=9");
    EXPECT_EQ(kills(), 16);
    EXPECT_EQ(progress("seasonalQuests", "seasonEvents"), 3) << "of events";
}

TEST_F(EventsTest, HuntersMeetSomebodyElseEachTime) {
    const Document hunt = Event("hunt")["huntProgress"];
    std::string last;
    for (int i = 0; i < 100; ++i) {
        const Document started = Ask("/v1/hunt/start?huntId=" + std::to_string(hunt["huntId"].AsInt32()) +
                                     "&contractId=" + hunt["contracts"][0]["contractId"].AsText());
        const std::string opponent = started["match"]["opponentId"].AsText();
        EXPECT_NE(opponent, last) << i;
        last = opponent;
    }
}

TEST_F(EventsTest, BannersCountDownToTheEndOfWhatTheyShow) {
    const std::pair<const char*, const char*> shown[] = {{"hunt", "ACTION_MENU_TO_HUNT"},
                                                         {"skirmish", "ACTION_MENU_TO_SKIRMISH"}};
    for (int day = 0; day < 8; ++day, m_now += kDayMs) {
        const Document::Array banners = Login()["uiLobbyItems"].AsArray();
        for (const auto& [type, link] : shown) {
            const auto banner = std::ranges::find_if(banners, [&link = link](const Document& item) {
                return item["redirectionLink"].AsText() == link;
            });
            ASSERT_NE(banner, banners.end());
            EXPECT_EQ((*banner)["endTime"], Event(type)["endTime"]) << type << ", day " << day;
        }
    }
}

TEST_F(EventsTest, ASkirmishHasAChallengeForEachDay) {
    const auto start = [this](int day) {
        return Ask("/v2/skirmish/challenge?day=" + std::to_string(day), {{"eventLevels", Document::Array{}}});
    };
    const auto finish = [this](int day) {
        return Ask("/v1/skirmish/complete?enemiesKilled=9&day=" + std::to_string(day));
    };
    EXPECT_EQ(Event("skirmish")["rewards"].AsArray().size(), 7u);
    start(1);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "tomorrow";
    finish(0);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "not begun";
    EXPECT_EQ(start(0)["levels"].AsArray().size(), 3u);
    Ask("/v1/skirmish/completeMatch?day=0&enemiesKilled=2");
    EXPECT_EQ(finish(0)["claimedGachas"][0]["gachaId"].AsText(), "CoinPouch");
    finish(0);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "once";

    m_now += 2 * 86'400'000;
    start(1);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "missed";
    const int gems = Login()["resources"]["gems"].AsInt32();
    EXPECT_EQ(Ask("/v1/skirmish/unlock?day=1")["playerResources"]["gems"].AsInt32(), gems - 20);
    Ask("/v1/skirmish/unlock?day=1");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "bought";
    const std::vector<std::string>& rewards = m_game->skirmish->rewards;
    size_t won = 1;
    for (const int day : {2, 1, 3, 4, 5, 6}) {
        start(day);
        EXPECT_EQ(m_error, "") << day;
        if (day != 2) m_now += 86'400'000;  // the day ends while they fight, and with the last one the week
        const Document opened = finish(day)["claimedGachas"];
        EXPECT_EQ(opened[0]["gachaId"].AsText(), rewards[won++]) << "one after the other, whatever the day";
        EXPECT_EQ(opened.AsArray().size(), day == 6 ? 2u : 1u) << "the last one completes it";
    }
    EXPECT_TRUE(Event("skirmish")["completedChallenges"].AsArray().empty()) << "another week";

    start(0);
    m_now += 7 * 86'400'000;
    EXPECT_EQ(finish(0)["claimedGachas"][0]["gachaId"].AsText(), "CoinPouch") << "begun in time";
    EXPECT_TRUE(Event("skirmish")["completedChallenges"].AsArray().empty());
}

}  // namespace
}  // namespace Backend
