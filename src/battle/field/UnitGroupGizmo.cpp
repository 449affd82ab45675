#include "battle/field/UnitGroupGizmo.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/DashedRing.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/State.h"
#include "content/AssetTables.h"
#include "content/SoundManager.h"
#include "engine/Camera.h"
#include "engine/Input.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/SpriteS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "level/LevelManager.h"
#include "physics/ChipmunkProS.h"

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

void UnitGroupGizmo::Destroy() {
    ForEachUnit([](Unit& unit) { unit.m_rangeRings.DeleteRangeVisuals(); });
    BasicGizmo::Destroy();
}

void UnitGroupGizmo::ForEachUnit(void (*tell)(Unit&)) const {
    const UnitGroup* group = m_graphElements.empty() ? nullptr : Group();
    if (!group) return;
    for (const Ref<UnitBase>& child : group->m_children)
        tell(*static_cast<Unit*>(child.Get()));
}

/// Only where armies are edited can groups be removed.
void UnitGroupGizmo::DrawGizmo() {
    CreateMoveHandler();
    ForEachUnit([](Unit& unit) { unit.m_rangeRings.CreateRangeVisuals(); });
    const GraphElement& group = *m_graphElements.front();
    if (s_canRemove && group.m_isRemovable && GameManager::m_ftueManager->CreateRemoveGizmo())
        CreateRemoveHandler();
    if (s_canRemove && static_cast<const UnitGroupNode&>(group).m_groupData->HasTag("rotateable"))
        CreateRotateHandler();
}

// --- Buttons beside the ring

static float ButtonSize() {
    return 0.04375f * static_cast<float>(CameraS::m_screenHeight);
}

/// Where the screen ends beside the ring, they stand on its other side: on it they would cover units.
void UnitGroupGizmo::UpdatePosition() {
    FollowElements();
    const float middle = m_uiTC->transform->Position().x;
    const float end = (ButtonSize() - static_cast<float>(CameraS::m_screenWidth)) / 2;
    for (const auto& [button, place] : m_buttons)
        TransformS::SetPosition(button, {middle + place.x < end ? -place.x : place.x, place.y, -10});
}

void UnitGroupGizmo::AddCornerButton(const char* name, const char* icon, float down,
                                     void (UnitGroupGizmo::*handler)(TouchAreaC*, TouchAreaPhase, bool,
                                                                     const TouchList&)) {
    constexpr float kDiagonal = 0.70710677f;
    const float size = ButtonSize();
    const float away = (m_gizmoRadius + 0.55f * size) * kDiagonal;
    TransformC* place = TransformS::AddComponent(m_uiTC->p_entity);
    place->transform->SetName(name);
    TransformS::ParentComponent(place, m_uiTC, {-away, -away * down, -10});
    m_buttons.emplace_back(place, Vector2(-away, -away * down));
    TouchAreaS::AddTouchEventListener(
        TouchAreaS::AddCircleArea(place, name, 0.5f * size, CameraS::m_uiCamera), {this, handler});
    SpriteC* picture = SpriteS::AddComponent(place, icon);
    SpriteS::SetDimensions(picture, size, size);
    SpriteS::SetOffset(picture, {0, 0, -2}, 0);
    SpriteS::ConvertSpritesToPrefabComponent(place, CameraS::m_uiCamera, true);
}

void UnitGroupGizmo::CreateRemoveHandler() {
    AddCornerButton("Remove", "gizmo_trash", -1, &UnitGroupGizmo::RemoveHandler);
}

void UnitGroupGizmo::CreateRotateHandler() {
    AddCornerButton("Rotate", "gizmo_rotate", 1, &UnitGroupGizmo::RotateHandler);
}

void UnitGroupGizmo::RemoveHandler(TouchAreaC*, TouchAreaPhase phase, bool isSecondary,
                                   const TouchList& touches) {
    if (IsOwnTouch(isSecondary, touches) && phase == TouchAreaPhase::ReleaseIn)
        CallScreen(ACTION_DELETE_UNIT);
}

