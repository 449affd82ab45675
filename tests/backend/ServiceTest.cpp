#include <cmath>
#include <limits>
#include <set>

#include "backend/Backend.h"
#include "backend/core/Call.h"
#include "backend/endpoints/Routes.h"
#include "base/Crypto.h"
#include "data/Ads.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Season.h"
#include "data/Tomes.h"
#include "data/Units.h"
#include "support/KeptAccount.h"

namespace Backend {

Document BackendTest::Fight(const std::string& own, const std::string& others) {
    const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    Restart();  // battles take long enough for a backend to end
    return Ask("/v7/match/ranked", {{"id", id},
                                    {"playerValue", Sha256Hex(id + own)},
                                    {"opponentValue", Sha256Hex(id + others)},
                                    {"usedMana", 1}});
}

namespace {

TEST_F(BackendTest, ANewPlayerGetsFromTheVersionCheckToTheLobby) {
    const Document config = Ask("/v3/auth/check", {{"platform", "Linux"}});
    EXPECT_EQ(config["serverTime"].AsInt64(), m_now);
    EXPECT_EQ(config["minimumClientVersion"].AsText(), "0");
    EXPECT_EQ(config["products"].Kind(), ValueKind::Array);

    Ask("/v1/player/backup?id=nobody");
    EXPECT_EQ(m_error, "BACKUP_NOT_FOUND");

    const Document player = Login();
    EXPECT_EQ(player["name"].AsText(), "Ada");
    EXPECT_EQ(player["rank"].AsInt32(), 2);
    EXPECT_GE(player["mmr"].AsInt32(), 90);
    const Document& messaging = player["realtimeConfig"];
    EXPECT_NE(messaging["userChannel"].AsText(), "");
    EXPECT_EQ(Ask("/v1/team/chat/token")["messagingToken"], messaging["messagingToken"]);
    const Document& army = player["levels"][0];
    EXPECT_EQ(army["version"].AsText(), "0.0.1");
    EXPECT_EQ(army["armyPower"].AsInt32(), 12);
    std::set<std::string> units;
    for (const Document& unit : player["resources"]["units"].AsArray())
        units.insert(unit["inventoryId"].AsText());
    for (const Document& group : army["unitGroupsOnSlide"].AsArray())
        EXPECT_TRUE(units.contains(group["inventoryId"].AsText()));
    // What isn't there is left out, at any depth.
    EXPECT_FALSE(player.AsFields().Contains("team"));
    EXPECT_FALSE(player["levels"][0].AsFields().Contains("commander"));

    EXPECT_EQ(Ask("/v1/gameEvent/getEvents")["events"].Kind(), ValueKind::Array);
    const Document definitions = Ask("/v1/meta");
    EXPECT_GE(definitions["groups"].AsArray().size(), 17u);
    EXPECT_EQ(Corbeline::HashGenerator::GenerateHash(WriteBson(definitions)), player["configHash"].AsText());
    EXPECT_GE(Ask("/v1/match/show")["levelB"]["level"]["unitGroupsOnSlide"].AsArray().size(), 5u);
    EXPECT_TRUE(Ask("/v1/player/updateUI?uiState=old").AsFields().IsEmpty());
    EXPECT_EQ(m_error, "");
    EXPECT_GT(Ask("/v1/shop")["nextRefreshDate"].AsTime().ToUnixMilliseconds(), m_now);
}

TEST_F(BackendTest, TheDefinitionsHaveAllMembersThatGamesExpect) {
    Login();
    const Document sent = Ask("/v1/meta");
    const Document all = ReadJson(New<Brindlemark::Data::MetaDataObject>()->ToJSON()).value();
    for (const auto& [name, value] : all.AsFields())
        EXPECT_TRUE(sent.AsFields().Contains(name)) << name;
}

TEST_F(BackendTest, AnswersAreSignedAndStrangersRefused) {
    Login();
    Request request = Signed("GET", "/v1/shop?ts=2030-01-01T00:00:00.000Z");
    const Answer answer = m_service->Handle(request, m_now);
    EXPECT_EQ(answer.playStatus, "OK");
    EXPECT_EQ(answer.playHash, Corbeline::HashGenerator::GenerateHash(request.target, answer.body));

    request.signature[0] ^= 1;
    EXPECT_EQ(m_service->Handle(request, m_now).playError, "VALIDATION_ERROR");
    m_session = "somebody else's";
    Ask("/v1/shop");
    EXPECT_EQ(m_error, "SESSION_ERROR");

    // An empty body is sent as a zero that isn't signed.
    request = Signed("POST", "/v3/auth/check?ts=1");
    request.body = {0};
    EXPECT_EQ(m_service->Handle(request, m_now).playStatus, "OK");
}

TEST_F(BackendTest, UnknownPathsGetAnEmptyAnswer) {
    Login();
    const Answer answer = m_service->Handle(Signed("GET", "/v1/nothing/here?ts=1"), m_now);
    EXPECT_EQ(answer.playStatus, "OK");
    EXPECT_EQ(answer.body, WriteBson(Document::Fields()));
}

/// The game would take the empty answer for a record of zeros.
TEST_F(BackendTest, AllPathsOfTheGameAreKnown) {
    constexpr std::string_view kPaths[] = {
#define ENDPOINT(key, path) path,
#include "net/GameEndpoints.inc"
#undef ENDPOINT
    };
    // Those of larger servers, which no screen asks.
    constexpr std::string_view kOthers[] = {
        "/v1/cheat/craftRune",
        "/v1/cheat/deployUnit",
        "/v1/cheat/setRune",
        "/v1/cheat/setSkill",
        "/v1/cheat/setUnitLevel",
        "/v1/inventory/gacha/choose",
        "/v1/level/save/admin",
        "/v1/inventory/tome/refund",
        "/v1/match/debug",
        "/v1/meta/personal",
        "/v1/player/timers",
        "/v1/quest/all",
        "/v1/quest/getAll",
        "/v2/match",
        "/v1/quest/claimQuest",
        "/v1/season/chest/claim",
        "/v2/shop/purchaseIap",
        "/v1/meta",  // the service itself sends the definitions
    };
    for (const std::string_view path : kPaths)
        EXPECT_EQ(FindRoute(path) != nullptr, std::ranges::count(kOthers, path) == 0) << path;
}

TEST_F(BackendTest, ARepeatedClaimIsPaidOnceAlsoAfterARestart) {
    const int coins = Login()["resources"]["coins"].AsInt32();
    m_now += 3'600'000;
    const Request claim = Signed("GET", "/v2/inventory/claimGold?ts=1&amount=100");
    const Answer first = m_service->Handle(claim, m_now);
    EXPECT_EQ(ReadBson(first.body).value()["resources"]["coins"].AsInt32(), coins + 100);

    EXPECT_EQ(m_service->Handle(claim, m_now).body, first.body);
    Restart();
    EXPECT_EQ(m_service->Handle(claim, m_now + 1000).body, first.body);
    EXPECT_EQ(Login()["resources"]["coins"].AsInt32(), coins + 100);
}

TEST_F(BackendTest, TheGoldPileHoldsWhatNobodyTookAndNoMoreThanADayGives) {
    const int coins = Login()["resources"]["coins"].AsInt32();
    m_now += 60'000;  // five ticks
    EXPECT_EQ(Ask("/v2/inventory/claimGold?amount=2")["goldPile"].AsInt64(), 3);
    EXPECT_EQ(Ask("/v2/inventory/claimGold?amount=1000")["resources"]["coins"].AsInt32(), coins + 5);
    m_now += 3 * kDayMs;
    const Document player = Ask("/v2/inventory/claimGold?amount=1000000");
    EXPECT_EQ(player["resources"]["coins"].AsInt32(), coins + 5 + 400);
}

TEST_F(BackendTest, TwoVictoriesADayUseUpTheCampsBonusPoints) {
    for (int day = 0; day < 20; ++day, m_now += kDayMs) {
        Login();
        Ask("/v2/inventory/claimBRP?amount=1000");
        Fight("1", "0");
        Fight("1", "0");
    }
    EXPECT_LT(Login()["resources"]["bonusRP"].AsInt32(), 200);
}

TEST_F(BackendTest, TheCampKeepsWhatThereIsNoRoomFor) {
    const Document before = Login();
    m_now += 9'000'000;  // ten ticks
    const Document points = Ask("/v2/inventory/claimBRP?amount=7");
    EXPECT_EQ(points["resources"]["bonusRP"].AsInt32(), 7);
    EXPECT_EQ(points["bonusRankPointsPool"].AsInt32(), 3);

    // The first claim gives five.
    const int rolls = before["resources"]["autoRolls"].AsInt32();
    EXPECT_EQ(Ask("/v1/inventory/claimAutoRoll")["resources"]["autoRolls"].AsInt32(), rolls + 5);
    m_game->definitions->inventoryConfig->maxAutoRollResourceAmount = rolls + 7;
    m_now += 3 * 1'800'000;
    EXPECT_EQ(Ask("/v1/inventory/claimAutoRoll")["resources"]["autoRolls"].AsInt32(), rolls + 7);
    m_game->definitions->inventoryConfig->maxAutoRollResourceAmount = rolls + 20;
    EXPECT_EQ(Ask("/v1/inventory/claimAutoRoll")["resources"]["autoRolls"].AsInt32(), rolls + 8);
}

TEST_F(BackendTest, NamesHaveRulesAndAPrice) {
    Login();
    const int price = m_game->definitions->inventoryConfig->nameChangeGemPrice;
    m_game->refusedNames = {"Oaf", "Half-wit", "*"};
    const auto change = [&](const char* name, int gems) {
        return Ask("/v1/player/paidChangeName", {{"name", name}, {"gemPrice", gems}});
    };
    for (const char* name : {"", "Al", "   ", "A\nd\na", "A name of 17 char"}) {
        change(name, 0);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << name;
    }
    for (const char* name : {"Old-oaf.", "oaf\u00A0Ada", "\u300COaf\u300D", "A half-wit!"}) {
        const Document refused = change(name, 0);
        EXPECT_TRUE(refused["naughtyName"].AsBool()) << name;
        EXPECT_EQ(refused["player"]["name"].AsText(), "Ada");
        EXPECT_FALSE(refused["player"]["nameChanged"].AsBool());
    }
    EXPECT_EQ(change("R2oaf, half Oäf", 0)["player"]["name"].AsText(), "R2oaf, half Oäf");

    m_game->newPlayer->resources->gems = price + 1;
    m_session = Ask("/v2/auth/login", {{"playerId", "new"}, {"name", "Bela"}})["sessionId"].AsText();
    change("Belinda", 0);
    EXPECT_TRUE(change("Old oaf", price)["naughtyName"].AsBool());
    EXPECT_EQ(change("Berta", price)["resources"]["gems"].AsInt32(), 1);
    change("Bertha", 0);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "it costs something now";

    for (const std::string& name : {std::string(100'000, 'w'), std::string("Old oaf")}) {
        const Document begun = Ask("/v2/auth/login", {{"playerId", "new"}, {"name", name}});
        EXPECT_EQ(begun["name"].AsText(), "Commander") << "others would have to read it";
    }
}

TEST_F(BackendTest, TheFirstNameIsFreeAsLongAsTheLessonAsksForIt) {
    m_game->refusedNames = {"Oaf"};
    m_game->newPlayer->ftueList = {0};
    Login();
    const auto give = [&](const char* name) { return Ask("/v1/player/changeName", {{"name", name}}); };
    EXPECT_TRUE(give("Old oaf")["naughtyName"].AsBool());
    EXPECT_EQ(Login()["name"].AsText(), "Ada");
    EXPECT_TRUE(give("Wilma")["naughtyName"].IsNull());
    EXPECT_EQ(Login()["name"].AsText(), "Wilma");
    Ask("/v2/player/ftue?value=1");
    give("Wanda");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "from now on names have a price";
}

TEST_F(BackendTest, PlayersAreAskedAgainWhenTheTermsHaveChanged) {
    EXPECT_TRUE(Login()["dataGatheringAccepted"].AsBool());
    ++m_game->termsVersion;
    EXPECT_FALSE(Login()["dataGatheringAccepted"].AsBool());
    Ask("/v1/dataGathering/accept");
    EXPECT_TRUE(Login()["dataGatheringAccepted"].AsBool());
}

TEST_F(BackendTest, UpgradesTakeWhatTheyCost) {
    const Document before = Login();
    const Document& unit = before["resources"]["units"][1];  // of a cheap group
    const auto upgrade = [&](int level) {
        return Ask("/v1/resource/bundle", {{"operations", Document::Array{{{"operation", "/v1/unit/upgrade"},
                                                                           {"id", unit["inventoryId"]},
                                                                           {"newLevel", level}}}}});
    };
    const Document after = upgrade(2);
    const std::string group = unit["groupName"].AsText();
    EXPECT_EQ(after["resources"]["units"][1]["unitLevel"].AsInt32(), 2);
    EXPECT_EQ(after["resources"]["coins"].AsInt32(), before["resources"]["coins"].AsInt32() - 62);
    EXPECT_EQ(after["resources"]["fragments"][group].AsInt32(),
              before["resources"]["fragments"][group].AsInt32() - 1);
    EXPECT_GT(after["resources"]["epochMs"].AsInt64(), before["resources"]["epochMs"].AsInt64());

    upgrade(9);
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    // One operation that fails takes the others of its bundle back.
    Ask("/v1/resource/bundle",
        {{"operations",
          Document::Array{{{"operation", "/v1/unit/upgrade"}, {"id", unit["inventoryId"]}, {"newLevel", 3}},
                          {{"operation", "/v1/unit/deploy"}, {"id", "new"}, {"groupName", "PriestGroup"}}}}});
    EXPECT_EQ(m_error, "RESOURCES_ERROR");
    EXPECT_EQ(Login()["resources"]["units"][1]["unitLevel"].AsInt32(), 2);

    // With a thousand of these, changed games would hold up all others.
    const Document endless[] = {
        {{"operation", "/v1/team/find"}, {"query", "a"}},
        {{"operation", "/v1/unit/deploy"}, {"id", std::string(1000, 'x')}, {"groupName", group}}};
    for (const Document& operation : endless) {
        Ask("/v1/resource/bundle", {{"operations", Document::Array{operation}}});
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << operation["operation"].AsText();
    }
}

TEST_F(BackendTest, TheShopChecksPricesAndLimits) {
    const int gems = Login()["resources"]["gems"].AsInt32();
    const Document bought = Ask("/v4/shop/purchase?itemId=recruitersBundle");
    EXPECT_EQ(bought["resources"]["gems"].AsInt32(), gems - 120);
    EXPECT_EQ(bought["claimedGachas"][0]["addedResources"].AsArray().size(), 3u);
    EXPECT_EQ(Ask("/v1/shop")["purchases"]["recruitersBundle"]["purchasesLeft"].AsInt32(), 2);

    Ask("/v4/shop/purchase?itemId=ironChest");
    EXPECT_EQ(m_error, "RESOURCES_ERROR");
    Ask("/v4/shop/purchase?itemId=dailyWoodenChest");
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    EXPECT_EQ(m_error, "");
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    m_now += kDayMs;
    Ask("/v1/shop/openDailyGacha?shop=wagons&productId=dailyWoodenChest");
    EXPECT_EQ(m_error, "");
}

TEST_F(BackendTest, EachEndOfABattleMovesRatingGoldSeasonAndChests) {
    struct Case {
        const char *own, *others, *result;
        int rating, gold, points, keys, mana;
    };
    const Case cases[] = {
        {"1", "0", "win", 30, 60, 20, 5, 4},
        {"0", "1", "loss", -15, 0, 8, 0, 4},
        {"1", "1", "draw", 0, 0, 8, 0, 4},
        {"-1", "0", "loss", -15, 0, 0, 0, 0},
    };
    Login();
    Fight("1", "0");  // away from the rating that nobody falls below
    for (const Case& test : cases) {
        SCOPED_TRACE(std::string(test.own) + " " + test.others);
        const Document before = Login();
        const Document result = Fight(test.own, test.others);
        EXPECT_EQ(result["result"].AsText(), test.result);
        EXPECT_EQ(result["newPlayerRating"].AsInt32(), before["mmr"].AsInt32() + test.rating);
        EXPECT_EQ(result["battleGoldGain"].AsInt32(), test.gold);
        EXPECT_EQ(result["goldPoolLeft"].AsInt32(), before["goldPoolLeft"].AsInt32() - test.gold);
        EXPECT_EQ(result["seasonXpGain"].AsInt32(), test.points);
        EXPECT_EQ(result["playerSeasonXp"].AsInt32(), before["rankPoints"].AsInt32() + test.points);
        EXPECT_EQ(result["gachaSlots"][0]["keys"].AsInt32(),
                  before["gachaSlots"][0]["keys"].AsInt32() + test.keys);
        EXPECT_EQ(result["totalMana"].AsInt32(), before["resources"]["mana"].AsInt32() - 1 + test.mana);

        const Document after = Login();
        EXPECT_EQ(after["mmr"], result["newPlayerRating"]);
        EXPECT_EQ(after["seasonRecord"]["mmr"].AsInt32(),
                  std::max(before["seasonRecord"]["mmr"].AsInt32(), after["mmr"].AsInt32()));
        EXPECT_EQ(after["rankPoints"], result["playerSeasonXp"]);
        EXPECT_EQ(after["resources"]["coins"].AsInt32(), before["resources"]["coins"].AsInt32() + test.gold);
    }
}

TEST_F(BackendTest, ManaComesBackWithTime) {
    const auto mana = [this] { return Login()["resources"]["mana"].AsInt32(); };
    m_game->newPlayer->resources->mana = 2;
    EXPECT_EQ(mana(), 2);
    m_now += 25 * kMinuteMs;
    EXPECT_EQ(mana(), 4);
    m_now += 5 * kMinuteMs;
    EXPECT_EQ(Ask("/v6/match/ranked?rollOffer=false")["totalMana"].AsInt32(), 5) << "no time is lost";
    EXPECT_EQ(mana(), 5);
    m_now += 3 * kDayMs;
    EXPECT_EQ(mana(), 99);
}

TEST_F(BackendTest, NobodyFallsBelowACheckpoint) {
    const auto lose = [this] { return Fight("0", "1")["newPlayerRating"].AsInt32(); };
    Login();
    EXPECT_EQ(lose(), 90) << "the tutorial lies below";
    for (int i = 0; i < 6; ++i)
        Fight("1", "0");
    EXPECT_EQ(lose(), 249);
    EXPECT_EQ(lose(), 240) << "the third rank";
    EXPECT_EQ(lose(), 240);
    EXPECT_EQ(Login()["rank"].AsInt32(), 3);
}

TEST_F(BackendTest, BattlesThatBeginByThemselvesCostAutoRolls) {
    m_game->newPlayer->mmr = 300;  // who can hunt
    m_game->newPlayer->resources->autoRolls = 2;
    const auto left = [this] { return Login()["resources"]["autoRolls"].AsInt32(); };
    left();
    Ask("/v6/match/ranked?autoRoll=false&rollOffer=false");
    EXPECT_EQ(left(), 2);
    Ask("/v6/match/ranked?autoRoll=true&rollOffer=false");
    EXPECT_EQ(left(), 1);
    const Document hunt = Ask("/v1/gameEvent/getEvents")["events"][0]["huntProgress"];
    const std::string start =
        "/v1/hunt/start?autoSpin=true&huntId=" + std::to_string(hunt["huntId"].AsInt32()) +
        "&contractId=" + hunt["contracts"][0]["contractId"].AsText();
    Ask(start);
    EXPECT_EQ(left(), 0);
    Ask(start);
    EXPECT_EQ(m_error, "RESOURCES_ERROR");
}

TEST_F(BackendTest, AMatchIsSettledOnce) {
    const int coins = Login()["resources"]["coins"].AsInt32();
    const std::string left = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    const auto post = [this](const std::string& match, const char* own, const char* others) {
        return Ask("/v7/match/ranked", {{"id", match},
                                        {"playerValue", Sha256Hex(match + own)},
                                        {"opponentValue", Sha256Hex(match + others)}});
    };
    for (const char* nobody : {"", "2", "one"}) {
        post(id, "1", nobody);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << nobody;
    }
    post(left, "1", "0");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "another one has begun since then";

    const Document won = post(id, "1", "0");
    Restart();
    // The game missed the answer and asks anew.
    EXPECT_EQ(post(id, "1", "0"), won);
    EXPECT_EQ(post(id, "0", "1"), won) << "it is over";
    const Document player = Login();
    EXPECT_EQ(player["wins"].AsInt32(), 1);
    EXPECT_EQ(player["resources"]["coins"].AsInt32(), coins + 60);
    EXPECT_EQ(player["mmr"], won["newPlayerRating"]);
}

TEST_F(BackendTest, OpponentsOfTheBestAreNearTheirLevelToo) {
    m_game->battleRewards->winMmr = 5000;
    Login();
    Fight("1", "0");
    m_service.reset();
    KeptAccount(m_folder)->player->losses = 1000;  // newcomers meet their like, whatever their rating
    Restart();
    const Document match = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
    for (const Document& group : match["opponentArmy"]["unitGroupsOnSlide"].AsArray())
        EXPECT_LT(group["unitLevel"].AsInt32(), 14) << "the player's units have level 1, usual is 17";
}

TEST_F(BackendTest, OpponentsAreDifferentAndSoonAsStrongAsThePlayer) {
    Document player = Login();
    const auto powerOfOpponent = [this] {
        return Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["opponentArmy"]["armyPower"]
            .AsInt32();
    };
    for (const int power : {9, 10, 11}) {
        EXPECT_EQ(powerOfOpponent(), power);
        Fight("1", "0");
    }
    std::set<std::string> armies;
    std::string last;
    for (int i = 0; i < 20; ++i) {
        const Document match = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
        EXPECT_NE(match["opponentProfile"]["name"].AsText(), last);
        last = match["opponentProfile"]["name"].AsText();
        EXPECT_EQ(match["opponentArmy"]["armyPower"].AsInt32(), 12);
        armies.insert(WriteJson(match["opponentArmy"]["unitGroupsOnSlide"]));
    }
    EXPECT_GT(armies.size(), 18u);

    // A newcomer's small army meets small ones, and so does whoever keeps losing to whole ones.
    Document::Array groups = player["levels"][0]["unitGroupsOnSlide"].AsArray();
    groups.resize(3);
    Document army = player["levels"][0];
    army.Set("unitGroupsOnSlide", groups);
    Ask("/v1/level/save", {{"levels", Document::Array{army}}});
    EXPECT_EQ(m_error, "");
    EXPECT_EQ(powerOfOpponent(), 5);
    for (const auto& [winRate, power] : {std::pair(50, 11), {30, 5}}) {
        m_service.reset();
        {
            const KeptAccount account(m_folder);
            account->player->losses = 100;
            account->player->slidingWinRate = winRate;
        }
        Restart();
        EXPECT_EQ(powerOfOpponent(), power) << winRate;
    }
}

/// Everybody climbs until they have met their match.
TEST_F(BackendTest, OpponentsAndDefeatsAreHarderTheHigherTheLeague) {
    struct Case {
        int rating, loss, lowestTier, highestTier;
    };
    Login();
    for (const auto& [rating, loss, lowest, highest] :
         {Case{4400, 15, 1, 2}, {4980, 30, 1, 2}, {5930, 45, 4, 5}, {6880, 57, 7, 8}, {8280, 57, 12, 12}}) {
        SCOPED_TRACE(rating);
        m_service.reset();
        {
            const KeptAccount account(m_folder);
            account->player->mmr = rating;
            account->player->rank = RankAt(*m_game->definitions, rating);
        }
        Restart();
        const Document match = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"];
        EXPECT_EQ(match["opponentArmy"]["artifacts"].AsArray().size(), 3u);
        for (const Document& artifact : match["opponentArmy"]["artifacts"].AsArray()) {
            EXPECT_GE(artifact["tier"].AsInt32(), lowest);
            EXPECT_LE(artifact["tier"].AsInt32(), highest);
        }
        EXPECT_EQ(Fight("0", "1")["newPlayerRating"].AsInt32(), rating - loss);
    }
}

TEST_F(BackendTest, LeaguesHaveFewerPlayersTheHigherTheyAre) {
    Login();
    const Document infos = Ask("/v1/league/leagueInfos");
    int below = std::numeric_limits<int>::max();
    for (const Ref<Brindlemark::League>& league : m_game->definitions->seasonData->leagueConfig->leagues) {
        SCOPED_TRACE(league->name);
        const auto isThere = [&league](const Ref<Opponent>& opponent) {
            return opponent->mmr >= league->mmr;
        };
        const double all = static_cast<double>(m_game->opponents.size() + 1);  // with the player
        EXPECT_NEAR(infos[league->name]["topPercentage"].AsDouble(),
                    static_cast<double>(std::ranges::count_if(m_game->opponents, isThere)) / all, 1e-9);
        const int players = infos[league->name]["playerAmount"].AsInt32();
        EXPECT_GT(players, 0);
        EXPECT_LT(players, below);
        below = players;
    }
}

TEST_F(BackendTest, RewardsCanBeClaimedOnce) {
    Login();
    Fight("1", "0");
    Fight("1", "0");
    for (const char* claim :
         {"/v1/inventory/claimSeasonReward?rewardIndex=0", "/v1/inventory/claimRankReward?mmr=145&index=1"}) {
        EXPECT_FALSE(Ask(claim)["claimedGachas"][0]["addedResources"].AsArray().empty()) << claim;
        Ask(claim);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << claim;
    }
    Ask("/v1/inventory/claimSeasonReward?rewardIndex=1");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "not reached";
}

/// What was given at one rank isn't told by the next one's amounts.
TEST_F(BackendTest, RewardsKeepTheRankAtWhichTheyWereWon) {
    m_game->newPlayer->resources->gems = 1000;
    Login();
    Fight("1", "0");
    Ask("/v1/inventory/claimSeasonReward?rewardIndex=0");
    Document slots;
    for (int i = 0; i < 6; ++i)
        slots = Fight("1", "0")["gachaSlots"];
    ASSERT_EQ(Login()["rank"].AsInt32(), 3);
    for (const auto& [slot, rank] : {std::pair(0u, 2), {1u, 2}, {2u, 3}})
        EXPECT_EQ(slots[slot]["rank"].AsInt32(), rank) << "chest " << slot;

    Ask("/v1/inventory/claimSeasonReward?rewardIndex=1");
    const Document bought = Ask("/v4/shop/purchase?itemId=season_pass");
    EXPECT_EQ(WriteJson(bought["player"]["seasonData"]["rewardRanks"]), R"({"0":[2,3],"1":[3,3]})");
}

TEST_F(BackendTest, ChestsFillOpenInTheirTimeAndMakeRoom) {
    Login();
    Document slot;
    for (int i = 0; i < 3; ++i)
        slot = Fight("1", "0")["gachaSlots"][0];
    EXPECT_EQ(slot["keys"].AsInt32(), 15);
    const std::string id = "?id=" + slot["id"].AsText();
    slot = Ask("/v1/slot/start" + id);
    EXPECT_EQ(slot["endTime"].AsInt64(), m_now + 3'600'000);
    Ask("/v1/slot/claim" + id);
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    Ask("/v1/slot/skip" + id + "&gems=1");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "skipping costs 12 gems an hour";
    m_now += 3'600'000;
    const Document opened = Ask("/v1/slot/claim" + id);
    EXPECT_EQ(opened["claimedGachas"][0]["gachaId"].AsText(), "WoodenChest");
    EXPECT_EQ(opened["gachaSlot"]["state"].AsText(), "gatheringKeys");
    EXPECT_EQ(opened["gachaSlot"]["keys"].AsInt32(-1), 0);

    const Document slots = Fight("1", "0")["gachaSlots"];
    EXPECT_EQ(slots[0]["keys"].AsInt32(-1), 0) << "the others' turn comes first";
    EXPECT_EQ(slots[1]["keys"].AsInt32(), 5);
}

TEST_F(BackendTest, ChestsComeIntoTheCampInTheirOrder) {
    m_game->newPlayer->resources->gems = 10'000;
    std::vector<std::string> come;
    Document slots = Login()["gachaSlots"];
    for (const Document& slot : slots.AsArray())
        come.push_back(slot["gacha"].AsText());
    while (come.size() < 2 * m_game->chestOrder.size()) {
        slots = Fight("1", "0")["gachaSlots"];
        for (const Document& slot : slots.AsArray()) {
            if (slot["keys"].AsInt32() < 15) continue;
            const Document opened = Ask("/v1/slot/skip?gems=100&id=" + slot["id"].AsText());
            come.push_back(opened["gachaSlot"]["gacha"].AsText());
        }
    }
    for (size_t i = 0; i < come.size(); ++i)
        EXPECT_EQ(come[i], m_game->chestOrder[i % m_game->chestOrder.size()]) << i;
}

TEST_F(BackendTest, ChestsThatPromiseMythicUnitsWaitForWhoHasSome) {
    m_game->chestOrder = {"GoldenChest", "WoodenChest"};
    std::erase_if(m_game->newPlayer->unlocks->unitGroups, [this](const std::string& group) {
        return UnitGroup(*m_game->definitions, group).rarity == Brindlemark::ItemKinds::GOLD;
    });
    const Document slots = Login()["gachaSlots"];
    for (const Document& slot : slots.AsArray())
        EXPECT_EQ(slot["gacha"].AsText(), "WoodenChest");
}

TEST_F(BackendTest, TheSagaGoesOnWithEachVictory) {
    const int energy = Login()["resources"]["energyRations"]["amount"].AsInt32(),
              points = Login()["rankPoints"].AsInt32();
    const std::string first = "?region=0&chapter=0&index=0", second = "?region=0&chapter=0&index=1";
    EXPECT_FALSE(Ask("/v1/saga/getMatch" + first)["level"]["unitGroupsOnSlide"].AsArray().empty());
    Ask("/v1/saga/getMatch" + second);
    EXPECT_EQ(m_error, "VALIDATION_ERROR");

    const std::string win = "&matchResult=win&enemiesKilled=9";
    const Document paid =
        Ask("/v1/saga/startMatchWithEnergy" + first + "&energyUsed=1&ads=False&useGems=False");
    EXPECT_EQ(paid["resources"]["energyRations"]["amount"].AsInt32(), energy - 1);
    const Document won = Ask("/v1/saga/completeMatch" + first + win);
    EXPECT_EQ(won["saga"]["index"].AsInt32(), 1);
    const Document shown = won["sagaRewards"]["claimedGachas"][0]["addedResources"];
    EXPECT_EQ(shown[0]["amount"].AsInt32(), 100);
    EXPECT_EQ(shown[1]["name"].AsText(), "SeasonExp");
    EXPECT_EQ(shown[1]["amount"].AsInt32(), 10);
    EXPECT_EQ(won["playerSeasonXp"].AsInt32(), points + 10);

    Ask("/v1/saga/startMatchWithEnergy" + second + "&energyUsed=1&ads=False&useGems=False");
    Ask("/v1/saga/completeMatch" + second + win);
    const std::string third = "?region=0&chapter=0&index=2";
    Ask("/v1/saga/startMatchWithEnergy" + third + "&energyUsed=1&ads=False&useGems=False");
    const Document chest = Ask("/v1/saga/completeMatch" + third + win)["sagaRewards"]["claimedGachas"][1];
    EXPECT_EQ(chest["gachaId"].AsText(), "WoodenChest") << "players open it themselves";
    EXPECT_EQ(chest["addedResources"].AsArray().size(), 3u);

    // Once more for the fun of it
    Ask("/v1/saga/startMatchWithEnergy" + first + "&energyUsed=1&ads=False&useGems=False");
    EXPECT_TRUE(Ask("/v1/saga/completeMatch" + first + win)["sagaRewards"].IsNull());

    // At midnight the prices begin anew, whatever the game still shows.
    const std::string forGems = "/v1/saga/startMatchWithEnergy" + first + "&useGems=True&usedGemIndex=";
    EXPECT_EQ(Ask(forGems + "2")["playerEnergyModel"]["usedGemIndex"].AsInt32(), 1);
    Ask(forGems + "0");
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "the next one costs more";
}

/// They begin on a dead line, too, and whoever closes the game then sends the result alone.
TEST_F(BackendTest, SagaBattlesArePaidWithTheirResultAtTheLatest) {
    m_game->newPlayer->resources->energyRations->amount = 1;
    m_game->definitions->energyRationsConfig->rechargeFrequencyPerDay = 0;
    Login();
    const std::string won = "/v1/saga/completeMatch?matchResult=win&region=0&chapter=0&index=";
    EXPECT_EQ(Ask(won + "0")["saga"]["index"].AsInt32(), 1);
    Ask(won + "1");
    EXPECT_EQ(m_error, "RESOURCES_ERROR") << "nobody fights for nothing";
}

TEST_F(BackendTest, LeaguesPayOnceASeasonAndByThemselvesWhenItEnds) {
    const Brindlemark::League& league = *m_game->definitions->seasonData->leagueConfig->leagues.front();
    m_game->newPlayer->mmr = league.mmr + league.substeps[2]->mmrOffset;
    Login();
    const std::string claim = "/v1/league/claimReward?leagueIndex=0&rewardIndex=";
    Ask(claim + "1");
    EXPECT_EQ(m_error, "");
    m_game->newPlayer->mmr = 0;  // nobody falls below that
    Fight("1", "0");
    for (int i = 0; i < 3; ++i)
        Fight("0", "1");
    Ask(claim + "2");
    EXPECT_EQ(m_error, "") << "the season's best rating counts";
    for (const char* step : {"1", "3", "99", "-1"}) {
        Ask(claim + step);
        EXPECT_EQ(m_error, "VALIDATION_ERROR") << step;
    }
    m_now += 14 * kDayMs;
    const Document player = Login();
    EXPECT_EQ(player["previousSeasonRewards"]["leagueGachas"].AsArray().size(), 1u);
    Ask(claim + "0");
    EXPECT_EQ(m_error, "") << "in the new season";
}

TEST_F(BackendTest, ANewSeasonBeginsWithTheNextLoginAndLosesNoReward) {
    const std::string hash = Login()["configHash"].AsText();
    Fight("1", "0");
    m_now += 14 * kDayMs;
    Ask("/v6/match/ranked?autoRoll=false&rollOffer=false");
    EXPECT_EQ(m_error, "SEASON_CHANGED");
    const Document player = Login();
    EXPECT_NE(player["configHash"].AsText(), hash);
    EXPECT_EQ(player["rankPoints"].AsInt32(-1), 0);
    EXPECT_EQ(player["seasonRecord"]["mmr"], player["mmr"]) << "the best so far";
    EXPECT_GT(player["seasonRecord"]["pos"].AsInt32(), 0);
    EXPECT_EQ(player["previousSeasonRewards"]["claimedGachas"].AsArray().size(), 1u);
    Ask("/v1/player/claimPreviousSeason");
    EXPECT_TRUE(Login()["previousSeasonRewards"].IsNull());
}

/// Also when the clock was ahead and goes back for a while.
TEST_F(BackendTest, TheBestOfASeasonAreRewardedOnce) {
    constexpr int kFarAhead = 9000;
    const auto& chests = m_game->definitions->topFiveRankedRewardConfig->gachaNames;
    const auto login = [this, &chests] {
        std::string found;
        const Document player = Login();
        for (const Document& chest : player["previousSeasonRewards"]["claimedGachas"].AsArray())
            if (std::ranges::count(chests, chest["gachaId"].AsText()) > 0) found += chest["gachaId"].AsText();
        Ask("/v1/player/claimPreviousSeason");
        return found;
    };
    m_game->newPlayer->mmr = kFarAhead;
    EXPECT_EQ(login(), "");
    m_game->newPlayer->mmr = 0;  // nobody falls below that
    m_now += 14 * kDayMs;
    EXPECT_EQ(login(), chests[0]);
    m_now -= 14 * kDayMs;
    EXPECT_EQ(login(), "");
    m_now += 14 * kDayMs;
    EXPECT_EQ(login(), "");
    m_now += 14 * kDayMs;
    EXPECT_EQ(login(), chests[0]);
}

TEST_F(BackendTest, AdsAreCountedAndRewardOnce) {
    Login();
    const std::string watched = "/v1/ads/adWatched?source=main_screen&adType=rewarded_video";
    EXPECT_EQ(Ask(watched)["givenReward"][0]["amount"].AsInt32(), 100);
    Ask(watched);
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "too soon";
    m_now += 300'000;
    EXPECT_EQ(Ask(watched)["activeAdSequence"]["index"].AsInt32(), 2);
    m_now += 300'000;
    const Document chest = Ask(watched);
    EXPECT_EQ(chest["givenReward"].AsArray().size(), 3u);
    for (const Document& item : chest["givenReward"].AsArray())
        EXPECT_NE(item["name"].AsText(), "") << "what was in the chest";
    m_now += 14'400'000;
    EXPECT_EQ(Ask("/v1/ads/sequence")["index"].AsInt32(-1), 0);
}

TEST_F(BackendTest, AdsTellOnceWhatADuplicateHasBrought) {
    Brindlemark::Data::AdRewardDataObject& reward = *m_game->newPlayer->adSequence->rewards.front();
    reward.category = "banner";
    reward.name = "linen-banner";
    m_game->newPlayer->resources->banners = {"linen-banner"};
    Login();
    const Document given = Ask("/v1/ads/adWatched?source=main_screen&adType=rewarded_video")["givenReward"];
    ASSERT_EQ(given.AsArray().size(), 1u);
    EXPECT_EQ(given[0]["name"].AsText(), "coins");
}

TEST_F(BackendTest, LeavingABattleCostsWhatSurrenderingCosts) {
    struct Case {
        const char* name;
        bool hasBegun, comesBack, seasonEnds;
        int loss;
    };
    const Case cases[] = {{"never began", false, false, false, 0},
                          {"left", true, false, false, 15},
                          {"fought to its end", true, true, false, -30},
                          {"the season ended meanwhile", true, false, true, 0}};
    Login();
    for (int i = 0; i < 3; ++i)
        Fight("1", "0");
    for (const Case& test : cases) {
        for (const bool asksForNext : {false, true}) {
            if (test.seasonEnds && asksForNext) continue;  // nobody gets one before the login
            SCOPED_TRACE(std::string(test.name) +
                         (asksForNext ? ", asks for the next one" : ", starts the game"));
            const int rating = Login()["mmr"].AsInt32();
            const std::string id =
                Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
            if (test.hasBegun) Ask("/v1/match/ranked/begin?id=" + id);
            const auto end = [&] {
                return Ask("/v7/match/ranked", {{"id", id},
                                                {"playerValue", Sha256Hex(id + "1")},
                                                {"opponentValue", Sha256Hex(id + "0")}});
            };
            if (test.comesBack) end();
            if (test.seasonEnds) m_now += 14 * kDayMs;
            Restart();
            if (asksForNext) Ask("/v6/match/ranked?autoRoll=false&rollOffer=false");
            const Document player = Login();
            EXPECT_EQ(player["mmr"].AsInt32(), rating - test.loss);
            EXPECT_EQ(player["leftBattle"]["ratingLoss"].AsInt32(), std::max(test.loss, 0));
            EXPECT_TRUE(Login()["leftBattle"].IsNull()) << "it is told once";
            if (test.loss <= 0) continue;
            EXPECT_EQ(end()["newPlayerRating"].AsInt32(), rating - test.loss) << "too late";
            EXPECT_EQ(Login()["mmr"].AsInt32(), rating - test.loss);
        }
    }
}

/// On a bad line a login or a search may be heard after the game's next start, or once more.
TEST_F(BackendTest, WhatComesLateEndsNothing) {
    m_key.clear();
    Restart();
    const Document ada = Login();
    const auto login = [&](const std::string& second) {
        const Document shown = {{"playerId", ada["playerId"]}, {"sessionId", ada["sessionId"]}};
        const Request request =
            Signed("POST", "/v2/auth/login?ts=2027-01-01T00:00:" + second, WriteBson(shown));
        return ReadBson(m_service->Handle(request, m_now).body).value()["sessionId"].AsText();
    };
    m_session = login("30");
    const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    Ask("/v1/match/ranked/begin?id=" + id);
    for (int i = 0; i < 5; ++i)
        Ask("/v2/auth/login", {{"playerId", "new"}, {"name", "Bela"}});  // only the last answers are known
    for (const char* second : {"10", "30"})
        EXPECT_EQ(login(second), m_session) << second;
    const std::string session = std::exchange(m_session, ada["sessionId"].AsText());
    Ask("/v6/match/ranked?autoRoll=false&rollOffer=false");
    EXPECT_EQ(m_error, "SESSION_ERROR");
    m_session = session;
    const Document result =
        Ask("/v7/match/ranked",
            {{"id", id}, {"playerValue", Sha256Hex(id + "1")}, {"opponentValue", Sha256Hex(id + "0")}});
    EXPECT_GT(result["newPlayerRating"].AsInt32(), ada["mmr"].AsInt32()) << m_error;
    const std::string copy = login("50");
    EXPECT_NE(copy, m_session) << "a copy of the game's folder on another device";
    m_now += 10 * kMinuteMs;
    EXPECT_NE(login("40"), copy) << "one whose clock is behind";
}

/// They are only left when their own device starts again.
TEST_F(BackendTest, BattlesGoOnWhileTheirPlayerLogsInElsewhere) {
    m_key.clear();
    Restart();
    const Document ada = Login();
    const auto login = [&](const std::string& session) {
        return Ask("/v2/auth/login", {{"playerId", ada["playerId"]}, {"sessionId", session}});
    };
    const std::string laptop = login(m_session)["sessionId"].AsText();
    m_session = login(m_session)["sessionId"].AsText();
    const std::string id = Ask("/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
    Ask("/v1/match/ranked/begin?id=" + id);
    const Document elsewhere = login(laptop);
    EXPECT_TRUE(elsewhere["leftBattle"].IsNull());
    EXPECT_TRUE(login(elsewhere["sessionId"].AsText())["leftBattle"].IsNull()) << "it starts once more";
    const auto end = [&] {
        return Ask(
            "/v7/match/ranked",
            {{"id", id}, {"playerValue", Sha256Hex(id + "1")}, {"opponentValue", Sha256Hex(id + "0")}});
    };
    end();
    EXPECT_EQ(m_error, "SESSION_ERROR");
    m_session = login(m_session)["sessionId"].AsText();
    EXPECT_GT(end()["newPlayerRating"].AsInt32(), ada["mmr"].AsInt32()) << m_error;
}

TEST_F(BackendTest, ArmiesHaveWhatThePlayerHas) {
    m_game->rankedArmies = 3;
    const Document player = Login();
    ASSERT_EQ(player["levels"].AsArray().size(), 3u);
    EXPECT_EQ(player["levels"][2]["version"].AsText(), "slot_2");
    EXPECT_EQ(player["levels"][2]["unitGroupsOnSlide"].Kind(), ValueKind::Array);
    const Document::Array all = player["levels"][0]["unitGroupsOnSlide"].AsArray();
    Document stranger = all[0], other = all[0], nowhere = all[0];
    stranger.Set("inventoryId", "somebody else's");
    other.Set("unitType", "GiantGroup");
    nowhere.Set("positionX", std::nan(""));
    const struct {
        const char* army;
        Document::Array groups;
        const char* error;
    } cases[] = {{"some", {all[0], all[1]}, ""},
                 {"nobody", {}, ""},
                 {"one twice", {all[0], all[0]}, "VALIDATION_ERROR"},
                 {"a stranger", {stranger}, "VALIDATION_ERROR"},
                 {"spearmen who became giants", {other}, "VALIDATION_ERROR"},
                 {"spearmen who stand nowhere", {nowhere}, "VALIDATION_ERROR"},
                 {"all", all, ""}};
    for (const auto& [name, groups, error] : cases) {
        Document army = player["levels"][1];
        army.Set("unitGroupsOnSlide", groups);
        Ask("/v1/level/save", {{"levels", Document::Array{army}}});
        EXPECT_EQ(m_error, error) << name;
    }
    // Everybody would wait while it is written.
    Document talkative = player["levels"][1];
    talkative.Set("flags", std::string(100'000, 'x'));
    Ask("/v1/level/save", {{"levels", Document::Array{talkative}}});
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "too much text";
    for (const auto& rank : m_game->definitions->rankConfigs)
        rank->armyPower = 11;
    Ask("/v1/level/save", {{"levels", Document::Array{player["levels"][0]}}});
    EXPECT_EQ(m_error, "VALIDATION_ERROR") << "too strong";
}

TEST_F(BackendTest, LessonsAreNotedWithWhatEndsThem) {
    m_game->newPlayer->ftueList = {0};
    const auto lessons = [this] { return WriteJson(Login()["ftueList"]); };
    const std::string unit = Login()["resources"]["units"][0]["inventoryId"].AsText();
    const auto upgrade = [&](int level, int lesson) {
        Ask("/v1/resource/bundle", {{"operations", Document::Array{{{"operation", "/v1/unit/upgrade/ftue"},
                                                                    {"id", unit},
                                                                    {"newLevel", level},
                                                                    {"ftueStep", lesson}}}}});
    };
    upgrade(9, 8);
    EXPECT_EQ(lessons(), "[0]") << "refused";
    upgrade(2, 7);
    Ask("/v1/level/save", {{"levels", Document::Array{}}, {"ftueStep", 6}});
    Ask("/v4/shop/purchase?itemId=portraitRanger&ftueStep=30");
    Ask("/v2/player/ftue?value=1");
    Ask("/v2/player/ftue?value=1");
    Ask("/v1/news?ftueStep=5000");
    EXPECT_EQ(m_error, "") << "a later game may have that lesson";
    EXPECT_EQ(lessons(), "[0,7,6,30,1]");
}

TEST_F(BackendTest, OnlyOneChestOpensAtATime) {
    const Document player = Login();
    for (int i = 0; i < 6; ++i)
        Fight("1", "0");
    const std::string first = player["gachaSlots"][0]["id"].AsText(),
                      second = player["gachaSlots"][1]["id"].AsText();
    Ask("/v1/slot/start?id=" + first);
    EXPECT_EQ(m_error, "");
    Ask("/v1/slot/start?id=" + second);
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    m_now += 3'600'000;
    Ask("/v1/slot/start?id=" + second);
    EXPECT_EQ(m_error, "") << "the first one is ready";
}

TEST_F(BackendTest, ASeasonPassOpensWhatWasClaimedWithoutIt) {
    m_game->newPlayer->resources->gems = 1000;
    Login();
    Fight("1", "0");
    Ask("/v1/inventory/claimSeasonReward?rewardIndex=0");
    const Document bought = Ask("/v4/shop/purchase?itemId=season_pass");
    ASSERT_EQ(bought["claimedGachas"].AsArray().size(), 1u);
    EXPECT_EQ(bought["claimedGachas"][0]["gachaId"].AsText(), "GemPouch");
    EXPECT_EQ(bought["resources"]["gems"].AsInt32(), 1000 - 300 + 20);
}

TEST_F(BackendTest, TomesGoWhereTheyFit) {
    m_game->newPlayer->resources->tomes = {
        {"sharpBlades", 9}, {"thickHides", 9}, {"longBows", 9}, {"lastStand", 9}};
    Document unit;
    const Document player = Login();
    for (const Document& owned : player["resources"]["units"].AsArray()) {
        if (owned["groupName"].AsText() == "SpearmanGroup") unit = owned;
    }
    m_game->definitions->unitUpgradeCostConfig->skillSlotUnlockLevel = {1, 1, 1, 99};
    const auto use = [&](const char* tome, int slot) {
        const std::string id = unit["inventoryId"].AsText();
        Ask("/v1/resource/bundle", {{"operations", Document::Array{{{"operation", "/v1/inventory/tome/use"},
                                                                    {"tomeId", tome},
                                                                    {"unitId", id},
                                                                    {"slotIdx", slot}}}}});
        return m_error;
    };
    EXPECT_EQ(use("thickHides", 0), "VALIDATION_ERROR") << "another class";
    EXPECT_EQ(use("lastStand", 0), "VALIDATION_ERROR") << "a later rank";
    EXPECT_EQ(use("sharpBlades", 3), "VALIDATION_ERROR") << "closed";
    EXPECT_EQ(use("sharpBlades", 0), "");
    m_game->definitions->tomes[0]->unique = true;
    EXPECT_EQ(use("sharpBlades", 2), "VALIDATION_ERROR") << "there is one already";
    EXPECT_EQ(use("thickHides", 2), "");

    const Document replaced = Ask("/v1/inventory/tome/replace?unitId=" + unit["inventoryId"].AsText() +
                                  "&slotIdx=0&newTomeId=sharpBlades");
    EXPECT_EQ(m_error, "") << "in its own slot";
    EXPECT_EQ(replaced["tomes"]["sharpBlades"].AsInt32(), 7) << "the purse itself";
}

TEST_F(BackendTest, TextsGetANewVersionWhenTheyChange) {
    m_service.reset();
    const auto versionWith = [this](const char* text) {
        m_service.reset();
        m_service = std::make_unique<Service>(
            m_game.Get(), m_folder,
            std::map<std::string, Bytes>{{"en-US.i18n", WriteBson({{"ok", text},
                                                                   {"page_terms", "Play <b>fair</b>."},
                                                                   {"page_terms_title", "Terms"}})}});
        return Ask("/v3/auth/check", Document::Fields())["files"][0]["version"].AsText();
    };
    EXPECT_EQ(versionWith("OK"), "1");
    EXPECT_EQ(versionWith("OK"), "1");
    EXPECT_EQ(versionWith("Fine"), "2");
    const Answer file = m_service->Handle({"GET", "/files/en-US.i18n?ts=1"}, m_now);
    EXPECT_EQ(ReadBson(file.body).value()["ok"].AsText(), "Fine");
    EXPECT_EQ(m_service->Handle({"GET", "/files/..%2Fworld"}, m_now).status, 404);

    const Answer page = m_service->Handle({"GET", "/pages/en-US/terms"}, m_now);
    EXPECT_EQ(page.contentType, "text/html");
    EXPECT_NE(AsText(page.body).find("<h1>Terms</h1>"), std::string::npos);
    for (const char* other : {"/pages/", "/pages/en-US", "/pages/en-US/none", "/pages/xx/terms"})
        EXPECT_EQ(m_service->Handle({"GET", other}, m_now).status, 404);
}

TEST_F(BackendTest, LetsPlayersWhoKnowTheGameChooseTheirLobby) {
    Login();
    const auto choose = [this](const std::string& lobby) {
        Ask("/v1/player/updateUI?uiState=" + lobby);
        return m_error.empty();
    };
    EXPECT_FALSE(choose("new")) << "at rank 2";
    m_service.reset();
    KeptAccount(m_folder)->player->rank = 6;
    Restart();
    EXPECT_EQ(Login()["uiState"].AsText(), "old");
    EXPECT_TRUE(choose("new"));
    EXPECT_FALSE(choose("none"));
    EXPECT_EQ(Login()["uiState"].AsText(), "new");
    EXPECT_TRUE(choose("old"));
    EXPECT_EQ(Login()["uiState"].AsText(), "old");
}

}  // namespace
}  // namespace Backend
