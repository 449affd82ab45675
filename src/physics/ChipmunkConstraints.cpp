/*
 * Ties pairs of bodies together with joints and springs, and takes the ties away again. Each way
 * to make one ends in Add, which puts the native constraint into the space, notes it with both
 * bodies in the registry and attaches the component to an entity. The forms that take transforms
 * first turn them into points on the bodies, or into the entity to attach to. Removals here end in
 * RemoveConstraint, whether they start from the component or from one of its bodies.
 */
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "physics/Registry.h"

using namespace ChipmunkProWrapper;
using namespace Physics;

void ChipmunkConstraintC::RemoveFromSystem(bool) {
    ChipmunkProS::RemoveConstraint(this);
}

void ChipmunkConstraintC::OnEntityActivity(const ActivitySwitch& how) {
    // Switched off, the constraint leaves the space, but the component keeps its id so that the
    // same one can be put back. A switch that leaves physics alone changes nothing here.
    if (how.physics) (how.active ? ucpSpaceAddConstraint : ucpSpaceRemoveConstraint)(constraint);
}

namespace {

ChipmunkConstraintC* Add(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b, ucpConstraintId constraint) {
    ucpSpaceAddConstraint(constraint);
    ChipmunkConstraintC* component = All().constraints.AddItem();
    component->constraint = constraint;
    component->bodyA = a;
    component->bodyB = b;
    EntityManager::AddComponentToEntity(entity, component);
    return component;
}

/// Hangs an anchor under a body and answers where on the body it is.
Vector2 HangUnder(const ChipmunkBodyC* body, TransformC* anchor) {
    // Once the anchor hangs under the body, its local position is the point that the native joint
    // needs: under an unturned, unscaled body at (10, 5), an anchor at (12, 5) gives (2, 0). This
    // goes by the body's transform, so a body that was moved after the last Update gives a point
    // that is off by that move.
    TransformS::ParentComponentWithoutPositionChange(anchor, body->TC);
    return Vector2(anchor->transform->LocalPosition());
}

/// For an anchor that only shows where a joint is. Answers the entity that the joint belongs to.
Entity* HangOnly(const ChipmunkBodyC* body, TransformC* anchor) {
    // The point is dropped, since the joints that come here act on angles, or take a place in the
    // world as AddPivotJoint does.
    if (!anchor->parent) HangUnder(body, anchor);
    return anchor->p_entity;
}

}  // namespace

ChipmunkConstraintC* ChipmunkProS::AddDampedRotarySpring(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                         float restAngle, float stiffness, float damping) {
    // restAngle goes on as it is: in radians, like the angles that AddBody sets, not in degrees
    // like those of a transform.
    return Add(entity, a, b, ucpDampedRotarySpringNew(a->body, b->body, restAngle, stiffness, damping));
}

ChipmunkConstraintC* ChipmunkProS::AddDampedRotarySpring(ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                         TransformC* anchor, float restAngle, float stiffness,
                                                         float damping) {
    return AddDampedRotarySpring(HangOnly(a, anchor), a, b, restAngle, stiffness, damping);
}

ChipmunkConstraintC* ChipmunkProS::AddDampedSpring(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                   Vector2 anchor1, Vector2 anchor2, float restLength,
                                                   float stiffness, float damping) {
    return Add(entity, a, b,
               ucpDampedSpringNew(a->body, b->body, anchor1, anchor2, restLength, stiffness, damping));
}

ChipmunkConstraintC* ChipmunkProS::AddDampedSpring(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                                   TransformC* anchor2, float restLength, float stiffness,
                                                   float damping) {
    const Vector2 onA = HangUnder(a, anchor1), onB = HangUnder(b, anchor2);
    return AddDampedSpring(anchor1->p_entity, a, b, onA, onB, restLength, stiffness, damping);
}

ChipmunkConstraintC* ChipmunkProS::AddGearJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                float phase, float ratio) {
    // Chipmunk holds b's angle times ratio, less a's angle, at phase: with ratio 2 and phase 0, b
    // at 0.5 goes with a at 1.
    return Add(entity, a, b, ucpGearJointNew(a->body, b->body, phase, ratio));
}

ChipmunkConstraintC* ChipmunkProS::AddGearJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                float phase, float ratio) {
    return AddGearJoint(HangOnly(a, anchor), a, b, phase, ratio);
}

ChipmunkConstraintC* ChipmunkProS::AddGrooveJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                  Vector2 grooveStart, Vector2 grooveEnd, Vector2 anchor) {
    return Add(entity, a, b, ucpGrooveJointNew(a->body, b->body, grooveStart, grooveEnd, anchor));
}

ChipmunkConstraintC* ChipmunkProS::AddGrooveJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* grooveStart,
                                                  TransformC* grooveEnd, TransformC* anchor) {
    // Both ends of the groove lie on a, only the anchor on b. The component goes to the anchor's
    // entity, not to that of the first transform as with pin and slide joints.
    const Vector2 start = HangUnder(a, grooveStart), end = HangUnder(a, grooveEnd);
    return AddGrooveJoint(anchor->p_entity, a, b, start, end, HangUnder(b, anchor));
}

