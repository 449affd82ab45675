#pragma once

#include <vector>

#include "base/Maths.h"

/// Outlines cut into triangles.
struct Tessellation {
    std::vector<Vector3> vertices;
    std::vector<int> sources;  ///< for each vertex the outlines' vertex that it is, or that is nearest to it
    std::vector<int> triangles;  ///< three vertices each, turning as the outlines do
};

namespace LibTessWrapper {

/// Fills what an odd number of the closed outlines goes around, so an outline within another is a hole. The
/// outlines may cross; their vertices are counted over all of them. Nothing to fill gives no vertices.
Tessellation tessTesselate(const std::vector<std::vector<Vector3>>& outlines);

}  // namespace LibTessWrapper
