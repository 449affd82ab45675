#pragma once

#include <limits>

#include "ui/widgets/UICanvas.h"

/// A window onto content that can be larger. What stands on the canvas never moves: the canvas has a camera
/// of its own, which moves over it. A finger drags and flicks it, and beyond the ends it stretches and
/// springs back. While one of several canvases within each other is dragged, the others stand still.
///
/// It scrolls along an axis when the highest speed there isn't 0. Without more it does so up and down.
class UIScrollableCanvas : public UICanvas {
  public:
    TYPE_NAME(UIScrollableCanvas)
    void Construct(UIComponent* parent, const std::string& tag = "ScrollableCanvas");

    // --- Where it is. Asked for before the first layout, it takes effect then.

    /// From 0, 0 at the top left to 1, 1 at the bottom right.
    void SetScrollPosition(float horizontal, float vertical);
    void SetScrollPositionToChild(UIComponent* child);
    /// Glides until that point of the world is in the middle, as far as it can be.
    void ScrollToPosition(float x, float y, Delegate<void()> arrived = {});
    /// Glides to a child, as far as the content reaches. Only once it was laid out.
    void ScrollToChild(const UIComponent* child);
    /// The same for the height at which a child stands, which comes to the window's top.
    void ScrollToYPositionWhileClampingToNormalBounds(float y, Delegate<void()> arrived = {});
    /// Glides to a child whose middle isn't seen.
    void BringIntoView(const UIComponent* child);
    void PreventScroll();
    /// 2 shows all twice as large. The middle stays where it is, as far as the content reaches.
    void SetZoom(float zoom);
    float Zoom() const { return m_zoom; }
    /// As set with SetScrollPosition().
    Vector2 ScrollPosition() const { return m_currentScroll; }

    /// The component stays where it is in the window while the content moves.
    void FreezeToCamera(UIComponent* component);
    /// For canvases that grow or shrink in a tween: the tween has the camera meanwhile.
    void SetScrollCameraToBeScaledWithTween(TweenC* tween);
    /// What hangs under it stays in the window, too. None before the first layout.
    const Handle<TransformC>& WindowTC() const { return m_scrollTC; }

    void CreateTouchAreas() override;
    void UpdateChildren() override;
    void ArrangeContents() override;
    void UpdateUniqueCamera() override;
    void UpdateSpecial() override;
    void Step() override;
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase touchPhase, bool touchIsSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;
    bool IsDerivedScrollableCanvas() const override;
    void StopScrollInertia() override { m_scrollInertia = Vector2(0); }

    /// Pixels for each frame; 0 doesn't scroll that way.
    float m_maxScrollInertialX = 0, m_maxScrollInertialY;
    /// The part of the speed that is left after a frame.
    float m_scrollFallOff = 0.85f;
    /// Scrolling canvases around this one hear of its touches, too.
    bool m_passTouchesToScrollableParents = true;
    bool m_freezeParentScrollWhenDragged = true, m_freezeChildrenScrollWhenDragged = true;
    /// Pixels for each frame while it glides to a place.
    float m_maxGlide = std::numeric_limits<float>::infinity();
    /// How the window has moved in this frame, if by more than fingers tremble.
    enum class MoveDir { Left, Right, None };
    MoveDir m_moveDir = MoveDir::None;
    /// How far it stretches beyond an end, in sizes of the canvas.
    float m_maxStretchAgainsLimitX = 0.175f, m_maxStretchAgainsLimitY = 0.175f;

  protected:
    /// Where the window is when the content's first corner is in its own.
    Vector2 BasePosition() const;
    /// Where it is when that child is in the middle, or as near to it as the content allows.
    Vector2 WindowPositionFor(const UIComponent* child) const;
    void SetWindowPosition(Vector2 position);
    void AdjustCamera();
    /// How much of the content the window shows, in its own units.
    Vector2 SeenSize() const { return Vector2(m_actualWidth, m_actualHeight) / m_zoom; }
    /// Each frame while it isn't frozen by another canvas.
    virtual void Scroll();

