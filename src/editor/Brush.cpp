/*
 * Fills a mask with one strength per cell, either computed from size, flow and distance to the
 * centre or copied from a texture's alpha.
 */
#include "editor/Brush.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/Texture.h"

namespace Corbeline {

// The height copies the width, which works because m_width is declared first. Negative sizes
// become 0 and give an empty mask.
Brush::Brush(float brushSize, bool rectBrush, float flow, float solidArea)
    : m_width(std::max(RoundToInt32(brushSize), 0)), m_height(m_width) {
    m_bytes.assign(static_cast<size_t>(m_width) * static_cast<size_t>(m_height), 255);
    if (rectBrush) return;
    const float radius = static_cast<float>(m_width) / 2, solid = radius * solidArea;
    const auto centre = static_cast<float>(RoundToInt32(radius));
    for (size_t i = 0; i < m_bytes.size(); ++i) {
        const auto width = static_cast<size_t>(m_width);
        const float distance =
            std::hypot(static_cast<float>(i % width) - centre, static_cast<float>(i / width) - centre);
        // With width 8 and solidArea 0.5, radius is 4 and solid 2: at distance 3 the fade is 0.5,
        // and a flow of 0.5 stores 63. Without a fading rim the edge is hard, which also avoids
        // dividing by zero.
        const float fade = radius > solid ? std::clamp((distance - solid) / (radius - solid), 0.0f, 1.0f)
                                          : static_cast<float>(distance > radius);
        m_bytes[i] = static_cast<uint8_t>((1 - fade) * std::clamp(flow, 0.0f, 1.0f) * 255);
    }
}

Brush::Brush(const Engine::Texture* texture) {
    if (!texture) return;
    m_width = texture->Width();
    m_height = texture->Height();
    for (const Engine::Color32 pixel : texture->Pixels(0, 0, m_width, m_height))
        m_bytes.push_back(pixel.a);
}

}  // namespace Corbeline
