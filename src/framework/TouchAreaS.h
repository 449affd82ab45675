#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/Delegate.h"
#include "engine/Input.h"
#include "engine/SceneObject.h"
#include "framework/Component.h"
#include "native/Vectors.h"

class TransformC;

namespace Engine {
class Mesh;
class MeshCollider;
}  // namespace Engine

/// What a touch does on an area. "In" is over the area, "Out" away from it.
enum class TouchAreaPhase {
    Began = 0,
    DragStart = 1,
    DragEnd = 2,
    MoveIn = 3,
    MoveOut = 4,
    RollIn = 5,
    RollOut = 6,
    ReleaseIn = 7,
    ReleaseOut = 8,  ///< also when the touch was cancelled
    StationaryIn = 9,
    StationaryOut = 10,
};

/// When touches on an area press nothing without a pause before them: after the ends that
/// TouchAreaS::AwaitPause() tells of, or always.
enum class NeedsPause { Never, AfterEnds, Always };

class TouchAreaC;

/// A finger from the frame in which it is first seen until the frame after it lifts.
class QLTouch final : public IPoolable {
  public:
    TYPE_NAME(QLTouch)

    int m_fingerId = 0;
    /// Pixels from the bottom left of the screen.
    Vector2 m_startPosition{0}, m_currentPosition{0};
    /// Since the last event of a finger that is down.
    Vector2 m_deltaPosition{0};
    Engine::TouchPhase m_phase = Engine::TouchPhase::Began;
    /// Has been further from its start than fingers tremble. Stays set.
    bool m_dragged = false;
    bool m_cancelled = false;
    /// It may drag what it began on, but its release presses nothing.
    bool m_pressesNothing = false;
    /// It began on something that may need a pause, and not too soon.
    bool m_isMeant = false;

    /// The area on which the touch began; it has the touch to the end.
    Handle<TouchAreaC> m_primaryArea;
    TouchAreaPhase m_primaryPhase = TouchAreaPhase::ReleaseOut;
    /// An area that the finger rolled onto.
    Handle<TouchAreaC> m_secondaryArea;
    bool m_isOverSecondary = false;
    /// A secondary area that keeps the touch when the finger rolls off it.
    Handle<TouchAreaC> m_lockedSecondary;

    /// Once an area that lets no touches through was hit, only its camera sees the touch.
    bool m_consumed = false;
    Handle<Engine::Camera> m_consumingCamera;

    void Reset() override;
};

/// The touches that an event is about. To keep one for later, take a Handle.
using TouchList = std::vector<Ref<QLTouch>>;

/// An event tells of all touches that did something on the area in the frame; phase and kind are those of the
/// first. A touch that did two things makes two events.
using TouchEventDelegate = Delegate<void(TouchAreaC* touchArea, TouchAreaPhase touchPhase,
                                         bool touchIsSecondary, const TouchList& touches)>;

/// A flat shape on a transform that takes touches.
class TouchAreaC final : public BasicComponent {
  public:
    TYPE_NAME(TouchAreaC)
    TouchAreaC() : BasicComponent(ComponentType::TouchArea) {}
    enum class ColliderShape { Circle = 0, Rect = 1, Mesh = 2 };

    Handle<TransformC> m_TC;
    Handle<Engine::MeshCollider> m_collider;
    ColliderShape m_colliderShape = ColliderShape::Rect;
    /// The only one through which the area is touched.
    Handle<Engine::Camera> m_camera;
    std::string m_name;

    /// Touches may begin on the area; fingers that are down may roll onto it.
    bool m_allowPrimary = true, m_allowSecondary = false;
    /// What lies behind the area is touched as well.
    bool m_letTouchesThrough = false;
    /// A touch that the area takes cancels all others.
    bool m_cancelOtherTouches = true;
    /// Wins over areas behind it, however far these are. Else the one that was hit first does when they are
    /// more than a unit apart.
    bool m_ignoreDepth = false;
    /// Another area has all touches.
    bool m_isResting = false;
    /// How many fingers may roll onto it.
    int m_maxTouches = 1;
    /// A touch begins only on what was under the finger a moment before: for what people have to see first.
    bool m_hasToBeSeen = false;
    /// See TouchAreaS::SetNeedsPause().
    NeedsPause m_needsPause = NeedsPause::Never;
    /// Touches outside the box, in pixels of the screen, pass by. For orthographic cameras.
    bool m_clip = false;
    cpBB m_clipBB;

    /// The touches that have the area.
    int m_touchCount = 0;
    /// The touch on the area was dragged, or the last one was.
    bool m_wasDragged = false;
    /// Where it could be touched of late, in pixels of the screen; empty when it couldn't.
    std::array<Rect, 6> m_places;

    DelegateList<void(TouchAreaC*, TouchAreaPhase, bool, const TouchList&)> d_TouchEventDelegate;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    void Unlink() override { d_TouchEventDelegate.Clear(); }
};

/// Leads from an object that a cast has hit to its touch area.
class TouchAreaBootstrap final : public Engine::Component {
  public:
    COMPONENT(TouchAreaBootstrap)
    Handle<TouchAreaC> m_TAC;
};

/// Turns fingers into events of touch areas. Cameras are asked from the front to the back, and handlers run
/// when all fingers were looked at.
class TouchAreaS {
  public:
    static void Initialize();
    static void Shutdown();

