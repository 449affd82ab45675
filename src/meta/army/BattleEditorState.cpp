#include "meta/army/BattleEditorState.h"

#include <algorithm>

#include "app/FtueManager.h"
#include "app/GameManager.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/field/Walls.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "editor/GizmoManager.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/Main.h"
#include "meta/inventory/PlayerInventoryData.h"
#include "meta/lobby/BaseState.h"
#include "physics/ChipmunkProS.h"

namespace Brindlemark {

using Corbeline::EditorTool, Corbeline::GizmoManager;

void BattleEditorState::Construct(const IBmState& shared) {
    static_cast<IBmState&>(*this) = shared;
    EditorState::Construct();
    m_tapPhase = TouchAreaPhase::Began;
    for (const char* action : {"Back", "ACTION_SHOW_BUTTON_SETUP", "ACTION_BUTTON_SETUP_LOCK_STATE"})
        PassAction(action);
    EventS::SubscribeToEvent(m_stateEntity, BaseState::EVENT_SOURCE, BaseState::EVENT_PRESET_SCROLL_STARTED,
                             {this, [](EventC*, const Any&) {
                                  GizmoManager::ClearSelection();
                                  GizmoManager::Update();
                              }});
}

void BattleEditorState::Unlink() {
    EditorState::Unlink();
    static_cast<IBmState&>(*this) = {};
}

void BattleEditorState::Enter() {
    constexpr float kSecondsUntilSleep = 2;
    EditorState::Enter();
    const Vector2 size(m_currentLevel->m_editWidth, m_currentLevel->m_editHeight);
    AddWalls(m_stateEntity, {-size.x / 2 - 1, 0}, size, 1, 1);
    SetArmyPhysics(kSecondsUntilSleep);
}

void BattleEditorState::Execute() {
    EditorState::Execute();
    // The army settles quickly.
    for (int i = 0; i < 2; ++i)
        ChipmunkProS::Update(2 * Main::m_dt);
}

void BattleEditorState::Exit() {
    SetBattlePhysics();
    EditorState::Exit();
}

void BattleEditorState::UpdateCameraPosition() {
    if (!GizmoManager::GetSelection().empty()) GizmoManager::UpdatePosition();
}

// --- Touches

/// One finger is enough: nobody zooms here.
void BattleEditorState::CreateEditorTouchArea() {
    EditorState::CreateEditorTouchArea();
    m_fullscreenTAC->m_letTouchesThrough = true;
    m_fullscreenTAC->m_maxTouches = 1;
}

void BattleEditorState::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                                     const TouchList& touches) {
    if (GameManager::m_ftueManager->NotAbleToEditArmy()) return;
    EditorState::TouchHandler(touchArea, phase, isSecondary, touches);
    if (phase == TouchAreaPhase::ReleaseOut && m_currentTool == EditorTool::Move)
        m_currentTool = EditorTool::None;
}

UnitGroupNode* BattleEditorState::SelectedGroup() {
    const Corbeline::GraphElements& selection = GizmoManager::GetSelection();
    return selection.empty() ? nullptr : dynamic_cast<UnitGroupNode*>(selection.front().Get());
}

static void Tell(const char* action, const Any& unitGroup = {}) {
    Main::m_currentGame->GetCurrentState()->CallAction(action, unitGroup);
}

void BattleEditorState::Deselect() {
    if (const Ref<UnitGroupNode> node = SelectedGroup()) {
        Tell(ACTION_SUBSTATE_UNIT_UNSELECTED, node->m_groupName);
        if (UnitGroup* group = node->GetUnitGroup()) {
            group->SetCollision(true);
            for (UnitBase* child : group->m_children)
                if (auto* unit = dynamic_cast<Unit*>(child)) unit->DeleteRangeVisuals();
        }
    }
    GizmoManager::ClearSelection();
    GizmoManager::Update();
}

void BattleEditorState::Tap(TouchAreaC* area, const TouchList& touches) {
    if (!m_unitSelectionEnabled) return Tell(ACTION_SUBSTATE_TOUCH_WHEN_SELECTION_DISABLED);
    const bool hadSelection = !GizmoManager::GetSelection().empty();
    if (hadSelection) Deselect();

    const Engine::Camera& camera = *CameraS::m_mainCamera;
    const float radius =
        std::abs(m_fingerRadius / (camera.m_orthographic ? 1002 : CameraS::m_mainCameraDistanceMultipler));
    const std::vector<Engine::CastHit> hits = Under(*touches[0], radius);
    const Vector2 place =
        TouchAreaS::GetTouchWorldPos(CameraS::m_mainCamera, touches[0]->m_currentPosition, 0);
    const auto nearest = std::ranges::min_element(hits, {}, [place](const Engine::CastHit& hit) {
        return glm::distance(Vector2(hit.object->Position()), place);
    });
    if (nearest != hits.end() && HandOver(area, touches, *nearest)) {
        if (const UnitGroupNode* node = SelectedGroup())
            Tell(ACTION_SUBSTATE_UNIT_SELECTED, node->m_groupName);
    } else if (!hadSelection) {
        Tell(ACTION_SUBSTATE_TOUCH);
    }
}

}  // namespace Brindlemark
