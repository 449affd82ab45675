#pragma once

#include <array>

#include "tools/voxels/VoxelGrid.h"

namespace Corbeline {

/// Seen from the empty side, the corners run clockwise.
struct VoxelTriangle {
    std::array<Vector3, 3> corners, normals;
    VoxelMaterial material = VoxelMaterial::Ground;
};
using VoxelSurface = std::vector<VoxelTriangle>;

/// Surfaces of the cube of voxels that begins at `from`. Those of neighbouring cubes fit together.
class Marcher {
  public:
    /// Smooth: a corner in each cell that the surface crosses.
    static VoxelSurface MarchDualContour(const VoxelGrid& grid, IntVector3 from, int size);
    /// Flat triangles between the middles of the edges that the surface crosses.
    static VoxelSurface MarchMarchingCubes(const VoxelGrid& grid, IntVector3 from, int size);
    /// The faces of the voxels.
    static VoxelSurface MarchBoxels(const VoxelGrid& grid, IntVector3 from, int size);

    /// The point that is nearest to all the planes through the points.
    static Vector3 SchmitzVertex(const std::vector<Vector3>& points, const std::vector<Vector3>& normals);
};

}  // namespace Corbeline
