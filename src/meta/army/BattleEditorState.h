#pragma once

#include "app/BmState.h"
#include "editor/EditorState.h"

namespace Brindlemark {

class UnitGroupNode;

/// Runs in a battle while its player may still change the army: keeps the army on its field, and tells the
/// current screen what was tapped.
class BattleEditorState final : public Corbeline::EditorState, public IBmState {
  public:
    TYPE_NAME(BattleEditorState)
    // With the unit group's name.
    static constexpr const char *ACTION_SUBSTATE_UNIT_SELECTED = "ACTION_SUBSTATE_UNIT_SELECTED",
                                *ACTION_SUBSTATE_UNIT_UNSELECTED = "ACTION_SUBSTATE_UNIT_UNSELECTED";
    /// The ground, with nothing selected.
    static constexpr const char* ACTION_SUBSTATE_TOUCH = "ACTION_SUBSTATE_TOUCH";
    static constexpr const char* ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED =
        "ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED";

    void Construct(const IBmState& shared);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// For screens that open over the field.
    void EnableUnitSelections() { m_unitSelectionEnabled = true; }
    void DisableUnitSelections() { m_unitSelectionEnabled = false; }

    // The battle has a camera of its own.
    void CreateEditorCamera() override {}
    void DestroyEditorCamera() override {}
    void CreateEditorTouchArea() override;
    void UpdateCameraPosition() override;
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                      const TouchList& touches) override;

  protected:
    void Tap(TouchAreaC* area, const TouchList& touches) override;

  private:
    static UnitGroupNode* SelectedGroup();
    void Deselect();
    void Unlink() override;

    bool m_unitSelectionEnabled = true;
};

}  // namespace Brindlemark
