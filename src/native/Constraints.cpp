/*
 * Creates, tunes and destroys the Chipmunk constraints that callers name by id. Creation passes
 * through NewConstraint, and later changes pass through Set, Get or SetLimit, which check the id
 * and the values before the library sees them. Adding a constraint to the space or taking it out
 * merely changes a flag in its record. SettleConstraints later compares that flag, and what
 * CanWork says of the bodies, with the library's own state and moves constraints in or out. Until
 * it has run, the space doesn't follow a changed flag. Destruction is the exception: it takes
 * effect at once.
 */
#include "native/World.h"

using namespace Native;
using namespace Chipmunk;

namespace Native {

namespace {

// These kinds act on angles and never push a body along, so CanWork asks about moments of inertia
// for them and not about masses. A body with mass 1 and an infinite moment can hang on a pivot but
// can't be driven by a motor against a static body.
bool TurnsOnly(const cpConstraint* constraint) {
    return cpConstraintIsDampedRotarySpring(constraint) || cpConstraintIsGearJoint(constraint) ||
           cpConstraintIsRatchetJoint(constraint) || cpConstraintIsRotaryLimitJoint(constraint) ||
           cpConstraintIsSimpleMotor(constraint);
}

/// Whether a joint that holds two anchors together can be solved: beside a long way to an anchor on a body
/// that turns easily, rounding loses the masses.
bool CanHold(const cpConstraint* constraint, cpVect anchorA, cpVect anchorB) {
    // The inverses are 0 for a body that can't be moved or turned, so such a body adds nothing to
    // either sum.
    const cpBody &a = *constraint->a, &b = *constraint->b;
    // A push at an anchor turns its body the more, the farther out the anchor is: the effect grows
    // with the square of the distance.
    const cpFloat turning = a.i_inv * cpvlengthsq(anchorA) + b.i_inv * cpvlengthsq(anchorB);
    // With one body static and the other having both inverses at 1, an anchor 1000 away gives 1 >
    // 0.000001 and holds. At 2000000 away turning is 4e12, the right side is 4, and the joint is
    // refused. Two immovable bodies give 0 > 0, which is refused too, so the comparison must stay
    // strict.
    return a.m_inv + b.m_inv > 1e-12 * turning;
}

/// The library ends the program over a constraint that it can't solve, such as one between bodies that don't
/// move.
bool CanWork(const cpConstraint* constraint) {
    const cpBody &a = *constraint->a, &b = *constraint->b;
    // Must come before the tests on mass: bodies may have mass to move and yet no way to turn,
    // which leaves these kinds nothing to act on.
    if (TurnsOnly(constraint)) return a.i_inv + b.i_inv > 0;
    // The cast below is valid only after this test, as the anchors lie in the pivot joint's own
    // struct.
    if (cpConstraintIsPivotJoint(constraint)) {
        const auto& joint = *reinterpret_cast<const cpPivotJoint*>(constraint);
        return CanHold(constraint, joint.anchorA, joint.anchorB);
    }
    if (cpConstraintIsGrooveJoint(constraint)) {
        const auto& joint = *reinterpret_cast<const cpGrooveJoint*>(constraint);
        // The held point slides along the groove, and its distance from the body's origin is
        // greatest at one of the ends. If both ends can hold, so can the points between them.
        return CanHold(constraint, joint.grv_a, joint.anchorB) &&
               CanHold(constraint, joint.grv_b, joint.anchorB);
    }
    // Pin joints, slide joints and damped springs act along the line between two anchors, for
    // which one body with a finite mass is enough.
    return a.m_inv + b.m_inv > 0;
}

}  // namespace

// Works from the present state alone, so it may be called again at no harm, and a constraint whose
// body becomes immovable leaves the space but returns once the body can move again. It must not
// run during a step, when the library refuses to add or remove constraints.
void SettleConstraints() {
    g_world.constraints.Visit([](uint32_t slot) {
        const ConstraintRecord& record = g_world.constraints[slot];
        // The library's own pointer tells whether the constraint is in the space, so there is no
        // second record of it that could disagree.
        const bool isIn = record.constraint->space, belongsIn = record.isAdded && CanWork(record.constraint);
        // Only differences lead to a call, because the library stops the program over adding a
        // constraint twice or removing one that isn't there.
        if (belongsIn && !isIn) cpSpaceAddConstraint(g_world.space, record.constraint);
        if (!belongsIn && isIn) cpSpaceRemoveConstraint(g_world.space, record.constraint);
    });
}

// The slot must be in use; it isn't checked here.
void DestroyConstraint(uint32_t slot) {
    cpConstraint* constraint = g_world.constraints[slot].constraint;
    // Must precede the freeing, or the space and both bodies would keep pointers to freed memory.
    // A constraint that was never settled into the space has none to leave.
    if (constraint->space) cpSpaceRemoveConstraint(g_world.space, constraint);
    cpConstraintFree(constraint);
    g_world.constraints.Remove(slot);
}

}  // namespace Native

