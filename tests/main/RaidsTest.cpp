#include "app/GameManager.h"
#include "data/Raid.h"
#include "data/Rations.h"
#include "main/MainRoad.h"
#include "meta/clans/ClanState.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidOverview.h"
#include "meta/raids/RaidTab.h"
#include "meta/raids/RaidView.h"
#include "meta/raids/WatchedRaid.h"

namespace Brindlemark {
namespace {

constexpr int64_t kHour = 3'600'000;

/// A player in the middle of both raids, whose clan is called for one of them.
class Raids : public MainRoad {
  protected:
    void SetUp() override {
        PrepareWorld([this](Backend::World& world) {
            if (!m_hasRations) {
                Data::EtherealRations& rations = *world.player->resources->etherealRations;
                rations.amount = 0;
                rations.dt = DateTime::UtcNow();
            }
            world.player->rank = 6;
            world.player->mmr = 900;
            world.player->resources->coins = 100'000;
        });
        const std::string clan = PrepareClan();
        {
            const Backend::KeptWorld world;
            world->worldRaid = InRaid(*world, "", 59'500);
            world->clanRaid = InRaid(*world, clan, 65'500);
        }
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
    }

    /// It began an hour ago, and one more battle breaks the armour.
    Backend::RaidProgress* InRaid(const Backend::World& world, const std::string& clan, float armor) const {
        auto* raid = New<Backend::RaidProgress>();
        const int64_t now = DateTime::UtcNow().ToUnixMilliseconds();
        raid->clan = clan;
        raid->start = now - kHour;
        raid->end = now + m_timeLeft;
        raid->starRating = 1;
        raid->results->playerId = world.player->playerId;
        raid->results->tries = 1;
        raid->results->accumulatedArmorDamage = armor;
        return raid;
    }
    Ref<RaidScreen> Open(GameMode mode) {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
        return m_player.WaitForState<RaidScreen>();
    }
    void Fight(GameMode mode);
    int64_t m_timeLeft = 5 * kHour;
    bool m_hasRations = true;
};
INSTANTIATE_TEST_SUITE_P(Screens, Raids, kAllScreensAndLobbies);

TEST_P(Raids, OfTheWorldAreFought) {
    Fight(GameMode::GRB);
}
TEST_P(Raids, OfClansAreFought) {
    Fight(GameMode::PVE);
}

void Raids::Fight(GameMode mode) {
    const RaidKind& kind = RaidKind::Of(mode);
    const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
    const Ref<RaidScreen> screen = Open(mode);
    m_player.Wait(0.6);
    TakePictureNow(name + "arrival");
    m_player.WaitFor("To battle!");
    TakePictureNow(name + "boss_new");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_EQ(screen->Status(), RaidStatus::RUNNING);
    TakePicture(name + "menu");

    const char* overview = mode == GameMode::PVE ? "ACTION_ENTER_RAID_REWARDS_OVERVIEW"
                                                 : "ACTION_ENTER_GLOBALRAID_REWARDS_OVERVIEW";
    m_player.Tap(overview);
    m_player.WaitForState<RaidOverviewState>();
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor("Elixir 1");
    if (mode == GameMode::GRB) {
        m_player.Tap("ACTION_TOP_GRB_CLAN_BUTTON");
        m_player.WaitForState<ClanState>()->Close();
        m_player.Wait(1);
    }
    m_player.Tap("Elixir 1");
    TakePicture(name + "elixirs");
    m_player.Tap("elixir_power");
    m_player.Tap("Take along");
    TakePicture(name + "elixirs_taken");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);

    const int rations = kind.Rations(*Self().resources);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the fight");
    TakePictureNow(name + "battle_begins");
    m_player.WaitUntil([&] { return battle->HasTakenHeart(); }, "the bolt");
    m_player.Wait(0.8);
    TakePictureNow(name + "bolt");
    m_player.Wait(1);
    TakePictureNow(name + "heart");
    DefeatOpponent();
    m_player.WaitUntil([&] { return battle->m_ended && battle->IsResultKnown(); }, "the result");
    m_player.Wait(5);
    TakePicture(name + "result");

    EXPECT_EQ(kind.Rations(*Self().resources), rations - 1);
    const Data::RaidParticipation* own = kind.State(Self())->Own(Self().playerId);
    EXPECT_EQ(own->tries, 2);
    EXPECT_EQ(own->lifeDamage, 1);
    EXPECT_EQ(own->GetTotalDamage(), battle->Damage());
    m_player.TapAt({30, 300});
    const Ref<RaidScreen> again = m_player.WaitForState<RaidScreen>();
    m_player.Wait(1);
    TakePicture(name + "menu_again");
    EXPECT_EQ(again->Status(), RaidStatus::RUNNING);
}

/// The clan's mates can be seen fighting its boss.
TEST_P(Raids, AreWatched) {
    const Ref<ExhibitionRaidBattleDataObject> battle = New<ExhibitionRaidBattleDataObject>();
    ExhibitionBattleDataObject::GetExhibitionBattle(
        "Rurik", "The Hollow Crown",
        {Lobby(), [held = battle](ExhibitionBattleDataObject* others) { held->opponent = others->left; }});
    m_player.WaitUntil([&] { return battle->opponent; }, "the army");
    battle->raidData = Self().raidData->DeepCopy<Data::RaidData>();
    battle->starRating = 1;
    const int rations = RaidKind::Of(GameMode::PVE).Rations(*Self().resources);
    GoToCamp();
    m_player.Wait(1);
    Lobby()->m_modeBattles->Invite(battle);
    const auto* fight = m_player.WaitForState<ExhibitionRaidBattleState>();
    WaitFor(fight, BattleSubState::BATTLE);
    m_player.WaitUntil([&] { return fight->Damage() > 0; }, "damage");
    TakePicture("raid_watched");
    EXPECT_TRUE(m_player.Sees("Rurik"));
    DefeatOpponent();
    WaitFor(fight, BattleSubState::RESULTS);
    m_player.Wait(1);
    m_player.Tap("Way home");
    WaitForHome();
    EXPECT_EQ(RaidKind::Of(GameMode::PVE).Rations(*Self().resources), rations);
    EXPECT_EQ(Self().name, "Ada");
}

/// All rations are gone.
class HungryRaids : public Raids {
  protected:
    HungryRaids() { m_hasRations = false; }
};
INSTANTIATE_TEST_SUITE_P(Screens, HungryRaids, kAllScreens);

TEST_P(HungryRaids, WaitForRations) {
    const RaidKind& kind = RaidKind::Of(GameMode::GRB);
    Open(GameMode::GRB);
    m_player.WaitFor("To battle!");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    TakePicture("world_raid_no_rations");
    EXPECT_FALSE(m_player.Sees("SCROLL CANVAS"));
    // The device has one, and can flick at once; its server knows better. There is a way home, and no battle.
    Self().resources->IncrementCurrency(Data::PlayerResources::RESOURCE_ETHEREAL_RATION, 1);
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitForState<RaidBattleState>();
    m_player.WaitForState<RaidScreen>();
    EXPECT_EQ(kind.State(Self())->Own(Self().playerId)->tries, 1);
}

/// The player has fought in both, and comes back after their end.
class EndedRaids : public Raids {
  protected:
    EndedRaids() { m_timeLeft = -1000; }
    void TakeReward(GameMode mode) {
        const RaidKind& kind = RaidKind::Of(mode);
        const std::string name = mode == GameMode::PVE ? "clan_raid_" : "world_raid_";
        const Ref<RaidScreen> screen = Open(mode);
        m_player.Wait(1);
        TakePictureNow(name + "end");
        m_player.WaitUntil([&] { return screen->Status() == RaidStatus::CLAIM_REWARD; }, "the chest");
        m_player.Wait(1);
        TakePicture(name + "chest");
        const int coins = Self().resources->coins;
        m_player.Tap("Open");
        m_player.WaitFor("Reward screen");
        m_player.WaitUntil(
            [&] {
                LookAtRewards();
                return !m_player.Sees("Reward screen");
            },
            "the raid");
        EXPECT_GT(Self().resources->coins, coins);
        EXPECT_TRUE(kind.Unclaimed(Self()).empty());
        m_player.WaitUntil([&] { return screen->Status() != RaidStatus::LOADING; }, "the next raid");
        EXPECT_NE(screen->Status(), RaidStatus::CLAIM_REWARD);
        m_player.Wait(1);
        TakePicture(name + "next");
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, EndedRaids, kAllScreensAndLobbies);

TEST_P(EndedRaids, OfTheWorldGiveAChest) {
    TakeReward(GameMode::GRB);
}
TEST_P(EndedRaids, OfClansGiveAChest) {
    TakeReward(GameMode::PVE);
}

}  // namespace
}  // namespace Brindlemark
