#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "base/Held.h"
#include "base/Object.h"

class IResourceProgress;
class ObservableValue;

class IValueListener {
  public:
    virtual void CurrentValueChanged(ObservableValue* value) = 0;
    virtual void UIValueChanged(ObservableValue* value) = 0;

  protected:
    ~IValueListener() = default;
};

/// Moves what is shown of a value towards what is asked for, and tells the value of each step.
class IUIValueController {
  public:
    virtual void ChangeUIValue(ObservableValue* value, double targetUIValue) = 0;
    /// The shown value also grows by what arrives.
    virtual void AddResourceProgress(IResourceProgress* progresser) = 0;
    /// How much is still on its way to the shown value.
    virtual double ToCome() const { return 0; }

  protected:
    ~IUIValueController() = default;
};

/// What is on its way to a shown value.
class ArrivingResources {
  public:
    void Add(IResourceProgress* progress);
    int Remaining() const;
    /// What has arrived since the last call.
    int Take();
    void Clear() { m_all.clear(); }

  private:
    std::vector<Ref<IResourceProgress>> m_all;
};

/// An amount, like gold, and beside it the number that the interface shows of it, which may run behind.
/// Widgets that listen or control take themselves off when they are destroyed.
class ObservableValue final : public Object {
  public:
    TYPE_NAME(ObservableValue)
    explicit ObservableValue(int currentValue = 0) : m_currentValue(currentValue), m_uiValue(currentValue) {}

    operator int() const { return m_currentValue; }
    int GetCurrentValue() const { return m_currentValue; }
    /// The listeners hear of it also when it is the same.
    void SetCurrentValue(int value);
    double GetUIValue() const { return m_uiValue; }
    /// Once all that moves has arrived.
    double GetUIValueAtRest() const {
        return m_uiValue + (m_uiValueController ? m_uiValueController->ToCome() : 0);
    }
    /// Left to the controller, if there is one.
    void SetUIValue(double value);
    void UpdateUIValueFromController(double newUIValue);
    std::string ToString() const;

    /// Those who come while others are being told hear of that change, too.
    void AddListener(Held<IValueListener> listener) { m_listeners.push_back(std::move(listener)); }
    void RemoveListener(const Held<IValueListener>& listener);

    /// Keeps a shown value that moves from running past the real one.
    static float ClampUIValueChangeToCurrentValue(float newUIValue, float oldUIValue, float currentRealValue);

    Held<IUIValueController> m_uiValueController;

  private:
    void TellListeners(void (IValueListener::*change)(ObservableValue*));

    int m_currentValue;
    double m_uiValue;
    std::vector<Held<IValueListener>> m_listeners;
};

/// Listens for somebody who wants callbacks. Either may be none.
class DefaultValueListener final : public Object, public IValueListener {
  public:
    TYPE_NAME(DefaultValueListener)
    using Changed = Delegate<void(ObservableValue*)>;

    explicit DefaultValueListener(Changed currentValueChanged = {}, Changed uiValueChanged = {}) {
        SetValueChangedActions(std::move(currentValueChanged), std::move(uiValueChanged));
    }
    void SetValueChangedActions(Changed currentValueChanged, Changed uiValueChanged) {
        m_currentValueChanged = std::move(currentValueChanged);
        m_uiValueChanged = std::move(uiValueChanged);
    }

    void CurrentValueChanged(ObservableValue* value) override {
        if (m_currentValueChanged) m_currentValueChanged(value);
    }
    void UIValueChanged(ObservableValue* value) override {
        if (m_uiValueChanged) m_uiValueChanged(value);
    }

  private:
    Changed m_currentValueChanged, m_uiValueChanged;
};
