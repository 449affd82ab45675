#pragma once

#include "editor/EditorState.h"

class ChipmunkBodyC;

namespace Brindlemark {

class ArmySlotLevelManager;
class UnitGroupNode;

/// A screen on which the player can touch the army. A tap selects a group, which has a gizmo to drag it with;
/// one beside it deselects the group. Walls keep the army on its half of the field.
class ArmyFieldState : public Corbeline::EditorState {
  public:
    // Told to the innermost screen. The first two come with the group's definition.
    static constexpr const char *ACTION_SUBSTATE_UNIT_SELECTED = "ACTION_SUBSTATE_UNIT_SELECTED",
                                *ACTION_SUBSTATE_UNIT_UNSELECTED = "ACTION_SUBSTATE_UNIT_UNSELECTED",
                                *ACTION_SUBSTATE_CLOSED_UNIT_TOUCH = "ACTION_SUBSTATE_CLOSED_UNIT_TOUCH",
                                *ACTION_SUBSTATE_TOUCH = "ACTION_SUBSTATE_TOUCH",
                                *ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED =
                                    "ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED";

    /// A group that was pushed comes to rest after `sleepTime` seconds.
    void Construct(const IBmState& shared, float sleepTime);
    void Enter() override;
    void Execute() override;
    void Exit() override;

    /// Puts up the walls again, after the field changed its size.
    void CreateEditBounds();

    /// What takes touches of the army.
    const TouchAreaC* GetTouchArea() const { return m_fullscreenTAC; }

    /// None when no group is selected.
    static UnitGroupNode* SelectedGroup();
    /// For screens, which aren't told about it then.
    static void Deselect();
    /// By which the player rolls another army into view, where there are several.
    static void EnableScroller(const ArmySlotLevelManager& armies, bool enabled);

    /// For screens that open over the field.
    void EnableUnitSelections() { m_unitSelectionEnabled = true; }
    void DisableUnitSelections() { m_unitSelectionEnabled = false; }

  protected:
    virtual bool CanTouchArmy() const;
    virtual void GroupSelected(UnitGroupNode* group) {}

    void CreateEditorTouchArea() override;
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                      const TouchList& touches) override;
    void Tap(TouchAreaC* area, const TouchList& touches) override;

    // The lobby and the battle have a camera of their own, and nothing is painted.
    void CreateEditorCamera() override {}
    void DestroyEditorCamera() override {}
    void UpdateCameraPosition() override;
    bool Zoom(float) override { return false; }
    void HandleDrawActions(const std::string&) override {}

  private:
    bool m_unitSelectionEnabled = true;
    Handle<ChipmunkBodyC> m_editAreaCmb;
    float m_sleepTime = 0;
};

}  // namespace Brindlemark
