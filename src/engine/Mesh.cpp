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
