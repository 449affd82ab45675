#include "ui/widgets/ThreePieceHorizontalSprite.h"

namespace Brindlemark {

using enum RelativeTo;

void ThreePieceHorizontalSprite::Construct(UIComponent* parent, const StripPictures& pictures) {
    UIFixedWidthHList::Construct(parent, 0, "Horizontal arranger");
    m_leftSprite = New<UISprite>(this, static_cast<Frame*>(nullptr));
    m_middleSprite = Add<UISprite>(this, {.width = 1 * Siblings}, static_cast<Frame*>(nullptr));
    m_rightSprite = New<UISprite>(this, static_cast<Frame*>(nullptr));
    SetPictures(pictures);
}

void ThreePieceHorizontalSprite::SetPictures(const StripPictures& pictures) {
    const bool areAlike = pictures.left == pictures.right;
    for (const DrawnEnd end : {DrawnEnd::Left, DrawnEnd::Right}) {
        const bool isLeft = end == DrawnEnd::Left;
        UISprite* piece = isLeft ? m_leftSprite : m_rightSprite;
        const std::string& name = isLeft ? pictures.left : pictures.right;
        Frame* frame = name.empty() ? nullptr : SpriteS::GetFrame(name);
        piece->SetFrame(frame);
        piece->SetWidth(0, OwnHeight);
        if (!frame) continue;
        // Without the column where the pieces meet, so that nothing shines in.
        const DrawnEnd drawn = areAlike ? pictures.drawnEnd : end;
        if (drawn == DrawnEnd::Right) frame->x += 1;
        frame->width -= 1;
        frame->flipX = end != drawn;
        piece->SetWidth(frame->width / frame->height, OwnHeight);
    }
    Frame* frame = SpriteS::GetFrame(pictures.middle);
    if (frame) {
        frame->x += 1;
        frame->width -= 2;
    }
    m_middleSprite->SetFrame(frame);
}

}  // namespace Brindlemark
