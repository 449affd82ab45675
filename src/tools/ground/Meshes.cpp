/*
 * Builds the meshes of the ground from its outlines. FrontFace fills polygons with triangles and
 * makes a new mesh of them, and AddBelt appends a strip along one outline to a mesh that it is
 * given. SplitCorners prepares that strip by doubling the vertices at sharp corners, so that each
 * face there has its own normal. Positions are relative to a centre, while the outlines come in
 * the field's coordinates.
 */
#include "tools/ground/Meshes.h"

#include <algorithm>
#include <cmath>

#include "native/LibTessWrapper.h"

namespace Corbeline {

using namespace ChipmunkProWrapper;

Engine::Mesh* FrontFace(const std::vector<std::vector<Vector2>>& polygons, Vector2 centre, Vector2 field) {
    constexpr float kPictureSize = 200, kPictureShift = 8;
    std::vector<std::vector<Vector3>> outlines;
    for (const std::vector<Vector2>& polygon : polygons) {
        std::vector<Vector3>& outline = outlines.emplace_back();
        for (const Vector2 point : polygon)
            outline.emplace_back(point - centre, 0);
    }
    Tessellation filled = LibTessWrapper::tessTesselate(outlines);
    // Outlines that enclose nothing give no mesh, so callers must expect null.
    if (filled.vertices.empty()) return nullptr;
    auto* mesh = New<Engine::Mesh>("Ground");
    mesh->m_positions = std::move(filled.vertices);
    mesh->m_triangles.assign(filled.triangles.begin(), filled.triangles.end());
    for (const Vector3 vertex : mesh->m_positions) {
        const Vector2 place = Vector2(vertex) + centre;
        // Both pictures are placed by the field and not by the centre, so meshes with different
        // centres match where they meet. On a field 400 wide, x = 192 gives (192 + 8) / 400 = 0.5
        // here, and (192 - 200) / 200 = -0.04 in the channel below, which counts from the field's
        // middle.
        mesh->m_uvs.push_back(glm::clamp((place + kPictureShift) / field, 0.0f, 1.0f));
        mesh->m_channels[0].emplace_back((place - field * 0.5f) / kPictureSize, 0, 0);
    }
    return mesh;
}

namespace {

/// The strip's vertices come in pairs, on the outline and away from it.
struct BeltVertex {
    Vector2 place, normal;
    /// Stands where the one before it does, with the normal of the next face.
    bool isDuplicate = false;
};

float AngleBetween(Vector2 a, Vector2 b) {
    const float lengths = std::sqrt(ucpvlengthsq(a) * ucpvlengthsq(b));
    // Points on top of each other have no direction; 0 counts as straight on and avoids dividing
    // by zero.
    if (lengths < 1e-15f) return 0;
    // Rounding can push the cosine slightly past 1, for which acos gives no number.
    return std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)) * kRadiansToDegrees;
}

std::vector<BeltVertex> SplitCorners(const AgPolygon& outline, const AutoGeometryElement& kind) {
    const std::vector<Vector2>& points = outline.vertices;
    // A limit of 180 or more turns hard edges off, and a fan never has them.
    const bool hasHardEdges =
        kind.m_beltHardEdgeAngle < 180 && kind.m_beltStyle != AutoGeometryBeltStyle::Fan;
    // A loop repeats its first point at the end, which would double that vertex. The repeated
    // point still serves as points[i + 1] for the last corner.
    const size_t count = points.size() - (outline.isLoop ? 1 : 0);
    std::vector<BeltVertex> row;
    for (size_t i = 0; i < count; ++i) {
        // The ends of an open outline have one neighbour only, so there is no angle to measure.
        const bool isEnd = !outline.isLoop && (i == 0 || i == count - 1);
        if (hasHardEdges && !isEnd) {
            const Vector2 in = points[i] - points[(i + count - 1) % count], out = points[i + 1] - points[i];
            if (AngleBetween(in, out) >= kind.m_beltHardEdgeAngle) {
                // With a limit of 60, a right angle is split in two: the first vertex ends the
                // face before the corner, the second starts the one after it.
                row.push_back({points[i], ucpvperp(ucpvnormalize_safe(in))});
                row.push_back({points[i], ucpvperp(ucpvnormalize_safe(out)), true});
                continue;
            }
        }
        row.push_back({points[i], outline.normals[i]});
    }
    return row;
}

}  // namespace

void AddBelt(Engine::Mesh& mesh, const AgPolygon& outline, const AutoGeometryElement& kind, Vector2 centre) {
    constexpr Color kEdge{0.13f, 0.1f, 0.07f, 0.55f};
    using enum AutoGeometryBeltStyle;
    if (outline.vertices.size() < 2) return;
    const std::vector<BeltVertex> row = SplitCorners(outline, kind);
    const bool isFan = kind.m_beltStyle == Fan;
    // For a width of 20 the far side lies at 2 for a fan, -20 for a wall and 20 otherwise. Only a
    // fan also spreads along the normal; the others go straight in depth.
    const float depth = isFan ? std::abs(kind.m_beltWidth) * 0.1f
                              : kind.m_beltWidth * (kind.m_beltStyle == Wall ? -1.0f : 1.0f);
    // Indices count from here, so that several outlines can share a mesh.
    const auto first = static_cast<uint32_t>(mesh.m_positions.size());
    for (const BeltVertex& vertex : row) {
        const Vector2 place = vertex.place - centre;
        mesh.m_positions.emplace_back(place, 0);
        mesh.m_positions.emplace_back(place + vertex.normal * (isFan ? kind.m_beltWidth : 0), depth);
        mesh.m_normals.insert(mesh.m_normals.end(), 2, Vector3(vertex.normal, 0));
        mesh.m_uvs.insert(mesh.m_uvs.end(), 2, Vector2(0));
        // A flat one is the ground's shadow, which fades out.
        mesh.m_colors.push_back(kEdge);
        mesh.m_colors.push_back(isFan ? Color{kEdge.r, kEdge.g, kEdge.b, 0} : kEdge);
    }
    const auto count = static_cast<uint32_t>(row.size());
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t next = (i + 1) % count;
        // No face lies between the two halves of a split corner, nor between the last and first
        // vertex of an open outline.
        if (row[next].isDuplicate || (next == 0 && !outline.isLoop)) continue;
        // Two triangles for each piece: the first pair (0, 1) and the next (2, 3) give 0, 1, 2 and
        // 2, 1, 3.
        for (const uint32_t corner : {2 * i, 2 * i + 1, 2 * next, 2 * next, 2 * i + 1, 2 * next + 1})
            mesh.m_triangles.push_back(first + corner);
    }
}

}  // namespace Corbeline
