/*
 * Gives methods of Projectile and ShootProjectileBase bodies that do nothing, so that calls to
 * them read no data, fill no pool and end no flight. The methods with an answer give null, false
 * or 0, and their callers have to cope with that.
 */
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "data/Abilities.h"
#include "engine/Renderer.h"
#include "framework/SpriteAnimator.h"
#include "framework/TweenS.h"
#include "framework/PrefabS.h"
namespace Brindlemark {
// Null even for a known kind, so the result can't be used without a check.
Projectile* Projectile::GetProjectile(Unit*, const Data::ProjectileDataObject*, int, ShootProjectileBase*, Ability*) { return nullptr; }
void Projectile::ParseData(const Data::ProjectileDataObject*) {}
void Projectile::ReadValues(Values&) {}
void Projectile::Init(Unit*, int, ShootProjectileBase*, Ability*) {}
void Projectile::CreateGFX() {}
bool Projectile::CheckIfShouldAddEffect(const std::set<std::string>&) const { return false; }
void Projectile::AddEffect(const Data::EffectDataObject*) {}
void Projectile::InitTargetingEffect() {}
void Projectile::ShootProjectile(Vector3, Vector3, Vector3) {}
void Projectile::Disable(bool) {}
void Projectile::SetLayers(float, float) {}
// CircleShieldProjectile::ValidateHit truncates this to a whole number, so a shot of 0 costs the
// shield no health.
float Projectile::GetDamage() const { return 0; }
void Projectile::SwitchTeam() {}
void Projectile::Destroy() {}
void Projectile::PauseUnitBehaviour() {}
void Projectile::Unlink() {}
void ShootProjectileBase::ReadValues(Values&) {}
void ShootProjectileBase::Initialize(Unit*, Unit*, Buff*, Ability*) {}
void ShootProjectileBase::SwitchTeam() {}
void ShootProjectileBase::Destroy() {}
void ShootProjectileBase::AddAdditionalEffect(const Data::EffectDataObject*, const std::set<std::string>&) {}
void ShootProjectileBase::DisableProjectile(Projectile*) {}
void ShootProjectileBase::ChangeSkin() {}
void ShootProjectileBase::Unlink() {}
// Null, and no index moves from free to alive.
Projectile* ShootProjectileBase::TakeProjectile() { return nullptr; }
void ShootProjectileBase::IncreasePoolSize() {}
}
