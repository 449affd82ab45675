#pragma once

#include <vector>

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
using OnDamageCallback = Delegate<void(float amount, DamageType type)>;
using OnDamageArtifactCallback = Delegate<void(Unit* unit, Unit* applier)>;
using OnHealCallback = Delegate<void(float amount)>;
using ConditionAvoidedCallback = Delegate<void(Unit* applier, Unit* target, const BuffData* buff)>;
using BuffAppliedSuccesfullyCallback = Delegate<void(const BuffData* buff)>;

namespace Artifacts {
using UnitOnKillCallback = Delegate<void(Unit* killer, Unit* killed)>;
using AfterAttackCallback = Delegate<void(Unit* unit)>;
}  // namespace Artifacts

/// Whom a unit tells what it does and what happens to it. Some of them have a say in it. A Remove takes out
/// all that are equal.
struct UnitCallbacks {
    // --- Others hurt or heal it.
    void AddOnDamageCallback(OnDamageCallback c) { m_onDamageCallbacks.push_back(std::move(c)); }
    void RemoveAddOnDamageCallBack(const OnDamageCallback& c) { std::erase(m_onDamageCallbacks, c); }
    void AddOnDamageArtifactCallback(OnDamageArtifactCallback c) {
        m_onDamageArtifactCallbacks.push_back(std::move(c));
    }
    void AddHealCallback(OnHealCallback c) { m_onHealCallback.push_back(std::move(c)); }

    // --- It attacks.
    void AddOnDamageDealtCallback(BeforeDamageCallback c) {
        m_beforeDamageDealtCallbacks.push_back(std::move(c));
    }
    void RemoveBeforeDamageCallback(const BeforeDamageCallback& c) {
        std::erase(m_beforeDamageDealtCallbacks, c);
    }
    void AddModifyDealthDamageCallback(ModifyDamageCallback c) {
        m_modifyDealthDamageCallbacks.push_back(std::move(c));
    }
    void AddDamageDealthCallback(DamageCausedCallback c) { m_damageDealtCallbacks.push_back(std::move(c)); }
    void AddAfterAttackCallback(Artifacts::AfterAttackCallback c) {
        m_afterAttackCallbacks.push_back(std::move(c));
    }
    void RemoveAfterAttackCallback(const Artifacts::AfterAttackCallback& c) {
        std::erase(m_afterAttackCallbacks, c);
    }
    void AddOnKillCallback(Artifacts::UnitOnKillCallback c) { m_unitOnKillCallback.push_back(std::move(c)); }

    // --- It dies.
    void AddBeforeCheckIfProceedWithDeathActually(CheckBeforeDeathIfActuallyDiedCallback c) {
        m_checkBeforeDeathIfActuallyDiedCallback.push_back(std::move(c));
    }
    void AddBeforeDeathCallback(AfterDeathCallback c) { m_beforeDeathCallback.push_back(std::move(c)); }
    void AddAfterDeathCallback(AfterDeathCallback c) { m_afterDeathCallback.push_back(std::move(c)); }
    void RemoveAfterDeathCallback(const AfterDeathCallback& c) { std::erase(m_afterDeathCallback, c); }

    std::vector<OnDamageCallback> m_onDamageCallbacks;
    std::vector<OnDamageArtifactCallback> m_onDamageArtifactCallbacks;
    std::vector<OnHealCallback> m_onHealCallback;
    std::vector<BeforeDamageCallback> m_beforeDamageDealtCallbacks;
    std::vector<ModifyDamageCallback> m_modifyDealthDamageCallbacks;
    std::vector<DamageCausedCallback> m_damageDealtCallbacks;
    std::vector<Artifacts::AfterAttackCallback> m_afterAttackCallbacks;
    std::vector<Artifacts::UnitOnKillCallback> m_unitOnKillCallback;
    std::vector<CheckBeforeDeathIfActuallyDiedCallback> m_checkBeforeDeathIfActuallyDiedCallback;
    std::vector<AfterDeathCallback> m_beforeDeathCallback, m_afterDeathCallback;
    /// Lets go of what its ability holds, when it dies or the battle ends. An ability sets it for itself.
    Delegate<void()> m_onDeathCleanUpAction;
};

}  // namespace Brindlemark
