#include "app/GameManager.h"
#include "data/Season.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/battle/SagaBattleState.h"
#include "meta/battle/UIBattleStart.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/events/HuntMenu.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/saga/MenuSagaState.h"
#include "meta/widgets/UIMenuComponents.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {
namespace {

using enum RelativeTo;

/// Between battles, a lobby with nothing but the army and the open screen.
class PlainHome final : public LobbyHomeState {
  public:
    TYPE_NAME(Test.PlainHome)
    void Construct(LobbyBaseState* lobby, GameMode mode) {
        LobbyHomeState::Construct(*lobby, lobby);
        m_mode = mode;
    }
    void Exit() override {
        LobbyHomeState::Exit();
        m_view->DestroyNow();
    }
    UIMenuComponents* Components() const override { return m_components; }
    UIComponent* View() const override { return m_view; }

  private:
    void CreateView() override {
        m_view = New<Corbeline::UIRootContainer>(this, false, false, true);
        m_components = New<UIMenuComponents>(m_view, *this);
        m_components->CreateArmyPowerTextIfNeeded();
        auto* right =
            Add<Corbeline::UIContainer>(m_view, {.width = 0.5 * ScreenWidth, .align = {.x = 1}}, nullptr);
        auto* room =
            Add<UICanvas>(right, {.margins = {0, UIMaterial::TabsMainSideWidth(), 0.08, 0, ScreenShortest}});
        m_components->CreateResourceBar();
        m_view->Update();
        OpenScreen(m_lobby->MakeScreen(m_mode, room));
    }

    GameMode m_mode = GameMode::PVP;
    Handle<Corbeline::UIRootContainer> m_view;
    Handle<UIMenuComponents> m_components;
};

class PlainLobby final : public LobbyBaseState {
  public:
    TYPE_NAME(Test.PlainLobby)
    void ShowHome(GameMode mode) override {
        m_subStateMachine->ChangeState(New<PlainHome>(this, mode == GameMode::NONE ? GameMode::PVP : mode));
    }
};

class OtherLayout : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.mmr = 250;
            player.rank = 3;
        });
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        Game& game = TheGame();
        game.m_stateMachine->ClearState();
        game.m_stateMachine->ChangeState(
            New<PlainLobby>(game.m_playerData, game.m_playerLevels, game.m_eventLevels));
        m_player.WaitForState<PlainHome>();
    }
    template <class Screen>
    Screen* GoTo(GameMode mode) {
        m_player.WaitForState<PlainLobby>()->GoTo({.kind = LobbyPlace::Battles, .mode = mode});
        auto* screen = m_player.WaitForState<Screen>();
        m_player.Wait(2);
        return screen;
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, OtherLayout, kWide);

TEST_P(OtherLayout, FightsABattleAndComesHome) {
    for (int i = 0; i < 2; ++i) {
        m_player.WaitForState<MenuBattleState>();
        m_player.Wait(1);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        LookAtResult(m_player.WaitForState<BattleState>());
    }
    TakePicture("plain_lobby");
}

TEST_P(OtherLayout, RunsTheScreensOfAllModes) {
    GoTo<MenuSagaState>(GameMode::SAGA);
    TakePicture("plain_lobby_saga");
    m_player.Tap("Saga node 1");
    const auto* battle = m_player.WaitForState<SagaBattleState>();
    WaitFor(battle, BattleSubState::EDITING);
    m_player.Wait(1);
    m_player.Tap(UIBattleStart::ACTION_EXIT_BATTLE_BEFORE_STARTING);
    m_player.WaitForState<MenuSagaState>();

    GoTo<MenuEventHuntState>(GameMode::HUNT);
    EXPECT_TRUE(m_player.CanTouch("ACTION_OPEN_TOWN_MENU"));
    TakePicture("plain_lobby_hunt");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<MenuBattleState>();

    GoTo<MenuSkirmishState>(GameMode::SKIRMISH);
    TakePicture("plain_lobby_skirmish");
}

class AutomaticBattles : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, AutomaticBattles, kWide);

TEST_P(AutomaticBattles, FollowEachOtherAsLongAsThereAreRolls) {
    const PlayerInventoryData& inventory = *m_player.WaitForState<MenuState>()->m_inventory;
    const int rolls = Stored()->resources->autoRolls;
    inventory.m_autoRolls->SetCurrentValue(1);
    Self().resources->autoRolls = 1;
    // Whose best rating brings a new reward has to look at it first.
    Self().topSeason = New<Data::SeasonRecord>();
    Self().topSeason->mmr = 1000;
    GameManager::EnableAutoplay();
    const Ref<BattleState> first = BeginBattle();
    m_player.WaitUntil([&] { return first->IsRetired(); }, "the end of the first battle");
    const Ref<BattleState> second = m_player.WaitForState<BattleState>();
    EXPECT_EQ(inventory.m_autoRolls->GetCurrentValue(), 0);
    LookAtResult(second);  // the last one's waits for the player
    EXPECT_TRUE(GameManager::GetAutoplayDisabled());
    EXPECT_EQ(Stored()->resources->autoRolls, rolls - 1) << "the server counts them, too";
}

}  // namespace
}  // namespace Brindlemark
