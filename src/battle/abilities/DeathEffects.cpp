/*
 * Effects that end a unit's life, bring it back or act upon its death. In most classes a base such
 * as FromLast, OnApplier or OnCarrier picks the units and ApplyTo() does the work. Some act at
 * once, while others leave a callback on the unit; where it outlasts the buff, WorksOn() answers
 * true and RemoveFrom() does nothing. The endless march effects meet in SideDependantUnitValues:
 * one fills a common pool of health, one counts the living, and two read these sums, which must be
 * filled before.
 */
#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/StatEffects.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

namespace {

// --- Death

class ConsumeUnit final : public FromLast<> {
  public:
    // Goes from the last target to the first, so that a unit which drops out of the list while it
    // is consumed doesn't shift those still to come.
    EFFECT(ConsumeUnit)
    void ApplyTo(Unit* unit) override { unit->ConsumeAliveUnit(m_applier); }
};

/// Kills the one who uses it.
class DestroyUnit final : public OnApplier<> {
  public:
    EFFECT(DestroyUnit)
    void ReadValues(Values& values) override {
        values.Read("particleEffect", m_particleEffect);
        values.Read("allowSurvivalFromDeath", m_allowSurvivalFromDeath);
    }
    void ApplyTo(Unit* unit) override {
        // A unit that is already dead is left alone, so neither the particles nor Die() come twice
        // for one death.
        if (unit->m_dead) return;
        if (!m_particleEffect.empty())
            ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, unit->m_TC->transform->Position());
        // No hit brought the unit here, so its health is set to zero by hand, and Die() gets no
        // killer and an undefined type of damage.
        unit->m_uli.health = 0;
        unit->Die(nullptr, DamageType::Undefined, false, false, m_allowSurvivalFromDeath);
    }

  private:
    std::string m_particleEffect;
    bool m_allowSurvivalFromDeath = false;
};

/// Takes units off the field, corpses above all. Some sides may keep theirs.
class DestroyTargetImmediately final : public FromLast<> {
  public:
    EFFECT(DestroyTargetImmediately)
    void ApplyTo(Unit* unit) override {
        // Without an applier there is no chance to look up, so the unit goes without a roll.
        // Otherwise a low roll keeps it: with a chance of 0.25, a roll of 0.1 leaves it on the
        // field and one of 0.6 disables it.
        if (!m_applier ||
            SharedRandom().Value() >= m_applier->m_sideDependantValues->m_noCorpseConsumedChance)
            unit->Disable();
    }
};

/// Marks units as dead or alive, without anything else that a death brings.
class MarkTargetAsDead final : public FromLast<> {
  public:
    EFFECT(MarkTargetAsDead)
    void ReadValues(Values& values) override { values.Read("dead", m_markAsDead); }
    void ApplyTo(Unit* unit) override {
        // Only marking as dead touches the health. A unit marked as alive keeps the health it had,
        // even if that is zero.
        if (m_markAsDead) unit->m_uli.health = 0;
        unit->m_dead = m_markAsDead;
    }

  private:
    // Data that doesn't give "dead" marks its targets as alive.
    bool m_markAsDead = false;
};

/// Decides once, when the unit is made, whether it will leave a corpse.
class DisableCorpseSpawn final : public Effect {
  public:
    EFFECT(DisableCorpseSpawn)
    void ReadValues(Values& values) override { values.Read("corpseSpawnChance", corpseSpawnChance); }
    // The work is done here and not in Apply(), because GetEffect() calls this once as it hands
    // out the effect, before the unit can die with the question open.
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // A chance of 1 or more skips the roll and leaves the corpse enabled. With a chance of
        // 0.3, a roll of 0.2 still gives a corpse and one of 0.5 disables it. Units without a
        // corpse are passed over.
        if (applier && applier->m_corpse)
            applier->m_disableCorpseSpawn = corpseSpawnChance < 1 && RollNext() >= corpseSpawnChance;
    }
    void Apply(Vector3, Vector3, TargetList&) override {}

  private:
    float corpseSpawnChance = 1;
};

