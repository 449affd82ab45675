#include "battle/abilities/Ability.h"

#include "battle/abilities/AbilityTrigger.h"
#include "battle/abilities/Chain.h"
#include "battle/abilities/Effect.h"
#include "battle/abilities/Values.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "content/SoundManager.h"
#include "data/Abilities.h"
#include "framework/Main.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

void AbilityTrigger::Apply(const TargetList& targets, DamageType damageType) const {
    const bool fires = m_any || (m_melee && damageType == DamageType::Melee) ||
                       (m_ranged && damageType == DamageType::Ranged) ||
                       (m_condition && damageType == DamageType::Condition) ||
                       (m_buff && damageType == DamageType::Buff);
    if (!fires) return;
    TargetList copy = targets;
    m_ability->UseAbility(&copy);
}

void Ability::Construct(Unit* unit, const Data::AbilityDataObject* data) {
    m_unit = unit;
    m_name = data->name;
    m_aliveThreshold = data->aliveTreshold;
    m_audioAbilitySingle = data->audioAbilitySingle;
    m_audioAbilityLoop = data->audioAbilityLoop;
    m_audioAbilitySingleGroup = data->audioAbilitySingleGroup;
    m_abilitySpeed = m_baseAbilitySpeed = data->abilitySpeed;
    m_currentCooldown = m_cooldown = m_baseCooldown = data->cooldown;
    m_animationName = data->animationName;
    m_animatedAbility = !m_animationName.empty();
    m_affectMoving = data->affectMoving;
    m_requireTarget = data->requireTarget;
    m_singleUse = data->singleUse;
    m_abilityRange = m_baseAbilityRange = static_cast<float>(data->abilityRange);
    m_onCollisionTypes = data->onCollisionTypes;
    for (const std::string& id : data->effectIds) {
        m_effects.push_back(Effect::GetEffect(id, "ability " + m_name, unit, unit, nullptr, this));
        if (unit && UnitDatabase::MakesAbilityAoE(m_effects.back()->m_type)) m_aoeAbility = true;
    }
    if (unit) {
        if (!data->triggers.empty()) ParseTriggers(data->triggers);
        if (!m_onCollisionTypes.empty()) ParseOnCollisionTypes();
    }
    if (m_aliveThreshold > 0) {
        for (const std::string* sound : {&m_audioAbilityLoop, &m_audioAbilitySingleGroup})
            if (!sound->empty()) SoundManager::SetAliveThreshold(*sound, m_aliveThreshold);
    }
    Values values(data->values);
    values.Read("checkPrevention", m_checkPrevention);
    values.Read("ignoreSpeedMultiplier", m_ignoreSpeedMultiplier);
    values.Read("checkCooldownBeforeUse", m_checkCooldownBeforeUse);
    values.Read("rangeOfThisAbilityCanBeIncreased", m_rangeOfThisAbilityCanBeIncreased);
    values.Read("rangeOfThisAbilityCanNeverBeChanged", m_rangeOfThisAbilityCanNeverBeChanged);
    values.Read("ignoreBerserkingSpeedMultiplier", m_ignoreBerserkingSpeedMultiplier);
    values.Read("minRange", m_abilityMinRange);
    values.Read("phaseHealthPercentage", m_phaseHealthPercentage);
    values.Read("associateBuff", m_associateBuff);
    values.Read("ignoreUnitTagsOnCollision", m_ignoreUnitTagsOnCollision);
    if (!values.Fault().empty()) LogOnce(LogLevel::Warning, "ability " + m_name + ": " + values.Fault());
}

void Ability::Construct(Unit* unit, float cooldown, const Data::EffectDataObject* effect) {
    m_unit = unit;
    m_cooldown = m_baseCooldown = m_currentCooldown = cooldown;
    m_effects.push_back(Effect::GetEffect(effect, unit, unit, nullptr, this));
}

void Ability::Destroy() {
    for (const Ref<Effect>& effect : m_effects)
        effect->Destroy();
    Retire();
}

void Ability::Unlink() {
    m_effects.clear();
    m_targets.clear();
    m_unit = nullptr;
}

