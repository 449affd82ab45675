#pragma once

#include <optional>
#include <vector>

#include "engine/Material.h"
#include "native/ChipmunkProWrapper.h"
#include "tools/ground/AutoGeometryElement.h"
#include "tools/ground/Mask.h"
#include "tools/ground/Outlines.h"

namespace Engine {
class SceneObject;
}
class ChipmunkBodyC;
class TransformC;

namespace Corbeline {

class AutoGeometryProps;

/// Ground of one kind on a field whose middle is the origin. It can be seen and bumped into, and follows what
/// is painted on its mask tile by tile. The node of the level that it belongs to ends it with Destroy().
class AutoGeometryLayer final : public Object {
  public:
    TYPE_NAME(Corbeline.AutoGeometryLayer)
    void Construct(AutoGeometryElement* kind, Mask mask);
    void Destroy();

    /// Shows with the next update.
    void PaintWithBrush(const Brush& brush, Vector2 place, AGDrawMode mode, bool soften);
    const Mask& GetMask() const { return m_mask; }
    /// How solid it is at a place of the field; 0 outside.
    uint8_t ReadDataFromWorldPos(Vector2 place) const;
    /// Also in the softer ground along its edge, and in that of others: where nothing has room to stand.
    bool PointInsideGround(Vector2 place) const;

    /// Once per tick.
    void Update();

    // Tiles that were painted are dirty until their flags are cleared. Going back to an earlier mask changes
    // no others.
    void ClearAgTileDirtyFlags();
    void RevertAllDirtyTiles(const Mask& source);

    void SetLayerShaders(bool inGame);
    /// Lets it glow up to an amount: with a flash for a moment, else until it is set to 0, pulsing.
    void SetHighlight(float emissionAmount, float speed, bool flash);

    /// Of the tile at a place that has ground; none elsewhere.
    AutoGeometryProps* PropsAt(Vector2 place);

    Ref<AutoGeometryElement> m_autoGeometryElement;
    /// For editors.
    bool m_canBePainted = true;
    /// How solid others are, which limits painting; without squares nothing does.
    Mask m_maxValueLookupData;

  private:
    struct AgTile {
        const CachedTile* outlines = nullptr;  ///< none until somebody has painted there
        std::vector<AgTileEdgeVert> edgeVerts;
        std::vector<ucpShapeId> shapes;
        Handle<TransformC> TC;
        Ref<AutoGeometryProps> props;
        bool isDirty = false;
    };

    void Unlink() override;
    void MarkPainted(const cpBB& box);
    void UpdateSegments();
    AgTile* TileAt(Vector2 place);
    std::vector<AgTile*> Neighbours(const AgTile& tile);
    /// Answers whether they are others than before.
    bool UpdateEdgeVerts(AgTile& tile);
    void GenerateTileGeometry(AgTile& tile);
    void ClearTile(AgTile& tile);
    void GenerateCollisionShapes(AgTile& tile, const AgPolygon& outline);
    void ShowMask(const cpBB& box);
    void Glow(float amount);

    Vector2 Size() const { return {m_mask.width, m_mask.height}; }

    Mask m_mask;  // its bytes stay where they are, since the cache reads them
    std::optional<AutoGeometryWrapper::BasicTileCache> m_tileCache;
    Vector2 m_tileOffset{0};  ///< the lower left corner of the first tile
    int m_xTiles = 0, m_yTiles = 0;
    std::vector<AgTile> m_tiles;  // row by row
    std::optional<cpBB> m_ensureRect;

    Handle<TransformC> m_groundBodyTC;
    Handle<ChipmunkBodyC> m_groundBody;
    Ref<Engine::Material> m_frontMaterial, m_beltMaterial;
    Ref<Engine::Texture> m_maskTexture;
    bool m_maskTextureModified = false;
    int m_ticks = 0;
    Handle<Engine::SceneObject> m_propLibrary;
};

}  // namespace Corbeline
