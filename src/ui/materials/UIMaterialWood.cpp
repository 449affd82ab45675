/*
 * Draws panels, tabs and buttons as wooden boards. The constructor sets the palette, and most
 * handlers choose an outline and colours and pass them to DrawPlate, which fills the shape and
 * strokes its edge with the same piece of texture. GrainOf picks that piece, so that small parts
 * stay within one board. Popups go through TakeOverPopup first, and whether they scroll decides if
 * header and footer are closed. Tabs of the main navigation also look at their neighbours in the
 * list to shape their corners.
 */
#include "ui/materials/UIMaterialWood.h"

#include "engine/Resources.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/Blocks.h"

using Brindlemark::UIButtonDrawer;
using Position = GeometryGenerator::Position;

/// What fits on one board is cut from it, so that no gap runs through it.
Rect UIMaterialWood::GrainOf(UIComponent* _c, const WoodGrain& _grain) {
    constexpr float kBoard = 0.25f;  // of the texture
    Rect uv = TextureOn(_c, _grain.uvScale, _grain.updateUVPosition);
    // Taller pieces can't fit on one board and keep their place, so the wood still runs on from
    // panel to panel. A height of exactly 0.25 fills a board.
    if (uv.height > kBoard) return uv;
    // Takes the board under the middle of the piece and centres the piece on it. With y = 0.18 and
    // height 0.1 the middle is 0.23, on board 0; y becomes 0.125 - 0.05 = 0.075, and the piece
    // ends at 0.175 instead of crossing the gap at 0.25. Rounding down also finds the right board
    // for negative y.
    const float board = std::floor((uv.y + uv.height / 2) / kBoard);
    uv.y = (board + 0.5f) * kBoard - uv.height / 2;
    return uv;
}

UIMaterialWood::UIMaterialWood() {
    m_textureMaterial = Engine::Resources::Load<Engine::Material>("Corbeline/Materials/WoodMaterial");
    // Worked out from m_greenButtonBody as it is now; changing that field later leaves these edges
    // as they are.
    m_greenButtonBevelColors = UIButtonDrawer::CreateColorsByDirection(
        m_greenButtonBody, m_greenButtonBody, UIButtonDrawer::DirectionalLightColor(), 0);

    const FontColors cream{"#ffefd0"};
    m_headerFontColors = {"#ffdb96", "#603b0c"};
    m_bodyFontColors = m_buttonFontColors = cream;
    m_tabsMainActiveFontColors = {"#FEE29E", "#351E10", "#351E10"};
    m_tabsMainInactiveFontColors = m_tabsHeaderActiveFontColors = m_tabsHeaderInactiveFontColors = cream;

    m_popupCloseButtonColor = "#322016AA";
    m_popupBodyColor = "#825326";
    m_popupHeaderColor = "#88592b";
    m_popupFooterColor = "#88592b";
    m_popupBevelColors = {"#6e4630", "#9f8b75", "#a57150", "#a57150",
                          "#6e4630", "#583521", "#583521", "#583521"};

    m_buttonBody = "#825326";
    // Has to follow the popup's bevel colours, which it takes over as they stand at this point.
    m_buttonBevelColors = m_popupBevelColors;
    m_buttonDisabledBody = "222222";
    m_buttonDisabledBevelColors = {"#222222"};
    m_buttonHighlightBody = "#00D848";
    m_buttonHighlightBevelColors = {"#2ABB49", "#CAF186", "#62CC5D", "#008A2A",
                                    "#008529", "#008529", "#008529", "#009631"};

    m_tabsMainActiveBody = "#9e5519";
    m_tabsMainActiveBodyTop = "#a7621c";
    m_tabsMainActiveBodyBot = "#8d4c16";
    m_tabsMainInactiveBody = "#5e432a";
    m_tabsMainInactiveBodyTop = "#634529";
    m_tabsMainInactiveBodyBot = "#523b26";
    m_tabsMainActiveBevelColors = {"#b3742b", "#ba7e35", "#b3742d", "#854614",
                                   "#68340e", "#68340e", "#68340e", "#854614"};
    m_tabsMainInactiveBevelColors = {"#6e4c2d", "#91653a", "#6e4c2d", "#4a3521",
                                     "#382919", "#382919", "#382919", "#4a3521"};
    m_tabsMainDividerColors = {"#6b4927", "#6b4420"};

    // Only the bevels are narrowed; the radii keep the base class's shares. With an average screen
    // size of 1500 the bevels are 6.75 and 4.05 pixels wide and the radii 30 and 15.
    m_defaultBevelWidth = UIManager::ScreenAverageSize() * 0.0045f;
    m_smallBevelWidth = UIManager::ScreenAverageSize() * 0.0027f;
}

