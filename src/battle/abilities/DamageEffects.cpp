/*
 * Effects that take health or sanity from units, and the rules by which that damage is worked out.
 * Damage holds the shared parts: the damage type, the bonus factors and the hit itself.
 * AttackEffect::Apply runs an attack over the target list and lets subclasses step in through
 * Factor, EarnsFactionBonus, Adjust, AfterKill and AfterHits, steered by flags that their
 * constructors set. Effects that take a share of somebody's health go round that path and deal
 * their damage directly. ReadValues has to come before Initialize, which fills in a damage type
 * that data left open.
 */
#include "battle/abilities/DamageEffects.h"

#include <algorithm>
#include <limits>

#include "base/Walk.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/HuntManager.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {

void Damage::ReadValues(Values& values) {
    std::string type;
    values.Read("damageType", type);
    // Any other word leaves the type as it was, and Initialize works it out if it is still
    // undefined.
    if (type == "ranged") m_damageType = DamageType::Ranged;
    if (type == "melee") m_damageType = DamageType::Melee;
    if (type == "buff") m_damageType = DamageType::Buff;
    values.Read("bonusDamageFaction", m_bonusDamageFaction);
    values.Read("factionDamageBonus", m_factionDamageBonus);
    values.Read("bonusDamageMovementType", m_bonusDamageMovementType);
    values.Read("movementTypeDamageBonus", m_movementTypeDamageBonus);
    values.Read("ignoreUnits", m_ignoreUnits);
    values.Read("checkOriginalFaction", m_checkOriginalFaction);
}

void Damage::Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) {
    Effect::Initialize(applier, target, applyingBuff, applyingAbility);
    // A type from data wins. Otherwise a projectile means ranged, no buff means melee, and a buff
    // means condition or buff damage depending on its m_condition flag. m_projectile has to be set
    // before this call to count.
    if (m_damageType != DamageType::Undefined) return;
    if (m_projectile) {
        m_damageType = DamageType::Ranged;
    } else if (!applyingBuff) {
        m_damageType = DamageType::Melee;
    } else {
        m_damageType = applyingBuff->m_condition ? DamageType::Condition : DamageType::Buff;
    }
}

// The damage against a single target, without the bonuses that depend on who is hit; 0 without an
// applier.
float Damage::GetDamage(int /*index*/) {
    return m_applier ? m_applier->GetAttackPower(m_damageType) * GetCritAndAoEDamageBonusMultiplier(1) : 0;
}

// The area bonuses count only for area attacks and multiply each other: with 0.05 per target, 4
// targets, a flat bonus of 0.1 and a critical multiplier of 2, the result is 1.2 * 1.1 * 2 = 2.64.
// Without an applier the factor is a neutral 1.
float Damage::GetCritAndAoEDamageBonusMultiplier(int targetAmount) {
    if (!m_applier) return 1;
    const float crit = m_applier->GetCritMultiplier();
    if (!IsAttachedToAoEAbility()) return crit;
    const SideDependantUnitValues& side = *m_applier->m_sideDependantValues;
    return (1 + side.m_aoeDamageBonusPerTargetOnAttack * static_cast<float>(targetAmount)) *
           (1 + side.m_aoeFlatDamageBonus) * crit;
}

void Damage::ApplyApplierBeforeDamageEffects(Unit* target) {
    // An effect without an ability of its own takes the one of its projectile. If there is
    // neither, the callbacks get a null ability. The applier must not be null here.
    Ability* ability = m_applyingAbility;
    if (!ability && m_projectile) ability = m_projectile->m_applyingAbility;
    CallEach<Walk::FromLast>(m_applier->m_callbacks.m_beforeDamageDealtCallbacks, m_applier, ability, target);
}

// The callbacks' factors are multiplied, so 1.5 and 0.8 give 1.2, and an empty list gives 1.
float Damage::ModifyDamageByDamageMultipliers(Unit* target) {
    if (!m_applier) return 1;
    float factor = 1;
    VisitEach<Walk::FromLast>(
        m_applier->m_callbacks.m_modifyDealthDamageCallbacks,
        [&](const ModifyDamageCallback& callback) { factor *= callback(m_applier, target, m_damageType); });
    return factor;
}

