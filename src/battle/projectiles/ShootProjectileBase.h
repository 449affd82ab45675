#pragma once

#include <deque>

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
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {}

    /// Adds an effect to all of its projectiles, and to those that join the pool later.
    void AddAdditionalEffect(const Data::EffectDataObject* effect,
                             const std::set<std::string>& affectedEffects);
    void DisableProjectile(Projectile* projectile);
    /// Called when attacks on areas reach further, or less far, for its side.
    void ResizeBlasts();
    /// Called when the shooter looks different.
    void ChangeSkin();
    Projectile* GetLastProjectile() const { return m_lastProjectile; }

    Ref<const Data::ProjectileDataObject> m_projectileData;
    bool m_markAsRanged = true;  ///< its projectiles' range is the unit's
    std::vector<Ref<Projectile>> m_projectilePool;

  protected:
    void Unlink() override;
    /// The next free one. It has to be shot at once.
    Projectile* TakeProjectile();
    void GrowPoolTo(size_t size);
    /// Where shots leave the shooter, on the side to which it looks.
    Vector3 Offset(bool scaled) const;
    /// Aims at the shooter's target, when the data says so.
    void Aim(Projectile* projectile) const;
    void PlayLaunchEffect(Vector3 place) const;
    /// For the player's hunt contracts.
    void CountShot(const Unit* target) const;

    /// For launchers whose projectiles stay on their targets. Keeps those whose target is still in the list,
    /// ends the others, and answers the entries that have none yet. `keep` tells each one its entry.
    TargetList KeepProjectiles(const TargetList& entries,
                               const std::function<void(Projectile*, const UnitApply&)>& keep);
    bool AnyBlocksAbility() const;

    std::vector<int> m_aliveIndices;

  private:
    void IncreasePoolSize();

    float m_offsetX = 0, m_offsetY = 0, m_offsetZ = 0;
    bool m_directTarget = false;
    std::string m_launchParticleEffect;
    std::deque<int> m_freeIndices;
    Ref<Projectile> m_lastProjectile;  // whose flight ended last
    std::vector<Ref<const Data::EffectDataObject>> m_additionalEffects;
    std::set<std::string> m_affectedEffects;
};

}  // namespace Brindlemark
