#pragma once

#include "ui/core/UILayer.h"
#include "ui/widgets/FrameworkComponents.h"

namespace Brindlemark {

class UITextGround;

/// A short message on a banner that rises a little, stays as long as it takes to read or until the player
/// goes on, and fades out.
class UIForegroundText final : public UILayer {
  public:
    TYPE_NAME(UIForegroundText)
    void Construct(State* parentState);

    /// The position is that of its middle, in shares of the screen from the bottom left. The message that is
    /// shown already stays longer.
    void AddMessage(const std::string& message, float messageFloatLenght, float fadeLength, Vector2 position,
                    float textWidthRelativeToScreen = 0.45f);
    void ClearMessage();
    bool IsShown() const { return m_currentState != ForegroundTextState::InActive; }
    void Step() override;

    // --- On the lobby's, if it is there, with the sound of something that can't be done.

    /// In the middle of the window in which the component is seen. Messages are translated.
    static void AddDefaultFloatingTextToUIElement(const UIComponent* element, const std::string& message,
                                                  float width = 0.45f);
    /// The same without that sound: nothing has gone wrong.
    static void AddHint(const UIComponent* element, const std::string& message, float width = 0.45f);
    /// Over the component, as wide as it is or wider. The offset is in shares of the screen.
    static void AddDefaultFloatingTextToUIElementCenter(
        const UIComponent* element, const std::string& message,
        Vector2 relativeOffSetFromUIElementCenter = Vector2(0), bool muteSound = false);
    /// The lobby's.
    static inline Handle<UIForegroundText> m_foregroundTextCamera;

  private:
    enum class ForegroundTextState { Animating = 0, InActive = 1, StayingPut = 2, Fade = 3 };
    void GoOn(ForegroundTextState state, float length);
    void SetMessageAlpha(float alpha);
    void PlaceMessage();

    Handle<Corbeline::UICTextbox> m_popUpTextBox;
    Handle<UITextGround> m_ground;
    std::string m_currentMessageIdentifier;
    ForegroundTextState m_currentState = ForegroundTextState::InActive;
    /// Seconds that are left of the state.
    float m_currentStateLifeTime = 0;
    float m_currentFloatLenght = 0, m_currentStayPutLenght = 0, m_currentFadeLenght = 0;
    Vector2 m_position{0};
};

}  // namespace Brindlemark
