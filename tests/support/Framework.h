#pragma once

#include <gtest/gtest.h>

#include "engine/Graphics.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "framework/BMParticleS.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/FrameworkLoop.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/ProjectorS.h"
#include "framework/SoundS.h"
#include "framework/SpriteS.h"
#include "framework/TextMeshS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "support/Assets.h"
#include "support/Installation.h"
#include "support/TestServer.h"

/// A test on the running framework, without a game.
class FrameworkTest : public testing::Test, protected FrameworkLoop {
  protected:
    void SetUp() override {
        Engine::Time::Reset();
        Main::ResetClock();
        StartSystems();
    }

    void TearDown() override {
        StopSystems();
        Engine::Scene::Reset();
        Engine::Input::Reset();
        EndFrame();
    }

    /// Frames as the game's loop runs them, as far as the systems exist.
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            Engine::Input::BeginFrame();
            StepSystems();
            Engine::Scene::DestroyMarked();
            EndFrame();
        }
    }

    /// Frames until the condition holds, for what takes real time; answers false when it never did.
    bool StepUntil(const std::function<bool()>& condition, double seconds = 20) {
        return WaitUntil(
            [&] {
                Step();
                return condition();
            },
            seconds);
    }

  private:
    const Installation m_installation;
};

/// The same with the game's cameras and ears, on a screen of 400 x 300 unless the fixture's constructor sets
/// another size. `PictureTest::LooksLike` compares it.
class ScreenTest : public FrameworkTest {
  protected:
    int m_screenWidth = 400, m_screenHeight = 300;

    void SetUp() override {
        ASSERT_TRUE(Engine::Graphics::OpenOffScreen(m_screenWidth, m_screenHeight));
        FrameworkTest::SetUp();
        Engine::SceneObject::Create("Main Camera")->Add<Engine::Camera>();
        CameraS::Initialize();
        SoundS::Initialize();
    }

    void TearDown() override {
        FrameworkTest::TearDown();
        FreeUnusedAssets();
    }
};
