/*
 * Works out a unit's fighting numbers from its base values, its own modifiers and those its side
 * shares, and takes in changes to them. The power and speed getters compute anew at each call, so
 * a changed modifier shows at once. Ranges are stored instead: AddUnitRange raises them in the
 * unit, its abilities and their effects, and RecalculateAuraSize reads the radii back from those
 * effects. Protection from slows is kept as a sum for the speed getters and as shares by applier,
 * and the two must change together.
 */
#include <cmath>

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "engine/Renderer.h"
#include "engine/Skeleton.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

namespace {

/// What protects from slows brings a speed back to normal at most.
float ReduceSlow(float multiplier, float reduction) {
    // A speed of 1 or more has no slow to reduce, and leaving early keeps the clamp from cutting a
    // haste of 1.5 down to 1. A slow to 0.6 with a reduction of 0.3 gives 0.9, with 0.7 it gives
    // 1.
    if (multiplier >= 1 || reduction <= 0) return multiplier;
    return std::clamp(multiplier + reduction, 0.0f, 1.0f);
}

}  // namespace

float Unit::GetAttackPower(DamageType type) const {
    float power = m_attackPowerMultipliers.m_expo * static_cast<float>(m_uli.attackPower) *
                  m_sideDependantValues->m_attackPowerMultipliers.m_expo;
    // Outside a battle there is no state to ask, so the berserk factor is left out.
    if (m_battleState) power *= m_battleState->m_berserkPowerMultiplier;
    if (type == DamageType::Melee) power *= m_sideDependantValues->m_meleeAttackPowerMultipliers.m_expo;
    return std::max(0.0f, power);
}

float Unit::GetAbilitySpeedMultiplier(bool ignoreBerserkingSpeedBuff) const {
    const float berserk =
        ignoreBerserkingSpeedBuff || !m_battleState ? 1 : m_battleState->m_berserkSpeedMultiplier;
    const float multiplier = ReduceSlow(m_abilitySpeedMultipliers.m_expo, m_slowReductionRate);
    // The floor of 0.1 comes before berserking and the cap of 10 after it: 0.05 with a berserk of
    // 3 gives 0.3, while 4 with 3 gives 10 and not 12.
    return std::min(std::max(multiplier, 0.1f) * berserk, 10.0f);
}

float Unit::GetAbilityPotencyLinearPercentage() const {
    // Adds where GetAbilityPotencyLinear multiplies: with an attack power of 150 and a linear
    // bonus of 0.5 this gives 1.5 + 0.5 = 2, the other 1.5 * 150 = 225.
    return std::max(0.0f,
                    static_cast<float>(m_uli.attackPower) * 0.01f + m_abilityPotencyMultipliers.m_linear);
}

float Unit::GetAbilityPotencyLinear() const {
    return std::max(0.0f, (m_abilityPotencyMultipliers.m_linear + 1) * static_cast<float>(m_uli.attackPower));
}

float Unit::GetAbilityPotencyExpodential() const {
    return m_abilityPotencyMultipliers.m_expo * static_cast<float>(m_uli.attackPower);
}

Unit::Speed Unit::GetMovementSpeed() const {
    const float multiplier = ReduceSlow(m_movementSpeedModifiers.m_expo, m_slowReductionRate);
    // The second value is the multiplier before the clamp, so it can lie outside 0 to 12 while the
    // speed can't.
    return {std::clamp(multiplier, 0.0f, 12.0f) * m_data->movementSpeed, multiplier};
}

float Unit::GetCritMultiplier() const {
    if (m_removed) return 0;
    const float roll = RollNext(Main::m_gameTicks);
    // The comparison is strict, so a chance of 0 doesn't crit even on a roll of 0.
    return m_critChance > roll ? 2 : 1;
}

