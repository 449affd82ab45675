#pragma once

#include "net/LoginGame.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {

/// Where the logo stands on the loading screen.
struct LogoArea {
    float horizontalAlignmentValue = 0.5f, verticalAlignmentValue = 0.5f;
    /// A share of the screen's height, and how many times wider it is.
    float logoHeight = 0.5f, logoHeightToWidthRatio = 1;
};

/// Covers the game while it starts. The logos of the program's first scene make room for it. The bar follows
/// what is reported, but takes its time.
class UISplash final : public Corbeline::LoadingScreen {
  public:
    TYPE_NAME(UISplash)
    explicit UISplash(State* state);
    void SetLoadingBarProgression(float progress) override;
    void SetPreloadText(const std::string& text) override;
    void Destroy() override;

    /// The game's scene sets it.
    static inline LogoArea s_logoArea;

  private:
    Handle<class SplashScreen> m_screen;
};

/// The sign in the corner while the game comes up to date after it was away.
class BackgroundLoadingPopup final : public Corbeline::LoadingScreen {
  public:
    TYPE_NAME(BackgroundLoadingPopup)
    explicit BackgroundLoadingPopup(State* state);
    void Destroy() override;

  private:
    Handle<Corbeline::UILoadingScreen> m_screen;
};

/// The same on a black screen, while the player has to wait.
class LoadingPopup final : public Corbeline::UILoadingScreen {
  public:
    TYPE_NAME(LoadingPopup)
    void Construct(State* state) { UILoadingScreen::Construct(state, true, true); }

  protected:
    void CreateContent() override;
};

}  // namespace Brindlemark