/// The charmed one takes a share of its charmer's wounds.
class AssignCharmedAndCharmer final : public OnApplier<> {
  public:
    EFFECT(AssignCharmedAndCharmer)
    void ReadValues(Values& values) override { values.Read("charmedUnitDamage", m_charmedUnitDamage); }
    void ApplyTo(Unit* unit) override {
        Unit* charmed = Present(m_target);
        // A charmer holds one charmed unit. If it has one already, or if the target is gone,
        // nothing is changed, so no second callback is added either.
        if (unit->m_charmedTarget || !charmed) return;
        unit->m_charmedTarget = charmed;
        unit->m_callbacks.AddBeforeDeathCallback({this, &AssignCharmedAndCharmer::CheckIfDyingIsCharmer});
        // The link goes both ways: the charmer knows its charmed unit, and that unit lists its
        // charmers. Change both together, since the callback finds the list through
        // m_charmedTarget.
        charmed->m_charmerTargets.emplace_back(unit);
        unit->m_damageTransferMultiplier = m_charmedUnitDamage;
        charmed->m_target = nullptr;
    }
    // The bond isn't undone when the buff ends. The callback stays on the charmer and still needs
    // this effect, which is why WorksOn() answers true.
    void RemoveFrom(Unit*) override {}
    bool WorksOn() const override { return true; }

  private:
    // Runs just before the charmer dies and takes it off the charmed unit's list, so that no dead
    // charmer is left there to share wounds with.
    void CheckIfDyingIsCharmer(Unit* unit) {
        if (unit->m_charmedTarget) std::erase(unit->m_charmedTarget->m_charmerTargets, unit);
    }
    float m_charmedUnitDamage = 0;
};

// --- Return from death

/// Wakes the dead, with more health the stronger the applier's abilities are.
class ResurrectUnit final : public FromLast<> {
  public:
    EFFECT(ResurrectUnit)
    void ApplyTo(Unit* unit) override {
        // Without an applier there is no potency to measure the health by, and the dead stay dead.
        if (m_applier) unit->Resurrect(m_applier, m_applier->GetAbilityPotencyLinearPercentage());
    }
};

/// Lets the applier come back by itself after its death, once for each use.
class ResurrectUnitOnceOnDeath : public OnApplier<> {
  public:
    EFFECT(ResurrectUnitOnceOnDeath)
    void ApplyTo(Unit* unit) override { unit->m_callbacks.AddAfterDeathCallback(Callback()); }
    void RemoveFrom(Unit*) override {}
    bool WorksOn() const override { return true; }

  protected:
    // What happens at the death. Derived classes replace this and leave the callback and its
    // removal to the base.
    virtual void Return(Unit* unit) { unit->Resurrect(unit, 1); }

  private:
    // Builds an equal delegate at each call, so that the one added in ApplyTo() can be found again
    // by comparison.
    AfterDeathCallback Callback() { return {this, &ResurrectUnitOnceOnDeath::RollForRessurrectionEffect}; }
    void RollForRessurrectionEffect(Unit* unit) {
        // Leaving here doesn't use up the callback: it stays on the unit for a later death.
        if (unit->m_battleEnded || !unit->m_dead || unit->m_removed || unit->m_petrified) return;
        Return(unit);
        auto& callbacks = unit->m_callbacks.m_afterDeathCallback;
        // Erases one entry, not all that are equal, so a unit on which this was used twice keeps
        // one more return. The entry goes whether or not Return() woke the unit.
        const auto used = std::ranges::find(callbacks, Callback());
        if (used != callbacks.end()) callbacks.erase(used);
    }
};

// Puts a roll before the return that its base prepares. With a chance of 0.4, a roll of 0.35 wakes
// the unit with the given health, while one of 0.4 leaves it dead. A failed roll uses up the
// attempt too, as the base drops the callback after Return() in either case.
class PlagueBearerResurrect final : public ResurrectUnitOnceOnDeath {
  public:
    EFFECT(PlagueBearerResurrect)
    void ReadValues(Values& values) override {
        values.Read("resurrectionChance", m_resurrectionChance);
        values.Read("resurrectedHealth", m_resurrectedHealth);
    }

  private:
    void Return(Unit* unit) override {
        if (RollInTick() < m_resurrectionChance) unit->Resurrect(unit, m_resurrectedHealth);
    }
    float m_resurrectionChance = 1, m_resurrectedHealth = 1;
};

