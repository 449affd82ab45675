/*
 * Lets a finger move, turn, flip, copy, remove and link elements of a level through a round handle
 * and the buttons around it. Construct() hangs the elements' entities on a transform at their
 * middle and rests their bodies; Destroy() undoes both. Between the two, touch events reach the
 * handlers, which keep what a drag needs from its first event to its release, change the elements,
 * report the change to the level and make an undo action. The handle lives in pixels from the
 * middle of the screen, the elements in the world, and CameraS leads from one to the other.
 * Handlers that call GizmoManager::Update() end the gizmo they run in, so they work on local lists
 * from there on.
 */
#include "editor/Gizmo.h"

#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "content/AssetTables.h"
#include "content/ResourceManager.h"
#include "editor/EditorState.h"
#include "editor/Placing.h"
#include "editor/UndoManager.h"
#include "engine/Camera.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/ToolBox.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "physics/ChipmunkProS.h"
#include "ui/core/UIManager.h"
#include "ui/draw/GGData.h"

namespace Corbeline {

namespace {

// With a resting finger 100 pixels away, the rest of the way shrinks to 61.8, 38.2 and 23.6 pixels
// over three events.
constexpr float kEasing = 0.382f;  // of the way to the finger, each frame
// The depth of the handle on the screen while it is dragged. The depth of the elements comes from
// m_tacTCDepth instead.
constexpr float kDraggedDepth = -10;
// In units of the world. A node exactly this far from the finger is already out of reach.
constexpr float kLinkReach = 50;

Vector2 HalfScreen() {
    return Vector2(UIManager::ScreenWidth, UIManager::ScreenHeight) * 0.5f;
}

/// In pixels from the middle of the screen.
Vector2 OnScreen(Vector3 worldPos) {
    return Vector2(CameraS::m_mainCamera->WorldToScreen(worldPos)) - HalfScreen();
}

// There has to be a touch in the list; handlers ask IsOwnTouch() first, which lets only lists of
// one pass.
Vector2 FingerPos(const TouchList& touches) {
    return touches[0]->m_currentPosition;
}

// Too short a way has no direction and gives zero, which avoids a division by zero when the finger
// is right on the element.
Vector2 Direction(Vector2 way) {
    const float length = glm::length(way);
    return length <= 1e-5f ? Vector2(0) : way / length;
}

// Lifting the finger outside the area counts too, since a drag may well end there.
bool IsRelease(TouchAreaPhase phase) {
    return phase == TouchAreaPhase::ReleaseIn || phase == TouchAreaPhase::ReleaseOut;
}

// A resting finger counts as dragging, so that the handle goes on easing towards it.
bool IsDrag(TouchAreaPhase phase) {
    return phase == TouchAreaPhase::MoveIn || phase == TouchAreaPhase::MoveOut ||
           phase == TouchAreaPhase::StationaryIn || phase == TouchAreaPhase::StationaryOut;
}

void TellChanged() {
    if (LevelManager::m_currentLevel) LevelManager::m_currentLevel->ItemChanged();
}

// The transform comes first, as it is what hangs on the gizmo and moves with it; the stored
// position serves elements that have none.
Vector3 PlaceOf(const GraphElement& element) {
    return element.m_TC ? element.m_TC->transform->Position() : element.m_position;
}

// An empty list gives the origin rather than a division by zero.
Vector3 MeanPosition(const GraphElements& elements) {
    Vector3 sum(0);
    for (const Ref<GraphElement>& element : elements)
        sum += PlaceOf(*element);
    return elements.empty() ? sum : sum / static_cast<float>(elements.size());
}

/// Of those that have touch areas; the origin when none has.
Vector3 MeanAreaPosition(const GraphElements& elements) {
    Vector3 sum(0);
    int count = 0;
    for (const Ref<GraphElement>& element : elements) {
        if (!element->m_TAC) continue;
        sum += element->m_TAC->m_TC->transform->Position();
        ++count;
    }
    return count == 0 ? sum : sum / static_cast<float>(count);
}

/// Calls `act` for each entity that stands on the field for the elements.
template <class Act>
void ForEachEntity(const GraphElements& elements, Act act) {
    for (const Ref<GraphElement>& element : elements) {
        for (const Ref<IAssemblage>& assemblage : element->m_assembledClasses) {
            for (const Handle<Entity>& entity : assemblage->m_assembledEntities) {
                if (entity) act(*element, *entity);
            }
        }
    }
}

}  // namespace

// --- Its life

void BasicGizmo::Construct(const GraphElements& elements) {
    // The list must not be empty, as the first element decides on the rotation and on the handles.
    m_graphElements = elements;
    Entity* entity = EntityManager::AddEntity("TransformGizmo");
    entity->m_persistent = true;
    m_uiTC = TransformS::AddComponent(entity);
    m_uiTC->transform->SetName("GizmoTC");
    m_worldTC = TransformS::AddComponent(entity);
    m_worldTC->transform->SetName("GizmoWorldTC");

    // For elements at x = 10 and x = 30 the centre is 20 and the offsets are -10 and 10.
    // MoveGizmo() adds them to a new centre, which keeps the arrangement.
    const Vector3 center = MeanPosition(elements);
    for (const Ref<GraphElement>& element : elements)
        m_selectionOffsets.push_back(PlaceOf(*element) - center);
    // This counts the selection, not the elements given here: the gizmo of a single element starts
    // unturned if several things are selected.
    const bool isAlone = GizmoManager::GetSelection().size() == 1;
    // The transform has to be in place before TakeElements() hangs entities on it, because
    // whatever moves or turns it later carries them along.
    TransformS::SetGlobalTransform(m_worldTC, center, isAlone ? elements.front()->m_rotation : Vector3(0));
    TransformS::SetPosition(m_uiTC, Vector3(OnScreen(center), 0));
    TakeElements();
    m_tacTCDepth = MeanAreaPosition(elements).z;

    // A screen 768 pixels high gives a radius of 50, one of 1536 gives 100. The buttons are sized
    // in proportion, here 17.5 and 35, and their centres lie on the rim of the handle.
    m_referenceRadius = static_cast<float>(UIManager::ScreenHeight) / 768 * 50;
    m_referenceSize = m_actionButtonSize = m_referenceRadius * 2;
    m_actionButtonDistance = m_referenceRadius;
    m_actionButtonRadius = m_referenceRadius * 0.35f;
    DrawGizmo();
}

// Only transforms without a parent are hung on the gizmo. The others follow their own parents, and
// hanging them here as well would tear the entity's hierarchy apart.
void BasicGizmo::TakeElements() {
    ForEachEntity(WithThoseAlong(m_graphElements), [&](GraphElement&, Entity& entity) {
        for (ChipmunkBodyC* body : EntityManager::GetComponentsByEntity<ChipmunkBodyC>(&entity))
            body->m_active = false;
        for (TransformC* tc : EntityManager::GetComponentsByEntity<TransformC>(&entity)) {
            if (!tc->parent) TransformS::ParentComponentWithoutPositionChange(tc, m_worldTC);
        }
    });
}

// Bodies get back the activity they had, so one that was inactive before isn't woken.
void BasicGizmo::GiveElementsBack() {
    ForEachEntity(WithThoseAlong(m_graphElements), [](GraphElement&, Entity& entity) {
        for (ChipmunkBodyC* body : EntityManager::GetComponentsByEntity<ChipmunkBodyC>(&entity))
            body->m_active = body->m_wasActive;
    });
    // Also those of elements that are gone meanwhile.
    const std::vector<Ref<TransformC>> hanging = m_worldTC->childs;
    // The loop runs over a copy, since unparenting changes the list of children.
    for (const Ref<TransformC>& tc : hanging)
        TransformS::UnparentComponent(tc, true);
}

// A second call does nothing, because m_uiTC is empty by then. The elements are given back before
// the gizmo's entity is removed, as m_worldTC, on which they hang, belongs to that entity.
void BasicGizmo::Destroy() {
    if (!m_uiTC) return;
    if (m_readyToMove) EndMove();  // an undo in the middle of a drag takes the drag back
    RemoveLinks();
    GiveElementsBack();
    EntityManager::RemoveEntity(m_uiTC->p_entity, true, true);
    m_uiTC = nullptr;
    Retire();
}

void BasicGizmo::SetShown(bool shown) {
    if (!m_uiTC) return;
    EntityManager::SetActivityOfEntity(m_uiTC->p_entity, {.active = shown,
                                                          .visibility = true,
                                                          .physics = true,
                                                          .prefabs = true,
                                                          .affectTouchAreas = true,
                                                          .setWasActive = true});
}

// --- Its handles

void BasicGizmo::DrawGizmo() {
    // With several elements the first one speaks for the rest.
    const GraphElement& element = *m_graphElements.front();
    if (element.m_isMoveable) CreateMoveHandler();
    if (element.m_isRotateable) CreateRotateHandler();
    if (element.m_isCopyable) CreateCopyHandler();
    if (element.m_isRemovable) CreateRemoveHandler();
    if (element.m_isFlippable) CreateFlipHandler();
    if (element.m_isModifiable) CreateModifyHandler();
    if (element.m_isLinkable) CreateLinkHandler();
}

void BasicGizmo::CreateMoveHandler() {
    m_TAC = TouchAreaS::AddCircleArea(m_uiTC, "Move", m_referenceRadius, CameraS::m_uiCamera);
    TouchAreaS::AddTouchEventListener(m_TAC, {this, &BasicGizmo::MoveHandler});
    DebugDraw::CreateCircle(CameraS::m_uiCamera, m_uiTC, {0, 0, 50}, m_referenceRadius);
}

TransformC* BasicGizmo::AddButton(const Button& button, Handler handler) {
    // Counted from the x axis towards the y axis. At a distance of 50, an angle of -45 gives about
    // (35.4, -35.4), and 90 gives (0, 50).
    const float angle = button.angle * kDegreesToRadians;
    const Vector2 place = Vector2(std::cos(angle), std::sin(angle)) * m_actionButtonDistance;
    TransformC* tc = TransformS::AddComponent(m_uiTC->p_entity);
    tc->transform->SetName(button.transformName);
    // As a child of the handle the button moves with it, and needs no update of its own.
    TransformS::ParentComponent(tc, m_uiTC, Vector3(place, button.depth));
    tc->forceRotation = button.staysUpright;
    TouchAreaC* area =
        TouchAreaS::AddCircleArea(tc, button.areaName, m_actionButtonRadius, CameraS::m_uiCamera);
    // The handlers are virtual, so a pointer to one of BasicGizmo's still calls the override of a
    // derived gizmo.
    TouchAreaS::AddTouchEventListener(area, {this, handler});
    DebugDraw::CreateCircle(CameraS::m_uiCamera, tc, {0, 0, button.outlineDepth}, m_actionButtonRadius);
    return tc;
}

void BasicGizmo::CreateRotateHandler() {
    AddButton({"GizmoRotateTC", "RotateZ", -45, false}, &BasicGizmo::RotateHandler);
}

void BasicGizmo::CreateCopyHandler() {
    AddButton({"GizmoCopyTC", "Copy", -135}, &BasicGizmo::CopyHandler);
}

void BasicGizmo::CreateRemoveHandler() {
    AddButton({"GizmoRemoveTC", "Remove", 135}, &BasicGizmo::RemoveHandler);
}

void BasicGizmo::CreateFlipHandler() {
    AddButton({"GizmoFlipTC", "Flip", 20}, &BasicGizmo::FlipHandler);
}

void BasicGizmo::CreateModifyHandler() {
    // The handler is empty in BasicGizmo; a derived gizmo has to override it for the button to
    // have an effect.
    AddButton({"GizmoModifyTC", "Modify", -75, false, 0, 0}, &BasicGizmo::ModifyHandler);
}

void BasicGizmo::CreateLinkHandler() {
    AddButton({"GizmoLinkTC", "Link", 90, false}, &BasicGizmo::LinkHandler);
}

// Events with two fingers are ignored, and the state of a drag stays as it is meanwhile. The check
// of m_uiTC stops events that come after Destroy().
bool BasicGizmo::IsOwnTouch(bool isSecondary, const TouchList& touches) const {
    return !isSecondary && touches.size() == 1 && m_uiTC;
}

// --- Moving

Vector3 BasicGizmo::GetCenter() const {
    return m_worldTC->transform->Position();
}

// The handle goes to the middle of the touch areas, the world transform to the middle of the
// elements' places. Moving the latter shifts the entities that hang on it, so the caller has to
// put the elements back.
void BasicGizmo::FollowElements() {
    const bool isAlone = m_graphElements.size() == 1;
    TransformS::SetTransform(m_uiTC, Vector3(OnScreen(MeanAreaPosition(m_graphElements)), 50),
                             isAlone ? m_graphElements.front()->m_rotation : Vector3(0));
    TransformS::SetGlobalPosition(m_worldTC, MeanPosition(m_graphElements));
}

// The places are noted before anything moves. If the centre transform is at x = 10 and its element
// at 12, FollowElements() moves the transform by 2 and would carry the element to 14;
// PlaceElement() then returns it to 12. The offsets are renewed too, so that the next drag starts
// from the present arrangement.
void BasicGizmo::UpdatePosition() {
    if (m_graphElements.empty() || !m_uiTC) return;
    const Vector3 center = MeanPosition(m_graphElements);
    std::vector<Vector3> positions;
    for (size_t i = 0; i < m_graphElements.size(); ++i) {
        positions.push_back(PlaceOf(*m_graphElements[i]));
        m_selectionOffsets[i] = positions.back() - center;
    }
    FollowElements();
    for (size_t i = 0; i < m_graphElements.size(); ++i)
        PlaceElement(*m_graphElements[i], positions[i]);
}

// The centre goes first, as it drags the hanging entities along; each element is then set to its
// exact place. The handle on the screen isn't touched, since FollowFinger() sets that itself.
void BasicGizmo::MoveGizmo(Vector3 worldPos) {
    TransformS::SetGlobalPosition(m_worldTC, worldPos);
    for (size_t i = 0; i < m_graphElements.size(); ++i)
        PlaceElement(*m_graphElements[i], worldPos + m_selectionOffsets[i]);
}

// Rounds down rather than towards zero, so cells are equally wide on both sides of the origin:
// with a grid of 5, 12 becomes 10 and -3 becomes -5. The grid size must not be zero.
Vector3 BasicGizmo::DiscreteMove(Vector3 position) {
    const float grid = EditorState::m_discreteGridSize;
    return {grid * std::floor(position.x / grid), grid * std::floor(position.y / grid), position.z};
}

// The field lies around the origin: a layer 200 wide allows x from -100 to 100. It is the middle
// of the elements that is limited, not each one of them. Without a level or layer there is no
// limit.
Vector3 BasicGizmo::LimitPosition(Vector3 position) {
    const Level* level = LevelManager::m_currentLevel;
    if (!level || !level->m_currentLayer) return position;
    const float x = static_cast<float>(level->m_currentLayer->m_layerWidth) / 2;
    const float y = static_cast<float>(level->m_currentLayer->m_layerHeight) / 2;
    return {ToolBox::limitBetween(position.x, -x, x), ToolBox::limitBetween(position.y, -y, y), position.z};
}

void BasicGizmo::BeginDrag(const TouchList& touches) {
    const Vector3 handle = m_uiTC->transform->LocalPosition();
    // Keeps the handle from jumping under the finger. With the handle at (100, 40) and the finger
    // at (110, 50), both from the middle of the screen, the offset is (-10, -10), and it is added
    // to each later finger position.
    m_touchOffset = Vector3(Vector2(handle) - (FingerPos(touches) - HalfScreen()), handle.z + 10);
    m_startPositions.clear();
    for (const Ref<GraphElement>& element : m_graphElements)
        m_startPositions.push_back(element->m_position);
}

// A share of 1 puts the handle right on its target. The handle follows smoothly, while the
// elements get the place after grid and limits, so the two can stand a little apart.
void BasicGizmo::FollowFinger(const TouchList& touches, float share) {
    const Vector3 handle = m_uiTC->transform->LocalPosition();
    const Vector3 target(FingerPos(touches) - HalfScreen() + Vector2(m_touchOffset), kDraggedDepth);
    const Vector3 eased = handle + (target - handle) * share;
    TransformS::SetPosition(m_uiTC, eased);

    Vector3 position = CameraS::OnPlane(Vector2(eased) + HalfScreen(), m_tacTCDepth);
    // The limit comes after the grid and has the last word. With a grid of 10 and a field ending
    // at -95, x = -93 goes to -100 and then to -95, which is off the grid but within the field.
    if (EditorState::m_discreteMove) position = DiscreteMove(position);
    position = LimitPosition(position);
    // Has to be taken before MoveGizmo(), after which the centre is already the new one.
    const Vector3 way = position - GetCenter();
    MoveGizmo(position);

    // Gizmos of children are moved by the same way if the parents of their elements take children
    // along. One element whose parent doesn't is enough to keep its gizmo where it is.
    const auto goesAlong = [](const GraphElement* element) {
        return element->m_parentElement && element->m_parentElement->m_moveChilds;
    };
    for (const Ref<BasicGizmo>& child : GizmoManager::GetChildGizmos()) {
        const GraphElements& elements = child->GetElements();
        if (child != this && std::all_of(elements.begin(), elements.end(), goesAlong))
            child->MoveGizmo(child->GetCenter() + way);
    }
}

void BasicGizmo::MoveHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches) {
    if (!IsOwnTouch(isSecondary, touches)) return;
    // Whichever of the two phases comes first begins the drag. The flag keeps the other from
    // taking the offset and the start positions again.
    if ((phase == TouchAreaPhase::Began || phase == TouchAreaPhase::DragStart) && !m_readyToMove) {
        m_readyToMove = true;
        BeginDrag(touches);
    } else if (IsDrag(phase) && m_readyToMove) {
        FollowFinger(touches, kEasing);
    } else if (IsRelease(phase)) {
        if (m_readyToMove) FollowFinger(touches, 1);  // what is let go in a hurry would fall short of it
        EndMove();
    }
}

