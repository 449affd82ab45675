/*
 * Effects that pass a buff from one unit to the next, and one that hands out a buff by chance.
 * NextVictim picks a single unit without the tag from a list; the plague and fire effects get that
 * list from an area search around the carrier. The plague also keeps its own clocks, set in
 * Initialize and advanced by ApplyTo, which decide when healing turns into harm, when it strikes
 * and when its buff ends.
 */
#include <algorithm>
#include <optional>

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/AreaEffects.h"
#include "battle/abilities/Buff.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "physics/CollisionTypes.h"

namespace Brindlemark {

namespace {

constexpr int MAX_RESULT_AMOUNT = 5;

/// To whom the state spreads: the last target that can have it and hasn't. One side may be spared.
Unit* NextVictim(const TargetList& targets, int tag, std::optional<bool> sparedSide = {}) {
    for (const UnitApply& target : Backwards(targets)) {
        Unit* unit = target.unit;
        // An empty sparedSide equals neither true nor false, so then no side is spared. With A, B
        // and C in the list and the tag on C alone, the answer is B.
        if (unit && unit->m_enemy != sparedSide && !unit->m_buffManager->HasIgnoreTag(tag) &&
            !unit->m_buffManager->HasBuffWithTag(tag))
            return unit;
    }
    return nullptr;
}

/// On whom the buff would be lost.
std::optional<bool> SideThatRefuses(const std::string& buffName, const Unit* applier) {
    // For an enemyOnly buff from a unit whose m_enemy is false this returns a filled optional
    // holding false, which is not the same as no side at all.
    const BuffData* buff = UnitDatabase::GetBuff(buffName);
    return buff && buff->enemyOnly && applier ? std::optional(applier->m_enemy) : std::nullopt;
}

class SpreadPlague final : public Effect {
  public:
    EFFECT(SpreadPlague)
    void ReadValues(Values& values) override { values.Require("buffName", m_buffName); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        const auto sparedSide = SideThatRefuses(m_buffName, m_applier);
        if (Unit* unit = NextVictim(targets, BuffTag::PLAGUE_TAG_ID, sparedSide))
            unit->AddBuff(m_buffName, m_applier);
    }

  private:
    std::string m_buffName;
};

/// In each tick of the plague. At first it may heal and quicken, for as long as the side says; then it hurts
/// and slows. Each time it takes one more unit nearby.
class PlagueTickEffect final : public OnCarrier<> {
  public:
    EFFECT(PlagueTickEffect)
    void ReadValues(Values& values) override {
        values.ReadLeniently("percentageDamage", m_percentageDamage);
        values.ReadLeniently("extraPlagueTickTimeMultiplier", m_extraPlagueTickTimeMultiplier);
        values.ReadLeniently("speedMultiplier", m_speedMultiplier);
        values.ReadLeniently("abilitySpeedMultiplier", m_abilitySpeedMultiplier);
        values.ReadLeniently("tickInterval", m_tickInterval);
        values.ReadLeniently("spreadRange", m_spreadRange);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (!target) return;
        const SideDependantUnitValues& side = *target->m_sideDependantValues;
        // Starts below zero to delay the first strike: with an offset of 1 and an m_tickInterval
        // of 2, the steps must add up to 3.
        m_tickTimer = -side.m_plagueSpreadBeginningOffSet;
        m_lifeTime = side.m_plagueLenghtOnUnits;
        m_speedReversalTime = side.m_plagueSpeedEffectReversalTime;
        m_totalTime = 0;
        m_speedReversalHasEnded = false;
    }
    void ApplyTo(Unit* unit) override {
        if (!m_applyingBuff) return;
        const SideDependantUnitValues& side = *unit->m_sideDependantValues;
        // A buff interval of 0.5 and a rate multiplier of 0.2 give 0.6. The step also feeds
        // m_totalTime, so a higher rate shortens the life of the plague as well.
        const float step = m_applyingBuff->m_tickInterval * (1 + side.m_plagueTickRateMultiplier);
        const bool isFast = unit->m_buffManager->HasBuffWithTag(BuffTag::EXTRA_PLAGUE);
        // Extra plague speeds up the strikes but not m_totalTime, so more of them fit in the same
        // life.
        m_tickTimer += isFast ? step * m_extraPlagueTickTimeMultiplier : step;
        m_totalTime += step;
        const float immunity = unit->m_immunities.GetEffectivePlagueImmunityRate();
        // Has to come before Strike, which reads the m_speedReversalHasEnded updated here. After
        // the reversal the speeds stay as the last call set them.
        if (!m_speedReversalHasEnded) ChangeSpeed(unit, immunity);
        if (m_tickTimer >= m_tickInterval) {
            // Subtracting keeps the surplus: a timer of 5 with an interval of 2 strikes once and
            // leaves 3 for the next call.
            m_tickTimer -= m_tickInterval;
            Strike(unit, immunity);
            Spread(unit);
        }
        // Comes last, so the tick that ends the plague can still strike and spread.
        if (m_totalTime >= m_lifeTime) m_applyingBuff->m_duration = 0;
    }
    void RemoveFrom(Unit* unit) override {
        unit->m_movementSpeedModifiers.RemoveIfExists(m_effectUniqueID);
        unit->m_abilitySpeedMultipliers.RemoveIfExists(m_effectUniqueID);
    }

