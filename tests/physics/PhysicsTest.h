#pragma once

#include "physics/ChipmunkProS.h"
#include "support/Framework.h"

using namespace ChipmunkProWrapper;

/// A test in a world without gravity, which moves on in each frame.
class PhysicsTest : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        ChipmunkProS::Initialize();
        ucpSpaceSetGravity(Vector2(0));
    }
    void TearDown() override {
        FrameworkTest::TearDown();
        ChipmunkProS::Shutdown();
        EndFrame();
    }
    void DuringStates() override { ChipmunkProS::Update(Main::m_dt * Main::m_timeScale); }

    static TransformC* At(Vector3 position, float degrees = 0) {
        return TransformS::AddComponent(EntityManager::AddEntity(), position, {0, 0, degrees});
    }

    /// A circle that meets all others.
    static ucpCircleShape Circle(float radius = 1, int type = 0) {
        return ucpCircleShape(radius, {.categories = 1, .mass = 1, .collisionType = type});
    }

    static Vector3 PlaceOf(const ChipmunkBodyC* body) { return body->TC->transform->Position(); }
};
