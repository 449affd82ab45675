#include <SDL.h>
#include <X11/Xutil.h>

#include "base/Log.h"
#include "engine/Window.h"

namespace Engine {

static void DrawThroughEgl(Display* server) {
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    // It then draws 8 bits for each colour where it can, so the window needs them on any screen.
    XVisualInfo window;
    const int screen = DefaultScreen(server);
    if (DefaultDepth(server, screen) != 24 && XMatchVisualInfo(server, screen, 32, TrueColor, &window))
        SDL_SetHint(SDL_HINT_VIDEO_X11_WINDOW_VISUALID, std::to_string(window.visualid).c_str());
}

/// On X the library draws by way of GLX: through EGL its versions of 2025 open no window with closed drivers.
/// But there are servers without GLX.
bool Window::ReachDisplay() {
    // Else, where it reaches neither, it draws what nobody sees, or takes over the machine's text console.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");
    // Desktops show the first as what keeps the screen on, the second where the window has no other name.
    SDL_SetHint(SDL_HINT_APP_NAME, "Varnhold");
    SDL_setenv("SDL_VIDEO_X11_WMCLASS", "Varnhold", 0);
    // Else KDE does without the effects of the whole desktop while the window is open.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // By itself X ends the game at the first error. After one of GLX the library goes on with EGL.
    XSetErrorHandler([](Display*, XErrorEvent* error) {
        LogOnce(LogLevel::Warning, "X reports error " + std::to_string(error->error_code) + " for request " +
                                       std::to_string(error->request_code) + "." +
                                       std::to_string(error->minor_code));
        return 0;
    });
    // Else the window has a table of colours of its own, which some screens then use for all that they show.
    SDL_setenv("SDL_VIDEO_X11_NODIRECTCOLOR", "1", 0);
    // Closed drivers don't know this wish to draw without the card, so they have to be kept out.
    if (SDL_GetHintBoolean("LIBGL_ALWAYS_SOFTWARE", SDL_FALSE)) {
        SDL_setenv("__GLX_VENDOR_LIBRARY_NAME", "mesa", 0);
        SDL_setenv("__EGL_VENDOR_LIBRARY_FILENAMES", "/usr/share/glvnd/egl_vendor.d/50_mesa.json", 0);
    }
    Display* server = XOpenDisplay(nullptr);
    int unused = 0;
    if (server && !XQueryExtension(server, "GLX", &unused, &unused, &unused)) DrawThroughEgl(server);
    const bool isReached = SDL_Init(SDL_INIT_VIDEO) == 0;
    if (server) XCloseDisplay(server);  // not before: some servers start anew when the last program leaves
    return isReached;
}

}  // namespace Engine
