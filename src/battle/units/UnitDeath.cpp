#include "base/Numbers.h"
#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntDeeds.h"
#include "battle/modes/HuntManager.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/BattleTweenProcessor.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/HealthBar.h"
#include "battle/units/StaggeredRanks.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "battle/units/UnitQuestions.h"
#include "battle/units/UnitStatistics.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "engine/Renderer.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

namespace {

constexpr int kCorpseSortingOrder = 45;

void PlayDeathSound(const Unit& unit) {
    if (unit.m_sounds.m_deathSound.empty() || !unit.m_battleState) return;
    const int living = unit.m_battleState->m_enemyUnitCount + unit.m_battleState->m_ownUnitCount;
    SoundManager::PlaySingleShotWithParameter("/" + unit.m_sounds.m_deathSound,
                                              unit.m_TC->transform->Position(), "UnitAmount",
                                              static_cast<float>(living) / 320);
}

void ShowExtraPrefabs(const Unit& unit, bool shown) {
    for (const Handle<PrefabC>& extra : unit.m_looks.m_extraPrefabs)
        if (extra && extra->p_object) extra->p_object->SetActive(shown);
}

/// What it does, and what others do to it, ends with it.
void EndDeeds(Unit& unit) {
    unit.m_buffManager->RemoveAllBuffs();
    unit.m_sounds.RemoveFromBattle();
    unit.m_looks.RemoveIdleEffect();
    unit.InterruptAbilities(nullptr, false);
    if (unit.m_healthBar) unit.m_healthBar->SetVisible(false);
    if (unit.m_parent) unit.m_parent->RecalculateFormation();
    if (unit.m_indicators) unit.m_indicators->DestroyAllIndicators();
}

/// Lets a unit that dies in the air fall like one that was thrown. The end of its leap would have it stand
/// again.
void DropFromAir(Unit& unit) {
    const bool isAbove = unit.m_graphicsTransformC->transform->LocalPosition().z < 0;
    if (unit.m_locomotionState == UnitLocomotionState::Knocked) return;
    if (!isAbove && unit.m_locomotionState != UnitLocomotionState::Jumping) return;
    unit.m_locomotionState = UnitLocomotionState::Knocked;
    unit.m_knockVel = 0;
    unit.m_knockVelocity = Vector2(0);
}

/// Nobody controls the dead.
void ComeHome(Unit& unit) {
    if (!unit.m_teamSwitched) return;
    unit.SwitchTeam();
    unit.m_teamSwitched = false;
}

void LoseFromSide(const Unit& unit) {
    if (unit.m_data->doNotCountTowardsWinCondition || !unit.m_battleState) return;
    --(unit.m_enemy ? unit.m_battleState->m_enemyUnitCount : unit.m_battleState->m_ownUnitCount);
}

void CountEnemyDeath(const Unit& unit) {
    if (!unit.m_enemy || !unit.m_battleState) return;
    ++unit.m_battleState->m_amountOfEnemyUnitsThatHaveDied;
    if (unit.m_battleState->CountsForQuests()) unit.m_battleState->ProgressKillQuests(unit.m_data->name);
}

bool AvoidsDeath(Unit* unit) {
    bool avoids = false;
    VisitEach(unit->m_callbacks.m_checkBeforeDeathIfActuallyDiedCallback,
              [&](const CheckBeforeDeathIfActuallyDiedCallback& asked) { avoids = avoids || asked(unit); });
    return avoids;
}

void UseDeathAbilities(Unit* unit, Unit* killer, DamageType type) {
    if (unit->m_onDeathAbilities.empty()) return;
    TargetList targets;
    if (killer)
        targets.emplace_back(killer, unit->m_TC->transform->Position(), killer->m_TC->transform->Position());
    VisitEach(unit->m_onDeathAbilities, [&](const AbilityTrigger& trigger) { trigger.Apply(targets, type); });
}

}  // namespace

void Unit::Die(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage,
               bool allowAvoidingDeath) {
    if (m_data->boss || m_dead || m_removed) return;
    if (m_data->immortal) {
        if (allowAvoidingDeath) AvoidsDeath(this);
        m_buffManager->RemoveAllBuffs();
        UseDeathAbilities(this, killer, damageType);
        m_whiteFlashTweenT = 0;
        m_fillColor.r = 0;
        m_animation->SetColor(m_fillColor);
    } else {
        if (allowAvoidingDeath && AvoidsDeath(this)) return;
        DieForGood(killer, damageType, isInstaKill, isReflectDamage);
    }

    if (m_callbacks.m_onDeathCleanUpAction) m_callbacks.m_onDeathCleanUpAction();
    if (!killer) return;
    CallEach<Walk::FromLast>(killer->m_callbacks.m_unitOnKillCallback, killer, this);
}