/// The group lines up the other way round.
void UnitGroupGizmo::RotateHandler(TouchAreaC*, TouchAreaPhase phase, bool isSecondary,
                                   const TouchList& touches) {
    if (!IsOwnTouch(isSecondary, touches) || phase != TouchAreaPhase::ReleaseIn) return;
    const Ref<UnitGroupNode> node = static_cast<UnitGroupNode*>(m_graphElements.front().Get());
    node->m_rotated = !node->m_rotated;
    node->m_formationSeed = node->m_rotated ? -1 : 1;
    const bool showsUpgrades = Group()->m_showUpgradeArrows;
    node->Reset();
    Group()->CreateUpgradePlaque(showsUpgrades, false, false);  // the units are others now
    Tell(ACTION_UNIT_DRAG_ENDED);
    Corbeline::GizmoManager::Update();
    SoundManager::PlayUISound("/UIUnitRotate");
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
    AddDashedRing(
        m_ringTC,
        {.radius = radius, .width = 0.375f, .color = "FFFFFF", .segments = 175, .period = 25, .dash = 15});
    TweenC* turn = TweenS::AddTransformTween(m_ringTC, TweenedProperty::Rotation, TweenStyle::Linear,
                                             Vector3(0), Vector3(0, 0, -360), kTurn, 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
    TweenS::AddTransformTween(m_ringTC, TweenedProperty::Scale, TweenStyle::ElasticOut, Vector3(0),
                              Vector3(1), kGrow, 0, true);
    TouchAreaS::SwitchAllTouchesToTouchArea(m_TAC);
    m_dragStartTime = Main::m_gameTimeSinceAppStarted;
}

// --- Dragging

void UnitGroupGizmo::CallScreen(const char* action) const {
    Main::m_currentGame->GetCurrentState()->CallAction(action, m_graphElements.front().Get());
}

void UnitGroupGizmo::Tell(const char* news) const {
    TellScreen(Main::m_currentGame->GetCurrentState(), news, m_graphElements.front().Get());
}

void UnitGroupGizmo::TakeFinger() {
    const TouchList touches = TouchAreaS::GetTouchesOnTAC(m_TAC);
    if (touches.empty()) return;
    StartDrag(m_TAC, touches);
    m_touchOffset = {0, 0, m_touchOffset.z};  // near the field's edge the group lags behind at first
}

bool UnitGroupGizmo::LeavesField(const TouchList& touches) const {
    constexpr float kLine = 0.515f;
    return s_canRemove && m_readyToMove && GameManager::m_ftueManager->CanRemoveUnit() &&
           touches.front()->m_currentPosition.x > kLine * static_cast<float>(CameraS::m_screenWidth);
}

void UnitGroupGizmo::StartDrag(TouchAreaC* area, const TouchList& touches) {
    BasicGizmo::MoveHandler(area, TouchAreaPhase::Began, false, touches);
    const float distance = glm::length(Vector2(m_touchOffset));
    if (distance > m_gizmoRadius)
        m_touchOffset = Vector3(Vector2(m_touchOffset) * (m_gizmoRadius / distance), m_touchOffset.z);
    m_dragStartTime = Main::m_gameTimeSinceAppStarted;
    Group()->SetCollision(false);
    Tell(ACTION_UNIT_DRAG_STARTED);
}

void UnitGroupGizmo::MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                 const TouchList& touches) {
    using Phase = TouchAreaPhase;
    constexpr double kLongestPress = 0.25;
    constexpr float kFarthestPress = 15;
    if (!IsOwnTouch(isSecondary, touches)) return;
    if (phase != Phase::ReleaseIn && phase != Phase::ReleaseOut) {
        const bool begins = phase == Phase::Began || phase == Phase::DragStart || phase == Phase::MoveIn;
        if (begins && !m_readyToMove) return StartDrag(area, touches);
        BasicGizmo::MoveHandler(area, phase, isSecondary, touches);
        if (LeavesField(touches)) Tell(ACTION_UNIT_DRAGGED_TO_INVENTORY);  // few screens have a list there
        return;
    }
    const bool wasDragged = m_readyToMove;
    // The group lags behind a quick finger, which may also have brought it from the list.
    const QLTouch& touch = *touches.front();
    const bool isAlone = Engine::Input::Touches().size() <= 1;  // another finger may have been dragging
    const bool isPress = isAlone && Main::m_gameTimeSinceAppStarted - m_dragStartTime <= kLongestPress &&
                         !touch.m_dragged &&
                         glm::distance(touch.m_startPosition, touch.m_currentPosition) <= kFarthestPress;
    if (wasDragged) BasicGizmo::MoveHandler(area, phase, isSecondary, touches);
    // Whoever is to take the group off the field tries again from where it stood.
    if (wasDragged && GameManager::m_ftueManager->NextFtueStepIsThis(FtueSteps::deleteUnitTutorial))
        MoveGizmo(m_startPositions.front());
    Group()->SetCollision(true);
    if (isPress)
        Tell(ACTION_SELECTED_UNIT_TOUCH);
    else if (wasDragged)
        Tell(ACTION_UNIT_DRAG_ENDED);
}

}  // namespace Brindlemark
