#pragma once

#include <vector>

#include "base/Maths.h"
#include "base/Object.h"

namespace Brindlemark {

class Projectile;
class Unit;

/// One target of an effect. All effects of one activation share a list of them: those that choose targets
/// fill it, those that filter change it, and the others act on what it holds.
struct UnitApply {
    UnitApply(Unit* targetUnit, Vector3 origin, Vector3 hit);
    UnitApply(Projectile* targetProjectile, Vector3 origin, Vector3 hit);

    Ref<Projectile> projectile;  ///< one that stands in the way, such as a shield
    Ref<Unit> unit;              ///< none for projectiles
    Vector3 from, to;
    bool start = true;  ///< begins a chain
    int linkCount = 1;  ///< of the chain
    int startIndex = 0;
    bool critDamage = false;
};

using TargetList = std::vector<UnitApply>;

}  // namespace Brindlemark
