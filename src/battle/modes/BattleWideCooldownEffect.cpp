/*
 * Lets a boss apply one effect to all living units of an army whenever its cooldown has run out.
 */
#include "battle/modes/BattleWideCooldownEffect.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "framework/Main.h"
#include "framework/TransformS.h"

namespace Brindlemark {

void BattleWideCooldownEffect::Update(Unit* boss, const BrindlemarkLevel& army) {
    currentCooldownTimer -= Main::m_gameDeltaTime;
    if (currentCooldownTimer > 0) return;
    // Added, not set, so that the overshoot isn't lost: with a cooldown of 5 and a timer at -0.1,
    // the next wait is 4.9 seconds.
    currentCooldownTimer += cooldown;
    TargetList targets;
    const Vector3 from = boss->m_TC->transform->Position();
    for (const Ref<UnitGroup>& group : army.GetAllUnitGroups()) {
        for (const Ref<UnitBase>& child : group->m_children) {
            auto* unit = static_cast<Unit*>(child.Get());
            if (!unit->m_dead && !unit->m_removed)
                targets.emplace_back(unit, from, unit->m_TC->transform->Position());
        }
    }
    // The applier has to be known before the effect is applied.
    effect->SetApplier(boss);
    effect->Apply(from, from, targets);
}

}  // namespace Brindlemark