// The flag is cleared first, so that Destroy() won't end the same drag again. The undo action gets
// the positions from before the drag, while the elements already hold the new ones.
void BasicGizmo::EndMove() {
    m_readyToMove = false;
    TellChanged();
    New<MoveUndoAction>(m_graphElements, m_startPositions);
}

// --- Turning

void BasicGizmo::RotateHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches) {
    // The angle is that of the line from the handle to the finger, both brought onto the plane z =
    // 0 of the world.
    if (!IsOwnTouch(isSecondary, touches)) return;
    const Vector2 handle = Vector2(m_uiTC->transform->LocalPosition()) + HalfScreen();
    const Vector3 way = CameraS::OnPlane(FingerPos(touches), 0) - CameraS::OnPlane(handle, 0);
    const float angle = std::atan2(way.y, way.x) * kRadiansToDegrees;
    if (phase == TouchAreaPhase::Began) {
        m_startAngle = angle;
        m_startRotations.clear();
        for (const Ref<GraphElement>& element : m_graphElements)
            m_startRotations.push_back(element->m_rotation);
    } else if (IsDrag(phase) && m_startRotations.size() == m_graphElements.size()) {
        // The turn is measured from the start of the drag and added to the rotations of that time,
        // so errors don't add up over the events. Begun at 30 degrees with the finger now at 75,
        // an element that stood at 10 gets 55. A jump from 170 to -170 gives -340, which is the
        // same direction as 20.
        const Vector3 turn(0, 0, angle - m_startAngle);
        const GraphElements turned = WithThoseAlong(m_graphElements);
        const bool isAlone = m_graphElements.size() == 1;
        if (isAlone && turned.size() > 1)  // what stands there for those below goes around it
            TransformS::SetGlobalRotation(m_worldTC, m_startRotations[0] + turn);
        for (size_t i = 0; i < m_graphElements.size(); ++i)
            TurnElement(*m_graphElements[i], m_startRotations[i] + turn);
        // Bodies rest while the gizmo holds them, so their angle is set by hand, in radians, along
        // with the transforms, which take degrees.
        ForEachEntity(turned, [](const GraphElement& element, Entity& entity) {
            const float radians = ToolBox::getCappedAngle(element.m_rotation.z) * kDegreesToRadians;
            for (const ChipmunkBodyC* body : EntityManager::GetComponentsByEntity<ChipmunkBodyC>(&entity))
                ChipmunkProWrapper::ucpBodySetAngle(body->body, radians);
            for (TransformC* tc : EntityManager::GetComponentsByEntity<TransformC>(&entity))
                TransformS::SetGlobalRotation(tc, element.m_rotation);
        });
    } else if (IsRelease(phase)) {
        TellChanged();
        New<RotateUndoAction>(m_graphElements, m_startRotations);
    }
}

