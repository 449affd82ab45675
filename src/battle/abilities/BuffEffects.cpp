/*
 * Holds the effects that give buffs, keep them away, end them or change their timing, along with
 * some that change a unit's speed, attack, health or forced target. ReadValues takes the settings
 * from the record, Initialize ties the effect to its applier, target, buff and ability, and Apply
 * then works on a list of targets, often through ApplyTo for a single unit. Chances are rolled
 * with the shared random numbers, so the number and order of rolls matter to whatever rolls next.
 * Some effects leave callbacks on units and stay at work after their buff has ended. BuffEffects
 * lists the makers through which the classes can be reached from outside.
 */
#include <algorithm>

#include "base/Numbers.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AreaEffects.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/StatEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntDeeds.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "data/Abilities.h"
#include "framework/Main.h"

namespace Brindlemark {

namespace {

/// Rolls only when the outcome is open, and goes on with the seed that is set.
bool Passes(float chance) {
    // A chance of 1 or more passes without drawing a number, so sure effects don't shift the
    // sequence for later rolls. Below 1 each call draws exactly one: a chance of 0.25 passes for a
    // draw of 0.25 or less.
    return chance >= 1 || SharedRandom().NextDouble() <= chance;
}

// --- Giving buffs

/// Gives a buff with a chance that may be one per second of the ability's time.
class ChanceOfBuff : public Effect {
  public:
    void ReadValues(Values& values) override {
        values.Require("buffName", m_buffName);
        values.Read("procChance", m_procChance);
        values.Read("procPerTarget", m_procPerTarget);
        values.Read("normalizeWithAbilitySpeed", m_normalizedWithAbilitySpeed);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // Starts from the value of the record each time, so that a second Initialize doesn't
        // multiply a chance that has been multiplied already.
        m_chance = m_procChance;
        // Turns a chance per second into one per use, by the time that one use takes: 0.2 with a
        // speed of 1.5 and a cooldown of 0.5 becomes 0.4. Abilities with collision types keep the
        // chance as it was read.
        if (m_normalizedWithAbilitySpeed && applyingAbility && applyingAbility->m_onCollisionTypes.empty())
            m_chance *= applyingAbility->m_baseAbilitySpeed + applyingAbility->m_baseCooldown;
    }

  protected:
    std::string m_buffName;
    float m_chance = 0;
    bool m_procPerTarget = false;

  private:
    // Far above 1, so a record without a chance gives the buff without a roll.
    float m_procChance = 10000;
    bool m_normalizedWithAbilitySpeed = false;
};

class ApplyBuff : public ChanceOfBuff {
  public:
    EFFECT(ApplyBuff)
    void ReadValues(Values& values) override {
        ChanceOfBuff::ReadValues(values);
        values.Read("targetSelf", m_targetSelf);
    }
    // With targetSelf the list of targets is ignored and the applier gives the buff to itself,
    // with one roll.
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (m_targetSelf) {
            if (m_applier && Passes(m_chance)) m_applier->AddBuff(m_buffName, m_applier);
            return;
        }
        // One of the two is always 1 and so draws nothing. With a chance of 0.3 and three targets
        // there is either one roll that decides for all of them, or one roll for each.
        const float chanceForAll = m_procPerTarget ? 1 : m_chance,
                    chanceForEach = m_procPerTarget ? m_chance : 1;
        if (!Passes(chanceForAll)) return;
        std::vector<Ref<Unit>> buffed;
        for (size_t i = 0; i < targets.size(); ++i) {
            Unit* unit = targets[i].unit;
            // The roll comes before the check for a unit, so with a chance per target an entry
            // without a unit uses up a random number too. Moving the check to the front would
            // change all rolls after it.
            if (Passes(chanceForEach) && unit && unit->AddBuff(m_buffName, m_applier)) buffed.push_back(unit);
        }
        // Counts only the units for which AddBuff returned true, and reports nothing for a single
        // one or when there is no applier.
        if (buffed.size() >= 2 && m_applier)
            RegisterBuffMultipleTriggers(UnitDatabase::GetBuff(m_buffName)->tagsList, buffed, m_applier);
    }

