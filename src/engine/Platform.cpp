/*
 * Gathers facts about the machine and hands a few requests on to SDL. FindOut runs once, on the
 * first call of Info(); later calls return the same record, so a change made through it, such as
 * by SetScreen, reaches every later reader. OpenAddress checks the scheme before it passes the
 * text to g_opener, which is never null because SetAddressOpener puts OpenInBrowser in place of
 * none.
 */
#include "engine/Platform.h"

#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <SDL.h>

#include "base/Crypto.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/WebAddress.h"

namespace Engine {

namespace {

// A file that can't be opened gives an empty text, not an error.
std::string FirstLine(const char* path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return line;
}

/// A digest, since the machine's own identifier is confidential.
std::string UniqueId() {
    return Sha256Hex("varnhold " + FirstLine("/etc/machine-id") + FirstLine("/etc/hostname")).substr(0, 32);
}

float DotsPerInch() {
    float dots = 0;
    // SDL fails here while its video part isn't running. Since Info() keeps the first answer,
    // asking too early leaves 96 for the whole run.
    return SDL_GetDisplayDPI(0, &dots, nullptr, nullptr) == 0 && dots > 0 ? dots : 96;
}

std::string Language() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = "en-US";
    // The first entry is the most preferred one. Its country may be null: "de" alone stays "de",
    // with "AT" it becomes "de-AT".
    if (locales && locales->language) {
        language = locales->language;
        if (locales->country) language += std::string("-") + locales->country;
    }
    SDL_free(locales);
    return language;
}

PlatformInfo FindOut() {
    PlatformInfo info;
    info.dotsPerInch = DotsPerInch();
    info.platform = SDL_GetPlatform();
    info.model = FirstLine("/sys/class/dmi/id/product_name");
    info.uniqueId = UniqueId();
    info.language = Language();
    info.processors = SDL_GetCPUCount();
    info.memoryMegabytes = SDL_GetSystemRAM();
    return info;
}

bool IsInstalled(const char* program) {
    const char* folders = std::getenv("PATH");
    return std::ranges::any_of(Split(folders ? folders : "", ':'), [program](const std::string& folder) {
        return access((std::filesystem::path(folder) / program).c_str(), X_OK) == 0;
    });
}

bool OpenInBrowser(const std::string& address) {
    // The browser gets the address as an argument; no shell reads it. SDL starts this program for it, and
    // never hears whether that was there.
    return IsInstalled("xdg-open") && SDL_OpenURL(address.c_str()) == 0;
}

Platform::AddressOpener g_opener = OpenInBrowser;

}  // namespace

void PlatformInfo::SetScreen(int width, int height, int notch) {
    screenWidth = width;
    screenHeight = height;
    // With a width of 1600 and a notch of 100, the area starts at 100 and is 1500 wide.
    safeArea = {static_cast<float>(notch), 0, static_cast<float>(width - notch), static_cast<float>(height)};
}

bool PlatformInfo::IsLowEnd() const {
    // One condition is enough: a screen of 1280 by 720 is low end with any number of processors,
    // since 720 is at most 800.
    return !copiesTextures || processors <= 2 || memoryMegabytes <= 1999 ||
           std::min(screenWidth, screenHeight) <= 800;
}

namespace Platform {

PlatformInfo& Info() {
    static PlatformInfo info = FindOut();
    return info;
}

int AllocatedMegabytes() {
    constexpr size_t kMegabyte = 1 << 20;
    const auto taken = mallinfo2();  // in small pieces, and in large ones
    return static_cast<int>((taken.uordblks + taken.hblkhd) / kMegabyte);
}

void KeepAwake() {
    SDL_DisableScreenSaver();
}

bool OpenAddress(const std::string& text) {
    static constexpr std::string_view kSchemes[] = {"http", "https", "market", "itms-apps"};
    const auto address = WebAddress::Parse(text);
    if (!address || std::ranges::find(kSchemes, address->scheme) == std::end(kSchemes)) {
        LogWarning("not opened, since it leads neither to the web nor to a store: " + text);
        return false;
    }
    const bool isOpened = g_opener(text);
    // Reached only when the opener failed; a refused scheme has already returned without this
    // call.
    if (!isOpened && s_addressNotOpened) s_addressNotOpened();
    return isOpened;
}

void SetAddressOpener(AddressOpener opener) {
    g_opener = opener ? opener : OpenInBrowser;
}

}  // namespace Platform
}  // namespace Engine
