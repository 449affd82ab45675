/*
 * Changes units, or a whole side, in the ways that talents and runes are named for in the data.
 * Effects built on TalentEffect mostly pass units through a role filter and then call Change,
 * which either sets a value on the unit or hooks a callback for later. The timed effects use
 * TakeEffectOnUnits as a clock instead: each call adds the frame's time, and when the timer is
 * full they search out their targets themselves. The table at the end ties names from the data to
 * classes, and one class template can serve several names.
 */
#include "battle/UnitVector.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/ForceEffects.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/artifacts/ArtifactTypes.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitGroup.h"

// What a commander's talents and runes do. Their value is the same for both of an effect's values.

namespace Brindlemark::Artifacts {

namespace {

enum class Reach {
    Role,         ///< units of the role that data names; of tanks when it names none
    RoleOrEvery,  ///< the same, but "none" is for all units
    Every,
};

/// Changes units of some role.
class TalentEffect : public ArtifactEffect {
  public:
    // Subclasses that read more values have to call this too, or m_appliesTo stays empty and
    // Reaches can't find the role that was meant.
    void ReadValues(Values& values) override { values.Read("appliesTo", m_appliesTo); }
    void TakeEffectOnUnits(Unit* unit, BattleFight* /*battle*/) override {
        if (unit && Reaches(unit)) Change(unit);
    }

  protected:
    explicit TalentEffect(Reach reach = Reach::Role) : m_reach(reach) {}
    // Empty rather than pure, because WildShieldEffect replaces TakeEffectOnUnits and has no use
    // for it.
    virtual void Change(Unit* /*unit*/) {}
    // The cases that reach everybody are settled first, so they hold even for a unit without a
    // parent. Otherwise the role must be among those of the unit's group. The word "none" lets all
    // units through only with RoleOrEvery; with Role it goes on to the lookup like any other name.
    bool Reaches(const Unit* unit) const {
        if (m_reach == Reach::Every || (m_reach == Reach::RoleOrEvery && m_appliesTo == "none")) return true;
        const UnitRoles role = UnitRoleHelpers::GetUnitRoleFromString(m_appliesTo);
        return unit->m_parent && std::ranges::count(unit->m_parent->m_data->unitRoles, role) > 0;
    }

  private:
    std::string m_appliesTo;
    Reach m_reach;
};

/// Changes units in one way, as a row of the table says.
template <auto Function, Reach Whom = Reach::Role>
class UnitTalent final : public TalentEffect {
  public:
    TYPE_NAME(UnitTalent)
    UnitTalent() : TalentEffect(Whom) {}

  private:
    // The function is a template argument, so each one makes a type of its own. All of them are
    // called with the same three arguments, which is why some leave the value or the id unnamed.
    void Change(Unit* unit) override { Function(unit, m_primaryValue, m_effectID); }
};

// Filed under the effect's id, so applying the talent to the same unit again replaces its share
// instead of stacking it. AddMovementSpeed relies on the same rule.
void AddAbilitySpeed(Unit* unit, float value, int id) {
    unit->m_abilitySpeedMultipliers.AddOrReplace(value, id);
}
void AddMovementSpeed(Unit* unit, float value, int id) {
    unit->m_movementSpeedModifiers.AddOrReplace(value, id);
}
void AddMaxHealth(Unit* unit, float value, int id) {
    unit->AddMaxHealthMultiplierAndRetainHealthPercentage(value, id);
}
// A plain assignment without an id: applying it again changes nothing, but of two such talents on
// one unit the last one wins.
void LetBuffsLast(Unit* unit, float value, int) {
    unit->m_outgoingBuffDurationMultiplier = value;
}
// Stored as a factor, so a value of 0.25 becomes 1.25 and a value of 0 leaves it at 1. It is set,
// not multiplied, so a second run doesn't raise it.
void HurtFrozen(Unit* unit, float value, int) {
    unit->m_stormChargeDamagePower = 1 + value;
}
void HealFromPlague(Unit* unit, float value, int) {
    unit->m_plaguehealthRegenerateBoost = value;
}
void HurryFromPlague(Unit* unit, float value, int) {
    unit->m_plagueSpeedBoost = value;
}
void ResistFreezing(Unit* unit, float value, int) {
    unit->m_immunities.AddFreezeImmunityRate(value);
}
// Passes the full rate of 1 whatever value the talent has, unlike ResistFreezing, which passes the
// value on.
void ResistFreezingCompletely(Unit* unit, float, int) {
    unit->m_immunities.AddFreezeImmunityRate(1);
}
void ResistPlagueCompletely(Unit* unit, float, int) {
    unit->m_immunities.AddPlagueImmunityRate(1);
}
void ResistFire(Unit* unit, float value, int) {
    unit->m_immunities.AddBurnImmunityRate(value);
}
// One value for eight kinds of harm. Only the force rate is filed under the effect's id; the
// others take just the value.
void ResistAll(Unit* unit, float value, int id) {
    unit->m_immunities.AddDemoralziedImmunityRate(value);
    unit->m_immunities.AddBurnImmunityRate(value);
    unit->m_immunities.AddForceImmunityRate(value, id);
    unit->m_immunities.AddFreezeImmunityRate(value);
    unit->m_immunities.AddPlagueImmunityRate(value);
    unit->m_immunities.AddMindControlImmunityRate(value);
    unit->m_immunities.AddCharmImmunityRate(value);
    unit->m_immunities.AddFearImmunityRate(value);
}

/// Gives units more health. How much is a value of its own in the data, which the talent's level doesn't
/// change.
class PhantomStrikeEffect final : public TalentEffect {
  public:
    TYPE_NAME(PhantomStrikeEffect)
    PhantomStrikeEffect() : TalentEffect(Reach::RoleOrEvery) {}
    void ReadValues(Values& values) override {
        TalentEffect::ReadValues(values);
        values.ReadLeniently("hpBoost", m_hpBoost);
    }

