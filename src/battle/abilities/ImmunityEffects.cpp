/*
 * Defines effects that change what units resist: conditions, forces, stuns and damage, along with
 * dodging and refusing to die. Most of them add to rates or stats on the unit when used and take
 * the same amount back when removed. Because a use may come several times before one removal, many
 * count their uses in m_uses and multiply by UsesToTakeBack(); others file their change under
 * m_effectUniqueID, or are meant to last for the battle. A third group is used again and again and
 * follows the unit's state, such as movement, health or living dragon stones. ImmunityEffects()
 * lists them for the effect system.
 */
#include <algorithm>

#include "battle/abilities/AreaEffects.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/StatEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitFactions.h"
#include "content/ResourceManager.h"
#include "framework/Easing.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

namespace {

// --- Immunity against conditions

/// The immunity against buffs with that tag. Tags that are not listed here have none.
void ChangeImmunity(Unit* unit, int tag, float change) {
    // The change may be negative, which is how effects take back what they gave. A tag without a
    // case falls through and changes nothing, so data may list it without harm, but also without a
    // result.
    switch (tag) {
        case BuffTag::MIND_CONTROLLED_TAG_ID:
            return unit->m_immunities.AddMindControlImmunityRate(change);
        case BuffTag::BURN_TAG_ID:
            return unit->m_immunities.AddBurnImmunityRate(change);
        case BuffTag::FROZEN_CONDITION_TAG_ID:
            return unit->m_immunities.AddFreezeImmunityRate(change);
        case BuffTag::PLAGUE_TAG_ID:
            return unit->m_immunities.AddPlagueImmunityRate(change);
        case BuffTag::FEAR_TAG_ID:
            return unit->m_immunities.AddFearImmunityRate(change);
        case BuffTag::DEMORALIZED_TAG_ID:
            return unit->m_immunities.AddDemoralziedImmunityRate(change);
        case BuffTag::CHARM_TAG_ID:
            return unit->m_immunities.AddCharmImmunityRate(change);
    }
}

/// Adds to a rate or chance of the applier.
class OwnRateEffect : public OnApplier<> {
  public:
    void ReadValues(Values& values) override { values.Read(m_key, m_amount); }
    void ApplyTo(Unit* unit) override {
        // Each use has to be counted together with its change, since RemoveFrom undoes all uses in
        // one go. Three uses with an amount of 0.5 add 1.5, and a count of 3 then takes 1.5 away.
        ++m_uses;
        Change(unit, m_amount);
    }
    void RemoveFrom(Unit* unit) override { Change(unit, -m_amount * static_cast<float>(UsesToTakeBack())); }

  protected:
    OwnRateEffect(const char* key, float amount) : m_key(key), m_amount(amount) {}
    // Has to be purely additive: RemoveFrom calls it once with the negative sum of several uses,
    // and that must cancel them.
    virtual void Change(Unit* unit, float change) = 0;

  private:
    // Only the pointer is kept, so the key has to outlive the effect. The subclasses here pass
    // string literals, which do.
    const char* m_key;
    float m_amount;
};

// Ties the counting of OwnRateEffect to ChangeImmunity. A subclass only chooses the tag, which
// needs a case in that switch to have any result. The amount is 1 unless data says otherwise.
class OwnImmunityEffect : public OwnRateEffect {
  protected:
    explicit OwnImmunityEffect(int tag) : OwnRateEffect("amount", 1), m_tag(tag) {}

  private:
    void Change(Unit* unit, float change) override { ChangeImmunity(unit, m_tag, change); }
    int m_tag;
};

class AddBurnImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddBurnImmunityRate)
    AddBurnImmunityRate() : OwnImmunityEffect(BuffTag::BURN_TAG_ID) {}
};

class AddCharmImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddCharmImmunityRate)
    AddCharmImmunityRate() : OwnImmunityEffect(BuffTag::CHARM_TAG_ID) {}
};

class AddDemoralizedImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddDemoralizedImmunityRate)
    AddDemoralizedImmunityRate() : OwnImmunityEffect(BuffTag::DEMORALIZED_TAG_ID) {}
};

class AddFearImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddFearImmunityRate)
    AddFearImmunityRate() : OwnImmunityEffect(BuffTag::FEAR_TAG_ID) {}
};

class AddFreezeImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddFreezeImmunityRate)
    AddFreezeImmunityRate() : OwnImmunityEffect(BuffTag::FROZEN_CONDITION_TAG_ID) {}
};

class AddPlagueImmunityRate final : public OwnImmunityEffect {
  public:
    EFFECT(AddPlagueImmunityRate)
    AddPlagueImmunityRate() : OwnImmunityEffect(BuffTag::PLAGUE_TAG_ID) {}
};

