/*
 * Turns joint components into physics constraints and keeps both in step. Each kind lists its
 * settings once in List, and those rows serve templates through ReadFields as well as live changes
 * through Set. CreateChipmunkConstraint checks the bodies, lets the kind's Make place anchor
 * transforms and add the constraint, then applies the limits that the kinds share. Afterwards Set
 * either sends a value to the constraint or has it built again, and Outline reads the points back
 * from it.
 */
#include "tools/physics/ChipmunkConstraints.h"

#include "base/Log.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"

using namespace ChipmunkProWrapper;

namespace ChipmunkEditor {

// --- What all have

void JointSettings::Row::Send(ucpConstraintId joint) const {
    // Fields keep the unit that templates use, and the factor is applied only on the way out: 90
    // degrees leave as 1.571 radians.
    if (number) sendNumber(joint, *number * factor);
    if (point && sendPoint) sendPoint(joint, *point);
}

// The rows point into this component's own fields, so a list must not outlive the component or be
// used for a copy of it.
JointSettings ChipmunkConstraint::Settings() {
    JointSettings settings;
    settings.Number("maxForce", m_maxForce, &ucpConstraintSetMaxForce);
    settings.Number("errorBias", m_errorBias, &ucpConstraintSetErrorBias);
    settings.Number("maxBias", m_maxBias, &ucpConstraintSetMaxBias);
    List(settings);
    return settings;
}

void ChipmunkConstraint::CreateChipmunkConstraint() {
    // The handles are tested first because A() and B() reach through them. On this way out
    // m_constraint is left as it was.
    if (!m_bodyA || !m_bodyB || !A() || !B()) {
        LogWarning("joint on " + Owner()->Name() + ": there is no second body");
        return;
    }
    m_constraint = Make();
    const ucpConstraintId joint = m_constraint->constraint;
    // Most kinds' Make takes none of these three, so they are set on the finished joint.
    ucpConstraintSetMaxForce(joint, m_maxForce);
    ucpConstraintSetErrorBias(joint, m_errorBias);
    ucpConstraintSetMaxBias(joint, m_maxBias);
}

void ChipmunkConstraint::UpdateConstraint() {
    ChipmunkProS::RemoveConstraint(m_constraint);
    // Cleared before building, because CreateChipmunkConstraint can return early and would leave a
    // pointer to the removed joint.
    m_constraint = nullptr;
    CreateChipmunkConstraint();
}

// The member pointer picks the number or the point of a row; it is null in rows of the other type,
// so a name given with the wrong type finds nothing and answers false. Without a built joint the
// value is just stored, for Make to use later.
template <class T>
bool ChipmunkConstraint::Change(std::string_view name, T value, T* JointSettings::Row::* field) {
    // The range loop keeps the temporary JointSettings alive because m_rows is a direct member of
    // it; a getter that returns a reference would not do so before C++23.
    for (const JointSettings::Row& row : Settings().m_rows) {
        if (row.name != name || !(row.*field)) continue;
        *(row.*field) = value;
        // Such an anchor went into the joint as a transform made by Make, so a new point needs a
        // new transform and a new joint.
        if (m_constraint && row.isAnchor && !row.sendPoint) {
            UpdateConstraint();
        } else if (m_constraint) {
            row.Send(m_constraint->constraint);
        }
        return true;
    }
    return false;
}

bool ChipmunkConstraint::Set(std::string_view name, float value) {
    return Change(name, value, &JointSettings::Row::number);
}

bool ChipmunkConstraint::Set(std::string_view name, Vector2 value) {
    return Change(name, value, &JointSettings::Row::point);
}

std::vector<Vector2> ChipmunkConstraint::Outline() {
    std::vector<Vector2> points;
    if (!m_constraint) return points;
    // The first body's points come before the second's; GetCurrentLength relies on that order.
    for (const bool ofSecondBody : {false, true}) {
        const ucpBodyId body = (ofSecondBody ? B() : A())->body;
        for (const Vector2 point : PointsOn(m_constraint->constraint, ofSecondBody))
            points.push_back(ucpBodyLocal2World(body, point));
    }
    return points;
}

// The point goes from the joint object's coordinates to the world, and the transform is added to
// the first body's entity at depth 0.
TransformC* ChipmunkConstraint::AnchorAt(Vector2 point) const {
    const Vector2 place(Owner()->PointToWorld(Vector3(point, 0)));
    return TransformS::AddComponent(A()->TC->p_entity, Vector3(place, 0));
}

TransformC* ChipmunkConstraint::AnchorOnB(Vector2 point) const {
    const Vector2 place(Owner()->PointToWorld(Vector3(point, 0)));
    return TransformS::AddComponent(B()->TC->p_entity, Vector3(place, 0));
}

// Takes the object's place as it is, depth included, unlike the two above.
TransformC* ChipmunkConstraint::AnchorHere() const {
    return TransformS::AddComponent(A()->TC->p_entity, Owner()->Position());
}

void ChipmunkConstraint::OnDestroyed() {
    ChipmunkProS::RemoveConstraint(m_constraint);
    m_constraint = nullptr;
}

void ChipmunkConstraint::AfterCopy(const Engine::CopiedParts& parts) {
    // The joint belongs to the original, so it is let go without being removed; otherwise
    // destroying the copy would take the original's joint away. The first body is set again when
    // the copy is built.
    m_constraint = nullptr;
    m_bodyA = nullptr;
    m_bodyB = parts.Of(m_bodyB.Get());
}

void ChipmunkConstraint::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("bodyB", m_bodyB);
    // A setting added to a kind's List can be read from templates without a change here.
    for (const JointSettings::Row& row : Settings().m_rows) {
        if (row.number) fields.Read(row.name, *row.number);
        if (row.point) fields.Read(row.name, *row.point);
    }
}

