#pragma once

#include "ui/draw/Colors.h"
#include "ui/widgets/UICanvas.h"

namespace Engine {
class Material;
class Texture;
}  // namespace Engine

namespace Brindlemark {

/// A ring that fills clockwise from the top, with what is left of it showing through.
class UICRadialProgressBar final : public UICanvas {
  public:
    TYPE_NAME(UICRadialProgressBar)
    void Construct(UIComponent* parent, UIColor color);

    /// From 0 to 1.
    void SetProgressValue(float value);
    /// What the colour comes to when the ring is full.
    void SetEndColor(UIColor color);
    void SetTexture(Engine::Texture* texture);
    /// How much is seen of what isn't filled.
    void SetBgAlphaMultiplier(float value);
    /// Its radius; 0.5 reaches the component's edge.
    void SetOuterCircle(float value);
    /// Turns it by half. Shows with the next layout.
    void SetFlipped(bool flipped) { m_isFlipped = flipped; }

  protected:
    void Layout() override;
    void DrawHandler(UIComponent* c) override;

  private:
    Ref<Engine::Material> m_radialProgressMaterial;
    bool m_isFlipped = false;
};

/// A ring that fills while a finger is held on something, and empties when it lifts. An empty one isn't seen.
class UICRadialProgresser final : public UICanvas {
  public:
    TYPE_NAME(UICRadialProgresser)
    void Construct(UIComponent* parent);

    /// From where the ring is. When it is full it empties at once and calls the action.
    void StartProgressing(Delegate<void()> finishedAction);
    void StartRegressing();
    void CancelProgress();
    void Step() override;

    /// Seconds for the whole ring.
    float m_increaseDuration = 1.5f, m_decreaseDuration = 1;
    /// Where an empty ring begins.
    float m_startProgressBoost = 0;

  private:
    /// Ends the tween that runs and answers how far it has come.
    float TakeProgress();
    void Tween(float from, float to, float duration);
    void OnTweenEnd();

    Handle<TweenC> m_tweenC;
    Handle<UICRadialProgressBar> m_radialProgressBar;
    Dropped<Delegate<void()>> m_finishedAction{Self()};
};

}  // namespace Brindlemark
