#include "ui/widgets/UIBackgroundShadow.h"

#include "engine/Mesh.h"
#include "ui/draw/UIPainter.h"

namespace Brindlemark {

using enum RelativeTo;

void UIBackgroundShadow::Construct(UIComponent* parent, float shadowSize, float cornerSize, float zDepth,
                                   float shadowDarkness, int cornerVertCount, bool ignoreParentMargins) {
    UICanvas::Construct(parent, false, "Shadow Holder");
    m_ignoreParentMargins = ignoreParentMargins;
    m_cornerVertCount = cornerVertCount;
    m_darkness = std::clamp(shadowDarkness, 0.0f, 1.0f);
    m_cornerSize = std::clamp(cornerSize, 0.05f, 0.45f);
    const float beyond = 1 - shadowSize;
    SetMargins({0.75f * beyond, 0.75f * beyond, 0, beyond, ParentHeight});
    auto* shadow = Add<UIComponent>(this, {.depth = zDepth}, false, "Shadow");
    shadow->SetDrawHandler({this, &UIBackgroundShadow::ShadowDrawhandler});
}

void UIBackgroundShadow::ShadowDrawhandler(UIComponent* c) {
    const Color dark{0, 0, 0, m_darkness};
    const float rim = c->m_actualHeight * m_cornerSize;
    const Points core = DebugDraw::GetRoundedRect(c->m_actualWidth - 2 * rim, c->m_actualHeight - 2 * rim,
                                                  0.02f * rim, m_cornerVertCount);
    UIPainter painter(c);
    painter.Show(GeometryGenerator::GenerateFlatMesh(GGData(core, dark)), {.depth = -0.5f});

    Engine::Mesh* fringe =
        GeometryGenerator::GeneratePathMesh(GGData(core), rim, GeometryGenerator::Position::Outside, true);
    if (!fringe) return;
    for (size_t i = 0; i < fringe->m_colors.size(); ++i)  // pairs, from the outside to the inside
        fringe->m_colors[i] = i % 2 == 0 ? Color{0, 0, 0, 0} : dark;
    painter.Show(fringe, {.depth = -0.5f});
}

}  // namespace Brindlemark
