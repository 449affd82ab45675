/*
 * Creates, changes and removes shapes, each of them a library shape with a ShapeRecord that keeps
 * its geometry before the body's scale. The creating functions check their input, build the
 * library's shape and let NewShape enter it in the tables. ucpSpaceAddShape then gives it an entry
 * in the index, where queries find it at once, while the library's space gets it only when
 * ucpSpaceStep calls SettleShape. The filter and the collision type are also held in the entry, so
 * their setters must write both places.
 */
#include "native/World.h"

using namespace Native;
using namespace Chipmunk;

namespace Native {

// Computes from the record's unscaled points and radius each time, so repeated scaling doesn't add
// up. With scale -2, the point (1, 0) becomes (-2, 0) and radius 3 becomes 6: the sign mirrors the
// points but must not reach the radius.
void ApplyGeometry(ShapeRecord& shape) {
    const float scale = g_world.bodies[shape.body].scale, radius = shape.radius * std::abs(scale);
    std::vector<cpVect> points;
    for (Vector2 point : shape.points)
        points.push_back(ToLibrary(point * scale));

    // The creating functions stored one point for a circle and two for a segment, so these indices
    // exist.
    switch (shape.shape->klass->type) {
        case CP_CIRCLE_SHAPE:
            cpCircleShapeSetOffset(shape.shape, points[0]);
            cpCircleShapeSetRadius(shape.shape, radius);
            break;
        case CP_SEGMENT_SHAPE:
            cpSegmentShapeSetEndpoints(shape.shape, points[0], points[1]);
            cpSegmentShapeSetRadius(shape.shape, radius);
            break;
        default:
            cpPolyShapeSetVerts(shape.shape, static_cast<int>(points.size()), points.data(),
                                cpTransformIdentity);
            cpPolyShapeSetRadius(shape.shape, radius);
            cpShapeCacheBB(shape.shape);  // else the corners' places in the world have no values yet
    }
    shape.lastFilter = {};
    // A sleeping body wakes, so that the next step takes in its new geometry.
    cpBodyActivate(shape.shape->body);
}

// The shape must have a place in the index. The circle written here has to enclose the whole
// shape, since queries drop a shape by its circle alone.
void UpdateEntry(const ShapeRecord& shape) {
    // The library keeps the place of the shapes in its space itself.
    if (!shape.shape->space) cpShapeCacheBB(shape.shape);
    ShapeIndex::Entry& entry = g_world.index[shape.place];
    if (entry.isCircle) {
        // The library's circle begins with the common cpShape part, so the pointer can be read as
        // the full type; `tc` is the centre in the world.
        const auto& circle = *reinterpret_cast<const cpCircleShape*>(shape.shape);
        entry.center = FromLibrary(circle.tc);
        entry.radius = static_cast<float>(circle.r);
    } else {
        const Chipmunk::cpBB& box = shape.shape->bb;
        entry.center = FromLibrary(cpBBCenter(box));
        // Half the diagonal of the box: a box of 6 by 8 gives 5, which reaches its corners.
        entry.radius = static_cast<float>(std::hypot(box.r - box.l, box.t - box.b) / 2);
    }
}

void SettleShape(uint32_t slot) {
    const ShapeRecord& shape = g_world.shapes[slot];
    // The slot may have been freed after it was queued.
    if (!shape.shape) return;
    // A sensor keeps its entry, so queries find it, but stays out of the library's space, so it
    // pushes nothing. A slot that was queued twice is already right the second time, and nothing
    // happens.
    const bool isIn = shape.shape->space, belongsIn = shape.place >= 0 && !shape.isSensor;
    if (belongsIn && !isIn) cpSpaceAddShape(g_world.space, shape.shape);
    if (!belongsIn && isIn) cpSpaceRemoveShape(g_world.space, shape.shape);
}

// The order matters: the library's shape must leave its space before it is freed, and the slot
// goes last because the steps before it read the record.
void DestroyShape(uint32_t slot) {
    g_world.contacts.Remove(slot);
    ShapeRecord& shape = g_world.shapes[slot];
    if (shape.place >= 0) g_world.index.Remove(shape.place);
    if (shape.shape->space) cpSpaceRemoveShape(g_world.space, shape.shape);
    std::erase(g_world.bodies[shape.body].shapes, slot);
    cpShapeFree(shape.shape);
    g_world.shapes.Remove(slot);
}

}  // namespace Native

