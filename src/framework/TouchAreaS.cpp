#include "framework/TouchAreaS.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <span>

#include <glm/geometric.hpp>

#include "base/Guard.h"
#include "engine/Collider.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"

using Engine::Camera;
using Engine::Mesh;
using Engine::MeshCollider;
using Engine::SceneObject;
using Engine::TouchPhase;
using Phase = TouchAreaPhase;

namespace {

/// How thick fingers are on orthographic cameras, in pixels.
constexpr float kFingerPixels = 12;
/// How far a finger moves until it drags something, as a share of the shorter side of the screen.
constexpr float kDragThreshold = 0.05f;
/// Areas that lie closer together may be hit in any order; the nearer one wins.
constexpr float kSameDepth = 1;
/// How often the places of areas are noted.
constexpr int kTicksBetweenPlaces = 3;
/// A pause is a second without a tap, in moments.
constexpr float kMomentsOfPause = 3.3f;
/// Taps that lie no further apart are at the same place, as a share of the shorter side of the screen.
constexpr float kSamePlace = 0.1f;
/// So many taps are remembered, since thumbs take turns.
constexpr size_t kLastTaps = 3;

struct TouchEvent {
    Handle<TouchAreaC> area;
    Phase phase;  // this and the next are those of the first touch
    bool isSecondary;
    TouchList touches;
};

struct CameraFilter {
    Handle<Camera> camera, afterOverride;
    bool isOverridden = false;
};

using Hooks = std::vector<Delegate<bool(TouchAreaC*)>>;

struct TouchRegistry {
    DynamicArray<QLTouch> touches{10};
    DynamicArray<TouchAreaC> areas{100};
    std::deque<TouchEvent> events;  // that are still to be told
    Hooks beginHooks, endHooks;
    CameraFilter filter;
    TouchAreaS::Gate gate;
    std::vector<Vector2> taps;  // the last ones since a pause, without those that were meant
    int ticksSinceTap = 0;
    bool awaitsPause = false;  // of whoever taps on there, since something has ended
    bool hasOpened = false;    // for what has opened by itself
    bool isDisabled = false;
    bool passIsOver = false;
    int ticksToPlaces = 0;
};
std::unique_ptr<TouchRegistry> g_touches;

TouchRegistry& AllTouches() {
    if (!g_touches) ThrowNone("touch system");
    return *g_touches;
}

/// Has an area told about a touch. An event takes several touches, but each only once: a touch that does two
/// things on an area in one frame makes two events.
void Tell(TouchAreaC* area, QLTouch* touch, Phase phase, bool isSecondary) {
    TouchRegistry& all = AllTouches();
    if (all.isDisabled || !area->d_TouchEventDelegate) return;
    bool isTold = false;
    for (TouchEvent& event : all.events) {
        const TouchList& touches = event.touches;
        if (event.area != area || std::find(touches.begin(), touches.end(), touch) != touches.end()) continue;
        event.touches.emplace_back(touch);
        isTold = true;
    }
    if (!isTold) all.events.push_back({area, phase, isSecondary, {touch}});
}

void TellPrimary(TouchAreaC* area, QLTouch* touch, Phase phase) {
    touch->m_primaryPhase = phase;
    Tell(area, touch, phase, false);
}

void LetGo(TouchAreaC* area) {
    area->m_touchCount = std::max(0, area->m_touchCount - 1);
}

bool IsOver(Phase phase) {
    return phase == Phase::Began || phase == Phase::MoveIn || phase == Phase::RollIn ||
           phase == Phase::StationaryIn;
}

bool IsReleased(Phase phase) {
    return phase == Phase::ReleaseIn || phase == Phase::ReleaseOut;
}

// --- What lies under a finger

bool IsOn(const TouchAreaC& area) {
    return area.m_active && !area.m_isResting;
}

bool IsSolid(const TouchAreaC* area) {
    return area && !area->m_letTouchesThrough;
}

/// The areas that a touch may take on one camera.
struct AreasUnder {
    TouchAreaC* primary = nullptr;
    TouchAreaC* secondary = nullptr;
    float primaryDepth = 0, secondaryDepth = 0;

