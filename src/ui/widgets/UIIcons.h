#pragma once

#include "ui/widgets/FrameworkComponents.h"

/// A picture in a box, smaller than that, at one of its sides, its corners or the middle.
class UIIconLabel final : public UICanvas {
  public:
    TYPE_NAME(UIIconLabel)
    void Construct(UIComponent* parent, Frame* frame, Align align = Align::Center);
};

namespace Brindlemark {

/// Marks what is selected. The mark pops up: wide, then high, then as it is.
class UISelectedMark final : public UICanvas {
  public:
    TYPE_NAME(UISelectedMark)
    void Construct(UIComponent* _parent) { UICanvas::Construct(_parent); }
    void ShowSprite(bool _animate = true);
    void HideSprite();

    Handle<Corbeline::UICSpriteFitted> m_selectedMarkSprite;

  private:
    void PlayStartUpAnimation(size_t step);
};

}  // namespace Brindlemark
