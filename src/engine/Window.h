#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Maths.h"

struct SDL_KeyboardEvent;
struct SDL_TouchFingerEvent;
struct SDL_Window;
union SDL_Event;

namespace Engine {

class Application;
struct LaunchOptions;

/// The game's window and what the system reports through it. Without a display only signals to stop arrive.
class Window {
  public:
    /// The mouse is this finger; those on a touch screen count from the next one.
    static constexpr int kMouse = 0;

    explicit Window(bool wantsDisplay);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Says why there is no game, in a box of the desktop's own where there is a desktop.
    static void ShowError(const std::string& text);

    bool HasDisplay() const { return m_hasDisplay; }
    /// There is a desktop, but it doesn't let the game in.
    bool IsShutOut() const { return m_isShutOut; }

    /// Opens the window with a context that is ready to draw. Answers whether that worked.
    bool Open(const LaunchOptions& options);
    bool IsOpen() const { return m_context != nullptr; }

    /// Shows what was drawn.
    void Show();

    /// Shows the open window again, before all others.
    static void BringForward();

    /// Hands on what happened since the last frame. While the window can't be seen, waits for its return.
    void HandleEvents(Application& application);

  private:
    static bool ReachDisplay();
    void Handle(const SDL_Event& event, Application& application);
    void HandleWindow(uint8_t what, Application& application);
    void HandleKey(const SDL_KeyboardEvent& event);
    void HandleFinger(const SDL_TouchFingerEvent& touch);
    void LoseFingers();
    void FollowKeyboard();
    void PlaceInputMethod();
    void EndComposition();
    void SetPaused(bool paused, Application& application);
    void TakeSize();
    void FillScreen(bool fills);
    Vector2 MousePlace(int x, int y) const;
    Vector2 ToPixels(float x, float y) const;
    Vector2 ToUnits(Vector2 pixels) const;
    int NumberOf(const SDL_TouchFingerEvent& event);
    /// Has keys arrive behind what an input method made of those before.
    static void ArrangeInputMethod();

    struct Finger {
        int64_t id = 0;
        bool isDown = false;
    };

    static inline SDL_Window* s_shown = nullptr;

    SDL_Window* m_window = nullptr;
    void* m_context = nullptr;
    int m_width = 0, m_height = 0;  ///< in pixels, as it is now
    bool m_hasDisplay = false, m_isShutOut = false;
    bool m_paused = false;
    bool m_composes = false;     ///< what the input method has isn't handed over yet
    bool m_wasShortcut = false;  ///< the last event; some layouts type a letter with it
    bool m_wasTouched = false;   ///< since the mouse last moved
    Rect m_textPlace;            ///< as the input method knows it, in the window's units
    std::vector<Finger> m_fingers;
};

}  // namespace Engine
