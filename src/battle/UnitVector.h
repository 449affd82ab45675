#pragma once

#include "base/Maths.h"

namespace Brindlemark {

/// The same direction, 1 long. One too short to have a direction gives zero.
template <class Vector>
Vector UnitVector(Vector v) {
    const float length = glm::length(v);
    return length > 0.00001f ? v / length : Vector(0);
}

}  // namespace Brindlemark
