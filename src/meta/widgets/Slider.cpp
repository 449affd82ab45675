#include "meta/widgets/Slider.h"

#include "base/Numbers.h"
#include "common/State.h"
#include "framework/TouchAreaS.h"
#include "framework/TransformS.h"
#include "ui/materials/UIConfig.h"

namespace Brindlemark {

using Corbeline::UICButton;
using enum RelativeTo;

void UISlider::Construct(UIComponent* parent, Range range, std::string valueChangedActionName,
                         std::string valueChangedComponentId, SliderType type) {
    UICanvas::Construct(parent, true, "Slider");
    m_type = type;
    m_range = range;
    m_currentValue = range.min;
    m_valueChangedActionName = std::move(valueChangedActionName);
    m_valueChangedComponentId = std::move(valueChangedComponentId);
    const bool isHorizontal = type == SliderType::HORIZONTAL;
    m_tip = Add<UICanvas>(this, isHorizontal ? UIPlace{.width = 0.1 * ParentWidth, .height = 1 * OwnWidth}
                                             : UIPlace{.height = 0.1 * ParentHeight});
    m_tip->SetDrawHandler({UIConfig::DefaultMaterial(), &UIMaterial::ButtonDrawHandler});
    UpdateSliderGraphics();
}

template <class T>
static void Replace(Handle<T>& part, T* next) {
    if (part && part != next) part->Destroy();
    part = next;
}

void UISlider::SetTip(UIComponent* tip) {
    Replace(m_tip, tip);
    UpdateSliderGraphics();
}

void UISlider::SetCountText(UITextBase* textLabel, bool showMax) {
    Replace(m_countNumber, textLabel);
    m_showMaxValue = showMax;
    UpdateSliderGraphics();
}

void UISlider::SetMinusAndPlusButton(UICButton* minusButton, UICButton* plusButton) {
    Replace(m_minusButton, minusButton);
    Replace(m_plusButton, plusButton);
    if (minusButton) minusButton->SetHitAction({this, [this] { Tapped(-1); }});
    if (plusButton) plusButton->SetHitAction({this, [this] { Tapped(1); }});
    UpdateSliderGraphics();
}

void UISlider::SetValue(int value) {
    m_isSliding = false;
    m_currentValue = std::clamp(value, m_range.min, std::max(m_range.min, m_range.max));
    UpdateSliderGraphics();
}

void UISlider::SetRange(Range range) {
    m_range = range;
    SetValue(m_currentValue);
}

void UISlider::ChangeTo(int value) {
    if (value == m_currentValue) return;
    m_currentValue = value;
    State* state = GetState();
    if (state && !m_valueChangedActionName.empty())
        state->CallAction(m_valueChangedActionName,
                          New<ValueChangedParameter>(m_valueChangedComponentId, value));
}

void UISlider::Tapped(int direction) {
    if (!std::exchange(m_hasRepeated, false)) StepBy(direction);
}

void UISlider::StepBy(int direction) {
    const int value = m_currentValue + direction;
    if (value >= m_range.min && value <= m_range.max) ChangeTo(value);
    if (!IsRetired()) UpdateSliderGraphics();
}

void UISlider::UpdateSliderGraphics() {
    const float value = m_isSliding ? m_slidingValue : static_cast<float>(m_currentValue);
    const auto length = static_cast<float>(m_range.max - m_range.min);
    const float share = length > 0 ? (value - static_cast<float>(m_range.min)) / length : 1;
    if (m_tip) {
        const bool isHorizontal = m_type == SliderType::HORIZONTAL;
        m_tip->SetAlign(isHorizontal ? share : 0.5f, isHorizontal ? 0.5f : share);
    }
    if (m_countNumber)
        m_countNumber->SetText(IntText(m_currentValue) +
                               (m_showMaxValue ? " / " + IntText(m_range.max) : std::string()));
    for (const auto& [button, isAtEnd] : {std::pair(m_minusButton, m_currentValue <= m_range.min),
                                          std::pair(m_plusButton, m_currentValue >= m_range.max)}) {
        if (button) isAtEnd ? static_cast<void>(button->Disable()) : button->Enable();
    }
    Update();
}

// --- Touches

void UISlider::Follow(const QLTouch* touch, bool isSliding) {
    m_isSliding = isSliding;
    const Vector2 middle(m_camera->WorldToScreen(m_TC->transform->Position()));
    const Vector2 size(m_actualWidth, m_actualHeight);
    const Vector2 place = (touch->m_currentPosition - middle) / size + 0.5f;
    const float share = std::clamp(m_type == SliderType::HORIZONTAL ? place.x : place.y, 0.0f, 1.0f);
    const auto min = static_cast<float>(m_range.min), max = static_cast<float>(m_range.max);
    m_slidingValue = min + share * std::max(max - min, 0.0f);
    ChangeTo(static_cast<int>(std::nearbyint(m_slidingValue)));
    if (!IsRetired()) UpdateSliderGraphics();
}

void UISlider::OnTouchBegan(QLTouch* touch) {
    Follow(touch, true);
    UICanvas::OnTouchBegan(touch);
}

void UISlider::OnTouchMove(QLTouch* touch, bool inside) {
    Follow(touch, inside);
    UICanvas::OnTouchMove(touch, inside);
}

void UISlider::OnTouchRelease(QLTouch* touch, bool inside) {
    Follow(touch, false);
    UICanvas::OnTouchRelease(touch, inside);
}

void UISlider::OnTouchRollIn(QLTouch* touch, bool secondary) {
    Follow(touch, true);
    UICanvas::OnTouchRollIn(touch, secondary);
}

void UISlider::OnTouchDragStart(QLTouch* touch) {
    Follow(touch, true);
    UICanvas::OnTouchDragStart(touch);
}

void UISlider::OnTouchDragEnd(QLTouch* touch) {
    Follow(touch, false);
    UICanvas::OnTouchDragEnd(touch);
}

void UISlider::Step() {
    constexpr int kTicksPerStep = 11;
    UICanvas::Step();
    if (IsRetired()) return;
    const bool goesDown = m_minusButton && m_minusButton->IsHeldDown(),
               goesUp = m_plusButton && m_plusButton->IsHeldDown();
    if (goesDown && goesUp) return;
    if (!goesDown && !goesUp) {
        m_tickCounter = 0;
        m_hasRepeated = false;
        return;
    }
    if (++m_tickCounter < kTicksPerStep) return;
    m_tickCounter = 0;
    m_hasRepeated = true;
    StepBy(goesUp ? 1 : -1);
}

}  // namespace Brindlemark
