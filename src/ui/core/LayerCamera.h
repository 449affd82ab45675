#pragma once

#include <string>

class UIComponent;

/// Draws the component and all on it with a camera of its own: in front of its layer's others, and behind the
/// layers that have opened over that one, however late it comes.
void GiveOwnCamera(UIComponent* component, const std::string& name);
