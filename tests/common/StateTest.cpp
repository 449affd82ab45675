/*
 * Runs state machines with screens that log "+name" on entering, "name" on each execution and
 * "-name" on leaving, and compares the whole log. Each Step() updates the fixture's machine, and a
 * running state updates the machine for its own sub-states. The tests cover the order of changes,
 * nested states, actions, states that throw, and what a state leaves behind in the entity systems,
 * where LiveCount() shows leftovers.
 */
#include "common/State.h"

#include "support/Framework.h"

namespace {

std::string g_log;

class Screen : public State {
  public:
    void Construct(std::string name) {
        State::Construct();
        m_name = std::move(name);
    }
    void Enter() override {
        g_log += "+" + m_name;
        State::Enter();
        // Asked for while the machine is still entering this state, so the request has to wait its
        // turn behind those made earlier.
        if (m_next) m_stateMachine->ChangeState(m_next);
    }
    void Execute() override {
        g_log += m_name;
        State::Execute();
    }
    void Exit() override {
        // The base leaves the sub-states, so calling it before logging puts the inner screen
        // first: "-i-o".
        State::Exit();
        g_log += "-" + m_name;
        m_next = nullptr;
    }
    void Press(const std::string& key) { g_log += "[" + key + "]"; }
    void Give(const std::string& key, const Any& data) { g_log += "[" + key + data.Get<std::string>() + "]"; }

    std::string m_name;
    Ref<State> m_next;
};

class States : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        g_log.clear();
        m_machine = New<StateMachine>();
    }
    void TearDown() override {
        m_machine->Destroy();
        m_machine = nullptr;
        FrameworkTest::TearDown();
    }
    void DuringStates() override { m_machine->Update(); }

    Ref<StateMachine> m_machine;
};

// "b" is requested before "a" has been entered, and "a" asks for "c" only on entering, so "c"
// comes last. The three steps log "+aa", "-a+bb" and "-b+cc".
TEST_F(States, ChangeOnePerUpdateInTheOrderOfTheRequests) {
    Screen* a = New<Screen>("a");
    a->m_next = New<Screen>("c");
    m_machine->ChangeState(a);
    m_machine->ChangeState(New<Screen>("b"));
    Step(3);
    EXPECT_EQ(g_log, "+aa-a+bb-b+cc");
    EXPECT_FALSE(m_machine->RevertToPreviousState()) << "b has exited and can't run again";
}

TEST_F(States, LeaveFromTheInsideOut) {
    Screen* outer = New<Screen>("o");
    m_machine->ChangeState(outer);
    Step();
    outer->m_subStateMachine->ChangeState(New<Screen>("i"));
    Step();
    // This request is still waiting when the outer state is left, and it must be dropped with it.
    outer->m_subStateMachine->ChangeState(New<Screen>("never entered"));
    m_machine->ChangeStateImmediately(New<Screen>("n"));
    Step();
    EXPECT_EQ(g_log,
              "+oo"
              "o+ii"
              "-i-o+n"
              "n");
    EXPECT_EQ(EntityManager::LiveCount(), 1) << "only the running state's entity is left";
}

TEST_F(States, TakeActionsOrPassThemOn) {
    Screen* outer = New<Screen>("o");
    Screen* inner = New<Screen>("i");
    m_machine->ChangeState(outer);
    Step();
    outer->m_subStateMachine->ChangeState(inner);
    Step();
    g_log.clear();
    outer->SetAction("up", State::Action(outer, &Screen::Give));
    inner->SetAction("press", State::Action(inner, &Screen::Press));
    // A second key for the same action; the handler receives the key that was called, hence
    // "[also]".
    inner->AddKeyToAction("press", "also");
    inner->PassAction("up");
    // No state further out knows this key. A passed action still counts as taken, so the call
    // returns true although nothing is logged.
    inner->PassAction("nowhere");
    EXPECT_TRUE(inner->CallAction("press"));
    EXPECT_TRUE(inner->CallAction("also"));
    EXPECT_TRUE(inner->CallAction("up", "!"));
    EXPECT_TRUE(inner->CallAction("nowhere"));
    EXPECT_FALSE(inner->CallAction("unknown"));
    inner->PauseAction("press");
    EXPECT_FALSE(inner->CallAction("press"));
    EXPECT_EQ(g_log, "[press][also][up!]");
    EXPECT_EQ(inner->GetRootState(), outer);
}

