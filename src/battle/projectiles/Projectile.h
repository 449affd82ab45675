#pragma once

#include <set>
#include <unordered_set>

#include "battle/abilities/UnitApply.h"
#include "battle/abilities/Values.h"
#include "battle/units/UnitBase.h"

class PrefabC;
class SingleSpriteAnimation;
class TweenC;
namespace Engine {
class SpriteRenderer;
class TrailRenderer;
}  // namespace Engine

namespace Brindlemark {

class Ability;
class Damage;
class Effect;
class ShootProjectileBase;
class TargetEffect;

namespace Data {
class EffectDataObject;
class ProjectileDataObject;
}  // namespace Data

/// What units shoot or throw. Each launcher keeps a pool of them, so none is made while a battle runs unless
/// the pool has to grow. Data names the kind.
class Projectile : public UnitBase {
  public:
    TYPE_NAME(Projectile)
    static Projectile* GetProjectile(Unit* unit, const Data::ProjectileDataObject* data, int index,
                                     ShootProjectileBase* shootingEffect, Ability* applyingAbility);

    void ParseData(const Data::ProjectileDataObject* data);
    virtual void ReadValues(Values& values);
    virtual void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility);
    virtual float GetRangeForVisuals() const { return m_range; }
    virtual void CreateGFX();
    virtual bool CheckIfShouldAddEffect(const std::set<std::string>& affectedEffects) const;
    virtual void AddEffect(const Data::EffectDataObject* effectData);
    /// Once per tick, whether it flies or not.
    virtual void Update() {}
    virtual void InitTargetingEffect();
    virtual Projectile* GetCopy() const { return New<Projectile>(*this); }
    virtual void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset);
    /// Ends the flight.
    virtual void Disable(bool hide);
    /// Which targets it can hit at these heights, which are negative upwards.
    virtual void SetLayers(float newZ, float oldZ);
    virtual float GetDamage() const;
    /// Asked of what stands in another's way; false lets that pass.
    virtual bool ValidateHit(UnitApply& unitApply, bool changeEndWhenHit) { return true; }
    /// New targets while it flies.
    virtual void ApplyEffects(const TargetList* targets) {}
    virtual bool GetAbilityBlocking() const { return false; }

    void SwitchTeam() override;
    void Destroy() override;
    void PauseUnitBehaviour();
    void ContinueUnitBehaviour() { m_alive = m_wasAlive; }

    std::string m_name, m_type;
    Ref<const Data::ProjectileDataObject> m_data;
    Ref<Unit> m_unit;  ///< who shot it
    Ref<Ability> m_applyingAbility;
    Vector3 m_start{0}, m_end{0};
    float m_projectileSpeed = 0, m_highPoint = 0;
    float m_flightDistance = 0, m_currentDistance = 0;
    int HIT_TICKS = 5;  ///< between two looks for targets
    int m_curTick = 3;
    Vector3 m_lastCheckPos{0};
    Ref<TargetEffect> m_targetingEffect;
    std::vector<Ref<Effect>> m_effects;
    bool m_alive = false, m_wasAlive = false;
    std::string m_targetMask = "EnemyAllGround,EnemyStructure,EnemyProjectileShield";
    std::string m_airTargetMask = "EnemyProjectileShield";
    float m_range = 0;
    Delegate<void()> m_lateDisableAction;
    Ref<Unit> m_directTarget;
    Ref<ShootProjectileBase> m_shootingEffect;
    Ref<Brindlemark::Damage> m_damageEffect;
    bool m_allowShieldDisable = true;
    bool m_aoeProjectile = false;
    int m_index = -1;  ///< in its launcher's pool

  protected:
    void Unlink() override;

    std::vector<Handle<Engine::TrailRenderer>> m_trailRenderers;
    Handle<SingleSpriteAnimation> m_anim;
    float m_zRot = 0;
    std::string m_constantParticleEffect, m_constantParticleEffectTwo, m_hitParticleEffect, m_hitParticleEffectTwo,
        m_hitSoundEffect;
    bool m_hideImmediate = false, m_rotateProjectile = false, m_noRotation = false, m_disableShadow = false;
    std::string m_ignoreMonsterHunter = "true";
    Handle<PrefabC> m_projectile, m_shadowPrefab;
    Handle<TweenC> m_fadeTween;
    Handle<Engine::SpriteRenderer> m_renderer, m_shadow;
    Handle<TransformC> m_shadowTC;
};

/// Those that fly.
class ProjectileManager {
  public:
    static void Init() { m_liveProjectiles.clear(); }
    static void AddLiveProjectile(Projectile* p) { m_liveProjectiles.insert(p); }
    static void RemoveLiveProjectile(Projectile* p) { m_liveProjectiles.erase(p); }
    static inline std::unordered_set<Projectile*> m_liveProjectiles;
};

}  // namespace Brindlemark
