#pragma once

#include "ui/core/ObservableValue.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Shows an amount. When it changes, the number runs there, or grows with what flies in.
class UICTextValueListener : public Corbeline::UICTextFitted,
                             public IValueListener,
                             public IUIValueController {
  public:
    TYPE_NAME(UICTextValueListener)
    /// Source and name of the event that tells how far the shown number is behind, as an int.
    static constexpr const char *AUTO_ROLL_TEXT = "AUTO_ROLL_TEXT",
                                *VALUE_CHANGED_EVENT = "VALUE_CHANGED_EVENT";

    void Construct(UIComponent* parent, ObservableValue* observableValue, const FontData& fontData);
    /// Shows another one.
    void SetObservableValue(ObservableValue* value);

    void CurrentValueChanged(ObservableValue* value) override;
    void UIValueChanged(ObservableValue* value) override;
    void ChangeUIValue(ObservableValue* value, double targetUIValue) override;
    void AddResourceProgress(IResourceProgress* progresser) override;
    double ToCome() const override;
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    void LetGo();
    void OnTweenEnd();

    Ref<ObservableValue> m_resources;
    ArrivingResources m_arriving;
    /// From 0 to 1, between the two numbers.
    Handle<TweenC> m_valueTween;
    double m_from = 0, m_target = 0;
};

/// Shows an amount as somebody else has it run.
class UIChangingAmountText final : public Corbeline::UICTextFitted, public IValueListener {
  public:
    TYPE_NAME(UIChangingAmountText)
    void Construct(UIComponent* parent, ObservableValue* value, const FontData& fontData);
    void CurrentValueChanged(ObservableValue*) override {}
    void UIValueChanged(ObservableValue* value) override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    Ref<ObservableValue> m_value;
};

}  // namespace Brindlemark
