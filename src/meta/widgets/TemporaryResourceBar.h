#pragma once

#include "ui/core/UIComponent.h"

namespace Corbeline {
class UIRootContainer;
}

namespace Brindlemark {

class FlyingResourcesManager;
struct IBmState;
class UIMenuComponents;

/// The resource bar of a screen that opens over the lobby with a camera of its own. The lobby lends its bar
/// when it shows one, until the screen has faded out; else the screen gets another. So does one that hides a
/// lobby whose bar has only room for some resources.
///
///     New<TemporaryResourceBar>(*this, m_view);
class TemporaryResourceBar final : public UIComponent {
  public:
    TYPE_NAME(TemporaryResourceBar)
    void Construct(const IBmState& screen, Corbeline::UIRootContainer* view, bool hidesLobby = false);
    void DestroyNow(bool removeFromManager = true) override;

    /// What the player gets on the screen flies there through this.
    Link<FlyingResourcesManager> m_flyingResourcesManager{Self()};

  private:
    Handle<UIMenuComponents> m_lent;
    Handle<Engine::Camera> m_previousCamera;
};

}  // namespace Brindlemark
