/*
 * Effects that change what units can do: their power, speed, range, health and resistance. Many
 * name their stats in the constructor as bits and hand an amount to Change, computed from a
 * multiplier, the stacks, the artifact or the applier. Where a value has no bit, they call the
 * unit directly and keep their own record or id to undo it. Others register a callback for the
 * damage the applier deals, or write to fields of BattleFight that the whole battle shares. An
 * effect whose Remove or RemoveFrom is empty takes nothing back there.
 */
#include "battle/abilities/StatEffects.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

// --- Values of the artifact that gave the buff

class AddAbilitySpeedBuffArtifactPrim final : public ArtifactStatEffect {
  public:
    // Chooses the stat and no more; ArtifactStatEffect does the work. The table at the end offers
    // this class under three names.
    EFFECT(AddAbilitySpeedBuffArtifactPrim)
    AddAbilitySpeedBuffArtifactPrim() : ArtifactStatEffect(AbilitySpeed) {}
};

class AddAttackPowerArtifactPrimaryVal final : public ArtifactStatEffect {
  public:
    EFFECT(AddAttackPowerArtifactPrimaryVal)
    AddAttackPowerArtifactPrimaryVal() : ArtifactStatEffect(AttackPower) {}
};

class AddMovementSpeedArtifactPrimarys final : public ArtifactStatEffect {
  public:
    EFFECT(AddMovementSpeedArtifactPrimarys)
    AddMovementSpeedArtifactPrimarys() : ArtifactStatEffect(MovementSpeed) {}
};

class MovementAttackSpeedBuffArtifactPrim final : public StatEffect {
  public:
    EFFECT(MovementAttackSpeedBuffArtifactPrim)
    MovementAttackSpeedBuffArtifactPrim() : StatEffect(AbilitySpeed | MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        const Artifacts::ArtifactEffect* artifact = Artifact();
        if (!artifact) return;
        Change(unit, AbilitySpeed, artifact->m_primaryValue);
        ChangeDirectly(unit, MovementSpeed, artifact->m_primaryValue);
    }
};

class MoveSlowerOnEnemyTerritoryArtifactPrim final : public StatEffect {
  public:
    EFFECT(MoveSlowerOnEnemyTerritoryArtifactPrim)
    MoveSlowerOnEnemyTerritoryArtifactPrim() : StatEffect(MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        // Decided anew at each call: a unit that returns to its own half loses the change again.
        // The value keeps its sign, so slowing takes a negative m_primaryValue.
        if (Artifact() && !IsOnOwnHalf(unit)) {
            Change(unit, Artifact()->m_primaryValue);
        } else {
            TakeBack(unit);
        }
    }
};

/// Gives shooters more range while they are on their own half.
class TurtleArtifactRangeBuff final : public StatEffect {
  public:
    // No stat bits, because range is kept by the unit; rangeHasBeenAdded is the record of what has
    // to be undone. The one flag serves one unit, so an instance must not be shared by several.
    EFFECT(TurtleArtifactRangeBuff)
    TurtleArtifactRangeBuff() : StatEffect(0) {}
    void ApplyTo(Unit* unit) override {
        // Acts when the flag and the place disagree: on the own half without the range it is
        // added, off it with the range it is removed. Otherwise each call would add the range
        // again.
        if (Artifact() && unit->m_isRangedUnit && rangeHasBeenAdded != IsOnOwnHalf(unit)) Toggle(unit);
    }
    void Remove(TargetList& targets) override {
        if (rangeHasBeenAdded && !targets.empty() && targets.back().unit) Toggle(targets.back().unit);
    }

  private:
    void Toggle(Unit* unit) {
        // Adds and subtracts the same field, so the range returns to its old value as long as
        // m_primaryValue is the same both times.
        unit->AddUnitRange(rangeHasBeenAdded ? -Artifact()->m_primaryValue : Artifact()->m_primaryValue);
        rangeHasBeenAdded = !rangeHasBeenAdded;
    }
    bool rangeHasBeenAdded = false;
};

