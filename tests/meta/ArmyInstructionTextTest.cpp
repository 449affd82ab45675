/*
 * Tests the line of text that tells what an army lacks: which sentence is chosen, how long it
 * stays and where it stands. The fixture builds a screen by hand, with a game, a state and an army
 * that the tests change directly. Step lets frames pass, and the text is then read back from the
 * widget tree.
 */
#include "meta/widgets/ArmyInstructionText.h"

#include "battle/field/BrindlemarkLevel.h"
#include "common/BmState.h"
#include "common/FtueManager.h"
#include "meta/Lobby.h"
#include "meta/Widgets.h"

using namespace Brindlemark;

namespace {

class ArmyInstructionTextTest : public WidgetsTest {
  protected:
    void SetUp() override {
        WidgetsTest::SetUp();
        Main::m_currentGame = m_game;
        GameManager::m_ftueManager = New<FtueManager>();
        // Gathers what the state is made from. A power of 80 out of 100 means that the army is
        // short of power in all these tests.
        IBmState shared;
        shared.m_currentLevel = m_army = New<BrindlemarkLevel>(100, 100);
        shared.m_levelArmyPower = New<ObservableValue>(80);
        shared.m_maxArmyPower = shared.m_maxSagaArmyPower = New<ObservableValue>(100);
        m_screen = New<UICanvas>(nullptr);
        m_screen->m_state = m_state = New<BmState>(shared);
        m_text = New<UIArmyInstructionText>(m_screen);
        // Lays the screen out once, so that positions can be read.
        m_screen->Update();
    }
    void TearDown() override {
        // The state leaves while its army still exists, and the game goes last, after the widgets.
        m_state->Exit();
        m_state = nullptr;
        m_army->Destroy();
        m_army = nullptr;
        m_screen = nullptr;
        m_text = nullptr;
        Main::m_currentGame = m_game = nullptr;
        WidgetsTest::TearDown();
    }
    // Goes depth first and takes the first text it meets; null if there is none, so Shown needs a
    // widget that has one.
    static const UITextBase* FindText(const UIComponent* below) {
        if (const auto* text = dynamic_cast<const UITextBase*>(below)) return text;
        const UITextBase* found = nullptr;
        for (size_t i = 0; i < below->m_childs.size() && !found; ++i)
            found = FindText(below->m_childs[i]);
        return found;
    }
    std::string Shown() const { return FindText(m_text)->Text(); }

    Ref<LobbyGame> m_game = New<LobbyGame>();
    Ref<BrindlemarkLevel> m_army;
    Ref<BmState> m_state;
    Ref<UICanvas> m_screen;
    Ref<UIArmyInstructionText> m_text;
};

}  // namespace

TEST_F(ArmyInstructionTextTest, SaysWhatTheArmyLacks) {
    Step();
    EXPECT_EQ(Shown(), "No active units on the field.");
    m_army->m_isValidArmy = true;
    Step();
    EXPECT_EQ(Shown(), "") << "new players haven't learnt of army power yet";
    Data::PlayerData* player = New<Data::PlayerData>();
    // The hint about power waits until this step of the tutorial is finished.
    player->ftueList = {static_cast<int>(FtueSteps::giveGemsToPlayer)};
    GameManager::m_ftueManager->UpdateFinishedFtueStepList(player, false);
    Step();
    EXPECT_EQ(Shown(), "Army power not fully used.");
    // The forced text lasts 10 frames: it is still there after 9 and gone after 9 + 2 = 11.
    m_text->ForceArmyPowerState(ArmyPowerTextState::RankUp, 10);
    Step(9);
    EXPECT_EQ(Shown(), "Your army power has grown!");
    Step(2);
    EXPECT_EQ(Shown(), "Army power not fully used.");

    m_text->PassOverWhatLacks();
    m_army->m_isValidArmy = false;  // as when another screen's army takes its place in the same frame
    Step(3);
    EXPECT_EQ(Shown(), "");
    m_army->m_isValidArmy = true;
    Step();
    EXPECT_EQ(Shown(), "Army power not fully used.");
    // The hint doesn't fade in 300 frames, as the power was not said to be shown elsewhere.
    Step(5 * 60);
    EXPECT_EQ(Shown(), "Army power not fully used.");
}

TEST_F(ArmyInstructionTextTest, LeavesTheGroupsToBeSeenWhereThePowerIsShown) {
    Data::PlayerData* player = New<Data::PlayerData>();
    player->ftueList = {static_cast<int>(FtueSteps::giveGemsToPlayer)};
    GameManager::m_ftueManager->UpdateFinishedFtueStepList(player, false);
    m_army->m_isValidArmy = true;
    m_text->SetPowerShown(true);
    // Where the power is shown the hint fades: it is there after 120 frames and gone after 240.
    Step(2 * 60);
    EXPECT_EQ(Shown(), "Army power not fully used.");
    Step(2 * 60);
    EXPECT_EQ(Shown(), "");
    // Brings the hint back at once, without a frame in between.
    m_text->SetPowerShown(false);
    EXPECT_EQ(Shown(), "Army power not fully used.") << "nothing else tells it now";

    m_text->SetPowerShown(true);
    m_text->UpdateArmyPowerText(true);
    Step(60);
    // The army becomes invalid while the hint is still up, and the new text must outlast the time
    // in which the hint would have faded.
    m_army->m_isValidArmy = false;
    Step(5 * 60);
    EXPECT_EQ(Shown(), "No active units on the field.") << "only the other text fades";
}

TEST_F(ArmyInstructionTextTest, BouncesAndComesToRest) {
    Step();
    const UIComponent* text = FindText(m_text);
    const float rest = text->m_TC->transform->Position().y;
    float highest = rest;
    for (int frame = 0; frame < 120; ++frame) {
        // Asked for in ten frames running, the bounces must not add up: the top stays about 10
        // above the rest.
        if (frame < 10) m_text->BounceArmyPowerInstructionText();
        Step();
        highest = std::max(highest, text->m_TC->transform->Position().y);
    }
    EXPECT_NEAR(highest, rest + 10, 2);
    EXPECT_NEAR(text->m_TC->transform->Position().y, rest, 0.1f);
}

TEST_F(ArmyInstructionTextTest, StandsBelowGroupsThatShowTheirLevels) {
    const auto height = [](const UIComponent* text) { return text->m_TC->transform->Position().y; };
    auto* below = New<UIArmyInstructionText>(m_screen, true);
    m_screen->Update();
    EXPECT_LT(height(below), height(m_text) - 0.3f * static_cast<float>(UIManager::ScreenHeight));
    const float before = height(below);
    // The comparison below is exact, so coming back has to restore the place and not drift by
    // small steps.
    below->SetPowerShown(true);
    below->SetPowerShown(false);  // the editor was open
    EXPECT_EQ(height(below), before);
}
