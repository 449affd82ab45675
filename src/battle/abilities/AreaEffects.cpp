/*
 * Effects that reach beyond a single target: they damage or link the units around one, turn a
 * unit's strength against it, pass damage on, or answer it. AreaOfEffect is the base for those
 * that gather units first: Apply takes the first target as the centre, FindAround queries a circle
 * about it, and ApplyAround gets what was found. Its static UnitsAround also serves
 * DamageInAreaOfEffect and VoidBoundHeal, which derive from Damage instead. Several effects do
 * their work later, through callbacks or fields they leave on a unit. AreaEffects at the end hands
 * out the makers.
 */
#include "battle/abilities/AreaEffects.h"

#include <algorithm>

#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/DamageEffects.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitFactions.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {

void AreaOfEffect::ReadValues(Values& values) {
    values.Read("aoeRange", m_aoeRange);
    values.Read("targetMask", m_targetMask);
}

// The filter carries the centre's own collision group, and Chipmunk passes over shapes that share
// a non-zero group. The mask decides which layers count, and maxResults caps the list.
TargetList AreaOfEffect::UnitsAround(Unit* unit, float range, uint32_t mask, int maxResults) {
    TargetList found;
    TargetCircleEffect::MakeCircleChipmunkQuery(
        found, maxResults, unit->m_TC->transform->Position(), range,
        {unit->m_body.m_collisionGroup, CollisionLayers::TargetingSensorLayer, mask});
    return found;
}

// Only the first target matters, as the centre; without one the result is empty. The mask is
// worked out for the applier, so friend and foe are seen from its side, not from the centre's.
TargetList AreaOfEffect::FindAround(const TargetList& targets) const {
    Unit* centre = targets.empty() ? nullptr : Present(targets.front().unit);
    if (!centre) return {};
    return UnitsAround(centre, m_aoeRange,
                       CollisionMaskTable::GetCollisionMask(m_targetMask, m_applier, false));
}

// ApplyAround is called only with at least one unit found. That also proves that targets has a
// first entry, because FindAround finds nothing for an empty list.
void AreaOfEffect::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    TargetList found = FindAround(targets);
    if (!found.empty()) ApplyAround(targets.front().unit, found);
}

namespace {

class DamageInAreaOfEffect final : public Damage {
  public:
    EFFECT(DamageInAreaOfEffect)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        m_bonusDamageFactions = FactionBits(values, "bonusDamageFactions");
        values.Read("factionDamageBonus", m_factionDamageBonus);
        values.Read("aoeRange", m_aoeRange);
    }
    // Looks for enemies with a fixed mask and does its own arithmetic per unit. The attack power
    // is fetched once, after something was found, and is the same for all units hit by this call.
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!m_applier || targets.empty() || !Present(targets.front().unit)) return;
        const TargetList found = AreaOfEffect::UnitsAround(
            targets.front().unit, m_aoeRange,
            CollisionMaskTable::GetCollisionMask("EnemyAllGround", m_applier, false));
        if (found.empty()) return;
        m_attackPower = m_applier->GetAttackPower(m_damageType);
        for (const UnitApply& enemy : found) {
            if (!enemy.unit) continue;
            const bool bonus = UnitFactionHelpers::IsThereOverlapInFactionBitmaps(
                enemy.unit->unitFactionBitmap, m_bonusDamageFactions);
            // The faction bonus is a factor, not a sum, and fractions are cut off: a power of 10
            // with a bonus of 1.25 gives 12.5 and deals 12.
            enemy.unit->Damage(Truncated(m_attackPower * (bonus ? m_factionDamageBonus : 1)), m_applier,
                               m_damageType);
        }
    }

  private:
    int m_bonusDamageFactions = 0;  // bits
    float m_factionDamageBonus = 1, m_aoeRange = 0;
};

/// Those around the target take a part of the next blow that hits it.
class DamageShareInAreaOfEffect final : public AreaOfEffect {
  public:
    EFFECT(DamageShareInAreaOfEffect)
    void ReadValues(Values& values) override {
        AreaOfEffect::ReadValues(values);
        values.Read("multiplier", m_multiplier);
        values.Read("particleEffect", m_particleEffect);
    }
    // Only prepares the unit; no damage is dealt here. With a multiplier of 0.4 and three units
    // around, the unit keeps 0.4 of the blow and each of the others gets (1 - 0.4) / 3 = 0.2. The
    // division relies on the list not being empty, which AreaOfEffect::Apply sees to.
    void ApplyAround(Unit* unit, TargetList& unitsInAOE) override {
        unit->m_shareDamage = true;
        unit->m_remainingMainDamageMultiplier = m_multiplier;
        unit->m_sharedDamageMultiplier = (1 - m_multiplier) / static_cast<float>(unitsInAOE.size());
        // A new application replaces those who shared before instead of adding to them.
        unit->m_damageSharedTargets.clear();
        for (const UnitApply& found : unitsInAOE) {
            if (!found.unit) continue;
            unit->m_damageSharedTargets.push_back(found.unit);
            if (!m_particleEffect.empty())
                ParticleEffectManager::PlayEffectAtPosition(m_particleEffect,
                                                            found.unit->m_TC->transform->Position());
        }
    }