// Changes speeds of a weakened unit; attack power is not among its stats, whatever the name says.
// Giving and taking back both happen in ApplyTo, by the health at that moment.
class BuffAttackIfBelowHealthArtifactValues final : public StatEffect {
  public:
    EFFECT(BuffAttackIfBelowHealthArtifactValues)
    BuffAttackIfBelowHealthArtifactValues() : StatEffect(AbilitySpeed | MovementSpeed) {}
    void ReadValues(Values& values) override {
        values.Read("thresholdHealth", m_thresholdHealth);
        values.Read("usePrimaryValue", m_usePrimaryValue);
        values.Read("onlyMovementSpeed", m_onlyMovementSpeed);
    }
    void ApplyTo(Unit* unit) override {
        const Artifacts::ArtifactEffect* artifact = Artifact();
        if (!artifact) return;
        // A threshold of 0 means that the artifact's primary value is the threshold. With 0.3 and
        // a maximum health of 200, 61 takes the change back and 60 still gives it.
        const float threshold = m_thresholdHealth == 0 ? artifact->m_primaryValue : m_thresholdHealth;
        if (unit->m_uli.health > unit->m_uli.maxHealth * threshold) {
            TakeBack(unit);
        } else {
            ChangeDirectly(unit, m_onlyMovementSpeed ? MovementSpeed : AbilitySpeed | MovementSpeed,
                           m_usePrimaryValue ? artifact->m_primaryValue : artifact->m_secondaryValue);
        }
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_thresholdHealth = 0;
    bool m_usePrimaryValue = false, m_onlyMovementSpeed = false;
};

// --- Attack power

class AddAttackPowerMultiplier final : public WithMultiplier<StatEffect> {
  public:
    EFFECT(AddAttackPowerMultiplier)
    AddAttackPowerMultiplier() : WithMultiplier(AttackPower) {}
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier); }
};

class IncreaseFriendlyAttackPower final : public WithMultiplier<StatEffect> {
  public:
    EFFECT(IncreaseFriendlyAttackPower)
    IncreaseFriendlyAttackPower() : WithMultiplier(AttackPower, 1) {}
    // Passes the total for all stacks, not a step: 0.1 with three stacks is 0.3.
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier * static_cast<float>(m_stacks)); }
};

class IncreaseAttackPower final : public WithMultiplier<OnCarrier<StatEffect>> {
  public:
    EFFECT(IncreaseAttackPower)
    IncreaseAttackPower() : WithMultiplier(AttackPower) {}
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier * static_cast<float>(m_stacks)); }
};

class AddAttackPowerBoostBasedOnApplierAP final : public WithMultiplier<OnCarrier<StatEffect>> {
  public:
    EFFECT(AddAttackPowerBoostBasedOnApplierAP)
    AddAttackPowerBoostBasedOnApplierAP() : WithMultiplier(AttackPower) {}
    void ApplyTo(Unit* unit) override {
        if (!m_applier) return;
        // A multiplier of 0.5, two stacks and a potency of 0.3 give 0.3. The potency is read at
        // each call, so the boost follows the applier as it is then.
        Change(unit,
               m_multiplier * static_cast<float>(m_stacks) * m_applier->GetAbilityPotencyLinearPercentage());
    }
};

class AddAttackPowerCustomVal final : public StatEffect {
  public:
    EFFECT(AddAttackPowerCustomVal)
    AddAttackPowerCustomVal() : StatEffect(AttackPower) {}
    void ApplyTo(Unit* unit) override {
        // The amount sits in the buff instance, so two buffs of the same name can give different
        // amounts.
        if (m_applyingBuff) Change(unit, m_applyingBuff->m_customValueSetPerBuffInstance);
    }
};

class ApplyWardOfTheRighteousArtifactAttackPowerModifier final : public StatEffect {
  public:
    EFFECT(ApplyWardOfTheRighteousArtifactAttackPowerModifier)
    ApplyWardOfTheRighteousArtifactAttackPowerModifier() : StatEffect(AttackPower) {}
    void ApplyTo(Unit* unit) override {
        // Reads the value of the applier's side, not that of the unit that gets the buff.
        if (m_applier)
            Change(unit, m_applier->m_sideDependantValues->m_wardOfTheRighteousAttackPowerModifier);
    }
};

