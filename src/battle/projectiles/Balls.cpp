/*
 * Lets a ball roll as a physical body that pushes what it meets, applies effects on contact and
 * explodes when a fuse runs out. Init makes the body, its contact handlers and the effect lists,
 * then parks the ball; ShootProjectile undoes the parking and Disable parks it again, so one ball
 * can serve many flights. During a flight OnContact applies collision effects through Touch and
 * may ask for a blast, while Update turns the picture, watches the speed, runs the fuse and sets
 * off the blast. m_alive tells whether a flight is on; OnContact and Update do nothing without it.
 */
#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/DamageEffects.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitObjectPool.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// A ball that rolls and pushes, does something to those that it touches, and at last explodes.
class CollidingProjectile final : public Projectile {
  public:
    PROJECTILE(CollidingProjectile)
    CollidingProjectile() { m_hasHitSound = true; }
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("radius", m_radius);
        values.Read("mass", m_mass);
        values.Read("launchVelocity", m_launchVelocity);
        values.Read("fuseStartVelocity", m_fuseStartVelocity);
        values.Read("fuseTime", m_fuseTime);
        values.Read("blastOnCollide", m_doBlastOnCollide);
        values.Read("velocityDamp", m_velocityDamp);
        values.Read("enemyCollisionEffects", m_enemyCollisionEffectIDs);
        values.Read("friendlyCollisionEffects", m_friendlyCollisionEffectIDs);
        values.Read("drawShade", m_drawShade);
        values.Read("shadeAsset", m_shadeAsset);
        m_disableShadow = true;  // it takes one of the pool's
    }
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        Projectile::Init(unit, index, shootingEffect, applyingAbility);
        // A group of the ball's own, for the time after it has left the shooter's: entity index 0
        // gives 100, index 3 gives 400. Chipmunk lets shapes of one non-zero group pass through
        // each other.
        m_ownGroup = static_cast<uint32_t>(m_entity->m_index) * 100 + 100;
        ucpShapeSettings settings{.categories = CollisionLayers::ProjectileCollisionLayer,
                                  .mask = Mask(),
                                  .mass = m_mass,
                                  .friction = 1,
                                  .collisionType = OwnType()};
        if (unit) settings.group = unit->m_body.m_collisionGroup;
        m_TC->forceRotation = true;
        m_cmb = ChipmunkProS::AddDynamicBody(m_TC, {ucpCircleShape(m_radius, settings)}, m_TC);
        m_cmb->customObject = this;
        ucpBodySetLinearDamp(m_cmb->body, Vector2(m_velocityDamp));
        // Both this and Park return early without a body, so they must follow AddDynamicBody.
        ListenForContacts();
        Park();
        MakeEffects(m_enemyCollisionEffectIDs, m_enemyCollisionEffects, &m_enemyCollisionDamageEffects);
        // No damage list is given here, so damage effects for friends stay with the others and
        // apply at each contact.
        MakeEffects(m_friendlyCollisionEffectIDs, m_friendlyCollisionEffects, nullptr);
    }
    void InitTargetingEffect() override {}
    void CreateGFX() override {
        constexpr int kShadowSortingOrder = 40;
        const Quaternion towardsViewer = FromEuler({-45, 0, 0});
        Projectile::CreateGFX();
        m_projectile->p_object->SetLocalRotation(towardsViewer);
        // Takes a shadow from the pool only when it has none, so that a second call doesn't take
        // another. It hangs on m_TC and not on the picture, which Roll turns.
        if (!m_shadow) m_shadow = UnitObjectPool::Instance->GetShadowSprite();
        m_shadow->m_sortingOrder = kShadowSortingOrder;
        Engine::SceneObject* shadow = m_shadow->Owner();
        shadow->SetParent(m_TC->transform);
        shadow->SetLocalPosition({0, -m_radius, 0});
        shadow->SetLocalRotation(kNoRotation);
        shadow->SetLocalScale({2 * m_radius, 2 * m_radius, 1});
        shadow->SetActive(false);

        if (m_shade) PrefabS::RemoveComponent(m_shade);
        const Engine::ObjectTemplate* shade =
            m_drawShade ? ResourceManager::GetObjectTemplate(m_shadeAsset + "_Template") : nullptr;
        if (!shade) return;
        m_shade = PrefabS::AddComponent(m_TC, Vector3(0), shade, "Shade");
        m_shade->p_object->SetLocalRotation(towardsViewer);
        if (auto* renderer = m_shade->p_object->Find<Engine::SpriteRenderer>())
            renderer->m_sortingOrder = (m_renderer ? m_renderer->m_sortingOrder : 0) + 1;
        m_shade->p_object->SetActive(false);
    }
    ChipmunkBodyC* GetBody() override { return m_cmb; }
    /// How hard it throws what it meets: from 0.15 to 1.
    float GetVelocity() override {
        if (!m_cmb || m_launchVelocity <= 0) return 1;
        // Up to 15% of the launch velocity the answer is 0.15, from 50% on it is 1, with a
        // straight line between. Launched at 50 and now at 16.25, the share is 0.325 and the
        // answer 0.575.
        constexpr float kSlow = 0.15f, kFast = 0.5f;
        const float speed = glm::length(ucpBodyGetVel(m_cmb->body)) / m_launchVelocity;
        return kSlow + (1 - kSlow) * std::clamp((speed - kSlow) / (kFast - kSlow), 0.0f, 1.0f);
    }
    void SwitchTeam() override {
        Projectile::SwitchTeam();
        for (const Effects* effects :
             {&m_enemyCollisionEffects, &m_enemyCollisionDamageEffects, &m_friendlyCollisionEffects})
            for (const Ref<Effect>& effect : *effects)
                effect->SwitchTeam();
        // OwnType depends on m_enemy, and the handlers are registered under it, so a change of
        // team needs new ones.
        ListenForContacts();
    }
    bool CheckIfShouldAddEffect(const std::set<std::string>& affectedEffects) const override {
        return HasOneOf(m_effects, affectedEffects) || HasOneOf(m_enemyCollisionEffects, affectedEffects) ||
               HasOneOf(m_friendlyCollisionEffects, affectedEffects);
    }
    void AddEffect(const Data::EffectDataObject* effectData,
                   const std::set<std::string>& affectedEffects) override {
        for (Effects* effects : {&m_effects, &m_enemyCollisionEffects, &m_friendlyCollisionEffects,
                                 &m_enemyCollisionDamageEffects})
            if (HasOneOf(*effects, affectedEffects)) AddEffectTo(*effects, effectData);
    }

    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        m_damaged.clear();
        m_fuseGoing = m_blastOnCollide = m_hasOwnGroup = false;
        m_fuseTimer = m_fuseTime;
        // Undoes Park: without mask, categories and type the ball would roll through everybody.
        SetFilter(Mask(), CollisionLayers::ProjectileCollisionLayer, OwnType());
        // The last flight may have ended in the ball's own group. In the shooter's group it can
        // leave without bumping into the shooter.
        if (m_unit) ChipmunkProS::SetBodyShapeGroup(m_cmb, m_unit->m_body.m_collisionGroup);
        m_end = end;
        m_alive = true;
        SeedNext();
        m_start = start + startOffset;
        // Spreads the start by up to 0.1 to either side and up to 0.05 in y, before the direction
        // is worked out from it.
        m_start.x += (SharedRandom().Value() - 0.5f) * 0.2f;
        m_start.y += SharedRandom().Value() * 0.05f;
        m_lastCheckPos = m_start;
        ucpBodySetPos(m_cmb->body, m_start);
        m_projectile->p_object->SetActive(true);
        if (m_shade) m_shade->p_object->SetActive(true);
        if (m_renderer && m_unit && m_unit->m_looks.m_renderer)
            m_renderer->m_sortingOrder = m_unit->m_looks.m_renderer->m_sortingOrder;
        const float speed = m_launchVelocity * (m_unit ? m_unit->m_projectileSpeedMultiplier : 1);
        ucpBodySetVel(m_cmb->body, UnitVector(Vector2(m_end - m_start)) * speed);
        if (m_anim) m_anim->PlayAnimation();
        m_shadow->Owner()->SetActive(true);
    }
    void Update() override {
        if (!m_alive) return;
        const Vector2 velocity = ucpBodyGetVel(m_cmb->body);
        Roll(velocity);
        if (m_shade) {
            m_shade->p_object->SetRotation(FromEuler({-45, 0, 0}));
            m_shade->p_object->SetPosition(m_projectile->p_object->Position());
        }
        // A contact asked for the blast: with the timer at 0 it comes in this same tick.
        if (m_blastOnCollide) {
            m_fuseTimer = 0;
            m_fuseGoing = true;
        } else if (!m_fuseGoing) {
            // Positive once the ball is slower than m_fuseStartVelocity. With 5, a speed of 4.5
            // lights the fuse, and a speed of 3 also changes the group. This is looked at only
            // until the fuse burns, so a ball that slows gently through the limit keeps the
            // shooter's group, and speeding up again doesn't put the fuse out.
            const float tooSlow = m_fuseStartVelocity - glm::length(velocity);
            if (tooSlow >= 0) {
                m_fuseGoing = true;
                m_fuseTimer = m_fuseTime;
            }
            // From then on the ball also touches what is the shooter's own: that may be what has stopped it
            // so suddenly.
            if (tooSlow > 1 && !m_hasOwnGroup) {
                ChipmunkProS::SetBodyShapeGroup(m_cmb, m_ownGroup);
                m_hasOwnGroup = true;
            }
            return;
        }
        m_fuseTimer -= Main::m_gameDeltaTime;
        if (m_fuseTimer > 0) return;
        const Vector3 place(ucpBodyGetPos(m_cmb->body), 0);
        TargetList targets;
        ApplyEffectsTo(place, place, targets);
        // The effects may already have ended the flight; a second Disable would play the sound
        // again.
        if (m_alive) Disable(true);
    }
    void Disable(bool hide) override {
        constexpr int kIdleSortingOrder = 40;
        if (m_renderer) m_renderer->m_sortingOrder = kIdleSortingOrder;
        if (m_shadow) m_shadow->Owner()->SetActive(false);
        // Before Park, which moves the body far away from where the sound belongs.
        if (!m_hitSoundEffect.empty())
            SoundManager::PlaySingleShot("/" + m_hitSoundEffect, m_TC->transform->Position());
        m_projectile->p_object->SetActive(false);
        if (m_shade) m_shade->p_object->SetActive(false);
        Park();
        Projectile::Disable(hide);
    }
    void Destroy() override {
        if (IsRetired()) return;
        if (m_shadow) UnitObjectPool::Instance->ReturnShadow(m_shadow);
        // Cleared so that nothing here goes on using a shadow that is back in the pool.
        m_shadow = nullptr;
        for (const Effects* effects :
             {&m_enemyCollisionEffects, &m_enemyCollisionDamageEffects, &m_friendlyCollisionEffects})
            for (const Ref<Effect>& effect : *effects)
                effect->Destroy();
        Projectile::Destroy();
    }

  private:
    int OwnType() const { return m_enemy ? CollisionType::EnemyUnit : CollisionType::PlayerUnit; }
    uint32_t Mask() const {
        using namespace CollisionLayers;
        constexpr uint32_t kAny = LevelBoundsLayer | ProjectileCollisionLayer;
        return kAny | (m_enemy ? PlayerGroundLayer | PlayerStructureLayer | PlayerGroundBuffLayer
                               : EnemyGroundLayer | EnemyStructureLayer | EnemyGroundBuffLayer);
    }
    void SetFilter(uint32_t mask, uint32_t categories, int collisionType) {
        ChipmunkProS::SetBodyShapeFilter(m_cmb, mask, categories);
        ucpShapeSetCollisionType(m_cmb->shapes.front().shapePtr, collisionType);
    }
    /// Puts the ball where it meets nobody, until it is shot again.
    void Park() {
        if (!m_cmb) return;
        // Mask and categories of 0 match no layer, and the handlers are registered for OwnType,
        // not for Sensor.
        SetFilter(0, 0, CollisionType::Sensor);
        ucpBodySetVel(m_cmb->body, Vector2(0));
        ucpBodySetPos(m_cmb->body, Vector2(-9999));
    }
    void ListenForContacts() {
        if (!m_cmb) return;
        // Removes the old handlers first, or repeated calls would pile them up. Begin reports a
        // touch once, until the two part and meet again.
        ChipmunkProS::RemoveAllCollisionHandlers(m_cmb);
        for (const int type : {CollisionType::EnemyUnit, CollisionType::PlayerUnit,
                               CollisionType::EnemyStructure, CollisionType::PlayerStructure})
            ChipmunkProS::AddCollisionHandler(m_cmb, {this, &CollidingProjectile::OnContact}, OwnType(), type,
                                              {ucpCollisionPhase::Begin});
    }
    void MakeEffects(const std::vector<std::string>& ids, Effects& effects, Effects* damage) {
        for (const std::string& id : ids) {
            Effect* effect =
                Effect::GetEffect(id, "projectile " + m_name, m_unit, nullptr, nullptr, nullptr, this);
            // Damage goes to a list of its own if there is one, since Touch limits it to once per
            // unit and flight.
            const bool isDamage = damage && dynamic_cast<Brindlemark::Damage*>(effect);
            (isDamage ? *damage : effects).emplace_back(effect);
        }
        SortEffects(effects);
    }
    void OnContact(const ucpCollisionPair& pair, ucpCollisionPhase) {
        if (!m_cmb || !m_alive) return;
        // The ball can be either side of the pair.
        const int own = m_cmb->m_index;
        const ChipmunkBodyC* body = ChipmunkProS::GetBodyByIndex(
            pair.ucpComponentIndexA == own ? pair.ucpComponentIndexB : pair.ucpComponentIndexA);
        // Stays null for whatever isn't a unit; that gets no effects but can still set off the
        // blast.
        const Ref<Unit> unit = body ? Unit::From(body->customObject) : nullptr;
        if (unit && unit != m_unit) {
            // An immune enemy is ignored altogether: no effects and no blast.
            if (unit->m_enemy != m_enemy && unit->m_immuneToEnemyProjectiles) return;
            Touch(unit, Vector3(ucpBodyGetPos(m_cmb->body), 0), Vector3(ucpBodyGetPos(body->body), 0));
        }
        // Only a request: Update sets off the blast, outside the contact callback. The shooter
        // itself also counts here.
        if (m_doBlastOnCollide) m_blastOnCollide = true;
    }
    void Touch(Unit* unit, Vector3 from, Vector3 to) {
        UnitApply entry(unit, from, to);
        entry.projectile = this;
        entry.start = false;
        entry.linkCount = 0;
        TargetList targets{entry};  // the first effects may choose others for the later ones
        const auto apply = [&](const Effects& list) {
            // A copy, since an effect may change the lists while they are being walked through.
            const Effects effects = list;
            for (const Ref<Effect>& effect : effects)
                effect->Apply(from, to, targets);
        };
        if (unit->m_enemy == m_enemy) return apply(m_friendlyCollisionEffects);
        apply(m_enemyCollisionEffects);
        // insert succeeds only for a unit not yet in m_damaged, so a second touch in the same
        // flight repeats the other effects but not the damage.
        if (m_damaged.insert(unit).second) apply(m_enemyCollisionDamageEffects);
    }
    void Roll(Vector2 velocity) {
        // Sideways speed counts in full and the rest by a quarter, up to 10. Way by radius is
        // radians: at radius 1 and velocity (4, 4) the ball turns by 5 radians, about 286 degrees,
        // a second.
        const float way = std::min(std::abs(velocity.x) + 0.25f * std::abs(velocity.y), 10.0f);
        const float turn = glm::degrees(way / m_radius) * Main::m_gameDeltaTime;
        Vector3 angles = ToEuler(m_projectile->p_object->LocalRotation());
        angles.z += velocity.x < 0 ? turn : -turn;
        m_projectile->p_object->SetLocalRotation(FromEuler(angles));
    }
    void Unlink() override {
        Projectile::Unlink();
        m_enemyCollisionEffects.clear();
        m_enemyCollisionDamageEffects.clear();
        m_friendlyCollisionEffects.clear();
        m_damaged.clear();
    }

    float m_radius = 1, m_mass = 50, m_velocityDamp = 0.15f, m_launchVelocity = 50;
    float m_fuseStartVelocity = 5, m_fuseTime = 0.5f, m_fuseTimer = 0;
    // m_doBlastOnCollide is the setting; m_blastOnCollide below is the request made in the current
    // flight.
    bool m_doBlastOnCollide = false, m_drawShade = false;
    std::string m_shadeAsset;
    std::vector<std::string> m_enemyCollisionEffectIDs, m_friendlyCollisionEffectIDs;
    Effects m_enemyCollisionEffects, m_enemyCollisionDamageEffects, m_friendlyCollisionEffects;
    std::unordered_set<Ref<Unit>> m_damaged;  // in this flight
    bool m_fuseGoing = false, m_blastOnCollide = false, m_hasOwnGroup = false;
    uint32_t m_ownGroup = 0;
    Handle<ChipmunkBodyC> m_cmb;
    Handle<PrefabC> m_shade;
};

}  // namespace

ProjectileMakers RollingProjectiles() {
    static constexpr Maker<Projectile> kProjectiles[] = {MakerOf<Projectile, CollidingProjectile>()};
    return kProjectiles;
}

}  // namespace Brindlemark
