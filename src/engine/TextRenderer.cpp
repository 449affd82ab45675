#include "engine/TextRenderer.h"

#include "engine/Camera.h"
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

int TextRenderer::LineCount() const {
    return static_cast<int>(Layout().Lines().size());
}

int TextRenderer::VertexCount() const {
    return Meshes().VertexCount();
}

}  // namespace Engine
