/*
 * Turns a cube of voxels into triangles in three ways: as the faces of whole voxels, by marching
 * cubes and by dual contouring. Each walks the voxels from a start, looks for neighbours of which
 * one is solid and one is not, and returns triangles in grid coordinates. Negative densities are
 * solid. Nothing is kept between calls. Voxels just outside the cube are read too: beyond its
 * upper end by the first two, on both sides by dual contouring.
 */
#include "tools/voxels/Marcher.h"

#include <cmath>

namespace Corbeline {

namespace {

/// Densities this near to 0 lie on the surface.
constexpr float kOnSurface = 1e-4f;

constexpr IntVector3 kAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

// kEdges and kFaces refer to these corners by index, so a new order here needs new tables there.
// Neighbours in a face must share an edge, as EdgeBetween would otherwise answer 0.
constexpr IntVector3 kCorners[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0},
                                   {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};
constexpr int kEdges[][2] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6},
                             {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
/// Clockwise as seen from outside.
constexpr int kFaces[][4] = {{0, 3, 2, 1}, {4, 5, 6, 7}, {0, 4, 7, 3},
                             {1, 2, 6, 5}, {0, 1, 5, 4}, {3, 7, 6, 2}};

template <class Visit>
void ForEachVoxel(IntVector3 from, int size, Visit visit) {
    for (int z = from.z; z < from.z + size; ++z)
        for (int y = from.y; y < from.y + size; ++y)
            for (int x = from.x; x < from.x + size; ++x)
                visit(IntVector3{x, y, z});
}

Vector3 FlatNormal(const std::array<Vector3, 3>& corners) {
    const Vector3 across = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
    const float length = glm::length(across);
    // Corners on one line or in one place span no area; they get a normal of 0 instead of a
    // division by almost nothing.
    return length > 1e-5f ? across / length : Vector3(0);
}

void AddQuad(VoxelSurface& surface, const std::array<Vector3, 4>& corners,
             const std::array<Vector3, 4>& normals, VoxelMaterial material, bool isTurned) {
    for (const std::array<size_t, 3>& part : {std::array<size_t, 3>{0, 1, 2}, {0, 2, 3}}) {
        VoxelTriangle triangle{.corners = {}, .normals = {}, .material = material};
        for (size_t i = 0; i < 3; ++i) {
            // Turning swaps the order, 0 1 2 to 2 1 0, and so the side the triangle faces; each
            // normal stays with its corner.
            const size_t corner = part[isTurned ? 2 - i : i];
            triangle.corners[i] = corners[corner];
            triangle.normals[i] = normals[corner];
        }
        surface.push_back(triangle);
    }
}

}  // namespace

// --- Voxels' faces

VoxelSurface Marcher::MarchBoxels(const VoxelGrid& grid, IntVector3 from, int size) {
    VoxelSurface surface;
    // A density of exactly 0 is solid here, unlike in the other two ways.
    const auto isSolid = [&grid](IntVector3 place) { return grid.DensityAt(place) <= 0; };
    ForEachVoxel(from, size, [&](IntVector3 place) {
        for (size_t axis = 0; axis < 3; ++axis) {
            // Looking only forwards finds each face once. With (0, 0, 0) solid and (1, 0, 0) not,
            // the square lies at x = 1, from (1, 0, 0) to (1, 1, 1), with normal (1, 0, 0); the
            // other way round, the normal and the order of the corners are reversed.
            const IntVector3 next = place + kAxes[axis];
            if (isSolid(place) == isSolid(next)) continue;
            const IntVector3 solid = isSolid(place) ? place : next;
            const Vector3 corner = next.ToVector3(), u = kAxes[(axis + 1) % 3].ToVector3(),
                          v = kAxes[(axis + 2) % 3].ToVector3();
            const Vector3 normal = kAxes[axis].ToVector3() * (isSolid(place) ? 1.0f : -1.0f);
            AddQuad(surface, {corner, corner + u, corner + u + v, corner + v},
                    {normal, normal, normal, normal}, grid.MaterialAt(solid), !isSolid(place));
        }
    });
    return surface;
}

// --- Marching cubes

namespace {

/// A cell between eight voxels.
struct Cell {
    Cell(const VoxelGrid& grid, IntVector3 place) {
        for (size_t i = 0; i < 8; ++i) {
            corners[i] = place + kCorners[i];
            densities[i] = grid.DensityAt(corners[i]);
        }
    }
    bool IsSolid(int corner) const { return densities[static_cast<size_t>(corner)] < 0; }
    bool IsCrossed(const int (&edge)[2]) const { return IsSolid(edge[0]) != IsSolid(edge[1]); }
    /// The end of an edge that lies on the surface itself, or -1.
    int EndOnSurface(const int (&edge)[2]) const {
        for (const int end : edge)
            if (std::abs(densities[static_cast<size_t>(end)]) < kOnSurface) return end;
        return -1;
    }
    Vector3 Place(int corner) const { return corners[static_cast<size_t>(corner)].ToVector3(); }

