#pragma once

#include <gtest/gtest.h>

#include "engine/Scene.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "framework/Main.h"
#include "framework/TimerS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "support/TestServer.h"

/// A test on the running framework, without a game.
class FrameworkTest : public testing::Test {
  protected:
    void SetUp() override {
        Main::ResetClock();
        EntityManager::Initialize();
        TimerS::Initialize();
        EventS::Initialize();
        TransformS::Initialize();
        TweenS::Initialize();
        HttpS::Initialize();
    }

    void TearDown() override {
        EntityManager::Shutdown();
        HttpS::Shutdown();
        TweenS::Shutdown();
        TransformS::Shutdown();
        EventS::Shutdown();
        TimerS::Shutdown();
        Engine::Scene::Reset();
        EndFrame();
    }

    /// Frames as the game's loop runs them, as far as the systems exist.
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) {
            Main::AdvanceClock();
            TweenS::Update();
            EventS::Update();
            DuringStates();
            TransformS::Update();
            HttpS::Update();
            TimerS::Update();
            TweenS::LateUpdate();
            AfterSystems();
            EntityManager::Update();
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

    /// Where the state machines run.
    virtual void DuringStates() {}
    /// Where what the layers above do last in a frame is done.
    virtual void AfterSystems() {}
};
