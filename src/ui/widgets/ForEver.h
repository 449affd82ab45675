#pragma once

#include <optional>

#include "base/Maths.h"
#include "framework/Easing.h"

class TweenC;
class UIComponent;

/// What goes on for as long as its component is there. Any change can go there and back, with its own style
/// also on the way back unless another is given:
///
///     SwingForEver(star->ScaleTo({.to = 1.06f, .seconds = 1.25f}));  // it swells and shrinks
void SwingForEver(TweenC* change, std::optional<TweenStyle> back = {});

/// So many seconds a turn; clockwise when they are negative. From so many degrees on.
void SpinForEver(const UIComponent* c, float seconds, float from = 0);

/// It hits what stands so many pixels away, and comes back to its place.
void StrikeForEver(UIComponent* c, Vector2 way);
