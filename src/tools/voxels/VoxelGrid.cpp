/*
 * Fills a block of voxels from noise and answers how steeply its density changes. All voxels lie
 * in one array, and writing goes through the SetVoxel that checks the place, also for Hills.
 * NormalAt reads through DensityAt, so it works at the border as well.
 */
#include "tools/voxels/VoxelGrid.h"

#include <stdexcept>

#include "framework/SimplexNoise.h"

namespace Corbeline {

VoxelGrid::VoxelGrid(IntVector3 size)
    : m_size(size), m_voxels(static_cast<size_t>(size.x * size.y * size.z)) {}

VoxelGrid VoxelGrid::Hills(IntVector3 size) {
    VoxelGrid grid(size);
    const auto isShell = [](int place, int count) { return place == 0 || place == count - 1; };
    const auto noise = [](Vector3 point) { return SimplexNoise::noise(point.x, point.y, point.z); };
    for (int x = 0; x < size.x; ++x) {
        for (int y = 0; y < size.y; ++y) {
            for (int z = 0; z < size.z; ++z) {
                const Vector3 place(x, y, z);
                // The outermost layer gets density 1, which closes the surface inside the grid.
                // With 5 layers in z only 1 to 3 can be solid.
                const bool isOutside = isShell(x, size.x) || isShell(y, size.y) || isShell(z, size.z);
                const double height = noise(place * 0.1f) + noise(place * 0.05f + Vector3(100, 0, 0));
                grid.SetVoxel({x, y, z}, {VoxelType::Hard, VoxelMaterial::Ground,
                                          isOutside ? 1 : -static_cast<float>(height)});
            }
        }
    }
    return grid;
}

// Compares the two neighbours on each axis. Density rises towards what is empty, and so does the
// result; a slope of almost no length is not divided by.
Vector3 VoxelGrid::NormalAt(IntVector3 p) const {
    const auto slope = [&](IntVector3 step) { return DensityAt(p + step) - DensityAt(p - step); };
    const Vector3 rise(slope({1, 0, 0}), slope({0, 1, 0}), slope({0, 0, 1}));
    const float length = glm::length(rise);
    return length > 1e-5f ? rise / length : Vector3(0);
}

void VoxelGrid::SetVoxel(IntVector3 place, const Voxel& voxel) {
    if (!Contains(place)) throw std::out_of_range("there is no voxel " + place.ToString());
    m_voxels[IndexOf(place)] = voxel;
}

void VoxelGrid::SetVoxel(IntVector3 place, float density) {
    // Keeps type and material. A place outside reads as a default voxel here, and the other
    // SetVoxel then throws.
    Voxel voxel = GetVoxel(place);
    voxel.m_density = density;
    SetVoxel(place, voxel);
}

}  // namespace Corbeline
