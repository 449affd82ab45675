#pragma once

#include "base/Delegate.h"
#include "battle/units/DamageType.h"

namespace Brindlemark {

class Ability;
class BuffData;
class Unit;

using AfterDeathCallback = Delegate<void(Unit* unit)>;
/// Told before a target is damaged; the ability is that of the projectile when one carries the damage.
using BeforeDamageCallback = Delegate<void(Unit* applier, Ability* applyingAbility, Unit* target)>;
/// True stops the death.
using CheckBeforeDeathIfActuallyDiedCallback = Delegate<bool(Unit* unit)>;
using DamageCausedCallback = Delegate<void(Unit* applier, float damage, DamageType type)>;
/// Gives a factor for the damage.
using ModifyDamageCallback = Delegate<float(Unit* applier, Unit* target, DamageType damageType)>;
using ConditionAvoidedCallback = Delegate<void(Unit* applier, Unit* target, const BuffData* buff)>;
using BuffAppliedSuccesfullyCallback = Delegate<void(const BuffData* buff)>;

namespace Artifacts {
using UnitOnKillCallback = Delegate<void(Unit* killer, Unit* killed)>;
using AfterAttackCallback = Delegate<void(Unit* unit)>;
}  // namespace Artifacts

}  // namespace Brindlemark
