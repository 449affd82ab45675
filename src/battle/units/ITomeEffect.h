#pragma once

#include <optional>

#include "base/Object.h"

namespace Brindlemark {

class Unit;

/// One effect of the tomes that a unit's group has learned. It never changes, so units share it.
class ITomeEffect : public Object {
  public:
    /// After an attack, `damage` is what the unit has just dealt. True when the effect is spent.
    virtual bool TakeEffect(Unit* unitToApplyTo, std::optional<float> damage) const = 0;
};

/// A tome's effect that comes again and again. Times are seconds of game time.
struct CooldownTomeEffect {
    Ref<ITomeEffect> m_tomeEffect;
    float m_currentRemainingCooldown = 0;
    float m_coolDown = 0;
};

/// A tome's effect, and when it takes place: "onInit", "preInit", "afterAttack", "afterDamage", "coolDown" or
/// "decreasingCooldown".
struct EffectEntry {
    Ref<ITomeEffect> effect;
    std::string activationType;
};

}  // namespace Brindlemark
