/*
 * Gives three tome methods of Unit bodies that do nothing; the one that answers entries answers
 * none.
 */
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
namespace Brindlemark {
void Unit::InitializeTomesForBattle(UnitGroup*) {}
std::vector<EffectEntry> Unit::InitializeGRBTomes(const std::map<int, Ref<Data::InventorySkill>>&) {
    return {};
}
void Unit::ActivateAfterAttackTomeAbilities(std::optional<float>) {}
}  // namespace Brindlemark
