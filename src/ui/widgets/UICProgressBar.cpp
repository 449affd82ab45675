#include "ui/widgets/UICProgressBar.h"

#include "base/Numbers.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Corbeline {

using enum RelativeTo;

void UICProgressBar::Construct(UIComponent* parent, int currentValue, int maxValue) {
    UICanvas::Construct(parent);
    m_maxValue = maxValue;
    SetInitialCurrentValue(currentValue);
    m_targetValue = m_currentValue;
    m_currentProgress = m_targetProgress = ProgressOf(m_currentValue);
    SetDrawHandler({this, &UICProgressBar::DrawHandler});
}

// --- Values

float UICProgressBar::ProgressOf(int value) const {
    return m_maxValue == 0 ? 1 : static_cast<float>(value) / static_cast<float>(m_maxValue);
}

int UICProgressBar::ValueAt(float progress) const {
    return RoundToInt32(progress * static_cast<float>(m_maxValue));
}

int UICProgressBar::ClampValue(int value) const {
    return std::clamp(value, 0, std::max(m_maxValue, 0));
}

int UICProgressBar::CalculateOverflow(int increase) const {
    const int value = m_currentValue + increase;
    return value - std::clamp(value, 0, std::max(m_maxValue, 0));
}

void UICProgressBar::SetInitialCurrentValue(int currentValue) {
    m_currentValue = m_clampValueToMax ? ClampValue(currentValue) : currentValue;
}

void UICProgressBar::SetCurrentValue(int value) {
    if (m_clampValueToMax) value = ClampValue(value);
    if (value == m_currentValue) return;
    m_currentValue = value;
    if (m_countText) UpdateCountText();
    if (m_currentValueChanged) m_currentValueChanged(value);
}

// --- Changes

void UICProgressBar::IncreaseCurrentValue(int value) {
    FinishProgressionTweens();
    SetCurrentValue(m_currentValue + value);
    m_currentProgress = ProgressOf(m_currentValue);
    UpdateProgressBar();
}

void UICProgressBar::IncreaseTargetValue(int value) {
    FinishProgressionTweens();
    SetTargetValue(m_targetValue + value);
    m_targetProgress = ProgressOf(m_targetValue);
}

void UICProgressBar::IncreaseCurrentValueWithTween(int value, float tweenDurationPerPoint, float delay,
                                                   EndListener endListener, TweenStyle tweenStyle) {
    FinishProgressionTweens();
    if (IsRetired()) return;
    m_progressTweenEndListener = std::move(endListener);
    const int end = m_clampValueToMax ? ClampValue(m_currentValue + value) : m_currentValue + value;
    const float points = static_cast<float>(std::abs(end - m_currentValue));
    m_progressTween = TweenS::AddTween(m_entity, tweenStyle, m_currentProgress, ProgressOf(end),
                                       points * tweenDurationPerPoint, delay);
    TweenS::AddTweenEndEventListener(m_progressTween, {this, &UICProgressBar::CurrentProgressTweenEnd});
}

void UICProgressBar::IncreaseTargetValueWithTween(int value, float tweenDurationPerPoint,
                                                  EndListener endListener) {
    FinishProgressionTweens();
    if (IsRetired()) return;
    m_targetTweenEndListener = std::move(endListener);
    const int end = ClampValue(m_targetValue + value);
    const float points = static_cast<float>(std::abs(end - m_targetValue));
    m_targetProgressTween = TweenS::AddTween(m_entity, TweenStyle::Linear, m_targetProgress, ProgressOf(end),
                                             points * tweenDurationPerPoint, 0);
    TweenS::AddTweenEndEventListener(m_targetProgressTween, {this, &UICProgressBar::TargetProgressTweenEnd});
}

void UICProgressBar::TweenToTargetValue(float tweenDurationPerPoint, EndListener endListener) {
    FinishProgressionTweens();
    IncreaseCurrentValueWithTween(m_targetValue - m_currentValue, tweenDurationPerPoint, 0,
                                  std::move(endListener));
}

void UICProgressBar::FinishProgressionTweens() {
    if (m_targetProgressTween) TargetProgressTweenEnd(m_targetProgressTween);
    if (m_progressTween) CurrentProgressTweenEnd(m_progressTween);
}

