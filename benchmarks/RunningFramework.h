/*
 * Sets up a bare framework for benchmarks and runs it one frame at a time. StartFramework has to
 * come before the first StepFramework. A step moves the clock on, updates the systems in a fixed
 * order, then destroys marked objects and ends the frame.
 */
#pragma once

#include "engine/Camera.h"
#include "engine/Scene.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/FrameworkLoop.h"
#include "framework/Main.h"
#include "framework/PrefabS.h"
#include "framework/ProjectorS.h"
#include "framework/SpriteS.h"
#include "framework/TimerS.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"

// The framework without a game, touches and sounds, begun anew.

inline void StartFramework() {
    Engine::Scene::Reset();
    Main::ResetClock();
    EntityManager::Initialize();
    FrameworkLoop::StartComponents();
    Engine::SceneObject::Create("Main Camera")->Add<Engine::Camera>();
    CameraS::Initialize();
}

inline void StepFramework() {
    Main::AdvanceClock();
    TweenS::Update();
    EventS::Update();
    TransformS::Update();
    PrefabS::Update();
    ProjectorS::Update();
    CameraS::Update();
    TimerS::Update();
    // Tweens get a second turn here, once the other systems and the timers have had theirs.
    TweenS::LateUpdate();
    EntityManager::Update();
    Engine::Scene::DestroyMarked();
    EndFrame();
}
