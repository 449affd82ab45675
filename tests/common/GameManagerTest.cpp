/*
 * Checks the game's rules for ranks, leagues, army limits, prices, commanders, test groups,
 * tutorials, seasons and countdowns. A test usually hands a small JSON configuration to
 * GameManager::SetMetagame and then queries RankLadders, Economy or GameManager, often with values
 * at or just beyond a limit. The rules and the tutorial manager are static state, so the fixture
 * creates a new manager before each test and shuts everything down after it. Some tests also query
 * before setting any rules, to pin down the built-in answers.
 */
#include "common/Economy.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "data/GameConfig.h"

#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/Settings.h"
#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Cosmetics.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Season.h"
#include "data/Shop.h"
#include "data/Units.h"
#include "support/GameRules.h"

namespace Brindlemark {
namespace {

class GameManagerTest : public testing::Test {
  protected:
    void SetUp() override { GameManager::m_ftueManager = New<FtueManager>(); }
    // Without Shutdown the rules of one test would reach the next; the league test, for one,
    // starts by expecting that no leagues are known.
    void TearDown() override {
        GameManager::Shutdown();
        EndFrame();
    }

    // Replaces the current rules, so a test may call it again midway. The parsed object is
    // dereferenced at once, which means the JSON has to be valid.
    static void SetRules(std::string_view json) {
        GameManager::SetMetagame(*Corbeline::DataObject::FromJSON<Data::MetaDataObject>(json));
    }
    static Data::PlayerData* PlayerOfRank(int rank) {
        auto* player = New<Data::PlayerData>();
        player->rank = rank;
        return player;
    }
};

// Ratings are placed between thresholds. The rank counts the rank thresholds reached, starting at
// 0, so 150 is rank 0 and 200 is rank 1. The step is the position within the rank, but only for a
// rating exactly on a threshold: 100 gives 1, 150 gives -1. The checkpoint is the index of the
// first checkpoint at or above the rating, or the size of the list when there is none, as 4 for
// 999.
TEST_F(GameManagerTest, PlacesRatingsOnTheLadderOfRanks) {
    SetRules(R"({
        "progressionThresholds": [{"mmr": 0, "rank": true, "checkpoint": true}, {"mmr": 100},
                                  {"mmr": 200, "rank": true, "checkpoint": true}, {"mmr": 300}],
        "rankConfigs": [{"visuals": {"headerColor": "red"}}, {"visuals": {"headerColor": "blue"}}]})");
    const struct {
        int rating, rank, step, checkpoint, previous, next;  // -1 is none
    } cases[] = {{-5, -1, -1, 0, 0, 0},     {0, 0, 0, 0, 0, 100},     {100, 0, 1, 2, 100, 200},
                 {150, 0, -1, 2, 100, 200}, {200, 1, 0, 2, 200, 300}, {999, 1, -1, 4, 300, -1}};
    for (const auto& expected : cases) {
        const int rating = expected.rating;
        EXPECT_EQ(RankLadders::GetRankAtMmr(rating), expected.rank) << rating;
        EXPECT_EQ(RankLadders::GetThresholdIndex(rating), expected.step) << rating;
        EXPECT_EQ(RankLadders::GetCheckpointIndexAtMmr(rating), expected.checkpoint) << rating;
        EXPECT_EQ(RankLadders::GetPreviousThresholdMmr(rating), expected.previous) << rating;
        const RankThresholdDataObject* next = RankLadders::GetNextThreshold(rating);
        EXPECT_EQ(next ? next->mmr : -1, expected.next) << rating;
    }
    EXPECT_EQ(RankLadders::MaxRank(), 1);
    EXPECT_EQ(RankLadders::GetRankThreshold(1)->mmr, 200);
    EXPECT_FALSE(RankLadders::GetRankThreshold(2));
    // Below the ladder there is no previous threshold object, although GetPreviousThresholdMmr
    // answers 0 for the same rating.
    EXPECT_FALSE(RankLadders::GetPreviousThreshold(-5));

