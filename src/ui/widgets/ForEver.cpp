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

void StrikeForEver(UIComponent* c, Vector2 way) {
    constexpr float kPause = 0.1f;
    const auto comeBack = [c, way] {
        c->Slide({.seconds = 1.1f,
                  .after = kPause,
                  .style = TweenStyle::QuadInOut,
                  .then = {c, [c, way] { StrikeForEver(c, way); }}});
    };
    c->Slide({.to = way,
              .seconds = 0.55f,
              .after = kPause,
              .style = TweenStyle::ElasticOut,
              .then = {c, comeBack}});
}
