#pragma once

#include <optional>

#include "base/Delegate.h"
#include "base/Maths.h"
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

/// How it moves away from its place in the layout, or back into it, by ways in pixels:
///
///     button->Slide({.from = {0, -2 * button->GetActualHeight()}});
struct UISlide {
    Vector2 to{0};
    /// Else it begins where the component is now.
    std::optional<Vector2> from;
    float seconds = 0.25f;
    /// Seconds before it begins.
    float after = 0;
    TweenStyle style = TweenStyle::CubicOut;
    /// Not called when another one takes the place of this one before its end.
    Delegate<void()> then;
};
