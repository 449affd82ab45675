#pragma once

#include <string>
#include <vector>

#include "base/Maths.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
enum class TouchType { Direct, Indirect, Stylus };

struct Touch {
    int finger = 0;
    Vector2 position{0};  ///< pixels from the bottom left
    Vector2 delta{0};     ///< since the last frame
    float deltaTime = 0;
    int tapCount = 1;
    TouchPhase phase = TouchPhase::Began;
    TouchType type = TouchType::Direct;
    float pressure = 1;
    float maximumPressure = 1;  ///< never 0
};

enum class Key {
    Escape,
    Enter,
    Backspace,
    Left,
    Right,
    Up,
    Down,
    Space,
    F5,
    F12,
    A,
    D,
    F,
    P,
    Z,
    LeftShift,
    LeftAlt,
};

/// What fingers, the mouse and keys did in this frame. The mouse arrives as a finger.
namespace Input {

/// In the order in which the fingers came down. Each shows one phase a frame, so a quick tap shows as Began
/// in one frame and as Ended in the next.
const std::vector<Touch>& Touches();
bool WentDown(Key key);
bool WentUp(Key key);
/// Also true in the frame of a press that was over before the frame began.
bool IsDown(Key key);
/// How far the mouse wheel was turned, away from the user.
float Wheel();
/// How far to the right, as two fingers on a touch pad do.
float WheelSideways();
/// Text typed in this frame, UTF-8.
const std::string& TypedText();

// --- What happens, reported by the window or by a test player; it shows in the next frame.
void FingerDown(int finger, Vector2 position, float pressure = 1);
void FingerMove(int finger, Vector2 position, float pressure = 1);
void FingerUp(int finger, Vector2 position);
void FingerLost(int finger);
/// Reported again while the key is held, it repeats in the text that is being typed.
void KeyDown(Key key);
void KeyUp(Key key);
void Type(std::string_view text);
/// What an input method has so far, as of a Korean syllable. It ends with "" or by typing.
void Compose(std::string_view text);
void TurnWheel(float steps, float sideways = 0);

/// For the loop: makes what was reported since the last frame current. When the frames until the next
/// picture, with this one, follow each other at once, fingers move evenly through them: else they would seem
/// to jump and stop, and no flick could be told from that.
void BeginFrame(int framesToPicture = 1);
void Reset();

}  // namespace Input

/// The on-screen keyboard. While it is open on a PC, typed text goes to it, Enter is done and Escape cancels;
/// the game doesn't see these keys.
class ScreenKeyboard {
  public:
    enum class Kind { Default = 0, AsciiCapable = 1, NumbersAndPunctuation = 2, Url = 3, NumberPad = 4 };
    struct Options {
        Kind kind = Kind::Default;
        bool autocorrection = false, multiline = false, secure = false, alert = false;
        std::string placeholder;
        int characterLimit = 0;  ///< UTF-16 units; 0 is none
    };

    static void Open(std::string text, const Options& options);
    /// Opens it again as it was, with its text.
    static void Reopen();
    static void Close();
    static bool IsOpen();
    static const std::string& Text();
    static void SetText(std::string text);
    /// Typing has ended, by Enter or by Escape.
    static bool IsDone();
    static bool IsCancelled();
    /// For platforms that show a text field of their own above the keyboard: leaves it out.
    static bool s_hideInput;
};

}  // namespace Engine
