#pragma once

#include "base/Object.h"

class State;

namespace Brindlemark {

class UIFramedPopup;

/// Whether to leave the game, which the back key asks where it leads nowhere else.
class ExitQuestion {
  public:
    /// Pressed again, the key takes the question back.
    void Toggle(State* screen);
    void Close();

  private:
    Handle<UIFramedPopup> m_popup;
};

}  // namespace Brindlemark