// The bonus is the whole factor, not something added to 1: a value of 1.5 means half as much
// damage again. The same holds for MovementTypeBonus.
float Damage::FactionBonus(const Unit* target) const {
    const bool earned = IsOf(target, m_bonusDamageFaction);
    return earned ? m_factionDamageBonus : 1;
}

float Damage::MovementTypeBonus(const Unit* target) const {
    return target->unitMovementType == m_bonusDamageMovementType ? m_movementTypeDamageBonus : 1;
}

bool Damage::IsIgnoreUnit(const Unit* target) const {
    return IsNamedIn(target, m_ignoreUnits);
}

// Fails only if data asks for the check and the applier's faction bits differ from its original
// ones. With the check on, it needs an applier.
bool Damage::CheckOriginalFaction() const {
    return !m_checkOriginalFaction || m_applier->unitFactionBitmap == m_applier->originalUnitFactionBitmap;
}

// Needs an applier. The callback may be unset, so it is tested before the call, and killAmount has
// to reach the threshold within a single attack.
void Damage::CheckForAndActivateMultikillAoEArtifactEffect(int killAmount) {
    const SideDependantUnitValues& side = *m_applier->m_sideDependantValues;
    if (side.m_aoeSingleMultikillCallback && killAmount >= side.m_aoeSingleKillProcTreshold &&
        IsAttachedToAoEAbility())
        side.m_aoeSingleMultikillCallback();
}

// If there is a projectile, its flag alone decides; the ability's flag counts only without one.
bool Damage::IsAttachedToAoEAbility() const {
    return m_projectile ? m_projectile->m_aoeProjectile
                        : m_applyingAbility && m_applyingAbility->m_aoeAbility;
}

// Fractions are cut off before the hit, so 12.9 deals 12. AttackEffect::Apply takes a true result
// as a kill.
bool Damage::Hit(Unit* target, float amount) {
    return HitByAttacker(target, static_cast<float>(TruncToInt32(amount)), m_applier, m_damageType);
}

void AttackEffect::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    if (!m_applier) return;
    // Worked out once for the whole attack, so its targets share one critical multiplier. The
    // count is the length of the list, entries without a unit included.
    const float common = GetCritAndAoEDamageBonusMultiplier(static_cast<int>(targets.size()));
    m_attackPower = m_applier->GetAttackPower(m_damageType);
    int kills = 0;
    float total = 0;
    // Goes by index and reads the size anew in each round, because iterators would become invalid
    // if a hit or callback made the list grow.
    for (size_t i = 0; i < targets.size(); ++i) {
        // Holds the unit through the callbacks and the hit, so it stays valid even if it dies from
        // them.
        const Ref<Unit> target = targets[i].unit;
        if (!target) continue;
        // Comes before the factors, so whatever these callbacks change about the target's bonuses
        // or the damage multipliers already counts for this hit. The common factor and the attack
        // power are fixed by then.
        if (m_warnsTargets) ApplyApplierBeforeDamageEffects(target);
        float factor = common * Factor(targets[i], static_cast<int>(i));
        if (EarnsFactionBonus(target)) factor *= FactionBonus(target);
        factor *= MovementTypeBonus(target) * ModifyDamageByDamageMultipliers(target);
        // With an attack power of 100, a common factor of 2, a faction bonus of 1.5 and callbacks
        // that give 0.8, the damage is 240.
        const float damage = m_attackPower * factor;
        // The total that goes to the tomes is taken before Adjust and before fractions are cut
        // off.
        total += damage;
        if (!Hit(target, Adjust(damage, targets))) continue;
        ++kills;
        AfterKill();
    }
    // Waits until the last hit, so that a subclass sees the deaths of the whole attack at once.
    AfterHits(targets);
    m_applier->m_tomes.ActivateAfterAttackTomeAbilities(total);
    // Reported once for the whole attack and only for the player's side: three kills give one
    // report with the number 3, a single kill gives none.
    if (m_countsForHunts && kills >= 2 && !m_applier->m_enemy)
        HuntManager::Report(m_applier, nullptr, Data::HuntLogicTypes::KillMultiple, kills);
    if (m_countsForArtifacts) CheckForAndActivateMultikillAoEArtifactEffect(kills);
}

