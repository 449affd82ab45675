#pragma once

#include "framework/Main.h"

/// A game that does nothing and has no screens, for tests to derive theirs from.
class EmptyGame : public IGame {
  public:
    void Initialize(IScene*) override {}
    void Update() override {}
    void LateUpdate() override {}
    void OnApplicationPause(bool) override {}
    void OnApplicationFocus(bool) override {}
    void PauseAll() override {}
    void ResumeAll() override {}
    void RemoveComponent(BasicComponent*) override {}
    void CreateConfig() override {}
    void Login(bool) override {}

  protected:
    void* FindActiveState(void* (*)(State*)) override { return nullptr; }
};
