#pragma once

#include "framework/Easing.h"
#include "ui/draw/Colors.h"
#include "ui/widgets/UICanvas.h"

class UISpriteBase;

namespace Brindlemark {

/// Tells a sprite's own shader where in its texture the picture lies.
void WriteBoundsOfFrame(const UISpriteBase* sprite);

/// A band of light that sweeps over a sprite.
struct FlashSettings {
    UIColor color = kWhite;
    float tintAmount = 1, brightness = 3;
    /// Light that doesn't depend on the picture.
    float glowiness = 0.5f;
    /// Degrees.
    float direction = -45;
    /// Parts of this colour shine most.
    UIColor biasColor = kWhite;
    float biasAmount = 3, biasSteepness = 1;
    float length = 2;
    /// Seconds.
    float duration = 1, delay = 0;
    /// Where the band is: 0 is the middle of the picture.
    float start = -2, end = 2;
    float edgeSteepness = 16;
    bool repeat = false;
    TweenStyle tweenStyle = TweenStyle::Linear;
};

/// Shows nothing itself. It lives beside the sprite that it works on, and puts a shader on it.
class UICDirectionalFlashEffect final : public UICanvas {
  public:
    TYPE_NAME(UICDirectionalFlashEffect)
    void Construct(UIComponent* _parent, UISpriteBase* _sprite);

    void SetupEffect(const FlashSettings& _settings);
    /// Before each sweep but the first.
    void SetLooppingDelay(float _loopDelay) { m_loopDelay = _loopDelay; }
    /// Lets the band pass the middle so many seconds after the start, or as soon as it can.
    void AdjustDelayForWaveTopToReachMidpointAtGivenDelay(float _timeToReachMid);

    void StartEffect();
    /// Leaves the band at its end.
    void StopEffect();
    void Step() override;

    FlashSettings m_settings;

  private:
    void SetMaterialProperties();
    void UpdateEffect(float _progress);
    void OnSweepEnd();

    Link<UISpriteBase> m_sprite{Self()};
    Handle<TweenC> m_flashTween;
    float m_loopDelay = 0;
    bool m_firstTime = true;
};

/// How the colours of a picture are changed. This one leaves them as they are.
struct ColorAdjustment {
    UIColor tintColor = kWhite;
    float tintAmount = 0, saturation = 0, brightness = 0, contrast = 0;
    float alpha = 1;

    /// Part of the way from one to another.
    static ColorAdjustment Between(const ColorAdjustment& from, const ColorAdjustment& to, float share);
};

/// Of what can't be used now.
inline constexpr ColorAdjustment kGreyLook{.saturation = -1, .brightness = -0.1f, .contrast = -0.2f};

/// Shows a sprite in these colours from now on.
void Apply(UISpriteBase* sprite, const ColorAdjustment& colors);

/// Lets a sprite's colours swing between two settings, in the same way.
class UICPulsatingColorEffect final : public UICanvas {
  public:
    TYPE_NAME(UICPulsatingColorEffect)
    void Construct(UIComponent* _parent, UISpriteBase* _sprite);

    /// A cycle goes from the first to the second and back; phases from 0 to 0.5 go there only. It stops after
    /// so many cycles, or never.
    void SetupEffect(float _oneCycleTime, const ColorAdjustment& _start, const ColorAdjustment& _end,
                     float _startPhase = 0, float _endPhase = 1, int _repeatCount = 0);
    void StartEffect();
    /// Leaves the first setting.
    void StopEffect();
    void Step() override;

  private:
    void UpdateMaterial(float _lerp);

    Link<UISpriteBase> m_sprite{Self()};
    ColorAdjustment m_start, m_end;
    float m_cycleTime = 1, m_startPhase = 0, m_endPhase = 1;
    int m_repeatCount = 0;
    float m_timer = 0;
    int m_currentRepeats = 0;
    bool m_isRunning = false;
};

/// Changes a sprite's colours once, from one setting to another. However it ends, the second one stays:
///
///     New<UICTweeningColorEffect>(reward, picture, TweenStyle::CubicOut, 0.4f)
///         ->StartEffect({.brightness = 1}, {});
class UICTweeningColorEffect final : public UICanvas {
  public:
    TYPE_NAME(UICTweeningColorEffect)
    void Construct(UIComponent* parent, UISpriteBase* sprite, TweenStyle style, float seconds,
                   float delay = 0);

    /// Shows the first setting until the delay is over.
    void StartEffect(const ColorAdjustment& start, const ColorAdjustment& end);
    void FinishEffect();
    void DestroyNow(bool removeFromManager = true) override;

  private:
    Handle<UISpriteBase> m_sprite;
    TweenStyle m_style = TweenStyle::Linear;
    float m_seconds = 1, m_delay = 0;
    ColorAdjustment m_end;
    Handle<TweenC> m_tween;
};

/// A shine that turns around a sprite.
class UICRotatingHighlightEffect final : public UICanvas {
  public:
    TYPE_NAME(UICRotatingHighlightEffect)
    struct Look {
        /// Once round.
        float startOpacity = 1, endOpacity = 0;
        /// Above 0 the start reaches further, below 0 the end.
        float fadeBias = 0;
        bool isClockwise = true;
        /// In turns.
        float startPhase = 0;
        /// Seconds for a turn. 0 stands still.
        float cycleTime = 3;
    };
    void Construct(UIComponent* parent, UISpriteBase* sprite, const Look& look);

    void StartEffect() { m_isRotating = true; }
    /// The shine stays where it is.
    void StopEffect() { m_isRotating = false; }
    void Step() override;

  private:
    void ShowPhase();

    Handle<UISpriteBase> m_sprite;
    Look m_look;
    /// Turns since the start, from 0 to 1.
    float m_turned = 0;
    bool m_isRotating = false;
};

}  // namespace Brindlemark