namespace {

/// Grows with each hit on the same first target, and may leave an ability to those whom it kills.
class CauseDamage final : public AttackEffect {
  public:
    EFFECT(CauseDamage)
    CauseDamage() { m_countsForArtifacts = true; }
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("onDeathAbilityID", m_onDeathAbilityID);
        values.Read("repeatDamageMultiplier", m_repeatDamageMultiplier);
        values.Read("maxRepeatDamageMultiplier", m_maxRepeatDamageMultiplier);
        values.Read("causeIncrementDamage", m_causeIncrementDamage);
    }

  private:
    // A target named in ignoreUnits earns no faction bonus, and neither does an applier that fails
    // CheckOriginalFaction.
    bool EarnsFactionBonus(const Unit* target) const override {
        return !IsIgnoreUnit(target) && CheckOriginalFaction();
    }
    // Raises the damage while the applier keeps hitting the same unit; another target sets the
    // counter back to 1. With a repeat multiplier of 0.25, a maximum of 0.5 and single-target
    // attacks of 100 that record their target, the hits deal 100, 125, 150 and then 150 again,
    // because a third step would reach 0.75 and the counter stays at 2.
    float Adjust(float damage, const TargetList& targets) override {
        const Unit* first = targets.front().unit;
        const Unit* last = m_applier->m_lastAttackedTarget;
        if (last && last != first) m_repeatCounter = 1;
        if (m_repeatDamageMultiplier != 0 && last == first) {
            damage += damage * m_repeatDamageMultiplier * m_repeatCounter;
            if (m_repeatDamageMultiplier * (m_repeatCounter + 1) <= m_maxRepeatDamageMultiplier)
                ++m_repeatCounter;
        }
        // The record lives on the applier, not in this effect. Without m_causeIncrementDamage the
        // effect only reads it.
        if (m_causeIncrementDamage) m_applier->m_lastAttackedTarget = targets.front().unit;
        return damage;
    }
    void AfterHits(TargetList& targets) override {
        if (m_onDeathAbilityID.empty()) return;
        const Data::AbilityDataObject* data = UnitDatabase::GetAbilityData(m_onDeathAbilityID);
        // Without data for the ID the loop doesn't run at all.
        for (size_t i = 0; data && i < targets.size(); ++i) {
            Unit* unit = targets[i].unit;
            if (!unit || !unit->m_dead) continue;
            // The dead unit becomes the owner of the new ability, which gets the whole target list
            // and not just that unit. This Ref is a copy on purpose: a reference into the vector
            // would dangle if UseAbility led back here and the vector grew.
            const Ref<Ability> ability = m_onDeathAbilities.emplace_back(New<Ability>(unit, data));
            ability->UseAbility(&targets);
        }
    }
    void Destroy() override {
        // Ends the abilities but leaves them in the vector; Unlink is what lets go of them.
        for (const Ref<Ability>& ability : m_onDeathAbilities)
            ability->Destroy();
        AttackEffect::Destroy();
    }
    void Unlink() override {
        AttackEffect::Unlink();
        m_onDeathAbilities.clear();
    }

    std::string m_onDeathAbilityID;
    float m_repeatDamageMultiplier = 0, m_maxRepeatDamageMultiplier = 0, m_repeatCounter = 1;
    bool m_causeIncrementDamage = false;
    std::vector<Ref<Ability>> m_onDeathAbilities;  // what they have sent out may still fly
};

