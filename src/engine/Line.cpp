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

/// From the middle of a band of width 1 to its edge; nothing when the band runs along the line of sight.
Vector3 Across(Vector3 way, Vector3 sight) {
    const Vector3 side = glm::cross(sight, way);
    const float length = glm::length(side);
    return length < 1e-6f ? Vector3(0) : side * (0.5f / length);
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
    const auto addEdges = [&](const Knot& knot, Vector3 side) {
        side *= Lerp(m_startWidth, m_endWidth, knot.share);
        const uint32_t next = static_cast<uint32_t>(m_mesh->m_positions.size());
        for (const float v : {0.0f, 1.0f}) {
            m_mesh->m_positions.push_back(knot.position + side * (v * 2 - 1));
            m_mesh->m_uvs.emplace_back(knot.share * pictures, v);
            m_mesh->m_colors.push_back(m_colors.Evaluate(knot.share));
        }
        if (next == 0) return;
        for (const uint32_t corner : {0, 1, 3, 0, 3, 2})
            m_mesh->m_triangles.push_back(next - 2 + corner);
    };
    for (size_t i = 0; i < knots.size(); ++i) {
        const Vector3 sight =
            list.For().m_orthographic ? camera.Forward() : knots[i].position - camera.Position();
        const size_t last = knots.size() - 1, from = i == 0 ? 0 : i - 1, to = i == last ? last - 1 : i;
        const Vector3 before = Across(knots[from + 1].position - knots[from].position, sight);
        const Vector3 after = Across(knots[to + 1].position - knots[to].position, sight);
        // The edges of a corner meet further out, but a pointed one is cut off.
        const Vector3 both = before + after;
        const float reach = glm::dot(both, both);
        if (reach > 0.15f) {
            addEdges(knots[i], both / (2 * reach));
        } else {
            addEdges(knots[i], before);
            addEdges(knots[i], after);
        }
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
