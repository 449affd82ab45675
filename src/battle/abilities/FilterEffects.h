#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

/// Keeps one friend in need: one in a bad state, or else one that is hurt. Own units that the enemy controls
/// count as friends.
class FilterToOneTargetWithConditionOrInjury final : public Effect {
  public:
    EFFECT(FilterToOneTargetWithConditionOrInjury)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;
    /// The same for living units, from one side's view.
    static void ApplyFilter(TargetList& targets, bool enemy);

    static inline uint16_t RandomIndex = 0;
};

}  // namespace Brindlemark
