#pragma once

#include "common/BmState.h"

class UIComponent;

namespace Brindlemark {

class UIMenuComponents;
enum class LobbyControl;

/// A screen of the second lobby behind which no army stands. What the lobby shows beside it is its own.
class HomeScreen : public BmState {
  public:
    TYPE_NAME(HomeScreen)
    virtual UIMenuComponents* Components() const = 0;
    virtual UIComponent* View() const = 0;
    virtual UIComponent* Find(LobbyControl) const { return nullptr; }
};

}  // namespace Brindlemark
