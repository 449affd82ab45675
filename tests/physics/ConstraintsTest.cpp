/*
 * Checks where joints attach to two bodies, what they hold, and when they go. The fixture sets two
 * circles 4 apart. A joint is made either from an entity and plain numbers or from transforms,
 * whose places are turned into points relative to the bodies. The tests then pull at the second
 * body and look at the distance and at the turn of the first, or remove a body, a joint or an
 * entity and count what is left.
 */
#include "PhysicsTest.h"

namespace {

class JointsTest : public PhysicsTest {
  protected:
    void SetUp() override {
        PhysicsTest::SetUp();
        m_a = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
        m_b = ChipmunkProS::AddDynamicBody(At({4, 0, 0}), {Circle()});
    }
    ChipmunkBodyC *m_a = nullptr, *m_b = nullptr;
};

TEST_F(JointsTest, TakeTheirPointsFromTransforms) {
    TransformC *onA = At({1, 0, 0}), *onB = At({3, 0, 0});
    const ChipmunkConstraintC* pin = ChipmunkProS::AddPinJoint(m_a, m_b, onA, onB);
    EXPECT_EQ(ucpPinJointGetAnchr1(pin->constraint), Vector2(1, 0));
    // Anchors are relative to their own body: 3 in the world is 3 - 4 = -1 for the body that
    // stands at 4.
    EXPECT_EQ(ucpPinJointGetAnchr2(pin->constraint), Vector2(-1, 0));
    // A transform without a parent is hung on the body it belongs to. The pin itself goes to the
    // entity of the first transform, the groove to that of its anchor.
    EXPECT_EQ(onA->parent, m_a->TC);
    EXPECT_EQ(onB->parent, m_b->TC);
    EXPECT_EQ(pin->p_entity, onA->p_entity);

    TransformC *start = At({0, 1, 0}), *end = At({0, 2, 0}), *anchor = At({4, 1, 0});
    const ChipmunkConstraintC* groove = ChipmunkProS::AddGrooveJoint(m_a, m_b, start, end, anchor);
    EXPECT_EQ(ucpGrooveJointGetGrooveA(groove->constraint), Vector2(0, 1));
    EXPECT_EQ(ucpGrooveJointGetGrooveB(groove->constraint), Vector2(0, 2));
    EXPECT_EQ(ucpGrooveJointGetAnchr2(groove->constraint), Vector2(0, 1));
    EXPECT_EQ(groove->p_entity, anchor->p_entity);

    TransformC* pivotPlace = At({2, 0, 0});
    TransformS::ParentComponentWithoutPositionChange(pivotPlace, m_b->TC);
    const ChipmunkConstraintC* pivot = ChipmunkProS::AddPivotJoint(m_a, m_b, pivotPlace);
    EXPECT_EQ(pivotPlace->parent, m_b->TC) << "it hung somewhere already";
    // The one place gives both anchors: 2 - 0 = 2 for the first body and 2 - 4 = -2 for the
    // second.
    EXPECT_EQ(ucpPivotJointGetAnchr1(pivot->constraint), Vector2(2, 0));
    EXPECT_EQ(ucpPivotJointGetAnchr2(pivot->constraint), Vector2(-2, 0));
}

TEST_F(JointsTest, HoldTheirBodies) {
    using Make = std::function<ChipmunkConstraintC*()>;
    const auto entity = [] { return EntityManager::AddEntity(); };
    const auto place = [](float x = 2) { return At({x, 0, 0}); };
    // What a pull on the second body shows after a while: whether it stays near, and whether the first turns.
    const struct {
        const char* kind;
        Make fromPoints, fromTransforms;
        bool holds, turns;
    } cases[] = {
        {"rotary spring", [&] { return ChipmunkProS::AddDampedRotarySpring(entity(), m_a, m_b, 0, 50, 1); },
         [&] { return ChipmunkProS::AddDampedRotarySpring(m_a, m_b, place(), 0, 50, 1); }, false, true},
        {"spring",
         [&] { return ChipmunkProS::AddDampedSpring(entity(), m_a, m_b, {0, 0}, {0, 0}, 4, 200, 5); },
         [&] { return ChipmunkProS::AddDampedSpring(m_a, m_b, place(0), place(4), 4, 200, 5); }, true, false},
        {"gear", [&] { return ChipmunkProS::AddGearJoint(entity(), m_a, m_b, 0, 1); },
         [&] { return ChipmunkProS::AddGearJoint(m_a, m_b, place(), 0, 1); }, false, true},
        {"groove", [&] { return ChipmunkProS::AddGrooveJoint(entity(), m_a, m_b, {4, -1}, {4, 1}, {0, 0}); },
         [&] { return ChipmunkProS::AddGrooveJoint(m_a, m_b, At({4, -1, 0}), At({4, 1, 0}), place(4)); },
         true, false},
        {"pin", [&] { return ChipmunkProS::AddPinJoint(entity(), m_a, m_b, {0, 0}, {0, 0}); },
         [&] { return ChipmunkProS::AddPinJoint(m_a, m_b, place(0), place(4)); }, true, false},
        {"pivot", [&] { return ChipmunkProS::AddPivotJoint(entity(), m_a, m_b, {4, 0}); },
         [&] { return ChipmunkProS::AddPivotJoint(m_a, m_b, place(4)); }, true, false},
        {"pivot of two", [&] { return ChipmunkProS::AddPivotJoint2(entity(), m_a, m_b, {4, 0}, {0, 0}); },
         [&] {
             TransformC* onA = place(4);
             return ChipmunkProS::AddPivotJoint2(m_a, m_b, onA, place(4));
         },
         true, false},
        {"ratchet", nullptr, [&] { return ChipmunkProS::AddRatchetJoint(m_a, m_b, place(), 0, -0.1f); },
         false, true},
        {"limit", [&] { return ChipmunkProS::AddRotaryLimitJointSimple(entity(), m_a, m_b, 0, 0.1f); },
         [&] { return ChipmunkProS::AddRotaryLimitJoint(m_a, m_b, place(), 0, 0.1f); }, false, true},
        {"motor", [&] { return ChipmunkProS::AddSimpleMotorSimple(entity(), m_a, m_b, 0, 1000); },
         [&] { return ChipmunkProS::AddSimpleMotor(m_a, m_b, place(), 0, 1000); }, false, true},
        {"slide", [&] { return ChipmunkProS::AddSlideJoint(entity(), m_a, m_b, {0, 0}, {0, 0}, 3, 5); },
         [&] { return ChipmunkProS::AddSlideJoint(m_a, m_b, place(0), place(4), 3, 5); }, true, false},
    };
    for (const auto& [kind, fromPoints, fromTransforms, holds, turns] : cases) {
        for (const Make& make : {fromPoints, fromTransforms}) {
            // The ratchet is listed without a way to make it from points, and calling an empty
            // std::function would throw.
            if (!make) continue;
            SCOPED_TRACE(std::string(kind) + (&make == &fromPoints ? " from points" : " from transforms"));
            // The last joint left the bodies displaced and moving, so they are put back to the
            // same start. The step afterwards brings their transforms along, before a joint made
            // from transforms is measured against them.
            for (ChipmunkBodyC* body : {m_a, m_b}) {
                ucpBodySetPos(body->body, {body == m_a ? 0 : 4, 0});
                ucpBodySetAngle(body->body, 0);
                ucpBodySetVel(body->body, Vector2(0));
                ucpBodySetAngVel(body->body, 0);
            }
            Step();
            const ChipmunkConstraintC* joint = make();
            // Left alone, the second body would travel 20 * 30 / 60 = 10 in the 30 steps, to a
            // distance of 14, and would turn by 6 * 0.5 = 3. That is far from the limits of 7 and
            // 0.5 below.
            ucpBodySetVel(m_b->body, {20, 0});
            ucpBodySetAngVel(m_b->body, 6);
            Step(30);
            // Both checks work in both directions: a joint that should only pass on the turn fails
            // if it also keeps the bodies near.
            EXPECT_EQ(ucpvdist(ucpBodyGetPos(m_a->body), ucpBodyGetPos(m_b->body)) < 7, holds);
            EXPECT_EQ(std::abs(ucpBodyGetAngle(m_a->body)) > 0.5f, turns);
            EntityManager::RemoveEntity(joint->p_entity);
            Step();
            EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
        }
    }
}

TEST_F(JointsTest, GoWithEitherBody) {
    ChipmunkBodyC* c = ChipmunkProS::AddDynamicBody(At({8, 0, 0}), {Circle()});
    Entity* entity = EntityManager::AddEntity();
    // m_a is the first body of one joint and the second of another, so both ends are covered. The
    // three joints share an entity, which must lose the components of two and keep that of the
    // third.
    const Handle<ChipmunkConstraintC> ab = ChipmunkProS::AddGearJoint(entity, m_a, m_b, 0, 1),
                                      ca = ChipmunkProS::AddGearJoint(entity, c, m_a, 0, 1),
                                      bc = ChipmunkProS::AddGearJoint(entity, m_b, c, 0, 1);
    ChipmunkProS::RemoveBody(m_a);
    EXPECT_TRUE(!ab && !ca && bc);
    EXPECT_EQ(entity->m_components.size(), 1);
    ChipmunkProS::RemoveConstraint(bc);
    // The joint is already gone here, and removing it again must do nothing.
    ChipmunkProS::RemoveConstraint(bc);
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
}

TEST_F(JointsTest, LetGoWhileTheirEntityIsSwitchedOff) {
    ChipmunkConstraintC* pin =
        ChipmunkProS::AddPinJoint(EntityManager::AddEntity(), m_a, m_b, Vector2(0), Vector2(0));
    const auto distanceAfterPull = [&] {
        // Ten steps at 20 add about 3.3 to the distance of 4 when nothing holds, so a free pull
        // ends beyond 5.
        ucpBodySetVel(m_b->body, {20, 0});
        Step(10);
        return ucpvdist(ucpBodyGetPos(m_a->body), ucpBodyGetPos(m_b->body));
    };
    EXPECT_LT(distanceAfterPull(), 4.5f);
    EntityManager::SetActivityOfEntity(pin->p_entity, {.active = false, .physics = true});
    EXPECT_GT(distanceAfterPull(), 5);
    EntityManager::SetActivityOfEntity(pin->p_entity, {.active = true, .physics = true});
    // The pin still has its length of 4 and has to draw the bodies back together from where they
    // drifted; 5.5 leaves room for a remaining gap.
    EXPECT_LT(distanceAfterPull(), 5.5f);
    // A joint that is switched off when it is removed must leave the count as well.
    EntityManager::SetActivityOfEntity(pin->p_entity, {.active = false, .physics = true});
    ChipmunkProS::RemoveConstraint(pin);
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
}

}  // namespace