/// Against mind control: the applier's own, or that of its targets, once until it is removed.
class AddMCImmunityRate final : public Effect {
  public:
    EFFECT(AddMCImmunityRate)
    void ReadValues(Values& values) override {
        values.Read("amount", m_amount);
        values.Read("targetOthers", m_targetOthers);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // Forgets the earlier grant, so that an effect that is initialized again can give its
        // immunity once more.
        m_othersHaveIt = false;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_targetOthers) {
            // The exchange sets the flag and tells whether it was set before, so only the first
            // use reaches the targets. With an amount of 1, three uses leave each target at 1,
            // while in the other branch the applier ends up with 3.
            if (!std::exchange(m_othersHaveIt, true)) Effect::Apply(from, to, targets);
        } else if (m_applier) {
            ++m_uses;
            ApplyTo(m_applier);
        }
    }
    void Remove(TargetList& targets) override {
        if (m_targetOthers) {
            // Passes the removal on only if the targets were given the immunity, and clears the
            // flag so that a second removal takes nothing more away.
            if (std::exchange(m_othersHaveIt, false)) Effect::Remove(targets);
        } else if (m_applier) {
            m_applier->m_immunities.RemoveMindControlImmunityRate(m_amount *
                                                                  static_cast<float>(UsesToTakeBack()));
        }
    }
    // Serves both branches of Apply. RemoveFrom takes back a single amount, which fits the
    // targets, as they get it once; the applier's several uses are undone in Remove.
    void ApplyTo(Unit* unit) override { unit->m_immunities.AddMindControlImmunityRate(m_amount); }
    void RemoveFrom(Unit* unit) override { unit->m_immunities.RemoveMindControlImmunityRate(m_amount); }

  private:
    float m_amount = 1;
    bool m_targetOthers = false, m_othersHaveIt = false;
};

/// What units resist, and how well: conditions that data lists, for the rest of the battle.
class Resistances {
  public:
    void Read(Values& values) {
        values.Read("amount", m_amount);
        m_tags = TagIds(values, "resistanceAgainstBuffs");
    }
    // Adds the amount once per listed tag and keeps no record, so there is no way to take it back.
    // A second grant adds to the first, and a tag listed twice counts twice.
    void GrantTo(Unit* unit) const {
        for (const int tag : m_tags)
            ChangeImmunity(unit, tag, m_amount);
    }

  private:
    float m_amount = 1;
    std::vector<int> m_tags;
};

/// Gives resistances to the first target alone.
class GrantTargetResistance final : public Effect {
  public:
    EFFECT(GrantTargetResistance)
    void ReadValues(Values& values) override { m_resistances.Read(values); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // Only the first entry is looked at. If it has no unit, the effect does nothing and
        // doesn't move on to the next one.
        if (!targets.empty() && targets.front().unit) m_resistances.GrantTo(targets.front().unit);
    }

  private:
    Resistances m_resistances;
};

/// Gives resistances to units of some factions around the first target.
class GrantResistanceInAreaOfEffect final : public AreaOfEffect {
  public:
    EFFECT(GrantResistanceInAreaOfEffect)
    void ReadValues(Values& values) override {
        // The base class reads its own values from the same data, so this call has to stay for the
        // area to be set up.
        AreaOfEffect::ReadValues(values);
        m_resistances.Read(values);
        // One bit per faction. A unit is included as soon as it shares one bit with this set: 0110
        // and 0100 overlap, 0110 and 1001 don't.
        m_applyToFactions = FactionBits(values, "affectedFactions");
    }
    void ApplyAround(Unit* /*unit*/, TargetList& unitsInAOE) override {
        for (const UnitApply& found : unitsInAOE)
            if (found.unit && UnitFactionHelpers::IsThereOverlapInFactionBitmaps(
                                  found.unit->unitFactionBitmap, m_applyToFactions))
                m_resistances.GrantTo(found.unit);
    }

  private:
    Resistances m_resistances;
    int m_applyToFactions = 0;  // bits
};

class RemoveAllImmunitiesFromUnit final : public Effect {
  public:
    EFFECT(RemoveAllImmunitiesFromUnit)
    void ApplyTo(Unit* unit) override {
        // Counted for the same reason as in OwnRateEffect: two uses take 18000 off each rate, and
        // the removal has to give back both.
        ++m_uses;
        Change(unit, -m_immunityAmountToReduce);
    }
    void RemoveFrom(Unit* unit) override {
        Change(unit, m_immunityAmountToReduce * static_cast<float>(UsesToTakeBack()));
    }

