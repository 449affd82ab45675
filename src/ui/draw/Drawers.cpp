#include "ui/draw/Drawers.h"

#include "content/ResourceManager.h"
#include "engine/Mesh.h"
#include "framework/PrefabS.h"
#include "framework/SpriteS.h"
#include "framework/TransformS.h"
#include "ui/core/UIComponent.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIConfig.h"
#include "ui/widgets/ScrollableCanvas.h"

namespace {

void Remove(Handle<PrefabC>& drawn) {
    if (drawn) PrefabS::RemoveComponent(drawn);
    drawn = nullptr;
}

}  // namespace

namespace Brindlemark {

void NineSliceDrawHandler::Draw(UIComponent* _c) {
    Destroy();
    const float edge = m_edgeWidth * _c->GetRelativeSize(m_relativeTo);
    const Vector2 size =
        Vector2(_c->m_actualWidth, _c->m_actualHeight) - edge * m_edgeAlignOffsetRelativeToEdgeWidth;
    for (int slot = 0; slot < 9; ++slot) {
        const int column = slot % 3 - 1, row = 1 - slot / 3;
        if (column == 0 && row == 0) continue;
        Frame* frame = SpriteS::GetFrame(m_baseString + static_cast<char>('A' + slot));
        frame->x += 0.5f;  // leaves out what shines in from the pictures beside it
        frame->y += 0.5f;
        frame->width -= 1;
        frame->height -= 1;
        SpriteC* sprite = SpriteS::AddComponent(_c->m_TC, frame);
        SpriteS::SetDimensions(sprite, column ? edge : size.x - edge, row ? edge : size.y - edge);
        SpriteS::SetOffset(sprite, {size * Vector2(column, row) / 2.0f, m_depthOffset}, 0);
        SpriteS::SetColor(sprite, m_vertexColor);
    }
    for (PrefabC* drawn : SpriteS::ConvertSpritesToPrefabComponent(_c->m_TC, _c->m_camera, true))
        m_prefabs.emplace_back(drawn);
}

void ScrollableCanvasTopGradientDrawer::Draw(UIComponent* _c) {
    Destroy();
    const auto* canvas = dynamic_cast<UIScrollableCanvas*>(_c);
    if (!canvas) return;
    const cpBB& margins = _c->m_actualMargins;
    const float height = m_height * _c->GetRelativeSize(m_relativeTo);
    const GGData shadow(DebugDraw::GetRect(_c->m_actualWidth - margins.l - margins.r, height),
                        VerticalGradient{"#60392b00", "#402b2482"});
    m_prefab = PrefabS::AddMeshComponent(canvas->WindowTC(), {0, (_c->m_actualHeight - height) / 2, -10},
                                         GeometryGenerator::GenerateFlatMesh(shadow),
                                         ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::SolidMat_Material),
                                         _c->m_camera);
}

void ScrollableCanvasTopGradientDrawer::Destroy() {
    Remove(m_prefab);
}

void NineSliceDrawHandler::Destroy() {
    for (Handle<PrefabC>& drawn : m_prefabs)
        Remove(drawn);
    m_prefabs.clear();
}

}  // namespace Brindlemark

ButtonDrawer::ButtonDrawer() : m_bewelWidth(UIConfig::StoneMaterial()->m_defaultBevelWidth) {}

void ButtonDrawer::Draw(UIComponent* _c) {
    Destroy();
    UIPainter painter = UIPainter::Over(_c);
    const Points outline = painter.CutRect(UIConfig::StoneMaterial()->m_roundedRectRadiusDefault);
    m_prefabBg = painter.Fill(outline, m_color);
    if (!m_bewelColors.IsEmpty())
        m_prefabOutline = painter.Stroke(outline, m_bewelColors, m_bewelWidth, {.depth = -0.1f});
}

void ButtonDrawer::Destroy() {
    Remove(m_prefabBg);
    Remove(m_prefabOutline);
}

ScrollableBackgroundDrawer::ScrollableBackgroundDrawer(const Engine::Material* _matRef,
                                                       UIColor _materialColor)
    : m_mat(_matRef ? New<Engine::Material>(*_matRef) : New<Engine::Material>(nullptr)),
      m_color(_materialColor) {}

void ScrollableBackgroundDrawer::Draw(UIComponent* _c) {
    Remove(m_prefab);
    const float width = _c->m_actualWidth, height = _c->m_actualHeight;
    m_scrollPerPixel = m_mat->TextureScale("_MainTex").y / width;
    UIPainter painter = UIPainter::Over(_c);
    m_prefab = painter.Fill(DebugDraw::GetRect(width, height), m_color,
                            {.material = m_mat, .uv = Rect{0, 1 - height / width, 1, height / width}});
}

void ScrollableBackgroundDrawer::ScrollMaterial(Vector2 _scroll) {
    m_mat->SetTextureOffset("_MainTex", {0, _scroll.y * m_scrollPerPixel});
}

void ScrollableBackgroundDrawer::Destroy() {
    Remove(m_prefab);
}

void SolidDrawer::Draw(UIComponent* _c) {
    Destroy();
    UIPainter painter = UIPainter::Over(_c);
    const Points outline = getShape ? getShape(_c) : painter.Rect();
    const UILook look{.offset = offset, .material = m_material};
    if (m_colors.empty()) {
        m_prefab = painter.Fill(outline, m_color, look);
        return;
    }
    Engine::Mesh* mesh = GeometryGenerator::GenerateFlatMesh(GGData(outline, m_color));
    if (mesh && mesh->m_colors.size() == m_colors.size())
        mesh->m_colors.assign(m_colors.begin(), m_colors.end());
    m_prefab = painter.Show(mesh, look);
}

void SolidDrawer::Destroy() {
    Remove(m_prefab);
}
