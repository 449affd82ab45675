#include "app/GameManager.h"
#include "data/Raid.h"
#include "main/MainRoad.h"
#include "meta/events/EventSlot.h"
#include "meta/events/MenuEventsState.h"
#include "meta/raids/BossBanner.h"
#include "meta/raids/Elixirs.h"
#include "meta/raids/RaidBattleState.h"
#include "meta/raids/RaidTab.h"
#include "meta/raids/RaidView.h"

namespace Brindlemark {
namespace {

constexpr int64_t kHour = 3'600'000;

/// A player in the middle of the world's raid.
class WorldRaid : public MainRoad {
  protected:
    void SetUp() override {
        PrepareWorld([](Backend::World& world) {
            world.player->rank = 6;
            world.player->mmr = 900;
            world.worldRaid = New<Backend::RaidProgress>();
            const int64_t now = DateTime::UtcNow().ToUnixMilliseconds();
            world.worldRaid->start = now - kHour;
            world.worldRaid->end = now + 5 * kHour;
            world.worldRaid->starRating = 1;
            world.worldRaid->results->playerId = world.player->playerId;
            // One more battle breaks the armour.
            world.worldRaid->results->tries = 1;
            world.worldRaid->results->accumulatedArmorDamage = 29'500;
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(1);
    }

    Ref<RaidScreen> Open() {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::GRB});
        m_player.WaitForState<MenuEventsState>();
        m_player.Wait(1);
        m_player.WaitForState<MenuEventsState>()->OpenEvent(GameMode::GRB);
        return m_player.WaitForState<GlobalRaidBossMenuSubState>();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, WorldRaid, kAllScreens);

TEST_P(WorldRaid, IsFoughtFromTheEvents) {
    const Ref<RaidScreen> screen = Open();
    m_player.Wait(0.6);
    TakePictureNow("raid_arrival");
    m_player.WaitFor("To battle!");
    TakePictureNow("raid_boss_new");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_EQ(screen->Status(), RaidStatus::RUNNING);
    TakePicture("raid_menu");

    m_player.Tap("Elixir 1");
    TakePicture("raid_elixirs");
    m_player.Tap("elixir_power");
    m_player.Tap("Take along");
    TakePicture("raid_elixirs_taken");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);

    const int rations = RaidKind::Of(GameMode::GRB).Rations(*Self().resources);
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const Ref<RaidBattleState> battle = m_player.WaitForState<RaidBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the fight");
    TakePictureNow("raid_battle_begins");
    m_player.WaitUntil([&] { return battle->HasTakenHeart(); }, "the bolt");
    m_player.Wait(0.8);
    TakePictureNow("raid_bolt");
    m_player.Wait(1);
    TakePictureNow("raid_heart");
    DefeatOpponent();
    m_player.WaitUntil([&] { return battle->m_ended && battle->IsResultKnown(); }, "the result");
    m_player.Wait(5);
    TakePicture("raid_result");

    EXPECT_EQ(RaidKind::Of(GameMode::GRB).Rations(*Self().resources), rations - 1);
    const Data::RaidParticipation* own = Self().globalRaidData->Own(Self().playerId);
    EXPECT_EQ(own->tries, 2);
    EXPECT_EQ(own->lifeDamage, 1);
    EXPECT_EQ(own->GetTotalDamage(), battle->Damage());
    m_player.TapAt({30, 300});
    const Ref<RaidScreen> again = m_player.WaitForState<GlobalRaidBossMenuSubState>();
    m_player.Wait(1);
    TakePicture("raid_menu_again");
    EXPECT_EQ(again->Status(), RaidStatus::RUNNING);
}

}  // namespace
}  // namespace Brindlemark
