#pragma once

#include <string>

namespace Engine {

/// What the engine calls on the game's root.
class Application {
  public:
    virtual ~Application() = default;
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnFocusChanged(bool focused) {}
    /// On the desktop only when the window is hidden or minimised, or shown again.
    virtual void OnPauseChanged(bool paused) {}
    virtual void OnQuit() {}
};

/// How the program was started: --frames N, --shot FILE[@FRAME], --size WxH, --offscreen.
struct LaunchOptions {
    int width = 1600, height = 900;
    int frames = 0;  ///< 0 runs until the window closes
    /// A PNG of what a player would see; of the last frame when no frame is given.
    std::string shot;
    int shotFrame = -1;
    bool offScreen = false;

    /// Answers an error text for the user, "" when all is well.
    std::string Parse(int count, char** arguments);
};

/// Runs the game until it ends; without a display, off-screen. Gives the program's exit code.
int Run(Application& application, const LaunchOptions& options);

/// Asks the loop to end after this frame.
void Quit();

/// One frame without drawing: input, root object, components, deferred destruction, sounds, web, EndFrame().
/// Tests drive the game with it.
void StepFrame(Application* application, float seconds = 1.0f / 60);

}  // namespace Engine
