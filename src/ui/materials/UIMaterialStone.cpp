/*
 * Draws popups, headers, tabs and buttons as textured stone, and holds a second, plainer material
 * whose buttons have no texture. The constructors fill colours, bevels and pixel sizes; the
 * handlers read those fields as they draw, so a field changed later counts from the next draw on.
 * A typical handler makes a UIPainter for its component, takes one outline from it, fills that
 * outline and strokes it again with bevel colours at a lower depth, which lies in front. Thin
 * handlers only choose colours for a shared helper such as DrawButton or DrawSubTab.
 */
#include "ui/materials/UIMaterialStone.h"

#include "engine/Resources.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Blocks.h"
#include "ui/widgets/Containers.h"

using Position = GeometryGenerator::Position;

namespace {

/// Stone lies in the shade, where its texts stand out; edges and buttons catch the light.
UIColor Shaded(UIColor color, float shade = 0.6f) {
    // Alpha stays and the other channels keep 1 - shade of their value: at 0.6, #766a60 or (118,
    // 106, 96) becomes about (47, 42, 38).
    return Lerp(color, Color{0, 0, 0, color.a}, shade);
}

/// Behind golden titles, and below.
constexpr float kOfEdges = 0.2f;

/// Of what can't be used.
ColorsByDirection Shaded(const ColorsByDirection& colors) {
    std::vector<UIColor> shaded;
    constexpr int kDirections = 8;
    // Samples the set at 0, 45 and so on up to 315 degrees, however many colours it was made from.
    // The new list is in order of rising angle, and ColorsByDirection has to read it that way, or
    // the light would seem to come from another side.
    for (int i = 0; i < kDirections; ++i)
        shaded.push_back(Shaded(colors.GetColorByDirectionAngle(static_cast<float>(i) * 360 / kDirections)));
    return ColorsByDirection(std::move(shaded));
}

// Replaces the base class's sizes, which are shares of the average screen size, with shares of the
// shortest side. At 1080 pixels the bevels are 5.4 and 2.16 wide and the corner radii 13.5 and
// 6.48. The screen is read once, so a later change of its size doesn't reach a material that
// exists already.
void SetPixelSizes(UIMaterial& material) {
    const float screen = static_cast<float>(UIManager::ScreenShortestSize());
    material.m_defaultBevelWidth = screen * 0.005f;
    material.m_smallBevelWidth = screen * 0.002f;
    material.m_roundedRectRadiusDefault = screen * 0.0125f;
    material.m_roundedRectRadiusSmall = screen * 0.006f;
}

}  // namespace

UIMaterialStone::UIMaterialStone() {
    m_textureMaterial = Engine::Resources::Load<Engine::Material>("UI/SpecialMaterials/StoneMaterial");
    const FontColors gold{"#ffe0a0", "#2a1f17"}, plainGold{"#ffe0a0"}, cream{"#fdf0cf"};
    m_headerFontColors = gold;
    m_bodyFontColors = cream;
    m_linkFontColors = {"#8fd4f0"};
    m_tabsMainActiveFontColors = m_tabsMainInactiveFontColors = plainGold;

    // These are tones before shading. The handlers darken the body by 0.6 and headers and footers
    // by 0.2, so what shows is darker than what stands here.
    m_popupBodyColor = "#766a60";
    m_popupHeaderColor = "#71675c";
    m_popupTabbedHeaderColor = "#574e45";
    m_popupFooterColor = "#71675c";
    m_popupBevelColors = {"#8a7862", "#c2aa87", "#a08b70", "#4a3e33",
                          "#4a3e33", "#33291f", "#33291f", "#33291f"};
    m_popupCloseButtonColor = "#1f1711BB";

    m_buttonFontColors = gold;
    m_buttonBody = "#625649";
    m_buttonBevelColors = {"#87745d", "#b59d7b", "#97836a", "#4d4135",
                           "#30261d", "#30261d", "#30261d", "#3a2f25"};
    // Kept unshaded as well; the disabled buttons and tabs pass both through Shaded when they
    // draw.
    m_buttonDisabledBody = "5c5c5c";
    m_buttonDisabledBevelColors = {"797979", "878787", "6d6d6d", "414141",
                                   "313131", "262626", "262626", "262626"};
    m_buttonHighlightBody = "#00D848";
    m_buttonHighlightBevelColors = {"#2ABB49", "#CAF186", "#62CC5D", "#008A2A",
                                    "#008529", "#008529", "#008529", "#009631"};

    m_tabsHeaderActiveFontColors = gold;
    m_tabsHeaderInactiveFontColors = {"#cdb892", "#2a231d"};
    m_tabsHeaderContentGradientCenter = "#6b5d50";
    m_tabsHeaderContentGradientTop = "#3d332b";
    m_tabsHeaderContentGradientBottom = "#5a4e43";
    m_tabsHeaderContainerBevelColors = {"#8a7862", "#c2aa87", "#a08b70", "#564a3e",
                                        "#4a3e33", "#33291f", "#33291f", "#33291f"};
    m_tabsHeaderActiveBody = "#6e6256";
    m_tabsHeaderActiveBevelColors = {"#8a7862", "#c2aa87", "#a08b70", "#564a3e",
                                     "#43382e", "#33291f", "#33291f", "#33291f"};
    m_tabsHeaderInactiveBody = "#483f37";
    m_tabsHeaderInactiveBevelColors = {"#5d5042", "#8f7c63", "#6f604f", "#3d332a",
                                       "#2b231c", "#6e6256", "#6e6256", "#6e6256"};
    SetPixelSizes(*this);
}