  private:
    float m_multiplier = 1;
    std::string m_particleEffect;
};

/// A projectile has settled how much each unit gets.
class DistributeDamageAmongEnemies final : public Effect {
  public:
    EFFECT(DistributeDamageAmongEnemies)
    void Apply(Vector3, Vector3, TargetList&) override {
        if (!m_applier) return;
        // The lambda looks the share up when a blow falls, not now, so it goes by the values the
        // applier holds at that moment. A target without an entry gets 1.
        m_applier->m_callbacks.AddModifyDealthDamageCallback(
            {this, [](Unit* applier, Unit* target, DamageType) {
                 const auto& shares = applier->m_targetsAndDamageValues;
                 const auto share = shares.find(target->m_unitId);
                 return share == shares.end() ? 1 : share->second;
             }});
    }
    bool WorksOn() const override { return true; }
};

/// Strikes units with their own strength.
class MirrorDamageBase : public Effect {
  protected:
    // The strength is the struck unit's own melee power, while the applier counts as the attacker.
    // A power of 50 with a share of 0.25 gives 12.5 and deals 12. The type is Undefined, which
    // AddOnDamageAdditionalDamageZap doesn't answer, and the last argument marks the blow as
    // reflected.
    void Reflect(Unit* unit, float share) {
        if (unit->m_data->name == "SpikeBombUnit") return;
        HitByAttacker(unit, Truncated(unit->GetAttackPower(DamageType::Melee) * share), m_applier,
                      DamageType::Undefined, true);
    }
};

class MirrorDamage final : public MirrorDamageBase {
  public:
    EFFECT(MirrorDamage)
    void ReadValues(Values& values) override {
        values.Read("multiplier", m_multiplier);
        values.Read("procChance", m_procChance);
    }
    // One roll decides for the whole list of targets: either all are passed on or none.
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_procChance >= SeedNext().NextDouble()) Effect::Apply(from, to, targets);
    }
    void ApplyTo(Unit* unit) override {
        // Units with a non-zero m_invisible are spared here; MirrorDamagePowerStoneMultiplier
        // makes no such test.
        if (unit->m_invisible == 0) Reflect(unit, m_multiplier);
    }

  private:
    float m_multiplier = 1, m_procChance = 10000;
};

// Mirrors without a roll and whether or not the unit can be seen, with potency as the share.
class MirrorDamagePowerStoneMultiplier final : public MirrorDamageBase {
  public:
    EFFECT(MirrorDamagePowerStoneMultiplier)
    void ReadValues(Values& values) override { values.Read("potency", m_potency); }
    void ApplyTo(Unit* unit) override { Reflect(unit, m_potency); }

  private:
    float m_potency = 0;
};

/// The boss takes what its carrier survives.
class TransferDamageTakenToBoss final : public Effect {
  public:
    EFFECT(TransferDamageTakenToBoss)
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        // The callback is set up here and not in Apply, so repeated applying doesn't add further
        // ones.
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (applier)
            applier->m_callbacks.AddOnDamageCallback(
                {this, [this](float amount, DamageType) { ReceiveDamageCallback(amount); }});
    }
    // Looks for the boss early, so that the carrier has its new maximum health before the first
    // blow. If there is no boss yet, the callback tries again.
    void Apply(Vector3, Vector3, TargetList&) override { FindBoss(); }
    bool WorksOn() const override { return true; }

  private:
    void FindBoss() {
        // Does its work once: when a boss is held, neither it nor the carrier's maximum health is
        // looked at again.
        if (m_boss || !m_applier) return;
        // The qualified name is needed, since the member of the same name hides the free function
        // and would call itself.
        m_boss = Brindlemark::FindBoss();
        if (m_boss) m_applier->m_uli.maxHealth = m_boss->m_uli.maxHealth;
    }
    // The damage goes on to the boss in full, and the carrier is then filled up to its maximum.
    // With 1000 health at most and a blow of 300, the boss is dealt 300 and the carrier stands at
    // 1000 again. The filling up happens even when no boss was found.
    void ReceiveDamageCallback(float amount) {
        FindBoss();
        if (m_boss) m_boss->Damage(amount, m_applier, DamageType::Undefined);
        m_applier->m_uli.health = m_applier->m_uli.maxHealth;
    }
    void Unlink() override {
        Effect::Unlink();
        m_boss = nullptr;
    }
    Ref<Unit> m_boss;
};