  protected:
    bool m_targetSelf = false;
};

/// The buff's effects get a value of a power stone.
class ApplyBuffWithPowerStoneProvidedVariable final : public ApplyBuff {
  public:
    EFFECT(ApplyBuffWithPowerStoneProvidedVariable)
    void ReadValues(Values& values) override {
        ApplyBuff::ReadValues(values);
        values.Read("potency", m_floatProvidedByPowerStone);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Goes past ApplyBuff::Apply to the one of Effect, so the chance and m_procPerTarget play
        // no part here, and neither does the report of several buffed units.
        if (!m_targetSelf) return Effect::Apply(from, to, targets);
        if (m_applier) ApplyTo(m_applier);
    }
    void ApplyTo(Unit* unit) override {
        unit->m_buffManager->AddBuff(m_buffName, m_applier, {.customValue = m_floatProvidedByPowerStone});
    }

  private:
    float m_floatProvidedByPowerStone = 0;
};

class ApplyBuffToSelfIgnoringAnyConditions final : public OnApplier<> {
  public:
    EFFECT(ApplyBuffToSelfIgnoringAnyConditions)
    void ReadValues(Values& values) override { values.Require("buffName", m_buffName); }
    // The unit is named as the applier of its own buff.
    void ApplyTo(Unit* unit) override { unit->AddBuffIgnoringTheFactTHatUnitMayBeDead(m_buffName, unit); }

  private:
    std::string m_buffName;
};

/// Gives its targets a buff, with a roll for each.
class PotentBuff : public Effect {
  public:
    // Here potency is a chance, rolled anew for each target. In ApplyHauntEffect the same key is a
    // duration, and in ApplyBuffWithPowerStoneProvidedVariable a value for the buff, so it can't
    // be read the same way everywhere.
    void ReadValues(Values& values) override { values.Read("potency", m_procChance); }
    void ApplyTo(Unit* unit) override {
        if (Passes(m_procChance)) unit->AddBuff(m_buffName, m_applier);
    }

  protected:
    // The derived class fixes the name of the buff, which leaves only the chance to the record.
    explicit PotentBuff(std::string buffName) : m_buffName(std::move(buffName)) {}

  private:
    std::string m_buffName;
    float m_procChance = 10000;
};

class ApplyDreadFear final : public PotentBuff {
  public:
    EFFECT(ApplyDreadFear)
    ApplyDreadFear() : PotentBuff("DreadFear") {}
};

class ApplyThunderShieldStun final : public PotentBuff {
  public:
    EFFECT(ApplyThunderShieldStun)
    ApplyThunderShieldStun() : PotentBuff("ThunderStun") {}
};

class ApplyHauntEffect final : public Effect {
  public:
    EFFECT(ApplyHauntEffect)
    void ReadValues(Values& values) override { values.Read("potency", m_duration); }
    void ApplyTo(Unit* unit) override { unit->AddBuff("HauntMindControl", m_applier, m_duration, true); }

  private:
    float m_duration = 0;
};

/// Gives one buff of several.
class OneOfSeveralBuffs : public FromLast<> {
  public:
    void ReadValues(Values& values) override { values.Read("availableBuffs", m_availableBuffs); }
    void ApplyTo(Unit* unit) override {
        // A negative index becomes a huge number in this cast, so the one comparison below catches
        // both ends. With three names, -1 and 3 both give nothing, and so does each index when the
        // list is empty.
        const auto index = static_cast<size_t>(m_index);
        if (index < m_availableBuffs.size()) unit->AddBuff(m_availableBuffs[index], m_applier);
    }

  protected:
    std::vector<std::string> m_availableBuffs;
    int m_index = 0;
};

/// In step with the particles of the applier's projectiles.
class CauseBuffsAlternatively final : public OneOfSeveralBuffs {
  public:
    EFFECT(CauseBuffsAlternatively)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_applier) return;
        // Read anew at each use, since the index belongs to the applier and moves on without this
        // effect.
        m_index = m_applier->m_currentAlternatingIndex;
        OneOfSeveralBuffs::Apply(from, to, targets);
    }
};

