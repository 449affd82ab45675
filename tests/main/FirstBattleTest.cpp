/*
 * Plays the first start of a new installation, from the watched battle through the question for a
 * name to the lobby, and the starts of older accounts that must be spared the lessons. The
 * fixtures differ in what happens before the game runs: FirstBattle asks for lessons first, while
 * OldAccounts starts nothing, so that a test can change the kept player and then call
 * MainRoad::SetUp itself. From there on the tests act through m_player and read the running game's
 * own objects and statics.
 */
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "main/MainRoad.h"
#include "meta/battle/FtueMassBattleState.h"
#include "meta/player/ShopDataManager.h"
#include "meta/startup/StartUpPhases.h"
#include "meta/widgets/ResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/PersistentData.h"
#include "net/Realtime.h"

namespace Brindlemark {
namespace {

/// The very first start.
class FirstBattle : public MainRoad {
  protected:
    void SetUp() override {
        // This comes before the base class's SetUp, so that the game already finds the choice when
        // it starts.
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }
    static bool IsNext(FtueSteps step) { return GameManager::m_ftueManager->NextFtueStepIsThis(step); }
    /// Neither beyond the right edge nor beyond the upper one.
    static bool IsInSight(const UIComponent* component) {
        // The screen reaches from 0 to 1. A missing component gets a place at {1, 1}, which fails
        // both comparisons, so null counts as out of sight.
        const Rect place = component ? component->GetRectInScreenSpace() : Rect{1, 1, 0, 0};
        return place.x < 1 && place.y < 1;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstBattle, kAllScreensAndLobbies);

TEST_P(FirstBattle, IsWatchedAndThenThePlayerHasAName) {
    const Ref<FtueMassBattleState> battle = m_player.WaitForState<FtueMassBattleState>();
    m_player.WaitFor("Bubble");
    constexpr int kMost = 1495;  // units whose frames are measured
    EXPECT_LE(BrindlemarkUnitSystem::Get().m_singleUnits.Count(), kMost);
    TakePictureNow("first_battle_before");
    m_player.Tap("Bubble");
    // The picture is taken after tick 360, and the fight has to be over by tick 5400.
    m_player.WaitUntil([&] { return battle->m_ticks > 60 * 6; }, "the fight");
    TakePictureNow("first_battle_fight");
    for (const LobbyControl control : {LobbyControl::Settings, LobbyControl::Options})
        EXPECT_FALSE(IsInSight(Lobby()->Find(control))) << "nothing but the fight is seen";
    // A held finger must leave the time scale at 1. It is lifted again before the test goes on, so
    // that the later taps don't begin with a finger still down.
    Engine::Input::FingerDown(0, {800, 450});
    m_player.Wait(0.3);
    EXPECT_EQ(Main::m_timeScale, 1) << "this one is only watched";
    Engine::Input::FingerUp(0, {800, 450});
    m_player.WaitUntil([&] { return battle->m_ended; }, "the fight's end");
    EXPECT_LE(battle->m_ticks, 60 * 90);
    m_player.WaitFor("Bubble");
    TakePictureNow("first_battle_after");
    m_player.Tap("Bubble");
    m_player.WaitUntil([] { return IsNext(FtueSteps::giveName); }, "the question for a name");

    // The next step is giveName already, but two more bubbles have to be tapped away before the
    // field for the name appears.
    for (int i = 0; i < 2; ++i) {
        m_player.WaitFor("Bubble");
        m_player.Wait(0.5);
        EXPECT_FALSE(IsInSight(Lobby()->Components()->m_resourceBar)) << "there is nothing in it yet";
        m_player.Tap("Bubble");
    }
    m_player.WaitFor("Enter your name");
    TakePicture("popup_first_name");
    m_player.Wait(0.5);
    // The first name is refused on purpose. OK has to lead back to the same question, and the step
    // must not count as done until the second name is accepted.
    m_player.Type("Dunghead");
    m_player.Tap("Continue");
    m_player.WaitFor("Another name, please");
    TakePicture("popup_first_name_refused");
    m_player.Tap("OK");
    m_player.WaitFor("Enter your name");
    m_player.Wait(0.5);
    m_player.Type("Wilma");
    m_player.Tap("Continue");
    m_player.WaitUntil([] { return IsNext(FtueSteps::spinIntroduction); }, "the way into battle");
    EXPECT_EQ(Stored()->name, "Wilma");
    m_player.WaitFor("Bubble");
    TakePictureNow("first_lobby");
}

TEST_P(FirstBattle, IsLeftOutWithoutItsArmies) {
    // The wait begins before the manager exists, so its absence has to read as "not yet" rather
    // than be followed.
    const auto match = [] {
        return GameManager::m_ftueManager ? GameManager::m_ftueManager->m_firstMatchMeta : nullptr;
    };
    m_player.WaitUntil([&] { return match(); }, "the armies");
    // The groups have to go after the match has arrived and before a battle is begun with it.
    // Without them the next step is the name at once, and no BattleState is active.
    match()->levelB->level->unitGroupsOnSlide.Edit().clear();
    m_player.WaitUntil([] { return IsNext(FtueSteps::giveName); }, "the question for a name");
    m_player.WaitFor("Bubble");
    EXPECT_FALSE(TheGame().GetActiveStateOfType<BattleState>());
}

class FirstBattleOfTheDeaf : public FirstBattle {};
INSTANTIATE_TEST_SUITE_P(WideScreen, FirstBattleOfTheDeaf, kWide);

/// A firewall may let through all but the real-time connection.
TEST_P(FirstBattleOfTheDeaf, LetsTheShopGetReady) {
    m_player.WaitForState<LobbyBaseState>()->m_realtimeConnection->Disconnect();
    // If the shop were there already, the wait for it during the battle would prove nothing.
    ASSERT_FALSE(ShopDataManager::CurrentShopData());
    const Ref<FtueMassBattleState> battle = m_player.WaitForState<FtueMassBattleState>();
    m_player.WaitUntil([] { return ShopDataManager::IsShopDataAvailable(); }, "the shop");
    // The shop has to arrive while the fight still runs, not after it.
    EXPECT_FALSE(battle->m_ended);
}

/// Who has played since before there were lessons, and a server that has lost which of them they know.
class OldAccounts : public MainRoad {
  protected:
    // Nothing starts here, because Prepare has to change the player before the game reads it.
    void SetUp() override {}
    void Prepare(int rating, int best) {
        PreparePlayer([&](Data::PlayerData& player) {
            constexpr int kLast = 33;
            // Later steps stay: a list of 12, 33 and 40 becomes one of 40 alone.
            std::erase_if(player.ftueList, [](int step) { return step <= kLast; });
            player.mmr = rating;
            player.topRewardMmr = best;
            m_backup->playerId = player.playerId;
            m_backup->name = player.name;
        });
    }
    void ExpectPeace(int rating, int best) {
        Prepare(rating, best);
        MainRoad::SetUp();
        ExpectPeace();
    }
    void ExpectPeace() {
        WaitForHome();
        // That something doesn't appear can't be waited for, so the lessons get eight seconds in
        // which they could show themselves.
        m_player.Wait(8);
        EXPECT_TRUE(GameManager::m_ftueManager->IsFirstFtueCompleted());
        EXPECT_FALSE(m_player.Sees("Bubble") || m_player.Sees("Lesson points"));
        for (const char* control : {"Event tab", "Shop tab", "ACTION_SETTINGS", "ENTER_ARMY_EDIT_STATE"})
            EXPECT_TRUE(m_player.CanTouch(control)) << control;
    }

