#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Any.h"
#include "base/Delegate.h"
#include "base/Maths.h"
#include "engine/Asset.h"
#include "native/Vectors.h"
#include "ui/core/UIChange.h"
#include "ui/core/UIManager.h"

class Entity;
class IUIDrawer;
class QLTouch;
class State;
class TouchAreaC;
class TransformC;
class TweenC;
class UIComponent;
class UIComponentHelper;
enum class TouchAreaPhase;

namespace Engine {
class Camera;
}

/// Draws a component anew each time it is laid out: first removes what it made before.
using UIDrawDelegate = Delegate<void(UIComponent*)>;
/// Starts a tween that shows or hides a component.
using UITweenDelegate = Delegate<TweenC*(UIComponent*)>;

/// The base of all that the interface is made of. A component has a place in its parent, which Update() works
/// out from the top down; one without parent is a root, which stands on the screen and is stepped by
/// UIManager. It lives until it is destroyed.
///
/// Subclasses have a Construct() that calls their base's by name, and replace Layout() and its steps, Step(),
/// the On...() handlers and whatever else is virtual. docs/SCREENS.md shows how screens are written.
class UIComponent : public Object, public LiveCount<UIComponent> {
  public:
    TYPE_NAME(UIComponent)
    /// A camera that isn't given is the parent's, or the UI camera.
    void Construct(UIComponent* parent, bool touchable = false, const std::string& tag = {},
                   Engine::Camera* camera = nullptr);

    // --- The tree.

    /// Moves the component under another one; none makes it a root.
    void Parent(UIComponent* parent);
    /// It becomes a root, which nobody steps unless it is added to the manager.
    void DetachFromParent(bool addToManager = true);
    /// The order of children is that in which they are laid out, and in which lists show them.
    void MoveToIndexAtParentsChildList(int index);
    virtual void RemoveChild(UIComponent* child);
    UIComponent* GetRoot();
    /// The state that owns the screen; none when there is none up to the root.
    State* GetState() const;

    // --- Its end.

    /// Lets the out-tweens of the component and all below it run first; meanwhile nobody can touch it. A
    /// second call ends it at once.
    virtual void Destroy();
    virtual void DestroyNow(bool removeFromManager = true);
    /// At once.
    virtual void DestroyChildren();
    /// These let out-tweens run; a range that isn't one of children does nothing.
    void DestroyChildren(int startIndex);
    void DestroyChildren(int startIndex, int endIndex);
    void DestroyRoot() { GetRoot()->Destroy(); }

    // --- Where it stands. Shows with the next Update().

    void Place(const UIPlace& place);
    virtual void SetWidth(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo);
    virtual void SetHeight(float ratio, RelativeTo relativeTo = UIManager::DefaultRelativeTo);
    void SetSize(float widthRatio, float heightRatio, RelativeTo relativeTo = UIManager::DefaultRelativeTo) {
        SetWidth(widthRatio, relativeTo);
        SetHeight(heightRatio, relativeTo);
    }
    virtual void SetMargins(const UIMargins& margins = UIManager::DefaultMargin);
    /// Leaves an inner box of that size, moved by the offset.
    void SetMarginsWithSizeAndOffset(Vector2 size, Vector2 offset, RelativeTo relativeTo);
    /// Replaces all margins by one on the notch's side, if the screen has one there.
    void AdjustMarginsForNotch(float offset);
    void SetAlign(float horizontal, float vertical) {
        SetHorizontalAlign(horizontal);
        SetVerticalAlign(vertical);
    }
    virtual void SetHorizontalAlign(float horizontal) { m_horizontalAlign = horizontal; }
    virtual void SetVerticalAlign(float vertical) { m_verticalAlign = vertical; }
    virtual void SetDepthOffset(float offset) { m_depthOffset = offset; }
    void SetOffset(float x, float y, RelativeTo relativeTo) { SetOffset(x, y, relativeTo, relativeTo); }
    void SetOffset(float x, float y, RelativeTo relativeToX, RelativeTo relativeToY);
    /// Leaves it out when the parent arranges or measures its children.
    void SetRogue() { m_rogue = true; }

    // --- Layout.

    /// Places and draws the component and all below it. Does nothing once it was destroyed.
    void Update();
    /// The length that a share is taken of.
    float GetRelativeSize(RelativeTo relativeTo) const;
    float GetActualWidth() const { return m_actualWidth; }
    float GetActualHeight() const { return m_actualHeight; }