/// On each unit, only one effect of this class counts.
class IfEmpowerElementsAddDamageMultiplier final : public WithMultiplier<StatEffect> {
  public:
    EFFECT(IfEmpowerElementsAddDamageMultiplier)
    IfEmpowerElementsAddDamageMultiplier() : WithMultiplier(AttackPower, 1) {}
    void ApplyTo(Unit* unit) override {
        // All instances write under kId instead of m_effectUniqueID, so a later one replaces the
        // earlier: 0.2 and then 0.3 leaves 0.3, not 0.5.
        if (unit->m_buffManager->HasBuff(BuffData::EMPOWER_ELEMENTS_BUFF_NAME))
            unit->m_attackPowerMultipliers.AddOrReplace(m_multiplier, kId);
    }
    // Since the entry is shared, removal by one instance clears it, whichever instance wrote it.
    void RemoveFrom(Unit* unit) override { unit->m_attackPowerMultipliers.RemoveIfExists(kId); }

  private:
    static constexpr int kId = 100005;  // above the ids that effects roll through
};

/// Changes how fast and how hard the unit attacks, for better or worse. Each use is softened once more by
/// what the unit withstands.
class IncreaseAttackSpeedAndDamage final : public OnCarrier<StatEffect> {
  public:
    EFFECT(IncreaseAttackSpeedAndDamage)
    IncreaseAttackSpeedAndDamage() : OnCarrier(AttackPower | AbilitySpeed) {}
    void ReadValues(Values& values) override {
        values.Read("speedMultiplier", m_speedMulitiplier);
        values.Read("damageMultiplier", m_damageMulitiplier);
    }
    void ApplyTo(Unit* unit) override {
        // The field itself is changed, so with an immunity of 0.5 a multiplier of -0.4 counts as
        // -0.2 in the first call and -0.1 in the second. The speed multiplier is left as it was
        // read.
        m_damageMulitiplier *= 1 - unit->m_immunities.GetEffectiveDemoralizedImmunityRate();
        Change(unit, AttackPower, m_damageMulitiplier);
        Change(unit, AbilitySpeed, m_speedMulitiplier);
    }

  private:
    float m_damageMulitiplier = 0, m_speedMulitiplier = 0;
};

// --- Speeds

/// Plagues slow less those who resist them, and quicken those who thrive on them.
float PlagueFactor(const Unit* unit, float immunity) {
    // Immunity 0.2 and effectiveness 0.5 give 0.8 * 1.5 = 1.2, so a multiplier of -0.25 becomes
    // -0.3, or 0.3 with the reversing buff. An immunity of 1 gives 0 and so no change.
    const float factor = (1 - immunity) * (1 + unit->m_sideDependantValues->m_plagueEffectivenessMultiplier);
    return unit->m_buffManager->HasBuff(BuffData::REVERSE_PLAGUE_SLOW_BUFF_NAME) ? -factor : factor;
}

// Base of the two speed effects below. It reads the values they share; the derived classes ask
// IsIgnored and PlagueFactor themselves in ApplyTo.
class SpeedMultiplier : public WithMultiplier<StatEffect> {
  public:
    void ReadValues(Values& values) override {
        WithMultiplier::ReadValues(values);
        std::string resistance;
        values.Read("resistance", resistance);
        // The plague is the one resistance that matters here; other tags are read and have no
        // effect. An empty string is kept from the tag lookup.
        m_isPlague = !resistance.empty() && BuffData::GetBuffTagIntID(resistance) == BuffTag::PLAGUE_TAG_ID;
        values.Read("ignoreUnits", m_ignoreUnits);
    }

  protected:
    using WithMultiplier::WithMultiplier;
    bool IsIgnored(const Unit* unit) const {
        return std::ranges::find(m_ignoreUnits, unit->m_data->name) != m_ignoreUnits.end();
    }
    bool m_isPlague = false;

  private:
    std::vector<std::string> m_ignoreUnits;
};

