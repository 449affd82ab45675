/*
 * Lays out text in three stages: Read shapes it into pieces, ChooseFontSize breaks the pieces into
 * rows, and Place turns the rows into glyphs and lines around the middle of the box. Pieces
 * measure in shares of the font size, so a new size, box or alignment repeats only the later
 * stages. Rows are ranges of m_pieces, and m_sizes and m_widths belong to the font size that
 * BreakRows got last, so the stages must run in this order. Rows are measured in points, and Place
 * converts them with kUnitsPerPoint.
 */
#include "engine/TextLayout.h"

#include "base/Text.h"
#include "engine/FontFile.h"
#include "engine/LineBreaks.h"

namespace Engine {

namespace {

/// A line reaches so far above capital letters and as far below the baseline, in shares of the font size. So
/// capitals and digits stand in the middle, whatever the font.
constexpr float kLineMargin = 0.25f;
/// How much wider thickened letters are.
constexpr float kBoldAdvance = 0.05f;
/// Adding up the same widths in another order gives slightly more or less.
constexpr float kTolerance = 1.0001f;

// Bits that are tested one by one in TextFormat::alignment, so their values must agree with what
// is stored there. Without any horizontal bit a row starts at the left; without any vertical one
// the rows stand in the middle.
enum Alignment {
    kCenter = 2,
    kRight = 4,
    kJustified = 8,
    kFlush = 16,
    kSeenCenter = 32,
    kTop = 256,
    kBottom = 1024,
    kBaseline = 2048,
    kSeenMiddle = 4096,
};

bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\n';
}

}  // namespace

bool TextLayout::Update(std::string_view text, const TextFormat& format) {
    FontAsset* font = Alive(format.font) ? format.font.Get() : FontAsset::Default();
    // Compares only what the pieces depend on. A change elsewhere in the format, such as the box,
    // keeps them and goes on with the font size.
    const bool isRead = m_isRead && text == m_source && font == m_font.Get() &&
                        format.sprites == m_format.sprites && format.richText == m_format.richText &&
                        format.style == m_format.style;
    if (isRead && format == m_format) return false;
    // Stored before Read, which takes sprites and style from m_format.
    m_format = format;
    if (!isRead) {
        m_font = font;
        m_source = text;
        Read(text);
        m_isRead = true;
    }
    ChooseFontSize();
    if (m_format.overflow != TextOverflow::Show) CutRows();
    Place();
    return true;
}

// --- From text to pieces

void TextLayout::Read(std::string_view text) {
    m_text = RichText::Parse(text, m_format.richText, Alive(m_format.sprites));
    // Style 0 is for the text before the first change, so change n has style n + 1. Read counts
    // piece.style the same way.
    m_styles.assign(1, {});
    for (const RichText::StyleChange& change : m_text.styles)
        m_styles.push_back(change.style);
    for (TextStyle& style : m_styles)
        style.flags |= m_format.style;
    m_pieces.clear();
    m_dots.clear();
    // Without a font there are no pieces and therefore no rows, so the later stages never reach
    // for the font.
    if (!m_font) return;

    const std::string& plain = m_text.plain;
    m_pieces.reserve(plain.size());
    Piece piece;
    size_t inset = 0;
    for (size_t i = 0; i < plain.size();) {
        // When several changes share a place, the last one counts.
        while (piece.style < m_text.styles.size() && m_text.styles[piece.style].place <= i)
            ++piece.style;
        const size_t begin = i;
        if (inset < m_text.insets.size() && m_text.insets[inset].place == i) {
            // An inset takes up one character of the plain text, which is stepped over here.
            NextCharacter(plain, i);
            m_pieces.push_back(piece);
            m_pieces.back().kind = Piece::Inset;
            m_pieces.back().id = static_cast<uint32_t>(inset++);
            m_pieces.back().mayBreakAfter = MayBreakBetween(begin, i);
        } else if (IsBlank(plain[i])) {
            // In "a  b" the "a" is word 0, while both blanks and the "b" are word 1.
            ++i;
            // Blanks count to the word that follows.
            if (!m_pieces.empty() && m_pieces.back().IsSeen()) ++piece.word;
            ReadWord(begin, i, piece);
        } else {
            // A run ends at the next blank, change of style or inset, whichever comes first, so it
            // has one style throughout. All three lie behind its begin, so the loop moves on.
            i = std::min(plain.find_first_of(" \t\n", i), plain.size());
            if (piece.style < m_text.styles.size()) i = std::min(i, m_text.styles[piece.style].place);
            if (inset < m_text.insets.size()) i = std::min(i, m_text.insets[inset].place);
            ReadWord(begin, i, piece);
        }
    }
}

