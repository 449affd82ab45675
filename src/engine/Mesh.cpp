/*
 * Builds, joins and reworks lists of triangles. The longest part softens the outline of flat
 * shapes: vertices at one place are joined to corners, edges that belong to a single triangle form
 * the outline, each corner gets a way outwards, and a strip that fades to nothing is added along
 * the edges. Only x and y count for this. The box around the positions is worked out when it is
 * first needed and then kept, so code that changes positions has to drop it.
 */
#include "engine/Mesh.h"

#include <numeric>

namespace Engine {

namespace {

/// Appends a list that may be left out; the vertices of a mesh without it get the neutral value.
template <class T>
void Append(std::vector<T>& to, const std::vector<T>& from, size_t before, size_t count, T neutral) {
    // If no mesh so far has the list, it stays empty. Otherwise the gaps are filled: when 4
    // vertices without normals are followed by 3 with them, the list becomes 4 neutral values and
    // then the 3.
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
        // Tints become plain colours, as the joined mesh's flag stays false: mid grey 0.5 doubles
        // to 1, which is white. Alpha isn't doubled.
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
        // The product is as long as twice the triangle's area, so larger triangles count more in
        // the sum. at() also checks the indices that the loop below uses unchecked.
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

namespace {

/// A part of a shape's outline between two vertices of one triangle.
struct Edge {
    // from and to are the triangle's own vertices, whose colours and coordinates the strip copies;
    // corners are the joined ones, the smaller first, so that both triangles at an edge give the
    // same pair.
    uint32_t from, to;
    Vector2 outwards;
    std::pair<uint32_t, uint32_t> corners;
};

/// For each vertex the first one at the same place: shapes are often put together from parts with corners of
/// their own.
std::vector<uint32_t> JoinCorners(const std::vector<Vector3>& positions) {
    std::vector<uint32_t> order(positions.size()), first(positions.size());
    std::iota(order.begin(), order.end(), 0);
    const auto placeOf = [&](uint32_t i) { return std::pair(positions[i].x, positions[i].y); };
    // The index breaks ties, so the lowest vertex at a place leads its group, and the others take
    // it over one from the next. Places must match exactly; z doesn't count.
    std::sort(order.begin(), order.end(),
              [&](uint32_t a, uint32_t b) { return std::pair(placeOf(a), a) < std::pair(placeOf(b), b); });
    for (size_t i = 0; i < order.size(); ++i) {
        const bool isJoined = i > 0 && placeOf(order[i]) == placeOf(order[i - 1]);
        first[order[i]] = isJoined ? first[order[i - 1]] : order[i];
    }
    return first;
}

/// The edges that only one triangle has.
std::vector<Edge> FindOutline(const Mesh& mesh, const std::vector<uint32_t>& corner) {
    std::vector<Edge> edges;
    edges.reserve(mesh.m_triangles.size());
    const auto placeOf = [&](uint32_t i) { return Vector2(mesh.m_positions[i]); };
    for (size_t i = 0; i + 2 < mesh.m_triangles.size(); i += 3) {
        for (size_t side = 0; side < 3; ++side) {
            const uint32_t from = mesh.m_triangles[i + side], to = mesh.m_triangles[i + (side + 1) % 3];
            // An edge without length has no direction to normalize.
            if (corner.at(from) == corner.at(to)) continue;
            const Vector2 along = placeOf(to) - placeOf(from);
            const Vector2 inwards = placeOf(mesh.m_triangles[i + (side + 2) % 3]) - placeOf(from);
            // At right angles to the edge and turned away from the third vertex, so the order of a
            // triangle's vertices doesn't matter.
            const Vector2 across = glm::normalize(Vector2(along.y, -along.x));
            edges.push_back({from, to, glm::dot(across, inwards) > 0 ? -across : across,
                             std::minmax(corner[from], corner[to])});
        }
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.corners < b.corners; });
    std::vector<Edge> outline;
    for (size_t i = 0, next; i < edges.size(); i = next) {
        // Sorting has put equal pairs side by side; a run of one is an edge with a triangle on one
        // side only.
        for (next = i + 1; next < edges.size() && edges[next].corners == edges[i].corners;)
            ++next;
        if (next == i + 1) outline.push_back(edges[i]);
    }
    return outline;
}

bool IsSlanted(const Edge& edge) {
    return std::min(std::abs(edge.outwards.x), std::abs(edge.outwards.y)) > 0.001f;
}

/// Where corners go when the soft edges move outwards by one.
std::vector<Vector2> WaysOutwards(size_t count, const std::vector<Edge>& soft,
                                  const std::vector<Edge>& sharp) {
    // Two edges facing (1, 0) and (0, 1) sum to (1, 1), and 2 edges over its square 2 leave it so:
    // one unit from both. On a straight line twice (1, 0) gives (2, 0), and 2 / 4 brings it back
    // to (1, 0). Corners without soft edges stay at zero.
    std::vector<Vector2> ways(count, Vector2(0));
    std::vector<float> softEdges(count, 0);
    for (const Edge& edge : soft) {
        for (const uint32_t corner : {edge.corners.first, edge.corners.second}) {
            ways[corner] += edge.outwards;
            ++softEdges[corner];
        }
    }
    for (const Edge& edge : sharp) {  // corners slide along edges that stay where they are
        for (const uint32_t corner : {edge.corners.first, edge.corners.second})
            ways[corner] -= edge.outwards * glm::dot(edge.outwards, ways[corner]);
    }
    // As far from all soft edges of a corner as a straight one moves; pointed corners must not run away.
    for (size_t i = 0; i < count; ++i)
        ways[i] *= softEdges[i] / std::max(glm::dot(ways[i], ways[i]), softEdges[i] > 1 ? 1.0f : 0.25f);
    return ways;
}

}  // namespace

void Mesh::SoftenEdges(float width, bool onlySlanted) {
    const std::vector<uint32_t> corner = JoinCorners(m_positions);
    std::vector<Edge> soft = FindOutline(*this, corner), sharp;
    if (onlySlanted) {
        const auto firstSharp = std::stable_partition(soft.begin(), soft.end(), IsSlanted);
        sharp.assign(firstSharp, soft.end());
        soft.erase(firstSharp, soft.end());
    }
    if (soft.empty()) return;

    m_colors.resize(m_positions.size());
    const std::vector<Vector2> outwards = WaysOutwards(corner.size(), soft, sharp);
    // Half the width inwards; the faded copies then go the full width outwards from there. With
    // width 1, an edge at x = 10 is solid until 9.5 and gone at 10.5.
    for (size_t i = 0; i < corner.size(); ++i)
        m_positions[i] -= Vector3(outwards[corner[i]] * width / 2.0f, 0);
    const auto addFaded = [&](uint32_t vertex) {
        const auto repeat = [vertex](auto& list) {
            // An empty list means left out and must stay so, or its length would no longer match
            // the positions.
            if (!list.empty()) list.push_back(list[vertex]);
        };
        repeat(m_positions);
        repeat(m_colors);
        repeat(m_uvs);
        repeat(m_normals);
        repeat(m_tangents);
        std::for_each(std::begin(m_channels), std::end(m_channels), repeat);
        m_positions.back() += Vector3(outwards[corner[vertex]] * width, 0);
        m_colors.back().a = 0;
        return static_cast<uint32_t>(m_positions.size() - 1);
    };
    for (const Edge& edge : soft) {
        const uint32_t from = addFaded(edge.from), to = addFaded(edge.to);
        m_triangles.insert(m_triangles.end(), {edge.from, from, to, edge.from, to, edge.to});
    }
    // The outline now reaches half a width further out.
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