/// Answers blows with an ability.
class AddOnDamageAdditionalDamageZap final : public Effect {
  public:
    EFFECT(AddOnDamageAdditionalDamageZap)
    void ReadValues(Values& values) override {
        values.Read("activatedAbilityName", m_activatedAbilityName);
        values.Read("cooldownOnActivation", m_cooldownOnActivation);
    }
    // The flag keeps a repeated Apply from registering the callback again, which would answer one
    // blow several times. If the applier has no ability of that name, the callback is registered
    // all the same but does nothing.
    void Apply(Vector3, Vector3, TargetList&) override {
        if (m_effectAppliedAlready || !m_applier || !m_target) return;
        const auto& abilities = m_applier->m_noTriggerAbilities;
        const auto ability = std::ranges::find(abilities, m_activatedAbilityName, &Ability::m_name);
        if (ability != abilities.end()) m_abilityToActivate = *ability;
        m_target->m_callbacks.AddOnDamageCallback(Callback());
        m_effectAppliedAlready = true;
    }
    void Remove(TargetList&) override {
        if (m_target) m_target->m_callbacks.RemoveAddOnDamageCallBack(Callback());
    }

  private:
    // Built in one place so that adding and removing use the same owner and the same method.
    OnDamageCallback Callback() { return {this, &AddOnDamageAdditionalDamageZap::DamagedByASource}; }
    // Only melee and ranged blows are answered, and not more often than the cooldown allows: with
    // 0.2 seconds, after an answer at 5.0 a blow at 5.1 is ignored and one at 5.3 is answered.
    void DamagedByASource(float /*amount*/, DamageType type) {
        if (type != DamageType::Melee && type != DamageType::Ranged) return;
        const double now = Main::m_resettingGameTime;
        if (!m_abilityToActivate || now < m_lastHitTime + m_cooldownOnActivation) return;
        // Set before the ability is used, so that damage which the ability itself does to this
        // unit falls within the cooldown and doesn't start another answer.
        m_lastHitTime = now;
        // The ability is aimed at the unit that was hit, not at the one that struck it.
        TargetList targets{UnitApply(m_target.Get(), Vector3(0), Vector3(0))};
        m_abilityToActivate->UseAbility(&targets);
    }
    void Unlink() override {
        Effect::Unlink();
        m_abilityToActivate = nullptr;
    }

    std::string m_activatedAbilityName;
    float m_cooldownOnActivation = 0.2f;
    double m_lastHitTime = 0;
    bool m_effectAppliedAlready = false;
    Ref<Ability> m_abilityToActivate;
};

