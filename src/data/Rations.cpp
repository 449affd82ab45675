#include "data/Rations.h"

#include "data/Members.h"

namespace Brindlemark::Data {

RECORD_MEMBERS(RationsConfig, DataObject, rationsPerCycle, rechargeFrequencyPerDay, maxAmount, hourOffset)
RECORD_MEMBERS(RationCounter, DataObject, amount, dt)

}  // namespace Brindlemark::Data
