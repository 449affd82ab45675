#include "common/State.h"

#include "engine/Sdk.h"
#include "framework/Debug.h"
#include "framework/Entity.h"

/// The player's way through the game, for those who help them.
static void AddBreadcrumb(const char* what, const State* state) {
    Engine::Sdk::support->AddBreadcrumb(what + std::string(state->TypeName()));
}

void State::Construct() {
    m_stateEntity = EntityManager::AddEntity();
    m_stateEntity->m_persistent = true;
    New<StateMachine>(this);
}

void State::Enter() {
    AddBreadcrumb("Enter: ", this);
}

void State::Execute() {
    if (m_subStateMachine) m_subStateMachine->Update();
}

void State::Exit() {
    AddBreadcrumb("Exit: ", this);
    if (m_subStateMachine) m_subStateMachine->Destroy();
    LetGo();
}

void State::LetGo() {
    if (m_subStateMachine) m_subStateMachine->ForgetChanges();
    m_subStateMachine = nullptr;
    EntityManager::RemoveEntity(m_stateEntity, true, true, true);
    m_stateEntity = nullptr;
    m_actions.clear();
    m_passToParentActions.clear();
    Retire();
}

void State::SetAction(const std::string& key, Action action) {
    m_actions[key] = std::move(action);
}

void State::AddKeyToAction(const std::string& actionKey, const std::string& additionalKey) {
    if (const auto it = m_actions.find(actionKey); it != m_actions.end())
        SetAction(additionalKey, Action(it->second));
}

void State::RemoveAction(const std::string& key) {
    m_actions.erase(key);
    m_passToParentActions.erase(key);
}

bool State::CallAction(const std::string& key, const Any& data) {
    if (m_pausedActions.contains(key)) return false;
    const Ref<State> running = this;
    if (const auto it = m_actions.find(key); it != m_actions.end()) {
        const Action action = it->second;
        action(key, data);
        return true;
    }
    if (!m_passToParentActions.contains(key) || !m_parentState) {
        // A screen that was left can still be called by what was open over it.
        if (!IsRetired()) Debug::LogError("Nobody takes " + key + " in " + std::string(TypeName()));
        return false;
    }
    m_parentState->CallAction(key, data);
    return true;
}

bool State::TakesAction(const std::string& key) const {
    return m_actions.contains(key) ||
           (m_passToParentActions.contains(key) && m_parentState && m_parentState->TakesAction(key));
}

State* State::GetRootState() {
    State* root = this;
    while (root->m_parentState)
        root = root->m_parentState;
    return root;
}

StateMachine::StateMachine(State* parentState) : m_parentState(parentState) {
    if (parentState && !parentState->m_subStateMachine) parentState->m_subStateMachine = this;
}

void StateMachine::ChangeState(State* newState) {
    m_queuedChangeStates.push_back(newState);
}

void StateMachine::EnterState(State* newState) {
    m_currentState = newState;
    newState->m_stateMachine = this;
    newState->m_parentState = m_parentState;
    Guarded(newState, "Enter", [newState] { newState->Enter(); });
}

void StateMachine::ExitState(State* state) {
    Guarded(state, "Exit", [state] { state->Exit(); });
    // It may have failed before it gave back what it has.
    if (!state->IsRetired()) state->State::Exit();
}

void StateMachine::Update() {
    const Ref<StateMachine> running = this;
    if (!m_queuedChangeStates.empty()) {
        // It stays the first in the queue until it is entered, so that changes which it requests come after
        // it.
        const Ref<State> next = m_queuedChangeStates.front();
        ClearState();
        EnterState(next);
        if (GetChangeToState() == next) m_queuedChangeStates.erase(m_queuedChangeStates.begin());
    }
    if (const Ref<State> current = m_currentState)
        Guarded(current.Get(), "Execute", [&current] { current->Execute(); });
}

void StateMachine::ChangeStateImmediately(State* newState) {
    const Ref<State> next = newState;
    m_previousState = m_currentState;
    if (const Ref<State> current = m_currentState) ExitState(current);
    EnterState(next);
}

void StateMachine::ClearState() {
    const Ref<State> current = m_currentState;
    if (!current) return;
    m_previousState = current;
    ExitState(current);
    if (m_currentState == current) m_currentState = nullptr;
}

void StateMachine::Destroy() {
    if (const Ref<State> current = m_currentState) ExitState(current);
    m_currentState = m_previousState = nullptr;
}

void StateMachine::ForgetChanges() {
    for (const Ref<State>& state : std::exchange(m_queuedChangeStates, {}))
        state->LetGo();
}

bool StateMachine::RevertToPreviousState() {
    if (!m_previousState || m_previousState->IsRetired()) return false;
    ChangeState(m_previousState);
    return true;
}
