/*
 * Turns outlines and paths into triangle meshes with colours and texture coordinates. Most
 * functions list corners and triangle indices and hand them to NewMesh; the wall fills its mesh
 * vertex by vertex, and GenerateUVs rewrites the coordinates of a mesh that exists already. For a
 * filled shape, IsConvex decides between a plain fan and the tessellator. For a band, AsideAt asks
 * WayFrom for the directions on both sides of a point and works out how far the edge moves there.
 * Nothing is kept between calls, and the caller gets each new mesh as a plain pointer.
 */
#include "engine/Mesh.h"
#include "native/LibTessWrapper.h"
#include "ui/draw/GGData.h"

using Engine::Mesh;

namespace {

// One entry goes into each array, so that an index means the same vertex in all three. The
// isDuplicate mark isn't carried over.
void AddVertex(Mesh& mesh, const GGVertex& vertex) {
    mesh.m_positions.push_back(vertex.vertex);
    mesh.m_uvs.push_back(vertex.uv);
    mesh.m_colors.push_back(vertex.color);
}

// Triangles hold indices into the vertices in the order given here; they aren't checked.
Mesh* NewMesh(const std::vector<GGVertex>& vertices, std::vector<uint32_t> triangles = {}) {
    Mesh* mesh = New<Mesh>();
    mesh->m_positions.reserve(vertices.size());
    mesh->m_uvs.reserve(vertices.size());
    mesh->m_colors.reserve(vertices.size());
    for (const GGVertex& vertex : vertices)
        AddVertex(*mesh, vertex);
    mesh->m_triangles = std::move(triangles);
    return mesh;
}

/// Bottom left, top left, top right, bottom right.
Mesh* NewQuad(const std::vector<GGVertex>& corners) {
    // Two triangles on the diagonal from corner 0 to corner 2, both clockwise as the corners are.
    return NewMesh(corners, {0, 1, 2, 0, 2, 3});
}

Vector2 LowerLeft(Rect rect) {
    return {rect.x, rect.y};
}
Vector2 UpperRight(Rect rect) {
    return {rect.x + rect.width, rect.y + rect.height};
}

/// One long, and to the right of somebody who walks that way.
Vector2 RightOf(Vector2 way) {
    // Walking up, (0, 1), gives (1, 0). The way must not be (0, 0), which has no direction to
    // normalize.
    return glm::normalize(Vector2(way.y, -way.x));
}

/// To the next point at another place, forwards or backwards; (0, 0) at the end of a path that isn't closed.
Vector2 WayFrom(const std::vector<GGVertex>& path, int i, int step, bool isClosed) {
    const int count = static_cast<int>(path.size()), around = count - 1;  // a loop ends with its first point
    const Vector3 place = path[static_cast<size_t>(i)].vertex;
    // Doubled points stand at the same place and have no direction, so they are passed over until
    // one lies elsewhere.
    for (int passed = 1; passed < count; ++passed) {
        int other = i + passed * step;
        // The closing point is left out of the count, or it would be met as a neighbour of the
        // first. In a square of 5 entries around is 4: one step back from 0 gives -1, then 3, the
        // last real corner. Adding around first keeps the remainder from being negative.
        if (isClosed) other = (other + around) % around;
        if (other < 0 || other >= count) break;
        const Vector3 way = path[static_cast<size_t>(other)].vertex - place;
        if (!GGData::Coincide(way, Vector3(0))) return Vector2(way);
    }
    return Vector2(0);
}

/// To the right by that distance, measured from the path before the point and from the path behind it.
Vector2 AsideAt(const std::vector<GGVertex>& path, int i, float distance, bool isClosed) {
    Vector2 in = -WayFrom(path, i, -1, isClosed), out = WayFrom(path, i, 1, isClosed);
    // An end of an open path has one neighbour only; using its direction twice cuts the band off
    // at a right angle.
    if (in == Vector2(0)) in = out;
    if (out == Vector2(0)) out = in;
    // The mean of both sides points along the mitre but is too short, so it is stretched until it
    // lies the full distance from both edges. Going up and then right, before is (1, 0), after is
    // (0, -1), the middle is (0.5, -0.5) and the share 0.5: a distance of 1 gives (1, -1).
    const Vector2 before = RightOf(in), after = RightOf(out), middle = (before + after) / 2.0f;
    const float share = glm::dot(before, middle);
    return share < 1e-6f ? before * distance : middle * (distance / share);  // no mitre where it turns back
}

/// Whether the outline turns only one way, once around.
bool IsConvex(const std::vector<GGVertex>& outline) {
    // A doubled point has no edge of its own.
    std::vector<Vector2> edges;
    edges.reserve(outline.size());
    // The remainder adds the edge from the last point to the first, so the outline comes without
    // its closing point.
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector3 edge = outline[(i + 1) % outline.size()].vertex - outline[i].vertex;
        if (!GGData::Coincide(edge, Vector3(0))) edges.emplace_back(edge);
    }
    bool turnsLeft = false, turnsRight = false;
    int turnsBack = 0;  // from left to right or the other way round
    float lastX = 0;
    for (size_t i = 0; i < edges.size(); ++i) {
        const Vector2 a = edges[i], b = edges[(i + 1) % edges.size()];
        const float turn = a.x * b.y - a.y * b.x;
        turnsLeft |= turn > 0;
        turnsRight |= turn < 0;
        // Turning one way isn't enough, as a star drawn in one go does that too while going around
        // twice. A convex outline changes between left and right at most twice. The edges of a
        // five-pointed star, heading 0, 144, 288, 72 and 216 degrees, have x signs + - + + -,
        // which makes 3 changes.
        turnsBack += a.x * lastX < 0;
        // Upright edges keep the last sign, so right, up, left counts as one change.
        if (a.x != 0) lastX = a.x;
    }
    // Points on one line turn neither way and don't count as convex either; they go to the
    // tessellator.
    return turnsLeft != turnsRight && turnsBack <= 2;
}

}  // namespace

