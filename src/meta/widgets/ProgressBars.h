#pragma once

#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

/// A bar of two pictures, of which the outer thirds keep their form.
class UICSpriteProgressBar final : public UIComponent {
  public:
    TYPE_NAME(UICSpriteProgressBar)
    void Construct(UIComponent* parent, int currentValue, int maxValue, const std::string& backgroundSprite,
                   const std::string& fillSprite);

    /// "3/10"; the size is a share of the bar's height.
    void CreateText(const FontData& fontData, float fontSize);
    void IncreaseTo(int newValue);
    bool IsTweening() const;
    /// Called once, when the bar has come to its value.
    void AddTweenEndListener(Delegate<void()> listener) { m_tweenEndListener.Add(std::move(listener)); }
    void Step() override;

  private:
    /// Of the maximum, from 0 to 1.
    float Share() const;
    void UpdateFill(float fraction);
    void UpdateText();
    void OnTweenEnd(TweenC*);
    void Unlink() override;

    int m_currentValue = 0, m_maxValue = 0;
    Ref<UIComponent> m_fill;
    Ref<Corbeline::UICSprite> m_fillLeft, m_fillMiddle, m_fillRight;
    /// The whole ends.
    Ref<Frame> m_fillLeftFrame, m_fillRightFrame;
    Ref<Corbeline::UICTextbox> m_text;
    Handle<TweenC> m_tween;
    bool m_fillUpdated = false;
    DelegateList<void()> m_tweenEndListener;
};

/// How a bar is filled.
struct ProgressBarColors {
    UIColor m_fillTop, m_fillBottom, m_fillEdge;
};

/// A bar that shows two amounts, one behind the other.
class UISimpleProgressBarChunk final : public UIComponent {
  public:
    TYPE_NAME(UISimpleProgressBarChunk)
    void Construct(UIComponent* parent, bool touchable = false, const std::string& tag = {},
                   Engine::Camera* camera = nullptr);

    // From 0 to 1.
    void SetProgressbarProperties(float current, float secondary);
    void SetProgressbarProperties(float current, float secondary, const ProgressBarColors& colors,
                                  const ProgressBarColors& secondaryColors);

  private:
    void DrawBar(UIComponent* c);
    void Unlink() override;

    Ref<Engine::Material> m_barMaterial;
};

}  // namespace Brindlemark