    const Ref<Corbeline::BackupData> m_backup = New<Corbeline::BackupData>();
};
INSTANTIATE_TEST_SUITE_P(WideScreen, OldAccounts, kWide);

TEST_P(OldAccounts, KeepTheirPeace) {
    ExpectPeace(90, 90);
}
TEST_P(OldAccounts, KeepTheirPeaceAfterLosses) {
    // The rating has fallen below the best one, so the two values disagree about how far this
    // player has come.
    ExpectPeace(240, 420);
}
/// Where new players would begin with lessons.
TEST_P(OldAccounts, KeepTheirPeaceInANewInstallation) {
    Prepare(240, 420);
    m_backup->lastLogin = DateTime::UtcNow();
    Installation::BeginWithLessons();
    MainRoad::SetUp();
    m_player.WaitForState<Corbeline::StartUpState>();
    // The backup has to be written during StartUpState. The next state, AuthenticatePlayerState,
    // is where its name is offered for a tap.
    Corbeline::PersistentData::SaveBackup(*m_backup);
    m_player.WaitForState<AuthenticatePlayerState>();
    m_player.Tap(m_backup->name);
    m_player.Tap("Confirm");
    ExpectPeace();
    EXPECT_EQ(Self().playerId, m_backup->playerId);
}

}  // namespace
}  // namespace Brindlemark
