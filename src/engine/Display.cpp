#include <SDL.h>
#include <SDL_syswm.h>

#include "base/Log.h"
#include "engine/Window.h"

namespace Engine {

/// On X the library draws by way of GLX. Through EGL its versions of 2025 open no window with closed drivers,
/// and garble screens that don't have 8 bits for each colour. But there are servers without GLX.
bool Window::ReachDisplay() {
    // By itself X ends the game at the first error. After one of GLX the library goes on with EGL.
    XSetErrorHandler([](Display*, XErrorEvent* error) {
        LogOnce(LogLevel::Warning, "X reports error " + std::to_string(error->error_code) + " for request " +
                                       std::to_string(error->request_code) + "." +
                                       std::to_string(error->minor_code));
        return 0;
    });
    // Else the window has a table of colours of its own, which some screens then use for all that they show.
    SDL_setenv("SDL_VIDEO_X11_NODIRECTCOLOR", "1", 0);
    Display* server = XOpenDisplay(nullptr);
    int unused = 0;
    if (server && !XQueryExtension(server, "GLX", &unused, &unused, &unused))
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    const bool isReached = SDL_Init(SDL_INIT_VIDEO) == 0;
    if (server) XCloseDisplay(server);  // not before: some servers start anew when the last program leaves
    return isReached;
}

}  // namespace Engine
