#include "engine/Line.h"

#include "engine/Camera.h"
#include "engine/Resources.h"
#include "engine/Template.h"
#include "engine/Time.h"

namespace Engine {

namespace {

/// A place on the band: where it is and which share of the length lies before it.
struct Knot {
    Vector3 position;
    float share;
};

/// The points, and places between them where the colour turns, since colours are mixed between neighbours.
std::vector<Knot> Knots(const std::vector<Vector3>& points, const Gradient& colors, float& length) {
    std::vector<Knot> knots;
    length = 0;
    for (const Vector3& point : points) {
        const float step = knots.empty() ? 0 : glm::distance(point, knots.back().position);
        if (!knots.empty() && step == 0) continue;
        length += step;
        knots.push_back({point, length});
    }
    if (knots.size() < 2) return {};
    for (Knot& knot : knots)
        knot.share /= length;

    std::vector<float> turns;
    for (const Gradient::ColorKey& key : colors.Colors())
        turns.push_back(key.time);
    for (const Gradient::AlphaKey& key : colors.Alphas())
        turns.push_back(key.time);
    for (const float share : turns) {
        const auto next = std::lower_bound(knots.begin(), knots.end(), share,
                                           [](const Knot& knot, float value) { return knot.share < value; });
        if (next == knots.begin() || next == knots.end() || next->share == share) continue;
        const Knot before = *(next - 1);
        const float part = (share - before.share) / (next->share - before.share);
        knots.insert(next, {glm::mix(before.position, next->position, part), share});
    }
    return knots;
}

/// From the middle of a band of width 1 to its edge, at a corner between two directions.
Vector3 Side(Vector3 before, Vector3 after, Vector3 sight) {
    const Vector3 first = glm::cross(sight, before), second = glm::cross(sight, after);
    const float lengths = glm::length(first) * glm::length(second);
    if (lengths < 1e-12f) return Vector3(0);  // the band runs along the line of sight
    const Vector3 side = first / glm::length(first) + second / glm::length(second);
    // The edge of a corner lies further out, but a pointed one must not run away.
    return side / std::max(glm::dot(side, side), 0.5f);
}

}  // namespace

// --- Band

void Band::OnCreated() {
    if (!m_material) m_material = Resources::Load<Material>("materials/Line");
}

void Band::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    fields.Read("startWidth", m_startWidth);
    fields.Read("endWidth", m_endWidth);
    fields.Read("pictureLength", m_pictureLength);
    fields.Read("colors", m_colors);
}

Bounds Band::WorldBounds() const {
    const std::vector<Vector3> points = Points();
    const Vector3 first = points.empty() ? Owner()->Position() : points[0];
    Bounds bounds{first, first};
    for (const Vector3& point : points)
        bounds.Add(point);
    const Vector3 reach(std::max(m_startWidth, m_endWidth) / 2);
    return {bounds.min - reach, bounds.max + reach};
}

void Band::Draw(DrawList& list) {
    const Material* material = Alive(m_material);
    float length = 0;
    const std::vector<Knot> knots = Knots(Points(), m_colors, length);
    if (!material || knots.empty()) return;

    const SceneObject& camera = *list.For().Owner();
    if (!m_mesh) m_mesh = New<Mesh>();
    m_mesh->m_positions.clear();
    m_mesh->m_uvs.clear();
    m_mesh->m_colors.clear();
    m_mesh->m_triangles.clear();
    const float pictures = m_pictureLength > 0 ? length / m_pictureLength : 1;
    for (size_t i = 0; i < knots.size(); ++i) {
        const Vector3 after = knots[std::min(i + 1, knots.size() - 1)].position - knots[i].position;
        const Vector3 before = knots[i].position - knots[i == 0 ? 0 : i - 1].position;
        const Vector3 sight =
            list.For().m_orthographic ? camera.Forward() : knots[i].position - camera.Position();
        const Vector3 side = Side(i == 0 ? after : before, i + 1 == knots.size() ? before : after, sight) *
                             Lerp(m_startWidth, m_endWidth, knots[i].share);
        const Color color = m_colors.Evaluate(knots[i].share);
        for (const float v : {0.0f, 1.0f}) {
            m_mesh->m_positions.push_back(knots[i].position + side * (v * 2 - 1));
            m_mesh->m_uvs.emplace_back(knots[i].share * pictures, v);
            m_mesh->m_colors.push_back(color);
        }
        if (i == 0) continue;
        const uint32_t first = static_cast<uint32_t>(i * 2 - 2);
        for (const uint32_t corner : {0, 1, 3, 0, 3, 2})
            m_mesh->m_triangles.push_back(first + corner);
    }
    list.Add(*m_mesh, *material, Matrix4(1), &m_properties);
}

// --- LineRenderer

void LineRenderer::ReadFields(const TemplateFields& fields) {
    Band::ReadFields(fields);
    fields.Read("points", m_points);
}

// --- TrailRenderer

void TrailRenderer::ReadFields(const TemplateFields& fields) {
    Band::ReadFields(fields);
    fields.Read("time", m_time);
}

void TrailRenderer::OnLateUpdate() {
    const double now = Time::ScaledSinceStart();
    while (!m_way.empty() && m_way.back().time < now - static_cast<double>(m_time))
        m_way.pop_back();
    const Vector3 position = Owner()->Position();
    if (m_way.empty() || m_way.front().position != position) {
        m_way.push_front({position, now});
    } else {
        m_way.front().time = now;
    }
}

std::vector<Vector3> TrailRenderer::Points() const {
    std::vector<Vector3> points;
    for (const Place& place : m_way)
        points.push_back(place.position);
    return points;
}

}  // namespace Engine
