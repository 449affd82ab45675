#pragma once

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class Unit;

namespace Data {
class UnitBossDamageEntry;
}

/// What a raid's boss has taken in this battle from the player's groups, also from those that others have
/// summoned.
struct BossDamage {
    static BossDamage& OfBattle();
    void Record(const Unit& attacker, float amount);

    OrderedMap<int, Ref<Data::UnitBossDamageEntry>> byGroup;
};

}  // namespace Brindlemark
