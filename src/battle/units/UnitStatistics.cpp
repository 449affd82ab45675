/*
 * Adds up what units deal, receive, heal, kill and absorb in one entry per group. The update
 * functions skip units without a group, since the helpers read m_parent unchecked, and then reach
 * the entry through GroupKey.
 */
#include "battle/units/UnitStatistics.h"

#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Match.h"

namespace Brindlemark {

namespace {

// A spawned group shares its spawner's entry: with index 7 and spawner 3 the key is 3. A negative
// spawner means that the group counts for itself.
int GroupKey(const UnitGroup* group) {
    return group->m_mainSpawnerUnitIdentifier >= 0 ? group->m_mainSpawnerUnitIdentifier
                                                   : group->m_uniqueIndentifier;
}

Data::BattleStatsData* Find(const Unit* unit, BattleStatEntries& entries) {
    const Ref<Data::BattleStatsData>* entry = entries.Find(GroupKey(unit->m_parent));
    return entry ? entry->Get() : nullptr;
}

// The group's details are copied once, when the entry is made. Later calls only add to its sums.
Data::BattleStatsData& FindOrAdd(const Unit* unit, BattleStatEntries& entries) {
    if (Data::BattleStatsData* entry = Find(unit, entries)) return *entry;
    const UnitGroup* group = unit->m_parent;
    auto* entry = New<Data::BattleStatsData>();
    entry->unitGroupData = group->m_data;
    entry->unitName = group->m_data->name;
    entry->unitLevel = group->m_upgradeLevel;
    for (const auto& [slot, tome] : group->m_tomesAttachedToGroup)
        entry->powerStonesOnUnit.push_back(tome->tomeId);
    entries.Set(GroupKey(group), entry);
    return *entry;
}

}  // namespace

// The flag decides whose group is credited; the other unit isn't read at all. Damage received
// never creates an entry, so it is dropped until the group has one from its own deeds.
void UpdateBattleStatsData(Unit* unit, Unit* applier, float amount, BattleStatEntries& entries,
                           bool isDamageDealt) {
    if (isDamageDealt) {
        if (applier->m_parent) FindOrAdd(applier, entries).damageDealt += amount;
    } else if (unit->m_parent) {
        if (Data::BattleStatsData* entry = Find(unit, entries)) entry->damageReceived += amount;
    }
}

void UpdateBattleStatsHealingData(Unit* applier, float amount, BattleStatEntries& entries) {
    if (applier->m_parent) FindOrAdd(applier, entries).healingDone += amount;
}

void UpdateBattleStatsKillCountsData(Unit* applier, BattleStatEntries& entries) {
    if (applier->m_parent) ++FindOrAdd(applier, entries).totalKills;
}

void UpdateBattleStatsDamageAbsorbedData(Unit* applier, float amount, BattleStatEntries& entries) {
    if (applier->m_parent) FindOrAdd(applier, entries).damageAbsorbed += amount;
}

}  // namespace Brindlemark