// The texture rectangle is worked out anew for each call, from the component as it lies then. The
// depth moves only the fill; callers that pass -1 have to stroke below that, as at -1.1, to keep
// the bevel in front.
UILook UIMaterialStone::StoneOn(UIComponent* _c, float _depth) const {
    return {.depth = _depth, .material = m_textureMaterial, .uv = TextureOn(_c)};
}

// --- Buttons and tabs

void UIMaterialStone::DrawButton(UIComponent* _c, UIColor _body, const ColorsByDirection& _bevels) {
    // Fill and stroke share one outline, so the bevel follows the cut corners exactly.
    UIPainter painter(_c);
    const Points outline = painter.CutRect(m_roundedRectRadiusSmall);
    painter.Fill(outline, _body, StoneOn(_c));
    painter.Stroke(outline, _bevels, m_defaultBevelWidth, {.depth = -0.1f});
}

void UIMaterialStone::ButtonDrawHandler(UIComponent* _c) {
    DrawButton(_c, m_buttonBody, m_buttonBevelColors);
}
void UIMaterialStone::ButtonDisabledDrawHandler(UIComponent* _c) {
    DrawButton(_c, Shaded(m_buttonDisabledBody), Shaded(m_buttonDisabledBevelColors));
}
void UIMaterialStone::ButtonHighlighDrawHandler(UIComponent* _c) {
    DrawButton(_c, m_buttonHighlightBody, m_buttonHighlightBevelColors);
}

// The same steps as DrawButton, but with a flat lower side and the larger radius, so that a tab
// can stand on what lies below it.
void UIMaterialStone::DrawSubTab(UIComponent* _c, UIColor _body, const ColorsByDirection& _bevels) {
    UIPainter painter(_c);
    const Points outline = painter.FlatBottomRect(m_roundedRectRadiusDefault);
    painter.Fill(outline, _body, StoneOn(_c));
    painter.Stroke(outline, _bevels, m_defaultBevelWidth, {.depth = -0.1f});
}

void UIMaterialStone::SubTabButtonActiveDrawHandler(UIComponent* _c) {
    DrawSubTab(_c, m_tabsHeaderActiveBody, m_tabsHeaderActiveBevelColors);
}
void UIMaterialStone::SubTabButtonDrawHandler(UIComponent* _c) {
    DrawSubTab(_c, m_tabsHeaderInactiveBody, m_tabsHeaderInactiveBevelColors);
}
void UIMaterialStone::SubTabButtonDisabledDrawHandler(UIComponent* _c) {
    DrawSubTab(_c, Shaded(m_buttonDisabledBody), Shaded(m_buttonDisabledBevelColors));
}

// --- Headers and footers

UIColor UIMaterialStone::HeaderColor(UIComponent* _c) const {
    // The cast gives null for a component that isn't an IHeader, and for null itself; both get the
    // plain header colour, as does a header without tabs.
    auto* header = dynamic_cast<Corbeline::IHeader*>(_c);
    return header && header->Tabs() ? m_popupTabbedHeaderColor : m_popupHeaderColor;
}