    void Add(TouchAreaC* area, float depth) {
        if (area->m_allowPrimary && (!primary || Wins(*area, depth, primaryDepth))) {
            const bool givesWay = primary && primary->m_allowSecondary && primary->m_letTouchesThrough;
            if (givesWay && (!secondary || primaryDepth < secondaryDepth)) {
                secondary = primary;
                secondaryDepth = primaryDepth;
            }
            primary = area;
            primaryDepth = depth;
        } else if (area->m_allowSecondary && !IsSolid(primary) &&
                   (!secondary || Wins(*area, depth, secondaryDepth))) {
            secondary = area;
            secondaryDepth = depth;
        }
    }

    /// Over an area that was hit before.
    static bool Wins(const TouchAreaC& area, float depth, float otherDepth) {
        return depth < otherDepth && (otherDepth - depth <= kSameDepth || area.m_ignoreDepth);
    }
};

bool IsClippedAt(const TouchAreaC& area, Vector2 position, float radius) {
    const cpBB finger(position.x - radius, position.y - radius, position.x + radius, position.y + radius);
    return area.m_clip && !ChipmunkProWrapper::ucpBBIntersects(finger, area.m_clipBB);
}

AreasUnder FindAreas(const Camera& camera, Vector2 position) {
    const SceneObject& eye = *camera.Owner();
    const Vector3 target = TouchAreaS::GetTouchWorldPos(&camera, position, 0);
    float radius = TouchAreaS::m_fingerRadius;
    Vector3 origin = eye.Position(), direction = target - origin;
    if (camera.m_orthographic) {
        const Vector3 seen = eye.PointToLocal(target);
        radius = kFingerPixels * 2 * camera.m_size / static_cast<float>(CameraS::m_screenHeight);
        origin = eye.PointToWorld({seen.x, seen.y, 0});
        direction = eye.Forward();
    }
    AreasUnder under;
    for (const Engine::CastHit& hit :
         Engine::SphereCast(origin, radius, direction, camera.m_far, eye.Layer())) {
        const TouchAreaBootstrap* link = hit.object->Find<TouchAreaBootstrap>();
        TouchAreaC* area = link ? link->m_TAC.Get() : nullptr;
        if (!area || !IsOn(*area)) continue;
        if (camera.m_orthographic && IsClippedAt(*area, position, radius)) continue;
        under.Add(area, eye.PointToLocal(hit.object->Position()).z);
    }
    return under;
}

// --- What lay there a moment ago

/// Empty when no touch could begin there now.
Rect PlaceOf(const TouchAreaC& area) {
    const Camera* filter = TouchAreaS::GetTouchCameraFilter();
    const SceneObject& object = *area.m_TC->transform;
    if (AllTouches().isDisabled || !IsOn(area) || !object.IsActiveInScene() || !area.m_camera ||
        (filter && filter != area.m_camera))
        return {};
    const Bounds& shape = area.m_collider->GetMesh()->LocalBounds();
    const Vector2 lower(area.m_camera->WorldToScreen(object.PointToWorld(shape.min))),
        upper(area.m_camera->WorldToScreen(object.PointToWorld(shape.max)));
    return {lower.x, lower.y, upper.x - lower.x, upper.y - lower.y};
}

void NotePlaces() {
    TouchRegistry& all = AllTouches();
    all.ticksToPlaces -= Main::m_ticksPerFrame;
    if (all.ticksToPlaces > 0) return;
    // In step with the clock, also when frames take two ticks.
    all.ticksToPlaces = std::max(all.ticksToPlaces + kTicksBetweenPlaces, 1);
    for (int i = 0; i < all.areas.Count(); ++i) {
        TouchAreaC& area = *all.areas.At(i);
        if (!area.m_hasToBeSeen) continue;
        std::ranges::rotate(area.m_places, area.m_places.end() - 1);
        area.m_places.front() = PlaceOf(area);
    }
}

float ShareOfScreen(float share) {
    return share * static_cast<float>(std::min(CameraS::m_screenWidth, CameraS::m_screenHeight));
}

bool TapsOn(Vector2 pixel) {
    return std::ranges::any_of(AllTouches().taps, [pixel](Vector2 tap) {
        return glm::distance(tap, pixel) <= ShareOfScreen(kSamePlace);
    });
}

void ForgetTaps() {
    AllTouches().taps.clear();
    AllTouches().awaitsPause = false;
}

/// Whoever taps on at the same place meant what was there before.
bool ComesTooSoon(const TouchAreaC& area, Vector2 pixel) {
    const bool needsPause = area.m_needsPause == NeedsPause::Always ||
                            (area.m_needsPause == NeedsPause::AfterEnds && AllTouches().awaitsPause);
    return needsPause && TapsOn(pixel);
}

bool WasUnder(const TouchAreaC& area, Vector2 pixel) {
    if (!area.m_hasToBeSeen) return true;
    const long count = std::lround(TouchAreaS::m_moment / Main::m_dt / kTicksBetweenPlaces);
    const auto places = std::span(area.m_places).first(static_cast<size_t>(count));
    return std::ranges::all_of(places, [pixel](const Rect& place) {
        return place.width > 0 && Rect{place.x - kFingerPixels, place.y - kFingerPixels,
                                       place.width + 2 * kFingerPixels, place.height + 2 * kFingerPixels}
                                      .Contains(pixel);
    });
}

bool IsLetThrough(const TouchAreaC* area, Vector2 pixel) {
    const TouchAreaS::Gate& gate = AllTouches().gate;
    return !gate || gate(area, pixel);
}

// --- One touch on one camera

/// Whether the touch can meet areas of the camera: what it has met so far binds it to one.
bool IsSeenBy(const Camera* camera, const QLTouch& touch) {
    const Camera* filter = TouchAreaS::GetTouchCameraFilter();
    if (filter && filter != camera) return false;
    if (touch.m_consumed && touch.m_consumingCamera != camera) return false;
    for (const TouchAreaC* area : {touch.m_primaryArea.Get(), touch.m_secondaryArea.Get()}) {
        if (area && area->m_camera != camera) return false;
    }
    return true;
}

void CheckDrag(QLTouch* touch) {
    if (touch->m_dragged ||
        glm::distance(touch->m_startPosition, touch->m_currentPosition) <= ShareOfScreen(kDragThreshold))
        return;
    touch->m_dragged = true;
    for (TouchAreaC* area : {touch->m_primaryArea.Get(), touch->m_secondaryArea.Get()}) {
        if (!area) continue;
        area->m_wasDragged = true;
        Tell(area, touch, Phase::DragStart, area != touch->m_primaryArea);
    }
}

/// What a finger that is down does now: it moves or stands still.
Phase SteadyPhase(QLTouch* touch, bool isOver) {
    if (touch->m_phase != TouchPhase::Moved) return isOver ? Phase::StationaryIn : Phase::StationaryOut;
    CheckDrag(touch);
    return isOver ? Phase::MoveIn : Phase::MoveOut;
}

/// Before an area takes a touch.
void PrepareFor(TouchAreaC* area, const QLTouch* touch) {
    if (area->m_cancelOtherTouches) TouchAreaS::CancelAllTouches(touch);
    if (area->m_touchCount == 0) area->m_wasDragged = false;
    ++area->m_touchCount;
}

void StepPrimary(QLTouch* touch, TouchAreaC* under) {
    TouchAreaC* area = touch->m_primaryArea;
    if (!area) {
        if (!under || touch->m_phase != TouchPhase::Began) return;
        const Vector2 pixel = touch->m_currentPosition;
        touch->m_pressesNothing = ComesTooSoon(*under, pixel);
        touch->m_isMeant = under->m_needsPause != NeedsPause::Never && !touch->m_pressesNothing;
        if (!WasUnder(*under, pixel) || !IsLetThrough(under, pixel)) {  // nor does it reach what lies behind
            touch->m_consumed = true;
            touch->m_consumingCamera = under->m_camera;
            // It was on its way when that opened, so it counts as a tap.
            if (AllTouches().awaitsPause && AllTouches().hasOpened) touch->m_isMeant = false;
            return;
        }
        PrepareFor(under, touch);
        touch->m_primaryArea = under;
        return TellPrimary(under, touch, Phase::Began);
    }
    const bool isOver = area == under;
    if (touch->m_phase == TouchPhase::Ended) {
        if (area->m_wasDragged) Tell(area, touch, Phase::DragEnd, false);
        LetGo(area);
        return TellPrimary(area, touch, isOver ? Phase::ReleaseIn : Phase::ReleaseOut);
    }
    if (isOver != IsOver(touch->m_primaryPhase))
        Tell(area, touch, isOver ? Phase::RollIn : Phase::RollOut, false);
    TellPrimary(area, touch, SteadyPhase(touch, isOver));
}

bool IsOverSecondary(const QLTouch& touch, const AreasUnder& under) {
    const TouchAreaC* area = touch.m_secondaryArea;
    if (!area) return false;
    if (under.primary == area) return true;
    const bool isCovered =
        under.primary && under.primary->m_allowSecondary && under.primary != touch.m_primaryArea;
    return under.secondary == area && !isCovered;
}

void RollOffSecondary(QLTouch* touch) {
    TouchAreaC* area = touch->m_secondaryArea;
    touch->m_isOverSecondary = false;
    Tell(area, touch, Phase::RollOut, true);
    if (area == touch->m_lockedSecondary) return;
    LetGo(area);
    touch->m_secondaryArea = nullptr;
}

void RollOntoSecondary(QLTouch* touch, const AreasUnder& under) {
    const auto isOpen = [touch](const TouchAreaC* area) {
        return area && area->m_allowSecondary && area != touch->m_primaryArea;
    };
    TouchAreaC* area = isOpen(under.primary) ? under.primary : under.secondary;
    if (!isOpen(area) || area->m_touchCount >= area->m_maxTouches ||
        !IsLetThrough(area, touch->m_currentPosition))
        return;
    if (touch->m_cancelled && area->m_cancelOtherTouches) return;  // a hand may rest where another one plays
    PrepareFor(area, touch);
    touch->m_secondaryArea = area;
    touch->m_isOverSecondary = true;
    Tell(area, touch, Phase::RollIn, true);
}

void ReleaseSecondary(QLTouch* touch) {
    TouchAreaC* area = touch->m_secondaryArea;
    if (!area) return;
    if (touch->m_dragged) Tell(area, touch, Phase::DragEnd, true);
    LetGo(area);
    Tell(area, touch, area == touch->m_lockedSecondary ? Phase::ReleaseOut : Phase::RollOut, true);
    touch->m_secondaryArea = touch->m_lockedSecondary = nullptr;
}

void StepSecondary(QLTouch* touch, const AreasUnder& under) {
    const bool hasEnded = touch->m_phase == TouchPhase::Ended;
    if (IsOverSecondary(*touch, under)) {
        if (hasEnded) return ReleaseSecondary(touch);
        TouchAreaC* area = touch->m_secondaryArea;
        if (!touch->m_isOverSecondary) Tell(area, touch, Phase::RollIn, true);
        touch->m_isOverSecondary = true;
        return Tell(area, touch, SteadyPhase(touch, true), true);
    }
    if (touch->m_secondaryArea && touch->m_isOverSecondary) {
        RollOffSecondary(touch);
    } else if (touch->m_secondaryArea && !hasEnded) {
        Tell(touch->m_secondaryArea, touch, SteadyPhase(touch, false), true);
    }
    if (!touch->m_lockedSecondary) RollOntoSecondary(touch, under);
    if (hasEnded) ReleaseSecondary(touch);
}

// --- One touch

void CallHooks(Hooks& hooks, TouchAreaC* area) {
    for (size_t i = hooks.size(); i-- > 0;) {
        Guarded("touch hook", [&] {
            if (hooks[i](area)) hooks.erase(hooks.begin() + static_cast<ptrdiff_t>(i));
        });
    }
}

void Step(QLTouch* touch) {
    if (!touch->m_primaryArea) touch->m_primaryPhase = Phase::ReleaseOut;  // it may have been removed
    for (size_t i = CameraS::m_cameras.size(); i-- > 0;) {
        Camera* camera = CameraS::m_cameras[i];
        if (!camera || !IsSeenBy(camera, *touch)) continue;
        const AreasUnder under = FindAreas(*camera, touch->m_currentPosition);
        if (IsSolid(under.primary) || IsSolid(under.secondary)) {
            touch->m_consumed = true;
            touch->m_consumingCamera = camera;
        }
        StepPrimary(touch, under.primary);
        StepSecondary(touch, under);
    }
    if (IsReleased(touch->m_primaryPhase)) {
        CallHooks(AllTouches().endHooks, touch->m_primaryArea);
    } else if (touch->m_primaryPhase == Phase::Began) {
        CallHooks(AllTouches().beginHooks, touch->m_primaryArea);
    }
}

/// Lets go of fingers that have lifted: in the last frame, or unseen, while touch was off or after a
/// cancellation. A finger that begins anew has lifted, too.
void ForgetLifted(const std::vector<Engine::Touch>& fingers) {
    DynamicArray<QLTouch>& touches = AllTouches().touches;
    for (int i = touches.Count() - 1; i >= 0; --i) {
        QLTouch* touch = touches.At(i);
        const auto isStillDown = [touch](const Engine::Touch& finger) {
            return finger.finger == touch->m_fingerId && finger.phase != TouchPhase::Began;
        };
        if (std::any_of(fingers.begin(), fingers.end(), isStillDown)) continue;
        if (touch->m_primaryArea && !IsReleased(touch->m_primaryPhase)) LetGo(touch->m_primaryArea);
        if (touch->m_secondaryArea) LetGo(touch->m_secondaryArea);
        touches.RemoveItem(touch);
    }
}

QLTouch* FindTouch(int fingerId) {
    const DynamicArray<QLTouch>& touches = AllTouches().touches;
    for (int i = 0; i < touches.Count(); ++i) {
        if (touches.At(i)->m_fingerId == fingerId) return touches.At(i);
    }
    return nullptr;
}

/// Wherever a finger lifts, also while touch is off, unless it was meant: so ten upgrades in a row are ten.
void NoteTap(const Engine::Touch& finger) {
    if (finger.phase != TouchPhase::Ended) return;
    const QLTouch* touch = FindTouch(finger.finger);
    if (touch && touch->m_isMeant) return;
    TouchRegistry& all = AllTouches();
    all.ticksSinceTap = 0;
    // Whoever moves a list wants what comes.
    if (touch && glm::distance(touch->m_startPosition, finger.position) > ShareOfScreen(kDragThreshold))
        return;
    // The finger has gone elsewhere. What has opened by itself may lie there, too.
    if (all.awaitsPause && !all.hasOpened && !TapsOn(finger.position)) ForgetTaps();
    if (all.taps.size() == kLastTaps) all.taps.erase(all.taps.begin());
    all.taps.push_back(finger.position);
}

void Follow(const Engine::Touch& finger) {
    const bool hasEnded = finger.phase == TouchPhase::Ended || finger.phase == TouchPhase::Canceled;
    QLTouch* touch = FindTouch(finger.finger);
    if (!touch) {
        if (hasEnded) return;  // it came down unseen
        touch = AllTouches().touches.AddItem();
        touch->m_fingerId = finger.finger;
        touch->m_startPosition = touch->m_currentPosition = finger.position;
    } else {
        touch->m_deltaPosition = finger.position - touch->m_currentPosition;
        if (!hasEnded) touch->m_deltaPosition /= static_cast<float>(Main::m_ticksPerFrame);
        touch->m_currentPosition = finger.position;
        touch->m_phase = hasEnded ? TouchPhase::Ended : finger.phase;
    }
    Step(touch);
}

void Deliver(const TouchEvent& event) {
    const bool isSteady = event.phase == Phase::MoveIn || event.phase == Phase::MoveOut ||
                          event.phase == Phase::StationaryIn || event.phase == Phase::StationaryOut;
    for (int i = isSteady ? Main::m_ticksPerFrame : 1; i > 0; --i) {
        TouchAreaC* area = event.area;
        if (!area || AllTouches().isDisabled) return;
        const std::string place = "touch area " + area->m_name;
        Guarded(place.c_str(),
                [&] { area->d_TouchEventDelegate(area, event.phase, event.isSecondary, event.touches); });
    }
}

void TellAreas() {
    std::deque<TouchEvent>& events = AllTouches().events;
    while (!events.empty()) {
        const TouchEvent event = std::move(events.front());
        events.pop_front();
        Deliver(event);
    }
}

// --- Colliders

Mesh* RectMesh(float width, float height, Vector2 offset) {
    Mesh* mesh = Mesh::Quad(width, height);
    for (Vector3& corner : mesh->m_positions)
        corner += Vector3(offset, 0);
    return mesh;
}

Mesh* CircleMesh(float radius) {
    constexpr uint32_t kCorners = 16;
    Mesh* mesh = New<Mesh>();
    for (uint32_t i = 0; i < kCorners; ++i) {
        const float angle = static_cast<float>(i) * 360 / kCorners * kDegreesToRadians;
        mesh->m_positions.push_back(radius * Vector3(std::cos(angle), std::sin(angle), 0));
        if (i >= 2) mesh->m_triangles.insert(mesh->m_triangles.end(), {0, i, i - 1});
    }
    return mesh;
}

TouchAreaC* AddArea(TransformC* tc, std::string name, TouchAreaC::ColliderShape shape, Mesh* mesh,
                    Camera* camera) {
    TouchAreaC* area = AllTouches().areas.AddItem();
    area->m_TC = tc;
    area->m_name = std::move(name);
    area->m_colliderShape = shape;
    area->m_collider = tc->transform->Add<MeshCollider>();
    area->m_collider->SetMesh(mesh);
    tc->transform->Add<TouchAreaBootstrap>()->m_TAC = area;
    TouchAreaS::SetCamera(area, camera);
    EntityManager::AddComponentToEntity(tc->p_entity, area);
    return area;
}

}  // namespace

