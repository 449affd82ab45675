#include "engine/Window.h"

#include <SDL.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <algorithm>
#include <cmath>
#include <csignal>
#include <iterator>

#include "base/Guard.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Object.h"
#include "engine/Application.h"
#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Input.h"
#include "engine/Pointer.h"
#include "engine/TextEdit.h"
#include "engine/Texture.h"
#include "engine/Time.h"

namespace Engine {

namespace {

constexpr std::pair<SDL_Keycode, Key> kKeys[] = {
    {SDLK_ESCAPE, Key::Escape},
    {SDLK_AC_BACK, Key::Escape},
    {SDLK_RETURN, Key::Enter},
    {SDLK_KP_ENTER, Key::Enter},
    {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_LEFT, Key::Left},
    {SDLK_RIGHT, Key::Right},
    {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},
    {SDLK_SPACE, Key::Space},
    {SDLK_F5, Key::F5},
    {SDLK_F12, Key::F12},
    {SDLK_a, Key::A},
    {SDLK_d, Key::D},
    {SDLK_f, Key::F},
    {SDLK_p, Key::P},
    {SDLK_z, Key::Z},
    {SDLK_LSHIFT, Key::LeftShift},
    {SDLK_LALT, Key::LeftAlt},
};

/// What they do while a text is typed.
constexpr struct {
    SDL_Keycode code;
    bool withControl;
    TextCommand command;
} kTextKeys[] = {
    {SDLK_LEFT, false, TextCommand::Back},
    {SDLK_RIGHT, false, TextCommand::On},
    {SDLK_LEFT, true, TextCommand::WordBack},
    {SDLK_RIGHT, true, TextCommand::WordOn},
    {SDLK_HOME, false, TextCommand::ToBegin},
    {SDLK_UP, false, TextCommand::ToBegin},
    {SDLK_END, false, TextCommand::ToEnd},
    {SDLK_DOWN, false, TextCommand::ToEnd},
    {SDLK_a, true, TextCommand::SelectAll},
    {SDLK_DELETE, false, TextCommand::EraseOn},
    {SDLK_BACKSPACE, true, TextCommand::EraseWordBack},
    {SDLK_DELETE, true, TextCommand::EraseWordOn},
    {SDLK_c, true, TextCommand::Copy},
    {SDLK_x, true, TextCommand::Cut},
    {SDLK_v, true, TextCommand::Paste},
};

/// What a key stands for. One that writes no Latin letter has that of its place.
SDL_Keycode MeaningOf(const SDL_Keysym& key) {
    constexpr SDL_Keycode kGreek = 0x370;  // follows the Latin letters
    const bool isForeign = key.sym >= kGreek && !(key.sym & SDLK_SCANCODE_MASK);
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    return isForeign && isLetter ? SDLK_a + (key.scancode - SDL_SCANCODE_A) : key.sym;
}

bool IsSet(const char* variable) {
    const char* value = SDL_getenv(variable);
    return value && *value;
}

/// Without one the library would complain loudly, or take over the machine's text console.
bool HasDisplayServer() {
    return std::string_view(SDL_GetPlatform()) != "Linux" || IsSet("DISPLAY") || IsSet("WAYLAND_DISPLAY");
}

/// Where X runs under Wayland, the pointer on the screen isn't its own.
bool HasPointerOfX() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && std::string_view(driver) == "x11" && !IsSet("WAYLAND_DISPLAY");
}

/// As many pixels as asked for in the screen's form, so that the picture can fill that; fewer where they
/// leave no room for a title bar, and as much below it: the window stands in the middle.
SDL_Point FittingSize(int width, int height) {
    constexpr int kBars = 64;
    SDL_Rect screen, room;
    if (SDL_GetDisplayBounds(0, &screen) != 0 || SDL_GetDisplayUsableBounds(0, &room) != 0)
        return {width, height};
    const double form = std::clamp(static_cast<double>(screen.w) / screen.h, 5.0 / 4, 20.0 / 9);
    int fitting = RoundToInt32(
        std::min({std::sqrt(width * height / form), room.w / form, static_cast<double>(room.h - kBars)}));
    // Else a line of the full screen could stay black.
    while (std::abs(std::remainder(fitting * form, 1)) > 0.1)
        --fitting;
    return {RoundToInt32(fitting * form), fitting};
}

/// How much larger than its picture the window is. X counts the pixels of dense screens; there it takes as
/// much of the screen as on one of 2560x1440.
double ScaleOnDenseScreens(int height) {
    SDL_Rect screen;
    if (SDL_GetDisplayBounds(0, &screen) != 0) return 1;
    const double scale = std::max(1.0, std::min(screen.w / 2560.0, screen.h / 1440.0));
    return std::round(scale * height) / height;  // else a line of the window could stay black
}

}  // namespace

