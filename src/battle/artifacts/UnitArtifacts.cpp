/*
 * Changes units one at a time. OnUnit drops calls without a unit and passes the rest to Change,
 * which either alters the unit at once or hangs a callback on it for later hits, kills, damage or
 * death. Effects meant to work once take their callback off again after they succeed. Values
 * stored under the effect's ID can be replaced or withdrawn by that ID. RollsForHit turns a chance
 * into a yes or no for a single hit.
 */
#include <unordered_map>

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/abilities/HealEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitGroup.h"
#include "framework/Main.h"

// Artifacts and elixirs that change single units.

namespace Brindlemark::Artifacts {

namespace {

/// The base of effects that act on units, and not on the battle as a whole.
class OnUnit : public ArtifactEffect {
  public:
    // Final, so derived effects can't get round the null check; Change may rely on having a unit.
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) final {
        if (unit) Change(unit);
    }

  protected:
    virtual void Change(Unit* unit) = 0;
};

// --- Buffs

class AddBuffToFaction final : public OnUnit {
  public:
    TYPE_NAME(AddBuffToFaction)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("faction", m_targetFaction);
        values.Read("markFrameActiveAtStart", m_markFrameActiveAtStart);
        values.Read("pulseIconAtStart", m_pulseIconAtStart);
    }

  private:
    // Outside a battle neither the frame nor the pulse is set up. The pulse waits for the start,
    // because it needs the battle that the callback brings.
    void Prepare(BattleFight* battle) override {
        if (!battle) return;
        if (m_markFrameActiveAtStart) ShowActiveFromStart();
        if (m_pulseIconAtStart) AtBattleStart({this, [this](BattleFight* started) { Pulse(started); }});
    }
    void Change(Unit* unit) override {
        if (!IsOf(unit, m_targetFaction)) return;
        // Units that hide by themselves do so better than with the artifact's buff.
        const bool hides = unit->HasAbility("StealthTomeStealth1") || unit->HasAbility("StealthTomeStealth2");
        // Both names must match, so a hiding unit still gets the other buffs of this effect.
        if (hides && m_artifactID == "NatureArtifact" && m_buffName == "NatureArtifactSecondaryStealthBuff")
            return;
        Give(unit, m_buffName);
    }
    std::string m_buffName;
    int m_targetFaction = 0;
    bool m_markFrameActiveAtStart = false, m_pulseIconAtStart = false;
};

// Change gives nothing by itself. The buff comes with each kill and goes to the killer, whoever
// was killed.
class BloodLustAddBuffToSelfOnEnemiesKilled final : public OnUnit {
  public:
    TYPE_NAME(BloodLustAddBuffToSelfOnEnemiesKilled)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }

  private:
    void Change(Unit* unit) override {
        unit->m_callbacks.AddOnKillCallback({this, &BloodLustAddBuffToSelfOnEnemiesKilled::Killed});
    }
    void Killed(Unit* killer, Unit* /*killed*/) { Give(killer, m_buffName); }
    std::string m_buffName;
};

class DashBoostMeleeMovementSpeedEffect final : public OnUnit {
  public:
    TYPE_NAME(DashBoostMeleeMovementSpeedEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }

  private:
    // The role is read from the group's data and not from the unit, so a unit without a group gets
    // no buff.
    void Change(Unit* unit) override {
        if (unit->m_parent &&
            std::ranges::count(unit->m_parent->m_data->unitRoles, UnitRoles::DAMAGE_MELEE) > 0)
            Give(unit, m_buffName);
    }
    std::string m_buffName;
};

// --- With each hit