    std::array<IntVector3, 8> corners;
    std::array<float, 8> densities;
};

size_t EdgeBetween(int a, int b) {
    for (size_t i = 0; i < std::size(kEdges); ++i)
        if ((kEdges[i][0] == a && kEdges[i][1] == b) || (kEdges[i][0] == b && kEdges[i][1] == a)) return i;
    return 0;
}

/// From each edge that the surface crosses to the next one on the way around the solid part. On a face that
/// is crossed four times the solid corners are cut off one by one, as the neighbouring cell does, too.
std::array<int, 12> LinkCrossings(const Cell& cell) {
    // With only corner 0 solid, edge 0 leads to 3, 3 to 8 and 8 back to 0. Two faces share each
    // edge and pass it in opposite directions, so a crossed edge is entered once and left once,
    // and the links close into loops.
    std::array<int, 12> next;
    next.fill(-1);
    for (const auto& face : kFaces) {
        for (size_t i = 0; i < 4; ++i) {
            if (cell.IsSolid(face[i]) || !cell.IsSolid(face[(i + 1) % 4])) continue;
            size_t last = (i + 1) % 4;
            // Ends at the latest at the corner before the first solid one, which is known not to
            // be solid.
            while (cell.IsSolid(face[(last + 1) % 4]))
                last = (last + 1) % 4;
            next[EdgeBetween(face[i], face[(i + 1) % 4])] =
                static_cast<int>(EdgeBetween(face[last], face[(last + 1) % 4]));
        }
    }
    return next;
}

}  // namespace

VoxelSurface Marcher::MarchMarchingCubes(const VoxelGrid& grid, IntVector3 from, int size) {
    VoxelSurface surface;
    ForEachVoxel(from, size, [&](IntVector3 place) {
        const Cell cell(grid, place);
        std::array<int, 12> next = LinkCrossings(cell);
        // Points sit halfway along an edge, or on an end whose density is almost 0; nothing is
        // interpolated between the densities.
        const auto pointOn = [&cell](size_t edge) {
            const int end = cell.EndOnSurface(kEdges[edge]);
            return end >= 0 ? cell.Place(end)
                            : (cell.Place(kEdges[edge][0]) + cell.Place(kEdges[edge][1])) / 2.0f;
        };
        for (size_t start = 0; start < next.size(); ++start) {
            std::vector<Vector3> loop;
            // Taking out each link as it is followed ends the loop at its start and keeps later
            // starts from walking it again. Corner 0 alone gives (0.5, 0, 0), (0, 0.5, 0) and (0,
            // 0, 0.5), so one triangle.
            for (size_t edge = start; next[edge] >= 0;) {
                loop.push_back(pointOn(edge));
                edge = static_cast<size_t>(std::exchange(next[edge], -1));
            }
            for (size_t i = 2; i < loop.size(); ++i) {
                VoxelTriangle triangle{.corners = {loop[0], loop[i - 1], loop[i]}, .normals = {}};
                triangle.normals.fill(FlatNormal(triangle.corners));
                triangle.material = grid.MaterialAt(loop[i]);
                surface.push_back(triangle);
            }
        }
    });
    return surface;
}

// --- Dual contouring

Vector3 Marcher::SchmitzVertex(const std::vector<Vector3>& points, const std::vector<Vector3>& normals) {
    constexpr int kSteps = 50;
    constexpr float kThreshold = 0.001f;
    if (points.empty()) return Vector3(0);
    const float count = static_cast<float>(points.size());
    // Starts in the middle of the points and lets each plane, given by a point and its normal,
    // pull by its distance. Points (1, 0, 0) and (0, 1, 0) with normals along x and y start it at
    // (0.5, 0.5, 0); one step leads to (0.75, 0.75, 0), and the next ones on towards (1, 1, 0),
    // where the planes meet.
    Vector3 vertex(0);
    for (const Vector3& point : points)
        vertex += point;
    vertex /= count;
    for (int step = 0; step < kSteps; ++step) {
        Vector3 force(0);
        for (size_t i = 0; i < points.size(); ++i)
            force -= normals[i] * glm::dot(vertex - points[i], normals[i]);
        vertex += force * (1 - static_cast<float>(step) / kSteps) / count;
        const float strength = glm::dot(force, force);
        // strength is a squared length already, so this stops at a force shorter than about 0.03.
        if (strength * strength < kThreshold * kThreshold) break;
    }
    return vertex;
}

namespace {

struct DualVertex {
    Vector3 place{0}, normal{0};
    VoxelMaterial material = VoxelMaterial::Ground;
};

/// Densities hold for whole voxels, so the surface crosses an edge where its second voxel begins.
DualVertex VertexIn(const VoxelGrid& grid, IntVector3 place) {
    const Cell cell(grid, place);
    std::vector<Vector3> points, normals;
    for (const auto& edge : kEdges) {
        if (!cell.IsCrossed(edge)) continue;
        const int end = cell.EndOnSurface(edge);
        const Vector3 a = cell.Place(edge[0]), b = cell.Place(edge[1]);
        // On the edge from (0, 0, 0) to (1, 0, 0) the point is (1, 0, 0), but the normal is that
        // of (0, 0, 0).
        points.push_back(end >= 0 ? cell.Place(end) : glm::max(a, b));
        normals.push_back(grid.NormalAt(end >= 0 ? cell.Place(end) : glm::min(a, b)));
    }
    const Vector3 vertex = Marcher::SchmitzVertex(points, normals);
    return {vertex, grid.NormalAt(vertex), grid.MaterialAt(vertex)};
}

}  // namespace

VoxelSurface Marcher::MarchDualContour(const VoxelGrid& grid, IntVector3 from, int size) {
    VoxelSurface surface;
    const auto isSolid = [&grid](IntVector3 place) { return grid.DensityAt(place) < 0; };
    ForEachVoxel(from, size, [&](IntVector3 place) {
        for (size_t axis = 0; axis < 3; ++axis) {
            const IntVector3 before = place - kAxes[axis];
            if (isSolid(before) == isSolid(place)) continue;
            // The four cells around the edge between them.
            const IntVector3 u = kAxes[(axis + 1) % 3], v = kAxes[(axis + 2) % 3];
            std::array<Vector3, 4> corners, normals;
            VoxelMaterial material = VoxelMaterial::Ground;
            // In order around the edge, as AddQuad needs them. All four contain the crossed edge,
            // so VertexIn finds at least one point in each. It works only from the grid and the
            // cell, so quads that share a cell get the same vertex and meet there.
            const IntVector3 cells[] = {before - u - v, before - v, before, before - u};
            for (size_t i = 0; i < 4; ++i) {
                const DualVertex vertex = VertexIn(grid, cells[i]);
                corners[i] = vertex.place;
                normals[i] = vertex.normal;
                // The first cell decides the material; air there leaves Ground.
                if (i == 0 && vertex.material != VoxelMaterial::Air) material = vertex.material;
            }
            AddQuad(surface, corners, normals, material, !isSolid(before));
        }
    });
    return surface;
}

}  // namespace Corbeline