  private:
    // Uses the same function as the plain health talent, but with m_hpBoost where that one passes
    // the primary value.
    void Change(Unit* unit) override { AddMaxHealth(unit, m_hpBoost, m_effectID); }
    float m_hpBoost = 0;
};

/// Protects from whatever turns minds, also with a value that the talent's level doesn't change.
class VoidStrikeEffect final : public TalentEffect {
  public:
    TYPE_NAME(VoidStrikeEffect)
    VoidStrikeEffect() : TalentEffect(Reach::RoleOrEvery) {}
    void ReadValues(Values& values) override {
        TalentEffect::ReadValues(values);
        values.ReadLeniently("shieldPercentge", m_shieldPercentage);
    }

  private:
    // Covers mind control, charm and fear with one rate; freezing, fire, plague and the rest are
    // left alone.
    void Change(Unit* unit) override {
        unit->m_immunities.AddMindControlImmunityRate(m_shieldPercentage);
        unit->m_immunities.AddCharmImmunityRate(m_shieldPercentage);
        unit->m_immunities.AddFearImmunityRate(m_shieldPercentage);
    }
    float m_shieldPercentage = 0;
};

/// Units hurt less while somebody else controls them.
class DarkEchoEffect final : public TalentEffect {
  public:
    TYPE_NAME(DarkEchoEffect)
    DarkEchoEffect() : TalentEffect(Reach::Every) {}

  private:
    void Change(Unit* unit) override {
        unit->m_callbacks.AddModifyDealthDamageCallback({this, &DarkEchoEffect::ModifyDamage});
    }
    // Returns a factor for the damage: with a primary value of 0.3, a mind-controlled unit deals
    // 0.7 of it, any other the full amount. The buff is looked up at each call, so the loss ends
    // when the control does.
    float ModifyDamage(Unit* applier, Unit* /*target*/, DamageType /*type*/) {
        return applier->m_buffManager->HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID) ? 1 - m_primaryValue
                                                                                       : 1;
    }
};

// --- Shields

/// The first mind control breaks it, and turns on whoever tried it.
class BloodShieldEffect final : public TalentEffect {
  public:
    TYPE_NAME(BloodShieldEffect)
    void ReadValues(Values& values) override {
        TalentEffect::ReadValues(values);
        values.Read("buffName", m_buffName);
    }

  private:
    // Runs once for each unit reached, but the list of callbacks belongs to the whole side. The
    // search keeps this effect from entering it a second time; without it, BreakShield would run
    // once per shielded unit for a single avoided condition.
    void Change(Unit* unit) override {
        Give(unit, m_buffName);
        const ConditionAvoidedCallback callback(this, &BloodShieldEffect::BreakShield);
        auto& callbacks = unit->m_sideDependantValues->m_conditionAvoidedCallbacks;
        if (std::ranges::find(callbacks, callback) == callbacks.end()) callbacks.push_back(callback);
    }
    // Hears of conditions avoided by units across the side, so it has to check that this one was
    // mind control and that the target still has the shield. Other avoided conditions leave the
    // shield whole.
    void BreakShield(Unit* /*applier*/, Unit* target, const BuffData* avoided) {
        if (target && avoided->HasTag(BuffTag::MIND_CONTROLLED_TAG_ID) &&
            target->m_buffManager->HasBuff(m_buffName))
            target->m_buffManager->RemoveBuff(m_buffName);
    }
    std::string m_buffName;
};

/// Who attacks units that suffer, suffers too.
class ChaosShieldEffect final : public TalentEffect {
  public:
    TYPE_NAME(ChaosShieldEffect)
    void ReadValues(Values& values) override {
        TalentEffect::ReadValues(values);
        values.Read("buffName", m_buffName);
    }