void QLTouch::Reset() {
    m_deltaPosition = Vector2(0);
    m_phase = TouchPhase::Began;
    m_dragged = m_cancelled = m_pressesNothing = m_isMeant = m_consumed = m_isOverSecondary = false;
    m_primaryArea = m_secondaryArea = m_lockedSecondary = nullptr;
    m_primaryPhase = Phase::ReleaseOut;
    m_consumingCamera = nullptr;
}

void TouchAreaC::Reset() {
    BasicComponent::Reset();
    m_allowPrimary = m_cancelOtherTouches = true;
    m_allowSecondary = m_letTouchesThrough = m_ignoreDepth = m_clip = m_wasDragged = false;
    m_hasToBeSeen = m_isResting = false;
    m_needsPause = NeedsPause::Never;
    m_maxTouches = 1;
    m_touchCount = 0;
    m_places = {};
    d_TouchEventDelegate.Clear();
}

void TouchAreaC::RemoveFromSystem(bool) {
    TouchAreaS::RemoveArea(this);
}

void TouchAreaS::Initialize() {
    g_touches = std::make_unique<TouchRegistry>();
}

void TouchAreaS::Shutdown() {
    g_touches.reset();
}

// --- Areas

TouchAreaC* TouchAreaS::AddRectArea(TransformC* _tc, std::string _name, float _width, float _height,
                                    Camera* _camera, Vector2 _offset) {
    return AddArea(_tc, std::move(_name), TouchAreaC::ColliderShape::Rect, RectMesh(_width, _height, _offset),
                   _camera);
}