    // Maps a rank to the steps claimed in it. Rating 100 is rank 0, step 1 and is listed; rating 0
    // is rank 0, step 0 and is not. Rating 150 lies on no threshold, so it has nothing to claim.
    const ClaimedSteps claimed = {{0, {1}}, {1, {0}}};
    EXPECT_TRUE(RankLadders::IsThresholdRewardClaimed(100, claimed));
    EXPECT_FALSE(RankLadders::IsThresholdRewardClaimed(0, claimed));
    EXPECT_FALSE(RankLadders::IsThresholdRewardClaimed(150, claimed));

    // Ranks outside the table take the colours of the nearest end: 3 uses the last entry and -1
    // the first.
    EXPECT_EQ(RankLadders::GetRankColors(3)->headerColor, "blue");
    EXPECT_EQ(RankLadders::GetRankColors(-1)->headerColor, "red");
}

TEST_F(GameManagerTest, PlacesRatingsInLeagues) {
    // No rules are set yet, so even a high rating belongs to no league.
    EXPECT_EQ(RankLadders::GetLeagueAtMmr(9000), -1);
    EXPECT_FALSE(RankLadders::PlayerIsAtLeagues(9000));
    // The thresholds add each offset to its league's rating, which gives 4000, 4050, 4100 and
    // 4180. The total step runs on across leagues: 4099 has passed the first two and gets 1, while
    // 9000 has passed all four and gets 3.
    SetRules(R"({"seasonData": {"leagueConfig": {"maxSubstepsCountPerLeague": 2, "leagues": [
        {"name": " Bronze ", "mmr": 4000, "substeps": [{"mmrOffset": 0}, {"mmrOffset": 50}]},
        {"name": "Iron", "mmr": 4100, "substeps": [{"mmrOffset": 0}, {"mmrOffset": 80}]}]}}})");
    const struct {
        int rating, league, total;
    } cases[] = {{3999, -1, -1}, {4000, 0, 0}, {4099, 0, 1}, {4100, 1, 2}, {9000, 1, 3}};
    for (const auto& [rating, league, total] : cases) {
        EXPECT_EQ(RankLadders::GetLeagueAtMmr(rating), league) << rating;
        EXPECT_EQ(RankLadders::GetLeagueTotalStepAtMmr(rating), total) << rating;
        const LeaguesThresholdDataObject* step = RankLadders::GetLeagueThresholdAtMmr(rating);
        EXPECT_EQ(step ? step->stepTotal : -1, total) << rating;
        EXPECT_EQ(RankLadders::PlayerIsAtLeagues(rating), league >= 0) << rating;
    }
    // This reference points into the list of the present rules. It must not be used after the
    // second SetRules below, which fills the list anew.
    const LeaguesThresholdDataObject& last = *RankLadders::m_leagueThresholds.back();
    EXPECT_EQ(last.leagueName + " " + std::to_string(last.mmrTotal), "Iron 4180");
    EXPECT_TRUE(RankLadders::IsLeagueThresholdRewardClaimed(last, {{1, {1}}}));
    EXPECT_FALSE(RankLadders::IsLeagueThresholdRewardClaimed(last, {{1, {0}}}));

    // The id is the name trimmed and in lower case, so " Bronze " becomes "bronze". A number past
    // the last league gives an empty id.
    EXPECT_EQ(RankLadders::GetLeagueIdForLeagueNumber(0, true), "bronze");
    EXPECT_EQ(RankLadders::GetLeagueIdForLeagueNumber(2, true), "");
    EXPECT_EQ(RankLadders::GetLeagueNumberForLeagueName("  iron"), 1);
    // An unknown name gives 0, which is also the number of the first league, so the result alone
    // can't tell the two apart.
    EXPECT_EQ(RankLadders::GetLeagueNumberForLeagueName("wood"), 0);
    auto* title = New<Data::TitleDataObject>();
    EXPECT_EQ(title->LeagueNumber(), 1);
    title->values.Set("leagueId", "Bronze");
    EXPECT_EQ(title->LeagueNumber(), 0);

    // A step limit of 0 must not upset the indices: the second substep still belongs to league 0
    // as step 1.
    SetRules(R"({"seasonData": {"leagueConfig": {"maxSubstepsCountPerLeague": 0, "leagues": [
        {"name": "Bronze", "mmr": 4000, "substeps": [{"mmrOffset": 0}, {"mmrOffset": 50}]}]}}})");
    EXPECT_EQ(RankLadders::m_leagueThresholds.back()->leagueIndex, 0);
    EXPECT_EQ(RankLadders::m_leagueThresholds.back()->stepIndex, 1);
}

