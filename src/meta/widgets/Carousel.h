#pragma once

#include "ui/widgets/ScrollableCanvas.h"

class UIHorizontalList;

namespace Brindlemark {

/// Things side by side, of which the one in the middle is the largest:
///
///     m_row = New<UICarousel>(this, UICarousel::Form{.count = 3, .width = 0.5});
///     for (const Offer& offer : offers) New<UIOfferCard>(m_row->AddPlace(), offer);
class UICarousel final : public UIScrollableSnappingCanvas {
  public:
    TYPE_NAME(UICarousel)
    struct Form {
        int count = 0;
        // In widths of the screen.
        double window = 1;  ///< what is seen of the row
        double width = 0.5, gap = 0;
        float smallest = 0.72f;  ///< how large things are that leave the window
    };
    void Construct(UIComponent* parent, const Form& form);
    /// The next one, from left to right. What stands on it grows and shrinks.
    UIComponent* AddPlace();
    /// How much of its size a thing has gained by being near to the middle, from 0 to 1.
    float Nearness(int index) const;
    void Step() override;
    void TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                      const std::vector<Ref<QLTouch>>& touches) override;

  private:
    struct Place {
        Handle<UIComponent> holder;
        float size = 0;
    };
    Form m_form;
    Handle<UIHorizontalList> m_row;
    std::vector<Place> m_places;
};

}  // namespace Brindlemark
