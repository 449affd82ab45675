#pragma once

#include <vector>

#include "engine/FontFile.h"
#include "engine/Texture.h"

namespace Engine {

/// Keeps the distance fields of the glyphs that texts have shown. All texts share one atlas, so that they can
/// be drawn together. Each page holds three layers: one in its red, one in its green and one in its blue.
class GlyphAtlas final : public Object {
  public:
    TYPE_NAME(GlyphAtlas)

    /// The atlas of all texts. Fonts hold it.
    static GlyphAtlas* Shared();
    GlyphAtlas() = default;
    ~GlyphAtlas() override;

    struct Picture {
        Ref<Texture> page;  ///< none for blanks
        Rect uv;
        Rect box;        ///< in shares of the font size, from the glyph's origin
        Vector4 reader;  ///< tells the text shader the layer, and how far on the page a field reaches
    };

    /// Drawn on first use; good until the next call. Large ones are for letters of more pixels than
    /// `kLargeFrom`.
    const Picture& Find(const FontFile& font, uint32_t glyph, bool large);
    static constexpr float kLargeFrom = 72;

    /// A bar for lines under and through texts. Stretch only what lies between its tips, which take this
    /// share each.
    const Picture& Bar(bool large);
    static constexpr float kBarTip = 0.375f;

  private:
    /// Glyphs of about the same height, side by side on one layer.
    struct Shelf {
        size_t layer;
        int bottom, height, used;
    };

    /// Where the index of a glyph's picture stands; -1 as long as there is none.
    int& IndexOf(uint32_t font, uint32_t glyph, bool large);
    const Picture& Keep(int& index, const DistanceField& field, bool large);
    Shelf& FindShelf(int width, int height);

    std::vector<Picture> m_pictures;
    std::vector<std::vector<int>> m_indices;  // by glyph, for each font and size
    std::vector<Ref<Texture>> m_pages;
    std::vector<int> m_layers;  // how high each is filled
    std::vector<Shelf> m_shelves;
};

}  // namespace Engine
