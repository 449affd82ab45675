#include "meta/progression/PathDoor.h"

#include "content/I18n.h"
#include "content/ResourceManager.h"
#include "content/SoundManager.h"
#include "meta/widgets/PictureLooks.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"

namespace Brindlemark {

using enum RelativeTo;
using namespace Corbeline;

void UIPathDoor::Construct(UIComponent* parent, const Look& look, Delegate<void()> open) {
    UICanvas::Construct(parent, false, look.label);
    if (!look.isOpen) open = Delegate<void()>(this, [] { SoundManager::PlayUISound("/UIError2"); });
    auto* button = Add<UICButton>(
        this, {.width = 0.7 * ParentWidth, .height = 0.75 * OwnWidth, .depth = -300}, std::move(open));
    button->SetMargins(0);
    button->SetDrawHandler(
        {button, [leadsRight = look.leadsRight](UIComponent* c) { DrawArrow(c, leadsRight); }});
    // The arrow's tip is no place for them.
    const double aside = look.leadsRight ? -0.08 : 0.08;
    auto* icon = Add<UICSpriteFitted>(
        button,
        {.height = 0.62 * ParentHeight, .align = {.y = 0.9}, .offset = {aside, 0, ParentWidth}, .depth = -2},
        SpriteS::GetFrame(look.icon));
    if (!look.isOpen) ShowAs(icon, PictureLook::Grey);
    auto* label = Add<UICTextFitted>(button,
                                     {.width = 0.72 * ParentWidth,
                                      .height = 0.26 * ParentHeight,
                                      .align = {.y = 0.06},
                                      .offset = {aside, 0, ParentWidth},
                                      .depth = -3},
                                     I18n::Translate(look.label),
                                     BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
    if (!look.isOpen) label->SetFontColors(UIConfig::StoneMaterial()->m_disabledFontColors);
}

void UIPathDoor::DrawArrow(UIComponent* c, bool leadsRight) {
    static const ColorsByDirection kBevels{"6E4630", "9F8B75", "A57150", "A57150",
                                           "6E4630", "583521", "583521", "583521"};
    const UIColor wood = "825326";
    const float x = (leadsRight ? 0.5f : -0.5f) * c->GetActualWidth(), y = c->GetActualHeight() / 2;
    Points outline{{-0.875f * x, -y}, {-x, -0.825f * y}, {-x, 0.825f * y}, {-0.875f * x, y}, {0.4f * x, y},
                   {x, 0.08f * y},    {x, -0.08f * y},   {0.4f * x, -y},   {-0.875f * x, -y}};
    if (!leadsRight) std::ranges::reverse(outline);  // clockwise again
    const UILook grain{.material = ResourceManager::GetMaterial(RESOURCE_CORBELINE::WoodMaterial_Material),
                       .uv = Rect{0.15f, 0, 0.6f, 0.6f * y / std::abs(x)}};
    UIPainter painter(c);
    painter.Fill(outline, "00000033", {.depth = 0.1f, .offset = {0, -0.15f * y}});
    painter.Fill(outline, VerticalGradient{wood, Lerp(wood, kWhite, 0.125f)}, grain);
    UILook bevel = grain;
    bevel.depth = -0.1f;
    painter.Stroke(outline, kBevels, 0.00575f * UIManager::ScreenAverageSize(), bevel);
}

}  // namespace Brindlemark
