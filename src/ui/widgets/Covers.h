#pragma once

#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Hides a change of screens. While it lives, nobody can touch anything or go back; whatever ends it, the
/// change has been made by then, and touches are as they were.
class Cover : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(Cover)
    void Construct(State* state, const std::string& tag = "Cover");
    void DestroyNow(bool removeFromManager = true) override;

  protected:
    /// Makes the change, once everything is covered. What it opens lies beneath the cover, too.
    void MakeChange();

    Dropped<Delegate<void()>> m_change{Self()}, m_end{Self()};
};

/// The root of a screen that leaves nothing of what lies beneath it, and so spares it the drawing.
class UIWholeScreen : public Corbeline::UIRootContainer {
  public:
    TYPE_NAME(UIWholeScreen)
    void Construct(State* state, const std::string& tag);
    void Step() override;
    void DestroyNow(bool removeFromManager = true) override;
    /// Lays stone on the ground which gets darker towards the corners: a light colour, a middle and a dark
    /// one.
    void Pave(const std::array<UIColor, 3>& colors);

    /// Lies behind all that stands on the screen, and lets no touches through.
    Handle<UICanvas> m_ground;

  private:
    std::vector<Handle<Engine::Camera>> m_disabledCameras;
};

/// Covers the screen with a colour:
///
///     New<UIScreenFader>(state)->FadeOutAndIn({this, &MenuState::OpenSeason});
class UIScreenFader final : public Cover {
  public:
    TYPE_NAME(UIScreenFader)
    static constexpr float DEFAULT_FADE_IN = 0.15f, DEFAULT_FADE_OUT = 0.025f;
    void Construct(State* state);

    /// Destroys itself when the screen is seen again.
    void FadeOutAndIn(Color fadeColor, float inDuration, float outDuration, Delegate<void()> actionInBetween,
                      Delegate<void()> endAction = {});
    void FadeOutAndIn(Delegate<void()> actionInBetween, Delegate<void()> endAction = {}) {
        FadeOutAndIn(kBlack, DEFAULT_FADE_IN, DEFAULT_FADE_OUT, std::move(actionInBetween),
                     std::move(endAction));
    }

    // For later screens: one half alone. What was faded out stays covered until it is faded in.
    void FadeOut(float duration = 2, Color fadeColor = kBlack);
    void FadeIn(float duration = 0.5f, Color fadeColor = kBlack);

  private:
    void AddMask(Color color);

    Handle<UICanvas> m_fadeMask;
};

}  // namespace Brindlemark