class CauseRandomBuffEveryXActivations final : public OneOfSeveralBuffs {
  public:
    EFFECT(CauseRandomBuffEveryXActivations)
    void ReadValues(Values& values) override {
        OneOfSeveralBuffs::ReadValues(values);
        values.Read("activationFrequency", m_activationFrequency);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // With the frequency of 2 the first use only counts, the second gives a buff and sets the
        // counter back to 0. A frequency of 1 or less gives one at each use.
        if (++m_activationCounter < m_activationFrequency) return;
        m_activationCounter = 0;
        // All who do it within the same second choose the same one.
        SharedRandom().Seed(Wrap32(int64_t{Main::m_gameTicks / Main::m_logicFPS} * 8532));
        // Drawn right after seeding, so the result depends on nothing but the second and the
        // length of the list: at 30 ticks a second, ticks 60 to 89 all seed with 2 * 8532 = 17064.
        // It is drawn once per use, so all targets get the same buff. Later rolls go on from this
        // seed.
        m_index = SharedRandom().Range(0, static_cast<int>(m_availableBuffs.size()));
        OneOfSeveralBuffs::Apply(from, to, targets);
    }

  private:
    int m_activationFrequency = 2, m_activationCounter = 0;
};

/// Hands everybody in the area to another effect.
class StunEnemyInAreaOfEffect final : public AreaOfEffect {
  public:
    EFFECT(StunEnemyInAreaOfEffect)
    void ReadValues(Values& values) override {
        AreaOfEffect::ReadValues(values);
        values.Read("applyStunEffect", m_applyStunEffect);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // The inner effect gets the same applier, target, buff and ability, so it acts as if it
        // stood in this one's place. Apply uses it without a check, so Initialize has to come
        // first.
        m_stunEffect =
            GetEffect(m_applyStunEffect, "effect " + m_name, applier, target, applyingBuff, applyingAbility);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // The inner effect sees only the units found around the targets, in a list of its own; the
        // caller's list is not handed on. If nobody is found, it isn't applied at all.
        TargetList found = FindAround(targets);
        if (!found.empty()) m_stunEffect->Apply(from, to, found);
    }
    void Destroy() override {
        // The inner effect was made by Initialize, so it has to end along with this one. The check
        // covers an effect that was never initialized.
        if (m_stunEffect) m_stunEffect->Destroy();
        AreaOfEffect::Destroy();
    }

  private:
    void Unlink() override {
        AreaOfEffect::Unlink();
        m_stunEffect = nullptr;
    }
    std::string m_applyStunEffect;
    Ref<Effect> m_stunEffect;
};

/// Happens once: then the buff that carries this effect ends.
class StunSelfWhenEnteringEnemyTerritory final : public OnCarrier<> {
  public:
    EFFECT(StunSelfWhenEnteringEnemyTerritory)
    void ReadValues(Values& values) override { values.Require("buffName", m_buffName); }
    void ApplyTo(Unit* unit) override {
        Artifacts::ArtifactEffect* artifact = Artifact();
        // Each of these cases leaves the buff in place, so a later call tries again. The roll
        // below is made only once the unit is alive, has a body, may move and stands beyond its
        // own half.
        if (!artifact || unit->m_dead || !unit->m_cmb || unit->m_preventMovement > 0 || IsOnOwnHalf(unit))
            return;
        if (RollNext() <= artifact->m_primaryValue) unit->m_buffManager->AddBuff(m_buffName, artifact);
        // Also when the roll failed, so that each carrying buff gets a single try. It comes after
        // the new buff is given, because ending the carrier may end this effect as well.
        unit->RemoveBuff(m_applyingBuff->m_name);
    }

  private:
    std::string m_buffName;
};

/// Gives the undead what the artifacts of their side have in store for them.
class BuffSkeletonsIfChaosArtifact final : public OnCarrier<> {
  public:
    EFFECT(BuffSkeletonsIfChaosArtifact)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }
    void ApplyTo(Unit* unit) override {
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        // The two gifts don't depend on each other: a side may have the bonus, the buff below,
        // both or neither. Health and attack both get the bonus under this effect's id.
        if (const float bonus = side.m_skeletonAtkAndHPBuff; bonus > 0) {
            unit->AddMaxHealthMultiplierAndRetainHealthPercentage(bonus, m_effectUniqueID);
            unit->m_attackPowerMultipliers.AddItem(bonus, m_effectUniqueID);
            unit->m_looks.ChangeGraphicalScale(1.1f);
        }
        // The artifact serves both as the switch and as the giver of the buff.
        if (side.m_spawnSkeletonsWithImmunityPeriodArtifact)
            unit->m_buffManager->AddBuff(m_buffName, side.m_spawnSkeletonsWithImmunityPeriodArtifact);
    }

  private:
    std::string m_buffName;
};