    // --- Areas. A transform carries one at most, and its object goes to the camera's layer.
    static TouchAreaC* AddRectArea(TransformC* _tc, std::string _name, float _width, float _height,
                                   Engine::Camera* _camera, Vector2 _offset = Vector2(0));
    static TouchAreaC* AddCircleArea(TransformC* _tc, std::string _name, float _radius,
                                     Engine::Camera* _camera);
    static TouchAreaC* AddMeshArea(TransformC* _tc, std::string _name, Engine::Mesh* _mesh,
                                   Engine::Camera* _camera);
    static void RemoveArea(TouchAreaC* _area);
    /// Nothing for areas of another shape.
    static void ResizeRectCollider(TouchAreaC* _area, float _width, float _height,
                                   Vector2 _offset = Vector2(0));
    static void ResizeCircleCollider(TouchAreaC* _area, float _radius);
    static void SetCamera(TouchAreaC* _area, Engine::Camera* _camera);
    /// From now on, be it for another price than before. Whoever taps on at the same place meant what was
    /// there before: when the area needs a pause, their touches press nothing until nobody has tapped for a
    /// second.
    static void SetNeedsPause(TouchAreaC* _area, NeedsPause _when);
    /// Something has ended that players tap through, or has opened by itself: NeedsPause::AfterEnds holds
    /// until the next pause. After an end, only until the finger goes elsewhere.
    static void AwaitPause(bool _hasOpened = false);
    static void SetClip(TouchAreaC* _area, float _left, float _right, float _bottom, float _top);
    /// Those that are there now, until they are enabled again. Whatever is off by itself stays so.
    static void DisableAllTouchAreas(const TouchAreaC* _except = nullptr);
    static void EnableAllTouchAreas();

    /// The handler hears of each touch once for each phase; of steady ones once for each logic tick.
    static void AddTouchEventListener(TouchAreaC* _area, TouchEventDelegate _handler) {
        _area->d_TouchEventDelegate.Add(std::move(_handler));
    }
    static void RemoveTouchEventListener(TouchAreaC* _area, const TouchEventDelegate& _handler) {
        _area->d_TouchEventDelegate.Remove(_handler);
    }
    static void RemoveAllTouchEventListeners(TouchAreaC* _area) { _area->d_TouchEventDelegate.Clear(); }

    // --- Touches.
    /// Whether a touch that begins there now would press the area, be it through others.
    static bool IsTouchable(const TouchAreaC* _area, Vector2 _position);
    /// Whether it would reach it if there were no gate, be it too soon to pay.
    static bool IsReachable(const TouchAreaC* _area, Vector2 _position);
    static TouchList GetTouchesOnTAC(const TouchAreaC* _area);
    /// In this frame, wherever it was.
    static TouchList GetBegunTouches();
    /// The areas hear that the touch ended outside. Until the finger lifts, it can still roll onto those that
    /// cancel no others.
    static void CancelTouch(QLTouch* _touch);
    /// Also leaves out the fingers that are still to be looked at in this frame.
    static void CancelAllTouches(const QLTouch* _except = nullptr);
    static void LockSecondaryTouchArea(QLTouch* _touch) {
        _touch->m_lockedSecondary = _touch->m_secondaryArea;
    }
    /// As if the touch had begun there.
    static void SwitchTouchToAnotherTouchArea(QLTouch* _touch, TouchAreaC* _target);
    static void SwitchAllTouchesToTouchArea(TouchAreaC* _target);

    /// Called with the area when a touch begins on one. The last added comes first; one that answers true is
    /// removed.
    static void AddBeginTouchDelegate(Delegate<bool(TouchAreaC*)> _hook);
    /// The same when it ends, and in each frame with none for a finger that has no area.
    static void AddEndTouchDelegate(Delegate<bool(TouchAreaC*)> _hook);

    // --- Switches.
    /// While touch is off, no finger is looked at and no area is told anything.
    static void Disable();
    static void Enable();
    /// Only areas of this camera are touched, unless an override is active; then it counts from its end on.
    static void SetTouchCameraFilter(Engine::Camera* _camera);
    static void RemoveTouchCameraFilter() { SetTouchCameraFilter(nullptr); }
    static Engine::Camera* GetTouchCameraFilter();
    /// A second override takes the place of the first. Screens use UIRootContainer::TakeTouches().
    static void SetOverrideCameraFilter(Engine::Camera* _camera);
    static void RemoveOverrideCameraFilter();
    static bool HasOverrideCameraFilter();
    /// Touches begin only on areas, and roll only onto those, that the gate lets through at that pixel. What
    /// has begun goes on. None lets everything through.
    using Gate = Delegate<bool(const TouchAreaC* area, Vector2 pixel)>;
    static void SetGate(Gate _gate);

    /// The point under a finger as far from the camera as the camera is from its parent. Far away from
    /// everything when the camera shows next to nothing.
    static Vector3 GetTouchWorldPos(const Engine::Camera* _camera, Vector2 _position, float _zOffset);

    /// Early in each frame.
    static void Update();

    /// Seconds that something must have been in its place until a touch on it counts: so the second tap of a
    /// double tap doesn't press what the first one has opened. At most 0.3.
    static inline float m_moment = 0.3f;

    /// How thick fingers are for cameras with perspective, in units of the world.
    static inline float m_fingerRadius = 12;

    static int LiveCount();
};
