#pragma once

#include <functional>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Input.h"
#include "framework/Main.h"

class UIComponent;

/// Plays as people do: looks for things on the screen, waits until they can be touched, and touches them.
///
///     player.Tap("Retry");
///     player.WaitForState<LobbyBaseState>();
///     EXPECT_EQ(player.TextOf("PlayerName"), "Anna");
///
/// What can't be done ends the test at that line, with a picture of the screen and a list of what was on it.
/// Only pictures draw anything, so play runs as fast as the game can be stepped.
class Player {
  public:
    /// A component: itself, or one that is shown, by its text, its state action or its tag.
    class Thing {
      public:
        Thing(const char* name, std::source_location line = std::source_location::current())
            : m_name(name), m_line(line) {}
        Thing(std::string name, std::source_location line = std::source_location::current())
            : m_name(std::move(name)), m_line(line) {}
        template <std::convertible_to<const UIComponent*> T>
        Thing(const T& component, std::source_location line = std::source_location::current())
            : m_component(component), m_line(line) {}

      private:
        friend class Player;
        std::string m_name;
        const UIComponent* m_component = nullptr;
        std::source_location m_line;
    };

    /// `step` runs a frame.
    explicit Player(std::function<void()> step) : m_step(std::move(step)) {}

    // --- Waiting. Time passes in the game's frames; what the server does takes its own time.

    void Wait(double seconds);
    void WaitUntil(const std::function<bool()>& condition, const char* what = "the condition",
                   std::source_location line = std::source_location::current());
    UIComponent* WaitFor(const Thing& thing);
    void WaitUntilGone(const Thing& thing);
    /// The screen of that class, once the game has come there.
    template <class T>
    T* WaitForState(std::source_location line = std::source_location::current());

    // --- Touching. Each waits until the thing stands still and nothing covers its middle.

    void Tap(const Thing& thing);
    /// The second time whatever is there by then.
    void TapTwice(const Thing& thing);
    void Hold(const Thing& thing, double seconds);
    /// Moves the finger by shares of the screen's height, and lifts it when it has come to rest.
    void Drag(const Thing& thing, Vector2 by, double seconds = 0.5);
    /// Lifts it while it moves.
    void Flick(const Thing& thing, Vector2 by, double seconds = 0.1);
    // For what is no component. Whatever is there gets the touch, at once.
    void TapAt(Vector2 pixel, double seconds = 0.05);
    void FlickAt(Vector2 pixel, Vector2 by, double seconds = 0.1) { Move(pixel, by, seconds, false); }
    void DragAt(Vector2 pixel, Vector2 by, double seconds = 0.5) { Move(pixel, by, seconds, true); }
    /// Once the game asks for a text.
    void Type(std::string_view text);
    void Press(Engine::Key key);

    // --- Looking

    bool Sees(const Thing& thing) const { return !FindAll(thing).empty(); }
    /// A touch on its middle would reach it now.
    bool CanTouch(const Thing& thing) const;
    /// The first text on the thing.
    std::string TextOf(const Thing& thing);
    std::vector<UIComponent*> TouchableThings() const;
    /// Their middles.
    std::vector<Vector2> TouchablePlaces() const;
    /// All that can be read, from the screen on top down.
    std::vector<std::string> Texts() const;
    /// All that is shown, a line each, as failures list it.
    static std::string DescribeScreen();
    /// Adds all that is shown to the catalogue of widgets, while scripts/widgets makes it.
    static void NoteWidgets();
    /// Writes pictures/NAME.png into the build folder.
    void TakePicture(const std::string& name) const;
    /// The texts of what stands on top are large enough, 11 pixels on a screen 900 high, and differ enough
    /// from their ground: 4.5 to 1, large letters 3 to 1.
    void ExpectReadableTexts() const;
    /// They lie on the screen, and within what is drawn below them. What scrolls is left out.
    void ExpectTextsInPlace() const;

  private:
    static std::vector<UIComponent*> FindAll(const Thing& thing);
    UIComponent* WaitUntilTouchable(const Thing& thing);
    void Move(Vector2 start, Vector2 by, double seconds, bool rests);
    [[noreturn]] void Fail(const std::string& what, const std::source_location& line) const;

    std::function<void()> m_step;
};

template <class T>
T* Player::WaitForState(std::source_location line) {
    T* state = nullptr;
    const auto isThere = [&state] {
        state = Main::m_currentGame ? Main::m_currentGame->GetActiveStateOfType<T>() : nullptr;
        return state != nullptr;
    };
    WaitUntil(isThere, "a screen", line);
    return state;
}