// --- Buffs that later attacks give

/// The next attack of each target gives the buff to whom it hits.
class ApplyBuffToFriendlyAttack final : public ChanceOfBuff {
  public:
    EFFECT(ApplyBuffToFriendlyAttack)
    void ApplyTo(Unit* unit) override {
        // A unit that still has its charged attack is left alone, so that being chosen twice
        // before it hits doesn't give the buff twice.
        if (std::ranges::find(m_currentDebuffedUnits, unit->m_unitId) != m_currentDebuffedUnits.end()) return;
        m_currentDebuffedUnits.push_back(unit->m_unitId);
        unit->m_callbacks.AddOnDamageDealtCallback(BeforeHit());
        // This callback stays on the unit after the hit, as only the other one is taken off. That
        // is why it is looked up first: a unit that is charged again would otherwise collect one
        // more each time.
        const DamageCausedCallback afterHit{this, &ApplyBuffToFriendlyAttack::RemoveCallbacksAfterDamage};
        const auto& callbacks = unit->m_callbacks.m_damageDealtCallbacks;
        if (std::ranges::find(callbacks, afterHit) == callbacks.end())
            unit->m_callbacks.AddDamageDealthCallback(afterHit);
    }
    // The callbacks on the units point to this effect, so it must outlive its buff. Buff::WorksOn
    // passes the answer on.
    bool WorksOn() const override { return true; }

  private:
    BeforeDamageCallback BeforeHit() { return {this, &ApplyBuffToFriendlyAttack::ApplyBuffToFriendly}; }
    void ApplyBuffToFriendly(Unit* /*attacker*/, Ability* /*ability*/, Unit* victim) {
        // Rolled when the attack lands, not when the unit is charged. A failed roll uses up the
        // charge all the same, because RemoveCallbacksAfterDamage doesn't look at the outcome.
        if (victim && Passes(m_chance)) victim->AddBuff(m_buffName, m_applier);
    }
    void RemoveCallbacksAfterDamage(Unit* attacker, float /*damage*/, DamageType) {
        // Taking the id out lets ApplyTo charge this unit again. For later hits without a charge
        // there is no id to take out, and the callback that stayed changes nothing in the list.
        std::erase(m_currentDebuffedUnits, attacker->m_unitId);
        attacker->m_callbacks.RemoveBeforeDamageCallback(BeforeHit());
    }
    // The ids of those whose next attack is still to come.
    std::vector<int16_t> m_currentDebuffedUnits;
};

/// Each attack of the applier gives a buff to the applier itself.
class OnAttackApplyBuffToUnitWithPowerstoneVariableFloat final : public OnApplier<> {
  public:
    EFFECT(OnAttackApplyBuffToUnitWithPowerstoneVariableFloat)
    void ReadValues(Values& values) override {
        values.Read("potency", m_potency);
        values.Read("buffName", m_buffName);
    }
    void ApplyTo(Unit* unit) override {
        // The callback is bound to this effect, which is why WorksOn says true even after the buff
        // that brought it has ended.
        unit->m_callbacks.AddOnDamageDealtCallback(
            {this, &OnAttackApplyBuffToUnitWithPowerstoneVariableFloat::AddBuff});
    }
    bool WorksOn() const override { return true; }

  private:
    void AddBuff(Unit* attacker, Ability* /*ability*/, Unit* /*victim*/) {
        // The buff goes to the one who attacks; the victim plays no part. The potency travels with
        // each buff as its custom value, so its effects can read it there.
        attacker->m_buffManager->AddBuff(m_buffName, m_applier, {.customValue = m_potency});
    }
    float m_potency = 0;
    std::string m_buffName;
};

