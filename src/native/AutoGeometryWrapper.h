#pragma once

#include <map>
#include <memory>
#include <span>
#include <vector>

#include "native/Vectors.h"

// The outlines of painted ground, found tile by tile.

namespace AutoGeometryWrapper {

/// A stretch of outline with the solid ground on its right.
struct Polyline {
    std::vector<Vector2> vertices;

    /// Looped outlines lie within their tile, and their last vertex repeats the first. The ends of others lie
    /// on the tile's border, where the neighbour's outline goes on.
    bool IsLooped() const { return vertices.size() > 1 && vertices.front() == vertices.back(); }
};

struct CachedTile {
    cpBB bounds;
    std::vector<Polyline> polylines;  ///< none where all is solid or all is empty
    bool isBorderSolid = false;       ///< for tiles that no outline leaves
    bool isDirty = true;              ///< its outlines are to be found anew
};

/// Keeps the tiles of one layer of ground. They stay where they are in memory for as long as the cache lives.
class BasicTileCache {
  public:
    /// The ground's density is an image with `width` bytes in each row, from the bottom up: 0 is empty, 255
    /// is solid. `area` goes from the centre of the first byte to that of the last. The image is read in
    /// place, so it must not move while the cache lives, and may be painted at any time.
    BasicTileCache(std::span<const uint8_t> density, int width, const cpBB& area, float tileSize,
                   int samplesPerTile);

    /// Hard outlines are made of steps, others of slopes. Simpler ones may be off by up to `tolerance`.
    void SetMarchProperties(bool hard, float tolerance);
    /// Where the corner of four tiles lies; else it is the origin. To be set before any tile exists.
    void SetTileOffset(Vector2 offset) { m_tileOffset = offset; }

    void MarkDirtyRect(const cpBB& bounds);
    /// Makes the tiles in these bounds exist, with their present outlines.
    void EnsureRect(const cpBB& bounds);
    /// The tiles whose outlines were found anew since the last call, each once.
    std::vector<CachedTile*> TakeDirtyTiles();
    std::vector<CachedTile*> TilesInRect(const cpBB& bounds) const;

  private:
    struct Range {
        int left, bottom, right, top;
    };
    Range TilesOf(const cpBB& bounds) const;
    double DensityAt(double x, double y) const;
    void March(CachedTile& tile);

    std::span<const uint8_t> m_density;
    int m_width, m_height;
    cpBB m_area;
    float m_tileSize;
    Vector2 m_tileOffset{0};
    int m_samplesPerTile;
    bool m_isHard = false;
    float m_tolerance = 0;
    std::map<std::pair<int, int>, std::unique_ptr<CachedTile>> m_tiles;  // by row and column
    std::vector<CachedTile*> m_marched;
};

}  // namespace AutoGeometryWrapper
