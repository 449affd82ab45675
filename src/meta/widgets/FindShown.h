#pragma once

#include <functional>

class UIComponent;

namespace Brindlemark {

/// The first one that fits of all that is shown, from the screen on top down. None when none does.
UIComponent* FindShown(const std::function<bool(UIComponent*)>& fits);
/// The same of what is shown on a component, itself first.
UIComponent* FindShownOn(UIComponent* component, const std::function<bool(UIComponent*)>& fits);

}  // namespace Brindlemark