/// Adds a chance of a buff to all abilities that have an effect of some kinds.
class AddConditionProcChanceToAbilities final : public FromLast<> {
  public:
    EFFECT(AddConditionProcChanceToAbilities)
    void ReadValues(Values& values) override {
        values.Read("buff", m_buffName);
        values.Read("procChance", m_procChance);
        values.Read("affectedAbilities", m_affectedEffectAbilities);
    }
    void ApplyTo(Unit* unit) override {
        // Builds a record in memory like those from the data, with the keys that ApplyBuff reads.
        // It carries no procPerTarget, so each use of an ability rolls once for all its targets.
        // All abilities of the unit share this one record.
        auto* added = New<Data::EffectDataObject>();
        added->effectID = m_name + "/ApplyBuff";
        added->effectType = ApplyBuff::kTypeName;
        added->values.Set("buffName", m_buffName);
        added->values.Set("procChance", m_procChance);
        added->GetSortOrder();
        // A copy of the list, so the loop holds even if adding an effect changes the abilities of
        // the unit.
        const std::vector<Ref<Ability>> abilities = unit->m_abilities;
        for (const Ref<Ability>& ability : abilities)
            ability->AddEffectBeside(m_affectedEffectAbilities, added);
    }

  private:
    // The chance stays text here, because it is only passed on to the new record, where ApplyBuff
    // reads it as a number.
    std::string m_buffName, m_procChance;
    std::set<std::string> m_affectedEffectAbilities;
};

// --- Taking buffs away

class RemoveBuff final : public Effect {
  public:
    EFFECT(RemoveBuff)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        m_buffTags = TagIds(values, "buffTag");
        values.Read("targetSelf", m_targetSelf);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_targetSelf) return Effect::Apply(from, to, targets);
        if (m_applier) ApplyTo(m_applier);
    }
    void ApplyTo(Unit* unit) override {
        // Name and tags add up: a record with both ends the buff of that name and also those with
        // any of the tags.
        if (!m_buffName.empty()) unit->RemoveBuff(m_buffName);
        for (const int tag : m_buffTags)
            unit->RemoveBuffWithTag(tag);
    }

  private:
    std::string m_buffName;
    std::vector<int> m_buffTags;
    bool m_targetSelf = false;
};

/// Keeps buffs of a kind away.
template <class Base>
class IgnoreTagEffect : public Base {
  public:
    // The entry is kept under the id of this effect, so that RemoveFrom takes back only its own
    // and the tag stays blocked if another effect blocks it too.
    void ApplyTo(Unit* unit) override { unit->AddBuffIgnoreTag(m_tag, this->m_effectUniqueID); }
    void RemoveFrom(Unit* unit) override { unit->RemoveBuffIgnoreTag(m_tag, this->m_effectUniqueID); }
    void ReadValues(Values& values) override {
        std::string tag;
        values.Read(m_key, tag);
        // A name that isn't in the list of tags gives 0, which is the id of no tag.
        m_tag = BuffData::GetBuffTagIntID(tag);
    }

  protected:
    explicit IgnoreTagEffect(const char* key = "ignoreTag") : m_key(key) {}

  private:
    // Only the pointer is kept, so the key has to be a literal or something else that lives as
    // long as the effect. It is set in the constructor, before ReadValues needs it.
    const char* m_key;
    int m_tag = 0;
};

class AddBuffIgnoreTag final : public IgnoreTagEffect<FromLast<>> {
  public:
    EFFECT(AddBuffIgnoreTag)
};

class AddBuffIgnoreTagToSelf final : public IgnoreTagEffect<OnApplier<>> {
  public:
    EFFECT(AddBuffIgnoreTagToSelf)
};

class IgnoreBuffTag final : public IgnoreTagEffect<Effect> {
  public:
    EFFECT(IgnoreBuffTag)
    IgnoreBuffTag() : IgnoreTagEffect("tag") {}
};

// --- When the buff that carries them ticks and ends

