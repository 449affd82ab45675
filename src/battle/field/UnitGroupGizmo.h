#pragma once

#include "editor/Gizmo.h"

namespace Brindlemark {

class Unit;
class UnitGroup;

/// A ring around a selected unit group, by which it is dragged over the army's half of the field. The finger
/// that selected the group drags it at once.
class UnitGroupGizmo final : public Corbeline::BasicGizmo {
  public:
    TYPE_NAME(Brindlemark.UnitGroupGizmo)
    // News for the current screen, with the group's node. The last one is a short press.
    static constexpr const char *ACTION_UNIT_DRAG_STARTED = "ACTION_UNIT_DRAG_STARTED",
                                *ACTION_UNIT_DRAG_ENDED = "ACTION_UNIT_DRAG_ENDED",
                                *ACTION_SELECTED_UNIT_TOUCH = "ACTION_SELECTED_UNIT_TOUCH";
    /// Actions that it has to take: the button with the trash was touched, or the finger has left the field
    /// for the screen's right half.
    static constexpr const char *ACTION_DELETE_UNIT = "ACTION_DELETE_UNIT",
                                *ACTION_UNIT_DRAGGED_TO_INVENTORY = "ACTION_UNIT_DRAGGED_TO_INVENTORY";

    /// Groups can be taken off the field now: the army's editor is open.
    static inline bool s_canRemove = false;

    /// The finger that is down drags the group from where it is, without waiting for its next move.
    void TakeFinger();
    /// The area by which the ring is dragged.
    const TouchAreaC* GetTouchArea() const { return m_TAC; }

    void Destroy() override;

    // The group's body is moved, and what it runs into moves it too. All else follows the body.
    void MoveGizmo(Vector3 worldPos) override;
    void UpdatePosition() override;

  protected:
    void DrawGizmo() override;
    void CreateMoveHandler() override;
    void CreateRemoveHandler() override;
    void CreateRotateHandler() override;
    void RemoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                       const TouchList& touches) override;
    void RotateHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                       const TouchList& touches) override;
    void MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                     const TouchList& touches) override;
    Vector3 LimitPosition(Vector3 position) override;

  private:
    UnitGroup* Group() const;
    void ForEachUnit(void (*tell)(Unit&)) const;
    void AddCornerButton(const char* name, const char* icon, float down,
                         void (UnitGroupGizmo::*handler)(TouchAreaC*, TouchAreaPhase, bool,
                                                         const TouchList&));
    bool LeavesField(const TouchList& touches) const;
    void StartDrag(TouchAreaC* area, const TouchList& touches);
    void CallScreen(const char* action) const;
    void Tell(const char* news) const;

    Handle<TransformC> m_ringTC;
    /// With their places, seen from the ring's middle.
    std::vector<std::pair<Handle<TransformC>, Vector2>> m_buttons;
    float m_gizmoRadius = 0;  // of the ring, in pixels
    double m_dragStartTime = 0;
};

}  // namespace Brindlemark
