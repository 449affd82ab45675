/*
 * Builds a target entry from either a unit or a projectile, leaving the other reference and the
 * chain fields at their defaults.
 */
#include "battle/abilities/UnitApply.h"

#include "battle/projectiles/Projectile.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

UnitApply::UnitApply(Unit* targetUnit, Vector3 origin, Vector3 hit)
    : unit(targetUnit), from(origin), to(hit) {}

UnitApply::UnitApply(Projectile* targetProjectile, Vector3 origin, Vector3 hit)
    : projectile(targetProjectile), from(origin), to(hit) {}

}  // namespace Brindlemark