class AddRandomVarianceToApplyingBuffTickrate final : public Effect {
  public:
    EFFECT(AddRandomVarianceToApplyingBuffTickrate)
    void ReadValues(Values& values) override { values.Read("randomVariance", m_randomVariance); }
    void Apply(Vector3, Vector3, TargetList&) override {
        // Setting the clock back delays the next tick: a draw of 0.5 with a variance of 0.66 makes
        // it 0.33 seconds later. Buffs given at the same moment thus don't all tick together.
        if (m_applyingBuff) m_applyingBuff->m_currentTime -= SharedRandom().Value() * m_randomVariance;
    }

  private:
    float m_randomVariance = 0.66f;
};

class ChangeBuffTickRateArtifactSecondaryValue final : public Effect {
  public:
    EFFECT(ChangeBuffTickRateArtifactSecondaryValue)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!Artifact()) return;
        // Time gathered under the old interval is dropped, so that it can't count towards the new
        // one.
        m_applyingBuff->m_currentTime = 0;
        m_applyingBuff->m_tickInterval = Artifact()->m_secondaryValue;
    }
};

class ChangeBuffTickRateToArtifactPrimaryValue final : public Effect {
  public:
    EFFECT(ChangeBuffTickRateToArtifactPrimaryValue)
    void Apply(Vector3, Vector3, TargetList&) override {
        // Time left and interval become equal, so a buff whose clock is at 0 has its tick when it
        // ends: with a value of 3, both come after about three seconds.
        if (Artifact())
            m_applyingBuff->m_duration = m_applyingBuff->m_tickInterval = Artifact()->m_primaryValue;
    }
};

class ChangeBuffDurationToBuffCustomFloat final : public Effect {
  public:
    EFFECT(ChangeBuffDurationToBuffCustomFloat)
    void Apply(Vector3, Vector3, TargetList&) override {
        // The value has to be on the buff before this runs. If it is still 0, the time is up at
        // once, and the next Update ticks and ends the buff, unless it is unending.
        if (Buff* buff = m_applyingBuff)
            buff->m_duration = buff->m_tickInterval = buff->m_customValueSetPerBuffInstance;
    }
};

// --- Speed and attack

/// Makes the applier faster by the value that its buff was given.
class ApplyBuffCustomFloatVariableAsUnitSpeedBoost final : public OnApplier<StatEffect> {
  public:
    EFFECT(ApplyBuffCustomFloatVariableAsUnitSpeedBoost)
    ApplyBuffCustomFloatVariableAsUnitSpeedBoost() : OnApplier(MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        if (m_applyingBuff) Change(unit, m_applyingBuff->m_customValueSetPerBuffInstance);
    }
};

/// Makes up for having been slowed by that value.
class ApplyBuffCustomFloatVariableAsUnitInvertSpeedBoost final : public OnApplier<StatEffect> {
  public:
    EFFECT(ApplyBuffCustomFloatVariableAsUnitInvertSpeedBoost)
    ApplyBuffCustomFloatVariableAsUnitInvertSpeedBoost() : OnApplier(MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        const float slowness = m_applyingBuff ? m_applyingBuff->m_customValueSetPerBuffInstance : 1;
        // Finds the boost that cancels the slowness: 0.2 leaves a speed of 0.8, and 1 / 0.8 - 1 =
        // 0.25 brings it back, as 0.8 * 1.25 = 1. A slowness of 1 would divide by zero and is left
        // out; it also stands for a missing buff.
        if (slowness != 1) Change(unit, 1 / (1 - slowness) - 1);
    }
};

class ApplyFantomEchoPlagueSpeedBoost final : public StatEffect {
  public:
    EFFECT(ApplyFantomEchoPlagueSpeedBoost)
    ApplyFantomEchoPlagueSpeedBoost() : StatEffect(AbilitySpeed) {}
    void ApplyTo(Unit* unit) override {
        if (unit->m_plagueSpeedBoost != 0) ChangeDirectly(unit, unit->m_plagueSpeedBoost);
    }
};

class MindControlControlArtifactBuff final : public StatEffect {
  public:
    EFFECT(MindControlControlArtifactBuff)
    MindControlControlArtifactBuff() : StatEffect(AbilitySpeed | MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        // The value belongs to the side and is read at the moment when the effect is applied.
        ChangeDirectly(unit, unit->m_sideDependantValues->m_controlWinConditionArtifactMCBuff);
    }
};