Window::Window(bool wantsDisplay) {
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    const bool hasServer = wantsDisplay && HasDisplayServer();
    m_hasDisplay = hasServer && ReachDisplay();
    m_isShutOut = hasServer && !m_hasDisplay;
    if (m_hasDisplay)
        ArrangeInputMethod();
    else
        SDL_Init(SDL_INIT_EVENTS);
}

Window::~Window() {
    if (m_context) SDL_GL_DeleteContext(m_context);
    s_shown = nullptr;
    if (m_window) SDL_DestroyWindow(m_window);
    SDL_Quit();
}

void Window::ShowError(const std::string& text) {
    LogError(text);
    // While the box waits nobody asks for the signals that the library catches.
    for (const int ending : {SIGINT, SIGTERM})
        std::signal(ending, SIG_DFL);
    // The box is a process of its own. It ends with this one.
    pthread_atfork(nullptr, nullptr, [] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
    const bool isEnding = SDL_QuitRequested();  // since it was asked to before
    if (HasDisplayServer() && !isEnding)
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Varnhold", text.c_str(), nullptr);
}

static void ShowIcon(SDL_Window* window) {
    const auto file = Files::Read(Files::ShippedFolder() + "/title/icon.png");
    const Ref<Texture> picture = file ? Texture::FromPicture(*file, "icon") : nullptr;
    if (!picture) return;
    const int width = picture->Width(), height = picture->Height();
    std::vector<Color32> pixels;  // from the top
    for (int y = height - 1; y >= 0; y--)
        std::ranges::copy(picture->Pixels(0, y, width, 1), std::back_inserter(pixels));
    SDL_Surface* icon = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, 4 * width,
                                                           SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, icon);
    SDL_FreeSurface(icon);
}

bool Window::Open(const LaunchOptions& options) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    const SDL_Point size = options.mustFit ? FittingSize(options.width, options.height)
                                           : SDL_Point{options.width, options.height};
    const double scale = options.mustFit ? ScaleOnDenseScreens(size.y) : 1;
    m_window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                RoundToInt32(size.x * scale), RoundToInt32(size.y * scale),
                                SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (m_window) m_context = SDL_GL_CreateContext(m_window);
    if (!m_context) {
        LogError(SDL_GetError());
        return false;
    }
    s_shown = m_window;
    ShowIcon(m_window);
    SDL_SetWindowMinimumSize(m_window, size.x / 4, size.y / 4);
    SDL_GL_SetSwapInterval(0);
    int width = 0, height = 0;
    SDL_GetWindowSize(m_window, &width, &height);
    if (!Graphics::Attach(RoundToInt32(width / scale), RoundToInt32(height / scale))) return false;
    TakeSize();
    return true;
}

/// Where screens are dense, the window has more pixels than its size says.
void Window::TakeSize() {
    SDL_GL_GetDrawableSize(m_window, &m_width, &m_height);
    Graphics::SetWindowSize(m_width, m_height);
}

void Window::Show() {
    Graphics::ScaleIntoWindow();
    SDL_GL_SwapWindow(m_window);
}