// --- The kinds

void ChipmunkDampedRotarySpring::List(JointSettings& settings) {
    settings.Degrees("restAngle", m_restAngle, &ucpDampedRotarySpringSetRestAngle);
    settings.Number("stiffness", m_stiffness, &ucpDampedRotarySpringSetStiffness);
    settings.Number("damping", m_damping, &ucpDampedRotarySpringSetDamping);
}
ChipmunkConstraintC* ChipmunkDampedRotarySpring::Make() {
    // Make has to convert the angle itself, since the factor in List only works for values sent
    // later.
    return ChipmunkProS::AddDampedRotarySpring(A(), B(), AnchorHere(), Radians(m_restAngle), m_stiffness,
                                               m_damping);
}

void ChipmunkDampedSpring::List(JointSettings& settings) {
    settings.Anchor("anchr1", m_anchr1);
    settings.Anchor("anchr2", m_anchr2);
    settings.Number("restLength", m_restLength, &ucpDampedSpringSetRestLength);
    settings.Number("stiffness", m_stiffness, &ucpDampedSpringSetStiffness);
    settings.Number("damping", m_damping, &ucpDampedSpringSetDamping);
}
ChipmunkConstraintC* ChipmunkDampedSpring::Make() {
    // C++ leaves the order of arguments open, so the first anchor gets its own statement and is
    // always made before the second.
    TransformC* first = AnchorAt(m_anchr1);
    return ChipmunkProS::AddDampedSpring(A(), B(), first, AnchorAt(m_anchr2), m_restLength, m_stiffness,
                                         m_damping);
}
std::vector<Vector2> ChipmunkDampedSpring::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    return {ofSecondBody ? ucpDampedSpringGetAnchr2(joint) : ucpDampedSpringGetAnchr1(joint)};
}
float ChipmunkDampedSpring::GetCurrentLength() {
    const std::vector<Vector2> ends = Outline();
    // Outline gives one point for each body here, or nothing before the joint is built.
    return ends.empty() ? 0 : glm::distance(ends[0], ends[1]);
}

void ChipmunkGearJoint::List(JointSettings& settings) {
    settings.Number("phase", m_phase, &ucpGearJointSetPhase);
    settings.Number("ratio", m_ratio, [](ucpConstraintId joint, float ratio) {
        // Chipmunk also works with the inverse of the ratio, so 0 is kept from the built joint,
        // which goes on with its last ratio.
        if (ratio != 0) ucpGearJointSetRatio(joint, ratio);
    });
}
ChipmunkConstraintC* ChipmunkGearJoint::Make() {
    return ChipmunkProS::AddGearJoint(A(), B(), AnchorHere(), m_phase, m_ratio);
}

void ChipmunkGrooveJoint::List(JointSettings& settings) {
    settings.Point("grooveA", m_grooveA, &ucpGrooveJointSetGrooveA);
    settings.Point("grooveB", m_grooveB, &ucpGrooveJointSetGrooveB);
    settings.Point("anchr2", m_anchr2, &ucpGrooveJointSetAnchr2);
}
ChipmunkConstraintC* ChipmunkGrooveJoint::Make() {
    TransformC *start = AnchorAt(m_grooveA), *end = AnchorAt(m_grooveB);
    return ChipmunkProS::AddGrooveJoint(A(), B(), start, end, AnchorAt(m_anchr2));
}
std::vector<Vector2> ChipmunkGrooveJoint::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    if (ofSecondBody) return {ucpGrooveJointGetAnchr2(joint)};
    // Together with the second body's anchor, Outline gives three points here: both ends of the
    // groove, then the anchor.
    return {ucpGrooveJointGetGrooveA(joint), ucpGrooveJointGetGrooveB(joint)};
}

