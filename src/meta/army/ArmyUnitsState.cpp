#include "meta/army/ArmyUnitsState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroupData.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/UnitInfoState.h"
#include "meta/army/UnitInventory.h"
#include "meta/collection/UnitCard.h"
#include "meta/player/PlayerInventoryData.h"
#include "ui/widgets/UIForegroundText.h"

namespace Brindlemark {

void ArmyUnitsState::Construct(ArmyEditState* editor, UIComponent* container) {
    ArmyScreen::Construct(*editor, editor);
    m_units = New<UIUnitInventory>(container, editor);
    m_units->m_state = this;  // hears of the cards' actions
    SetAction(UICUnit::ACTION_UNIT_INFO_OPEN,
              {this, [this](const Any& group) { OpenInfo(group.As<UnitGroupData>()); }});
    SetAction(UnitGroupGizmo::ACTION_SELECTED_UNIT_TOUCH,
              {this, [this](const Any& data) {
                   m_editor->EnableScroller(true);  // a tap may have begun as a drag
                   const auto* node = data.As<UnitGroupNode>();
                   if (node && !IsJustOpened()) OpenInfo(node->m_groupData, node);
               }});
    EventS::SubscribeToEvent(m_stateEntity, ArmyEditState::EVENT_SOURCE, ArmyEditState::EVENT_ARMY_CHANGED,
                             {this, &ArmyUnitsState::Refresh});
}

void ArmyUnitsState::Enter() {
    ArmyScreen::Enter();
    m_openedAt = Main::m_gameTimeSinceAppStarted;
    ShowLevels(true);
    if (const Ref<ArmyEditState::ShownUnit> shown = m_editor->TakeShownUnit())
        OpenInfo(UnitDatabase::GetUnitGroup(shown->group), shown->tapped);
}

/// What a group's info has shown is no news on its card any more.
void ArmyUnitsState::Execute() {
    ArmyScreen::Execute();
    const bool hasInfo = Info();
    if (std::exchange(m_hasInfo, hasInfo) && !hasInfo && m_units) m_units->Refresh();
}

void ArmyUnitsState::Exit() {
    ArmyScreen::Exit();
    if (m_currentLevel->m_currentLayer) m_currentLevel->RemoveUpgradeLevelPlaques(true);
}

void ArmyUnitsState::Refresh() {
    if (m_units) m_units->Refresh();
    ShowLevels(false);
    if (MenuStateUnitInfo* info = Info()) info->Refresh();
}

void ArmyUnitsState::ShowLevels(bool popIn) const {
    const MenuStateUnitInfo* info = Info();
    for (const Ref<UnitGroupNode>& node : m_currentLevel->GetUnitGroupNodes())
        if (!info || info->m_group->name == node->m_groupData->name) m_editor->ShowLevelOf(*node, popIn);
}

MenuStateUnitInfo* ArmyUnitsState::Info() const {
    return dynamic_cast<MenuStateUnitInfo*>(m_subStateMachine ? m_subStateMachine->GetCurrentState()
                                                              : nullptr);
}

/// The tap on a group that has opened the editor ends in it.
bool ArmyUnitsState::IsJustOpened() const {
    constexpr double kLongestTap = 0.4;
    return Main::m_gameTimeSinceAppStarted - m_openedAt < kLongestTap;
}

void ArmyUnitsState::OpenInfo(const UnitGroupData* group, const UnitGroupNode* tapped) {
    if (!group || m_editor->Host()->IsFieldMoving()) return;
    // Whoever learns to place a group has nothing to do there.
    if (!GameManager::m_ftueManager->AbleToOpenUpgrade()) {
        if (!tapped)  // below the card, which has to be seen
            UIForegroundText::AddDefaultFloatingTextToUIElementCenter(
                m_units->m_parent, "Drag it onto the battlefield.", {0, -0.32f}, true);
        return;
    }
    m_subStateMachine->ChangeState(New<MenuStateUnitInfo>(*this, group, tapped));
}

UICDraggableUnit* ArmyUnitsState::CardOf(const Data::InventoryUnit& unit) {
    return m_units ? m_units->CardOf(unit) : nullptr;
}

}  // namespace Brindlemark