// --- What a tap on a button does. All of it makes the gizmos anew, this one included.

void BasicGizmo::FlipHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches) {
    // Only a finger lifted within the button counts; sliding off it first calls the action off.
    if (phase != TouchAreaPhase::ReleaseIn || !IsOwnTouch(isSecondary, touches)) return;
    const GraphElements flipped = GizmoManager::GetParents(m_graphElements);
    for (const Ref<GraphElement>& element : flipped) {
        // Flipped() is called while m_flipped still has its old value.
        element->Flipped();
        element->m_flipped = !element->m_flipped;
        element->Reset();
    }
    GizmoManager::Update();
    TellChanged();
    New<FlipUndoAction>(flipped);
}

void BasicGizmo::RemoveHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                               const TouchList& touches) {
    if (phase != TouchAreaPhase::ReleaseIn || !IsOwnTouch(isSecondary, touches)) return;
    // The whole selection goes, not just the elements of this gizmo. The local list keeps them at
    // hand after the selection is cleared.
    const GraphElements removed = GizmoManager::GetSelection();
    for (const Ref<GraphElement>& element : removed)
        element->Removed();
    New<RemoveUndoAction>(removed);
    GizmoManager::ClearSelection();
    GizmoManager::Update();
    // Disposing waits until GizmoManager::Update() has done away with the gizmos, which still held
    // the elements' entities.
    for (size_t i = removed.size(); i-- > 0;)
        removed[i]->Dispose();
    TellChanged();
}