TouchAreaC* TouchAreaS::AddCircleArea(TransformC* _tc, std::string _name, float _radius, Camera* _camera) {
    return AddArea(_tc, std::move(_name), TouchAreaC::ColliderShape::Circle, CircleMesh(_radius), _camera);
}

TouchAreaC* TouchAreaS::AddMeshArea(TransformC* _tc, std::string _name, Mesh* _mesh, Camera* _camera) {
    return AddArea(_tc, std::move(_name), TouchAreaC::ColliderShape::Mesh, _mesh, _camera);
}

void TouchAreaS::RemoveArea(TouchAreaC* _area) {
    if (!_area || !_area->p_entity) return;
    if (MeshCollider* collider = _area->m_collider) {
        if (TouchAreaBootstrap* link = collider->Owner()->Find<TouchAreaBootstrap>()) link->Destroy();
        collider->Destroy();
    }
    EntityManager::RemoveComponentFromEntity(_area);
    AllTouches().areas.RemoveItem(_area);
}

void TouchAreaS::ResizeRectCollider(TouchAreaC* _area, float _width, float _height, Vector2 _offset) {
    if (_area->m_colliderShape != TouchAreaC::ColliderShape::Rect) return;
    const Bounds& present = _area->m_collider->GetMesh()->LocalBounds();
    if (present.Size() == Vector3(_width, _height, 0) && present.Center() == Vector3(_offset, 0)) return;
    _area->m_collider->SetMesh(RectMesh(_width, _height, _offset));
}

