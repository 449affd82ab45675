#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Match.h"

namespace Brindlemark {

namespace {

/// What a spawned group does counts for the one that spawned it.
int GroupKey(const UnitGroup* group) {
    return group->m_mainSpawnerUnitIdentifier >= 0 ? group->m_mainSpawnerUnitIdentifier
                                                   : group->m_uniqueIndentifier;
}

Data::BattleStatsData* Find(const Unit* unit, Unit::StatEntries& entries) {
    const Ref<Data::BattleStatsData>* entry = entries.Find(GroupKey(unit->m_parent));
    return entry ? entry->Get() : nullptr;
}

Data::BattleStatsData& FindOrAdd(const Unit* unit, Unit::StatEntries& entries) {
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

void Unit::UpdateBattleStatsData(Unit* applier, float amount, StatEntries& entries, bool isDamageDealt) {
    if (isDamageDealt) {
        if (applier->m_parent) FindOrAdd(applier, entries).damageDealt += amount;
    } else if (m_parent) {
        if (Data::BattleStatsData* entry = Find(this, entries)) entry->damageReceived += amount;
    }
}

void Unit::UpdateBattleStatsHealingData(Unit* applier, float amount, StatEntries& entries) {
    if (applier->m_parent) FindOrAdd(applier, entries).healingDone += amount;
}

void Unit::UpdateBattleStatsKillCountsData(Unit* applier, StatEntries& entries) {
    if (applier->m_parent) ++FindOrAdd(applier, entries).totalKills;
}

void Unit::UpdateBattleStatsDamageAbsorbedData(Unit* applier, float amount, StatEntries& entries) {
    if (applier->m_parent) FindOrAdd(applier, entries).damageAbsorbed += amount;
}

}  // namespace Brindlemark
