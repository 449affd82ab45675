#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Maths.h"
#include "engine/Font.h"
#include "engine/RichText.h"

namespace Engine {

/// What happens to text that its box doesn't hold: it shows all the same, ends in dots, or ends.
enum class TextOverflow { Show, Ellipsis, Truncate };

/// How a text is set. Font sizes are in points, of which 3 make 4 units of the text's object. Spacings are in
/// hundredths of the font size and may be negative.
struct TextFormat {
    Ref<FontAsset> font;       ///< FontAsset::Default() when none
    Ref<SpriteAtlas> sprites;  ///< for tags and emoji
    bool richText = true;
    uint8_t style = 0;  ///< sum of TextStyle::Flag

    float fontSize = 36;
    /// Takes the largest size between the limits at which the text fits its box, whatever `fontSize` says.
    bool autoSize = false;
    float minFontSize = 0, maxFontSize = 600;

    /// Width and height of the box around the object's place, of which the text keeps clear of the margins.
    Vector2 box{200, 50};
    struct Margins {
        float left = 0, top = 0, right = 0, bottom = 0;
        bool operator==(const Margins&) const = default;
    };
    Margins margins;
    /// The sum of a value for each direction. Across: 1 left, 2 centre, 4 right, 8 justified, 16 justified
    /// with the last line too, 32 centre of what is seen. Up and down: 256 top, 512 middle, 1024 bottom; and
    /// in the middle of the box 2048 the first baseline, 4096 what is seen, 8192 the capital letters.
    int alignment = 257;
    bool wrap = false;
    TextOverflow overflow = TextOverflow::Show;

    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;

    bool operator==(const TextFormat&) const = default;
};

/// Cuts a text into glyphs and lines and finds their places.
class TextLayout {
  public:
    static constexpr float kUnitsPerPoint = 4 / 3.0f;

    /// Lays out what has changed since the last call; answers whether anything has.
    bool Update(std::string_view text, const TextFormat& format);

    /// What stands on a line. Lengths are in units of the text's object.
    struct Glyph {
        const FontFile* file;          ///< none for blanks and insets
        const RichText::Inset* inset;  ///< none for letters and blanks
        uint32_t id;                   ///< in the font file
        uint32_t style;                ///< for StyleOf()
        uint32_t line, word;
        Vector2 place;  ///< on the baseline
        float width, size;
    };
    const std::vector<Glyph>& Glyphs() const { return m_glyphs; }
    const TextStyle& StyleOf(const Glyph& glyph) const { return m_styles[glyph.style]; }

    struct Line {
        Vector2 start;  ///< on the baseline
        float width;    ///< without blanks at the end
        float capHeight;
    };
    const std::vector<Line>& Lines() const { return m_lines; }

    /// The box around all lines; empty without text.
    Rect Bounds() const { return m_bounds; }
    /// In points; with automatic sizes, the one that was found.
    float FontSize() const { return m_fontSize; }
    FontAsset* Font() const { return m_font; }

  private:
    /// What a line is made of, before it has a place. Lengths are in shares of the font size.
    struct Piece {
        enum Kind : uint8_t { Letter, Inset, Blank, LineEnd } kind = Letter;
        bool mayBreakAfter = false;
        uint32_t style = 0, word = 0;
        uint32_t id = 0;  // of the letter in its font file, or of the inset
        const FontFile* file = nullptr;
        float advance = 0, x = 0, y = 0;
        bool IsSeen() const { return kind <= Inset; }
    };
    /// Some of the pieces on a line. Lengths are in points.
    struct Row {
        size_t begin = 0, end = 0;  // without blanks at the end
        float width = 0;
        float up = 0, down = 0;  // above and below the baseline
        bool endsParagraph = false;
        bool hasDots = false;
    };

    void Read(std::string_view text);
    void ReadWord(size_t begin, size_t end, Piece piece);
    bool MayBreakBetween(size_t lastCharacter, size_t next) const;

    void ChooseFontSize();
    bool Fits(float fontSize);
    bool BreakRows(float fontSize);
    void EndRow(size_t begin, size_t end, bool endsParagraph);
    void CutRows();
    void CutRow(Row& row, bool textGoesOn);
    float WidthOf(const Piece& piece) const;
    float Step(const Row& from, const Row& to) const;
    float HeightOfRows() const;
    Vector2 Room() const;

    void Place();
    void PlaceRow(const Row& row, Vector2 start, float room);
    void AddGlyph(const Piece& piece, float width, Vector2& pen);
    void CenterSeen(size_t firstGlyph, size_t firstLine, int axis, float middle);

    TextFormat m_format;
    Ref<FontAsset> m_font;
    std::string m_source;
    bool m_isRead = false;

    RichText m_text;
    std::vector<TextStyle> m_styles;
    std::vector<Piece> m_pieces, m_dots;

    float m_fontSize = 0;
    std::vector<float> m_sizes;   // of the styles at that font size, in points
    std::vector<float> m_widths;  // of the pieces, likewise
    std::vector<Row> m_rows;

    std::vector<Glyph> m_glyphs;
    std::vector<Line> m_lines;
    Rect m_bounds;
};

}  // namespace Engine