void TouchAreaS::ResizeCircleCollider(TouchAreaC* _area, float _radius) {
    if (_area->m_colliderShape != TouchAreaC::ColliderShape::Circle) return;
    if (_area->m_collider->GetMesh()->LocalBounds().max.x == _radius) return;
    _area->m_collider->SetMesh(CircleMesh(_radius));
}

void TouchAreaS::SetCamera(TouchAreaC* _area, Camera* _camera) {
    _area->m_camera = _camera;
    _area->m_TC->transform->SetLayer(_camera->Owner()->Layer());
}

void TouchAreaS::SetClip(TouchAreaC* _area, float _left, float _right, float _bottom, float _top) {
    _area->m_clip = true;
    _area->m_clipBB = {_left, _bottom, _right, _top};
}

void TouchAreaS::SetNeedsPause(TouchAreaC* _area, NeedsPause _when) {
    _area->m_needsPause = _when;
    _area->m_places = {};
}

void TouchAreaS::AwaitPause(bool _hasOpened) {
    AllTouches().awaitsPause = true;
    AllTouches().hasOpened = _hasOpened;
    AllTouches().ticksSinceTap = 0;
}

void TouchAreaS::DisableAllTouchAreas(const TouchAreaC* _except) {
    for (TouchAreaC* area : AllTouches().areas.ToArray()) {
        area->m_isResting = area != _except;
        area->m_touchCount = 0;
    }
    AllTouches().passIsOver = true;
}

