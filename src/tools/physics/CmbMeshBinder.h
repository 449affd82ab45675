#pragma once

#include <vector>

#include "framework/PrefabS.h"
#include "physics/ChipmunkProS.h"

/// Bends a mesh after bodies: each of its vertices follows the nearest of the points that were fixed on them.
class CmbMeshBinder {
  public:
    struct CmbMeshBindPoint {
        Handle<ChipmunkBodyC> m_cmb;
        Vector2 m_localPoint;          ///< on the body
        Vector2 m_originalWorldPoint;  ///< when it was added
        Vector2 m_pointInPrefabSpace{0};
        std::vector<size_t> m_vertexIndices;
    };

    void AddBindPoint(ChipmunkBodyC* body, Vector2 localPoint);
    void Bind(PrefabC* prefab);
    /// The first of the nearest ones, from 0; -1 without any.
    int FindBindPointForVertex(Vector3 vertexInWorld) const;
    /// Brings the mesh after the bodies. Points whose body is gone stay where they were.
    void UpdateMesh();

    const std::vector<CmbMeshBindPoint>& BindPoints() const { return m_bindPoints; }

  private:
    std::vector<CmbMeshBindPoint> m_bindPoints;
    Handle<PrefabC> m_prefab;
    std::vector<Vector3> m_originalVertPositions;
};
