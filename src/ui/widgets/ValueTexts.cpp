#include "ui/widgets/ValueTexts.h"

#include "base/Numbers.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/TweenS.h"

namespace Brindlemark {

namespace {

std::string ShownText(const ObservableValue* value) {
    return IntText(TruncToInt64(value->GetUIValue()));
}

}  // namespace

void UICTextValueListener::Construct(UIComponent* parent, ObservableValue* observableValue,
                                     const FontData& fontData) {
    UICTextFitted::Construct(parent, observableValue->ToString(), fontData);
    SetObservableValue(observableValue);
}

void UICTextValueListener::SetObservableValue(ObservableValue* value) {
    LetGo();
    m_resources = value;
    value->AddListener(this);
    value->m_uiValueController = this;
}

void UICTextValueListener::LetGo() {
    if (!m_resources) return;
    m_resources->RemoveListener(this);
    m_resources = nullptr;
}

void UICTextValueListener::DestroyNow(bool removeFromManager) {
    LetGo();
    m_arriving.Clear();
    UICTextFitted::DestroyNow(removeFromManager);
}

void UICTextValueListener::CurrentValueChanged(ObservableValue* value) {
    EventS::SendEventImmidiately(AUTO_ROLL_TEXT, VALUE_CHANGED_EVENT,
                                 TruncToInt32(value->GetCurrentValue() - value->GetUIValue()));
}

void UICTextValueListener::UIValueChanged(ObservableValue* value) {
    SetText(ShownText(value));
}

void UICTextValueListener::ChangeUIValue(ObservableValue* value, double targetUIValue) {
    TweenS::RemoveComponent(m_valueTween, false);
    m_from = value->GetUIValue();
    m_target = targetUIValue - m_arriving.Remaining();  // which comes on top
    m_valueTween = TweenS::AddTween(m_entity, TweenStyle::Linear, 0.0f, 1.0f, 0.5f, 0);
    TweenS::AddTweenEndEventListener(m_valueTween, {this, &UICTextValueListener::OnTweenEnd});
}

void UICTextValueListener::OnTweenEnd() {
    TweenS::RemoveComponent(m_valueTween, false);
    if (m_resources) m_resources->UpdateUIValueFromController(m_target);
}

void UICTextValueListener::AddResourceProgress(IResourceProgress* progresser) {
    m_arriving.Add(progresser);
}

double UICTextValueListener::ToCome() const {
    return (m_valueTween ? m_target - m_resources->GetUIValue() : 0) + m_arriving.Remaining();
}

void UICTextValueListener::Step() {
    const int arrived = m_arriving.Take();
    m_from += arrived;
    m_target += arrived;
    if (m_valueTween) {
        m_resources->UpdateUIValueFromController(m_from + (m_target - m_from) * m_valueTween->currentValue.x);
    } else if (arrived != 0) {
        m_resources->UpdateUIValueFromController(m_resources->GetUIValue() + arrived);
    }
    UICTextFitted::Step();
}

void UIChangingAmountText::Construct(UIComponent* parent, ObservableValue* value, const FontData& fontData) {
    UICTextFitted::Construct(parent, ShownText(value), fontData);
    m_value = value;
    value->AddListener(this);
}

void UIChangingAmountText::UIValueChanged(ObservableValue* value) {
    SetText(ShownText(value));
}

void UIChangingAmountText::DestroyNow(bool removeFromManager) {
    if (m_value) m_value->RemoveListener(this);
    m_value = nullptr;
    UICTextFitted::DestroyNow(removeFromManager);
}

}  // namespace Brindlemark
