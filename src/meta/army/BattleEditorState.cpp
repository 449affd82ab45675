#include "meta/army/BattleEditorState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "meta/army/ArmyEditState.h"
#include "meta/field/Lobby.h"
#include "meta/player/PlayerInventoryData.h"

namespace Brindlemark {

void BattleEditorState::Construct(const BmState& battle) {
    constexpr float kSleepTime = 2;
    ArmyFieldState::Construct(battle, kSleepTime);
    m_defaultButtonVisibilitySetup = battle.m_defaultButtonVisibilitySetup;
    for (const char* action :
         {Actions::BACK, Actions::ENTER_ARMY_EDIT_STATE, Actions::ACTION_SHOW_BUTTON_SETUP,
          Actions::ACTION_BUTTON_SETUP_LOCK_STATE, UnitGroupGizmo::ACTION_DELETE_UNIT})
        PassAction(action);
    SetAction(UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED,
              {this, [this] { EnableScroller(*m_inventory->m_armySlots, false); }});
    SetAction(UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED,
              {this, [this] { EnableScroller(*m_inventory->m_armySlots, true); }});
    SetAction(UnitGroupGizmo::ACTION_SELECTED_UNIT_TOUCH,
              {this, [this](const Any& group) {
                   EnableScroller(*m_inventory->m_armySlots, true);
                   // Who is asked to move somebody may tap first.
                   auto* node = group.As<UnitGroupNode>();
                   if (node && !GameManager::m_ftueManager->m_isTeaching) OpenInfo(*node);
               }});
    EventS::SubscribeToEvent(m_stateEntity, Lobby::EVENT_SOURCE, Lobby::EVENT_PRESET_SCROLL_STARTED,
                             {this, [] { Deselect(); }});
}

void BattleEditorState::Enter() {
    ArmyFieldState::Enter();
    UnitGroupGizmo::s_canRemove = true;
}

void BattleEditorState::Exit() {
    ArmyFieldState::Exit();
    UnitGroupGizmo::s_canRemove = false;  // also after an editor that was open
}

void BattleEditorState::OpenInfo(UnitGroupNode& group) {
    ArmyEditState::OpenOn(*this, ArmyEditState::UNITS, group.m_groupName, &group);
}

}  // namespace Brindlemark
