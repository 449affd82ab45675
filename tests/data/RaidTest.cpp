#include "data/Raid.h"

#include <gtest/gtest.h>

#include "base/Numbers.h"

using namespace Brindlemark::Data;

namespace {

DateTime Utc(int day, int hour, int minute = 0, int second = 0) {  // 1 January 2024 was a Monday
    return {2024, 1, day, hour, minute, second};
}

TeamRaidData::ParticipationData* Member(int64_t lifeDamage, int64_t damage, int tries = 1) {
    auto* member = New<TeamRaidData::ParticipationData>();
    member->lifeDamage = lifeDamage;
    member->damage = damage;
    member->tries = tries;
    return member;
}

/// A clan's raid against a boss with so many hearts.
RaidData* ClanRaid(int hearts) {
    auto* raid = New<RaidData>();
    raid->raid = New<Raid>();
    raid->teamRaid = New<TeamRaidData>();
    raid->teamRaid->healthPool = hearts;
    raid->raidEncounter = New<RaidEncounterData>();
    return raid;
}

/// "tier player" for each place.
std::string BoardOf(const RaidState& raid, RaidBoard board = RaidBoard::Damage) {
    std::string text;
    for (const RaidBoardEntry& entry : raid.GetLeaderboardEntries(board))
        text += (text.empty() ? "" : ", ") + IntText(entry.tier) + " " + entry.playerId;
    return text;
}

}  // namespace

TEST(RaidRules, KnowStarRatings) {
    RaidConfig rules;
    rules.ratingThresholds = {100, 200, 300};
    rules.rewardRanks = {5, 6, 7};
    const struct {
        int score, stars;
        float toNext;
    } cases[] = {{0, 0, 0},      {50, 0, 0.5f},  {99, 0, 0.99f}, {100, 1, 0},
                 {150, 1, 0.5f}, {250, 2, 0.5f}, {300, 3, 1},    {1000, 3, 1}};
    for (const auto& c : cases) {
        EXPECT_EQ(rules.GetStarRatingForRaidScore(c.score), c.stars) << c.score;
        EXPECT_FLOAT_EQ(rules.GetRaidScoreRatioToNextStarRankThreshold(c.score), c.toNext) << c.score;
    }
    EXPECT_EQ(rules.GetRewardRank(0), 5);
    EXPECT_EQ(rules.GetRewardRank(9), 7);
    EXPECT_EQ(rules.GetRaidScoreThresholdForStarRating(2), 200);
    EXPECT_EQ(rules.GetModifierScaleValue(0, 1), 0);
    rules.modifierScaling = New<RaidBattleModifierScalingConfig>();
    rules.modifierScaling->tier2 = {1.5f, 2};
    EXPECT_EQ(rules.GetModifierScaleValue(1, 7), 2);
    EXPECT_EQ(rules.GetModifierScaleValue(3, 1), 0);
    EXPECT_EQ(RaidConfig().GetRewardRank(3), 0);
}

TEST(RaidRules, TellWhenTheNextRaidBegins) {
    RaidConfig rules;
    EXPECT_EQ(rules.GetNextRaidStartDateTime(Utc(3, 4)), Utc(3, 4));
    rules.raidStartDays = {1, 4};
    rules.raidStartOffsetMinute = 600;
    const struct {
        DateTime now, next;
    } cases[] = {{Utc(7, 12), Utc(8, 10)},
                 {Utc(8, 9, 59), Utc(8, 10)},
                 {Utc(8, 10, 0, 30), Utc(8, 10)},
                 {Utc(8, 10, 1), Utc(11, 10)}};
    for (const auto& c : cases)
        EXPECT_EQ(rules.GetNextRaidStartDateTime(c.now.ToLocal()), c.next) << c.now.Format("dd HH:mm:ss");
    rules.raidStartDays = {1};
    EXPECT_EQ(rules.GetNextRaidStartDateTime(Utc(8, 11)), Utc(15, 10));
}

