/*
 * Runs the scene "physics" for set numbers of frames and measures what its bodies and joints do,
 * finding them by the names of their objects. Positions, angles and speeds are read from the
 * physics bodies, while keys and fingers go in through the engine's input. The fixture loads the
 * scene anew for each test, so a test may clear it or destroy its bodies.
 */
#include "Long.h"
#include "framework/Entity.h"
#include "tools/ToolScene.h"
#include "tools/physics/ChipmunkDebugDrag.h"
#include "tools/physics/ChipmunkShapes.h"
#include "tools/physics/ChipmunkTestBed.h"
#include "tools/physics/PhysicsScene.h"

using namespace ChipmunkEditor;
using namespace ChipmunkProWrapper;
using Engine::Key;

namespace {

class PhysicsScene : public ToolScene {
  protected:
    PhysicsScene() : ToolScene("physics") {}

    // The object must be there and have its physics body, as Get gives null for a name it can't
    // find.
    static ucpBodyId Body(std::string_view name) { return Get<ChipmunkBody>(name)->m_body->body; }
    static Vector2 PlaceOf(std::string_view name) { return ucpBodyGetPos(Body(name)); }
    static float DegreesOf(std::string_view name) { return ucpBodyGetAngle(Body(name)) * kRadiansToDegrees; }
    /// Between a joint's two points.
    template <class Joint>
    static float LengthOf(std::string_view name) {
        // Takes the two middle points of the outline as the ends, such as those at 2 and 3 out of
        // 6.
        const std::vector<Vector2> points = Get<Joint>(name)->Outline();
        return glm::distance(points[points.size() / 2 - 1], points[points.size() / 2]);
    }
    // Leaves out what isn't dynamic or has no physics body. The pointers don't keep the bodies
    // alive, so ask again after one was destroyed.
    static std::vector<ChipmunkBody*> Bodies() {
        std::vector<ChipmunkBody*> bodies;
        for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots()) {
            for (ChipmunkBody* body : root->FindAll<ChipmunkBody>()) {
                if (body->m_body && body->m_body->m_isDynamic) bodies.push_back(body);
            }
        }
        return bodies;
    }
    static Vector2 OnScreen(Vector2 place) {
        return Vector2(Engine::Camera::Main()->WorldToScreen(Vector3(place, 0)));
    }
};

/// The least and the greatest of what was seen.
struct Range {
    // Starts the wrong way round, so that the first value seen becomes both the least and the
    // greatest.
    float least = 1e9f, greatest = -1e9f;
    void See(float value) {
        least = std::min(least, value);
        greatest = std::max(greatest, value);
    }
};

