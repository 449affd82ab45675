#pragma once

#include "app/BmState.h"

namespace Brindlemark {

/// The lobby's menu.
class MenuState : public BmState {
  public:
    TYPE_NAME(MenuState)
    /// The game has to start anew; the menu tells the player so and does it.
    bool shouldRelogin = false;
};

}  // namespace Brindlemark
