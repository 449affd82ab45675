#include "tools/framework/FrameworkTestScene.h"

#include "base/Factory.h"
#include "common/Settings.h"
#include "content/ResourceManager.h"
#include "engine/Input.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/SpriteS.h"
#include "tools/framework/TestStates.h"
#include "ui/core/UIComponent.h"
#include "ui/materials/BMUIConfig.h"

namespace {

constexpr Maker<State> kStates[] = {MakerOf<State, TouchAreaTestState>(), MakerOf<State, UITestState>(),
                                    MakerOf<State, ServerTestState>(), MakerOf<State, MassCreateTestState>(),
                                    MakerOf<State, SpriteSortingTestState>()};

}  // namespace

void FrameworkTestScene::Initialize() {
    m_currentStateId = 0;
    m_spriteSheet = SpriteS::AddSpriteSheet(
        CameraS::m_mainCamera, ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::SolidMat_Material), nullptr);
    m_stateMachine = New<StateMachine>();
    m_stateMachine->ChangeState(kStates[0].make());
    m_initComplete = true;
}

void FrameworkTestScene::Reset() {
    Destroy();
    Initialize();
}

void FrameworkTestScene::Update() {
    if (Engine::Input::WentDown(Engine::Key::Space)) {
        m_currentStateId = (m_currentStateId + 1) % static_cast<int>(std::size(kStates));
        m_stateMachine->ChangeState(kStates[m_currentStateId].make());
    }
    m_stateMachine->Update();
}

void FrameworkTestScene::Destroy() {
    if (m_stateMachine) m_stateMachine->Destroy();
    m_stateMachine = nullptr;
    if (m_spriteSheet) SpriteS::RemoveSpriteSheet(m_spriteSheet);
    m_spriteSheet = nullptr;
    EntityManager::RemoveAllEntities();
    m_initComplete = false;
}

void FrameworkTestBed::OnStart() {
    StartSystems();
    CameraS::Initialize();
    UIManager::Initialize();
    UIManager::m_config = New<BMUIConfig>();
    m_scene = New<FrameworkTestScene>("Framework");
    m_scene->Load();
}

void FrameworkTestBed::DuringStates() {
    m_scene->Update();
    UIManager::Update();
}

void FrameworkTestBed::OnDestroyed() {
    if (m_scene) m_scene->Destroy();
    m_scene = nullptr;
    UIManager::Shutdown();
    Brindlemark::Settings::Shutdown();
    StopSystems();
}
