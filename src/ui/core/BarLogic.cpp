/*
 * Does the counting for two kinds of bars. ResourceBarLogic cuts each change to its range, then
 * calls its delegates and last its listener. ProgressBarLogic lets its value grow freely and moves
 * a rank along a list of thresholds.
 */
#include "ui/core/BarLogic.h"

// With 8 of 10, a change of 5 gives 3 and a change of -12 gives -4. A negative maximum counts as
// 0, since clamp needs its bounds in order.
int ResourceBarLogic::CalculateOverflow(int valueChange) const {
    const int value = m_currentValue + valueChange;
    return value - std::clamp(value, 0, std::max(m_maxValue, 0));
}

void ResourceBarLogic::Increase(int deltaValue) {
    const int overflow = CalculateOverflow(deltaValue);
    const int value = m_currentValue + deltaValue;
    m_currentValue = value - overflow;
    // Reaching the maximum exactly also counts as full, with an overflow of 0.
    if (value >= m_maxValue) {
        if (d_barFullDelegate) d_barFullDelegate(overflow);
    } else if (value < 1 && d_barEmptyDelegate) {
        d_barEmptyDelegate(overflow);
    }
    // The listener hears the change that was asked for, not the part that fitted.
    if (m_listener) m_listener->ProgressValueChanged(deltaValue);
}

void ResourceBarLogic::SetMaxValue(int newMaxValue) {
    // The current value stays as it is, even above a lower maximum, until the next Increase cuts
    // it.
    m_maxValue = newMaxValue;
    if (m_listener) m_listener->MaxValueChanged(newMaxValue);
}

void ResourceBarLogic::IncreaseGhostProgressValue(int deltaValue) {
    m_ghostValue += deltaValue;
    if (m_listener) m_listener->GhostProgressValueChanged(m_ghostValue);
}

ProgressBarLogic::ProgressBarLogic(int _currentValue, std::vector<int> _rankRequirements)
    : m_rankRequirements(std::move(_rankRequirements)), m_currentValue(_currentValue) {
    // Finds the first threshold above the value: with {10, 20, 30}, 20 gives rank 2, and 35 is
    // held at 2, too.
    const auto next = std::ranges::upper_bound(m_rankRequirements, _currentValue);
    const auto last = static_cast<int>(m_rankRequirements.size()) - 1;
    m_currentRank = std::clamp(static_cast<int>(next - m_rankRequirements.begin()), 0, std::max(last, 0));
}

void ProgressBarLogic::Increase(int _deltaValue) {
    // Asked before the value grows, or the change would count twice.
    const bool isFull = AnticipateProgress(_deltaValue);
    m_currentValue += _deltaValue;
    if (isFull && m_currentRank + 1 < static_cast<int>(m_rankRequirements.size())) ++m_currentRank;
}

bool ProgressBarLogic::AnticipateProgress(int _deltaValue) const {
    return !m_rankRequirements.empty() &&
           m_currentValue + _deltaValue >= m_rankRequirements[static_cast<size_t>(m_currentRank)];
}
