/*
 * Checks how physics bodies stay in step with their transforms and entities. A test builds a
 * transform with At, adds a body to it through ChipmunkProS, changes one side or the other and
 * calls Step, then reads both. The body takes its place from the transform when it is added; after
 * that, steps carry the place from the body to the transform, unless the body sleeps, is static
 * and unmoved, or has an inactive entity. The figures rest on a step of 1/60, so a velocity of 60
 * moves a body by 1.
 */
#include <cmath>

#include "PhysicsTest.h"

namespace {

constexpr float kPi = 3.14159265f;

class BodiesTest : public PhysicsTest {};

TEST_F(BodiesTest, BeginWhereTheirTransformsAre) {
    // An angle is read back within half a turn either way: 270 degrees comes out as 270 - 360 =
    // -90, which is -kPi / 2, while 180 stays at +kPi.
    for (auto [degrees, radians] : {std::pair(0.0f, 0.0f), {90, kPi / 2}, {180, kPi}, {270, -kPi / 2}}) {
        for (auto add :
             {ChipmunkProS::AddDynamicBody, ChipmunkProS::AddKinematicBody, ChipmunkProS::AddStaticBody}) {
            // The functions are called through pointers, which carry no default arguments, so the
            // last nullptr has to be written out.
            const ChipmunkBodyC* body = add(At({3, 4, 5}, degrees), {}, nullptr);
            EXPECT_EQ(ucpBodyGetPos(body->body), Vector2(3, 4));
            EXPECT_NEAR(ucpBodyGetAngle(body->body), radians, 1e-5f);
            EXPECT_EQ(EntityManager::GetComponentByEntity<ChipmunkBodyC>(body->p_entity), body);
        }
    }
}

TEST_F(BodiesTest, WeighWhatTheirShapesDo) {
    // A solid disc has a moment of m * r² / 2, so heavy gives 2 * 1 / 2 = 1, and the ring, with
    // both radii 1, gives 2 * (1 + 1) / 2 = 2. A shape without mass adds 1 to the mass and 1 to
    // the moment, so light and heavy together make 3 and 2.
    const ucpCircleShape light(1, {.mass = 0}), heavy(1, {.mass = 2}), ring = [] {
        ucpCircleShape shape(1, {.mass = 2});
        shape.innerRadius = 1;
        return shape;
    }();
    // About its own middle the box has 6 * (2² + 2²) / 12 = 4, and lying 3 off the body's centre
    // adds 6 * 3² = 54.
    const ucpPolyShape box(2, 2, {.offset = {3, 0}, .mass = 6});
    // The expected 4 is that of a thin rod of length 2 about its middle, 12 * 2² / 12: neither the
    // radius nor the offset of 9 counts.
    const ucpSegmentShape line({-1, 0}, {1, 0}, 0.5f, {.offset = {0, 9}, .mass = 12});
    const struct {
        std::vector<ucpShape> shapes;
        float mass, moment;
    } cases[] = {
        {{}, 1, 1},
        {{heavy}, 2, 1},
        {{ring}, 2, 2},
        {{heavy, heavy}, 4, 2},
        {{light, heavy}, 3, 2},
        {{box}, 6, 6 * 9 + 4},
        {{line}, 12, 4},
    };
    for (const auto& [shapes, mass, moment] : cases) {
        const ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), shapes);
        EXPECT_FLOAT_EQ(ucpBodyGetMass(body->body), mass);
        EXPECT_FLOAT_EQ(ucpBodyGetMoment(body->body), moment);
        EXPECT_EQ(body->shapes.size(), shapes.size());
    }
}

