/*
 * Changes ground as plain bytes in a grid. Paint lays a brush over the mask and sends each of its
 * bytes through a Stroke, which mixes it into one square or spreads it over four, and gathers the
 * box of what has changed for Paint to return. ReadByteBlock and WriteByteBlock copy parts of a
 * mask, and Centred is built on the latter. PregenerateRandomGround mixes noise in by the same
 * formula as a brush that adds.
 */
#include "tools/ground/Mask.h"

#include <algorithm>
#include <cmath>

#include "framework/SimplexNoise.h"

namespace Corbeline {

Mask::Mask(int width, int height)
    : width(width), height(height), bytes(static_cast<size_t>(width) * static_cast<size_t>(height)) {}

namespace {

uint8_t Painted(uint8_t byte, float weight, AGDrawMode mode) {
    const float density = static_cast<float>(byte) / 255;
    const float painted = mode == AGDrawMode::ADD ? 1 - (1 - weight) * (1 - density) : (1 - weight) * density;
    constexpr float kRounding = 0.001f;  // else whole values would lose one
    return static_cast<uint8_t>(painted * 255 + kRounding);
}

// Lives for one call of Paint. It only refers to the masks, which must outlast it.
class Stroke {
  public:
    Stroke(Mask& mask, AGDrawMode mode, const Mask& others) : m_mask(mask), m_mode(mode), m_others(others) {}

    void Plot(float weight, float x, float y) {
        const auto isInside = [](float value, int size) {
            return value >= 1 && value <= static_cast<float>(size - 1);
        };
        // Checked as floats before the cast, which would turn -0.5 into column 0.
        if (!isInside(x, m_mask.width) || !isInside(y, m_mask.height)) return;
        const int column = static_cast<int>(x), row = static_cast<int>(y);
        uint8_t& byte = m_mask.bytes[m_mask.IndexOf(column, row)];
        uint8_t painted = Painted(byte, weight, m_mode);
        // Where others have 200, painting reaches at most 55. A square that already has more, say
        // 80, keeps it, since adding must never take away. An empty mask of others answers 0 and
        // so sets no limit.
        if (m_mode == AGDrawMode::ADD)
            painted = std::max(byte, std::min<uint8_t>(painted, 255 - m_others.At(column, row)));
        // Squares that stay the same don't widen the box, and a dab without any effect gives none.
        if (painted == byte) return;
        byte = painted;
        const cpBB square(static_cast<float>(column), static_cast<float>(row), static_cast<float>(column + 1),
                          static_cast<float>(row + 1));
        m_changed = m_changed ? ChipmunkProWrapper::ucpBBMerge(*m_changed, square) : square;
    }

    /// Shares the weight with the neighbours on the side where the place lies in its square.
    void PlotSoftly(float weight, float x, float y) {
        const float partX = x - std::floor(x), partY = y - std::floor(y);
        const float besideX = partX < 0.5f ? x - 1 : x + 1, besideY = partY < 0.5f ? y - 1 : y + 1;
        const float offX = std::min(2 * std::abs(partX - 0.5f), 1.0f);
        const float offY = std::min(2 * std::abs(partY - 0.5f), 1.0f);
        // The four parts add up to the whole weight. In the middle of a square it all stays there;
        // at its left edge, halfway up, offX is 1 and offY is 0, so a quarter goes to the left; in
        // a corner a quarter goes to the square across it.
        const float shareX = (1 - offY) * offX / 4, shareY = (1 - offX) * offY / 4, shareXY = offX * offY / 4;
        Plot(shareX * weight, besideX, y);
        Plot(shareY * weight, x, besideY);
        Plot(shareXY * weight, besideX, besideY);
        Plot((1 - shareX - shareY - shareXY) * weight, x, y);
    }

    std::optional<cpBB> m_changed;

