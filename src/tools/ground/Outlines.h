#pragma once

#include <span>
#include <vector>

#include "native/AutoGeometryWrapper.h"

// The edges of painted ground, tile by tile. Places count from the field's lower left corner.

namespace Corbeline {

using AutoGeometryWrapper::CachedTile;

/// Where an outline leaves its tile, and how it goes on in the next one.
struct AgTileEdgeVert {
    Vector2 pos{0};
    Vector2 fixedNormal{0};  ///< the same on both sides of the border
    Vector2 cTangent{0};     ///< the next tile's outline runs this way; 0 when it ends here
    bool operator==(const AgTileEdgeVert&) const = default;
};

/// A stretch of the ground's edge, with the solid ground on its right.
struct AgPolygon {
    std::vector<Vector2> vertices;
    /// Away from the ground, one for each vertex. At corners they are shorter.
    std::vector<Vector2> normals;
    /// Within its tile; the last vertex repeats the first.
    bool isLoop = false;
    /// How the edge runs in the tiles before and after this one; 0 when there is none.
    Vector2 prevTangent{0}, nextTangent{0};
};

/// Two for each outline that leaves the tile: its start and its end.
std::vector<AgTileEdgeVert> GenerateEdgeVerts(const CachedTile& tile,
                                              std::span<const CachedTile* const> neighbours);

/// All but specks.
std::vector<AgPolygon> OutlinesOf(const CachedTile& tile, const std::vector<AgTileEdgeVert>& edgeVerts);

/// Closes the outlines along the tile's border: the solid ground is what an odd number of them goes around.
std::vector<std::vector<Vector2>> CloseOutlines(const CachedTile& tile);

}  // namespace Corbeline