// With the default direction (1, -1, 0) and distance 15, a copy lands 15 to 15.15 away, at about
// (10.6, -10.6) from the original. A direction of zero puts it on the same spot. The generator is
// static, so it is seeded once and not for each copy.
Vector3 BasicGizmo::GetCopyOffset() {
    const float length = glm::length(m_copyDirection);
    if (length <= 1e-5f) return Vector3(0);
    static Random random(ClockSeed());
    return m_copyDirection / length * random.Range(m_copyOffset, m_copyOffset * 1.01f);
}

void BasicGizmo::CopyHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches) {
    if (phase != TouchAreaPhase::ReleaseIn || !IsOwnTouch(isSecondary, touches)) return;
    const GraphElements originals = GizmoManager::GetParents(m_graphElements);
    GraphElements copies;
    for (const Ref<GraphElement>& original : originals) {
        // The list holds the reference to the copy; the plain pointer is just for use in this
        // loop.
        GraphElement* copy = copies.emplace_back(original->DeepCopy());
        copy->m_id = LevelManager::GetUniqueId();
        const Vector3 offset = GetCopyOffset();
        copy->m_position += offset;
        // Children store positions of their own that don't follow the parent's, so they are
        // shifted by the same offset. Both happen before Assemble(), which then finds the final
        // places.
        if (const auto* node = dynamic_cast<const GraphNode*>(copy)) {
            for (const Ref<GraphElement>& child : node->m_childElements)
                child->m_position += offset;
        }
        original->m_parentElement->AddElement(copy);
        copy->Assemble();
        copy->Copied();
    }
    TellChanged();
    New<CopyUndoAction>(originals, copies);
    // The copies become the selection, so another tap on the new copy button copies the copy.
    GizmoManager::SetSelection(copies);
    GizmoManager::Update();
}

