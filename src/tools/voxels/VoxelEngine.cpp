/*
 * Builds a terrain of voxels as separate meshes, one chunk per update. OnCreated makes an empty
 * scene object for each chunk, and Update walks through m_chunks with m_shown as its cursor, has
 * the surface of the next chunk marched and hands it to MeshOf. There the triangles are thinned
 * out, sorted and coloured before the chunk's renderer gets them.
 */
#include "tools/voxels/VoxelEngine.h"

#include <algorithm>

#include "engine/Camera.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"

namespace Corbeline {

void VoxelEngine::OnCreated() {
    const Engine::Camera* camera = Engine::Camera::Main();
    // With kSize {32, 32, 5} and chunks of 8 this makes 4 x 4 x 1 = 16 chunks.
    for (int x = 0; x < kSize.x; x += m_chunkSize) {
        for (int y = 0; y < kSize.y; y += m_chunkSize) {
            for (int z = 0; z < kSize.z; z += m_chunkSize) {
                Engine::SceneObject* object = Engine::SceneObject::Create("VoxelMesh");
                object->SetParent(Owner(), false);
                object->SetLocalPosition({kSize.x * -0.5f, kSize.y * -0.5f, (kSize.z - 200) * -0.5f});
                if (camera) object->SetLayer(camera->Owner()->Layer());
                const IntVector3 offset{x, y, z};
                m_chunks.push_back({offset / m_chunkSize, offset, object});
            }
        }
    }
}

const VoxelEngine::Chunk* VoxelEngine::GetChunk(IntVector3 voxel) const {
    const auto found = std::ranges::find(m_chunks, voxel / m_chunkSize, &Chunk::m_position);
    return found == m_chunks.end() ? nullptr : &*found;
}

void VoxelEngine::Update() {
    if (LeftToShow() == 0) return;
    // The cursor moves on before the object is checked, so a chunk whose object has gone uses up
    // one update and is not tried again.
    const Chunk& chunk = m_chunks[m_shown++];
    if (!chunk.m_go) return;
    auto* renderer = chunk.m_go->Add<Engine::MeshRenderer>();
    renderer->SetSharedMaterial(Engine::Resources::Load<Engine::Material>("Framework/SolidMat"));
    renderer->SetMesh(MeshOf(Marcher::MarchDualContour(m_voxels, chunk.m_offset, m_chunkSize)));
}

Engine::Mesh* MeshOf(VoxelSurface surface) {
    const auto depth = [](const VoxelTriangle& t) {
        return t.corners[0].z + t.corners[1].z + t.corners[2].z;
    };
    // Depth grows with z, so a triangle that faces the viewer has a negative z here: (0, 0, 0),
    // (0, 1, 0), (1, 0, 0) gives -1 and stays. Those seen edge-on give 0 and go.
    std::erase_if(surface, [](const VoxelTriangle& t) {
        return glm::cross(t.corners[1] - t.corners[0], t.corners[2] - t.corners[0]).z >= 0;
    });
    std::ranges::stable_sort(surface, std::greater(), depth);
    const Vector3 light = glm::normalize(Vector3(-1, 1, -1.5f));  // from the upper left
    // Indexed by the number of the VoxelMaterial, so both have to keep the same order.
    constexpr Color kColors[] = {{0.8f, 0.9f, 1, 1}, {0.61f, 0.61f, 0.56f, 1}, {0.77f, 0.53f, 0.28f, 1}};
    Engine::Mesh* mesh = New<Engine::Mesh>("Voxels");
    for (const VoxelTriangle& triangle : surface) {
        for (size_t i = 0; i < 3; ++i) {
            // Between 0.3 and 1 for a normal of length 1; a normal of (0, 0, 0) gives 0.65.
            const float brightness = 0.65f + 0.35f * glm::dot(triangle.normals[i], light);
            const Color color = kColors[static_cast<size_t>(triangle.material)] * brightness;
            mesh->m_triangles.push_back(static_cast<uint32_t>(mesh->m_positions.size()));
            mesh->m_positions.push_back(triangle.corners[i]);
            mesh->m_normals.push_back(triangle.normals[i]);
            mesh->m_colors.push_back({color.r, color.g, color.b, 1});
        }
    }
    return mesh;
}

}  // namespace Corbeline