namespace {

template <class Modifiers>
void AddSpeedModifier(Unit* unit, Modifiers& modifiers, float value, int id) {
    SideDependantUnitValues& side = *unit->m_sideDependantValues;
    // Only slows are scaled: -0.4 with a side multiplier of 1.5 and a resistance of 0.5 becomes
    // -0.3. The callback below tests the unscaled value, so a slow that is resisted in full is
    // still reported, but one that replaces its own id isn't.
    const float scaled = value < 0 ? side.m_movementAndAbilitySpeedSlowdownMultiplier * value *
                                         (1 - unit->m_abilityAndMovementSpeedDebuffResistance)
                                   : value;
    const bool isNew = modifiers.AddOrReplace(scaled, id);
    if (value < 0 && isNew && side.m_forceAvoidedAndSpeedPenaltyReceivedCallback)
        side.m_forceAvoidedAndSpeedPenaltyReceivedCallback(unit, 0);
}

}  // namespace

void Unit::AddOrReplaceAbilitySpeedMultiplier(float val, int id) {
    AddSpeedModifier(this, m_abilitySpeedMultipliers, val, id);
}

void Unit::AddOrReplaceMovementSpeedMultiplier(float val, int id) {
    AddSpeedModifier(this, m_movementSpeedModifiers, val, id);
}

void Unit::AddUnitRange(float amount, bool ofAllAbilities) {
    // The unit's own ranges grow even if each ability is skipped below. Nothing remembers the
    // amount, so taking it back needs a call with the negative amount and the same flag.
    m_flatRangeModifiers += amount;
    m_baseAbilityRange += amount;
    for (Ability* ability : Backwards(m_abilities)) {
        if (!ofAllAbilities && !ability->m_rangeOfThisAbilityCanBeIncreased) continue;
        ability->m_abilityRange += amount;
        for (const Ref<Effect>& effect : ability->m_effects)
            if (auto* target = dynamic_cast<TargetEffect*>(effect.Get())) target->AddRange(amount);
    }
}

void Unit::RecalculateAuraSize() {
    if (m_abilities.empty()) return;
    // Starts high so that the first matching range replaces it; without a match it stays at this
    // value.
    m_effectRange = 99999;
    for (Ability* ability : Backwards(m_abilities)) {
        for (const Ref<Effect>& effect : ability->m_effects) {
            auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get());
            // Stands before the area check, since blasts are resized for abilities of both kinds.
            if (launcher) launcher->ResizeBlasts();
            if (!ability->m_aoeAbility) continue;
            if (auto* target = dynamic_cast<TargetEffect*>(effect.Get())) {
                target->Initialize(this, nullptr, nullptr, ability);
                const std::string& rangeAbility = m_data->effectRangeAbilityName;
                // Without a name the smallest range of all area abilities counts, so 4 and 2.5
                // give 2.5; with a name only that ability does.
                if (rangeAbility.empty() || rangeAbility == ability->m_name)
                    m_effectRange = std::min(m_effectRange, target->m_range);
                if (!m_data->auraAbilityName.empty() && m_data->auraAbilityName == ability->m_name)
                    m_auraScale = target->m_range;
            } else if (launcher && launcher->m_markAsRanged && !launcher->m_projectilePool.empty()) {
                m_projectileRange = launcher->m_projectilePool[0]->GetRangeForVisuals();
            }
        }
    }
    for (const Handle<PrefabC>& extra : m_looks.m_extraPrefabs)
        if (extra && extra->p_object) extra->p_object->SetLocalScale(Vector3(m_auraScale));
}

void Unit::AddSlowReductionRate(float amount, int applierTomeId) {
    // A new applier starts with 0. Adding only the difference lets a repeated call replace its
    // share: going from 0.2 to 0.5 raises the sum by 0.3.
    float& entry = m_slowReductionEffects[applierTomeId];
    m_slowReductionRate += amount - entry;
    entry = amount;
}

void Unit::RemoveSlowReductionRate(int applierTomeId) {
    const auto entry = m_slowReductionEffects.find(applierTomeId);
    // An applier without a share changes nothing, so removing it twice doesn't lower the sum
    // twice.
    if (entry == m_slowReductionEffects.end()) return;
    m_slowReductionRate -= entry->second;
    m_slowReductionEffects.erase(entry);
}

}  // namespace Brindlemark