void Unit::DieForGood(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage) {
    CallEach<Walk::FromLast>(m_callbacks.m_beforeDeathCallback, this);
    m_uli.health = 0;
    LoseFromSide(*this);
    CountEnemyDeath(*this);
    if (m_enemy && m_battleState) RegisterKillTriggers(this, killer, isInstaKill, isReflectDamage);
    PlayDeathSound(*this);
    m_looks.m_graphicalScale = 1;
    BattleTweenProcessor::RemoveAllTweensRelatedToUnit(this);
    SetMoving(false);
    m_flying = false;
    m_dead = true;
    DropFromAir(*this);

    BattleFight::StatEntries* entries = BattleFight::StatsOf(!m_enemy);
    if (entries && killer && killer != this) UpdateBattleStatsKillCountsData(killer, *entries);
    const std::string& effect = IsEthereal(this) ? ETHEREAL_FACTION_DEATH_PARTICLE_NAME : m_data->deathEffect;
    if (!effect.empty())
        ParticleEffectManager::PlayEffectAtPosition(effect, m_graphicsTransformC->transform->Position());

    EndDeeds(*this);
    UseDeathAbilities(this, killer, damageType);

    const bool leavesCorpse = !m_disableCorpseSpawn && !IsEthereal(this);
    if (!m_animation->HasAnimation("Die")) return Kill(leavesCorpse);
    m_animation->StopOverrideAnimation();
    m_body.UpdateCollisionShapeFilter(true);
    m_animation->SetColor(kBlack);
    m_animation->SetAnimationEndEvent(
        "Die", {this, leavesCorpse ? &Unit::KillWithCorpse : &Unit::KillWithoutCorpse});
    m_animation->Play("Die", false);
}

void Unit::Kill(bool spawnCorpseIfPossible) {
    if (m_removed) return;
    ComeHome(*this);
    m_animation->Disable();
    m_animation->Hide();
    if (m_data->deathGfx.empty()) m_looks.HideShadow();
    ShowExtraPrefabs(*this, false);
    if (m_looks.m_renderer) m_looks.m_renderer->m_sortingOrder = kCorpseSortingOrder;
    if (m_corpse && spawnCorpseIfPossible) {
        SpawnCorpse();
        m_body.SetCollisionType(CollisionType::DeadUnit);
        m_body.UpdateCollisionShapeFilter(false);
    } else {
        m_body.SetCollisionType(CollisionType::Sensor);
        m_body.SetMainShapeFilter(CollisionMasks::LevelBoundsMask, 0);
        m_looks.ReturnShadow();
    }
    CallEach(m_callbacks.m_afterDeathCallback, this);
}

void Unit::SpawnCorpse() {
    m_body.CreateCorpse();
    if (m_removed) return;

    m_corpse->p_object->SetActive(true);
    m_corpseIsActive = true;
    m_rollableCorpse = m_animation->GetCorpse(m_corpse, m_data->deathGfx, m_flipped);
    const Color color = m_enemy ? Color{1, 0.8117647f, 0.7647059f, 1} : Color{0.654902f, 0.8705882f, 1, 1};
    m_animation->SetColor(color);
    BattleTweenProcessor::AddRemainsTween(this, color);
    ShowAside(*this, 0);
    m_skullTC->forceRotation = false;
    TransformS::SetScale(m_skullTC, Vector3(m_data->deathScale, m_data->deathScale, 0));
    ChipmunkProWrapper::ucpCircleShapeSetRadius(m_cmb->shapes.front().shapePtr,
                                                m_data->colliderSizeWidth / 3.35f);
    ChipmunkProWrapper::ucpBodySetMass(m_cmb->body, 5);

    if (!m_looks.m_shadow) {
        const Vector3 scale = m_graphicsTransformC->transform->LocalScale();
        m_looks.CreateShadow(scale.x, scale.y, Vector3(0), m_TC);
    }
    Engine::SpriteRenderer& shadow = *m_looks.m_shadow;
    const Engine::SpriteRenderer* remains = m_animation->m_deathSprite;
    float scale = m_data->deathScale;
    if (m_rollableCorpse) {
        m_skullOffset = Vector3(0, remains ? remains->WorldBounds().Extents().y : 0, 0);
        scale = std::min(scale, 1.0f);
    } else if (remains) {
        shadow.m_sprite = remains->m_sprite;
        shadow.m_color = {0.3490196f, 0.3490196f, 0.3490196f, 1};
    }
    shadow.Owner()->SetLocalScale({m_animation->m_flipped ? -scale : scale, scale, 0});
    shadow.m_color.a = m_rollableCorpse ? 0.65f : 0.425f;
    PlaceSkull();

    if (m_data->useDieAnimation) return;
    m_locomotionState = UnitLocomotionState::Knocked;
    m_knockVel += MAX_KNOCK_VELOCITY;
    ChipmunkProWrapper::ucpBodyApplyImpulseAtWorldPoint(m_cmb->body,
                                                        SharedRandom().InsideUnitCircle() * 30.0f,
                                                        ChipmunkProWrapper::ucpBodyGetPos(m_cmb->body));
}