  private:
    // Shared by ApplyTo and RemoveFrom, so that what is taken and what is given back can't drift
    // apart. A rate added here is covered in both directions.
    static void Change(Unit* unit, float change) {
        unit->m_immunities.AddBurnImmunityRate(change);
        unit->m_immunities.AddPlagueImmunityRate(change);
        unit->m_immunities.AddMindControlImmunityRate(change);
        unit->m_immunities.m_stunImmunityRate +=
            change;  // who can't be moved isn't stunned either, curse or not
        unit->m_immunities.AddFreezeImmunityRate(change);
    }
    // Far more than the steps of 1 in which the effects here grant immunity by default. A rate of
    // 1 falls to -8999, so further grants don't lift it above 0, and the removal brings it back to
    // 1.
    float m_immunityAmountToReduce = 9000;
};

// --- Against forces, stuns and everything

class AddCompleteForceImmunity final : public Effect {
  public:
    // The rate is filed under the effect's id, so the removal needs no amount and no count of
    // uses. This differs from AddPureForceResistance, which takes a bare number.
    EFFECT(AddCompleteForceImmunity)
    void ApplyTo(Unit* unit) override { unit->m_immunities.AddForceImmunityRate(1, m_effectUniqueID); }
    void RemoveFrom(Unit* unit) override { unit->m_immunities.RemoveForceImmunityRate(m_effectUniqueID); }
};

/// For the rest of the battle, and not for bosses.
class AddForceStunConditionImmunity final : public FromLast<> {
  public:
    EFFECT(AddForceStunConditionImmunity)
    void ApplyTo(Unit* unit) override {
        if (unit->m_data->boss) return;
        // The tags make the unit ignore buffs of these two kinds. They are filed under this
        // effect's id, but nothing here takes them off again, in line with the rule that this
        // lasts for the battle.
        unit->AddBuffIgnoreTag(BuffTag::CONDITION_TAG_ID, m_effectUniqueID);
        unit->AddBuffIgnoreTag(BuffTag::STUN_TAG_ID, m_effectUniqueID);
        unit->m_immunities.AddPureForceResistance(1);
    }
};

class MakeTargetImmuneToEverything final : public OnCarrier<StatEffect> {
  public:
    EFFECT(MakeTargetImmuneToEverything)
    MakeTargetImmuneToEverything() : OnCarrier(AllResistance) {}
    // Protects in three ways, and RemoveFrom has to undo each of them: condition and force rates,
    // the damage resistance chosen in the constructor, and the ignored stun tag.
    void ApplyTo(Unit* unit) override {
        ++m_uses;
        ChangeRates(unit, 1);
        Change(unit, 1);
        unit->AddBuffIgnoreTag(BuffTag::STUN_TAG_ID, m_effectUniqueID);
    }
    void RemoveFrom(Unit* unit) override {
        // The rates are plain sums, so they are lowered by the number of uses. The damage
        // resistance is undone by TakeBack, and the tag by its id.
        ChangeRates(unit, -static_cast<float>(UsesToTakeBack()));
        TakeBack(unit);
        unit->RemoveBuffIgnoreTag(BuffTag::STUN_TAG_ID, m_effectUniqueID);
    }

  private:
    static void ChangeRates(Unit* unit, float change) {
        unit->m_immunities.AddBurnImmunityRate(change);
        unit->m_immunities.AddFreezeImmunityRate(change);
        unit->m_immunities.AddPlagueImmunityRate(change);
        unit->m_immunities.AddMindControlImmunityRate(change);
        unit->m_immunities.AddPureForceResistance(change);
    }
};

class MakeUnitImmuneToEnemyProjectiles final : public OnApplier<> {
  public:
    // Assigns the flag instead of only setting it: a use while m_preventAbilities is 1 or more
    // switches the protection off, and a later use can switch it on again.
    EFFECT(MakeUnitImmuneToEnemyProjectiles)
    void ApplyTo(Unit* unit) override { unit->m_immuneToEnemyProjectiles = unit->m_preventAbilities < 1; }
};

// --- Other rates of the applier

class OwnModifierEffect : public OwnRateEffect {
  protected:
    // Takes a pointer to a float member of UnitModifiers, which Unit inherits, so one class can
    // serve any such field. The counting and taking back come from OwnRateEffect.
    OwnModifierEffect(float UnitModifiers::* modifier, const char* key, float amount)
        : OwnRateEffect(key, amount), m_modifier(modifier) {}

  private:
    void Change(Unit* unit, float change) override { unit->*m_modifier += change; }
    float UnitModifiers::* m_modifier;
};

class AddConditionAvoidanceChance final : public OwnModifierEffect {
  public:
    EFFECT(AddConditionAvoidanceChance)
    AddConditionAvoidanceChance()
        : OwnModifierEffect(&UnitModifiers::m_conditionAvoidanceChance, "amount", 1) {}
};

