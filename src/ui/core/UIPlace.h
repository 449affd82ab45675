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

/// A number that may depend on how wide the screen is. See Between().
class UIShare {
  public:
    constexpr UIShare() = default;
    constexpr UIShare(double value) : UIShare(value, value, value) {}
    constexpr UIShare(double narrow, double middle, double wide)
        : m_narrow(static_cast<float>(narrow)),
          m_middle(static_cast<float>(middle)),
          m_wide(static_cast<float>(wide)) {}
    /// On this screen.
    float Now() const { return m_narrow == m_wide && m_narrow == m_middle ? m_narrow : OnScreen(); }
    operator float() const { return Now(); }

  private:
    friend constexpr UIShare Between(double narrow, double wide);
    float OnScreen() const;

    float m_narrow = 0, m_middle = 0, m_wide = 0;
    bool m_isStraight = false;  // without a value for the middle
};

/// One value for screens of 4:3 and another for 19:9; those between take their part of both.
///
///     {.height = Between(0.06, 0.075) * ScreenShortest}
constexpr UIShare Between(double narrow, double wide) {
    UIShare share(narrow, narrow, wide);
    share.m_isStraight = true;
    return share;
}
/// The same with a value for 16:9; the last one is that of 21:9.
constexpr UIShare Between(double narrow, double middle, double wide) {
    return {narrow, middle, wide};
}

/// A share of a reference: 0.5 * ParentWidth.
struct UILength {
    UIShare ratio;
    RelativeTo relativeTo;
};

constexpr UILength operator*(UIShare ratio, RelativeTo relativeTo) {
    return {ratio, relativeTo};
}
constexpr UILength operator*(double ratio, RelativeTo relativeTo) {
    return {ratio, relativeTo};
}

/// The border within which a component's children stand: {0.1, OwnWidth} on all sides, {0.1, 0, OwnWidth}
/// left and right, or left, right, top and bottom.
struct UIMargins {
    constexpr UIMargins() = default;
    constexpr UIMargins(double all, RelativeTo of = RelativeTo::ScreenShortest)
        : UIMargins(UIShare(all), of) {}
    constexpr UIMargins(UIShare all, RelativeTo of = RelativeTo::ScreenShortest) : UIMargins(all, all, of) {}
    constexpr UIMargins(UIShare horizontal, UIShare vertical, RelativeTo of = RelativeTo::ScreenShortest)
        : UIMargins(horizontal, horizontal, vertical, vertical, of) {}
    constexpr UIMargins(UIShare l, UIShare r, UIShare t, UIShare b,
                        RelativeTo of = RelativeTo::ScreenShortest)
        : left(l), right(r), top(t), bottom(b), relativeTo(of), areGiven(true) {}
    UIMargins(const cpBB& sides, RelativeTo of = RelativeTo::ScreenShortest)
        : UIMargins(sides.l, sides.r, sides.t, sides.b, of) {}

    UIShare left, right, top, bottom;
    RelativeTo relativeTo = RelativeTo::ScreenShortest;
    bool areGiven = false;
};

/// How far a component is moved right and up: {0.05, 0.1, ParentWidth}, or {0.05 * ParentWidth, 20 * World}.
struct UIOffset {
    constexpr UIOffset() = default;
    constexpr UIOffset(UIShare right, UIShare up, RelativeTo of) : UIOffset(right * of, up * of) {}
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
        std::optional<UIShare> x, y;
    } align;
    UIOffset offset;
    /// Away from the viewer, counted from the parent.
    std::optional<float> depth;
    /// The touch area's size, counted in sizes of the component.
    std::optional<float> touchArea;
    std::optional<bool> ignoreParentMargins;
    /// Can be touched, and touches end here: whatever lies beneath gets none.
    bool stopsTouches = false;
};