/// Something that units do to those whom they are about to hurt.
class OnHit : public OnUnit {
  public:
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }

  protected:
    // Derived effects that override this must call it as well, as EnhanceMeleeEffect does, or
    // React is never reached.
    void Change(Unit* unit) override { unit->m_callbacks.AddOnDamageDealtCallback(Callback()); }
    // Builds an equal callback at each call, so the same expression serves to add it and later to
    // find and remove it.
    BeforeDamageCallback Callback() { return {this, &OnHit::Hit}; }
    virtual void React(Unit* attacker, const Ability& ability, Unit* target) = 0;
    std::string m_buffName;

  private:
    // Hits that lack an attacker, an ability or a target are dropped here, so React needs no null
    // checks.
    void Hit(Unit* attacker, Ability* ability, Unit* target) {
        if (attacker && ability && target) React(attacker, *ability, target);
    }
};

// There is no roll and no limit: each complete hit tries to give the buff.
class AddNewEffectToAbility final : public OnHit {
  public:
    TYPE_NAME(AddNewEffectToAbility)

  private:
    void React(Unit* /*attacker*/, const Ability& /*ability*/, Unit* target) override {
        Give(target, m_buffName);
    }
};

/// Each unit slows one enemy: the first whom the buff takes hold of.
class SlowDebuffOnHitEffect final : public OnHit {
  public:
    TYPE_NAME(SlowDebuffOnHitEffect)

  private:
    void React(Unit* attacker, const Ability& /*ability*/, Unit* target) override {
        // The callback goes only after the buff has taken hold. If the target refuses it, the
        // attacker keeps the callback and tries again with its next hit.
        if (Give(target, m_buffName)) attacker->m_callbacks.RemoveBeforeDamageCallback(Callback());
    }
};

/// Melee fighters hit harder and may stun.
class EnhanceMeleeEffect final : public OnHit {
  public:
    TYPE_NAME(EnhanceMeleeEffect)

  private:
    // Ranged units leave before anything is set, so they get neither the multiplier nor the chance
    // to stun. The secondary value is the attack multiplier; the primary value is kept for the
    // roll in React.
    void Change(Unit* unit) override {
        if (unit->m_isRangedUnit) return;
        unit->m_attackPowerMultipliers.AddOrReplace(m_secondaryValue, m_effectID);
        OnHit::Change(unit);
    }
    // The chance is scaled by the pace of the ability, so slow fighters aren't at a disadvantage
    // against quick ones.
    void React(Unit* /*attacker*/, const Ability& ability, Unit* target) override {
        if (RollsForHit(ability, m_primaryValue)) Give(target, m_buffName);
    }
};

// The counterpart of EnhanceMeleeEffect for ranged units, without a callback. The added range
// carries no ID, so unlike the multiplier it can't be replaced or withdrawn through the effect's
// ID.
class EnhanceRangedEffect final : public OnUnit {
  public:
    TYPE_NAME(EnhanceRangedEffect)

  private:
    void Change(Unit* unit) override {
        if (!unit->m_isRangedUnit) return;
        unit->AddUnitRange(m_primaryValue);
        unit->m_attackPowerMultipliers.AddOrReplace(m_secondaryValue, m_effectID);
    }
};

/// Weak targets fall at once.
class AddExecuteEffectToNatureUnits final : public OnUnit {
  public:
    TYPE_NAME(AddExecuteEffectToNatureUnits)

  private:
    // The limit is set here once for all units, since their callbacks share one execution object.
    void Prepare(BattleFight* /*battle*/) override { m_execution->m_limit = m_primaryValue; }
    void Change(Unit* unit) override {
        if (IsOf(unit, UnitTypes::NATURE))
            unit->m_callbacks.AddOnDamageDealtCallback(
                {m_execution, &KillUnitWithLessThanHealth::OnDamageVersion});
    }
    // Owned by the effect and not by a unit. The callbacks point to it, so it has to last as long
    // as they may be called.
    Ref<KillUnitWithLessThanHealth> m_execution = New<KillUnitWithLessThanHealth>();
};

// The multiplier is on the unit from the start and stays until its first attack is over, however
// long that takes.
class AttackBuffOnFirstStrikeEffect final : public OnUnit {
  public:
    TYPE_NAME(AttackBuffOnFirstStrikeEffect)