// Takes a painter instead of a component, so that a caller can add to the same drawing afterwards.
// One uv serves both steps, which lets the grain run from the face into the edge; solidBevels
// leaves the edge in plain colour. _bevelDepth moves the edge alone, not the body.
void UIMaterialWood::DrawPlate(UIPainter& _painter, const Points& _outline, const UIPaint& _body,
                               const ColorsByDirection& _bevels, float _bevelDepth, const WoodGrain& _grain) {
    Engine::Material* wood = m_textureMaterial;
    const Rect uv = GrainOf(_painter.m_component, _grain);
    _painter.Fill(_outline, _body, {.material = wood, .uv = uv});
    _painter.Stroke(_outline, _bevels, m_defaultBevelWidth,
                    {.depth = _bevelDepth, .material = _grain.solidBevels ? nullptr : wood, .uv = uv});
}

// --- Buttons

void UIMaterialWood::DrawButton(UIComponent* _c, UIColor _bodyColor, const ColorsByDirection& _bevelColors,
                                const WoodGrain& _grain) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.CutRect(m_roundedRectRadiusSmall), _bodyColor, _bevelColors, -0.1f, _grain);
}

void UIMaterialWood::ButtonDrawHandler(UIComponent* _c) {
    DrawButton(_c, m_buttonBody, m_buttonBevelColors, {});
}
void UIMaterialWood::GreenButtonDrawHandler(UIComponent* _c) {
    DrawButton(_c, m_greenButtonBody, m_greenButtonBevelColors, {});
}
void UIMaterialWood::GreyButtonDrawHandler(UIComponent* _c) {
    // These colours come from UIButtonDrawer, so the material's own button fields have no effect
    // on grey buttons.
    const Brindlemark::ButtonColors& grey = UIButtonDrawer::ColorsOf(Brindlemark::ButtonColorScheme::Gray);
    DrawButton(_c, grey.top, grey.edges, {});
}

// --- Tabs

