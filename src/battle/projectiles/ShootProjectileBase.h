#pragma once

#include <deque>
#include <set>

#include "battle/abilities/Effect.h"
#include "battle/projectiles/Projectile.h"

namespace Brindlemark {

namespace Data {
class ProjectileDataObject;
}

/// The base of effects that shoot. It owns its projectiles, and gets each one back when its flight ends.
class ShootProjectileBase : public Effect {
  public:
    static constexpr int POOL_SIZE = 5;

    void ReadValues(Values& values) override;
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override;
    void SwitchTeam() override;
    void Destroy() override;

    /// For those that are in the pool, and those that join it later.
    void AddAdditionalEffect(const Data::EffectDataObject* effect, const std::set<std::string>& affectedEffects);
    void DisableProjectile(Projectile* projectile);
    /// The shooter looks different.
    void ChangeSkin();
    Projectile* GetLastProjectile() const { return m_lastProjectile; }

    Ref<const Data::ProjectileDataObject> m_projectileData;
    std::string m_projectileName, m_launchParticleEffect;
    float m_offsetX = 0, m_offsetY = 0, m_offsetZ = 0;
    bool m_directTarget = false;
    bool m_markAsRanged = true;  ///< its projectiles' range is the unit's
    std::vector<Ref<Projectile>> m_projectilePool;

  protected:
    void Unlink() override;
    Projectile* TakeProjectile();
    void IncreasePoolSize();

    std::deque<int> m_freeIndices;
    std::vector<int> m_aliveIndices;
    Ref<Projectile> m_lastProjectile;
    std::vector<Ref<const Data::EffectDataObject>> m_additionalEffects;
    std::set<std::string> m_affectedEffects;
};

}  // namespace Brindlemark