class AddAbilitySpeedMultiplier final : public SpeedMultiplier {
  public:
    EFFECT(AddAbilitySpeedMultiplier)
    AddAbilitySpeedMultiplier() : SpeedMultiplier(AbilitySpeed) {}
    void ReadValues(Values& values) override {
        SpeedMultiplier::ReadValues(values);
        values.Read("checkOriginalFaction", m_checkOriginalFaction);
    }
    void ApplyTo(Unit* unit) override {
        // Returns without taking anything back. An applier whose faction differs from its original
        // one gives no speed; without an applier the faction check is skipped.
        if (IsIgnored(unit) || (m_checkOriginalFaction && m_applier &&
                                m_applier->unitFactionBitmap != m_applier->originalUnitFactionBitmap))
            return;
        Change(unit, m_multiplier *
                         (m_isPlague ? PlagueFactor(unit, unit->m_immunities.GetEffectivePlagueImmunityRate())
                                     : 1));
    }

  private:
    bool m_checkOriginalFaction = false;
};

class AddMovementSpeedMultiplier final : public SpeedMultiplier {
  public:
    EFFECT(AddMovementSpeedMultiplier)
    AddMovementSpeedMultiplier() : SpeedMultiplier(MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        // Works with the plain m_plagueImmunityRate, while AddAbilitySpeedMultiplier asks for the
        // effective rate, so the two speeds of a unit can be softened differently.
        if (!IsIgnored(unit))
            Change(unit, m_multiplier *
                             (m_isPlague ? PlagueFactor(unit, unit->m_immunities.m_plagueImmunityRate) : 1));
    }
};

class IncreaseAbilitySpeed final : public StatEffect {
  public:
    EFFECT(IncreaseAbilitySpeed)
    IncreaseAbilitySpeed() : StatEffect(AbilitySpeed) {}
    void ApplyTo(Unit* unit) override {
        if (m_applier) Change(unit, m_applier->GetAbilityPotencyLinearPercentage());
    }
};

class DecreaseMovementSpeed final : public StatEffect {
  public:
    EFFECT(DecreaseMovementSpeed)
    DecreaseMovementSpeed() : StatEffect(MovementSpeed) {}
    void ApplyTo(Unit* unit) override {
        // Same source as IncreaseAbilitySpeed with the sign turned: a potency of 0.3 is passed as
        // -0.3.
        if (m_applier) Change(unit, -m_applier->GetAbilityPotencyLinearPercentage());
    }
};

class AdjustAbilitySpeedAccordingToHealth final : public HealthStatEffect {
  public:
    EFFECT(AdjustAbilitySpeedAccordingToHealth)
    AdjustAbilitySpeedAccordingToHealth() : HealthStatEffect(AbilitySpeed, "abilitySpeed") {}
};

// Not a StatEffect: slow reduction is handed to the unit by effect id, so adding and removing must
// use the same m_effectUniqueID. Removing needs no applier, which may be gone by then.
class SlowReduction final : public Effect {
  public:
    EFFECT(SlowReduction)
    void ApplyTo(Unit* unit) override {
        if (m_applier)
            unit->AddSlowReductionRate(m_applier->GetAbilityPotencyLinearPercentage(), m_effectUniqueID);
    }
    void RemoveFrom(Unit* unit) override { unit->RemoveSlowReductionRate(m_effectUniqueID); }
};

// --- Health and resistance

class IncreaseUnitMaxHealth final : public WithMultiplier<StatEffect> {
  public:
    // No stat bits, because the maximum health goes through the unit's own methods; so RemoveFrom
    // has to undo it under the same id.
    EFFECT(IncreaseUnitMaxHealth)
    IncreaseUnitMaxHealth() : WithMultiplier(0) {}
    void ApplyTo(Unit* unit) override {
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_multiplier, m_effectUniqueID);
    }
    void RemoveFrom(Unit* unit) override {
        unit->RemoveMaxHealthAdjustementAndRetainHealthPercentage(m_effectUniqueID);
    }
};

class SufferDamageMultiplier final : public WithMultiplier<StatEffect> {
  public:
    EFFECT(SufferDamageMultiplier)
    SufferDamageMultiplier() : WithMultiplier(MeleeResistance | RangedResistance) {}
    void ReadValues(Values& values) override {
        WithMultiplier::ReadValues(values);
        values.Read("checkFreezeImmunity", m_checkFreezeImmunity);
    }
    void ApplyTo(Unit* unit) override {
        // A local copy, so repeated calls start from the value that was read. With the check, 0.2
        // at a freeze immunity of 0.5 and a bonus of 0.3 gives 0.2 * 0.5 * 1.3 = 0.13.
        float multiplier = m_multiplier;
        if (m_checkFreezeImmunity)
            multiplier *= (1 - unit->m_immunities.GetEffectiveFreezeImmunityRate()) *
                          (1 + unit->m_sideDependantValues->m_freezeConditionDamageBonusMultiplier);
        Change(unit, multiplier);
    }