// The stone lies at -1, in front of popup content at 0. HeaderDrawHandler leaves the outline open
// at the bottom, while ContainerPopupDrawHandler closes it.
void UIMaterialStone::DrawHeader(UIComponent* _c, bool _closed) {
    UIPainter painter(_c);
    const Points outline = painter.FlatBottomRect(m_roundedRectRadiusDefault, _closed);
    painter.Fill(outline, Shaded(HeaderColor(_c), kOfEdges), StoneOn(_c, -1));
    painter.Stroke(outline, m_popupBevelColors, m_defaultBevelWidth, {.depth = -1.1f});
}

void UIMaterialStone::DrawClosedHeader(UIComponent* _c) {
    UIPainter painter(_c);
    const Points outline = painter.FlatBottomRect(m_roundedRectRadiusDefault);
    painter.Fill(outline, Shaded(HeaderColor(_c), kOfEdges), StoneOn(_c, -1));
    // The outline is open here, and its first and last points are the ends of the lower edge. The
    // line between them is drawn outside, and the bevel at -1.2 covers it where the two meet.
    painter.Stroke({outline.front(), outline.back()}, "33291f", {m_defaultBevelWidth, Position::Outside},
                   {.depth = -1.1f});
    painter.Stroke(outline, m_popupBevelColors, m_defaultBevelWidth, {.depth = -1.2f});
}

void UIMaterialStone::DrawHeaderOnlyBevel(UIComponent* _c) {
    UIPainter painter(_c);
    painter.Stroke(painter.FlatBottomRect(m_roundedRectRadiusDefault), m_popupBevelColors,
                   m_defaultBevelWidth, {.depth = -1.1f});
}

// Has the plain header colour even if there are tabs, and its stone stays at depth 0.
void UIMaterialStone::DrawChinaShopHeader(UIComponent* _c) {
    UIPainter painter(_c);
    const Points outline = painter.CutRect(m_roundedRectRadiusDefault);
    painter.Fill(outline, Shaded(m_popupHeaderColor, kOfEdges), StoneOn(_c));
    painter.Stroke(outline, m_popupBevelColors, m_defaultBevelWidth, {.depth = -1.1f});
}

void UIMaterialStone::DrawFooter(UIComponent* _c) {
    const float x = _c->m_actualWidth / 2, y = _c->m_actualHeight / 2;
    UIPainter painter(_c);
    const Points outline = painter.FlatTopRect(m_roundedRectRadiusDefault);
    painter.Fill(outline, Shaded(m_popupFooterColor, kOfEdges), StoneOn(_c, -1));
    painter.Stroke(outline, m_popupBevelColors, m_defaultBevelWidth, {.depth = -1.1f});
    // A component that isn't a UIFooter fails the cast and gets the upper line too. A UIFooter
    // needs its m_buttonList by the time it is drawn.
    const auto* footer = dynamic_cast<const Corbeline::UIFooter*>(_c);
    if (footer && !footer->m_buttonList->m_childs.empty()) return;  // buttons would stand on its upper line
    painter.Stroke({{-x, y}, {x - m_defaultBevelWidth, y}}, m_popupBevelColors.GetColorByDirectionAngle(0),
                   m_defaultBevelWidth, {.depth = -1.2f});
}

// --- Popups

void UIMaterialStone::ContainerPopupDrawHandler(UIComponent* _c) {
    // Must come before the drawing, since it takes away the looks the parts had of their own.
    // Title and footer may each be null. The header is closed whether or not the popup scrolls.
    const PopupParts parts = TakeOverPopup(_c);
    if (parts.title) DrawHeader(parts.title, true);
    if (parts.footer) DrawFooter(parts.footer);
}

void UIMaterialStone::ContainerPopupBevelDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    painter.Stroke(painter.CutRect(m_roundedRectRadiusDefault), m_popupBevelColors, m_defaultBevelWidth,
                   {.depth = -1.1f});
}

void UIMaterialStone::PopupContentDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    painter.Fill(painter.Rect(), Shaded(m_popupBodyColor), StoneOn(_c));
    // Only the sides get bevels, over the full height; header and footer bring their own edges.
    DrawSideBevels(_c, m_popupBevelColors, m_defaultBevelWidth, 1);
}

