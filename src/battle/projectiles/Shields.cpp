/*
 * Raises, moves and breaks the barriers that units carry around them. ShootProjectile starts the
 * growth and sets m_alive; Update then follows the shooter and lowers the shield when the shooter
 * dies or is kept from using abilities. Shots reach the circle shields through ValidateHit or
 * HitShieldOnPoint, and both end in Strike, which takes the health and calls Disable when it runs
 * out. Health stays in the pooled projectile after Disable, and the next raise reads it through
 * the launcher's last projectile.
 */
#include "battle/projectiles/Shields.h"

#include <cmath>

#include "base/Numbers.h"
#include "base/Random.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/modes/BattleFight.h"
#include "battle/modes/HuntManager.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"
#include "framework/TweenS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

// --- Shield

void Shield::ReadValues(Values& values) {
    Projectile::ReadValues(values);
    values.Read("range", m_range);
    m_disableShadow = true;
}

void Shield::Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) {
    Projectile::Init(unit, index, shootingEffect, applyingAbility);
    m_aoeProjectile = false;
    // Barriers of neighbours must not lie in quite the same place: their drawing order would change from
    // frame to frame.
    constexpr float kSpread = 0.01f;
    // Chosen once and kept, since Update adds the same offset to the shooter's place in each tick.
    // A random value of 0.5 gives 0.005.
    m_offset.x = SharedRandom().Value() * kSpread;
    m_offset.y = SharedRandom().Value() * kSpread;
    TransformS::SetPosition(m_TC, m_offset);
}

void Shield::CreateGFX() {
    constexpr int kBackOrder = 48, kFrontOrder = 55;
    Projectile::CreateGFX();
    Engine::SceneObject* object = m_projectile->p_object;
    object->SetLocalRotation(kNoRotation);
    // The range is a radius and the scale a width: range 3 gives 6.
    object->SetLocalScale(Vector3(2 * m_range));
    // What is sorted between 48 and 55 appears inside the barrier, in front of its back and behind
    // its bubble.
    if (m_renderer) m_renderer->m_sortingOrder = kBackOrder;
    if (Engine::SceneObject* bubble = object->FindChild("Bubble"))
        if (auto* renderer = bubble->Find<Engine::SpriteRenderer>()) renderer->m_sortingOrder = kFrontOrder;
}

void Shield::ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) {
    constexpr float kGrowth = 0.75f;  // seconds
    m_end = end;
    m_start = start + startOffset;
    m_projectile->p_object->SetActive(true);
    // A raise can come while the tween of an earlier one still runs; two would compete for the
    // scale.
    if (m_scaleTween) TweenS::RemoveComponent(m_scaleTween);
    m_scaleTween = TweenS::AddTween(m_entity, TweenStyle::ElasticOut, 0.0f, 1.0f, kGrowth, 0);
    TweenS::SetRemoveComponentAtFinish(m_scaleTween, true);
    m_alive = true;
    BlockAbility();
    if (!m_enemy) HuntManager::Report(m_unit, nullptr, Data::HuntLogicTypes::RegenerateBarrier);
}

float Shield::Size() const {
    // Without a tween the shield is fully grown. The elastic curve swings past its goal, so the
    // value can be above 1 for a moment.
    return m_scaleTween ? m_scaleTween->currentValue.x : 1;
}

