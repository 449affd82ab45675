/*
 * Keeps an amount and the number shown for it apart, and tells listeners when either is set. A
 * change of the shown number goes to the controller, if there is one, which reports each step
 * through UpdateUIValueFromController. ArrivingResources adds up what several progresses still
 * have to bring or have just brought.
 */
#include "ui/core/ObservableValue.h"

#include "base/Numbers.h"
#include "framework/BMParticleS.h"

void ArrivingResources::Add(IResourceProgress* progress) {
    m_all.emplace_back(progress);
}

int ArrivingResources::Remaining() const {
    int amount = 0;
    for (const Ref<IResourceProgress>& progress : m_all)
        amount += progress->Remaining();
    return amount;
}

int ArrivingResources::Take() {
    int arrived = 0;
    for (const Ref<IResourceProgress>& progress : m_all)
        arrived += progress->ChangeSinceLastQuery();
    // Finished ones go only after their last change has been counted, or that share would be lost.
    std::erase_if(m_all, [](const auto& progress) { return progress->IsDone(); });
    return arrived;
}

void ObservableValue::SetCurrentValue(int value) {
    m_currentValue = value;
    TellListeners(&IValueListener::CurrentValueChanged);
}

void ObservableValue::SetUIValue(double value) {
    if (!m_uiValueController) return UpdateUIValueFromController(value);
    // A copy, because the call may lead to RemoveListener, which can clear the member.
    const Held<IUIValueController> controller = m_uiValueController;
    controller->ChangeUIValue(this, value);
}

// Controllers report here, since SetUIValue would send the number straight back to them.
void ObservableValue::UpdateUIValueFromController(double newUIValue) {
    m_uiValue = newUIValue;
    TellListeners(&IValueListener::UIValueChanged);
}

void ObservableValue::TellListeners(void (IValueListener::*change)(ObservableValue*)) {
    // Goes by index because listeners may come and go while they are told. If the first of A, B
    // and C removes itself, B moves to place 0, so i stays and B is next. If A removes C instead,
    // A is still at its place and i moves on.
    for (size_t i = 0; i < m_listeners.size();) {
        const Held<IValueListener> listener = m_listeners[i];
        const size_t count = m_listeners.size();
        Guarded(listener.Holder(), "value listener", [&] {
            // The value would keep and call it for as long as the player is logged in.
            if (listener.Holder()->IsRetired())
                throw std::logic_error("it was destroyed and still listens: RemoveListener is missing");
            (listener.Get()->*change)(this);
        });
        // One that has left made room for the next.
        if (m_listeners.size() >= count || (i < m_listeners.size() && m_listeners[i] == listener)) ++i;
    }
}

/// Once the controller has gone, the last one of those that were there before controls again.
void ObservableValue::RemoveListener(const Held<IValueListener>& listener) {
    const auto place = std::ranges::find(m_listeners, listener);
    if (place != m_listeners.end()) m_listeners.erase(place);
    // Compares the holders, since one object is held here through two different interfaces.
    if (!m_uiValueController || m_uiValueController.Holder() != listener.Holder()) return;
    m_uiValueController = nullptr;
    // Runs to the end without stopping, so the controller added last wins.
    for (const Held<IValueListener>& other : m_listeners) {
        if (auto* next = dynamic_cast<IUIValueController*>(other.Get())) m_uiValueController = next;
    }
}

std::string ObservableValue::ToString() const {
    return IntText(m_currentValue);
}

float ObservableValue::ClampUIValueChangeToCurrentValue(float newUIValue, float oldUIValue,
                                                        float currentRealValue) {
    // The direction of the step picks the bound. With a real value of 15, a step from 10 to 17
    // stops at 15, and so does one from 20 to 12.
    return newUIValue < oldUIValue ? std::max(newUIValue, currentRealValue)
                                   : std::min(newUIValue, currentRealValue);
}