void TextLayout::ReadWord(size_t begin, size_t end, Piece piece) {
    const std::string_view plain = m_text.plain;
    const bool isBlank = IsBlank(plain[begin]);
    if (isBlank) piece.kind = plain[begin] == '\n' ? Piece::LineEnd : Piece::Blank;
    // Tabs and line ends are shaped as a space too, so they need no glyph of their own in the
    // font.
    const std::vector<FontAsset::Glyph>& glyphs =
        m_font->Shape(isBlank ? " " : plain.substr(begin, end - begin));
    const float more = m_styles[piece.style].flags & TextStyle::Bold ? kBoldAdvance : 0;
    for (size_t i = 0; i < glyphs.size(); ++i) {
        const FontAsset::Glyph& glyph = glyphs[i];
        piece.file = glyph.file;
        piece.id = glyph.id;
        // Glyphs without an advance, such as marks over a letter, stay at zero when bold; an
        // advance of 0.5 becomes 0.55.
        piece.advance = glyph.advance + (glyph.advance > 0 ? more : 0);
        piece.x = glyph.x;
        piece.y = glyph.y;
        piece.mayBreakAfter = glyph.mayBreakAfter;
        m_pieces.push_back(piece);
    }
    // Shape saw this run alone. Whether a row may end behind its last glyph depends on the
    // character that follows in the whole text.
    if (!glyphs.empty()) m_pieces.back().mayBreakAfter = MayBreakBetween(begin + glyphs.back().place, end);
}

bool TextLayout::MayBreakBetween(size_t lastCharacter, size_t next) const {
    const std::string_view plain = m_text.plain;
    // There is no break before a blank: blanks stay at the end of the row, where EndRow drops
    // them.
    if (next >= plain.size() || IsBlank(plain[next])) return false;
    // Must be taken before NextCharacter moves lastCharacter on.
    const char beforeBlank =
        lastCharacter > 0 && plain[lastCharacter] == ' ' ? plain[lastCharacter - 1] : ' ';
    const char32_t before = NextCharacter(plain, lastCharacter), after = NextCharacter(plain, next);
    // A number stays with the Chinese word for what it counts: "2 場".
    if (beforeBlank >= '0' && beforeBlank <= '9' && after >= 0x4E00 && after < 0xA000) return false;
    return Engine::MayBreakBetween(before, after);
}

// --- From pieces to rows

Vector2 TextLayout::Room() const {
    const TextFormat::Margins& margins = m_format.margins;
    // In points, like the widths and heights of rows that are compared with it.
    return (m_format.box - Vector2(margins.left + margins.right, margins.top + margins.bottom)) /
           kUnitsPerPoint;
}

void TextLayout::ChooseFontSize() {
    if (!m_format.autoSize) {
        BreakRows(m_format.fontSize);
        return;
    }
    // A minimum above the maximum wins.
    float low = m_format.minFontSize, high = std::max(low, m_format.maxFontSize);
    // Fits has broken the rows at this size already, so they can stay.
    if (Fits(high)) return;
    // Halves the range: high is known not to fit, low is the best so far. It ends within 0.2
    // percent, at high 40 with a gap of 0.08.
    while (high - low > std::max(high * 0.002f, 0.01f)) {
        const float middle = (low + high) / 2;
        (Fits(middle) ? low : high) = middle;
    }
    // The last size tried may have been too large, so the rows are broken again. This is also
    // where the minimum ends up when even it doesn't fit.
    BreakRows(low);
}

/// Words that had to be cut don't fit either.
bool TextLayout::Fits(float fontSize) {
    if (!BreakRows(fontSize)) return false;
    const Vector2 room = Room() * kTolerance;
    for (const Row& row : m_rows) {
        // Can happen without wrapping, or when a single piece is wider than the room.
        if (row.width > room.x) return false;
    }
    return HeightOfRows() <= room.y;
}

