/*
 * Plays battles from preparation to result and drives them with touches, as a player would.
 * PreparedBattle replaces the search for an opponent with a stored army, which a local server
 * hands out and which is a copy of the player's own. BeginPreparedBattle saves that army,
 * redirects the download and switches the lobby to this state; the tests then wait for one sub
 * state after another. Other tests start a ranked battle by flicking the lobby's canvas instead.
 * The later fixture runs on one screen shape, for what doesn't depend on size.
 */
#include <atomic>

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/RankLadders.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Abilities.h"
#include "data/Config.h"
#include "data/GameConfig.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Match.h"
#include "data/Player.h"
#include "data/Season.h"
#include "editor/GizmoManager.h"
#include "engine/Scene.h"
#include "engine/Skeleton.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/SoundS.h"
#include "framework/TransformS.h"
#include "level/LevelSerializer.h"
#include "meta/army/BattleEditorState.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/battle/UIBattleState.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/MenuState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SettingsState.h"
#include "meta/widgets/ArmyInstructionText.h"
#include "meta/widgets/UIMenuComponents.h"
#include "net/LoginGame.h"
#include "net/ServerUrls.h"
#include "support/PlayedGame.h"
#include "support/TestServer.h"

namespace Brindlemark {
namespace {

/// Against a stored army, which the player sees before they begin the fight.
class PreparedBattle final : public BattleState {
  public:
    TYPE_NAME(Test.PreparedBattle)
    void Construct(const IBmState& shared, BaseState* lobby, TransformC* rightSlide) {
        BattleState::Construct(shared, lobby, rightSlide);
        // Makes the battle stop in EDITING, where the tests look at and move the armies, until
        // "Battle" is tapped.
        m_editArmyBeforeBattle = true;
    }
    bool IsRanked() const override { return false; }
    // Builds the match on the spot instead of asking for one. The opponent's profile is a copy of
    // the player's, and the army is given only by its storage key, so that its groups still have
    // to be downloaded.
    void SearchOpponent() override {
        m_matchData = New<Data::MatchStartDataObject>();
        m_matchData->match = New<Data::MatchDataObject>();
        m_matchData->match->opponentProfile = New<Data::PlayerProfileData>(*m_playerData);
        m_matchData->match->opponentArmy = New<Data::LevelMeta>();
        m_matchData->match->opponentArmy->storageKey = "army";
        TakeOpponent(*m_matchData->match);
    }
};

class Battles : public PlayedScreens {
  protected:
    /// Selects a group. A shorter touch also tells about it.
    static constexpr double kTouch = 0.4;

    // Expects the lobby. The army must be saved and the address replaced before the state changes,
    // because the new battle soon asks for its opponent's army.
    PreparedBattle* BeginPreparedBattle() {
        m_player.WaitForState<MenuState>();
        m_player.Wait(1);
        auto* lobby = Main::m_currentGame->GetActiveStateOfType<BaseState>();
        // Serving the player's own level as the opponent's gives both sides the same number of
        // units, which several tests compare.
        m_army = AsText(LevelSerializer::SerializeLevelToBytes(lobby->m_currentLevel));
        Corbeline::Config::m_serverUrls->AddUrl(Corbeline::ServerUrls::LEVEL_S3, m_files.Address(""));
        lobby->m_childMenuState = nullptr;
        lobby->m_rightScroller->StartRolling({.isAutomatic = true});
        lobby->m_subStateMachine->ChangeStateImmediately(
            New<PreparedBattle>(*lobby, lobby, lobby->m_backgroundManager->m_rightSlideTC));
        return m_player.WaitForState<PreparedBattle>();
    }
    void WaitFor(const BattleState* battle, BattleSubState state) {
        // Compares for equality, so a state that has already passed is not found again. Callers
        // name the states in the order in which the battle runs through them.
        m_player.WaitUntil([&] { return battle->m_subState == state; }, "the battle");
    }

    /// Finds a way between the groups.
    void FlickArmies(float by) { m_player.FlickAt(PixelsOf({0.01f, 0.5f}), {0, by}); }
    // Turns shares of the screen into pixels: {0.01, 0.5} on 1600 by 900 is {16, 450}, at the left
    // edge and half way up. The same gesture thus fits each screen of the suite.
    Vector2 PixelsOf(Vector2 share) const {
        return share * Vector2(static_cast<float>(m_screenWidth), static_cast<float>(m_screenHeight));
    }

