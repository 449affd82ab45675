#include "meta/progression/EraPlate.h"

#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "data/GameConfig.h"
#include "data/Season.h"
#include "engine/Material.h"
#include "meta/progression/SeasonBadge.h"
#include "meta/widgets/HideableUIElement.h"
#include "meta/widgets/SeasonTimer.h"
#include "meta/widgets/Timers.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;

void UIEraPlate::Construct(UIComponent* parent, bool isFramed) {
    constexpr int kEra = 4;  // whose banner has the right form
    UICanvas::Construct(parent);
    m_isFramed = isFramed;
    m_picture = New<Corbeline::BundleReferencedTexture>(BMUIConfig::GetEraBackgroundBanner(kEra));
    m_material =
        New<Engine::Material>(*ResourceManager::GetMaterial(RESOURCE_FRAMEWORK::UnkownFrameMat_Material));
    m_material->SetMainTexture(m_picture->m_texture);
    SetDrawHandler({this, &UIEraPlate::Draw});
}

void UIEraPlate::DestroyNow(bool removeFromManager) {
    m_picture->ReleaseBundleReference();
    UICanvas::DestroyNow(removeFromManager);
}

void UIEraPlate::Draw(UIComponent* c) const {
    if (!m_picture->m_texture) return;
    constexpr float kShown = 0.8f, kForm = 4;  // the picture is so many times as wide as high
    const float width = c->GetActualWidth(), height = c->GetActualHeight();
    UIPainter painter(c);
    const Points outline = m_isFramed ? painter.CutRect(0.2f * height) : painter.Rect();
    painter.Fill(outline, kWhite,
                 {.material = m_material, .uv = Rect{0, 0, kShown, kShown * kForm * height / width}});
    if (!m_isFramed) return;
    static const ColorsByDirection kGold{"#ffe789", "#fffdf9", "#ffeaa8", "#ddbd55",
                                         "#96762b", "#685113", "#63582e", "#9b7e4a"};
    painter.Stroke(outline, kGold, {0.05f * height, GeometryGenerator::Position::Outside}, {.depth = -0.1f});
}

void AddEraTimer(UIComponent* footer) {
    footer->SetHeight(0.05f, ScreenAverage);
    auto* place = Add<UICanvas>(footer, {.margins = {0.3, 1.2, 0.12, 0.12, OwnHeight}, .depth = -20});
    place->SetDrawHandler(&UIDrawHandlers::BlackBackgroundDrawhandler);
    const Data::SeasonConfigDataObject* season = GameConfig::m_seasonConfig;
    auto* timer =
        Add<UICTimerText>(place, {.height = 0.85 * ParentHeight, .depth = -2}, season->SecondsLeftToEraEnd(),
                          BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow(),
                          I18n::Translate("season_powers_footer_end_timer_prefix") +
                              " <voffset=-0.185em><sprite name=\"timer_red\"><voffset=0em> ",
                          "", I18n::Translate("season_powers_era_timer_era_ended"), 2);
    timer->m_prefixOverrideColor = "#b09d6b";
    timer->m_prefixShadowOverrideColor = "#000000";
    timer->UpdateTime(season->SecondsLeftToEraEnd(), true);  // or the colors came with the next hour
    timer->SetTimerDelegates({timer, [] { return GameConfig::m_seasonConfig->SecondsLeftToEraEnd(); }});
    Corbeline::UICButton* info = InfoButton::CreateInfoButton(footer);
    info->Place({.width = 1 * OwnHeight,
                 .height = 0.85 * ParentHeight,
                 .align = {1, 0.5},
                 .offset = {-0.12, 0.05, ParentHeight},
                 .depth = -20});
    info->SetHitAction({footer, [footer] { ShowEraTimer(footer); }});
}

}  // namespace Brindlemark