void UIMaterialWood::MainTabButtonActiveDrawHandler(UIComponent* _c) {
    // Serves both states in spite of its name: a component that isn't an ITab, or isn't active,
    // gets the inactive colours.
    const auto* tab = dynamic_cast<Corbeline::ITab*>(_c);
    const bool isActive = tab && tab->m_active;
    VerticalGradient body{m_tabsMainInactiveBodyBot, m_tabsMainInactiveBodyTop};
    const ColorsByDirection* bevels =
        isActive ? &m_tabsMainActiveBevelColors : &m_tabsMainInactiveBevelColors;
    if (isActive) body = {m_tabsMainActiveBodyBot, m_tabsMainActiveBodyTop};
    // Comes last so that it wins over the active state. Equal ends make the gradient a flat
    // colour.
    if (!_c->m_touchable) {
        body = {m_buttonDisabledBody, m_buttonDisabledBody};
        bevels = &m_buttonDisabledBevelColors;
    }

    // The indices below rely on the order of these points: 1 and 2 bound the lower left corner, 3
    // and 4 the upper left one. Other arguments here may shift them.
    Points outline = DebugDraw::GetRoundedRectFlatRightSide(_c->m_actualWidth, _c->m_actualHeight,
                                                            m_roundedRectRadiusSmall, 2);
    // The first and the last one follow the panel's larger corners.
    const float larger = m_roundedRectRadiusDefault / 2.3f;
    const UIComponent* list = _c->m_parent;
    const bool isStacked = list && list->IsVerticalList();
    // The order of the conditions matters: front() and back() are asked only of a parent that is a
    // vertical list. A single tab is both first and last.
    const bool isFirst = isStacked && list->m_childs.front() == _c,
               isLast = isStacked && list->m_childs.back() == _c;
    // Moves the two ends of the corner apart, one down and one to the right. With radii of 30 and
    // 15, larger is 30 / 2.3, about 13, so the cut grows from 15 to about 28 pixels along each
    // side.
    if (isFirst) {
        outline[3].y -= larger;
        outline[4].x += larger;
    }
    if (isLast) {
        outline[1].x += larger;
        outline[2].y += larger;
    }
    UIPainter painter(_c);
    DrawPlate(painter, outline, body, *bevels);
    // Without a neighbour above or below there is no gap to fill.
    if (!isStacked || (isFirst && isLast)) return;
    // Wood lies in the gaps between their corners, or crumbs of the landscape would show there.
    const float left = -_c->m_actualWidth / 2, right = left + m_roundedRectRadiusSmall,
                top = isFirst ? 0 : _c->m_actualHeight / 2, bottom = isLast ? 0 : -_c->m_actualHeight / 2;
    // A strip as wide as the small radius, behind the plate at 0.1. For the first tab it ends at
    // the middle, as it begins there for the last one, so that the panel's outer corners stay
    // open. With a height of 120 the first tab's strip runs from -60 to 0.
    painter.Fill({{left, bottom}, {left, top}, {right, top}, {right, bottom}}, "#382919",
                 {.depth = 0.1f, .material = m_textureMaterial, .uv = GrainOf(_c)});
}

void UIMaterialWood::MainTabButtonDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.Rect(), m_tabsMainInactiveBody, m_tabsMainInactiveBevelColors);
}

void UIMaterialWood::MainTabButtonDisabledDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.Rect(), m_buttonDisabledBody, m_buttonDisabledBevelColors);
}

void UIMaterialWood::MainTabsDividerDrawHandler(UIComponent* _c) {
    // The width comes from the material, not from the component: 0.005 of a shortest side of 1080
    // is 5.4 pixels, and each of the two lines gets 2.7.
    const float width = m_tabsMainSideDividerWidth * static_cast<float>(UIManager::ScreenShortestSize());
    const float left = -_c->m_actualWidth / 2, y = _c->m_actualHeight / 2;
    const UILook wood{.depth = -0.1f, .material = m_textureMaterial, .uv = GrainOf(_c)};
    UIPainter painter(_c);
    painter.Stroke({{left, -y}, {left, y}}, m_tabsMainDividerColors, width / 2, wood);
    // Runs down where the other line runs up, like the opposite sides of an outline, so the two
    // can take different colours from the set.
    painter.Stroke({{left + width, y}, {left + width, -y}}, m_tabsMainDividerColors, width / 2, wood);
}

void UIMaterialWood::SubTabButtonActiveDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    // The body colour is fixed here and the edges are those of the main tabs, so the m_tabsHeader
    // colours don't change this look. The same goes for SubTabButtonDrawHandler.
    DrawPlate(painter, painter.FlatBottomRect(m_roundedRectRadiusDefault), "#80441E",
              m_tabsMainActiveBevelColors, -0.1f, {.solidBevels = true});
}

void UIMaterialWood::SubTabButtonDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.FlatBottomRect(m_roundedRectRadiusDefault), "#482409",
              m_tabsMainInactiveBevelColors, -0.1f, {.solidBevels = true});
}

// --- Popups

