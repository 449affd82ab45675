/*
 * Turns a density image into solid outlines, one square tile at a time. Marking a rectangle only
 * flags the tiles that exist there; EnsureRect later creates missing ones and marches those that
 * are flagged. Each marched tile also goes on a list that TakeDirtyTiles hands over and empties,
 * so changes reach the reader only after painting, marking and ensuring, in that order.
 */
#include "native/AutoGeometryWrapper.h"

#include "native/Library.h"

namespace Chipmunk {
extern "C" {
#include <chipmunk/cpMarch.h>
#include <chipmunk/cpPolyline.h>
}
}  // namespace Chipmunk

namespace AutoGeometryWrapper {

// The width is at least 1, so the height's division is defined; it relies on m_width being
// declared, and so set, first. Ten bytes at width 4 give 2 rows, and the last two bytes are not
// read.
BasicTileCache::BasicTileCache(std::span<const uint8_t> density, int width, const cpBB& area, float tileSize,
                               int samplesPerTile)
    : m_density(density),
      m_width(std::max(width, 1)),
      m_height(static_cast<int>(density.size()) / m_width),
      m_area(area),
      m_tileSize(tileSize),
      m_samplesPerTile(std::max(samplesPerTile, 1)) {}

// Tiles already marched keep their outlines until they are marked dirty and ensured again.
void BasicTileCache::SetMarchProperties(bool hard, float tolerance) {
    m_isHard = hard;
    m_tolerance = tolerance;
}

/// The tiles that touch the bounds, as far as there is ground.
BasicTileCache::Range BasicTileCache::TilesOf(const cpBB& bounds) const {
    // Rounds down rather than towards zero: with tiles of 10 and an offset of 5, the value 2 gives
    // -0.3 and so tile -1, where a plain cast would give 0. Clamping first keeps far bounds from
    // asking for tiles beyond the area.
    const auto tileAt = [&](float value, float low, float high, float offset) {
        return static_cast<int>(std::floor((std::clamp(value, low, high) - offset) / m_tileSize));
    };
    const auto [x, y] = std::pair(m_tileOffset.x, m_tileOffset.y);
    return {tileAt(bounds.l, m_area.l, m_area.r, x), tileAt(bounds.b, m_area.b, m_area.t, y),
            tileAt(bounds.r, m_area.l, m_area.r, x), tileAt(bounds.t, m_area.b, m_area.t, y)};
}

void BasicTileCache::MarkDirtyRect(const cpBB& bounds) {
    // Tiles that don't exist yet need no mark, as they start out dirty.
    for (CachedTile* tile : TilesInRect(bounds))
        tile->isDirty = true;
}

void BasicTileCache::EnsureRect(const cpBB& bounds) {
    const Range range = TilesOf(bounds);
    for (int row = range.bottom; row <= range.top; ++row) {
        for (int column = range.left; column <= range.right; ++column) {
            // The lookup itself adds an empty entry, which is filled just below.
            std::unique_ptr<CachedTile>& tile = m_tiles[{row, column}];
            if (!tile) {
                const float left = column * m_tileSize + m_tileOffset.x;
                const float bottom = row * m_tileSize + m_tileOffset.y;
                tile = std::make_unique<CachedTile>();
                tile->bounds = {left, bottom, left + m_tileSize, bottom + m_tileSize};
            }
            if (tile->isDirty) March(*tile);
        }
    }
}

// Leaves the list empty, so a tile marched later is reported again.
std::vector<CachedTile*> BasicTileCache::TakeDirtyTiles() {
    return std::exchange(m_marched, {});
}

std::vector<CachedTile*> BasicTileCache::TilesInRect(const cpBB& bounds) const {
    std::vector<CachedTile*> tiles;
    const Range range = TilesOf(bounds);
    for (int row = range.bottom; row <= range.top; ++row) {
        for (int column = range.left; column <= range.right; ++column) {
            const auto found = m_tiles.find({row, column});
            if (found != m_tiles.end()) tiles.push_back(found->second.get());
        }
    }
    return tiles;
}

/// From 0 to 1, smoothly from byte to byte.
double BasicTileCache::DensityAt(double x, double y) const {
    // With an area from 0 to 30 and 4 bytes, 15 becomes 0.5 * 3 = 1.5, halfway between bytes 1 and
    // 2. A single byte has no span to divide, so it counts everywhere.
    const auto place = [](double value, float low, float high, int count) {
        if (count < 2) return 0.0;
        return std::clamp((value - low) / (high - low), 0.0, 1.0) * (count - 1);
    };
    const double column = place(x, m_area.l, m_area.r, m_width), row = place(y, m_area.b, m_area.t, m_height);
    const int left = static_cast<int>(column), bottom = static_cast<int>(row);
    // On the last column or row the neighbour is the byte itself, which keeps the reading inside
    // the image.
    const int right = std::min(left + 1, m_width - 1), top = std::min(bottom + 1, m_height - 1);
    const auto byte = [&](int atColumn, int atRow) { return m_density[atColumn + atRow * m_width] / 255.0; };
    return std::lerp(std::lerp(byte(left, bottom), byte(right, bottom), column - left),
                     std::lerp(byte(left, top), byte(right, top), column - left), row - bottom);
}

void BasicTileCache::March(CachedTile& tile) {
    using namespace Chipmunk;
    tile.isDirty = false;
    tile.polylines.clear();
    if (std::find(m_marched.begin(), m_marched.end(), &tile) == m_marched.end()) m_marched.push_back(&tile);

    // The library leaves what it follows on the left. It follows the empty ground, so the solid one is right.
    const auto emptiness = [](cpVect point, void* cache) -> cpFloat {
        return 1 - static_cast<const BasicTileCache*>(cache)->DensityAt(point.x, point.y);
    };
    const auto collect = [](cpVect start, cpVect end, void* lines) {
        cpPolylineSetCollectSegment(start, end, static_cast<cpPolylineSet*>(lines));
    };
    // A single corner may lie just between solid and empty.
    const auto& [left, bottom, right, top] = tile.bounds;
    // The four densities add up to between 0 and 4, so 2 is an average of one half, the same
    // threshold as the march: 1, 1, 0.5 and 0 make 2.5, which is solid.
    tile.isBorderSolid =
        DensityAt(left, bottom) + DensityAt(left, top) + DensityAt(right, bottom) + DensityAt(right, top) >=
        2;
    const Chipmunk::cpBB box{tile.bounds.l, tile.bounds.b, tile.bounds.r, tile.bounds.t};
    const unsigned long samples = m_samplesPerTile + 1;  // neighbours share those on the border
    cpPolylineSet* lines = cpPolylineSetNew();
    (m_isHard ? cpMarchHard : cpMarchSoft)(box, samples, samples, 0.5, collect, lines, emptiness, this);

    for (int i = 0; i < lines->count; ++i) {
        // Simplifying makes a new polyline, freed here once copied; the one in the set is freed
        // with the set below.
        cpPolyline* line = cpPolylineSimplifyCurves(lines->lines[i], m_tolerance);
        Polyline& polyline = tile.polylines.emplace_back();
        std::transform(line->verts, line->verts + line->count, std::back_inserter(polyline.vertices),
                       FromLibrary);
        cpPolylineFree(line);
    }
    cpPolylineSetFree(lines, cpTrue);
}

}  // namespace AutoGeometryWrapper