  private:
    bool m_checkFreezeImmunity = false;
};

/// The base of effects that change the applier while it is frozen, or while it is not.
class FrozenApplierEffect : public WithMultiplier<StatEffect> {
  public:
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        const bool frozen = m_applier->m_buffManager->HasBuffWithTag(BuffTag::FROZEN_CONDITION_TAG_ID);
        // Passes 0 when the state doesn't match, because skipping the call would leave an earlier
        // multiplier in force.
        Change(m_applier, frozen == m_whenFrozen ? m_multiplier : 0);
    }
    void Remove(TargetList&) override {}

  protected:
    FrozenApplierEffect(int stats, bool whenFrozen) : WithMultiplier(stats), m_whenFrozen(whenFrozen) {}

  private:
    bool m_whenFrozen;
};

class AddAdditionalFreezeDamageMultiplier final : public FrozenApplierEffect {
  public:
    EFFECT(AddAdditionalFreezeDamageMultiplier)
    AddAdditionalFreezeDamageMultiplier() : FrozenApplierEffect(MeleeResistance | RangedResistance, true) {}
};

class AddDamageMultiplierIfNotFrozen final : public FrozenApplierEffect {
  public:
    EFFECT(AddDamageMultiplierIfNotFrozen)
    AddDamageMultiplierIfNotFrozen() : FrozenApplierEffect(AllResistance, false) {}
};

/// The longer it lasts, the less the unit is of this world. All units of a side are as far as the farthest.
class EtherealFactionStackingStatBuff final : public OnCarrier<StatEffect> {
  public:
    EFFECT(EtherealFactionStackingStatBuff)
    EtherealFactionStackingStatBuff() : OnCarrier(AbilitySpeed | MovementSpeed) {}
    void ReadValues(Values& values) override {
        values.ReadLeniently("healthReductionPerTick", m_healthReductionPerTick);
        values.ReadLeniently("stackIncreaseTime", m_stackIncreaseTime);
    }
    void ApplyTo(Unit* unit) override {
        SideDependantUnitValues& side = *unit->m_sideDependantValues;
        // Counts up by the time of one frame, so the pace is right if ApplyTo runs once per frame.
        m_stackIncreaseTimer += Main::m_gameDeltaTime;
        if (m_stackIncreaseTimer >= m_stackIncreaseTime) {
            m_stackIncreaseTimer = 0;
            // Each unit counts for itself, but the side's maximum rises only when a count passes
            // it. With the side at 4, a unit going from 2 to 3 changes nothing; one going from 4
            // to 5 lifts all.
            if (++m_stackAmount > side.m_currentMaxEtherealEffectStack) {
                side.m_currentMaxEtherealEffectStack = m_stackAmount;
                ShowArtifact(unit);
            }
        }
        const int stacks = side.m_currentMaxEtherealEffectStack;
        // Stats are set again only when the side's maximum has grown. Without an artifact
        // m_lastAppliedStackAmount stays behind, so the missed stacks come in one go once there is
        // one.
        if (!Artifact() || stacks <= m_lastAppliedStackAmount) return;
        m_lastAppliedStackAmount = stacks;
        const float n = static_cast<float>(stacks);
        // The amounts are totals for all stacks: a primary value of 0.1 at three stacks is 0.3.
        Change(unit, MovementSpeed, Artifact()->m_primaryValue * n);
        Change(unit, AbilitySpeed, Artifact()->m_secondaryValue * n);
        // At 0.25 per stack, four stacks would make 1; the cap holds the chance at 0.9, so
        // avoiding is not certain.
        unit->m_allDamageAvoidedChance =
            std::min(kMostAvoided, side.m_damageAvoidanceChancePerEtherealStack * n);
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(-m_healthReductionPerTick * n,
                                                              m_effectUniqueID);
    }
    // Undoes the speeds, the avoidance and the health set in ApplyTo. The side's maximum is not
    // lowered, since other units go on using it.
    void RemoveFrom(Unit* unit) override {
        TakeBack(unit);
        unit->m_allDamageAvoidedChance = 0;
        unit->RemoveMaxHealthAdjustementAndRetainHealthPercentage(m_effectUniqueID);
    }