/// Heals along a chain of allies, each of which strikes an enemy near it; the caster feeds on that.
class VoidBoundHeal final : public Damage {
  public:
    EFFECT(VoidBoundHeal)
    void ReadValues(Values& values) override {
        Damage::ReadValues(values);
        values.Read("multiplier", m_multiplier);
        values.Read("selfHeal", m_selfHeal);
        values.Read("maxChainValue", m_maxChainValue);
        values.Read("aoeRange", m_aoeRange);
        values.Read("selfHealPercentage", m_selfHealPercentage);
        values.Read("particleEffect", m_particleEffect);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!m_applier) return;
        // Worked out once for the whole chain, so the critical factor is the same for each link,
        // and only the loss per link changes the amount.
        float amount = m_applier->GetAbilityPotencyLinear() * m_multiplier * m_applier->GetCritMultiplier();
        // The chain starts at the first target that has a unit; the caster is passed over unless
        // selfHeal is set. Without such a target nothing happens.
        const auto first = std::ranges::find_if(targets, [this](const UnitApply& target) {
            return target.unit && (m_selfHeal || target.unit != m_applier);
        });
        if (first == targets.end()) return;
        Ref<Unit> unit = first->unit;
        HealLink(unit, amount, m_applier);
        using namespace CollisionLayers;
        constexpr uint32_t kPlayers =
            PlayerGroundLayer | PlayerStructureLayer | PlayerGroundStealthLayer | PlayerGroundBuffLayer;
        constexpr uint32_t kEnemies =
            EnemyGroundLayer | EnemyStructureLayer | EnemyGroundStealthLayer | EnemyGroundBuffLayer;
        // The side is told by whom the caster has as its enemy. For a caster on the other side the
        // two masks below change places.
        const bool isPlayers = m_applier->m_body.m_enemyType == CollisionType::EnemyUnit;
        // Starts at 1 because the first heal is already done. A maxChainValue of 3 gives up to
        // three heals and two strikes; 0 or 1 still gives the one heal and no strike. Those
        // already healed are not recorded, so the chain may come back to a unit.
        for (int links = 1; links < m_maxChainValue; ++links) {
            TargetList allies = UnitsAround(unit, isPlayers ? kPlayers : kEnemies);
            const auto& ignored = m_applier->m_data->ignoreUnitTags;
            // Clears out entries without a unit as well as those with a tag the caster ignores.
            // The next link is drawn from what is left, so it has a unit to heal.
            std::erase_if(allies, [&](const UnitApply& ally) {
                return !ally.unit || std::ranges::any_of(ignored, [&](const std::string& tag) {
                    return ally.unit->m_data->unitTags.contains(tag);
                });
            });
            const TargetList enemies = UnitsAround(unit, isPlayers ? kEnemies : kPlayers);
            // Comes before the check for allies, so the unit at which the chain breaks off still
            // gets its strike.
            if (!enemies.empty()) Strike(Any(enemies));
            if (allies.empty()) return;
            unit = Any(allies);
            // Only the first heal names the caster as healer; the later links name nobody.
            HealLink(unit, amount, nullptr);
        }
    }

  private:
    static constexpr int MAX_RESULT_AMOUNT = 5;
    static constexpr float HEALING_DEGRADATION_PERCENTAGE = 0.1f;

    // The cap of MAX_RESULT_AMOUNT means that the random choice is made among at most five units,
    // not among everyone in range.
    TargetList UnitsAround(Unit* unit, uint32_t mask) const {
        return AreaOfEffect::UnitsAround(unit, m_aoeRange, mask, MAX_RESULT_AMOUNT);
    }
    // The list must not be empty; both callers check that first.
    static Ref<Unit> Any(const TargetList& units) { return units[RandomIndex(units.size())].unit; }
    /// The next link gets less.
    void HealLink(Unit* unit, float& amount, Unit* healer) {
        // The amount is taken by reference and lowered for the next link by a tenth, cut to whole
        // points: 105 heals 105, then 94 (from 94.5), then 84 (from 84.6).
        unit->Heal(Truncated(amount), healer);
        if (!m_particleEffect.empty())
            ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, unit->m_TC->transform->Position());
        amount = Truncated(amount - amount * HEALING_DEGRADATION_PERCENTAGE);
    }
    // The enemy list isn't filtered as the allies are, hence the test for null. Attack power and
    // bonuses are worked out afresh for each strike.
    void Strike(Unit* enemy) {
        if (!enemy) return;
        const float common = GetCritAndAoEDamageBonusMultiplier(1);
        m_attackPower = m_applier->GetAttackPower(m_damageType);
        ApplyApplierBeforeDamageEffects(enemy);
        const float factor =
            common * FactionBonus(enemy) * MovementTypeBonus(enemy) * ModifyDamageByDamageMultipliers(enemy);
        // Hangs on the enemy just for the one Hit, so the caster feeds on the damage reported for
        // this blow. Left in place, it would also heal the caster for later blows by others.
        const OnDamageCallback feed{this, &VoidBoundHeal::SelfHealAfterAllyDealingDamage};
        enemy->m_callbacks.AddOnDamageCallback(feed);
        Hit(enemy, m_attackPower * factor);
        enemy->m_callbacks.RemoveAddOnDamageCallBack(feed);
    }
    // The percentage is a fraction: at 0.25, damage of 30 gives 7.5 and heals 7.
    void SelfHealAfterAllyDealingDamage(float damageTaken, DamageType) {
        if (m_applier) m_applier->Heal(Truncated(m_selfHealPercentage * damageTaken), nullptr);
    }

    float m_multiplier = 1;
    bool m_selfHeal = true;
    int m_maxChainValue = 0;
    float m_aoeRange = 0, m_selfHealPercentage = 0;
    std::string m_particleEffect;
};

}  // namespace

// A new effect of this file has to be entered here to be made elsewhere, as the classes are local
// to it. The table is static, so the result can refer to it after the return.
EffectMakers AreaEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddOnDamageAdditionalDamageZap>(),
        MakerOf<Effect, DamageInAreaOfEffect>(),
        MakerOf<Effect, DamageShareInAreaOfEffect>(),
        MakerOf<Effect, DistributeDamageAmongEnemies>(),
        MakerOf<Effect, MirrorDamage>(),
        MakerOf<Effect, MirrorDamagePowerStoneMultiplier>(),
        MakerOf<Effect, TransferDamageTakenToBoss>(),
        MakerOf<Effect, VoidBoundHeal>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
