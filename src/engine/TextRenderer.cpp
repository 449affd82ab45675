#include "engine/TextRenderer.h"

#include "engine/Camera.h"
#include "engine/GlyphAtlas.h"
#include "engine/Resources.h"
#include "engine/Template.h"

namespace Engine {

TextRenderer::TextRenderer(const TextRenderer& other)
    : Renderer(other), m_text(other.m_text), m_format(other.m_format), m_look(other.m_look) {}

const TextLayout& TextRenderer::Layout() const {
    if (m_layout.Update(m_text, m_format)) m_isShown = false;
    return m_layout;
}

const TextMesh& TextRenderer::Meshes() const {
    const TextLayout& layout = Layout();
    if (!m_isShown || m_shownLook != m_look) m_mesh.Build(layout, m_look, m_isLarge);
    m_shownLook = m_look;
    m_isShown = true;
    return m_mesh;
}

Rect TextRenderer::TextBounds() const {
    return Layout().Bounds();
}

float TextRenderer::FontSize() const {
    return Layout().FontSize();
}

int TextRenderer::VertexCount() const {
    return Meshes().VertexCount();
}

Bounds TextRenderer::WorldBounds() const {
    const Rect box = TextBounds();
    const SceneObject& object = *Owner();
    Bounds bounds{object.PointToWorld({box.x, box.y, 0}), bounds.min};
    bounds.Add(object.PointToWorld({box.x + box.width, box.y, 0}));
    bounds.Add(object.PointToWorld({box.x, box.y + box.height, 0}));
    bounds.Add(object.PointToWorld({box.x + box.width, box.y + box.height, 0}));
    return bounds;
}

void TextRenderer::Draw(DrawList& list) {
    const TextLayout& layout = Layout();
    if (layout.Glyphs().empty() || m_look.alpha <= 0) return;
    const Material* material = Alive(m_material) ? m_material.Get() : layout.Font()->GetMaterial();
    ChooseDetail(list.For());
    for (const TextMesh::Part& part : Meshes().Parts()) {
        const Material* shown = part.isPicture ? Resources::Load<Material>("materials/Sprite") : material;
        if (shown) list.Add(*part.mesh, *shown, Owner()->ToWorld(), &m_properties, part.texture);
    }
}

/// Takes large letters when these cover many pixels, and keeps them until they cover clearly less.
void TextRenderer::ChooseDetail(const Camera& camera) {
    const SceneObject& object = *Owner();
    const float height = m_layout.FontSize() * TextLayout::kUnitsPerPoint * object.WorldScale().y;
    const Vector3 from = camera.WorldToViewport(object.Position());
    const Vector3 to = camera.WorldToViewport(object.Position() + camera.Owner()->Up() * height);
    const float limit = GlyphAtlas::kLargeFrom * (m_isLarge ? 0.8f : 1);
    const bool isLarge = std::abs(to.y - from.y) * camera.DrawnRect().height > limit;
    if (isLarge != m_isLarge) m_isShown = false;
    m_isLarge = isLarge;
}

void TextRenderer::ReadFields(const TemplateFields& fields) {
    Renderer::ReadFields(fields);
    fields.Read("text", m_text);
    fields.Read("font", m_format.font);
    fields.Read("sprites", m_format.sprites);
    fields.Read("fontSize", m_format.fontSize);
    fields.Read("autoSize", m_format.autoSize);
    fields.Read("minFontSize", m_format.minFontSize);
    fields.Read("maxFontSize", m_format.maxFontSize);
    fields.Read("box", m_format.box);
    fields.Read("alignment", m_format.alignment);
    fields.Read("wrap", m_format.wrap);
    fields.Read("overflow", m_format.overflow, {"show", "ellipsis", "truncate"});
    fields.Read("color", m_look.color);
    fields.Read("alpha", m_look.alpha);
    fields.Read("dilation", m_look.dilation);
    fields.Read("outlineWidth", m_look.outlineWidth);
    fields.Read("outlineColor", m_look.outlineColor);
}

}  // namespace Engine
