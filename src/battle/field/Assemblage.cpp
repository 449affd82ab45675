/*
 * Gives a graph element its entities on the field and turns touches into a selection. Initialize
 * has to come first, as the touch areas and the handler use m_graphElement without a check. A
 * touch that passes SelectionTouchHandler makes GizmoManager add the element or take it out.
 * GizmoManager climbs to the top of the element's tree and keeps that node in a static list, which
 * is shared by all assemblages.
 */
#include "battle/field/Assemblage.h"

#include "battle/field/LevelManager.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"

namespace Corbeline {

void Assemblage::Initialize(GraphElement* element) {
    m_graphElement = element;
    m_level = LevelManager::m_currentLevel;
    m_entity = EntityManager::AddEntity();
    // The main entity is in the list too, so Destroy takes it away together with the others.
    m_assembledEntities = {m_entity};
}

void Assemblage::RemoveAssembledEntity(Entity* entity) {
    // An entity that isn't in the list is left alone, so this can't remove one that belongs to
    // somebody else.
    const auto place = std::ranges::find(m_assembledEntities, entity, &Handle<Entity>::Get);
    if (place == m_assembledEntities.end()) return;
    m_assembledEntities.erase(place);
    EntityManager::RemoveEntity(entity);
}

void Assemblage::Destroy() {
    while (!m_assembledEntities.empty()) {
        // The handle leaves the list before its entity is removed, and the loop asks the list anew
        // each time, so a removal that changes the list does no harm. Empty handles are just
        // dropped.
        const Handle<Entity> last = m_assembledEntities.back();
        m_assembledEntities.pop_back();
        if (last) EntityManager::RemoveEntity(last);
    }
    Retire();
}

void Assemblage::Unlink() {
    m_graphElement = nullptr;
    m_level = nullptr;
}

void Assemblage::SyncPositionToGraphElementPosition() {
    for (const Handle<Entity>& entity : m_assembledEntities) {
        if (!entity) continue;
        // The place comes from the transform of each body, not from the element, so the transforms
        // must have been moved before.
        for (const ChipmunkBodyC* body : EntityManager::GetComponentsByEntity<ChipmunkBodyC>(entity))
            ChipmunkProWrapper::ucpBodySetPos(body->body, body->TC->transform->Position());
    }
}

void Assemblage::UseTouchArea(TouchAreaC* area) {
    area->d_TouchEventDelegate.Add({this, &Assemblage::SelectionTouchHandler});
    m_graphElement->m_TAC = area;
}

void Assemblage::CreateGraphElementTouchArea(float radius, TransformC* parentTC) {
    GraphElement& element = *m_graphElement;
    // Returning before the fields are set keeps shape and size in step with the area that is
    // already there.
    if (element.m_TAC) return;
    element.m_isRect = false;
    element.m_radius = radius;
    UseTouchArea(TouchAreaS::AddCircleArea(parentTC ? parentTC : element.m_TC.Get(), "Select", radius,
                                           CameraS::m_mainCamera));
}

void Assemblage::CreateGraphElementTouchArea(float width, float height, TransformC* parentTC) {
    GraphElement& element = *m_graphElement;
    if (element.m_TAC) return;
    element.m_isRect = true;
    element.m_width = width;
    element.m_height = height;
    UseTouchArea(TouchAreaS::AddRectArea(parentTC ? parentTC : element.m_TC.Get(), "Select", width, height,
                                         CameraS::m_mainCamera));
}

void Assemblage::SelectionTouchHandler(TouchAreaC* /*area*/, TouchAreaPhase phase, bool touchIsSecondary,
                                       const TouchList& touches) {
    // Only the end of a touch with a single finger counts, and it must still be inside the area;
    // anything else leaves the selection alone.
    if (phase != TouchAreaPhase::ReleaseIn || touchIsSecondary || touches.size() != 1) return;
    if (m_graphElement->m_selected) {
        GizmoManager::RemoveFromSelection(m_graphElement);
    } else {
        GizmoManager::AddToSelection(m_graphElement);
    }
    GizmoManager::Update();
}

namespace {

bool IsLayer(const GraphElement* element) {
    return element->m_elementType == GraphElementType::Graph;
}

/// None when something on the way up can't be selected.
GraphElement* TopOf(GraphElement* element) {
    // For an element in a group that lies in a layer this gives the group, since the climb ends
    // below the first layer.
    while (element->m_isSelectable) {
        GraphNode* parent = element->m_parentElement;
        if (!parent || IsLayer(parent)) return element;
        element = parent;
    }
    return nullptr;
}

}  // namespace

void GizmoManager::SetSelection(const std::vector<Ref<GraphElement>>& elements) {
    // AddToSelection clears what was selected before, so of several elements the last selectable
    // one remains.
    ClearSelection();
    for (const Ref<GraphElement>& element : elements)
        AddToSelection(element);
}

void GizmoManager::AddToSelection(GraphElement* element) {
    GraphElement* top = TopOf(element);
    // Checked before anything is cleared: an element that can't be selected, or whose top is
    // selected already, leaves the selection as it is.
    if (!top || std::ranges::find(m_selection, Ref<GraphElement>(top)) != m_selection.end()) return;
    ClearSelection();
    m_selection.push_back(top);
    top->Select(true);
}

void GizmoManager::RemoveFromSelection(GraphElement* element) {
    GraphElement* top = TopOf(element);
    if (top && std::erase(m_selection, Ref<GraphElement>(top)) > 0) top->Select(false);
}

void GizmoManager::ClearSelection() {
    // The list is emptied before the first Select(false), so code called from there already finds
    // nothing selected and can't disturb this loop.
    for (const Ref<GraphElement>& element : std::exchange(m_selection, {}))
        element->Select(false);
}

void GizmoManager::Update() {}

}  // namespace Corbeline
