#pragma once

#include <vector>

#include "base/Delegate.h"
#include "base/Held.h"

class IBarListener {
  public:
    virtual void ProgressValueChanged(int delta) = 0;
    virtual void GhostProgressValueChanged(int ghostValue) = 0;
    virtual void MaxValueChanged(int newMaxValue) = 0;

  protected:
    ~IBarListener() = default;
};

/// What a bar counts: a value from 0 to a maximum, and a ghost value that shows what may come.
class ResourceBarLogic final : public Object {
  public:
    TYPE_NAME(ResourceBarLogic)
    ResourceBarLogic(int currentValue, int maxValue) : m_maxValue(maxValue), m_currentValue(currentValue) {}

    int MaxValue() const { return m_maxValue; }
    int CurrentValue() const { return m_currentValue; }
    int GhostValue() const { return m_ghostValue; }
    void SetUI(Held<IBarListener> listener) { m_listener = std::move(listener); }
    void RemoveUI() { m_listener = nullptr; }

    /// What a change would be too much for the bar; less than 0 below its beginning.
    int CalculateOverflow(int valueChange) const;
    void SetValue(int newValue) { Increase(newValue - m_currentValue); }
    void Increase(int deltaValue);
    void SetMaxValue(int newMaxValue);
    void SetGhostValue(int value) { IncreaseGhostProgressValue(value - m_ghostValue); }
    void IncreaseGhostProgressValue(int deltaValue);

    /// Called with the overflow.
    Delegate<void(int)> d_barFullDelegate, d_barEmptyDelegate;

  private:
    Held<IBarListener> m_listener;
    int m_maxValue, m_currentValue, m_ghostValue = 0;
};

/// Counts a value on its way from one threshold to the next.
class ProgressBarLogic final : public Object {
  public:
    TYPE_NAME(ProgressBarLogic)
    ProgressBarLogic(int _currentValue, int _maxValue)
        : ProgressBarLogic(_currentValue, std::vector{_maxValue}) {}
    /// The thresholds rise.
    ProgressBarLogic(int _currentValue, std::vector<int> _rankRequirements);

    /// Comes to the next rank at most.
    void Increase(int _deltaValue);
    /// Whether that much more would reach the threshold. Changes nothing.
    bool AnticipateProgress(int _deltaValue) const;
    int CurrentRank() const { return m_currentRank; }
    int CurrentValue() const { return m_currentValue; }

  private:
    std::vector<int> m_rankRequirements;
    int m_currentRank = 0, m_currentValue;
};
