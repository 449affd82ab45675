#include "ui/widgets/UITextGround.h"

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

void UITextGround::Construct(UIComponent* parent) {
    UICanvas::Construct(parent);
    for (const bool isRight : {false, true}) {
        Frame* half = SpriteS::GetFrame("shop_no_resource_banner");
        half->width -= 1;  // leaves out what shines in from the picture beside it
        half->flipX = isRight;
        m_halves[isRight] = Add<Corbeline::UICSprite>(
            this, {.width = 0.5 * ParentWidth, .align = {.x = isRight ? 1.0f : 0.0f}}, half);
    }
}

void UITextGround::SetAlpha(float alpha) {
    for (const Handle<UISpriteBase>& half : m_halves)
        half->SetFilter(Color{1, 1, 1, alpha});
}

}  // namespace Brindlemark