namespace {

// The body must have been found by the caller already. The default argument is evaluated where the
// call stands, so complaints name the public function.
ucpShapeId NewShape(ucpBodyId body, cpShape* shape, std::vector<Vector2> points, float radius, int type,
                    Caller caller = Caller::current()) {
    const ucpShapeId id = g_world.shapes.Add({.shape = shape, .body = body.slot});
    ShapeRecord& record = g_world.shapes[id.slot];
    record.points = std::move(points);
    record.radius = radius;
    // A bad type brings a complaint, but the shape is still made, with type 0.
    record.collisionType = IsCollisionType(type, caller) ? type : 0;
    BodyRecord& owner = g_world.bodies[body.slot];
    owner.shapes.push_back(id.slot);
    // The library's shape was built at scale 1, so it needs another size only when the body has
    // one.
    if (owner.scale != 1) ApplyGeometry(record);
    return id;
}

/// The shape's record if it is of this kind, or none after a complaint.
ShapeRecord* Find(ucpShapeId shape, cpShapeType type, Caller caller = Caller::current()) {
    ShapeRecord* record = Find(shape, caller);
    // A missing shape has brought its complaint in the other Find already.
    if (!record || record->shape->klass->type == type) return record;
    Complain("the shape is of another kind", caller);
    return nullptr;
}

}  // namespace

