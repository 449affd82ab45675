/*
 * Keeps the rigid bodies of the one physics world and moves them during a step. Callers hold ids,
 * which are looked up for each call; an id that finds no record gets a neutral answer or changes
 * nothing. A record keeps what the library's body lacks or loses, such as scale, own gravity,
 * damping, and the mass to restore when a body turns dynamic again. The library calls the velocity
 * and position functions during a step, and these get back to the record through the slot number
 * in the body's user data. Code that writes a body's velocity directly has to wake it first.
 */
#include "base/Prefetch.h"
#include "native/BodyPrefetch.h"
#include "native/World.h"

using namespace Native;
using namespace Chipmunk;

namespace {

// The user data is the slot number itself, not a pointer to memory, and AddBody puts it there. No
// serial is checked, so this is for bodies that are still in the world.
BodyRecord& RecordOf(const cpBody* body) {
    return g_world.bodies[static_cast<uint32_t>(reinterpret_cast<uintptr_t>(body->userData))];
}

/// All others have an infinite mass.
bool IsDynamic(const cpBody* body) {
    return std::isfinite(body->m);
}

// The two functions that a step calls for each body. The library's own would test every value of the body
// several times, which takes a twelfth of the step.

void UpdateVelocity(cpBody* body, cpVect spaceGravity, cpFloat, cpFloat dt) {
    if (!IsDynamic(body)) return;
    BodyRecord& record = RecordOf(body);
    // Powers are costly, so they are kept until the step length differs or a damp setter resets it
    // to 0. A damp of 0.25 with a step of 0.5 leaves half the speed per step, and so a quarter
    // after a full second.
    if (record.stepLength != dt) {
        record.stepLength = dt;
        record.linearStepDamp = {std::pow(record.linearDamp.x, dt), std::pow(record.linearDamp.y, dt)};
        record.angularStepDamp = std::pow(record.angularDamp, dt);
    }
    const cpVect gravity = record.gravity ? ToLibrary(*record.gravity) : spaceGravity;
    // Damping applies only to the old velocity, not to what this step adds. A force of 10 on a
    // mass of 2 adds 5 per second.
    const cpVect gain = (gravity + body->f * body->m_inv) * dt;
    body->v = {body->v.x * record.linearStepDamp.x + gain.x, body->v.y * record.linearStepDamp.y + gain.y};
    body->w = body->w * record.angularStepDamp + body->t * body->i_inv * dt;
    // Forces and torque last for a single step and must be set again for the next.
    body->f = cpvzero;
    body->t = 0;
}

void UpdatePosition(cpBody* body, cpFloat dt) {
    // The game puts kinematic bodies where they belong; their speed only tells how hard they push.
    if (!IsDynamic(body)) return;
    // The bias velocities are the library's way to push overlapping bodies apart. They move the
    // body once and are cleared below, so they never become real speed.
    body->p = body->p + (body->v + body->v_bias) * dt;
    body->transform.tx = body->p.x;
    body->transform.ty = body->p.y;
    // Without a turn the rotation part of the transform still holds, and the sine and cosine are
    // saved. Both ways take the centre of gravity as the body's own origin.
    if (const cpFloat turn = (body->w + body->w_bias) * dt; turn != 0) {
        body->a += turn;
        const cpVect x = cpvforangle(body->a), y = cpvperp(x);
        body->transform = cpTransformNew(x.x, x.y, y.x, y.y, body->p.x, body->p.y);
    }
    body->v_bias = cpvzero;
    body->w_bias = 0;
}

// Mass and moment serve static and kinematic bodies too: the library makes theirs infinite, but
// the record keeps these for the day the body is made dynamic. The user data comes last because
// the slot is known only once the record is stored.
ucpBodyId AddBody(cpBodyType type, int componentIndex, float mass = 1, float moment = 1) {
    cpBody* body = cpBodyNew(mass, moment);
    cpBodySetType(body, type);
    cpBodySetVelocityUpdateFunc(body, UpdateVelocity);
    cpBodySetPositionUpdateFunc(body, UpdatePosition);
    cpSpaceAddBody(g_world.space, body);

    const ucpBodyId id =
        g_world.bodies.Add({.body = body, .componentIndex = componentIndex, .mass = mass, .moment = moment});
    cpBodySetUserData(body, reinterpret_cast<void*>(uintptr_t{id.slot}));
    return id;
}

/// Wakes the body and all that touches it or hangs on it. The library changes the type of a body without
/// that, and then finds sleeping and waking bodies joined, which ends the program.
void WakeAround(cpBody* body) {
    // This wakes only dynamic bodies, so for a static one the bodies resting on it are woken
    // separately; the null filter means all of them.
    cpBodyActivate(body);
    if (cpBodyGetType(body) == CP_BODY_TYPE_STATIC) cpBodyActivateStatic(body, nullptr);
    const auto wake = [](cpBody*, cpConstraint* constraint, void*) {
        cpBodyActivate(constraint->a);
        cpBodyActivate(constraint->b);
    };
    cpBodyEachConstraint(body, wake, nullptr);
}

// The library gives a body made dynamic a mass of its shapes' own, so the recorded mass and moment
// are put back after the change. Going the other way it makes them infinite and stops the body.
void SetType(BodyRecord& record, cpBodyType type) {
    if (cpBodyGetType(record.body) == type) return;
    WakeAround(record.body);
    cpBodySetType(record.body, type);
    for (uint32_t shape : record.shapes)
        g_world.shapes[shape].lastFilter = {};
    if (type != CP_BODY_TYPE_DYNAMIC) return;
    cpBodySetMass(record.body, record.mass);
    cpBodySetMoment(record.body, record.moment);
}

/// Wakes a body that changes. The library's way also visits all that the body touches, which is too much for
/// bodies that move anyway and are pushed every tick.
void Wake(cpBody* body) {
    // The idle time counts too: a body about to fall asleep must start counting afresh when it is
    // pushed.
    if (cpBodyIsSleeping(body) || body->sleeping.idleTime > 0) cpBodyActivate(body);
}

// Two opposite forces of 5 give a sum of 0 but lengths of 10, which tells a squeezed body from a
// free one.
struct Forces {
    cpVect sum{0, 0};
    cpFloat lengths = 0;
};

Forces ForcesOn(const BodyRecord& record) {
    const auto add = [](cpBody*, cpArbiter* contact, void* data) {
        // An impulse is force times time, so an impulse of 2 over a step of 0.5 was a force of 4.
        // The library gives it as seen from the body being visited.
        const cpVect force = cpArbiterTotalImpulse(contact) * (1 / cpSpaceGetCurrentTimeStep(g_world.space));
        Forces& forces = *static_cast<Forces*>(data);
        forces.sum = forces.sum + force;
        forces.lengths += cpvlength(force);
    };
    Forces forces;
    cpBodyEachArbiter(record.body, add, &forces);
    return forces;
}

}  // namespace

