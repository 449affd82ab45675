#include "ui/widgets/UIIcons.h"

#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"

using enum RelativeTo;

void UIIconLabel::Construct(UIComponent* parent, Frame* frame, Align align) {
    UICanvas::Construct(parent);
    SetMargins({0.02, ScreenHeight});
    const int sides = static_cast<int>(align);
    const auto place = [sides](int low, int high) { return sides & low ? 0.0f : sides & high ? 1.0f : 0.5f; };
    Add<UIFittedSprite>(this, {.height = 0.618 * ParentHeight, .align = {place(1, 4), place(1024, 256)}},
                        frame);
}

namespace Brindlemark {

void UISelectedMark::ShowSprite(bool _animate) {
    if (IsRetired() || m_selectedMarkSprite) return;
    m_selectedMarkSprite = New<Corbeline::UICSpriteFitted>(this, SpriteS::GetFrame("selected_mark"));
    Update();
    if (!_animate) return;
    TransformS::SetScale(m_selectedMarkSprite->m_TC, {0.01f, 0.01f, 1});
    PlayStartUpAnimation(0);
}

void UISelectedMark::PlayStartUpAnimation(size_t step) {
    constexpr Vector3 kScales[] = {{2.2f, 0.25f, 1}, {1, 2, 1}, {1, 1, 1}};
    if (!m_selectedMarkSprite || step == std::size(kScales)) return;
    TweenC* tween = TweenS::AddTransformTween(m_selectedMarkSprite->m_TC, TweenedProperty::Scale,
                                              TweenStyle::CubicInOut, kScales[step], 0.1f, 0, true);
    TweenS::AddTweenEndEventListener(tween, {this, [this, step] { PlayStartUpAnimation(step + 1); }});
}

void UISelectedMark::HideSprite() {
    if (m_selectedMarkSprite) m_selectedMarkSprite->DestroyNow();
    m_selectedMarkSprite = nullptr;
}

}  // namespace Brindlemark
