/*
 * Ties a graph element to the entities that stand for it and to the touch area that selects it.
 * Initialize makes the root entity and has to run before the touch area methods, as they write to
 * the element. The area's listener is SelectionTouchHandler, which changes the selection shared
 * through GizmoManager and creates an undo action for it. Destroy takes the entities away again,
 * while Unlink only drops the references to element and level.
 */
#include "editor/Assemblage.h"

#include "editor/EditorState.h"
#include "editor/UndoManager.h"
#include "engine/Mesh.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"
#include "physics/ChipmunkProS.h"

namespace Corbeline {

void Assemblage::Initialize(GraphElement* element) {
    m_graphElement = element;
    m_level = LevelManager::m_currentLevel;
    m_entity = EntityManager::AddEntity();
    m_assembledEntities = {m_entity};
}

void Assemblage::RemoveAssembledEntity(Entity* entity) {
    const auto isIt = [&](const Handle<Entity>& other) { return other.Get() == entity; };
    // Only an entity that was in the list is removed from the game, so a null or foreign one
    // changes nothing.
    if (entity && std::erase_if(m_assembledEntities, isIt) > 0) EntityManager::RemoveEntity(entity);
}

void Assemblage::Destroy() {
    while (!m_assembledEntities.empty()) {
        // The handle is copied because pop_back would destroy the one in the list. Going from the
        // back removes the root entity last, as Initialize put it first.
        const Handle<Entity> last = m_assembledEntities.back();
        m_assembledEntities.pop_back();
        EntityManager::RemoveEntity(last);
    }
    Retire();
}

void Assemblage::Unlink() {
    m_graphElement = nullptr;
    m_level = nullptr;
}

void Assemblage::SyncPositionToGraphElementPosition() {
    for (const Handle<Entity>& entity : m_assembledEntities) {
        // A physics body has a position of its own, so moving the transform alone would leave it
        // behind.
        for (const ChipmunkBodyC* body : EntityManager::GetComponentsByEntity<ChipmunkBodyC>(entity))
            ChipmunkProWrapper::ucpBodySetPos(body->body, body->TC->transform->Position());
    }
}

TransformC* Assemblage::PlaceOfArea(TransformC* parentTC) const {
    return parentTC ? parentTC : m_graphElement->m_TC.Get();
}

void Assemblage::UseArea(TouchAreaC* area) {
    TouchAreaS::AddTouchEventListener(area, {this, &Assemblage::SelectionTouchHandler});
    // This is the field that the CreateGraphElementTouchArea methods check first, so a second call
    // changes neither area nor size.
    m_graphElement->m_TAC = area;
}

void Assemblage::CreateGraphElementTouchArea(Engine::Mesh* collisionMesh, TransformC* parentTC) {
    if (m_graphElement->m_TAC) return;
    const Vector3 extents = collisionMesh->LocalBounds().Extents();
    m_graphElement->m_isRect = true;
    m_graphElement->m_width = extents.x;
    m_graphElement->m_height = extents.y;
    UseArea(TouchAreaS::AddMeshArea(PlaceOfArea(parentTC), "Select", collisionMesh, CameraS::m_mainCamera));
}

void Assemblage::CreateGraphElementTouchArea(float radius, TransformC* parentTC) {
    if (m_graphElement->m_TAC) return;
    // Decides which size fields count: a circle sets the radius and leaves width and height as
    // they were.
    m_graphElement->m_isRect = false;
    m_graphElement->m_radius = radius;
    UseArea(TouchAreaS::AddCircleArea(PlaceOfArea(parentTC), "Select", radius, CameraS::m_mainCamera));
}

void Assemblage::CreateGraphElementTouchArea(float width, float height, TransformC* parentTC) {
    if (m_graphElement->m_TAC) return;
    m_graphElement->m_isRect = true;
    m_graphElement->m_width = width;
    m_graphElement->m_height = height;
    UseArea(TouchAreaS::AddRectArea(PlaceOfArea(parentTC), "Select", width, height, CameraS::m_mainCamera));
}

void Assemblage::SelectionTouchHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool touchIsSecondary,
                                       const TouchList& touches) {
    // Acts when a single primary finger is lifted inside the area; presses, drags and touches with
    // more fingers pass without effect.
    if (phase != TouchAreaPhase::ReleaseIn || touchIsSecondary || touches.size() != 1) return;
    // Copied before the change, because the undo action needs the selection from both before and
    // after.
    const GraphElements before = GizmoManager::GetSelection();
    if (m_graphElement->m_selected) {
        GizmoManager::RemoveFromSelection(m_graphElement);
    } else {
        GizmoManager::AddToSelection(m_graphElement);
    }
    New<SelectUndoAction>(before, GizmoManager::GetSelection());
    GizmoManager::Update();
}

bool Assemblage::IsInEditor() {
    // The cast also accepts classes derived from EditorState; without a current game the answer is
    // false.
    return Main::m_currentGame && dynamic_cast<EditorState*>(Main::m_currentGame->GetCurrentState());
}

}  // namespace Corbeline