// The amount starts at 0, so without a multiplier in the data this effect changes nothing.
// AddConditionAvoidanceChance starts at 1 instead.
class AddMovementAndAbilitySpeedMultiplierResistance final : public OwnModifierEffect {
  public:
    EFFECT(AddMovementAndAbilitySpeedMultiplierResistance)
    AddMovementAndAbilitySpeedMultiplierResistance()
        : OwnModifierEffect(&UnitModifiers::m_abilityAndMovementSpeedDebuffResistance, "multiplier", 0) {}
};

class AddPureForceImmunity final : public OwnRateEffect {
  public:
    EFFECT(AddPureForceImmunity)
    AddPureForceImmunity() : OwnRateEffect("multiplier", 0) {}

  private:
    // Force resistance is a sum to which AddForceStunConditionImmunity and
    // MakeTargetImmuneToEverything add as well. So only the own share may be taken back, and the
    // value must not be reset to 0.
    void Change(Unit* unit, float change) override { unit->m_immunities.AddPureForceResistance(change); }
};

// --- Resistance: the share of the damage that doesn't get through

class AddMeleeDamageResistance final : public WithMultiplier<StatEffect> {
  public:
    // The constructor names the stat and Change applies the multiplier to it.
    // AddRangedDamageResistance and AddDamageResistance follow the same pattern with other stats,
    // the latter on the carrier of the buff.
    EFFECT(AddMeleeDamageResistance)
    AddMeleeDamageResistance() : WithMultiplier(MeleeResistance) {}
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier); }
};

class AddRangedDamageResistance final : public WithMultiplier<StatEffect> {
  public:
    EFFECT(AddRangedDamageResistance)
    AddRangedDamageResistance() : WithMultiplier(RangedResistance) {}
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier); }
};

class AddDamageResistance final : public WithMultiplier<OnCarrier<StatEffect>> {
  public:
    EFFECT(AddDamageResistance)
    AddDamageResistance() : WithMultiplier(AllResistance) {}
    void ApplyTo(Unit* unit) override { Change(unit, m_multiplier); }
};

// Has no ApplyTo of its own: the amount comes from ArtifactStatEffect, and only the stat is chosen
// here. BloodPulseRangeDamageResistance does the same for ranged damage.
class AllDamageResistanceArtifactPrim final : public OnCarrier<ArtifactStatEffect> {
  public:
    EFFECT(AllDamageResistanceArtifactPrim)
    AllDamageResistanceArtifactPrim() : OnCarrier(AllResistance) {}
};

class BloodPulseRangeDamageResistance final : public OnCarrier<ArtifactStatEffect> {
  public:
    EFFECT(BloodPulseRangeDamageResistance)
    BloodPulseRangeDamageResistance() : OnCarrier(RangedResistance) {}
};

class DamageResistanceIfMovingArtifactPrimVal final : public OnCarrier<ArtifactStatEffect> {
  public:
    EFFECT(DamageResistanceIfMovingArtifactPrimVal)
    DamageResistanceIfMovingArtifactPrimVal() : OnCarrier(AllResistance) {}
    // Looks at the movement only at the moment of use, so it has to be used repeatedly to follow
    // the unit. A use while the unit stands still takes the resistance back.
    void ApplyTo(Unit* unit) override {
        if (unit->m_moving) {
            ArtifactStatEffect::ApplyTo(unit);
        } else {
            TakeBack(unit);
        }
    }
};

class TakeLessRangedDamageOnOwnTerritoryArtifactPrim final : public StatEffect {
  public:
    EFFECT(TakeLessRangedDamageOnOwnTerritoryArtifactPrim)
    TakeLessRangedDamageOnOwnTerritoryArtifactPrim() : StatEffect(RangedResistance) {}
    void ApplyTo(Unit* unit) override {
        // Takes the artifact's secondary value as protection, whereas
        // TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim takes the primary value as a penalty.
        // Without an artifact nothing changes.
        if (Artifact()) Change(unit, Artifact()->m_secondaryValue);
    }
};

class TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim final : public StatEffect {
  public:
    EFFECT(TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim)
    TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim() : StatEffect(RangedResistance) {}
    void ApplyTo(Unit* unit) override {
        // The value is negated, so a primary value of 0.25 lowers the ranged resistance by 0.25
        // and more damage gets through. A use on the own half, or without an artifact, takes the
        // penalty back.
        if (Artifact() && !IsOnOwnHalf(unit)) {
            Change(unit, -Artifact()->m_primaryValue);
        } else {
            TakeBack(unit);
        }
    }
};

