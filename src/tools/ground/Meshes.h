#pragma once

#include "engine/Mesh.h"
#include "tools/ground/AutoGeometryElement.h"
#include "tools/ground/Outlines.h"

namespace Corbeline {

/// Fills what an odd number of the polygons goes around; none when that is nothing. Vertices stand around the
/// centre. The first texture coordinates go once over the field, the second ones once over 200 units.
Engine::Mesh* FrontFace(const std::vector<std::vector<Vector2>>& polygons, Vector2 centre, Vector2 field);

/// Adds the strip that follows an outline, also around the centre.
void AddBelt(Engine::Mesh& mesh, const AgPolygon& outline, const AutoGeometryElement& kind, Vector2 centre);

}  // namespace Corbeline
