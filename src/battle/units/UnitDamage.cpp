/*
 * Works out what hits, heals and changes of maximum health do to a unit, and tells the rest of the
 * battle. A hit goes through the on-hit abilities, the damage factor, the shares of linked units
 * and the cap on a single hit before it reaches the health; then it ends in Die or in
 * ReactToDamage. Sharing calls Damage on other units, so one hit can run through this code several
 * times. Damage, Heal and DamageSanity leave health and sanity alone once the unit is dead or
 * removed or one side has no units left.
 */
#include <cmath>

#include "base/Numbers.h"
#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/BossDamage.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/HealthBar.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitStatistics.h"
#include "content/SoundManager.h"

namespace Brindlemark {

namespace {

/// Health is counted in whole points.
float Whole(float amount) {
    // Cuts towards zero: 7.9 becomes 7, and a hit worth 0.6 takes nothing.
    return static_cast<float>(TruncToInt32(amount));
}

/// Draws only when there is a chance at all.
bool Happens(float chance) {
    if (chance <= 0) return false;
    return chance > RollInTick();
}

bool BattleGoesOn(const BattleFight* battle) {
    return battle && battle->m_enemyUnitCount > 0 && battle->m_ownUnitCount > 0;
}

void Trigger(const std::vector<AbilityTrigger>& triggers, const Unit* unit, Unit* applier, DamageType type) {
    if (triggers.empty()) return;
    // Without an applier the abilities still run, but with an empty target list.
    TargetList targets;
    if (applier)
        targets.emplace_back(applier, unit->m_TC->transform->Position(),
                             applier->m_TC->transform->Position());
    VisitEach(triggers, [&](const AbilityTrigger& trigger) { trigger.Apply(targets, type); });
}

/// The share of the damage that is let through.
float DamageFactor(const Unit& unit, const Unit* applier, DamageType type) {
    // The order decides the result. With 0.8 for all damage and 0.5 for melee a hit stands at 0.4;
    // a piercing roll lifts it back to 1, and the steps further down still apply to that. A factor
    // of 0 stays 0, whatever multiplies it afterwards.
    float factor = unit.m_reduceAllTypeDamageMultipliers.m_rexpo;
    const bool isAttack = type == DamageType::Melee || type == DamageType::Ranged;
    if (type == DamageType::Melee) factor *= unit.m_reduceMeleeDamageMultipliers.m_rexpo;
    if (type == DamageType::Ranged) factor *= unit.m_reduceRangedDamageMultipliers.m_rexpo;
    if (isAttack && applier && Happens(applier->m_piercingChance)) factor = 1;
    if ((isAttack || type == DamageType::Undefined) &&
        Happens(unit.m_meleeAndRangedAndUndefinedDamageAvoidanceChance))
        factor = 0;
    if (applier && (applier->unitFactionBitmap & unit.unitFactionBitmap) > 0)
        factor *= unit.m_ownFactionReduceDamageMultiplier.m_rexpo;
    const FloatArrayWithIDs& factions = unit.m_reduceFactionDamageMultipliers;
    // Key 3 tests the bit worth 8 in the attacker's factions, and the mask keeps the shift between
    // 0 and 31. Attackers named in the ignore list are left out, and with m_checkOriginalFaction
    // so is a unit whose factions have changed.
    if (factions.Count() > 0 && applier && (applier->unitFactionBitmap >> (factions.KeyAt(0) & 31) & 1) &&
        std::ranges::find(unit.m_ignoreUnitsForFactionBonus, applier->m_data->name) ==
            unit.m_ignoreUnitsForFactionBonus.end() &&
        (!unit.m_checkOriginalFaction || unit.unitFactionBitmap == unit.originalUnitFactionBitmap))
        factor *= factions.m_linear;
    if (Happens(unit.m_allDamageAvoidedChance)) factor = 0;
    if (applier) {
        // Counts just against frozen units; a power of 0 means there is no such bonus.
        if (applier->m_stormChargeDamagePower > 0 &&
            unit.m_buffManager->HasBuffWithTag(BuffTag::FROZEN_CONDITION_TAG_ID))
            factor *= applier->m_stormChargeDamagePower;
        if (applier->m_summonedDamageMultiplier > 0) factor *= applier->m_summonedDamageMultiplier;
    }
    return std::max(factor, 0.0f);
}

/// Linked units take their share; answers what is left.
float ShareDamage(Unit& unit, float amount, Unit* applier, DamageType type, bool isCharmTransferDamage) {
    if (unit.m_shareDamage && !unit.m_damageSharedTargets.empty()) {
        // The link is used up by one hit. Flag and list are cleared before the others are damaged,
        // so a hit that comes back from them finds nothing to share and the calls cannot go round
        // in a circle. With 100 damage, a shared multiplier of 0.25 and a remaining one of 0.5,
        // the others take 25 each and 50 is left.
        unit.m_shareDamage = false;
        const std::vector<Ref<Unit>> shared = std::move(unit.m_damageSharedTargets);
        unit.m_damageSharedTargets.clear();
        for (const Ref<Unit>& other : shared)
            if (other) other->Damage(Whole(amount * unit.m_sharedDamageMultiplier), applier, type);
        amount *= unit.m_remainingMainDamageMultiplier;
    }
    if (unit.m_charmedTarget && !isCharmTransferDamage) {
        const float transferred = Whole(amount * unit.m_damageTransferMultiplier);
        // The last argument marks the hit as transferred, so the receiver skips this block and two
        // linked units cannot send it back and forth. At a multiplier of 0.5, 25 damage passes on
        // 12 and keeps 13, so rounding loses nothing.
        unit.m_charmedTarget->Damage(transferred, &unit, type, false, true);
        amount -= transferred;
    }
    return amount;
}

void RecordDamage(Unit& unit, Unit* applier, float amount) {
    // Damage a unit does to itself, or that has no applier, stays out of the statistics.
    if (!applier || applier == &unit) return;
    BattleFight::StatEntries *dealt = BattleFight::StatsOf(!unit.m_enemy),
                             *received = BattleFight::StatsOf(unit.m_enemy);
    if (dealt) UpdateBattleStatsData(&unit, applier, amount, *dealt, true);
    if (received) UpdateBattleStatsData(&unit, applier, amount, *received, false);
}

void FlashAndCry(Unit& unit) {
    // A flash lasts 0.35 seconds and may start again with 0.25 left, so under constant fire a unit
    // flashes about every 0.1 seconds at most.
    if (unit.m_whiteFlashTweenT <= UnitColors::DAMAGE_FLASH_MIN_REAPPLY_TIME) unit.m_colors.FlashUnit();
    const float crowd =
        static_cast<float>(unit.m_battleState->m_ownUnitCount + unit.m_battleState->m_enemyUnitCount) / 320;
    // 64 units give a crowd of 0.2, so the sound plays with fewer than 64 units in the battle.
    if (crowd < 0.2f)
        SoundManager::PlaySingleShotWithParameter(unit.m_sounds.m_damageSound,
                                                  unit.m_TC->transform->Position(), "UnitAmount", crowd);
}

}  // namespace

// True means that this very hit killed the unit.
bool Unit::Damage(float amount, Unit* applier, DamageType damageType, bool isReflectDamage,
                  bool isCharmTransferDamage) {
    bool killed = false;
    // The early returns leave the lambda alone, so the steps after it still run. It changes amount
    // by reference, and the attacker's callbacks below get what the factor, the shares and the cap
    // have made of it.
    const auto takeHit = [&] {
        if (m_dead || m_removed || !BattleGoesOn(m_battleState)) return;
        // Runs before the factor is known, so these abilities answer even a hit that is then
        // avoided. m_onDamageAbilities wait until the health has changed.
        Trigger(m_onHitAbilities, this, applier, damageType);
        amount = Whole(DamageFactor(*this, applier, damageType) * amount);
        amount = ShareDamage(*this, amount, applier, damageType, isCharmTransferDamage);
        // With 200 maximum health and a limit of 0.25, one hit takes no more than 50. Having a
        // piercing chance is enough to lift the cap, whether or not the roll succeeded.
        if (damageType != DamageType::Piercing && !(applier && applier->m_piercingChance > 0))
            amount = std::min(amount, Whole(m_uli.maxHealth * m_maxDamageFromSingleHitRelativeToMaxHP));

        const float healthBefore = m_uli.health;
        // An undamageable unit keeps its health but still goes through the reactions below.
        if (!m_data->unDamageable) m_uli.health -= amount;
        // A boss does not die here at zero health; its damage goes on to ReactToDamage.
        if (m_uli.health <= 0 && !m_data->boss) {
            // The report counts no more than there was to take.
            if (amount > 0 && healthBefore > 0) RecordDamage(*this, applier, std::min(amount, healthBefore));
            // The third argument is true when the hit struck a unit at its full original health.
            Die(applier, damageType, healthBefore == m_uli.originalMaxHealth, isReflectDamage, true);
            killed = true;
            return;
        }
        ReactToDamage(amount, applier, damageType);
    };
    takeHit();

    if (!killed && !m_enemy) HuntManager::Report(this, m_a, Data::HuntLogicTypes::Survive);
    if (applier && (damageType == DamageType::Melee || damageType == DamageType::Ranged))
        CallEach<Walk::FromLast>(applier->m_callbacks.m_damageDealtCallbacks, applier, amount, damageType);
    return killed;
}

// Called for hits that did not kill. Abilities, callbacks and tomes react even to an amount of 0,
// while the records, the end of invisibility and the health bar need real damage.
void Unit::ReactToDamage(float amount, Unit* applier, DamageType damageType) {
    Trigger(m_onDamageAbilities, this, applier, damageType);
    CallEach(m_callbacks.m_onDamageCallbacks, amount, damageType);
    CallEach(m_callbacks.m_onDamageArtifactCallbacks, this, applier);
    m_tomes.ActivateAfterDamage();

    if (amount > 0) {
        if (m_data->boss && applier) BossDamage::OfBattle().Record(*applier, amount);
        if (m_invisible > 0) {
            m_buffManager->RemoveBuffsWithTag(BuffTag::INVISIBLE_TAG_ID);
            // Comes after the buff is gone, so that the filter is made for a visible unit.
            m_body.UpdateCollisionShapeFilter(false);
        }
        RecordDamage(*this, applier, amount);
        if (m_healthBar && !m_dead) m_healthBar->TakeDamage(amount);
    }
    // Asked again because the abilities and callbacks above may have killed or removed the unit.
    if (m_dead || m_removed) return;
    // A hit of 0 uses up the one-hit buffs of an ordinary unit, but not those of a boss.
    if (!m_data->boss || amount > 0) m_buffManager->RemoveBuffsWithTag(BuffTag::ONE_HIT_DAMAGE_MULTIPLIER_ID);
    FlashAndCry(*this);
}

void Unit::Heal(float amount, Unit* healer, bool ignoreModifiers, bool isFactionHeal) {
    if (m_dead || m_removed || !BattleGoesOn(m_battleState)) return;
    if (!ignoreModifiers) amount = Whole(m_healingModifiers.m_rexpo * amount);
    // Health stops at the maximum, but amount is not cut: healing 20 at 95 of 100 gives 100, and
    // the callbacks, bar and statistics get 20.
    m_uli.health = std::min(m_uli.health + amount, m_uli.maxHealth);

    if (!m_onHealAbilities.empty()) {
        TargetList targets;
        if (healer)
            targets.emplace_back(this, m_TC->transform->Position(), healer->m_TC->transform->Position());
        VisitEach(m_onHealAbilities, [&](const Ref<Ability>& ability) { ability->UseAbility(&targets); });
    }
    CallEach(m_callbacks.m_onHealCallback, amount);
    if (amount > 0 && !m_enemy) HuntManager::Report(healer, this, Data::HuntLogicTypes::Heal);
    if (m_healthBar) m_healthBar->Heal(amount);

    BattleFight::StatEntries* entries = BattleFight::StatsOf(m_enemy);
    // Faction healing is credited to the healed unit, other healing to the healer. Without either,
    // nothing is recorded.
    if (entries && isFactionHeal) {
        UpdateBattleStatsHealingData(this, amount, *entries);
    } else if (entries && healer) {
        UpdateBattleStatsHealingData(healer, amount, *entries);
    }
}

void Unit::DamageSanity(int amount, Unit* applier) {
    if (m_dead || m_removed || !BattleGoesOn(m_battleState)) return;
    m_uli.sanityDamage +=
        TruncToInt32((1 + m_sideDependantValues->m_sanityDamageMultiplier) * static_cast<float>(amount));
    // Damage without an applier adds up but cannot start mind control, as there is nobody to take
    // the unit over.
    if (!applier) return;
    const float resistance = std::max(1 - m_immunities.GetEffectiveMCImmunityRate(), 0.0f);
    // The stored sum stays unreduced and is weighed at each test, so a change in resistance
    // affects earlier damage too. A sum of 80 with a multiplier of 0.5 and an immunity of 0.2
    // counts as 32.
    const float damage =
        m_reduceSanityDamageMultipliers.m_rexpo * resistance * static_cast<float>(m_uli.sanityDamage);
    if (m_uli.maxSanity <= damage && applier->m_enemy != m_enemy) {
        AddBuff("MindControlled", applier);
    } else {
        m_sanityDamagers.insert(applier);
    }
}

void Unit::RemoveFromSanityDamgers(Unit* applier) {
    m_sanityDamagers.erase(applier);
    // When the last damager is gone, the sum that was built up is forgotten.
    if (m_sanityDamagers.empty()) m_uli.sanityDamage = 0;
}

void Unit::ChangeMaxHealthByAmountAndRetainHealthToMaxHealthPercentage(int oldMaxHealth, int newMaxHealth) {
    if (oldMaxHealth == newMaxHealth) return;
    // 50 of 100 becomes 75 of 150. An old maximum of 0 gives a share of 0, which leads to the
    // death below.
    const float share = oldMaxHealth == 0 ? 0 : m_uli.health / static_cast<float>(oldMaxHealth);
    const float max = static_cast<float>(newMaxHealth);
    m_uli.maxHealth = m_uli.maxSanity = max;
    // Rounds up so that a small share does not kill: 1 of 300 brought down to 100 is a third of a
    // point and becomes 1.
    m_uli.health = Whole(std::ceil(share * max));
    if (m_healthBar) {
        m_healthBar->m_maxHealth = std::max(max, 1.0f);
        m_healthBar->m_currentHealth = m_uli.health;
        m_healthBar->AdjustHealthBarSizeToMatchCurrentMaxHealth(m_healthBar->m_maxHealth);
    }
    if (m_uli.health <= 0) Die(nullptr, DamageType::Undefined, false, false, true);
}

void Unit::AddMaxHealthMultiplierAndRetainHealthPercentage(float change, int healthMultiplierID) {
    // Must be read before the multiplier changes. Both maxima come from originalMaxHealth and not
    // from the current one, so rounding does not pile up over many changes.
    const int before = TruncToInt32(m_uli.originalMaxHealth * m_maxHealthMultipliers.m_expo);
    m_maxHealthMultipliers.AddOrReplace(change, healthMultiplierID);
    ChangeMaxHealthByAmountAndRetainHealthToMaxHealthPercentage(
        before, TruncToInt32(m_uli.originalMaxHealth * m_maxHealthMultipliers.m_expo));
}

void Unit::RemoveMaxHealthAdjustementAndRetainHealthPercentage(int healthMultiplierID) {
    const int before = TruncToInt32(m_uli.originalMaxHealth * m_maxHealthMultipliers.m_expo);
    // If the id is not there, both maxima are equal and the call below returns at once.
    m_maxHealthMultipliers.RemoveIfExists(healthMultiplierID);
    ChangeMaxHealthByAmountAndRetainHealthToMaxHealthPercentage(
        before, TruncToInt32(m_uli.originalMaxHealth * m_maxHealthMultipliers.m_expo));
}

void Unit::InvisibleDamage(int amount) {
    // A negative amount lowers the health. Abilities, callbacks, statistics and Die are passed by,
    // so nothing reacts to the change.
    m_uli.health += static_cast<float>(amount);
    if (m_healthBar) m_healthBar->SetToValue(TruncToInt32(m_uli.health));
}

void Unit::MakeHealthDisappearAfterSlowdown() {
    if (!m_dead && m_healthBar) m_healthBar->HideFromSlowDown();
}

void Unit::MakeHealthBarInvisibleInstant() {
    if (m_healthBar) m_healthBar->SetVisible(false);
}

void Unit::RemoveHPBar() {
    if (m_healthBar) m_healthBar->Destroy();
    // Cleared so that the null tests elsewhere skip the bar from now on.
    m_healthBar = nullptr;
}

void Unit::AddIndicator(IndicatorTypes type, int id) {
    if (!m_dead && m_indicators) m_indicators->AddIndicator(type, id);
}

void Unit::RemoveIndicator(IndicatorTypes /*type*/, int id) {
    // Unlike adding, this works on a dead unit, so an indicator set earlier can still be taken
    // away.
    if (m_indicators) m_indicators->DestroyIndicator(id);
}

void Unit::ShowHealthBarDuringSlowDown() {
    if (!m_dead && m_healthBar && !m_data->trap) m_healthBar->ShowDuringSlowdown();
}

void Unit::UpdateBossHeart(float current, float max) {
    m_currentBossHeart = current;
    m_maxBossHeart = max;
}

}  // namespace Brindlemark