    std::string m_army;
    // Atomic because the server's answer may be put together on another thread while the test
    // changes it.
    std::atomic<bool> m_isDamaged = false;
    // Answers any request with the same army, whatever key is asked for. Declared last, so that it
    // is destroyed first and can't answer from members that are already gone.
    TestServer m_files{
        [this](const TestRequest&) { return TestAnswer{.body = m_isDamaged ? "no army" : m_army}; }};
};

INSTANTIATE_TEST_SUITE_P(Screens, Battles, kWideAndTablet);

TEST_P(Battles, CanBeBegunByThePlayer) {
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    TakePicture("battle_preparation");
    m_player.Tap("Battle");
    WaitFor(battle, BattleSubState::COUNTDOWN);
    const int countdownBegan = Main::m_gameTicks;
    WaitFor(battle, BattleSubState::BATTLE);
    // The fight runs at 60 ticks a second, so 1.225 seconds are 73.5 ticks. Between 70 and 77
    // pass.
    EXPECT_NEAR(Main::m_gameTicks - countdownBegan, 1.225 * 60, 4);
    m_player.Wait(0.5);
    EXPECT_FALSE(m_player.Sees("Battle"));
    EXPECT_GT(battle->m_enemyUnitCount, 0);
    EXPECT_EQ(battle->m_enemyUnitCount, battle->m_ownUnitCount);

    // Sent to the input directly, since the finger has to stay down while the time scale is read.
    // The same finger 0 is lifted below.
    Engine::Input::FingerDown(0, {800, 450});
    m_player.Wait(0.3);
    EXPECT_EQ(Main::m_timeScale, 0.5f) << "a finger on the field slows the fight";
    Engine::Input::FingerUp(0, {800, 450});
    m_player.Wait(0.3);
    EXPECT_EQ(Main::m_timeScale, 1);
}

TEST_P(Battles, TellWhatIsTappedBeforeTheyBegin) {
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    auto* editor = m_player.WaitForState<BattleEditorState>();
    m_player.Wait(1);
    std::string told;
    // Replaces the editor's own actions with ones that write down their key and the group they
    // got. Without a group the name stays empty, which leaves "ACTION_SUBSTATE_TOUCH |" with its
    // blank.
    for (const char* action :
         {BattleEditorState::ACTION_SUBSTATE_TOUCH, BattleEditorState::ACTION_SUBSTATE_UNIT_SELECTED,
          BattleEditorState::ACTION_SUBSTATE_UNIT_UNSELECTED,
          BattleEditorState::ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED})
        editor->SetAction(action, State::Action(editor, [&](const std::string& key, const Any& group) {
                              const auto* data = group.As<UnitGroupData>();
                              told += key + " " + (data ? data->name : "") + "|";
                          }));
    const Ref<UnitGroup> group = battle->m_currentLevel->GetAllUnitGroups().front();
    // Returns what this one tap caused and empties the record, so that each expectation sees only
    // its own tap. The touch is long enough to select.
    const auto tap = [&](Vector3 place) {
        m_player.TapAt(Vector2(CameraS::m_mainCamera->WorldToScreen(place)), kTouch);
        m_player.Wait(0.1);
        return std::exchange(told, {});
    };
    // The ground point lies at the left end of the editable width, away from the groups.
    const Vector3 place = group->m_TC->transform->Position(),
                  ground(-battle->m_currentLevel->m_editWidth, 0, 0);
    const std::string name = group->m_data->name;
    EXPECT_EQ(tap(ground), "ACTION_SUBSTATE_TOUCH |");
    EXPECT_EQ(tap(place), "ACTION_SUBSTATE_UNIT_SELECTED " + name + "|");
    editor->DisableUnitSelections();
    // Switching selection off does not drop the group selected before. That is why the same tap on
    // the ground unselects it by name once selection is back on.
    EXPECT_EQ(tap(ground), "ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED |");
    editor->EnableUnitSelections();
    EXPECT_EQ(tap(ground), "ACTION_SUBSTATE_UNIT_UNSELECTED " + name + "|");

    // Settings open on top of the preparation. The battle must still be able to begin after they
    // close.
    m_player.Tap("ACTION_SETTINGS");
    m_player.WaitForState<SettingsState>();
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<SettingsState>(); },
                       "the settings to close");
    m_player.Tap("Battle");
    WaitFor(battle, BattleSubState::BATTLE);
    EXPECT_FALSE(Main::m_currentGame->GetActiveStateOfType<BattleEditorState>());
}