/// Damage that changes from link to link of a chain.
class CauseChainDamage final : public AttackEffect {
  public:
    EFFECT(CauseChainDamage)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("multiplier", m_multiplier);
        values.Read("minMultiplier", m_minMultiplier);
        values.Read("maxMultiplier", m_maxMultiplier);
        values.Read("critDamageMultiplier", m_critDamageMultiplier);
    }
    // Gives the damage for one link of the chain, counted from 0, as if it had a single target. It
    // leaves out the extra critical multiplier, which depends on the target's entry.
    float GetDamage(int index) override {
        if (!m_applier) return 0;
        m_attackPower = m_applier->GetAttackPower(m_damageType);
        return Link(index) * m_attackPower * GetCritAndAoEDamageBonusMultiplier(1);
    }

  private:
    float Factor(const UnitApply& target, int index) override {
        // critDamage belongs to the single entry, so one link can hit harder than its neighbours.
        // This comes on top of the critical multiplier that the whole attack shares.
        return Link(index) * (target.critDamage ? m_critDamageMultiplier : 1);
    }
    float Link(int index) const {
        // The first link has index 0 and so a factor of 1 before the limits. With a multiplier of
        // -0.2 and a minimum of 0.5, the links get 1, 0.8, 0.6, 0.5 and then stay at 0.5. If the
        // limits contradict each other, the maximum wins.
        return std::min(std::max(m_multiplier * static_cast<float>(index) + 1, m_minMultiplier),
                        m_maxMultiplier);
    }

    float m_multiplier = 0, m_minMultiplier = 0, m_maxMultiplier = std::numeric_limits<float>::max(),
          m_critDamageMultiplier = 1;
};

/// Damages those who have a certain buff more, or less, than others.
class CauseDamageByBuff final : public AttackEffect {
  public:
    EFFECT(CauseDamageByBuff)
    CauseDamageByBuff() { m_countsForArtifacts = true; }
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        std::string tag;
        values.Read("buffTag", tag);
        if (!tag.empty()) m_buffTag = BuffData::GetBuffTagIntID(tag);
        values.Read("multiplier", m_multiplier);
    }

  private:
    float Factor(const UnitApply& target, int /*index*/) override {
        // Without a tag in data m_buffTag stays empty and the factor is 1 for everyone. An
        // optional is used so that no ID has to stand for "no tag".
        return m_buffTag && target.unit->m_buffManager->HasBuffWithTag(*m_buffTag) ? m_multiplier : 1;
    }
    std::optional<int> m_buffTag;
    float m_multiplier = 0;
};

/// Damage that is the weaker, the farther away the target is.
class CauseDamageDistance final : public AttackEffect {
  public:
    EFFECT(CauseDamageDistance)
    CauseDamageDistance() { m_countsForArtifacts = true; }
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        // Remembers whether data gave a range at all, so that a range of 0 from data isn't
        // mistaken for a missing one. Without it, the applier's m_effectRange counts.
        m_hasRange = values.Has("range");
        values.Read("range", m_range);
        values.Read("lowCap", m_lowCap);
    }

  private:
    float Factor(const UnitApply& target, int /*index*/) override {
        const float range = m_hasRange ? m_range : m_applier->m_effectRange;
        const float distance = glm::distance(target.from, target.to);
        // Falls in a straight line from 1 at no distance to 0 at full range, but not below
        // m_lowCap. With a range of 10 and a cap of 0.3, a distance of 4 gives 0.6 and a distance
        // of 9 gives 0.3. A range of 0 or less counts as full distance, which avoids a division by
        // zero. The distance is taken from the entry's positions, not from where the units stand
        // now.
        return std::max(m_lowCap, 1 - (range > 0 ? std::min(distance / range, 1.0f) : 1));
    }
    bool m_hasRange = false;
    float m_range = 0, m_lowCap = 0;
};

