#pragma once

#include "backend/core/Call.h"

namespace Backend {

enum class AdPlace { Camp, Chest, Victory };
/// Counts an ad that was watched; refuses one too many in a day or too soon.
void CountAd(Call& call, AdPlace place);

}  // namespace Backend
