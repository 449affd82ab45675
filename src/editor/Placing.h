#pragma once

#include "editor/GizmoManager.h"

namespace Corbeline {

/// Puts an element somewhere else. What stands there for it, the nodes below that go along with it, and the
/// connections that lead to them follow.
void PlaceElement(GraphElement& element, Vector3 position);

/// Turns an element where it is. The nodes below that go along turn around it.
void TurnElement(GraphElement& element, Vector3 rotation);

/// The elements, and all below them that go along when they are moved.
GraphElements WithThoseAlong(const GraphElements& elements);

}  // namespace Corbeline
