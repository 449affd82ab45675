#include "meta/widgets/Carousel.h"

#include <algorithm>
#include <cmath>

#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/widgets/Lists.h"

namespace Brindlemark {

using enum RelativeTo;

void UICarousel::Construct(UIComponent* parent, const Form& form) {
    UIScrollableSnappingCanvas::Construct(parent, "Carousel", form.count);
    if (form.count < 2) m_maxScrollInertialX = 0;
    m_form = form;
    // The first and the last one can be in the middle, too.
    m_row = Add<UIHorizontalList>(this, {.margins = {(form.window - form.width) / 2, 0, ScreenWidth}});
    static_cast<UIList&>(*m_row).SetSpacing(static_cast<float>(form.gap), ScreenWidth);
}

UIComponent* UICarousel::AddPlace() {
    auto* slot =
        Add<UICanvas>(m_row.Get(), {.width = m_form.width * ScreenWidth, .height = 1 * ScreenHeight});
    UIComponent* holder = New<UICanvas>(slot);
    m_places.push_back({holder});
    return holder;
}

float UICarousel::Nearness(int index) const {
    const float size = m_places[static_cast<size_t>(index)].size;
    return std::clamp((size - m_form.smallest) / (1 - m_form.smallest), 0.0f, 1.0f);
}

/// The next thing is nearer than a whole page, so a short swipe brings it.
void UICarousel::TouchHandler(TouchAreaC* touchArea, TouchAreaPhase phase, bool isSecondary,
                              const TouchList& touches) {
    constexpr float kSwipe = 0.05f;
    UIScrollableSnappingCanvas::TouchHandler(touchArea, phase, isSecondary, touches);
    const auto width = static_cast<float>(UIManager::ScreenWidth);
    const bool isLifted = phase == TouchAreaPhase::ReleaseIn || phase == TouchAreaPhase::ReleaseOut;
    if (isLifted && std::abs(m_drag.x) > kSwipe * width) m_drag.x = std::copysign(width, m_drag.x);
}

void UICarousel::Step() {
    constexpr float kApproach = 0.175f, kNearEnough = 0.001f;
    UIScrollableSnappingCanvas::Step();
    const auto step = static_cast<float>((m_form.width + m_form.gap) / m_form.window * 2);
    const float middle = ScrollPosition().x * static_cast<float>(m_places.size() - 1);
    for (size_t i = 0; i < m_places.size(); ++i) {
        Place& place = m_places[i];
        const float distance = std::min(std::abs(static_cast<float>(i) - middle) * step, 1.0f);
        const float wanted = std::lerp(1.0f, m_form.smallest, distance);
        if (std::abs(place.size - wanted) < kNearEnough) continue;
        place.size = place.size == 0 ? wanted : std::lerp(place.size, wanted, kApproach);
        TransformS::SetScale(place.holder->m_TC, place.size);
    }
}

}  // namespace Brindlemark