namespace {

// Runs all checks before it calls create, so a refusal allocates nothing in the library and
// returns a default id. The callers' lambdas capture by reference, which holds because create is
// called before this returns and isn't kept.
template <class Create>
ucpConstraintId NewConstraint(ucpBodyId a, ucpBodyId b, std::initializer_list<float> values, Create create,
                              Caller caller = Caller::current()) {
    const BodyRecord *bodyA = Find(a, caller), *bodyB = Find(b, caller);
    if (!bodyA || !bodyB || !IsFinite(values, caller)) return {};
    // Compares the records, not the ids; both pointers are known to be set here.
    if (bodyA == bodyB) {
        Complain("a constraint needs two bodies", caller);
        return {};
    }
    return g_world.constraints.Add({create(bodyA->body, bodyB->body)});
}

using IsOfKind = cpBool (*)(const cpConstraint*);

/// The library's constraint if it is of this kind, or none after a complaint.
cpConstraint* Find(ucpConstraintId constraint, IsOfKind isOfKind, Caller caller) {
    const ConstraintRecord* record = Find(constraint, caller);
    // Without a record the kind isn't tested and no second complaint follows. The complaint below
    // is for a constraint that exists but is, say, a gear joint passed to a pin joint's getter.
    // The library would end the program over that.
    if (!record || isOfKind(record->constraint)) return record ? record->constraint : nullptr;
    Complain("the constraint is of another kind", caller);
    return nullptr;
}

void Set(ucpConstraintId constraint, IsOfKind isOfKind, void (*set)(cpConstraint*, cpFloat), float value,
         Caller caller = Caller::current()) {
    // The kind is checked first, so a wrong constraint with a bad value draws the complaint about
    // the constraint. Either way the old setting stays.
    cpConstraint* found = Find(constraint, isOfKind, caller);
    if (found && IsFinite({value}, caller)) set(found, value);
}

void Set(ucpConstraintId constraint, IsOfKind isOfKind, void (*set)(cpConstraint*, cpVect), Vector2 value,
         Caller caller = Caller::current()) {
    cpConstraint* found = Find(constraint, isOfKind, caller);
    if (found && IsFinite(value, caller)) set(found, ToLibrary(value));
}

// A refused call gives the zero vector, which callers can't tell from an anchor at the body's
// origin.
Vector2 Get(ucpConstraintId constraint, IsOfKind isOfKind, cpVect (*get)(const cpConstraint*),
            Caller caller = Caller::current()) {
    const cpConstraint* found = Find(constraint, isOfKind, caller);
    return found ? FromLibrary(get(found)) : Vector2(0);
}

/// Limits may be infinite.
void SetLimit(ucpConstraintId constraint, void (*set)(cpConstraint*, cpFloat), float value,
              Caller caller = Caller::current()) {
    // Force and bias limits belong to constraints of every kind, so no kind is asked for. The
    // library stops the program over a negative one.
    const ConstraintRecord* record = Find(constraint, caller);
    if (record && IsNotNegative(value, caller)) set(record->constraint, value);
}

}  // namespace

namespace ChipmunkProWrapper {

ucpConstraintId ucpDampedRotarySpringNew(ucpBodyId a, ucpBodyId b, float restAngle, float stiffness,
                                         float damping) {
    return NewConstraint(a, b, {restAngle, stiffness, damping}, [&](cpBody* bodyA, cpBody* bodyB) {
        return cpDampedRotarySpringNew(bodyA, bodyB, restAngle, stiffness, damping);
    });
}

ucpConstraintId ucpDampedSpringNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB,
                                   float restLength, float stiffness, float damping) {
    return NewConstraint(a, b, {anchorA.x, anchorA.y, anchorB.x, anchorB.y, restLength, stiffness, damping},
                         [&](cpBody* bodyA, cpBody* bodyB) {
                             return cpDampedSpringNew(bodyA, bodyB, ToLibrary(anchorA), ToLibrary(anchorB),
                                                      restLength, stiffness, damping);
                         });
}

