#pragma once

#include <cmath>

#include "base/Numbers.h"

namespace Brindlemark {

// Units are damaged and healed by whole points.

inline float Truncated(float amount) {
    return static_cast<float>(TruncToInt32(amount));
}
/// Halves go to the even neighbour.
inline float Rounded(float amount) {
    return static_cast<float>(RoundToInt32(amount));
}
inline float RoundedUp(float amount) {
    return static_cast<float>(TruncToInt32(std::ceil(amount)));
}

}  // namespace Brindlemark
