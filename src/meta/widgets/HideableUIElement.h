#pragma once

#include "framework/Easing.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// Slides a component out of view and back: lobbies do so with what stands along the screen's edges when a
/// menu opens.
class HideableUIElement final : public Object {
  public:
    TYPE_NAME(HideableUIElement)
    HideableUIElement(UIComponent* uiComponent, Vector2 hiddenOffset, RelativeTo hiddenOffsetRelativeTo)
        : m_uiComponent(uiComponent),
          m_hiddenOffset(hiddenOffset),
          m_hiddenOffsetRelativeTo(hiddenOffsetRelativeTo) {}

    /// Where the component is now is where it is shown. The first call of ShowUI() or HideUI() does so, too.
    void Initialize();
    void OverrideTweenProperties(TweenStyle showStyle, float showTime, TweenStyle hideStyle, float hideTime);
    bool IsVisible() const { return m_isVisible; }

    void ShowUI(bool useTween, float delay = 0);
    /// The last two count only with a tween.
    void HideUI(bool useTween, bool destroyAfter = false, float additionalZOffset = 0);
    /// To be called after each layout, which brings a hidden component back.
    void Updated();

    Delegate<void()> d_onShowFinished, d_onHideStart;
    Ref<UIComponent> m_uiComponent;

  private:
    Vector2 m_hiddenOffset;
    RelativeTo m_hiddenOffsetRelativeTo;
    Vector3 m_visiblePosition{0}, m_hiddenPosition{0};
    TweenStyle m_showTweenStyle = TweenStyle::CubicOut, m_hideTweenStyle = TweenStyle::CubicIn;
    float m_elementTweenTimeShow = 0.25f, m_elementTweenTimeHide = 0.125f;
    bool m_initialized = false, m_isVisible = true;
};

/// A white ring that flashes around its parent and grows, to point at it.
class HighlightPulseUI final : public UIComponent {
  public:
    TYPE_NAME(HighlightPulseUI)
    void Construct(UIComponent* parent);
    void DoPulse(float delay, bool destroyAfter, int repeatCount);

  private:
    void CircleDrawHandler(UIComponent* c);
    void SetAlpha(float alpha);
    void OnPulseEnd();

    Link<Engine::Material> m_material{Self()};
    Handle<TweenC> m_fadeInTween, m_pulseTween, m_fadeOutTween;
    int m_repeatCount = 0;
    bool m_destroyAfter = false;
};

class InfoButton {
  public:
    /// The letter "i", for the caller to place and give an action.
    static Corbeline::UICButton* CreateInfoButton(UIComponent* parent);
};

}  // namespace Brindlemark