void Unit::Resurrect(Unit* applier, float healthPercentage) {
    if (!m_dead || m_petrified || m_removed) return;
    ComeHome(*this);
    m_dead = m_inAir = m_flying = false;
    m_knockVel = 0;
    m_knockVelocity = Vector2(0);
    if (!IsStopped()) SetMoving(true);
    m_sounds.AddToBattle();
    m_locomotionState = UnitLocomotionState::Normal;
    if (m_parent) m_parent->RecalculateFormation();
    m_body.RemoveBody();
    m_cmb = nullptr;
    m_corpseIsActive = false;
    CreatePhysics();
    m_body.SetCollisionType(m_body.m_ownType);
    m_body.UpdateCollisionShapeFilter(false);

    const int health = std::max(1, RoundToInt32(m_uli.maxHealth * healthPercentage));
    m_uli.health = static_cast<float>(health);
    SetHeight(0);
    if (m_healthBar) m_healthBar->SetToValue(health);
    if (m_looks.m_shadow) {
        m_looks.ReturnShadow();
        if (!m_data->unitTags.contains("disableShadow"))
            m_looks.CreateShadow(m_data->colliderSizeWidth * 1.5f, m_data->colliderSizeWidth, Vector3(0),
                                 m_TC);
    }
    m_onCollisionAbilities.clear();
    for (const Ref<Ability>& ability : m_abilities) {
        ability->m_used = false;
        ability->ParseOnCollisionTypes();
    }
    if (!m_enemy) HuntManager::Report(applier, this, Data::HuntLogicTypes::Resurrect);
    m_colors.SetResurrectColorFlash();
    if (m_looks.m_renderer) m_looks.m_renderer->m_sortingOrder = m_data->sortingOrder;
    if (m_corpse) m_corpse->p_object->SetActive(false);
    m_animation->Enable();
    m_animation->Show();
    PlayRunAnim();
    ShowExtraPrefabs(*this, true);
    m_animatingAbility = false;
    for (const Ref<Ability>& ability : m_abilities)
        ability->m_currentCooldown = ability->m_cooldown;
    m_fillColor = {0, 0, UnitColors::RESURRECT_COLOR_INTENSITY, m_fillColor.a};  // ghosts stay faded
    m_animation->SetColor(m_fillColor);
    CallEach<Walk::FromLast>(m_callbacks.m_onHealCallback, m_uli.health);
}

void Unit::ConsumeAliveUnit(Unit* applier) {
    if (m_dead || m_removed) return;
    LoseFromSide(*this);
    if (m_enemy && !m_data->doNotCountTowardsWinCondition) {
        for (const auto deed : {Data::HuntLogicTypes::Devour, Data::HuntLogicTypes::Kill})
            HuntManager::Report(applier, this, deed);
    }
    CountEnemyDeath(*this);
    PlayDeathSound(*this);
    m_uli.health = 0;
    SetMoving(false);
    m_dead = true;
    m_flying = false;
    EndDeeds(*this);
    if (m_looks.m_prefab) ParticleEffectManager::RemoveAllEffectsFromObject(m_looks.m_prefab->p_object);
    m_animation->Disable();
    m_animation->Hide();
    for (const Handle<PrefabC>& extra : m_looks.m_extraPrefabs)
        PrefabS::RemoveComponent(extra);
    m_looks.m_extraPrefabs.clear();
    if (m_looks.m_renderer) m_looks.m_renderer->m_sortingOrder = kCorpseSortingOrder;
    Disable();
    if (m_callbacks.m_onDeathCleanUpAction) m_callbacks.m_onDeathCleanUpAction();
}

void Unit::Disable() {
    m_looks.HideShadow();
    if (m_corpse) m_corpse->p_object->SetActive(false);
    m_corpseIsActive = false;
    m_body.RemoveBody();
    m_cmb = nullptr;
    m_removed = true;
}

void Unit::EmergencyKill() {
    if (m_dead) return;
    m_battleEnded = true;
    Die(nullptr, DamageType::Undefined, true, false, true);
}

}  // namespace Brindlemark
