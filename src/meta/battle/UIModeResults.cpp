#include "meta/battle/UIModeResults.h"

#include <algorithm>

#include "framework/Entity.h"
#include "framework/TimerS.h"
#include "framework/TweenS.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

using enum RelativeTo;

void UIModeResults::ContinueFlow() {
    if (!m_isFinished) return FinishStage();
    if (const auto end = std::exchange(m_endListener, nullptr)) end();
}

void UIModeResults::AddToStage(TweenC* tween) {
    m_stage.emplace_back(tween);
}

void UIModeResults::SilenceStage() {
    for (const Handle<TweenC>& tween : m_stage)
        if (tween) tween->tweenStartEvent.Clear();
}

bool UIModeResults::IsStageRunning() const {
    return std::ranges::any_of(m_stage, [](const Handle<TweenC>& tween) { return tween; });
}

void UIModeResults::FinishStage() {
    for (const Handle<TweenC>& tween : std::exchange(m_stage, {}))
        if (tween) TweenS::SetTweenToEnd(tween);
}

void UIModeResults::EndSoon() {
    constexpr double kPause = 2;
    SetFinished();
    TimerS::CallLater(m_entity, "end", kPause, {this, &UIModeResults::ContinueFlow});
}

void HangAtSides(UIComponent* band, const char* picture, float width, Vector2 rooms) {
    for (const bool isRight : {false, true})
        Add<Corbeline::UICSpriteFitted>(Add<UICanvas>(band, {.width = (isRight ? rooms.y : rooms.x) * World,
                                                             .align = {.x = isRight ? 1.0f : 0.0f},
                                                             .depth = -1}),
                                        {.width = width * World, .height = 0.92 * ParentHeight},
                                        SpriteS::GetFrame(picture));
}

}  // namespace Brindlemark
