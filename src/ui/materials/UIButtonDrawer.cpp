/*
 * Paints buttons as plates with cut corners, a vertical gradient and an edge whose tone depends on
 * the direction it runs in, and the cross of exit buttons. ColorsOf() finds the colours of a
 * scheme, and CreateColorsByDirection() works out the edge tones where none are given.
 * DrawCustomColoredButton() stores the colours in a draw handler, which calls ButtonDrawhandler()
 * when the component is drawn. Sizes stay shares of the screen until then and become pixels in
 * Pixels().
 */
#include "ui/materials/UIButtonDrawer.h"

#include "framework/Entity.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIMaterial.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIBackgroundShadow.h"

namespace Brindlemark {

ButtonColors::ButtonColors(UIColor topColor, UIColor bottomColor)
    : ButtonColors(topColor, bottomColor, UIButtonDrawer::CreateColorsByDirection(topColor, bottomColor)) {}

const ButtonColors& UIButtonDrawer::ColorsOf(ButtonColorScheme scheme) {
    // The rows must stand in the order of ButtonColorScheme, whose value is the index: Gold is 4
    // and takes the fifth row. Custom, at 99, is past the end and falls back to row 0. A third
    // list sets the edge tones by hand, in the order that CreateColorsByDirection() uses.
    static const ButtonColors kSchemes[] = {
        {"#01A61F", "#68D200"},  // Green
        {"#597175",
         "#8FABA6",
         {"#7c9da3", "#b2d4d9", "#84a7ad", "#596d70", "#4c5c5e", "#485452", "#3f4b4d", "#6b807c"}},
        {"#3D464F",
         "#465453",
         {"#6d8187", "#a9c3cf", "#798694", "#3d444a", "#2d3638", "#1f2526", "#242b2b", "#364042"}},
        {"#B02E4F", "#CF533F"},  // Red
        {"#C58600", "#D2B700"},  // Gold
        {"#2E8287", "#48B3B5"},  // LightBlue
        {"#009069", "#00C89B"},  // Turqoise
        {"#ba6000", "#f09424"},  // Orange
        {"#bb8546",
         "#c39c43",
         {"#d3a855", "#ffebc8", "#ebc58f", "#c39845", "#b37446", "#9a623a", "#9a623a", "#9a623a"}},
        {"#ede2c0",
         "#fffdfa",
         {"#ffefcc", "#ffffff", "#ffefcc", "#c9bda1", "#a69b83", "#8c8370", "#8c8370", "#bdb197"}},
        {"#757575", "#ababab"},  // GrayScale
    };
    const auto index = static_cast<size_t>(scheme);
    return kSchemes[index < std::size(kSchemes) ? index : 0];
}

namespace {

/// The face as dark as a shadow that took more of a channel than there was, which would change its hue.
Color Darkened(Color face, Color shadow) {
    // Negative channels count as 0, and the light that is left is spread in the face's
    // proportions. A face of 0.8, 0.4, 0.2 with a shadow of 0.5, -0.5, -1 has a share of 0.5 /
    // 1.4, so the result is about 0.29, 0.14, 0.07.
    const float left = std::max(shadow.r, 0.0f) + std::max(shadow.g, 0.0f) + std::max(shadow.b, 0.0f);
    const float share = left / (face.r + face.g + face.b);
    return {face.r * share, face.g * share, face.b * share, shadow.a};
}

}  // namespace

ColorsByDirection UIButtonDrawer::CreateColorsByDirection(UIColor top, UIColor bottom, UIColor light,
                                                          float angle) {
    // How much an edge has of the top's colour. The first edge points up, the others follow clockwise.
    constexpr float kTopShares[] = {0.5f, 2.0f / 3, 0.75f, 2.0f / 3, 0.5f, 1.0f / 3, 0.25f, 1.0f / 3};
    std::vector<UIColor> colors;
    for (int i = 0; i < 8; ++i) {
        // At the default angle of -45 the edge with i = 1, which runs up to the right along the
        // upper left corner, gets 0 degrees and the full light; i = 5, across from it, gets 180
        // and the deepest shadow.
        const float radians = (static_cast<float>(i) * 45 - 90 - angle) * kDegreesToRadians;
        const bool isLit = std::cos(radians) >= 0;
        // This is the squared cosine, which has lost its sign; isLit keeps the two sides apart.
        const float facing = (std::cos(2 * radians) + 1) / 2;
        const float lumination = isLit ? 2.25f * std::pow(facing, 2.25f) : -0.6f * std::pow(facing, 0.2f);
        const Color face = Lerp(bottom, top, kTopShares[i]);
        // A weighted mean of face and light, where the shadow side has a negative weight. As that
        // weight never goes below -0.6, the divisor stays at 0.4 or more. A channel of 0.4 under a
        // light of 1 then gives (0.4 - 0.6) / 0.4 = -0.5, the case that Darkened() handles.
        const Color lit = (face + light * lumination) * (1 / (1 + lumination));
        colors.push_back(std::min({lit.r, lit.g, lit.b}) < 0 ? Darkened(face, lit) : lit);
    }
    return ColorsByDirection(std::move(colors));
}

// --- Plates

namespace {

// On a screen 1080 pixels wide and 1920 high, the medium bevel of 0.014 is about 15 pixels.
float Pixels(float share) {
    return share * static_cast<float>(UIManager::ScreenShortestSize());
}

}  // namespace

void UIButtonDrawer::DrawCustomColoredButton(UIComponent* c, const ButtonColors& colors,
                                             ButtonBevelSize bevel, ButtonEdgeSize edge,
                                             bool drawBackgroundShadow) {
    // Must come before the new shadow is made, or it would remove that one too. It also runs when
    // no shadow is wanted, so a redrawn button loses its old one.
    DestroyOldShadowIfNeeded(c);
    // The handler runs after this call has returned, so it holds copies of the colours and sizes.
    c->SetDrawHandler({c, [=](UIComponent* drawn) { ButtonDrawhandler(drawn, edge, bevel, colors); }});
    if (drawBackgroundShadow) New<UIBackgroundShadow>(c);
}

void UIButtonDrawer::DestroyOldShadowIfNeeded(UIComponent* c) {
    // Goes from the end, so the indices still to come stay right even if a destroyed child leaves
    // the list at once.
    for (size_t i = c->m_childs.size(); i-- > 0;) {
        UIComponent* child = c->m_childs[i];
        if (child->TypeName() == UIBackgroundShadow::kTypeName) child->DestroyNow();
    }
}

void UIButtonDrawer::ButtonDrawhandler(UIComponent* c, ButtonEdgeSize edge, ButtonBevelSize bevel,
                                       const ButtonColors& colors) {
    UIPainter painter(c);
    const Points outline = painter.CutRect(Pixels(bevel.share));
    painter.Fill(outline, VerticalGradient{colors.bottom, colors.top});
    painter.Stroke(outline, colors.edges, Pixels(edge.share), {.depth = -0.2f});
}

void UIButtonDrawer::AdBufferButtonDrawhandler(UIComponent* c, ButtonBevelSize bevel, UIColor color) {
    UIPainter painter(c);
    painter.Fill(painter.CutRect(Pixels(bevel.share)), color);
}

Corbeline::UICButton* UIButtonDrawer::CreateExitButton(UIComponent* parent, Delegate<void()> hitAction,
                                                       UIColor dyeColor) {
    auto* button = Add<Corbeline::UICButton>(parent, {.touchArea = 2}, std::move(hitAction));
    SetExitButtonDrawhandler(button, dyeColor);
    EntityManager::AddTagForEntity(button->m_entity, "Exit button");
    return button;
}

void UIButtonDrawer::SetExitButtonDrawhandler(UIComponent* c, UIColor dyeColor) {
    // The lower colour comes first and takes less of the dye. With white the grey runs from about
    // 0.46 at the bottom to 0.83 at the top.
    const VerticalGradient face{Lerp(UIColor("#474747"), dyeColor, 0.25f),
                                Lerp(UIColor("#919191"), dyeColor, 0.6f)};
    c->SetDrawHandler(
        {c, [face](UIComponent* drawn) { UIMaterial::DrawCross(drawn, 0.225f, face, "#080808", 0.095f); }});
}

}  // namespace Brindlemark
