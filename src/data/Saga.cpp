#include "data/Saga.h"

#include "data/Gacha.h"
#include "data/Level.h"
#include "data/Members.h"

namespace Brindlemark {

RECORD_MEMBERS(SagaEncounterReward, Corbeline::DataObject, armyPower, maxEnergy, unitUnlocks, resources)
RECORD_MEMBERS(SagaEncounterConfig, Corbeline::DataObject, region, chapter, index, number, energyCost,
               seasonXp, boss, rewards, floatingReward, pathRewards)
RECORD_MEMBERS(SagaEndConfig, Corbeline::DataObject, sagaEndRegion, sagaEndChapter, sagaEndIndex,
               sagaDisabled)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(SagaProgress, DataObject, region, chapter, index, sagaComplete, sagaLevels)
RECORD_MEMBERS(SagaEnergyDataObject, DataObject, watchedAd, usedGemIndex)
RECORD_MEMBERS(SagaEnergyConfig, DataObject, dailyAdsLimit, gemConfig)

}  // namespace Brindlemark::Data
