#include "data/Level.h"

#include "data/Artifacts.h"
#include "data/Commanders.h"
#include "data/Members.h"

namespace Corbeline {

RECORD_MEMBERS(LevelMeta, VersionedDataObject, Ordered<1>(id), Ordered<2>(playerId), Ordered<4>(timeStamp),
               Ordered<5>(storageKey))
RECORD_MEMBERS(LevelData, LevelMeta, data)
RECORD_MEMBERS(LevelList, DataObject, data)
RECORD_MEMBERS(NodeRoute, DataObject, nodeId, distance)
RECORD_MEMBERS(ProgressionNode, VersionedDataObject, id, playerId, timeStamp, neighbors, data)

}  // namespace Corbeline

namespace Brindlemark {

RECORD_MEMBERS(UnitGroupLevelInfo, Corbeline::DataObject, positionX, positionY, unitType, unitLevel,
               formationSeed, inventoryId)

}  // namespace Brindlemark

namespace Brindlemark::Data {

RECORD_MEMBERS(LevelConsumableSlot, DataObject, elixirId, slot)
RECORD_MEMBERS(UnitSkill, DataObject, unitId, skillId, slot)
RECORD_MEMBERS(BossEncounterUnitGroupLevelInfo, DataObject, levelInfo, starRating)
RECORD_MEMBERS(LevelMeta, Corbeline::LevelMeta, Ordered<9>(slide), Ordered<10>(skins),
               Ordered<12>(unitGroupsOnSlide), Ordered<11>(flags), Ordered<13>(artifacts), elixirs, commander,
               skills, metricsId, Ordered<6>(armyPower))
RECORD_MEMBERS(LevelData, LevelMeta, data)
RECORD_MEMBERS(SkirmishLevelData, LevelData, rank)
RECORD_MEMBERS(PremadeLevelData, DataObject, _id, rank, region, chapter, number, index, mmr, level)
RECORD_MEMBERS(RaidBossCreationData, DataObject, name, slide, skins, unitGroupsOnSlide)
RECORD_MEMBERS(LevelListUpdateData, DataObject, activeArmy, levels, ftueStep)
RECORD_MEMBERS(LevelUpdateDataSkirmish, DataObject, eventLevels)
RECORD_MEMBERS(EventLevelUpdateData, DataObject, activeArmy, eventLevels, ftueStep)
RECORD_MEMBERS(FirstMatchMeta, DataObject, levelA, levelB)

}  // namespace Brindlemark::Data
