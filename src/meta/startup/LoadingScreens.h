#pragma once

#include "net/LoginGame.h"

namespace Brindlemark {

/// Where the logo stands on the loading screen.
struct LogoArea {
    float horizontalAlignmentValue = 0.5f, verticalAlignmentValue = 0.5f;
    /// A share of the screen's height, and how many times wider it is.
    float logoHeight = 0.5f, logoHeightToWidthRatio = 1;
};

/// Covers the game while it starts. The logos of the program's first scene make room for it.
class UISplash final : public Corbeline::LoadingScreen {
  public:
    TYPE_NAME(UISplash)
    explicit UISplash(State* state);

    /// The game's scene sets it.
    static inline LogoArea m_logoArea;
};

/// The sign in the corner while the game comes up to date after it was away.
class BackgroundLoadingPopup final : public Corbeline::LoadingScreen {
  public:
    TYPE_NAME(BackgroundLoadingPopup)
    explicit BackgroundLoadingPopup(State* state);
};

}  // namespace Brindlemark
