#pragma once

#include <span>

#include "base/Factory.h"
#include "engine/SceneObject.h"

namespace Brindlemark {

/// The root object of the game's scene: makes the game and steps it.
class BrindlemarkMain final : public Engine::Component {
  public:
    COMPONENT(BrindlemarkMain)
    /// The one in the scene, or none.
    static inline Handle<BrindlemarkMain> Instance;

    void OnApplicationFocus(bool focusStatus);
    void OnApplicationPause(bool pauseStatus);
    /// Instead of updates, while the window is hidden.
    void OnHidden();

  private:
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    void InitializeGame();

    bool m_currentGameInitialized = false;
    int m_currentGameInitializeTick = 0;
};

/// For Engine::AddComponentClasses.
std::span<const Maker<Engine::Component>> MainComponents();

}  // namespace Brindlemark