/// Answers whether all words stayed whole.
bool TextLayout::BreakRows(float fontSize) {
    m_fontSize = fontSize;
    m_sizes.clear();
    for (const TextStyle& style : m_styles)
        m_sizes.push_back(std::max(0.0f, style.size.At(fontSize)));
    m_widths.resize(m_pieces.size());
    m_rows.clear();

    const float room = Room().x * kTolerance;
    bool isWhole = true;
    // mayBreakAt is the last place where the row may end; equal to begin, it means that none was
    // found yet.
    size_t begin = 0, mayBreakAt = 0;
    float width = 0;
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        const Piece& piece = m_pieces[i];
        m_widths[i] = WidthOf(piece);
        width += m_widths[i];
        // Blanks may stick out, since they are dropped at the row's end. A row keeps at least one
        // piece however narrow the room is, so each break gets further.
        if (m_format.wrap && piece.IsSeen() && width > room && i > begin) {
            // A word wider than the whole row is cut before this piece.
            if (mayBreakAt == begin) {
                mayBreakAt = i;
                isWhole = false;
            }
            EndRow(begin, mayBreakAt, false);
            begin = mayBreakAt;
            // Goes back to measure what moves to the next row. If piece 9 is too much and 6 was
            // the last place to break, the row gets 0 to 5 and the loop goes on at 6.
            i = begin - 1;
            width = 0;
        } else if (piece.kind == Piece::LineEnd) {
            EndRow(begin, i, true);
            begin = mayBreakAt = i + 1;
            width = 0;
        } else if (piece.mayBreakAfter) {
            mayBreakAt = i + 1;
        }
    }
    // A line end as the last piece opens no further row: "a\n" has one.
    if (begin < m_pieces.size()) EndRow(begin, m_pieces.size(), true);
    return isWhole;
}

void TextLayout::EndRow(size_t begin, size_t end, bool endsParagraph) {
    // Blanks at the end would push centered and right-aligned rows aside. A row of blanks becomes
    // empty but keeps its height.
    while (end > begin && !m_pieces[end - 1].IsSeen())
        --end;
    Row row{.begin = begin, .end = end, .endsParagraph = endsParagraph};
    float size = 0;
    for (size_t i = begin; i < end; ++i) {
        row.width += m_widths[i];
        if (m_pieces[i].kind == Piece::Letter) size = std::max(size, m_sizes[m_pieces[i].style]);
    }
    // WidthOf adds the spacing behind each piece, but nothing follows the last: three letters have
    // two gaps.
    if (end > begin) row.width -= m_format.characterSpacing * m_fontSize / 100;
    // Pictures don't push lines apart.
    if (size == 0) size = m_fontSize;
    // With a cap height of 0.7 and size 40 the row reaches 38 up and 10 down.
    row.up = (m_font->CapHeight() + kLineMargin) * size;
    row.down = kLineMargin * size;
    m_rows.push_back(row);
}

float TextLayout::WidthOf(const Piece& piece) const {
    if (piece.kind == Piece::LineEnd) return 0;
    const float size = m_sizes[piece.style];
    float width = piece.advance * size;
    if (piece.kind == Piece::Inset) {
        const RichText::Inset& inset = m_text.insets[piece.id];
        // An inset without a picture is a gap of just the given width, without spacing.
        if (!inset.sprite) return inset.width.At(size);
        const Vector2 picture = inset.sprite->Size();
        // Pictures are as high as the font size and keep their shape: one of 128 by 64 at size 30
        // is 60 wide. The lower bound avoids a division by zero.
        width = size * picture.x / std::max(picture.y, 1e-6f);
    }
    const float spacing = m_format.characterSpacing + (piece.kind == Piece::Blank ? m_format.wordSpacing : 0);
    // Spacings are hundredths of the font size: 5 at size 40 adds 2 points.
    return width + spacing * m_fontSize / 100;
}

float TextLayout::Step(const Row& from, const Row& to) const {
    const float spacing = m_format.lineSpacing + (from.endsParagraph ? m_format.paragraphSpacing : 0);
    // The distance from one baseline to the next. A row 10 down, one 38 up and a line spacing of
    // 10 at size 40 give 52.
    return from.down + to.up + spacing * m_fontSize / 100;
}

float TextLayout::HeightOfRows() const {
    if (m_rows.empty()) return 0;
    float height = m_rows.front().up + m_rows.back().down;
    for (size_t i = 1; i < m_rows.size(); ++i)
        height += Step(m_rows[i - 1], m_rows[i]);
    return height;
}

void TextLayout::CutRows() {
    if (m_rows.empty()) return;
    const float room = Room().y * kTolerance;
    // The first row shows in any case.
    float baseline = m_rows[0].up;
    size_t count = 1;
    for (; count < m_rows.size(); ++count) {
        // Counted downwards from the top of the first row.
        baseline += Step(m_rows[count - 1], m_rows[count]);
        if (baseline + m_rows[count].down > room) break;
    }
    const bool textGoesOn = count < m_rows.size();
    m_rows.resize(count);
    // The last row left is cut even if it fits, so that its dots show that text is missing.
    for (Row& row : m_rows)
        CutRow(row, textGoesOn && &row == &m_rows.back());
}

