#include "engine/TextMesh.h"

namespace Engine {

namespace {

constexpr float kUnitsPerPoint = 4 / 3.0f;
/// How much thicker bold letters are, and how far the tops of italic ones lean over.
constexpr float kBoldDilation = 0.3f, kSlant = 0.2f;
/// Pictures are as high as the font size. Texts lower them by an eighth, which puts their middle at that of capitals.
constexpr float kPictureMiddle = 0.375f;
/// Where lines under and through a text run, in shares of the font size.
constexpr float kUnderlineHeight = -0.14f, kStrikethroughHeight = 0.25f;

class Builder {
  public:
    Builder(std::vector<TextMesh::Part>& parts, GlyphAtlas& atlas, const TextLayout& layout,
            const TextLook& look, bool large)
        : m_parts(parts),
          m_atlas(atlas),
          m_layout(layout),
          m_look(look),
          m_isLarge(large),
          m_capHeight(layout.Font()->CapHeight() * layout.FontSize() * kUnitsPerPoint) {}

    void Run() {
        const std::vector<TextLayout::Glyph>& glyphs = m_layout.Glyphs();
        size_t count = std::min(glyphs.size(), static_cast<size_t>(std::max(0, m_look.maxCharacters)));
        while (count > 0 && IsHidden(glyphs[count - 1]))
            --count;
        AddBars(count, TextStyle::Underline, kUnderlineHeight);
        for (size_t i = 0; i < count; ++i) {
            if (glyphs[i].file) AddLetter(glyphs[i]);
            if (glyphs[i].inset && glyphs[i].inset->sprite) AddPicture(glyphs[i]);
        }
        AddBars(count, TextStyle::Strikethrough, kStrikethroughHeight);
    }

  private:
    bool IsHidden(const TextLayout::Glyph& glyph) const {
        return static_cast<int>(glyph.word) >= m_look.maxWords ||
               static_cast<int>(glyph.line) >= m_look.maxLines;
    }

    Mesh& MeshFor(Texture* texture, bool isPicture) {
        for (TextMesh::Part& part : m_parts) {
            if (part.texture == texture || !part.texture) {
                part.texture = texture;
                part.isPicture = isPicture;
                return *part.mesh;
            }
        }
        m_parts.push_back({texture, New<Mesh>("Text"), isPicture});
        return *m_parts.back().mesh;
    }

    /// Takes over what the letters from here on have in common.
    void SetInk(const TextLayout::Glyph& glyph) {
        const TextStyle& style = m_layout.StyleOf(glyph);
        m_color = style.hasColor ? style.color : m_look.color;
        m_color.a *= m_look.alpha * style.alpha;
        m_outline = {m_look.outlineColor.r, m_look.outlineColor.g, m_look.outlineColor.b,
                     m_look.outlineColor.a * m_look.alpha * style.alpha};
        const float bold = style.flags & TextStyle::Bold ? kBoldDilation : 0;
        m_thickness = {m_look.dilation + m_layout.Font()->Dilation() + bold, m_look.outlineWidth, 0, 0};
        m_line = &m_layout.Lines()[glyph.line];
    }

    void AddLetter(const TextLayout::Glyph& glyph) {
        const GlyphAtlas::Picture& picture = m_atlas.Find(*glyph.file, glyph.id, m_isLarge);
        if (!picture.page) return;
        SetInk(glyph);
        Rect box = picture.box;
        box.x = glyph.place.x + box.x * glyph.size;
        box.y = glyph.place.y + box.y * glyph.size;
        box.width *= glyph.size;
        box.height *= glyph.size;
        Mesh& mesh = MeshFor(picture.page, false);
        AddQuad(mesh, box, picture.uv, picture.reader);
        if (!(m_layout.StyleOf(glyph).flags & TextStyle::Italic)) return;
        for (size_t i = mesh.m_positions.size() - 4; i < mesh.m_positions.size(); ++i)
            mesh.m_positions[i].x += (mesh.m_positions[i].y - glyph.place.y) * kSlant;
    }

    void AddPicture(const TextLayout::Glyph& glyph) {
        const Sprite& sprite = *glyph.inset->sprite;
        Texture* texture = Alive(Ref<Texture>(sprite.GetTexture()));
        if (!texture) return;
        SetInk(glyph);
        if (!glyph.inset->tinted) m_color = {1, 1, 1, m_color.a};
        Mesh& mesh = MeshFor(texture, true);
        const size_t first = mesh.m_positions.size();
        const float bottom = glyph.place.y + (m_layout.Font()->CapHeight() / 2 - kPictureMiddle) * glyph.size;
        AddCorners(mesh, {glyph.place.x, bottom, glyph.width, glyph.size}, sprite.UvRect());
        mesh.m_colors.resize(first + 4, m_color);
    }

