#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// What a slider's action gets.
class ValueChangedParameter final : public Object {
  public:
    TYPE_NAME(ValueChangedParameter)
    ValueChangedParameter(std::string id, int newValue) : m_id(std::move(id)), value(newValue) {}
    std::string m_id;
    int value;
};

/// Picks a whole number. It draws nothing but its handle, and tells the state of each change:
///
///     auto* slider = Add<UISlider>(popup, {.height = 0.1 * ParentHeight}, UISlider::Range{1, owned},
///                                  "AMOUNT_CHANGED", "fragments");
class UISlider final : public UICanvas {
  public:
    TYPE_NAME(UISlider)
    enum class SliderType { HORIZONTAL = 0, VERTICAL = 1 };
    struct Range {
        int min = 0, max = 1;
    };
    /// It begins at the lowest value.
    void Construct(UIComponent* parent, Range range, std::string valueChangedActionName,
                   std::string valueChangedComponentId = {}, SliderType type = SliderType::HORIZONTAL);

    int Value() const { return m_currentValue; }
    using UICanvas::SetValue;
    /// Within the range. Nobody is told.
    void SetValue(int value);
    void SetRange(Range range);

    // These take the place of what was there before.

    /// The handle, made on the slider.
    void SetTip(UIComponent* tip);
    /// Shows the value, also as "3 / 10".
    void SetCountText(UITextBase* textLabel, bool showMax);
    /// They step by one, and go on while they are held.
    void SetMinusAndPlusButton(Corbeline::UICButton* minusButton, Corbeline::UICButton* plusButton);

    void Step() override;
    void OnTouchBegan(QLTouch* touch) override;
    void OnTouchMove(QLTouch* touch, bool inside) override;
    void OnTouchRelease(QLTouch* touch, bool inside) override;
    void OnTouchRollIn(QLTouch* touch, bool secondary) override;
    void OnTouchDragStart(QLTouch* touch) override;
    void OnTouchDragEnd(QLTouch* touch) override;

  private:
    void Follow(const QLTouch* touch, bool isSliding);
    void Tapped(int direction);
    void StepBy(int direction);
    void ChangeTo(int value);
    void UpdateSliderGraphics();

    Handle<UIComponent> m_tip;
    Handle<UITextBase> m_countNumber;
    Handle<Corbeline::UICButton> m_minusButton, m_plusButton;
    SliderType m_type = SliderType::HORIZONTAL;
    Range m_range;
    int m_currentValue = 0;
    /// Where the finger is; the handle follows it.
    float m_slidingValue = 0;
    bool m_isSliding = false, m_showMaxValue = false;
    std::string m_valueChangedActionName, m_valueChangedComponentId;
    int m_tickCounter = 0;
    /// While a button is held: letting it go is no step, then.
    bool m_hasRepeated = false;
};

}  // namespace Brindlemark