namespace ChipmunkProWrapper {

ucpBodyId ucpAddBody(float mass, float moment, int componentIndex) {
    // The moment may be infinite, for a body that never turns, so it isn't tested for being
    // finite. A mass of 0 or less, or a moment of 0, becomes 1.
    if (!HasSpace() || !IsFinite({mass}) || !IsNotNegative(moment)) return {};
    return AddBody(CP_BODY_TYPE_DYNAMIC, componentIndex, mass > 0 ? mass : 1, moment > 0 ? moment : 1);
}

ucpBodyId ucpAddKinematicBody(int componentIndex) {
    return HasSpace() ? AddBody(CP_BODY_TYPE_KINEMATIC, componentIndex) : ucpBodyId();
}

ucpBodyId ucpAddStaticBody(int componentIndex) {
    return HasSpace() ? AddBody(CP_BODY_TYPE_STATIC, componentIndex) : ucpBodyId();
}

void ucpRemoveBody(ucpBodyId body) {
    BodyRecord* record = Find(body);
    if (!record) return;
    // Constraints and shapes point to the body, so they go before it is freed. The record goes
    // last, since removing the shapes looks it up again by id.
    g_world.constraints.Visit([&](uint32_t slot) {
        const cpConstraint* constraint = g_world.constraints[slot].constraint;
        if (constraint->a == record->body || constraint->b == record->body) DestroyConstraint(slot);
    });
    ucpBodyRemoveShapes(body);
    cpSpaceRemoveBody(g_world.space, record->body);
    cpBodyFree(record->body);
    g_world.bodies.Remove(body.slot);
}

void ucpBodyRemoveShapes(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    // Ends because DestroyShape takes the shape off this list; a loop over the list itself would
    // be disturbed by that.
    while (record && !record->shapes.empty())
        DestroyShape(record->shapes.back());
}

ucpBodyType ucpBodyGetType(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    // The cast relies on both enums having the same order: dynamic, kinematic, static.
    return record ? static_cast<ucpBodyType>(cpBodyGetType(record->body)) : ucpBodyType::STATIC;
}

void ucpBodySetType(ucpBodyId body, ucpBodyType type) {
    if (BodyRecord* record = Find(body)) SetType(*record, static_cast<cpBodyType>(type));
}

// The body never leaves the library's space. As a kinematic one it ignores forces and gravity,
// while its mass and moment wait in the record.
void ucpSpaceRemoveBody(ucpBodyId body) {
    BodyRecord* record = Find(body);
    if (record && cpBodyGetType(record->body) == CP_BODY_TYPE_DYNAMIC)
        SetType(*record, CP_BODY_TYPE_KINEMATIC);
}

void ucpSpaceAddBody(ucpBodyId body) {
    if (BodyRecord* record = Find(body)) SetType(*record, CP_BODY_TYPE_DYNAMIC);
}

Vector2 ucpBodyGetPos(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? FromLibrary(record->body->p) : Vector2(0);
}

void ucpBodySetPos(ucpBodyId body, Vector2 position) {
    BodyRecord* record = Find(body);
    if (record && IsInReach(position)) cpBodySetPosition(record->body, ToLibrary(position));
}

float ucpBodyGetAngle(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? static_cast<float>(record->body->a) : 0;
}

void ucpBodySetAngle(ucpBodyId body, float angle) {
    BodyRecord* record = Find(body);
    if (record && IsFinite({angle})) cpBodySetAngle(record->body, angle);
}

float ucpBodyGetScale(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? record->scale : 1;
}

void ucpBodySetScale(ucpBodyId body, float scale) {
    BodyRecord* record = Find(body);
    // An unchanged scale returns early, which spares rebuilding all the shapes.
    if (!record || !IsInReach({scale}) || record->scale == scale) return;
    record->scale = scale;
    for (uint32_t shape : record->shapes)
        ApplyGeometry(g_world.shapes[shape]);
}

void ucpSpaceReindexShapesForBody(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    if (!record) return;
    // Shapes are found through two indexes, the library's and the world's own, and both must learn
    // the new place.
    cpSpaceReindexShapesForBody(g_world.space, record->body);
    for (uint32_t slot : record->shapes) {
        ShapeRecord& shape = g_world.shapes[slot];
        // A negative place marks a shape without an entry in the world's index.
        if (shape.place < 0) continue;
        // The entry may end up elsewhere when it moves, so the new place has to be kept.
        shape.place = g_world.index.Move(shape.place);
        shape.lastFilter = {};
        UpdateEntry(shape);
    }
}

void ucpBodyUpdatePosition(ucpBodyId body, float dt) {
    const BodyRecord* record = Find(body);
    // Velocity stays as it is, but pending bias velocities are used up. A negative time moves the
    // body back.
    if (record && IsFinite({dt})) UpdatePosition(record->body, dt);
}

Vector2 ucpBodyLocal2World(ucpBodyId body, Vector2 point) {
    const BodyRecord* record = Find(body);
    // Only rotation and position count here; the body's scale is not applied.
    return record ? FromLibrary(cpBodyLocalToWorld(record->body, ToLibrary(point))) : point;
}

Vector2 ucpBodyWorld2Local(ucpBodyId body, Vector2 point) {
    const BodyRecord* record = Find(body);
    return record ? FromLibrary(cpBodyWorldToLocal(record->body, ToLibrary(point))) : point;
}

Vector2 ucpBodyGetVel(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? FromLibrary(record->body->v) : Vector2(0);
}

void ucpBodySetVel(ucpBodyId body, Vector2 velocity) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite(velocity)) return;
    Wake(record->body);
    record->body->v = ToLibrary(velocity);
}