    /// Carries the camera and the touch area.
    Handle<TransformC> m_scrollTC;
    Vector2 m_scrollInertia{0};
    /// From the base position on. The range goes right and down.
    Vector2 m_position{0}, m_rangeMin{0}, m_rangeMax{0};
    Vector2 m_drag{0};  ///< since the last drag began, in pixels of the screen
    /// A position that was asked for is still to be taken.
    bool m_overrideScrollPosition = true;
    /// It may have to move. A canvas that rests costs nothing.
    bool m_allowScroll = false;

  private:
    void CreateCamera();
    void Glide();
    void Coast();
    float Stretched(float speed, float toMin, float toMax, float size, float limit) const;
    float Released(float& speed, float toMin, float toMax) const;
    void BringTargetIntoView();
    /// Of the range, from the position in it.
    void UpdateShares();
    void StartDrag();
    void EndDrag();
    void PassOn(TouchAreaPhase phase, bool isSecondary, const std::vector<Ref<QLTouch>>& touches);
    const UIScrollableCanvas* OuterCanvas() const;

    float m_zoom = 1;
    Vector2 m_currentScroll{0};
    Link<UIComponent> m_setScrollTarget{Self()};
    bool m_scrollToPos = false;
    Vector2 m_scrollToPosition{0};  // what is left of the way
    Dropped<Delegate<void()>> m_scrollToDelegate{Self()};
    Dropped<std::vector<Ref<UIComponent>>> m_frozenComponents{Self()};
    size_t m_updatedFrozenCount = 0;
    Rect m_prevClipRect{0, 0, 0, 0};
    Vector2 m_dragStartPos{0};
    bool m_dragStartPosSet = false, m_parentScrollFrozen = false, m_childScrollFrozen = false;
    Handle<TweenC> m_currentCameraTween;
};

/// A path that is dragged sideways: ranks, leagues, the season. It hardly stretches at its ends.
class UICSeasonProgressBarScrollableCanvas : public UIScrollableCanvas {
  public:
    TYPE_NAME(UICSeasonProgressBarScrollableCanvas)
    /// It may have to wait until UnfreezeScroll() is called.
    void Construct(UIComponent* parent, const std::string& tag = "Path", bool allowScrollAtStart = true);
};

/// Equal pages beside each other. It comes to rest on one, and a drag over a fifth of the screen turns the
/// page.
class UIScrollableSnappingCanvas : public UIScrollableCanvas {
  public:
    TYPE_NAME(UIScrollableSnappingCanvas)
    void Construct(UIComponent* parent, const std::string& tag, int itemCount);

    /// Told of the page that is nearest to the window.
    void SetPageChangeDelegate(Delegate<void(int)> delegate) { d_pageChangeDelegate = std::move(delegate); }
    /// Told when a drag or a key has turned the page.
    void SetDragPageChangeDelegate(Delegate<void(int)> delegate) {
        d_dragPageChangeDelegate = std::move(delegate);
    }
    void SnapInstantlyToCurrentTargetPage();
    int CurrentPage() const { return m_currentPage; }

    void Step() override;
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase touchPhase, bool touchIsSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;

    /// How many pages it still has to go on, or back when below 0. To be set by whoever turns pages.
    int m_changePage = 0;
    int m_itemCount = 0;
    bool m_turnsPagesByDrag = true;

  private:
    float PageSpacing() const;
    void TurnPage(int by);
    /// Turns pages, and pulls the content to where one fills the window.
    void Snap(float wheel);

    int m_currentPage = 0, m_prevSnapPos = 0;
    bool m_isDragging = false, m_wasDragged = false;
    Dropped<Delegate<void(int)>> d_pageChangeDelegate{Self()}, d_dragPageChangeDelegate{Self()};
};

/// Grows with what it holds, and shrinks to it where that is wanted.
class UIScaleToContentCanvas : public UICanvas {
  public:
    TYPE_NAME(UIScaleToContentCanvas)
    void Construct(UIComponent* parent, const std::string& tag, bool shrinkHorizontally,
                   bool shrinkVertically);

  protected:
    void Layout() override;

  private:
    bool m_shrinkHorizontally = false, m_shrinkVertically = false;
};
