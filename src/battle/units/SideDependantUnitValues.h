/*
 * Gathers the numbers, counters and callbacks that one side's units have in common, as public
 * fields that others read and write directly. The little logic here guards the shared health of
 * the endless march, whose two methods keep the pool between zero and its starting total. One more
 * instance serves outside battles: it is made on demand and kept until Shutdown. Destroy retires
 * an object, and Unlink drops its links to artifacts and callbacks.
 */
#pragma once

#include "battle/artifacts/ArtifactEffect.h"
#include "battle/units/FloatArrayWithIDs.h"
#include "battle/units/UnitCallbacks.h"

namespace Brindlemark {

namespace Artifacts {
class ConstructArtifactStunEffect;
}

/// What holds for all units of one side of a battle. Artifacts, talents and tomes write it. Chances are from
/// 0 to 1.
class SideDependantUnitValues : public Object {
  public:
    TYPE_NAME(SideDependantUnitValues)
    /// For units that are shown outside of battles.
    static SideDependantUnitValues* InEditor() {
        // Later callers get this same object, so what one of them writes the next one sees. After
        // Shutdown the next call makes a fresh one.
        if (!s_inEditor) s_inEditor = New<SideDependantUnitValues>();
        return s_inEditor;
    }
    static void Shutdown() { s_inEditor = nullptr; }
    void Destroy() { Retire(); }

    FloatArrayWithIDs m_attackPowerMultipliers{3}, m_meleeAttackPowerMultipliers{3};
    float m_mindControlledAttackPowerModifier = 0, m_wardOfTheRighteousAttackPowerModifier = 0;
    float m_plagueSpreadBeginningOffSet = 0, m_plagueLenghtOnUnits = 999999;
    Ref<Artifacts::ConstructArtifactStunEffect> m_reconstructArtifactStunRange;
    float m_reconstructArtifactMirrorCopyChance = 0;

    // The undead.
    float m_noCorpseConsumedChance = 0;
    Ref<Artifacts::ArtifactEffect> m_spawnSkeletonsWithImmunityPeriodArtifact;
    float m_alternativeSkeletonGroupSummonChance = 0, m_solarPulseSummonedDamageMultiplier = 0,
          m_skeletonAtkAndHPBuff = 0;

    // Conditions. No unit resists more than the side's maximum.
    float m_fearResistanceMaxValue = 1, m_fearLengthMultiplier = 0;
    // The multipliers here start at 0, but m_aoeRangeMultiplier and
    // m_movementAndAbilitySpeedSlowdownMultiplier start at 1. Look at the default before adding to
    // one or multiplying by it.
    float m_demoralizedResistanceMaxValue = 1, m_demoralizedLengthMultiplier = 0;
    float m_charmResistanceMaxValue = 1, m_charmLengthMultiplier = 0;
    float m_freezeResistanceMaxValue = 1, m_freezeConditionTickLenghtMultiplier = 0,
          m_freezeConditionDamageBonusMultiplier = 0;
    float m_burnResistanceMaxValue = 1, m_burnTickDamageMultiplier = 0, m_burnTickLengthMultiplier = 0,
          m_burnSpreadChance = 0;
    float m_plagueResistanceMaxValue = 1, m_plagueEffectivenessMultiplier = 0, m_plagueTickRateMultiplier = 0,
          m_plagueSpreadRangeMultiplier = 0, m_plagueSpeedEffectReversalTime = 0;
    float m_mindControlResistanceMaxValue = 1, m_sanityDamageMultiplier = 0,
          m_mindControlLenghtMultiplier = 0, m_mindControlSpeedBoost = 0,
          m_controlWinConditionArtifactMCBuff = 0;
    float m_conditionAvoidanceChance = 0, m_conditionAvoidedReflectionChance = 0;
    // A list, so that several effects can each add their own.
    std::vector<ConditionAvoidedCallback> m_conditionAvoidedCallbacks;
    float m_allConditionLenghtMultiplier = 0;

    // Attacks on an area.
    float m_aoeFlatDamageBonus = 0, m_aoeRangeMultiplier = 1, m_aoeDamageBonusPerTargetOnAttack = 0;
    // The start value 0 is reached by any count, so it does not tell whether a callback is set.
    int m_aoeTargetAmountToProcArtifactEffect = 0;  ///< from so many targets on, the callback is called
    Delegate<void(Unit* unit)> m_aoeTargetTresholdAchievedCallback;
    int m_aoeSingleKillProcTreshold = 0;  ///< from so many kills on
    Delegate<void()> m_aoeSingleMultikillCallback;

    float m_stunAndForceAvoidanceChance = 0;
    float m_movementAndAbilitySpeedSlowdownMultiplier = 1;
    Delegate<void(Unit* unit, float force)> m_forceAvoidedAndSpeedPenaltyReceivedCallback;

    // Units of the endless march share their health.
    int m_aliveEndlessMarchUnitCount = 0;
    // Whoever fills the pool sets both: the first is the ceiling for healing, the second what is
    // left.
    float m_endlessMarchUnitHPTotalMaxHPAtStart = 0, m_endlessMarchUnitHPTotalAmount = 0;
    // Excess damage is lost: with 30 left, a hit of 50 leaves 0, not -20.
    void EndlessMarchUnitDamaged(float damageAmount, DamageType /*type*/) {
        m_endlessMarchUnitHPTotalAmount = std::max(m_endlessMarchUnitHPTotalAmount - damageAmount, 0.0f);
    }
    // At 90 of 100, healing 25 gives 100. While the starting total is still 0, healing adds
    // nothing.
    void EndlessMarchUnitHealed(float healAmount) {
        m_endlessMarchUnitHPTotalAmount =
            std::min(m_endlessMarchUnitHPTotalAmount + healAmount, m_endlessMarchUnitHPTotalMaxHPAtStart);
    }

    float m_damageAvoidanceChancePerEtherealStack = 0;
    bool m_applyEtherealVisualEffectsAtCreation = false;
    int m_currentMaxEtherealEffectStack = 0;
    float m_stormChargeDamagePower = 0;
    int m_righteousDefenderBuffRating = 0;  ///< those who have fallen

  protected:
    // The numbers stay as they are. A new reference or callback member belongs here too, or a
    // cycle of references could keep objects alive.
    void Unlink() override {
        m_reconstructArtifactStunRange = nullptr;
        m_spawnSkeletonsWithImmunityPeriodArtifact = nullptr;
        m_conditionAvoidedCallbacks.clear();
        m_aoeTargetTresholdAchievedCallback = {};
        m_aoeSingleMultikillCallback = {};
        m_forceAvoidedAndSpeedPenaltyReceivedCallback = {};
    }

  private:
    static inline Ref<SideDependantUnitValues> s_inEditor;
};

}  // namespace Brindlemark
