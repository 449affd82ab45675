#pragma once

#include "framework/Easing.h"
#include "ui/widgets/Popups.h"

class Frame;

namespace Brindlemark {

/// The frame of all screens that show rewards: it darkens the game, and a band with golden edges slides in
/// with the content, which stands on its anchor. A tap ends a slide at once; later ones are the owner's.
class UIRewardScreenContainer : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIRewardScreenContainer)
    static constexpr float DEFAULT_RIPPED_GACHA_BACKGROUND_ALPHA = 0.75f;

    void Construct(State* state, float rippedGachaBgAlphaValue = DEFAULT_RIPPED_GACHA_BACKGROUND_ALPHA);
    /// The height is a share of the screen's shorter side.
    void CreateContentContainer(bool addTopEdge, bool addBottomEdge, float height, float vertAlign);

    /// These call back when the band has come or gone.
    using UIComponent::TweenIn, UIComponent::TweenOut;
    void TweenIn(Delegate<void()> tweenEndListener);
    void TweenOut(Delegate<void()> tweenEndListener);
    void Tapped();

    Dropped<Delegate<void()>> m_screenHitListener{Self()};
    float m_backgroundAlpha = 0.75f;

  protected:
    void Layout() override;
    virtual void DrawGround(UIComponent* c);

  private:
    void Fade(float from, float to, float duration);
    void Slide(Vector3 from, Vector3 to, TweenStyle style, float duration, Delegate<void()> listener);
    void EndSlide();
    void AddEdge(bool isTop);
    void AddEnd(bool isRight);

    Link<UICanvas> m_touchCanvas{Self()};
    Link<UIFixedHeightVList> m_contentList{Self()};
    Handle<TweenC> m_slide;
    Vector3 m_slideEnd{0};
    Dropped<Delegate<void()>> m_slideListener{Self()};
    float m_rippedGachaBackgroundAlphaValue = 0;
    float m_currentAlphaValue = 0;
};

}  // namespace Brindlemark