TEST_F(BodiesTest, LeadTheirTransforms) {
    ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({1, 2, 7}), {Circle()});
    ucpBodySetVel(body->body, {60, 0});
    ucpBodySetAngVel(body->body, kPi);
    // The step overwrites x, y and the turn given here with the body's: x is 1 + 60 / 60 = 2, and
    // the turn is 180 / 60 = 3 degrees, not 30. The depth of 8 is kept.
    TransformS::SetGlobalTransform(body->TC, {-5, -5, 8}, {0, 0, 30});
    Step();
    EXPECT_NEAR(PlaceOf(body).x, 2, 1e-4f);
    EXPECT_NEAR(PlaceOf(body).y, 2, 1e-4f);
    EXPECT_EQ(PlaceOf(body).z, 8) << "depth is the game's";
    EXPECT_NEAR(body->TC->transform->Euler().z, 3, 1e-3f);

    EntityManager::SetActivityOfEntity(body->p_entity, {.active = false});
    Step();
    EXPECT_NEAR(PlaceOf(body).x, 2, 1e-4f) << "without its entity's activity nothing is shown";
}

TEST_F(BodiesTest, AsleepLeaveTheirTransformsAlone) {
    // Ten steps last about 0.17 s, well past the 0.05 s that a body must be idle before it falls
    // asleep.
    ucpSpaceSetSleepTimeThreshold(0.05f);
    ucpSpaceSetIdleSpeedThreshold(0.5f);
    ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    Step(10);
    EXPECT_TRUE(body->m_isSleeping);
    TransformS::SetGlobalPosition(body->TC, {5, 0, 0});
    Step();
    EXPECT_EQ(PlaceOf(body).x, 5);
    // A new velocity wakes the body. Its own place was still 0 while the transform stood at 5, so
    // the transform ends at 0 + 1 = 1, not at 6.
    ucpBodySetVel(body->body, {60, 0});
    Step();
    EXPECT_FALSE(body->m_isSleeping);
    EXPECT_NEAR(PlaceOf(body).x, 1, 1e-4f);
}

TEST_F(BodiesTest, TakeTheScaleOfTheirTransforms) {
    // Each stands 3 from a mover that has a radius of 1 and comes within reach only once the other has grown.
    for (auto add :
         {ChipmunkProS::AddDynamicBody, ChipmunkProS::AddKinematicBody, ChipmunkProS::AddStaticBody}) {
        TransformC* tc = At({0, 0, 0});
        // The scaled radius of 2.5 and the other's 1 reach 3.5, more than the distance of 3, so
        // the two are pushed apart. Unscaled they would reach only 2.
        TransformS::SetScale(tc, 2.5f);
        ChipmunkBodyC* grown = add(tc, {Circle()}, nullptr);
        ChipmunkBodyC* other = ChipmunkProS::AddDynamicBody(At({3, 0, 0}), {Circle()});
        Step(30);
        EXPECT_EQ(ucpBodyGetScale(grown->body), 2.5f);
        EXPECT_GT(PlaceOf(other).x, 3.05f) << static_cast<int>(ucpBodyGetType(grown->body));
        ChipmunkProS::RemoveBody(grown);
        ChipmunkProS::RemoveBody(other);
    }
}

TEST_F(BodiesTest, PutSomewherePushForOneStep) {
    Main::SetTimeScale(0.5f);
    ChipmunkBodyC* body = ChipmunkProS::AddKinematicBody(At({0, 0, 4}, 10), {Circle()});
    Step();
    // A kinematic body that is put elsewhere has, for one step, the velocity that would have
    // carried it there: 3 units in 1/60 make 180. The angle of 350 degrees is kept as given and
    // doesn't become -10.
    ucpBodySetPos(body->body, {3, 0});
    ucpBodySetAngle(body->body, 350 * kDegreesToRadians);
    Step();
    EXPECT_EQ(PlaceOf(body), Vector3(3, 0, 4));
    EXPECT_NEAR(body->TC->transform->Euler().z, 350, 1e-3f);
    EXPECT_NEAR(ucpBodyGetVel(body->body).x, 180, 1e-2f)
        << "by game time, which is slower, for the scaled step";
    // The velocity must be gone by the next step, since 180 would carry the body on by 3 with each
    // one.
    for (int i = 0; i < 3; ++i) {
        Step();
        EXPECT_EQ(ucpBodyGetVel(body->body), Vector2(0));
        EXPECT_EQ(PlaceOf(body), Vector3(3, 0, 4)) << "it doesn't drift";
        EXPECT_NEAR(ucpBodyGetAngle(body->body), 350 * kDegreesToRadians, 1e-5f) << "nor turn on";
    }
    // A shift of 0.00005 would amount to a velocity of 0.003. That is dropped, yet the transform
    // still takes the exact place.
    ucpBodySetPos(body->body, {3.00005f, 0});
    Step();
    EXPECT_EQ(ucpBodyGetVel(body->body), Vector2(0)) << "too little to push";
    EXPECT_EQ(PlaceOf(body).x, 3.00005f);
    // With a time scale of 0 there is no time to divide the shift by, so the velocity stays 0
    // while the new place still reaches the transform.
    Main::SetTimeScale(0);
    ucpBodySetPos(body->body, {0, 0});
    Step();
    EXPECT_EQ(ucpBodyGetVel(body->body), Vector2(0)) << "no time passed";
    EXPECT_EQ(PlaceOf(body).x, 0);
}

