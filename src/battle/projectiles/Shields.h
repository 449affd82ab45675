#pragma once

#include "battle/projectiles/Projectile.h"
#include "framework/TweenS.h"

class ChipmunkBodyC;
class ThresholdSpriteChanger;

namespace Brindlemark {

/// The base of barriers around their shooter, who can't raise another one meanwhile.
class Shield : public Projectile {
  public:
    void ReadValues(Values& values) override;
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override;
    void InitTargetingEffect() override {}
    void CreateGFX() override;
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override;
    void Disable(bool hide) override;
    bool GetAbilityBlocking() const override { return m_alive; }

  protected:
    /// From 0 to 1 while it grows.
    float Size() const;
    void BlockAbility();
    bool IsShooterPrevented() const;

    Vector3 m_offset{0};  // from the shooter

  private:
    Handle<TweenC> m_scaleTween;
};

/// Takes the hits of enemy projectiles that come into its circle, until it breaks.
class CircleShieldProjectile : public Shield {
  public:
    PROJECTILE(CircleShieldProjectile)
    void ReadValues(Values& values) override;
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override;
    float GetRangeForVisuals() const override;
    void CreateGFX() override;
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override;
    void Update() override;
    void Disable(bool hide) override;
    bool ValidateHit(UnitApply& unitApply, bool changeEndWhenHit) override;
    std::optional<Vector3> HitShieldOnPoint(int damage, Vector3 startPosition, Unit* shooter) override;
    ChipmunkBodyC* GetBody() override { return m_cmb; }
    void SwitchTeam() override;

    int m_shieldHealth = 0, m_shieldMaxHealth = 0;

  protected:
    /// The shooter can't hold it up any longer.
    virtual void Drop();
    /// In each tick in which it stands.
    virtual void Stand() { BlockAbility(); }
    void ShowHealth();

  private:
    int Potency() const;
    void SetFilter(bool raised);
    Vector3 Centre() const;
    /// Where a shot from there meets the shield.
    Vector3 Rim(Vector3 from) const;
    /// Takes the damage, and answers where the shot hit.
    Vector3 Strike(int damage, Vector3 from, Unit* shooter);

    float m_originalRange = 0;  // without what the side adds
    Handle<ChipmunkBodyC> m_cmb;
    Handle<ThresholdSpriteChanger> m_spriteChanger;
};

/// A shield that lives on the health which its launcher gives it. The shooter can go on with its other
/// abilities.
class NonRegeneratingCircleShieldProjectile final : public CircleShieldProjectile {
  public:
    PROJECTILE(NonRegeneratingCircleShieldProjectile)
    bool GetAbilityBlocking() const override { return false; }
    void IncreaseHealth(int increase);

  private:
    void Drop() override { Disable(true); }
    void Stand() override {}
};

}  // namespace Brindlemark
