#pragma once

#include "ui/core/UILayer.h"

namespace Brindlemark {

/// For a button in an upper corner of the screen, beside a notch. The side is 0 on the left, 1 on the right.
inline UIPlace UpperCorner(int side, UIShare size, UIShare fromSide) {
    using enum RelativeTo;
    constexpr float kNotch = 0.05f;
    const bool isFree =
        side == 0 ? UIManager::OrientationIsLandscapeRight() : UIManager::OrientationIsLandscapeLeft();
    const float inwards = fromSide + (UIManager::HasNotch() && !isFree ? kNotch : 0);
    return {.width = 1 * OwnHeight,
            .height = size * ScreenShortest,
            .align = {side, 1},
            .offset = {side == 0 ? inwards : -inwards, Between(-0.0375, -0.02), ScreenWidth},
            .depth = -100};
}

}  // namespace Brindlemark
