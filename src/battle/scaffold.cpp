#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/EtherealVisuals.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "battle/field/SpawnerGroupNode.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
namespace Brindlemark {
EffectMakers BuffEffects() { return {}; }
EffectMakers HealEffects() { return {}; }
EffectMakers ImmunityEffects() { return {}; }
EffectMakers ProjectileEffects() { return {}; }
EffectMakers VisualEffects() { return {}; }
void AddEtherealVisualOnlyVersionToUnit(Unit*) {}
void UnitGroup::CreateEditPhysics() {}
void UnitGroup::CreateSpriteTC() {}
void UnitGroup::CreateUpgradePlaque(bool, bool, bool) {}
void UnitGroup::DisableTouches() {}
void UnitGroup::EnableTouches() {}
void UnitGroup::EditModeUpdate() {}
UnitGroup::LevelBounds2D UnitGroup::GetEditBoundSize() const { return {}; }
void UnitGroup::RemovePlaque() {}
void UnitGroup::SelectionTouchHandler(TouchAreaC*, TouchAreaPhase, bool, const TouchList&) {}
void UnitGroup::SetCollision(bool) {}
void UnitGroup::SetPosition(Vector3) {}
void UnitGroup::UpdateUpgradeAlphaTween() {}
void Unit::InitializeTomesForBattle(UnitGroup*) {}
std::vector<EffectEntry> Unit::InitializeGRBTomes(const std::map<int, Ref<Data::InventorySkill>>&) { return {}; }
void Unit::ActivateAfterAttackTomeAbilities(std::optional<float>) {}
}
