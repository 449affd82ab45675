#pragma once

#include <string>
#include <vector>

#include "editor/GizmoManager.h"
#include "framework/TouchAreaS.h"

class PrefabC;

namespace Corbeline {

/// A handle over an element on the screen. Dragging it moves the element over the field; the buttons around
/// it turn, copy, remove, flip and link it, as far as the element allows. It lives until the next
/// GizmoManager::Update(), and until then the element's entities hang on it and its bodies rest.
class BasicGizmo : public Object {
  public:
    TYPE_NAME(Corbeline.BasicGizmo)
    void Construct(const GraphElements& elements);
    virtual void Destroy();

    virtual void StepForwardInTime() {}
    virtual void Hide() { SetShown(false); }
    virtual void Show() { SetShown(true); }
    /// After the camera moved, or the element.
    virtual void UpdatePosition();
    /// Takes the middle of the elements there.
    virtual void MoveGizmo(Vector3 worldPos);
    void SetCopyDirection(Vector3 direction) { m_copyDirection = direction; }
    void SetCopyOffset(float distance) { m_copyOffset = distance; }

    /// The middle of the elements in the world.
    Vector3 GetCenter() const;
    const GraphElements& GetElements() const { return m_graphElements; }
    bool IsDragged() const { return m_readyToMove; }

  protected:
    /// Makes the handles that the element allows.
    virtual void DrawGizmo();
    virtual void CreateMoveHandler();
    virtual void CreateRotateHandler();
    virtual void CreateCopyHandler();
    virtual void CreateRemoveHandler();
    virtual void CreateFlipHandler();
    virtual void CreateModifyHandler();
    virtual void CreateLinkHandler();

    virtual void MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches);
    virtual void RotateHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches);
    virtual void CopyHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches);
    virtual void RemoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches);
    virtual void FlipHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches);
    virtual void ModifyHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches) {}
    virtual void LinkHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches);

    /// To the corner of the grid below and to the left.
    virtual Vector3 DiscreteMove(Vector3 position);
    /// The nearest place where the elements may be.
    virtual Vector3 LimitPosition(Vector3 position);
    /// A little different each time, so that copies don't hide each other.
    virtual Vector3 GetCopyOffset();
    /// Takes the handle to the middle of the elements, and with it what hangs on it.
    void FollowElements();

    using Handler = void (BasicGizmo::*)(TouchAreaC*, TouchAreaPhase, bool, const TouchList&);
    /// A round button beside the handle, in that direction from it.
    struct Button {
        const char* transformName;
        const char* areaName;
        float angle;
        bool staysUpright = true;
        float depth = -10, outlineDepth = 50;
    };
    TransformC* AddButton(const Button& button, Handler handler);
    /// Whether an event is one that handlers act on.
    bool IsOwnTouch(bool isSecondary, const TouchList& touches) const;

    Dropped<GraphElements> m_graphElements{Self()};
    /// From the centre, by element.
    std::vector<Vector3> m_selectionOffsets;
    /// The handle, in pixels from the middle of the screen; none once the gizmo was destroyed.
    Handle<TransformC> m_uiTC;
    /// The centre, on which the elements' entities hang.
    Handle<TransformC> m_worldTC;
    Handle<TouchAreaC> m_TAC;

    bool m_readyToMove = false, m_readyToLink = false;
    /// From the finger to the handle.
    Vector3 m_touchOffset{0};
    /// As they were when the drag began, by element.
    std::vector<Vector3> m_startPositions, m_startRotations;
    float m_startAngle = 0;
    /// Where the plane lies in which the elements are moved.
    float m_tacTCDepth = 0;

    // In pixels.
    float m_referenceRadius = 0, m_referenceSize = 0;
    float m_actionButtonDistance = 0, m_actionButtonRadius = 0, m_actionButtonSize = 0;

  private:
    void SetShown(bool shown);
    void TakeElements();
    void GiveElementsBack();
    void BeginDrag(const TouchList& touches);
    /// For that share of the way.
    void FollowFinger(const TouchList& touches, float share);
    void EndMove();
    void DrawLinks(Vector3 finger);
    void RemoveLinks();
    void ChooseLinkTarget(Vector3 finger);
    void Link();

    float m_copyOffset = 15;
    Vector3 m_copyDirection{1, -1, 0};
    std::vector<Handle<PrefabC>> m_linkPrefabC;
    Dropped<Ref<GraphElement>> m_linkTarget{Self()};
};

/// For a node within another one: it can only be moved, and stays within a distance from its parent.
class ChildGizmo : public BasicGizmo {
  public:
    TYPE_NAME(Corbeline.ChildGizmo)

  protected:
    void DrawGizmo() override;
    Vector3 LimitPosition(Vector3 position) override;
};

/// The same with all that the element allows.
class IndependentChildGizmo final : public ChildGizmo {
  public:
    TYPE_NAME(Corbeline.IndependentChildGizmo)

  protected:
    void DrawGizmo() override { BasicGizmo::DrawGizmo(); }
};

/// For things that can be moved and removed together.
class MultiGizmo final : public BasicGizmo {
  public:
    TYPE_NAME(Corbeline.MultiGizmo)

  protected:
    void DrawGizmo() override;
};

}  // namespace Corbeline
