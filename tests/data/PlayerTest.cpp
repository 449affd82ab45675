#include "data/Player.h"

#include "data/Clan.h"
#include "data/Commanders.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/ItemKinds.h"
#include "data/Quests.h"
#include "data/Raid.h"
#include "data/RealTime.h"
#include "data/Season.h"
#include "support/Framework.h"
#include "support/GameRules.h"

namespace Brindlemark::Data {
namespace {

TEST(PlayerResources, KeepCurrenciesByName) {
    GameRules rules;
    GameRules::SetTime("2024-03-05T05:00:00Z");
    GameRules::Set(R"({
        "inventoryConfig": {"maxPremiumRationAmount": 5, "maxAutoRollResourceAmount": 20},
        "raidRationsConfig": {"rationsPerCycle": 1, "rechargeFrequencyPerDay": 1, "maxAmount": 3},
        "etherealRationsConfig": {"rationsPerCycle": 1, "rechargeFrequencyPerDay": 1, "maxAmount": 2},
        "energyRationsConfig": {"rationsPerCycle": 1, "rechargeFrequencyPerDay": 1, "maxAmount": 10}})");
    const struct {
        const char* key;
        int change, amount, most;
    } cases[] = {
        {"coins", -500, -500, -1},    {"masteryPoints", 7, 7, -1},
        {"premiumRations", -1, 0, 5}, {"premiumRations", 9, 5, 5},
        {"autoRolls", 30, 30, 20},    {"raidRations", 1, 0, 3},  // there is no counter yet
        {"energyRations", -2, 8, 10}, {"etherealRations", 1, 3, 2},
        {"fragment", 3, 0, -1},       {"blue", 3, 0, -1},
    };
    for (const auto& [key, change, amount, most] : cases) {
        auto* resources = New<PlayerResources>();
        resources->IncrementCurrency(key, change);
        EXPECT_EQ(resources->GetCurrencyAmount(key), amount) << key;
        EXPECT_EQ(PlayerResources::GetMaxAmount(key), most) << key;
    }
    const PlayerResources* mana = New<PlayerResources>(*New<BasicResource>("resource", "mana", 4));
    EXPECT_EQ(mana->mana, 4);
    EXPECT_EQ(New<PlayerResources>(*New<BasicResource>("resource", "masteryPoints", 4))->masteryPoints, 0);
}

TEST(PlayerData, FollowsWhatClansDecide) {
    const auto update = [](PlayerData& player, const char* news) {
        player.UpdateClan(*Corbeline::DataObject::FromJSON<ClanUpdateDataObject>(news));
    };
    const Ref<PlayerData> player = New<PlayerData>();
    update(*player, R"({"newClan": {"id": "c-1"}})");
    EXPECT_FALSE(player->team) << "nothing has happened";

    update(*player, R"({"clanUpdate": true, "raidData": {}, "newClan": {
        "id": "c-1", "clanTag": "OAK", "members": [{"playerId": "p-7", "name": "Maren"}]}})");
    ASSERT_TRUE(player->team && player->teamData && player->raidData);
    EXPECT_EQ(player->team->teamId, "c-1");
    EXPECT_EQ(player->team->clanTag, "OAK");
    EXPECT_EQ(player->team->role, TeamRole::Member);
    EXPECT_EQ(player->teamData->FindMember("p-7")->name, "Maren");

    player->playerId = "p-7";
    update(*player, R"({"clanUpdate": true, "newClan": {"id": "c-2", "members": [
        {"playerId": "p-7", "team": {"teamId": "c-2", "role": 10, "acceptorName": "Odo"}}]}})");
    EXPECT_EQ(player->team->acceptorName, "Odo");

    const char* kick = R"({"clanUpdate": true, "kicked": {"reason": "asleep"}})";
    player->raidData = New<RaidData>();
    player->activeRaid = "r-1";
    update(*player, kick);
    EXPECT_EQ(player->kicked->reason, "asleep");
    EXPECT_FALSE(player->team || player->teamData);
    EXPECT_TRUE(player->raidData) << "its reward waits";
    player->activeRaid.clear();
    update(*player, kick);
    EXPECT_FALSE(player->raidData);
}