void UIMaterialStone::PopupScrollableContentDrawHandler(UIComponent* _c) {
    constexpr float kOfLists = 0.3f;  // dark figures stand out from it
    // Each gradient takes 0.35 of the height, which leaves 0.3 plain: 350, 300 and 350 pixels of
    // 1000. It comes before the bevels because only the bevel helpers leave in place what is
    // already drawn.
    DrawVerticalGradient(_c, Shaded(m_tabsHeaderContentGradientTop, kOfLists),
                         Shaded(m_tabsHeaderContentGradientCenter, kOfLists),
                         Shaded(m_tabsHeaderContentGradientBottom, kOfLists), 0.35f * _c->m_actualHeight);
    DrawSideBevels(_c, m_popupBevelColors, m_defaultBevelWidth, 1);
}

void UIMaterialStone::PopupCloseButtonDrawHandler(UIComponent* _c) {
    DrawExitIcon(_c, m_popupCloseButtonColor, "#b09a7e", "#f3e3c4");
}

// --- What lies behind and below tabs

void UIMaterialStone::SubTabsContainerBevelsDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    // At -0.5 the edge lies in front of content at 0 and behind headers at -1.
    painter.Stroke(painter.FlatTopRect(m_roundedRectRadiusDefault), m_tabsHeaderContainerBevelColors,
                   m_defaultBevelWidth, {.depth = -0.5f});
}

void UIMaterialStone::SubTabsDividerDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    // Has the body colour and stone of the active tab, so that the two look like one piece.
    painter.Fill(painter.Rect(), m_tabsHeaderActiveBody, StoneOn(_c));
    // An open outline: the side towards the tabs gets no bevel, which would cut the active tab
    // off.
    const Points withoutTop = DebugDraw::GetRect(_c->m_actualWidth, _c->m_actualHeight, Vector2(0), false, 1);
    painter.Stroke(withoutTop, m_tabsHeaderActiveBevelColors, m_defaultBevelWidth, {.depth = -0.1f});
}

void UIMaterialStone::SubTabsFooterDrawHandler(UIComponent* _c) {
    // The upper line stops one bevel width short of either side: with a width of 400 and a bevel
    // of 5 it runs from -195 to 195.
    const float x = _c->m_actualWidth / 2 - m_defaultBevelWidth, y = _c->m_actualHeight / 2;
    UIPainter painter(_c);
    painter.Fill(painter.FlatTopRect(m_roundedRectRadiusDefault), Shaded(m_popupFooterColor, kOfEdges),
                 StoneOn(_c));
    painter.Stroke({{-x, y}, {x, y}}, m_tabsHeaderContainerBevelColors, m_defaultBevelWidth,
                   {.depth = -0.1f});
}

void UIMaterialStone::SubTabsContentDrawHandler(UIComponent* _c) {
    const UIColor center = Shaded(m_tabsHeaderContentGradientCenter),
                  edge = Shaded(m_tabsHeaderContentGradientTop);
    const float width = _c->m_actualWidth, height = _c->m_actualHeight / 2;
    UIPainter painter(_c);
    // VerticalGradient takes the lower colour first. With an actual height of 200, both halves are
    // 100 high and centred at 50 and -50, so they meet at 0 in the centre colour and darken
    // outwards. The top colour serves for both ends.
    painter.Fill(DebugDraw::GetRect(width, height, {0, height / 2}), VerticalGradient{center, edge});
    painter.Fill(DebugDraw::GetRect(width, height, {0, -height / 2}), VerticalGradient{edge, center});
}

// --- Milk glass

UIMaterialMilkGlass::UIMaterialMilkGlass() {
    // Sets only what ButtonDrawHandler reads, along with the pixel sizes; the other colours keep
    // their defaults from UIMaterial.
    m_buttonFontColors = {"#3f3e3a"};
    m_buttonBody = "#cccac1";
    m_buttonBevelColors = {"#d6d2c8", "#d6d2c8", "#d6d2c8", "#d6d2c8",
                           "#d6d2c8", "#9d9a91", "#9d9a91", "#9d9a91"};
    SetPixelSizes(*this);
}

void UIMaterialMilkGlass::ButtonDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    const Points outline = painter.CutRect(m_roundedRectRadiusSmall);
    painter.Fill(outline, m_buttonBody);
    painter.Stroke(outline, m_buttonBevelColors, m_defaultBevelWidth, {.depth = -0.1f});
}