void UICProgressBar::TargetProgressTweenEnd(TweenC* tween) {
    m_targetProgress = tween->endValue.x;
    m_targetValue = ValueAt(m_targetProgress);
    TweenS::RemoveComponent(m_targetProgressTween, false);
    if (const EndListener ended = std::exchange(m_targetTweenEndListener, nullptr)) ended();
    UpdateProgressBar();
}

void UICProgressBar::CurrentProgressTweenEnd(TweenC* tween) {
    m_currentProgress = tween->endValue.x;
    TweenS::RemoveComponent(m_progressTween, false);
    const EndListener ended = std::exchange(m_progressTweenEndListener, nullptr);
    SetCurrentValue(ValueAt(m_currentProgress));
    if (ended) ended();
    UpdateProgressBar();
    if (IsFull() && m_barFullAction) m_barFullAction();
}

void UICProgressBar::Step() {
    if (m_targetProgressTween) {
        m_targetProgress = m_targetProgressTween->currentValue.x;
        SetTargetValue(ValueAt(m_targetProgress));
    }
    if (m_progressTween) {
        m_currentProgress = m_progressTween->currentValue.x;
        SetCurrentValue(ValueAt(m_currentProgress));
    }
    if (m_targetProgressTween || m_progressTween) UpdateProgressBar();
    UICanvas::Step();
}

// --- The count

void UICProgressBar::SetCountText(const FontData& fontData) {
    m_countTextHolder = Add<UICanvas>(this, {.width = 0.75 * ParentWidth}, false, "count_holder");
    m_countText = New<UICTextFitted>(m_countTextHolder, std::string(), fontData);
    UpdateCountText();
}

void UICProgressBar::UpdateCountText() {
    if (m_countText) m_countText->SetText(IntText(m_currentValue) + " / " + IntText(m_maxValue));
}

void UICProgressBar::TweenOutCountText() {
    if (!m_countTextHolder) return;
    TweenS::AddTransformTween(m_countTextHolder->m_TC, TweenedProperty::Scale, TweenStyle::CubicIn,
                              Vector3(0), 0.125f, 0, true);
}

// --- Looks

void UICProgressBar::DrawHandler(UIComponent* c) {
    UIPainter painter(c);
    DrawBG(painter, c->m_actualWidth, c->m_actualHeight);
    const float border = c->m_actualHeight * m_borderWidth;
    const float width = c->m_actualWidth - 2 * border, height = c->m_actualHeight - 2 * border;
    if (IsFull()) return DrawFull(painter, width, height);

    const float filled = width * std::min(m_currentProgress, m_targetProgress);
    if (filled <= 0) return;
    DrawFill(painter, filled, height, (filled - width) / 2);
    if (Approximately(m_currentProgress, m_targetProgress)) return;
    const float delta = m_targetProgress - m_currentProgress, changing = width * std::abs(delta);
    DrawDelta(painter, changing, c->m_actualHeight, filled + (changing - width) / 2, delta > 0);
}

void UICProgressBar::DrawBG(UIPainter& painter, float width, float height) {
    const Points outline = DebugDraw::GetRect(width, height, Vector2(0), true);
    painter.Fill(outline, VerticalGradient{m_bgColorBottom, m_bgColorTop});
    painter.Stroke(outline, m_outerBordersColor, height * m_borderWidth, {.depth = -0.2f});
}

void UICProgressBar::DrawFill(UIPainter& painter, float width, float height, float offset) {
    const Vector2 middle(offset, 0), up(0, height / 4);
    painter.Fill(DebugDraw::GetRect(width, height / 2, middle + up),
                 VerticalGradient{m_fillCenterColor, m_fillTopColor}, {.depth = -0.1f});
    painter.Fill(DebugDraw::GetRect(width, height / 2, middle - up),
                 VerticalGradient{m_fillBottomColor, m_fillCenterColor}, {.depth = -0.1f});
}

void UICProgressBar::DrawDelta(UIPainter& painter, float width, float height, float offset, bool isPositive) {
    painter.Fill(DebugDraw::GetRect(width, height, {offset, 0}),
                 isPositive ? m_deltaFillPositive : m_deltaFillNegative, {.depth = -0.1f});
}

void UICProgressBar::DrawFull(UIPainter& painter, float width, float height) {
    painter.Fill(DebugDraw::GetRect(width, height), m_fullFillTopColor, {.depth = -0.1f});
}

// --- Bars in a row