void TouchAreaS::EnableAllTouchAreas() {
    for (TouchAreaC* area : AllTouches().areas.ToArray())
        area->m_isResting = false;
}

// --- Touches

bool TouchAreaS::IsTouchable(const TouchAreaC* _area, Vector2 _position) {
    return IsReachable(_area, _position) && IsLetThrough(_area, _position) &&
           !ComesTooSoon(*_area, _position);
}

bool TouchAreaS::IsReachable(const TouchAreaC* _area, Vector2 _position) {
    if (AllTouches().isDisabled) return false;
    const Camera* filter = GetTouchCameraFilter();
    for (size_t i = CameraS::m_cameras.size(); i-- > 0;) {
        const Camera* camera = CameraS::m_cameras[i];
        if (!camera || (filter && filter != camera)) continue;
        const AreasUnder under = FindAreas(*camera, _position);
        if (under.primary == _area || under.secondary == _area) return WasUnder(*_area, _position);
        if (under.primary || IsSolid(under.secondary)) return false;
    }
    return false;
}

TouchList TouchAreaS::GetTouchesOnTAC(const TouchAreaC* _area) {
    TouchList touches;
    for (QLTouch* touch : AllTouches().touches.ToArray()) {
        if (_area && (touch->m_primaryArea == _area || touch->m_secondaryArea == _area))
            touches.emplace_back(touch);
    }
    return touches;
}

