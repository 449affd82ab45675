/*
 * Puts bodies into the space, sets their state through the ucp functions, steps and reads the
 * state back. The cases cover damping, impulses, changes of type, scale, sleep, contact forces,
 * values that make no sense and ids of removed bodies. AddCircle gives a body together with its
 * shape, which the tests reach through m_circles when they need to change it. Expected numbers
 * follow from mass, scale or overlap, so a change to those inputs has to be carried through to the
 * checks.
 */
#include "SpaceTest.h"

namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

using BodiesTest = SpaceTest;

// The damping is the factor kept over sixty steps, separately for each axis: with {0.25, 1} a
// velocity of {10, 10} ends as {2.5, 10}.
TEST_F(BodiesTest, SlowDownByTheShareLeftAfterASecond) {
    const struct {
        Vector2 damp, left;
    } cases[] = {{{1, 1}, {1, 1}}, {{0.001f, 0.001f}, {0.001f, 0.001f}}, {{0.25f, 1}, {0.25f, 1}}};
    for (const auto& [damp, left] : cases) {
        const ucpBodyId body = ucpAddBody(1, 1, 0);
        ucpBodySetVel(body, {10, 10});
        ucpBodySetLinearDamp(body, damp);
        Step(60);
        EXPECT_NEAR(ucpvdist(ucpBodyGetVel(body), left * 10.0f), 0, 1e-4f) << damp.x;
    }
}

TEST_F(BodiesTest, ImpulsesActAtOnce) {
    const ucpBodyId body = ucpAddBody(1, 1, 0);
    ucpBodySetMass(body, 4);
    // An impulse of 8 on a mass of 4 gives a speed of 2, and it must show without a step.
    ucpBodyApplyImpulseAtWorldPoint(body, {8, 0}, {0, 0});
    EXPECT_EQ(ucpBodyGetVel(body), Vector2(2, 0));
}

TEST_F(BodiesTest, AreOutOfTheWorldWhileSwitchedOff) {
    ucpSpaceSetGravity({0, -400});
    const ucpBodyId body = AddCircle({0, 0});
    // Kept to be put back below; the body reports the gravity set for the space.
    const Vector2 gravity = ucpBodyGetGravity(body);
    EXPECT_EQ(gravity, Vector2(0, -400));
    // From here on the body is switched off while it stays in the space: no gravity, no speed, no
    // turning, and a filter with neither categories nor mask, which meets nothing.
    ucpBodySetGravity(body, Vector2(0));
    ucpBodySetVel(body, Vector2(0));
    ucpBodySetMoment(body, kInfinity);
    ucpShapeSetFilter(m_circles[0], {7, 0, 0});
    // Overlaps the first circle, so a contact between them would push the first one off the
    // origin.
    const ucpBodyId other = AddCircle({0.5f, 0});
    Step(10);
    ucpPointQueryInfo found[4];
    EXPECT_EQ(ucpBodyGetPos(body), Vector2(0, 0));
    EXPECT_LT(ucpBodyGetVel(other).y, 0);
    // The other circle has fallen away from the origin by now, so only the first could be found
    // here, and its filter forbids that.
    EXPECT_EQ(ucpSpacePointQuery({0, 0}, 0, kEverything, found), 0);

    ucpBodySetGravity(body, gravity);
    ucpShapeSetFilter(m_circles[0], kEverything);
    // The restored filter counts for queries at once, before the next step.
    EXPECT_EQ(ucpSpacePointQuery({0, 0}, 0, kEverything, found), 1);
    Step(10);
    EXPECT_LT(ucpBodyGetPos(body).y, 0);
}

TEST_F(BodiesTest, DontTurnWithAnInfiniteMoment) {
    const ucpBodyId body = AddCircle({0, 0});
    ucpBodySetMoment(body, kInfinity);
    // Acts one unit above the centre, so a body with a finite moment would get an angular impulse
    // of 0 * 5 - 1 * 5 = -5.
    ucpBodyApplyImpulseAtWorldPoint(body, {5, 5}, {0, 1});
    AddCircle({1.5f, 0.3f});
    Step(10);
    EXPECT_EQ(ucpBodyGetAngle(body), 0);
    EXPECT_NE(ucpBodyGetPos(body).x, 0);
}