TEST_F(PhysicsScene, ShowsWhatEachJointIsFor) {
    m_player.TakePicture("physics_start");
    Range pin, pinPlace, slide, spring, grooveY, pivot, gear, ratchet, limit, chain;
    const float motorStart = DegreesOf("Motor");
    // At 60 frames a second these are 10 seconds, in which the motor's 90 degrees a second add up
    // to 900.
    for (int i = 0; i < 600; ++i) {
        Step();
        pin.See(LengthOf<ChipmunkPinJoint>("Pin"));
        pinPlace.See(PlaceOf("Pin").x + 11.8f);
        slide.See(LengthOf<ChipmunkSlideJoint>("Slide"));
        spring.See(Get<ChipmunkDampedSpring>("Spring")->GetCurrentLength());
        const Vector2 onRail = PlaceOf("Puck") - Vector2(2.4f, 7.6f);
        // The rail falls by 0.4 for each unit to the right of (2.4, 7.6). At x = 3.4 it lies at
        // 7.2, where the sum is -0.4 + 0.4 = 0; another result tells how far the puck is above or
        // below.
        grooveY.See(onRail.y + 0.4f * onRail.x);
        pivot.See(LengthOf<ChipmunkPivotJoint>("Pivot"));
        ratchet.See(DegreesOf("Ratchet"));
        limit.See(DegreesOf("Limit"));
        // While the motor turns by 90, the gear turns by -180, so the sum stays the same. Its
        // value depends on the starting angles, which is why just its spread is checked below.
        gear.See(DegreesOf("Gear") + 2 * DegreesOf("Motor"));
        chain.See(PlaceOf("Hook").x -
                  Vector2(Get<ChipmunkChainCreator>("Hook")->m_chain.back()->Position()).x);
        if (i == 100) m_player.TakePicture("physics_moving");
    }
    m_player.TakePicture("physics_end");
    // A pin keeps its length, so both ends of the range are checked; the slide joint below has a
    // greatest length but may get shorter.
    EXPECT_NEAR(pin.least, 2.33f, 0.1) << "a pendulum";
    EXPECT_NEAR(pin.greatest, 2.33f, 0.1);
    EXPECT_LT(pinPlace.least, -0.8f);
    EXPECT_GT(pinPlace.greatest, 0.8f);
    EXPECT_NEAR(slide.greatest, 2, 0.1) << "a rope";
    EXPECT_LT(slide.least, 1.3f);
    EXPECT_GT(spring.greatest - spring.least, 1)
        << "bounces, and comes to rest where spring and weight agree";
    EXPECT_NEAR(Get<ChipmunkDampedSpring>("Spring")->GetCurrentLength(), 1.2f + 1.1f, 0.15);
    EXPECT_LT(std::max(grooveY.greatest, -grooveY.least), 0.1f) << "stays on its rail";
    EXPECT_GT(PlaceOf("Puck").x, 3.5f) << "and slides down";
    EXPECT_LT(pivot.greatest, 0.1f);
    EXPECT_LT(LengthOf<ChipmunkPivotJoint2>("Two points"), 0.1f) << "were 1.9 apart";
    EXPECT_NEAR(DegreesOf("Rotary spring"), 0, 3) << "was turned by 70";
    EXPECT_NEAR(DegreesOf("Motor") - motorStart, 900, 10) << "90 a second";
    EXPECT_LT(gear.greatest - gear.least, 5) << "twice as fast, the other way";
    EXPECT_LT(ratchet.least, -100) << "swings through";
    EXPECT_NEAR(ratchet.least, DegreesOf("Ratchet"), 16) << "doesn't turn back";
    EXPECT_NEAR(limit.least, -40, 3);
    EXPECT_GT(chain.greatest, 1) << "the chain swings to both sides";
    EXPECT_LT(chain.least, -3);
}

TEST_F(PhysicsScene, HasACarThatDrives) {
    Step(60);
    for (const auto& [key, way] : {std::pair(Key::Right, 1), std::pair(Key::Left, -1)}) {
        const float before = PlaceOf("Car").x;
        Engine::Input::KeyDown(key);
        Step(90);
        Engine::Input::KeyUp(key);
        // The sign makes both ways count as positive: 2 to the left is -2 * -1 = 2.
        EXPECT_GT((PlaceOf("Car").x - before) * static_cast<float>(way), 1.5f);
    }
    for (const char* wheel : {"Left wheel", "Right wheel"}) {
        for (const ChipmunkDampedSpring* spring :
             Engine::Scene::Find(wheel)->FindAll<ChipmunkDampedSpring>()) {
            const float spoke = glm::distance(PlaceOf(wheel), spring->m_bodyB->Position());
            EXPECT_NEAR(spoke, 0.8f, 0.35f) << "gives way a little";
        }
    }
}