  private:
    AfterAttackCallback Callback() { return {this, &AttackBuffOnFirstStrikeEffect::HasAttacked}; }
    void Change(Unit* unit) override {
        unit->m_attackPowerMultipliers.AddOrReplace(m_primaryValue, m_effectID);
        unit->m_callbacks.AddAfterAttackCallback(Callback());
    }
    // Takes off both the bonus and the callback, so later attacks find nothing to undo.
    void HasAttacked(Unit* unit) {
        unit->m_attackPowerMultipliers.RemoveIfExists(m_effectID);
        unit->m_callbacks.RemoveAfterAttackCallback(Callback());
    }
};

// --- Health and resistance

class AddUnitMaxHealthAllFactions final : public OnUnit {
  public:
    TYPE_NAME(AddUnitMaxHealthAllFactions)

  private:
    void Change(Unit* unit) override {
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_primaryValue, m_effectID);
    }
};

// Does what AddUnitMaxHealthAllFactions does, but only for units that match the faction, and it
// shows itself as active when there is a battle.
class IncreaseUnitMaxHealth final : public OnUnit {
  public:
    TYPE_NAME(IncreaseUnitMaxHealth)
    void ReadValues(Values& values) override { values.ReadLeniently("faction", m_targetFaction); }

  private:
    void Prepare(BattleFight* battle) override {
        if (battle) ShowActiveFromStart();
    }
    void Change(Unit* unit) override {
        if (IsOf(unit, m_targetFaction))
            unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_primaryValue, m_effectID);
    }
    int m_targetFaction = 0;
};

// The template argument names the list of reductions to change, so one class serves several
// effects. Adding under the effect's ID replaces an earlier value instead of stacking a second
// one.
template <FloatArrayWithIDs UnitModifiers::* Reductions>
class DamageResistance final : public OnUnit {
  public:
    TYPE_NAME(DamageResistance)

  private:
    void Change(Unit* unit) override { (unit->*Reductions).AddOrReplace(m_primaryValue, m_effectID); }
};

/// Units take less damage while they are badly hurt.
class ResolveDamageResistEffect final : public OnUnit {
  public:
    TYPE_NAME(ResolveDamageResistEffect)
    void ReadValues(Values& values) override { values.ReadLeniently("healthThreshold", m_healthThreshold); }

  private:
    // The damage callback doesn't say who was hurt, so the unit is captured with it. It is held by
    // a handle, and OnDamageTaken stops if that yields null.
    void Change(Unit* unit) override {
        unit->m_callbacks.AddOnDamageCallback(
            {this, [this, hurt = Handle<Unit>(unit)](float, DamageType) { OnDamageTaken(hurt); }});
    }
    // Runs with each damage taken and decides afresh. With a threshold of 0.3, health of 25 out of
    // 100 gives 0.25 and the reduction is added; at 60 out of 100 the next damage takes it away.
    // Healing alone changes nothing until then.
    void OnDamageTaken(Unit* unit) const {
        if (!unit) return;
        // Removed first in both cases, so that repeated damage below the threshold leaves one
        // entry and not a growing pile.
        unit->m_reduceAllTypeDamageMultipliers.RemoveIfExists(m_effectID);
        if (unit->m_uli.health / unit->m_uli.maxHealth <= m_healthThreshold)
            unit->m_reduceAllTypeDamageMultipliers.AddItem(m_primaryValue, m_effectID);
    }
    float m_healthThreshold = 0;
};

class ConsumableAddBuffIgnoreTags final : public OnUnit {
  public:
    TYPE_NAME(ConsumableAddBuffIgnoreTags)
    void ReadValues(Values& values) override { m_ignoreTags = TagIds(values, "tags"); }

  private:
    // Each tag is stored with the effect's ID, which ties it to this effect. An empty list leaves
    // the unit as it was.
    void Change(Unit* unit) override {
        for (const int tag : Backwards(m_ignoreTags))
            unit->AddBuffIgnoreTag(tag, m_effectID);
    }
    std::vector<int> m_ignoreTags;
};

