/*
 * Passes the turn round those abilities of a unit that have no trigger. The end of a turn sets
 * _queueUpdateFlag; Pauses() then counts the interval and moves the turn on. The ability at work
 * stands in _currentQueuingAbility, outside the deque.
 */
#include "battle/units/UnitAbilityQueue.h"

#include "battle/abilities/Ability.h"
#include "battle/units/UnitState.h"

namespace Brindlemark {

void UnitAbilityQueue::Fill() {
    for (const Ref<Ability>& ability : m_unit.m_abilities)
        if (!ability->m_trigger) _abilityQueue.push_back(ability);
    if (_abilityQueue.empty()) return;
    _currentQueuingAbility = _abilityQueue.front();
    _abilityQueue.pop_front();
}

void UnitAbilityQueue::Clear() {
    _abilityQueue.clear();
    _currentQueuingAbility = nullptr;
}

// With ticks of 0.2 the timer goes 0.2, 0.4, 0.6: the third tick passes the turn but still answers
// true, so the next ability acts from the fourth.
bool UnitAbilityQueue::Pauses(float deltaTime) {
    if (!m_unit._queueUpdateFlag) return false;
    _deltaQueueIntervalTimer += deltaTime;
    if (_deltaQueueIntervalTimer < INTERVAL_BETWEEN_QUEUE) return true;
    _deltaQueueIntervalTimer = 0;
    m_unit._queueUpdateFlag = false;
    UpdateAbilityQueue();
    return true;
}

bool UnitAbilityQueue::HasTurn(const Ability* ability) const {
    return _currentQueuingAbility == ability;
}

void UnitAbilityQueue::UpdateAbilityQueue() {
    if (_abilityQueue.empty()) return;
    // With A at work and B, C waiting, B takes over and C, A wait.
    _abilityQueue.push_back(std::exchange(_currentQueuingAbility, _abilityQueue.front()));
    _abilityQueue.pop_front();
}

void UnitAbilityQueue::AbilityComplete(Ability* ability, bool forceStop) {
    if (!m_unit.m_takesTurns || ability->m_trigger) return;
    if (forceStop || ability->m_associateBuff.empty()) EndTurn();
}

void UnitAbilityQueue::AbilityComplete(std::string_view buffName) {
    if (m_unit.m_takesTurns && _currentQueuingAbility && _currentQueuingAbility->m_associateBuff == buffName)
        EndTurn();
}

void UnitAbilityQueue::EndTurn() {
    // A second end during the pause must not restart the timer.
    if (m_unit._queueUpdateFlag) return;
    _deltaQueueIntervalTimer = 0;
    m_unit._queueUpdateFlag = true;
}

}  // namespace Brindlemark