void ChipmunkPinJoint::List(JointSettings& settings) {
    settings.Anchor("anchr1", m_anchr1);
    settings.Anchor("anchr2", m_anchr2);
}
ChipmunkConstraintC* ChipmunkPinJoint::Make() {
    TransformC* first = AnchorAt(m_anchr1);
    // The second anchor is added to the second body's entity, though its point is still read in
    // the coordinates of the joint's own object.
    return ChipmunkProS::AddPinJoint(A(), B(), first, AnchorOnB(m_anchr2));
}
std::vector<Vector2> ChipmunkPinJoint::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    return {ofSecondBody ? ucpPinJointGetAnchr2(joint) : ucpPinJointGetAnchr1(joint)};
}

void ChipmunkPivotJoint::List(JointSettings& settings) {
    settings.Anchor("pivot", m_pivot, &ucpPivotJointSetAnchr1);
}
ChipmunkConstraintC* ChipmunkPivotJoint::Make() {
    return ChipmunkProS::AddPivotJoint(A(), B(), AnchorAt(m_pivot));
}
std::vector<Vector2> ChipmunkPivotJoint::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    // Vector2(0) is a body's own origin, so the outline runs from the first body through the pivot
    // to the second.
    if (ofSecondBody) return {ucpPivotJointGetAnchr2(joint), Vector2(0)};
    return {Vector2(0), ucpPivotJointGetAnchr1(joint)};
}

void ChipmunkPivotJoint2::List(JointSettings& settings) {
    // Both rows have a setter, so moving an anchor keeps the built joint.
    settings.Anchor("anchr1", _anchr1, &ucpPivotJointSetAnchr1);
    settings.Anchor("anchr2", _anchr2, &ucpPivotJointSetAnchr2);
}
ChipmunkConstraintC* ChipmunkPivotJoint2::Make() {
    TransformC* first = AnchorAt(_anchr1);
    return ChipmunkProS::AddPivotJoint2(A(), B(), first, AnchorAt(_anchr2));
}
std::vector<Vector2> ChipmunkPivotJoint2::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    return {ofSecondBody ? ucpPivotJointGetAnchr2(joint) : ucpPivotJointGetAnchr1(joint)};
}

void ChipmunkRatchetJoint::List(JointSettings& settings) {
    settings.Degrees("angle", m_angle, &ucpRatchetJointSetAngle);
    settings.Degrees("phase", m_phase, &ucpRatchetJointSetPhase);
    settings.Degrees("ratchet", m_ratchet, &ucpRatchetJointSetRatchet);
}
ChipmunkConstraintC* ChipmunkRatchetJoint::Make() {
    return ChipmunkProS::AddRatchetJoint(A(), B(), AnchorHere(), Radians(m_phase), Radians(m_ratchet));
}

void ChipmunkRotaryLimitJoint::List(JointSettings& settings) {
    settings.Degrees("min", m_min, &ucpRotaryLimitJointSetMin);
    settings.Degrees("max", m_max, &ucpRotaryLimitJointSetMax);
}
ChipmunkConstraintC* ChipmunkRotaryLimitJoint::Make() {
    return ChipmunkProS::AddRotaryLimitJoint(A(), B(), AnchorHere(), Radians(m_min), Radians(m_max));
}

void ChipmunkSimpleMotor::List(JointSettings& settings) {
    settings.Degrees("rate", m_rate, &ucpSimpleMotorSetRate);
}
ChipmunkConstraintC* ChipmunkSimpleMotor::Make() {
    // CreateChipmunkConstraint sets the same greatest force once more; a ChipmunkMotorController
    // may then override force and rate on the joint without changing these fields.
    return ChipmunkProS::AddSimpleMotor(A(), B(), AnchorHere(), Radians(m_rate), m_maxForce);
}

void ChipmunkSlideJoint::List(JointSettings& settings) {
    settings.Anchor("anchr1", m_anchr1);
    settings.Anchor("anchr2", m_anchr2);
    settings.Number("min", m_min, &ucpSlideJointSetMin);
    settings.Number("max", m_max, &ucpSlideJointSetMax);
}
ChipmunkConstraintC* ChipmunkSlideJoint::Make() {
    TransformC* first = AnchorAt(m_anchr1);
    // On an unscaled object the default anchors are 0.5 apart, which is just the default lower
    // bound.
    return ChipmunkProS::AddSlideJoint(A(), B(), first, AnchorOnB(m_anchr2), m_min, m_max);
}
std::vector<Vector2> ChipmunkSlideJoint::PointsOn(ucpConstraintId joint, bool ofSecondBody) {
    return {ofSecondBody ? ucpSlideJointGetAnchr2(joint) : ucpSlideJointGetAnchr1(joint)};
}

}  // namespace ChipmunkEditor
