/*
 * Splits seconds into days, hours, minutes and seconds and shows them as a countdown or a fixed
 * length of time, with an animated clock to go beside them. A countdown gets its seconds from a
 * delegate in each Step or from its owner through UpdateTime, and sets its text only when
 * something visible has changed or it is forced to. The clock runs on its own: the end of one
 * tween starts the next.
 */
#include "meta/widgets/Timers.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Text.h"
#include "content/I18n.h"
#include "framework/Entity.h"
#include "framework/ServerTime.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"

namespace Brindlemark {

using enum RelativeTo;

// --- Times by their units

TimeValues TimeValues::FromSeconds(int seconds) {
    TimeValues values{.m_totalSeconds = seconds, .m_seconds = seconds};
    // A negative amount stays whole in m_seconds. Otherwise each unit takes what the larger ones
    // leave: 93784 gives 1 day, 2 hours, 3 minutes and 4 seconds.
    if (seconds < 0) return values;
    values.m_days = seconds / SECONDS_IN_DAY;
    values.m_hours = seconds % SECONDS_IN_DAY / SECONDS_IN_HOUR;
    values.m_minutes = seconds % SECONDS_IN_HOUR / SECONDS_IN_MINUTE;
    values.m_seconds = seconds % SECONDS_IN_MINUTE;
    return values;
}

TimeValueFlags::TimeValueFlags(const TimeValues& values, int maxValuesShown) {
    const int places = std::clamp(maxValuesShown, 1, 3);
    // Units are numbered from 0 for days to 3 for seconds, and the window of places starts at the
    // largest one above 0. Zeros in it aren't replaced: 2 days, 0 hours and 5 minutes with 2
    // places show the days alone.
    const int largest = values.m_days > 0 ? 0 : values.m_hours > 0 ? 1 : values.m_minutes > 0 ? 2 : 3;
    const auto isShown = [&](int unit, int value) {
        return value > 0 && unit >= largest && unit < largest + places;
    };
    m_days = isShown(0, values.m_days);
    m_hours = isShown(1, values.m_hours);
    m_minutes = isShown(2, values.m_minutes);
    // Unlike the others, seconds are shown at 0 too. Below 0 no flag is set, which brings up the
    // zero text in GetTimeString.
    m_seconds = values.m_seconds >= 0 && largest + places > 3;
}

// --- Countdowns

void UICTimerText::Construct(UIComponent* parent, int seconds, const FontData& fontData,
                             const std::string& prefix, const std::string& suffix,
                             const std::string& timeZeroedText, int maxValuesShown) {
    UICTextFitted::Construct(parent, "", fontData);
    m_defaultFontData = fontData;
    m_prefix = prefix;
    m_suffix = suffix;
    m_timeZeroedText = timeZeroedText;
    m_maxValuesShown = maxValuesShown;
    m_showValueFlags.m_seconds = true;
    UpdateTime(seconds);
}

void UICTimerText::SetTimerDelegates(SecondsLeftDelegate secondsLeft, Delegate<void()> finished) {
    d_secondsLeft = std::move(secondsLeft);
    d_finished = std::move(finished);
}

void UICTimerText::Step() {
    // The offset moves the end as well as the text: with 1 here, the countdown is over when the
    // delegate answers -1.
    if (d_secondsLeft) UpdateTime(d_secondsLeft() + m_visualTimeOffset);
    UICTextFitted::Step();
}

void UICTimerText::UpdateTime(int seconds, bool force) {
    const TimeValues before = std::exchange(m_timeValues, TimeValues::FromSeconds(seconds));
    const TimeValues& now = m_timeValues;
    const TimeValueFlags shownBefore = std::exchange(m_showValueFlags, {now, m_maxValuesShown});
    const TimeValueFlags& shown = m_showValueFlags;
    // Only shown units count, so "2d 5h" is rebuilt once an hour although this may run in each
    // frame.
    bool hasChanged = shown != shownBefore || (shown.m_seconds && now.m_seconds != before.m_seconds) ||
                      (shown.m_minutes && now.m_minutes != before.m_minutes) ||
                      (shown.m_hours && now.m_hours != before.m_hours) ||
                      (shown.m_days && now.m_days != before.m_days);
    if (m_useCustomTextColoring && ApplyFontDataForSeconds(seconds)) hasChanged = true;
    if (hasChanged || force) ShowTime();
    // Fires only on the step from 1 or more to 0 or less, so later frames stay quiet. With new
    // time it can end again.
    if (seconds <= 0 && before.m_totalSeconds >= 1 && d_finished) d_finished();
}

void UICTimerText::ShowTime() {
    // Builds the whole string for one pair of colours, since text and shadow may need different
    // tags around prefix and suffix.
    const auto text = [this](const std::string& prefixColor, const std::string& suffixColor) {
        const auto colored = [](const std::string& part, const std::string& color) {
            return color.empty() ? part : "<color=" + color + ">" + part + "</color>";
        };
        return GetTimeString(m_timeValues, m_showValueFlags, colored(m_prefix, prefixColor),
                             colored(m_suffix, suffixColor), m_timeZeroedText);
    };
    if (m_prefixShadowOverrideColor.empty() && m_suffixShadowOverrideColor.empty()) {
        SetText(text(m_prefixOverrideColor, m_suffixOverrideColor));
    } else {
        SetText(text(m_prefixOverrideColor, m_suffixOverrideColor),
                text(m_prefixShadowOverrideColor, m_suffixShadowOverrideColor));
    }
}

std::string UICTimerText::GetTimeString(const TimeValues& values, const TimeValueFlags& flags,
                                        const std::string& prefix, const std::string& suffix,
                                        const std::string& timeZeroedText) {
    std::string time;
    const auto add = [&time](bool isShown, int value, std::string_view unit) {
        if (isShown) time += IntText(value) + I18n::Translate(unit) + " ";
    };
    add(flags.m_days, values.m_days, "days_short");
    add(flags.m_hours, values.m_hours, "hours_short");
    add(flags.m_minutes, values.m_minutes, "minutes_short");
    add(flags.m_seconds, values.m_seconds, "seconds_short");
    return time.empty() ? timeZeroedText : prefix + time + suffix;
}

void UICTimerText::AddCustomFontDataTimePair(TimeValueFontDataPair pair) {
    // Keeps the limits in rising order for the search in ApplyFontDataForSeconds. Among equal
    // limits the pair added first wins.
    const auto place = std::ranges::upper_bound(m_customFontDataTimePairs, pair.m_secondsLimit, {},
                                                &TimeValueFontDataPair::m_secondsLimit);
    m_customFontDataTimePairs.insert(place, std::move(pair));
}

bool UICTimerText::ApplyFontDataForSeconds(int seconds) {
    // The limit itself is outside: with limits 60 and 3600, 59 seconds take the first style, 60
    // the second and 3600 the default.
    const auto fits = [seconds](const TimeValueFontDataPair& pair) { return pair.m_secondsLimit > seconds; };
    const auto found = std::ranges::find_if(m_customFontDataTimePairs, fits);
    const bool isDefault = found == m_customFontDataTimePairs.end();
    const std::optional<int> limit = isDefault ? std::nullopt : std::optional(found->m_secondsLimit);
    if (std::exchange(m_secondsLimit, limit) == limit) return false;
    SetFontColors(isDefault ? m_defaultFontData.colors : found->m_fontData.colors);
    return true;
}

// --- Lengths of time

void UICTimeText::Construct(UIComponent* parent, int seconds, const FontData& fontData) {
    // Whole units, rounded down: 5400 seconds are 1 hour, and 30 seconds are 0 minutes, with the
    // plural key.
    const bool isLong = seconds >= TimeValues::SECONDS_IN_HOUR;
    const int count = seconds / (isLong ? TimeValues::SECONDS_IN_HOUR : TimeValues::SECONDS_IN_MINUTE);
    const std::string unit = std::string(isLong ? "hour" : "minute") + (count == 1 ? "" : "_plural");
    UICTextFitted::Construct(parent, IntText(count) + ToLower(I18n::Translate(unit)), fontData);
}

// --- The clock beside them

void UIAnimatedClock::Construct(UIComponent* parent, bool red) {
    UICanvas::Construct(parent);
    Place({.width = 1 * OwnHeight, .height = 1 * ParentHeight});
    New<Corbeline::UICSpriteFitted>(this, SpriteS::GetFrame(red ? "timer_base_red" : "timer_base"));
    auto* hand = New<Corbeline::UICSpriteFitted>(this, SpriteS::GetFrame("timer_hand"));
    m_clockHandTrans = hand->m_TC;
    StartClock();
}

// A tick begins 0.95 s into a second and lasts 0.2 s. At 10.5 it is 0.45 s away; at 10.97 this
// second's has begun, so the answer is 0.98 s.
float UIAnimatedClock::GetTickDelay(double now) {
    // It ends a little after the full second.
    const double delay = 1 - (now - std::floor(now)) + 0.15 + CLOCK_TICK_DELAY;
    return static_cast<float>(delay > 1 ? delay - 1 : delay);
}

void UIAnimatedClock::ClockHandTween(TweenC* previousTween) {
    if (previousTween) {
        TweenS::RemoveComponent(previousTween);
        // The target falls from 315 to 0 in steps of 45, then starts at 315 again. It moves on
        // even before a stop, so a later start continues with the next tick.
        if (!m_timeNotMovingTween) m_targetAngle += CLOCK_TICK_ANGLE + (m_targetAngle < 1 ? 360 : 0);
    }
    // Using up the request here lets StartClock begin a new chain.
    if (std::exchange(m_stopTweening, false)) return;
    // Not the long way round.
    const float from = m_timeNotMovingTween ? 45 : m_angle < 1 ? 359.999f : m_angle;
    TweenC* tween = TweenS::AddFloatTween(m_entity, TweenStyle::BounceOut, from,
                                          m_timeNotMovingTween ? 90 : m_targetAngle, CLOCK_TICK_DURATION,
                                          GetTickDelay(Corbeline::ServerTime::EpochSecondsAsDouble()),
                                          {this, &UIAnimatedClock::UpdateRotation});
    TweenS::AddTweenEndEventListener(tween, {this, &UIAnimatedClock::ClockHandTween});
}

void UIAnimatedClock::StartTimeNotMovingAnimation() {
    m_timeNotMovingTween = true;
    // The running chain has to go first, or two would turn the same hand.
    TweenS::RemoveAllTweensFromEntity(m_entity);
    ClockHandTween(nullptr);
}

void UIAnimatedClock::UpdateRotation(float angle) {
    m_angle = angle;
    TransformS::SetRotation(m_clockHandTrans, {0, 0, angle});
}

}  // namespace Brindlemark