  private:
    void Change(Unit* unit) override {
        unit->m_callbacks.AddOnDamageArtifactCallback({this, &ChaosShieldEffect::Damaged});
    }
    // One of the four conditions is enough, and the unit must have it when the damage is reported.
    // Damage without an attacker has nobody to answer to and is skipped.
    void Damaged(Unit* unit, Unit* attacker) {
        if (attacker && HasAnyBuff(unit, {BuffTag::FROZEN_CONDITION_TAG_ID, BuffTag::BURN_TAG_ID,
                                          BuffTag::STUN_TAG_ID, BuffTag::PLAGUE_TAG_ID}))
            Give(attacker, m_buffName);
    }
    std::string m_buffName;
};

// --- From time to time

/// A buff for the whole army, once or again and again.
template <bool Repeats>
class TimedBuffEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(TimedBuffEffect)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.ReadLeniently("ticktimer", m_ticktimer);
    }
    // Works as a clock, not on the unit it is given. Each call adds a whole frame's time, so the
    // interval is right only if this runs once per frame; a call for each unit would make it run
    // fast.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        m_activationTimer += Main::m_gameDeltaTime;
        if (m_done || m_activationTimer < m_ticktimer) return;
        // Starts again from zero and drops what ran over: with a ticktimer of 5 that fires at
        // 5.02, the next wait is again a full 5.
        m_activationTimer = 0;
        // Without Repeats the first firing is also the last, even if nobody was alive to get the
        // buff.
        m_done = !Repeats;
        ForEachUnit([this](Unit* unit) {
            if (IsOwn(unit) && !unit->m_dead) Give(unit, m_buffName);
        });
    }

  private:
    std::string m_buffName;
    float m_activationTimer = 0, m_ticktimer = 0;
    bool m_done = false;
};

/// Heals units from time to time, the more the more health they have left.
class WildShieldEffect final : public TalentEffect {
  public:
    TYPE_NAME(WildShieldEffect)
    void ReadValues(Values& values) override {
        TalentEffect::ReadValues(values);
        values.ReadLeniently("shieldPercentge", m_shieldPercentage);
    }
    // Replaces the role check of the base class, so the loop below has to ask Reaches itself. The
    // primary value is the time between two heals, which means that a smaller value heals more
    // often.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        m_activationTimer += Main::m_gameDeltaTime;
        if (m_activationTimer < m_primaryValue) return;
        m_activationTimer = 0;
        ForEachUnit([this](Unit* unit) {
            // The share is of the health that is left, not of the maximum: with 0.05, a unit at
            // 800 gets 40 and one at 200 gets 10. Fractions are cut off, so a unit at 15 would get
            // 0.75, which becomes 0.
            if (IsOwn(unit) && !unit->m_dead && Reaches(unit))
                unit->Heal(Truncated(unit->m_uli.health * m_shieldPercentage), nullptr);
        });
    }

  private:
    float m_activationTimer = 0, m_shieldPercentage = 0;
};

