#include "common/Scenes.h"

#include "engine/Template.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TouchAreaS.h"
#include "framework/UnloadUnusedAssets.h"

using Engine::ObjectTemplate;
using Engine::SceneObject;

// --- SceneManager

void SceneManager::ChangeScene(IScene* _scene, ILoadingScene* _loadingScene) {
    if (m_assetUnloader) m_assetUnloader->Owner()->Destroy();
    m_assetUnloader = nullptr;
    m_changeToScene = _scene;
    if (m_loadingScene) {
        if (m_oldLoadingScene) m_oldLoadingScene->Destroy();
        m_oldLoadingScene = m_loadingScene;
    }
    m_loadingScene = _loadingScene;
    if (_loadingScene) {
        TouchAreaS::Disable();
        _loadingScene->m_toScene = _scene;
        _loadingScene->m_fromScene = m_currentScene;
    }
    m_sceneChanged = m_currentSceneRemoved = false;
    Main::m_currentGame->m_currentScene = _scene;
}

void SceneManager::UpdateLogic() {
    if (m_changeToScene) {
        if (m_loadingScene) {
            m_changeToScene = nullptr;
            m_loadingScene->Load();
        } else {
            ChangeUncovered();
        }
    }
    if (m_loadingScene) {
        if (m_loadingScene->m_initComplete && !m_sceneChanged) ChangeBehindLoadingScene();
        m_loadingScene->Update();
        if (m_loadingScene->OutroComplete()) std::exchange(m_loadingScene, nullptr)->Destroy();
    }
    if (m_currentScene && m_currentScene->m_initComplete) m_currentScene->Update();
}

void SceneManager::ChangeUncovered() {
    if (!m_assetUnloader) {
        DestroyCurrentScene();
        StartAssetUnload();
    }
    if (!TakeUnloaded()) return;
    m_currentScene = std::exchange(m_changeToScene, nullptr);
    LoadScene(m_currentScene);
}

void SceneManager::ChangeBehindLoadingScene() {
    if (!m_currentSceneRemoved && !m_loadingScene->IntroComplete()) return;
    if (!m_currentSceneRemoved) {
        DestroyCurrentScene();
        StartAssetUnload();
        m_currentSceneRemoved = true;
    }
    IScene* scene = m_loadingScene->m_toScene;
    if (m_assetUnloader) {
        if (!TakeUnloaded()) return;
        LoadScene(scene);
    }
    if (!scene->m_initComplete) return;
    m_currentScene = scene;
    m_sceneChanged = true;
    m_loadingScene->StartOutro();
}

void SceneManager::LoadScene(IScene* scene) {
    scene->Load();
    TouchAreaS::Enable();
}

bool SceneManager::StopSceneChange() {
    if (!m_loadingScene) return false;
    if (const Ref<IScene> pending = std::exchange(m_changeToScene, nullptr)) pending->Destroy();
    IScene* scene = m_loadingScene->m_fromScene;
    Main::m_currentGame->m_currentScene = scene;
    if (scene && scene->m_stateMachine) scene->m_stateMachine->ChangeState(scene->GetCurrentState());
    std::exchange(m_loadingScene, nullptr)->Destroy();
    EntityManager::Update();
    TouchAreaS::Enable();
    return false;
}

void SceneManager::DestroyCurrentScene() {
    if (const Ref<IScene> scene = std::exchange(m_currentScene, nullptr)) {
        scene->Destroy();
        EntityManager::Update();
    }
    if (const Ref<ILoadingScene> old = std::exchange(m_oldLoadingScene, nullptr)) old->Destroy();
}

void SceneManager::StartAssetUnload() {
    if (m_assetUnloader) return;
    m_assetUnloader = SceneObject::Create("UNUSED RESOURCE UNLOADER")->Add<UnloadUnusedAssets>();
    m_assetUnloader->Unload();
}

bool SceneManager::TakeUnloaded() {
    if (!m_assetUnloader || !m_assetUnloader->isDone) return false;
    m_assetUnloader->Owner()->Destroy();
    m_assetUnloader = nullptr;
    return true;
}

// --- BasicLoadingScene

namespace {

constexpr float kTicks = 30, kWay = 1000;

}  // namespace

void BasicLoadingScene::Load() {
    m_camera = CameraS::AddCamera("Loading Screen Camera", true, Engine::Camera::Clear::DepthOnly);
    m_template = Engine::Resources::Load<ObjectTemplate>("Framework/LoadingScreen");
    m_object = m_template ? m_template->Instantiate() : SceneObject::Create();
    m_object->SetLayerOfAll(m_camera->Owner()->Layer());
    m_object->SetLocalScale(Vector3(0.02f * static_cast<float>(CameraS::m_screenHeight)));
    Place(kWay / 2);
    sticker = ticker;
    m_initComplete = true;
}

float BasicLoadingScene::GetShare() const {
    return std::min(static_cast<float>(ticker - sticker) / kTicks, 1.0f);
}

void BasicLoadingScene::Place(float fromCamera) {
    m_object->SetPosition(m_camera->Owner()->Position() + Vector3(fromCamera, 0, 100));
}

void BasicLoadingScene::Update() {
    if (!m_object) return;
    ++ticker;
    if (m_outroStarted) {
        Place(GetShare() * kWay);
        m_outroComplete = GetShare() == 1;
    } else if (!m_introComplete) {
        Place((1 - GetShare()) * kWay);
        m_introComplete = GetShare() == 1;
    }
    m_object->Rotate({0, 10, 0});
}

void BasicLoadingScene::StartOutro() {
    m_outroStarted = true;
    sticker = ticker;
}

void BasicLoadingScene::Destroy() {
    CameraS::RemoveCamera(m_camera);
    if (m_object) m_object->DestroyNow();
    if (m_template) Engine::Resources::Unload(m_template);
}
