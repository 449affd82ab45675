/*
 * Finds the shapes near a point, along a thick segment or overlapping another shape. The queries
 * over the space take candidates from g_world.index, drop those that the filter or the surrounding
 * circle rules out, and compute exactly only for the rest. Queries with a span of results gather
 * their hits in a list and let Write pick what fits. The two that want a single hit keep the best
 * so far and use it to rule out later candidates.
 */
#include "native/World.h"

using namespace Native;
using namespace Chipmunk;
using namespace ChipmunkProWrapper;

namespace {

ucpPointQueryInfo ToInfo(uint32_t shape, const cpPointQueryInfo& info) {
    return {g_world.shapes.IdOf(shape), FromLibrary(info.point), static_cast<float>(info.distance),
            FromLibrary(info.gradient)};
}

/// What the point's distance to the shape is, and where its edge.
ucpPointQueryInfo QueryPoint(const ShapeIndex::Entry& entry, Vector2 point) {
    // A circle's entry holds its whole geometry, so only the other kinds need the library.
    if (!entry.isCircle) {
        cpPointQueryInfo info;
        cpShapePointQuery(g_world.shapes[entry.shape].shape, ToLibrary(point), &info);
        return ToInfo(entry.shape, info);
    }
    // With centre (0, 0), radius 2 and point (5, 0), the gradient is (1, 0), the edge point (2, 0)
    // and the distance 3. A point right at the centre has no direction, so (0, 1) stands in and
    // the distance is -2.
    const float length = ucpvdist(point, entry.center);
    const Vector2 gradient = length > 0 ? (point - entry.center) / length : Vector2(0, 1);
    return {g_world.shapes.IdOf(entry.shape), entry.center + gradient * entry.radius, length - entry.radius,
            gradient};
}

/// The shape's first touch with the segment; the answer's shape is none when there is no touch.
ucpSegmentQueryInfo QuerySegment(const ShapeIndex::Entry& entry, Vector2 start, Vector2 end, float radius) {
    const cpShape* shape = g_world.shapes[entry.shape].shape;
    cpSegmentQueryInfo info;
    // The empty answer has no shape, which is how callers tell a miss.
    if (!cpShapeSegmentQuery(shape, ToLibrary(start), ToLibrary(end), radius, &info)) return {};
    if (info.alpha == 0) {
        // The library leaves the segment's end as the point when the start touches already.
        cpPointQueryInfo nearest;
        cpShapePointQuery(shape, ToLibrary(start), &nearest);
        // A start outside the shape but within the radius gets the nearest edge point; a start
        // inside is the touching point itself.
        info.point = nearest.distance > 0 ? nearest.point : ToLibrary(start);
    }
    return {g_world.shapes.IdOf(entry.shape), FromLibrary(info.point), FromLibrary(info.normal),
            static_cast<float>(info.alpha)};
}

/// Whether the circle around the shape comes within `radius` of the segment.
bool IsNearSegment(const ShapeIndex::Entry& entry, Vector2 start, Vector2 way, float radius) {
    const Vector2 offset = entry.center - start;
    const float length = ucpvlengthsq(way);
    // The share of the way at which it passes closest to the centre, held to the segment's ends.
    // With way (10, 0) and offset (4, 3) it is 0.4, so the distance from (4, 0) is 3. A way
    // without length counts as its start.
    const float share = length > 0 ? std::clamp(glm::dot(offset, way) / length, 0.0f, 1.0f) : 0;
    return ucpvnear(offset, way * share, radius + entry.radius);
}

::cpBB BoxOf(Vector2 a, Vector2 b, float radius) {
    const Vector2 low = glm::min(a, b) - radius, high = glm::max(a, b) + radius;
    return {low.x, low.y, high.x, high.y};
}

/// Writes the records into the results; when there are more than fit, those with the smallest `measure`.
template <class Info>
int Write(std::vector<Info>& found, std::span<Info> results, float Info::* measure) {
    // The records kept come in no particular order, as nth_element only parts the smaller from the
    // larger. With 5 found and room for 3, the 3 smallest are written and the answer is 3, not 5.
    if (found.size() > results.size()) {
        std::nth_element(found.begin(), found.begin() + static_cast<ptrdiff_t>(results.size()), found.end(),
                         [&](const Info& a, const Info& b) { return a.*measure < b.*measure; });
        found.resize(results.size());
    }
    std::copy(found.begin(), found.end(), results.begin());
    return static_cast<int>(found.size());
}

}  // namespace

