#pragma once

#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

/// The third of the first battles can't be won without trained units, and the fourth, against the same
/// opponent, can't be lost with them: there, the enemies take more damage than they should. `army` tells
/// which battle it is, as the server counts them.
inline void GiveHandicap(const std::vector<Ref<UnitGroup>>& enemies, int army) {
    constexpr int kThird = 2, kFourth = 3, kId = 666;
    if (army != kThird && army != kFourth) return;
    const float reduction = army == kThird ? 0.5f : -1;
    for (const Ref<UnitGroup>& group : enemies) {
        for (const Ref<UnitBase>& child : group->m_children) {
            Unit& unit = static_cast<Unit&>(*child);
            unit.m_reduceMeleeDamageMultipliers.AddItem(reduction, kId);
            unit.m_reduceRangedDamageMultipliers.AddItem(reduction, kId);
        }
    }
}

}  // namespace Brindlemark
