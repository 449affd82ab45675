#include "meta/progression/BonusBar.h"

#include <algorithm>
#include <cmath>

#include "content/ResourceManager.h"
#include "engine/Material.h"
#include "engine/Mesh.h"
#include "framework/Entity.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using enum RelativeTo;

void UICProgressBarWithBonus::Construct(UIComponent* parent, const Progress& progress,
                                        const BonusBarLook& look, float trailSpeed) {
    static constexpr std::pair<const char*, const char*> kColors[] = {
        {"_TopColorPoints", "#7EC8FF"},      {"_BottomColorPoints", "#156ED1"},
        {"_EdgeColorPoints", "#8DCDFF8f"},   {"_TargetColorPositive", "#ffffff"},
        {"_TargetColorNegative", "#d14f3e"}, {"_FlashColor", "#a8e6ff"}};
    UICanvas::Construct(parent);
    m_border = look.border;
    m_trailSpeed = trailSpeed;
    m_material =
        New<Engine::Material>(*ResourceManager::GetMaterial(BM_RESOURCE::PlayerProgressBars_Material));
    for (const auto& [name, color] : kColors)
        m_material->m_properties.SetColor(name, UIColor(color));
    m_material->m_properties.SetColor("_TopColorBonus", look.bonusTop);
    m_material->m_properties.SetColor("_BottomColorBonus", look.bonusBottom);
    m_material->m_properties.SetColor("_EdgeColorBonus", look.bonusEdge);
    Set({{"_EdgeWidth", 0.1f}, {"_DrawBackground", 0}, {"_Flash", 1}, {"_FlashEndEdgeBias", -0.125f}});
    SetProgress(progress);
    SetDrawHandler({this, &UICProgressBarWithBonus::Draw});
}

void UICProgressBarWithBonus::Set(std::initializer_list<std::pair<const char*, float>> values) {
    for (const auto& [name, value] : values)
        m_material->m_properties.SetFloat(name, value);
}

void UICProgressBarWithBonus::SetProgress(const Progress& progress) {
    m_progress = progress;
    Set({{"_PointProgress", progress.points},
         {"_TargetProgress", progress.target},
         {"_BonusProgress", progress.bonus}});
    if (m_actualWidth > 0) return;
    // Nobody has seen the bar yet, so nothing has risen.
    m_trail = std::min(progress.points, 1.0f);
    MoveTrail();
}

void UICProgressBarWithBonus::Seal() {
    static constexpr std::pair<const char*, const char*> kColors[] = {
        {"_TopColorPoints", "#7D7D7D"},    {"_TopColorBonus", "#7D7D7D"},
        {"_BottomColorPoints", "#525252"}, {"_BottomColorBonus", "#525252"},
        {"_EdgeColorPoints", "#B2B2B240"}, {"_EdgeColorBonus", "#B2B2B240"}};
    for (const auto& [name, color] : kColors)
        m_material->m_properties.SetColor(name, UIColor(color));
}

void UICProgressBarWithBonus::Draw(UIComponent* c) {
    constexpr float kCorner = 0.1f;
    constexpr int kSegments = 4;
    UIPainter painter(c);
    const float width = c->m_actualWidth, height = c->m_actualHeight, border = height * m_border;
    const Points ground =
        DebugDraw::GetRoundedRect(width + border, height + border, kCorner * height, kSegments);
    painter.Fill(ground, "#060707");
    painter.Fill(DebugDraw::GetRoundedRect(width + border - 0.075f * height, height + border - 0.1f * height,
                                           kCorner * height, kSegments),
                 VerticalGradient{"#000000", "#1d1e1e"}, {.depth = -0.1f});
    Set({{"_WidthToHeightRatio", width / height}});
    painter.Show(GeometryGenerator::GeneratePlaneMesh({width, height}),
                 {.depth = -0.2f, .material = m_material});
}

void UICProgressBarWithBonus::Flash(float seconds) {
    if (m_flash) TweenS::RemoveComponent(m_flash);
    m_trail.reset();
    Set({{"_FlashStart", 1}, {"_FlashEndEdgeBias", 0}});
    m_material->m_properties.SetColor("_FlashColor", kWhite);
    const auto light = [this](float time) {
        const float alpha = std::clamp(1.25f * time * time - 0.25f, 0.0f, 1.0f);
        Set({{"_FlashStartAlpha", alpha},
             {"_FlashEndAlpha", alpha},
             {"_FlashEnd", std::max(1 - 60 * std::sqrt(time), 0.0f)},
             {"_FlashGlow", 50 * time}});
    };
    m_flash = TweenS::AddFloatTween(m_entity, TweenStyle::Linear, 0, 1, seconds, 0, {this, light});
    TweenS::SetRemoveComponentAtFinish(m_flash, true);
    TweenS::AddTweenEndEventListener(
        m_flash, {this, [this] { Set({{"_FlashStartAlpha", 0}, {"_FlashEndAlpha", 0}}); }});
}

void UICProgressBarWithBonus::Step() {
    UICanvas::Step();
    if (m_trail && *m_trail < m_progress.points) MoveTrail();
}

void UICProgressBarWithBonus::MoveTrail() {
    const float points = std::min(m_progress.points, 1.0f);
    *m_trail += (points - *m_trail) * m_trailSpeed;
    const float length = points - *m_trail;
    Set({{"_FlashStart", points},
         {"_FlashEnd", *m_trail},
         {"_FlashStartAlpha", 1},
         {"_FlashGlow", 150 * length},
         {"_FlashEndEdgeBias", -0.75f * length}});
}

UICanvas* AddSeasonFrame(UIComponent* parent) {
    static const StripPictures kFrame{"deb_segment_background_2", "deb_segment_background_1",
                                      "deb_segment_background_1"};
    auto* frame = New<ThreePieceHorizontalSprite>(parent, kFrame);
    auto* area = New<UICanvas>(frame->m_middleSprite);
    area->SetMargins({-0.2, -0.2, 0.15, 0.15, OwnHeight});
    return New<UICanvas>(area);
}

}  // namespace Brindlemark
