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

  private:
    void Layout() override;
    /// Of the maximum, from 0 to 1.
    float Share() const;
    void UpdateFill(float fraction);
    void UpdateText();
    void OnTweenEnd();

    int m_currentValue = 0, m_maxValue = 0;
    Link<UIComponent> m_fill{Self()};
    Link<Corbeline::UICSprite> m_fillLeft{Self()}, m_fillMiddle{Self()}, m_fillRight{Self()};
    /// The whole ends.
    Ref<Frame> m_fillLeftFrame, m_fillRightFrame;
    Link<Corbeline::UICTextbox> m_text{Self()};
    Handle<TweenC> m_tween;
};

/// How a bar is filled.
struct ProgressBarColors {
    UIColor m_fillTop, m_fillBottom, m_fillEdge;
};

/// A light that runs along a bar with a material of its own, again and again for as long as it lives.
class UICProgressFullEffect final : public UICanvas {
  public:
    TYPE_NAME(UICProgressFullEffect)
    /// Each run takes that many seconds.
    void Construct(UIComponent* bar, Engine::Material* material, float duration = 0.8f,
                   float loopDelay = 0.2f);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;

  private:
    Link<Engine::Material> m_material{Self()};
    float m_duration = 0, m_loopDelay = 0, m_time = 0;
};

/// For later screens: a flash that opens from the middle of a bar with a material of its own, and fades.
class UICProgressFlashEffect final : public UICanvas {
  public:
    TYPE_NAME(UICProgressFlashEffect)
    void Construct(UIComponent* bar, Engine::Material* material);
    void StartEffect(float duration, const Delegate<void()>& then = {});

  private:
    void ShowFlash(float time);

    Link<Engine::Material> m_material{Self()};
};

/// For later screens: half a dial, on which a pointer shows a share of victories.
class UICWinRateMeter final : public UICanvas {
  public:
    TYPE_NAME(UICWinRateMeter)
    void Construct(UIComponent* parent, int winRatePercentage);
    /// The pointer swings there.
    void SetWinRatePercentage(int percentage);

  private:
    void ShowRate(float percentage);

    int m_winRatePercentage = 0;
    Handle<Corbeline::UICTextFitted> m_percentage;
    Handle<UICanvas> m_pointerHolder;
    Handle<TweenC> m_swing;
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
    /// In heights of the bar: how wide its edge is, and the radius of its corners.
    void SetEdges(float width, float rounding);
    /// A light runs along it while the first amount fills it.
    void ShineWhenFull();
    /// Lies on a part of it, from 0 to 1.
    void SetLight(float from, float to, float strength, UIColor color);

  private:
    void DrawBar(UIComponent* c);
    void UpdateShine();

    Link<Engine::Material> m_barMaterial{Self()};
    bool m_shinesWhenFull = false, m_isFull = false;
    Handle<UICProgressFullEffect> m_shine;
};

}  // namespace Brindlemark