Mesh* GeometryGenerator::GenerateFlatMesh(const GGData& _gg) {
    std::vector<GGVertex> outline = _gg.m_vertices;
    // The closing point would be a second corner at the same place, and the indices below count
    // corners.
    if (_gg.IsLoop()) outline.pop_back();
    if (IsConvex(outline)) {  // as most are: there is nothing to work out
        std::vector<uint32_t> fan;
        fan.reserve(3 * outline.size());
        // Five corners give (0, 1, 2), (0, 2, 3) and (0, 3, 4). The triangles turn the way the
        // outline does.
        for (uint32_t i = 2; i < outline.size(); ++i)
            fan.insert(fan.end(), {0, i - 1, i});
        return NewMesh(outline, std::move(fan));
    }

    std::vector<Vector3> points;
    for (const GGVertex& vertex : outline)
        points.push_back(vertex.vertex);
    const Tessellation filled = LibTessWrapper::tessTesselate({points});
    if (filled.vertices.empty()) return nullptr;
    std::vector<GGVertex> vertices;
    for (size_t i = 0; i < filled.vertices.size(); ++i) {
        // Each new vertex takes colour and texture coordinates from the outline point that its
        // source names, and only its position from the tessellator.
        vertices.push_back(outline[static_cast<size_t>(filled.sources[i])]);
        vertices.back().vertex = filled.vertices[i];
    }
    return NewMesh(vertices, {filled.triangles.begin(), filled.triangles.end()});
}

