#include "battle/field/SpawnPointGizmo.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/SpawnerGroupNode.h"
#include "battle/field/UnitGroupGizmo.h"
#include "common/Actions.h"
#include "common/State.h"
#include "content/LocalizedFontManager.h"
#include "engine/Input.h"
#include "framework/CameraS.h"
#include "framework/Main.h"
#include "framework/TextMeshS.h"
#include "level/LevelManager.h"

namespace Brindlemark {

SpawnerGroupNode& SpawnPointGizmo::Node() const {
    return static_cast<SpawnerGroupNode&>(*m_graphElements.front());
}

Vector3 SpawnPointGizmo::LimitPosition(Vector3 position) {
    constexpr float kReach = 3;
    const auto* level = dynamic_cast<const BrindlemarkLevel*>(LevelManager::m_currentLevel.Get());
    return level ? level->ClampToEditArea(position, Vector2(-kReach), Vector2(kReach)) : position;
}

void SpawnPointGizmo::DrawGizmo() {
    BasicGizmo::DrawGizmo();
    const auto add = [this](const char* label, float angle, Handler handler) {
        TextMeshC* text = TextMeshS::AddComponent(AddButton({label, label, angle}, handler), {0, 0, -2},
                                                  Corbeline::LocalizedFontManager::HeaderFont(),
                                                  m_actionButtonRadius, Align::Center, CameraS::m_uiCamera);
        TextMeshS::SetText(text, label);
    };
    add("+", 45, static_cast<Handler>(&SpawnPointGizmo::StarHandler<1>));
    add("-", 0, static_cast<Handler>(&SpawnPointGizmo::StarHandler<-1>));
}

/// The strips with the battlefields rest meanwhile, as they do for groups.
void SpawnPointGizmo::MoveHandler(TouchAreaC* area, TouchAreaPhase phase, bool isSecondary,
                                  const TouchList& touches) {
    const bool wasDragged = m_readyToMove;
    BasicGizmo::MoveHandler(area, phase, isSecondary, touches);
    if (m_readyToMove == wasDragged) return;
    TellScreen(
        Main::m_currentGame->GetCurrentState(),
        m_readyToMove ? UnitGroupGizmo::ACTION_UNIT_DRAG_STARTED : UnitGroupGizmo::ACTION_UNIT_DRAG_ENDED,
        m_graphElements.front().Get());
}

template <int STEP>
void SpawnPointGizmo::StarHandler(TouchAreaC*, TouchAreaPhase phase, bool isSecondary,
                                  const TouchList& touches) {
    if (phase == TouchAreaPhase::ReleaseIn && IsOwnTouch(isSecondary, touches)) Change(STEP, 0);
}

void SpawnPointGizmo::Change(int stars, int pool) {
    SpawnerGroupNode& node = Node();
    node.m_starRating += stars;
    node.m_spawnerIndex += pool;
    for (const Ref<IAssemblage>& assemblage : node.m_assembledClasses)
        if (auto* label = dynamic_cast<SpawnerAssemblage*>(assemblage.Get()))
            label->UpdateText(node.m_starRating, node.m_spawnerIndex);
}

void SpawnPointGizmo::StepForwardInTime() {
    using Engine::Input::WentDown, Engine::Key;
    const auto step = [](Key up, Key down) { return int{WentDown(up)} - int{WentDown(down)}; };
    const int stars = step(Key::Right, Key::Left), pool = step(Key::Up, Key::Down);
    if (stars || pool) Change(stars, pool);
    if (!WentDown(Key::Backspace)) return;
    const Ref<SpawnerGroupNode> node = &Node();
    node->Removed();
    Corbeline::GizmoManager::ClearSelection();
    Corbeline::GizmoManager::Update();
    node->Dispose();
}

}  // namespace Brindlemark