  private:
    void ShowArtifact(const Unit* unit) const {
        // Reached when the side's maximum rises, so the icon pulses once per level and not once
        // per unit.
        if (const Artifacts::ArtifactEffect* artifact = Artifact(); artifact && unit->m_battleState)
            unit->m_battleState->ActivationPulseOnArtifactMiniIcon(artifact->m_artifactID,
                                                                   artifact->m_enemyArtifactEffect);
    }
    static constexpr float kMostAvoided = 0.9f;
    float m_healthReductionPerTick = 0.1f, m_stackIncreaseTime = 3, m_stackIncreaseTimer = 0;
    // The first counts this effect's own time, the second is the side's maximum last put on the
    // unit; they can differ.
    int m_stackAmount = 0, m_lastAppliedStackAmount = 0;
};

// --- The whole battle

class BerserkingEffect : public Effect {
  public:
    void ReadValues(Values& values) override {
        // Reads multiplier1, multiplier2 and so on up to the first gap: with 1, 2 and 4 given, 4
        // is not read.
        for (int i = 1; values.Has("multiplier" + std::to_string(i)); ++i)
            values.Read("multiplier" + std::to_string(i), m_multipliers.emplace_back(1.0f));
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        // Stacks count from 1 and the list from 0, so two stacks take the second entry. No stacks,
        // or more than are listed, give 1, not the last entry. The range is tested before the
        // cast, which would turn a negative count into a huge index.
        const bool listed = m_stacks >= 1 && m_stacks <= static_cast<int>(m_multipliers.size());
        Set(listed ? m_multipliers[static_cast<size_t>(m_stacks) - 1] : 1);
    }
    void Remove(TargetList&) override { Set(1); }

  protected:
    explicit BerserkingEffect(float BattleFight::* multiplier) : m_which(multiplier) {}

  private:
    void Set(float value) const {
        // Writes a field of the whole battle, so the last effect to write wins, and Remove resets
        // it to 1 for everyone.
        if (m_battleState) m_battleState->*m_which = value;
    }
    float BattleFight::* m_which;
    std::vector<float> m_multipliers;  // by stacks
};

class IncreaseBerserkingAbilitySpeed final : public BerserkingEffect {
  public:
    EFFECT(IncreaseBerserkingAbilitySpeed)
    IncreaseBerserkingAbilitySpeed() : BerserkingEffect(&BattleFight::m_berserkSpeedMultiplier) {}
};

class IncreaseBerserkingAttackPower final : public BerserkingEffect {
  public:
    EFFECT(IncreaseBerserkingAttackPower)
    IncreaseBerserkingAttackPower() : BerserkingEffect(&BattleFight::m_berserkPowerMultiplier) {}
};

// --- What the applier's attacks do, for the rest of the battle

class DamageModifierEffect : public Effect {
  public:
    void ReadValues(Values& values) override {
        values.Read("potency", m_potency);
        values.Read("critMultiplier", m_critMultiplier);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        // Nothing happens to the targets here; the effect acts later, when the callback asks
        // Modify for a factor.
        if (m_applier)
            m_applier->m_callbacks.AddModifyDealthDamageCallback({this, &DamageModifierEffect::Modify});
    }
    bool WorksOn() const override { return true; }

  protected:
    virtual float Factor(Unit* applier, Unit* target) = 0;
    virtual void OtherDamage() {}
    // A roll equal to the potency is not critical: at 0.25, a roll of 0.2 is and 0.25 isn't.
    bool IsCritical() const { return RollInTick() < m_potency; }
    float m_potency = 0, m_critMultiplier = 2;

  private:
    float Modify(Unit* applier, Unit* target, DamageType type) {
        if (type == DamageType::Melee || type == DamageType::Ranged) return Factor(applier, target);
        OtherDamage();
        return 1;
    }
};

class AddCritChanceDamageModifierToUnit final : public DamageModifierEffect {
  public:
    EFFECT(AddCritChanceDamageModifierToUnit)

  private:
    float Factor(Unit*, Unit*) override { return IsCritical() ? m_critMultiplier : 1; }
};

