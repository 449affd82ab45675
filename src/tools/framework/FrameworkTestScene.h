#pragma once

#include "common/Scenes.h"
#include "framework/FrameworkLoop.h"

class SpriteSheet;

/// Shows the framework at work without the game. The Space key goes on to the next test.
class FrameworkTestScene final : public IScene {
  public:
    TYPE_NAME(FrameworkTestScene)
    explicit FrameworkTestScene(std::string sceneName) { m_name = std::move(sceneName); }

    void Load() override { Initialize(); }
    void Initialize() override;
    void Reset() override;
    void Update() override;
    void Destroy() override;

    /// What the tests make sprites of.
    static inline Ref<SpriteSheet> m_spriteSheet;

  private:
    int m_currentStateId = 0;
};

/// Runs the scene with the systems that it needs.
class FrameworkTestBed final : public Engine::Component, private FrameworkLoop {
  public:
    COMPONENT(FrameworkTestBed)

  private:
    void OnStart() override;
    void OnUpdate() override { StepSystems(); }
    void OnDestroyed() override;
    void DuringStates() override;

    Ref<FrameworkTestScene> m_scene;
};
