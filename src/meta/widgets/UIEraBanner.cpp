#include "meta/widgets/UIEraBanner.h"

#include "content/I18n.h"
#include "engine/Texture.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UISpriteEffects.h"

namespace Brindlemark {

using enum RelativeTo;

namespace {

constexpr float k4by3 = 4.0f / 3, k16by9 = 16.0f / 9, k21by9 = 21.0f / 9;

float BannerForScreen(Vector3 values) {
    return UIManager::ScaleValueByAspectRatioThreeReferencePoints({k4by3, k16by9, k21by9}, values);
}

/// Only the middle of a picture.
class CutPicture final : public Corbeline::UICBundledFittedTexture {
  public:
    TYPE_NAME(CutPicture)
    Vector2 PictureSize() const override { return UICBundledFittedTexture::PictureSize() * Shown(); }

  private:
    void DrawPicture() override {
        const Vector2 shown = Shown(), cut = (Vector2(1) - shown) / 2.0f;
        ShowPicture({m_actualWidth, m_actualHeight}, {cut.x, cut.y, shown.x, shown.y}, false, false);
    }
    static Vector2 Shown() { return {1 - BannerForScreen({0.15f, 0, 0}), 1 - BannerForScreen({0, 0, 0.1f})}; }
};

void AddFilled(UIComponent* parent, const UIPlace& place, const UIPaint& paint) {
    auto* canvas = Add<UICanvas>(parent, place);
    canvas->SetDrawHandler(UIDrawHandlers::Filled(paint));
}

/// A stripe beside the picture, which gets darker towards its ends, and a shadow beyond it.
UICanvas* AddEdge(UIComponent* banner, bool isTop) {
    constexpr double kStripe = 1.0 / 6;
    const float inner = isTop ? 0 : 1, outer = 1 - inner;
    auto* edge = Add<UICanvas>(banner, {.height = 0.12 * ParentHeight, .align = {.y = outer}, .depth = 1});
    const UIColor shadow = isTop ? "#404040bb" : "#40404099", none = "#00000000";
    AddFilled(edge, {.height = (1 - kStripe) * ParentHeight, .align = {.y = outer}},
              isTop ? VerticalGradient{shadow, none} : VerticalGradient{none, shadow});

    const UIColor dark = isTop ? "#2b2b2b" : "#171717";
    const UIColor light =
        Lerp(UIColor(isTop ? "#404040" : "#303030"), BMUIConfig::GetEraThemeColor(), isTop ? 0.25f : 0.12f);
    const double middle = isTop ? 0.35 : 0.5, side = (1 - middle) / 2;
    auto* stripe = Add<UICanvas>(edge, {.height = kStripe * ParentHeight, .align = {.y = inner}});
    AddFilled(stripe, {.width = side * ParentWidth, .align = {.x = 0}}, HorizontalGradient{dark, light});
    AddFilled(stripe, {.width = middle * ParentWidth}, light);
    AddFilled(stripe, {.width = side * ParentWidth, .align = {.x = 1}}, HorizontalGradient{light, dark});
    return edge;
}

void SlideOut(const UICanvas* edge, float way) {
    constexpr float kDuration = 0.85f;
    const Vector3 place = edge->m_TC->transform->LocalPosition();
    TweenS::AddTransformTween(edge->m_TC, TweenedProperty::Position, TweenStyle::CubicOut, place,
                              place + Vector3(0, way * edge->m_actualHeight, 0), kDuration, 0, true);
}

}  // namespace

void UIEraBanner::Construct(UIComponent* parent, const std::string& picture) {
    UICanvas::Construct(parent);
    double form = 0.25;
    auto* image = New<CutPicture>(this, picture);
    if (image->m_usingDefaultTexture) {
        image->DestroyNow();
        AddFilled(this, {}, VerticalGradient{"#445935", "#283b1a"});
    } else {
        m_picture = image;
        form = image->PictureSize().y / image->PictureSize().x;
    }
    m_topEdge = AddEdge(this, true);
    m_bottomEdge = AddEdge(this, false);
    Place({.width = 1 * ParentWidth,
           .height = form * OwnWidth,
           .offset = {0, BannerForScreen({0.15f, 0.095f, 0.075f}), ParentHeight}});
}

void UIEraBanner::Open() {
    StandOpen();  // also when it is laid out again
    SlideOut(m_topEdge, 1);
    SlideOut(m_bottomEdge, -1);
    if (!m_picture) return;
    auto* light = New<UICPulsatingColorEffect>(this, m_picture);
    const ColorAdjustment dark{.saturation = -1, .brightness = -1, .contrast = -0.6f};
    light->SetupEffect(1, {}, dark, 0.5f, 1, 1);
    light->StartEffect();
}

void UIEraBanner::StandOpen() {
    m_topEdge->SetOffset(0, 1, OwnHeight);
    m_bottomEdge->SetOffset(0, -1, OwnHeight);
}

void AddEraName(UIComponent* area) {
    constexpr const char* kName = "current_era_name";
    constexpr int kEra = 4;  // whose banner has the right form
    const std::string name = I18n::Translate(kName);
    if (name == kName) return;
    auto* picture = New<UICanvas>(area);
    BMUIConfig::AdjustSeasonOverviewBannerGraphicsSize(picture, kEra);
    auto* sprite = New<UISprite>(picture, SpriteS::GetFrame("current_era_logo_background"));
    auto* place = Add<UICanvas>(
        sprite, {.width = 0.825 * ParentWidth,
                 .offset = {0, BMUIConfig::SeasonOverviewBannerNameYOffset(kEra), ParentHeight}});
    FontData font = BMUIConfig::GetEraNameFontData(kEra);
    font.size = 0.425f;
    New<UIFittedText>(place, name, font, ParentHeight);
}

}  // namespace Brindlemark