void Ability::ParseTriggers(const std::string& triggers) {
    m_trigger = true;
    constexpr std::string_view kEvents[] = {"Hit", "Damage", "Death"};
    struct Kind {
        std::string_view word;
        bool AbilityTrigger::* flag;
    };
    constexpr Kind kKinds[] = {{"", &AbilityTrigger::m_any},
                               {"Melee", &AbilityTrigger::m_melee},
                               {"Ranged", &AbilityTrigger::m_ranged},
                               {"Condition", &AbilityTrigger::m_condition},
                               {"Buff", &AbilityTrigger::m_buff}};
    AbilityTrigger byEvent[3];
    for (const std::string& word : Split(triggers, ',')) {
        if (word == ON_START_ABILITY_TRIGGER_CONDITION_NAME) m_unit->AddStartAbility(this);
        if (word == "alwaysTick") m_unit->AddAlwaysTriggerAbility(this);
        if (word == "onHeal") m_unit->AddOnHealAbility(this);
        if (word == "noTrigger") {
            m_noTriggerUpdate = true;
            m_unit->AddNoTriggerAbility(this);
        }
        for (size_t event = 0; event < std::size(kEvents); ++event) {
            for (const Kind& kind : kKinds) {
                if (word != "on" + std::string(kind.word) + std::string(kEvents[event])) continue;
                byEvent[event].m_ability = this;
                byEvent[event].*kind.flag = true;
            }
        }
    }
    if (byEvent[0].m_ability) m_unit->AddHitAbility(byEvent[0]);
    if (byEvent[1].m_ability) m_unit->AddDamageAbility(byEvent[1]);
    if (byEvent[2].m_ability) m_unit->AddDeathAbility(byEvent[2]);
}

void Ability::ParseOnCollisionTypes() {
    if (m_onCollisionTypes.empty() || !m_unit) return;
    m_trigger = true;
    struct Kind {
        std::string_view word;
        int forPlayer, forEnemy;
    };
    using namespace CollisionType;
    constexpr Kind kKinds[] = {
        {"PlayerUnit", PlayerUnit, EnemyUnit},
        {"EnemyUnit", EnemyUnit, PlayerUnit},
        {"PlayerStructure", PlayerStructure, EnemyStructure},
        {"EnemyStructure", EnemyStructure, PlayerStructure},
        {"PlayerLevelEnd", PlayerLevelEnd, EnemyLevelEnd},
        {"EnemyLevelEnd", EnemyLevelEnd, PlayerLevelEnd},
        {"PlayerHidden", PlayerHiddenUnit, EnemyHiddenUnit},
        {"EnemyHidden", EnemyHiddenUnit, PlayerHiddenUnit},
        {"DeadUnit", DeadUnit, DeadUnit},
    };
    for (const std::string& word : m_onCollisionTypes) {
        const auto* kind = std::ranges::find(kKinds, word, &Kind::word);
        if (kind != std::end(kKinds))
            m_unit->AddCollisionHandlerAbility(this, m_unit->m_enemy ? kind->forEnemy : kind->forPlayer);
    }
}

namespace {

Chain s_uses;

bool EndsSomeTime(const ChainLink& use, const std::string& ability) {
    if (use.IsTooLong()) LogOnce(LogLevel::Error, "ability " + ability + " sets itself off without end");
    return !use.IsTooLong();
}

}  // namespace

/// What is done of winding up and cooling down stays the same share when the unit's speed changes.
void Ability::RescaleBySpeed() {
    const float multiplier =
        m_ignoreSpeedMultiplier ? 1 : m_unit->GetAbilitySpeedMultiplier(m_ignoreBerserkingSpeedMultiplier);
    const float dt = Main::m_gameDeltaTime;
    if (multiplier != m_speedMultiplier) {
        const float change = m_speedMultiplier / multiplier;
        m_speedMultiplier = multiplier;
        m_currentTime *= change;
        m_currentCooldown *= change;
    }
    m_abilitySpeed = m_baseAbilitySpeed / multiplier;  // effects change the bases, too
    m_cooldown = m_baseCooldown / multiplier;
    m_currentCooldown += dt;
    if (!m_unit->m_animatingAbility || m_inUse) return;
    m_animationLeftTimer -= dt * m_speedMultiplier;
    if (m_animationLeftTimer <= 0 && m_animatedAbility) m_unit->m_animatingAbility = false;
}

void Ability::JustUpdateCooldown() {
    const bool wasAnimating = m_unit->m_animatingAbility && !m_inUse;
    RescaleBySpeed();
    if (!wasAnimating || m_unit->m_animatingAbility || m_unit->IsStopped()) return;
    // Another one's blow is still to be seen.
    m_unit->m_animatingAbility = std::ranges::any_of(m_unit->m_abilities, [](const Ref<Ability>& other) {
        return other->m_animationPlayed || (other->m_animatedAbility && other->m_animationLeftTimer > 0);
    });
    if (m_unit->m_animatingAbility) return;
    m_unit->SetMoving(true);
    m_unit->m_animation->Play("Run", true, true);
}