// Force is countered by a resistance of 1, stun by ignoring buffs with its tag. Neither depends on
// the effect's values.
class ConsumableAddStunAndForceImmunity final : public OnUnit {
  public:
    TYPE_NAME(ConsumableAddStunAndForceImmunity)

  private:
    void Change(Unit* unit) override {
        unit->m_immunities.AddPureForceResistance(1);
        unit->AddBuffIgnoreTag(BuffTag::STUN_TAG_ID, m_effectID);
    }
};

// One primary value serves as the rate for five kinds of immunity. Only the force rate is stored
// under the effect's ID; the other four are added without one.
class AddForceStunConditionImmunity final : public OnUnit {
  public:
    TYPE_NAME(AddForceStunConditionImmunity)

  private:
    void Change(Unit* unit) override {
        unit->m_immunities.AddForceImmunityRate(m_primaryValue, m_effectID);
        unit->m_immunities.AddPlagueImmunityRate(m_primaryValue);
        unit->m_immunities.AddBurnImmunityRate(m_primaryValue);
        unit->m_immunities.AddMindControlImmunityRate(m_primaryValue);
        unit->m_immunities.AddFreezeImmunityRate(m_primaryValue);
    }
};

class CauseTypelessPercentageDamage final : public OnUnit {
  public:
    TYPE_NAME(CauseTypelessPercentageDamage)

  private:
    // The loss is a share of maximum health, not of what is left, and is cut to a whole number:
    // 0.15 of 250 is 37.5, so 37 is taken.
    void Change(Unit* unit) override {
        const float damage = Truncated(unit->m_uli.maxHealth * m_primaryValue);
        unit->m_a = nullptr;
        // Ordinary units go through Damage, with no attacker named. For undamageable ones that
        // call is bypassed, so health and health bar are both changed by hand below; leaving one
        // out would make them disagree.
        if (!unit->m_data->unDamageable) {
            unit->Damage(damage, nullptr, DamageType::Piercing);
            return;
        }
        unit->m_uli.health -= damage;
        if (unit->m_healthBar) unit->m_healthBar->TakeDamage(damage);
    }
};

// --- Death

class EtherealArtifactDeathResurrectEffect final : public OnUnit {
  public:
    TYPE_NAME(EtherealArtifactDeathResurrectEffect)

  private:
    AfterDeathCallback Callback() { return {this, &EtherealArtifactDeathResurrectEffect::Died}; }
    void Change(Unit* unit) override { unit->m_callbacks.AddAfterDeathCallback(Callback()); }
    // Nobody returns after the battle has ended, nor if removed or petrified. The roll must be
    // below the primary value: at 0.2, a roll of 0.15 revives and 0.2 does not.
    void Died(Unit* unit) {
        if (unit->m_battleEnded || unit->m_removed || unit->m_petrified) return;
        if (Roll(int64_t{31} * NextSeed(Main::m_gameTicks)) >= m_primaryValue) return;
        unit->Resurrect(nullptr, 1);
        // Reached only after a revival, so this effect brings a unit back at most once for each
        // time it was hooked on. A failed roll leaves the callback in place.
        unit->m_callbacks.RemoveAfterDeathCallback(Callback());
        Pulse(unit->m_battleState);
    }
};

/// Once, a unit that would die goes on with its last strength.
class EtherealFactionClingToLifeEffect final : public OnUnit {
  public:
    TYPE_NAME(EtherealFactionClingToLifeEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }

  private:
    CheckBeforeDeathIfActuallyDiedCallback Callback() {
        return {this, &EtherealFactionClingToLifeEffect::Clings};
    }
    void Change(Unit* unit) override {
        unit->m_callbacks.AddBeforeCheckIfProceedWithDeathActually(Callback());
    }
    // True reports that the unit clung to life, false that its death may go on. The callback is
    // erased only on success, so a check made after the battle or on a dead unit doesn't use up
    // the one rescue.
    bool Clings(Unit* unit) {
        if (unit->m_battleEnded || unit->m_dead) return false;
        unit->m_uli.health = 1;
        std::erase(unit->m_callbacks.m_checkBeforeDeathIfActuallyDiedCallback, Callback());
        Give(unit, m_buffName);
        Pulse(unit->m_battleState);
        return true;
    }
    std::string m_buffName;
};