void Shield::BlockAbility() {
    // Set at the raise, and again by shields that renew it in each tick in which they stand.
    if (m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;
}

bool Shield::IsShooterPrevented() const {
    // Reads m_unit unchecked, so callers test it first.
    return m_unit->m_preventAbilities > 0;
}

void Shield::Disable(bool hide) {
    m_projectile->p_object->SetActive(false);
    if (m_scaleTween) TweenS::RemoveComponent(m_scaleTween);
    // Size answers 1 from here on, until the next raise adds a new tween.
    m_scaleTween = nullptr;
    Projectile::Disable(hide);
}

// --- CircleShieldProjectile

void CircleShieldProjectile::ReadValues(Values& values) {
    Shield::ReadValues(values);
    // Kept apart because each raise overwrites m_range with the side's multiplier applied.
    // Multiplying m_range itself would add up: 2 times 1.5 is 3, and the next raise would make it
    // 4.5.
    m_originalRange = m_range;
}

void CircleShieldProjectile::Init(Unit* unit, int index, ShootProjectileBase* shootingEffect,
                                  Ability* applyingAbility) {
    Shield::Init(unit, index, shootingEffect, applyingAbility);
    // Has to follow Shield::Init, which sets this to false.
    m_aoeProjectile = true;
    if (applyingAbility) applyingAbility->m_aoeAbility = true;
    m_shieldMaxHealth = Potency();
    // With an empty mask the shape meets nothing until ShootProjectile sets the filter.
    const ucpShapeSettings settings{
        .mask = 0, .mass = 1, .collisionType = CollisionType::Sensor, .sensor = true};
    m_cmb = ChipmunkProS::AddDynamicBody(m_TC, {ucpCircleShape(m_range, settings)});
    // Leads from a body found in the physics space back to this shield.
    m_cmb->customObject = this;
}

int CircleShieldProjectile::Potency() const {
    return m_unit ? RoundToInt32(m_unit->GetAbilityPotencyExpodential()) : 0;
}

float CircleShieldProjectile::GetRangeForVisuals() const {
    if (!m_unit || !m_unit->m_sideDependantValues) return m_range;
    // Starts from the unscaled range, so the answer is right before the first raise and doesn't
    // count the multiplier twice.
    return m_originalRange * m_unit->m_sideDependantValues->m_aoeRangeMultiplier;
}

void CircleShieldProjectile::CreateGFX() {
    Shield::CreateGFX();
    Engine::SceneObject* bubble = m_projectile->p_object->FindChild("Bubble");
    m_spriteChanger = bubble ? bubble->Find<ThresholdSpriteChanger>() : nullptr;
}

void CircleShieldProjectile::ShowHealth() {
    // Health 30 of 120 gives 0.25. The check also avoids dividing by a potency of 0. The share can
    // leave the range from 0 to 1: a last blow takes it below, IncreaseHealth above.
    if (m_spriteChanger && m_shieldMaxHealth > 0)
        m_spriteChanger->SetSpriteByThreshold(static_cast<float>(m_shieldHealth) /
                                              static_cast<float>(m_shieldMaxHealth));
}

void CircleShieldProjectile::ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) {
    const bool hasSide = m_unit && m_unit->m_sideDependantValues;
    m_range = m_originalRange * (hasSide ? m_unit->m_sideDependantValues->m_aoeRangeMultiplier : 1);
    m_shieldMaxHealth = Potency();
    // A shield that was lowered before it broke comes back with the health that it had.
    const auto* last = m_shootingEffect
                           ? dynamic_cast<CircleShieldProjectile*>(m_shootingEffect->GetLastProjectile())
                           : nullptr;
    // Lowered at 40 of 100, it returns with 40; broken at -5, it starts with 100. Before the first
    // shot the launcher's last projectile is an unused one with health 0, which also gives full
    // health.
    m_shieldHealth = last && last->m_shieldHealth > 0 ? last->m_shieldHealth : m_shieldMaxHealth;
    Shield::ShootProjectile(start, end, startOffset);
    ShowHealth();
    SetFilter(true);
    // The shape was made in Init with the unscaled range, so it has to be fitted to the range of
    // this raise.
    ucpCircleShapeSetRadius(m_cmb->shapes.front().shapePtr, m_range);
}

void CircleShieldProjectile::SetFilter(bool raised) {
    using namespace CollisionLayers;
    if (!m_cmb) return;
    // No layer and no mask: a lowered shield can't be found by any query.
    if (!raised) return ChipmunkProS::SetBodyShapeFilter(m_cmb, 0, 0);
    ChipmunkProS::SetBodyShapeFilter(m_cmb, TargetingSensorLayer,
                                     m_enemy ? EnemyProjectileShieldLayer : PlayerProjectileShieldLayer);
}

void CircleShieldProjectile::SwitchTeam() {
    Shield::SwitchTeam();
    // The layer depends on m_enemy, so this comes after the base call. Passing m_alive keeps a
    // lowered shield hidden.
    SetFilter(m_alive);
}

void CircleShieldProjectile::Update() {
    if (!m_projectile->p_object->IsActive() || !m_unit) return;
    // The body moves before the check of m_alive, so a shield that is shown but not alive still
    // goes with its shooter.
    if (m_cmb) ucpBodySetPos(m_cmb->body, Vector2(m_unit->m_TC->transform->Position() + m_offset));
    m_projectile->p_object->SetLocalScale(Vector3(2 * m_range * Size()));
    if (!m_alive) return;
    if (m_unit->m_dead || m_unit->m_removed) {
        // Disable then resets the cooldown as for a broken shield, and the next raise starts with
        // full health instead of what was left.
        m_shieldHealth = 0;
        Disable(true);
    } else if (IsShooterPrevented()) {
        Drop();
    } else {
        Stand();
    }
}

void CircleShieldProjectile::Drop() {
    // The health is kept here, so with 1 or more left Disable doesn't reset the cooldown that this
    // has just ended.
    if (m_applyingAbility) m_applyingAbility->EndCooldown();
    Disable(true);
}

void CircleShieldProjectile::Disable(bool hide) {
    SetFilter(false);
    if (m_applyingAbility && m_shieldHealth < 1) m_applyingAbility->ResetCooldown();
    Shield::Disable(hide);
}

Vector3 CircleShieldProjectile::Centre() const {
    return m_TC->transform->Position();
}

