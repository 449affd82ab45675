/*
 * Plays skirmish events through the lobby's screens and checks waves, rewards, the popup after a
 * loss and battles whose event ends meanwhile. The fixture prepares the account before the game is
 * set up; a test then waits for home, lets Begin open the event and start a battle, and returns by
 * GoHome. Progress is read from EventConfigDataLoader, or from the stored account.
 */
#include "common/FtueManager.h"
#include "data/Events.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "main/MainRoad.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/SkirmishBattleState.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/player/EventConfigDataLoader.h"
#include "net/LoginGame.h"

namespace Brindlemark {
namespace {

class SkirmishBattles : public MainRoad {
  protected:
    static constexpr int kInvitation = static_cast<int>(FtueSteps::discordPopup);

    void SetUp() override {
        // Opponents are as strong as the ranked army, which is weaker than that for skirmishes here.
        PreparePlayer([](Data::PlayerData& player) {
            for (const Ref<Data::InventoryUnit>& unit : player.resources->units)
                unit->unitLevel = 30;
            player.mmr = 250;
            player.rank = 3;
            // The test of the invitation waits for this step to come back, so it must be missing
            // at first.
            std::erase(player.ftueList, kInvitation);
        });
        MainRoad::SetUp();
    }
    // Needs the lobby, so call WaitForHome first. The day is passed on as given, even a wrong one.
    void Begin(int day) {
        GoToEvents();
        m_player.Tap("Event skirmish");
        m_player.WaitForState<MenuSkirmishState>();
        m_player.Wait(2);
        Lobby()->CallAction(ModeBattles::ACTION_START_SKIRMISH, day);
    }
    void GoHome() {
        const auto isOver = [&] {
            LookAtRewards();
            return Lobby()->Overlay();
        };
        m_player.WaitUntil(isOver, "the lobby");
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, SkirmishBattles, kAllScreensAndLobbies);

TEST_P(SkirmishBattles, ShowTheirWavesAndWhatBecameOfThem) {
    WaitForHome();
    Begin(EventConfigDataLoader::Skirmish()->CurrentDay());
    const auto* battle = m_player.WaitForState<SkirmishBattleState>();
    m_player.Wait(0.6);
    TakePictureNow("skirmish_1_entry");
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the battle");
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::RESULTS; }, "the end of the wave");
    m_player.Wait(4);
    TakePicture("skirmish_2_result");
    const int day = EventConfigDataLoader::Skirmish()->CurrentDay();
    const UIComponent* rewards = m_player.WaitFor("Skirmish rewards");
    m_player.Wait(3);
    const UIComponent &days = *rewards->m_childs[1], &last = *rewards->m_childs.back();
    // Sets the right edge of the days against nearly the left edge of the last child. Taking 0.45
    // of its width, not half, allows a small overlap: at x 500 and a width of 200, the days must
    // end before 410 instead of 400.
    EXPECT_LT(days.m_TC->transform->Position().x + days.GetActualWidth() / 2,
              last.m_TC->transform->Position().x - 0.45f * last.GetActualWidth())
        << "it covers a day";
    TakePicture("skirmish_3_rewards");
    GoHome();
    EXPECT_EQ(EventConfigDataLoader::Skirmish()->completedChallenges, std::vector{day})
        << "after three waves";
}

TEST_P(SkirmishBattles, InviteLosersToTheCommunityOnce) {
    // Expects a battle already started and ends in the skirmish menu, from which another can
    // follow.
    const auto lose = [this] {
        const auto* battle = m_player.WaitForState<SkirmishBattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        // Gathers the army before anyone dies, as a death could change m_singleUnits during the
        // loop; the Refs hold the units.
        std::vector<Ref<Unit>> own;
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (Unit* unit : units)
            if (!unit->m_enemy) own.emplace_back(unit);
        for (const Ref<Unit>& unit : own)
            unit->Die(nullptr, DamageType::Undefined, false, false, false);
        m_player.WaitFor("Tap to go on");
        GoHome();
        m_player.WaitForState<MenuSkirmishState>();
        m_player.Wait(2);
    };
    WaitForHome();
    const int day = EventConfigDataLoader::Skirmish()->CurrentDay();
    Begin(day);
    lose();
    m_player.WaitFor("Join them");
    TakePicture("popup_skirmish_invitation");
    m_player.Tap("All right");
    // Exactly one entry: a step stored twice would keep this waiting just as a missing one does.
    m_player.WaitUntil([] { return std::ranges::count(Stored()->ftueList, kInvitation) == 1; },
                       "the server to know");
    Lobby()->CallAction(ModeBattles::ACTION_START_SKIRMISH, day);
    lose();
    m_player.Tap("Leave event");
    m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<MenuSkirmishState>(); }, "the way out");
}

TEST_P(SkirmishBattles, LeadHomeWhenTheirDayHasPassed) {
    WaitForHome();
    // Tomorrow's number makes the day a wrong one without a wait for the date to change.
    Begin(EventConfigDataLoader::Skirmish()->CurrentDay() + 1);
    m_player.WaitForState<SkirmishBattleState>();
    m_player.Tap("OK");
    m_player.WaitFor("This skirmish is over");
    WaitForHome();
}

class EndingSkirmishes : public SkirmishBattles {};

INSTANTIATE_TEST_SUITE_P(Screens, EndingSkirmishes, kWide);

TEST_P(EndingSkirmishes, LetTheirLastBattlesBeFought) {
    WaitForHome();
    Begin(EventConfigDataLoader::Skirmish()->CurrentDay());
    const auto* battle = m_player.WaitForState<SkirmishBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the battle");
    // The event data is reset in mid-battle, so what the battle brought is looked up in the
    // backend's account below, not in the loader.
    EventConfigDataLoader::ResetData(Data::EventTypeBl::skirmish);
    ASSERT_TRUE(Corbeline::LoginGame::Current().PutOffRestart());  // its season has ended, too
    GoHome();
    EXPECT_EQ(Backend::ReadAccount()->skirmish->completedChallenges.size(), 1u) << "after three waves";
    m_player.WaitFor("A new season!");
}

TEST_P(EndingSkirmishes, CountTheirLastBattlesForThemselves) {
    WaitForHome();
    Begin(EventConfigDataLoader::Skirmish()->CurrentDay());
    const auto* battle = m_player.WaitForState<SkirmishBattleState>();
    m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the battle");
    // A deep copy, so that raising the identifier leaves the running event as it is. A battle
    // begun under the old identifier must not be counted in the new event's list.
    const Ref next = EventConfigDataLoader::Skirmish()->DeepCopy<Data::SkirmishEventDataObject>();
    ++next->identifier;
    EventConfigDataLoader::SetUpdatedData(next);
    GoHome();
    EXPECT_TRUE(next->completedChallenges.empty());
}

}  // namespace
}  // namespace Brindlemark
