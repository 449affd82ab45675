#pragma once

#include <optional>

#include "base/Bytes.h"
#include "editor/Brush.h"
#include "native/Vectors.h"

namespace Corbeline {

/// How solid the ground of a field is in each of its squares, one unit wide: 0 is empty, 255 is solid. Rows
/// go from the bottom up.
struct Mask {
    Mask() = default;
    Mask(int width, int height);
    bool operator==(const Mask&) const = default;

    bool Has(int column, int row) const { return column >= 0 && column < width && row >= 0 && row < height; }
    size_t IndexOf(int column, int row) const {
        return static_cast<size_t>(column) + static_cast<size_t>(row) * static_cast<size_t>(width);
    }
    /// 0 outside.
    uint8_t At(int column, int row) const { return Has(column, row) ? bytes[IndexOf(column, row)] : 0; }

    int width = 0, height = 0;
    Bytes bytes;
};

enum class AGDrawMode { ADD, SUB };

/// Adds a dab of ground around a place, or takes it away. Places count from the mask's lower left corner.
/// Softened, dabs between the squares' middles paint a little on the squares next to them, so that strokes
/// have no steps. The first column and row are never painted. Gives the box around the squares that have
/// changed. With others of the same size, no square gets more than they leave of it.
std::optional<cpBB> Paint(Mask& mask, const Brush& brush, Vector2 place, AGDrawMode mode, bool soften,
                          const Mask& others = {});

/// The same ground in the middle of a field of another size.
Mask Centred(const Mask& mask, int width, int height);

/// Left and right change places.
Mask Mirrored(Mask mask);

/// A part of a mask.
struct ByteBlock {
    int xOffset = 0, yOffset = 0;
    Mask part;
};
/// What lies outside of the mask is left out.
ByteBlock ReadByteBlock(const Mask& mask, const cpBB& box);
void WriteByteBlock(const ByteBlock& block, Mask& mask);

/// Adds random hills and caves, others at each time within a rim of rock.
void PregenerateRandomGround(Mask& mask, float time);

}  // namespace Corbeline
