#pragma once

#include "base/Maths.h"
#include "data/DataObject.h"

namespace Corbeline {

/// A stored level without its content.
class LevelMeta : public VersionedDataObject {
  public:
    RECORD(LevelMeta)
    NullableText id;
    NullableText playerId;
    DateTime timeStamp;
    NullableText storageKey;  ///< names the content on the file host
};

/// A stored level with its content.
class LevelData : public LevelMeta {
  public:
    RECORD(LevelData)
    Nullable<Bytes> data;
};

/// A page of stored levels.
class LevelList : public DataObject {
  public:
    RECORD(LevelList)
    std::vector<Ref<LevelData>> data;
};

/// The way from one progression node to a neighbour.
class NodeRoute : public DataObject {
  public:
    RECORD(NodeRoute)
    std::string nodeId;
    int distance = 0;
};

/// A place in a player's progression graph.
class ProgressionNode : public VersionedDataObject {
  public:
    RECORD(ProgressionNode)
    NullableText id;
    NullableText playerId;
    DateTime timeStamp;
    std::vector<Ref<NodeRoute>> neighbors;
    Nullable<Bytes> data;
};

}  // namespace Corbeline

namespace Brindlemark {

namespace Artifacts {
class ArtifactInventoryItem;
}

/// Where a unit group stands on a level.
class UnitGroupLevelInfo : public Corbeline::DataObject {
  public:
    RECORD(UnitGroupLevelInfo)
    float positionX = 0;
    float positionY = 0;
    std::string unitType;  ///< the unit group's name
    int unitLevel = 0;
    int formationSeed = 0;
    NullableText inventoryId;  ///< which of the player's own groups it is
    int spawnStarRating = 0;   ///< from which it takes part; no part of the record
};

namespace Data {

using Corbeline::DataObject;

class EquippedCommanderInfo;

/// An elixir that an army takes along.
class LevelConsumableSlot : public DataObject {
  public:
    RECORD(LevelConsumableSlot)
    std::string elixirId;
    int slot = 0;
};

/// A skill of an army's unit group.
class UnitSkill : public DataObject {
  public:
    RECORD(UnitSkill)
    std::string unitId;
    std::string skillId;  ///< its tome
    int slot = 0;
};

/// A unit group of a raid boss.
class BossEncounterUnitGroupLevelInfo : public DataObject {
  public:
    RECORD(BossEncounterUnitGroupLevelInfo)
    Ref<UnitGroupLevelInfo> levelInfo;
    int starRating = 0;  ///< from which it takes part
};

/// An army or a battle level. The unit groups are in the record, or in its content on the file host.
class LevelMeta : public Corbeline::LevelMeta {
  public:
    RECORD(LevelMeta)
    NullableText slide;                                    ///< the battlefield
    Nullable<OrderedMap<std::string, std::string>> skins;  ///< by unit; all others wear their default skin
    Nullable<std::vector<Ref<UnitGroupLevelInfo>>> unitGroupsOnSlide;
    NullableText flags;
    std::vector<Ref<Artifacts::ArtifactInventoryItem>> artifacts;
    std::vector<Ref<LevelConsumableSlot>> elixirs;
    Ref<EquippedCommanderInfo> commander;
    std::vector<Ref<BossEncounterUnitGroupLevelInfo>> raidGroupsOnSlide;  ///< no part of the record
    Nullable<std::vector<Ref<UnitSkill>>> skills;
    NullableText metricsId;
    int armyPower = 0;
};

/// The same with the content.
class LevelData : public LevelMeta {
  public:
    RECORD(LevelData)
    Nullable<Bytes> data;
};

/// An opponent in a skirmish.
class SkirmishLevelData : public LevelData {
  public:
    RECORD(SkirmishLevelData)
    int rank = 0;  ///< for which it was made
};

/// A level that comes with the game.
class PremadeLevelData : public DataObject {
  public:
    RECORD(PremadeLevelData)
    ObjectId _id;
    int rank = 0;
    int region = 0;
    int chapter = 0;
    int number = 0;
    std::optional<int> index;  ///< in the chapter; none for levels outside the saga
    int mmr = 0;
    Ref<LevelMeta> level;
};

/// A raid boss as the level editor sends it.
class RaidBossCreationData : public DataObject {
  public:
    RECORD(RaidBossCreationData)
    NullableText name;
    NullableText slide;
    Nullable<OrderedMap<std::string, std::string>> skins;
    std::vector<Ref<BossEncounterUnitGroupLevelInfo>> unitGroupsOnSlide;
};

/// Where a raid boss calls units.
struct RaidBossSpawnPointData {
    Vector2 position{};
    int starRating = 0;
    int unitPoolIndex = 0;
};

/// Saves the armies for ranked battles.
class LevelListUpdateData : public DataObject {
  public:
    RECORD(LevelListUpdateData)
    std::string activeArmy;  ///< the version of the one in use
    std::vector<Ref<LevelMeta>> levels;
    std::optional<int> ftueStep;  ///< the tutorial step that this completes
};

/// Saves the armies for events.
class LevelUpdateDataSkirmish : public DataObject {
  public:
    RECORD(LevelUpdateDataSkirmish)
    std::vector<Ref<LevelMeta>> eventLevels;
};

/// The armies that an event battle is asked for with.
class EventLevelUpdateData : public DataObject {
  public:
    RECORD(EventLevelUpdateData)
    std::string activeArmy;
    std::vector<Ref<LevelMeta>> eventLevels;
    std::optional<int> ftueStep;
};

/// The armies of a new player's first battle.
class FirstMatchMeta : public DataObject {
  public:
    RECORD(FirstMatchMeta)
    Ref<PremadeLevelData> levelA;
    Ref<PremadeLevelData> levelB;
};

}  // namespace Data
}  // namespace Brindlemark
