#pragma once

#include <vector>

#include "engine/Mesh.h"
#include "engine/TextLayout.h"

namespace Engine {

/// The colours and thickness of a text.
struct TextLook {
    Color color = kWhite;
    /// Fades the text with all that belongs to it.
    float alpha = 1;

    /// Colours that run between the corners of each line, times those of the letters.
    struct Gradient {
        Color topLeft, topRight, bottomLeft, bottomRight;
        bool operator==(const Gradient&) const = default;
    };
    bool hasGradient = false;
    Gradient gradient;

    /// Moves the edge of the letters outwards; 1 is a ninth of the font size.
    float dilation = 0;
    /// How far the outline reaches to both sides of that edge. With an equal dilation, letters keep their
    /// form and have the outline around them.
    float outlineWidth = 0;
    Color outlineColor = kClear;

    /// What comes later isn't shown, but keeps its place.
    int maxCharacters = 99999, maxWords = 99999, maxLines = 99999;

    bool operator==(const TextLook&) const = default;
};

/// The meshes of a text.
class TextMesh {
  public:
    /// What shows parts of one texture: a page of letters, or pictures among them.
    struct Part {
        Ref<Texture> texture;
        Ref<Mesh> mesh;
        bool isPicture = false;
    };

    /// Large letters stay sharp on more than GlyphAtlas::kLargeFrom pixels.
    void Build(const TextLayout& layout, const TextLook& look, bool large);
    const std::vector<Part>& Parts() const { return m_parts; }
    int VertexCount() const;

  private:
    std::vector<Part> m_parts;
};

}  // namespace Engine
