/*
 * Builds a unit's abilities from its data, sorts them by what sets them off and runs them.
 * GetAbilities() creates them in m_abilities and derives the ranges that the unit works with.
 * TriggerAbilities() then updates that list, while collision abilities wait in a map by collision
 * type until CollisionHandler() looks them up. Both hold back while m_preventAbilities is above
 * zero. If the unit takes turns, m_abilityQueue decides which of the abilities without a trigger
 * may act.
 */
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Abilities.h"
#include "framework/Main.h"

namespace Brindlemark {

// Answers the shortest speed plus cooldown among the abilities with affectMoving, starting from
// 99: a speed of 0.5 and a cooldown of 1.5 give 2. The two range fields start at 999999 so that a
// real range is smaller and replaces it.
float Unit::GetAbilities() {
    m_baseAbilityRange = m_effectRange = 999999;
    m_projectileRange = 0;
    float shortestUse = 99;
    bool rangeIsSettled = false, hasAura = false;
    for (const std::string& name : m_data->abilities) {
        const Data::AbilityDataObject* data = UnitDatabase::GetAbilityData(name);
        if (!data) {
            LogOnce(LogLevel::Warning, "unit " + m_data->name + " has an unknown ability: " + name);
            continue;
        }
        auto* ability = New<Ability>(this, data);
        m_abilities.push_back(ability);
        const auto& steady = m_data->ignoreSpeedAbilities;
        if (std::ranges::find(steady, name) != steady.end()) ability->m_ignoreSpeedMultiplier = true;

        const float range = static_cast<float>(data->abilityRange);
        // An affectMoving ability settles the base range, and the last such one wins. Until then
        // the smallest range counts, start abilities aside. Ranges of 5 and 3 give 3, an
        // affectMoving one of 8 then makes it 8, and a plain 2 after that changes nothing.
        if (data->affectMoving) {
            m_baseAbilityRange = range;
            rangeIsSettled = true;
            shortestUse = std::min(shortestUse, ability->m_baseAbilitySpeed + ability->m_baseCooldown);
        } else if (!rangeIsSettled && range < m_baseAbilityRange &&
                   data->triggers != Ability::ON_START_ABILITY_TRIGGER_CONDITION_NAME) {
            m_baseAbilityRange = range;
        }

        for (const Ref<Effect>& effect : ability->m_effects) {
            if (const auto* target = dynamic_cast<TargetEffect*>(effect.Get())) {
                const std::string& rangeAbility = m_data->effectRangeAbilityName;
                // Without a named ability the target effects of all abilities compete for the
                // smallest range; with a name, only those of that ability do.
                if (rangeAbility.empty() || rangeAbility == name)
                    m_effectRange = std::min(m_effectRange, target->m_range);
                // The first target effect of the named ability sets the scale; hasAura keeps later
                // ones from replacing it.
                if (!hasAura && !m_data->auraAbilityName.empty() && m_data->auraAbilityName == name) {
                    m_auraScale = target->m_range;
                    hasAura = true;
                }
            } else if (const auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get())) {
                if (launcher->m_markAsRanged && !launcher->m_projectilePool.empty()) {
                    // The last ranged launcher in the order of the data decides, as each
                    // overwrites the one before.
                    m_projectileRange = launcher->m_projectilePool[0]->GetRangeForVisuals();
                    m_targetFarthestPointOnTargetUnits = true;
                }
                if (!ability->m_rangeOfThisAbilityCanNeverBeChanged)
                    ability->m_rangeOfThisAbilityCanBeIncreased = true;
            }
            // Asked inside the effect loop, so an ability without effects does not make the unit
            // ranged.
            if (ability->m_rangeOfThisAbilityCanBeIncreased &&
                !ability->m_rangeOfThisAbilityCanNeverBeChanged)
                m_isRangedUnit = true;
        }
    }
    return shortestUse;
}

int Unit::RemoveAbility(std::string_view abilityName, bool withTriggers) {
    const auto hasName = [&](const Ref<Ability>& ability) { return ability->m_name == abilityName; };
    // The copies come first: they keep the abilities alive once the lists drop them, and with them
    // a name that abilityName may merely view.
    std::ranges::copy_if(m_abilities, std::back_inserter(m_removedAbilities), hasName);
    const auto removed = std::erase_if(m_abilities, hasName);
    // The trigger lists still hold the ability in this case. The count is that of m_abilities
    // either way.
    if (!withTriggers) return static_cast<int>(removed);
    for (auto* abilities :
         {&m_onStartAbilities, &m_alwaysTickAbilities, &m_noTriggerAbilities, &m_onHealAbilities})
        std::erase_if(*abilities, hasName);
    for (auto* triggers : {&m_onDeathAbilities, &m_onDamageAbilities})
        std::erase_if(*triggers, [&](const AbilityTrigger& trigger) { return hasName(trigger.m_ability); });
    return static_cast<int>(removed);
}

void Unit::AddStartAbility(Ability* ability) {
    m_onStartAbilities.push_back(ability);
}
void Unit::AddAlwaysTriggerAbility(Ability* ability) {
    m_alwaysTickAbilities.push_back(ability);
}
void Unit::AddNoTriggerAbility(Ability* ability) {
    m_noTriggerAbilities.push_back(ability);
}
void Unit::AddOnHealAbility(Ability* ability) {
    m_onHealAbilities.push_back(ability);
}

