#include "battle/abilities/EffectTypes.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "battle/field/SpawnerGroupNode.h"
#include "battle/projectiles/Projectile.h"
#include "battle/projectiles/ShootProjectileBase.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
namespace Brindlemark {
EffectMakers ProjectileEffects() { return {}; }
void Unit::InitializeTomesForBattle(UnitGroup*) {}
std::vector<EffectEntry> Unit::InitializeGRBTomes(const std::map<int, Ref<Data::InventorySkill>>&) { return {}; }
void Unit::ActivateAfterAttackTomeAbilities(std::optional<float>) {}
}