TEST(PlayerResources, CountAndFindThings) {
    GameRules rules;
    GameRules::Set(R"({"commander": [{"commanderId": "astrid", "isLive": true}, {"commanderId": "old"}]})");
    const Ref<PlayerResources> resources = Corbeline::DataObject::FromJSON<PlayerResources>(R"({
        "fragments": {"Archers": 3}, "skins": ["red"], "titles": [{"name": "recruit"}],
        "units": [{"groupName": "Archers", "inventoryId": "1"}, {"groupName": "Mages"}, {"groupName": "Archers"}],
        "commanders": [{"commanderId": "astrid"}, {"active": true, "commanderId": "old"},
                       {"active": true, "commanderId": "astrid", "level": 4}]})");
    resources->IncrementFragments("Archers", -5);
    resources->IncrementFragments("Mages", -5);
    resources->IncrementTomes("fire", 2);
    EXPECT_EQ(resources->fragments, (OrderedMap<std::string, int>{{"Archers", 0}}));
    EXPECT_EQ(resources->GetTomeAmount("fire"), 2);
    EXPECT_EQ(resources->GetRuneAmount("might"), 0);
    EXPECT_EQ(resources->UnitAmountInInventory("Archers"), 2);
    EXPECT_EQ(resources->GetActiveCommander()->level, 4);
    EXPECT_TRUE(resources->GetTitleItem("recruit"));
    EXPECT_FALSE(resources->GetTitleItem("king"));
    EXPECT_TRUE(resources->Cosmetics().At(ItemKinds::SKIN).contains("red"));
    EXPECT_TRUE(resources->Cosmetics().At(ItemKinds::TITLE).contains("recruit"));
    EXPECT_TRUE(resources->Cosmetics().At(ItemKinds::BANNER_BG).empty());
}

TEST(PlayerResources, TakeOldRewardsBackToShowThemComingIn) {
    GameRules rules;
    GameRules::Set(R"({
        "etherealRationsConfig": {"rationsPerCycle": 1, "rechargeFrequencyPerDay": 1, "maxAmount": 2},
        "energyRationsConfig": {"rationsPerCycle": 1, "rechargeFrequencyPerDay": 1, "maxAmount": 10}})");
    const PlayerData* player = Corbeline::DataObject::FromJSON<PlayerData>(R"({"previousSeasonRewards": {
        "claimedGachas": [{"addedResources": [{"category": "resource", "name": "coins", "amount": 100},
                                              {"category": "fragment", "name": "Archers", "amount": 9}]},
                          {"addedResources": [{"category": "resource", "name": "coins", "amount": 50},
                                              {"category": "resource", "name": "energyRations", "amount": 3}]}],
        "leagueGachas": [{"addedResources": [{"category": "resource", "name": "coins", "amount": 20}]}],
        "powerstoneCompensationGold": 7}})");
    PlayerResources* before = PlayerResources::GetResourcesBeforePreviousSeasonRewards(*player);
    EXPECT_EQ(before->coins, -177);
    EXPECT_EQ(before->GetCurrencyAmount("energyRations"), -3);
    EXPECT_EQ(before->GetCurrencyAmount("etherealRations"), 0);
}

TEST(Player, WalksTheSeasonsPath) {
    GameRules rules;
    const struct {
        int offseasonStep, points;
        float total, next, bonus;  // the bonus is 20 points
        int unclaimedBehind;       // of steps behind the path, when that of 3 was claimed
    } cases[] = {
        {50, 0, 0, 0, 0.2f, 0},         {50, 50, 0.5f, 0.5f, 0.2f, 0},  {50, 100, 1, 0, 0.1f, 0},
        {50, 300, 2, 1, 0, 0},          {50, 325, 2.5f, 0.5f, 0.4f, 0}, {50, 350, 3, 0, 0.4f, 1},
        {50, 460, 5.2f, 0.2f, 0.4f, 2}, {0, 325, 2, 0, 0, 0},
    };
    for (const auto& expected : cases) {
        GameRules::Set(R"({"seasonData": {"rpRequirements": [100, 200], "offseasonStepRp": )" +
                       std::to_string(expected.offseasonStep) + "}}");
        auto* player = New<PlayerData>();
        player->rankPoints = expected.points;
        player->claimedSeasonPathRewards = std::vector<int>{0, 3};
        player->seasonPathIndex = 2;
        float bonus = -1;
        EXPECT_FLOAT_EQ(player->GetTotalPercentageProgressionOnRewards(20, bonus), expected.total)
            << expected.points;
        EXPECT_FLOAT_EQ(bonus, expected.bonus) << expected.points;
        EXPECT_FLOAT_EQ(player->GetPercentageProgressToNextSeasonReward(20, bonus), expected.next)
            << expected.points;
        EXPECT_FLOAT_EQ(bonus, expected.bonus) << expected.points;
        EXPECT_EQ(player->GetTotalUnclaimedSeasonRewards(), 2);
        int first = -1;
        EXPECT_EQ(player->NumberOfUnclaimedOffSeasonRewards(first), expected.unclaimedBehind)
            << expected.points;
        EXPECT_EQ(first, expected.unclaimedBehind > 0 ? 2 : -1) << expected.points;
    }
}