void TextLayout::CutRow(Row& row, bool textGoesOn) {
    float room = Room().x * kTolerance;
    if (row.width <= room && !textGoesOn) return;
    row.hasDots = m_format.overflow == TextOverflow::Ellipsis;
    float dots = 0;
    if (row.hasDots) {
        Piece piece;
        piece.style = row.end > row.begin ? m_pieces[row.end - 1].style : 0;
        // All cut rows share these glyphs; PlaceRow gives them the style of the row they end.
        m_dots.clear();
        for (const FontAsset::Glyph& glyph : m_font->Shape("\u2026")) {
            piece.file = glyph.file;
            piece.id = glyph.id;
            piece.advance = glyph.advance;
            m_dots.push_back(piece);
            dots += WidthOf(piece);
        }
    }
    float width = 0;
    size_t end = row.begin;
    row.width = 0;
    for (size_t i = row.begin; i < row.end; ++i) {
        width += m_widths[i];
        // Blanks add to the width but never end the row, so the dots follow directly on something
        // seen.
        if (!m_pieces[i].IsSeen()) continue;
        // With room 100, dots of 12 and pieces of 30, the third piece would reach 102, so two stay
        // and the row is 72 wide.
        if (width + dots > room) break;
        end = i + 1;
        row.width = width;
    }
    row.end = end;
    row.width += dots;
}

// --- From rows to places

void TextLayout::Place() {
    m_glyphs.clear();
    m_lines.clear();
    m_bounds = {};
    if (m_rows.empty()) return;

    const TextFormat::Margins& margins = m_format.margins;
    // The box's middle is the origin and y grows upwards: a box 100 high with a top margin of 10
    // has its top at 40.
    const float top = m_format.box.y / 2 - margins.top, bottom = -m_format.box.y / 2 + margins.bottom;
    const float height = HeightOfRows() * kUnitsPerPoint, middle = (top + bottom) / 2;
    const int alignment = m_format.alignment;
    // The block of rows stands in the middle unless a bit below says otherwise; of several bits
    // the last one tested wins.
    float baseline = middle + height / 2 - m_rows[0].up * kUnitsPerPoint;
    if (alignment & kTop) baseline = top - m_rows[0].up * kUnitsPerPoint;
    if (alignment & kBottom) baseline = bottom + height - m_rows[0].up * kUnitsPerPoint;
    // Sets the first row's baseline itself, not the block, on the middle.
    if (alignment & kBaseline) baseline = middle;

    const float left = -m_format.box.x / 2 + margins.left, room = Room().x * kUnitsPerPoint;
    for (size_t i = 0; i < m_rows.size(); ++i) {
        if (i > 0) baseline -= Step(m_rows[i - 1], m_rows[i]) * kUnitsPerPoint;
        const size_t first = m_glyphs.size();
        PlaceRow(m_rows[i], {left, baseline}, room);
        // Each row is centered by itself, while kSeenMiddle below moves all rows together and
        // keeps their distances.
        if (alignment & kSeenCenter) CenterSeen(first, i, 0, left + room / 2);
    }
    if (alignment & kSeenMiddle) CenterSeen(0, 0, 1, middle);

    float right = m_lines[0].start.x + m_lines[0].width;
    m_bounds.x = m_lines[0].start.x;
    for (const Line& line : m_lines) {
        m_bounds.x = std::min(m_bounds.x, line.start.x);
        right = std::max(right, line.start.x + line.width);
    }
    m_bounds.width = right - m_bounds.x;
    // Taken from the lines, which CenterSeen may have moved, and not from the baseline above.
    m_bounds.y = m_lines.back().start.y - m_rows.back().down * kUnitsPerPoint;
    m_bounds.height = height;
}

