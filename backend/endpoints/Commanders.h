#pragma once

#include "backend/core/Call.h"

namespace Backend {

/// Takes away runes whose hours are over.
void DropExpiredRunes(Call& call);
/// Gives back those that were taken last, since the clock was wrong.
void BringRunesBack(Call& call);

}  // namespace Backend