/// Lets less damage through to the applier: with each use another share less, for the rest of the battle.
class AddDamageImmunityRateToSelf final : public OnApplier<> {
  public:
    EFFECT(AddDamageImmunityRateToSelf)
    void ReadValues(Values& values) override { values.Read("multiplier", m_damagePercentage); }
    void ApplyTo(Unit* unit) override {
        // The value is the part that still gets through, so the default of 1 changes nothing. Both
        // lists are filled alike, which matters to BossImmunityShield: it looks at melee and
        // ranged together and needs both to be low.
        unit->m_reduceMeleeDamageMultipliers.AddItem(m_damagePercentage, m_effectUniqueID);
        unit->m_reduceRangedDamageMultipliers.AddItem(m_damagePercentage, m_effectUniqueID);
    }

  private:
    float m_damagePercentage = 1;
};

class AddDamageResistancePerAliveDragonStone final : public WithMultiplier<OnApplier<StatEffect>> {
  public:
    EFFECT(AddDamageResistancePerAliveDragonStone)
    AddDamageResistancePerAliveDragonStone() : WithMultiplier(AllResistance, 1) {}
    void ApplyTo(Unit* unit) override {
        constexpr float kMost = 0.75f;
        const float stones = static_cast<float>(*BrindlemarkUnitSystem::DragonStoneAliveCount);
        // The protection grows with the stones that still stand, but stops at 0.75, so some damage
        // gets through. With a multiplier of 0.25, two stones give 0.5, and three or more give
        // 0.75. With the default of 1 a single stone reaches the cap.
        Change(unit, std::min(m_multiplier * stones, kMost));
    }
    // Left empty on purpose, which replaces the inherited removal: the resistance from the last
    // use stays on the unit when the effect goes.
    void RemoveFrom(Unit*) override {}
};

// Passes three stats as one set of bits together with the key for its data. How health turns into
// an amount is left to HealthStatEffect.
class AdjustDefenseModifiersAccordingToHealth final : public HealthStatEffect {
  public:
    EFFECT(AdjustDefenseModifiersAccordingToHealth)
    AdjustDefenseModifiersAccordingToHealth()
        : HealthStatEffect(SanityResistance | MeleeResistance | RangedResistance, "defense") {}
};

/// Protects its targets the better, the stronger the applier's abilities are. It may also protect the applier
/// itself from a faction.
class ReduceDamage final : public StatEffect {
  public:
    EFFECT(ReduceDamage)
    ReduceDamage() : StatEffect(MeleeResistance | RangedResistance) {}
    void ReadValues(Values& values) override {
        values.Read("melee", m_melee);
        values.Read("ranged", m_ranged);
        values.Read("bonusDamageFaction", m_bonusDamageFaction);
        values.Read("factionDamageBonus", m_factionDamageBonus);
        values.Read("ignoreUnits", m_ignoreUnits);
        values.Read("checkOriginalFaction", m_checkOriginalFaction);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!m_applier) return;
        // Reaches the targets through ApplyTo, which uses m_applier without a check and so depends
        // on the test above.
        StatEffect::Apply(from, to, targets);
        if (m_bonusDamageFaction == -1) return;
        // Filed under the faction, so a unit holds one multiplier per faction and repeated uses
        // don't pile up. This part changes the applier, not the targets.
        m_applier->m_reduceFactionDamageMultipliers.AddOrReplace(m_factionDamageBonus, m_bonusDamageFaction);
        std::vector<std::string>& ignored = m_applier->m_ignoreUnitsForFactionBonus;
        // Names are added only if they are missing, since the list stays on the applier and each
        // use would otherwise make it longer.
        for (const std::string& name : m_ignoreUnits)
            if (std::ranges::find(ignored, name) == ignored.end()) ignored.push_back(name);
        m_applier->m_checkOriginalFaction = m_checkOriginalFaction;
    }
    void ApplyTo(Unit* unit) override {
        // The constructor names both stats, but a use passes on only those that data has switched
        // on. Both flags start as false, so data has to set at least one for the targets to be
        // protected.
        Change(unit, (m_melee ? MeleeResistance : 0) | (m_ranged ? RangedResistance : 0),
               m_applier->GetAbilityPotencyLinearPercentage());
    }

  private:
    bool m_melee = false, m_ranged = false, m_checkOriginalFaction = false;
    // -1 means no faction, and Apply then leaves the applier as it is.
    int m_bonusDamageFaction = -1;
    float m_factionDamageBonus = 1;
    std::vector<std::string> m_ignoreUnits;
};

// --- Dodging