/// Nothing holds the applier any more, for the rest of the battle.
class UnshackledEffect final : public OnApplier<> {
  public:
    EFFECT(UnshackledEffect)
    void ApplyTo(Unit* unit) override {
        unit->m_movementSpeedModifiers.SetFloor(0);
        unit->m_immunities.AddForceImmunityRate(1, m_effectUniqueID);
    }
};

/// Makes the targets fight the applier.
class Taunt final : public Effect {
  public:
    EFFECT(Taunt)
    void ReadValues(Values& values) override {
        values.Read("duration", m_duration);
        values.Read("untimed", m_untimed);
    }
    void ApplyTo(Unit* unit) override { unit->SetForcedTarget(m_applier, m_duration, m_untimed); }
    void RemoveFrom(Unit* unit) override {
        // Only if the unit is still forced onto this applier. Someone else may have taunted it
        // since, and that taunt has to stay.
        if (unit->m_forcedTarget == m_applier) unit->SetForcedTarget(nullptr, 0, false);
    }

  private:
    float m_duration = 0;
    bool m_untimed = false;
};

// --- Righteous defenders: the more of them fall, the stronger are the others

class RighteousDefenderDeathBuff final : public OnApplier<> {
  public:
    EFFECT(RighteousDefenderDeathBuff)
    void ReadValues(Values& values) override { values.Read("maxStack", m_maxStack); }
    void ApplyTo(Unit* unit) override {
        // A reference into the values of the whole side, so each fallen defender raises the same
        // number. With 199 and a limit of 200 it becomes 200 and stays there.
        int& rating = unit->m_sideDependantValues->m_righteousDefenderBuffRating;
        rating = std::min(rating + 1, m_maxStack);
        // Enemies are not reported. The battle and the parent are checked because the count below
        // is looked up through both of them.
        if (!unit->m_enemy && unit->m_battleState && unit->m_parent)
            HuntManager::Report(unit, nullptr, Data::HuntLogicTypes::GetStackedBuffs,
                                unit->m_battleState->CurrentUnitCountForPlayer(unit->m_parent->m_data->name));
    }

  private:
    int m_maxStack = 200;
};

class ApplyRighteousDefenderGlobalBuff final : public OnApplier<> {
  public:
    EFFECT(ApplyRighteousDefenderGlobalBuff)
    void ReadValues(Values& values) override {
        values.Read("abilitySpeedBuffRate", m_abilitySpeedBuffRate);
        values.Read("movementSpeedBuffRate", m_movementSpeedBuffRate);
        values.Read("attackpowerBuffRate", m_attackpowerBuffRate);
        values.Read("maxHealthBoostRate", m_maxHealthBoostRate);
    }
    void ApplyTo(Unit* unit) override {
        const int rating = unit->m_sideDependantValues->m_righteousDefenderBuffRating;
        // Does nothing until the rating has grown since this effect last ran, and nothing at a
        // rating of 0. The effect has to be applied again and again to follow the deaths that
        // RighteousDefenderDeathBuff counts.
        if (m_lastAppliedMultiplier >= rating) return;
        m_lastAppliedMultiplier = rating;
        const float n = static_cast<float>(rating);
        constexpr int kId = BattleFight::RIGHTEOUS_DEFENDER_GLOBAL_BUFF_ID;
        // Each rate is multiplied by the full rating and replaces the entry under the shared id.
        // At a rate of 0.02, going from 2 to 3 turns 0.04 into 0.06 instead of adding the two up.
        unit->m_abilitySpeedMultipliers.AddOrReplace(m_abilitySpeedBuffRate * n, kId);
        unit->m_movementSpeedModifiers.AddOrReplace(m_movementSpeedBuffRate * n, kId);
        unit->m_attackPowerMultipliers.AddOrReplace(m_attackpowerBuffRate * n, kId);
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_maxHealthBoostRate * n, m_effectUniqueID);
    }

  private:
    float m_abilitySpeedBuffRate = 0, m_movementSpeedBuffRate = 0, m_attackpowerBuffRate = 0,
          m_maxHealthBoostRate = 0;
    int m_lastAppliedMultiplier = 0;
};

// --- What artifacts do when a condition ends