/// Makes the applier's hits critical by chance, until the first one that isn't.
class AddVariableCritChanceDamageModifierToUnit final : public DamageModifierEffect {
  public:
    EFFECT(AddVariableCritChanceDamageModifierToUnit)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Once the run is over, another use doesn't register the callback again.
        if (!m_removed) DamageModifierEffect::Apply(from, to, targets);
    }

  private:
    float Factor(Unit*, Unit*) override {
        // The hit that fails its roll already counts as normal. After that the short circuit
        // spares the roll, and no later hit can be critical.
        m_removed = m_removed || !IsCritical();
        return m_removed ? 1 : m_critMultiplier;
    }
    // Damage that is neither melee nor ranged ends the run too.
    void OtherDamage() override { m_removed = true; }
    bool m_removed = false;
};

class IncreaseDamageIfTargetCloserThanSomeRange final : public DamageModifierEffect {
  public:
    EFFECT(IncreaseDamageIfTargetCloserThanSomeRange)
    void ReadValues(Values& values) override {
        DamageModifierEffect::ReadValues(values);
        values.Read("rangeThreshold", m_rangeThreshold);
    }

  private:
    float Factor(Unit* applier, Unit* target) override {
        if (!applier->m_cmb || !target->m_cmb) return 1;
        ucpPointQueryInfo info;
        // Measured from the position of the applier's body to the edge of the target's first
        // shape; Chipmunk gives a negative distance inside a shape, which counts as close. With a
        // threshold of 2 and a potency of 0.3, a distance of 1.5 gives 1.3 and 2.5 gives 1.
        const float distance = ucpShapePointQuery(target->m_cmb->shapes.front().shapePtr,
                                                  ucpBodyGetPos(applier->m_cmb->body), info);
        return distance <= m_rangeThreshold ? 1 + m_potency : 1;
    }
    float m_rangeThreshold = 2;
};

/// Shields don't stop the applier's projectiles any more.
class AddPiercingAbility final : public Effect {
  public:
    EFFECT(AddPiercingAbility)
    void ReadValues(Values& values) override { values.Read("potency", m_potency); }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        m_applier->m_piercingChance = m_potency;
        // The flag sits on each projectile, so those already in the pools of the launchers are
        // changed one by one. Projectiles that join a pool later are not reached by this loop.
        for (const Ref<Ability>& ability : m_applier->m_abilities)
            for (const Ref<Effect>& effect : ability->m_effects)
                if (auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get()))
                    for (const Ref<Projectile>& projectile : launcher->m_projectilePool)
                        projectile->m_allowShieldDisable = false;
    }

  private:
    float m_potency = 0;
};

