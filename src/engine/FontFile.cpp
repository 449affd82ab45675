#include "engine/FontFile.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include <hb-ot.h>
#include <hb.h>

#include <glm/geometric.hpp>
#include <span>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Files.h"

namespace Engine {

namespace {

/// One font size in the shaper's whole numbers.
constexpr int kShaperUnit = 1 << 16;

float FromShaper(int value) {
    return static_cast<float>(value) / kShaperUnit;
}

/// The files that somebody holds. They leave the list by themselves.
std::unordered_map<std::string, FontFile*>& OpenFiles() {
    static std::unordered_map<std::string, FontFile*> files;
    return files;
}

FT_Library Library() {
    static const FT_Library library = [] {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened)) throw std::runtime_error("FreeType doesn't start");
        return opened;
    }();
    return library;
}

uint32_t ReadNumber(std::span<const uint8_t> bytes, size_t at) {
    if (at + 4 > bytes.size()) return 0;
    return uint32_t{bytes[at]} << 24 | uint32_t{bytes[at + 1]} << 16 | uint32_t{bytes[at + 2]} << 8 |
           bytes[at + 3];
}

/// A font is a list of tables. FreeType opens one whose end is missing, without the tables that lay there.
bool IsWhole(std::span<const uint8_t> bytes, int face) {
    constexpr uint32_t kCollection = 0x74746366;  // "ttcf"
    const size_t start =
        ReadNumber(bytes, 0) == kCollection ? ReadNumber(bytes, 12 + 4 * static_cast<size_t>(face)) : 0;
    const uint32_t tables = ReadNumber(bytes, start + 4) >> 16;
    for (size_t i = 0; i < tables; ++i) {
        const size_t entry = start + 12 + 16 * i;
        const uint64_t end = uint64_t{ReadNumber(bytes, entry + 8)} + ReadNumber(bytes, entry + 12);
        if (end == 0 || end > bytes.size()) return false;
    }
    return tables > 0;
}

/// Takes a glyph's outline apart into lines.
class Outline {
  public:
    explicit Outline(FT_Outline& outline) {
        FT_Outline_Funcs steps{};
        steps.move_to = [](const FT_Vector* to, void* user) { return Of(user).Begin(Point(to)); };
        steps.line_to = [](const FT_Vector* to, void* user) { return Of(user).Add(Point(to)); };
        steps.conic_to = [](const FT_Vector* over, const FT_Vector* to, void* user) {
            return Of(user).AddCurve(Point(over), Point(to));
        };
        steps.cubic_to = [](const FT_Vector* over, const FT_Vector* then, const FT_Vector* to, void* user) {
            return Of(user).AddCurve(Point(over), Point(then), Point(to));
        };
        FT_Outline_Decompose(&outline, &steps, this);
        Add(m_start);
    }

    std::vector<DistanceField::Line> m_lines;

  private:
    static Outline& Of(void* user) { return *static_cast<Outline*>(user); }
    static Vector2 Point(const FT_Vector* point) { return Vector2(point->x, point->y) / 64.0f; }

    // The steps answer 0, so that FreeType goes on.
    int Begin(Vector2 start) {
        Add(m_start);
        m_start = m_at = start;
        return 0;
    }

    int Add(Vector2 to) {
        if (to != m_at) m_lines.push_back({m_at, to});
        m_at = to;
        return 0;
    }

    int AddCurve(Vector2 over, Vector2 to) {
        return AddCurve(m_at + (over - m_at) * (2 / 3.0f), to + (over - to) * (2 / 3.0f), to);
    }

    int AddCurve(Vector2 over, Vector2 then, Vector2 to) {
        const Vector2 from = m_at;
        // So many lines that none strays visibly.
        const float bend =
            std::max(glm::length(from - over * 2.0f + then), glm::length(over - then * 2.0f + to));
        const int count = std::min(static_cast<int>(std::sqrt(bend * 4)) + 1, 16);
        for (int i = 1; i < count; ++i) {
            const float t = static_cast<float>(i) / static_cast<float>(count), s = 1 - t;
            Add(from * (s * s * s) + over * (3 * s * s * t) + then * (3 * s * t * t) + to * (t * t * t));
        }
        return Add(to);
    }

    Vector2 m_at{0}, m_start{0};
};

/// FreeType's own way from a glyph's picture, which copes with overlaps but takes forty times as long.
DistanceField DrawSlowly(FT_GlyphSlot glyph, int reach) {
    FT_Property_Set(Library(), "bsdf", "spread", &reach);
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL) || FT_Render_Glyph(glyph, FT_RENDER_MODE_SDF))
        return {};
    const FT_Bitmap& bitmap = glyph->bitmap;
    DistanceField field;
    field.width = static_cast<int>(bitmap.width);
    field.height = static_cast<int>(bitmap.rows);
    field.left = glyph->bitmap_left;
    field.bottom = glyph->bitmap_top - field.height;
    for (int row = field.height - 1; row >= 0; --row) {
        const uint8_t* texels = bitmap.buffer + ptrdiff_t{row} * bitmap.pitch;
        field.texels.insert(field.texels.end(), texels, texels + field.width);
    }
    return field;
}

}  // namespace

