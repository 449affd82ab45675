#pragma once

#include "common/BmState.h"
#include "data/Callbacks.h"

namespace Brindlemark {

/// Callbacks for a request that runs beside what the player does: `taken` takes the answer over, and
/// `refused` takes back what the game has done ahead. What was spent comes back by itself. A screen that
/// waits for its answer uses Awaited().
Corbeline::RequestCallbacks Answered(BmState* screen, Corbeline::HttpCallback taken,
                                     Corbeline::ErrorCallback refused);

}  // namespace Brindlemark