TEST(RaidState, ClosesBeforeItEnds) {
    RaidData* raid = ClanRaid(4);
    RaidConfig rules;
    rules.raidStartDays = {3};
    raid->raid->battleDurationSeconds = 90;
    raid->raidEncounter->start = Utc(1, 0);
    raid->raidEncounter->end = Utc(2, 20);
    EXPECT_EQ(raid->BattleLock(), Utc(2, 19, 58, 15));
    EXPECT_EQ(raid->NextRaid(rules, Utc(1, 0)), Utc(1, 0));
    EXPECT_EQ(raid->NextRaid(rules, Utc(1, 1)), Utc(3, 0));
}

TEST(RaidState, CountsTheBestBattles) {
    TeamRaidData::ParticipationData member;
    member.damage = 7;
    EXPECT_EQ(member.GetTotalDamage(), 7);
    EXPECT_EQ(member.GetBestDamage(), 0);
    for (const double damage : {300.9, 500.0, 400.0})
        member.AddDamage(damage);
    EXPECT_EQ(*member.damages, (std::vector<int64_t>{500, 400, 300}));
    EXPECT_EQ(member.GetTotalDamage(), 1200);
    for (int i = 0; i < 8; ++i)
        member.AddDamage(1000);
    EXPECT_EQ(member.GetTotalDamage(), 8 * 1000 + 500 + 400);
}

TEST(RaidState, RanksAClanByHeartsAndThenByDamage) {
    RaidData* raid = ClanRaid(100);
    auto& members = raid->teamRaid->participants;
    members = {{"idle", Member(9, 9, 0)}, {"weak", Member(0, 900)},   {"one", Member(1, 10)},
               {"b", Member(5, 700)},     {"strong", Member(8, 100)}, {"a", Member(5, 900)}};
    EXPECT_EQ(BoardOf(*raid), "1 a, 1 b, 1 strong, 5 weak, 5 one");
    EXPECT_EQ(raid->GetPosition("b"), 2);
    EXPECT_EQ(raid->GetPosition("idle"), 0);
    EXPECT_EQ(raid->GetRewardTier("idle"), 5);

    const auto reward = [](int threshold) {
        auto* data = New<RaidEncounterData::RewardData>();
        data->damageThreshold = threshold;
        return data;
    };
    raid->raidEncounter->raidRewards = {
        {"sPlusTier", reward(80)}, {"sTier", reward(20)}, {"aTier", reward(45)}, {"cTier", reward(10)}};
    EXPECT_EQ(BoardOf(*raid), "1 strong, 2 a, 2 b, 5 one");  // B takes 3 hearts by the rules
    EXPECT_EQ(raid->GetRewardTier("weak"), 5);
    raid->teamRaid->healthPool = 30;
    EXPECT_EQ(raid->LifeDamageRequirement(raid->Tiers()[2]), 2);
}

TEST(RaidState, DealsOutPlacesOfTheWorldsRaid) {
    auto* raid = New<GlobalRaidData>();
    raid->playerRaid = New<PlayerRaidData>();
    for (int i = 0; i < 131; ++i) {
        auto* results = New<PlayerRaidData::ResultsData>();
        results->tries = i != 1;
        raid->playerRaid->participants.Set(IntText(i), results);
    }
    std::string firstOfTiers;
    int tier = 0, place = 0;
    for (const RaidBoardEntry& entry : raid->GetLeaderboardEntries()) {
        ++place;
        if (entry.tier != tier) firstOfTiers += IntText(place) + " ";
        tier = entry.tier;
    }
    EXPECT_EQ(firstOfTiers, "1 2 3 4 6 11 21 36 61 91 126 ");
    EXPECT_EQ(raid->GetRewardTier("2"), 2);  // who has not fought takes no place
    EXPECT_EQ(raid->GetRewardTier("?"), 11);
    EXPECT_EQ(raid->GetRewardTier("2", RaidBoard::Tries), 11);
}