TEST_F(GameManagerTest, LimitsArmiesByRankAndSaga) {
    SetRules(R"({"rankConfigs": [{"armyPower": 5}, {"armyPower": 8}, {"armyPower": 12}],
                 "sagaEncounters": [{"region": 1, "chapter": 0, "index": 5, "rewards": {"armyPower": 9}}],
                 "groups": [{"name": "Archers", "rarity": "gold"}]})");
    // Rank 7 is past the end of the table and takes its last limit, 12. The increase compares a
    // rank with the one before it: 12 - 8 = 4 for rank 2, and 0 for rank 0, which has none before
    // it.
    EXPECT_EQ(Economy::MaxArmyCost(*PlayerOfRank(7)), 12);
    EXPECT_EQ(Economy::ArmySizeIncrease(*PlayerOfRank(2)), 4);
    EXPECT_EQ(Economy::ArmySizeIncrease(*PlayerOfRank(0)), 0);

    Data::PlayerData* player = PlayerOfRank(1);
    // A player without saga progress starts from 6. In region 2 the encounter of region 1 lies
    // behind the player, so its limit of 9 applies and the increase is 9 - 6 = 3.
    EXPECT_EQ(Economy::SagaMaxArmyCost(*player), 6);
    player->saga = New<Data::SagaProgress>();
    player->saga->region = 2;
    EXPECT_EQ(Economy::SagaMaxArmyCost(*player), 9);
    EXPECT_EQ(Economy::SagaArmySizeIncrease(*player), 3);

    // A field with one archer, since the comparison turns into 1 for that group and 0 for others.
    // The power can be changed to reach the limit.
    struct Army : IArmyOnField {
        int GetUnitCount(std::string_view groupName) const override { return groupName == "Archers"; }
        int ArmyPower() const override { return power; }
        int power = 5;
    } army;
    player->resources = Corbeline::DataObject::FromJSON<Data::PlayerResources>(
        R"({"units": [{"groupName": "Archers"}, {"groupName": "Archers"}, {"groupName": "Mages"}]})");
    // The player owns two archers and one is on the field, which leaves one. Another archer still
    // fits at power 5 but not at 6, and the unused mage doesn't help because "groups" has no such
    // entry.
    EXPECT_EQ(Economy::PlayerHasAvailableItems(army, *player->resources, "Archers"), 1);
    EXPECT_TRUE(Economy::AbleToAddUnit(army, *player));
    army.power = 6;
    EXPECT_FALSE(Economy::AbleToAddUnit(army, *player)) << "nobody knows the mages";
}

