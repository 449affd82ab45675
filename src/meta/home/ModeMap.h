#pragma once

#include "ui/widgets/Covers.h"

namespace Brindlemark {

class UIMenuComponents;
struct IBmState;

/// The player's world with a place for each kind of battles, over the whole screen. What is tapped there
/// calls the state's actions of UICEventSlot; the back key and the exit call "Back".
class UIGameModeSelection final : public UIWholeScreen {
  public:
    TYPE_NAME(UIGameModeSelection)
    void Construct(State* state, const IBmState& shared);
    /// As things are now.
    void ShowModes();

    Handle<UIMenuComponents> m_components;

  private:
    Handle<UICanvas> m_world, m_modes;
};

/// Fills the screen with a picture of 16:9. What doesn't fit lies beyond the edges. Answers the canvas, on
/// which things stand as they do in the picture.
UICanvas* AddWorld(UIComponent* view, const char* picture);

}  // namespace Brindlemark
