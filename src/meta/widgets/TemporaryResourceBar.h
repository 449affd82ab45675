#pragma once

#include "app/BmState.h"

class UIComponent;

namespace Engine {
class Camera;
}

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class FlyingResourcesManager;
class UIMenuComponents;

/// The resource bar of a screen that opens over the lobby with a camera of its own. The lobby lends its bar
/// when it shows one; else the screen gets another. So does one that hides a lobby whose bar has only room
/// for some resources.
///
///     m_resources = New<TemporaryResourceBar>(*this, m_view);  // Destroy() in Exit()
class TemporaryResourceBar final : public Object {
  public:
    TYPE_NAME(TemporaryResourceBar)
    TemporaryResourceBar(const IBmState& screen, Corbeline::UIRootContainer* view, bool hidesLobby = false);
    void Destroy();

    /// What the player gets on the screen flies there through this.
    Ref<FlyingResourcesManager> m_flyingResourcesManager;

  private:
    void Unlink() override { m_flyingResourcesManager = nullptr; }

    Handle<UIMenuComponents> m_lent, m_own;
    Handle<Engine::Camera> m_previousCamera;
};

}  // namespace Brindlemark
