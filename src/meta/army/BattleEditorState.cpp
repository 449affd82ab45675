#include "meta/army/BattleEditorState.h"

#include "battle/field/UnitGroupGizmo.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {

void BattleEditorState::Construct(const BmState& battle) {
    constexpr float kSleepTime = 2;
    ArmyFieldState::Construct(battle, kSleepTime);
    m_defaultButtonVisibilitySetup = battle.m_defaultButtonVisibilitySetup;
    for (const char* action : {"Back", "ACTION_SHOW_BUTTON_SETUP", "ACTION_BUTTON_SETUP_LOCK_STATE"})
        PassAction(action);
    SetAction(UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED,
              {this, [this] { EnableScroller(*m_inventory->m_armySlots, false); }});
    for (const char* end :
         {UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED, UnitGroupGizmo::ACTION_SELECTED_UNIT_TOUCH})
        SetAction(end, {this, [this] { EnableScroller(*m_inventory->m_armySlots, true); }});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_PRESET_SCROLL_STARTED,
                             {this, [] { Deselect(); }});
}

}  // namespace Brindlemark
