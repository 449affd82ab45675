#include "app/GameManager.h"
#include "data/Season.h"
#include "main/MainRoad.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/lobby/LobbyHomeState.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {
namespace {

/// A lobby with nothing but the army and the camp.
class PlainHome final : public LobbyHomeState {
  public:
    TYPE_NAME(Test.PlainHome)
    void Construct(LobbyBaseState* lobby) {
        LobbyHomeState::Construct(*lobby, lobby);
        m_lobby = lobby;
    }
    void Enter() override {
        LobbyHomeState::Enter();
        m_view = New<Corbeline::UIRootContainer>(this, false);
        auto* camp = Add<UICanvas>(m_view, {.width = 0.5 * RelativeTo::ScreenWidth, .align = {.x = 1}}, true,
                                   "SCROLL CANVAS");
        m_view->Update();
        m_lobby->StartBattlesFrom(*this, camp);
    }
    void Exit() override {
        LobbyHomeState::Exit();
        m_view->DestroyNow();
    }
    Ref<LobbyBaseState> m_lobby;
    Handle<Corbeline::UIRootContainer> m_view;
};

class PlainLobby final : public LobbyBaseState {
  public:
    TYPE_NAME(Test.PlainLobby)
    void ShowHome(GameMode) override { m_subStateMachine->ChangeState(New<PlainHome>(this)); }
};

class OtherLayout : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, OtherLayout, kWide);

TEST_P(OtherLayout, FightsABattleAndComesHome) {
    m_player.WaitForState<MenuState>();
    Game& game = TheGame();
    game.m_stateMachine->ClearState();
    game.m_stateMachine->ChangeState(
        New<PlainLobby>(game.m_playerData, game.m_playerLevels, game.m_eventLevels));
    for (int i = 0; i < 2; ++i) {
        m_player.WaitForState<PlainHome>();
        m_player.Wait(1);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        LookAtResult(m_player.WaitForState<BattleState>());
    }
    TakePicture("plain_lobby");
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
