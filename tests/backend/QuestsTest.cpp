/*
 * Tests quests and achievements from the outside: fights and requests make the counters move,
 * claims and chests pay for them, and jumps of m_now end days, weeks and seasons. Many tests first
 * clear questsAtOnce, which otherwise limits how many quests of a period a player has, so that the
 * quest they look for is sure to be there. Rules in m_game->definitions are changed in place,
 * before a login when the new player or the draw depends on them. Some tests read the rules alone
 * to prove that the points of any draw suffice.
 */
#include <algorithm>
#include <numeric>
#include <set>
#include <utility>

#include "backend/Backend.h"
#include "backend/endpoints/Season.h"
#include "data/Artifacts.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/QuestDeeds.h"
#include "data/Quests.h"
#include "data/Units.h"

namespace Backend {
namespace {

// In milliseconds, like m_now. The tests below use 14 * kDay to reach the next season.
constexpr int64_t kDay = 86'400'000;

class QuestsTest : public BackendTest {
  protected:
    // Returns a reference into the given document, so a result from a temporary has to be used or
    // copied within the same expression. For an unknown quest it refers to a static empty
    // document, which outlives the call and answers true to IsNull().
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
        // The caller has to know how many victories the quest asks for. With too few the claim is
        // refused and the check below fails under the name of the quest.
        for (int i = 0; i < victories; ++i)
            Fight("1", "0");
        Ask(claim + id);
        EXPECT_EQ(m_error, "") << id;
    }
};

TEST_F(QuestsTest, CountWhatHappensAndTellIt) {
    m_game->questsAtOnce.Clear();
    const Document before = Login()["questProgress"];
    // With -1 as the default, a quest that is missing can not pass for one that stands at 0.
    EXPECT_EQ(Quest(before, "dailyWin")["currentAmount"].AsInt32(-1), 0);
    Fight("1", "0");
    std::map<std::string, int> told;
    for (const Document& message : m_messages) {
        EXPECT_EQ(message["type"].AsInt32(), 2);
        // A later message on the same quest replaces the earlier one, so the map ends with the
        // latest amounts. The operator adds a 0 for a quest nobody told of, which is why the check
        // for dailyUpgrade uses contains() instead.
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
    // The upgrade names a unit that does not exist, so the whole bundle fails, and no message
    // about progress may go out with it.
    EXPECT_TRUE(m_messages.empty());
}

/// A quest for each deed, and a player who does all of them once. A new deed wants its request here.
TEST_F(QuestsTest, CountAllDeeds) {
    using namespace Brindlemark::Data;
    MetaDataObject& rules = *m_game->definitions;
    m_game->questsAtOnce.Clear();
    rules.dailyWeeklyQuests.clear();
    for (const QuestDeed& deed : QUEST_DEEDS) {
        auto* quest = New<QuestDataObject>();
        // The identifier is the same text as the logic, so the last loop of this test can find
        // each quest by its deed.
        quest->identifier = quest->logic = deed.logic;
        quest->questType = "daily";
        quest->requiredAmount = 10;
        rules.dailyWeeklyQuests.emplace_back(quest);
    }
    // All four skill slots open at level 1, so that the spearmen can take a tome after a single
    // upgrade.
    rules.unitUpgradeCostConfig->skillSlotUnlockLevel = {1, 1, 1, 1};
    m_game->seasonTomes = {{"sharpBlades"}};
    for (const auto& [name, habit] : m_game->habits)
        habit->stays = 1e9;
    m_game->newPlayer->mmr = 5000;
    // Each entry pays for a deed further down: fragments and coins for the upgrade, the tome for
    // the skill slot, red fragments for the war horn, elixirs for the raids and the ration for the
    // last raid battle.
    PlayerResources& purse = *m_game->newPlayer->resources;
    purse.coins = purse.gems = 100'000;
    purse.premiumRations = 1;
    purse.elixirs = {{"elixir_power", 5}};
    purse.tomes = {{"sharpBlades", 9}};
    purse.fragments = {{"SpearmanGroup", 9999}};
    purse.artifactFragments = {{"red", 1000}};
    purse.artifacts.emplace_back(New<Brindlemark::Artifacts::ArtifactInventoryItem>())->artifactId =
        "warHorn";
    m_now = 1'800'360'000'000;  // noon on Tuesday, 19 January 2027, when both raids are open
    const Document player = Login();

    // Unlike Ask(), this one reports any error at once with its request. Steps that may be
    // refused, such as joining a clan or the raid battles, call Ask() directly.
    const auto ask = [this](const std::string& request, const Document& body = {}) {
        Document answer = Ask(request, body);
        EXPECT_EQ(m_error, "") << request;
        return answer;
    };
    const auto operate = [&](Document operation) {
        ask("/v1/resource/bundle", {{"operations", Document::Array{std::move(operation)}}});
    };
    std::string spearmen;
    for (const Document& unit : player["resources"]["units"].AsArray())
        if (unit["groupName"].AsText() == "SpearmanGroup") spearmen = unit["inventoryId"].AsText();
    operate({{"operation", "/v1/unit/upgrade"}, {"id", spearmen}, {"newLevel", 2}});
    operate({{"operation", "/v1/inventory/tome/use"},
             {"tomeId", "sharpBlades"},
             {"unitId", spearmen},
             {"slotIdx", 0}});
    ask("/v1/artifact/levelup?artifactId=warHorn&level=1");
    ask("/v4/shop/purchase?itemId=season_pass");
    ask("/v4/shop/purchase?itemId=threeGoldenChests");
    ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    ask("/v1/wheelOfFortune/claim?spinType=free&count=0");

    Document slot;
    // Only the slot from the last answer is kept, since its state after the third fight is the one
    // that the skip below works on.
    for (int i = 0; i < 3; ++i)
        slot = Fight("1", "0")["gachaSlots"][0];
    ask("/v1/slot/skip?gems=100&id=" + slot["id"].AsText());
    ask("/v1/saga/startMatchWithEnergy?region=0&chapter=0&index=0");
    ask("/v1/saga/completeMatch?region=0&chapter=0&index=0&matchResult=win");
    ask("/v2/skirmish/challenge?day=1", {{"eventLevels", Document::Array{}}});
    ask("/v1/skirmish/complete?day=1&enemiesKilled=9");
    const Document events = ask("/v1/gameEvent/getEvents");
    for (const Document& event : events["events"].AsArray()) {
        if (event["eventType"].AsText() != "hunt") continue;
        const Document& contract = event["huntProgress"]["contracts"][0];
        const std::string id = "?huntId=" + std::to_string(event["identifier"].AsInt32()) +
                               "&contractId=" + contract["contractId"].AsText();
        // The result sent back is a copy of what the contract itself asks for, so it fits
        // whichever contract was drawn. The two lists of interests are emptied in the copy alone.
        Document deed = contract["logic"];
        deed.Set("sourceUnitInterests", Document::Array{});
        deed.Set("targetUnitInterests", Document::Array{});
        ask("/v1/hunt/start" + id);
        ask("/v1/hunt/complete" + id, {{"results", Document::Array{deed}}});
    }

    // Tries the clans in turn until one accepts the player. The request for units and the clan
    // raid further down come after this because they are made as a member.
    for (const auto& clan : m_game->clans) {
        Ask("/v1/team/join?teamId=" + clan->id);
        if (m_error.empty()) break;
    }
    ask("/v1/team/request?unitGroupName=ArcherGroup");
    const auto raid = [&](const std::string& battle, const char* armies, const std::string& run) {
        Document army;
        // Takes the army as the login gave it, by its version, and puts an elixir into its first
        // slot, so that a raid battle also counts as the use of an elixir.
        for (const Document& each : player["eventLevels"].AsArray())
            if (each["version"].AsText() == armies) army = each;
        army.Set("elixirs", Document::Array{Document{{"elixirId", "elixir_power"}, {"slot", 0}}});
        Ask(battle + run, {{"activeArmy", armies}, {"eventLevels", Document::Array{army}}});
    };
    const std::string clans = ask("/v1/raid/current")["teamRaid"]["_id"].AsObjectId().Text(),
                      own = ask("/v1/global-raid/current")["playerRaid"]["_id"].AsObjectId().Text();
    raid("/v4/global-raid/battleWithEthereal?playerRaidId=", "global-raid_0", own);
    // Fights on until the server refuses, so the premium ration is used once the others are gone.
    // The loop looks at the error of the ethereal battle first: had that failed, no clan battle
    // would take place and its deeds would stay at 0 below.
    while (m_error.empty())  // the premium ration is the last
        raid("/v4/raid/battle?teamRaidId=", "pve_0", clans);

    const Document quests = Ask("/v1/quest/getAllWithMeta");
    for (const QuestDeed& deed : QUEST_DEEDS)
        EXPECT_GT(Quest(quests, std::string(deed.logic))["currentAmount"].AsInt32(), 0) << deed.logic;
}

TEST_F(QuestsTest, CountEachChestThatTheShopSells) {
    m_game->questsAtOnce.Clear();
    m_game->newPlayer->resources->gems = 1000;
    m_game->newPlayer->mmr = 2000;
    Login();
    const auto buy = [this](const std::string& item) {
        Ask("/v4/shop/purchase?itemId=" + item);
        EXPECT_EQ(m_error, "") << item;
        return Quest(Login()["questProgress"], "weeklyShopChests")["currentAmount"].AsInt32();
    };
    EXPECT_EQ(buy("recruitersBundle"), 0) << "there is no chest in it";
    EXPECT_EQ(buy("ironBundle"), 1);
    // The counter stops at the amount the quest asks for. One chest from the bundle and the three
    // bought here would make 4, but the goal is 2.
    EXPECT_EQ(buy("threeGoldenChests"), 2) << "two were asked for";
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
    // Two victories complete the quest, and the claim inside gives the points that the first chest
    // needs.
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
    // Index 0 was opened just now, 1 is the next chest, and the other two test a large and a
    // negative index. All of them must be refused in the same way.
    for (const char* index : {"0", "1", "9", "-1"}) {
        Ask(chest + index);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << index;
    }
}

TEST_F(QuestsTest, BeginAnewWithDayWeekAndSeasonAndLoseNothingEarned) {
    m_now = 1'800'273'600'000;  // noon on Monday, 18 January 2027
    // Joins the identifiers in their order, so two lists are equal only with the same quests in
    // the same places.
    const auto ids = [](const Document& quests) {
        std::string all;
        for (const Document& quest : quests.AsArray())
            all += quest["quest"].AsText() + " ";
        return all;
    };
    const Document first = Login()["questProgress"];
    EXPECT_EQ(first["dailyQuests"].AsArray().size(), 4u);
    EXPECT_EQ(first["weeklyQuests"].AsArray().size(), 5u);
    // From noon on Monday it is half a day to midnight and six more days to the end of Sunday, so
    // the week begins anew as Monday starts.
    EXPECT_EQ(first["questState"]["nextWeeklyReset"].AsTime().ToUnixMilliseconds(),
              m_now + 6 * kDay + kDay / 2);
    Fight("1", "0");
    Fight("1", "0");

    m_now += kDay;
    const Document second = Ask("/v1/quest/getAllWithMeta");
    EXPECT_EQ(second["state"]["nextDailyReset"].AsTime().ToUnixMilliseconds(), m_now + kDay / 2);
    EXPECT_EQ(second["state"]["dailyPoints"].AsInt32(-1), 0);
    // A day later the weekly quests are still the same and the season's victories still count,
    // while the points of the day are back at 0.
    EXPECT_EQ(ids(second["weeklyQuests"]), ids(first["weeklyQuests"]));
    EXPECT_GT(Quest(second, "seasonWin")["currentAmount"].AsInt32(), 0);
    std::set<std::string> days{ids(first["dailyQuests"]), ids(second["dailyQuests"])};
    // Six more days make it noon of the next Monday. The set then covers eight days, and the
    // weekly counter, which had two victories, has to be at 0 again.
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
    // The two victories complete dailyWin, but nothing claims it. What is kept here are season
    // points, compared with rankPoints after the day has changed: the login then adds the 10
    // points and the coins of the chest, and another login adds nothing more.
    const int coins = Fight("1", "0")["playerSeasonXp"].AsInt32();
    const Document before = Login();
    m_now += kDay;
    const Document after = Login();
    EXPECT_EQ(after["rankPoints"].AsInt32(), coins + 10) << "the first chest's points";
    EXPECT_GT(after["resources"]["coins"].AsInt32(), before["resources"]["coins"].AsInt32());
    EXPECT_EQ(Login()["rankPoints"], after["rankPoints"]);
}

/// Who has yet to see what an earlier season has left sees both. What the game shows until then is all there
/// is.
TEST_F(QuestsTest, OfASeasonLeaveTheirChestsToBeShownInTheNextOne) {
    m_game->questsAtOnce.Clear();
    Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    rules.questConfig->seasonalChests.front()->gachaReward = "FifthOfSeason";  // comes from nowhere else
    // One deed now completes any quest of the season, and only the victory gives points. A single
    // fight per round thus earns the chest, whatever else happens to be counted.
    for (const Ref<Brindlemark::Data::QuestDataObject>& quest : rules.dailyWeeklyQuests) {
        if (quest->questType != "seasonal") continue;
        quest->requiredAmount = 1;
        quest->points = quest->identifier == "seasonWin" ? 40 : 0;
    }
    const int first = SeasonAt(m_now);
    Login();
    int shown = 0;
    // A whole season without them follows the first one.
    for (const auto& [seasons, ofQuests, last] : {std::tuple(2, 1, first), {1, 2, first + 2}}) {
        Fight("1", "0");
        // The first round wins in season "first" and returns two seasons later to one chest. The
        // second wins in first + 2 and returns one season later to two: the new chest and the one
        // not yet seen.
        m_now += seasons * 14 * kDay;
        Ask("/v1/quest/getAllWithMeta");  // the game has yet to notice
        const int before = Ask("/v1/player")["resources"]["coins"].AsInt32();
        // Logging in does not count as having seen the rewards, so the second login must show the
        // same chests as the first.
        for (const char* login : {"first", "second"}) {
            SCOPED_TRACE(login);
            const Document rewards = Login()["previousSeasonRewards"];
            int chests = 0;
            for (const Document& chest : rewards["claimedGachas"].AsArray())
                chests += chest["gachaId"].AsText() == "FifthOfSeason";
            EXPECT_EQ(chests, ofQuests);
            EXPECT_EQ(rewards["season"].AsInt32(), last);
        }
        int gold = 0;
        const Document player = Ask("/v1/player");
        for (const Document& chest : player["previousSeasonRewards"]["claimedGachas"].AsArray()) {
            for (const Document& item : chest["addedResources"].AsArray())
                gold += item["name"].AsText() == "coins" ? item["amount"].AsInt32() : 0;
        }
        // The player is shown the gold of all chests, but those of the earlier round were paid
        // then. If 300 was shown first and 700 now, the balance may grow only by 700 - 300 = 400.
        // The exchange returns the old sum and keeps the new one for the next round.
        EXPECT_EQ(player["resources"]["coins"].AsInt32() - before, gold - std::exchange(shown, gold));
    }
}

TEST_F(QuestsTest, CountChestsThatAreFree) {
    m_game->questsAtOnce.Clear();
    Login();
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    for (int i = 0; i < 3; ++i) {  // the third gift of the cart is a chest
        Ask("/v1/ads/adWatched?source=main_screen&adType=rewarded_video");
        EXPECT_EQ(m_error, "");
        // Five minutes pass between the gifts, so that the next one can be taken.
        m_now += 300'000;
    }
    const Document quests = Ask("/v1/quest/getAllWithMeta");
    for (const char* quest : {"dailyShopChest", "weeklyShopChests", "dailyCampChest", "weeklyCampChests"})
        EXPECT_EQ(Quest(quests, quest)["currentAmount"].AsInt32(), 1) << quest;
}

/// Whichever quests chance chooses.
TEST_F(QuestsTest, BringEnoughForTheLastChest) {
    const Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    for (const Brindlemark::Data::QuestPeriod& period : Brindlemark::Data::QUEST_PERIODS) {
        std::vector<int> points;
        for (const Ref<Brindlemark::Data::QuestDataObject>& quest : rules.dailyWeeklyQuests) {
            if (quest->questType == period.questType) points.push_back(quest->points);
        }
        // Sorted from the lowest, the first entries are the worst draw possible. With points of
        // 10, 20, 20 and 30 and two quests at once, 10 + 20 has to be enough for the last chest. A
        // period without a limit has no entry to find, and all its quests are added up.
        std::ranges::sort(points);
        if (const int* atOnce = m_game->questsAtOnce.Find(period.questType))
            points.resize(static_cast<size_t>(*atOnce));
        EXPECT_GE(std::accumulate(points.begin(), points.end(), 0),
                  ((*rules.questConfig).*period.chests).back()->pointsRequired)
            << period.questType;
    }
}

TEST_F(QuestsTest, AskForNothingThatCanNotBeDone) {
    m_game->questsAtOnce.Clear();
    Brindlemark::Data::MetaDataObject& rules = *m_game->definitions;
    // Moves on a whole season first, so that quests of every period are drawn anew under the rules
    // just changed.
    const auto isDrawn = [this](const std::string& quest) {
        m_now += 14 * kDay;
        return !Quest(Login()["questProgress"], quest).IsNull();
    };
    // At a highest level of 1 no unit can rise, so the quest must not be drawn; at 2 there is one
    // upgrade to do, and it may be.
    for (const auto& [highestLevel, isThere] : {std::pair(1, false), {2, true}}) {
        rules.unitUpgradeCostConfig->maxLevel = highestLevel;  // new players' units have the first
        EXPECT_EQ(isDrawn("dailyUpgrade"), isThere) << highestLevel;
    }
    // The larger number comes first because the encounters that are cut off do not return.
    for (const size_t left : {15u, 14u}) {
        rules.sagaEncounters.resize(left);
        EXPECT_EQ(isDrawn("seasonSaga"), left == 15) << "of 15 that it asks for";
    }
}

TEST_F(QuestsTest, CountAsDoneOnceTheyCanNotBeDone) {
    m_game->questsAtOnce.Clear();
    m_game->newPlayer->resources->coins = 100'000;
    m_game->newPlayer->resources->fragments = {{"SpearmanGroup", 9999}};
    const Document player = Login();
    std::string spearmen;
    for (const Document& unit : player["resources"]["units"].AsArray())
        if (unit["groupName"].AsText() == "SpearmanGroup") spearmen = unit["inventoryId"].AsText();
    const auto upgrade = [&](int level) {
        Ask("/v1/resource/bundle",
            {{"operations",
              Document::Array{{{"operation", "/v1/unit/upgrade"}, {"id", spearmen}, {"newLevel", level}}}}});
        EXPECT_EQ(m_error, "");
    };
    // The lambda returns a copy, made before the login's answer that Quest() points into is gone.
    const auto state = [this] { return Quest(Login()["questProgress"], "weeklyUpgrade"); };
    upgrade(2);
    EXPECT_EQ(state()["currentAmount"].AsInt32(), 1);

    int& highestLevel = m_game->definitions->unitUpgradeCostConfig->maxLevel;
    // With the highest level at 1, no further upgrade is possible and the counter goes from 1
    // straight to its goal of 6. The old limit is kept and restored below, to show that later
    // upgrades do not open the claimed quest again.
    const int before = std::exchange(highestLevel, 1);
    EXPECT_EQ(state()["currentAmount"].AsInt32(), 6);
    Ask("/v1/quest/claimWeeklyQuest?id=weeklyUpgrade");
    EXPECT_EQ(m_error, "");
    highestLevel = before;
    upgrade(3);
    EXPECT_TRUE(state()["claimed"].AsBool());
    Ask("/v1/quest/claimWeeklyQuest?id=weeklyUpgrade");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "paid already";
}

TEST_F(QuestsTest, OfASeasonCanBeDoneAfterTheSagaAndWithoutThePass) {
    m_game->definitions->sagaEncounters.resize(1);
    const Document saga = Login()["saga"];
    std::string place = "?";
    // Builds "?region=0&chapter=0&index=0&" from the player's place in the saga. The inner
    // parentheses make a std::string first, since two plain char pointers can not be added. The &
    // at the end lets a further parameter follow directly.
    for (const char* part : {"region", "chapter", "index"})
        place += part + ("=" + std::to_string(saga[part].AsInt32())) + "&";
    Ask("/v1/saga/startMatchWithEnergy" + place);
    Ask("/v1/saga/completeMatch" + place + "matchResult=win");
    EXPECT_EQ(m_error, "");

    m_now += 14 * kDay;
    const Document quests = Login()["questProgress"];
    EXPECT_TRUE(Quest(quests, "seasonSaga").IsNull()) << "nobody waits there any more";
    // Adds up the quests that were really given, without the one for owners of the pass. The saga
    // quest is not among them, and the rest must still reach the last chest of the season.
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
        // The amount told is a total, and the server lets it rise by 500 for a battle at most.
        // Telling it again without a new fight adds nothing. Four fights later 500 + 4 * 500 =
        // 2500 is reached, so the same request is accepted in full.
        EXPECT_EQ(tell("Slayer", 2500), 500) << "no army is larger";
        EXPECT_EQ(tell("Immortal", 2500), 1) << "once in a battle";
    }
    EXPECT_EQ(tell("Streakster", 2500), 0) << "the server counts them itself";
    for (int i = 0; i < 4; ++i)
        Fight("1", "0");
    EXPECT_EQ(tell("Slayer", 2500), 2500);
    EXPECT_EQ(tell("Slayer", 7), 2500) << "they only rise";
    // The amount is high enough by now, but a tier can be claimed only after the one before it.
    Ask(claim + "1");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "the first one comes first";
    const int gems = Ask(claim + "0")["resources"]["gems"].AsInt32();
    EXPECT_EQ(Ask(claim + "1")["resources"]["gems"].AsInt32(), gems + 25);
    for (const char* tier : {"1", "2", "3"}) {
        Ask(claim + tier);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << tier;
    }
    // The four victories above were counted by the server, so this first tier is due although the
    // amount told by the client was ignored.
    Ask("/v1/inventory/claimQuest?name=Streakster&tier=0");
    EXPECT_EQ(m_error, "");
}

}  // namespace
}  // namespace Backend