TEST_F(GameManagerTest, KnowsWhatThingsCost) {
    SetRules(R"({
        "rankMultiplierConfig": {"goldMultiplier": [1, 1.5], "shardMultiplierMythic": [2, 3]},
        "inventoryConfig": {"maxGoldPile": 333, "fragmentSellPrices": {"bronze": 2}},
        "unitUpgradeCostConfig": {"rareGoldGrowth": 1.5, "rareGoldBaseValue": 100, "mythicFragmentGrowth": 2.5,
                                  "maxCostScaleLevel": 2, "skillSlotUnlockLevel": [1, 10, 20]},
        "tomeConfig": {"level3TomeCost": 7, "tomeRefundTokenCosts": {"rareLevel2": 4}}})");
    // Rank 9 takes the last multiplier: 333 * 1.5 = 499.5, and the fraction is dropped.
    EXPECT_EQ(Economy::GetMaxGoldPile(9), 499);
    EXPECT_EQ(Economy::GetGoldMultiplierForRank(-1), 1);
    // Unlike the gold multiplier, a rank outside the list falls back to 1 instead of the last
    // entry. The rarity must match in case, and an unknown one gives 0. "gold" reads the list
    // named Mythic, so rank 1 gets 3.
    const struct {
        int rank;
        const char* rarity;
        int multiplier;
    } cases[] = {{1, "gold", 3}, {2, "gold", 1}, {-1, "gold", 1}, {1, "Gold", 0}};
    for (const auto& [rank, rarity, multiplier] : cases)
        EXPECT_EQ(Economy::GetShardMultiplierForRarityAndRank(rank, rarity), multiplier) << rarity << rank;

    EXPECT_EQ(Economy::GetSellingPriceForFragments(5, "bronze"), 10);
    EXPECT_EQ(Economy::GetSellingPriceForFragments(5, "gold"), 0);
    // Level 3 is held at maxCostScaleLevel 2, which means a single growth step: 100 * 1.5 = 150. A
    // second step would make it 225.
    EXPECT_EQ(Economy::GetUpgradeCoinCost("silver", 3), 150) << "stops growing";
    EXPECT_EQ(Economy::GetUpgradeFragmentCost("gold", 2), 2) << "halves go to the even neighbour";
    EXPECT_EQ(Economy::GetUpgradeCoinCost("Rare", 3), -1);

    // The count isn't simply the number of levels reached: 20 is the third level in the list but
    // gives four slots.
    const std::pair<int, int> slots[] = {{0, 0}, {1, 1}, {10, 2}, {20, 4}};
    for (const auto& [level, count] : slots)
        EXPECT_EQ(Economy::SkillSlotsUnlocked(level), count) << level;
    // The price belongs to the level being upgraded to, so level 2 reads level3TomeCost. The
    // refund looks one level ahead too, with level 1 reading rareLevel2. Where no price exists the
    // first answers -1 and the second 10'000'000, so callers can't treat the two alike.
    EXPECT_EQ(Economy::GetTomeUpgradeAmountForLevel(2), 7);
    EXPECT_EQ(Economy::GetTomeUpgradeAmountForLevel(3), -1);
    EXPECT_EQ(Economy::GetSkillRefundCost("silver", 1), 4);
    EXPECT_EQ(Economy::GetSkillRefundCost("silver", 3), 10'000'000);
}

