#include "engine/Mesh.h"

namespace Engine {

namespace {

/// Appends a list that may be left out; the vertices of a mesh without it get the neutral value.
template <class T>
void Append(std::vector<T>& to, const std::vector<T>& from, size_t before, size_t count, T neutral) {
    if (to.empty() && from.empty()) return;
    to.resize(before, neutral);
    to.insert(to.end(), from.begin(), from.end());
    to.resize(before + count, neutral);
}

}  // namespace

Mesh* Mesh::Combine(const std::vector<Mesh*>& meshes) {
    Mesh* all = New<Mesh>();
    for (const Mesh* mesh : meshes) {
        const size_t before = all->m_positions.size(), count = mesh->m_positions.size();
        Append(all->m_positions, mesh->m_positions, before, count, Vector3(0));
        Append(all->m_uvs, mesh->m_uvs, before, count, Vector2(0));
        Append(all->m_colors, mesh->m_colors, before, count, kWhite);
        for (size_t i = 0; i < mesh->m_colors.size() && mesh->m_colorsAreTints; ++i)
            all->m_colors[before + i] = mesh->m_colors[i] * Color{2, 2, 2, 1};
        Append(all->m_normals, mesh->m_normals, before, count, Vector3(0));
        Append(all->m_tangents, mesh->m_tangents, before, count, Vector4(0));
        for (size_t i = 0; i < std::size(all->m_channels); ++i)
            Append(all->m_channels[i], mesh->m_channels[i], before, count, Vector4(0));
        for (const uint32_t index : mesh->m_triangles)
            all->m_triangles.push_back(static_cast<uint32_t>(before) + index);
    }
    return all;
}

Mesh* Mesh::Quad(float width, float height) {
    Mesh* quad = New<Mesh>("Quad");
    const float x = width / 2, y = height / 2;
    quad->m_positions = {{-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}};
    quad->m_uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    quad->m_triangles = {0, 1, 2, 0, 2, 3};
    return quad;
}

const Bounds& Mesh::LocalBounds() const {
    if (!m_bounds) {
        m_bounds.emplace();
        if (!m_positions.empty()) m_bounds = {m_positions[0], m_positions[0]};
        for (const Vector3& position : m_positions)
            m_bounds->Add(position);
    }
    return *m_bounds;
}

void Mesh::RecalculateBounds() {
    m_bounds.reset();
    LocalBounds();
}

void Mesh::RecalculateNormals() {
    m_normals.assign(m_positions.size(), Vector3(0));
    for (size_t i = 0; i + 2 < m_triangles.size(); i += 3) {
        const uint32_t a = m_triangles[i], b = m_triangles[i + 1], c = m_triangles[i + 2];
        const Vector3 normal =
            glm::cross(m_positions.at(b) - m_positions.at(a), m_positions.at(c) - m_positions.at(a));
        for (const uint32_t corner : {a, b, c})
            m_normals[corner] += normal;
    }
    for (Vector3& normal : m_normals) {
        const float length = glm::length(normal);
        normal = length > 0 ? normal / length : Vector3(0, 0, 1);
    }
}

void Mesh::SoftenEdges(float width) {
    m_colors.resize(m_positions.size());
    // Shapes are often put together from parts with corners of their own at the same place.
    std::vector<uint32_t> corner(m_positions.size());
    std::map<std::pair<float, float>, uint32_t> places;
    for (uint32_t i = 0; i < corner.size(); ++i)
        corner[i] = places.try_emplace({m_positions[i].x, m_positions[i].y}, i).first->second;

    // Edges that only one triangle has make up the outline; `from` and `to` are vertices of that triangle.
    struct Edge {
        uint32_t from, to;
        int uses = 0;
        Vector2 outwards{0};
    };
    std::map<std::pair<uint32_t, uint32_t>, Edge> edges;
    for (size_t i = 0; i + 2 < m_triangles.size(); i += 3) {
        for (size_t side = 0; side < 3; ++side) {
            const uint32_t from = m_triangles[i + side], to = m_triangles[i + (side + 1) % 3];
            if (corner.at(from) == corner.at(to)) continue;
            Edge& edge = edges[std::minmax(corner[from], corner[to])];
            const Vector2 along = Vector2(m_positions[to] - m_positions[from]);
            const Vector2 inwards = Vector2(m_positions[m_triangles[i + (side + 2) % 3]] - m_positions[from]);
            const Vector2 across = glm::normalize(Vector2(along.y, -along.x));
            edge = {from, to, edge.uses + 1, glm::dot(across, inwards) > 0 ? -across : across};
        }
    }
    std::erase_if(edges, [](const auto& item) { return item.second.uses > 1; });

    std::vector<Vector2> outwards(corner.size(), Vector2(0));
    for (const auto& [ends, edge] : edges) {
        outwards[ends.first] += edge.outwards;
        outwards[ends.second] += edge.outwards;
    }
    // As far from both edges of a corner as a straight edge moves; pointed corners must not run away.
    for (Vector2& way : outwards)
        way *= width / std::max(glm::dot(way, way), 1.0f);

    for (size_t i = 0; i < corner.size(); ++i)
        m_positions[i] -= Vector3(outwards[corner[i]], 0);
    const auto addFaded = [&](uint32_t vertex) {
        const auto repeat = [vertex](auto& list) {
            if (!list.empty()) list.push_back(list[vertex]);
        };
        repeat(m_positions);
        repeat(m_colors);
        repeat(m_uvs);
        repeat(m_normals);
        repeat(m_tangents);
        std::for_each(std::begin(m_channels), std::end(m_channels), repeat);
        m_positions.back() += Vector3(outwards[corner[vertex]] * 2.0f, 0);
        m_colors.back().a = 0;
        return static_cast<uint32_t>(m_positions.size() - 1);
    };
    for (const auto& [ends, edge] : edges) {
        const uint32_t from = addFaded(edge.from), to = addFaded(edge.to);
        m_triangles.insert(m_triangles.end(), {edge.from, from, to, edge.from, to, edge.to});
    }
    m_bounds.reset();
}

void Mesh::Clear() {
    m_positions = {};
    m_uvs = {};
    m_colors = {};
    m_triangles = {};
    m_normals = {};
    m_tangents = {};
    for (std::vector<Vector4>& channel : m_channels)
        channel = {};
    m_bounds.reset();
}

}  // namespace Engine