class CauseDamagePercentage final : public AttackEffect {
  public:
    EFFECT(CauseDamagePercentage)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("multiplier", m_damagePercentage);
    }
    // Counts the percentage but not the burn bonus, since that depends on who is hit.
    float GetDamage(int index) override { return Damage::GetDamage(index) * m_damagePercentage; }
    /// Spells light fires that are nobody's: with no attacker to measure by, they burn with the victim's own
    /// strength.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_applier) return AttackEffect::Apply(from, to, targets);
        for (size_t i = 0; i < targets.size(); ++i) {
            // This path has no critical hits, faction or movement bonuses and no callbacks; only
            // Factor is applied. Units that are no longer present are left out.
            if (const Ref<Unit> unit = Present(targets[i].unit))
                HitWithoutAttacker(unit,
                                   Truncated(unit->GetAttackPower(m_damageType) * Factor(targets[i], 0)),
                                   nullptr, m_damageType);
        }
    }

  private:
    /// Artifacts make burns hotter.
    float Factor(const UnitApply& target, int /*index*/) override {
        // A burn is known by the tag on the buff that carries this effect. The bonus is read from
        // the victim's side: a percentage of 0.5 and a bonus of 0.2 give 0.5 * 1.2 = 0.6.
        // target.unit must not be null, which both callers check first.
        const bool burns =
            m_applyingBuff && std::ranges::count(m_applyingBuff->m_tagsList, BuffTag::BURN_TAG_ID) > 0;
        return m_damagePercentage *
               (1 + (burns ? target.unit->m_sideDependantValues->m_burnTickDamageMultiplier : 0));
    }
    float m_damagePercentage = 1;
};

// Changes nothing about the attack but the flag for the multikill check; the bonus comes from
// FactionBonus in the shared Apply.
class CauseExtraDamageToFaction final : public AttackEffect {
  public:
    EFFECT(CauseExtraDamageToFaction)
    CauseExtraDamageToFaction() { m_countsForArtifacts = true; }
};

class DamageAndHealSelfOnKill final : public AttackEffect {
  public:
    EFFECT(DamageAndHealSelfOnKill)
    DamageAndHealSelfOnKill() { m_warnsTargets = m_countsForHunts = false; }
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("multiplier", m_multiplier);
    }

  private:
    // Runs once for each kill, so with 200 maximum health and a multiplier of 0.1, three kills
    // heal 20 three times. m_applier is set here, because Apply returns early without one.
    void AfterKill() override {
        m_applier->Heal(Rounded(m_applier->m_uli.maxHealth * m_multiplier), nullptr);
    }
    float m_multiplier = 0;
};

// --- Shares of somebody's health. They know neither critical hits nor bonuses.

class CausePercentageDamage final : public Damage {
  public:
    EFFECT(CausePercentageDamage)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        // Drops the type that the base class has just read, so Initialize chooses it from the
        // projectile, the buff or the lack of both.
        m_damageType = DamageType::Undefined;
        std::string needed;
        // The text in needed isn't used any further; the call is there to insist on the key, and
        // the number is read separately.
        values.Require("multiplier", needed);
        values.Read("multiplier", m_multiplier);
        values.Read("particleEffect", m_particleEffect);
    }
    // Goes straight to the plain Effect version, which hands the units to ApplyTo.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override { Effect::Apply(from, to, targets); }
    void ApplyTo(Unit* unit) override {
        if (!m_particleEffect.empty())
            ParticleEffectManager::PlayEffectAtPosition(m_particleEffect,
                                                        unit->m_graphicsTransformC->transform->Position());
        // The hit names no attacker. A unit with 250 maximum health and a multiplier of 0.25 loses
        // 62, not 62.5.
        unit->Damage(Truncated(unit->m_uli.maxHealth * m_multiplier), nullptr, m_damageType);
    }

  private:
    float m_multiplier = 0;
    std::string m_particleEffect;
};

class CausePercentageDamageToApplier final : public Damage {
  public:
    EFFECT(CausePercentageDamageToApplier)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("percentage", m_percentage);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        // The applier is both victim and attacker, and the target list plays no part. At the
        // starting value of 0.05, a unit with 400 maximum health loses 20.
        HitByAttacker(m_applier, Rounded(m_applier->m_uli.maxHealth * m_percentage), m_applier, m_damageType);
    }

  private:
    float m_percentage = 0.05f;
};