TEST_F(GameManagerTest, RaisesCommanders) {
    SetRules(R"({
        "commanderLevelUpCostConfig": {
            "rareCommanderCosts": {"baseXP": 2, "xpVariable": 0.5, "xpGrowthRate": 1, "baseGold": 101,
                                   "currencyGrowthRate": 1, "goldVariable": 50, "maxLevel": [5, 5, 10, 15]},
            "commanderRuneSlotUnlockLevel": [1, 5, 30]},
        "commanderTalentConfig": {
            "unlockRequirements": {"elite": {"talentPoint": 3}},
            "upgradeRequirements": {"elite": {"baseGold": 10.5, "goldMultiplier": 1.5}}},
        "resetTokenConfig": {"baseGemCost": 50, "costMultiplier": 2},
        "runes": [{"runeId": "might_1", "runeFamily": "might", "isLive": true},
                  {"runeId": "might_2", "runeFamily": "might", "isLive": true},
                  {"runeId": "haste_1", "runeFamily": "haste", "isLive": true}],
        "artifactSlotConfig": {"artifactSlots": [{"unlockRank": 4, "compatibleRarities": ["bronze"]}]},
        "artifacts": [{"artifactId": "horn", "rarity": "bronze"}, {"artifactId": "crown", "rarity": "gold"}]})");
    // Commander costs accept the rarity in either case, unlike the shard multipliers. They know it
    // as "rare", so "silver" finds no configuration.
    EXPECT_EQ(Economy::GetCommanderLevelupXpCost(3, "Rare"), 2) << "halves go to the even neighbour";
    EXPECT_EQ(Economy::GetCommanderLevelupGoldCost(1, "rare"), 150);
    EXPECT_FALSE(Economy::GetCommanderUpgradeConfig("silver"));
    // Player rank r may raise commanders up to maxLevel[r - 1], and ranks past the list use its
    // last entry. Rank 2 reads 5 and refuses level 6; rank 3 reads 10 and allows it. The required
    // rank is the first whose entry is high enough. Level 16 exceeds them all and gets 1, so that
    // number means nothing unless the level can be reached.
    const struct {
        int playerRank, commanderRank;
        bool isEligible;
        int requiredRank;
    } cases[] = {{0, 1, false, 1}, {1, 5, true, 1},  {2, 6, false, 3},
                 {3, 6, true, 3},  {9, 15, true, 4}, {9, 16, false, 1}};
    for (const auto& expected : cases) {
        const int level = expected.commanderRank;
        EXPECT_EQ(Economy::IsPlayerEligibleForUpgrade(expected.playerRank, level, "rare"),
                  expected.isEligible)
            << level;
        EXPECT_EQ(Economy::GetPlayerRankRequiredForCommanderUpgrade(level, "rare"), expected.requiredRank)
            << level;
    }
    EXPECT_TRUE(Economy::HasCommanderMaxedOut(15, "rare"));

    EXPECT_EQ(Economy::GetTalentUnlockCost("Elite"), 3);
    EXPECT_EQ(Economy::GetTalentUnlockCost("basic"), 0);
    // 10.5 * 1.5 * 3 = 47.25, which becomes 47.
    EXPECT_EQ(Economy::GetCommanderTalentUpgradeGoldCost("elite", 3), 47);
    EXPECT_EQ(Economy::GetTalentTreeResetCost(2), 200);
    // While the talent tutorial is the next step a reset is free; otherwise the 50 gems have
    // doubled twice to 200.
    GameManager::m_ftueManager->m_nextFtueStep = FtueSteps::commanderTalents;
    EXPECT_EQ(Economy::GetTalentTreeResetCost(2), 0);

    // At level 6 slots 0 and 1 are open and slot 2 waits for level 30. Slot 1 holds a rune of the
    // might family, so might_2 may replace it there but can't join it in slot 0.
    const CommanderSlotConfig* commander = Corbeline::DataObject::FromJSON<CommanderSlotConfig>(
        R"({"level": 6, "attachedRunes": {"1": {"runeId": "might_1"}}})");
    const auto fits = [&](const char* rune, int slot) {
        return Economy::CheckIfRuneIsValidForRuneSlot(false, rune, *commander, slot);
    };
    EXPECT_TRUE(fits("might_2", 1));
    EXPECT_FALSE(fits("might_2", 0)) << "two of a family";
    EXPECT_TRUE(fits("haste_1", 0));
    EXPECT_FALSE(fits("haste_1", 2)) << "the slot is still closed";
    // With true as first argument the family check no longer rejects the rune that slot 0 refused
    // above.
    EXPECT_TRUE(Economy::CheckIfRuneIsValidForRuneSlot(true, "might_2", *commander, 0));
    EXPECT_FALSE(Economy::CheckIfRuneIsValidForRuneSlot(false, "haste_1", *New<CommanderSlotConfig>(), 0))
        << "closed also for those who wear none";

    // Both conditions have to hold for slot 0: the player has reached rank 4 and the artifact is
    // bronze. The last two checks break one condition each.
    const auto wears = [](const char* artifact, int rank) {
        auto* item = New<Artifacts::ArtifactInventoryItem>();
        item->artifactId = artifact;
        return Economy::CheckIfArtifactIsValidForArtifactSlot(0, *item, rank);
    };
    EXPECT_TRUE(wears("horn", 4));
    EXPECT_FALSE(wears("horn", 3));
    EXPECT_FALSE(wears("crown", 4));
}