void Ability::Update(TargetList* targets) {
    Unit& unit = *m_unit;
    if (unit.m_data->grb_boss && unit.m_currentBossHeart > unit.m_maxBossHeart * m_phaseHealthPercentage)
        return unit.m_abilityQueue.AbilityComplete(this, true);
    if ((m_singleUse && m_used) || m_preventAbilityFromBeingUsed)
        return unit.m_abilityQueue.AbilityComplete(this);
    RescaleBySpeed();
    if (m_affectMoving) m_blockMovement = false;
    if (unit.m_inAir) return;
    if (!CanUseAbility()) {
        SetSound(false);
        return unit.m_abilityQueue.AbilityComplete(this);
    }
    if (m_affectMoving) m_blockMovement = true;
    SetSound(true);
    if (m_currentCooldown < m_cooldown) {
        PlayIdle();
        return unit.m_abilityQueue.AbilityComplete(this);
    }
    if (m_blockedByEffect) CheckEffectBlocking();
    if (m_blockedByEffect) return unit.m_abilityQueue.AbilityComplete(this);
    UseAbility(targets);
}

void Ability::UpdateQueueAbility() {
    RescaleBySpeed();
    if (m_affectMoving) m_blockMovement = false;
    if (m_unit->m_inAir) return;
    if (!CanUseAbility()) return SetSound(false);
    if (m_affectMoving) m_blockMovement = true;
    SetSound(true);
    PlayIdle();
}

void Ability::PlayIdle() {
    Unit& unit = *m_unit;
    if (unit.m_animatingAbility || !m_animatedAbility) return;
    if (unit.m_moving && m_affectMoving) {
        unit.SetMoving(false);
        unit.m_animation->Play("ActiveIdle", true, true);
        unit.m_baseAnimationSpeed = 1;
    } else if (unit.m_cmb && unit.m_cmb->m_isKinematic && !unit.m_idling) {
        unit.SetIdling(true);
        unit.m_animation->Play("Idle", true, true);
        unit.m_baseAnimationSpeed = 1;
    } else if (unit.m_animation->HoldsLastPose()) {
        unit.m_animation->Play("ActiveIdle", true, true);
        unit.m_baseAnimationSpeed = 1;
    }
}

bool Ability::CanUseAbility() {
    if (!m_requireTarget) return !(m_singleUse && m_used);
    Unit& unit = *m_unit;
    if (!unit.m_cmb) return false;
    m_ownPos = ucpBodyGetPos(unit.m_cmb->body);
    const Vector2 way = unit.m_targetPos - m_ownPos;
    const float squared = glm::dot(way, way), reach = m_abilityRange + 0.05f;
    const bool inRange =
        unit.m_target && squared > m_abilityMinRange * m_abilityMinRange && squared <= reach * reach;
    if (!m_inUse) {
        if (!inRange) {
            m_blockMovement = false;
            return false;
        }
        if (unit.m_dead) {
            if (unit.m_target->m_dead) m_blockMovement = false;
            return false;
        }
    }
    return !(m_singleUse && m_used);
}

void Ability::CheckEffectBlocking() {
    m_blockedByEffect = std::ranges::any_of(
        m_effects, [](const Ref<Effect>& effect) { return effect->GetAbilityBlocking(); });
}

void Ability::UseAbility(TargetList* targets) {
    Unit& unit = *m_unit;
    if ((m_singleUse && m_used) || (m_checkPrevention && unit.m_preventAbilities > 0) ||
        (m_checkCooldownBeforeUse && m_currentCooldown < m_cooldown))
        return unit.m_abilityQueue.AbilityComplete(this);

    m_inUse = true;
    if (m_animatedAbility) {
        if (!m_animationPlayed) {
            unit.SetMoving(false);
            unit.SetIdling(false);
            unit.PlayAnimation(m_animationName);
            m_animationPlayed = true;
            unit.m_animatingAbility = true;
        }
        unit.m_baseAnimationSpeed = m_speedMultiplier;
    }
    if (unit.m_target) m_lastLiveTargetPos = unit.m_targetPos;
    m_currentTime += Main::m_gameDeltaTime;
    if (m_currentTime < m_abilitySpeed) return;

    m_currentTime = m_currentCooldown = 0;
    m_animationPlayed = false;
    m_used = true;
    TakeEffect(targets);
    if (!m_unit) return;  // an effect has ended the unit
    if (CanPlaySingle()) {
        SoundManager::PlaySingleShot("/" + m_audioAbilitySingle, Vector3(m_ownPos, 0));
    } else {
        AddToGroup();
    }
    AnimationPlayed();
    unit.m_abilityQueue.AbilityComplete(this);
}

