#pragma once

#include "battle/abilities/Effect.h"

namespace Brindlemark {

class BrindlemarkLevel;

/// For later raids: what the boss does to a whole army, again and again.
struct BattleWideCooldownEffect {
    Ref<Effect> effect;
    float cooldown = 0;  ///< seconds
    float currentCooldownTimer = 0;

    /// In each tick of the fight.
    void Update(Unit* boss, const BrindlemarkLevel& army);
};

}  // namespace Brindlemark
