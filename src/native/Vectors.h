#pragma once

#include <cmath>
#include <span>
#include <string>

#include "base/Maths.h"

// Boxes and plane vectors as the physics and the rest of the game share them. Angles are radians,
// counter-clockwise.

/// A box by its left, bottom, right and top sides.
struct cpBB {
    float l = 0, b = 0, r = 0, t = 0;

    cpBB() = default;
    explicit cpBB(float allSides) : cpBB(allSides, allSides, allSides, allSides) {}
    cpBB(float left, float bottom, float right, float top) : l(left), b(bottom), r(right), t(top) {}
    bool operator==(const cpBB&) const = default;

    /// True when all four sides are 0, which stands for no box.
    bool isNull() const { return l == 0 && b == 0 && r == 0 && t == 0; }
    Vector2 getCenter() const { return {l + (r - l) / 2, t - (t - b) / 2}; }
    Vector2 getDimensions() const { return {r - l, t - b}; }
    std::string ToString() const;
};

namespace ChipmunkProWrapper {

inline Vector2 ucpvadd(Vector2 p, Vector2 q) {
    return p + q;
}
inline Vector2 ucpvsub(Vector2 p, Vector2 q) {
    return p - q;
}
inline Vector2 ucpvmult(Vector2 v, float s) {
    return v * s;
}
/// A quarter turn counter-clockwise.
inline Vector2 ucpvperp(Vector2 v) {
    return {-v.y, v.x};
}
inline float ucpvtoangle(Vector2 v) {
    return std::atan2(v.y, v.x);
}
inline float ucpvlengthsq(Vector2 v) {
    return v.x * v.x + v.y * v.y;
}
inline float ucpvlength(Vector2 v) {
    return std::sqrt(ucpvlengthsq(v));
}
inline float ucpvdistsq(Vector2 p, Vector2 q) {
    return ucpvlengthsq(p - q);
}
inline float ucpvdist(Vector2 p, Vector2 q) {
    return ucpvlength(p - q);
}
/// Whether the points are less than `distance` apart.
inline bool ucpvnear(Vector2 p, Vector2 q, float distance) {
    return ucpvdistsq(p, q) < distance * distance;
}
/// The vector at length 1; (0, 0) stays as it is.
inline Vector2 ucpvnormalize_safe(Vector2 v) {
    const float length = ucpvlength(v);
    return length > 0 ? v / length : Vector2(0);
}

inline cpBB ucpBBNew(float l, float b, float r, float t) {
    return {l, b, r, t};
}
/// The smallest box around both.
inline cpBB ucpBBMerge(const cpBB& a, const cpBB& b) {
    return {std::fmin(a.l, b.l), std::fmin(a.b, b.b), std::fmax(a.r, b.r), std::fmax(a.t, b.t)};
}
/// Boxes that share only an edge intersect too.
inline bool ucpBBIntersects(const cpBB& a, const cpBB& b) {
    return a.l <= b.r && b.l <= a.r && a.b <= b.t && b.b <= a.t;
}

/// Of the ring between two radii.
float ucpAreaForCircle(float innerRadius, float outerRadius);

/// Positive when the corners run counter-clockwise; the radius rounds them outwards.
float ucpAreaForPoly(std::span<const Vector2> corners, float radius);

// Moments of inertia about the body's centre.
float ucpMomentForCircle(float mass, float innerRadius, float outerRadius, Vector2 offset);
float ucpMomentForSegment(float mass, Vector2 a, Vector2 b, float radius);
float ucpMomentForPoly(float mass, std::span<const Vector2> corners, Vector2 offset, float radius);

/// Puts the points' convex hull in front, counter-clockwise, and answers how many points it has. `tolerance`
/// is how far a simpler hull may cut into the points.
int ucpConvexHull(std::span<Vector2> points, float tolerance);

}  // namespace ChipmunkProWrapper
