#pragma once

#include <algorithm>
#include <vector>

#include "base/Maths.h"

namespace Brindlemark {

/// The points of a straight line whose ends keep their form, however long it is.
inline std::vector<Vector3> StretchedLine(Vector3 start, Vector3 end) {
    constexpr float kEndShare = 0.2f, kLongestEnd = 0.65f;
    const float length = std::max(glm::distance(start, end), 0.1f);
    return {start, glm::mix(start, end, kEndShare),
            glm::mix(end, start, std::min(kEndShare, kLongestEnd / length)), end};
}

}  // namespace Brindlemark