FontFile* FontFile::Open(const std::string& name) {
    const auto known = OpenFiles().find(name);
    if (known != OpenFiles().end()) return known->second;
    FontFile* file = New<FontFile>(name);
    if (!file->Load()) return nullptr;
    OpenFiles()[name] = file;
    return file;
}

FontFile* FontFile::OfSystem(char32_t character) {
    FcPattern* wanted = FcPatternCreate();
    FcCharSet* characters = FcCharSetCreate();
    FcCharSetAddChar(characters, character);
    FcPatternAddCharSet(wanted, FC_CHARSET, characters);
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    FcPatternAddInteger(wanted, FC_WEIGHT, FC_WEIGHT_BOLD);
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result{};
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FcChar8* path = nullptr;
    int face = 0;
    FcBool hasOutlines = FcTrue;  // colour fonts have pictures alone
    FontFile* file = nullptr;
    if (found) FcPatternGetBool(found, FC_OUTLINE, 0, &hasOutlines);
    if (hasOutlines && found && FcPatternGetString(found, FC_FILE, 0, &path) == FcResultMatch) {
        FcPatternGetInteger(found, FC_INDEX, 0, &face);
        file = Open(reinterpret_cast<const char*>(path) + (":" + IntText(face & 0xFFFF)));
    }
    if (found) FcPatternDestroy(found);
    FcCharSetDestroy(characters);
    FcPatternDestroy(wanted);
    return file && file->Has(character) ? file : nullptr;
}

FontFile::FontFile(std::string name) : m_name(std::move(name)) {
    static uint32_t last = 0;
    m_number = ++last;
}

bool FontFile::Load() {
    const size_t colon = m_name.find(':');
    const std::string path =
        (m_name.starts_with('/') ? "" : Files::ShippedFolder() + "/fonts/") + m_name.substr(0, colon);
    const int number = colon == std::string::npos ? 0 : ParseInt32(m_name.substr(colon + 1)).value_or(-1);
    // The system reads the parts of the file that are used.
    m_file = hb_blob_create_from_file_or_fail(path.c_str());
    if (!m_file) {
        LogError("font file \"" + m_name + "\" is missing");
        return false;
    }
    unsigned size = 0;
    const uint8_t* bytes = reinterpret_cast<const uint8_t*>(hb_blob_get_data(m_file, &size));
    if (number < 0 || !IsWhole({bytes, size}, number) ||
        FT_New_Memory_Face(Library(), bytes, static_cast<FT_Long>(size), number, &m_face) ||
        !FT_IS_SCALABLE(m_face)) {
        LogError("font file \"" + m_name + "\" is damaged");
        return false;
    }

    hb_face_t* face = hb_face_create(m_file, static_cast<unsigned>(number));
    m_shaper = hb_font_create(face);
    hb_face_destroy(face);  // the shaper holds it
    hb_font_set_scale(m_shaper, kShaperUnit, kShaperUnit);
    hb_position_t height = 0;
    hb_ot_metrics_get_position_with_fallback(m_shaper, HB_OT_METRICS_TAG_CAP_HEIGHT, &height);
    m_capHeight = FromShaper(height);
    return true;
}

FontFile::~FontFile() {
    const auto known = OpenFiles().find(m_name);
    if (known != OpenFiles().end() && known->second == this) OpenFiles().erase(known);
    FT_Done_Face(m_face);
    hb_font_destroy(m_shaper);
    hb_blob_destroy(m_file);
}

bool FontFile::Has(char32_t character) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(m_shaper, character, &glyph);
}

Rect FontFile::Seen(uint32_t glyph) const {
    hb_glyph_extents_t box{};
    hb_font_get_glyph_extents(m_shaper, glyph, &box);
    return {FromShaper(box.x_bearing), FromShaper(box.y_bearing + box.height), FromShaper(box.width),
            FromShaper(-box.height)};
}

std::vector<FontFile::Glyph> FontFile::Shape(std::string_view text) const {
    constexpr hb_feature_t kFeatures[] = {
        {HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
        {HB_TAG('c', 'l', 'i', 'g'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
    };
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(m_shaper, buffer, kFeatures, std::size(kFeatures));

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    std::vector<Glyph> glyphs(count);
    for (unsigned i = 0; i < count; ++i) {
        glyphs[i] = {infos[i].codepoint, infos[i].cluster, FromShaper(places[i].x_advance),
                     FromShaper(places[i].x_offset), FromShaper(places[i].y_offset)};
    }
    hb_buffer_destroy(buffer);
    return glyphs;
}

DistanceField FontFile::Draw(uint32_t glyph, int size, int reach) const {
    FT_Set_Pixel_Sizes(m_face, 0, static_cast<FT_UInt>(size));
    if (FT_Load_Glyph(m_face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return {};
    bool overlaps = false;
    DistanceField field = DistanceField::Draw(Outline(m_face->glyph->outline).m_lines, reach, overlaps);
    return overlaps ? DrawSlowly(m_face->glyph, reach) : field;
}

}  // namespace Engine
