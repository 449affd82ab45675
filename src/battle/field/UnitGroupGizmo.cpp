#include "battle/field/UnitGroupGizmo.h"

#include "app/State.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitGroup.h"
#include "content/AssetTables.h"
#include "content/ResourceManager.h"
#include "engine/Camera.h"
#include "engine/Renderer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "level/LevelManager.h"
#include "physics/ChipmunkProS.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

UnitGroup* UnitGroupGizmo::Group() const {
    return static_cast<const UnitGroupNode*>(m_graphElements.front().Get())->GetUnitGroup();
}

Vector3 UnitGroupGizmo::LimitPosition(Vector3 position) {
    const auto* level = dynamic_cast<const BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    return level ? level->ClampUnitPositionToValidPositionsInsideLevelBounds(position, Group()) : position;
}

void UnitGroupGizmo::MoveGizmo(Vector3 worldPos) {
    ChipmunkProWrapper::ucpBodySetPos(Group()->m_editCmb->body, worldPos);
}

// --- The ring

void UnitGroupGizmo::CreateMoveHandler() {
    constexpr float kLeastSize = 4, kTurn = 4, kGrow = 1;
    const UnitGroup::LevelBounds2D bounds = Group()->GetEditBoundSize();
    const float radius =
        (std::max(bounds.xMax - bounds.xMin, kLeastSize) + std::max(bounds.yMax - bounds.yMin, kLeastSize)) /
        4;
    m_gizmoRadius =
        radius * static_cast<float>(CameraS::m_screenHeight) / (2 * CameraS::m_mainCamera->m_size);
    m_TAC = TouchAreaS::AddCircleArea(m_uiTC, "Move", m_gizmoRadius, CameraS::m_uiCamera);
    TouchAreaS::AddTouchEventListener(m_TAC, {this, &UnitGroupGizmo::MoveHandler});

    m_ringTC = TransformS::AddComponent(m_uiTC->p_entity);
    TransformS::ParentComponent(m_ringTC, m_worldTC, Vector3(0));
    AddRing(radius, "FFFFFF", 30, 0);
    AddRing(radius, "00000077", 29, 0.1f);
    TweenC* turn = TweenS::AddTransformTween(m_ringTC, TweenedProperty::Rotation, TweenStyle::Linear,
                                             Vector3(0), Vector3(0, 0, -360), kTurn, 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
    TweenS::AddTransformTween(m_ringTC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0),
                              Vector3(1), kGrow, 0, true);
    TouchAreaS::SwitchAllTouchesToTouchArea(m_TAC);
    m_dragStartTime = Main::m_gameTimeSinceAppStarted;
}

void UnitGroupGizmo::AddRing(float radius, const char* color, int sortingOrder, float depth) const {
    constexpr int kSegments = 175, kPeriod = 25, kDash = 15;
    constexpr float kWidth = 0.375f;
    GGData ring(DebugDraw::GetCircle(radius, kSegments, Vector2(0), true));
    ring.SetColor(color);
    for (size_t i = 0; i < ring.m_vertices.size(); ++i)
        if (i % kPeriod >= kDash) ring.m_vertices[i].color.a = 0;
    PrefabC* shown = PrefabS::AddMeshComponent(
        m_ringTC, {0, 0, depth},
        GeometryGenerator::GeneratePathMesh(ring, kWidth, GeometryGenerator::Position::Center, true),
        ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::Line16Mat_Material), CameraS::m_mainCamera);
    shown->p_object->Find<Engine::MeshRenderer>()->m_sortingOrder = sortingOrder;
}

// --- Dragging

void UnitGroupGizmo::CallScreen(const char* action) const {
    Main::m_currentGame->GetCurrentState()->CallAction(action, m_graphElements.front().Get());
}

void UnitGroupGizmo::StartDrag(TouchAreaC* area, const TouchList& touches) {
    BasicGizmo::MoveHandler(area, TouchAreaPhase::Began, false, touches);
    const float distance = glm::length(Vector2(m_touchOffset));
    if (distance > m_gizmoRadius)
        m_touchOffset = Vector3(Vector2(m_touchOffset) * (m_gizmoRadius / distance), m_touchOffset.z);
    m_originalPos = m_uiTC->transform->LocalPosition();
    m_dragStartTime = Main::m_gameTimeSinceAppStarted;
    Group()->SetCollision(false);
    CallScreen(ACTION_UNIT_DRAG_STARTED);
}

void UnitGroupGizmo::MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                 const TouchList& touches) {
    using Phase = TouchAreaPhase;
    constexpr double kLongestPress = 0.25;
    constexpr float kFarthestPress = 15;
    if (!IsOwnTouch(isSecondary, touches)) return;
    if (phase != Phase::ReleaseIn && phase != Phase::ReleaseOut) {
        const bool begins = phase == Phase::Began || phase == Phase::DragStart || phase == Phase::MoveIn;
        return begins && !m_readyToMove ? StartDrag(area, touches)
                                        : BasicGizmo::MoveHandler(area, phase, isSecondary, touches);
    }
    const bool wasDragged = m_readyToMove;
    const Vector2 place = m_uiTC->transform->LocalPosition();
    const bool isPress = Main::m_gameTimeSinceAppStarted - m_dragStartTime <= kLongestPress &&
                         (!wasDragged || glm::distance(place, m_originalPos) <= kFarthestPress);
    if (wasDragged) BasicGizmo::MoveHandler(area, phase, isSecondary, touches);
    Group()->SetCollision(true);
    if (isPress)
        CallScreen(ACTION_SELECTED_UNIT_TOUCH);
    else if (wasDragged)
        CallScreen(ACTION_UNIT_DRAG_ENDED);
}

}  // namespace Brindlemark
