#pragma once

#include "battle/projectiles/FlyingProjectile.h"

namespace Brindlemark {

/// Flies straight on, as far as the shooter's range reaches, and ends at the first hit.
class LineProjectile : public FlyingProjectile {
  public:
    PROJECTILE(LineProjectile)
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override;
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override;

  protected:
    void Fly() override;
    virtual void UpdateRange();
    /// Turns it and its shadow on the way to the place.
    void Show(Vector3 place);
    /// Where it is after this tick.
    Vector3 NextPlace();
};

}  // namespace Brindlemark
