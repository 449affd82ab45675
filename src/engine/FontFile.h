#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Object.h"
#include "engine/DistanceField.h"

struct FT_FaceRec_;
struct hb_blob_t;
struct hb_font_t;

namespace Engine {

/// A face of a font file, for the text code. Lengths are in shares of the font size.
class FontFile final : public Object {
  public:
    TYPE_NAME(FontFile)

    /// From a file of the assets' fonts/ folder; "Name.ttc:2" is the third face of a collection. Shared by
    /// all who hold it. None, with a log line, when the file is missing or damaged.
    static FontFile* Open(const std::string& name);
    /// The system's best font for a character. None when it has none.
    static FontFile* OfSystem(char32_t character);
    explicit FontFile(std::string name);
    ~FontFile() override;

    /// No other file of this run has it.
    uint32_t Number() const { return m_number; }
    /// From the baseline to the top of capital letters.
    float CapHeight() const { return m_capHeight; }

    bool Has(char32_t character) const;

    /// The box around a glyph's visible part, from its origin.
    Rect Seen(uint32_t glyph) const;

    struct Glyph {
        uint32_t id;
        uint32_t place;  ///< in bytes, of the first character that it stands for
        float advance, x, y;
    };
    /// The glyphs of a text without line breaks, from left to right. Letters don't merge, so that each can
    /// come up by itself.
    std::vector<Glyph> Shape(std::string_view text) const;

    /// A glyph at a font size of `size` texels; empty for blanks.
    DistanceField Draw(uint32_t glyph, int size, int reach) const;

  private:
    bool Load();

    std::string m_name;
    uint32_t m_number;
    hb_blob_t* m_file = nullptr;
    FT_FaceRec_* m_face = nullptr;
    hb_font_t* m_shaper = nullptr;
    float m_capHeight = 0;
};

}  // namespace Engine
