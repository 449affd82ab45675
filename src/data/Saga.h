#pragma once

#include "data/DataObject.h"

namespace Brindlemark {

class GenericItemData;

// The saga leads through regions, their chapters, and the encounters in these.

/// A place in the saga.
struct SagaPosition {
    int region = 0;
    int chapter = 0;
    int index = 0;
    bool operator==(const SagaPosition&) const = default;
};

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

    SagaPosition Position() const { return {region, chapter, index}; }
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

class PlayerUnlocks;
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

    SagaPosition Position() const { return {region, chapter, index}; }
};

/// All encounters and what they open.
class SagaConfig {
  public:
    void SetSagaEncounterConfigs(std::vector<Ref<SagaEncounterConfig>> encounters);
    Ref<SagaEndConfig> m_sagaEndConfig;

    /// The encounter that unlocks a unit group, or none.
    SagaEncounterConfig* GetSagaEncounterConfig(std::string_view unitGroupName) const;
    /// The encounter at a place, or none.
    SagaEncounterConfig* GetSagaEncounterConfig(const SagaPosition& position) const;
    SagaEncounterConfig* GetSagaEncounterConfig(int progressionValue) const {
        return GetSagaEncounterConfig(CreateFromProgressValue(progressionValue));
    }
    SagaEncounterConfig* GetPreviousEncounter(const SagaPosition& position) const;
    /// Whether a player who is there has a unit group from the saga.
    bool IsUnitUnlocked(std::string_view unitGroupName, const SagaProgress& progress) const;

    // What won encounters have raised the limits to.
    int GetMaxArmyPower(const SagaPosition& position) const;
    int GetMaxEnergy(const SagaPosition& position) const;

    /// Orders places: 10 for a chapter and 30 for a region. Region 0 counts as region 1.
    static int CreateProgressValue(const SagaPosition& position);
    /// Another count: its first three are all of region 0, and the fourth begins region 1.
    static SagaPosition CreateFromProgressValue(int progressValue);

    static int RanksInSaga() { return 16; }
    static int ChaptersInRank(int rank) { return rank <= 7 ? 3 : rank <= 12 ? 4 : 5; }
    static int LevelsInChapter(int /*rank*/) { return 10; }

    /// The names of the unit groups that a region unlocks, in its order. With `unlocked`, those in it come
    /// first, and both parts are in the order of their encounters' numbers.
    std::vector<std::string> GetAllUnitUnlocksInRegion(int region,
                                                       const PlayerUnlocks* unlocked = nullptr) const;

  private:
    std::vector<Ref<SagaEncounterConfig>> m_sagaEncounters;
    OrderedMap<std::string, Ref<SagaEncounterConfig>> m_unitUnlockEncounter;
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
    std::vector<int> gemConfig;  ///< the prices of one battle after the other; the last one stays

    /// Of the player's next battle.
    int GemPrice(const SagaEnergyDataObject& used) const;
};

}  // namespace Data
}  // namespace Brindlemark