/// Lets the applier dodge attacks once it has lost enough health.
class DodgeAttacks final : public OnApplier<> {
  public:
    EFFECT(DodgeAttacks)
    void ReadValues(Values& values) override {
        values.Read("dodgeChance", m_dodgeChance);
        values.Read("thresholdHealthPercentage", m_thresholdHealthPercentage);
    }
    void ApplyTo(Unit* unit) override {
        // The bar's value goes first where there is a bar, and the unit's own number is only the
        // fallback.
        const float health = unit->m_healthBar ? unit->m_healthBar->m_currentHealth : unit->m_uli.health;
        const bool isWeakEnough = health <= unit->m_uli.maxHealth * m_thresholdHealthPercentage;
        // Assigned and not added, so repeated uses don't pile up and a unit that has been healed
        // loses the chance again. With 400 maximum health and a threshold of 0.25 it dodges at 100
        // or less. DodgeAvoidDamageIfMovingBuff writes to the same field, so the effect used last
        // decides.
        unit->m_meleeAndRangedAndUndefinedDamageAvoidanceChance = isWeakEnough ? m_dodgeChance : 0;
    }
    void RemoveFrom(Unit* unit) override { unit->m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 0; }

  private:
    float m_dodgeChance = 1, m_thresholdHealthPercentage = 1;
};

class DodgeAvoidDamageIfMovingBuff final : public OnApplier<> {
  public:
    EFFECT(DodgeAvoidDamageIfMovingBuff)
    void ApplyTo(Unit* unit) override {
        // The chance isn't in this effect's data but comes with the buff that carries it, so two
        // buffs can differ. Without a buff the field is left alone; with one, standing still sets
        // it to 0.
        if (m_applyingBuff)
            unit->m_meleeAndRangedAndUndefinedDamageAvoidanceChance =
                unit->m_moving ? m_applyingBuff->m_customValueSetPerBuffInstance : 0;
    }
    void RemoveFrom(Unit* unit) override { unit->m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 0; }
};

// --- Protection that comes and goes

/// Gives units that stand still a buff, one unit at a time and with a pause after each.
class CCArtifactMovementStopImmunityBuff final : public FromLast<> {
  public:
    EFFECT(CCArtifactMovementStopImmunityBuff)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.Read("cooldown", m_cooldown);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Takes one frame off the pause, so Apply has to run once per frame for the pause to keep
        // its length. It counts down even without an artifact and stops at 0. The step has to come
        // before the targets are visited, as ApplyTo tests the timer.
        m_cooldownTimer = std::max(m_cooldownTimer - Main::m_gameDeltaTime, 0.0f);
        // ApplyTo uses the artifact without a check of its own and relies on this one.
        if (Artifact()) FromLast::Apply(from, to, targets);
    }
    void ApplyTo(Unit* unit) override {
        if (unit->m_moving || m_cooldownTimer > 0) return;
        // The timer belongs to the effect and not to the unit. Setting it here turns away the
        // other units in the same pass, which is what limits the buff to one unit at a time. A
        // cooldown of 5 and a primary value of 3 make a pause of 8.
        m_cooldownTimer = m_cooldown + Artifact()->m_primaryValue;
        unit->m_buffManager->AddBuff(m_buffName, Artifact());
    }

  private:
    std::string m_buffName;
    float m_cooldown = 0, m_cooldownTimer = 0;
};

/// The white dragon can't be harmed once all of its stones have fallen.
class DragonImmunityLogic final : public OnApplier<> {
  public:
    EFFECT(DragonImmunityLogic)
    void ApplyTo(Unit* unit) override {
        // Before the stones have been set up, none are alive either. Without this test the dragon
        // would count as having lost them and would become immune at the start.
        if (BrindlemarkUnitSystem::DragonStoneInitializedAmount < 1) return;
        if (BrindlemarkUnitSystem::DragonStoneAliveCount >= 1) {
            unit->RemoveBuff(kBuff);
        } else if (!unit->m_buffManager->HasBuff(kBuff)) {
            unit->AddBuff(kBuff, unit);
        }
    }

  private:
    static inline const std::string kBuff = "WhiteDragonImmunity";
};

class ApplyMindControlResistanceArtifactPowerModifier final : public StatEffect {
  public:
    EFFECT(ApplyMindControlResistanceArtifactPowerModifier)
    ApplyMindControlResistanceArtifactPowerModifier() : StatEffect(AttackPower | AbilitySpeed) {}
    void ApplyTo(Unit* unit) override {
        // The numbers come from the unit's side and not from this effect's data. Attack power is
        // changed in any case, the ability speed only if the side has a boost other than 0.
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        ChangeDirectly(unit, AttackPower, side.m_mindControlledAttackPowerModifier);
        if (side.m_mindControlSpeedBoost != 0)
            ChangeDirectly(unit, AbilitySpeed, side.m_mindControlSpeedBoost);
    }
};