TEST_P(Battles, TellOfTheOpponentsGroupsBeforeTheyBegin) {
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    m_player.Wait(1);
    const std::vector<Ref<UnitGroup>> groups = battle->m_opponentLevel->GetAllUnitGroups();
    const auto rightOf = [](const Ref<UnitGroup>& group) { return group->m_TC->transform->Position().x; };
    // The group with the largest x, which is the opponent's outermost one.
    const Ref<UnitGroup> group = *std::ranges::max_element(groups, {}, rightOf);
    // Unit and skill are set by hand before the tap, so that the popup has an immunity and a skill
    // to show whatever the stored army holds.
    group->m_unit = UnitDatabase::GetUnit("FireMageUnit");
    group->m_tomesAttachedToGroup[0] = New<Data::InventorySkill>("sharpBlades");
    // The data holds a key, while the popup shows its translation.
    const std::string name = I18n::Translate(group->m_data->name);
    // A tap without kTouch is the shorter one, which tells about the group.
    m_player.TapAt(Vector2(CameraS::m_mainCamera->WorldToScreen(group->m_TC->transform->Position())));
    m_player.WaitFor(name);
    TakePicture("popup_opponent_1_group");
    // The list stays folded until its header is tapped.
    EXPECT_FALSE(m_player.Sees("Can't burn"));
    m_player.Tap("immunities_tooltip_header");
    m_player.WaitFor("Can't burn");
    TakePicture("popup_opponent_2_immunities");
    m_player.Tap(name);
    m_player.WaitUntilGone(name);
}

TEST_P(Battles, CanBeFoughtWithAnotherArmy) {
    m_player.WaitForState<MenuState>();
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    // Kept to compare with: flicking to another army replaces the battle's current level.
    const Ref<BrindlemarkLevel> army = battle->m_currentLevel;
    m_player.Wait(1);
    // A finger that trembles on a group drags nothing, and the armies can still be flicked through.
    const Vector3 place = army->GetAllUnitGroups().front()->m_TC->transform->Position();
    m_player.FlickAt(Vector2(CameraS::m_mainCamera->WorldToScreen(place)), {0.005f, 0}, kTouch);
    FlickArmies(0.4f);
    m_player.WaitUntil([&] { return battle->m_currentLevel != army; }, "another army");
    m_player.Wait(2);
    const char* const nobody = "No active units on the field.";
    EXPECT_GT(m_player.WaitFor(nobody)->GetActualWidth(), 0) << "it is said before the player tries";
    m_player.Tap("Battle");
    // The hint on the field already shows this text once, so merely seeing it would prove nothing.
    // A second one is the message that answers the tap.
    m_player.WaitUntil([&] { return std::ranges::count(m_player.Texts(), nobody) > 1; },
                       "the same over the screen");
    TakePicture("battle_without_army");
    EXPECT_EQ(battle->m_subState, BattleSubState::EDITING);

    // The opposite flick leads back to the first army, which is told by being valid, as the empty
    // one is not.
    FlickArmies(-0.4f);
    m_player.WaitUntil([&] { return battle->m_currentLevel->m_isValidArmy; }, "the first army");
    m_player.Wait(2);
    m_player.Tap("Battle");
    WaitFor(battle, BattleSubState::BATTLE);
    EXPECT_FALSE(battle->Components()->m_armyInstructionText) << "nobody can change the army any more";
    EXPECT_EQ(battle->m_enemyUnitCount, battle->m_ownUnitCount);
}

