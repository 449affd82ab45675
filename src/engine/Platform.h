#pragma once

#include <string>

#include "base/Maths.h"

namespace Engine {

enum class DeviceType { Unknown, Handheld, Console, Desktop };
enum class ScreenOrientation { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// What the game can know about the device that it runs on. The loop sets the screen before the game starts;
/// from then on it stays as it is.
struct PlatformInfo {
    int screenWidth = 1600, screenHeight = 900;  ///< pixels
    Rect safeArea{0, 0, 1600, 900};              ///< the part that no notch covers
    float dotsPerInch = 96;
    ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
    bool copiesTextures = true;

    DeviceType type = DeviceType::Desktop;
    std::string platform;  ///< "Linux", "Android" ...
    std::string maker;     ///< only phones tell it
    std::string model;
    std::string uniqueId;  ///< always the same on this device
    std::string language;  ///< "en-US"; phones may join the parts with "_"
    int processors = 1;
    int memoryMegabytes = 0;
    bool inEditor = false;

    std::string applicationVersion = "1.0.0";  ///< whole numbers between dots
    std::string applicationId = "varnhold";

    /// A notch covers that many pixels at the left.
    void SetScreen(int width, int height, int notch = 0);
    /// Such devices get smaller pictures and simpler effects.
    bool IsLowEnd() const;
};

namespace Platform {

/// Found out at first use. Tests change what they need.
PlatformInfo& Info();

/// What the game itself has taken of the memory.
int AllocatedMegabytes();

/// From now on the screen doesn't go dark by itself.
void KeepAwake();

/// Opens an address of the web or of an app store. Answers false for others, and when that failed.
bool OpenAddress(const std::string& address);

/// Who opens addresses; none brings the system's browser back. Tests use it to see what was opened.
using AddressOpener = bool (*)(const std::string& address);
void SetAddressOpener(AddressOpener opener);
/// Told when it couldn't open one, as where no browser is installed.
inline void (*s_addressNotOpened)() = nullptr;

}  // namespace Platform
}  // namespace Engine