TEST(RaidState, ChoosesTheChestsOfTheWorldsRaid) {
    auto* raid = New<GlobalRaidData>();
    raid->playerRaid = New<PlayerRaidData>();
    raid->raidEncounter = New<GlobalRaidEncounterData>();
    raid->raidEncounter->bossLife = 2;
    for (const auto& [list, count] :
         {std::pair("damage", 10), std::pair("tries", 10), std::pair("common", 1)}) {
        auto& rewards = raid->raidEncounter->raidRewards[list];
        for (int i = 0; i < count; ++i) {
            auto* reward = New<GlobalRaidEncounterData::RewardData>();
            reward->WinTier = std::string(list) + " won " + IntText(i);
            reward->LooseTier = std::string(list) + " lost " + IntText(i);
            rewards.emplace_back(reward);
        }
    }
    const auto rewards = [&] {
        std::string text;
        for (const GlobalRaidReward& reward : raid->RewardsOf("me"))
            text += "[" + std::string(reward.source) + " " + reward.chest + "]";
        return text;
    };
    const auto takePart = [](PlayerRaidData::Leaderboard& board) {
        board["me"] = New<PlayerRaidData::ResultsData>();
        board["me"]->tries = 1;
    };
    EXPECT_EQ(rewards(), "[CR common lost 0][ ]");
    takePart(raid->playerRaid->topTries);
    EXPECT_EQ(rewards(), "[CR common lost 0][AL tries lost 0]");
    takePart(raid->playerRaid->participants);
    raid->raidEncounter->bossLifeDamage = 2;
    EXPECT_EQ(rewards(), "[DL damage won 0][AL tries won 0]");
    raid->playerRaid->topTries.Clear();
    EXPECT_EQ(rewards(), "[DL damage won 0][CR common won 0]");
}

TEST(RaidState, TakesOnlyNewerStatesOfTheSameRun) {
    TeamRaidData* run = New<TeamRaidData>();
    run->participants = {{"a", Member(1, 1)}, {"b", Member(1, 1)}};
    run->healthPoolDamage = 2;
    const auto update = [&](int damage, std::string clan) {
        TeamRaidData* newer = New<TeamRaidData>();
        newer->healthPoolDamage = damage;
        newer->teamId = std::move(clan);
        newer->participants = {{"b", Member(2, 2)}, {"c", Member(1, 1)}};
        run->UpdateData(*newer);
        return IntText(run->healthPoolDamage) + " " + IntText(run->participants.Count());
    };
    EXPECT_EQ(update(1, ""), "2 2");
    EXPECT_EQ(update(5, "other"), "2 2");
    EXPECT_EQ(update(3, ""), "3 3");
    EXPECT_EQ(run->GetParticipationData("b")->lifeDamage, 2);
}

TEST(RaidState, BearsDamagedData) {
    RaidData* raid = ClanRaid(0);
    RaidConfig rules;
    raid->teamRaid->starRating = -2'000'000'000;
    raid->teamRaid->participants = {{"a", Member(1, 1)}, {"none", nullptr}};
    raid->teamRaid->participants["a"]->accumulatedArmorDamage = 5;
    raid->raidEncounter->modifiers = {"x", "y"};
    raid->CutModifiers(rules);
    EXPECT_EQ(raid->raidEncounter->modifiers.size(), 2u);
    rules.modifierCount = {1, 2};
    raid->CutModifiers(rules);
    EXPECT_EQ(raid->raidEncounter->modifiers, std::vector<std::string>{"x"});
    EXPECT_EQ(raid->ArmorLeft("a"), 0);
    EXPECT_EQ(raid->ArmorLeft("none"), 1);
    EXPECT_TRUE(raid->BossHasBeenDefeated());
    EXPECT_EQ(BoardOf(*raid), "4 a");
    EXPECT_EQ(BoardOf(*New<RaidData>()), "");
    EXPECT_EQ(New<GlobalRaidData>()->RewardsOf("me")[0].chest, "");
}
