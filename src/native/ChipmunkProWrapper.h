#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "native/Vectors.h"

// The one 2D world of rigid bodies, for the main thread. Nothing here calls back into the game: contacts are
// collected in lists that are read after a step.
//
// Units are those of the world, seconds and radians. A value that can't be simulated (not finite, a negative
// mass ...) and the use of something that was removed are logged once and change nothing.

namespace Native {
struct BodyRecord;
struct ShapeRecord;
struct ConstraintRecord;
}  // namespace Native

/// Names something in the world, or nothing.
template <class Kind>
struct ucpId {
    uint32_t slot = 0;
    uint32_t serial = 0;

    explicit operator bool() const { return serial != 0; }
    bool operator==(const ucpId&) const = default;
};
using ucpBodyId = ucpId<Native::BodyRecord>;
using ucpShapeId = ucpId<Native::ShapeRecord>;
using ucpConstraintId = ucpId<Native::ConstraintRecord>;

enum class ucpBodyType { DYNAMIC, KINEMATIC, STATIC };

/// What a shape or a query meets. Equal groups other than 0 never meet; else the categories of each side must
/// share a bit with the mask of the other.
struct ucpShapeFilter {
    uint32_t group = 0;
    uint32_t categories = 0;
    uint32_t mask = 0;

    bool operator==(const ucpShapeFilter&) const = default;

    /// Turns this filter into one that meets everything.
    void ucpShapeFilterAll() { *this = {0, 0xFFFFFFFF, 0xFFFFFFFF}; }
    /// Turns this filter into one that meets nothing.
    void ucpShapeFilterNone() { *this = {}; }
};

/// x' = a x + c y + tx, y' = b x + d y + ty
struct ucpTransform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    ucpTransform() = default;
    ucpTransform(float x, float y) : tx(x), ty(y) {}
    void SetIdentity() { *this = {}; }
};

enum class ucpCollisionPhase { Begin, Persist, Separate };

/// Two shapes that touch or touched; index, shape and type of each side belong together.
struct ucpCollisionPair {
    int ucpComponentIndexA = -1;
    int ucpComponentIndexB = -1;
    ucpShapeId shapeA;
    ucpShapeId shapeB;
    int typeA = 0;
    int typeB = 0;
};

struct ucpPointQueryInfo {
    ucpShapeId shape;
    Vector2 point{0};     ///< of the shape's edge, nearest to the query's
    float distance = 0;   ///< to that edge; negative inside the shape
    Vector2 gradient{0};  ///< the direction in which the distance grows
};

struct ucpSegmentQueryInfo {
    ucpShapeId shape;
    Vector2 point{0};   ///< where the segment first touches the shape
    Vector2 normal{0};  ///< of the shape's edge there
    float alpha = 0;    ///< how far along the segment, from 0 to 1
};

