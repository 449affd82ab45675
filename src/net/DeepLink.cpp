#include "net/DeepLink.h"

#include "engine/Files.h"
#include "engine/Preferences.h"
#include "engine/Sdk.h"

namespace Preferences = Engine::Preferences;
using Engine::Sdk;

static constexpr const char *kLink = "DLUrl", *kNotification = "DLNotification";

void DeepLink::Share::ShareTextOnPlatform(const std::string& text) {
    Sdk::android->ShareText("", text);
}

void DeepLink::Share::ShareImageOnPlatform(const Bytes& png, const std::string& message) {
    const std::string file = Engine::Files::PersistentFolder() + "/MyImage.png";
    Engine::Files::Write(file, png);
    Sdk::android->ShareImage(file, "", "", message);
}

static std::string Take(const char* key) {
    const std::string text = Preferences::GetText(key);
    if (!text.empty()) Preferences::SetText(key, "");
    return text;
}

std::string DeepLink::Launch::GetLaunchUrl() {
    return Take(kLink);
}

void DeepLink::Launch::SetLaunchUrl(const std::string& link) {
    Preferences::SetText(kLink, link);
}

std::string DeepLink::Launch::GetNotificationPayload() {
    return Take(kNotification);
}
