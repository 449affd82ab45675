#include <SDL.h>
#include <SDL_syswm.h>

#include <algorithm>

#include "base/Text.h"
#include "engine/Platform.h"
#include "engine/Window.h"

namespace Engine {

namespace {

bool g_composes = false, g_hasComposed = false;

/// Has the library ask what the input method had to say before this key, or because of it. By itself it does
/// so after all keys of a frame, so that a blank would come before the syllable that it ends. A key that is
/// pressed at this very moment may overtake this one, so those who never compose are spared it.
void HearInputMethod(const SDL_KeyboardEvent& key) {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(SDL_GetWindowFromID(key.windowID), &system) ||
        system.subsystem != SDL_SYSWM_X11 || !SDL_IsTextInputActive())
        return;
    Display* display = system.info.x11.display;
    std::vector<XEvent> laterKeys;
    for (XEvent event; XCheckMaskEvent(display, KeyPressMask | KeyReleaseMask, &event);)
        laterKeys.push_back(event);
    SDL_PumpEvents();
    for (; !laterKeys.empty(); laterKeys.pop_back())
        XPutBackEvent(display, &laterKeys.back());
}

// --- Debian 12's method for Korean keeps every key, and hands those that it doesn't use back in a way that
// the library doesn't know. With a modifier that keyboards lack, it lets them pass.

bool g_isKorean = false;  // what was written last

/// By the keys' places, in X's numbers: the three rows of letters, and what switches to Korean and to Hanja.
bool WritesKorean(const XKeyEvent& key) {
    constexpr unsigned kPlaces[][2] = {{24, 33}, {38, 46}, {52, 58}, {75, 75}, {108, 108}, {130, 131}};
    constexpr unsigned kBackspace = 22, kSpace = 65;
    if (key.keycode == kBackspace) return g_composes;
    if (key.keycode == kSpace) return key.state & ShiftMask;
    return std::ranges::any_of(
        kPlaces, [&key](const auto& row) { return key.keycode >= row[0] && key.keycode <= row[1]; });
}

void Watch(const char* composed) {
    size_t i = 0;
    g_composes = composed[0];
    if (!g_composes) return;
    g_hasComposed = true;
    const char32_t letter = NextCharacter(composed, i);
    g_isKorean = (letter >= 0x3131 && letter <= 0x318e) || (letter >= 0xac00 && letter <= 0xd7a3);
}

/// Called before the input method gets the key.
void LetPass(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11 || message.msg.x11.event.type != KeyPress) return;
    const bool passes = g_isKorean && !WritesKorean(message.msg.x11.event.xkey);
    const int held = SDL_GetModState() & ~KMOD_MODE;
    SDL_SetModState(static_cast<SDL_Keymod>(passes ? held | KMOD_MODE : held));
}

/// Sees each event when it arrives, and answers whether the game gets it.
int Arrange(void*, SDL_Event* event) {
    if (event->type == SDL_KEYDOWN && g_hasComposed) HearInputMethod(event->key);
    if (event->type == SDL_TEXTEDITING) Watch(event->edit.text);
    if (event->type == SDL_SYSWMEVENT) LetPass(*event->syswm.msg);
    return event->type != SDL_SYSWMEVENT;
}

}  // namespace

void Window::ArrangeInputMethod() {
    SDL_SetEventFilter(Arrange, nullptr);
    if (SDL_VERSION_ATLEAST(2, 28, 0)) return;
    g_isKorean = Platform::Info().language.starts_with("ko");
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
}

}  // namespace Engine
