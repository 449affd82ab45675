#include "content/Pages.h"

#include "content/I18n.h"
#include "data/Config.h"

namespace Corbeline {

std::string PageAddress(const std::string& textKey) {
    const std::string address = I18n::Translate(textKey);
    return address.starts_with('/') ? Config::m_config->SERVER_BASE + address : address;
}

}  // namespace Corbeline
