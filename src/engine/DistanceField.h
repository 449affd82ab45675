#pragma once

#include <cstdint>
#include <vector>

#include "base/Maths.h"

namespace Engine {

/// A picture of a shape that tells for each texel how far the shape's edge is: 255 is `reach` texels inside,
/// 0 is `reach` outside. It stays sharp when it is drawn larger, and the shape can be drawn thicker.
struct DistanceField {
    struct Line {
        Vector2 from, to;
    };

    int left = 0, bottom = 0;  ///< of the picture, in texels from the origin
    int width = 0, height = 0;
    std::vector<uint8_t> texels;  ///< row by row from the bottom

    /// Larger ones come out empty; only damaged files have them.
    static constexpr int kMaxSize = 1024;
    /// Draws the shape within closed paths of lines. The inside of places where parts of the shape overlap
    /// comes out wrong; `overlaps` tells so.
    static DistanceField Draw(const std::vector<Line>& lines, int reach, bool& overlaps);
};

}  // namespace Engine
