#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/OrderedMap.h"
#include "engine/Asset.h"

namespace Engine {

struct AssetSource;
class FontFile;
class Material;

/// A font as texts name it:
///
///     file LeagueSpartan-Black.otf                      # in fonts/, as all font files
///     fallback NotoSans-Bold.ttf NotoSansCJK-Bold.ttc:2 # for characters that the file lacks, first come first
///     feature tnum                                      # of the font file: digits of equal width
///     dilation 0.1                                      # makes all letters thicker
class FontAsset final : public Asset {
  public:
    TYPE_NAME(FontAsset)
    static constexpr std::string_view kEndings[] = {".font"};
    /// None, with a log line that names the font file, when that is missing or damaged.
    static FontAsset* Read(const AssetSource& source);

    /// The font of texts that have none.
    static FontAsset* Default();

    /// What texts in this font are drawn with unless they have a material of their own.
    Material* GetMaterial() const { return m_material; }
    void SetMaterial(Material* material) { m_material = material; }

    float Dilation() const { return m_dilation; }

    // --- For the text code. Lengths are in shares of the font size.

    /// From the baseline to the top of capital letters.
    float CapHeight() const;

    struct Glyph {
        const FontFile* file;
        uint32_t id;
        uint32_t place;  ///< in bytes, of the first character that it stands for
        float advance, x, y;
    };
    /// The glyphs of a word or part of one, from left to right; good until the next call.
    const std::vector<Glyph>& Shape(std::string_view word);

  protected:
    void Clear() override;

  private:
    struct Source {
        std::string name;
        Ref<FontFile> file;
        bool opened = false;
    };
    FontFile* FileFor(char32_t character);

    std::vector<Source> m_sources;
    std::vector<std::string> m_features;
    float m_dilation = 0;
    Ref<Material> m_material;
    std::unordered_map<std::string, std::vector<Glyph>, detail::TextHash, std::equal_to<>> m_words;
};

}  // namespace Engine