TouchList TouchAreaS::GetBegunTouches() {
    TouchList touches;
    for (QLTouch* touch : AllTouches().touches.ToArray()) {
        if (touch->m_phase == TouchPhase::Began) touches.emplace_back(touch);
    }
    return touches;
}

void TouchAreaS::CancelTouch(QLTouch* _touch) {
    if (_touch->m_cancelled) return;
    TouchAreaC* primary = _touch->m_primaryArea;
    TouchAreaC* secondary = _touch->m_secondaryArea;
    if (primary && !IsReleased(_touch->m_primaryPhase)) {
        LetGo(primary);
        TellPrimary(primary, _touch, Phase::ReleaseOut);
    }
    if (secondary && secondary != primary) {
        LetGo(secondary);
        Tell(secondary, _touch, Phase::RollOut, true);
    }
    _touch->m_primaryArea = _touch->m_secondaryArea = _touch->m_lockedSecondary = nullptr;
    _touch->m_phase = TouchPhase::Canceled;
    _touch->m_cancelled = true;
}

void TouchAreaS::CancelAllTouches(const QLTouch* _except) {
    for (QLTouch* touch : AllTouches().touches.ToArray())
        if (!_except || touch->m_fingerId != _except->m_fingerId) CancelTouch(touch);
    for (TouchAreaC* area : AllTouches().areas.ToArray())
        area->m_touchCount = 0;
    AllTouches().passIsOver = true;
}

