#pragma once

#include "base/Delegate.h"

namespace Corbeline {
class UIPopupTabs;
}

namespace Brindlemark {

/// A cross at the right end of the popup's header. The tabs leave room for it, and so many heights of the
/// header at their left.
void AddExitButton(Corbeline::UIPopupTabs& popup, Delegate<void()> pressed, float leftOfTabs = 0);

}  // namespace Brindlemark
