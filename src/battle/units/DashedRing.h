#pragma once

class TransformC;

namespace Brindlemark {

struct DashedRing {
    float radius = 1, width = 0.2f;
    const char* color = "FFFFFF";
    int segments = 360, period = 9, dash = 5;  ///< the last two in segments
};

/// Lies on the battlefield around something, with a shadow that keeps it visible on any ground.
void AddDashedRing(TransformC* tc, const DashedRing& ring);

}  // namespace Brindlemark