TEST_F(GameManagerTest, LetsTheLastTestDecideWhatAPlayerTries) {
    // The last recognised id decides, and unknown ones such as "y.none" don't undo it. The group
    // is static and carries over between cases, so the last case also shows that UpdateTestGroup
    // resets it: it follows DraggableAbilities and expects None.
    const struct {
        std::vector<const char*> tests;
        AbTestGroups group;
    } cases[] = {{{}, AbTestGroups::None},
                 {{"x.DraggableAbilities", "sagamap.on"}, AbTestGroups::Saga},
                 {{"sagamap.on", "x.DraggableAbilities", "y.none"}, AbTestGroups::DraggableAbilities},
                 {{"x.y.Commands"}, AbTestGroups::None}};
    for (const auto& [tests, group] : cases) {
        auto* player = New<Data::PlayerData>();
        for (const char* id : tests) {
            player->abTests.Edit().emplace_back(New<Corbeline::AbTestDataObject>());
            player->abTests.Edit().back()->groupId = id;
        }
        GameManager::UpdateTestGroup(*player);
        EXPECT_EQ(GameManager::m_abTestGroup, group);
    }
    GameManager::m_abTestGroup = AbTestGroups::Saga;
}

TEST_F(GameManagerTest, TeachesAbilitiesOneByOne) {
    // Both values are static; the scoped objects restore them when the test ends, even if it
    // leaves early.
    const ScopedValue<int> played(Settings::playedMatchesWithAbilities, 0);
    const ScopedValue<AbTestGroups> group(GameManager::m_abTestGroup, AbTestGroups::DraggableAbilities);
    EXPECT_TRUE(GameManager::ShowGroupB1Ftue());
    EXPECT_FALSE(GameManager::ShowMana(*PlayerOfRank(7)));
    Data::PlayerData* player = PlayerOfRank(7);
    player->ftueList = {202};
    // The answers above and below differ because of this call, so the order matters. Finishing
    // step 202 ends the B1 tutorial and opens the one for mana, while B2 still waits for matches
    // played with abilities.
    GameManager::m_ftueManager->UpdateFinishedFtueStepList(player, false);
    EXPECT_FALSE(GameManager::ShowGroupB1Ftue());
    EXPECT_FALSE(GameManager::ShowGroupB2Ftue());
    EXPECT_TRUE(GameManager::ShowGroupBManaFtue());
    EXPECT_TRUE(GameManager::ShowMana(*player));
    EXPECT_FALSE(GameManager::ShowMana(*PlayerOfRank(8)));
    Settings::playedMatchesWithAbilities = 3;
    EXPECT_TRUE(GameManager::ShowGroupB2Ftue());
}

