#pragma once

#include <string>
#include <vector>

#include "data/DataObject.h"
#include "data/Saga.h"

namespace Brindlemark::Data {
class MetaDataObject;
class PlayerData;
}  // namespace Brindlemark::Data

namespace Backend {

using Corbeline::DataObject;

/// The names of an army's unit groups, row by row from the front.
using ArmyRows = std::vector<std::vector<std::string>>;

/// A player who doesn't exist, for ranked battles.
class Opponent : public DataObject {
  public:
    RECORD(Opponent)
    std::string name;
    std::string portraitId;
    std::string countryCode;
    std::string slide;                    ///< the battlefield
    int minMmr = 0;                       ///< for players from this rating on
    std::vector<std::string> favourites;  ///< unit groups
};

/// What ranked battles give. Gold is multiplied by the rank's multiplier, losses of rating by the rank's own.
class BattleRewards : public DataObject {
  public:
    RECORD(BattleRewards)
    int winMmr = 0;
    int loseMmr = 0;
    int winGold = 0;
    int winSeasonPoints = 0;
    int loseSeasonPoints = 0;
    int winKeys = 0;  ///< for a chest slot
};

/// An encounter of the saga together with the army that waits there.
class Encounter : public Brindlemark::SagaEncounterConfig {
  public:
    RECORD(Encounter)
    std::string slide;
    int unitLevel = 1;
    ArmyRows army;
};

/// The content that the backend serves: assets/game, in JSON with comments. README.md there tells what stands
/// where.
class SampleGame : public DataObject {
  public:
    RECORD(SampleGame)
    /// Throws when a file is missing or wrong; the text has a line "FILE:LINE: what is wrong" for each fault.
    static SampleGame* Load(const std::string& folder);

    Ref<Brindlemark::Data::MetaDataObject> definitions;  ///< what games get to know
    Ref<Brindlemark::Data::PlayerData> newPlayer;
    ArmyRows newArmy;
    Ref<BattleRewards> battleRewards;
    std::vector<std::string> chestOrder;   ///< in which chests come into a slot
    std::vector<Ref<Opponent>> opponents;  ///< by rising rating
    std::vector<Ref<Encounter>> encounters;

  private:
    void Complete();
};

}  // namespace Backend
