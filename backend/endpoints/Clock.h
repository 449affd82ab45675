#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// Changes what time alone has changed since the player's last request: a new day, runes that are over.
void CatchUp(Call& call);

}  // namespace Backend
