/*
 * Makes a mesh follow bodies by shifting groups of vertices. AddBindPoint notes where a point of a
 * body is in the world, Bind shares the vertices out among the points and keeps their positions,
 * and UpdateMesh moves each group by as much as its point has moved since. Points must be added
 * before Bind; one added later holds no vertices until the next Bind.
 */
#include "tools/physics/CmbMeshBinder.h"

#include <limits>

#include "engine/Mesh.h"
#include "framework/TransformS.h"

using namespace ChipmunkProWrapper;

void CmbMeshBinder::AddBindPoint(ChipmunkBodyC* body, Vector2 localPoint) {
    m_bindPoints.push_back({.m_cmb = body,
                            .m_localPoint = localPoint,
                            .m_originalWorldPoint = ucpBodyLocal2World(body->body, localPoint)});
}

void CmbMeshBinder::Bind(PrefabC* prefab) {
    // Without points FindBindPointForVertex gives -1, which is no index for the loop below.
    if (m_bindPoints.empty() || !prefab->p_mesh) return;
    m_prefab = prefab;
    m_originalVertPositions = prefab->p_mesh->m_positions;
    for (CmbMeshBindPoint& point : m_bindPoints) {
        const Vector3 world(point.m_originalWorldPoint, 0);
        point.m_pointInPrefabSpace = Vector2(prefab->p_parentTC->transform->PointToLocal(world));
        point.m_vertexIndices.clear();
    }
    for (size_t i = 0; i < m_originalVertPositions.size(); ++i) {
        const int nearest =
            FindBindPointForVertex(prefab->p_object->PointToWorld(m_originalVertPositions[i]));
        m_bindPoints[static_cast<size_t>(nearest)].m_vertexIndices.push_back(i);
    }
}

int CmbMeshBinder::FindBindPointForVertex(Vector3 vertexInWorld) const {
    int nearest = -1;
    float shortest = std::numeric_limits<float>::infinity();
    for (size_t i = 0; i < m_bindPoints.size(); ++i) {
        const Vector3 way = vertexInWorld - Vector3(m_bindPoints[i].m_originalWorldPoint, 0);
        const float distance = glm::dot(way, way);
        // Squared distances order the points as real ones would; on a tie the first stays.
        if (distance >= shortest) continue;
        shortest = distance;
        nearest = static_cast<int>(i);
    }
    return nearest;
}

void CmbMeshBinder::UpdateMesh() {
    if (!m_prefab || !m_prefab->p_mesh) return;
    Engine::Mesh* mesh = m_prefab->p_mesh;
    const Engine::SceneObject& parent = *m_prefab->p_parentTC->transform;
    for (const CmbMeshBindPoint& point : m_bindPoints) {
        if (!point.m_cmb) continue;
        const Vector3 world(ucpBodyLocal2World(point.m_cmb->body, point.m_localPoint), 0);
        // Counted from the original positions, so nothing adds up over the frames: a point gone
        // from (1, 2) to (1.5, 2) puts a vertex from (3, 3, 1) at (3.5, 3, 1).
        const Vector2 move = Vector2(parent.PointToLocal(world)) - point.m_pointInPrefabSpace;
        for (const size_t vertex : point.m_vertexIndices)
            mesh->m_positions.at(vertex) = m_originalVertPositions[vertex] + Vector3(move, 0);
    }
    mesh->RecalculateBounds();
    mesh->RecalculateNormals();
}
