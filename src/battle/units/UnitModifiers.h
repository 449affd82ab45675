#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "battle/units/FloatArrayWithIDs.h"

namespace Brindlemark {

/// What effects, tomes and artifacts change about a unit's stats. Whoever adds something to a list takes it
/// back under the same id. Chances and shares are from 0 to 1. Speeds, which each tick reads, are in
/// UnitState; what holds for all units of a side is in SideDependantUnitValues.
struct UnitModifiers {
    // --- What it deals
    FloatArrayWithIDs m_attackPowerMultipliers{3}, m_abilityPotencyMultipliers{3};
    float m_critChance = 0;
    float m_piercingChance = 0;            ///< to ignore what reduces damage
    float m_stormChargeDamagePower = 0;    ///< a factor against the frozen, above 0
    float m_summonedDamageMultiplier = 0;  ///< a factor, above 0
    float m_projectileSpeedMultiplier = 1;
    float m_outgoingBuffDurationMultiplier = 0;
    float m_healingToOtherReduction = 0;

    // --- What it takes
    FloatArrayWithIDs m_reduceMeleeDamageMultipliers{3}, m_reduceRangedDamageMultipliers{3},
        m_reduceAllTypeDamageMultipliers{3}, m_reduceSanityDamageMultipliers{3},
        m_ownFactionReduceDamageMultiplier{3};
    /// The first id is the faction's number.
    FloatArrayWithIDs m_reduceFactionDamageMultipliers{3};
    std::vector<std::string> m_ignoreUnitsForFactionBonus;
    bool m_checkOriginalFaction = false;  ///< that holds only while the unit has its own faction
    FloatArrayWithIDs m_maxHealthMultipliers{3}, m_healingModifiers{3};
    float m_maxDamageFromSingleHitRelativeToMaxHP = 100;
    float m_conditionAvoidanceChance = 0, m_allDamageAvoidedChance = 0,
          m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 0;
    float m_abilityAndMovementSpeedDebuffResistance = 0;
    float m_plaguehealthRegenerateBoost = 0, m_plagueSpeedBoost = 0;
    std::unordered_map<int, float> m_slowReductionEffects;  ///< what m_slowReductionRate is the sum of
};

}  // namespace Brindlemark
