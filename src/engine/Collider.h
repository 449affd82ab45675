#pragma once

#include <vector>

#include "engine/Mesh.h"
#include "engine/SceneObject.h"

namespace Engine {

struct CastHit;
struct CastWay;

/// Lets casts find its object by a flat mesh: a circle, a rectangle, any shape. Nothing collides by itself,
/// and casts see every object where it is at that moment.
class MeshCollider final : public Component {
  public:
    COMPONENT(MeshCollider)

    Mesh* GetMesh() const { return m_mesh; }
    /// Set a mesh again after its points changed.
    void SetMesh(Mesh* mesh);

  private:
    friend std::vector<CastHit> SphereCast(Vector3, float, Vector3, float, int);
    void OnEnabled() override;
    void OnDisabled() override;
    void ReadFields(const TemplateFields& fields) override;
    bool ComesNear(const CastWay& way);
    /// How far the ball goes until it touches the mesh; below 0 when it never does.
    float DistanceAlong(const CastWay& way);

    Ref<Mesh> m_mesh;
    size_t m_index = 0;  // among those that casts look at
    // The ball around all points: in the mesh, and in the world at that version of the object's place.
    Vector3 m_center{0}, m_worldCenter{0};
    float m_radius = 0, m_worldRadius = 0;
    uint32_t m_placeVersion = 0;
};

struct CastHit {
    MeshCollider* collider;
    SceneObject* object;
    /// How far the ball's centre went until it touched; 0 when it touched from the start.
    float distance;
};

/// All that a ball touches on its way, nearest first; equally near ones in the order in which their objects
/// were made. Looks at the working colliders of one layer, from either side. Radius 0 casts a ray.
std::vector<CastHit> SphereCast(Vector3 origin, float radius, Vector3 direction, float length, int layer);

}  // namespace Engine
