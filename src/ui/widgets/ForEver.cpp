#include "ui/widgets/ForEver.h"

#include <cmath>

#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/core/UIComponent.h"

void SwingForEver(TweenC* change, std::optional<TweenStyle> back) {
    TweenS::SetAdditionalTweenProperties(change, -1, true, back.value_or(change->currentTweenStyle));
}

void SpinForEver(const UIComponent* c, float seconds) {
    TweenC* turn =
        TweenS::AddTransformTween(c->m_TC, TweenedProperty::Rotation, TweenStyle::Linear, Vector3(0),
                                  {0, 0, std::copysign(360.0f, seconds)}, std::abs(seconds), 0, false);
    TweenS::SetAdditionalTweenProperties(turn, -1, false, TweenStyle::Linear);
}
