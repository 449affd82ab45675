#include <set>

#include "Long.h"
#include "SpaceTest.h"
#include "base/Random.h"

namespace {

/// Calls the space in any order, now and then with wild values, and keeps account of who touches.
class RandomCalls {
  public:
    explicit RandomCalls(int seed) : m_random(seed) {
        ucpInitialize();
        ucpSpaceSetIterations(3);
        ucpSpaceSetSleepTimeThreshold(0.2f * m_random.Range(0, 3));
        ucpSpaceSetIdleSpeedThreshold(0.5f);
        ucpSpaceSetGravity({0, -10.0f * m_random.Range(0, 2)});
        for (int type : {0, 1})
            ucpSpaceAddCollisionHandler(type, 1, true, false, true);
        ucpSpaceAddCollisionHandler(0, 0, true, false, true);
    }
    ~RandomCalls() { ucpFree(); }

    void Call() {
        const ucpBodyId body = OneOf(m_bodies);
        const ucpShapeId shape = OneOf(m_shapes);
        const ucpConstraintId constraint = OneOf(m_constraints);
        switch (m_random.Range(0, 24)) {
            case 0:
            case 1:
                return AddBody();
            case 2:
            case 3:
            case 4:
                return AddShape(body);
            case 5:
                return AddConstraint(body, OneOf(m_bodies));
            case 6:
                return m_random.Range(0, 4) ? ucpRemoveShape(shape) : ucpRemoveBody(body);
            case 7:
                return ucpBodySetType(body, static_cast<ucpBodyType>(m_random.Range(0, 3)));
            case 8:
                return ucpShapeSetSensor(shape, m_random.Range(0, 2));
            case 9:
                return ucpShapeSetLayers(shape, m_random.Range(0, 4), m_random.Range(0, 4));
            case 10:
                return ucpShapeSetCollisionType(shape, m_random.Range(0, 2));
            case 11:
                return ucpBodySetPos(body, Point(6));
            case 12:
                return ucpBodySetScale(body, Number(-0.5f, 2));
            case 13:
                return ucpSpaceReindexShapesForBody(body);
            case 14:
                return ucpBodySetVel(body, Point(20));
            case 15:
                return ucpBodySetMass(body, Number(0, 3));
            case 16:
                return ucpBodySetMoment(body, m_random.Range(0, 2) ? INFINITY : Number(0, 3));
            case 17:
                return ucpSpaceRemoveConstraint(constraint);
            case 18:
                return ucpRemoveConstraint(constraint);
            case 19:
                return Query(shape);
            default:
                ucpSpaceStep(kTick);
        }
    }

    /// Each contact must begin once and separate once.
    void Account() {
        for (const ucpCollisionPair& pair : ucpGetSeparateCollisions())
            EXPECT_EQ(m_touching.erase({pair.shapeA.serial, pair.shapeB.serial}), 1);
        for (const ucpCollisionPair& pair : ucpGetBeginCollisions())
            EXPECT_TRUE(m_touching.insert({pair.shapeA.serial, pair.shapeB.serial}).second);
        ucpClearCollisionLists();
    }

  private:
    template <class Id>
    Id OneOf(const std::vector<Id>& ids) {
        return ids.empty() ? Id() : ids[m_random.Range(0, static_cast<int>(ids.size()))];
    }
    float Number(float low, float high) {
        constexpr float kWild[] = {0, 1e-38f, 1e-6f, 1e6f, 1e20f, 3e38f, -1, -3e38f, INFINITY, NAN};
        return m_random.Range(0, 50) ? m_random.Range(low, high) : kWild[m_random.Range(0, 10)];
    }
    Vector2 Point(float reach) {
        const float x = Number(-reach, reach);
        return {x, Number(-reach, reach)};
    }

    void AddBody() {
        const int type = m_random.Range(0, 5);
        if (ucpGetTotalBodyCount() >= 60) return;
        m_bodies.push_back(type == 0   ? ucpAddStaticBody(0)
                           : type == 1 ? ucpAddKinematicBody(0)
                                       : ucpAddBody(Number(0.5f, 5), 1, 0));
        ucpBodySetPos(m_bodies.back(), Point(6));
    }
    void AddShape(ucpBodyId body) {
        const Vector2 corners[] = {Point(1), Point(1), Point(1), Point(1)};
        const int kind = m_random.Range(0, 3), type = m_random.Range(0, 2);
        const ucpShapeId shape = kind == 0   ? ucpCircleShapeNew(body, Number(0.2f, 1), corners[0], type)
                                 : kind == 1 ? ucpSegmentShapeNew(body, corners[0], corners[1], 0.1f, type)
                                             : ucpPolyShapeNew(body, corners, {}, Number(0, 0.1f), type);
        ucpSpaceAddShape(shape);
        ucpShapeSetSensor(shape, m_random.Range(0, 2));
        m_shapes.push_back(shape);
    }
    void AddConstraint(ucpBodyId a, ucpBodyId b) {
        const Vector2 p = Point(1), q = Point(1);
        const ucpConstraintId constraints[] = {ucpPinJointNew(a, b, p, q),
                                               ucpSlideJointNew(a, b, p, q, 0, Number(0, 2)),
                                               ucpPivotJointNew(a, b, Point(3)),
                                               ucpGrooveJointNew(a, b, p, q, Point(1)),
                                               ucpGearJointNew(a, b, 0, 2),
                                               ucpDampedSpringNew(a, b, p, q, 1, 50, 5),
                                               ucpRatchetJointNew(a, b, 0, 1),
                                               ucpDampedRotarySpringNew(a, b, 0, 50, 5),
                                               ucpSimpleMotorNew(a, b, Number(0, 2)),
                                               ucpRotaryLimitJointNew(a, b, -1, 1)};
        const int kept = m_random.Range(0, 10);
        for (int i = 0; i < 10; ++i)
            i == kept ? ucpSpaceAddConstraint(constraints[i]) : ucpRemoveConstraint(constraints[i]);
        m_constraints.push_back(constraints[kept]);
    }
    void Query(ucpShapeId shape) {
        ucpPointQueryInfo points[20];
        ucpSegmentQueryInfo hits[20];
        ucpSpaceShapeQuery(shape, points);
        ucpSpacePointQuery(Point(6), Number(0, 9), kEverything, points);
        ucpSpacePointQueryNearest(Point(6), Number(0, 99), kEverything, points[0]);
        ucpSpaceSegmentQuery(Point(6), Point(6), Number(0, 1), kEverything, hits);
    }

    Random m_random;
    std::vector<ucpBodyId> m_bodies;
    std::vector<ucpShapeId> m_shapes;
    std::vector<ucpConstraintId> m_constraints;
    std::set<std::pair<uint32_t, uint32_t>> m_touching;
};

TEST(RandomCallsTest, NeitherEndTheProgramNorConfuseTheContacts) {
    for (int seed = 0; seed < WholeOrShort(1000, 20) && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        RandomCalls calls(seed);
        for (int i = 0; i < 2000; ++i) {
            calls.Call();
            calls.Account();
        }
    }
}

}  // namespace
