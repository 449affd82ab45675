#pragma once

#include "engine/Mesh.h"
#include "engine/SceneObject.h"
#include "tools/voxels/Marcher.h"

namespace Corbeline {

/// A terrain of voxels, which appears piece by piece.
class VoxelEngine final : public Engine::Component {
  public:
    COMPONENT(VoxelEngine)
    static constexpr int m_chunkSize = 8;
    static constexpr IntVector3 kSize{32, 32, 5};

    struct Chunk {
        IntVector3 m_position;  ///< in chunks
        IntVector3 m_offset;    ///< its first voxel
        Handle<Engine::SceneObject> m_go;
    };
    /// The one that a voxel lies in; none when there is none.
    const Chunk* GetChunk(IntVector3 voxel) const;

    /// Shows one more chunk.
    void Update();
    size_t LeftToShow() const { return m_chunks.size() - m_shown; }

    VoxelGrid m_voxels = VoxelGrid::Hills(kSize);

  private:
    void OnCreated() override;
    void OnUpdate() override { Update(); }

    std::vector<Chunk> m_chunks;
    size_t m_shown = 0;
};

/// Coloured by material and light, as seen from the front: backs are left out, and what is further away comes
/// first, since nothing else hides it.
Engine::Mesh* MeshOf(VoxelSurface surface);

}  // namespace Corbeline