// A static body hands its place to the transform in the step after it was moved. Later steps leave
// both alone, so moving the transform to 7 doesn't bring the body along from 5.
TEST_F(BodiesTest, StaticFollowOnlyOnce) {
    ChipmunkBodyC* body = ChipmunkProS::AddStaticBody(At({0, 0, 0}), {Circle()});
    ucpBodySetPos(body->body, {5, 0});
    Step();
    EXPECT_EQ(PlaceOf(body).x, 5);
    TransformS::SetGlobalPosition(body->TC, {7, 0, 0});
    Step();
    EXPECT_EQ(PlaceOf(body).x, 7);
    EXPECT_EQ(ucpBodyGetPos(body->body).x, 5);
}

TEST_F(BodiesTest, SwitchedOffMeetNothingUntilTheyAreSwitchedOnAgain) {
    ChipmunkBodyC* wall = ChipmunkProS::AddStaticBody(At({5, 0, 0}), {Circle()});
    ChipmunkBodyC* placed = ChipmunkProS::AddKinematicBody(At({5, 3, 0}), {Circle()});
    ChipmunkBodyC* ball = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    ChipmunkProS::SetBodyGravity(ball, {0, -1});
    // The mask comes before the categories here, while ucpShapeFilter lists group, categories,
    // mask: 0x11 and 0x4 are read back as {0, 0x4, 0x11}.
    ChipmunkProS::SetBodyShapeFilter(ball, 0x11, 0x4);
    const auto filter = [](const ChipmunkBodyC* body) { return ucpShapeGetFilter(body->shapes[0].shapePtr); };
    const ucpShapeFilter wallFilter = filter(wall), placedFilter = filter(placed), ballFilter = filter(ball);
    EXPECT_EQ(ballFilter, (ucpShapeFilter{0, 0x4, 0x11}));
    const float moment = ucpBodyGetMoment(ball->body), placedMoment = ucpBodyGetMoment(placed->body);

    for (int twice = 0; twice < 2; ++twice) {
        ucpBodySetVel(ball->body, {9, 9});
        for (const ChipmunkBodyC* body : {wall, placed, ball}) {
            // Switching off is asked for again while the body is already off. A repeat that saved
            // the filter and the moment anew would save the emptied filter and the infinite
            // moment, and the originals could not come back.
            for (bool without : {true, false})
                EntityManager::SetActivityOfEntity(body->p_entity, {.active = false, .physics = !without});
            EntityManager::SetActivityOfEntity(body->p_entity, {.active = false, .physics = true});
        }
        EXPECT_TRUE(ball->m_isDisabled);
        EXPECT_EQ(filter(ball), ucpShapeFilter());
        EXPECT_EQ(filter(placed), ucpShapeFilter());
        // The static body keeps its filter, unlike the other two.
        EXPECT_EQ(filter(wall), wallFilter);
        EXPECT_TRUE(std::isinf(ucpBodyGetMoment(ball->body)));
        Step(5);
        EXPECT_EQ(ucpBodyGetPos(ball->body), Vector2(0));

        for (const ChipmunkBodyC* body : {wall, placed, ball})
            EntityManager::SetActivityOfEntity(body->p_entity, {.active = true, .physics = true});
        EXPECT_FALSE(ball->m_isDisabled);
        EXPECT_EQ(filter(ball), ballFilter);
        EXPECT_EQ(filter(placed), placedFilter);
        EXPECT_EQ(ucpBodyGetMoment(ball->body), moment);
        EXPECT_EQ(ucpBodyGetMoment(placed->body), placedMoment);
        EXPECT_EQ(ucpBodyGetGravity(ball->body), Vector2(0, -1));
    }
}

