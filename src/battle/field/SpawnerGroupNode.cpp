#include "battle/field/SpawnerGroupNode.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/SpawnPointGizmo.h"
#include "content/LocalizedFontManager.h"
#include "data/Level.h"
#include "editor/GizmoManager.h"
#include "engine/TextRenderer.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TextMeshS.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "level/StoredKeys.h"

namespace Brindlemark {

void SpawnerGroupNode::Construct(Vector3 worldPos) {
    GraphNode::Construct(GraphNodeType::Normal, kName);
    m_gizmoType = SpawnPointGizmo::kTypeName;
    m_position = {worldPos.x, worldPos.y, 0};
}

void SpawnerGroupNode::SetPropertyDefaults() {
    GraphNode::SetPropertyDefaults();
    m_isRotateable = m_isCopyable = false;
}

void SpawnerGroupNode::Store(StoredKeys& keys) {
    GraphNode::Store(keys);
    if (!keys.IsReading()) return;
    m_gizmoType = SpawnPointGizmo::kTypeName;
    m_position.z = 0;
}

Data::RaidBossSpawnPointData SpawnerGroupNode::GetAsSpawnPointData() const {
    return {.position = Vector2(m_position), .starRating = m_starRating, .unitPoolIndex = m_spawnerIndex};
}

void SpawnerGroupNode::Assemble() {
    m_assembleClassType = SpawnerAssemblage::kTypeName;
    GraphElement::Assemble();
    m_assembledClasses.push_back(New<SpawnerAssemblage>(this));
    if (auto* level = dynamic_cast<BrindlemarkLevel*>(LevelManager::m_currentLevel.Get()))
        level->AddItem(m_assembleClassType);
}

void SpawnerAssemblage::Construct(GraphElement* graphElement) {
    constexpr float kTouchRadius = 3;
    constexpr int kSortingOrder = 69;
    Assemblage::Construct(graphElement);
    m_TC = TransformS::AddComponent(m_entity);
    m_TC->transform->SetName("SpawnPoint");
    TransformS::ParentComponent(m_TC, graphElement->m_TC, Vector3(0));
    CreateGraphElementTouchArea(kTouchRadius);
    m_text = TextMeshS::AddComponent(m_TC, Vector3(0), Corbeline::LocalizedFontManager::HeaderFont(), 1,
                                     Align::Center, CameraS::m_mainCamera);
    m_text->m_textMesh->m_sortingOrder = kSortingOrder;
    UpdateText(0, 0);
}

void SpawnerAssemblage::UpdateText(int starRating, int poolIndex) {
    TextMeshS::SetText(m_text, "Spawner\nStarRating : " + std::to_string(starRating) +
                                   "\nPoolIndex : " + std::to_string(poolIndex));
}

void SpawnerAssemblage::SelectionTouchHandler(TouchAreaC* /*area*/, TouchAreaPhase phase,
                                              bool touchIsSecondary, const TouchList& touches) {
    if (touches.size() != 1) return;
    TouchAreaS::CancelAllTouches();
    if (phase != TouchAreaPhase::Began || touchIsSecondary || m_graphElement->m_selected) return;
    Corbeline::GizmoManager::AddToSelection(m_graphElement);
    Corbeline::GizmoManager::Update();
}

}  // namespace Brindlemark
