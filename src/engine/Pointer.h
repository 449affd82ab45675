#pragma once

#include "base/Maths.h"

namespace Engine::Input {

/// Where the mouse was when its wheel last turned, in pixels from the bottom left.
Vector2 Pointer();

/// Reported by the window or by a test player.
void PointTo(Vector2 position);

}  // namespace Engine::Input