ucpConstraintId ucpGearJointNew(ucpBodyId a, ucpBodyId b, float phase, float ratio) {
    // The reciprocal is checked along with the ratio because the library divides by it. A ratio of
    // 2 gives 0.5 and passes; 0 gives infinity and is refused, as is 1e-39, whose reciprocal is
    // too large for a float.
    return NewConstraint(a, b, {phase, ratio, 1 / ratio}, [&](cpBody* bodyA, cpBody* bodyB) {
        return cpGearJointNew(bodyA, bodyB, phase, ratio);
    });
}

ucpConstraintId ucpGrooveJointNew(ucpBodyId a, ucpBodyId b, Vector2 grooveA, Vector2 grooveB,
                                  Vector2 anchorB) {
    // The groove's ends are in the coordinates of body a, the anchor in those of body b.
    return NewConstraint(a, b, {grooveA.x, grooveA.y, grooveB.x, grooveB.y, anchorB.x, anchorB.y},
                         [&](cpBody* bodyA, cpBody* bodyB) {
                             return cpGrooveJointNew(bodyA, bodyB, ToLibrary(grooveA), ToLibrary(grooveB),
                                                     ToLibrary(anchorB));
                         });
}

ucpConstraintId ucpPinJointNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB) {
    // No length is passed: the library takes the distance between the anchors at this moment, so
    // the bodies must already be in place.
    return NewConstraint(a, b, {anchorA.x, anchorA.y, anchorB.x, anchorB.y},
                         [&](cpBody* bodyA, cpBody* bodyB) {
                             return cpPinJointNew(bodyA, bodyB, ToLibrary(anchorA), ToLibrary(anchorB));
                         });
}

ucpConstraintId ucpPivotJointNew(ucpBodyId a, ucpBodyId b, Vector2 pivot) {
    // The pivot is a point in the world, which the library turns into an anchor on each body where
    // it is now. With unturned bodies at (1, 0) and (4, 0), a pivot at (2, 0) becomes the anchors
    // (1, 0) and (-2, 0).
    return NewConstraint(a, b, {pivot.x, pivot.y}, [&](cpBody* bodyA, cpBody* bodyB) {
        return cpPivotJointNew(bodyA, bodyB, ToLibrary(pivot));
    });
}

ucpConstraintId ucpPivotJointNew2(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB) {
    // Unlike the single pivot, these anchors are relative to their bodies and needn't coincide
    // yet; the joint then pulls them together.
    return NewConstraint(a, b, {anchorA.x, anchorA.y, anchorB.x, anchorB.y},
                         [&](cpBody* bodyA, cpBody* bodyB) {
                             return cpPivotJointNew2(bodyA, bodyB, ToLibrary(anchorA), ToLibrary(anchorB));
                         });
}

ucpConstraintId ucpRatchetJointNew(ucpBodyId a, ucpBodyId b, float phase, float ratchet) {
    // The library divides angles by the ratchet's step, so a step of 0 is refused through its
    // infinite reciprocal.
    return NewConstraint(a, b, {phase, ratchet, 1 / ratchet}, [&](cpBody* bodyA, cpBody* bodyB) {
        return cpRatchetJointNew(bodyA, bodyB, phase, ratchet);
    });
}

ucpConstraintId ucpRotaryLimitJointNew(ucpBodyId a, ucpBodyId b, float min, float max) {
    // Both ends must be finite, so an infinite angle can't be used to leave one side open.
    return NewConstraint(a, b, {min, max}, [&](cpBody* bodyA, cpBody* bodyB) {
        return cpRotaryLimitJointNew(bodyA, bodyB, min, max);
    });
}

ucpConstraintId ucpSimpleMotorNew(ucpBodyId a, ucpBodyId b, float rate) {
    return NewConstraint(a, b, {rate},
                         [&](cpBody* bodyA, cpBody* bodyB) { return cpSimpleMotorNew(bodyA, bodyB, rate); });
}

