#pragma once

#include <optional>

#include "backend/core/Call.h"

namespace Backend {

/// Since when the camp's gold pile grows that is full now; none when it isn't.
std::optional<int64_t> FullGoldPile(const Context& context, const Account& account);

}  // namespace Backend
