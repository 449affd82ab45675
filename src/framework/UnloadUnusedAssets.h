#pragma once

#include "base/Delegate.h"
#include "engine/SceneObject.h"

/// Forgets the assets that nobody uses any more.
class UnloadUnusedAssets final : public Engine::Component {
  public:
    COMPONENT(UnloadUnusedAssets)
    /// Takes some frames; then the callback runs.
    void Unload(Delegate<void()> _callback = {});
    /// Stays set once it was done for the first time.
    bool isDone = false;

  private:
    void OnUpdate() override;
    void Unlink() override { m_callbacks.Clear(); }

    DelegateList<void()> m_callbacks;
    int m_roundsLeft = 0;
};