ucpConstraintId ucpSlideJointNew(ucpBodyId a, ucpBodyId b, Vector2 anchorA, Vector2 anchorB, float min,
                                 float max) {
    return NewConstraint(
        a, b, {anchorA.x, anchorA.y, anchorB.x, anchorB.y, min, max}, [&](cpBody* bodyA, cpBody* bodyB) {
            return cpSlideJointNew(bodyA, bodyB, ToLibrary(anchorA), ToLibrary(anchorB), min, max);
        });
}

int ucpGetTotalConstraintCount() {
    return g_world.constraints.Count();
}

// Doesn't touch the space, so adding and removing before the next SettleConstraints cancel out.
void ucpSpaceAddConstraint(ucpConstraintId constraint) {
    if (ConstraintRecord* record = Find(constraint)) record->isAdded = true;
}

void ucpSpaceRemoveConstraint(ucpConstraintId constraint) {
    if (ConstraintRecord* record = Find(constraint)) record->isAdded = false;
}

// Frees the constraint for good, whereas ucpSpaceRemoveConstraint leaves it ready to be added
// again. The id is checked here because DestroyConstraint trusts the slot.
void ucpRemoveConstraint(ucpConstraintId constraint) {
    if (Find(constraint)) DestroyConstraint(constraint.slot);
}

void ucpConstraintSetMaxForce(ucpConstraintId constraint, float force) {
    SetLimit(constraint, cpConstraintSetMaxForce, force);
}

// The bias is the share of the joint's error that is left after a second, so a smaller one
// corrects faster: 0.25 leaves half of the error after half a second.
void ucpConstraintSetErrorBias(ucpConstraintId constraint, float bias) {
    SetLimit(constraint, cpConstraintSetErrorBias, bias);
}

void ucpConstraintSetMaxBias(ucpConstraintId constraint, float bias) {
    SetLimit(constraint, cpConstraintSetMaxBias, bias);
}

void ucpDampedRotarySpringSetDamping(ucpConstraintId spring, float damping) {
    Set(spring, cpConstraintIsDampedRotarySpring, cpDampedRotarySpringSetDamping, damping);
}

void ucpDampedRotarySpringSetRestAngle(ucpConstraintId spring, float angle) {
    Set(spring, cpConstraintIsDampedRotarySpring, cpDampedRotarySpringSetRestAngle, angle);
}

void ucpDampedRotarySpringSetStiffness(ucpConstraintId spring, float stiffness) {
    Set(spring, cpConstraintIsDampedRotarySpring, cpDampedRotarySpringSetStiffness, stiffness);
}

Vector2 ucpDampedSpringGetAnchr1(ucpConstraintId spring) {
    return Get(spring, cpConstraintIsDampedSpring, cpDampedSpringGetAnchorA);
}

Vector2 ucpDampedSpringGetAnchr2(ucpConstraintId spring) {
    return Get(spring, cpConstraintIsDampedSpring, cpDampedSpringGetAnchorB);
}

void ucpDampedSpringSetDamping(ucpConstraintId spring, float damping) {
    Set(spring, cpConstraintIsDampedSpring, cpDampedSpringSetDamping, damping);
}

void ucpDampedSpringSetRestLength(ucpConstraintId spring, float length) {
    Set(spring, cpConstraintIsDampedSpring, cpDampedSpringSetRestLength, length);
}

void ucpDampedSpringSetStiffness(ucpConstraintId spring, float stiffness) {
    Set(spring, cpConstraintIsDampedSpring, cpDampedSpringSetStiffness, stiffness);
}

void ucpGearJointSetPhase(ucpConstraintId gear, float phase) {
    Set(gear, cpConstraintIsGearJoint, cpGearJointSetPhase, phase);
}

void ucpGearJointSetRatio(ucpConstraintId gear, float ratio) {
    // An infinite ratio passes this test, as its reciprocal is 0, but Set then refuses the ratio
    // itself.
    if (IsFinite({1 / ratio})) Set(gear, cpConstraintIsGearJoint, cpGearJointSetRatio, ratio);
}

Vector2 ucpGrooveJointGetAnchr2(ucpConstraintId groove) {
    return Get(groove, cpConstraintIsGrooveJoint, cpGrooveJointGetAnchorB);
}

Vector2 ucpGrooveJointGetGrooveA(ucpConstraintId groove) {
    return Get(groove, cpConstraintIsGrooveJoint, cpGrooveJointGetGrooveA);
}