/// The army is ethereal: it looks so from the start, and fights so.
class EtherealFactionArtifactMainEffect final : public AddBuffToUnit {
  public:
    TYPE_NAME(EtherealFactionArtifactMainEffect)
    void ApplyEffectsInEditor(SideDependantUnitValues& side) override {
        // The flag covers units created later and the loop those already standing. Both are
        // needed, or part of the army would look ordinary.
        side.m_applyEtherealVisualEffectsAtCreation = true;
        ForEachUnit([this](Unit* unit) {
            if (IsOwn(unit)) AddEtherealVisualOnlyVersionToUnit(unit);
        });
    }
    // Undoes both halves of ApplyEffectsInEditor. The flag goes first, so that units created from
    // here on are plain.
    void RemoveEffectsInEditor(SideDependantUnitValues& side) override {
        side.m_applyEtherealVisualEffectsAtCreation = false;
        ForEachUnit([this](Unit* unit) {
            if (IsOwn(unit)) RemoveEtherealVisualOnlyVersionFromUnit(unit);
        });
    }
};

}  // namespace

// Scales the chance by the time an attack takes, so that fast and slow attackers succeed about
// equally often over time. A chance of 0.1 with speed 0.5 and cooldown 1.5 becomes 0.2 per hit.
// Abilities with collision types use the plain chance, whatever their pace.
bool RollsForHit(const Ability& ability, float chance) {
    const bool hitsAreas = !ability.m_onCollisionTypes.empty();
    const float slowness = hitsAreas ? 1 : ability.m_baseAbilitySpeed + ability.m_baseCooldown;
    return chance * slowness >= RollNext(Main::m_gameTicks);
}

// The resistance rows give names of their own, because the instances of DamageResistance share one
// type name. Two of the names lead to the melee list and two to the ranged one.
ArtifactMakers UnitArtifacts() {
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<AddBuffToUnit>(),
        Row<AddBuffToFaction>(),
        Row<BloodLustAddBuffToSelfOnEnemiesKilled>(),
        Row<DashBoostMeleeMovementSpeedEffect>(),

        Row<AddNewEffectToAbility>(),
        Row<SlowDebuffOnHitEffect>(),
        Row<EnhanceMeleeEffect>(),
        Row<EnhanceRangedEffect>(),
        Row<AddExecuteEffectToNatureUnits>(),
        Row<AttackBuffOnFirstStrikeEffect>(),

        Row<AddUnitMaxHealthAllFactions>(),
        Row<IncreaseUnitMaxHealth>(),
        Row<DamageResistance<&UnitModifiers::m_reduceMeleeDamageMultipliers>>("AddMeleeDamageResistance"),
        Row<DamageResistance<&UnitModifiers::m_reduceRangedDamageMultipliers>>("AddRangedDamageResistance"),
        Row<DamageResistance<&UnitModifiers::m_reduceMeleeDamageMultipliers>>(
            "ConsumableAddMeleeResistanceMultiplier"),
        Row<DamageResistance<&UnitModifiers::m_reduceRangedDamageMultipliers>>(
            "ConsumableAddRangeResistanceMultiplier"),
        Row<ResolveDamageResistEffect>(),
        Row<ConsumableAddBuffIgnoreTags>(),
        Row<ConsumableAddStunAndForceImmunity>(),
        Row<AddForceStunConditionImmunity>(),
        Row<CauseTypelessPercentageDamage>(),

        Row<EtherealArtifactDeathResurrectEffect>(),
        Row<EtherealFactionClingToLifeEffect>(),
        Row<EtherealFactionArtifactMainEffect>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