class EnhanceRangedEffect final : public StatEffect {
  public:
    EFFECT(EnhanceRangedEffect)
    EnhanceRangedEffect() : StatEffect(AttackPower) {}
    void ReadValues(Values& values) override {
        values.Read("addedRange", m_addedRange);
        values.Read("damageMultiplier", m_damageMultiplier);
    }
    void ApplyTo(Unit* unit) override {
        if (!unit->m_isRangedUnit) return;
        // Range is added without an id to replace it by, so a second call adds it again.
        unit->AddUnitRange(m_addedRange);
        Change(unit, m_damageMultiplier);
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_addedRange = 0, m_damageMultiplier = 0;
};

/// Adds an effect to all abilities that have one of some kinds.
class EnhanceMeleeEffect final : public StatEffect {
  public:
    EFFECT(EnhanceMeleeEffect)
    EnhanceMeleeEffect() : StatEffect(AttackPower) {}
    void ReadValues(Values& values) override {
        values.Read("damageMultiplier", m_damageMultiplier);
        values.Read("affectedEffectAbilities", m_affectedEffectAbilities);
        values.Read("addEffectType", m_addEffectType);
    }
    void ApplyTo(Unit* unit) override {
        const Data::EffectDataObject* added = AddedEffectData(*m_data, m_addEffectType);
        // A copy of the list, so the loop and the abilities in it stay valid whatever inserting an
        // effect sets off.
        const std::vector<Ref<Ability>> abilities = unit->m_abilities;
        // The search through m_effects is over before InsertEffect changes them, and an ability
        // gets one added effect even if several of its own match.
        for (const Ref<Ability>& ability : abilities)
            if (std::ranges::any_of(ability->m_effects, [this](const Ref<Effect>& effect) {
                    return m_affectedEffectAbilities.contains(effect->m_type);
                }))
                ability->InsertEffect(GetEffect(added, unit, unit, nullptr, ability));
        // Applies even if no ability matched.
        Change(unit, m_damageMultiplier);
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_damageMultiplier = 0;
    std::set<std::string> m_affectedEffectAbilities;
    std::string m_addEffectType;
};

}  // namespace

EffectMakers StatEffects() {
    // A maker with a string offers its class under that name, so one class can stand behind
    // several: DemoralizedEffect is IncreaseAttackSpeedAndDamage, and a change to that class
    // reaches both.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddAbilitySpeedBuffArtifactPrim>(),
        MakerOf<Effect, AddAbilitySpeedBuffArtifactPrim>("PulseAbilitySpeedIncreaseEffect"),
        MakerOf<Effect, AddAbilitySpeedBuffArtifactPrim>("WarcryIncreaseAttackSpeedAbility"),
        MakerOf<Effect, AddAbilitySpeedMultiplier>(),
        MakerOf<Effect, AddAdditionalFreezeDamageMultiplier>(),
        MakerOf<Effect, AddAttackPowerArtifactPrimaryVal>(),
        MakerOf<Effect, AddAttackPowerBoostBasedOnApplierAP>(),
        MakerOf<Effect, AddAttackPowerCustomVal>(),
        MakerOf<Effect, AddAttackPowerMultiplier>(),
        MakerOf<Effect, AddCritChanceDamageModifierToUnit>(),
        MakerOf<Effect, AddDamageMultiplierIfNotFrozen>(),
        MakerOf<Effect, AddMovementSpeedArtifactPrimarys>(),
        MakerOf<Effect, AddMovementSpeedArtifactPrimarys>("BloodLustGainSpeedOnDeathEffect"),
        MakerOf<Effect, AddMovementSpeedArtifactPrimarys>("DashIncreaseMovementSpeedAbility"),
        MakerOf<Effect, AddMovementSpeedArtifactPrimarys>("DisruptSlowOnHitEffect"),
        MakerOf<Effect, AddMovementSpeedMultiplier>(),
        MakerOf<Effect, AddPiercingAbility>(),
        MakerOf<Effect, AddVariableCritChanceDamageModifierToUnit>(),
        MakerOf<Effect, AdjustAbilitySpeedAccordingToHealth>(),
        MakerOf<Effect, ApplyWardOfTheRighteousArtifactAttackPowerModifier>(),
        MakerOf<Effect, BuffAttackIfBelowHealthArtifactValues>(),
        MakerOf<Effect, DecreaseMovementSpeed>(),
        MakerOf<Effect, IncreaseAttackSpeedAndDamage>("DemoralizedEffect"),
        MakerOf<Effect, EnhanceMeleeEffect>(),
        MakerOf<Effect, EnhanceRangedEffect>(),
        MakerOf<Effect, EtherealFactionStackingStatBuff>(),
        MakerOf<Effect, IfEmpowerElementsAddDamageMultiplier>(),
        MakerOf<Effect, IncreaseAbilitySpeed>(),
        MakerOf<Effect, IncreaseAttackPower>(),
        MakerOf<Effect, IncreaseAttackSpeedAndDamage>(),
        MakerOf<Effect, IncreaseBerserkingAbilitySpeed>(),
        MakerOf<Effect, IncreaseBerserkingAttackPower>(),
        MakerOf<Effect, IncreaseDamageIfTargetCloserThanSomeRange>(),
        MakerOf<Effect, IncreaseFriendlyAttackPower>(),
        MakerOf<Effect, IncreaseUnitMaxHealth>(),
        MakerOf<Effect, MoveSlowerOnEnemyTerritoryArtifactPrim>(),
        MakerOf<Effect, MovementAttackSpeedBuffArtifactPrim>(),
        MakerOf<Effect, SlowReduction>(),
        MakerOf<Effect, SufferDamageMultiplier>(),
        MakerOf<Effect, TurtleArtifactRangeBuff>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
