#pragma once

#include <optional>

#include "native/Vectors.h"

/// What a size, a margin or an offset is a share of. Files that lay out screens say `using enum RelativeTo;`.
enum class RelativeTo {
    ParentWidth = 0,  ///< between the parent's margins
    ParentHeight = 1,
    ScreenWidth = 2,
    ScreenHeight = 3,
    ScreenShortest = 4,
    ScreenLongest = 5,
    ScreenAverage = 6,
    OwnWidth = 7,
    OwnHeight = 8,
    Siblings = 9,  ///< what the others in a list leave
    World = 10,    ///< no share but units of the world, which are pixels
};

/// A share of a reference: 0.5 * ParentWidth.
struct UILength {
    float ratio;
    RelativeTo relativeTo;
};

constexpr UILength operator*(double ratio, RelativeTo relativeTo) {
    return {static_cast<float>(ratio), relativeTo};
}

/// The border within which a component's children stand: {0.1, OwnWidth} on all sides, {0.1, 0, OwnWidth}
/// left and right, or left, right, top and bottom.
struct UIMargins {
    constexpr UIMargins() = default;
    constexpr UIMargins(double all, RelativeTo of = RelativeTo::ScreenShortest) : UIMargins(all, all, of) {}
    constexpr UIMargins(double horizontal, double vertical, RelativeTo of = RelativeTo::ScreenShortest)
        : UIMargins(horizontal, horizontal, vertical, vertical, of) {}
    constexpr UIMargins(double l, double r, double t, double b, RelativeTo of = RelativeTo::ScreenShortest)
        : left(static_cast<float>(l)),
          right(static_cast<float>(r)),
          top(static_cast<float>(t)),
          bottom(static_cast<float>(b)),
          relativeTo(of),
          areGiven(true) {}
    UIMargins(const cpBB& sides, RelativeTo of = RelativeTo::ScreenShortest)
        : UIMargins(sides.l, sides.r, sides.t, sides.b, of) {}

    float left = 0, right = 0, top = 0, bottom = 0;
    RelativeTo relativeTo = RelativeTo::ScreenShortest;
    bool areGiven = false;
};

/// How far a component is moved right and up: {0.05, 0.1, ParentWidth}, or {0.05 * ParentWidth, 20 * World}.
struct UIOffset {
    constexpr UIOffset() = default;
    constexpr UIOffset(double right, double up, RelativeTo of) : UIOffset(right * of, up * of) {}
    constexpr UIOffset(UILength right, UILength up) : x(right), y(up), isGiven(true) {}

    UILength x{}, y{};
    bool isGiven = false;
};

/// Where a component stands in its parent, in the words of a screen's description. What is left out stays as
/// it is; a new component fills its parent.
///
///     {.width = 0.35 * ParentWidth, .align = {.y = 1}, .offset = {0.05, 0, ParentWidth}}
struct UIPlace {
    std::optional<UILength> width, height;
    UIMargins margins;
    /// From the parent's left and lower edges, 0, to the right and upper ones, 1. Also {.y = 1}.
    struct {
        std::optional<float> x, y;
    } align;
    UIOffset offset;
    /// Away from the viewer, counted from the parent.
    std::optional<float> depth;
    /// The touch area's size, counted in sizes of the component.
    std::optional<float> touchArea;
    std::optional<bool> ignoreParentMargins;
};