// --- Linking

void BasicGizmo::LinkHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool isSecondary,
                             const TouchList& touches) {
    if (!IsOwnTouch(isSecondary, touches)) return;
    if ((phase == TouchAreaPhase::Began || phase == TouchAreaPhase::DragStart) && !m_readyToLink) {
        m_readyToLink = true;
        BeginDrag(touches);
        // Only the handle and its buttons disappear; the drag goes on and draws arrows instead.
        Hide();
    } else if (IsDrag(phase) && m_readyToLink) {
        const Vector3 finger = CameraS::OnPlane(FingerPos(touches), 0);
        DrawLinks(finger);
        ChooseLinkTarget(finger);
    } else if (IsRelease(phase)) {
        // Linking has to come before GizmoManager::Update(), which ends this gizmo and its list of
        // elements. Without a target the release just drops the arrows and the selection.
        if (m_linkTarget) Link();
        m_readyToLink = false;
        RemoveLinks();
        GizmoManager::ClearSelection();
        GizmoManager::Update();
    }
}

void BasicGizmo::RemoveLinks() {
    for (const Handle<PrefabC>& line : m_linkPrefabC)
        PrefabS::RemoveComponent(line);
    m_linkPrefabC.clear();
}

// Drawn anew for each event of the drag, so the old lines are removed first. Points are relative
// to the element, on whose transform the lines hang. With a radius of 20 and the finger 100 to the
// right, the shaft runs from (20, 0) to (100, 0) and the two strokes of the head start at (90, 10)
// and (90, -10).
void BasicGizmo::DrawLinks(Vector3 finger) {
    RemoveLinks();
    for (const Ref<GraphElement>& element : m_graphElements) {
        if (!element->m_TC) continue;
        const Vector2 tip(finger - element->m_position), along = Direction(tip), aside(-along.y, along.x);
        const auto draw = [&](Vector2 from) {
            Engine::Mesh* line = GeometryGenerator::GeneratePathMesh(GGData(Points{from, tip}), 4,
                                                                     GeometryGenerator::Position::Center);
            Engine::Material* material = ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::Line8Mat_Material);
            m_linkPrefabC.push_back(
                PrefabS::AddMeshComponent(element->m_TC, Vector3(0), line, material, CameraS::m_mainCamera));
        };
        draw(along * element->m_radius);
        draw(tip - along * 10.0f + aside * 10.0f);
        draw(tip - along * 10.0f - aside * 10.0f);
    }
}

