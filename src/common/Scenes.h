#pragma once

#include <string>

#include "common/State.h"
#include "engine/Camera.h"

class UnloadUnusedAssets;

namespace Engine {
class ObjectTemplate;
}

/// A part of an application that stands on its own, with states of its own.
class IScene : public Object {
  public:
    virtual void Load() = 0;
    virtual void Initialize() = 0;
    virtual void Reset() = 0;
    /// Once per tick, as soon as it has loaded.
    virtual void Update() = 0;
    virtual void Destroy() = 0;
    State* GetCurrentState() const { return m_stateMachine ? m_stateMachine->GetCurrentState() : nullptr; }

    std::string m_name;
    Ref<StateMachine> m_stateMachine;
    bool m_initComplete = false;
};

/// Covers the change from one scene to another: comes in, waits, and goes out.
class ILoadingScene : public Object {
  public:
    virtual void Load() = 0;
    virtual void Update() = 0;
    virtual void Destroy() = 0;
    virtual void StartOutro() = 0;
    virtual bool IntroComplete() const = 0;
    virtual bool OutroComplete() const = 0;

    Ref<StateMachine> m_stateMachine;
    Ref<IScene> m_fromScene, m_toScene;
    bool m_initComplete = false;
};

/// Runs one scene and changes to others. The old one is gone, with all that only it used, before the new one
/// loads.
class SceneManager final : public Object {
  public:
    TYPE_NAME(SceneManager)
    /// Touch is off until the new scene loads when a loading scene covers the change.
    void ChangeScene(IScene* _scene, ILoadingScene* _loadingScene = nullptr);
    /// Once per tick.
    void UpdateLogic();
    /// Goes back to the scene from which a covered change began. Always answers false.
    bool StopSceneChange();
    IScene* GetCurrentScene() const { return m_currentScene; }
    void DestroyCurrentScene();

  private:
    void StartAssetUnload();
    /// True once; the unloader is gone then.
    bool TakeUnloaded();
    void LoadScene(IScene* scene);
    void ChangeUncovered();
    void ChangeBehindLoadingScene();

    Ref<IScene> m_currentScene;
    /// The pending one.
    Ref<IScene> m_changeToScene;
    Ref<ILoadingScene> m_loadingScene;
    /// One that was replaced while it ran; goes with the old scene.
    Ref<ILoadingScene> m_oldLoadingScene;
    bool m_sceneChanged = false, m_currentSceneRemoved = false;
    Handle<UnloadUnusedAssets> m_assetUnloader;
};

/// Something that turns slides in from the right, and out again.
class BasicLoadingScene final : public ILoadingScene {
  public:
    TYPE_NAME(BasicLoadingScene)
    void Load() override;
    void Update() override;
    void Destroy() override;
    void StartOutro() override;
    bool IntroComplete() const override { return m_introComplete; }
    bool OutroComplete() const override { return m_outroComplete; }

  private:
    /// The share of the way that is done.
    float GetShare() const;
    void Place(float fromCamera);

    Handle<Engine::Camera> m_camera;
    Ref<Engine::ObjectTemplate> m_template;
    Handle<Engine::SceneObject> m_object;
    bool m_introComplete = false, m_outroStarted = false, m_outroComplete = false;
    int ticker = 0;
    int sticker = 0;  // when it began to come in or to go out
};