void UIMaterialWood::ContainerPopupDrawHandler(UIComponent* _c) {
    const PopupParts parts = TakeOverPopup(_c);
    // A title that draws itself is left alone. Header and footer get their inner edge only if the
    // content scrolls, where it marks the line at which the content is cut off.
    if (parts.title && !parts.titleDrawsItself) DrawHeader(parts.title, parts.isScrollable);
    if (parts.footer) DrawFooter(parts.footer, parts.isScrollable);
}

void UIMaterialWood::DrawHeader(UIComponent* _c, bool _closed) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.FlatBottomRect(m_roundedRectRadiusSmall, _closed), m_popupHeaderColor,
              m_popupBevelColors, -1.1f);
}

void UIMaterialWood::DrawFooter(UIComponent* _c, bool _closed) {
    UIPainter painter(_c);
    DrawPlate(painter, painter.FlatTopRect(m_roundedRectRadiusSmall, _closed), m_popupFooterColor,
              m_popupBevelColors, -1.1f);
}

void UIMaterialWood::DrawBottomSideBewelAndOnlyBewel(UIComponent* _c) {
    const float x = _c->m_actualWidth / 2, y = -_c->m_actualHeight / 2;
    UIPainter painter(_c);
    // Lies outside the component, just below its lower edge, and takes nothing from its area.
    painter.Stroke({{-x, y}, {x, y}}, m_buttonBevelColors.GetColorByDirectionAngle(-90),
                   {m_defaultBevelWidth, Position::Outside},
                   {.depth = -1.1f, .material = m_textureMaterial, .uv = GrainOf(_c)});
}

void UIMaterialWood::PopupContentDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    painter.Fill(painter.Rect(), m_popupBodyColor, {.material = m_textureMaterial, .uv = GrainOf(_c)});
    DrawSideBevels(_c, m_popupBevelColors, m_defaultBevelWidth, 1, m_textureMaterial);
}

void UIMaterialWood::DrawScrollableContent(UIComponent* _c, const ColorsByDirection& _sides) {
    const UIColor middle = "#825326", edge = "#583521";
    // Leaves one bevel width free on either side for the side bevels drawn at the end.
    const float width = _c->m_actualWidth - 2 * m_defaultBevelWidth, height = _c->m_actualHeight / 2;
    Rect uv = GrainOf(_c);
    // The lower half takes the lower part of the wood, and the upper half goes on where it ends: a
    // piece from 0.05 to 0.25 is split at 0.15. Without the shift both halves would show the same
    // grain.
    uv.height /= 2;
    UIPainter painter(_c);
    painter.Fill(DebugDraw::GetRect(width, height, {0, -height / 2}), VerticalGradient{edge, middle},
                 {.material = m_textureMaterial, .uv = uv});
    uv.y += uv.height;
    painter.Fill(DebugDraw::GetRect(width, height, {0, height / 2}), VerticalGradient{middle, edge},
                 {.material = m_textureMaterial, .uv = uv});
    DrawSideBevels(_c, _sides, m_defaultBevelWidth, 1, m_textureMaterial);
}

void UIMaterialWood::PopupScrollableContentDrawHandler(UIComponent* _c) {
    DrawScrollableContent(_c, m_popupBevelColors);
}
// Differs from the handler above only in the colours of the side bevels.
void UIMaterialWood::PopupScrollableContentWithOuterStoneDrawHandler(UIComponent* _c) {
    DrawScrollableContent(_c, m_popupBevelColorsWithStoneSides);
}

void UIMaterialWood::ContentBoxDrawHandler(UIComponent* _c) {
    UIPainter painter(_c);
    painter.Fill(painter.CutRect(m_roundedRectRadiusSmall), "6b3d10");
}

void UIMaterialWood::PopupCloseButtonDrawHandler(UIComponent* _c) {
    // On a button of 60 by 60 pixels the bars are 15 thick and the shadow lies 8.1 below.
    DrawCross(_c, 0.25f, {"#AB6A44", "#CD865A"}, m_popupCloseButtonColor, 0.135f);
}
