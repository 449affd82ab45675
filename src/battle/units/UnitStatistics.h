#pragma once

#include "base/Object.h"
#include "base/OrderedMap.h"

namespace Brindlemark {

class Unit;
namespace Data {
class BattleStatsData;
}

/// What the report of a battle tells of one side, by unit group. What a spawned group does counts for the one
/// that spawned it.
using BattleStatEntries = OrderedMap<int, Ref<Data::BattleStatsData>>;

/// Damage that was dealt counts for the applier's group, and damage received for that of `unit`, if it has an
/// entry.
void UpdateBattleStatsData(Unit* unit, Unit* applier, float amount, BattleStatEntries& entries,
                           bool isDamageDealt);
void UpdateBattleStatsHealingData(Unit* applier, float amount, BattleStatEntries& entries);
void UpdateBattleStatsKillCountsData(Unit* applier, BattleStatEntries& entries);
void UpdateBattleStatsDamageAbsorbedData(Unit* applier, float amount, BattleStatEntries& entries);

}  // namespace Brindlemark