  private:
    void ChangeSpeed(Unit* unit, float immunity) {
        // Immunity 0.4 and effectiveness 0.5 give 0.6 * 1.5 = 0.9, so the default of -0.25 becomes
        // -0.225. The cap at 1 keeps a higher immunity from turning the slowing into a gain.
        float share = (1 - std::min(immunity, 1.0f)) *
                      (1 + unit->m_sideDependantValues->m_plagueEffectivenessMultiplier);
        m_speedReversalHasEnded = m_totalTime > m_speedReversalTime;
        // Before the reversal time, or with the reversing buff, the sign flips and -0.225 becomes
        // 0.225. Both together flip it once, not twice.
        if (!m_speedReversalHasEnded || unit->m_buffManager->HasBuff(BuffData::REVERSE_PLAGUE_SLOW_BUFF_NAME))
            share = -share;
        unit->AddOrReplaceMovementSpeedMultiplier(m_speedMultiplier * share, m_effectUniqueID);
        unit->AddOrReplaceAbilitySpeedMultiplier(m_abilitySpeedMultiplier * share, m_effectUniqueID);
    }
    void Strike(Unit* unit, float immunity) const {
        // Immunity 0.25, a maximum health of 1000 and an m_percentageDamage of 0.02 give 0.75 *
        // 1000 * 0.02 = 15, as healing or as damage.
        const float amount =
            Rounded(std::clamp(1 - immunity, 0.0f, 1.0f) * unit->m_uli.maxHealth * m_percentageDamage);
        if (!m_speedReversalHasEnded) return unit->Heal(amount, nullptr);
        HitWithoutAttacker(unit, amount, nullptr, DamageType::Buff);
    }
    void Spread(Unit* unit) const {
        using namespace CollisionMasks;
        // The side's value is added in spite of its name: 3 and 0.5 give 3.5.
        const float range = m_spreadRange + unit->m_sideDependantValues->m_plagueSpreadRangeMultiplier;
        const TargetList near = AreaOfEffect::UnitsAround(
            unit, range, PlayerAllGroundMask | EnemyAllGroundMask | StructureMask, MAX_RESULT_AMOUNT);
        const std::string plague = m_applyingBuff->m_name;
        Artifacts::ArtifactEffect* artifact = m_applier ? nullptr : Artifact();
        // That of an artifact spares the army that brought it.
        const auto sparedSide =
            artifact ? std::optional(artifact->m_enemyArtifactEffect) : SideThatRefuses(plague, m_applier);
        Unit* next = NextVictim(near, BuffTag::PLAGUE_TAG_ID, sparedSide);
        if (!next) return;
        if (artifact) {
            next->m_buffManager->AddBuff(plague, artifact);
        } else {
            next->AddBuff(plague, m_applier);
        }
    }

    float m_percentageDamage = 0, m_extraPlagueTickTimeMultiplier = 10, m_speedMultiplier = -0.25f,
          m_abilitySpeedMultiplier = -0.25f, m_tickInterval = 0, m_spreadRange = 0;
    float m_tickTimer = 0, m_totalTime = 0, m_lifeTime = 999999, m_speedReversalTime = 0;
    bool m_speedReversalHasEnded = false;
};

/// From a burning unit to one of its side, if chance will have it.
class SpreadFireEffect final : public OnCarrier<> {
  public:
    EFFECT(SpreadFireEffect)
    void ReadValues(Values& values) override { values.ReadLeniently("spreadRange", m_spreadRange); }
    void ApplyTo(Unit* unit) override {
        const float chance = unit->m_sideDependantValues->m_burnSpreadChance;
        // Zero is tested apart from the roll, so a roll of exactly 0 can't spread the fire. With a
        // chance of 0.3, a roll of 0.2 spreads it and 0.7 doesn't.
        if (!m_applyingBuff || chance <= 0 || RollNext() > chance) return;
        using namespace CollisionMasks;
        // The search covers the carrier's side alone, so NextVictim needs no spared side.
        const uint32_t ownSide = unit->m_enemy ? EnemyAllGroundMask | EnemyStructureMask
                                               : PlayerAllGroundMask | PlayerStructureMask;
        const TargetList near = AreaOfEffect::UnitsAround(unit, m_spreadRange, ownSide, MAX_RESULT_AMOUNT);
        Unit* next = NextVictim(near, BuffTag::BURN_TAG_ID);
        if (!next) return;
        const std::string buff = m_applyingBuff->m_name;
        if (m_applier) {
            next->AddBuff(buff, m_applier);
        } else {
            next->m_buffManager->AddBuff(buff, Artifact());
        }
    }
    void RemoveFrom(Unit*) override {}

  private:
    float m_spreadRange = 0;
};

/// The artifact's value is the chance of each unit to get the buff.
class DelayWinConditionArtifactFreezeContinouslyEffect final : public FromLast<> {
  public:
    EFFECT(DelayWinConditionArtifactFreezeContinouslyEffect)
    void ReadValues(Values& values) override { values.Read("buffName", m_buffName); }
    void ApplyTo(Unit* unit) override {
        Artifacts::ArtifactEffect* artifact = Artifact();
        // Rolled anew for each unit, with a strict comparison: at 0.25 a roll of 0.2 gives the
        // buff and 0.25 doesn't.
        if (artifact && RollNext() < artifact->m_primaryValue)
            unit->m_buffManager->AddBuff(m_buffName, artifact);
    }

  private:
    std::string m_buffName;
};

}  // namespace

EffectMakers SpreadingEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, DelayWinConditionArtifactFreezeContinouslyEffect>(),
        MakerOf<Effect, PlagueTickEffect>(),
        MakerOf<Effect, SpreadFireEffect>(),
        MakerOf<Effect, SpreadPlague>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
