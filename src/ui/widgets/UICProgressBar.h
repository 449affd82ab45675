#pragma once

#include "framework/Easing.h"
#include "ui/draw/Colors.h"
#include "ui/widgets/UICanvas.h"

class UIPainter;
struct FontData;

namespace Corbeline {

class UICTextFitted;

/// A bar that fills from the left, with a count if wanted. It has a current value and a target: what lies
/// between them shows in a colour of its own, until the current value has followed.
///
/// Each change first brings those that still run to their end. Durations are seconds for each point.
class UICProgressBar : public UICanvas {
  public:
    TYPE_NAME(UICProgressBar)
    using EndListener = Delegate<void()>;

    void Construct(UIComponent* parent, int currentValue, int maxValue);

    int CurrentValue() const { return m_currentValue; }
    int MaxValue() const { return m_maxValue; }
    int TargetValue() const { return m_targetValue; }
    virtual bool IsFull() const { return m_currentValue >= m_maxValue; }

    /// Adds the count, like "7 / 20", in the middle.
    virtual void SetCountText(const FontData& fontData);
    virtual void UpdateCountText();
    void TweenOutCountText();

    // These change the numbers alone, not what is drawn.
    virtual void SetInitialCurrentValue(int currentValue);
    virtual void SetCurrentValue(int value);
    void SetTargetValue(int value) { m_targetValue = ClampValue(value); }
    virtual int ClampValue(int value) const;
    /// What an increase would be too much for the bar; less than 0 below its beginning.
    int CalculateOverflow(int increase) const;

    void IncreaseCurrentValue(int value);
    /// Shows with the next layout.
    void IncreaseTargetValue(int value);
    void IncreaseCurrentValueWithTween(int value, float tweenDurationPerPoint, float delay = 0,
                                       EndListener endListener = {},
                                       TweenStyle tweenStyle = TweenStyle::Linear);
    void IncreaseTargetValueWithTween(int value, float tweenDurationPerPoint, EndListener endListener = {});
    /// The current value follows.
    void TweenToTargetValue(float tweenDurationPerPoint, EndListener endListener = {});
    void FinishProgressionTweens();
    /// Draws it anew.
    virtual void UpdateProgressBar() { Update(); }

    void Step() override;

    /// Off for bars that may hold more than fits.
    bool m_clampValueToMax = true;
    Dropped<Delegate<void(int)>> m_currentValueChanged{Self()};
    /// When a tween of the current value has filled the bar.
    Dropped<Delegate<void()>> m_barFullAction{Self()};

    UIColor m_fullFillTopColor = "#6f81aa", m_fullFillBottomColor = "#7e98d6";
    UIColor m_fillTopColor = "#0080f8", m_fillCenterColor = "#0080f8", m_fillBottomColor = "#0080f8";
    UIColor m_bgColorTop = "#191e1c", m_bgColorBottom = "#191e1c";
    UIColor m_outerBordersColor = "#4d5463";
    /// For bars that draw themselves.
    UIColor m_innerBordersColor = "#a4aaaa55", m_innerBordersColorBottom = "#2e363655";
    UIColor m_deltaFillPositive = "#ffffff", m_deltaFillNegative = "#aa3333";
    /// In heights of the bar.
    float m_borderWidth = 0.1f;

  protected:
    void DrawHandler(UIComponent* c) override;
    // The parts, in pixels: the area within the border, and the middle of what is filled.
    virtual void DrawBG(UIPainter& painter, float width, float height);
    virtual void DrawFill(UIPainter& painter, float width, float height, float offset);
    virtual void DrawDelta(UIPainter& painter, float width, float height, float offset, bool isPositive);
    virtual void DrawFull(UIPainter& painter, float width, float height);

    virtual void TargetProgressTweenEnd(TweenC* tween);
    virtual void CurrentProgressTweenEnd(TweenC* tween);

    /// As drawn, from 0 to 1.
    float m_currentProgress = 1, m_targetProgress = 1;
    int m_currentValue = 0, m_maxValue = 0, m_targetValue = 0;
    Handle<TweenC> m_progressTween, m_targetProgressTween;
    Dropped<EndListener> m_progressTweenEndListener{Self()}, m_targetTweenEndListener{Self()};
    Handle<UICanvas> m_countTextHolder;
    Handle<UICTextFitted> m_countText;

  private:
    /// Full when nothing fits.
    float ProgressOf(int value) const;
    int ValueAt(float progress) const;
};

/// A bar for each step of a range, side by side: a change fills one after the other.
class UICProgressBarWithThresholds : public UICanvas {
  public:
    TYPE_NAME(UICProgressBarWithThresholds)
    /// The thresholds rise, and the last one is the end. Subclasses may set them later.
    void Construct(UIComponent* parent, int currentValue, std::vector<int> thresholds = {});
    /// Makes the bars; for the owner to call once.
    virtual void CreateBarUI();
    virtual void Increase(int deltaValue);

    int CurrentValue() const { return m_currentValue; }

    Dropped<std::vector<Ref<UICProgressBar>>> m_subProgressBars{Self()};
    std::vector<int> m_thresholdValues;
    /// Seconds for a whole change: first the targets move, then the current values follow.
    float m_tweenProgressDuration = 0.5f, m_tweenTargetProgressDuration = 0.25f;
    /// When the last bar has become full, with what was too much.
    Dropped<Delegate<void(int)>> m_barFullAction{Self()};
    Dropped<Delegate<void(int)>> m_currentValueChanged{Self()};

  protected:
    virtual void SubProgressBarFull(int index);
    virtual void SetSubProgressBarActive(int index);
    virtual void OnValueChanged(int newValue);
    virtual void TweenTargetValue(int deltaValue);

    int m_currentValue = 0;
    int m_overflow = 0;
    int m_currentThresholdIndex = 0;
    float m_tweenDurationMplPerPoint = 1;

  private:
    UICProgressBar* ActiveBar() const;
    /// The active bar, and then those beside it.
    void FollowTarget();
    void GoOnBelow();
};

}  // namespace Corbeline
