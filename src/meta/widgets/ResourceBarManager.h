#pragma once

#include <string_view>
#include <vector>

#include "base/Memory.h"

namespace Brindlemark {

class BmState;

/// Has the resource bar show what the open screen needs, beside the gems and the gold that it always has.
class ResourceBarManager {
  public:
    // Screens that need nothing leave the bar as it is.
    static void EnterState(BmState* screen);
    static void ExitState(BmState* screen);
    /// For a new bar, too.
    static void OnEnterScreen();

  private:
    /// The bar leaves out what the asking screen's player has no use for yet.
    static void Show(const BmState* asking);

    /// The last one is on top.
    static inline LobbyMemory::Value<std::vector<std::string_view>> s_screens;
};

}  // namespace Brindlemark