    // For containers that arrange their children.
    virtual void CalculateReferenceSizes();
    /// Also has the touch area follow.
    virtual void UpdateSize();
    void UpdateOffset();
    void UpdateAlign();
    /// Aligned horizontally, at a height that the container chose.
    void UpdateHorizontalAlign(float yPos);
    void UpdateVerticalAlign(float xPos);
    void UpdateMargins();
    virtual void UpdateChildren();
    /// Without the children's own children, and nothing is placed or drawn.
    void UpdateChildrenSizes();
    void UpdateChildrenAlign();
    /// Where containers place their children, whose sizes are known by then.
    virtual void ArrangeContents() {}
    /// Runs for all of a tree when its root's layout is done.
    virtual void UpdateSpecial();
    virtual void UpdateUniqueCamera() {}

    /// The component's rectangle in shares of the screen, to lay a texture over all of it. The position is
    /// that of the first call unless it is updated.
    Rect GetUVRect(float xScale = 1, float yScale = 1, bool updatePosition = false);
    /// Where its camera shows it, in shares of the screen.
    Rect GetRectInScreenSpace() const;

    // --- Cameras.

    /// A unique camera belongs to the component and goes with it.
    virtual void SetCamera(Engine::Camera* camera, bool affectChildren = false, bool uniqueCamera = true);
    /// The nearest camera up the tree that belongs to a component.
    Engine::Camera* GetUniqueCameraFromParentHierarchy() const;
    /// Lets a scrolling parent show and hide the component as it comes into view and leaves it.
    void SetListenCameraEvents(bool listen) { m_listenCameraEvents = listen; }
    void EnterCamera();
    void ExitCamera();

    // --- Shown, and able to be used. Hidden children stay hidden when their parent is shown.

    /// None when it was hidden already.
    virtual UIComponent* Hide(bool affectChildren = true);
    virtual void Show(bool affectChildren = true);
    /// Stays visible, but neither takes touches nor moves. None when it was disabled already.
    virtual UIComponent* Disable(bool affectChildren = true);
    virtual void Enable(bool affectChildren = true);

    // --- What a touch does.

    /// Called with the component's state as owner: see State::SetAction.
    void SetHitStateActionCall(std::string action) { m_hitStateActionCall = std::move(action); }
    void SetHitStateActionCall(std::string action, Any data);
    /// What goes along with the action; selectors set it for the buttons that listen to them.
    virtual void SetObjectData(Any data) { m_objectData = std::move(data); }
    void SetBeganAction(Delegate<void()> action) { d_beganAction = std::move(action); }
    /// Told whether the finger lifted on the component.
    void SetReleaseAction(Delegate<void(bool)> action) { d_releaseAction = std::move(action); }
    void SetHitAction(Delegate<void()> action) { d_hitAction = std::move(action); }
    /// Has each hit reported to the analytics.
    void SetAnalyticsParams(std::string action, std::string location, std::string name, std::string type);

    void AddListener(UIComponent* listener);
    void RemoveListener(UIComponent* listener);
    void RemoveSender(UIComponent* sender) { sender->RemoveListener(this); }
    /// Sets the listeners' object data.
    void SendToListeners(const Any& data);

    virtual void Hit(QLTouch* hittingTouch);
    virtual void Highlight(bool value);
    virtual void HighlightSecondary(bool value);
    /// A touch that was dragged no longer hits.
    virtual void PreventHit(bool value, bool affectChildren);
    void PreventChildrenHit(bool value);
    virtual void Focus() {}

