#include "engine/TextMesh.h"

#include "engine/GlyphAtlas.h"

namespace Engine {

namespace {

/// How much thicker bold letters are, and how far the tops of italic ones lean over.
constexpr float kBoldDilation = 0.22f, kSlant = 0.2f;
/// Pictures are as high as the font size. Texts lower them by an eighth, which puts their middle at that of
/// capitals.
constexpr float kPictureMiddle = 0.375f;
/// Where lines under and through a text run, in shares of the font size.
constexpr float kUnderlineHeight = -0.14f, kStrikethroughHeight = 0.25f;

/// Writes rectangles into the mesh of a part. The mesh's lists keep their length until the end, so that
/// writing a text anew costs next to nothing.
class Writer {
  public:
    explicit Writer(TextMesh::Part part) : m_part(std::move(part)) {
        Resize(GetMesh().m_positions.size() / 4);  // pictures, which it may have held, have no channels
    }

    Texture* GetTexture() const { return m_part.texture; }
    Mesh& GetMesh() const { return *m_part.mesh; }

    /// Answers the first of the four corners: bottom left, top left, top right, bottom right.
    size_t Add(const Rect& box, const Rect& uv) {
        Mesh& mesh = GetMesh();
        const size_t first = m_used;
        if (first == mesh.m_positions.size()) Resize(first / 2 + 16);
        m_used += 4;
        const float right = box.x + box.width, top = box.y + box.height;
        Vector3* const position = &mesh.m_positions[first];
        position[0] = {box.x, box.y, 0};
        position[1] = {box.x, top, 0};
        position[2] = {right, top, 0};
        position[3] = {right, box.y, 0};
        const float uvRight = uv.x + uv.width, uvTop = uv.y + uv.height;
        Vector2* const shown = &mesh.m_uvs[first];
        shown[0] = {uv.x, uv.y};
        shown[1] = {uv.x, uvTop};
        shown[2] = {uvRight, uvTop};
        shown[3] = {uvRight, uv.y};
        return first;
    }

    TextMesh::Part Finish() {
        Resize(m_used / 4);
        return std::move(m_part);
    }

  private:
    void Resize(size_t rectangles) {
        Mesh& mesh = GetMesh();
        mesh.m_positions.resize(4 * rectangles);
        mesh.m_uvs.resize(4 * rectangles);
        mesh.m_colors.resize(4 * rectangles);
        for (std::vector<Vector4>& channel : mesh.m_channels)
            channel.resize(m_part.isPicture ? 0 : 4 * rectangles);
        for (size_t i = mesh.m_triangles.size() / 6; i < rectangles; ++i) {
            for (const size_t corner : {0, 1, 2, 0, 2, 3})
                mesh.m_triangles.push_back(static_cast<uint32_t>(4 * i + corner));
        }
        mesh.m_triangles.resize(6 * rectangles);
    }

    TextMesh::Part m_part;
    size_t m_used = 0;
};

class Builder {
  public:
    Builder(GlyphAtlas& atlas, const TextLayout& layout, const TextLook& look, bool large)
        : m_atlas(atlas), m_layout(layout), m_look(look), m_isLarge(large) {}

    /// Uses the meshes of the old parts again.
    std::vector<TextMesh::Part> Run(std::vector<TextMesh::Part> old) {
        m_old = std::move(old);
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
        std::vector<TextMesh::Part> parts;
        for (Writer& writer : m_writers)
            parts.push_back(writer.Finish());
        return parts;
    }

  private:
    /// What letters of the same style have in common.
    struct Ink {
        uint32_t style = UINT32_MAX;
        Color color;
        Vector4 thickness{0}, outline{0};
    };

    bool IsHidden(const TextLayout::Glyph& glyph) const {
        return static_cast<int>(glyph.word) >= m_look.maxWords ||
               static_cast<int>(glyph.line) >= m_look.maxLines;
    }

    Writer& WriterFor(Texture* texture, bool isPicture) {
        for (Writer& writer : m_writers) {
            if (writer.GetTexture() == texture) return writer;
        }
        Mesh* mesh = m_writers.size() < m_old.size() ? m_old[m_writers.size()].mesh.Get() : New<Mesh>("Text");
        return m_writers.emplace_back(TextMesh::Part{texture, mesh, isPicture});
    }

    const Ink& InkFor(const TextLayout::Glyph& glyph) {
        if (glyph.style == m_ink.style) return m_ink;
        const TextStyle& style = m_layout.StyleOf(glyph);
        const float alpha = m_look.alpha * style.alpha;
        const Color& outline = m_look.outlineColor;
        m_ink.style = glyph.style;
        m_ink.color = style.hasColor ? style.color : m_look.color;
        // As a share of the letter's, so that both fade alike.
        const float opacity = m_ink.color.a > 0 ? outline.a / m_ink.color.a : 0;
        m_ink.outline = {outline.r, outline.g, outline.b, opacity};
        m_ink.color.a *= alpha;
        const float bold = style.flags & TextStyle::Bold ? kBoldDilation : 0;
        m_ink.thickness = {m_look.dilation + m_layout.Font()->Dilation() + bold, m_look.outlineWidth, 0, 0};
        return m_ink;
    }