namespace ChipmunkProWrapper {

// --- The space ---

/// Makes the space; a second call keeps the one there is.
void ucpInitialize();
/// Destroys the space and all that is in it.
void ucpFree();
int ucpGetTotalBodyCount();
int ucpGetTotalConstraintCount();

void ucpSpaceSetGravity(Vector2 gravity);
/// The share of an overlap that is left after a second.
void ucpSpaceSetCollisionBias(float bias);
/// The overlap that is left alone.
void ucpSpaceSetCollisionSlop(float slop);
void ucpSpaceSetIterations(int iterations);
/// The speed below which a body counts as idle.
void ucpSpaceSetIdleSpeedThreshold(float speed);
/// How long touching bodies must be idle to fall asleep; 0 lets them at once.
void ucpSpaceSetSleepTimeThreshold(float seconds);
void ucpSpaceStep(float dt);

// --- Bodies ---
// Each carries the index of the game's component for it, which collision pairs and queries give back.

ucpBodyId ucpAddBody(float mass, float moment, int componentIndex);
/// A body that the game moves: a step leaves it in place, its velocity only pushes what it touches.
ucpBodyId ucpAddKinematicBody(int componentIndex);
ucpBodyId ucpAddStaticBody(int componentIndex);
/// Removes the body with its shapes and constraints; contacts it had are listed as separated.
void ucpRemoveBody(ucpBodyId body);

/// Removes and destroys the body's shapes; contacts they had are listed as separated.
void ucpBodyRemoveShapes(ucpBodyId body);

ucpBodyType ucpBodyGetType(ucpBodyId body);
/// A body made dynamic takes up the mass and moment it last had as one.
void ucpBodySetType(ucpBodyId body, ucpBodyType type);
/// Takes a dynamic body out of the simulation: until it is added again it behaves as a kinematic one.
void ucpSpaceRemoveBody(ucpBodyId body);
void ucpSpaceAddBody(ucpBodyId body);

Vector2 ucpBodyGetPos(ucpBodyId body);
/// Queries and contacts see the new place after the next step or ucpSpaceReindexShapesForBody.
void ucpBodySetPos(ucpBodyId body, Vector2 position);
float ucpBodyGetAngle(ucpBodyId body);
void ucpBodySetAngle(ucpBodyId body, float angle);
/// A factor for the geometry of all the body's shapes.
float ucpBodyGetScale(ucpBodyId body);
void ucpBodySetScale(ucpBodyId body, float scale);
void ucpSpaceReindexShapesForBody(ucpBodyId body);
/// Moves a dynamic body on as a step would.
void ucpBodyUpdatePosition(ucpBodyId body, float dt);
Vector2 ucpBodyLocal2World(ucpBodyId body, Vector2 point);
Vector2 ucpBodyWorld2Local(ucpBodyId body, Vector2 point);

Vector2 ucpBodyGetVel(ucpBodyId body);
void ucpBodySetVel(ucpBodyId body, Vector2 velocity);
void ucpBodySetAngVel(ucpBodyId body, float velocity);
/// Changes the velocity at once.
void ucpBodyApplyImpulseAtWorldPoint(ucpBodyId body, Vector2 impulse, Vector2 point);

/// Mass and moment belong to dynamic bodies and are kept while a body is of another type. Setting them to 0,
/// as is done before a body is made static, leaves them as they are; an infinite moment stops all turning.
float ucpBodyGetMass(ucpBodyId body);
void ucpBodySetMass(ucpBodyId body, float mass);
float ucpBodyGetMoment(ucpBodyId body);
void ucpBodySetMoment(ucpBodyId body, float moment);

void ucpBodySetForce(ucpBodyId body, Vector2 force);
void ucpBodySetTorque(ucpBodyId body, float torque);
void ucpBodyResetForces(ucpBodyId body);
/// The body's own gravity, which holds instead of the space's from when it is first set.
Vector2 ucpBodyGetGravity(ucpBodyId body);
void ucpBodySetGravity(ucpBodyId body, Vector2 gravity);
/// The share of the velocity along each axis that is left after a second: 1 doesn't slow down.
void ucpBodySetLinearDamp(ucpBodyId body, Vector2 damp);
void ucpBodySetAngularDamp(ucpBodyId body, float damp);
bool ucpBodyIsSleeping(ucpBodyId body);

/// What has to follow a body after each step, in one look.
struct ucpBodyPlace {
    Vector2 position{0};
    float angle = 0;
    float scale = 1;
    ucpBodyType type = ucpBodyType::STATIC;
    bool isSleeping = false;
};
ucpBodyPlace ucpBodyGetPlace(ucpBodyId body);
/// The sum of the forces that contacts put on the body in the last step, and the sum of their lengths.
Vector2 ucpBodyGetForceVectorSum(ucpBodyId body);
float ucpBodyGetForceMagnitudeSum(ucpBodyId body);

// --- Shapes ---
// A new shape is on its body, but collides and is found only once it was added to the space. Filter, type,
// sensor flag and radius may change at any time.

ucpShapeId ucpCircleShapeNew(ucpBodyId body, float radius, Vector2 offset, int collisionType);
ucpShapeId ucpSegmentShapeNew(ucpBodyId body, Vector2 a, Vector2 b, float radius, int collisionType);
/// The convex hull of the corners, in whichever order they come.
ucpShapeId ucpPolyShapeNew(ucpBodyId body, std::span<const Vector2> corners, const ucpTransform& transform,
                           float radius, int collisionType);
void ucpSpaceAddShape(ucpShapeId shape);
/// Removes and destroys the shape; contacts it had are listed as separated.
void ucpRemoveShape(ucpShapeId shape);
/// The component index of the shape's body, or -1.
int ucpGetBodyComponentIndexByShape(ucpShapeId shape);

/// A sensor touches without pushing.
void ucpShapeSetSensor(ucpShapeId shape, bool sensor);
void ucpShapeSetElasticity(ucpShapeId shape, float elasticity);
void ucpShapeSetFriction(ucpShapeId shape, float friction);
void ucpShapeSetSurfaceVelocity(ucpShapeId shape, Vector2 velocity);
/// From 0 to 63.
void ucpShapeSetCollisionType(ucpShapeId shape, int collisionType);
ucpShapeFilter ucpShapeGetFilter(ucpShapeId shape);
void ucpShapeSetFilter(ucpShapeId shape, const ucpShapeFilter& filter);
/// Sets the filter's categories and mask and keeps its group.
void ucpShapeSetLayers(ucpShapeId shape, uint32_t categories, uint32_t mask);

void ucpCircleShapeSetRadius(ucpShapeId circle, float radius);
Vector2 ucpSegmentShapeGetA(ucpShapeId segment);
Vector2 ucpSegmentShapeGetB(ucpShapeId segment);
float ucpSegmentShapeGetRadius(ucpShapeId segment);
/// The points before a and after b in a chain of segments, so that nothing catches on the joints.
void ucpSegmentShapeSetNeighbors(ucpShapeId segment, Vector2 previous, Vector2 next);
/// The same by the direction from a to the point before it, or from b to the point after it.
void ucpSegmentShapeSetPrevNeighborTangent(ucpShapeId segment, Vector2 tangent);
void ucpSegmentShapeSetNextNeighborTangent(ucpShapeId segment, Vector2 tangent);
int ucpPolyShapeGetNumVerts(ucpShapeId polygon);
Vector2 ucpPolyShapeGetVert(ucpShapeId polygon, int index);

// --- Contacts ---

/// From now on contacts between shapes of the two types, in either order, are listed in these phases.
void ucpSpaceAddCollisionHandler(int typeA, int typeB, bool begin, bool persist, bool separate);
void ucpSpaceRemoveCollisionHandler(int typeA, int typeB);
void ucpClearCollisionLists();

/// The pairs that steps and removals listed since the lists were cleared. Each step's are ordered by
/// component indexes, then by the age of the shapes.
std::vector<ucpCollisionPair> ucpGetBeginCollisions();
std::vector<ucpCollisionPair> ucpGetPersistCollisions();
std::vector<ucpCollisionPair> ucpGetSeparateCollisions();

// --- Queries ---
// Those that fill an array write from its beginning and answer how many they found. When more qualify than
// fit, the nearest are kept; their order is free. Records beyond the answer stay as they were.

/// The distance from the point to the shape's edge.
float ucpShapePointQuery(ucpShapeId shape, Vector2 point, ucpPointQueryInfo& info);
/// The shapes whose edge is within `maxDistance` of the point, and those around it.
int ucpSpacePointQuery(Vector2 point, float maxDistance, const ucpShapeFilter& filter,
                       std::span<ucpPointQueryInfo> results);
/// The nearest shape, which may be a sensor: only the filter leaves out any. Without one `info` stays as it
/// was.
ucpShapeId ucpSpacePointQueryNearest(Vector2 point, float maxDistance, const ucpShapeFilter& filter,
                                     ucpPointQueryInfo& info);
/// The shapes that a segment with this radius touches.
int ucpSpaceSegmentQuery(Vector2 start, Vector2 end, float radius, const ucpShapeFilter& filter,
                         std::span<ucpSegmentQueryInfo> results);
/// The first shape along the segment, sensors too. Without one `info` stays as it was.
ucpShapeId ucpSpaceSegmentQueryFirst(Vector2 start, Vector2 end, float radius, const ucpShapeFilter& filter,
                                     ucpSegmentQueryInfo& info);
/// The shapes that overlap this one where its body is now, by its own filter. `distance` is that of the
/// deepest point, below 0.
int ucpSpaceShapeQuery(ucpShapeId shape, std::span<ucpPointQueryInfo> results);

// --- Constraints ---
// A new constraint works once it was added. Anchors and grooves are points on their own body.

ucpConstraintId ucpDampedRotarySpringNew(ucpBodyId a, ucpBodyId b, float restAngle, float stiffness,
                                         float damping);
ucpConstraintId ucpDampedSpringNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB,
                                   float restLength, float stiffness, float damping);