void TouchAreaS::SwitchTouchToAnotherTouchArea(QLTouch* _touch, TouchAreaC* _target) {
    for (TouchAreaC* area : {_touch->m_primaryArea.Get(), _touch->m_secondaryArea.Get()}) {
        if (!area) continue;
        LetGo(area);
        area->m_wasDragged = false;
    }
    _touch->m_primaryArea = _target;
    _touch->m_primaryPhase = Phase::Began;
    _touch->m_secondaryArea = nullptr;
    _touch->m_consumingCamera = _target->m_camera;
}

void TouchAreaS::SwitchAllTouchesToTouchArea(TouchAreaC* _target) {
    for (QLTouch* touch : AllTouches().touches.ToArray()) {
        if (!touch->m_cancelled) SwitchTouchToAnotherTouchArea(touch, _target);
    }
}

void TouchAreaS::AddBeginTouchDelegate(Delegate<bool(TouchAreaC*)> _hook) {
    AllTouches().beginHooks.push_back(std::move(_hook));
}

void TouchAreaS::AddEndTouchDelegate(Delegate<bool(TouchAreaC*)> _hook) {
    AllTouches().endHooks.push_back(std::move(_hook));
}

// --- Switches

void TouchAreaS::Disable() {
    AllTouches().isDisabled = true;
}

void TouchAreaS::Enable() {
    AllTouches().isDisabled = false;
}

void TouchAreaS::SetTouchCameraFilter(Camera* _camera) {
    CameraFilter& filter = AllTouches().filter;
    (filter.isOverridden ? filter.afterOverride : filter.camera) = _camera;
}

Camera* TouchAreaS::GetTouchCameraFilter() {
    return AllTouches().filter.camera;
}

void TouchAreaS::SetOverrideCameraFilter(Camera* _camera) {
    CameraFilter& filter = AllTouches().filter;
    if (!filter.isOverridden) filter.afterOverride = filter.camera;
    filter.camera = _camera;
    filter.isOverridden = true;
}

void TouchAreaS::RemoveOverrideCameraFilter() {
    CameraFilter& filter = AllTouches().filter;
    if (filter.isOverridden) filter.camera = filter.afterOverride;
    filter.isOverridden = false;
}

bool TouchAreaS::HasOverrideCameraFilter() {
    return AllTouches().filter.isOverridden;
}

void TouchAreaS::SetGate(Gate _gate) {
    AllTouches().gate = std::move(_gate);
}

Vector3 TouchAreaS::GetTouchWorldPos(const Camera* _camera, Vector2 _position, float _zOffset) {
    if (_camera->m_viewport.width < 0.01f || _camera->m_viewport.height < 0.01f)
        return Vector3(std::numeric_limits<float>::max());
    const float depth = glm::length(_camera->Owner()->LocalPosition()) + _zOffset;
    return _camera->ScreenToWorld({_position, depth});
}

// --- Each frame

void TouchAreaS::Update() {
    TouchRegistry& all = AllTouches();
    NotePlaces();
    all.ticksSinceTap += Main::m_ticksPerFrame;
    if (static_cast<float>(all.ticksSinceTap) * Main::m_dt >= kMomentsOfPause * m_moment) ForgetTaps();
    const std::vector<Engine::Touch>& fingers = Engine::Input::Touches();
    std::ranges::for_each(fingers, NoteTap);
    if (all.isDisabled) return;
    TellAreas();  // what was cancelled since the last frame, before its fingers are forgotten
    ForgetLifted(fingers);
    all.passIsOver = false;
    for (size_t i = 0; i < fingers.size() && !all.passIsOver && !all.isDisabled; ++i)
        Guarded("touch", [&] { Follow(fingers[i]); });
    TellAreas();
}

int TouchAreaS::LiveCount() {
    return AllTouches().areas.Count();
}
