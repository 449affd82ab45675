#include "meta/widgets/PictureStrip.h"

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

UIFixedWidthHList* AddPictureStrip(UIComponent* parent, const std::string& name,
                                   Engine::Material* sharedMaterial, UIColor tint) {
    auto* list = New<UIFixedWidthHList>(parent, 0, "Horizontal arranger");
    const auto add = [&](Frame* frame, bool isEnd) {
        // Without its outermost pixels, whose neighbours in the atlas would show.
        frame->x += 1;
        frame->width -= 2;
        const UILength width = isEnd ? frame->width / frame->height * OwnHeight : 1 * Siblings;
        auto* picture = Add<Corbeline::UICSprite>(list, {.width = width}, frame);
        picture->SetSharedMaterial(sharedMaterial);
        picture->SetFilter(tint);
    };
    Frame* left = SpriteS::GetFrame(name + "_end");
    left->flipX = true;
    add(left, true);
    add(SpriteS::GetFrame(name + "_middle"), false);
    add(SpriteS::GetFrame(name + "_end"), true);
    return list;
}

}  // namespace Brindlemark