Vector3 CircleShieldProjectile::Rim(Vector3 from) const {
    const Vector3 way = from - Centre();
    const float distance = glm::length(way);
    // A shot from inside has no way in through the rim, so its own place counts. This also keeps a
    // zero length from UnitVector. With range 2, a shot from 5 to the right hits 2 to the right of
    // the centre.
    if (distance * distance <= m_range * m_range - 0.1f) return from;
    return Centre() + UnitVector(way) * m_range;
}

Vector3 CircleShieldProjectile::Strike(int damage, Vector3 from, Unit* shooter) {
    m_shieldHealth -= damage;
    BattleFight::StatEntries* entries = BattleFight::StatsOf(m_enemy);
    if (m_unit && entries) UpdateBattleStatsDamageAbsorbedData(m_unit, static_cast<float>(damage), *entries);
    ShowHealth();
    const Vector3 place = Rim(from);
    ParticleEffectManager::PlayEffectAtPosition("BarrierHit", place);
    // Health is whole, so this means 0 or less. Disable reads it to choose the cooldown, which is
    // why the damage is taken off first.
    if (m_shieldHealth < 1) {
        Disable(true);
        if (m_enemy) HuntManager::Report(shooter, m_unit, Data::HuntLogicTypes::DestroyBarrier);
    }
    if (!m_enemy) HuntManager::Report(m_unit, shooter, Data::HuntLogicTypes::BlockProjectile);
    return place;
}

bool CircleShieldProjectile::ValidateHit(UnitApply& unitApply, bool changeEndWhenHit) {
    const Ref<Projectile> shot = unitApply.projectile;
    // A shot that another shield has already stopped is no longer alive and can't cost this one
    // health as well.
    if (!m_alive || !shot || shot->m_enemy == m_enemy || !shot->m_alive) return false;
    const auto isInside = [this](Vector3 place) {
        const Vector3 way = place - Centre();
        return glm::dot(way, way) <= m_range * m_range + 0.1f;
    };
    // Either end of the shot's step is enough. With range 2 the squared distance may be up to 4.1.
    if (!isInside(unitApply.from) && !isInside(unitApply.to)) return false;
    // Read before Disable gives the shot back to its launcher. A damage of 12.9 counts as 12.
    const int damage = TruncToInt32(shot->GetDamage());
    // A shot that shields don't stop flies on, but the shield still takes its damage.
    if (shot->m_allowShieldDisable) shot->Disable(true);
    const Vector3 place = Strike(damage, unitApply.from, shot->m_unit);
    if (changeEndWhenHit) unitApply.to = place;
    return true;
}

std::optional<Vector3> CircleShieldProjectile::HitShieldOnPoint(int damage, Vector3 startPosition,
                                                                Unit* shooter) {
    // None of the checks in ValidateHit are made, so the caller must already know that the shield
    // stands and is hit.
    return Strike(damage, startPosition, shooter);
}

void NonRegeneratingCircleShieldProjectile::IncreaseHealth(int increase) {
    // There is no upper limit: 100 of 100 with 50 more is 150.
    m_shieldHealth += increase;
    ShowHealth();
}

namespace {

/// A shield that is only seen. What it is said to filter, other effects of its ability do.
class FilteringCircleShieldProjectile final : public Shield {
  public:
    PROJECTILE(FilteringCircleShieldProjectile)
    void Update() override {
        if (!m_unit) return;
        // Grows with the unit's picture too: range 1.5, scale 1.2 and full size give 3.6. It has
        // no body, so no shot meets it.
        m_projectile->p_object->SetLocalScale(
            Vector3(2 * m_range * Size() * m_unit->m_looks.m_graphicalScale));
        if (!m_alive) return;
        if (m_unit->m_dead || m_unit->m_removed || IsShooterPrevented()) {
            // Death ends the cooldown here as well, while a circle shield resets it.
            if (m_applyingAbility) m_applyingAbility->EndCooldown();
            return Disable(true);
        }
        BlockAbility();
        Vector3 place = m_unit->m_TC->transform->Position() + m_offset;
        // Lifts the barrier with the unit's picture; heights are negative upwards.
        if (m_unit->m_graphicsTransformC)
            place.z += m_unit->m_graphicsTransformC->transform->LocalPosition().z;
        TransformS::SetGlobalPosition(m_TC, place);
    }
};

}  // namespace

ProjectileMakers ShieldProjectiles() {
    // A new shield class has to be entered here before data can name it.
    static constexpr Maker<Projectile> kProjectiles[] = {
        MakerOf<Projectile, CircleShieldProjectile>(),
        MakerOf<Projectile, FilteringCircleShieldProjectile>(),
        MakerOf<Projectile, NonRegeneratingCircleShieldProjectile>(),
    };
    return kProjectiles;
}

}  // namespace Brindlemark