class ConditionEndEffect : public FromLast<> {
  public:
    void ApplyTo(Unit* unit) override {
        // The pointer to a member picks one of the lists in the unit's own BuffManager, so one
        // body serves burn, freeze and mind control. The derived classes only say which list.
        Artifacts::TakeEffects(unit->m_buffManager->*m_effects, unit, nullptr);
    }

  protected:
    explicit ConditionEndEffect(BuffManager::ArtifactEffects BuffManager::* effects) : m_effects(effects) {}

  private:
    BuffManager::ArtifactEffects BuffManager::* m_effects;
};

class ActivateBurnRemoveEffects final : public ConditionEndEffect {
  public:
    EFFECT(ActivateBurnRemoveEffects)
    ActivateBurnRemoveEffects() : ConditionEndEffect(&BuffManager::m_onBurnRemoveEffects) {}
};

class ActivateFreezeRemoveEffects final : public ConditionEndEffect {
  public:
    EFFECT(ActivateFreezeRemoveEffects)
    ActivateFreezeRemoveEffects() : ConditionEndEffect(&BuffManager::m_onFreezeRemoveEffects) {}
};

class ActivateMCRemoveEffects final : public ConditionEndEffect {
  public:
    EFFECT(ActivateMCRemoveEffects)
    ActivateMCRemoveEffects() : ConditionEndEffect(&BuffManager::m_onMindControlRemoveEffects) {}
};

}  // namespace

EffectMakers BuffEffects() {
    // The classes above are hidden in an unnamed namespace, so a new one can be made by its type
    // only once it has an entry here. The table is static, because what is returned may refer to
    // it after the call. The entries stand in alphabetical order.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ActivateBurnRemoveEffects>(),
        MakerOf<Effect, ActivateFreezeRemoveEffects>(),
        MakerOf<Effect, ActivateMCRemoveEffects>(),
        MakerOf<Effect, AddBuffIgnoreTag>(),
        MakerOf<Effect, AddBuffIgnoreTagToSelf>(),
        MakerOf<Effect, AddConditionProcChanceToAbilities>(),
        MakerOf<Effect, AddRandomVarianceToApplyingBuffTickrate>(),
        MakerOf<Effect, ApplyBuff>(),
        MakerOf<Effect, ApplyBuffCustomFloatVariableAsUnitInvertSpeedBoost>(),
        MakerOf<Effect, ApplyBuffCustomFloatVariableAsUnitSpeedBoost>(),
        MakerOf<Effect, ApplyBuffToFriendlyAttack>(),
        MakerOf<Effect, ApplyBuffToSelfIgnoringAnyConditions>(),
        MakerOf<Effect, ApplyBuffWithPowerStoneProvidedVariable>(),
        MakerOf<Effect, ApplyDreadFear>(),
        MakerOf<Effect, ApplyFantomEchoPlagueSpeedBoost>(),
        MakerOf<Effect, ApplyHauntEffect>(),
        MakerOf<Effect, ApplyRighteousDefenderGlobalBuff>(),
        MakerOf<Effect, ApplyThunderShieldStun>(),
        MakerOf<Effect, BuffSkeletonsIfChaosArtifact>(),
        MakerOf<Effect, CauseBuffsAlternatively>(),
        MakerOf<Effect, CauseRandomBuffEveryXActivations>(),
        MakerOf<Effect, ChangeBuffDurationToBuffCustomFloat>(),
        MakerOf<Effect, ChangeBuffTickRateArtifactSecondaryValue>(),
        MakerOf<Effect, ChangeBuffTickRateToArtifactPrimaryValue>(),
        MakerOf<Effect, IgnoreBuffTag>(),
        MakerOf<Effect, MindControlControlArtifactBuff>(),
        MakerOf<Effect, OnAttackApplyBuffToUnitWithPowerstoneVariableFloat>(),
        MakerOf<Effect, RemoveBuff>(),
        MakerOf<Effect, RighteousDefenderDeathBuff>(),
        MakerOf<Effect, StunEnemyInAreaOfEffect>(),
        MakerOf<Effect, StunSelfWhenEnteringEnemyTerritory>(),
        MakerOf<Effect, Taunt>(),
        MakerOf<Effect, UnshackledEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
