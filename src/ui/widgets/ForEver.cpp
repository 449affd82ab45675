#include "ui/widgets/ForEver.h"

#include <cmath>

#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"

void SwingForEver(TweenC* change, std::optional<TweenStyle> back) {
    TweenS::SetAdditionalTweenProperties(change, -1, true, back.value_or(change->currentTweenStyle));
}

void SpinForEver(const UIComponent* c, float seconds, float from) {
    TweenC* turn =
        TweenS::AddTransformTween(c->m_TC, TweenedProperty::Rotation, TweenStyle::Linear, {0, 0, from},
                                  {0, 0, from + std::copysign(360.0f, seconds)}, std::abs(seconds), 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
}
