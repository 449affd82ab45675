#include "data/Match.h"
#include "data/Player.h"
#include "main/Game.h"
#include "meta/battle/BattleState.h"
#include "meta/lobby/MenuState.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

/// From the lobby to a ranked battle and back.
class MainRoad : public PlayedScreens {
  protected:
    BattleState* BeginBattle() {
        m_player.WaitForState<MenuState>();
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        return m_player.WaitForState<BattleState>();
    }
    void WaitFor(const BattleState* battle, BattleSubState state) {
        m_player.WaitUntil([&] { return battle->m_subState >= state; }, "the battle");
    }
    static Data::PlayerData& Self() { return *static_cast<Game*>(Main::m_currentGame.Get())->m_playerData; }
};

INSTANTIATE_TEST_SUITE_P(Screens, MainRoad, kWideAndTablet);

TEST_P(MainRoad, LeadsThroughABattleAndBack) {
    m_player.WaitForState<MenuState>();
    TakePicture("road_1_lobby");
    BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::COUNTDOWN);
    m_player.Wait(0.3);
    m_player.TakePicture("road_2_countdown");
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(5);
    m_player.TakePicture("road_3_battle");
    WaitFor(battle, BattleSubState::RESULTS);
    TakePicture("road_4_result");
    m_player.WaitUntil([&] { return battle->m_matchResultData; }, "the server's answer");
    m_player.Wait(5);
    m_player.TakePicture("road_5_rewards");
}

}  // namespace
}  // namespace Brindlemark
