/*
 * Draws shapes for UI components. A draw handler makes a UIPainter, takes an outline from it and
 * passes that to Fill or Stroke, which have GeometryGenerator build a mesh, soften its edges and
 * hand it to Show to attach it to the component. Outlines are made from the component's actual
 * width and height at the time of the call, so the layout has to be done before. The handlers at
 * the end are ready-made backgrounds on top of this.
 */
#include "ui/draw/UIPainter.h"

#include "engine/Camera.h"
#include "engine/Graphics.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "engine/Resources.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "ui/core/UIComponent.h"

using Engine::Material;
using Engine::Mesh;
using Position = GeometryGenerator::Position;

// Clearing here lets a handler run again without piling up meshes, so a second painter for the
// same component should come from Over().
UIPainter::UIPainter(UIComponent* c) : m_component(c) {
    PrefabS::RemoveComponentsByEntity(c->m_entity);
}

PrefabC* UIPainter::Fill(const Points& outline, const UIPaint& paint, const UILook& look) {
    const GGData gg(outline, paint, look.uv);
    Mesh* mesh = GeometryGenerator::GenerateFlatMesh(gg);
    // There is no mesh for an outline without an area, and Show is still called with null then.
    if (mesh) mesh->SoftenEdges(1, true);
    return Show(mesh, look);
}

PrefabC* UIPainter::Stroke(const Points& path, const UIPaint& paint, UIStroke stroke, const UILook& look) {
    const GGData gg(path, paint);
    // Whole pixels are equally wide on all sides, wherever the component stands.
    const float width = stroke.width > 1 ? std::round(stroke.width) : stroke.width;
    // A width of 3.5 has become 4 and 2.4 has become 2, while 0.4 stays, as rounding would leave
    // nothing of it.
    Mesh* mesh = GeometryGenerator::GeneratePathMesh(gg, width, stroke.position, gg.IsLoop());
    // Replaces the coordinates along the band. The box is that of the path, so a band outside it
    // reaches past the chosen part of the texture.
    if (mesh && look.uv) GeometryGenerator::GenerateUVs(mesh, gg.m_dim, *look.uv);
    if (mesh) mesh->SoftenEdges(1, true);
    return Show(mesh, look);
}

PrefabC* UIPainter::Show(Mesh* mesh, const UILook& look) {
    Material* material =
        look.material ? look.material : Engine::Resources::Load<Material>("Framework/SolidColor");
    // Offset and depth make up one position, with the depth as z.
    PrefabC* shown = PrefabS::AddMeshComponent(m_component->m_TC, {look.offset, look.depth}, mesh, material,
                                               m_component->m_camera);
    // It comes at its size on the screen, and would be too small once a popup has stopped bouncing.
    if (shown) shown->p_object->SetLocalScale(Vector3(1));
    return shown;
}

Points UIPainter::Rect() const {
    return DebugDraw::GetRect(m_component->m_actualWidth, m_component->m_actualHeight, Vector2(0), true);
}

Points UIPainter::RoundedRect(float radius, int segments) const {
    return DebugDraw::GetRoundedRect(m_component->m_actualWidth, m_component->m_actualHeight, Fitting(radius),
                                     segments);
}

Points UIPainter::FlatBottomRect(float radius, bool closed) const {
    return DebugDraw::GetFlatBottomRoundedRect(m_component->m_actualWidth, m_component->m_actualHeight,
                                               Fitting(radius), 2, Vector2(0), closed);
}

Points UIPainter::FlatTopRect(float radius, bool closed) const {
    return DebugDraw::GetFlatTopRoundedRect(m_component->m_actualWidth, m_component->m_actualHeight,
                                            Fitting(radius), 2, Vector2(0), closed);
}

// At half the shorter side the corners meet; beyond that they would overlap. A component of 100 by
// 20 turns a radius of 16 into 10.
float UIPainter::Fitting(float radius) const {
    return std::min({radius, m_component->m_actualWidth / 2, m_component->m_actualHeight / 2});
}

// --- Backgrounds

Delegate<void(UIComponent*)> UIDrawHandlers::Filled(const UIPaint& paint) {
    // The paint is captured by value, because the delegate is called after this function has
    // returned.
    return {nullptr, [paint](UIComponent* c) {
                UIPainter painter(c);
                painter.Fill(painter.Rect(), paint);
            }};
}

void UIDrawHandlers::DarkBackgroundDrawhandler(UIComponent* c) {
    UIPainter painter(c);
    // Depth 10 puts the shade behind what the component shows at depth 0.
    painter.Fill(painter.Rect(), Color{0, 0, 0, 0.75f}, {.depth = 10});
}

void UIDrawHandlers::LighterDarkBackgroundDrawhandler(UIComponent* c) {
    UIPainter painter(c);
    painter.Fill(painter.Rect(), Color{0, 0, 0, 0.35f}, {.depth = 10});
}

void UIDrawHandlers::BlackBackgroundDrawhandler(UIComponent* c) {
    static const ColorsByDirection kBevels{"#232623", "#0f0f0f", "#1e211e", "#232623",
                                           "#424542", "#575c57", "#424542", "#2a2e2a"};
    // Grows with the screen: 1920 by 1080 gives 4.5. It is both the size of the cut corners and
    // the width of the bevel, which Stroke rounds to 5.
    const float radius = static_cast<float>(Engine::Graphics::Width() + Engine::Graphics::Height()) * 0.0015f;
    UIPainter painter(c);
    const Points outline = painter.CutRect(radius);
    painter.Fill(outline, VerticalGradient{"#2e332e", "#151715"}, {.depth = 10});
    // Slightly in front of the fill, which has the same outline and would cover the band
    // otherwise.
    painter.Stroke(outline, kBevels, radius, {.depth = -0.1f});
}

void UIDrawHandlers::RoundedListItemDrawHandler(UIComponent* c) {
    UIPainter painter(c);
    // A third of the height, so 60 gives 20; a very narrow item is limited by its width instead.
    const Points outline = painter.RoundedRect(c->m_actualHeight / 3, 8);
    painter.Fill(outline, kBlack);
    // Outside, the line takes nothing from the black area but reaches 3 pixels beyond the
    // component.
    painter.Stroke(outline, kWhite, {3, Position::Outside});
}

void UIDrawHandlers::ThickOutlineDrawHandler(UIComponent* c) {
    UIPainter painter(c);
    // Rounded to 4 pixels, 2 on each side of the component's edge.
    painter.Stroke(painter.Rect(), kWhite, {3.5f, Position::Center});
}