ChipmunkConstraintC* ChipmunkProS::AddPinJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                               Vector2 anchor1, Vector2 anchor2) {
    // No length is given: Chipmunk takes the distance that the points have when the joint is made,
    // so the bodies must stand right before. Points at (0, 0) and (3, 4) in the world are held 5
    // apart.
    return Add(entity, a, b, ucpPinJointNew(a->body, b->body, anchor1, anchor2));
}

ChipmunkConstraintC* ChipmunkProS::AddPinJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                               TransformC* anchor2) {
    const Vector2 onA = HangUnder(a, anchor1), onB = HangUnder(b, anchor2);
    return AddPinJoint(anchor1->p_entity, a, b, onA, onB);
}

ChipmunkConstraintC* ChipmunkProS::AddPivotJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                 Vector2 pivot) {
    return Add(entity, a, b, ucpPivotJointNew(a->body, b->body, pivot));
}

ChipmunkConstraintC* ChipmunkProS::AddPivotJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor) {
    // Reads the place in the world, which stays the same when HangOnly hangs the anchor, so it
    // doesn't matter which argument is worked out first.
    return AddPivotJoint(HangOnly(a, anchor), a, b, Vector2(anchor->transform->Position()));
}

ChipmunkConstraintC* ChipmunkProS::AddPivotJoint2(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                  Vector2 anchor1, Vector2 anchor2) {
    return Add(entity, a, b, ucpPivotJointNew2(a->body, b->body, anchor1, anchor2));
}

ChipmunkConstraintC* ChipmunkProS::AddPivotJoint2(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                                  TransformC* anchor2) {
    const Vector2 onA = HangUnder(a, anchor1), onB = HangUnder(b, anchor2);
    return AddPivotJoint2(anchor1->p_entity, a, b, onA, onB);
}

ChipmunkConstraintC* ChipmunkProS::AddRatchetJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                   float phase, float ratchet) {
    return Add(HangOnly(a, anchor), a, b, ucpRatchetJointNew(a->body, b->body, phase, ratchet));
}

ChipmunkConstraintC* ChipmunkProS::AddRotaryLimitJointSimple(Entity* entity, ChipmunkBodyC* a,
                                                             ChipmunkBodyC* b, float min, float max) {
    // The limits are for b's angle less a's, in radians: from -0.5 to 0.5, with a at 1, b can be
    // between 0.5 and 1.5.
    return Add(entity, a, b, ucpRotaryLimitJointNew(a->body, b->body, min, max));
}

ChipmunkConstraintC* ChipmunkProS::AddRotaryLimitJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                       float min, float max) {
    return AddRotaryLimitJointSimple(HangOnly(a, anchor), a, b, min, max);
}

ChipmunkConstraintC* ChipmunkProS::AddSimpleMotorSimple(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                        float rate, float maxForce) {
    ChipmunkConstraintC* motor = Add(entity, a, b, ucpSimpleMotorNew(a->body, b->body, rate));
    // A Chipmunk constraint starts with no limit to its force. Without this line the motor would
    // keep its rate against any load.
    ucpConstraintSetMaxForce(motor->constraint, maxForce);
    return motor;
}

ChipmunkConstraintC* ChipmunkProS::AddSimpleMotor(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                  float rate, float maxForce) {
    return AddSimpleMotorSimple(HangOnly(a, anchor), a, b, rate, maxForce);
}

ChipmunkConstraintC* ChipmunkProS::AddSlideJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                 Vector2 anchor1, Vector2 anchor2, float min, float max) {
    // Between min and max the points move freely: 0 and 5 make a rope of length 5.
    return Add(entity, a, b, ucpSlideJointNew(a->body, b->body, anchor1, anchor2, min, max));
}

ChipmunkConstraintC* ChipmunkProS::AddSlideJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                                 TransformC* anchor2, float min, float max) {
    const Vector2 onA = HangUnder(a, anchor1), onB = HangUnder(b, anchor2);
    return AddSlideJoint(anchor1->p_entity, a, b, onA, onB, min, max);
}

void ChipmunkProS::RemoveConstraint(ChipmunkConstraintC* c) {
    if (!c || c->IsRetired()) return;
    if (c->constraint) ucpRemoveConstraint(c->constraint);
    EntityManager::RemoveComponentFromEntity(c);
    // Comes last, because the steps before still read the component.
    All().constraints.RemoveItem(c);
}

void ChipmunkProS::RemoveConstraintsFromBody(ChipmunkBodyC* c) {
    const DynamicArray<ChipmunkConstraintC>& constraints = All().constraints;
    // Counts down because RemoveConstraint takes items out of this same array: the places still to
    // be visited all lie below the one that was removed.
    for (int i = constraints.Count() - 1; i >= 0; --i) {
        ChipmunkConstraintC* constraint = constraints.At(i);
        if (constraint->bodyA == c || constraint->bodyB == c) RemoveConstraint(constraint);
    }
}