    /// Draws lines along all neighbours that have the flag.
    void AddBars(size_t count, TextStyle::Flag flag, float height) {
        const std::vector<TextLayout::Glyph>& glyphs = m_layout.Glyphs();
        for (size_t i = 0; i < count;) {
            const TextLayout::Glyph& first = glyphs[i++];
            if (!(m_layout.StyleOf(first).flags & flag)) continue;
            float end = first.place.x + first.width;
            for (; i < count && glyphs[i].line == first.line && glyphs[i].style == first.style; ++i)
                end = glyphs[i].place.x + glyphs[i].width;
            AddBar(first, end, height);
        }
    }

    void AddBar(const TextLayout::Glyph& first, float end, float height) {
        const GlyphAtlas::Picture& bar = m_atlas.Bar(m_isLarge);
        SetInk(first);
        Mesh& mesh = MeshFor(bar.page, false);
        // The ends keep their form, the middle is stretched.
        const float start = first.place.x, bottom = first.place.y + (height + bar.box.y) * first.size;
        const float over = bar.box.x * first.size, tip = GlyphAtlas::kBarEnd * bar.box.width * first.size;
        const float places[] = {start + over, start + over + tip, end - over - tip, end - over};
        const float shares[] = {0, GlyphAtlas::kBarEnd, 1 - GlyphAtlas::kBarEnd, 1};
        for (int i = 0; i < 3; ++i) {
            const Rect box{places[i], bottom, places[i + 1] - places[i], bar.box.height * first.size};
            const Rect uv{bar.uv.x + bar.uv.width * shares[i], bar.uv.y,
                          bar.uv.width * (shares[i + 1] - shares[i]), bar.uv.height};
            AddQuad(mesh, box, uv, bar.reader);
        }
    }

    void AddQuad(Mesh& mesh, const Rect& box, const Rect& uv, const Vector4& reader) {
        const size_t first = mesh.m_positions.size();
        AddCorners(mesh, box, uv);
        mesh.m_colors.resize(first + 4, m_color);
        mesh.m_channels[0].resize(first + 4, reader);
        mesh.m_channels[1].resize(first + 4, m_thickness);
        mesh.m_channels[2].resize(first + 4, m_outline);
        if (!m_look.hasGradient) return;
        for (size_t i = first; i < first + 4; ++i)
            mesh.m_colors[i] = m_color * GradientAt(mesh.m_positions[i]);
    }

    static void AddCorners(Mesh& mesh, const Rect& box, const Rect& uv) {
        const uint32_t first = static_cast<uint32_t>(mesh.m_positions.size());
        const float right = box.x + box.width, top = box.y + box.height;
        const float uvRight = uv.x + uv.width, uvTop = uv.y + uv.height;
        const Vector3 corners[] = {{box.x, box.y, 0}, {box.x, top, 0}, {right, top, 0}, {right, box.y, 0}};
        const Vector2 places[] = {{uv.x, uv.y}, {uv.x, uvTop}, {uvRight, uvTop}, {uvRight, uv.y}};
        const uint32_t triangles[] = {first, first + 1, first + 2, first, first + 2, first + 3};
        mesh.m_positions.insert(mesh.m_positions.end(), std::begin(corners), std::end(corners));
        mesh.m_uvs.insert(mesh.m_uvs.end(), std::begin(places), std::end(places));
        mesh.m_triangles.insert(mesh.m_triangles.end(), std::begin(triangles), std::end(triangles));
    }

    /// From the left to the right of the line, and from the baseline to the top of capital letters.
    Color GradientAt(const Vector3& place) const {
        const float x = (place.x - m_line->start.x) / std::max(m_line->width, 1e-6f);
        const float y = (place.y - m_line->start.y) / std::max(m_capHeight, 1e-6f);
        const TextLook::Gradient& gradient = m_look.gradient;
        return Lerp(Lerp(gradient.bottomLeft, gradient.bottomRight, x),
                    Lerp(gradient.topLeft, gradient.topRight, x), y);
    }

    std::vector<TextMesh::Part>& m_parts;
    GlyphAtlas& m_atlas;
    const TextLayout& m_layout;
    const TextLook& m_look;
    const bool m_isLarge;
    const float m_capHeight;

    Color m_color;
    Vector4 m_thickness{0}, m_outline{0};
    const TextLayout::Line* m_line = nullptr;
};

}  // namespace

void TextMesh::Build(const TextLayout& layout, const TextLook& look, bool large) {
    m_atlas = GlyphAtlas::Shared();
    // The meshes keep their memory.
    for (Part& part : m_parts) {
        part.texture = nullptr;
        part.mesh->m_positions.clear();
        part.mesh->m_uvs.clear();
        part.mesh->m_colors.clear();
        part.mesh->m_triangles.clear();
        for (std::vector<Vector4>& channel : part.mesh->m_channels)
            channel.clear();
    }
    if (layout.Font() && !layout.Glyphs().empty()) Builder(m_parts, *m_atlas, layout, look, large).Run();
}

int TextMesh::VertexCount() const {
    size_t count = 0;
    for (const Part& part : m_parts)
        count += part.mesh->m_positions.size();
    return static_cast<int>(count);
}

}  // namespace Engine