namespace ChipmunkProWrapper {

// Works for a shape that isn't in the space too. On a bad shape or point the answer is infinity,
// which no limit on the distance lets through, and `info` stays as it was.
float ucpShapePointQuery(ucpShapeId shape, Vector2 point, ucpPointQueryInfo& info) {
    const ShapeRecord* record = Find(shape);
    if (!record || !IsFinite(point)) return std::numeric_limits<float>::infinity();
    cpPointQueryInfo found;
    cpShapePointQuery(record->shape, ToLibrary(point), &found);
    info = ToInfo(shape.slot, found);
    return info.distance;
}

int ucpSpacePointQuery(Vector2 point, float maxDistance, const ucpShapeFilter& filter,
                       std::span<ucpPointQueryInfo> results) {
    if (!IsFinite(point)) return 0;
    // Static so that its memory serves the next call too; two threads must not run this query at
    // once.
    static std::vector<ucpPointQueryInfo> found;
    found.clear();
    g_world.index.VisitNear(BoxOf(point, point, maxDistance), [&](const ShapeIndex::Entry& entry) {
        // A shape lies within its circle, so it can't be nearer to the point than the circle is.
        if (!Meet(entry.filter, filter) || !ucpvnear(entry.center, point, maxDistance + entry.radius)) return;
        const ucpPointQueryInfo info = QueryPoint(entry, point);
        // Inside a shape the distance is negative, so with a `maxDistance` of 0 just the shapes
        // around the point are found.
        if (info.distance < maxDistance) found.push_back(info);
    });
    return Write(found, results, &ucpPointQueryInfo::distance);
}

ucpShapeId ucpSpacePointQueryNearest(Vector2 point, float maxDistance, const ucpShapeFilter& filter,
                                     ucpPointQueryInfo& info) {
    if (!IsFinite(point)) return {};
    // Most often something is near, so the search widens step by step.
    const float first = g_world.index.Spacing();
    // With a spacing of 1 the ranges are 1, 2, 4 and so on to 64, then `maxDistance` at once. With
    // a `maxDistance` of 10 they are 1, 2, 4, 8 and 10.
    for (float range = first;; range = range < 64 * first ? range * 2 : maxDistance) {
        range = std::min(range, maxDistance);
        // Starting at the range means that a shape must be nearer than that to count, and `shape`
        // stays none until one is.
        ucpPointQueryInfo nearest{.distance = range};
        g_world.index.VisitNear(BoxOf(point, point, range), [&](const ShapeIndex::Entry& entry) {
            if (!Meet(entry.filter, filter)) return;
            // Once the point is deep inside a shape, the sum can be negative, and squaring lets
            // some needless entries through. The exact distance below still decides.
            if (!ucpvnear(entry.center, point, nearest.distance + entry.radius)) return;
            const ucpPointQueryInfo found = QueryPoint(entry, point);
            if (found.distance < nearest.distance) nearest = found;
        });
        // What this range left out is at least `range` away, so a hit here is the nearest of all
        // and no wider search is needed.
        if (nearest.shape) {
            info = nearest;
            return nearest.shape;
        }
        if (!(range < maxDistance)) return {};
    }
}

int ucpSpaceSegmentQuery(Vector2 start, Vector2 end, float radius, const ucpShapeFilter& filter,
                         std::span<ucpSegmentQueryInfo> results) {
    if (!IsFinite(start) || !IsFinite(end) || !IsNotNegative(radius)) return 0;
    static std::vector<ucpSegmentQueryInfo> found;
    found.clear();
    g_world.index.VisitNear(BoxOf(start, end, radius), [&](const ShapeIndex::Entry& entry) {
        if (!Meet(entry.filter, filter) || !IsNearSegment(entry, start, end - start, radius)) return;
        const ucpSegmentQueryInfo info = QuerySegment(entry, start, end, radius);
        if (info.shape) found.push_back(info);
    });
    // When not all fit, the touches nearest to the start are kept.
    return Write(found, results, &ucpSegmentQueryInfo::alpha);
}

ucpShapeId ucpSpaceSegmentQueryFirst(Vector2 start, Vector2 end, float radius, const ucpShapeFilter& filter,
                                     ucpSegmentQueryInfo& info) {
    if (!IsFinite(start) || !IsFinite(end) || !IsNotNegative(radius)) return {};
    // A touch must come before the very end of the segment to count, since its alpha has to be
    // less than 1.
    ucpSegmentQueryInfo first{.alpha = 1};
    g_world.index.VisitNear(BoxOf(start, end, radius), [&](const ShapeIndex::Entry& entry) {
        if (!Meet(entry.filter, filter)) return;
        // Only the way up to the best touch matters now: after a touch at 0.25 of (100, 0),
        // entries are tested against (25, 0). The exact query still gets the full segment, so that
        // the alphas can be compared.
        if (!IsNearSegment(entry, start, (end - start) * first.alpha, radius)) return;
        const ucpSegmentQueryInfo found = QuerySegment(entry, start, end, radius);
        if (found.shape && found.alpha < first.alpha) first = found;
    });
    if (first.shape) info = first;
    return first.shape;
}

int ucpSpaceShapeQuery(ucpShapeId shape, std::span<ucpPointQueryInfo> results) {
    ShapeRecord* record = Find(shape);
    if (!record) return 0;
    // Brings the shape to where its body is now, as the body may have moved since the last step.
    const Chipmunk::cpBB box = cpShapeCacheBB(record->shape);
    // ApplyGeometry empties this too; UpdateIndex sets it again from the shape's entry after a
    // step.
    record->lastFilter = {};
    const ::cpBB area(static_cast<float>(box.l), static_cast<float>(box.b), static_cast<float>(box.r),
                      static_cast<float>(box.t));
    const ucpShapeFilter filter = ucpShapeGetFilter(shape);

    static std::vector<ucpPointQueryInfo> found;
    found.clear();
    g_world.index.VisitNear(area, [&](const ShapeIndex::Entry& entry) {
        // The shape may have an entry of its own and would overlap itself.
        if (!Meet(entry.filter, filter) || entry.shape == shape.slot) return;
        // The point of the box nearest to the entry's centre. For a box from (0, 0) to (4, 2) and
        // a centre at (6, 1) it is (4, 1), 2 away, so a radius of 1 is too small.
        const Vector2 nearest = glm::clamp(entry.center, Vector2(area.l, area.b), Vector2(area.r, area.t));
        if (!ucpvnear(entry.center, nearest, entry.radius)) return;
        const cpContactPointSet contacts = cpShapesCollide(record->shape, g_world.shapes[entry.shape].shape);
        if (contacts.count == 0) return;

        // The distances that come with the contacts have the wrong sign when the library swapped the shapes.
        const Vector2 normal = FromLibrary(contacts.normal);
        ucpPointQueryInfo deepest{g_world.shapes.IdOf(entry.shape), {}, 0, normal};
        for (int i = 0; i < contacts.count; ++i) {
            const Vector2 ownPoint = FromLibrary(contacts.points[i].pointA),
                          point = FromLibrary(contacts.points[i].pointB);
            // Negative when the shapes overlap: with normal (1, 0), own point (3, 0) and the
            // other's point (2.5, 0) it is -0.5. The smallest one is kept.
            const float distance = glm::dot(point - ownPoint, normal);
            if (distance <= deepest.distance) deepest.point = point, deepest.distance = distance;
        }
        found.push_back(deepest);
    });
    return Write(found, results, &ucpPointQueryInfo::distance);
}

}  // namespace ChipmunkProWrapper
