#include "meta/army/UpgradeMarks.h"

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/units/UnitGroup.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "meta/army/ArmyUnitsState.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {

void PointAtUpgrades(BmState* screen) {
    constexpr double kShown = 3;
    if (!GameManager::m_ftueManager->CanUpgradeUnit()) return;
    const Ref<BrindlemarkLevel> level = screen->m_currentLevel;
    PlayerInventoryData& inventory = *screen->m_inventory;
    for (const Ref<UnitGroupNode>& node : level->GetUnitGroupNodes()) {
        UnitGroup* group = node->GetUnitGroup();
        if (group && inventory.CanAffordUpgradeWithFragments(
                         inventory.GetUnitItemData(node->m_groupName, node->m_inventoryId)))
            group->CreateUpgradePlaque(true, true, false);
    }
    // The editor's tab with the units, which may have opened meanwhile, has marks of its own.
    TimerS::CallLater(screen->m_stateEntity, "upgrades", kShown,
                      {screen, [screen, level] {
                           if (level == screen->m_currentLevel &&
                               !Main::m_currentGame->GetActiveStateOfType<ArmyUnitsState>())
                               level->RemoveUpgradeLevelPlaques(true);
                       }});
}

}  // namespace Brindlemark
