#include "meta/raids/RaidTimer.h"

#include "common/State.h"
#include "content/I18n.h"
#include "framework/ServerTime.h"
#include "framework/SpriteS.h"
#include "meta/raids/RaidLooks.h"
#include "meta/widgets/Timers.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"
#include "ui/widgets/UITextGround.h"

namespace Brindlemark {

using Corbeline::UICBundledFittedTexture, Corbeline::UICTextFitted;
using enum RelativeTo;

void UIRaidTimer::Construct(UIComponent* parent, const RaidKind& kind, const DateTime& end,
                            const char* timesUp) {
    UICanvas::Construct(parent, false, "Raid timer");
    m_kind = &kind;
    m_timesUp = timesUp ? timesUp : kind.looks.timesUp;
    auto* strip = Add<UICanvas>(this, {.height = 0.57 * ParentHeight, .align = {.y = 0}});
    if (kind.mode == GameMode::GRB)
        Add<UICBundledFittedTexture>(
            strip,
            {.width = 1.8 * ParentWidth, .height = 3.5 * ParentHeight, .align = {.y = 0.35}, .depth = 12},
            "GRB_HealthBannerDetail");
    Frame* half = SpriteS::GetFrame(kind.Picture("raid_timer_background"));
    half->width /= 2;
    New<UISlicedAndMirroredFrame>(strip, half, 1.0f,
                                  FrameSlices{.side = 0.45f, .top = 0.45f, .bottom = 0.45f});
    m_content =
        Add<UICanvas>(strip, {.width = 0.72 * ParentWidth, .height = 0.86 * ParentHeight, .depth = -3});
    SetEndTime(end);
}

void UIRaidTimer::SetEndTime(const DateTime& end) {
    m_end = end;
    m_content->DestroyChildren();
    if (TimeLeft() < 1) return ShowThatTimeIsUp();
    if (!m_caption) {
        m_caption = Add<UITextGround>(
            this,
            {.width = 1.2 * ParentWidth, .height = 0.43 * ParentHeight, .align = {.y = 1}, .depth = -2});
        Add<UICTextFitted>(m_caption.Get(), {.width = 0.83 * ParentWidth, .depth = -1},
                           I18n::Translate(m_kind->looks.endsIn), RaidFont());
    }
    m_clock = Add<UIAnimatedClock>(m_content.Get(), {.width = 1 * OwnHeight, .align = {.x = 0}, .depth = -1});
    auto* besideClock = Add<UICanvas>(m_content.Get(), {.margins = {1.1, 0, 0, 0, OwnHeight}, .depth = -1});
    auto* time = New<UICTimerText>(besideClock, TimeLeft(), RaidFont());
    const auto finished = [this] {
        ShowThatTimeIsUp();
        m_content->Update();
        if (State* state = GetState()) state->CallAction(TIMES_UP);
    };
    time->SetTimerDelegates({this, &UIRaidTimer::TimeLeft}, {this, finished});
}

void UIRaidTimer::ShowThatTimeIsUp() {
    if (m_caption) m_caption->DestroyNow();
    m_content->DestroyChildren();
    New<UICTextFitted>(m_content, I18n::Translate(m_timesUp), RaidFont());
}

int UIRaidTimer::TimeLeft() const {
    return m_frozenAt ? *m_frozenAt : TruncToInt32((m_end - Corbeline::ServerTime::UtcNow()).TotalSeconds());
}

void UIRaidTimer::Freeze() {
    m_frozenAt = TimeLeft();
    if (m_clock) m_clock->StopClock();
}

}  // namespace Brindlemark
