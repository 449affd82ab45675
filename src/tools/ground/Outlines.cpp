/*
 * Works out, one tile at a time, the normals along the ground's edge and the closed polygons that
 * the ground fills. GenerateEdgeVerts matches the ends of open polylines with those in the
 * neighbouring tiles, and OutlinesOf takes that result back in the same order, two entries for
 * each open polyline. CloseOutlines depends on neither of them and needs only the tile. Loops of
 * next to no area appear in neither the outlines nor the polygons.
 */
#include "tools/ground/Outlines.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Corbeline {

using namespace ChipmunkProWrapper;
using AutoGeometryWrapper::Polyline;

namespace {

bool IsOpen(const Polyline& line) {
    return line.vertices.size() > 1 && !line.IsLooped();
}

// Points to the left of the way, so away from ground on the right: going up, (0, 1), gives (-1,
// 0). Equal points give 0.
Vector2 Normal(Vector2 from, Vector2 to) {
    return ucpvperp(ucpvnormalize_safe(to - from));
}

// The sum is twice the area, so the limit is an area of 0.005: a square with sides of 0.07 gives
// 0.0098 and is a speck, one with sides of 0.1 gives 0.02 and stays. The closing edge is counted
// because the last vertex repeats the first.
bool IsSpeck(const std::vector<Vector2>& loop) {
    constexpr float kLeastArea = 0.01f;
    float area = 0;
    for (size_t i = 0; i + 1 < loop.size(); ++i)
        area += (loop[i + 1].x - loop[i].x) * (loop[i + 1].y + loop[i].y);
    return std::abs(area) <= kLeastArea;
}

/// The normal of the outline that begins or ends at a place; 0 when none does.
Vector2 NormalAt(const CachedTile& tile, Vector2 place) {
    constexpr float kSame = 0.00001f;
    for (const Polyline& line : tile.polylines) {
        if (!IsOpen(line)) continue;
        const std::vector<Vector2>& points = line.vertices;
        if (ucpvnear(points.front(), place, kSame)) return Normal(points[0], points[1]);
        if (ucpvnear(points.back(), place, kSame)) return Normal(points[points.size() - 2], points.back());
    }
    return Vector2(0);
}

}  // namespace

std::vector<AgTileEdgeVert> GenerateEdgeVerts(const CachedTile& tile,
                                              std::span<const CachedTile* const> neighbours) {
    std::vector<AgTileEdgeVert> verts;
    const auto add = [&](Vector2 place, Vector2 normal) {
        AgTileEdgeVert& vert = verts.emplace_back(place, normal);
        for (const CachedTile* neighbour : neighbours) {
            const Vector2 beyond = NormalAt(*neighbour, place);
            if (beyond == Vector2(0)) continue;
            // The neighbour adds the same two normals from its side, so both tiles arrive at one
            // value.
            vert.fixedNormal = (normal + beyond) * 0.5f;
            // Turns the normal back into the direction it was made from: (0, 1) gives (1, 0).
            vert.cTangent = {beyond.y, -beyond.x};
            return;
        }
    };
    for (const Polyline& line : tile.polylines) {
        if (!IsOpen(line)) continue;
        const std::vector<Vector2>& points = line.vertices;
        add(points.front(), Normal(points[0], points[1]));
        add(points.back(), Normal(points[points.size() - 2], points.back()));
    }
    return verts;
}

std::vector<AgPolygon> OutlinesOf(const CachedTile& tile, const std::vector<AgTileEdgeVert>& edgeVerts) {
    std::vector<AgPolygon> outlines;
    size_t nextVert = 0;
    for (const Polyline& line : tile.polylines) {
        const std::vector<Vector2>& points = line.vertices;
        const bool isLoop = line.IsLooped();
        // Has to pass over the same open lines as GenerateEdgeVerts, or nextVert would give later
        // outlines the ends of others.
        if (isLoop ? IsSpeck(points) : !IsOpen(line)) continue;
        // The second copy of the points only gives the normals their number; each is overwritten
        // below.
        AgPolygon& outline = outlines.emplace_back(points, points, isLoop);
        const size_t last = points.size() - 1;
        for (size_t i = 0; i <= last; ++i) {
            // In a loop the first and last vertices are one place, so both look past the repeated
            // one and get the same normal. The ends of an open outline are replaced further down.
            const Vector2 before = i > 0 ? points[i - 1] : points[last - 1];
            const Vector2 after = i < last ? points[i + 1] : points[1];
            const Vector2 in = Normal(before, points[i]), out = Normal(points[i], after);
            // Around islands and holes the edge lies further out than elsewhere.
            outline.normals[i] = (in + out) * (isLoop ? 0.75f : 0.5f);
        }
        if (isLoop) continue;
        const AgTileEdgeVert &start = edgeVerts.at(nextVert), &end = edgeVerts.at(nextVert + 1);
        nextVert += 2;
        outline.normals.front() = start.fixedNormal;
        outline.normals.back() = end.fixedNormal;
        outline.prevTangent = start.cTangent;
        outline.nextTangent = end.cTangent;
    }
    return outlines;
}