/// Once, everybody around is drawn to the middle of the field, the more the further away they are.
class VoidCollapseEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(VoidCollapseEffect)
    void ReadValues(Values& values) override {
        values.Read("buffName", m_buffName);
        values.ReadLeniently("ticktimer", m_ticktimer);
        values.ReadLeniently("effectAliveTimer", m_effectAliveTimer);
        values.ReadLeniently("force", m_force);
        values.ReadLeniently("pullRadius", m_pullRadius);
        values.Read("targetMasks", m_targetMask);
        values.Read("particleSystemName", m_particleSystemName);
    }
    // One timer serves two phases: first it waits for m_ticktimer, then it starts again and
    // measures how long the pull lasts. With 3 and 2, units are drawn on each call from about
    // second 3 to second 5. The call that opens it pulls already. Since m_isOpen is never cleared,
    // the timer just runs on afterwards and the pull doesn't come back.
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* /*battle*/) override {
        m_activationTimer += Main::m_gameDeltaTime;
        if (!m_isOpen) {
            if (m_activationTimer < m_ticktimer) return;
            m_isOpen = true;
            m_activationTimer = 0;
        }
        if (m_activationTimer > m_effectAliveTimer) return;
        ParticleEffectManager::PlayEffectAtPosition(m_particleSystemName, Vector3(0));
        PullAll();
    }

  private:
    // Searches around the origin, which is the middle of the field, and asks for at most 90 hits.
    // The mask is found by its name in the data and by the artifact's side, with no unit to go by.
    void PullAll() {
        constexpr int MAX_RESULT_AMOUNT = 90;
        const ucpShapeFilter filter{
            0, CollisionLayers::TargetingSensorLayer,
            CollisionMaskTable::GetCollisionMask(m_targetMask, nullptr, m_enemyArtifactEffect)};
        const std::vector<ucpPointQueryInfo> hits =
            FindNear(Vector2(0), m_pullRadius, filter, MAX_RESULT_AMOUNT);
        for (const ucpPointQueryInfo& hit : hits) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (!unit) continue;
            const BattleFight* battle = unit->m_battleState;
            // Once either army has no units left, the whole pull ends, not just the turn of this
            // unit. Units that belong to no battle are still drawn.
            if (battle && (battle->m_ownUnitCount < 1 || battle->m_enemyUnitCount < 1)) return;
            Give(unit, m_buffName);
            Pull(unit, hit.point);
        }
    }
    // The place is measured from the origin, so its reversed direction points to the middle. The
    // force grows with the distance: with m_force at 200, a hit at 3 gives 600 before the weight
    // is counted. Distances below 0.1 count as 0.1, so the force never drops under 20 there.
    void Pull(Unit* unit, Vector2 place) const {
        constexpr float kHalvingWeight = 100, kShortestWay = 0.1f;
        const float force =
            m_force * std::max(glm::length(place), kShortestWay) * ForceForWeight(unit, kHalvingWeight);
        Pushback::ApplyPushBackForceToUnit(unit, -UnitVector(place), force, nullptr);
    }

    std::string m_buffName, m_targetMask, m_particleSystemName;
    float m_activationTimer = 0, m_ticktimer = 0, m_effectAliveTimer = 0, m_force = 200, m_pullRadius = 0;
    bool m_isOpen = false;
};

// --- For the whole side

class ChaosWhisperEffect final : public AreaRange {
  public:
    // All that it does is inherited from AreaRange; the class only adds a type name of its own.
    TYPE_NAME(ChaosWhisperEffect)
};

class SolarPulseEffect final : public ArtifactEffect {
  public:
    TYPE_NAME(SolarPulseEffect)
    void TakeEffectOnUnits(Unit* /*unit*/, BattleFight* battle) override {
        // Set as a factor for the whole side, so a primary value of 0.2 gives 1.2. Repeated calls
        // store the same number and don't add up.
        if (battle) OwnSide(*battle).m_solarPulseSummonedDamageMultiplier = 1 + m_primaryValue;
    }
};

}  // namespace

ArtifactMakers TalentEffects() {
    // Rows with a string give the name from the data, which is needed where one class stands for
    // several, as with AddAbilitySpeed. The first row makes a plain ArtifactEffect under the name
    // "TalentEffect", not the class of that name above. The table is static, so its rows outlast
    // the call.
    static constexpr Maker<ArtifactEffect> kRows[] = {
        Row<ArtifactEffect>("TalentEffect"),
        Row<UnitTalent<&AddAbilitySpeed>>("PhantomPulseEffect"),
        Row<UnitTalent<&AddAbilitySpeed>>("VoidWillEffect"),
        Row<UnitTalent<&AddMovementSpeed>>("WildRushEffect"),
        Row<UnitTalent<&AddMaxHealth, Reach::Every>>("VoidChargeEffect"),
        Row<UnitTalent<&LetBuffsLast>>("IronStrikeEffect"),
        Row<UnitTalent<&HurtFrozen>>("StormChargeEffect"),
        Row<UnitTalent<&HealFromPlague, Reach::RoleOrEvery>>("SolarSurgeEffect"),
        Row<UnitTalent<&HurryFromPlague, Reach::Every>>("PhantomEchoEffect"),
        Row<UnitTalent<&ResistFreezingCompletely>>("AddFreezeImmunityRate"),
        Row<UnitTalent<&ResistFreezing>>("StormSurgeEffect"),
        Row<UnitTalent<&ResistPlagueCompletely>>("StormWhisperEffect"),
        Row<UnitTalent<&ResistFire>>("SolarWhisperEffect"),
        Row<UnitTalent<&ResistAll>>("WildWhisperEffect"),
        Row<PhantomStrikeEffect>(),
        Row<VoidStrikeEffect>(),
        Row<DarkEchoEffect>(),

        Row<BloodShieldEffect>(),
        Row<ChaosShieldEffect>(),

        Row<TimedBuffEffect<false>>("AegisRenewalEffect"),
        Row<TimedBuffEffect<false>>("ShockWaveBurstEffect"),
        Row<TimedBuffEffect<true>>("BloodPulseEffect"),
        Row<WildShieldEffect>(),
        Row<VoidCollapseEffect>(),

        Row<ChaosWhisperEffect>(),
        Row<SolarPulseEffect>(),
    };
    return kRows;
}

}  // namespace Brindlemark::Artifacts
