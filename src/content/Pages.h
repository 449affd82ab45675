#pragma once

#include <string>

namespace Corbeline {

/// The address behind a link, which is a text of its own: of the web, or of a page of the game's server.
std::string PageAddress(const std::string& textKey);
/// Shows it in the system's browser, with the click of what leads there.
void OpenPage(const std::string& textKey);
void OpenAddress(const std::string& address);
void OpenSupport();

}  // namespace Corbeline
