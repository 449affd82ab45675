/*
 * Sums up the damage that the player's groups do to the boss, with one entry for each group that
 * is made at its first hit.
 */
#include "battle/modes/BossDamage.h"

#include "base/Memory.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Raid.h"

namespace Brindlemark {

BossDamage& BossDamage::OfBattle() {
    return BattleMemory::Of<BossDamage>();
}

void BossDamage::Record(const Unit& attacker, float amount) {
    const UnitGroup* group = attacker.m_parent;
    if (attacker.m_enemy || !group) return;
    // By the group's own id, so two groups of the same type stay apart.
    Ref<Data::UnitBossDamageEntry>& entry = byGroup[group->m_uniqueIndentifier];
    if (!entry) {
        // Level and tomes are noted once, as they are at the first hit; later hits add damage
        // only.
        entry = New<Data::UnitBossDamageEntry>();
        entry->unitGroupType = group->m_data->name;
        entry->unitLevel = group->m_upgradeLevel;
        for (const auto& [slot, tome] : group->m_tomesAttachedToGroup)
            entry->powerStonesOnUnit.push_back(tome->tomeId);
    }
    entry->damageAmount += amount;
}

}  // namespace Brindlemark