void TextLayout::PlaceRow(const Row& row, Vector2 start, float room) {
    const int alignment = m_format.alignment;
    // Negative when the row is wider than the room; it then sticks out at the left or on both
    // sides, or closes up where it would grow.
    const float free = room - row.width * kUnitsPerPoint;
    // Justified lines grow at their blanks; those without any, as in Chinese, wherever they could break.
    const auto begin = m_pieces.begin() + static_cast<ptrdiff_t>(row.begin);
    // The row's last piece is left out, as nothing follows it to be moved. An empty row gives an
    // empty range.
    const auto last = m_pieces.begin() + static_cast<ptrdiff_t>(std::max(row.begin + 1, row.end) - 1);
    const auto isBlank = [](const Piece& piece) { return piece.kind == Piece::Blank; };
    const bool hasBlanks = std::any_of(begin, last, isBlank);
    const auto grows = [&](const Piece& piece) { return hasBlanks ? isBlank(piece) : piece.mayBreakAfter; };
    float growth = 0;
    // kFlush also stretches the last row of a paragraph, which kJustified leaves as it is.
    if (alignment & kFlush || (alignment & kJustified && !row.endsParagraph)) {
        const auto places = std::count_if(begin, last, grows);
        // With 60 free and 4 places, each grows by 15.
        if (places > 0) growth = free / static_cast<float>(places);
        // A few long words, as in Korean, would stand far apart.
        constexpr float kLoosest = 0.5f;  // of a letter
        if (!(alignment & kFlush) && growth > kLoosest * m_fontSize * kUnitsPerPoint) growth = 0;
    } else if (alignment & kRight) {
        start.x += free;
    } else if (alignment & (kCenter | kSeenCenter)) {
        start.x += free / 2;
    }

    // Comes before the glyphs, since AddGlyph takes the last line's index for them.
    m_lines.push_back({start, growth != 0 ? room : row.width * kUnitsPerPoint,
                       m_font->CapHeight() * m_fontSize * kUnitsPerPoint});
    for (size_t i = row.begin; i < row.end; ++i) {
        const Piece& piece = m_pieces[i];
        AddGlyph(piece, m_widths[i], start);
        if (growth == 0 || i + 1 == row.end || !grows(piece)) continue;
        // The glyph takes in its gap, so no space lies between it and the next. AddGlyph has moved
        // the pen already, so the growth is added there too.
        m_glyphs.back().width += growth;
        start.x += growth;
    }
    for (size_t i = 0; row.hasDots && i < m_dots.size(); ++i) {
        if (row.end > row.begin) m_dots[i].style = m_pieces[row.end - 1].style;
        AddGlyph(m_dots[i], WidthOf(m_dots[i]), start);
    }
}

void TextLayout::AddGlyph(const Piece& piece, float points, Vector2& pen) {
    const float size = m_sizes[piece.style] * kUnitsPerPoint, width = points * kUnitsPerPoint;
    const float rise = m_styles[piece.style].rise.At(m_sizes[piece.style]) * kUnitsPerPoint;
    const bool isInset = piece.kind == Piece::Inset;
    // Blanks and insets get no file, by which CenterSeen tells what is seen. The inset pointer
    // leads into m_text and holds until the next Read.
    m_glyphs.push_back({piece.kind == Piece::Letter ? piece.file : nullptr,
                        isInset ? &m_text.insets[piece.id] : nullptr, piece.id, piece.style,
                        static_cast<uint32_t>(m_lines.size() - 1), piece.word,
                        pen + Vector2(piece.x * size, piece.y * size + rise), width, size});
    // The rise went into the glyph's place alone, so the pen stays on the baseline.
    pen.x += width;
}

/// Moves glyphs and lines, from those on, so that what is seen of them lies around a place.
void TextLayout::CenterSeen(size_t firstGlyph, size_t firstLine, int axis, float middle) {
    float low = INFINITY, high = -INFINITY;
    for (size_t i = firstGlyph; i < m_glyphs.size(); ++i) {
        const Glyph& glyph = m_glyphs[i];
        const bool isPicture = glyph.inset && glyph.inset->sprite;
        if (!glyph.file && !isPicture) continue;
        // A picture counts as a box of its full width and one font size high.
        const Rect seen = glyph.file ? glyph.file->Seen(glyph.id) : Rect{0, 0, glyph.width / glyph.size, 1};
        const float from = glyph.place[axis] + (axis == 0 ? seen.x : seen.y) * glyph.size;
        low = std::min(low, from);
        high = std::max(high, from + (axis == 0 ? seen.width : seen.height) * glyph.size);
    }
    // Nothing was seen, so both are still infinite and there is nothing to center.
    if (low > high) return;
    // What reaches from 10 to 50 moves by 10 to lie around 40.
    const float shift = middle - (low + high) / 2;
    for (size_t i = firstGlyph; i < m_glyphs.size(); ++i)
        m_glyphs[i].place[axis] += shift;
    for (size_t i = firstLine; i < m_lines.size(); ++i)
        m_lines[i].start[axis] += shift;
}

}  // namespace Engine
