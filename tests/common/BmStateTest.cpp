/*
 * Checks how nested screens report being entered and left, and what a screen takes over from the
 * one it is built from. The fixture drives one outer state machine, and static hooks on BmState
 * append "+name" or "-name" to a shared log. A test asks for a change, calls Step and then
 * compares the log or the shared data.
 */
#include "common/BmState.h"

#include "support/Framework.h"

/// Stands for the interface's values.
class ObservableValue : public Object {
  public:
    TYPE_NAME(ObservableValue)
};

namespace Brindlemark {

class PlayerInventoryData : public Object {
  public:
    TYPE_NAME(PlayerInventoryData)
    GameMode m_mode = GameMode::PVP;
};

namespace {

std::string g_log;

// A state with a name for the log. The hooks cast each reported state to this type, so the tests
// may put only Screens into the machines.
class Screen final : public BmState {
  public:
    TYPE_NAME(Screen)
    void Construct(const IBmState& shared, std::string name) {
        BmState::Construct(shared);
        m_name = std::move(name);
    }
    std::string m_name;
};

class SharedScreens : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        g_log.clear();
        // The hooks are static and outlive the fixture, so they are emptied before use and again
        // in TearDown; leftovers would log twice.
        BmState::s_entered = BmState::s_exited = {};
        BmState::s_entered.Add(+[](BmState* state) { g_log += "+" + static_cast<Screen*>(state)->m_name; });
        BmState::s_exited.Add(+[](BmState* state) { g_log += "-" + static_cast<Screen*>(state)->m_name; });
    }
    void TearDown() override {
        // The machine goes first, while the hooks and the framework are still in place.
        m_machine->Destroy();
        m_machine = nullptr;
        BmState::s_entered = BmState::s_exited = {};
        BmState::s_armySlotsType = nullptr;
        FrameworkTest::TearDown();
    }
    void DuringStates() override { m_machine->Update(); }

    Ref<StateMachine> m_machine = New<StateMachine>();
};

TEST_F(SharedScreens, AreReportedFromTheInsideOut) {
    Screen* a = New<Screen>(IBmState{}, "a");
    m_machine->ChangeState(a);
    Step();
    // Both changes are pending when Step runs. The outer machine switches first, so "i" is never
    // entered and leaves no trace in "+a-a+b".
    a->m_subStateMachine->ChangeState(New<Screen>(*a, "i"));
    m_machine->ChangeState(New<Screen>(*a, "b"));
    Step();
    EXPECT_EQ(g_log, "+a-a+b");
    // This time the inner screen gets a Step of its own and is entered. Leaving "b" then closes
    // "i" before "b", hence "-i-b+c".
    m_machine->GetCurrentState()->m_subStateMachine->ChangeState(New<Screen>(*a, "i"));
    Step();
    m_machine->ChangeState(New<Screen>(*a, "c"));
    Step();
    EXPECT_EQ(g_log, "+a-a+b+i-i-b+c");
}

TEST_F(SharedScreens, ShareTheirParentsData) {
    PlayerInventoryData* inventory = New<PlayerInventoryData>();
    Screen* parent = New<Screen>(IBmState{.m_maxArmyPower = New<ObservableValue>(),
                                          .m_maxSagaArmyPower = New<ObservableValue>(),
                                          .m_inventory = inventory},
                                 "parent");
    // Set before the child is built, to show that the button setup stays with the parent although
    // the child is constructed from it.
    parent->m_defaultButtonVisibilitySetup = New<ButtonSetup>(LobbyButtons{.showClans = true});
    Screen* child = New<Screen>(*parent, "child");
    m_machine->ChangeState(parent);
    Step();
    parent->m_subStateMachine->ChangeState(child);
    Step();
    EXPECT_FALSE(child->m_defaultButtonVisibilitySetup);

    // The mode is read from the inventory on each call, so changing it below switches the child
    // from one limit to the other without rebuilding the child.
    BmState::s_armySlotsType = +[](const Ref<PlayerInventoryData>& shown) { return shown->m_mode; };
    EXPECT_EQ(child->GetArmySensitiveMaxPower(), parent->m_maxArmyPower);
    inventory->m_mode = GameMode::SAGA;
    EXPECT_EQ(child->GetArmySensitiveMaxPower(), parent->m_maxSagaArmyPower);
}

}  // namespace
}  // namespace Brindlemark
