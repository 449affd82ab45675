/*
 * Each effect here writes a single float into a unit's multiplier arrays under the effect's own
 * id, so applying again replaces the entry and taking back finds just that one. A bit set fixed at
 * construction says which arrays are touched. ApplyTo hands the value to Change or ChangeDirectly,
 * and TakeBack undoes it through the same bits. The value may be read from data, taken from an
 * artifact or worked out from health.
 */
#pragma once

#include <algorithm>

#include "battle/abilities/Effect.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/Unit.h"

namespace Brindlemark {

/// Changes stats of units under its own id until it is removed, so it can be applied again and again.
class StatEffect : public Effect {
  public:
    void RemoveFrom(Unit* unit) override { TakeBack(unit); }
    bool NeedsBuff() const override { return true; }

  protected:
    /// As bits.
    enum Stats : int {
        AttackPower = 1,
        AbilitySpeed = 2,
        MovementSpeed = 4,
        MeleeResistance = 8,
        RangedResistance = 16,
        AllResistance = 32,
        SanityResistance = 64,
    };

    explicit StatEffect(int stats) : m_stats(stats) {}

    /// Slower speeds are softened by what the unit and its side withstand.
    void Change(Unit* unit, float value) const { Change(unit, m_stats, value); }
    // The speed bits are masked out before ChangeDirectly, so the raw value is not also written to
    // the speed arrays under the same id. With AttackPower | AbilitySpeed (3), the mask leaves 1.
    void Change(Unit* unit, int stats, float value) const {
        if (stats & AbilitySpeed) unit->AddOrReplaceAbilitySpeedMultiplier(value, m_effectUniqueID);
        if (stats & MovementSpeed) unit->AddOrReplaceMovementSpeedMultiplier(value, m_effectUniqueID);
        ChangeDirectly(unit, stats & ~(AbilitySpeed | MovementSpeed), value);
    }
    void ChangeDirectly(Unit* unit, float value) const { ChangeDirectly(unit, m_stats, value); }
    void ChangeDirectly(Unit* unit, int stats, float value) const {
        EachArray(unit, stats,
                  [&](FloatArrayWithIDs& array) { array.AddOrReplace(value, m_effectUniqueID); });
    }
    // Goes by m_stats alone, so a stat passed to Change but not in m_stats would stay on the unit.
    // Harmless when nothing was applied.
    void TakeBack(Unit* unit) const {
        EachArray(unit, m_stats, [&](FloatArrayWithIDs& array) { array.RemoveIfExists(m_effectUniqueID); });
    }

  private:
    template <class Do>
    static void EachArray(Unit* unit, int stats, Do act) {
        if (stats & AttackPower) act(unit->m_attackPowerMultipliers);
        if (stats & AbilitySpeed) act(unit->m_abilitySpeedMultipliers);
        if (stats & MovementSpeed) act(unit->m_movementSpeedModifiers);
        if (stats & MeleeResistance) act(unit->m_reduceMeleeDamageMultipliers);
        if (stats & RangedResistance) act(unit->m_reduceRangedDamageMultipliers);
        if (stats & AllResistance) act(unit->m_reduceAllTypeDamageMultipliers);
        if (stats & SanityResistance) act(unit->m_reduceSanityDamageMultipliers);
    }

    int m_stats;
};

/// Has one value, from the data.
template <class Base>
class WithMultiplier : public Base {
  public:
    // Does not call Base::ReadValues, so a Base with data of its own needs another override.
    void ReadValues(Values& values) override { values.Read("multiplier", m_multiplier); }

  protected:
    WithMultiplier(int stats, float multiplier = 0) : Base(stats), m_multiplier(multiplier) {}
    float m_multiplier;
};

/// Has the value of the artifact that gave the buff.
class ArtifactStatEffect : public StatEffect {
  public:
    void ApplyTo(Unit* unit) override {
        if (const Artifacts::ArtifactEffect* artifact = Artifact()) Change(unit, artifact->m_primaryValue);
    }

  protected:
    using StatEffect::StatEffect;
};

/// Follows the applier's health for the rest of the battle.
class HealthStatEffect : public OnApplier<StatEffect> {
  public:
    void ReadValues(Values& values) override {
        values.Read("healthRangeMin", m_healthRangeMin);
        values.Read("healthRangeMax", m_healthRangeMax);
        values.Read(m_stat + "Min", m_min);
        values.Read(m_stat + "Max", m_max);
    }
    void ApplyTo(Unit* unit) override {
        const float health = unit->m_uli.health / unit->m_uli.maxHealth;
        const float range = m_healthRangeMax - m_healthRangeMin;
        // Equal bounds give share 0, and so m_min, instead of a division by zero. With bounds 0.2
        // and 0.7, health 0.45 gives share 0.5, halfway from m_min to m_max; beyond the bounds the
        // clamp holds the nearer end.
        const float share = range == 0 ? 0 : std::clamp((health - m_healthRangeMin) / range, 0.0f, 1.0f);
        ChangeDirectly(unit, m_min + share * (m_max - m_min));
    }
    void RemoveFrom(Unit*) override {}

  protected:
    /// The stat as data names it.
    HealthStatEffect(int stats, std::string stat) : OnApplier(stats), m_stat(std::move(stat)) {}

  private:
    std::string m_stat;
    float m_healthRangeMin = 0, m_healthRangeMax = 0, m_min = 0, m_max = 0;
};

/// The player's half is the left one.
inline bool IsOnOwnHalf(const Unit* unit) {
    // A unit with m_enemy false at x = -3 gives false == false, so true. Zero counts as the right
    // half, and a unit without a body is on neither.
    return unit->m_cmb && (ChipmunkProWrapper::ucpBodyGetPos(unit->m_cmb->body).x >= 0) == unit->m_enemy;
}

}  // namespace Brindlemark
