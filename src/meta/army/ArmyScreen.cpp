#include "meta/army/ArmyScreen.h"

#include "battle/field/UnitGroupGizmo.h"
#include "common/Actions.h"
#include "framework/Main.h"
#include "meta/army/ArmyEditState.h"
#include "meta/army/ArmyFieldState.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

void ArmyScreen::Construct(const BmState& above, ArmyEditState* editor) {
    BmState::Construct(above);
    m_editor = editor;
    for (const char* action :
         {ArmyFieldState::ACTION_SUBSTATE_UNIT_SELECTED, ArmyFieldState::ACTION_SUBSTATE_UNIT_UNSELECTED,
          ArmyFieldState::ACTION_SUBSTATE_CLOSED_UNIT_TOUCH, ArmyFieldState::ACTION_SUBSTATE_TOUCH,
          UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED, UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED,
          UnitGroupGizmo::ACTION_DELETE_UNIT, UnitGroupGizmo::ACTION_UNIT_DRAGGED_TO_INVENTORY,
          ArmyEditState::ACTION_EXIT_BUTTON_PRESSED, Actions::BACK, Actions::ACTION_SETTINGS,
          Actions::ACTION_SHOW_BUTTON_SETUP, Actions::ACTION_BUTTON_SETUP_LOCK_STATE,
          Actions::ACTION_HIDE_ARMY_POWER_TEXT})
        PassAction(action);
}

// --- Over a screen

UIFramedPopup* ArmyDialogState::CreatePopup(const std::string& title, PopupSize size) {
    m_popup = New<UIFramedPopup>(this, size, title, UIConfig::StoneMaterial());
    m_popup->SetMayClose({this, &ArmyDialogState::CanClose});
    m_popup->SetCloseAction({this, &ArmyDialogState::Closed});
    New<TemporaryResourceBar>(*this, m_popup);
    return m_popup;
}

void ArmyDialogState::Close() {
    if (m_popup) m_popup->Close();
}

void ArmyDialogState::SetFieldTouchable(bool isTouchable) const {
    if (auto* field = Main::m_currentGame->GetActiveStateOfType<ArmyFieldState>()) {
        if (isTouchable)
            field->EnableUnitSelections();
        else
            field->DisableUnitSelections();
    }
    m_editor->EnableScroller(isTouchable);
}

void ArmyDialogState::Closed() {
    if (!IsRetired()) m_stateMachine->ClearState();
}

/// What opens over it takes its place.
void ArmyDialogState::Execute() {
    ArmyScreen::Execute();
    const bool isCovered = m_subStateMachine && m_subStateMachine->GetCurrentState();
    if (!m_popup || std::exchange(m_isCovered, isCovered) == isCovered) return;
    if (isCovered) return void(m_popup->Hide());
    m_popup->Show();
    ShowChanges();
    m_popup->Update();
}

void ArmyDialogState::Refresh() {
    if (!m_isCovered) return ShowChanges();
    if (auto* above = dynamic_cast<ArmyDialogState*>(m_subStateMachine->GetCurrentState())) above->Refresh();
}

void ArmyDialogState::Exit() {
    ArmyScreen::Exit();
    if (m_popup) m_popup->Destroy();
}

}  // namespace Brindlemark
