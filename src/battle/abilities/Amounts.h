#pragma once

#include <cmath>

#include "base/Numbers.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

// Units are damaged and healed by whole points.

inline float Truncated(float amount) {
    return static_cast<float>(TruncToInt32(amount));
}
/// Halves go to the even neighbour.
inline float Rounded(float amount) {
    return static_cast<float>(RoundToInt32(amount));
}
inline float RoundedUp(float amount) {
    return static_cast<float>(TruncToInt32(std::ceil(amount)));
}

/// The unit remembers who deals the blow, for what it survives. Answers whether it was killed.
inline bool HitByAttacker(Unit* unit, float amount, Unit* attacker, DamageType type,
                          bool isReflected = false) {
    unit->m_a = attacker;
    return unit->Damage(amount, attacker, type, isReflected);
}
/// Damage that a unit does to itself, or has from its own state, is nobody's attack.
inline void HitWithoutAttacker(Unit* unit, float amount, Unit* applier, DamageType type) {
    unit->Damage(amount, applier, type);
    unit->m_a = nullptr;
}

}  // namespace Brindlemark
