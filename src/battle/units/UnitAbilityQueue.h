#pragma once

#include <deque>
#include <string_view>

#include "base/Object.h"

namespace Brindlemark {

class Ability;
struct UnitState;

/// Whose turn it is among the abilities of a unit that uses them one after the other, with a pause between
/// them. Those that something else sets off wait for nobody.
class UnitAbilityQueue {
  public:
    static constexpr float INTERVAL_BETWEEN_QUEUE = 0.5f;

    explicit UnitAbilityQueue(UnitState& unit) : m_unit(unit) {}

    /// With all that the unit has.
    void Fill();
    void Clear();
    /// In each tick. Answers whether no ability has its turn just now.
    bool Pauses(float deltaTime);
    bool HasTurn(const Ability* ability) const;
    /// Ends its turn, unless its buff does.
    void AbilityComplete(Ability* ability, bool forceStop = false);
    /// That buff has ended.
    void AbilityComplete(std::string_view buffName);

  private:
    void UpdateAbilityQueue();
    void EndTurn();

    UnitState& m_unit;
    std::deque<Ref<Ability>> _abilityQueue;
    Ref<Ability> _currentQueuingAbility;
    float _deltaQueueIntervalTimer = 0;
};

}  // namespace Brindlemark