TEST_F(BodiesTest, ChangeTheirKindAndBack) {
    ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle(2)});
    for (ucpBodyType type : {ucpBodyType::KINEMATIC, ucpBodyType::STATIC}) {
        // The change of kind has to drop this velocity. If it were kept, three steps would take
        // the body 3 units away.
        ucpBodySetVel(body->body, {60, 0});
        ChipmunkProS::SetBodyType(body, type);
        EXPECT_EQ(body->m_isKinematic, type == ucpBodyType::KINEMATIC);
        EXPECT_EQ(body->m_isStatic, type == ucpBodyType::STATIC);
        EXPECT_FALSE(body->m_isDynamic);
        Step(3);
        EXPECT_EQ(ucpBodyGetPos(body->body), Vector2(0));
        ChipmunkProS::SetBodyType(body, ucpBodyType::DYNAMIC);
        EXPECT_TRUE(body->m_isDynamic && !body->m_isKinematic && !body->m_isStatic);
        EXPECT_EQ(ucpBodyGetMass(body->body), 1);
        EXPECT_EQ(ucpBodyGetMoment(body->body), 2);
        Step(3);
        EXPECT_EQ(ucpBodyGetPos(body->body), Vector2(0)) << "it was stilled";
    }
}

TEST_F(BodiesTest, HaveFiltersThatChangeInParts) {
    ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(
        At({0, 0, 0}),
        {ucpCircleShape(1, {.categories = 1, .mask = 2, .group = 3}), ucpCircleShape(1, {.categories = 4})});
    const auto filters = [&] {
        return std::pair(ucpShapeGetFilter(body->shapes[0].shapePtr),
                         ucpShapeGetFilter(body->shapes[1].shapePtr));
    };
    using Filters = std::pair<ucpShapeFilter, ucpShapeFilter>;
    // The second shape was given categories only, and its mask comes out equal to them. That holds
    // at creation alone: when the categories become 8 below, the mask stays 4.
    EXPECT_EQ(filters(), (Filters{{3, 1, 2}, {0, 4, 4}}));
    ChipmunkProS::SetBodyShapeGroup(body, 9);
    EXPECT_EQ(filters(), (Filters{{9, 1, 2}, {9, 4, 4}}));
    ChipmunkProS::SetBodyShapeCategories(body, 8);
    EXPECT_EQ(filters(), (Filters{{9, 8, 2}, {9, 8, 4}}));
    ChipmunkProS::SetBodyShapeMask(body, 16);
    EXPECT_EQ(filters(), (Filters{{9, 8, 16}, {9, 8, 16}}));
    ChipmunkProS::SetShapeFilter(body->shapes[1], 0x11, 0x4);
    EXPECT_EQ(filters(), (Filters{{9, 8, 16}, {9, 0x4, 0x11}}));
}

TEST_F(BodiesTest, SlowDownByTheTick) {
    ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    // The factor applies once per step and to each axis by itself: 10 * 0.9 = 9 for x, while 1
    // leaves y at 10.
    ChipmunkProS::SetBodyLinearDamp(body, {0.9f, 1});
    ucpBodySetVel(body->body, {10, 10});
    Step();
    EXPECT_NEAR(ucpBodyGetVel(body->body).x, 9, 1e-3f);
    EXPECT_NEAR(ucpBodyGetVel(body->body).y, 10, 1e-3f);
}

