/*
 * Runs a battle screen by its sub-state: BATTLE ticks the fight, RESULTS ticks the celebration,
 * and in other sub-states a tick does nothing.
 */
#include "battle/modes/BattleState.h"

#include "battle/projectiles/Projectile.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "data/Tomes.h"

namespace Brindlemark {

int BattleState::GetPlayerRank() const {
    return m_playerData ? m_playerData->rank : 0;
}

void BattleState::BattleStateUpdate() {
    if (m_subState == BattleSubState::BATTLE) FightUpdate();
    // Not an else: if FightUpdate moves on to RESULTS, the celebration begins in the same tick.
    if (m_subState == BattleSubState::RESULTS) CelebrationUpdate();
}

void BattleState::StartBattle() {
    StartFight();
}

void BattleState::Surrender(const std::string&) {
    // Leaves just a flag, and outside BATTLE not even that.
    if (m_subState == BattleSubState::BATTLE) m_surrender = true;
}

void BattleState::ProgressKillQuests(const std::string&) {}
void BattleState::RecordBossDamage(Unit*, float) {}

}  // namespace Brindlemark
