/*
 * Sets up, steps and frees the one physics space in g_world, and holds the checks that the other
 * functions put their input through. A failed check reports and answers false or null, and the
 * caller then returns without doing anything. ucpSpaceStep first brings the library's space up to
 * date with what was queued, runs the step, and then copies the new places of the shapes into the
 * index that queries read.
 */
#include "native/World.h"

#include <cstdio>
#include <stdexcept>
#include <utility>

#include "base/Guard.h"
#include "base/Prefetch.h"

using namespace Native;
using namespace Chipmunk;

namespace Native {

// Reports the fault as an exception would be, but throws nothing, so the caller goes on and has to
// return by itself.
void Complain(const char* fault, Caller caller) {
    ReportCaught(caller.function_name(), std::invalid_argument(fault));
}

template <class Record>
Record* Find(RecordTable<Record>& table, ucpId<Record> id, Caller caller) {
    Record* record = table.Find(id);
    // An id that isn't empty but finds no record once had one; an empty id never did.
    if (!record)
        Complain(id ? "what it was called for has been removed" : "it was called for nothing", caller);
    return record;
}

BodyRecord* Find(ucpBodyId body, Caller caller) {
    return Find(g_world.bodies, body, caller);
}

ShapeRecord* Find(ucpShapeId shape, Caller caller) {
    return Find(g_world.shapes, shape, caller);
}

ConstraintRecord* Find(ucpConstraintId constraint, Caller caller) {
    return Find(g_world.constraints, constraint, caller);
}

bool HasSpace(Caller caller) {
    if (!g_world.space) Complain("there is no space", caller);
    return g_world.space;
}

bool IsFinite(std::initializer_list<float> values, Caller caller) {
    for (float value : values) {
        if (std::isfinite(value)) continue;
        Complain("a value is not finite", caller);
        return false;
    }
    return true;
}

bool IsInReach(std::initializer_list<float> values, Caller caller) {
    for (float value : values) {
        // Asked this way round, the test also refuses values that are not a number, since they
        // fail every comparison.
        if (std::abs(value) <= 1e7f) continue;
        Complain("a place or length is beyond all measure", caller);
        return false;
    }
    return true;
}

bool IsNotNegative(float value, Caller caller) {
    if (value >= 0) return true;
    Complain("a value is negative or not a number", caller);
    return false;
}

bool IsCollisionType(int type, Caller caller) {
    if (type >= 0 && type < Contacts::kTypes) return true;
    Complain("a collision type is not between 0 and 63", caller);
    return false;
}

namespace {

/// The step goes through all of this several times, in an order that the processor can't foresee.
void FetchWhatStepReads() {
    g_world.bodies.Visit([](uint32_t slot) { Prefetch(g_world.bodies[slot].body, sizeof(cpBody)); });
    g_world.shapes.Visit([](uint32_t slot) { Prefetch(g_world.shapes[slot].shape, sizeof(cpShape)); });
    const cpArray& contacts = *g_world.space->arbiters;
    for (int i = 0; i < contacts.num; ++i)
        Prefetch(contacts.arr[i], sizeof(cpArbiter));
}

/// Extreme masses and impulses give speeds that the library can't compute with: it would end the program. So
/// such bodies stop.
void StopRunawayBodies() {
    g_world.bodies.Visit([](uint32_t slot) {
        cpBody& body = *g_world.bodies[slot].body;
        // The linear parts are squared, so a body moving at 1e7 reaches the limit of 1e14; the
        // spin counts as it is.
        const cpFloat speed = cpvlengthsq(body.v) + cpvlengthsq(body.v_bias) + std::abs(body.w + body.w_bias);
        // A speed that is not a number fails this test too, so such a body is stopped as well.
        if (speed < 1e14) return;
        Complain("a body became faster than can be computed and was stopped");
        body.v = body.v_bias = cpvzero;
        body.w = body.w_bias = 0;
    });
}

/// Takes over where the step has put the shapes.
void UpdateIndex() {
    // This must come before Sort(), because UpdateEntry finds the entries by the places that
    // Sort() changes.
    for (const ShapeIndex::Entry& entry : g_world.index.Entries()) {
        if (!entry.isGone) UpdateEntry(g_world.shapes[entry.shape]);
    }
    g_world.index.Sort();
    for (int place = 0; place < static_cast<int>(g_world.index.Entries().size()); ++place) {
        const ShapeIndex::Entry& entry = g_world.index[place];
        ShapeRecord& shape = g_world.shapes[entry.shape];
        // The entries have new places now, and a record with an old one would change another
        // shape's entry.
        shape.place = place;
        shape.lastFilter = entry.filter;
    }
}

/// Debian's library prints with its first space that it was built to be debugged, as if the game were.
cpSpace* MakeSpace() {
    std::FILE* const nowhere = std::fopen("/dev/null", "w");
    // Without the null device the space is made all the same, message included.
    if (!nowhere) return cpSpaceNew();
    std::FILE* const output = std::exchange(stdout, nowhere);
    cpSpace* space = cpSpaceNew();
    // The real output must be back before the other is closed, else later prints would go to a
    // closed file.
    stdout = output;
    std::fclose(nowhere);
    return space;
}

}  // namespace

}  // namespace Native

