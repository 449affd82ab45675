/*
 * Checks the report that can be opened from a battle's result: that it opens and closes over the
 * result, that a new player is led to it, and how it shortens amounts. The first two play a ranked
 * battle to its end, while the last calls the formatting function directly and needs no game.
 */
#include "base/Document.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "main/Learner.h"
#include "meta/battle/UIBattleStatScreen.h"
#include "meta/battle/UIBattleState.h"

namespace Brindlemark {
namespace {

/// What each group did in a ranked battle. One of the two lobbies offers it after the battle.
class BattleReport : public MainRoad {
  protected:
    void TearDown() override {
        // The setting is global and would reach later tests. Resetting it here rather than in the
        // test covers a run that ends early, too.
        Corbeline::Settings::isChinaUI = false;
        MainRoad::TearDown();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, BattleReport, kWideAndTablet);

TEST_P(BattleReport, TellsWhatEachGroupDid) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(12);
    DefeatOpponent();
    // Has to be set before the result appears, since that screen offers the report.
    Corbeline::Settings::isChinaUI = true;
    WaitForResult(battle);
    m_player.Wait(2);
    m_player.Tap("Battle report");
    m_player.WaitUntil([&] { return m_player.Sees("UIBattleStatScreen"); }, "the report");
    TakePicture("battle_report");
    // Escape closes just the report. The result below it stays, with its button.
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([&] { return !m_player.Sees("UIBattleStatScreen"); }, "the result");
    EXPECT_TRUE(m_player.Sees("Battle report"));
}

/// Of a player who has never opened one.
class FirstReport : public Learner {};
INSTANTIATE_TEST_SUITE_P(Screens, FirstReport, kAllScreens);

TEST_P(FirstReport, IsPointedOutAfterABattle) {
    Begin({FtueSteps::battleReportIntro}, [](Data::PlayerData& player) { player.uiState = "new"; });
    GoToStart();
    m_player.Tap(Lobby()->Find(LobbyControl::Fight));
    m_player.WaitForState<MenuBattleState>();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    const BattleState* battle = m_player.WaitForState<BattleState>();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    WaitForResult(battle);
    LearnUntil([this] { return m_player.Sees("UIBattleStatScreen"); }, "the report");
    // The step counts as learnt only after the report was open, and finishing it closes the
    // report.
    Learn(FtueSteps::battleReportIntro);
    EXPECT_FALSE(m_player.Sees("UIBattleStatScreen"));
    EXPECT_TRUE(m_player.Sees("Battle report")) << "the result is still there";
}

TEST(BattleReportAmounts, ShrinkWithTheirSize) {
    const auto text = &UIBattleStatScreen::GetFormattedAmountText;
    // An amount moves to the next unit when it reaches 100000 of the current one. So 99999.4 is
    // written out without its fraction, 99990000 is still 99990K, and 1e8, which would be 100000K,
    // becomes 100M.
    EXPECT_EQ(text(99999.4f), "99999");
    EXPECT_EQ(text(100000), "100K");
    EXPECT_EQ(text(123456), "123.5K");
    EXPECT_EQ(text(99990000), "99990K");
    EXPECT_EQ(text(1e8f), "100M");
    EXPECT_EQ(text(2.5e11f), "250B");
    // The decimal sign comes from the locale's texts: 123.456 thousand is rounded to one digit and
    // written with a comma.
    I18n::SetLocale("ru-RU", {{"decimal_sign", ","}});
    EXPECT_EQ(text(123456), "123,5K");
    // The locale is global, so it is put back for the tests that follow.
    I18n::SetLocale("en-US", {});
}

}  // namespace
}  // namespace Brindlemark
