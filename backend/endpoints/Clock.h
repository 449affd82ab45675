#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// What the time since the player's last request has changed.
void CatchUp(Call& call);

}  // namespace Backend
