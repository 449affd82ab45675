#pragma once

#include "battle/abilities/UnitApply.h"
#include "battle/units/DamageType.h"

namespace Brindlemark {

class Ability;

/// An ability that damage sets off, and which kinds of damage do.
struct AbilityTrigger {
    Ref<Ability> m_ability;
    bool m_melee = false, m_ranged = false, m_condition = false, m_buff = false, m_any = false;

    /// The ability gets a copy of the targets.
    void Apply(const TargetList& targets, DamageType damageType) const;
    bool operator==(const AbilityTrigger&) const = default;
};

}  // namespace Brindlemark
