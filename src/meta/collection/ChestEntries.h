#pragma once

#include "meta/widgets/Reward.h"

namespace Brindlemark {

/// All that is in a chest, thing by thing, in rows that share the place. Each explains itself.
void AddChestEntries(UIComponent* place, const Data::GachaConfigDataObject& chest, int perRow,
                     const RewardSource& source);
/// How many rows that takes, at least one.
int CountRowsOfEntries(const Data::GachaConfigDataObject* chest, int perRow);

}  // namespace Brindlemark
