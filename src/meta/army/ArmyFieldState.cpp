#include "meta/army/ArmyFieldState.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/field/Walls.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/Actions.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "editor/GizmoManager.h"
#include "engine/Collider.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "meta/field/BackgroundScroller.h"
#include "meta/player/ArmySlots.h"
#include "physics/ChipmunkProS.h"
#include "ui/core/UILayer.h"

namespace Brindlemark {

using Corbeline::GizmoManager;

namespace {

Any DefinitionOf(const UnitGroupNode& group) {
    return const_cast<UnitGroupData*>(group.m_groupData.Get());
}

/// Areas of groups overlap: the unit that is touched tells which one is meant.
float DistanceToUnits(const BrindlemarkLevel& level, const Engine::SceneObject* area, Vector2 place) {
    float least = std::numeric_limits<float>::max();
    for (const auto& group : level.GetUnitGroupNodes()) {
        if (!group->m_TC || group->m_TC->transform != area) continue;
        for (const Ref<IAssemblage>& assembled : group->m_assembledClasses) {
            if (const auto* unit = dynamic_cast<const Unit*>(assembled.Get()); unit && unit->m_TC)
                least = std::min(least, glm::distance(Vector2(unit->m_TC->transform->Position()), place));
        }
    }
    return least;
}

/// As groups are while another one's window is open.
bool IsOnClosedGroup(const BrindlemarkLevel& level, Vector2 place) {
    constexpr float kReach = 2;
    return std::ranges::any_of(level.GetUnitGroupNodes(), [&](const Ref<UnitGroupNode>& group) {
        return group->m_TC && !group->m_TAC && DistanceToUnits(level, group->m_TC->transform, place) < kReach;
    });
}

/// What hid it fades away, and the next touch is meant for it.
bool IsHidden(const State* screen) {
    return std::ranges::any_of(UIManager::m_uiLayers, [screen](const Ref<UILayer>& layer) {
        return layer->m_state == screen && (layer->m_hidden || layer->m_disabled);
    });
}

}  // namespace

void ArmyFieldState::Construct(const IBmState& shared, float sleepTime) {
    EditorState::Construct(shared);
    m_sleepTime = sleepTime;
    m_tapPhase = TouchAreaPhase::Began;
    m_discreteMove = false;
    m_editorCameraIsFixed = true;
}

void ArmyFieldState::Enter() {
    EditorState::Enter();
    m_currentTool = Corbeline::EditorTool::None;  // the last screen may have ended during a drag
    SetArmyPhysics(m_sleepTime);
    CreateEditBounds();
}

void ArmyFieldState::Execute() {
    // The army settles quickly.
    for (int i = 0; i < 2; ++i)
        ChipmunkProS::Update(2 * Main::m_dt);
    EditorState::Execute();
}

void ArmyFieldState::Exit() {
    EditorState::Exit();
    SetBattlePhysics();
}

void ArmyFieldState::CreateEditBounds() {
    if (m_editAreaCmb) {
        TransformC* place = m_editAreaCmb->TC;
        ChipmunkProS::RemoveBody(m_editAreaCmb);
        TransformS::RemoveComponent(place);
    }
    const Vector2 size(m_currentLevel->m_editWidth, m_currentLevel->m_editHeight);
    m_editAreaCmb = AddWalls(m_stateEntity, {-size.x / 2 - 1, 0}, size, 1, 1);
}

void ArmyFieldState::UpdateCameraPosition() {
    if (!GizmoManager::GetSelection().empty()) GizmoManager::UpdatePosition();
}

// --- Selection

UnitGroupNode* ArmyFieldState::SelectedGroup() {
    const Corbeline::GraphElements& selection = GizmoManager::GetSelection();
    return selection.empty() ? nullptr : dynamic_cast<UnitGroupNode*>(selection.front().Get());
}

void ArmyFieldState::Deselect() {
    const Ref<UnitGroupNode> group = SelectedGroup();
    if (group) group->SetCollision(true);
    GizmoManager::ClearSelection();
    GizmoManager::Update();
}

void ArmyFieldState::EnableScroller(const ArmySlotLevelManager& armies, bool enabled) {
    using Scroller = BackgroundScrollerRight;
    if (enabled && !armies.GetActiveArmySlot()->IsMultiSlot()) return;
    EventS::SendEventImmidiately(Scroller::EVENT_SOURCE,
                                 enabled ? Scroller::EVENT_ENABLE_SCROLLER : Scroller::EVENT_DISABLE_SCROLLER,
                                 SlideVisibilityData::LEFT);
}

// --- Touches

bool ArmyFieldState::CanTouchArmy() const {
    return !GameManager::m_ftueManager->NotAbleToEditArmy();
}

void ArmyFieldState::CreateEditorTouchArea() {
    EditorState::CreateEditorTouchArea();
    m_fullscreenTAC->m_letTouchesThrough = true;
    m_fullscreenTAC->m_maxTouches = 1;
}

void ArmyFieldState::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                                  const TouchList& touches) {
    if (!CanTouchArmy()) return;
    // A hand may rest on the field when a finger comes for a group.
    const auto begun = std::ranges::find(touches, Engine::TouchPhase::Began,
                                         [](const Ref<QLTouch>& touch) { return touch->m_phase; });
    if (touches.size() > 1 && begun != touches.end()) {
        m_currentTool = Corbeline::EditorTool::None;
        return EditorState::TouchHandler(touchArea, TouchAreaPhase::Began, isSecondary, {*begun});
    }
    EditorState::TouchHandler(touchArea, phase, isSecondary, touches);
    if (phase == TouchAreaPhase::ReleaseOut) m_currentTool = Corbeline::EditorTool::None;
}

void ArmyFieldState::Tap(TouchAreaC* area, const TouchList& touches) {
    const Ref<State> screen = Main::m_currentGame->GetCurrentState();
    if (IsHidden(screen)) return;
    if (!m_unitSelectionEnabled) {
        TellScreen(screen, ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED);
        return;
    }
    const Ref<UnitGroupNode> before = SelectedGroup();
    if (before) {
        const bool wasDragged = std::ranges::any_of(GizmoManager::GetParentGizmos(),
                                                    [](const auto& gizmo) { return gizmo->IsDragged(); });
        Deselect();
        if (wasDragged) TellScreen(screen, UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED, before.Get());
        TellScreen(screen, ACTION_SUBSTATE_UNIT_UNSELECTED, DefinitionOf(*before));
    }
    constexpr float kMiddleOfUnits = -0.55f;  // above their feet
    const Vector2 place(CameraS::OnPlane(touches.front()->m_currentPosition, kMiddleOfUnits));
    const std::vector<Engine::CastHit> hits = Under(*touches.front(), 0);
    const auto nearest = std::ranges::min_element(hits, {}, [&](const Engine::CastHit& hit) {
        return DistanceToUnits(*m_currentLevel, hit.object, place);
    });
    if (nearest != hits.end() && HandOver(area, touches, *nearest)) {
        const Ref<UnitGroupNode> group = SelectedGroup();
        if (!group) return;
        GroupSelected(group);
        TellScreen(screen, ACTION_SUBSTATE_UNIT_SELECTED, DefinitionOf(*group));
        return;
    }
    if (IsOnClosedGroup(*m_currentLevel, place)) TellScreen(screen, ACTION_SUBSTATE_CLOSED_UNIT_TOUCH);
    if (!before) TellScreen(screen, ACTION_SUBSTATE_TOUCH);
}

}  // namespace Brindlemark