TEST_F(PhysicsScene, StopsStepsAndClears) {
    ChipmunkTestBed* bed = Get<ChipmunkTestBed>("Physics");
    const auto fall = [] { return PlaceOf("Ball").y; };
    m_player.Press(Key::P);
    ASSERT_TRUE(bed->m_physicsPaused);
    const float height = fall();
    const int ticks = Main::m_gameTicks;
    Step(10);
    EXPECT_EQ(fall(), height);
    EXPECT_EQ(Main::m_gameTicks, ticks + 10) << "the clock goes on";
    // Read while the physics stand still, so the tick that F lets through must add just gravity's
    // share, -10 / 60 or about -0.167. The five frames after it show that the pause holds.
    const float speed = ucpBodyGetVel(Body("Ball")).y;
    m_player.Press(Key::F);
    Step(5);
    EXPECT_TRUE(bed->m_physicsPaused);
    EXPECT_NEAR(ucpBodyGetVel(Body("Ball")).y - speed, -10 / 60.0f, 0.001f) << "one tick";
    m_player.Press(Key::P);
    Step(5);
    EXPECT_LT(fall(), height - 0.01f);

    m_player.Press(Key::D);
    Step(2);
    EXPECT_TRUE(Bodies().empty());
    EXPECT_TRUE(EntityManager::GetEntitiesByTag("TestChipmunk").empty());
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
    Step(5);
}

TEST_F(PhysicsScene, LetsBodiesBeGrabbedAndThrown) {
    const ChipmunkDebugDrag* drag = Get<ChipmunkDebugDrag>("Physics");
    Step(120);
    const auto touch = [](Vector2 place, bool isFirst) {
        (isFirst ? Engine::Input::FingerDown : Engine::Input::FingerMove)(0, OnScreen(place), 1);
        Step();
    };
    touch({0, -10.6f}, true);
    Step(2);
    EXPECT_FALSE(drag->mouseConstraint) << "the floor stays where it is";
    Engine::Input::FingerUp(0, OnScreen({0, -10.6f}));
    Step(2);

    Vector2 place = PlaceOf("Ball");
    touch(place, true);
    Step(2);
    ASSERT_TRUE(drag->mouseConstraint);
    // Pulls the ball up by 6 units in 60 frames, which is 6 a second; let go at that pace, it must
    // still rise faster than 3.
    for (int i = 0; i < 60; ++i)
        touch(place += Vector2(0, 0.1f), false);
    EXPECT_LT(glm::distance(PlaceOf("Ball"), place), 0.6f);
    Engine::Input::FingerUp(0, OnScreen(place));
    Step(2);
    EXPECT_FALSE(drag->mouseConstraint);
    EXPECT_GT(ucpBodyGetVel(Body("Ball")).y, 3) << "it flies on";
    Step(180);

    touch(PlaceOf("Ball"), true);
    Step(2);
    ASSERT_TRUE(drag->mouseConstraint);
    // DestroyNow takes effect at once, so the hold must be gone before another frame runs. Lifting
    // the finger afterwards has to cope with nothing being held.
    Engine::Scene::Find("Ball")->DestroyNow();
    EXPECT_FALSE(drag->mouseConstraint) << "what is held may go";
    Step(2);
    Engine::Input::FingerUp(0, OnScreen(place));
    Step(2);
}

TEST_F(PhysicsScene, GoesOnWhenAnyBodyIsDestroyed) {
    // The joints' other ends among them, the frame that holds most of them last.
    while (!Bodies().empty()) {
        // Two frames let the object go before the bodies are listed again. The frame isn't among
        // the dynamic ones, so it is left over for the end.
        Bodies().front()->Owner()->Destroy();
        Step(2);
    }
    Engine::Scene::Find("Frame")->Destroy();
    Step(2);
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
}

TEST_F(PhysicsScene, KeepsEverythingInsideForLong) {
    // 10 minutes at 60 frames a second, or one minute in the short run.
    Step(WholeOrShort(36000, 3600));
    for (const ChipmunkBody* body : Bodies()) {
        const std::string name = body->Owner()->Name();
        const Vector2 place = body->Position();
        EXPECT_TRUE(std::abs(place.x) < 14 && std::abs(place.y) < 10.5f) << name;
        if (name != "Ball" && name != "Stone") continue;
        EXPECT_LT(place.y, -8) << name << " hangs in the air";
    }
    m_player.TakePicture("physics_late");
}

}  // namespace
