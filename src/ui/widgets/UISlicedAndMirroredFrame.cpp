#include "ui/widgets/UISlicedAndMirroredFrame.h"

#include <algorithm>
#include <array>

#include "engine/Mesh.h"

namespace Brindlemark {

using enum RelativeTo;

void UISlicedAndMirroredFrame::Construct(UIComponent* parent, Frame* frame, float bevelSize,
                                         FrameSlices slices) {
    UISpriteBase::Construct(parent, "Frame");
    SetRogue();
    Place({.depth = 0, .ignoreParentMargins = true});
    m_frame = frame;
    m_bevelSize = bevelSize;
    m_slices = slices;
    SetDrawHandler({this, &UISlicedAndMirroredFrame::DrawPicture});
}

void UISlicedAndMirroredFrame::DrawPicture() {
    if (!m_frame || m_actualWidth <= 0 || m_actualHeight <= 0) return;
    const float corner =
        std::min({m_bevelSize * GetRelativeSize(ScreenShortest) * Between(0.018, 0.023, 0.024),
                  m_actualWidth / 2, m_actualHeight / 2});
    const float side = std::clamp(m_slices.side, 0.0f, 1.0f), top = std::clamp(m_slices.top, 0.0f, 1.0f),
                bottom = std::clamp(m_slices.bottom, 0.0f, 1 - top);
    const Rect uv = m_frame->GetUVRect();
    const float pixel = uv.width / m_frame->width;
    // Where the picture is mirrored, two columns of points have the same place.
    const float edge = uv.x + side * uv.width, middle = std::max(edge, uv.x + uv.width - pixel);
    const float x = m_actualWidth / 2, y = m_actualHeight / 2;
    const std::array columns{std::pair(-x, uv.x), std::pair(corner - x, edge), std::pair(x - corner, middle),
                             std::pair(x - corner, edge), std::pair(x, uv.x)};
    const std::array rows{std::pair(-y, uv.y), std::pair(corner - y, uv.y + bottom * uv.height),
                          std::pair(y - corner, uv.y + (1 - top) * uv.height),
                          std::pair(y, uv.y + uv.height)};
    auto* mesh = New<Engine::Mesh>("Frame");
    for (const auto& [height, v] : rows) {
        for (const auto& [place, u] : columns) {
            mesh->m_positions.emplace_back(place, height, 0);
            mesh->m_uvs.emplace_back(u, v);
            mesh->m_colors.push_back(m_color);
        }
    }
    constexpr uint32_t kColumns = columns.size();
    for (uint32_t row = 0; row + 1 < rows.size(); ++row) {
        for (const uint32_t column : {0u, 1u, 3u}) {
            const uint32_t lower = row * kColumns + column, upper = lower + kColumns;
            mesh->m_triangles.insert(mesh->m_triangles.end(),
                                     {lower, upper, upper + 1, lower, upper + 1, lower + 1});
        }
    }
    ShowMesh(mesh);
}

}  // namespace Brindlemark
