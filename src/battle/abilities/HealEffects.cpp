/*
 * Defines effects that restore, set or take away health, and hands them out through the table in
 * HealEffects(). Where an effect has numbers in the data, ReadValues fetches them; Apply or
 * ApplyTo then works out an amount, often as a share of maximum health, and passes it to
 * Unit::Heal, Damage or Die. Some effects act at once, while others leave a callback on the unit
 * that heals later, when the unit is hurt, deals damage or kills. AddHealingModifier and Heal are
 * linked by m_healingToOtherReduction: the first sets it on a unit, the second reads it from its
 * applier.
 */
#include "battle/abilities/HealEffects.h"

#include <algorithm>

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/AreaEffects.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/OnDeathEffect.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/HealthBar.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitFactions.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {

// The limit includes its own value: with 0.25, a unit of 400 maximum health dies at 100 and lives
// at 101. A unit whose m_rexpo for all damage types is 0 lets nothing through, so it is spared
// however weak it is.
void KillUnitWithLessThanHealth::Finish(Unit* unit, DamageType type) const {
    if (unit->m_reduceAllTypeDamageMultipliers.m_rexpo > 0 &&
        m_limit >= unit->m_uli.health / unit->m_uli.maxHealth)
        unit->Die(m_applier, type, false, false, true);
}

// The kind of death follows from how the effect got here. A projectile counts before a buff, so a
// buff effect that arrives by projectile still kills as Ranged.
void KillUnitWithLessThanHealth::ApplyTo(Unit* unit) {
    Finish(unit, m_projectile     ? DamageType::Ranged
                 : m_applyingBuff ? DamageType::Condition
                                  : DamageType::Melee);
}

// Runs the same health test as ApplyTo, but without a damage type. The killer is m_applier here
// too; the applier passed in isn't used.
void KillUnitWithLessThanHealth::OnDamageVersion(Unit* /*applier*/, Ability* /*applyingAbility*/,
                                                 Unit* target) {
    Finish(target, DamageType::Undefined);
}

// The order of the tests matters: a random number is drawn only for a frozen unit, so others don't
// use one up. With a probability of 0.25, a draw of 0.25 or more spares the unit.
bool TryKillUnitWithFreeze(Unit* unit, float probability) {
    if (!unit->m_buffManager->HasBuffWithTag(BuffTag::FROZEN_CONDITION_TAG_ID)) return false;
    if (probability <= SeedNext().NextDouble()) return false;
    ParticleEffectManager::PlayEffectAtPosition("IceShatter", unit->m_TC->transform->Position());
    // The unit is named as its own killer, since this function isn't told who caused the death.
    unit->Die(unit, DamageType::Undefined, true, false, true);
    return true;
}

namespace {

// --- Healing others

/// Heals as much as the applier's abilities can. With a faction, only units of that one.
class Heal final : public Effect {
  public:
    EFFECT(Heal)
    void ReadValues(Values& values) override {
        values.Read("multiplier", m_multiplier);
        values.Read("bonusHealFaction", m_bonusHealFaction);
        values.Read("selfHeal", m_selfHeal);
        values.Read("ignoreUnits", m_ignoreUnits);
    }
    // Works out the amount once, before the targets are visited, so that they share one critical
    // multiplier. A potency of 50 with a multiplier of 1.5 and a critical multiplier of 2 gives
    // 150. ApplyTo relies on this: it reads m_amount and uses m_applier without a check of its
    // own.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_applier) return;
        m_amount = m_applier->GetAbilityPotencyLinear() * (m_multiplier * m_applier->GetCritMultiplier());
        Effect::Apply(from, to, targets);
    }
    void ApplyTo(Unit* unit) override {
        const bool isSelf = unit == m_applier, isFactionHeal = m_bonusHealFaction != -1;
        // With a faction set, the applier has to belong to it as well to be healed, even if
        // m_selfHeal is on.
        if ((isSelf && !m_selfHeal) || (isFactionHeal && !IsFavoured(unit))) return;
        // Despite its name this is the factor that remains, not the part taken off: 0.25 turns 100
        // into 25. 0 means that no factor is set, so the full amount goes out. Healing oneself
        // isn't affected.
        const float reduction = m_applier->m_healingToOtherReduction;
        const float amount = isSelf || reduction == 0 ? m_amount : m_amount * reduction;
        unit->Heal(Truncated(amount), m_applier, false, isFactionHeal);
    }

  private:
    // The list of ignored units counts only together with a faction, because ApplyTo asks this
    // only when one is set.
    bool IsFavoured(const Unit* unit) const {
        return IsOf(unit, m_bonusHealFaction) && !IsNamedIn(unit, m_ignoreUnits);
    }
    float m_multiplier = 1, m_amount = 0;
    // -1 stands for no faction: the heal is then open to units of every faction.
    int m_bonusHealFaction = -1;
    bool m_selfHeal = true;
    std::vector<std::string> m_ignoreUnits;
};

class HealInAreaOfEffect final : public AreaOfEffect {
  public:
    EFFECT(HealInAreaOfEffect)
    void ReadValues(Values& values) override {
        AreaOfEffect::ReadValues(values);
        values.Read("multiplier", m_multiplier);
        m_debuffTagsToBeRemoved = TagIds(values, "debuffTagsToBeRemoved");
        values.Read("particleEffect", m_particleEffect);
    }
    // The amount is worked out once and given in full to each unit found, not divided among them.
    // Unlike in Heal, no healer is named and the applier's m_healingToOtherReduction plays no
    // part.
    void ApplyAround(Unit* /*unit*/, TargetList& unitsInAOE) override {
        if (!m_applier) return;
        const float amount =
            Truncated(m_applier->GetAbilityPotencyLinear() * (m_multiplier * m_applier->GetCritMultiplier()));
        for (const UnitApply& found : unitsInAOE) {
            if (!found.unit) continue;
            found.unit->Heal(amount, nullptr);
            for (const int tag : m_debuffTagsToBeRemoved)
                found.unit->RemoveBuffWithTag(tag);
            if (!m_particleEffect.empty())
                ParticleEffectManager::PlayEffectAtPosition(m_particleEffect,
                                                            found.unit->m_TC->transform->Position());
        }
    }

  private:
    float m_multiplier = 1;
    std::vector<int> m_debuffTagsToBeRemoved;
    std::string m_particleEffect;
};

/// Heals and cleanses the own side, and frees those whom the enemy controls. Nothing is left for effects
/// after it.
class BlessedHealTargetEffect final : public TargetEffect {
  public:
    EFFECT(BlessedHealTargetEffect)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_applier) return;
        // The effect looks for its own targets and writes them into the caller's list. Data can
        // lower the number of results through m_maxResults, but can't raise it above kMostTargets.
        TargetCircleEffect::MakeCircleChipmunkQuery(targets, std::min(kMostTargets, m_maxResults), from, to,
                                                    m_range, m_filter, m_ignoreUnitTags, m_invertedPositions,
                                                    static_cast<int>(UnitTypes::CONSTRUCT));
        // Moving takes the entries without a copy, but leaves the old list in a state that the
        // standard doesn't specify. Only the clear() after it makes sure that later effects find
        // it empty.
        const TargetList found = std::move(targets);
        targets.clear();
        const float share = m_applier->GetAbilityPotencyLinearPercentage();
        for (const UnitApply& target : Backwards(found)) {
            Unit* unit = target.unit;
            // The heal is a share of the target's own maximum health: a share of 0.5 restores 200
            // to a unit with 400. Cleanse decides who gets it.
            if (Cleanse(unit)) unit->Heal(Rounded(share * unit->m_uli.maxHealth), m_applier);
        }
        // Counts the units found, including those that Cleanse turned down and that got no
        // healing.
        CheckForAndActivateAoEArtifactTotalTargetAmountEffect(static_cast<int>(found.size()));
    }

  private:
    static constexpr int kMostTargets = 100;
    /// False for those who fight for the other side.
    bool Cleanse(Unit* unit) const {
        const bool isOwn = unit->m_enemy == m_applier->m_enemy;
        // Two cases go on: a unit of the own side that isn't mind controlled, and a mind
        // controlled one on the other side. A controlled unit on the own side is skipped, as
        // lifting the control would free it. The answer is true even if there was no condition to
        // remove, so healthy allies are healed too.
        if (unit->m_buffManager->HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID) == isOwn) return false;
        unit->RemoveBuffWithTag(isOwn ? BuffTag::CONDITION_TAG_ID : BuffTag::MIND_CONTROLLED_TAG_ID);
        return true;
    }
};