Mesh* GeometryGenerator::GeneratePathMesh(const GGData& _gg, float _width, Position _align, bool _closed) {
    if (_gg.m_dim.width == 0 && _gg.m_dim.height == 0) return nullptr;
    GGData path = _gg;
    // Must come before AsideAt, which takes the last point of a closed path for a repeat of the
    // first. The copy leaves the caller's data as it was.
    if (_closed) path.EnsureLoop();

    // Counted in half widths, as aside is. With a width of 4 on a straight piece, the pair stands
    // at 0 and 4 to the right for Inside, at -4 and 0 for Outside, and at -2 and 2 for Center.
    const float outside = _align == Position::Inside ? 0 : _align == Position::Outside ? 2 : 1;
    std::vector<GGVertex> band;
    std::vector<uint32_t> triangles;
    band.reserve(2 * path.m_vertices.size());
    triangles.reserve(6 * path.m_vertices.size());
    float length = 0;
    for (size_t i = 0; i < path.m_vertices.size(); ++i) {
        GGVertex vertex = path.m_vertices[i];
        const Vector2 place(vertex.vertex);
        const Vector2 aside = AsideAt(path.m_vertices, static_cast<int>(i), _width / 2, _closed);
        // Measured on the path itself, so both vertices of a pair share one value. The closing
        // point has a pair of its own with the full length, where the first pair has 0.
        if (i > 0) length += glm::distance(place, Vector2(path.m_vertices[i - 1].vertex));
        for (const float side : {0.0f, 1.0f}) {
            vertex.vertex = Vector3(place + aside * (2 * side - outside), 0);
            vertex.uv = {side, length};
            band.push_back(vertex);
        }
        if (i == 0) continue;
        // The pair before this one starts at 2 * i - 2 and this one at 2 * i. For i = 1 the
        // triangles are (0, 2, 1) and (2, 3, 1).
        const uint32_t first = static_cast<uint32_t>(2 * i - 2);
        for (const uint32_t corner : {0, 2, 1, 2, 3, 1})
            triangles.push_back(first + corner);
    }
    return NewMesh(band, std::move(triangles));
}

Mesh* GeometryGenerator::GenerateBeltMesh(float _farOffset, const GGData& _ggFar, const GGData* _ggNear,
                                          bool _loop) {
    GGData far = _ggFar, near = _ggNear ? *_ggNear : _ggFar;
    // Points are joined by their index, so both outlines need the same number and the same
    // starting corner.
    if (far.m_vertices.size() != near.m_vertices.size()) return nullptr;
    if (_loop) {
        far.EnsureLoop();
        near.EnsureLoop();
    }
    far.SetOffset({0, 0, _farOffset});
    Mesh* mesh = New<Mesh>();
    for (size_t i = 0; i < far.m_vertices.size(); ++i) {
        AddVertex(*mesh, far.m_vertices[i]);
        AddVertex(*mesh, near.m_vertices.at(i));
        // A duplicate stands where the point before it does, so a face between them would have no
        // area. Its two vertices are added all the same: the next face starts from them, and 2 * i
        // stays the right index.
        if (i == 0 || far.m_vertices[i].isDuplicate) continue;
        const uint32_t first = static_cast<uint32_t>(2 * i - 2);
        for (const uint32_t corner : {0, 2, 1, 1, 2, 3})
            mesh->m_triangles.push_back(first + corner);
    }
    return mesh;
}

// --- Quads

Mesh* GeometryGenerator::GeneratePlaneMesh(Vector2 _size, UIColor _bottomColor, UIColor _topColor,
                                           Rect _uvRect) {
    // Half sizes on both sides put the middle of the quad at (0, 0).
    const float x = _size.x / 2, y = _size.y / 2;
    const Vector2 from = LowerLeft(_uvRect), to = UpperRight(_uvRect);
    return NewQuad({{{-x, -y, 0}, _bottomColor, from},
                    {{-x, y, 0}, _topColor, {from.x, to.y}},
                    {{x, y, 0}, _topColor, to},
                    {{x, -y, 0}, _bottomColor, {to.x, from.y}}});
}

