#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A time by its units. Less than no time is all in the seconds.
struct TimeValues {
    static constexpr int SECONDS_IN_MINUTE = 60, SECONDS_IN_HOUR = 3600, SECONDS_IN_DAY = 86400;
    static TimeValues FromSeconds(int seconds);

    int m_totalSeconds = 0;
    int m_seconds = 0, m_minutes = 0, m_hours = 0, m_days = 0;
};

/// Which units of a time are shown.
struct TimeValueFlags {
    TimeValueFlags() = default;
    /// The largest ones, from 1 to 3 of them.
    TimeValueFlags(const TimeValues& values, int maxValuesShown);
    int GetFlagCount() const { return m_seconds + m_minutes + m_hours + m_days; }
    bool operator==(const TimeValueFlags&) const = default;

    bool m_seconds = false, m_minutes = false, m_hours = false, m_days = false;
};

/// How a countdown looks below so many seconds.
struct TimeValueFontDataPair {
    int m_secondsLimit;
    FontData m_fontData;
};

/// A countdown: "2d 5h ".
class UICTimerText final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICTimerText)
    using SecondsLeftDelegate = Delegate<int()>;

    /// The zero text stands alone when there is no time to show.
    void Construct(UIComponent* parent, int seconds, const FontData& fontData, const std::string& prefix = {},
                   const std::string& suffix = {}, const std::string& timeZeroedText = {},
                   int maxValuesShown = 2);

    /// Asked in each frame. The other one is called when the time has run out.
    void SetTimerDelegates(SecondsLeftDelegate secondsLeft, Delegate<void()> finished = {});
    /// For owners that count themselves.
    void UpdateTime(int seconds, bool force = false);
    /// For m_useCustomTextColoring: of those that fit, the one with the lowest limit counts.
    void AddCustomFontDataTimePair(TimeValueFontDataPair pair);
    void Step() override;

    static std::string GetTimeString(const TimeValues& values, const TimeValueFlags& flags,
                                     const std::string& prefix = {}, const std::string& suffix = {},
                                     const std::string& timeZeroedText = {});

    /// Seconds that are shown besides.
    int m_visualTimeOffset = 0;
    std::string m_prefix, m_suffix, m_timeZeroedText;
    /// "#b09d6b"; "" leaves the part as it is.
    std::string m_prefixOverrideColor, m_prefixShadowOverrideColor, m_suffixOverrideColor,
        m_suffixShadowOverrideColor;
    bool m_useCustomTextColoring = false;

  private:
    /// Answers whether it is another style than before.
    bool ApplyFontDataForSeconds(int seconds);
    void ShowTime();

    TimeValues m_timeValues;
    TimeValueFlags m_showValueFlags;
    int m_maxValuesShown = 2;
    FontData m_defaultFontData;
    std::vector<TimeValueFontDataPair> m_customFontDataTimePairs;
    /// Of the style in force; none for the default.
    std::optional<int> m_secondsLimit;
    Dropped<SecondsLeftDelegate> d_secondsLeft{Self()};
    Dropped<Delegate<void()>> d_finished{Self()};
};

/// A length of time in whole hours or minutes: "3 hours".
class UICTimeText final : public Corbeline::UICTextFitted {
  public:
    TYPE_NAME(UICTimeText)
    void Construct(UIComponent* parent, int seconds, const FontData& fontData);
};

/// A clock whose hand ticks once a second. All clocks tick together.
class UIAnimatedClock final : public UICanvas {
  public:
    TYPE_NAME(UIAnimatedClock)
    static constexpr float CLOCK_TICK_ANGLE = -45, CLOCK_TICK_DURATION = 0.2f, CLOCK_TICK_DELAY = 0.8f;

    void Construct(UIComponent* parent, bool red = false);
    /// Once it was stopped.
    void StartClock() { ClockHandTween(nullptr); }
    /// With the next tick's end.
    void StopClock() { m_stopTweening = true; }
    /// The hand tries to move on and can't.
    void StartTimeNotMovingAnimation();

    /// Seconds until the next tick begins, `now` being a time in seconds.
    static float GetTickDelay(double now);

  private:
    void ClockHandTween(TweenC* previousTween);
    void UpdateRotation(float angle);

    Handle<TransformC> m_clockHandTrans;
    /// Degrees; the target is that of the next tick.
    float m_angle = 0, m_targetAngle = 360 + CLOCK_TICK_ANGLE;
    bool m_stopTweening = false, m_timeNotMovingTween = false;
};

}  // namespace Brindlemark
