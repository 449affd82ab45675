#include "engine/Font.h"

#include "base/Text.h"
#include "engine/GlyphAtlas.h"
#include "engine/LineBreaks.h"
#include "engine/Material.h"
#include "engine/Resources.h"
#include "engine/WordLines.h"

namespace Engine {

namespace {

/// Texts that change all the time would fill the memory with their words.
constexpr size_t kMaxWords = 8192;

/// Characters that only tell how their neighbours are to be shown.
bool IsInvisible(char32_t c) {
    return c == 0xAD || (c >= 0x200B && c <= 0x200F) || (c >= 0x2060 && c <= 0x206F) ||
           (c >= 0xFE00 && c <= 0xFE0F);
}

}  // namespace

FontAsset* FontAsset::Read(const AssetSource& source) {
    FontAsset* font = New<FontAsset>();
    font->ReadLines(source.Text());
    Source& own = font->m_sources[0];
    own.file = FontFile::Open(own.name);
    own.opened = true;
    if (!own.file) return nullptr;
    if (font->m_material) font->m_material->SetName(source.Name());
    font->m_atlas = GlyphAtlas::Shared();
    return font;
}

void FontAsset::ReadLines(std::string_view text) {
    std::string material = "materials/Text";
    m_sources.resize(1);
    WordLines line(text);
    while (line.Next()) {
        const std::string_view kind = line.Word(0, "");
        if (kind == "file") {
            m_sources[0].name = line.Word(1, "font file");
        } else if (kind == "fallback") {
            for (size_t i = 1; i < line.Count(); ++i)
                m_sources.push_back({std::string(line.Word(i, "")), nullptr});
        } else if (kind == "digits") {
            if (line.Word(1, "width") != "equal") line.Fail("digits can only be \"equal\"");
            m_hasEqualDigits = true;
        } else if (kind == "dilation") {
            m_dilation = line.Number(1, "dilation");
        } else if (kind == "material") {
            material = line.Word(1, "material");
        } else {
            line.Fail("a font has no \"" + std::string(kind) + "\"");
        }
    }
    if (m_sources[0].name.empty()) throw std::runtime_error("it names no font file");
    if (const Material* shared = Resources::Load<Material>(material)) m_material = New<Material>(*shared);
}

FontAsset* FontAsset::Default() {
    return Resources::Load<FontAsset>("fonts/HurmeRegularSDF");
}

void FontAsset::Clear() {
    m_words.clear();
    m_sources.clear();
    m_material = nullptr;
    m_atlas = nullptr;
}

float FontAsset::CapHeight() const {
    return m_sources.empty() ? 0 : m_sources[0].file->CapHeight();
}

const FontFile* FontAsset::FileFor(char32_t character) {
    for (Source& source : m_sources) {
        if (!source.opened) source.file = FontFile::Open(source.name);
        source.opened = true;
        if (source.file && source.file->Has(character)) return source.file;
    }
    return AskSystemFor(character);
}

/// For names from all over the world. What nobody can write shows as an empty box.
const FontFile* FontAsset::AskSystemFor(char32_t character) {
    if (!m_unknown.contains(character)) {
        if (FontFile* file = FontFile::OfSystem(character)) {
            m_sources.push_back({"", file, true});
            return file;
        }
        m_unknown.insert(character);
    }
    constexpr uint32_t kUnknown = 0;  // the glyph of what a file lacks; some draw nothing
    for (const Source& source : m_sources)
        if (source.file && source.file->Seen(kUnknown).width > 0) return source.file;
    return m_sources[0].file;
}

const std::vector<FontAsset::Glyph>& FontAsset::Shape(std::string_view word) {
    const auto known = m_words.find(word);
    if (known != m_words.end()) return known->second;
    if (m_words.size() >= kMaxWords) m_words.clear();
    std::vector<Glyph>& glyphs = m_words[std::string(word)];
    if (m_sources.empty()) return glyphs;

    // Neighbours from the same file are shaped together.
    const FontFile* file = nullptr;
    size_t start = 0;
    const auto shape = [&](size_t end) {
        if (end == start) return;
        for (const FontFile::Glyph& glyph : file->Shape(word.substr(start, end - start)))
            glyphs.push_back({file, glyph.id, glyph.place + static_cast<uint32_t>(start), glyph.advance,
                              glyph.x, glyph.y, false});
        start = end;
    };
    for (size_t i = 0; i < word.size();) {
        const size_t place = i;
        const char32_t character = NextCharacter(word, i);
        const FontFile* next = IsInvisible(character) ? file : FileFor(character);
        if (!next) next = m_sources[0].file;  // it begins with an invisible one
        if (next != file) shape(place);
        file = next;
    }
    shape(word.size());
    for (size_t i = 0; i + 1 < glyphs.size(); ++i) {
        size_t place = glyphs[i].place, next = glyphs[i + 1].place;
        if (next > place)
            glyphs[i].mayBreakAfter = MayBreakBetween(NextCharacter(word, place), NextCharacter(word, next));
    }
    // The last character of a Chinese sentence gets no line of its own.
    const auto last = std::ranges::find_if(glyphs.rbegin(), glyphs.rend(), [word](const Glyph& glyph) {
        size_t place = glyph.place;
        const char32_t character = NextCharacter(word, place);
        return character >= 0x4E00 && character < 0xA000;
    });
    if (last != glyphs.rend() && last + 1 != glyphs.rend()) last[1].mayBreakAfter = false;
    if (m_hasEqualDigits) EqualizeDigits(word, glyphs);
    return glyphs;
}

void FontAsset::EqualizeDigits(std::string_view word, std::vector<Glyph>& glyphs) const {
    float widest = 0;
    for (const FontFile::Glyph& digit : m_sources[0].file->Shape("0 2 3 4 5 6 7 8 9"))
        widest = std::max(widest, digit.advance);
    for (Glyph& glyph : glyphs) {
        if (word[glyph.place] < '0' || word[glyph.place] > '9') continue;
        glyph.x += (widest - glyph.advance) / 2;
        glyph.advance = widest;
    }
}

}  // namespace Engine