/// Wakes the unit with the artifact's first value as chance and its second as share of the health. With more
/// luck a copy of it appears in the other half of the field.
class ResurrectUnitRandomlyArtifact final : public OnCarrier<> {
  public:
    EFFECT(ResurrectUnitRandomlyArtifact)
    void ApplyTo(Unit* unit) override {
        const Artifacts::ArtifactEffect* artifact = Artifact();
        // Artifact() is null when no buff, or a buff without an artifact, applied this; then
        // nothing is rolled.
        if (!artifact || RollNext() >= artifact->m_primaryValue) return;
        unit->Resurrect(unit, artifact->m_secondaryValue);
        // The copy takes its data and upgrade level from the unit's group, so a unit without a
        // parent is woken but not copied.
        if (RollNext() >= unit->m_sideDependantValues->m_reconstructArtifactMirrorCopyChance ||
            !unit->m_parent)
            return;
        Vector2 place(unit->m_TC->transform->Position());
        // The middle of the field is at x = 0, so changing the sign mirrors the place. From x = 3
        // the copy lands between -3.05 and -2.95, and y moves by up to 0.05 either way, which
        // keeps copies from standing in exact lines.
        place.x = SharedRandom().Range(-0.05f, 0.05f) - place.x;
        place.y += SharedRandom().Range(-0.05f, 0.05f);
        UnitGroup::Options options = OnSideOf(unit, unit->m_parent->m_upgradeLevel, place);
        options.useOppositeSideSkinConfiguration = unit->m_teamSwitched;
        New<UnitGroup>(unit->m_graphElement.Get(), unit->m_parent->m_data.Get(), options);
    }
    void RemoveFrom(Unit*) override {}
};

/// When the applier dies while it has the buff, a skeleton or the like rises from its corpse.
class SummonSkeletonUponBuffTargetsDeath final : public OnApplier<> {
  public:
    EFFECT(SummonSkeletonUponBuffTargetsDeath)
    void ReadValues(Values& values) override { values.Read("skeletonGroupName", m_skeletonGroupName); }
    void ApplyTo(Unit* unit) override {
        // The flag keeps a renewed buff from adding a second callback, which would raise two
        // skeletons from one death. RemoveFrom() clears it, so the effect can be used again.
        if (!std::exchange(m_applied, true)) unit->m_callbacks.AddAfterDeathCallback(Callback());
    }
    void RemoveFrom(Unit* unit) override {
        if (std::exchange(m_applied, false)) unit->m_callbacks.RemoveAfterDeathCallback(Callback());
    }

  private:
    AfterDeathCallback Callback() {
        return {this, &SummonSkeletonUponBuffTargetsDeath::SpawnSkeletonUponUnitDeath};
    }
    void SpawnSkeletonUponUnitDeath(Unit* unit) {
        if (unit->m_battleEnded || !unit->m_dead || unit->m_removed) return;
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        const bool isOther = RollNext(Main::m_gameTicks) < side.m_alternativeSkeletonGroupSummonChance;
        // Checked before the corpse is touched: when the data has no such group, the corpse stays
        // and nothing rises.
        if (!UnitDatabase::GetUnitGroup(isOther ? "SkeletonGroupWithCorpse" : m_skeletonGroupName)) return;
        Vector3 place = unit->m_TC->transform->Position();
        // Moves the place by up to 0.06 either way along each axis. A roll of 0.75 gives (0.75 -
        // 0.5) * 0.12 = 0.03.
        place.x += (RollNext() - 0.5f) * 0.12f;
        place.y += (SharedRandom().Value() - 0.5f) * 0.12f;
        // The corpse is used up unless the roll falls below the side's chance to keep it. The
        // place was read before, while the unit was still on the field.
        if (RollNext() >= side.m_noCorpseConsumedChance) unit->Disable();
        ChangeUnitToSkeleton::s_lastRead.ShowRising(place);
    }

    std::string m_skeletonGroupName;
    bool m_applied = false;
};

// --- The endless march: units that share their health

/// The base of effects that act when the unit dies or the battle ends. What others had set for that moment
/// still happens, after it.
class AtUnitsEnd : public OnApplier<> {
  public:
    void RemoveFrom(Unit*) override {}
    bool WorksOn() const override { return true; }

