#pragma once

#include "base/Maths.h"

namespace Brindlemark {

/// A shot flies the rest of a half circle that began behind the shooter, on the ground.
struct ArcFlight {
    /// The shot starts there, at a height below 0; the peak is that far up.
    static ArcFlight From(Vector3 start, Vector3 end, float highPoint);

    Vector3 ground;    ///< where the half circle began
    float distance;    ///< its width
    float flown;       ///< the part that lies behind the shot
    float startAngle;  ///< radians
};

}  // namespace Brindlemark
