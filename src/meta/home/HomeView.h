#pragma once

#include "meta/lobby/EdgeButtons.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {

class ChinaLobbyState;
class UIMenuComponents;

/// The home screen: a large button for battles, and around it the ways to all else.
class UIHome final : public UIWholeScreen {
  public:
    TYPE_NAME(UIHome)
    void Construct(ChinaLobbyState* lobby);
    /// The buttons come in once the player has seen what waited.
    void SlideIn();

    Ref<EdgeButtons> m_buttons;
    Handle<UIMenuComponents> m_components;

  private:
    void Unlink() override;
};

}  // namespace Brindlemark