namespace {

/// A way around a tile's border, clockwise from the lower left corner.
class Border {
  public:
    explicit Border(const cpBB& box) : m_box(box), m_side(box.r - box.l) {}

    std::vector<Vector2> Corners() const {
        return {{m_box.l, m_box.b}, {m_box.l, m_box.t}, {m_box.r, m_box.t}, {m_box.r, m_box.b}};
    }

    // The way clockwise from the lower left corner, measured on the nearest side: with sides of
    // 10, a point 4 along the top is at 14. One length serves all sides, so the tile must be
    // square.
    float PlaceOf(Vector2 point) const {
        const float left = point.x - m_box.l, bottom = point.y - m_box.b;
        const float toSides[] = {left, m_side - bottom, m_side - left, bottom};
        switch (std::min_element(toSides, toSides + 4) - toSides) {
            case 0:
                return bottom;
            case 1:
                return m_side + left;
            case 2:
                return 2 * m_side + (m_side - bottom);
            default:
                return 3 * m_side + (m_side - left);
        }
    }
    float WayTo(float place, float from) const {
        return place >= from ? place - from : place - from + 4 * m_side;
    }
    void AddCorners(float from, float way, std::vector<Vector2>& polygon) const {
        const std::vector<Vector2> corners = Corners();
        // Takes corners strictly between the two places. With sides of 10, from 14 and a way of
        // 20, it adds the corners at 20 and 30; past 40 the count wraps to the first one.
        for (int i = static_cast<int>(from / m_side) + 1; static_cast<float>(i) * m_side < from + way; ++i)
            polygon.push_back(corners[static_cast<size_t>(i) % 4]);
    }

  private:
    cpBB m_box;
    float m_side;
};

}  // namespace

std::vector<std::vector<Vector2>> CloseOutlines(const CachedTile& tile) {
    std::vector<std::vector<Vector2>> polygons;
    std::vector<const std::vector<Vector2>*> open;
    for (const Polyline& line : tile.polylines) {
        if (IsOpen(line)) {
            open.push_back(&line.vertices);
        } else if (!IsSpeck(line.vertices)) {
            polygons.emplace_back(line.vertices.begin(), line.vertices.end() - 1);
        }
    }
    const Border border(tile.bounds);
    // Without open outlines the border itself is the edge of solid ground, and a hole in it is
    // then gone around twice, which leaves it empty.
    if (open.empty() && tile.isBorderSolid) polygons.push_back(border.Corners());

    // The ground is on the right, so clockwise from each end it reaches to the next start.
    std::vector<bool> isUsed(open.size());
    for (size_t first = 0; first < open.size(); ++first) {
        if (isUsed[first]) continue;
        std::vector<Vector2>& polygon = polygons.emplace_back();
        // Ends on reaching an outline that is already used, such as the one it began with.
        for (size_t line = first; !isUsed[line];) {
            isUsed[line] = true;
            polygon.insert(polygon.end(), open[line]->begin(), open[line]->end());
            const float end = border.PlaceOf(open[line]->back());
            float shortest = std::numeric_limits<float>::max();
            // Used outlines stay in the search, since the polygon closes at the start of one. A
            // lone outline finds its own start.
            for (size_t i = 0; i < open.size(); ++i) {
                const float way = border.WayTo(border.PlaceOf(open[i]->front()), end);
                if (way >= shortest) continue;
                shortest = way;
                line = i;
            }
            border.AddCorners(end, shortest, polygon);
        }
    }
    return polygons;
}

}  // namespace Corbeline
