/*
 * Does the arithmetic behind number wrapping, angles, 2D geometry, curves and mesh preparation.
 * Most functions depend on their arguments alone, but linesIntersect(), lineSegmentsIntersect()
 * and CircleSegmentIntersect() leave results in static fields that the next such call overwrites,
 * so a caller has to read them at once. Cross() underlies the line, triangle and tangent work, and
 * SortGroups() does the sorting for tables and triangles alike.
 */
#include "framework/ToolBox.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Numbers.h"
#include "engine/Camera.h"
#include "engine/Mesh.h"

using Engine::Mesh;
using Engine::SceneObject;

// --- Numbers

bool ToolBox::IsZero(float f) {
    return std::abs(double{f}) <= 0.0001;
}

// Values within the tolerance are neither less nor greater: 1 is not less than 1.00005, but it is
// less than 1.001.
bool ToolBox::IsLess(float a, float b) {
    return !IsZero(a - b) && a < b;
}

bool ToolBox::IsGreater(float a, float b) {
    return !IsZero(a - b) && a > b;
}

bool ToolBox::WithingRangeOfValue(float valueToCheck, float valueToCheckAgainst, float accepteableRange) {
    return std::abs(valueToCheck - valueToCheckAgainst) <= accepteableRange;
}

float ToolBox::getPositionBetween(float val, float min, float max) {
    // With equal bounds the division gives an infinity for any other value, which the limit turns
    // into 0 below them and 1 above. Crossed bounds measure backwards: 8 between 10 and 0 gives
    // 0.2.
    return limitBetween((val - min) / (max - min), 0, 1);
}

float ToolBox::RollFloat(float val, float minValue, float maxValue) {
    const float range = maxValue - minValue;
    if (range == 0) return minValue;
    // Rounding down also wraps values below the range: from 0 to 360, 370 becomes 10 and -10
    // becomes 350.
    return val - range * std::floor((val - minValue) / range);
}

int ToolBox::RollInt(int val, int minValue, int maxValue) {
    // Both ends belong to the range, hence the 1: from 0 to 4 there are five values, so 5 becomes
    // 0.
    const int range = maxValue + 1 - minValue;
    if (range == 0) return minValue;
    // Integer division would round -1 / 5 to 0 and leave -1 as it is; rounding down gives -1, and
    // the result is 4.
    return val -
           range * TruncToInt32(std::floor(static_cast<float>(val - minValue) / static_cast<float>(range)));
}

// --- Angles and interpolation

float ToolBox::getCappedAngle(float angle) {
    return angle - std::floor(angle / 360) * 360;
}

float ToolBox::interpolateAngles(float angCur, float angNew, float pos) {
    float turn = angNew - angCur;
    // From 350 to 10 the turn of -340 becomes 20, so halfway is 360, which is capped to 0. One
    // correction is enough while both angles lie within the same full turn. A turn of exactly 180
    // keeps its direction.
    if (std::abs(turn) > 180) turn += turn >= 0 ? -360 : 360;
    return getCappedAngle(angCur + turn * pos);
}

float ToolBox::getAngleFromVector2(Vector2 vec) {
    return std::atan2(vec.y, vec.x);
}

Vector2 ToolBox::CosineInterpolate(float t, Vector2 p1, Vector2 p2) {
    // The share follows half a cosine wave: a t of 0.25 gives about 0.15, and 0.5 gives 0.5. It
    // isn't limited, so a t beyond 1 turns back towards p1.
    const float u = (1 - std::cos(t * 3.1415927f)) * 0.5f;
    return p1 * (1 - u) + p2 * u;
}

// --- Lines and shapes

namespace {

/// Positive when b lies counter-clockwise of a.
float Cross(Vector2 a, Vector2 b) {
    return a.x * b.y - a.y * b.x;
}

}  // namespace

float ToolBox::DistanceFromPointToLine(Vector2 p, Vector2 l1, Vector2 l2) {
    // The cross product is the area of the parallelogram between the line and the way to the
    // point; divided by its base it gives the height. The two line points must differ.
    return std::abs(Cross(l2 - l1, l1 - p)) / glm::length(l2 - l1);
}