    void AddLetter(const TextLayout::Glyph& glyph) {
        const GlyphAtlas::Picture& picture = m_atlas.Find(*glyph.file, glyph.id, m_isLarge);
        if (!picture.page) return;
        const float size = glyph.size;
        const Rect box{glyph.place.x + picture.box.x * size, glyph.place.y + picture.box.y * size,
                       picture.box.width * size, picture.box.height * size};
        Writer& writer = WriterFor(picture.page, false);
        const size_t first = AddInk(writer, glyph, box, picture.uv, picture.reader);
        if (!(m_layout.StyleOf(glyph).flags & TextStyle::Italic)) return;
        for (size_t i = first; i < first + 4; ++i) {
            Vector3& corner = writer.GetMesh().m_positions[i];
            corner.x += (corner.y - glyph.place.y) * kSlant;
        }
    }

    void AddPicture(const TextLayout::Glyph& glyph) {
        const Sprite& sprite = *glyph.inset->sprite;
        Texture* texture = sprite.GetTexture();
        if (!texture) return;
        const Ink& ink = InkFor(glyph);
        const Color color = glyph.inset->tinted ? ink.color : Color{1, 1, 1, ink.color.a};
        const float bottom = glyph.place.y + (m_layout.Font()->CapHeight() / 2 - kPictureMiddle) * glyph.size;
        Writer& writer = WriterFor(texture, true);
        const size_t first = writer.Add({glyph.place.x, bottom, glyph.width, glyph.size}, sprite.UvRect());
        std::fill_n(&writer.GetMesh().m_colors[first], 4, color);
    }

    /// Draws lines along neighbours that have the flag.
    void AddBars(size_t count, TextStyle::Flag flag, float height) {
        const std::vector<TextLayout::Glyph>& glyphs = m_layout.Glyphs();
        for (size_t i = 0; i < count;) {
            const TextLayout::Glyph& first = glyphs[i++];
            if (!(m_layout.StyleOf(first).flags & flag)) continue;
            while (i < count && glyphs[i].line == first.line && glyphs[i].style == first.style)
                ++i;
            AddBar(first, glyphs[i - 1].place.x + glyphs[i - 1].width, height);
        }
    }

    void AddBar(const TextLayout::Glyph& first, float end, float height) {
        const GlyphAtlas::Picture& bar = m_atlas.Bar(m_isLarge);
        Writer& writer = WriterFor(bar.page, false);
        // The tips keep their form, the middle is stretched.
        const float start = first.place.x, bottom = first.place.y + (height + bar.box.y) * first.size;
        const float over = bar.box.x * first.size, tip = GlyphAtlas::kBarTip * bar.box.width * first.size;
        const float places[] = {start + over, start + over + tip, end - over - tip, end - over};
        const float shares[] = {0, GlyphAtlas::kBarTip, 1 - GlyphAtlas::kBarTip, 1};
        for (int i = 0; i < 3; ++i) {
            const Rect box{places[i], bottom, places[i + 1] - places[i], bar.box.height * first.size};
            const Rect uv{bar.uv.x + bar.uv.width * shares[i], bar.uv.y,
                          bar.uv.width * (shares[i + 1] - shares[i]), bar.uv.height};
            AddInk(writer, first, box, uv, bar.reader);
        }
    }

    size_t AddInk(Writer& writer, const TextLayout::Glyph& glyph, const Rect& box, const Rect& uv,
                  const Vector4& reader) {
        const size_t first = writer.Add(box, uv);
        const Ink& ink = InkFor(glyph);
        Mesh& mesh = writer.GetMesh();
        std::fill_n(&mesh.m_colors[first], 4, ink.color);
        std::fill_n(&mesh.m_channels[0][first], 4, reader);
        std::fill_n(&mesh.m_channels[1][first], 4, ink.thickness);
        std::fill_n(&mesh.m_channels[2][first], 4, ink.outline);
        if (m_look.hasGradient) {
            for (size_t i = first; i < first + 4; ++i)
                mesh.m_colors[i] = ink.color * GradientAt(mesh.m_positions[i], m_layout.Lines()[glyph.line]);
        }
        return first;
    }

    /// Runs from the left to the right of the line, and from its baseline to the top of capital letters.
    Color GradientAt(const Vector3& place, const TextLayout::Line& line) const {
        const float x = (place.x - line.start.x) / line.width, y = (place.y - line.start.y) / line.capHeight;
        const TextLook::Gradient& gradient = m_look.gradient;
        return Lerp(Lerp(gradient.bottomLeft, gradient.bottomRight, x),
                    Lerp(gradient.topLeft, gradient.topRight, x), y);
    }

    GlyphAtlas& m_atlas;
    const TextLayout& m_layout;
    const TextLook& m_look;
    const bool m_isLarge;
    std::vector<TextMesh::Part> m_old;
    std::vector<Writer> m_writers;
    Ink m_ink;
};

}  // namespace

void TextMesh::Build(const TextLayout& layout, const TextLook& look, bool large) {
    if (layout.Glyphs().empty()) {
        m_parts.clear();
    } else {
        m_parts = Builder(*GlyphAtlas::Shared(), layout, look, large).Run(std::move(m_parts));
    }
}

int TextMesh::VertexCount() const {
    size_t count = 0;
    for (const Part& part : m_parts)
        count += part.mesh->m_positions.size();
    return static_cast<int>(count);
}

}  // namespace Engine
