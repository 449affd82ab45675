#include "content/Pages.h"

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "data/Config.h"
#include "engine/Platform.h"

namespace Corbeline {

std::string PageAddress(const std::string& textKey) {
    const std::string address = I18n::Translate(textKey);
    return address.starts_with('/') ? Config::m_config->SERVER_BASE + address : address;
}

void OpenPage(const std::string& textKey) {
    OpenAddress(PageAddress(textKey));
}

void OpenAddress(const std::string& address) {
    Brindlemark::SoundManager::PlayUISound("/UIButtonGeneral");
    Engine::Platform::OpenAddress(address);
}

void OpenSupport() {
    OpenPage("support_url");
}

}  // namespace Corbeline
