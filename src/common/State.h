#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/Any.h"
#include "base/Delegate.h"

class Entity;
class StateMachine;

/// A screen, or a step of a flow. It is entered once; a screen that has to run again is made anew. Subclasses
/// have a Construct() that calls this one by name, and call the base's Enter, Execute and Exit from theirs.
class State : public Object {
  public:
    TYPE_NAME(State)
    using Action = Delegate<void(const std::string& key, const Any& data)>;

    void Construct();

    virtual void Enter();
    /// Once per tick while the state is current.
    virtual void Execute();
    /// The deepest running child state leaves first.
    virtual void Exit();

    /// Adds the action, or replaces the one under the key.
    void SetAction(const std::string& key, Action action);
    /// Makes the action that stands under `actionKey` now answer to another key too.
    void AddKeyToAction(const std::string& actionKey, const std::string& additionalKey);
    /// Calls of the key that this state has no action for go to the parent state.
    void PassAction(const std::string& key) { m_passToParentActions.insert(key); }
    void RemoveAction(const std::string& key);
    /// A paused key is refused.
    void PauseAction(const std::string& key) { m_pausedActions.insert(key); }
    void ResumeAction(const std::string& key) { m_pausedActions.erase(key); }

    /// Answers whether the call was taken; one that was passed on always is. The log has those that nobody
    /// takes.
    bool CallAction(const std::string& key, const Any& data = {});
    /// For news, of which not every screen makes use.
    bool TakesAction(const std::string& key) const;

    State* GetRootState();

    /// Components that belong to the screen hang on it and go when the state exits.
    Handle<Entity> m_stateEntity;
    /// The machine that the state runs in, and its own for child states.
    Link<StateMachine> m_stateMachine{Self()};
    Ref<StateMachine> m_subStateMachine;
    Link<State> m_parentState{Self()};

  private:
    friend class StateMachine;
    /// Gives back what the state has, entered or not.
    void LetGo();

    std::set<std::string> m_pausedActions;
    std::map<std::string, Action> m_actions;
    std::set<std::string> m_passToParentActions;
};

/// Runs one state at a time and applies requested changes, one per update. An error in a state is logged;
/// those around it and the next one run all the same.
class StateMachine final : public Object {
  public:
    TYPE_NAME(StateMachine)
    /// Becomes the parent state's own machine when that has none yet.
    explicit StateMachine(State* parentState = nullptr);

    /// Takes effect in the next update that has no earlier change to make.
    void ChangeState(State* newState);
    /// Applies at most one change, then runs the current state.
    void Update();
    /// Now, beside the pending changes.
    void ChangeStateImmediately(State* newState);
    void ClearState();
    /// Leaves the current state. Pending changes stay.
    void Destroy();
    /// Drops the pending changes; their states will never run.
    void ForgetChanges();
    /// False when there is no previous state that could run again.
    bool RevertToPreviousState();

    State* GetCurrentState() const { return m_currentState; }
    State* GetPreviousState() const { return m_previousState; }
    State* GetChangeToState() const {
        return m_queuedChangeStates.empty() ? nullptr : m_queuedChangeStates.front().Get();
    }

    Ref<State> m_parentState;

  private:
    void EnterState(State* newState);
    static void ExitState(State* state);

    Ref<State> m_currentState;
    Ref<State> m_previousState;
    /// The first one is the pending change.
    std::vector<Ref<State>> m_queuedChangeStates;
};