void Ability::TakeEffect(TargetList* targets) {
    const ChainLink use(s_uses);
    if (m_effects.empty() || !EndsSomeTime(use, m_name)) return;
    Vector2 aim = m_lastLiveTargetPos;
    const Vector2 way = aim - m_ownPos;
    const float distance = glm::length(way);
    if (distance >= m_abilityRange && distance > 0) aim = m_ownPos + way / distance * m_abilityRange;

    // An effect may use this ability once more, so its own list is lent out.
    TargetList own = std::move(m_targets);
    own.clear();
    if (!targets) targets = &own;
    for (size_t i = 0; i < m_effects.size(); ++i) {
        if (!m_unit || !m_unit->m_cmb) break;
        const Ref<Effect> effect = m_effects[i];
        effect->Apply(Vector3(ucpBodyGetPos(m_unit->m_cmb->body), 0), Vector3(aim, 0), *targets);
    }
    own.clear();
    m_targets = std::move(own);
}

void Ability::UseAbility(Vector3 from, Vector3 to, TargetList* targets) {
    const ChainLink use(s_uses);
    if (!EndsSomeTime(use, m_name)) return;
    TargetList own;
    for (size_t i = 0; i < m_effects.size(); ++i) {
        const Ref<Effect> effect = m_effects[i];
        effect->Apply(from, to, targets ? *targets : own);
    }
}

void Ability::AbilityRemoveEffects(TargetList* targets) {
    TargetList own;
    for (size_t i = 0; i < m_effects.size(); ++i) {
        const Ref<Effect> effect = m_effects[i];
        effect->Remove(targets ? *targets : own);
    }
}

void Ability::AnimationPlayed() {
    Unit& unit = *m_unit;
    m_inUse = false;
    const Vector2 way = unit.m_targetPos - m_ownPos;
    m_blockMovement = m_affectMoving && unit.m_target && !unit.m_target->m_dead &&
                      glm::dot(way, way) < m_abilityRange * m_abilityRange;
    if (unit.m_animation->AnimationFinished()) {
        unit.m_animatingAbility = false;
    } else {
        m_animationLeftTimer = std::max(unit.m_animation->Timeleft(), 0.2f);
    }
}

void Ability::Interrupt(bool markBlocked) {
    SetSound(false);
    m_currentTime = 0;
    if (m_animationPlayed) m_unit->m_baseAnimationSpeed = 1;
    m_animationPlayed = m_inUse = m_blockMovement = false;
    m_blockedByEffect = m_blockedByEffect || markBlocked;
}

void Ability::SetSound(bool state) {
    if (m_audioAbilityLoop.empty()) return;
    Unit& unit = *m_unit;
    if (unit.m_dead == unit.m_sounds.m_inAliveLoop) {
        unit.m_sounds.m_inAliveLoop = !unit.m_dead;
        if (unit.m_sounds.m_inAliveLoop) {
            SoundManager::AddToAlive(m_audioAbilityLoop);
        } else {
            SoundManager::RemoveFromAlive(m_audioAbilityLoop);
        }
    }
    if (state == unit.m_sounds.m_inSoundLoop) return;
    unit.m_sounds.m_inSoundLoop = state;
    if (state) {
        SoundManager::AddToLoop(m_audioAbilityLoop);
    } else {
        SoundManager::RemoveFromLoop(m_audioAbilityLoop);
    }
}

bool Ability::CanPlaySingle() const {
    const std::string& crowd = m_audioAbilityLoop.empty() ? m_audioAbilitySingleGroup : m_audioAbilityLoop;
    if (!crowd.empty() && SoundManager::GetAttackingCount(crowd) > SoundManager::GetAliveTreshold(crowd))
        return false;
    return !m_audioAbilitySingle.empty();
}

void Ability::AddToGroup() {
    if (m_audioAbilityLoop.empty() && !m_audioAbilitySingleGroup.empty())
        SoundManager::AddToGroup(m_audioAbilitySingleGroup);
}

void Ability::InsertEffect(Effect* effect) {
    const auto place = std::ranges::find_if(
        m_effects, [effect](const Ref<Effect>& other) { return other->m_sortOrder >= effect->m_sortOrder; });
    m_effects.insert(place, effect);
}

void Ability::AddEffectBeside(const std::set<std::string>& types, const Data::EffectDataObject* added) {
    for (const Ref<Effect>& effect : m_effects) {
        if (types.contains(effect->m_type))
            return InsertEffect(Effect::GetEffect(added, m_unit, m_unit, nullptr, this));
        auto* launcher = dynamic_cast<ShootProjectileBase*>(effect.Get());
        if (!launcher) continue;
        if (!launcher->m_projectilePool.empty() &&
            launcher->m_projectilePool.front()->CheckIfShouldAddEffect(types))
            launcher->AddAdditionalEffect(added, types);
        return;
    }
}

}  // namespace Brindlemark