Vector2 ToolBox::GetClosetPoint(Vector2 A, Vector2 B, Vector2 P, bool segmentClamp) {
    const Vector2 line = B - A;
    // The projection of P as a share of the way from A to B, which must be different points.
    const float t = glm::dot(line, P - A) / glm::dot(line, line);
    return A + line * (segmentClamp ? limitBetween(t, 0, 1) : t);
}

Vector2 ToolBox::calculateNormal(Vector2 point1, Vector2 point2) {
    const Vector2 line = point2 - point1;
    return glm::normalize(Vector2(-line.y, line.x));
}

bool ToolBox::linesIntersect(Vector2 p11, Vector2 p12, Vector2 p21, Vector2 p22) {
    // Parallel lines leave these huge values behind rather than the shares of an earlier call.
    lastOutDistLine1 = lastOutDistLine2 = std::numeric_limits<float>::max();
    // For (0, 0) to (2, 0) and (1, -1) to (1, 3) this is 8, and the shares come out as 0.5 and
    // 0.25. It grows with both lengths, so very short lines count as parallel too.
    const float denominator = Cross(p12 - p11, p22 - p21);
    if (IsZero(denominator)) return false;
    lastOutDistLine1 = Cross(p22 - p21, p11 - p21) / denominator;
    lastOutDistLine2 = Cross(p12 - p11, p11 - p21) / denominator;
    return true;
}

bool ToolBox::lineSegmentsIntersect(Vector2 p11, Vector2 p12, Vector2 p21, Vector2 p22,
                                    bool getIntersectionPoint) {
    if (!linesIntersect(p11, p12, p21, p22)) return false;
    for (const float share : {lastOutDistLine1, lastOutDistLine2}) {
        // Shares within the tolerance of 0 or 1 count as touching an end. The stored intersection
        // point then keeps its earlier value.
        if (!IsLess(share, 1) || !IsGreater(share, 0)) return false;
    }
    if (getIntersectionPoint) lastLineIntersectionPoint = p11 - (p11 - p12) * lastOutDistLine1;
    return true;
}

bool ToolBox::DoLinesIntersect(Vector2 l1a, Vector2 l1b, Vector2 l2a, Vector2 l2b, Vector2& pos) {
    const Vector2 line1 = l1b - l1a, line2 = l2b - l2a;
    const float denominator = Cross(line1, line2);
    // Compares exactly, without the tolerance of linesIntersect(), and leaves the static fields
    // alone.
    if (denominator == 0) return false;
    const float onLine2 = Cross(line1, l1a - l2a) / denominator;
    const float onLine1 = Cross(line2, l1a - l2a) / denominator;
    if (!IsBetween(onLine2, 0, 1) || !IsBetween(onLine1, 0, 1)) return false;
    pos = l1a + line1 * onLine1;
    return true;
}

bool ToolBox::CircleSegmentIntersect(Vector3 circlePos, float radius, Vector3 segmentP1, Vector3 segmentP2) {
    const Vector3 segment = segmentP2 - segmentP1;
    // Works in three dimensions, so the circle is really a sphere. The segment needs a length, as
    // its square is the divisor.
    const float t = glm::dot(circlePos - segmentP1, segment) / glm::dot(segment, segment);
    outVector3 = segmentP1 + segment * limitBetween(t, 0, 1);
    const Vector3 gap = outVector3 - circlePos;
    // Comparing squares saves the root; touching counts.
    return glm::dot(gap, gap) <= radius * radius;
}

float ToolBox::Sign(Vector2 p1, Vector2 p2, Vector2 p3) {
    return Cross(p1 - p3, p2 - p3);
}

bool ToolBox::PointInTriangle(Vector2 pt, Vector2 v1, Vector2 v2, Vector2 v3) {
    // A point inside has the same side of the three edges, whichever way the corners run. A point
    // on an edge gives 0, which goes with the positive side, so it counts as inside only when the
    // corners run counter-clockwise.
    const bool first = Sign(pt, v1, v2) < 0;
    return first == (Sign(pt, v2, v3) < 0) && first == (Sign(pt, v3, v1) < 0);
}

float ToolBox::PointInsideEllipse(Vector2 p, Vector2 eCenter, Vector2 eRad, float angle) {
    Vector2 d = p - eCenter;
    if (angle != 0) {
        const float c = std::cos(angle), s = std::sin(angle);
        // Turns the offset into the ellipse's own axes. The second part comes out negated, which
        // squaring hides.
        d = {d.x * c + d.y * s, d.x * s - d.y * c};
    }
    return d.x * d.x / (eRad.x * eRad.x) + d.y * d.y / (eRad.y * eRad.y);
}