TEST_P(Battles, BeginWithTheArmyAsThePlayerPutIt) {
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    m_player.Wait(1);
    // Drops the height, so that distances are measured on the field alone.
    const auto placeOf = [](const UnitGroup& group) { return Vector2(group.m_TC->transform->Position()); };
    const auto pixelOf = [&](const UnitGroup& group) {
        return Vector2(CameraS::m_mainCamera->WorldToScreen(Vector3(placeOf(group), 0)));
    };
    const std::vector<Ref<UnitGroup>> army = battle->m_currentLevel->GetAllUnitGroups();
    // The leftmost group has the longest way to the middle, and the flick to the right takes it
    // past the others.
    const Ref<UnitGroup> group =
        *std::ranges::min_element(army, {}, [&](const Ref<UnitGroup>& one) { return placeOf(*one).x; });
    const Vector2 start = placeOf(*group);
    m_player.TapAt(pixelOf(*group), kTouch);
    EXPECT_EQ(Corbeline::GizmoManager::GetSelection().size(), 1u);
    TakePicture("battle_army_selected");

    // Drags the selected group by 0.6 of the screen's width, further than the field allows, to see
    // it held at the border.
    m_player.FlickAt(pixelOf(*group), {0.6f, 0}, 0.5);
    m_player.Wait(2);
    // The limit applies to the group's right side, not its centre. With a width of 2 here, the
    // centre has to stay below -1 - 2 + 0.6 = -2.4; the 0.6 is tolerance.
    const float width = group->m_xMax;
    EXPECT_GT(placeOf(*group).x, start.x + 2);
    EXPECT_LT(placeOf(*group).x, -1 - width + 0.6f) << "the field ends there";
    for (const Ref<UnitGroup>& other : army)
        EXPECT_TRUE(other == group || glm::distance(placeOf(*other), placeOf(*group)) > 1.5f)
            << "they make room for each other";
    TakePicture("battle_army_moved");

    // A short touch at the screen's edge hits no group and clears the selection.
    m_player.TapAt(PixelsOf({0.01f, 0.7f}), 0.1);
    EXPECT_TRUE(Corbeline::GizmoManager::GetSelection().empty());
    const Vector2 place = placeOf(*group);
    m_player.Tap("Battle");
    WaitFor(battle, BattleSubState::COUNTDOWN);
    // Beginning the battle must not move the group back or snap it elsewhere. The same place is
    // then looked for in the stored level.
    EXPECT_LT(glm::distance(placeOf(*group), place), 0.3f);
    const std::vector<Ref<UnitGroupLevelInfo>>& stored = *battle->m_currentLevelData->unitGroupsOnSlide;
    EXPECT_TRUE(std::ranges::any_of(stored, [place](const Ref<UnitGroupLevelInfo>& info) {
        return glm::distance(Vector2(info->positionX, info->positionY), place) < 0.3f;
    })) << "it stays there for later battles";
    WaitFor(battle, BattleSubState::BATTLE);
}

/// Nobody is beaten by then: fighters grow wilder and wilder, until both sides fall.
TEST_P(Battles, EndInADrawWhenTheyLastTooLong) {
    m_player.WaitForState<MenuState>();
    Data::BattleConfigDataObject& config = *GameConfig::m_battleConfig;
    // Shortens the way to a draw to a few seconds. The interval of 1.9 counts as 1, as the sum of
    // ticks at the end shows. The values have to be in place before the battle starts.
    config.berserkingStart = 0.1;
    config.berserkingTimeAddList = std::vector<double>{0};
    config.berserkingTickInterval = 1.9;  // whole seconds count
    config.berserkingIterations = 4;
    config.berserkingFinalTick = 4;
    Corbeline::Settings::muteSound = true;  // but not the music
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    auto* battle = m_player.WaitForState<BattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    EXPECT_FALSE(EntityManager::GetComponentByEntity<SoundC>(battle->m_menu->m_entity)->isPlaying);
    const UIComponent* edge = m_player.WaitFor("Red edge");
    const auto placeOfEdge = [edge] {
        // Measured in the edge's own widths, so that one set of numbers fits all screens of the
        // suite.
        return std::abs(edge->m_TC->transform->LocalPosition().x) / edge->GetActualWidth();
    };
    const float outside = placeOfEdge();
    // The edge moves in by a tenth of its width with each step: 0.1, 0.2, then 0.3 from where it
    // started. The first wait is longer, as it also covers the time before the first move.
    for (const float closer : {0.1f, 0.2f, 0.3f}) {  // from the second time on
        m_player.Wait(closer < 0.15f ? 1.9 : 1);
        EXPECT_NEAR(outside - placeOfEdge(), closer, 0.005f);
    }
    TakePicture("battle_berserk");
    const auto* skull = Engine::Scene::Find("HudSkull")->Find<Engine::SkeletonAnimation>();
    EXPECT_TRUE(skull->Current(0)->AnimationName().starts_with("3 ")) << "it burns until the end";
    WaitFor(battle, BattleSubState::RESULTS);
    // 0.1 seconds to the start, three steps of 1 second between the four iterations and 4 seconds
    // for the last give 7.1 seconds, or 426 ticks, give or take 6.
    EXPECT_NEAR(battle->m_ticks, 60 * (0.1 + 1 + 1 + 1 + 4), 6);
    EXPECT_EQ(battle->GetEndResult(), BattleFight::EndResult::Draw);
    // The local result is known first. The server's answer comes later and has to agree with it.
    m_player.WaitUntil([&] { return battle->m_matchResultData; }, "the server's answer");
    EXPECT_EQ(battle->m_matchResultData->result, "draw");
    m_player.Wait(0.3);
    EXPECT_FALSE(m_player.Sees("Waiting sign")) << "while they still cheer";
    m_player.Wait(4);
    TakePicture("battle_draw");
}

