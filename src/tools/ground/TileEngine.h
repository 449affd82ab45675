#pragma once

#include <vector>

#include "base/Object.h"
#include "editor/Brush.h"
#include "framework/ValueTypes.h"

class TransformC;

namespace Corbeline {

class TileEngineNode;

/// Shows the tiles of the level that was assembled last, and lets editors paint on them. Tiles are one unit
/// wide; their grid lies around the field's middle, and (0, 0) is its upper left tile.
class TileEngine {
  public:
    static void Initialize(TileEngineNode* node);
    /// Nothing when the tiles are another node's by now.
    static void Destroy(const TileEngineNode* node);
    /// Once per tick: shows what has changed.
    static void Update();

    /// Fills the tiles under the brush or empties them, as the editor's tool says. They lie up and to the
    /// left of the place.
    static void PaintTilesWithBrush(Vector2 pos, const Brush& brush);
    /// Perhaps outside of the grid.
    static IntVector2 GetTileAtWorldPosition(Vector2 pos);

    /// Draws the grid when the next one is shown.
    static inline bool m_debugDrawOn = false;

  private:
    /// Up to 5 x 5 tiles that are shown together.
    struct TileChunk {
        IntVector2 start, size;
        Handle<TransformC> tc;
        bool isDirty = true;
    };
    static void March(TileChunk& chunk);
    static void DrawGrid();

    static inline Ref<TileEngineNode> s_node;
    static inline std::vector<TileChunk> m_tileChunks;
};

}  // namespace Corbeline
