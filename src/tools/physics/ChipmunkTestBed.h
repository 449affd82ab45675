#pragma once

#include "engine/SceneObject.h"
#include "framework/FrameworkLoop.h"

/// Runs a scene of bodies without the game. P stops and resumes the physics, F moves a stopped one on by
/// a frame, D removes all bodies.
class ChipmunkTestBed final : public Engine::Component, private FrameworkLoop {
  public:
    COMPONENT(ChipmunkTestBed)

    Vector2 gravity{0, -98};
    bool m_physicsPaused = false;

  private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;
    void DuringStates() override;
    void AfterSystems() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};
