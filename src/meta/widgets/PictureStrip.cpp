#include "meta/widgets/PictureStrip.h"

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

UIFixedWidthHList* AddPictureStrip(UIComponent* parent, const std::string& name, DrawnEnd drawnEnd,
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
    const auto addEnd = [&](DrawnEnd end) {
        Frame* frame = SpriteS::GetFrame(name + "_end");
        frame->flipX = end != drawnEnd;
        add(frame, true);
    };
    addEnd(DrawnEnd::Left);
    add(SpriteS::GetFrame(name + "_middle"), false);
    addEnd(DrawnEnd::Right);
    return list;
}

}  // namespace Brindlemark