/// Shows a shield around the applier for as long as next to no damage gets through. Each use is a tick.
class BossImmunityShield final : public OnApplier<> {
  public:
    EFFECT(BossImmunityShield)
    void ReadValues(Values& values) override {
        values.Read("scale", m_scale);
        values.Read("appearAnimationLength", m_appearAnimationLength);
        values.Read("disappearAnimationLength", m_disappearAnimationLength);
        values.Read("shieldAsset", m_shieldAsset);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // Initialize may run again on the same effect. The old shield has to go first, or its
        // handle would be overwritten while the object stays on the applier.
        RemoveShield();
        m_shieldIsOn = false;
        const Engine::ObjectTemplate* shield = ResourceManager::GetObjectTemplate(m_shieldAsset);
        // Without an applier, its graphics or the asset there is no shield. ApplyTo then sees an
        // empty handle and does nothing.
        if (!applier || !applier->m_graphicsTransformC || !shield) return;
        m_shield = PrefabS::AddComponent(applier->m_graphicsTransformC, Vector3(0), shield);
        SetSize(1);
        // The shield is created in advance but hidden, until ApplyTo first finds the applier
        // protected.
        m_shield->p_object->SetActive(false);
    }
    void ApplyTo(Unit* unit) override {
        if (!m_shield) return;
        m_animationTimer += Main::m_gameDeltaTime;
        const bool isProtected = IsProtected(unit);
        // Only a change of state restarts the animation. Resetting the timer on each use would
        // hold it at its first frame.
        if (isProtected != m_shieldIsOn) {
            m_shieldIsOn = isProtected;
            m_animationTimer = 0;
            if (isProtected) m_shield->p_object->SetActive(true);
        }
        // Growing overshoots and swings back to full size. Shrinking runs the other curve
        // backwards, so the shield swells a little before it goes down to 0. It isn't deactivated
        // afterwards but stays at size 0, and the next change to protected lets it grow again.
        SetSize(m_shieldIsOn ? Easing::easeOutElastic(Progress(m_appearAnimationLength), 0, 1, 1)
                             : 1 - Easing::easeInBack(Progress(m_disappearAnimationLength), 0, 1, 1));
    }
    void Destroy() override {
        RemoveShield();
        Effect::Destroy();
    }

  private:
    // A multiplier is the part of the damage that gets through. The bound lies just above a
    // quarter, so 0.25 counts even with a small rounding error, while 0.26 doesn't. Either the
    // multiplier for all types is that low, or melee and ranged both are; one of the two isn't
    // enough.
    static bool IsProtected(const Unit* unit) {
        constexpr float kNextToNothing = 0.251f;
        return unit->m_reduceAllTypeDamageMultipliers.m_rexpo <= kNextToNothing ||
               (unit->m_reduceMeleeDamageMultipliers.m_rexpo <= kNextToNothing &&
                unit->m_reduceRangedDamageMultipliers.m_rexpo <= kNextToNothing);
    }
    // Runs from 0 to 1 and stays there: 0.5 into a length of 2 gives 0.25. A length of 0 counts as
    // finished at once, which also avoids a division by zero.
    float Progress(float length) const { return length > 0 ? std::min(m_animationTimer / length, 1.0f) : 1; }
    // Expects a shield, so callers check the handle or have just created it. A share of 1 means
    // m_scale, which starts at 0, so data has to set it for the shield to be seen.
    void SetSize(float share) { m_shield->p_object->SetLocalScale(Vector3(m_scale * share)); }
    // Clears the handle after the removal, so that it can be called again, as when Destroy follows
    // an earlier removal.
    void RemoveShield() {
        if (m_shield) PrefabS::RemoveComponent(m_shield);
        m_shield = nullptr;
    }

    float m_scale = 0, m_appearAnimationLength = 2, m_disappearAnimationLength = 0.5f;
    std::string m_shieldAsset;
    Handle<PrefabC> m_shield;
    bool m_shieldIsOn = false;
    float m_animationTimer = 0;
};

// --- Refusing to die

/// Saves the applier once, and gives it a buff that has to do the rest. Each use adds one more life.
class AddSurviveDeathAndAddBuffCallbackToUnit final : public OnApplier<> {
  public:
    EFFECT(AddSurviveDeathAndAddBuffCallbackToUnit)
    void ReadValues(Values& values) override {
        values.Read("potency", m_potency);
        values.Read("buffName", m_buffName);
    }
    void ApplyTo(Unit* unit) override {
        unit->m_callbacks.AddBeforeCheckIfProceedWithDeathActually(Callback());
    }
    bool WorksOn() const override { return true; }