// Built on Effect and not on Damage, so it reads no damage type or bonuses from data. Unlike
// CausePercentageDamage, it passes the applier on as the attacker.
class CauseTypelessPercentageDamage final : public Effect {
  public:
    EFFECT(CauseTypelessPercentageDamage)
    void ReadValues(Values& values) override {
        std::string needed;
        values.Require("multiplier", needed);
        values.Read("multiplier", m_multiplier);
    }
    void ApplyTo(Unit* unit) override {
        HitByAttacker(unit, Truncated(unit->m_uli.maxHealth * m_multiplier), m_applier,
                      DamageType::Undefined);
    }

  private:
    float m_multiplier = 0;
};

class CauseSanityDamage final : public Effect {
  public:
    EFFECT(CauseSanityDamage)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_applier) return;
        // Has to be set before Effect::Apply, because ApplyTo reads it for each unit.
        m_attackPower = m_applier->GetAttackPower(DamageType::Undefined);
        Effect::Apply(from, to, targets);
        // There is no health damage to report, so the tomes get an empty value instead of a total
        // of 0.
        m_applier->m_tomes.ActivateAfterAttackTomeAbilities(std::nullopt);
    }
    void ApplyTo(Unit* unit) override { unit->DamageSanity(TruncToInt32(m_attackPower), m_applier); }
    // The counterpart of ApplyTo: takes the applier off the unit's list of those who damage its
    // sanity.
    void RemoveFrom(Unit* unit) override { unit->RemoveFromSanityDamgers(m_applier); }

  private:
    float m_attackPower = 0;
};

class DamageSelf final : public Damage {
  public:
    EFFECT(DamageSelf)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        // Ignores the target list and turns the applier's own attack power on itself, without
        // critical hits or bonuses.
        m_attackPower = m_applier->GetAttackPower(m_damageType);
        HitWithoutAttacker(m_applier, Truncated(m_attackPower), m_applier, m_damageType);
    }
};

/// What a condition does to the unit that has it. Resisting the condition also resists this damage.
class DamageSelfPercentage final : public Damage {
  public:
    EFFECT(DamageSelfPercentage)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.ReadLeniently("percentage", m_percentage);
        std::string tag;
        values.Read("resistance", tag);
        if (!tag.empty()) m_resistance = BuffData::GetBuffTagIntID(tag);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // Runs from the last entry to the first and checks the index again in each round, because
        // a hit may shorten the list. The Ref keeps the unit valid during its own hit.
        for (size_t i = targets.size(); i-- > 0;) {
            if (i >= targets.size() || !targets[i].unit) continue;
            const Ref<Unit> unit = targets[i].unit;
            float percentage = m_percentage;
            // Here the burn bonus is added to the percentage, while CauseDamagePercentage
            // multiplies by it.
            if (m_resistance == BuffTag::BURN_TAG_ID)
                percentage += unit->m_sideDependantValues->m_burnTickDamageMultiplier;
            // Immunity takes away its share: a percentage of 0.03, an immunity of 0.5 and 1000
            // maximum health give 15 damage, and an immunity of 1 gives none.
            HitWithoutAttacker(unit, Rounded((1 - Immunity(unit)) * percentage * unit->m_uli.maxHealth),
                               m_applier, m_damageType);
        }
    }

  private:
    // Maps the condition's tag to the matching immunity rate of the unit. A new condition needs
    // its own case here, or units can't resist its damage.
    float Immunity(const Unit* unit) const {
        switch (m_resistance) {
            case BuffTag::BURN_TAG_ID:
                return unit->m_immunities.GetEffectiveBurnImmunityRate();
            case BuffTag::FROZEN_CONDITION_TAG_ID:
                return unit->m_immunities.GetEffectiveFreezeImmunityRate();
            case BuffTag::PLAGUE_TAG_ID:
                return unit->m_immunities.GetEffectivePlagueImmunityRate();
            case BuffTag::FEAR_TAG_ID:
                return unit->m_immunities.GetEffectiveFearImmunityRate();
            case BuffTag::DEMORALIZED_TAG_ID:
                return unit->m_immunities.GetEffectiveDemoralizedImmunityRate();
            default:
                return 0;
        }
    }
    float m_percentage = 0;
    int m_resistance = 0;
};