class HealTargetMaxHealthPercentageArtifactPrimary final : public FromLast<> {
  public:
    EFFECT(HealTargetMaxHealthPercentageArtifactPrimary)
    void ApplyTo(Unit* unit) override {
        if (const Artifacts::ArtifactEffect* artifact = Artifact())
            unit->Heal(Rounded(unit->m_uli.maxHealth * artifact->m_primaryValue), nullptr);
    }
};

class IfEmpowerElementsHealSelf final : public FromLast<> {
  public:
    EFFECT(IfEmpowerElementsHealSelf)
    void ReadValues(Values& values) override { values.Read("multiplier", m_percentageToHeal); }
    void ApplyTo(Unit* unit) override {
        // The buff is only a condition and is left in place, so each use under it heals again: by
        // default a quarter of maximum health, 50 for a unit with 200.
        if (unit->m_buffManager->HasBuff(BuffData::EMPOWER_ELEMENTS_BUFF_NAME))
            unit->Heal(RoundedUp(unit->m_uli.maxHealth * m_percentageToHeal), nullptr);
    }

  private:
    float m_percentageToHeal = 0.25f;
};

class ApplySolarSurgeHealEffect final : public Effect {
  public:
    EFFECT(ApplySolarSurgeHealEffect)
    void ApplyTo(Unit* unit) override {
        // The boost is a share of maximum health that is kept on the unit itself, so this effect
        // has no values to read. At 0 Heal isn't called at all.
        if (unit->m_plaguehealthRegenerateBoost != 0)
            unit->Heal(Truncated(unit->m_plaguehealthRegenerateBoost * unit->m_uli.maxHealth), nullptr);
    }
};