Vector2 ucpGrooveJointGetGrooveB(ucpConstraintId groove) {
    return Get(groove, cpConstraintIsGrooveJoint, cpGrooveJointGetGrooveB);
}

void ucpGrooveJointSetAnchr2(ucpConstraintId groove, Vector2 anchor) {
    Set(groove, cpConstraintIsGrooveJoint, cpGrooveJointSetAnchorB, anchor);
}

// Moving an end can change what CanHold says, in which case the next SettleConstraints takes the
// joint out of the space or puts it back. The same goes for the anchors of groove and pivot
// joints.
void ucpGrooveJointSetGrooveA(ucpConstraintId groove, Vector2 start) {
    Set(groove, cpConstraintIsGrooveJoint, cpGrooveJointSetGrooveA, start);
}

void ucpGrooveJointSetGrooveB(ucpConstraintId groove, Vector2 end) {
    Set(groove, cpConstraintIsGrooveJoint, cpGrooveJointSetGrooveB, end);
}

Vector2 ucpPinJointGetAnchr1(ucpConstraintId pin) {
    return Get(pin, cpConstraintIsPinJoint, cpPinJointGetAnchorA);
}

Vector2 ucpPinJointGetAnchr2(ucpConstraintId pin) {
    return Get(pin, cpConstraintIsPinJoint, cpPinJointGetAnchorB);
}

Vector2 ucpPivotJointGetAnchr1(ucpConstraintId pivot) {
    return Get(pivot, cpConstraintIsPivotJoint, cpPivotJointGetAnchorA);
}

Vector2 ucpPivotJointGetAnchr2(ucpConstraintId pivot) {
    return Get(pivot, cpConstraintIsPivotJoint, cpPivotJointGetAnchorB);
}

void ucpPivotJointSetAnchr1(ucpConstraintId pivot, Vector2 anchor) {
    Set(pivot, cpConstraintIsPivotJoint, cpPivotJointSetAnchorA, anchor);
}

void ucpPivotJointSetAnchr2(ucpConstraintId pivot, Vector2 anchor) {
    Set(pivot, cpConstraintIsPivotJoint, cpPivotJointSetAnchorB, anchor);
}

void ucpRatchetJointSetAngle(ucpConstraintId ratchet, float angle) {
    Set(ratchet, cpConstraintIsRatchetJoint, cpRatchetJointSetAngle, angle);
}

void ucpRatchetJointSetPhase(ucpConstraintId ratchet, float phase) {
    Set(ratchet, cpConstraintIsRatchetJoint, cpRatchetJointSetPhase, phase);
}

void ucpRatchetJointSetRatchet(ucpConstraintId ratchet, float step) {
    // Guards the library's division by the step, as at creation; Set checks the step itself.
    if (IsFinite({1 / step})) Set(ratchet, cpConstraintIsRatchetJoint, cpRatchetJointSetRatchet, step);
}

void ucpRotaryLimitJointSetMax(ucpConstraintId limit, float angle) {
    Set(limit, cpConstraintIsRotaryLimitJoint, cpRotaryLimitJointSetMax, angle);
}

void ucpRotaryLimitJointSetMin(ucpConstraintId limit, float angle) {
    Set(limit, cpConstraintIsRotaryLimitJoint, cpRotaryLimitJointSetMin, angle);
}

void ucpSimpleMotorSetRate(ucpConstraintId motor, float rate) {
    Set(motor, cpConstraintIsSimpleMotor, cpSimpleMotorSetRate, rate);
}

Vector2 ucpSlideJointGetAnchr1(ucpConstraintId slide) {
    return Get(slide, cpConstraintIsSlideJoint, cpSlideJointGetAnchorA);
}

Vector2 ucpSlideJointGetAnchr2(ucpConstraintId slide) {
    return Get(slide, cpConstraintIsSlideJoint, cpSlideJointGetAnchorB);
}

void ucpSlideJointSetMax(ucpConstraintId slide, float length) {
    Set(slide, cpConstraintIsSlideJoint, cpSlideJointSetMax, length);
}

void ucpSlideJointSetMin(ucpConstraintId slide, float length) {
    Set(slide, cpConstraintIsSlideJoint, cpSlideJointSetMin, length);
}

}  // namespace ChipmunkProWrapper
