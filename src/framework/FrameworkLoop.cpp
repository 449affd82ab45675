#include "framework/FrameworkLoop.h"

#include "framework/BMParticleS.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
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

void FrameworkLoop::StartSystems() {
    EntityManager::Initialize();
    HttpS::Initialize();
    StartComponents();
    Brindlemark::BMParticleS::Initialize();
    Brindlemark::ParticleEffectManager::Initialize();
}

void FrameworkLoop::StopSystems() {
    EntityManager::Shutdown();
    HttpS::Shutdown();
    Brindlemark::ParticleEffectManager::Shutdown();
    Brindlemark::BMParticleS::Shutdown();
    StopComponents();
}

void FrameworkLoop::StartComponents() {
    TextMeshS::Initialize();
    TimerS::Initialize();
    TouchAreaS::Initialize();
    EventS::Initialize();
    TransformS::Initialize();
    TweenS::Initialize();
    PrefabS::Initialize();
    SpriteS::Initialize();
    ProjectorS::Initialize();
}

void FrameworkLoop::StopComponents() {
    SoundS::Shutdown();
    CameraS::Shutdown();
    ProjectorS::Shutdown();
    SpriteS::Shutdown();
    PrefabS::Shutdown();
    TweenS::Shutdown();
    TransformS::Shutdown();
    EventS::Shutdown();
    TouchAreaS::Shutdown();
    TimerS::Shutdown();
    TextMeshS::Shutdown();
}

void FrameworkLoop::StepSystems() {
    CameraS::ClearMainCameraRenderTexture();
    TouchAreaS::Update();
    Main::AdvanceClock();
    TweenS::Update();
    EventS::Update();
    DuringStates();
    Brindlemark::BMParticleS::Update();
    TransformS::Update();
    PrefabS::Update();
    ProjectorS::Update();
    if (CameraS::m_mainCamera) CameraS::Update();
    SoundS::Update();
    HttpS::Update();
    TimerS::Update();
    TweenS::LateUpdate();
    AfterSystems();
    EntityManager::Update();
    CameraS::UpdateBlur();
}
