#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/home/BattleMenuState.h"
#include "meta/home/ChinaLobbyState.h"
#include "meta/home/HomeState.h"
#include "meta/home/ModeMapState.h"
#include "meta/saga/MenuSagaState.h"

namespace Brindlemark {
namespace {

class SecondLobby : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.uiState = "new";
            player.mmr = 600;
            player.rank = 7;
        });
        MainRoad::SetUp();
        m_player.WaitForState<HomeState>();
        m_player.WaitFor("Fight");
        m_player.Wait(1);
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, SecondLobby, kAllScreens);

TEST_P(SecondLobby, LeadsFromHomeToABattleAndBack) {
    TakePicture("home");
    m_player.Tap("Fight");
    m_player.WaitForState<BattleMenuState>();
    TakePicture("home_battle_menu");
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    LookAtResult(m_player.WaitForState<BattleState>());
    m_player.WaitForState<BattleMenuState>();
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<ModeMapState>();
    TakePicture("home_map");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitForState<HomeState>();
}

}  // namespace
}  // namespace Brindlemark