namespace ChipmunkProWrapper {

ucpShapeId ucpCircleShapeNew(ucpBodyId body, float radius, Vector2 offset, int collisionType) {
    const BodyRecord* record = Find(body);
    // These checks come before the library's shape exists, so a refusal leaves nothing to free.
    if (!record || !IsInReach({radius, offset.x, offset.y}) || !IsNotNegative(radius)) return {};
    cpShape* shape = cpCircleShapeNew(record->body, radius, ToLibrary(offset));
    return NewShape(body, shape, {offset}, radius, collisionType);
}

ucpShapeId ucpSegmentShapeNew(ucpBodyId body, Vector2 a, Vector2 b, float radius, int collisionType) {
    const BodyRecord* record = Find(body);
    if (!record || !IsInReach({a.x, a.y, b.x, b.y, radius}) || !IsNotNegative(radius)) return {};
    cpShape* shape = cpSegmentShapeNew(record->body, ToLibrary(a), ToLibrary(b), radius);
    return NewShape(body, shape, {a, b}, radius, collisionType);
}

ucpShapeId ucpPolyShapeNew(ucpBodyId body, std::span<const Vector2> corners, const ucpTransform& transform,
                           float radius, int collisionType) {
    const BodyRecord* record = Find(body);
    if (!record || !IsInReach({radius}) || !IsNotNegative(radius)) return {};
    if (corners.empty()) {
        Complain("the polygon has no corners");
        return {};
    }
    std::vector<Vector2> points;
    std::vector<cpVect> libraryPoints;
    for (Vector2 corner : corners) {
        // A quarter turn with a shift (a 0, b 1, c -1, d 0, tx 5, ty 0) takes corner (2, 0) to (5,
        // 2).
        points.emplace_back(transform.a * corner.x + transform.c * corner.y + transform.tx,
                            transform.b * corner.x + transform.d * corner.y + transform.ty);
        // Checked after the transform, so bad numbers in the transform itself are caught too.
        if (!IsInReach(points.back())) return {};
        libraryPoints.push_back(ToLibrary(points.back()));
    }
    cpShape* shape = cpPolyShapeNew(record->body, static_cast<int>(points.size()), libraryPoints.data(),
                                    cpTransformIdentity, radius);
    // The record keeps the transformed corners. That is why the library gets the identity, and why
    // a later scale works from the body's origin.
    return NewShape(body, shape, std::move(points), radius, collisionType);
}

void ucpSpaceAddShape(ucpShapeId shape) {
    ShapeRecord* record = Find(shape);
    if (!record) return;
    // A place of 0 or more is what marks a shape as being in the space.
    if (record->place >= 0) return Complain("the shape is in the space already");
    const cpShapeFilter& filter = record->shape->filter;
    // The centre and radius are still empty here. UpdateEntry fills them and finds the entry by
    // `place`, so the place must be set first.
    record->place = g_world.index.Add({
        .filter = {static_cast<uint32_t>(filter.group), filter.categories, filter.mask},
        .shape = shape.slot,
        .collisionType = static_cast<uint8_t>(record->collisionType),
        .isCircle = record->shape->klass->type == CP_CIRCLE_SHAPE,
    });
    UpdateEntry(*record);
    g_world.unsettledShapes.push_back(shape.slot);
}

void ucpRemoveShape(ucpShapeId shape) {
    if (Find(shape)) DestroyShape(shape.slot);
}

int ucpGetBodyComponentIndexByShape(ucpShapeId shape) {
    const ShapeRecord* record = Find(shape);
    return record ? g_world.bodies[record->body].componentIndex : -1;
}

void ucpShapeSetSensor(ucpShapeId shape, bool sensor) {
    ShapeRecord* record = Find(shape);
    if (!record) return;
    record->isSensor = sensor;
    // Takes effect at the next step. For a shape that isn't in the space, SettleShape then finds
    // nothing to do.
    g_world.unsettledShapes.push_back(shape.slot);
}

void ucpShapeSetElasticity(ucpShapeId shape, float elasticity) {
    ShapeRecord* record = Find(shape);
    if (record && IsFinite({elasticity}) && IsNotNegative(elasticity))
        cpShapeSetElasticity(record->shape, elasticity);
}

void ucpShapeSetFriction(ucpShapeId shape, float friction) {
    ShapeRecord* record = Find(shape);
    if (record && IsFinite({friction}) && IsNotNegative(friction))
        cpShapeSetFriction(record->shape, friction);
}

void ucpShapeSetSurfaceVelocity(ucpShapeId shape, Vector2 velocity) {
    ShapeRecord* record = Find(shape);
    if (record && IsFinite(velocity)) cpShapeSetSurfaceVelocity(record->shape, ToLibrary(velocity));
}

void ucpShapeSetCollisionType(ucpShapeId shape, int collisionType) {
    ShapeRecord* record = Find(shape);
    if (!record || !IsCollisionType(collisionType)) return;
    if (record->collisionType == collisionType) return;
    record->collisionType = collisionType;
    // Without an entry there is nothing more to change; ucpSpaceAddShape copies the type from the
    // record later.
    if (record->place < 0) return;
    g_world.index[record->place].collisionType = static_cast<uint8_t>(collisionType);
    g_world.contacts.ForgetTypes();
}

ucpShapeFilter ucpShapeGetFilter(ucpShapeId shape) {
    const ShapeRecord* record = Find(shape);
    if (!record) return {};
    const cpShapeFilter& filter = record->shape->filter;
    return {static_cast<uint32_t>(filter.group), filter.categories, filter.mask};
}

void ucpShapeSetFilter(ucpShapeId shape, const ucpShapeFilter& filter) {
    ShapeRecord* record = Find(shape);
    if (!record) return;
    cpShapeSetFilter(record->shape, {filter.group, filter.categories, filter.mask});
    // Queries read the entry's filter and not the library's, so the two must stay equal.
    if (record->place >= 0) g_world.index[record->place].filter = filter;
}

void ucpShapeSetLayers(ucpShapeId shape, uint32_t categories, uint32_t mask) {
    // The group is read back and passed on unchanged.
    ucpShapeSetFilter(shape, {ucpShapeGetFilter(shape).group, categories, mask});
}

void ucpCircleShapeSetRadius(ucpShapeId circle, float radius) {
    ShapeRecord* record = Find(circle, CP_CIRCLE_SHAPE);
    if (!record || !IsInReach({radius}) || !IsNotNegative(radius)) return;
    // This is the radius before scaling: on a body of scale 2, a radius of 3 reaches the library
    // as 6.
    record->radius = radius;
    ApplyGeometry(*record);
}

// In the body's coordinates with its scale applied: an end created at (1, 0) is answered as (2, 0)
// at scale 2. The other end and the radius are answered likewise.
Vector2 ucpSegmentShapeGetA(ucpShapeId segment) {
    const ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    return record ? FromLibrary(cpSegmentShapeGetA(record->shape)) : Vector2(0);
}

Vector2 ucpSegmentShapeGetB(ucpShapeId segment) {
    const ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    return record ? FromLibrary(cpSegmentShapeGetB(record->shape)) : Vector2(0);
}

float ucpSegmentShapeGetRadius(ucpShapeId segment) {
    const ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    return record ? static_cast<float>(cpSegmentShapeGetRadius(record->shape)) : 0;
}

void ucpSegmentShapeSetNeighbors(ucpShapeId segment, Vector2 previous, Vector2 next) {
    ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    if (record && IsInReach(previous) && IsInReach(next))
        cpSegmentShapeSetNeighbors(record->shape, ToLibrary(previous), ToLibrary(next));
}

void ucpSegmentShapeSetPrevNeighborTangent(ucpShapeId segment, Vector2 tangent) {
    ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    // ucpSegmentShapeSetNeighbors gets a point and the library takes the end from it: previous (0,
    // 0) with the end at (1, 0) gives (-1, 0). Here that difference is given directly.
    if (record && IsInReach(tangent))
        reinterpret_cast<cpSegmentShape*>(record->shape)->a_tangent = ToLibrary(tangent);
}

void ucpSegmentShapeSetNextNeighborTangent(ucpShapeId segment, Vector2 tangent) {
    ShapeRecord* record = Find(segment, CP_SEGMENT_SHAPE);
    if (record && IsInReach(tangent))
        reinterpret_cast<cpSegmentShape*>(record->shape)->b_tangent = ToLibrary(tangent);
}

int ucpPolyShapeGetNumVerts(ucpShapeId polygon) {
    const ShapeRecord* record = Find(polygon, CP_POLY_SHAPE);
    // The library keeps the convex hull of the corners, so this can be less than the number given
    // at creation, and the order can differ.
    return record ? cpPolyShapeGetCount(record->shape) : 0;
}

Vector2 ucpPolyShapeGetVert(ucpShapeId polygon, int index) {
    const ShapeRecord* record = Find(polygon, CP_POLY_SHAPE);
    // An index outside of the hull gives (0, 0) and doesn't reach the library.
    if (!record || index < 0 || index >= cpPolyShapeGetCount(record->shape)) return Vector2(0);
    return FromLibrary(cpPolyShapeGetVert(record->shape, index));
}

}  // namespace ChipmunkProWrapper
