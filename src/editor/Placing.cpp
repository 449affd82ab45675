/*
 * Moves and turns elements together with what hangs on them. Both operations update the transform
 * and the stored value, then recurse into the children that go along; turning places each child
 * through PlaceElement() first. Positions and rotations are absolute, and the difference from the
 * old value is what gets passed down.
 */
#include "editor/Placing.h"

#include <cmath>

#include "framework/TransformS.h"

namespace Corbeline {

namespace {

/// None when the element is moved alone. Connections follow what they connect.
GraphElements ThoseAlong(const GraphElement& element) {
    const auto* node = dynamic_cast<const GraphNode*>(&element);
    // A copy, so the filter below leaves the node's own list as it is.
    GraphElements along = node && node->m_moveChilds ? node->m_childElements : GraphElements();
    std::erase_if(along, [](const GraphElement* child) {
        return child->m_elementType == GraphElementType::Connection;
    });
    return along;
}

}  // namespace

void PlaceElement(GraphElement& element, Vector3 position) {
    // Must be taken before the position is overwritten. From x = 1 to 4 it is 3, and a child at 2
    // goes to 5.
    const Vector3 way = position - element.m_position;
    if (element.m_TC) TransformS::SetGlobalPosition(element.m_TC, position);
    element.m_position = position;
    for (const Ref<IAssemblage>& assemblage : element.m_assembledClasses)
        assemblage->SyncPositionToGraphElementPosition();
    if (way == Vector3(0)) return;
    for (const Ref<GraphElement>& child : ThoseAlong(element))
        PlaceElement(*child, child->m_position + way);
    for (const Ref<GraphConnection>& connection : element.m_outputs) {
        // An output starts here and an input ends here, so one end point moves and those between
        // stay. The list of points must not be empty.
        connection->m_points.front() = position;
        connection->Reset();
    }
    for (const Ref<GraphConnection>& connection : element.m_inputs) {
        connection->m_points.back() = position;
        connection->Reset();
    }
}

void TurnElement(GraphElement& element, Vector3 rotation) {
    const Vector3 turn = rotation - element.m_rotation;
    if (element.m_TC) TransformS::SetGlobalRotation(element.m_TC, rotation);
    element.m_rotation = rotation;
    // Angles are in degrees, and z alone moves the children. At 90 a child 2 to the right ends up
    // 2 along y.
    const float angle = turn.z * kDegreesToRadians, along = std::cos(angle), aside = std::sin(angle);
    for (const Ref<GraphElement>& child : ThoseAlong(element)) {
        const Vector3 way = child->m_position - element.m_position;
        const Vector3 turned(along * way.x - aside * way.y, aside * way.x + along * way.y, way.z);
        PlaceElement(*child, element.m_position + turned);
        TurnElement(*child, child->m_rotation + turn);
    }
}

GraphElements WithThoseAlong(const GraphElements& elements) {
    GraphElements all;
    for (const Ref<GraphElement>& element : elements) {
        all.push_back(element);
        // Parents come before what lies below them, an order that SetValues() in the undo code
        // depends on when it restores both.
        const GraphElements below = WithThoseAlong(ThoseAlong(*element));
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

}  // namespace Corbeline
