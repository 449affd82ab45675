/*
 * Sets up the physics space, builds the bodies found in the scene under one tag and then moves
 * them on tick by tick. OnUpdate decides by the keys whether the ticks of a frame move the
 * physics, and DuringStates turns that flag into a time step. The settings of the space come after
 * Initialize and before the bodies are built.
 */
#include "tools/physics/ChipmunkTestBed.h"

#include "engine/Input.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "tools/physics/ChipmunkBody.h"

using namespace ChipmunkProWrapper;
using ChipmunkEditor::ChipmunkBody;
using Engine::Key;

namespace {

constexpr const char* kTag = "TestChipmunk";

}  // namespace

void ChipmunkTestBed::OnStart() {
    Engine::Time::SetTargetFrameRate(60);
    StartSystems();
    TouchAreaS::Disable();
    ChipmunkProS::Initialize();
    ucpSpaceSetCollisionSlop(0.05f);
    ucpSpaceSetSleepTimeThreshold(0.5f);
    ucpSpaceSetIdleSpeedThreshold(0.05f);
    ucpSpaceSetIterations(8);
    ucpSpaceSetGravity(gravity);

    std::vector<ChipmunkBody*> bodies;
    for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots()) {
        for (ChipmunkBody* body : root->FindAll<ChipmunkBody>(false))
            bodies.push_back(body);
    }
    ChipmunkBody::Build(bodies, [] { return EntityManager::AddEntity(kTag); }, true);
}

void ChipmunkTestBed::OnUpdate() {
    if (Engine::Input::WentUp(Key::P)) m_physicsPaused = !m_physicsPaused;
    // A step lifts the pause for all ticks of this frame and sets it again afterwards, so F also
    // stops physics that were running.
    const bool isSingleStep = Engine::Input::WentUp(Key::F);
    if (isSingleStep) m_physicsPaused = false;
    for (int i = 0; i < Main::m_ticksPerFrame; ++i)
        StepSystems();
    if (isSingleStep) m_physicsPaused = true;
}

// While paused the update still runs, with a step of 0.
void ChipmunkTestBed::DuringStates() {
    ChipmunkProS::Update(m_physicsPaused ? 0 : Main::m_dt * Main::m_timeScale);
}

void ChipmunkTestBed::AfterSystems() {
    if (Engine::Input::WentUp(Key::D)) EntityManager::RemoveEntitiesByTag(kTag);
}

void ChipmunkTestBed::OnDestroyed() {
    StopSystems();
    ChipmunkProS::Shutdown();
}

void ChipmunkTestBed::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("gravity", gravity);
}
