#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/OrderedMap.h"
#include "engine/Material.h"

namespace Engine {

struct AssetSource;
class FontFile;
class GlyphAtlas;

/// A font as texts know it: a font file, others for the characters that it lacks, and how its letters look.
/// assets/README.md shows the form of its description.
class FontAsset final : public Asset {
  public:
    TYPE_NAME(FontAsset)
    static constexpr std::string_view kEndings[] = {".font"};
    /// None, with a log line that names the font file, when that one is missing or damaged.
    static FontAsset* Read(const AssetSource& source);

    /// The font of texts that have none.
    static FontAsset* Default();

    /// This font's own copy, which all texts share that have no other material.
    Material* GetMaterial() const { return m_material; }

    // --- For the text code. Lengths are in shares of the font size.

    float Dilation() const { return m_dilation; }
    /// From the baseline to the top of capital letters.
    float CapHeight() const;

    struct Glyph {
        const FontFile* file;
        uint32_t id;
        uint32_t place;  ///< in bytes, of the first character that it stands for
        float advance, x, y;
        bool mayBreakAfter;  ///< false for the last one
    };
    /// The glyphs of a word, from left to right; good until the next call.
    const std::vector<Glyph>& Shape(std::string_view word);

  protected:
    void Clear() override;

  private:
    struct Source {
        std::string name;
        Ref<FontFile> file;
        bool opened = false;
    };
    void ReadLines(std::string_view text);
    const FontFile* FileFor(char32_t character);
    const FontFile* AskSystemFor(char32_t character);
    void EqualizeDigits(std::string_view word, std::vector<Glyph>& glyphs) const;

    std::vector<Source> m_sources;  // the font's own file first, those of the system last
    std::unordered_set<char32_t> m_unknown;
    bool m_hasEqualDigits = false;
    float m_dilation = 0;
    Ref<Material> m_material;
    Ref<GlyphAtlas> m_atlas;  // keeps its letters while no text is shown
    std::unordered_map<std::string, std::vector<Glyph>, detail::TextHash, std::equal_to<>> m_words;
};

}  // namespace Engine
