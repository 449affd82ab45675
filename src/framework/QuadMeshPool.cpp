#include "framework/QuadMeshPool.h"

#include "engine/Mesh.h"

namespace Framework::Core::Systems {

namespace {
std::vector<Ref<Engine::Mesh>> g_available;
}

void QuadMeshPool::Initialize() {
    g_available.clear();
}

void QuadMeshPool::Shutdown() {
    g_available.clear();
}

Engine::Mesh* QuadMeshPool::GetQuadMesh(Vector2 _meshSize, Rectangle _uvRect, Color _vertexColor) {
    Ref<Engine::Mesh> mesh;
    if (g_available.empty()) {
        mesh = Engine::Mesh::Quad();
        mesh->m_normals.assign(4, {0, 0, 1});
    } else {
        mesh = std::move(g_available.back());
        g_available.pop_back();
    }
    const Vector2 half = _meshSize * 0.5f, low = _uvRect.center - _uvRect.size,
                  high = _uvRect.center + _uvRect.size;
    mesh->m_positions = {
        {-half.x, -half.y, 0}, {-half.x, half.y, 0}, {half.x, half.y, 0}, {half.x, -half.y, 0}};
    mesh->m_uvs = {{low.x, low.y}, {low.x, high.y}, {high.x, high.y}, {high.x, low.y}};
    mesh->m_colors.assign(4, _vertexColor);
    mesh->RecalculateBounds();
    return mesh;
}

void QuadMeshPool::ReturnMesh(Engine::Mesh* _mesh) {
    g_available.emplace_back(_mesh);
}

}  // namespace Framework::Core::Systems