void ucpBodySetAngVel(ucpBodyId body, float velocity) {
    BodyRecord* record = Find(body);
    if (record && IsFinite({velocity})) cpBodySetAngularVelocity(record->body, velocity);
}

void ucpBodyApplyImpulseAtWorldPoint(ucpBodyId body, Vector2 impulse, Vector2 point) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite(impulse) || !IsFinite(point)) return;
    Wake(record->body);
    // The inverse mass and moment of static and kinematic bodies are 0, so these stay unaffected.
    // An impulse of (0, 2) at an arm of (3, 0) has a cross product of 6, which adds 0.5 to the
    // spin at a moment of 12.
    cpBody& target = *record->body;
    const cpVect j = ToLibrary(impulse), arm = ToLibrary(point) - target.p;
    target.v = target.v + j * target.m_inv;
    target.w += target.i_inv * cpvcross(arm, j);
}

float ucpBodyGetMass(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    // Read from the record, as the library's own value is infinite while the body isn't dynamic.
    return record ? record->mass : 0;
}

void ucpBodySetMass(ucpBodyId body, float mass) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite({mass}) || !IsNotNegative(mass)) return;
    // A mass given while the body is static or kinematic is dropped, not stored for later.
    if (mass == 0 || cpBodyGetType(record->body) != CP_BODY_TYPE_DYNAMIC) return;
    record->mass = mass;
    cpBodySetMass(record->body, mass);
}

