#pragma once

#include <string>
#include <string_view>

#include "backend/core/Call.h"

namespace Backend {

/// Questions with their answers, and what the support has written, as a part of a page for browsers.
std::string SupportPage(const SampleGame& game, std::string_view locale);

}  // namespace Backend