void Window::BringForward() {
    if (!s_shown) return;
    if (SDL_GetWindowFlags(s_shown) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(s_shown);
    SDL_ShowWindow(s_shown);
    SDL_RaiseWindow(s_shown);
}

void Window::HandleEvents(Application& application) {
    SDL_Event event;
    while (SDL_PollEvent(&event))
        Handle(event, application);
    while (m_paused && !IsQuitting()) {
        constexpr int kPauseMs = 250;
        const uint32_t start = SDL_GetTicks();
        if (SDL_WaitEventTimeout(&event, kPauseMs)) Handle(event, application);
        if (!m_paused) break;
        Time::Advance(static_cast<float>(SDL_GetTicks() - start) / 1000);
        Guarded("Application::OnHidden", [&application] { application.OnHidden(); });
        EndFrame();
    }
    FollowKeyboard();
}

/// Input methods get keys only while a text is open; phones show their keyboard then.
void Window::FollowKeyboard() {
    if (!ScreenKeyboard::IsOpen()) {
        if (SDL_IsTextInputActive()) SDL_StopTextInput();
        return;
    }
    if (!SDL_IsTextInputActive()) {
        SDL_StartTextInput();
        SDL_PumpEvents();
        SDL_FlushEvents(SDL_TEXTEDITING, SDL_TEXTINPUT);  // of the text before
    }
    if (m_window) PlaceInputMethod();
}

/// It lists its signs below the text.
void Window::PlaceInputMethod() {
    const Rect& text = KeyboardPlace();
    const Vector2 corner = ToUnits({text.x, text.y + text.height});
    const Vector2 size = ToUnits({text.x + text.width, text.y}) - corner;
    const Rect place{corner.x, corner.y, size.x, size.y};
    if (place == m_textPlace) return;
    m_textPlace = place;
    const SDL_Rect rounded{RoundToInt32(place.x), RoundToInt32(place.y), RoundToInt32(place.width),
                           RoundToInt32(place.height)};
    SDL_SetTextInputRect(&rounded);
}

/// As desktops do it when a click puts the cursor elsewhere.
void Window::EndComposition() {
    if (!std::exchange(m_composes, false)) return;
    Input::EditText(TextCommand::Settle);
    SDL_StopTextInput();
}

void Window::Handle(const SDL_Event& event, Application& application) {
    const bool followsShortcut = std::exchange(m_wasShortcut, false);
    switch (event.type) {
        case SDL_QUIT:
            return Quit();
        case SDL_WINDOWEVENT:
            return HandleWindow(event.window.event, application);
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button != SDL_BUTTON_LEFT) return;
            EndComposition();
            return Input::FingerDown(kMouse, MousePlace(event.button.x, event.button.y));
        case SDL_MOUSEMOTION:
            m_wasTouched = false;
            return Input::FingerMove(kMouse, MousePlace(event.motion.x, event.motion.y));
        case SDL_MOUSEBUTTONUP:
            LoseFingers();
            if (event.button.button != SDL_BUTTON_LEFT) return;
            return Input::FingerUp(kMouse, MousePlace(event.button.x, event.button.y));
        case SDL_MOUSEWHEEL:
            Input::PointTo(MousePlace(event.wheel.mouseX, event.wheel.mouseY));
            return Input::TurnWheel(event.wheel.preciseY, event.wheel.preciseX);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return HandleFinger(event.tfinger);
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return HandleKey(event.key);
        case SDL_TEXTINPUT:
            m_composes = false;
            if (!followsShortcut) Input::Type(event.text.text);
            return;
        case SDL_TEXTEDITING:
            m_composes = event.edit.text[0];
            return Input::Compose(event.edit.text);
    }
}

void Window::HandleWindow(uint8_t what, Application& application) {
    switch (what) {
        case SDL_WINDOWEVENT_HIDDEN:
        case SDL_WINDOWEVENT_MINIMIZED:
            return SetPaused(true, application);
        case SDL_WINDOWEVENT_SHOWN:
        case SDL_WINDOWEVENT_RESTORED:
            return SetPaused(false, application);
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            if (m_window) TakeSize();
            return;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            Guarded("Application::OnFocusChanged",
                    [&] { application.OnFocusChanged(what == SDL_WINDOWEVENT_FOCUS_GAINED); });
    }
}

void Window::SetPaused(bool paused, Application& application) {
    if (paused == m_paused) return;
    m_paused = paused;
    paused ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver();  // nobody watches a hidden game
    Audio::SetPaused(paused);
    Guarded("Application::OnPauseChanged", [&] { application.OnPauseChanged(paused); });
}

