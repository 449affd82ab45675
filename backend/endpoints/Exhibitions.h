#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// Invites a player to battles of others that are shown now.
void ShowBattles(const Context& context, const std::string& player);

}  // namespace Backend