ucpConstraintId ucpGearJointNew(ucpBodyId a, ucpBodyId b, float phase, float ratio);
/// The groove lies on a, the anchor on b.
ucpConstraintId ucpGrooveJointNew(ucpBodyId a, ucpBodyId b, Vector2 grooveA, Vector2 grooveB,
                                  Vector2 anchorB);
ucpConstraintId ucpPinJointNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB);
/// The pivot is a point of the world.
ucpConstraintId ucpPivotJointNew(ucpBodyId a, ucpBodyId b, Vector2 pivot);
ucpConstraintId ucpPivotJointNew2(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB);
ucpConstraintId ucpRatchetJointNew(ucpBodyId a, ucpBodyId b, float phase, float ratchet);
ucpConstraintId ucpRotaryLimitJointNew(ucpBodyId a, ucpBodyId b, float min, float max);
ucpConstraintId ucpSimpleMotorNew(ucpBodyId a, ucpBodyId b, float rate);
ucpConstraintId ucpSlideJointNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB, float min,
                                 float max);

void ucpSpaceAddConstraint(ucpConstraintId constraint);
/// Takes the constraint out of the space; it may be added again.
void ucpSpaceRemoveConstraint(ucpConstraintId constraint);
/// Takes the constraint out of the space and destroys it.
void ucpRemoveConstraint(ucpConstraintId constraint);