void Window::FillScreen(bool fills) {
    SDL_SetWindowFullscreen(m_window, fills ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Window::HandleKey(const SDL_KeyboardEvent& event) {
    const SDL_Keycode pressed = MeaningOf(event.keysym);
    if (pressed == SDLK_F11 || (pressed == SDLK_RETURN && event.keysym.mod & KMOD_ALT)) {
        if (event.type == SDL_KEYDOWN && !event.repeat)
            FillScreen(!(SDL_GetWindowFlags(m_window) & SDL_WINDOW_FULLSCREEN));
        return;
    }
    const bool withControl = event.keysym.mod & KMOD_CTRL;
    if (ScreenKeyboard::IsOpen() && event.type == SDL_KEYDOWN) {
        m_wasShortcut = withControl;
        for (const auto& key : kTextKeys) {
            if (key.code == pressed && key.withControl == withControl)
                return Input::EditText(key.command, event.keysym.mod & KMOD_SHIFT);
        }
    }
    for (const auto& [code, key] : kKeys) {
        if (code == pressed) event.type == SDL_KEYDOWN ? Input::KeyDown(key) : Input::KeyUp(key);
    }
}

void Window::HandleFinger(const SDL_TouchFingerEvent& touch) {
    const int finger = NumberOf(touch);
    const Vector2 place = ToPixels(touch.x, touch.y);
    m_wasTouched = true;
    if (touch.type == SDL_FINGERMOTION) return Input::FingerMove(finger, place, touch.pressure);
    if (touch.type == SDL_FINGERUP) {
        m_fingers[static_cast<size_t>(finger - kMouse - 1)].isDown = false;
        return Input::FingerUp(finger, place);
    }
    EndComposition();
    Input::FingerDown(finger, place, touch.pressure);
}

/// X tells nothing more of those that were down while a button of the mouse was pressed.
void Window::LoseFingers() {
    for (size_t i = 0; i < m_fingers.size(); ++i)
        if (std::exchange(m_fingers[i].isDown, false)) Input::FingerLost(kMouse + 1 + static_cast<int>(i));
}

/// From the window's units to pixels. X takes the pointer along with a finger; events of a mouse that hasn't
/// moved since don't know it.
Vector2 Window::MousePlace(int x, int y) const {
    if (m_wasTouched && HasPointerOfX()) {
        int left = 0, top = 0;
        SDL_GetWindowPosition(m_window, &left, &top);
        SDL_GetGlobalMouseState(&x, &y);
        x -= left;
        y -= top;
    }
    int width = 1, height = 1;
    SDL_GetWindowSize(m_window, &width, &height);
    return ToPixels((static_cast<float>(x) + 0.5f) / static_cast<float>(width),
                    (static_cast<float>(y) + 0.5f) / static_cast<float>(height));
}

/// From shares of the window, counted from the top left, to pixels of the picture in it.
Vector2 Window::ToPixels(float x, float y) const {
    const Vector2 place(x * static_cast<float>(m_width), (1 - y) * static_cast<float>(m_height));
    const Rect picture = Graphics::PlaceInWindow(m_width, m_height);
    return (place - Vector2(picture.x, picture.y)) / Vector2(picture.width, picture.height) *
           Vector2(Graphics::Width(), Graphics::Height());
}

/// From pixels of the picture to the window's units, counted from the top left.
Vector2 Window::ToUnits(Vector2 pixels) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(m_window, &width, &height);
    const Rect picture = Graphics::PlaceInWindow(m_width, m_height);
    const Vector2 share =
        (Vector2(picture.x, picture.y) +
         pixels * Vector2(picture.width, picture.height) / Vector2(Graphics::Width(), Graphics::Height())) /
        Vector2(m_width, m_height);
    return Vector2(share.x, 1 - share.y) * Vector2(width, height);
}

/// The system's numbers for fingers may be of any size; the game sees small ones, which are used again.
int Window::NumberOf(const SDL_TouchFingerEvent& event) {
    size_t free = m_fingers.size();
    for (size_t i = m_fingers.size(); i-- > 0;) {
        if (!m_fingers[i].isDown) {
            free = i;
        } else if (m_fingers[i].id == event.fingerId) {
            return kMouse + 1 + static_cast<int>(i);
        }
    }
    if (free == m_fingers.size()) m_fingers.emplace_back();
    m_fingers[free] = {event.fingerId, true};
    return kMouse + 1 + static_cast<int>(free);
}

}  // namespace Engine