/// The nearest node within reach, which lights up.
void BasicGizmo::ChooseLinkTarget(Vector3 finger) {
    // Starting at the reach, the distance to beat shrinks with each nearer node; of two equally
    // near ones the first stays. Only direct children of the current layer are looked at, and the
    // gizmo's own elements are left out.
    Ref<GraphElement> nearest;
    float nearestDistance = kLinkReach;
    for (const Ref<GraphElement>& element : LevelManager::m_currentLevel->m_currentLayer->m_childElements) {
        const bool isOwn =
            std::find(m_graphElements.begin(), m_graphElements.end(), element) != m_graphElements.end();
        const float distance = glm::distance(element->m_position, finger);
        if (isOwn || element->m_elementType != GraphElementType::Node || distance >= nearestDistance)
            continue;
        nearest = element;
        nearestDistance = distance;
    }
    // The old target goes dark only if another one, or none, takes its place.
    if (m_linkTarget && m_linkTarget != nearest) m_linkTarget->Select(false);
    m_linkTarget = nearest;
    if (m_linkTarget) m_linkTarget->Select(true);
}

// Needs a target, which LinkHandler() checks. It is taken out of the member at once, so nothing is
// left to be linked twice. Each element gets a connection of its own to the target, while the
// target hears Linked() once, after the loop.
void BasicGizmo::Link() {
    const Ref<GraphElement> target = std::exchange(m_linkTarget, nullptr);
    for (const Ref<GraphElement>& element : m_graphElements) {
        auto* connection = New<GraphConnection>(element.Get(), target.Get());
        LevelManager::m_currentLevel->m_currentLayer->AddElement(connection);
        connection->Assemble();
        element->Linked();
    }
    target->Select(false);
    target->Linked();
    TellChanged();
}