void ucpConstraintSetMaxForce(ucpConstraintId constraint, float force);
void ucpConstraintSetErrorBias(ucpConstraintId constraint, float bias);
void ucpConstraintSetMaxBias(ucpConstraintId constraint, float bias);

void ucpDampedRotarySpringSetDamping(ucpConstraintId spring, float damping);
void ucpDampedRotarySpringSetRestAngle(ucpConstraintId spring, float angle);
void ucpDampedRotarySpringSetStiffness(ucpConstraintId spring, float stiffness);
Vector2 ucpDampedSpringGetAnchr1(ucpConstraintId spring);
Vector2 ucpDampedSpringGetAnchr2(ucpConstraintId spring);
void ucpDampedSpringSetDamping(ucpConstraintId spring, float damping);
void ucpDampedSpringSetRestLength(ucpConstraintId spring, float length);
void ucpDampedSpringSetStiffness(ucpConstraintId spring, float stiffness);
void ucpGearJointSetPhase(ucpConstraintId gear, float phase);
void ucpGearJointSetRatio(ucpConstraintId gear, float ratio);
Vector2 ucpGrooveJointGetAnchr2(ucpConstraintId groove);
Vector2 ucpGrooveJointGetGrooveA(ucpConstraintId groove);
Vector2 ucpGrooveJointGetGrooveB(ucpConstraintId groove);
void ucpGrooveJointSetAnchr2(ucpConstraintId groove, Vector2 anchor);
void ucpGrooveJointSetGrooveA(ucpConstraintId groove, Vector2 start);
void ucpGrooveJointSetGrooveB(ucpConstraintId groove, Vector2 end);
Vector2 ucpPinJointGetAnchr1(ucpConstraintId pin);
Vector2 ucpPinJointGetAnchr2(ucpConstraintId pin);
Vector2 ucpPivotJointGetAnchr1(ucpConstraintId pivot);
Vector2 ucpPivotJointGetAnchr2(ucpConstraintId pivot);
void ucpPivotJointSetAnchr1(ucpConstraintId pivot, Vector2 anchor);
void ucpPivotJointSetAnchr2(ucpConstraintId pivot, Vector2 anchor);
void ucpRatchetJointSetAngle(ucpConstraintId ratchet, float angle);
void ucpRatchetJointSetPhase(ucpConstraintId ratchet, float phase);
void ucpRatchetJointSetRatchet(ucpConstraintId ratchet, float step);
void ucpRotaryLimitJointSetMax(ucpConstraintId limit, float angle);
void ucpRotaryLimitJointSetMin(ucpConstraintId limit, float angle);
void ucpSimpleMotorSetRate(ucpConstraintId motor, float rate);
Vector2 ucpSlideJointGetAnchr1(ucpConstraintId slide);
Vector2 ucpSlideJointGetAnchr2(ucpConstraintId slide);
void ucpSlideJointSetMax(ucpConstraintId slide, float length);
void ucpSlideJointSetMin(ucpConstraintId slide, float length);

}  // namespace ChipmunkProWrapper