TEST_F(BodiesTest, KeepTheirMassThroughOtherTypes) {
    for (ucpBodyType type : {ucpBodyType::STATIC, ucpBodyType::KINEMATIC}) {
        const ucpBodyId body = AddCircle({0, 0});
        ucpBodySetMass(body, 5);
        ucpBodySetMoment(body, 3);

        // The way in which a body is made static.
        ucpBodySetVel(body, Vector2(0));
        ucpBodySetAngVel(body, 0);
        // Zero must not replace the 5 and 3 set above, since both are expected back once the body
        // is dynamic again.
        ucpBodySetMass(body, 0);
        ucpBodySetMoment(body, 0);
        ucpBodySetGravity(body, Vector2(0));
        ucpBodyResetForces(body);
        // Takes the body out of the space but keeps its id alive, unlike ucpRemoveBody, so that it
        // can change type and be added again.
        ucpSpaceRemoveBody(body);
        ucpBodySetType(body, type);
        EXPECT_EQ(ucpBodyGetType(body), type);
        ucpBodySetMoment(body, 77);  // left over from another body
        Step(3);

        ucpBodySetType(body, ucpBodyType::DYNAMIC);
        ucpSpaceAddBody(body);
        EXPECT_EQ(ucpBodyGetMass(body), 5);
        EXPECT_EQ(ucpBodyGetMoment(body), 3);
        // Aimed at the centre, so that nothing turns: 10 / 5 = 2 proves that the solver uses the
        // old mass too, not just the getter.
        ucpBodyApplyImpulseAtWorldPoint(body, {10, 0}, ucpBodyGetPos(body));
        EXPECT_EQ(ucpBodyGetVel(body), Vector2(2, 0));
        Step();
        ucpRemoveBody(body);
    }
}

TEST_F(BodiesTest, KinematicOnesStayWhereTheyArePut) {
    const ucpBodyId pusher = AddCircle({0, 0}, 1, 0, ucpBodyType::KINEMATIC);
    const ucpBodyId pushed = AddCircle({1.9f, 0});
    // Leaves the centres 1.85 apart with radii of 1, an overlap of 0.15, so the step finds a
    // contact.
    ucpBodySetPos(pusher, {0.05f, 0});
    ucpBodySetVel(pusher, {3, 0});
    Step();
    // Neither the step nor this call may move the pusher by its velocity. That velocity counts
    // only in the contact, where it carries the other body along.
    ucpBodyUpdatePosition(pusher, kTick);
    EXPECT_EQ(ucpBodyGetPos(pusher), Vector2(0.05f, 0));
    EXPECT_GT(ucpBodyGetVel(pushed).x, 2);
}

TEST_F(BodiesTest, ScaleTheirShapes) {
    const ucpBodyId body = ucpAddKinematicBody(0);
    const ucpShapeId circle = Add(ucpCircleShapeNew(body, 1, {2, 0}, 0));
    const ucpShapeId segment = Add(ucpSegmentShapeNew(body, {0, 1}, {0, 2}, 0.5f, 0));
    const Vector2 corners[] = {{-2, 0}, {-1, 0}, {-1, -1}, {-2, -1}};
    const ucpShapeId box = Add(ucpPolyShapeNew(body, corners, {}, 0, 0));
    ucpBodySetScale(body, 2);
    // No step is taken here, so reindexing is what brings the shapes to the new scale.
    ucpSpaceReindexShapesForBody(body);
    ucpPointQueryInfo info;
    // At scale 2 the circle has radius 2 around (4, 0), so 7 - 4 - 2 = 1. The segment ends at (0,
    // 4) with radius 1, so 6 - 4 - 1 = 1, and the top of the box stays at y = 0.
    EXPECT_NEAR(ucpShapePointQuery(circle, {7, 0}, info), 1, 1e-5f);
    EXPECT_NEAR(ucpShapePointQuery(segment, {0, 6}, info), 1, 1e-5f);
    EXPECT_NEAR(ucpShapePointQuery(box, {-3, 1}, info), 1, 1e-5f);

    // The radius is given in unscaled units even while the scale is 2: back at scale 1 the
    // distance is 7 - 2 - 1.5 = 3.5.
    ucpCircleShapeSetRadius(circle, 1.5f);
    ucpBodySetScale(body, 1);
    ucpSpaceReindexShapesForBody(body);
    EXPECT_NEAR(ucpShapePointQuery(circle, {7, 0}, info), 3.5f, 1e-5f);
}

TEST_F(BodiesTest, FallAsleepWhenIdleAndWakeWhenPushed) {
    ucpSpaceSetIdleSpeedThreshold(0.5f);
    // Ten units apart, so that they never touch and the moving one can't keep the idle one awake.
    const ucpBodyId idle = AddCircle({0, 0}), moving = AddCircle({10, 0});
    ucpSpaceSetSleepTimeThreshold(0);
    ucpBodySetVel(moving, {1, 0});
    Step(2);
    EXPECT_TRUE(ucpBodyIsSleeping(idle));
    EXPECT_FALSE(ucpBodyIsSleeping(moving));
    ucpBodySetVel(idle, {1, 0});
    EXPECT_FALSE(ucpBodyIsSleeping(idle));
}

