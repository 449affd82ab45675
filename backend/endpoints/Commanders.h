#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// Runes hold for some hours.
void DropExpiredRunes(Call& call);
/// Those that were dropped last: the clock was wrong.
void BringRunesBack(Call& call);

}  // namespace Backend