namespace ChipmunkProWrapper {

void ucpInitialize() {
    if (g_world.space) return Complain("there is a space already");
    g_world.space = MakeSpace();
}

void ucpFree() {
    if (!g_world.space) return;
    // cpSpaceFree doesn't free what is in the space, so constraints and bodies go first. Resetting
    // g_world afterwards lets ucpInitialize make a new space.
    g_world.constraints.Visit(DestroyConstraint);
    g_world.bodies.Visit([](uint32_t slot) { ucpRemoveBody(g_world.bodies.IdOf(slot)); });
    cpSpaceFree(g_world.space);
    g_world = {};
}

int ucpGetTotalBodyCount() {
    return g_world.bodies.Count();
}

void ucpSpaceSetGravity(Vector2 gravity) {
    if (HasSpace() && IsFinite(gravity)) cpSpaceSetGravity(g_world.space, ToLibrary(gravity));
}

void ucpSpaceSetCollisionBias(float bias) {
    if (HasSpace() && IsNotNegative(bias)) cpSpaceSetCollisionBias(g_world.space, bias);
}

void ucpSpaceSetCollisionSlop(float slop) {
    if (HasSpace() && IsNotNegative(slop)) cpSpaceSetCollisionSlop(g_world.space, slop);
}

void ucpSpaceSetIterations(int iterations) {
    // Fewer than 1 is raised to 1 without a complaint.
    if (HasSpace()) cpSpaceSetIterations(g_world.space, std::max(iterations, 1));
}

void ucpSpaceSetIdleSpeedThreshold(float speed) {
    if (HasSpace() && IsNotNegative(speed)) cpSpaceSetIdleSpeedThreshold(g_world.space, speed);
}

void ucpSpaceSetSleepTimeThreshold(float seconds) {
    // With exactly 0 the library puts moving bodies to sleep too.
    if (HasSpace() && IsNotNegative(seconds))
        cpSpaceSetSleepTimeThreshold(g_world.space, std::max(seconds, 1e-6f));
}

void ucpSpaceStep(float dt) {
    // A step of no or negative time is skipped silently.
    if (!HasSpace() || !IsFinite({dt}) || dt <= 0) return;
    // The list is emptied before the loop, so each change is settled once.
    for (uint32_t shape : std::exchange(g_world.unsettledShapes, {}))
        SettleShape(shape);
    SettleConstraints();

    FetchWhatStepReads();
    g_world.contacts.BeforeStep();
    // Before the step this catches speeds set since the last one, and after it those that the
    // step's own impulses made.
    StopRunawayBodies();
    cpSpaceStep(g_world.space, dt);
    StopRunawayBodies();
    UpdateIndex();
    g_world.contacts.AfterStep();
}

}  // namespace ChipmunkProWrapper