// --- Other kinds

void ChildGizmo::DrawGizmo() {
    if (m_graphElements.front()->m_isMoveable) CreateMoveHandler();
}

// The distance from the parent is applied after the limits of the field and so prevails over them.
// Two zeros mean that there is no such limit. With 20 to 50 allowed and the parent at the origin,
// (60, 80) is 100 away and is drawn back along the same direction to (30, 40).
Vector3 ChildGizmo::LimitPosition(Vector3 position) {
    position = BasicGizmo::LimitPosition(position);
    const auto* node = dynamic_cast<const GraphNode*>(m_graphElements.front().Get());
    if (!node || !node->m_parentElement) return position;
    const float min = node->m_minDistanceFromParent, max = node->m_maxDistanceFromParent;
    if (min == 0 && max == 0) return position;
    const Vector3 parent = node->m_parentElement->m_position;
    const Vector2 way(position - parent);
    const float distance = glm::length(way), allowed = ToolBox::limitBetween(distance, min, max);
    return allowed == distance ? position : parent + Vector3(Direction(way) * allowed, 0);
}

// Turning, copying, flipping and linking are left out even if the elements allow them. The first
// element decides for the group on the two that remain.
void MultiGizmo::DrawGizmo() {
    if (m_graphElements.front()->m_isMoveable) CreateMoveHandler();
    if (m_graphElements.front()->m_isRemovable) CreateRemoveHandler();
}

}  // namespace Corbeline
