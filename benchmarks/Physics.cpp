/*
 * Measures the physics wrapper and its component system against the bare physics library, with two
 * armies pressing into each other. The functions at the top give each unit its side, place,
 * filters and push, and all the crowds take them from there, so a change reaches both sides of a
 * comparison. WrappedCrowd and PlainCrowd mirror each other step by step, and MakeCrowds lets them
 * meet before the timing starts. The component crowd instead shares one space between its measured
 * work and its baseline.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "benchmarks/Ratio.h"
#include "benchmarks/RunningFramework.h"
#include "native/ChipmunkProWrapper.h"
#include "native/Library.h"
#include "physics/ChipmunkProS.h"

using namespace ChipmunkProWrapper;
using namespace Chipmunk;

namespace {

constexpr int kUnits = 1500;
constexpr float kTick = 1 / 60.0f, kRadius = 0.5f, kSensorRadius = 0.6f;

// Two armies that push into each other. Each unit has a body, and a sensor that tells what it touches.

int SideOf(int unit) {
    // Even units form one army and odd units the other, 750 each.
    return unit % 2;
}
int TypeOf(int unit) {
    // Gives 20 or 21, the pair for which the crowds add their collision handler.
    return 20 + SideOf(unit);
}
Vector2 StartOf(int unit) {
    // Units are placed in pairs, one for each side, with 30 rows to a column, so 60 units fill one
    // column on both sides. Unit 61 is odd and gets row 0 and column 1, which puts it at x = 3 +
    // 1.2 = 4.2 and y = -17.
    const int row = unit / 2 % 30, column = unit / 60;
    return {(SideOf(unit) ? 1.0f : -1.0f) * (3 + 1.2f * column + 0.01f * row), 1.2f * row - 17};
}
ucpShapeFilter FilterOf(int unit, bool sensor) {
    // Every unit has a group of its own, and shapes of one group do not collide, so a body never
    // touches its own sensor. The added 100 keeps unit 0 out of group 0, which the library takes
    // as no group.
    return {100u * unit + 100, sensor ? 4u : SideOf(unit) ? 2u : 1u, 4365095};
}
ucpShapeFilter TargetsOf(int unit) {
    // The mask holds only the bodies of the other side: 2 for an even unit, 1 for an odd one.
    // Sensors have category 4 and are never found.
    return {100u * unit + 100, 4, SideOf(unit) ? 1u : 2u};
}
Vector2 PushAt(Vector2 position) {
    // The push has the same strength at any distance, 0.5, and leans towards the middle line more
    // than towards the middle row. At {-4, 0} it is {0.5, 0}.
    return ucpvnormalize_safe({-position.x, -0.3f * position.y}) * 0.5f;
}

class WrappedCrowd {
  public:
    WrappedCrowd() {
        // The wrapper's calls name no space, so all crowds share one. It is freed first because a
        // crowd may be made more than once in a run, and bodies of an earlier crowd must not be
        // used after this.
        ucpFree();
        ucpInitialize();
        // These values must stay equal to those in PlainCrowd, or the two sides would solve
        // different problems.
        ucpSpaceSetIterations(3);
        ucpSpaceSetCollisionSlop(0.0001f);
        ucpSpaceSetCollisionBias(0.001f);
        ucpSpaceSetSleepTimeThreshold(0.5f);
        ucpSpaceSetIdleSpeedThreshold(0.5f);
        ucpSpaceAddCollisionHandler(20, 21, true, false, true);
        for (int i = 0; i < kUnits; ++i) {
            const ucpBodyId body = ucpAddBody(1, 1, i);
            ucpBodySetPos(body, StartOf(i));
            ucpBodySetLinearDamp(body, Vector2(0.001f));
            // The solid circle comes first, then a sensor that is 0.1 wider and so notices a
            // neighbour before the bodies touch.
            for (bool sensor : {false, true}) {
                const ucpShapeId shape =
                    ucpCircleShapeNew(body, sensor ? kSensorRadius : kRadius, Vector2(0), TypeOf(i));
                ucpSpaceAddShape(shape);
                ucpShapeSetSensor(shape, sensor);
                ucpShapeSetElasticity(shape, 0.5f);
                ucpShapeSetFilter(shape, FilterOf(i, sensor));
            }
            m_bodies.push_back(body);
        }
    }

    void Tick() {
        for (ucpBodyId body : m_bodies) {
            const Vector2 position = ucpBodyGetPos(body);
            ucpBodyApplyImpulseAtWorldPoint(body, PushAt(position), position);
            const Vector2 velocity = ucpBodyGetVel(body);
            // Comparing squares saves a root for the slow units. A velocity of {3, 4} has 25 > 16
            // and becomes {2.4, 3.2}, which has length 4.
            if (ucpvlengthsq(velocity) > 16) ucpBodySetVel(body, ucpvnormalize_safe(velocity) * 4.0f);
        }
        // Cleared before the step, so that the lists read after it hold the contacts of this tick
        // alone.
        ucpClearCollisionLists();
        ucpSpaceStep(kTick);
        benchmark::DoNotOptimize(ucpGetBeginCollisions());
        benchmark::DoNotOptimize(ucpGetSeparateCollisions());
    }

    void Query() {
        ucpPointQueryInfo found[150];
        ucpSegmentQueryInfo hits[25];
        // Takes 50 units. The step is even, so all of them belong to the first army and look for
        // the second.
        for (int i = 0; i < kUnits; i += 30) {
            const Vector2 position = ucpBodyGetPos(m_bodies[i]);
            benchmark::DoNotOptimize(ucpSpacePointQuery(position, 2, TargetsOf(i), found));
            benchmark::DoNotOptimize(ucpSpacePointQuery(position, 10, TargetsOf(i), found));
            benchmark::DoNotOptimize(ucpSpacePointQueryNearest(position, 100, TargetsOf(i), found[0]));
            // The line runs level from the unit to x = 0, where the armies meet.
            benchmark::DoNotOptimize(ucpSpaceSegmentQuery(position, {0, position.y}, 1, TargetsOf(i), hits));
        }
    }

  private:
    std::vector<ucpBodyId> m_bodies;
};

/// The same through the library alone.
class PlainCrowd {
  public:
    PlainCrowd() : m_space(cpSpaceNew()) {
        cpSpaceSetIterations(m_space, 3);
        cpSpaceSetCollisionSlop(m_space, 0.0001);
        cpSpaceSetCollisionBias(m_space, 0.001);
        cpSpaceSetSleepTimeThreshold(m_space, 0.5);
        cpSpaceSetIdleSpeedThreshold(m_space, 0.5);
        // The share of velocity that is left after a second, for the whole space, where the
        // wrapped crowd sets it on each body. A tick keeps 0.001 to the power of 1/60, about 0.89.
        cpSpaceSetDamping(m_space, 0.001);
        cpCollisionHandler* handler = cpSpaceAddCollisionHandler(m_space, 20, 21);
        // The handler keeps the address of this member, so a crowd must not be copied or moved
        // once it is made. MakeCrowds holds it by a shared pointer.
        handler->userData = &m_contacts;
        handler->beginFunc = [](cpArbiter* contact, cpSpace*, void* contacts) -> cpBool {
            Keep(contact, contacts);
            // A false result would make the library ignore the pair until it separates, and the
            // armies would pass through each other.
            return cpTrue;
        };
        handler->preSolveFunc = [](cpArbiter*, cpSpace*, void*) -> cpBool { return cpTrue; };
        handler->postSolveFunc = [](cpArbiter*, cpSpace*, void*) {};
        handler->separateFunc = [](cpArbiter* contact, cpSpace*, void* contacts) { Keep(contact, contacts); };
        for (int i = 0; i < kUnits; ++i) {
            cpBody* body = cpSpaceAddBody(m_space, cpBodyNew(1, 1));
            cpBodySetPosition(body, ToLibrary(StartOf(i)));
            for (bool sensor : {false, true}) {
                cpShape* shape = cpCircleShapeNew(body, sensor ? kSensorRadius : kRadius, cpvzero);
                cpShapeSetSensor(shape, sensor);
                cpShapeSetElasticity(shape, 0.5);
                cpShapeSetCollisionType(shape, TypeOf(i));
                cpShapeSetFilter(shape, ToFilter(FilterOf(i, sensor)));
                cpSpaceAddShape(m_space, shape);
            }
            m_bodies.push_back(body);
        }
    }

    void Tick() {
        for (cpBody* body : m_bodies) {
            const cpVect position = cpBodyGetPosition(body);
            cpBodyApplyImpulseAtWorldPoint(body, ToLibrary(PushAt(FromLibrary(position))), position);
            const cpVect velocity = cpBodyGetVelocity(body);
            if (cpvlengthsq(velocity) > 16) cpBodySetVelocity(body, cpvclamp(velocity, 4));
        }
        // The callbacks fill this list during the step. Clearing keeps its memory, so later ticks
        // seldom allocate.
        m_contacts.clear();
        cpSpaceStep(m_space, kTick);
    }

    void Query() {
        for (int i = 0; i < kUnits; i += 30) {
            const cpVect position = cpBodyGetPosition(m_bodies[i]);
            const cpShapeFilter filter = ToFilter(TargetsOf(i));
            for (float distance : {2.0f, 10.0f}) {
                // Each distance starts with an empty list, as the callback only appends.
                m_points.clear();
                cpSpacePointQuery(
                    m_space, position, distance, filter,
                    [](cpShape* shape, cpVect point, cpFloat distance, cpVect gradient, void* points) {
                        static_cast<std::vector<cpPointQueryInfo>*>(points)->push_back(
                            {shape, point, distance, gradient});
                    },
                    &m_points);
            }
            cpPointQueryInfo nearest;
            benchmark::DoNotOptimize(cpSpacePointQueryNearest(m_space, position, 100, filter, &nearest));
            m_hits.clear();
            cpSpaceSegmentQuery(
                m_space, position, {0, position.y}, 1, filter,
                [](cpShape* shape, cpVect point, cpVect normal, cpFloat alpha, void* hits) {
                    static_cast<std::vector<cpSegmentQueryInfo>*>(hits)->push_back(
                        {shape, point, normal, alpha});
                },
                &m_hits);
        }
    }

  private:
    // Static, because the library's callbacks are plain functions without an object. The pointer
    // must be the list given as userData, since the cast cannot check it.
    static void Keep(cpArbiter* contact, void* contacts) {
        cpShape *a, *b;
        cpArbiterGetShapes(contact, &a, &b);
        static_cast<std::vector<std::pair<cpShape*, cpShape*>>*>(contacts)->emplace_back(a, b);
    }
    static cpShapeFilter ToFilter(const ucpShapeFilter& filter) {
        return {filter.group, filter.categories, filter.mask};
    }

    cpSpace* m_space;
    std::vector<cpBody*> m_bodies;
    std::vector<std::pair<cpShape*, cpShape*>> m_contacts;
    std::vector<cpPointQueryInfo> m_points;
    std::vector<cpSegmentQueryInfo> m_hits;
};

/// Both crowds after the armies have met.
std::pair<std::shared_ptr<WrappedCrowd>, std::shared_ptr<PlainCrowd>> MakeCrowds() {
    auto wrapped = std::make_shared<WrappedCrowd>();
    auto plain = std::make_shared<PlainCrowd>();
    // 300 ticks are 5 seconds of simulated time. Both crowds take the same number, so that they
    // are compared at the same stage of the fight.
    for (int i = 0; i < 300; ++i) {
        wrapped->Tick();
        plain->Tick();
    }
    return {wrapped, plain};
}

// Counts the events so that the handler does a little work. Nothing reads it.
int g_heard = 0;
void Hear(const ucpCollisionPair&, ucpCollisionPhase) {
    ++g_heard;
}

/// The armies as components, which gravity drives into each other.
void MakeCrowdOfComponents() {
    // Physics is shut down before the framework starts anew, and initialized only after that,
    // since preparing may happen more than once.
    ChipmunkProS::Shutdown();
    StartFramework();
    ChipmunkProS::Initialize();
    ucpSpaceSetIterations(3);
    ucpSpaceSetCollisionSlop(0.0001f);
    for (int i = 0; i < kUnits; ++i) {
        std::vector<ucpShape> shapes;
        for (bool sensor : {false, true}) {
            const ucpShapeFilter filter = FilterOf(i, sensor);
            shapes.push_back(
                ucpCircleShape(sensor ? kSensorRadius : kRadius, {.categories = filter.categories,
                                                                  .mask = filter.mask,
                                                                  .mass = 0.5f,
                                                                  .elasticity = 0.5f,
                                                                  .collisionType = TypeOf(i),
                                                                  .sensor = sensor,
                                                                  .group = filter.group}));
        }
        TransformC* tc = TransformS::AddComponent(EntityManager::AddEntity(), Vector3(StartOf(i), 0));
        ChipmunkBodyC* body = ChipmunkProS::AddDynamicBody(tc, shapes);
        ucpBodySetLinearDamp(body->body, Vector2(0.001f));
        // The push is an impulse for each tick, and 60 ticks make a second, so 0.5 becomes an
        // acceleration of 30 for a mass of 1. It keeps the direction of the starting place, while
        // the other crowds work out their push anew in each tick.
        ucpBodySetGravity(body->body, PushAt(StartOf(i)) * 60.0f);
        // Unit i + 1 is always of the other side, so even units listen for 20 against 21 and odd
        // ones for 21 against 20.
        ChipmunkProS::AddCollisionHandler(body, &Hear, TypeOf(i), TypeOf(i + 1),
                                          {ucpCollisionPhase::Begin, ucpCollisionPhase::Separate});
    }
}

/// A tick of a battle's physics, with the contacts between the two sides.
const bool g_step = CompareTimes("physics_step", [] {
    const auto [wrapped, plain] = MakeCrowds();
    // The closures hold the shared pointers, which keep the crowds alive after this function
    // returns.
    return Contest{.measured = [wrapped = wrapped] { wrapped->Tick(); },
                   .baseline = [plain = plain] { plain->Tick(); }};
});

/// The same tick with components: handlers hear of the contacts, and the transforms follow. Both kinds of
/// tick move the same crowd on.
const bool g_system = CompareTimes("physics_system", [] {
    MakeCrowdOfComponents();
    for (int i = 0; i < 300; ++i)
        ChipmunkProS::Update(kTick);
    return Contest{.measured =
                       [] {
                           ChipmunkProS::Update(kTick);
                           TransformS::Update();
                       },
                   .baseline =
                       [] {
                           // The same step that runs inside the measured update, on the same
                           // space, so the ratio shows what the components add to it.
                           ucpClearCollisionLists();
                           ucpSpaceStep(kTick);
                       }};
});

/// 50 units look for targets nearby, far away and in a line.
const bool g_queries = CompareTimes("physics_queries", [] {
    // Queries move nothing, so every call meets the same positions.
    const auto [wrapped, plain] = MakeCrowds();
    return Contest{.measured = [wrapped = wrapped] { wrapped->Query(); },
                   .baseline = [plain = plain] { plain->Query(); }};
});

}  // namespace
