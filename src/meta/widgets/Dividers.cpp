#include "meta/widgets/Dividers.h"

#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

void UICategoryDivider::Construct(UIComponent* parent, const std::string& sideFrameName,
                                  const std::string& middleFrameName) {
    ThreePieceHorizontalSprite::Construct(parent, {middleFrameName, sideFrameName, sideFrameName});
    SetHeight(0.045f, ScreenHeight);
}

void UIBarDivider::Construct(UIComponent* parent, const std::string& sideFrameName,
                             const std::string& middleFrameName) {
    UICanvas::Construct(parent);
    Place({.height = 0.015 * ScreenHeight,
           .align = {.y = 1},
           .offset = {0, 0.5, OwnHeight},
           .ignoreParentMargins = true});
    New<UISprite>(this, SpriteS::GetFrame(middleFrameName));
    for (const float side : {0.0f, 1.0f}) {
        Frame* frame = SpriteS::GetFrame(sideFrameName);
        if (frame) frame->flipX = side == 1;
        Add<UISprite>(this, {.width = 0.55 * OwnHeight, .height = 2.65 * ParentHeight, .align = {.x = side}},
                      frame);
    }
}

void UITooltipDivider::Construct(UIComponent* parent, const std::string& text, const char* color) {
    UICanvas::Construct(parent);
    Place({.width = 1 * ParentWidth, .height = 0.1 * OwnWidth, .depth = -2});
    Add<Corbeline::UICTextFitted>(this, {.width = 0.56 * ParentWidth, .height = 0.85 * ParentHeight}, text,
                                  BMUIConfig::GetCustomFontDataWithOutlineAndShadow(color, -0.06f));
    for (const float side : {0.0f, 1.0f}) {
        Frame* frame = SpriteS::GetFrame("tooltip_header_divider");
        frame->flipX = side == 1;
        Add<Corbeline::UICSpriteFitted>(
            this, {.width = 0.19 * ParentWidth, .height = 0.3 * ParentHeight, .align = {.x = side}}, frame);
    }
}

}  // namespace Brindlemark