class DealPercentageDamagePerDebuffStack final : public Damage {
  public:
    EFFECT(DealPercentageDamagePerDebuffStack)
    void Apply(Vector3, Vector3, TargetList&) override {
        // Works on m_target, the unit given to Initialize, and not on the target list. Without a
        // buff there are no stacks to count.
        if (!m_target || !m_applyingBuff) return;
        // The share grows evenly with the stacks: a value of 0.125 and 2 stacks take 0.25 of the
        // maximum health, which is 100 out of 400.
        const float share =
            m_applyingBuff->m_customValueSetPerBuffInstance * static_cast<float>(m_applyingBuff->m_stacks);
        m_target->Damage(Truncated(m_target->m_uli.maxHealth * share), nullptr, m_damageType);
    }
};

class ChaosShieldSelfDamage final : public Damage {
  public:
    EFFECT(ChaosShieldSelfDamage)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // The strength comes from the artifact behind the buff. Without a buff or an artifact the
        // loop below ends before its first round.
        const Artifacts::ArtifactEffect* artifact =
            m_applyingBuff ? m_applyingBuff->m_applyingArtifact.Get() : nullptr;
        // Goes backwards and checks the index again for the same reason as DamageSelfPercentage:
        // the list may get shorter during a hit.
        for (size_t i = targets.size(); artifact && i-- > 0;)
            if (const Ref<Unit> unit = i < targets.size() ? targets[i].unit : nullptr)
                HitWithoutAttacker(unit, Rounded(artifact->m_primaryValue * unit->m_uli.maxHealth), m_applier,
                                   m_damageType);
    }
};

/// Leaves the applier standing, but without health: it falls at the next blow.
class SetApplierHealthToZero final : public Damage {
  public:
    EFFECT(SetApplierHealthToZero)
    void Apply(Vector3, Vector3, TargetList&) override {
        // Writes the field directly, so no damage call and no Die runs here.
        if (m_applier) m_applier->m_uli.health = 0;
    }
};

class KillApplierIfHealthBelowMaxinum final : public Damage {
  public:
    EFFECT(KillApplierIfHealthBelowMaxinum)
    void Apply(Vector3, Vector3, TargetList&) override {
        // A unit at full health is spared, but a single missing point is enough to kill. The death
        // names no killer and has no damage type.
        if (m_applier && m_applier->m_uli.health < m_applier->m_uli.maxHealth)
            m_applier->Die(nullptr, DamageType::Undefined, false, false, true);
    }
};

}  // namespace

EffectMakers DamageEffects() {
    // The entries are in alphabetical order of the class names, so a new effect belongs at its
    // place in that order. A class that isn't listed here can't be made through this table.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, CauseChainDamage>(),
        MakerOf<Effect, CauseDamage>(),
        MakerOf<Effect, CauseDamageByBuff>(),
        MakerOf<Effect, CauseDamageDistance>(),
        MakerOf<Effect, CauseDamagePercentage>(),
        MakerOf<Effect, CauseExtraDamageToFaction>(),
        MakerOf<Effect, CausePercentageDamage>(),
        MakerOf<Effect, CausePercentageDamageToApplier>(),
        MakerOf<Effect, CauseSanityDamage>(),
        MakerOf<Effect, CauseTypelessPercentageDamage>(),
        MakerOf<Effect, ChaosShieldSelfDamage>(),
        MakerOf<Effect, DamageAndHealSelfOnKill>(),
        MakerOf<Effect, DamageSelf>(),
        MakerOf<Effect, DamageSelfPercentage>(),
        MakerOf<Effect, DealPercentageDamagePerDebuffStack>(),
        MakerOf<Effect, KillApplierIfHealthBelowMaxinum>(),
        MakerOf<Effect, SetApplierHealthToZero>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
