#pragma once

#include "battle/abilities/Effect.h"
#include "battle/units/DamageType.h"

namespace Brindlemark {

/// Finishes off weak units.
class KillUnitWithLessThanHealth final : public Effect {
  public:
    EFFECT(KillUnitWithLessThanHealth)
    void ReadValues(Values& values) override { values.Read("limit", m_limit); }
    void ApplyTo(Unit* unit) override;
    /// For units that do it with each hit.
    void OnDamageVersion(Unit* applier, Ability* applyingAbility, Unit* target);

    float m_limit = 0;  ///< a share of the unit's health

  private:
    void Finish(Unit* unit, DamageType type) const;
};

/// Rolls when the unit is frozen; answers whether it went to pieces.
bool TryKillUnitWithFreeze(Unit* unit, float probability);

}  // namespace Brindlemark
