#include "app/GameManager.h"
#include "main/MainRoad.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/shop/WheelState.h"

namespace Brindlemark {
namespace {

TEST(WheelTest, TurnsCostNothingThenAnAdThenMoreAndMoreGems) {
    const auto rules = New<Data::WheelOfFortuneConfig>();
    rules->dailyFreeSpinLimit = 1;
    rules->dailyAdsLimit = 2;
    rules->gemConfig = {15, 25};
    const auto today = New<Data::PlayerWheelOfFortune>();
    const WheelSpin expected[] = {{"free", 0},    {"ad", 0},      {"ad", 1},
                                  {"gem", 0, 15}, {"gem", 1, 25}, {"gem", 2, 25}};
    for (const WheelSpin& spin : expected) {
        EXPECT_EQ(NextSpin(*today, *rules), spin);
        ++(spin.type == "free" ? today->freeSpins
           : spin.type == "ad" ? today->watchedAd
                               : today->usedGemIndex);
    }
}

class Wheel : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, Wheel, kAllScreens);

TEST_P(Wheel, StopsAtTheChestThatItGives) {
    auto* screen = m_player.WaitForState<MenuBattleState>();
    m_player.Wait(2);
    WheelState::Open(screen);
    m_player.WaitFor("Free spin");
    TakePicture("popup_wheel");
    m_player.Tap("Free spin");
    m_player.WaitFor("Reward screen");
    TakePicture("wheel_prize");
    EXPECT_EQ(Stored()->playerWheelOfFortune->freeSpins, 1);
    m_player.WaitUntil(
        [&] {
            LookAtRewards();
            m_player.Wait(0.5);
            return m_player.Sees("Watch ad");
        },
        "the next turn");
    // Nobody leaves while it turns, and it can be left afterwards.
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Watch ad");
}

}  // namespace
}  // namespace Brindlemark