/// Fails in one of its steps, before the base's.
class Faulty final : public Screen {
  public:
    void Construct(std::string step) {
        Screen::Construct("x");
        m_step = std::move(step);
    }
    // Failing before the base call means that the step neither logs nor does its usual work.
    void Enter() override { m_step == "Enter" ? Fail() : Screen::Enter(); }
    void Execute() override { m_step == "Execute" ? Fail() : Screen::Execute(); }
    void Exit() override { m_step == "Exit" ? Fail() : Screen::Exit(); }

  private:
    static void Fail() { throw std::runtime_error("a faulty screen"); }
    std::string m_step;
};

// A failed Enter loses only "+x"; the state still executes, takes its sub-state "c" and leaves. A
// failed Execute never reaches the sub-states, so "c" is never entered. A failed Exit loses "-x",
// but "c" is still left properly and "next" follows. In each case the outer state goes on.
TEST_F(States, ThatFailHoldUpNobody) {
    const std::pair<const char*, const char*> cases[] = {
        {"Enter", "xx+cc-c-x+nextnext"}, {"Execute", "+x-x+nextnext"}, {"Exit", "+xxx+cc-c+nextnext"}};
    for (const auto& [step, log] : cases) {
        SCOPED_TRACE(step);
        // A plain State logs nothing, which keeps the outer state out of the expected logs.
        State* outer = New<State>();
        m_machine->ChangeState(outer);
        Step();
        g_log.clear();
        Faulty* faulty = New<Faulty>(step);
        outer->m_subStateMachine->ChangeState(faulty);
        Step();
        faulty->m_subStateMachine->ChangeState(New<Screen>("c"));
        Step();
        outer->m_subStateMachine->ChangeState(New<Screen>("next"));
        Step();
        EXPECT_EQ(g_log, log);
        EXPECT_EQ(EntityManager::LiveCount(), 2) << "the outer state's and the next one's";
    }
}

/// What a screen does to live: nothing of it may stay behind.
class Busy : public State {
  public:
    void Construct() { State::Construct(); }
    // Gives one entity a transform, a tween, a timer and an event subscription, and keeps no
    // pointer to any of them.
    void Enter() override {
        State::Enter();
        Entity* thing = EntityManager::AddEntity();
        TransformC* place = TransformS::AddComponent(thing);
        TweenS::AddTransformTween(place, TweenedProperty::Position, TweenStyle::BackOut, Vector3(1), 1, 0,
                                  true);
        TimerS::AddComponent(thing, "end", 1.4, 0, true, {this, &Busy::OnTimeout});
        EventS::SubscribeToEvent(thing, "a", "b", {this, &Busy::OnEvent});
        SetAction("self", State::Action(this, &Busy::OnAction));
    }
    void OnTimeout(TimerC*) { ++m_timeouts; }
    void OnEvent(EventC*, const Any&) {}
    void OnAction(const std::string&) {}
    int m_timeouts = 0;
};

TEST_F(States, LeaveNothingBehind) {
    Busy* busy = New<Busy>();
    m_machine->ChangeState(busy);
    // The state is still running after these steps, so its entity must have gone when the timer
    // ended and not through Exit().
    Step(90);
    EXPECT_EQ(busy->m_timeouts, 1);
    EXPECT_EQ(EntityManager::LiveCount(), 1) << "the state's own entity";
    EXPECT_EQ(TweenS::LiveCount() + TimerS::LiveCount() + EventS::LiveCount() + TransformS::LiveCount(), 0);
}

}  // namespace
