#include "engine/Collider.h"

#include <algorithm>

#include "engine/Template.h"

namespace Engine {

/// The way of a ball: its centre moves along a unit vector.
struct CastWay {
    Vector3 origin;
    Vector3 direction;
    float radius;
    float length;
};

namespace {

constexpr float kNever = -1;

std::vector<MeshCollider*>& Colliders() {
    static std::vector<MeshCollider*> colliders;
    return colliders;
}

/// The first t >= 0 at which a t^2 + 2 b t + c is no longer above 0.
float FirstRoot(float a, float b, float c) {
    if (c <= 0) return 0;
    const float root = b * b - a * c;
    return b < 0 && root >= 0 && a > 0 ? (-b - std::sqrt(root)) / a : kNever;
}

float DistanceToPoint(const CastWay& way, Vector3 point) {
    const Vector3 from = way.origin - point;
    return FirstRoot(1, glm::dot(from, way.direction), glm::dot(from, from) - way.radius * way.radius);
}

/// To the round side of the cylinder around an edge; its ends are left to the corners.
float DistanceToEdge(const CastWay& way, Vector3 start, Vector3 end) {
    const Vector3 edge = end - start, from = way.origin - start;
    const float size = glm::dot(edge, edge), along = glm::dot(edge, way.direction), at = glm::dot(edge, from);
    const float distance = FirstRoot(size - along * along, size * glm::dot(from, way.direction) - at * along,
                                     size * (glm::dot(from, from) - way.radius * way.radius) - at * at);
    const float place = at + along * distance;
    return place >= 0 && place <= size ? distance : kNever;
}

bool IsInside(Vector3 point, const Vector3 (&corners)[3], Vector3 normal) {
    for (int i = 0; i < 3; ++i) {
        const Vector3 start = corners[i], end = corners[(i + 1) % 3];
        if (glm::dot(glm::cross(end - start, point - start), normal) < 0) return false;
    }
    return true;
}

/// To the surface itself, without its edges.
float DistanceToFace(const CastWay& way, const Vector3 (&corners)[3], Vector3 normal) {
    const Vector3 unit = normal / glm::length(normal);
    const float height = glm::dot(way.origin - corners[0], unit);
    const float speed = glm::dot(way.direction, unit) * (height < 0 ? -1.0f : 1.0f);
    const float above = std::abs(height) - way.radius;
    if (above > 0 && speed >= 0) return kNever;
    const float distance = above > 0 ? -above / speed : 0;
    return IsInside(way.origin + way.direction * distance, corners, normal) ? distance : kNever;
}

float Nearer(float a, float b) {
    if (a < 0 || b < 0) return std::max(a, b);
    return std::min(a, b);
}

float DistanceToTriangle(const CastWay& way, const Vector3 (&corners)[3]) {
    const Vector3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
    if (glm::dot(normal, normal) < 1e-20f) return kNever;  // scaled to nothing
    float nearest = DistanceToFace(way, corners, normal);
    if (nearest >= 0 || way.radius <= 0) return nearest;
    for (int i = 0; i < 3; ++i) {
        nearest = Nearer(nearest, DistanceToPoint(way, corners[i]));
        nearest = Nearer(nearest, DistanceToEdge(way, corners[i], corners[(i + 1) % 3]));
    }
    return nearest;
}

}  // namespace

void MeshCollider::SetMesh(Mesh* mesh) {
    m_mesh = mesh;
    m_radius = 0;
    m_placeVersion = ~0u;
    if (!mesh || mesh->m_positions.empty()) return;
    Bounds bounds{mesh->m_positions[0], mesh->m_positions[0]};
    for (const Vector3 position : mesh->m_positions)
        bounds.Add(position);
    m_center = bounds.Center();
    m_radius = glm::length(bounds.Extents());
}

void MeshCollider::ReadFields(const TemplateFields& fields) {
    Vector2 size{0};
    fields.Read("size", size);
    if (size != Vector2(0)) SetMesh(Mesh::Quad(size.x, size.y));
}

void MeshCollider::OnEnabled() {
    m_placeVersion = ~0u;
    m_index = Colliders().size();
    Colliders().push_back(this);
}

void MeshCollider::OnDisabled() {
    MeshCollider* last = Colliders().back();
    last->m_index = m_index;
    Colliders()[m_index] = last;
    Colliders().pop_back();
}

bool MeshCollider::ComesNear(const CastWay& way) {
    const SceneObject* object = Owner();
    if (m_placeVersion != object->PlaceVersion()) {
        const glm::mat3 axes(object->ToWorld());
        m_worldCenter = object->PointToWorld(m_center);
        // The sum of the squares is at least the square of the greatest stretch.
        m_worldRadius = m_radius * std::sqrt(glm::dot(axes[0], axes[0]) + glm::dot(axes[1], axes[1]) +
                                             glm::dot(axes[2], axes[2]));
        m_placeVersion = object->PlaceVersion();
    }
    const Vector3 from = m_worldCenter - way.origin;
    const float along = std::clamp(glm::dot(from, way.direction), 0.0f, way.length);
    const Vector3 apart = from - way.direction * along;
    const float reach = m_worldRadius + way.radius;
    return glm::dot(apart, apart) <= reach * reach;
}

float MeshCollider::DistanceAlong(const CastWay& way) {
    const Mesh* mesh = Alive(m_mesh);
    if (!mesh || !ComesNear(way)) return kNever;
    const Matrix4& toWorld = Owner()->ToWorld();
    float nearest = kNever;
    for (size_t i = 0; i + 2 < mesh->m_triangles.size(); i += 3) {
        Vector3 corners[3];
        for (size_t c = 0; c < 3; ++c)
            corners[c] = Vector3(toWorld * Vector4(mesh->m_positions[mesh->m_triangles[i + c]], 1));
        nearest = Nearer(nearest, DistanceToTriangle(way, corners));
    }
    return nearest <= way.length ? nearest : kNever;
}

std::vector<CastHit> SphereCast(Vector3 origin, float radius, Vector3 direction, float length, int layer) {
    std::vector<CastHit> hits;
    if (glm::dot(direction, direction) == 0) return hits;
    const CastWay way{origin, glm::normalize(direction), radius, length};
    for (MeshCollider* collider : Colliders()) {
        if (collider->Owner()->Layer() != layer) continue;
        const float distance = collider->DistanceAlong(way);
        if (distance >= 0) hits.push_back({collider, collider->Owner(), distance});
    }
    std::sort(hits.begin(), hits.end(), [](const CastHit& a, const CastHit& b) {
        if (a.distance != b.distance) return a.distance < b.distance;
        return a.object->CreationOrder() < b.object->CreationOrder();
    });
    return hits;
}

}  // namespace Engine
