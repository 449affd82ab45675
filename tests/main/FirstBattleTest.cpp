#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "main/MainRoad.h"
#include "meta/battle/FtueMassBattleState.h"

namespace Brindlemark {
namespace {

/// The very first start.
class FirstBattle : public MainRoad {
  protected:
    void SetUp() override {
        Installation::BeginWithLessons();
        MainRoad::SetUp();
    }
    static bool IsNext(FtueSteps step) { return GameManager::m_ftueManager->NextFtueStepIsThis(step); }
};
INSTANTIATE_TEST_SUITE_P(Screens, FirstBattle, kAllScreens);

TEST_P(FirstBattle, IsWatchedAndThenThePlayerHasAName) {
    const Ref<FtueMassBattleState> battle = m_player.WaitForState<FtueMassBattleState>();
    m_player.WaitFor("Bubble");
    TakePictureNow("first_battle_before");
    m_player.Tap("Bubble");
    m_player.WaitUntil([&] { return battle->m_ticks > 60 * 6; }, "the fight");
    TakePictureNow("first_battle_fight");
    m_player.WaitUntil([&] { return battle->m_ended; }, "the fight's end");
    EXPECT_LE(battle->m_ticks, 60 * 90);
    m_player.WaitFor("Bubble");
    TakePictureNow("first_battle_after");
    m_player.Tap("Bubble");
    m_player.WaitUntil([] { return IsNext(FtueSteps::giveName); }, "the question for a name");

    for (int i = 0; i < 2; ++i) {
        m_player.WaitFor("Bubble");
        m_player.Wait(0.5);
        m_player.Tap("Bubble");
    }
    m_player.WaitFor("Enter your name");
    TakePicture("popup_first_name");
    m_player.Wait(0.5);
    m_player.Type("Wilma");
    m_player.Tap("Continue");
    m_player.WaitUntil([] { return IsNext(FtueSteps::spinIntroduction); }, "the way into battle");
    EXPECT_EQ(Stored()->name, "Wilma");
    m_player.WaitFor("Bubble");
    TakePictureNow("first_lobby");
}

}  // namespace
}  // namespace Brindlemark