// --- Curves

Vector2 ToolBox::TangentOnBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t) {
    const float u = 1 - t;
    // The derivative of the cubic curve; at the start it is three times the way from p0 to p1.
    return 3 * u * u * (p1 - p0) + 6 * t * u * (p2 - p1) + 3 * t * t * (p3 - p2);
}

Vector2 ToolBox::PointOnBezierSpline(Vector2 p0_startHandle, Vector2 p1_start, Vector2 p2_end,
                                     Vector2 p3_endHandle, float t) {
    const Vector2 p0 = p0_startHandle, p1 = p1_start, p2 = p2_end, p3 = p3_endHandle;
    // A Catmull-Rom spline: it is at p1 for 0 and at p2 for 1, and leaves p1 along half the way
    // from p0 to p2. Pieces that share three of their points therefore join without a kink.
    return 0.5f * (2.0f * p1 + (p2 - p0) * t + (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * (t * t) +
                   (3.0f * p1 - p0 - 3.0f * p2 + p3) * (t * t * t));
}

float ToolBox::LengthOfBezier(Vector2 p0, Vector2 p1, Vector2 p2, Vector2) {
    // The integral of the curve's speed, which is the root of A t² + B t + C.
    const Vector2 a = p0 - 2.0f * p1 + p2, b = 2.0f * p1 - 2.0f * p0;
    const float A = 4 * glm::dot(a, a), B = 4 * glm::dot(a, b), C = glm::dot(b, b);
    if (IsZero(A)) return glm::length(p2 - p0);  // a straight line at an even speed
    // S and C2 are twice the speed at the end and at the start. The result is divided by A32,
    // which is why a vanishing A is handled above.
    const float S = 2 * std::sqrt(A + B + C), rA = std::sqrt(A), A32 = 2 * A * rA;
    const float C2 = 2 * std::sqrt(C), BA = B / rA;
    return (A32 * S + rA * B * (S - C2) + (4 * C * A - B * B) * std::log((2 * rA + BA + S) / (BA + C2))) /
           (4 * A32);
}

// --- Meshes and the scene

namespace {

/// Sorts groups of elements by a key for each group.
template <class T>
void SortGroups(std::vector<T>& elements, ptrdiff_t groupSize, std::vector<float>& keys) {
    // There must be a key for each full group; elements left over at the end stay where they are.
    const ptrdiff_t groups = std::ssize(elements) / groupSize;
    // An insertion sort: keys 3, 1, 2 become 1, 3, 2 and then 1, 2, 3. Only a strictly larger key
    // is passed, which keeps equal ones in order.
    for (ptrdiff_t from = 1; from < groups; ++from) {
        ptrdiff_t to = from;
        while (to > 0 && keys[static_cast<size_t>(to - 1)] > keys[static_cast<size_t>(from)])
            --to;
        const auto place = elements.begin();
        // Moves one group ahead of those it passed, and the keys move alike so that they stay
        // paired.
        std::rotate(place + to * groupSize, place + from * groupSize, place + (from + 1) * groupSize);
        std::rotate(keys.begin() + to, keys.begin() + from, keys.begin() + from + 1);
    }
}

void AddStaticChildren(const SceneObject* object, std::vector<SceneObject*>& found) {
    for (const Ref<SceneObject>& child : object->Children()) {
        if (child->m_static) found.push_back(child);
        // Goes below objects that aren't static as well, since static ones may sit under them.
        AddStaticChildren(child, found);
    }
}

}  // namespace

std::vector<int>& ToolBox::sortTable(std::vector<int>& table, std::vector<float>& keys) {
    SortGroups(table, 1, keys);
    return table;
}

std::vector<uint32_t>& ToolBox::sortTriangles(std::vector<uint32_t>& triangles, std::vector<float>& keys) {
    SortGroups(triangles, 3, keys);
    return triangles;
}

void ToolBox::sortMeshOnZAxis(Mesh* mesh) {
    // The depth is the mean z of the three corners, negated because the sort runs from low to
    // high: depths 2 and 5 give -2 and -5, so 5 comes first.
    const auto depth = [mesh](size_t corner) { return mesh->m_positions.at(mesh->m_triangles[corner]).z; };
    std::vector<float> keys;
    for (size_t i = 0; i + 2 < mesh->m_triangles.size(); i += 3)
        keys.push_back(-(depth(i) + depth(i + 1) + depth(i + 2)) / 3);
    sortTriangles(mesh->m_triangles, keys);
}

Mesh* ToolBox::DuplicateMesh(const Mesh* mesh) {
    // Tangents are not copied; calculateMeshTangents() can fill them in.
    Mesh* copy = New<Mesh>();
    copy->m_positions = mesh->m_positions;
    copy->m_normals = mesh->m_normals;
    copy->m_triangles = mesh->m_triangles;
    copy->m_uvs = mesh->m_uvs;
    copy->m_colors = mesh->m_colors;
    return copy;
}

// Needs a texture coordinate for each vertex used, and normals for the whole mesh unless they are
// calculated here.
void ToolBox::calculateMeshTangents(Mesh* mesh, bool calculateNormals) {
    if (calculateNormals) mesh->RecalculateNormals();
    const size_t count = mesh->m_positions.size();
    // The directions in which the picture's x and y grow at each vertex.
    std::vector<Vector3> alongX(count, Vector3(0)), alongY(count, Vector3(0));
    for (size_t i = 0; i + 2 < mesh->m_triangles.size(); i += 3) {
        const uint32_t* corners = &mesh->m_triangles[i];
        const Vector3 origin = mesh->m_positions.at(corners[0]);
        const Vector3 edge1 = mesh->m_positions.at(corners[1]) - origin;
        const Vector3 edge2 = mesh->m_positions.at(corners[2]) - origin;
        const Vector2 uv1 = mesh->m_uvs.at(corners[1]) - mesh->m_uvs.at(corners[0]);
        const Vector2 uv2 = mesh->m_uvs.at(corners[2]) - mesh->m_uvs.at(corners[0]);
        // Each edge is a mix of the two wanted directions, weighted by its steps in the picture.
        // This is the determinant for solving that pair of equations.
        const float area = Cross(uv1, uv2);
        if (area == 0) continue;  // shows a single line of the picture, which has no direction
        // Corners shared between triangles add up their directions, which smooths the tangents
        // across them.
        for (size_t k = 0; k < 3; ++k) {
            alongX[corners[k]] += (uv2.y * edge1 - uv1.y * edge2) / area;
            alongY[corners[k]] += (uv1.x * edge2 - uv2.x * edge1) / area;
        }
    }
    mesh->m_tangents.resize(count);
    for (size_t i = 0; i < count; ++i) {
        const Vector3 normal = mesh->m_normals.at(i);
        // Takes away the part along the normal, which must have length 1 for this, so that the
        // tangent lies flat on the surface.
        const Vector3 flat = alongX[i] - normal * glm::dot(normal, alongX[i]);
        const float length = glm::length(flat);
        const Vector3 tangent = length > 0 ? flat / length : Vector3(1, 0, 0);
        // The sign in w lets the third axis be rebuilt from the normal and tangent where the
        // picture is mirrored.
        const bool mirrored = glm::dot(glm::cross(normal, tangent), alongY[i]) < 0;
        mesh->m_tangents[i] = Vector4(tangent, mirrored ? -1 : 1);
    }
}

float ToolBox::getDistanceToCamera(Vector3 pos, const Engine::Camera* cam, bool useZ) {
    Vector3 way = pos - cam->Owner()->Position();
    if (!useZ) way.z = 0;
    return glm::length(way);
}

SceneObject* ToolBox::SearchHierarchyForBone(SceneObject* current, std::string_view name) {
    if (current->Name() == name) return current;
    for (const Ref<SceneObject>& child : current->Children()) {
        if (SceneObject* found = SearchHierarchyForBone(child, name)) return found;
    }
    return nullptr;
}

std::vector<SceneObject*> ToolBox::GetAllChildrenTaggedStatic(const SceneObject* go,
                                                              std::vector<SceneObject*> children) {
    // The list came by value, so the caller's own stays unchanged; what it held comes first in the
    // result.
    AddStaticChildren(go, children);
    return children;
}