  private:
    Mask& m_mask;
    AGDrawMode m_mode;
    const Mask& m_others;
};

}  // namespace

std::optional<cpBB> Paint(Mask& mask, const Brush& brush, Vector2 place, AGDrawMode mode, bool soften,
                          const Mask& others) {
    Stroke stroke(mask, mode, others);
    // The brush is centred on the place: one of 4 by 4 at (10, 10) starts at (8, 8).
    const Vector2 corner = place - Vector2(brush.m_width, brush.m_height) * 0.5f;
    size_t next = 0;
    for (int row = 0; row < brush.m_height; ++row) {
        for (int column = 0; column < brush.m_width; ++column) {
            const float weight = static_cast<float>(brush.m_bytes[next++]) / 255;
            const Vector2 at = corner + Vector2(column, row);
            soften ? stroke.PlotSoftly(weight, at.x, at.y) : stroke.Plot(weight, at.x, at.y);
        }
    }
    return stroke.m_changed;
}

Mask Centred(const Mask& mask, int width, int height) {
    if (mask.width == width && mask.height == height) return mask;
    Mask result(width, height);
    // Cut off towards 0, so that the way back leads to the same squares.
    WriteByteBlock({(width - mask.width) / 2, (height - mask.height) / 2, mask}, result);
    return result;
}

Mask Mirrored(Mask mask) {
    // The width must not be 0 while there are bytes, or the row would never move on.
    for (auto row = mask.bytes.begin(); row != mask.bytes.end(); row += mask.width)
        std::reverse(row, row + mask.width);
    return mask;
}

ByteBlock ReadByteBlock(const Mask& mask, const cpBB& box) {
    // Cuts off fractions before limiting: on a mask 4 wide, a box from -3 to 3.7 gives the columns
    // 0 to 2.
    const auto within = [](float value, int size) { return std::clamp(static_cast<int>(value), 0, size); };
    ByteBlock block{within(box.l, mask.width), within(box.b, mask.height), {}};
    // A box that lies outside or is turned around gives a part without squares, not a negative
    // size.
    block.part = Mask(std::max(within(box.r, mask.width) - block.xOffset, 0),
                      std::max(within(box.t, mask.height) - block.yOffset, 0));
    for (int row = 0; row < block.part.height; ++row) {
        for (int column = 0; column < block.part.width; ++column)
            block.part.bytes[block.part.IndexOf(column, row)] =
                mask.At(block.xOffset + column, block.yOffset + row);
    }
    return block;
}

void WriteByteBlock(const ByteBlock& block, Mask& mask) {
    for (int row = 0; row < block.part.height; ++row) {
        for (int column = 0; column < block.part.width; ++column) {
            const int x = block.xOffset + column, y = block.yOffset + row;
            // Offsets may be negative or reach too far, which Centred needs when the field gets
            // smaller. Empty squares of the block overwrite too.
            if (mask.Has(x, y)) mask.bytes[mask.IndexOf(x, y)] = block.part.At(column, row);
        }
    }
}

void PregenerateRandomGround(Mask& mask, float time) {
    for (int row = 0; row < mask.height; ++row) {
        for (int column = 0; column < mask.width; ++column) {
            const bool isEdge = column == 0 || row == 0 || column == mask.width - 1 || row == mask.height - 1;
            // Time shifts only the second, coarser noise, so the fine one is the same in every
            // ground.
            const double noise = SimplexNoise::noise(column * 0.1, row * 0.1, 0.1) +
                                 SimplexNoise::noise(column * 0.01 + time * 100.0, row * 0.01, 0.01);
            // Noise of 0 gives 0.5, so an empty square becomes 127; from 1.25 up it is solid and
            // from -1.25 down nothing is added. The rim's weight of 1 makes it solid whatever was
            // there.
            const double weight = isEdge ? 1 : std::clamp(noise * 0.4 + 0.5, 0.0, 1.0);
            uint8_t& byte = mask.bytes[mask.IndexOf(column, row)];
            byte = Painted(byte, static_cast<float>(weight), AGDrawMode::ADD);
        }
    }
}

}  // namespace Corbeline
