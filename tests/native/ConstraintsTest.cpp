/*
 * Ties a dynamic body to a static anchor by each kind of constraint and checks where it ends up.
 * The first test runs a table in which each constraint comes with a condition on position and
 * angle, once with the constraint left out of the space and once with it added. A constraint can
 * be made without working yet; it acts only between being added to the space and being removed.
 * The other tests change limits in use and try pairs, values and calls that a solver could choke
 * on.
 */
#include "SpaceTest.h"

namespace {

class ConstraintsTest : public SpaceTest {
  protected:
    void SetUp() override {
        SpaceTest::SetUp();
        ucpSpaceSetIterations(10);
        m_anchor = ucpAddStaticBody(0);
        m_body = ucpAddBody(1, 1, 1);
        ucpBodySetPos(m_body, {2, 0});
    }

    ucpBodyId m_anchor, m_body;
};

TEST_F(ConstraintsTest, HoldTheirBodies) {
    // The whole table is made while the body stands at (2, 0), so the pin takes its length of 2
    // from there. The upward force drives the slide to its maximum of 3 and the groove to its end
    // at (2, 1). It stretches the spring by just 10 / 500 = 0.02. The motor turns at a rate of 2
    // for 120 steps, two seconds, hence an angle of 4.
    const struct {
        const char* name;
        ucpConstraintId constraint;
        bool (*holds)(Vector2 position, float angle);
    } cases[] = {
        {"pin", ucpPinJointNew(m_anchor, m_body, {0, 0}, {0, 0}),
         [](Vector2 p, float) { return std::abs(ucpvlength(p) - 2) < 0.1f; }},
        {"slide", ucpSlideJointNew(m_anchor, m_body, {0, 0}, {0, 0}, 1, 3),
         [](Vector2 p, float) { return ucpvlength(p) < 3.1f && ucpvlength(p) > 2.9f; }},
        {"pivot", ucpPivotJointNew(m_anchor, m_body, {2, 0}),
         [](Vector2 p, float) { return ucpvnear(p, {2, 0}, 0.1f); }},
        {"anchors", ucpPivotJointNew2(m_anchor, m_body, {1, 1}, {0, 0}),
         [](Vector2 p, float) { return ucpvnear(p, {1, 1}, 0.1f); }},
        {"groove", ucpGrooveJointNew(m_anchor, m_body, {2, 0}, {2, 1}, {0, 0}),
         [](Vector2 p, float) { return ucpvnear(p, {2, 1}, 0.1f); }},
        {"spring", ucpDampedSpringNew(m_anchor, m_body, {0, 0}, {0, 0}, 1, 500, 20),
         [](Vector2 p, float) { return std::abs(ucpvlength(p) - 1) < 0.3f; }},
        {"rotary spring", ucpDampedRotarySpringNew(m_anchor, m_body, 0, 500, 20),
         [](Vector2, float angle) { return std::abs(angle) < 0.1f; }},
        {"gear", ucpGearJointNew(m_anchor, m_body, 0, 1),
         [](Vector2, float angle) { return std::abs(angle) < 0.1f; }},
        {"limit", ucpRotaryLimitJointNew(m_anchor, m_body, -1, 1),
         [](Vector2, float angle) { return std::abs(angle - 1) < 0.1f; }},
        {"ratchet", ucpRatchetJointNew(m_anchor, m_body, 0, -0.5f),
         [](Vector2, float angle) { return std::abs(angle) < 0.6f; }},
        {"motor", ucpSimpleMotorNew(m_anchor, m_body, -2),
         [](Vector2, float angle) { return std::abs(std::abs(angle) - 4) < 0.2f; }},
    };
    for (const auto& [name, constraint, holds] : cases) {
        // The round without the constraint proves that the condition doesn't hold by itself.
        for (bool added : {false, true}) {
            if (added) ucpSpaceAddConstraint(constraint);
            ucpBodySetPos(m_body, {2, 0});
            ucpBodySetAngle(m_body, 0);
            // Left free, this spin would turn the body by 6 in the two seconds, past the angles
            // allowed above.
            ucpBodySetAngVel(m_body, 3);
            ucpBodySetVel(m_body, {0, 0});
            for (int i = 0; i < 120; ++i) {
                // Given anew before each step, because Chipmunk clears the force of a body when it
                // updates the velocity.
                ucpBodySetForce(m_body, {0, 10});
                Step();
            }
            EXPECT_EQ(holds(ucpBodyGetPos(m_body), ucpBodyGetAngle(m_body)), added) << name;
        }
        // Must go before the next case, or it would still hold the body in the round that is meant
        // to be free.
        ucpRemoveConstraint(constraint);
    }
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
}

TEST_F(ConstraintsTest, ChangeWhileTheyWork) {
    const ucpConstraintId slide = ucpSlideJointNew(m_anchor, m_body, {0.5f, 0}, {0, 0}, 0, 2);
    ucpSpaceAddConstraint(slide);
    // The body starts 1.5 from the anchor point, which is within the old limit of 2 but beyond the
    // new one, so the joint has to pull it in.
    ucpSlideJointSetMax(slide, 1);
    EXPECT_EQ(ucpSlideJointGetAnchr1(slide), Vector2(0.5f, 0));
    Step(120);
    EXPECT_LT(ucpvdist(ucpBodyGetPos(m_body), {0.5f, 0}), 1.05f);

    ucpSpaceRemoveConstraint(slide);
    ucpBodySetPos(m_body, {9, 0});
    // Without leftover speed, only a joint that still works could move the body from 9.
    ucpBodySetVel(m_body, {0, 0});
    Step();
    EXPECT_EQ(ucpBodyGetPos(m_body), Vector2(9, 0));
}

TEST_F(ConstraintsTest, NeverEndTheProgram) {
    const ucpBodyId still = ucpAddKinematicBody(2);
    for (const ucpBodyId& other : {m_anchor, still}) {
        ucpSpaceAddConstraint(ucpPinJointNew(m_anchor, m_body, {0, 0}, {0, 0}));
        // Joins a static body to a kinematic one, so neither side has a finite mass to solve for.
        if (other != m_anchor) ucpSpaceAddConstraint(ucpPivotJointNew2(m_anchor, other, {0, 0}, {0, 0}));
        ucpSpaceAddConstraint(ucpDampedRotarySpringNew(other, m_body, 0, 1, 1));
    }
    // Neither side can turn, then neither can move.
    ucpBodySetMoment(m_body, std::numeric_limits<float>::infinity());
    Step(2);
    ucpBodySetType(m_body, ucpBodyType::STATIC);
    Step(2);

    // One body on both sides, a gear ratio of zero and a rate of NaN each give an empty id instead
    // of a constraint.
    EXPECT_FALSE(ucpPinJointNew(m_body, m_body, {0, 0}, {1, 0}));
    EXPECT_FALSE(ucpGearJointNew(m_body, m_anchor, 0, 0));
    EXPECT_FALSE(ucpSimpleMotorNew(m_body, m_anchor, NAN));
    const ucpConstraintId gear = ucpGearJointNew(m_body, m_anchor, 0, 1);
    ucpGearJointSetRatio(gear, 0);
    // The getter of a pin and the setter of a motor, both used on a gear, have to leave it usable.
    ucpPinJointGetAnchr1(gear);
    ucpSimpleMotorSetRate(gear, 3);
    ucpConstraintSetMaxForce(gear, -1);
    ucpSpaceAddConstraint(gear);
    ucpBodySetType(m_body, ucpBodyType::DYNAMIC);
    Step(2);

    ucpRemoveBody(m_body);
    // Removing the body takes its two pins, two springs and the gear along; the pivot between
    // anchor and kinematic body stays.
    EXPECT_EQ(ucpGetTotalConstraintCount(), 1) << "only the one between the other bodies is left";
    // The gear is already gone, so this checks that a dead id is put up with.
    ucpRemoveConstraint(gear);
    Step();
}

}  // namespace
