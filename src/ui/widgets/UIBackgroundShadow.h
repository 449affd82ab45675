#pragma once

#include "ui/draw/Colors.h"
#include "ui/widgets/UICanvas.h"

namespace Engine {
class Mesh;
}

namespace Brindlemark {

/// A soft shadow behind its parent that reaches beyond it at the sides and below.
class UIBackgroundShadow final : public UICanvas {
  public:
    TYPE_NAME(UIBackgroundShadow)
    /// Sizes are counted in heights: 1 is as large as the parent, and the rim fades out over the corner size.
    void Construct(UIComponent* parent, float shadowSize = 1.15f, float cornerSize = 0.33f, float zDepth = 2,
                   float shadowDarkness = 0.66f, int cornerVertCount = 3, bool ignoreParentMargins = true);

  private:
    void ShadowDrawhandler(UIComponent* c);

    float m_cornerSize = 0, m_darkness = 0;
    int m_cornerVertCount = 0;
};

/// A halo around its parent, to mark what can be done now. It fades from the inner colour to the outer one,
/// whose own alpha counts.
class UIBackgroundGlow final : public UICanvas {
  public:
    TYPE_NAME(UIBackgroundGlow)
    struct Colors {
        Color inner, outer;
    };
    struct Form {
        /// Counted in heights of the parent: 1 is as large as it is.
        float size = 1.3f;
        /// How wide the rim is, as a share of the whole height.
        float cornerSize = 0.33f;
        float zDepth = 2;
        int cornerVertCount = 3;
        bool ignoreParentMargins = true;
        /// Else there is the rim alone.
        bool drawInnerMesh = true;
    };
    /// Without a fade-in it is there at once.
    void Construct(UIComponent* parent, const Colors& colors, const Form& form, bool tweenIn = false,
                   float tweenDuration = 0, float tweenDelay = 0);

    void ChangeGlowStartColors(const Colors& colors) { m_start = colors; }
    /// Lets it swing to these colours and back, once in each cycle of so many seconds.
    void StartGlowEffect(const Colors& target, float glowCycleDuration);
    void ChangeGlowEffectTargetColors(const Colors& target) { m_target = target; }
    void ChangeGlowEffectCycleTime(float seconds) { m_cycleTime = seconds; }
    void TweenGlowIn(float duration, float delay) { Fade(1, duration, delay); }
    void TweenGlowOut(float duration, float delay) { Fade(0, duration, delay); }
    void Step() override;

  private:
    void GlowDrawhandler(UIComponent* c);
    void Fade(float targetOpacity, float duration, float delay);
    void OnFaded();
    void UpdateGlow();

    Colors m_start, m_target;
    Form m_form;
    Link<Engine::Mesh> m_innerMesh{Self()}, m_outerMesh{Self()};
    bool m_glowActive = false, m_glowColorChangingActive = false;
    float m_cycleTime = 1, m_currentMasterOpacity = 1;
    double m_timer = 0;
    Handle<TweenC> m_glowTween;
};

}  // namespace Brindlemark
