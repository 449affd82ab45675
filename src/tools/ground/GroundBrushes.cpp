/*
 * Turns strokes on the screen into dabs on the ground or the tiles of the current level. The base
 * class DrawSolution leads the stroke, and the overrides here supply the brush, its outline and
 * what a dab does. For ground, Draw first fits the brush to the pressure and then hands on to the
 * base class, while ActualDraw passes the brush to the AutoGeometryNode held in m_agNode.
 * StartDraw looks that node up again when the level has changed.
 */
#include "tools/ground/GroundBrushes.h"

#include "editor/EditorState.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "tools/ground/AutoGeometryNode.h"
#include "tools/ground/TileEngine.h"

namespace Corbeline {

// Null without a level, and also when the level's layer has no element of that name or one of
// another class.
static AutoGeometryNode* CurrentGround() {
    const Level* level = LevelManager::m_currentLevel;
    return level ? dynamic_cast<AutoGeometryNode*>(level->m_currentLayer->GetElement(AutoGeometryNode::kName))
                 : nullptr;
}

void AutoGeometryDrawSolution::Initialize() {
    // Set before the base class starts, so that HasSquareBrush already answers for the new ground
    // should it be asked.
    m_agNode = CurrentGround();
    DrawSolution::Initialize();
}

void AutoGeometryDrawSolution::StartDraw(Vector2 screenPos) {
    if (m_agNode != CurrentGround()) Initialize();  // another level was opened meanwhile
    DrawSolution::StartDraw(screenPos);
}

// Round when there is no ground or its kind is unknown.
bool AutoGeometryDrawSolution::HasSquareBrush() const {
    const AutoGeometryNodeLayerData* layer = m_agNode ? m_agNode->ActiveLayer() : nullptr;
    return layer && layer->m_element && layer->m_element->m_rectBrush;
}

void AutoGeometryDrawSolution::Draw(Vector2 screenPos, float pressure, Engine::TouchType touchType) {
    const AutoGeometryNodeLayerData* layer = m_agNode ? m_agNode->ActiveLayer() : nullptr;
    // Devices that don't feel it always say the same, until the finger lifts.
    const bool hasLifted = pressure == 0;
    // A single value other than 0 and 1 shows that the device feels pressure, and this is
    // remembered for later strokes.
    m_feelsPressure = m_feelsPressure || (pressure != 1 && !hasLifted);
    const float least = touchType == Engine::TouchType::Stylus ? 0.08f : 0.1f;
    // A pressure of 0.6 gives 0.3 + 0.08 = 0.38 with a stylus and 0.4 otherwise. Lifting keeps the
    // last flow, so that the stroke doesn't end with a fainter brush.
    const float flow = m_feelsPressure && !hasLifted ? pressure * 0.5f + least : m_flowRate;
    // The brush is made anew only when the flow differs, and before the base class draws with it.
    if (flow != m_flowRate && layer && layer->m_element) {
        m_flowRate = flow;
        m_brush = Brush(m_brushSizeMin, HasSquareBrush(), flow, 0.5f);
    }
    DrawSolution::Draw(screenPos, pressure, touchType);
}

void AutoGeometryDrawSolution::ActualDraw(Vector2 place) {
    const bool isAdding = EditorState::m_currentTool == EditorTool::DrawAdd;
    // Every tool other than DrawAdd takes ground away.
    if (m_agNode) m_agNode->Paint(m_brush, place, isAdding ? AGDrawMode::ADD : AGDrawMode::SUB);
}

Points AutoGeometryDrawSolution::GetBrushShape() const {
    if (HasSquareBrush()) return DrawSolution::GetBrushShape();
    return DebugDraw::GetCircle(m_brushSizeCurrent / 2, 36, Vector2(0), true);
}

void AutoGeometryDrawSolution::StartDrawFx(TransformC* outline) {
    const AutoGeometryNodeLayerData* layer = m_agNode ? m_agNode->ActiveLayer() : nullptr;
    if (!layer || !layer->m_element || layer->m_element->m_drawFx.empty()) return;
    const auto* effect = Engine::Resources::Load<Engine::ObjectTemplate>(layer->m_element->m_drawFx);
    if (!effect) return;
    TransformC* tc = EntityManager::AddEntityWithTC("DestroyMe");
    // As a child of the outline, the effect follows the brush.
    TransformS::ParentComponent(tc, outline, Vector3(0));
    m_drawFx = PrefabS::AddComponent(tc, Vector3(0), effect);
}

/// Lets what flies come down.
void AutoGeometryDrawSolution::RemoveDrawFx() {
    if (!m_drawFx) return;
    PrefabS::PauseParticleEmission(m_drawFx, true);
    // Taken off the outline, so that it no longer moves along with the next stroke. The handle is
    // cleared last, and a second call then returns at once.
    TransformS::UnparentComponent(m_drawFx->p_parentTC, true);
    TimerS::AddComponent(m_drawFx->p_entity, "RemoveTimerForDrawFx", 1, 0, true);
    m_drawFx = nullptr;
}

void TileEngineDrawSolution::ActualDraw(Vector2 place) {
    TileEngine::PaintTilesWithBrush(place, m_brush);
}

Points TileEngineDrawSolution::GetBrushShape() const {
    // The corners are rounded by a fifth of the size, so a brush of 10 gets a radius of 2.
    return DebugDraw::GetRoundedRect(m_brushSizeMin, m_brushSizeMin, 0.2f * m_brushSizeMin, 3);
}

}  // namespace Corbeline
