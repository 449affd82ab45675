/*
 * Starts battles that aren't the player's own, a friendly match or an exhibition between two
 * others, and checks that they leave no trace. LookAround records the account, army, camera and
 * texts of the lobby before and after, and ExpectSame compares the two records. In between, a test
 * starts the battle through the lobby's m_modeBattles and ends it with LeaveWithATouch. Matches
 * that can't take place have to lead back to the same lobby with a message.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "common/Actions.h"
#include "common/GameManager.h"
#include "data/RealTime.h"
#include "framework/CameraS.h"
#include "framework/EventS.h"
#include "main/MainRoad.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/battle/ModeBattles.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/clans/ClanState.h"
#include "meta/field/BackgroundManager.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SettingsState.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/UIMenuComponents.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

class WatchedBattles : public MainRoad {
  protected:
    /// The camp gathers no gold, or the screen would change by itself.
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.goldPoolLeft = 0; });
        MainRoad::SetUp();
    }
    // A record of plain values, with the account and army as JSON, so nothing in it can change
    // along with the game.
    struct Home {
        std::string account, army;
        float view = 0;
        Vector3 camera, field;
        std::vector<std::string> screen;
    };
    // Exact except for the field, which may come to rest up to 0.01 away from where it was.
    static void ExpectSame(const Home& after, const Home& before) {
        EXPECT_EQ(after.account, before.account);
        EXPECT_EQ(after.army, before.army);
        EXPECT_EQ(after.view, before.view);
        EXPECT_TRUE(after.camera == before.camera);
        EXPECT_LT(glm::distance(after.field, before.field), 0.01f);
        EXPECT_EQ(after.screen, before.screen);
    }
    /// All that such a battle must not change.
    Home LookAround() {
        // Waits for the lobby and then four seconds more, so that movements and passing messages
        // don't get into the record.
        m_player.WaitForState<MenuBattleState>();
        m_player.Wait(4);
        // The groups are joined in the order of the list, so a changed order counts as a
        // difference too.
        std::string army;
        for (const Ref<UnitGroupLevelInfo>& group : Lobby()->m_currentLevel->GetSlimUnits())
            army += group->ToJSON();
        const auto account = Backend::ReadAccount();
        // The server may invite the player to another one meanwhile, and notes when.
        account->reminded = {};
        // Set to zero in both records, since times would differ even if nothing else did.
        account->changedAt = account->player->resources->epochMs = 0;
        // Filled by position: the values must stand in the order of the members of Home.
        return {account->ToJSON(),
                army,
                CameraS::m_mainCamera->m_size,
                CameraS::m_mainCameraRotateTC->transform->Position(),
                Lobby()->m_backgroundManager->m_leftSlideTC->transform->Position(),
                m_player.Texts()};
    }
    /// In view is another one than that which others meet.
    void LookAtAnotherArmy() {
        // Has to run before LookAround, which would otherwise record the first army. The slot is
        // changed before saving, so that the save finds the new one in view.
        m_player.WaitForState<MenuBattleState>();
        ArmySlotLevelManager& armies = *Lobby()->m_inventory->m_armySlots;
        armies.ChangeArmySlotIndex(1);
        armies.SaveCurrentLevel(false);
    }
    // Although autoplay is on, the result must stay until somebody taps. The switch is static, so
    // it is turned off again here and doesn't reach into later battles.
    void LeaveWithATouch(const BattleState* battle, const char* result) {
        GameManager::EnableAutoplay();  // which is for others
        DefeatOpponent();
        WaitFor(battle, BattleSubState::RESULTS);
        m_player.WaitFor("Tap to go on");
        EXPECT_TRUE(m_player.Sees(result));
        GameManager::DisableAutoplay();
        m_player.Wait(1);
        TakePicture("watched_end");
        m_player.Tap("Way home");
    }
    /// Neither in the clan nor in the profile, nor does somebody else wear the player's clan.
    void ExpectNobodyTakenForThePlayer(const BattleState& battle) {
        EXPECT_FALSE(m_player.CanTouch(Lobby()->Find(LobbyControl::Clan)));
        for (const char* action : {ClanState::ACTION_OPEN, Actions::ACTION_OWN_PLAYER_BANNER_SELECTED}) {
            Lobby()->CallAction(action);  // as a message over the battle does
            m_player.Wait(0.5);
            EXPECT_FALSE(TheGame().GetActiveStateOfType<ClanState>());
            EXPECT_FALSE(UIFramedPopup::IsAnyOpen()) << action;
        }
        // Announces a new clan for the player. The banner in the battle must go on showing the
        // left fighter.
        EventS::SendEvent(UICPlayerBanner::EVENT_SOURCE, UICPlayerBanner::EVENT_PLAYER_CLAN_BANNER_CHANGED);
        m_player.Wait(0.1);
        EXPECT_EQ(battle.m_menu->m_menuUIComponents->m_playerBanner->m_banner->m_playerProfileData->name,
                  "Rurik");
    }
    void Invite(const char* left, const char* right) {
        // The callback writes to this local variable, so Invite mustn't return before it has run.
        // WaitUntil sees to that.
        bool isInvited = false;
        ExhibitionBattleDataObject::GetExhibitionBattle(left, right,
                                                        {Lobby(), [&](ExhibitionBattleDataObject* battle) {
                                                             isInvited = true;
                                                             Lobby()->m_modeBattles->Invite(battle);
                                                         }});
        m_player.WaitUntil([&] { return isInvited; }, "the armies");
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, WatchedBattles, kAllScreens);

TEST_P(WatchedBattles, LetThePlayerTryTheArmyOnALargerFieldAndChangeNothing) {
    LookAtAnotherArmy();
    const Home before = LookAround();
    ASSERT_TRUE(Lobby()->m_modeBattles->MayWatchBattles());
    Lobby()->m_modeBattles->StartFriendlyMatch("The Hollow Crown");
    const auto* battle = m_player.WaitForState<FriendlyMatchBattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    // The width follows the opponent's rank and not the player's.
    EXPECT_EQ(BattleFight::m_areaWidth,
              BrindlemarkLevel::LayerWidthByRank(static_cast<float>(battle->m_opponentProfile->rank)));
    // If the lobby's view were 10, the battle's would have to exceed 13.
    EXPECT_GT(CameraS::m_mainCamera->m_size, before.view * 1.3f);
    TakePicture("watched_friendly");
    EXPECT_TRUE(m_player.CanTouch(Lobby()->Find(LobbyControl::Clan)));
    // A touch in the middle of the field must neither end the battle nor change its state.
    m_player.TapAt({m_screenWidth / 2, m_screenHeight / 3});
    m_player.Wait(0.5);
    ASSERT_EQ(battle->m_subState, BattleSubState::BATTLE);
    LeaveWithATouch(battle, "VICTORY");
    const Home after = LookAround();
    TakePicture("watched_home");
    ExpectSame(after, before);
}

TEST_P(WatchedBattles, ShowOthersOnceTheLobbyIsFree) {
    LookAtAnotherArmy();
    // Read once the other army is in view, to be compared after the login further down.
    const std::string army = Stored()->activeArmy;
    const Home before = LookAround();
    Lobby()->CallAction("ACTION_SETTINGS");
    m_player.WaitForState<SettingsState>();
    Invite("Rurik", "The Hollow Crown");
    // The invitation has arrived, but the settings are open. They must still be there after four
    // seconds, and only closing them lets the battle begin.
    m_player.Wait(4);
    m_player.WaitForState<SettingsState>()->CallAction("Back");
    const auto* battle = m_player.WaitForState<ExhibitionBattleState>();
    const std::string word = "Two others are fighting. Enjoy the show!";
    m_player.WaitFor(word);
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(0.5);
    TakePicture("watched_exhibition");
    EXPECT_TRUE(m_player.Sees("Rurik"));
    EXPECT_FALSE(battle->m_menu->m_surrenderButton);
    ExpectNobodyTakenForThePlayer(*battle);
    // The game was in the background, and the player has logged in again.
    LeaveForAWhile();
    // After the login the battle must keep the left fighter as its player, while the settings that
    // come up show the data of the real one.
    EXPECT_EQ(battle->m_playerData->name, "Rurik");
    auto* settings = m_player.WaitForState<SettingsState>();
    EXPECT_EQ(settings->m_playerData, TheGame().m_playerData);
    settings->CallAction("Back");
    m_player.Wait(0.5);
    LeaveWithATouch(battle, "Rurik wins!");
    Home after = LookAround();
    // Takes the account out of the comparison, which is why the active army is checked by itself.
    after.account = before.account;  // there was a login
    EXPECT_EQ(Stored()->activeArmy, army) << "which others meet";
    // The message may still be on the screen, which is no change to the lobby. If it has gone,
    // nothing is erased.
    std::erase(after.screen, word);
    ExpectSame(after, before);
}

// A suite of its own, so that these tests run on the wide screen only.
class LonelyMatches : public WatchedBattles {};
INSTANTIATE_TEST_SUITE_P(Screens, LonelyMatches, kWide);

TEST_P(LonelyMatches, LeadHomeWithAWord) {
    const Home before = LookAround();
    Lobby()->m_modeBattles->StartFriendlyMatch("Nobody");
    m_player.Tap("OK");
    const std::string word = "This player can't be challenged now";
    m_player.WaitFor(word);
    // Unlike after the exhibition, the account is compared as well: a match that never began
    // mustn't cost anything.
    Home after = LookAround();
    std::erase(after.screen, word);
    ExpectSame(after, before);
}

TEST_P(LonelyMatches, DontBeginAgainstAnEmptyArmy) {
    m_player.WaitForState<MenuBattleState>();
    SecondPlayer bela("Bela");
    // Takes the second player's first level as the server gives it, empties only its groups and
    // sends it back, so the rest stays valid.
    Document army = bela.Ask("/v1/player")["levels"][0];
    army.Set("unitGroupsOnSlide", Document::Array{});
    bela.Ask("/v1/level/save", {{"levels", Document::Array{army}}});
    // If the save had failed, the army wouldn't be empty, and the test would be about something
    // else.
    ASSERT_EQ(bela.m_error, "");
    Lobby()->m_modeBattles->StartFriendlyMatch(bela.Id());
    m_player.WaitFor("This player can't be challenged now");
    m_player.WaitForState<MenuBattleState>();
}

}  // namespace
}  // namespace Brindlemark
