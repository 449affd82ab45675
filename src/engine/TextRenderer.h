#pragma once

#include <string>

#include "engine/Renderer.h"
#include "engine/TextLayout.h"
#include "engine/TextMesh.h"

namespace Engine {

/// Shows a text. Its text, format and look may be changed at any time; what is measured is always up to date,
/// also in the frame in which the text was made. To show it over everything else, raise its sorting order.
class TextRenderer final : public Renderer {
  public:
    COMPONENT(TextRenderer)
    TextRenderer() = default;
    TextRenderer(const TextRenderer& other);

    std::string m_text;
    TextFormat m_format;
    TextLook m_look;

    /// The box around the lines, in units of the object; empty without text.
    Rect TextBounds() const;
    /// In points; with automatic sizes, the one that fits.
    float FontSize() const;
    int VertexCount() const;

    Bounds WorldBounds() const override;
    void Draw(DrawList& list) override;

  private:
    void ReadFields(const TemplateFields& fields) override;
    const TextLayout& Layout() const;
    const TextMesh& Meshes() const;
    void ChooseDetail(const Camera& camera);

    // Brought up to date when somebody asks.
    mutable TextLayout m_layout;
    mutable TextMesh m_mesh;
    mutable TextLook m_shownLook;
    mutable bool m_isShown = false;
    bool m_isLarge = false;
};

}  // namespace Engine
