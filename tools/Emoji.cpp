#include "Emoji.h"

#include <ft2build.h>
#include <hb-ft.h>
#include <unicode/uset.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <vector>

#include "base/Document.h"
#include "base/Signs.h"
#include "engine/Files.h"
#include "engine/Texture.h"

#include FT_FREETYPE_H

using namespace Engine;

namespace {

constexpr int kTexture = 2048;
constexpr uint32_t kAsPicture = 0xFE0F, kFirstSign = 0x1F000;

struct Emoji {
    std::string name;
    uint32_t glyph;
};

class EmojiFont {
  public:
    explicit EmojiFont(const std::string& path) {
        if (FT_Init_FreeType(&m_library) != 0 || FT_New_Face(m_library, path.c_str(), 0, &m_face) != 0)
            return;
        if (m_face->num_fixed_sizes > 0) FT_Select_Size(m_face, 0);
        m_font = hb_ft_font_create(m_face, nullptr);
    }
    ~EmojiFont() {
        if (m_font) hb_font_destroy(m_font);
        if (m_face) FT_Done_Face(m_face);
        if (m_library) FT_Done_FreeType(m_library);
    }
    EmojiFont(const EmojiFont&) = delete;
    EmojiFont& operator=(const EmojiFont&) = delete;

    bool IsOpen() const { return m_font; }

    /// Adds the characters as one sign, if the font has it.
    void Find(const std::vector<uint32_t>& characters, std::vector<Emoji>& found) const {
        hb_buffer_t* buffer = hb_buffer_create();
        hb_buffer_add_codepoints(buffer, characters.data(), static_cast<int>(characters.size()), 0, -1);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(m_font, buffer, nullptr, 0);
        unsigned count = 0;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
        if (count == 1 && glyphs[0].codepoint != 0)
            found.push_back({NameOf(characters), glyphs[0].codepoint});
        hb_buffer_destroy(buffer);
    }

    /// None for a sign without a picture.
    const FT_Bitmap* Draw(uint32_t glyph) const {
        if (FT_Load_Glyph(m_face, glyph, FT_LOAD_COLOR) != 0) return nullptr;
        const FT_Bitmap& bitmap = m_face->glyph->bitmap;
        return bitmap.pixel_mode == FT_PIXEL_MODE_BGRA ? &bitmap : nullptr;
    }

  private:
    /// Only what is a letter without the mark for pictures has it in its name.
    static std::string NameOf(const std::vector<uint32_t>& characters) {
        const bool isLetter = characters.size() == 2 && characters.front() < kFirstSign;
        std::string name;
        char digits[12];
        for (const uint32_t character : characters) {
            if (character == kAsPicture && !isLetter) continue;
            std::snprintf(digits, sizeof digits, "%s%x", name.empty() ? "" : "-", character);
            name += digits;
        }
        return name;
    }

    FT_Library m_library = nullptr;
    FT_Face m_face = nullptr;
    hb_font_t* m_font = nullptr;
};

/// All that players may type as one sign, but for tones of skin, which would need four times the room.
std::vector<Emoji> FindAll(const EmojiFont& font) {
    std::vector<Emoji> found;
    const auto find = [&](const std::vector<uint32_t>& characters) {
        const bool isToned = characters.size() > 1 && std::ranges::any_of(characters, [](uint32_t c) {
                                 return c >= 0x1F3FB && c <= 0x1F3FF;
                             });
        if (!isToned && IsPictograph(characters.front())) font.Find(characters, found);
    };
    UErrorCode error = U_ZERO_ERROR;
    const USet* all = u_getBinaryPropertySet(UCHAR_RGI_EMOJI, &error);
    if (U_FAILURE(error)) return {};
    for (int i = 0; i < uset_getItemCount(all); ++i) {
        UChar32 first = 0, last = 0;
        UChar text[64];
        const int length = uset_getItem(all, i, &first, &last, text, std::ssize(text), &error);
        std::vector<uint32_t> characters;
        for (int place = 0; place < length;) {
            UChar32 character = 0;
            U16_NEXT(text, place, length, character);
            characters.push_back(static_cast<uint32_t>(character));
        }
        if (length > 0) {
            find(characters);
            continue;
        }
        for (UChar32 sign = first; sign <= last; ++sign)
            find({static_cast<uint32_t>(sign)});
    }
    return found;
}

/// The part of a picture that lies under one pixel of a smaller one. The font's colours have their alpha in
/// them already.
Color32 Average(const FT_Bitmap& picture, double left, double top, double right, double bottom) {
    double sums[4] = {}, area = 0;
    for (int y = static_cast<int>(top);
         y < std::min<int>(static_cast<int>(std::ceil(bottom)), static_cast<int>(picture.rows)); ++y) {
        const double high = std::min<double>(bottom, y + 1) - std::max<double>(top, y);
        for (int x = static_cast<int>(left);
             x < std::min<int>(static_cast<int>(std::ceil(right)), static_cast<int>(picture.width)); ++x) {
            const double part = high * (std::min<double>(right, x + 1) - std::max<double>(left, x));
            const uint8_t* pixel = picture.buffer + y * picture.pitch + 4 * x;
            for (int channel = 0; channel < 4; ++channel)
                sums[channel] += part * pixel[channel];
            area += part;
        }
    }
    const double alpha = sums[3];
    if (area <= 0 || alpha <= 0) return {0, 0, 0, 0};
    const auto channel = [&](double sum) {
        return static_cast<uint8_t>(std::min(255.0, std::round(sum * 255 / alpha)));
    };
    return {channel(sums[2]), channel(sums[1]), channel(sums[0]),
            static_cast<uint8_t>(std::round(alpha / area))};
}

}  // namespace

bool DrawEmoji(const std::string& fontPath, const std::string& target) {
    const EmojiFont font(fontPath);
    const std::vector<Emoji> all = font.IsOpen() ? FindAll(font) : std::vector<Emoji>();
    if (all.empty()) {
        std::fprintf(stderr, "%s has no emoji\n", fontPath.c_str());
        return false;
    }
    // Equal cells, as large as they can be.
    int cell = kTexture;
    while (static_cast<size_t>((kTexture / cell) * (kTexture / cell)) < all.size())
        --cell;
    const int perRow = kTexture / cell, rows = (static_cast<int>(all.size()) + perRow - 1) / perRow,
              height = rows * cell;
    const Ref<Texture> atlas = New<Texture>(kTexture, height);
    Document::Array frames;
    for (size_t i = 0; i < all.size(); ++i) {
        const FT_Bitmap* picture = font.Draw(all[i].glyph);
        if (!picture) continue;
        const int left = static_cast<int>(i) % perRow * cell, top = static_cast<int>(i) / perRow * cell;
        const double scale = static_cast<double>(std::max(picture->width, picture->rows)) / (cell - 2);
        const int w = static_cast<int>(picture->width / scale), h = static_cast<int>(picture->rows / scale);
        std::vector<Color32> pixels;
        for (int y = h - 1; y >= 0; --y) {
            for (int x = 0; x < w; ++x)
                pixels.push_back(Average(*picture, x * scale, y * scale, (x + 1) * scale, (y + 1) * scale));
        }
        atlas->SetPixels(left + 1, height - top - 1 - h, w, h, pixels);
        frames.push_back({{"filename", all[i].name + ".png"},
                          {"frame", {{"x", left + 1}, {"y", top + 1}, {"w", w}, {"h", h}}},
                          {"rotated", false},
                          {"trimmed", false}});
    }
    return Files::Write(target + ".json", WriteJson({{"frames", frames}})) &&
           Files::Write(target + ".png", atlas->ToPng());
}