TEST_F(GameManagerTest, AnswersWhatScreensAsk) {
    // Without rules, boosting starts at rank 5; the configuration below lowers that to 3.
    EXPECT_TRUE(GameManager::IsUnitBoostingActive(5));
    EXPECT_FALSE(GameManager::IsUnitBoostingActive(4));
    SetRules(R"({
        "seasonData": {"seasonNumber": 5}, "unitBoostingConfig": {"enabled": true, "minRank": 3},
        "groups": [{"name": "Archers", "unlockRank": 4}, {"name": "Mages", "unlockRank": 9}],
        "sagaEncounters": [{"number": 7, "rewards": {"unitUnlocks": ["Mages"]}}],
        "sagaConfig": {"sagaDisabled": false}, "achievements": [{"identifier": "Slayer"}],
        "unitSetConfig": [{"unitSetId": "frost", "unitHeaderColor": "#80C0FF"}],
        "dailyWeeklyQuests": [{"identifier": "win", "questType": "weekly"}]})");
    // The season shown starts over after 4, so season 5 appears as 1 and the one before it as 4.
    EXPECT_EQ(GameManager::GetCurrentSeasonNumber(), 1);
    EXPECT_EQ(GameManager::GetPreviousSeasonNumber(), 4);
    EXPECT_EQ(GameManager::GetPreviousSeasonRollingNumber(), 4);
    GameConfig::m_seasonConfig->seasonNumber = 1;
    EXPECT_EQ(GameManager::GetPreviousSeasonNumber(), 4) << "the last one of the era before";
    EXPECT_TRUE(GameManager::IsUnitBoostingActive(3));

    // A unit opens by rank or by an encounter. Archers need rank 4, and no encounter grants them,
    // so 99 doesn't help. Mages need rank 9 or encounter 7 behind the player: 8 is enough, 7 is
    // not.
    EXPECT_TRUE(GameManager::IsUnitUnlocked("Archers", 4, 0));
    EXPECT_FALSE(GameManager::IsUnitUnlocked("Archers", 3, 99));
    EXPECT_TRUE(GameManager::IsUnitUnlocked("Mages", 4, 8));
    EXPECT_FALSE(GameManager::IsUnitUnlocked("Mages", 4, 7));
    EXPECT_EQ(GameManager::GetHeaderColorForUnitView("frost"), "#80C0FF");
    EXPECT_EQ(GameManager::GetHeaderColorForUnitView(""), "");

    // Achievements are found through the same lookup as quests.
    EXPECT_TRUE(GameManager::GetQuestConfig("Slayer"));
    EXPECT_FALSE(GameManager::GetQuestConfig("Sleeper"));
    // The Ref keeps the progress alive while the status found in it is read.
    const Ref<Data::QuestProgressDataObject> progress =
        Corbeline::DataObject::FromJSON<Data::QuestProgressDataObject>(
            R"({"weeklyQuests": [{"quest": "win", "currentAmount": 3}]})");
    const auto found =
        GameManager::GetDailyWeeklyQuestMetaDataAndProgressionUsingQuestIdentifier("win", *progress);
    EXPECT_EQ(found.status->currentAmount, 3);

    Data::PlayerData* player = PlayerOfRank(3);
    EXPECT_FALSE(GameManager::IsSagaDisabled(*player));
    // The player's own test group switches the saga off although the configuration leaves it on.
    player->abTests.Edit().emplace_back(New<Corbeline::AbTestDataObject>())->groupId = "saga_disabled.on";
    EXPECT_TRUE(GameManager::IsSagaDisabled(*player));

    auto* shop = New<Data::ShopData>();
    // An empty shop shows a popup only when the second argument is true, a missing shop never
    // does, and one offer is enough by itself. The naming step of the tutorial holds the popup
    // back even then.
    EXPECT_FALSE(GameManager::ShouldShowOfferPopup(shop, false));
    EXPECT_TRUE(GameManager::ShouldShowOfferPopup(shop, true));
    EXPECT_FALSE(GameManager::ShouldShowOfferPopup(nullptr, true));
    shop->offerPopups.Set("starter", 1);
    EXPECT_TRUE(GameManager::ShouldShowOfferPopup(shop, false));
    GameManager::m_ftueManager->m_nextFtueStep = FtueSteps::giveName;
    EXPECT_FALSE(GameManager::ShouldShowOfferPopup(shop, false));
}

TEST_F(GameManagerTest, CountsDownToFullSeconds) {
    GameRules rules;
    GameRules::SetTime("2024-03-05T12:00:00.000Z");
    // The result is the whole seconds plus one: 5.0 gives 6, 4.3 gives 5, and ten seconds ago
    // gives -9. Both overloads, for a time and for Unix milliseconds, have to agree.
    const std::pair<const char*, int> cases[] = {
        {"2024-03-05T12:00:05.000Z", 6}, {"2024-03-05T12:00:04.300Z", 5}, {"2024-03-05T11:59:50.000Z", -9}};
    for (const auto& [target, seconds] : cases) {
        EXPECT_EQ(GameManager::TimeLeftInSeconds(GameRules::Time(target)), seconds) << target;
        EXPECT_EQ(GameManager::TimeLeftInSeconds(GameRules::Time(target).ToUnixMilliseconds()), seconds)
            << target;
    }
}

}  // namespace
}  // namespace Brindlemark
