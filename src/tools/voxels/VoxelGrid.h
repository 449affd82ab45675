#pragma once

#include <vector>

#include "framework/ValueTypes.h"

namespace Corbeline {

enum class VoxelType { Hard, Soft };
enum class VoxelMaterial { Air, Wall, Ground };

struct Voxel {
    VoxelType m_type = VoxelType::Hard;
    VoxelMaterial m_material = VoxelMaterial::Air;
    /// Below 0 is solid, above 0 empty, and the surface lies at 0.
    float m_density = 0;
};

/// A block of voxels. All around it is empty ground. Points are cut off to whole numbers, towards 0.
class VoxelGrid {
  public:
    explicit VoxelGrid(IntVector3 size);
    /// Hills and caves, closed all around.
    static VoxelGrid Hills(IntVector3 size);

    IntVector3 Size() const { return m_size; }
    /// One without density for a place outside.
    Voxel GetVoxel(IntVector3 place) const { return Contains(place) ? m_voxels[IndexOf(place)] : Voxel(); }
    float DensityAt(IntVector3 place) const {
        return Contains(place) ? m_voxels[IndexOf(place)].m_density : 1;
    }
    float DensityAt(Vector3 point) const { return DensityAt(Cut(point)); }
    VoxelMaterial MaterialAt(IntVector3 place) const {
        return Contains(place) ? m_voxels[IndexOf(place)].m_material : VoxelMaterial::Ground;
    }
    VoxelMaterial MaterialAt(Vector3 point) const { return MaterialAt(Cut(point)); }
    /// Towards what is empty; (0, 0, 0) where it is the same all around.
    Vector3 NormalAt(IntVector3 place) const;
    Vector3 NormalAt(Vector3 point) const { return NormalAt(Cut(point)); }

    // Places outside are an error.
    void SetVoxel(IntVector3 place, const Voxel& voxel);
    void SetVoxel(IntVector3 place, float density);

  private:
    static IntVector3 Cut(Vector3 point) {
        return {static_cast<int>(point.x), static_cast<int>(point.y), static_cast<int>(point.z)};
    }
    bool Contains(IntVector3 p) const {
        return p.x >= 0 && p.y >= 0 && p.z >= 0 && p.x < m_size.x && p.y < m_size.y && p.z < m_size.z;
    }
    size_t IndexOf(IntVector3 p) const {
        return static_cast<size_t>((p.x * m_size.y + p.y) * m_size.z + p.z);
    }

    IntVector3 m_size;
    std::vector<Voxel> m_voxels;
};

}  // namespace Corbeline