Mesh* GeometryGenerator::CreatePlaneMesh(Vector2 _bottomLeft, Vector2 _topLeft, Vector2 _topRight,
                                         Vector2 _bottomRight, UIColor _leftColor, UIColor _rightColor) {
    // Any four corners will do, as long as they go around in this order; the whole texture is
    // stretched over them.
    return NewQuad({{{_bottomLeft, 0}, _leftColor, {0, 0}},
                    {{_topLeft, 0}, _leftColor, {0, 1}},
                    {{_topRight, 0}, _rightColor, {1, 1}},
                    {{_bottomRight, 0}, _rightColor, {1, 0}}});
}

Mesh* GeometryGenerator::GenerateXMirroredQuad(Vector2 _size, UIColor _color, Rect _uvRect) {
    const float x = _size.x / 2, y = _size.y / 2;
    const Vector2 from = LowerLeft(_uvRect), to = UpperRight(_uvRect);
    // The texture runs from the left of its part to the right at the middle, and back again.
    // Vertices 2 and 5 stand in the middle and serve both halves.
    return NewMesh({{{-x, -y, 0}, _color, from},
                    {{-x, y, 0}, _color, {from.x, to.y}},
                    {{0, y, 0}, _color, to},
                    {{x, y, 0}, _color, {from.x, to.y}},
                    {{x, -y, 0}, _color, from},
                    {{0, -y, 0}, _color, {to.x, from.y}}},
                   {0, 1, 2, 0, 2, 5, 5, 2, 3, 5, 3, 4});
}

Mesh* GeometryGenerator::GenerateIsometricPlaneMesh(float _width, float _height, UIColor _color) {
    const float x = _width / 2, y = _height / 2;
    // A diamond, clockwise from its top, which suits the indices of a quad although no corner is
    // the bottom left. The texture's lower left lies at the bottom point and its upper right at
    // the top.
    return NewQuad({{{0, y, 0}, _color, {1, 1}},
                    {{x, 0, 0}, _color, {1, 0}},
                    {{0, -y, 0}, _color, {0, 0}},
                    {{-x, 0, 0}, _color, {0, 1}}});
}

Points GeometryGenerator::GetRotatedAndStretchedHexagonVertices(float _height, float _width,
                                                                float _topAndBottomPointHeight) {
    // The points come on top of the height: 60 high with points of 10 reaches from -40 to 40.
    const float x = _width / 2, y = _height / 2, tip = y + _topAndBottomPointHeight;
    return {{-x, -y}, {-x, y}, {0, tip}, {x, y}, {x, -y}, {0, -tip}};
}

Mesh* GeometryGenerator::CreateRotatedAndStretchedHexagon(float _height, float _width,
                                                          float _topAndBottomPointHeight,
                                                          UIColor _bottomColor, UIColor _topColor) {
    // Points of 0 or more leave the shape convex, so it becomes a fan; negative ones make notches,
    // which the tessellator fills.
    return GenerateFlatMesh({GetRotatedAndStretchedHexagonVertices(_height, _width, _topAndBottomPointHeight),
                             VerticalGradient{_bottomColor, _topColor}});
}

void GeometryGenerator::GenerateUVs(Mesh* _mesh, Rect _dimensions, Rect _uvRect, float _scaleX,
                                    float _scaleY) {
    // Along a line, which has no height or no width, the texture doesn't change.
    const Vector2 perUnit(_dimensions.width > 0 ? 1 / _dimensions.width : 0,
                          _dimensions.height > 0 ? 1 / _dimensions.height : 0);
    _mesh->m_uvs.clear();
    for (const Vector3 position : _mesh->m_positions) {
        // The share is 0 at the lower left of the box and 1 at the upper right. In a box from -50
        // to 50, x = 0 has 0.5, which a part from 0.25 with a width of 0.5 turns into 0.5.
        // Positions outside the box land outside the part. The scale comes last and moves the
        // part's corner as well.
        const Vector2 share = (Vector2(position) - LowerLeft(_dimensions)) * perUnit;
        _mesh->m_uvs.push_back((LowerLeft(_uvRect) + share * Vector2(_uvRect.width, _uvRect.height)) *
                               Vector2(_scaleX, _scaleY));
    }
}