// --- The applier's own health

class HealApplierPercentage final : public OnApplier<> {
  public:
    // The percentage is used as a plain factor and isn't divided by 100: 0.5 restores half of the
    // maximum health, and the default of 1 the whole of it.
    EFFECT(HealApplierPercentage)
    void ReadValues(Values& values) override { values.Read("percentage", m_multiplier); }
    void ApplyTo(Unit* unit) override { unit->Heal(Rounded(unit->m_uli.maxHealth * m_multiplier), nullptr); }

  private:
    float m_multiplier = 1;
};

class RegenerateHealthIfNotAttacking final : public OnApplier<> {
  public:
    EFFECT(RegenerateHealthIfNotAttacking)
    void ReadValues(Values& values) override { values.Read("potency", m_healthPercentage); }
    void ApplyTo(Unit* unit) override {
        // Movement is the only test, so a unit that stands still gets nothing, whatever it is
        // doing. The unit is named as its own healer.
        if (unit->m_moving) unit->Heal(RoundedUp(unit->m_uli.maxHealth * m_healthPercentage), unit);
    }

  private:
    float m_healthPercentage = 0;
};

class LoseHealthIfNotAttacking final : public OnApplier<> {
  public:
    EFFECT(LoseHealthIfNotAttacking)
    void ReadValues(Values& values) override { values.Read("potency", m_healthPercentage); }
    void ApplyTo(Unit* unit) override {
        // Units with static movement can't move out of an attack, so they pay with each use. The
        // loss goes through Damage with the unit as its own attacker, not through a direct change
        // of health.
        if (unit->m_moving || unit->m_data->movementType == "static")
            unit->Damage(RoundedUp(unit->m_uli.maxHealth * m_healthPercentage), unit, DamageType::Undefined);
    }

  private:
    float m_healthPercentage = 0;
};

// --- Callbacks on the applier that heal it. Each use adds one more.

class AddSelfHeal final : public OnApplier<> {
  public:
    EFFECT(AddSelfHeal)
    void ReadValues(Values& values) override { values.Read("potency", m_potency); }
    void ApplyTo(Unit* unit) override {
        // The callback keeps a pointer to this effect, so the effect object has to live for as
        // long as the unit may call it. The same goes for the other callbacks below.
        unit->m_callbacks.AddOnDamageCallback({this, &AddSelfHeal::SelfHealAfterGettingDamage});
    }
    bool WorksOn() const override { return true; }

  private:
    void SelfHealAfterGettingDamage(float /*damageTaken*/, DamageType) {
        // The size of the hit doesn't matter: with a potency of 0.05, an applier with 400 maximum
        // health gets 20 back for a scratch as for a heavy blow.
        if (m_applier) m_applier->Heal(Rounded(m_applier->m_uli.maxHealth * m_potency), nullptr);
    }
    float m_potency = 0;
};

