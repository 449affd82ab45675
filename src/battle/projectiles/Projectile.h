#pragma once

#include <optional>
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
/// the pool has to grow. Data names the kind, which is a class in the table of its source file.
class Projectile : public UnitBase {
  public:
    TYPE_NAME(Projectile)
    /// One for the launcher's pool. Where its kind is unknown, the log says so and it does nothing.
    static Projectile* GetProjectile(Unit* unit, const Data::ProjectileDataObject* data, int index,
                                     ShootProjectileBase* shootingEffect, Ability* applyingAbility);

    void ParseData(const Data::ProjectileDataObject* data);
    virtual void ReadValues(Values& values);
    virtual void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility);
    virtual float GetRangeForVisuals() const { return m_range; }
    /// Makes its picture; anew when the shooter looks different.
    virtual void CreateGFX();
    /// Whether one of its effects is of one of those types.
    virtual bool CheckIfShouldAddEffect(const std::set<std::string>& affectedEffects) const;
    /// Adds an effect beside each of these types.
    virtual void AddEffect(const Data::EffectDataObject* effectData,
                           const std::set<std::string>& affectedEffects);
    /// Once per tick, whether it flies or not.
    virtual void Update() {}
    virtual void InitTargetingEffect();
    virtual Projectile* GetCopy() const { return New<Projectile>(*this); }
    virtual void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) { Disable(true); }
    /// Ends the flight: the launcher has it back.
    virtual void Disable(bool hide);
    virtual float GetDamage() const;
    /// Asked of a projectile, such as a shield, that stands in the way of another; false lets that one pass.
    virtual bool ValidateHit(UnitApply& unitApply, bool changeEndWhenHit) { return true; }
    /// A blow that comes from there strikes this shield. Answers where; none for all that is no shield.
    virtual std::optional<Vector3> HitShieldOnPoint(int damage, Vector3 startPosition, Unit* shooter) {
        return std::nullopt;
    }
    /// Gives a projectile that stays on its targets new ones; null keeps those that it has.
    virtual void ApplyEffects(const TargetList* targets) {}
    virtual bool GetAbilityBlocking() const { return false; }
    /// What its effects give lasts as long as it stays on its targets. Others never take anything back.
    virtual bool TakesEffectsBack() const { return false; }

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
    float m_flightDistance = 0;
    float m_currentDistance = 0;  ///< one tick's step below 0 at first
    Vector3 m_lastCheckPos{0};
    Ref<TargetEffect> m_targetingEffect;
    std::vector<Ref<Effect>> m_effects;
    bool m_alive = false;  ///< in flight
    float m_range = 0;
    Delegate<void()> m_lateDisableAction;  ///< once, when the flight ends
    Ref<Unit> m_directTarget;
    Ref<ShootProjectileBase> m_shootingEffect;
    Ref<Brindlemark::Damage> m_damageEffect;
    bool m_allowShieldDisable = true;  ///< a shield that stops it ends its flight
    bool m_aoeProjectile = false;
    int m_index = -1;  ///< in its launcher's pool

  protected:
    /// Each family that plays "hitSoundEffect" says so; others have no such value.
    bool m_hasHitSound = false;
    void Unlink() override;

    /// Whom it can hit at these heights, which are negative upwards.
    void SetLayers(float newZ, float oldZ);
    /// What it covers in this tick.
    float Step() const;
    using Effects = std::vector<Ref<Effect>>;
    static bool HasOneOf(const Effects& effects, const std::set<std::string>& types);
    void AddEffectTo(Effects& effects, const Data::EffectDataObject* effectData);
    static void SortEffects(Effects& effects);
    void ApplyEffectsTo(Vector3 from, Vector3 to, TargetList& targets);
    const std::string* SkinValue(std::string_view key) const;
    void ClearTrails();

    std::string m_targetMask = "EnemyAllGround,EnemyStructure,EnemyProjectileShield";
    std::string m_airTargetMask = "EnemyProjectileShield";
    std::string m_ignoreMonsterHunter = "true";
    std::string m_constantParticleEffect, m_constantParticleEffectTwo, m_hitParticleEffect,
        m_hitParticleEffectTwo, m_hitSoundEffect;
    bool m_hideImmediate = false, m_rotateProjectile = false, m_noRotation = false, m_disableShadow = false;
    Handle<PrefabC> m_projectile;
    Handle<Engine::SpriteRenderer> m_renderer, m_shadow;
    Handle<SingleSpriteAnimation> m_anim;

  private:
    void CreateShadow();

    bool m_wasAlive = false;
    std::vector<Handle<Engine::TrailRenderer>> m_trailRenderers;
};

/// States a projectile's class.
#define PROJECTILE(name)                   \
    TYPE_NAME(name)                        \
    Projectile* GetCopy() const override { \
        return New<name>(*this);           \
    }

/// All projectiles in flight.
class ProjectileManager {
  public:
    static void AddLiveProjectile(Projectile* p) { Live().insert(p); }
    static void RemoveLiveProjectile(Projectile* p) { Live().erase(p); }
    static std::unordered_set<Projectile*>& Live();
};

}  // namespace Brindlemark
