#include "battle/modes/HuntManager.h"

#include "battle/modes/BattleFight.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

static std::string GroupName(const Unit* unit) {
    return unit && unit->m_parent ? unit->m_parent->m_data->name : std::string();
}

void HuntManager::HuntTrigger(const Unit* source, const Unit* target, Data::HuntLogicTypes logic,
                              int amount) {
    const Unit* unit = source ? source : target;
    if (!unit || !unit->m_battleState || !unit->m_battleState->m_huntManager) return;
    unit->m_battleState->m_huntManager->ProgressTowardsHuntTrigger(GroupName(source), GroupName(target),
                                                                   logic, amount);
}

}  // namespace Brindlemark