  protected:
    // The unit has a single slot for its clean-up action, so this effect takes the slot and keeps
    // what was in it. Several effects form a chain that way, in which the last to join acts first.
    // Without the flag, a second call would store this effect's own action as the earlier one, and
    // it would call itself without end.
    void Await(Unit* unit) {
        if (std::exchange(m_awaits, true)) return;
        m_before =
            std::exchange(unit->m_callbacks.m_onDeathCleanUpAction, {this, &AtUnitsEnd::OnDeathCleanUp});
    }
    virtual void End(Unit* unit) = 0;

  private:
    void OnDeathCleanUp() {
        // Once unlinked, the effect has neither a unit to act on nor an earlier action to pass on
        // to.
        if (!m_applier) return;
        End(m_applier);
        // Called through a copy, as the call may lead to Unlink(), which empties m_before.
        if (const Delegate<void()> before = m_before) before();
    }
    void Unlink() override {
        Effect::Unlink();
        m_before = {};
    }
    bool m_awaits = false;
    Delegate<void()> m_before;
};

// Adds the unit to the health its side's march shares. Units with 100 of 100 and 60 of 80 make a
// pool of 160 out of 180. From then on the side hears of each wound and healing through the
// callbacks.
class AddEndlessMarchUnitToCommonHPPool final : public AtUnitsEnd {
  public:
    EFFECT(AddEndlessMarchUnitToCommonHPPool)
    void ApplyTo(Unit* unit) override {
        SideDependantUnitValues* side = unit->m_sideDependantValues;
        side->m_endlessMarchUnitHPTotalMaxHPAtStart += unit->m_uli.maxHealth;
        side->m_endlessMarchUnitHPTotalAmount += unit->m_uli.health;
        unit->m_callbacks.AddOnDamageCallback({side, &SideDependantUnitValues::EndlessMarchUnitDamaged});
        unit->m_callbacks.AddHealCallback({side, &SideDependantUnitValues::EndlessMarchUnitHealed});
        Await(unit);
    }

  private:
    void End(Unit* unit) override {
        // What health the unit has left goes out of the pool as if it were damage. A unit struck
        // below zero counts as zero, or else the pool would grow by its death. The total of
        // maximum health stays as it was.
        unit->m_sideDependantValues->EndlessMarchUnitDamaged(std::max(unit->m_uli.health, 0.0f),
                                                             DamageType::Undefined);
    }
};

// Keeps the number of living march units that the resistance below is worked out from. The flag
// pairs each increase with one decrease, however often the effect is applied or the end is
// announced.
class AddUnitToEndlessMarchUnitCount final : public AtUnitsEnd {
  public:
    EFFECT(AddUnitToEndlessMarchUnitCount)
    void ApplyTo(Unit* unit) override {
        if (unit->m_dead || std::exchange(m_includedInUnitCount, true)) return;
        ++unit->m_sideDependantValues->m_aliveEndlessMarchUnitCount;
        Await(unit);
    }

  private:
    void End(Unit* unit) override {
        if (std::exchange(m_includedInUnitCount, false))
            --unit->m_sideDependantValues->m_aliveEndlessMarchUnitCount;
    }
    bool m_includedInUnitCount = false;
};

