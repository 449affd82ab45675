#pragma once

#include "data/DataObject.h"

namespace Brindlemark {

class GenericItemData;

// The saga leads through regions, their chapters, and the encounters in these.

/// What a won encounter gives.
class SagaEncounterReward : public Corbeline::DataObject {
  public:
    RECORD(SagaEncounterReward)
    // New limits.
    std::optional<int> armyPower;
    std::optional<int> maxEnergy;
    std::vector<std::string> unitUnlocks;
    std::vector<Ref<GenericItemData>> resources;
};

/// A battle of the saga.
class SagaEncounterConfig : public Corbeline::DataObject {
  public:
    RECORD(SagaEncounterConfig)
    int region = 0;
    int chapter = 0;
    int index = 0;
    int number = 0;  ///< in the whole saga, from 1
    int energyCost = 0;
    int seasonXp = 0;
    bool boss = false;
    Ref<SagaEncounterReward> rewards;
    // On the map.
    Ref<GenericItemData> floatingReward;
    std::vector<Ref<GenericItemData>> pathRewards;
};

/// The saga's last encounter.
class SagaEndConfig : public Corbeline::DataObject {
  public:
    RECORD(SagaEndConfig)
    int sagaEndRegion = 0;
    int sagaEndChapter = 0;
    int sagaEndIndex = 0;
    bool sagaDisabled = false;
};

namespace Data {

using Corbeline::DataObject;

class PremadeLevelData;

/// Where a player is.
class SagaProgress : public DataObject {
  public:
    RECORD(SagaProgress)
    int region = 0;
    int chapter = 0;
    int index = 0;
    bool sagaComplete = false;
    std::vector<Ref<PremadeLevelData>> sagaLevels;  ///< of the next encounters
};

/// What the next battle takes.
enum class SagaButtonState { ENERGY, ADS, GEMS };

/// How often a player has paid for battles with something else than energy.
class SagaEnergyDataObject : public DataObject {
  public:
    RECORD(SagaEnergyDataObject)
    int watchedAd = 0;
    int usedGemIndex = 0;  ///< the place of the next price
};

/// What players can pay with when they are out of energy.
class SagaEnergyConfig : public DataObject {
  public:
    RECORD(SagaEnergyConfig)
    int dailyAdsLimit = 0;
    std::vector<int> gemConfig;  ///< the prices of one battle after the other
};

}  // namespace Data
}  // namespace Brindlemark
