#include "editor/Placing.h"

#include "framework/TransformS.h"

namespace Corbeline {

namespace {

/// None when the element is moved alone.
GraphElements ThoseAlong(const GraphElement& element) {
    const auto* node = dynamic_cast<const GraphNode*>(&element);
    return node && node->m_moveChilds ? node->m_childElements : GraphElements();
}

}  // namespace

void PlaceElement(GraphElement& element, Vector3 position) {
    const Vector3 way = position - element.m_position;
    if (element.m_TC) TransformS::SetGlobalPosition(element.m_TC, position);
    element.m_position = position;
    for (const Ref<IAssemblage>& assemblage : element.m_assembledClasses)
        assemblage->SyncPositionToGraphElementPosition();
    if (way == Vector3(0)) return;
    for (const Ref<GraphElement>& child : ThoseAlong(element))
        if (child->m_elementType != GraphElementType::Connection)
            PlaceElement(*child, child->m_position + way);
    for (const Ref<GraphConnection>& connection : element.m_outputs) {
        connection->m_points.front() = position;
        connection->Reset();
    }
    for (const Ref<GraphConnection>& connection : element.m_inputs) {
        connection->m_points.back() = position;
        connection->Reset();
    }
}

GraphElements WithThoseAlong(const GraphElements& elements) {
    GraphElements all;
    for (const Ref<GraphElement>& element : elements) {
        all.push_back(element);
        const GraphElements below = WithThoseAlong(ThoseAlong(*element));
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

}  // namespace Corbeline
