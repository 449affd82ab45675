#pragma once

class TweenC;
class UIComponent;

/// How popups come and go, for SetTweenIn() and SetTweenOut().
class UITweenDelegates {
  public:
    static TweenC* PopupTweenInDelegate(UIComponent* c);
    static TweenC* PopupTweenOutDelegate(UIComponent* c);
    /// Fades meshes and texts out.
    static TweenC* PopupFadeOutDelegate(UIComponent* c);
};