// Gives resistance by the number of living march units at the moment it is applied; a later death
// shows only when it is applied again. With 0.05 for each, 6 units give 0.3, while 20 would give 1
// and are held at the default limit of 0.9. The limit must not be negative, since std::clamp needs
// its bounds in order.
class AddDamageResistancePerAliveEndlessMarchUnit final : public OnApplier<StatEffect> {
  public:
    EFFECT(AddDamageResistancePerAliveEndlessMarchUnit)
    AddDamageResistancePerAliveEndlessMarchUnit() : OnApplier(AllResistance) {}
    void ReadValues(Values& values) override {
        values.Read("damageResistancePerAlive", m_damageResistancePerAlive);
        values.Read("maxDamageResistance", m_maxDamageResistance);
    }
    void ApplyTo(Unit* unit) override {
        const int living = unit->m_sideDependantValues->m_aliveEndlessMarchUnitCount;
        Change(unit, std::clamp(m_damageResistancePerAlive * static_cast<float>(living), 0.0f,
                                m_maxDamageResistance));
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_damageResistancePerAlive = 0, m_maxDamageResistance = 0.9f;
};

/// Gives the unit the same share of its health as all others of the march have.
class EndlessMarchSyncIndividualHealthToCommonHealth final : public OnApplier<> {
  public:
    EFFECT(EndlessMarchSyncIndividualHealthToCommonHealth)
    void ApplyTo(Unit* unit) override {
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        // A total of zero means that no unit has joined the pool yet, and the share below would
        // divide by it.
        if (unit->m_dead || side.m_endlessMarchUnitHPTotalMaxHPAtStart <= 0) return;
        float& health = unit->m_uli.health;
        // An empty pool kills the whole march, one unit at a time as each is synced. Those whose
        // multiplier lets no damage through are held at 1 health instead.
        if (side.m_endlessMarchUnitHPTotalAmount <= 0) {
            const bool isImmune = unit->m_reduceAllTypeDamageMultipliers.m_rexpo <= 0;
            health = isImmune ? 1 : 0;
            if (!isImmune) unit->Die(nullptr, DamageType::Undefined, false, false, true);
            return;
        }
        // With 160 left of 200 the share is 0.8, so a unit with a maximum of 55 is set to 44.
        // Rounding keeps the health of units whole.
        const float share = side.m_endlessMarchUnitHPTotalAmount / side.m_endlessMarchUnitHPTotalMaxHPAtStart;
        const float common = static_cast<float>(RoundToInt32(share * unit->m_uli.maxHealth));
        // The steps are measured from what the bar shows, which may differ from the unit's health,
        // so that the bar is moved towards the common value.
        if (HealthBar* bar = unit->m_healthBar) {
            if (health > common) bar->TakeDamage(bar->m_currentHealth - common);
            if (health < common) bar->Heal(common - bar->m_currentHealth);
        }
        // Written straight to the field: going through damage or healing would run the callbacks
        // that feed the pool and count the change again.
        health = common;
    }
};

// --- Dragon stones

class DragonStoneStartEffect final : public Effect {
  public:
    EFFECT(DragonStoneStartEffect)
    void Apply(Vector3, Vector3, TargetList&) override {
        // Counts once for each use, whatever the targets, since Apply() itself is replaced.
        ++*BrindlemarkUnitSystem::DragonStoneAliveCount;
        ++*BrindlemarkUnitSystem::DragonStoneInitializedAmount;
    }
};

// Lowers only the number of living stones. The number of initialized ones stays, so after three
// starts and two deaths the counters have moved to 1 and 3.
class DragonStoneDeathEffect final : public Effect {
  public:
    EFFECT(DragonStoneDeathEffect)
    void Apply(Vector3, Vector3, TargetList&) override { --*BrindlemarkUnitSystem::DragonStoneAliveCount; }
};

}  // namespace

// Lists the classes above for AllEffects(). A class without a line here can't be made from data.
// The table is static because AllEffects() calls this twice, for the begin and for the end, and
// both must point into the same array.
EffectMakers DeathEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddDamageResistancePerAliveEndlessMarchUnit>(),
        MakerOf<Effect, AddEndlessMarchUnitToCommonHPPool>(),
        MakerOf<Effect, AddUnitToEndlessMarchUnitCount>(),
        MakerOf<Effect, AssignCharmedAndCharmer>(),
        MakerOf<Effect, ConsumeUnit>(),
        MakerOf<Effect, DestroyTargetImmediately>(),
        MakerOf<Effect, DestroyUnit>(),
        MakerOf<Effect, DisableCorpseSpawn>(),
        MakerOf<Effect, DragonStoneDeathEffect>(),
        MakerOf<Effect, DragonStoneStartEffect>(),
        MakerOf<Effect, EndlessMarchSyncIndividualHealthToCommonHealth>(),
        MakerOf<Effect, MarkTargetAsDead>(),
        MakerOf<Effect, PlagueBearerResurrect>(),
        MakerOf<Effect, ResurrectUnit>(),
        MakerOf<Effect, ResurrectUnitOnceOnDeath>(),
        MakerOf<Effect, ResurrectUnitRandomlyArtifact>(),
        MakerOf<Effect, SummonSkeletonUponBuffTargetsDeath>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