void UICProgressBarWithThresholds::Construct(UIComponent* parent, int currentValue,
                                             std::vector<int> thresholds) {
    UICanvas::Construct(parent);
    m_currentValue = currentValue;
    m_thresholdValues = std::move(thresholds);
}

void UICProgressBarWithThresholds::CreateBarUI() {
    auto* list = New<UIFixedWidthHList>(this);
    int before = 0;
    for (const int threshold : m_thresholdValues) {
        const int index = static_cast<int>(m_subProgressBars.size()), length = threshold - before;
        auto* cell = Add<UICanvas>(list, {.width = std::max(static_cast<float>(length), 0.01f) * Siblings});
        auto* bar = New<UICProgressBar>(cell, m_currentValue - before, length);
        bar->m_barFullAction = {this, [this, index] { SubProgressBarFull(index); }};
        m_subProgressBars.emplace_back(bar);
        if (before <= m_currentValue) SetSubProgressBarActive(index);
        before = threshold;
    }
}

UICProgressBar* UICProgressBarWithThresholds::ActiveBar() const {
    return m_subProgressBars[static_cast<size_t>(m_currentThresholdIndex)];
}

void UICProgressBarWithThresholds::SetSubProgressBarActive(int index) {
    ActiveBar()->m_currentValueChanged = nullptr;
    m_currentThresholdIndex = index;
    ActiveBar()->m_currentValueChanged = {this, &UICProgressBarWithThresholds::OnValueChanged};
}

void UICProgressBarWithThresholds::OnValueChanged(int newValue) {
    m_currentValue = newValue;
    for (int i = 0; i < m_currentThresholdIndex; ++i)
        m_currentValue += m_subProgressBars[static_cast<size_t>(i)]->MaxValue();
    if (m_currentValueChanged) m_currentValueChanged(m_currentValue);
}

void UICProgressBarWithThresholds::Increase(int deltaValue) {
    if (m_subProgressBars.empty()) return;
    const int value = m_currentValue + deltaValue;
    m_overflow = value - std::clamp(value, 0, std::max(m_thresholdValues.back(), 0));
    const int change = deltaValue - m_overflow;
    m_tweenDurationMplPerPoint = 1 / static_cast<float>(std::max(std::abs(change), 1));
    TweenTargetValue(change);
}

void UICProgressBarWithThresholds::TweenTargetValue(int deltaValue) {
    const auto takesChange = [deltaValue](const Ref<UICProgressBar>& bar) {
        return deltaValue > 0 ? bar->TargetValue() < bar->MaxValue() : bar->TargetValue() > 0;
    };
    UICProgressBar* changed = nullptr;
    for (const Ref<UICProgressBar>& bar : m_subProgressBars) {
        if (deltaValue == 0 || !takesChange(bar)) continue;
        changed = bar;
        if (deltaValue > 0) break;  // the first one that isn't full, or the last one that isn't empty
    }
    if (!changed) return FollowTarget();
    const int target = changed->TargetValue() + deltaValue;
    const int rest = target - changed->ClampValue(target);
    changed->IncreaseTargetValueWithTween(deltaValue,
                                          m_tweenDurationMplPerPoint * m_tweenTargetProgressDuration,
                                          {this, [this, rest] { TweenTargetValue(rest); }});
}

void UICProgressBarWithThresholds::FollowTarget() {
    ActiveBar()->TweenToTargetValue(m_tweenDurationMplPerPoint * m_tweenProgressDuration,
                                    {this, &UICProgressBarWithThresholds::GoOnBelow});
}

void UICProgressBarWithThresholds::GoOnBelow() {
    if (m_currentThresholdIndex == 0 || ActiveBar()->CurrentValue() > 0) return;
    const UICProgressBar* below = m_subProgressBars[static_cast<size_t>(m_currentThresholdIndex) - 1];
    if (below->TargetValue() >= below->CurrentValue()) return;
    SetSubProgressBarActive(m_currentThresholdIndex - 1);
    FollowTarget();
}

void UICProgressBarWithThresholds::SubProgressBarFull(int index) {
    if (index + 1 < static_cast<int>(m_subProgressBars.size())) {
        SetSubProgressBarActive(index + 1);
        FollowTarget();
    } else if (m_barFullAction) {
        m_barFullAction(m_overflow);
    }
}

}  // namespace Corbeline