/// Heals by chance when the applier is hurt, until the effect is removed.
class AddAutoHealProbability final : public OnApplier<> {
  public:
    EFFECT(AddAutoHealProbability)
    void ReadValues(Values& values) override {
        values.Read("potency", m_potency);
        values.Read("healMultiplier", m_healMultiplier);
    }
    void ApplyTo(Unit* unit) override { unit->m_callbacks.AddOnDamageCallback(Callback()); }
    void RemoveFrom(Unit* unit) override { unit->m_callbacks.RemoveAddOnDamageCallBack(Callback()); }

  private:
    // Adding and removing both build the callback here, so that the two are equal and the removal
    // can find what was added.
    OnDamageCallback Callback() { return {this, &AddAutoHealProbability::HealAfterGettingDamage}; }
    void HealAfterGettingDamage(float damageTaken, DamageType) {
        if (!m_applier) return;
        // The damage is truncated before it is multiplied, so the healed amount can have a
        // fraction: 15 damage with a multiplier of 0.5 heals 7.5.
        if (SeedNext(Main::m_gameTicks).NextDouble() < m_potency)
            m_applier->Heal(Truncated(damageTaken) * m_healMultiplier, nullptr);
    }
    float m_potency = 0, m_healMultiplier = 1;
};

class AddLeechEffectToUnit final : public OnApplier<> {
  public:
    EFFECT(AddLeechEffectToUnit)
    void ReadValues(Values& values) override { values.Read("potency", m_potency); }
    void ApplyTo(Unit* unit) override {
        unit->m_callbacks.AddDamageDealthCallback({this, &AddLeechEffectToUnit::HealAfterDealingDamage});
    }
    bool WorksOn() const override { return true; }

  private:
    void HealAfterDealingDamage(Unit* dealer, float damage, DamageType) {
        // Heals the dealer that the callback names, by a share of the damage dealt: a potency of
        // 0.25 turns 80 damage into 20 health.
        dealer->Heal(Truncated(m_potency * damage), nullptr);
    }
    float m_potency = 0;
};

class HealSelfPercentageAfterKill final : public OnApplier<> {
  public:
    EFFECT(HealSelfPercentageAfterKill)
    void ReadValues(Values& values) override { values.Read("multiplier", m_percentageToHeal); }
    void ApplyTo(Unit* unit) override {
        unit->m_callbacks.AddOnKillCallback({this, &HealSelfPercentageAfterKill::OnKillCallback});
    }
    bool WorksOn() const override { return true; }

  private:
    void OnKillCallback(Unit* killer, Unit* /*victim*/) {
        // The share is taken from the killer's maximum health, not the victim's. By default a
        // killer with 400 gets 20 back.
        killer->Heal(RoundedUp(killer->m_uli.maxHealth * m_percentageToHeal), nullptr);
    }
    float m_percentageToHeal = 0.05f;
};

/// Heals the applier when a target dies, whoever has killed it.
class SelfHealOnKillByOthers final : public OnDeathEffect {
  public:
    EFFECT(SelfHealOnKillByOthers)
    void ReadValues(Values& values) override { values.Read("multiplier", m_percentageToHeal); }

  private:
    // The dead unit only sets this off. The amount depends on the applier's own maximum health.
    void Died(Unit* /*deadUnit*/) override {
        if (m_applier) m_applier->Heal(Rounded(m_applier->m_uli.maxHealth * m_percentageToHeal), nullptr);
    }
    float m_percentageToHeal = 0.05f;
};

// --- How much healing helps

class AddHealingModifier final : public OnCarrier<> {
  public:
    EFFECT(AddHealingModifier)
    void ReadValues(Values& values) override {
        values.Read("multiplier", m_multiplier);
        values.Read("ignoreUnits", m_ignoreUnits);
        values.Read("checkOriginalFaction", m_checkOriginalFaction);
        values.Read("healOtherMultiplier", m_healOtherMultiplier);
    }
    void ApplyTo(Unit* unit) override {
        if (IsNamedIn(unit, m_ignoreUnits) || !CheckOriginalFaction()) return;
        // The entry is filed under the effect's id, so using the effect again replaces its
        // modifier and doesn't add a second one.
        unit->m_healingModifiers.AddOrReplace(m_multiplier, m_effectUniqueID);
        if (m_healOtherMultiplier != 0) unit->m_healingToOtherReduction = m_healOtherMultiplier;
    }
    // Also runs for units that ApplyTo turned down, hence RemoveIfExists. The 0 is what Heal reads
    // as no factor set.
    void RemoveFrom(Unit* unit) override {
        unit->m_healingModifiers.RemoveIfExists(m_effectUniqueID);
        unit->m_healingToOtherReduction = 0;
    }