TEST_F(BodiesTest, TellWhatPressesOnThem) {
    // The two static circles each overlap the middle one by 0.1, which presses on it from both
    // sides.
    AddCircle({-1.9f, 0}, 1, 0, ucpBodyType::STATIC);
    AddCircle({1.9f, 0}, 1, 0, ucpBodyType::STATIC);
    const ucpBodyId squeezed = AddCircle({0, 0}), free = AddCircle({20, 0});
    ucpBodySetForce(squeezed, Vector2(0));
    Step(5);
    ucpBodySetVel(squeezed, {10, 0});
    Step();
    EXPECT_GT(ucpBodyGetForceMagnitudeSum(squeezed), 1);
    // Forces from opposite sides cancel in the vector sum but add up in the sum of magnitudes, so
    // the first is at most as long as the second; the factor leaves room for rounding.
    EXPECT_LE(ucpvlength(ucpBodyGetForceVectorSum(squeezed)),
              ucpBodyGetForceMagnitudeSum(squeezed) * 1.0001f);
    EXPECT_EQ(ucpBodyGetForceMagnitudeSum(free), 0);
}

TEST_F(BodiesTest, SurviveValuesThatCantBeSimulated) {
    const ucpBodyId body = AddCircle({0, 0}), other = AddCircle({1, 0});
    const ucpShapeId circle = m_circles[0];
    for (float bad : {NAN, kInfinity, -kInfinity, -1.0f, 0.0f}) {
        ucpBodySetMass(body, bad);
        ucpBodySetMoment(body, bad);
        ucpShapeSetElasticity(circle, bad);
        ucpShapeSetFriction(circle, bad);
        ucpCircleShapeSetRadius(circle, bad);
        ucpBodySetLinearDamp(body, {bad, 1});
        ucpBodySetAngularDamp(body, bad);
        ucpSpaceSetIterations(bad < 0 ? -1 : 0);
        ucpSpaceStep(bad);
        ucpRemoveBody(ucpAddBody(bad, bad, 0));
        // Zero and -1 are proper positions, angles and speeds, so only NaN and the infinities go
        // on to the setters below.
        if (std::isfinite(bad)) continue;
        ucpBodySetPos(body, {bad, 0});
        ucpBodySetAngle(body, bad);
        ucpBodySetVel(body, {0, bad});
        ucpBodySetAngVel(body, bad);
        ucpBodySetForce(body, {bad, 0});
        ucpBodySetTorque(body, bad);
        ucpBodySetGravity(body, {bad, 0});
        ucpBodySetScale(body, bad);
        ucpBodyApplyImpulseAtWorldPoint(body, {bad, 0}, {0, 0});
        ucpShapeSetSurfaceVelocity(circle, {bad, 0});
        ucpSpaceSetGravity({bad, 0});
        EXPECT_FALSE(ucpCircleShapeNew(body, bad, Vector2(0), 0));
        EXPECT_FALSE(ucpSegmentShapeNew(body, {bad, 0}, Vector2(0), 1, 0));
    }
    EXPECT_FALSE(ucpPolyShapeNew(body, {}, {}, 0, 0));
    Step(10);
    // The sum is finite only if both positions are, as NaN and infinity carry through an addition.
    EXPECT_TRUE(std::isfinite(ucpBodyGetPos(body).x + ucpBodyGetPos(other).x));
    // None of the five values was taken as a mass.
    EXPECT_EQ(ucpBodyGetMass(body), 1);

    ucpBodySetMass(body, 1e-38f);  // overflows in the solver
    for (int i = 0; i < 20; ++i) {
        // 3e38 / 1e-38 is about 3e76, far beyond the largest float of about 3.4e38. The other body
        // must not catch the result through a contact.
        ucpBodyApplyImpulseAtWorldPoint(body, {3e38f, 3e38f}, {0, 1e30f});
        Step();
        ucpBodySetPos(body, {0, 0});
    }
    EXPECT_TRUE(std::isfinite(ucpBodyGetVel(other).x));
}

TEST_F(BodiesTest, LeaveNothingButDeadIds) {
    const ucpBodyId body = AddCircle({0, 0});
    const ucpShapeId circle = m_circles[0];
    ucpRemoveBody(body);
    // Removing twice, like the calls on dead ids below, has to pass without effect; getters then
    // give zero or -1.
    ucpRemoveBody(body);
    ucpRemoveShape(circle);
    ucpBodySetVel(body, {1, 0});
    EXPECT_EQ(ucpBodyGetPos(body), Vector2(0));
    EXPECT_EQ(ucpGetBodyComponentIndexByShape(circle), -1);
    EXPECT_EQ(ucpGetTotalBodyCount(), 0);

    const ucpBodyId next = AddCircle({3, 0});  // in the same slot
    // The ids differ although the slot is the same, so an old id can't reach the new body or its
    // shape.
    EXPECT_NE(next, body);
    EXPECT_EQ(ucpGetBodyComponentIndexByShape(circle), -1);
    // Ends the whole world: living ids die with it, a step does nothing and new bodies get an
    // empty id.
    ucpFree();
    EXPECT_EQ(ucpBodyGetPos(next), Vector2(0));
    ucpSpaceStep(kTick);
    EXPECT_FALSE(ucpAddBody(1, 1, 0));
}

}  // namespace