TEST(Player, RemembersTheBestResults) {
    const struct {
        int a, b, better;
    } positions[] = {{0, 7, 7}, {7, 0, 7}, {3, 7, 3}, {0, 0, 0}};
    for (const auto& [a, b, better] : positions)
        EXPECT_EQ(SeasonRecord::GetBetterPosition(a, b), better);

    auto* player = New<PlayerData>();
    player->mmr = 900;
    EXPECT_EQ(player->CalculateTopMmr(), 900);
    player->UpdateLocalTopSeason(1000, 0);
    player->UpdateLocalTopSeason(950, 5);
    EXPECT_EQ(player->CalculateTopMmr(), 1000);
    EXPECT_EQ(player->topSeason->GetPos(), "#5");
    player->topSeason->pos = 0;
    player->topSeason->percentile = 12;
    EXPECT_EQ(player->topSeason->GetPos(), "12%");

    player->countryCode = "FI";
    player->locale = "sv-SE";
    player->uiSwitchingConfig->allowSwitching = true;
    const PlayerProfileData* profile = New<PlayerProfileData>(*player);
    EXPECT_EQ(profile->locale, "sv-SE");
    EXPECT_TRUE(profile->uiSwitchingConfig->allowSwitching);
    EXPECT_EQ(profile->GetTopSeason()->mmr, 1000);
    EXPECT_EQ(PlayerData::FromPlayerProfileData(*profile)->locale, "FI");
}

TEST(PlayerProfile, WasLastActiveWhenTheGameNotedIt) {
    auto* member = New<PlayerProfileData>();
    member->lastLogin = DateTime(2024, 1, 1, 12);
    member->lastSpin = DateTime(2024, 1, 1, 11).ToLocal();  // from the server
    EXPECT_EQ(member->LastActivity(), member->lastLogin);
}

/// Writes down what players' events say.
class PlayerQuests : public FrameworkTest {
  protected:
    struct Listener : Object {
        void OnProgress(EventC*, const Any& data) { Write("progress", data); }
        void OnCompletion(EventC*, const Any& data) { Write("done", data); }
        void Write(const char* what, const Any& data) {
            const auto* event = data.As<DailyQuestProgressionUpdatedEvent>();
            log += what + (" " + event->newProgression->playerId) + " of " +
                   std::to_string(event->targetAmount) + ";";
        }
        std::string log;
    };
};

TEST_F(PlayerQuests, FollowTheServersNews) {
    GameRules rules;
    GameRules::Set(
        R"({"dailyWeeklyQuests": [{"identifier": "win", "questType": "weekly", "requiredAmount": 5}]})");
    const Ref<PlayerData> player = Corbeline::DataObject::FromJSON<PlayerData>(R"({"questProgress": {
        "dailyQuests": [{"playerId": "today", "quest": "win", "currentAmount": 5}, {"quest": "lose"}],
        "weeklyQuests": [{"quest": "unknown"}, {"playerId": "week", "quest": "win", "currentAmount": 4}],
        "questState": {"nextDailyReset": "2024-03-06T00:00:00Z", "nextWeeklyReset": "2024-03-11T00:00:00Z",
                       "nextSeasonalReset": "2024-03-18T00:00:00Z"}}})");
    const Ref<Listener> listener = New<Listener>();
    Entity* entity = EntityManager::AddEntity();
    EventS::SubscribeToEvent(entity, PlayerData::EVENT_SOURCE, PlayerData::QUEST_PROGRESSED,
                             {listener, &Listener::OnProgress});
    EventS::SubscribeToEvent(entity, PlayerData::EVENT_SOURCE, PlayerData::QUEST_COMPLETED,
                             {listener, &Listener::OnCompletion});

    const struct {
        const char* time;
        int amount;
        bool isCompleted;
        const char* events;
    } cases[] = {
        {"2024-03-03T12:00:00Z", 9, false, ""},
        {"2024-03-04T23:59:59Z", 5, true, "progress week of 7;done week of 7;"},
        {"2024-03-05T00:00:00Z", 6, false, "progress today of 7;progress week of 7;"},
    };
    for (const auto& expected : cases) {
        auto* update = New<QuestRealTimeUpdatePackage>();
        update->quest = "win";
        update->currentAmount = expected.amount;
        update->ts = GameRules::Time(expected.time);
        EXPECT_EQ(player->UpdateDailyWeeklyQuestProgression(*update, 7), expected.isCompleted);
        EXPECT_EQ(std::exchange(listener->log, ""), expected.events) << expected.time;
    }

    const auto entries = player->GetDailyOrWeeklyQuestsThatPlayerCanProgress("weekly");
    ASSERT_EQ(entries.size(), 1u);
    EXPECT_EQ(entries[0].tiebreakerSortNumber, 1);
    EXPECT_EQ(entries[0].m_questState, QuestTierState::COMPLETED_NOT_CLAIMED);
    listener->log = "";
}

}  // namespace
}  // namespace Brindlemark::Data
