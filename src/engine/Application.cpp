#include "engine/Application.h"

#include <algorithm>
#include <cctype>
#include <thread>

#include "base/Guard.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Object.h"
#include "base/Text.h"
#include "base/ThreadPool.h"
#include "engine/Audio.h"
#include "engine/FrameClock.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/Window.h"

namespace Engine {

namespace {

bool g_quitting = false, g_hasFailed = false;

bool ParseCount(const std::string& text, int& count) {
    const std::optional<int32_t> number = ParseInt32(text);
    if (!number || *number < 1) return false;
    count = *number;
    return true;
}

bool TakeShot(const std::string& file) {
    if (Graphics::SaveScreen(file)) return true;
    LogError("can't write " + file);
    return false;
}

}  // namespace

const char* const LaunchOptions::kHelp =
    "  --size 1280x720      a window of this size\n"
    "  --notch PIXELS       as on a phone whose notch covers so much of the screen\n"
    "  --offscreen          without a window\n"
    "  --frames N           ends after so many frames\n"
    "  --shot FILE[@FRAME]  saves the last picture, or that of a frame\n"
    "  --scene NAME         shows one of assets/scenes in place of the game\n";

std::string LaunchOptions::Parse(int count, char** arguments) {
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--help") {
            isHelpWanted = true;
            return "";
        }
        if (name == "--offscreen") {
            offScreen = true;
            continue;
        }
        if (name != "--frames" && name != "--shot" && name != "--size" && name != "--notch" &&
            name != "--scene")
            return "there is no option " + name + "; --help lists them";
        if (++i == count) return name + " needs a value";
        const std::string value = arguments[i];
        if (name == "--frames") {
            if (!ParseCount(value, frames)) return "--frames needs a number from 1, not " + value;
        } else if (name == "--notch") {
            if (!ParseCount(value, notch)) return "--notch needs a number of pixels, not " + value;
        } else if (name == "--size") {
            const std::vector<std::string> sides = Split(value, 'x');
            if (sides.size() != 2 || !ParseCount(sides[0], width) || !ParseCount(sides[1], height))
                return "--size needs a width and a height, such as 1600x900, not " + value;
            mustFit = false;
        } else if (name == "--scene") {
            // The name becomes a part of a path.
            const bool isName = std::ranges::all_of(value, [](char c) {
                return std::isalnum(static_cast<unsigned char>(c)) || c == '-' || c == '_';
            });
            if (!isName || value.empty()) return "--scene needs the name of a scene, not " + value;
            scene = value;
        } else {
            const size_t at = value.rfind('@');
            const bool hasFrame = at != std::string::npos && ParseCount(value.substr(at + 1), shotFrame);
            shot = hasFrame ? value.substr(0, at) : value;
        }
    }
    if (frames == 0) frames = shotFrame;
    if (shotFrame > frames) return "--shot wants a frame after the last one";
    return "";
}

void Quit(bool hasFailed) {
    g_quitting = true;
    g_hasFailed |= hasFailed;
}

bool IsQuitting() {
    return g_quitting;
}

void StepFrame(Application* application, float seconds, int framesToPicture) {
    Time::Advance(seconds);
    Input::BeginFrame(framesToPicture);
    if (application) Guarded("Application::OnUpdate", [application] { application->OnUpdate(); });
    Scene::Update();
    if (application) Guarded("Application::OnLateUpdate", [application] { application->OnLateUpdate(); });
    Scene::DestroyMarked();
    Audio::Update(seconds);
    EndFrame();
}

/// Opens a window, or the off-screen device where there is no display for one.
static bool OpenScreen(Window& window, const LaunchOptions& options) {
    if (window.HasDisplay()) {
        if (window.Open(options)) return true;
        Window::ShowError(
            "The game can't open a window that draws with OpenGL ES 3.\n"
            "Without the graphics card it may work: LIBGL_ALWAYS_SOFTWARE=1 ./play");
        return false;
    }
    if (window.IsShutOut()) {
        Window::ShowError("can't reach the display that DISPLAY or WAYLAND_DISPLAY names");
        return false;
    }
    LogInfo("runs off-screen; --frames sets an end, Ctrl+C stops it");
    return Graphics::OpenOffScreen(options.width, options.height);
}

int Run(Application& application, const LaunchOptions& options) {
    g_quitting = g_hasFailed = false;
    Window window(!options.offScreen);
    if (!OpenScreen(window, options)) return 1;
    if (window.IsOpen()) Audio::Open();
    Platform::Info().SetScreen(Graphics::Width(), Graphics::Height(), options.notch);

    bool isShotMissing = !options.shot.empty(), isWell = true;
    FrameClock clock(FrameClock::Clock::now());
    Guarded("Application::OnStart", [&] { application.OnStart(); });
    for (int frame = 1; !g_quitting; ++frame) {
        window.HandleEvents(application);
        std::this_thread::sleep_until(clock.Next(FrameClock::Clock::now()));
        // Off-screen all frames are equally long, so that pictures can be repeated.
        const int framesToPicture = window.IsOpen() ? clock.FramesToPicture() : 1;
        StepFrame(&application, window.IsOpen() ? clock.Seconds() : FrameClock::UsualLength(),
                  framesToPicture);

        if (frame == options.frames) Quit();
        const bool isShot = isShotMissing && (frame == options.shotFrame || g_quitting);
        const bool isShown = window.IsOpen() && framesToPicture == 1;
        if (isShown || isShot) Graphics::DrawFrame();
        if (isShot) {
            isWell = TakeShot(options.shot);
            isShotMissing = false;
        }
        if (isShown) window.Show();
    }
    Guarded("Application::OnQuit", [&] { application.OnQuit(); });

    SharedThreadPool().Stop();
    Scene::Reset();
    Audio::Close();
    EndFrame();
    Resources::UnloadAhead();
    Resources::UnloadUnused();
    EndFrame();
    Graphics::Close();
    return isWell && !g_hasFailed ? 0 : 1;
}

}  // namespace Engine
