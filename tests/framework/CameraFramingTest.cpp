#include "support/Framework.h"

using namespace Engine;

namespace {

using Framing = ScreenTest;

TransformC* At(float x, float y) {
    TransformC* tc = EntityManager::AddEntityWithTC();
    TransformS::SetPosition(tc, {x, y, 0});
    return tc;
}

void Expect(const cpBB& box, float l, float b, float r, float t) {
    EXPECT_NEAR(box.l, l, 1e-4) << box.ToString();
    EXPECT_NEAR(box.b, b, 1e-4) << box.ToString();
    EXPECT_NEAR(box.r, r, 1e-4) << box.ToString();
    EXPECT_NEAR(box.t, t, 1e-4) << box.ToString();
}

TEST_F(Framing, BacksTheCameraOffUntilAllTargetsFit) {
    const Vector3 before = CameraS::m_mainCamera->Owner()->Position();
    Step();
    EXPECT_EQ(CameraS::m_mainCamera->Owner()->Position(), before) << "without targets it stays";

    CameraTargetC* left = CameraS::AddTargetComponent(At(-8, 0), 4, 6);
    CameraTargetC* right = CameraS::AddTargetComponent(At(8, 1), 4, 6);
    left->interpolateSpeed = 1;
    Step();
    Expect(CameraS::m_mainCameraFrame, -10, -3, 10, 4);
    EXPECT_EQ(CameraS::m_mainCameraRotateTC->transform->Position(), Vector3(0, 0.5f, 0));
    Step(800);
    // The wider side touches both edges of the screen once the first distance has worn off.
    const Camera& camera = *CameraS::m_mainCamera;
    const float halfWidth = std::tan(20 * kDegreesToRadians * 400 / 300);
    EXPECT_NEAR(camera.Owner()->LocalPosition().z, -10 / halfWidth, 1e-3);

    right->m_active = false;
    Step();
    Expect(CameraS::m_mainCameraFrame, -10, -3, -6, 3);
    EntityManager::RemoveEntity(left->p_entity);
    CameraS::RemoveAllTargetComponents();
    Step();
    EXPECT_EQ(CameraS::GetCameraInterpolationSpeed(), 1);
    EXPECT_EQ(CameraS::GetCameraAngleLimit(), Vector2(999));
    EXPECT_TRUE(CameraS::CalculateMergedTargetBB().isNull());
}

TEST_F(Framing, LeadsTheWayThatATargetMoves) {
    const struct {
        void (*set)(CameraTargetC&);
        float l, b, r, t;
    } cases[] = {
        {[](CameraTargetC&) {}, 0, -1, 2, 1},
        {[](CameraTargetC& c) { c.frameGrowVelocityMultiplier = {2, 2}; }, 0, -1, 4, 1},
        {[](CameraTargetC& c) { c.framePosVelocityMultiplier = {2, 2}; }, 2, -1, 4, 1},
        {[](CameraTargetC& c) { c.frameScaleVelocityMultiplier = 1; }, -1, -2, 3, 2},
        {[](CameraTargetC& c) { c.frameWorldBounds = {-5, -0.5f, 1.5f, 5}; }, 0, -0.5f, 1.5f, 1},
        {[](CameraTargetC& c) { c.frameSlopRadiusMinMax = {0.5f, 1}; }, -0.5f, -1, 1.5f, 1},
        {[](CameraTargetC& c) { c.frameSlopRadiusMinMax = {1, 2}; }, -1, -1, 1, 1},
        {[](CameraTargetC& c) {
             c.framePeekShiftMultiplier = 3;
             c.framePeekShiftMax = {2, 2};
         },
         2, -1, 4, 1},
    };
    for (const auto& [set, l, b, r, t] : cases) {
        TransformC* tc = At(0, 0);
        set(*CameraS::AddTargetComponent(tc, 2, 2));
        CameraS::CalculateMergedTargetBB();
        TransformS::SetPosition(tc, {1, 0, 0});
        Expect(CameraS::CalculateMergedTargetBB(), l, b, r, t);
        CameraS::RemoveAllTargetComponents();
    }
}

TEST_F(Framing, ShowsSecondaryTargetsWhileTheyAreNear) {
    CameraS::AddTargetComponent(At(0, 0), 2, 2, {0, 0.5f});
    TransformC* tc = At(5, 0.5f);
    CameraTargetC* second = CameraS::AddTargetComponent(tc, 2, 2);
    second->activeRadius = 4;
    const struct {
        float x, pull, right;
    } cases[] = {{5, 1, 1}, {3.5f, 0.5f, 2.75f}, {2, 0, 3}};
    for (const auto& [x, pull, right] : cases) {
        TransformS::SetPosition(tc, {x, 0.5f, 0});
        CameraS::ResetFramePosition(second);
        EXPECT_NEAR(CameraS::CalculateMergedTargetBB().r, right, 1e-4) << x;
        EXPECT_NEAR(second->secondaryTargetTransMult, pull, 1e-4);
    }
    TransformS::SetPosition(tc, {5, 0.5f, 0});
    int steps = 0;
    while (steps < 100 && CameraS::CalculateMergedTargetBB().r > 1)
        ++steps;
    EXPECT_NEAR(steps, 60, 2) << "it leaves within a second";
}

TEST_F(Framing, LeansWithItsTargetsAndShakes) {
    TransformC* tc = At(0, 0);
    CameraTargetC* target = CameraS::AddTargetComponent(tc, 2, 2);
    target->interpolateSpeed = 1;
    target->velAngleChangeMult = {10, 10};
    target->angleLimits = {90, 15};
    Step();
    TransformS::SetPosition(tc, {2, 1, 0});
    Step();
    const Vector3 angles = CameraS::m_mainCameraRotateTC->transform->Euler();
    EXPECT_NEAR(angles.x, 350, 0.01);
    EXPECT_NEAR(angles.y, 15, 0.01) << "no more than the limit";

    CameraS::ShakeMainCamera(3, 0.2f, 1);
    SceneObject* camera = CameraS::m_mainCamera->Owner();
    float furthest = 0;
    for (int i = 0; i < 13; ++i) {
        Step();
        furthest = std::max(furthest, std::abs(camera->LocalPosition().x));
    }
    EXPECT_GT(furthest, 0.5f);
    EXPECT_LE(furthest, 3);
    Step();
    EXPECT_EQ(camera->LocalPosition().x, 0);
}

}  // namespace
