#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

// Forces act on the units' bodies; the units show what comes of them. Directions needn't have length 1: the
// force grows with them.

/// The force that moves units of all weights alike, but for very heavy ones.
float ForceForWeight(const Unit* unit, float halvingWeight);

/// Throws units, and into the air when it is strong enough.
class Knockback : public Effect {
  public:
    EFFECT(Knockback)
    void ReadValues(Values& values) override;
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;

    /// Rolls; false: the unit withstands it.
    static bool CheckForForceResistanceArtifactEffects(Unit* unit, float force);
    static void ApplyKnockBackForceToUnit(Unit* unit, float force, Vector2 direction);

  protected:
    virtual float GetForceAmount() const;
    /// Away from where it comes, or a little to one side.
    Vector2 Direction(const UnitApply& target) const;
    void TellHunt(const Unit* unit) const;

    float m_force = 0;
    float m_normalComponent = 0;
    int knockBackCounter = 0;

  private:
    bool m_randomDir = false, m_useVelocity = false;
};

/// Makes units slide.
class Pushback : public Effect {
  public:
    EFFECT(Pushback)
    void ReadValues(Values& values) override { values.Read("force", m_force); }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override;

    static void ApplyPushBackForceToUnit(Unit* unit, Vector2 direction, float force, Unit* applier);
    static void ApplyPushBackForceToUnitWithoutCheckingForForceArtifactPrevention(Unit* unit,
                                                                                  Vector2 direction,
                                                                                  float force, Unit* applier);

  private:
    float m_force = 200;
};

}  // namespace Brindlemark