float ucpBodyGetMoment(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? record->moment : 0;
}

void ucpBodySetMoment(ucpBodyId body, float moment) {
    BodyRecord* record = Find(body);
    // Infinity passes on purpose: its inverse is 0, so no torque turns the body.
    if (!record || !IsNotNegative(moment)) return;
    if (moment == 0 || cpBodyGetType(record->body) != CP_BODY_TYPE_DYNAMIC) return;
    record->moment = moment;
    cpBodySetMoment(record->body, moment);
}

void ucpBodySetForce(ucpBodyId body, Vector2 force) {
    BodyRecord* record = Find(body);
    if (record && IsFinite(force)) cpBodySetForce(record->body, ToLibrary(force));
}

void ucpBodySetTorque(ucpBodyId body, float torque) {
    BodyRecord* record = Find(body);
    if (record && IsFinite({torque})) cpBodySetTorque(record->body, torque);
}

void ucpBodyResetForces(ucpBodyId body) {
    ucpBodySetForce(body, Vector2(0));
    ucpBodySetTorque(body, 0);
}

Vector2 ucpBodyGetGravity(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    if (!record) return Vector2(0);
    return record->gravity ? *record->gravity : FromLibrary(cpSpaceGetGravity(g_world.space));
}

void ucpBodySetGravity(ucpBodyId body, Vector2 gravity) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite(gravity)) return;
    Wake(record->body);
    // Once set, a gravity of zero makes the body weightless; it doesn't bring back the space's
    // gravity.
    record->gravity = gravity;
}

void ucpBodySetLinearDamp(ucpBodyId body, Vector2 damp) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite(damp) || !IsNotNegative(damp.x) || !IsNotNegative(damp.y)) return;
    record->linearDamp = damp;
    // Makes the next step work out its damping powers anew, as its length won't match 0.
    record->stepLength = 0;
}

void ucpBodySetAngularDamp(ucpBodyId body, float damp) {
    BodyRecord* record = Find(body);
    if (!record || !IsFinite({damp}) || !IsNotNegative(damp)) return;
    record->angularDamp = damp;
    record->stepLength = 0;
}

bool ucpBodyIsSleeping(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record && cpBodyIsSleeping(record->body);
}

ucpBodyPlace ucpBodyGetPlace(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    if (!record) return {};
    const cpBody& is = *record->body;
    return {FromLibrary(is.p), static_cast<float>(is.a), record->scale,
            static_cast<ucpBodyType>(cpBodyGetType(record->body)), cpBodyIsSleeping(record->body) != 0};
}

void ucpBodyPrefetch(ucpBodyId body) {
    // Finding the record already reads it; only the library's body is fetched ahead.
    if (const BodyRecord* record = Find(body)) Prefetch(record->body, sizeof(cpBody));
}

Vector2 ucpBodyGetForceVectorSum(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? FromLibrary(ForcesOn(*record).sum) : Vector2(0);
}

float ucpBodyGetForceMagnitudeSum(ucpBodyId body) {
    const BodyRecord* record = Find(body);
    return record ? static_cast<float>(ForcesOn(*record).lengths) : 0;
}

}  // namespace ChipmunkProWrapper
