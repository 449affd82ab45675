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
    /// On the desktop only when the window is hidden or minimised, or shown again. No frames run in between.
    virtual void OnPauseChanged(bool paused) {}
    /// In place of frames, a few times a second: for what reaches a hidden game.
    virtual void OnHidden() {}
    virtual void OnQuit() {}
};

/// How the program was started.
struct LaunchOptions {
    /// All options, a line for each.
    static const char* const kHelp;

    std::string title = "Varnhold";
    int width = 1600, height = 900;
    bool mustFit = true;  ///< makes the window smaller where the display is; not when --size was given
    int notch = 0;        ///< pixels at the left that the game keeps free, as on phones
    int frames = 0;       ///< 0 runs until the window closes
    /// A PNG of what a player would see at that frame, counted from 1; of the last one when none is given.
    std::string shot;
    int shotFrame = 0;
    bool offScreen = false;
    std::string scene;          ///< in assets/scenes/, in place of the one that the program begins with
    bool isHelpWanted = false;  ///< then the program only shows it

    /// Answers an error text for the user, "" when all is well.
    std::string Parse(int count, char** arguments);
};

/// Runs the game until it ends; without a display, off-screen. Gives the program's exit code.
int Run(Application& application, const LaunchOptions& options);

/// Asks the loop to end after this frame. When something has failed, the program's exit code says so.
void Quit(bool hasFailed = false);

bool IsQuitting();

/// One frame without drawing: input, root object, components, deferred destruction, sounds, EndFrame().
/// Tests drive the game with it. `framesToPicture` is as in Input::BeginFrame().
void StepFrame(Application* application, float seconds = 1.0f / 60, int framesToPicture = 1);

}  // namespace Engine
