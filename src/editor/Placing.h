#pragma once

#include "editor/GizmoManager.h"

namespace Corbeline {

/// Puts an element somewhere else. What stands there for it, the nodes below that go along with it, and the
/// connections that lead to them follow.
void PlaceElement(GraphElement& element, Vector3 position);

/// The elements, and all below them that go along when they are moved.
GraphElements WithThoseAlong(const GraphElements& elements);

}  // namespace Corbeline
