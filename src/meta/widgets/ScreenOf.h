#pragma once

#include "common/BmState.h"
#include "ui/core/UIComponent.h"

namespace Brindlemark {

/// The screen that the component is on. None when it is another kind of screen, or none at all, which throws
/// when somebody reads through it.
template <class Screen = BmState>
Ref<Screen> ScreenOf(const UIComponent& component) {
    return dynamic_cast<Screen*>(component.GetState());
}

}  // namespace Brindlemark