  private:
    // Builds an equal callback each time, which lets RefuseToDie find its own entry in the unit's
    // list.
    CheckBeforeDeathIfActuallyDiedCallback Callback() {
        return {this, &AddSurviveDeathAndAddBuffCallbackToUnit::RefuseToDie};
    }
    // True keeps the unit alive, false lets the death go on. After the battle, or for a unit that
    // is already dead, it steps aside and doesn't use up the life.
    bool RefuseToDie(Unit* unit) {
        if (unit->m_battleEnded || unit->m_dead) return false;
        auto& callbacks = unit->m_callbacks.m_checkBeforeDeathIfActuallyDiedCallback;
        // Erases one equal entry, not all of them. After two uses of the effect the list holds
        // two, so the unit survives twice and dies the third time, unless another callback saves
        // it.
        if (const auto used = std::ranges::find(callbacks, Callback()); used != callbacks.end())
            callbacks.erase(used);
        unit->m_uli.health = 1;
        // The bar has its own count and is brought to 1 separately: at 30 it takes 29. It may
        // differ from the unit's health, so the amount is worked out from the bar's value.
        if (unit->m_healthBar) unit->m_healthBar->TakeDamage(unit->m_healthBar->m_currentHealth - 1);
        // The unit is left with 1 health, so lasting protection has to come from this buff. The
        // potency does nothing here but travel with the buff as its custom value.
        unit->m_buffManager->AddBuff(m_buffName, unit, {.customValue = m_potency});
        return true;
    }
    float m_potency = 0;
    std::string m_buffName;
};

}  // namespace

// AddSurviveDeathAndAddBuffCallbackToUnit is entered twice, the second time as
// AvoidDeathAndInsteadAddBuffEffect, so both names lead to the same class. The abstract helpers
// such as OwnRateEffect have no entry, as they can't be created on their own.
EffectMakers ImmunityEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddBurnImmunityRate>(),
        MakerOf<Effect, AddCharmImmunityRate>(),
        MakerOf<Effect, AddCompleteForceImmunity>(),
        MakerOf<Effect, AddConditionAvoidanceChance>(),
        MakerOf<Effect, AddDamageImmunityRateToSelf>(),
        MakerOf<Effect, AddDamageResistance>(),
        MakerOf<Effect, AddDamageResistancePerAliveDragonStone>(),
        MakerOf<Effect, AddDemoralizedImmunityRate>(),
        MakerOf<Effect, AddFearImmunityRate>(),
        MakerOf<Effect, AddForceStunConditionImmunity>(),
        MakerOf<Effect, AddFreezeImmunityRate>(),
        MakerOf<Effect, AddMCImmunityRate>(),
        MakerOf<Effect, AddMeleeDamageResistance>(),
        MakerOf<Effect, AddMovementAndAbilitySpeedMultiplierResistance>(),
        MakerOf<Effect, AddPlagueImmunityRate>(),
        MakerOf<Effect, AddPureForceImmunity>(),
        MakerOf<Effect, AddRangedDamageResistance>(),
        MakerOf<Effect, AddSurviveDeathAndAddBuffCallbackToUnit>(),
        MakerOf<Effect, AdjustDefenseModifiersAccordingToHealth>(),
        MakerOf<Effect, AllDamageResistanceArtifactPrim>(),
        MakerOf<Effect, ApplyMindControlResistanceArtifactPowerModifier>(),
        MakerOf<Effect, AddSurviveDeathAndAddBuffCallbackToUnit>("AvoidDeathAndInsteadAddBuffEffect"),
        MakerOf<Effect, BloodPulseRangeDamageResistance>(),
        MakerOf<Effect, BossImmunityShield>(),
        MakerOf<Effect, CCArtifactMovementStopImmunityBuff>(),
        MakerOf<Effect, DamageResistanceIfMovingArtifactPrimVal>(),
        MakerOf<Effect, DodgeAttacks>(),
        MakerOf<Effect, DodgeAvoidDamageIfMovingBuff>(),
        MakerOf<Effect, DragonImmunityLogic>(),
        MakerOf<Effect, GrantResistanceInAreaOfEffect>(),
        MakerOf<Effect, GrantTargetResistance>(),
        MakerOf<Effect, MakeTargetImmuneToEverything>(),
        MakerOf<Effect, MakeUnitImmuneToEnemyProjectiles>(),
        MakerOf<Effect, ReduceDamage>(),
        MakerOf<Effect, RemoveAllImmunitiesFromUnit>(),
        MakerOf<Effect, TakeLessRangedDamageOnOwnTerritoryArtifactPrim>(),
        MakerOf<Effect, TakeMoreRangedDamageOnEnemyTerritoryArtifactPrim>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