TEST_F(BodiesTest, AreFoundByShapeIndexAndTag) {
    ChipmunkBodyC* body = ChipmunkProS::AddStaticBody(
        At({0, 0, 0}),
        {ucpCircleShape(1), ucpCircleShape(2, {.tag = "head"}), ucpCircleShape(3, {.tag = "head"})});
    const ucpShapeId shape = body->shapes[1].shapePtr;
    EXPECT_EQ(ChipmunkProS::GetBodyByShape(shape), body);
    EXPECT_EQ(ChipmunkProS::GetBodyByIndex(ucpGetBodyComponentIndexByShape(shape)), body);
    // Two shapes have this tag, and the first of them is returned.
    EXPECT_EQ(ChipmunkProS::GetBodyShapeByTag(body, "head"), &body->shapes[1]);
    EXPECT_EQ(ChipmunkProS::GetBodyShapeByTag(body, ""), nullptr);
    EXPECT_EQ(ChipmunkProS::GetBodyShapeByTag(body, "tail"), nullptr);

    ChipmunkProS::RemoveBody(body);
    EXPECT_EQ(ChipmunkProS::GetBodyByShape(shape), nullptr);
    EXPECT_EQ(ChipmunkProS::GetBodyByShape({}), nullptr);
    // -1 and 100000 lie outside the pool, and 99 is the first slot that a new pool gives out, so
    // it held the body that was just removed.
    for (int index : {-1, 0, 99, 100000})
        EXPECT_EQ(ChipmunkProS::GetBodyByIndex(index), nullptr);
}

TEST_F(BodiesTest, GoWithTheirEntities) {
    const Handle<ChipmunkBodyC> body = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    body->customObject = New<Object>();
    EntityManager::RemoveEntity(body->p_entity);
    Step();
    EXPECT_FALSE(body);
    EXPECT_EQ(ucpGetTotalBodyCount(), 0);
    ChipmunkProS::RemoveBody(body);
    EXPECT_NE(ChipmunkProS::AddDynamicBody(At({0, 0, 0})), nullptr);
}

TEST_F(BodiesTest, AreCrushedBetweenOthersOnly) {
    ucpSpaceSetGravity({0, -10});
    ChipmunkProS::AddStaticBody(At({0, 0, 0}), {Circle()});
    ChipmunkBodyC* under = ChipmunkProS::AddDynamicBody(At({0, 2, 0}), {Circle()});
    Step(2);
    // Its own weight of 1 * 10 is already above the limit of 5. The answer is no because it is
    // pressed from below only; the 100 * 10 = 1000 on top of it changes that.
    EXPECT_FALSE(ChipmunkProS::IsCrushing(under, 5, 0.5f));
    ChipmunkProS::AddDynamicBody(At({0, 4, 0}), {ucpCircleShape(1, {.categories = 1, .mass = 100})});
    Step(10);
    EXPECT_TRUE(ChipmunkProS::IsCrushing(under, 5, 0.5f));
    EXPECT_FALSE(ChipmunkProS::IsCrushing(under, 1e6f, 0.5f));
}

using WorldTest = PhysicsTest;

TEST_F(WorldTest, IsFreedOnlyWhenEmptyAndMadeAgain) {
    ChipmunkBodyC* lobby = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    // With a body still there, Free must leave it in the world, and Initialize brings back the
    // gravity that makes it fall.
    ChipmunkProS::Free();
    ChipmunkProS::Initialize();
    Step(2);
    EXPECT_EQ(ucpGetTotalBodyCount(), 1);
    EXPECT_LT(PlaceOf(lobby).y, 0) << "the first settings hold again";

    EntityManager::RemoveEntity(lobby->p_entity);
    // Update carries out the removal, so Free finds the world empty. The step that follows has to
    // get by without a world.
    EntityManager::Update();
    ChipmunkProS::Free();
    Step();
    ChipmunkProS::Initialize();
    ChipmunkBodyC* next = ChipmunkProS::AddDynamicBody(At({0, 0, 0}), {Circle()});
    Step(2);
    EXPECT_LT(PlaceOf(next).y, 0);
    EXPECT_EQ(ucpGetTotalBodyCount(), 1);
}

}  // namespace