/// What the screen's size doesn't change.
class BattlesOnAnyScreen : public Battles {};

INSTANTIATE_TEST_SUITE_P(WideScreen, BattlesOnAnyScreen, kWide);

TEST_P(BattlesOnAnyScreen, FetchAnArmyAgainThatCannotBeRead) {
    m_isDamaged = true;
    const PreparedBattle* battle = BeginPreparedBattle();
    // The first download was damaged, so a popup is open. The first round retries while the army
    // is still damaged and gets a second popup; the next one repairs the army before the tap, and
    // that retry succeeds.
    for (const bool isDamaged : {true, false}) {
        // Holding the button lets the test see that this popup is gone, so the next round can't
        // mistake it for a new one.
        const Ref<UIComponent> button = m_player.WaitFor("Retry");
        m_isDamaged = isDamaged;
        m_player.Tap("Retry");
        m_player.WaitUntil([&] { return button->IsRetired(); }, "the end of the popup");
    }
    WaitFor(battle, BattleSubState::EDITING);
}

TEST_P(BattlesOnAnyScreen, LeadHomeToALargerFieldAfterARankUp) {
    m_player.WaitForState<MenuState>();
    const auto* lobby = Main::m_currentGame->GetActiveStateOfType<BaseState>();
    const float size = CameraS::m_mainCamera->m_size;
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    auto* battle = m_player.WaitForState<BattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    // As if the player had been below the rank, on its field.
    lobby->m_playerData->mmr = RankLadders::GetRankThreshold(lobby->m_playerData->rank)->mmr - 1;
    // By now the rating is one point below the rank's threshold: with 1000 it would be 999, so
    // gaining a single point ranks the player up.
    WaitFor(battle, BattleSubState::RESULTS);
    m_player.Wait(1.5);
    // Stands for the smaller field of a lower rank. Coming home has to set the size anew rather
    // than keep this one.
    CameraS::m_mainCamera->m_size = size / 2;
    // Rewards can stand between the result and the lobby, so each check deals with them before it
    // looks for the menu.
    const auto isHome = [&] {
        LookAtRewards();
        return Main::m_currentGame->GetActiveStateOfType<MenuState>();
    };
    m_player.WaitUntil(isHome, "the lobby");
    EXPECT_TRUE(battle->m_rankedUp);
    EXPECT_EQ(CameraS::m_mainCamera->m_size, size);
}

/// The game was away, and has to start anew.
TEST_P(BattlesOnAnyScreen, CanBeLeftForANewSeason) {
    WaitFor(BeginPreparedBattle(), BattleSubState::EDITING);
    // The restart is put off only while a battle is open, so the notice must wait until the player
    // has left it.
    ASSERT_TRUE(Corbeline::LoginGame::Current().PutOffRestart());
    m_player.Wait(1);
    EXPECT_FALSE(m_player.Sees("A new season!"));
    m_player.Tap(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING);
    m_player.WaitFor("A new season!");
}

TEST_P(BattlesOnAnyScreen, CanBeLeftBeforeTheyBegin) {
    const PreparedBattle* battle = BeginPreparedBattle();
    WaitFor(battle, BattleSubState::EDITING);
    // Leaving from the preparation must bring back a lobby that can be used, not just its state,
    // hence the wait for the canvas.
    m_player.Tap(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING);
    m_player.WaitForState<MenuState>();
    m_player.WaitFor("SCROLL CANVAS");
}

}  // namespace
}  // namespace Brindlemark
