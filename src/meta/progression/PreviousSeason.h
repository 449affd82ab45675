#pragma once

#include "base/Delegate.h"

namespace Brindlemark {

class BmState;

/// Whether this season has shown some: the server may never hear of it, and tell them again.
bool HasSeenPreviousSeason();
/// What the player had earned last season and not claimed: it is shown once, over the lobby's open screen.
/// Calls back when it was seen, or when there is nothing.
void ShowPreviousSeasonRewards(BmState* lobby, const Delegate<void()>& then);

}  // namespace Brindlemark