    virtual void OnTouchBegan(QLTouch* touch);
    virtual void OnTouchMove(QLTouch* touch, bool inside) {}
    virtual void OnTouchStationary(QLTouch* touch, bool inside) {}
    virtual void OnTouchRelease(QLTouch* touch, bool inside);
    virtual void OnTouchRollIn(QLTouch* touch, bool secondary);
    virtual void OnTouchRollOut(QLTouch* touch, bool secondary);
    virtual void OnTouchDragStart(QLTouch* touch);
    virtual void OnTouchDragEnd(QLTouch* touch);
    /// Hears of all touches on the touch area and calls the handlers above.
    virtual void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase touchPhase, bool touchIsSecondary,
                              const std::vector<Ref<QLTouch>>& touches);

    // --- Touch areas. The next layout makes one for a touchable component that has none.

    void SetTouchable() { m_touchable = true; }
    /// A touch area that is there already stays.
    void SetTouchableOff() { m_touchable = false; }
    virtual void SetTouchAreaSizeMultipler(float sizeMultipler) { m_touchAreaSizeMultipler = sizeMultipler; }
    virtual void CreateTouchAreas();
    virtual void RemoveTouchAreas();
    void UpdateCollider();
    /// Those of hidden components stay off.
    void EnableTouchAreas(bool affectChildren = true);
    void DisableTouchAreas(bool affectChildren = true);
    /// Takes the place of TouchHandler().
    void SetTouchHandler(
        Delegate<void(TouchAreaC*, TouchAreaPhase, bool, const std::vector<Ref<QLTouch>>&)> handler);

    /// Touches outside of the nearest clipping parent's box pass by.
    void InheritParentClip();
    void InheritClippingFromUIComponent(const UIComponent* componentToInheritFrom);
    void ChildrenInheritParentClip();
    void ChildrenInheritClippingFromUIComponent(const UIComponent* componentToInheritFrom);

    // --- Scrolling: while one canvas is dragged, those around it and on it stand still.

    virtual void FreezeScroll() { m_scrollFrozen = true; }
    virtual void UnfreezeScroll() { m_scrollFrozen = false; }
    void FreezeParentScroll();
    /// The parents go on after their next step.
    void UnfreezeParentScroll();
    void FreezeChildrenScroll();
    void UnfreezeChildrenScroll();
    /// A scrolling canvas of a class derived from the plain one.
    virtual bool IsDerivedScrollableCanvas() const { return false; }
    virtual void StopScrollInertia() {}

    // --- Looks.

    /// It shows its children one below the other; tabs at its ends look different.
    virtual bool IsVerticalList() const { return false; }
    /// Takes the place of the one before.
    virtual void SetDrawHandler(UIDrawDelegate handler);
    virtual void RemoveDrawHandler() { d_Draw.Clear(); }
    /// To be set as draw handler where the layout needs to be seen: draws the outline.
    virtual void DrawHandler(UIComponent* c);

    void SetTweenIn(UITweenDelegate delegate);
    void SetTweenOut(UITweenDelegate delegate);
    void RemoveTweenIn() { d_TweenIn.Clear(); }
    void RemoveTweenOut() { d_TweenOut.Clear(); }
    /// Starts the in-tweens of the component and all below it.
    virtual void TweenIn();
    virtual void TweenOut(bool removeOutTween = false);

    // --- How it moves, with all that is on it. A change takes the place of the one before it of its kind.

    /// 1 shows it as it is.
    TweenC* FadeTo(const UIChange& change);
    /// From nothing.
    TweenC* Appear(UIChange change = {}) {
        change.from = 0;
        return FadeTo(change);
    }
    /// At once.
    void SetOpacity(float opacity);
    TweenC* ScaleTo(const UIChange& change);
    /// A layout keeps it as far from its place as it is.
    TweenC* Slide(const UISlide& slide);
    /// The same at once.
    void StandAway(Vector2 way);
    /// Where it stands when it has slid nowhere.
    Vector3 PlaceInParent() const { return m_place.value_or(Vector3(0)); }

    // --- When it goes.

    void FadeWhenClosed(float seconds = 0.15f);
    void CloseAfter(float seconds);
    /// By the next touch that begins anywhere else. One on what has opened it does nothing but that.
    void CloseOnTouchElsewhere(UIComponent* opener = nullptr);

    /// With a camera of its own, in front of all that is there now.
    void ShowOverEverything();

    // --- Each frame, after touches and states.

    virtual void Step();

    // --- Values, for what a UIModel binds to a field.

    virtual Any GetValue() { return {}; }
    virtual void SetValue(const Any& value) {}
    virtual void OnValueChange(const Any& newValue, const Any& oldValue) {}

    /// Calls each of a list that may change meanwhile. An error in one is logged.
    static void CallEach(const std::vector<Ref<UIComponent>>& components, const char* what,
                         void (UIComponent::*method)());

    Handle<Entity> m_entity;
    Handle<TransformC> m_TC;
    /// None before the first layout, and on what can't be touched.
    Handle<TouchAreaC> m_TAC;
    Handle<Engine::Camera> m_camera;
    bool m_uniqueCamera = false;
    bool m_listenCameraEvents = false;
    bool m_onCamera = false;
    /// Free for the game.
    std::string m_identifier;
    /// The field of a UIModel that the component shows.
    std::string m_fieldName;

    Ref<UIComponent> m_parent;
    std::vector<Ref<UIComponent>> m_childs;
    /// The children that will be shown or enabled along with this one.
    std::vector<Ref<UIComponent>> m_hiddenChildren, m_disabledChildren;
    std::vector<Ref<UIComponent>> m_listeners, m_senders;
    /// Set on a screen's root.
    Ref<State> m_state;

    bool m_hidden = false, m_disabled = false;
    bool m_rogue = false;

    // What was asked for, and what came out of it in pixels.
    float m_width = 1, m_height = 1;
    RelativeTo m_widthRelativeTo = RelativeTo::ParentWidth, m_heightRelativeTo = RelativeTo::ParentHeight;
    float m_actualWidth = 0, m_actualHeight = 0;
    cpBB m_margins, m_actualMargins;
    RelativeTo m_marginsRelativeTo = RelativeTo::ScreenShortest;
    bool m_ignoreParentMargins = false;
    float m_horizontalAlign = 0.5f, m_verticalAlign = 0.5f;
    float m_depthOffset = -1;
    Vector2 m_offset{0}, m_actualOffset{0};
    RelativeTo m_offsetXRelativeTo = RelativeTo::ParentWidth, m_offsetYRelativeTo = RelativeTo::ParentWidth;
    /// Of the layout that runs.
    float m_tempReferenceWidth = 0, m_tempReferenceHeight = 0;
    cpBB m_tempParentMargins;

    bool m_touchable = false;
    /// Nothing beneath it is touched. For canvases, which let touches through otherwise.
    bool m_stopsTouches = false;
    float m_touchAreaSizeMultipler = 1;
    /// For states to read: true in the frame in which it happened.
    bool m_began = false, m_end = false, m_hit = false;
    Handle<QLTouch> m_hittingTouch;
    bool m_highlight = false, m_highlightSecondary = false, m_isDown = false;
    bool m_dragged = false;
    bool m_preventHit = false;
    bool m_scrollFrozen = false, m_unfreezeScroll = false;

    Delegate<void()> d_beganAction, d_hitAction;
    Delegate<void(bool)> d_releaseAction;
    std::string m_hitStateActionCall;
    Any m_objectData;
    /// Off for components that call the action themselves.
    bool m_automaticHitStateActionCall = true;
    bool isAnalyticsSet = false;
    std::string m_uiAction, m_uiLocation, m_uiName, m_uiType;

    DelegateList<void(UIComponent*)> d_Draw;
    Ref<IUIDrawer> m_drawer;
    DelegateList<TweenC*(UIComponent*)> d_TweenIn, d_TweenOut;
    Handle<TweenC> m_inTween;
    /// The component's own, or the last one below it.
    Handle<TweenC> m_outTween;

    /// Gives new components a UIComponentHelper.
    static inline bool USE_HELPERS = false;

  protected:
    /// What Update() does.
    virtual void Layout();
    /// The draw handler, then the drawer.
    void Draw();
    /// Also hides what was added since the component was hidden.
    void HideEntity() { SwitchEntity(false, true, true); }
    void Unlink() override;

  private:
    void SwitchEntity(bool active, bool visibility, bool touchAreas);
    void MeasureAgainstScreen();
    /// Between the margins, if they count.
    Vector2 ParentSize() const;
    Vector2 AlignedPosition() const;
    /// In the parent, unless it has slid away.
    void StandAt(Vector3 place);
    void OnAwaitedTweenEnd(TweenC*) { DestroyNow(); }
    void CloseIfTouchedElsewhere();

    /// Destroyed as soon as there is no tween to wait for.
    bool m_endsWithTween = false;
    Handle<TweenC> m_awaitedTween;
    bool m_isEnding = false;
    Handle<TweenC> m_fadeTween, m_scaleTween, m_slideTween;
    std::optional<Vector3> m_place;
    Vector2 m_slidAway{0};
    /// None when touches elsewhere don't close it.
    std::optional<int> m_stepsToTouchElsewhere;
    Handle<UIComponent> m_opener;
    Handle<UIComponentHelper> m_helper;
    std::optional<Vector2> m_uvPosition;
};

/// Makes a component and places it:
///
///     auto* plate = Add<UICanvas>(chest, {.height = 0.15 * ParentHeight, .align = {.y = 1}});
template <class T, class P, class... Args>
T* Add(const P& parent, const UIPlace& place, Args&&... args) {
    T* component = New<T>(parent, std::forward<Args>(args)...);
    component->Place(place);
    return component;
}
