/*
 * Lets the game use the library's formulas for areas, moments of inertia and convex hulls with its
 * own float vectors. The points are copied into the library's type for the call, and the results
 * are narrowed to float again.
 */
#include "native/Vectors.h"

#include <algorithm>
#include <vector>

#include "base/Log.h"
#include "base/Numbers.h"
#include "native/Library.h"

std::string cpBB::ToString() const {
    return "(" + FloatText(l) + ", " + FloatText(b) + ", " + FloatText(r) + ", " + FloatText(t) + ")";
}

namespace ChipmunkProWrapper {

namespace {

// Within this namespace the name hides the global ToLibrary for single vectors, hence the :: in
// front of those calls.
std::vector<Chipmunk::cpVect> ToLibrary(std::span<const Vector2> points) {
    std::vector<Chipmunk::cpVect> result;
    for (Vector2 point : points)
        result.push_back(::ToLibrary(point));
    return result;
}

}  // namespace

float ucpAreaForCircle(float innerRadius, float outerRadius) {
    return static_cast<float>(Chipmunk::cpAreaForCircle(innerRadius, outerRadius));
}

float ucpAreaForPoly(std::span<const Vector2> corners, float radius) {
    const int count = static_cast<int>(corners.size());
    // The temporary list lives until the whole expression is done, so its data outlasts the call.
    return static_cast<float>(Chipmunk::cpAreaForPoly(count, ToLibrary(corners).data(), radius));
}

float ucpMomentForCircle(float mass, float innerRadius, float outerRadius, Vector2 offset) {
    return static_cast<float>(
        Chipmunk::cpMomentForCircle(mass, innerRadius, outerRadius, ::ToLibrary(offset)));
}

float ucpMomentForSegment(float mass, Vector2 a, Vector2 b, float radius) {
    return static_cast<float>(Chipmunk::cpMomentForSegment(mass, ::ToLibrary(a), ::ToLibrary(b), radius));
}

float ucpMomentForPoly(float mass, std::span<const Vector2> corners, Vector2 offset, float radius) {
    const int count = static_cast<int>(corners.size());
    return static_cast<float>(
        Chipmunk::cpMomentForPoly(mass, count, ToLibrary(corners).data(), ::ToLibrary(offset), radius));
}

int ucpConvexHull(std::span<Vector2> points, float tolerance) {
    // No points or a single one are their own hull.
    if (points.size() < 2) return static_cast<int>(points.size());
    for (Vector2 point : points) {
        if (std::isfinite(point.x) && std::isfinite(point.y)) continue;
        LogError("A convex hull needs finite points.");
        return 0;
    }
    std::vector<Chipmunk::cpVect> hull = ToLibrary(points);
    // The list is both input and result, so the library rearranges it in place.
    const int count =
        Chipmunk::cpConvexHull(static_cast<int>(hull.size()), hull.data(), hull.data(), nullptr, tolerance);
    // All points are written back, but only the first `count` are corners of the hull.
    std::transform(hull.begin(), hull.end(), points.begin(), FromLibrary);
    return count;
}

}  // namespace ChipmunkProWrapper