void Unit::AddCollisionHandlerAbility(Ability* ability, int collisionType) {
    auto& abilities = m_onCollisionAbilities[collisionType];
    // An empty list means that the type is new, so abilities that share a type also share one
    // handler. Without a body there is nothing to attach it to, and only the type is noted.
    if (abilities.empty()) {
        if (m_cmb) {
            RegisterCollisionHandler(collisionType);
        } else {
            m_lateCreateCollisionHandlers.push_back(collisionType);
        }
    }
    abilities.push_back(ability);
}

// Both phases arrive at CollisionHandler(). m_ownType is read at this moment, so
// SetCollisionTypes() has to run before.
void Unit::RegisterCollisionHandler(int collisionType) {
    ChipmunkProS::AddCollisionHandler(m_cmb, {this, &Unit::CollisionHandler}, m_body.m_ownType, collisionType,
                                      {ucpCollisionPhase::Begin, ucpCollisionPhase::Separate});
}

bool Unit::CollisionTypeForLateTrigger(int collisionType) {
    return collisionType == CollisionType::PlayerStructure ||
           collisionType == CollisionType::EnemyStructure || collisionType == CollisionType::PlayerLevelEnd ||
           collisionType == CollisionType::EnemyLevelEnd;
}

bool Unit::IsIgnoredOnCollision(const Ability& ability, const Unit* other) {
    // A contact without a unit has no tags to compare, so it is never ignored.
    if (!other) return false;
    return std::ranges::any_of(ability.m_ignoreUnitTagsOnCollision,
                               [&](const std::string& tag) { return other->m_data->unitTags.contains(tag); });
}

void Unit::CollisionHandler(const ucpCollisionPair& pair, ucpCollisionPhase phase) {
    if (m_removed || !m_cmb || m_dead || !m_started) return;
    const bool isFirst = pair.typeA == m_body.m_ownType;
    const int otherType = isFirst ? pair.typeB : pair.typeA;
    ChipmunkBodyC* bodyA = ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexA);
    // This unit's body may stand first or second in the pair; the other one is whichever is not
    // m_cmb.
    ChipmunkBodyC* otherBody = bodyA == m_cmb ? ChipmunkProS::GetBodyByIndex(pair.ucpComponentIndexB) : bodyA;
    Unit* other = otherBody ? From(otherBody->customObject) : nullptr;

    if (m_preventAbilities > 0) {
        // Just the type is kept here, not the unit that was touched.
        if (phase == ucpCollisionPhase::Begin && CollisionTypeForLateTrigger(otherType))
            m_lateCollisionTriggers.insert(otherType);
        return;
    }
    const auto found = m_onCollisionAbilities.find(otherType);
    if (found == m_onCollisionAbilities.end()) return;
    TargetList targets;
    // With no unit, or one already removed, the list stays empty and the abilities get null
    // instead of targets.
    if (other && !other->m_removed)
        targets.emplace_back(other, m_TC->transform->Position(), other->m_TC->transform->Position());
    // The abilities may change the lists: they can switch the unit's side.
    const std::vector<Ref<Ability>> abilities = found->second;
    for (const Ref<Ability>& ability : abilities) {
        if (IsIgnoredOnCollision(*ability, other)) continue;
        if (phase == ucpCollisionPhase::Begin) {
            ability->UseAbility(targets.empty() ? nullptr : &targets);
        } else {
            ability->AbilityRemoveEffects(targets.empty() ? nullptr : &targets);
        }
    }
}

void Unit::InterruptAbilities(Ability* exception, bool markBlocked) {
    // Going by index and asking size() anew keeps the loop valid even if an interrupted ability
    // changes the list. A null exception spares none.
    for (size_t i = 0; i < m_abilities.size(); ++i)
        if (m_abilities[i] != exception) m_abilities[i]->Interrupt(markBlocked);
    m_baseAnimationSpeed = 1;
}

void Unit::InterruptAbilityByName(std::string_view abilityName) {
    for (const Ref<Ability>& ability : m_abilities)
        if (ability->m_name == abilityName) ability->Interrupt(true);
}

void Unit::UnInterruptAbilityByName(std::string_view abilityName) {
    for (const Ref<Ability>& ability : m_abilities)
        if (ability->m_name == abilityName) ability->m_blockedByEffect = false;
}

bool Unit::HasAbility(std::string_view abilityName) const {
    return std::ranges::any_of(m_abilities, [&](const Ref<Ability>& a) { return a->m_name == abilityName; });
}

void Unit::TriggerAbilities() {
    if (m_preventAbilities > 0) return;
    // Comes after the check above, so the pause between turns does not run down while abilities
    // are prevented.
    if (m_takesTurns && m_abilityQueue.Pauses(Main::m_gameDeltaTime)) return;
    for (size_t i = 0; i < m_abilities.size() && !m_removed; ++i) {
        // This reference keeps the ability alive should its own update take it off the list.
        const Ref<Ability> ability = m_abilities[i];
        // Abilities with a trigger at most cool down here. Among the others, a unit that takes
        // turns gives the full Update() just to the one whose turn it is.
        if (ability->m_trigger) {
            if (!ability->m_noTriggerUpdate) ability->JustUpdateCooldown();
        } else if (m_takesTurns && !m_abilityQueue.HasTurn(ability)) {
            ability->UpdateQueueAbility();
        } else {
            ability->Update();
        }
    }
}

}  // namespace Brindlemark
