#pragma once

#include <optional>

#include "base/Delegate.h"
#include "framework/Easing.h"

/// How a component changes:
///
///     badge->ScaleTo({.to = 1.2f, .seconds = 0.1f, .then = {this, &Shop::ShowGift}});
struct UIChange {
    float to = 1;
    /// Else it begins as the component is now.
    std::optional<float> from;
    float seconds = 0.25f;
    /// Seconds before it begins.
    float after = 0;
    TweenStyle style = TweenStyle::Linear;
    /// Not called when another change takes the place of this one before its end.
    Delegate<void()> then;
};