  private:
    // Looks at the applier's faction, not at that of the unit that gets the modifier. When the
    // check is on, an effect without an applier fails it.
    bool CheckOriginalFaction() const {
        return !m_checkOriginalFaction ||
               (m_applier && m_applier->unitFactionBitmap == m_applier->originalUnitFactionBitmap);
    }
    float m_multiplier = 0, m_healOtherMultiplier = 0;
    std::vector<std::string> m_ignoreUnits;
    bool m_checkOriginalFaction = false;
};

// --- Health as a number, and death

void SetHealth(Unit* unit, int health) {
    // Writes the number directly, without Heal or Damage and without a limit at maximum health.
    // Nor does it call Die, so a value of 0 doesn't start a death from here. The health bar keeps
    // its own value and has to be told as well.
    unit->m_uli.health = static_cast<float>(health);
    if (unit->m_healthBar) unit->m_healthBar->SetToValue(health);
}

class SetUnitHPToANumber final : public OnCarrier<> {
  public:
    EFFECT(SetUnitHPToANumber)
    void ReadValues(Values& values) override { values.Read("healthNumber", m_healthNumber); }
    void ApplyTo(Unit* unit) override { SetHealth(unit, m_healthNumber); }

  private:
    int m_healthNumber = 1;
};

// Does the same as SetUnitHPToANumber, but to the effect's targets and not the buff's carrier,
// with another key in the data and a default of 0 instead of 1.
class SetUnitHealthToValue final : public Effect {
  public:
    EFFECT(SetUnitHealthToValue)
    void ReadValues(Values& values) override { values.Read("value", m_value); }
    void ApplyTo(Unit* unit) override { SetHealth(unit, m_value); }

  private:
    int m_value = 0;
};

// Kills with no test of health or damage multipliers, unlike KillUnitWithLessThanHealth, and names
// no killer.
class KillBuffTarget final : public OnCarrier<> {
  public:
    EFFECT(KillBuffTarget)
    void ApplyTo(Unit* unit) override { unit->Die(nullptr, DamageType::Undefined, false, false, true); }
};

class TryInstakillFrozenUnit final : public FromLast<> {
  public:
    EFFECT(TryInstakillFrozenUnit)
    void ReadValues(Values& values) override { values.ReadLeniently("probability", m_probability); }
    void ApplyTo(Unit* unit) override { TryKillUnitWithFreeze(unit, m_probability); }

  private:
    float m_probability = 0;
};

}  // namespace

// The classes in the unnamed namespace can't be named from elsewhere, so a new effect needs an
// entry here to be reachable. The table is static because the returned value may refer to it after
// the call.
EffectMakers HealEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddAutoHealProbability>(),
        MakerOf<Effect, AddHealingModifier>(),
        MakerOf<Effect, AddLeechEffectToUnit>(),
        MakerOf<Effect, AddSelfHeal>(),
        MakerOf<Effect, ApplySolarSurgeHealEffect>(),
        MakerOf<Effect, BlessedHealTargetEffect>(),
        MakerOf<Effect, Heal>(),
        MakerOf<Effect, HealApplierPercentage>(),
        MakerOf<Effect, HealInAreaOfEffect>(),
        MakerOf<Effect, HealSelfPercentageAfterKill>(),
        MakerOf<Effect, HealTargetMaxHealthPercentageArtifactPrimary>(),
        MakerOf<Effect, IfEmpowerElementsHealSelf>(),
        MakerOf<Effect, KillBuffTarget>(),
        MakerOf<Effect, KillUnitWithLessThanHealth>(),
        MakerOf<Effect, LoseHealthIfNotAttacking>(),
        MakerOf<Effect, RegenerateHealthIfNotAttacking>(),
        MakerOf<Effect, SelfHealOnKillByOthers>(),
        MakerOf<Effect, SetUnitHPToANumber>(),
        MakerOf<Effect, SetUnitHealthToValue>(),
        MakerOf<Effect, TryInstakillFrozenUnit>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
