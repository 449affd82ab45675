#pragma once

#include "base/Maths.h"
#include "data/Callbacks.h"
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

    // The answer is such a record.
    /// Without a key, the first page.
    static HttpC* GetFromServer(int limit, std::string_view pageKey, const RequestCallbacks& callbacks);
    static HttpC* GetByPlayerIdFromServer(std::string_view playerId, const RequestCallbacks& callbacks);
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

    /// The answer is such a record.
    static HttpC* GetFromServer(const RequestCallbacks& callbacks);
    HttpC* SendToServer(const RequestCallbacks& callbacks) const;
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
class LevelData;
class SkinDataObject;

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

    /// The same army, without content and flags.
    LevelData* ToLevelData() const;
    /// Whether any of the units can win a battle.
    bool IsValidLevelForBattle() const;

    // --- Elixirs.
    void SetConsumableSlotContent(int slot, const std::string& consumableId);
    void RemoveConsumableSlotContent(int slot);
    /// Those of which the player has none left, by what there is of each. Answers whether there were any.
    bool RemoveConsumablesWithZeroInInventoryLeft(const OrderedMap<std::string, int>& inventory);

    // --- Artifacts.
    using ArtifactList = std::vector<Ref<Artifacts::ArtifactInventoryItem>>;
    /// The last one in the slot, or none.
    static Artifacts::ArtifactInventoryItem* GetArtifactInventoryItemBasedOnSlotIndex(
        const ArtifactList& artifacts, int index);
    /// None empties the slot.
    void SetArtifactSlotContent(int slot, const Artifacts::ArtifactInventoryItem* item);
    /// Gives them the values that they have in the inventory, which is by id. Takes out those that aren't
    /// there and those that don't fit into their slot at the player's rank.
    void UpdateEquippedArtifactsToInventoryArtifacts(
        const OrderedMap<std::string, Ref<Artifacts::ArtifactInventoryItem>>& inventory, int playerRank);

    // --- Skins.
    SkinDataObject* GetSelectedSkinForUnit(std::string_view unitName) const;
    /// What a battle needs to show these units and those that they call, whose skins are chosen along with
    /// theirs.
    std::vector<std::string> GetUnitSkinAssetNames(const std::vector<std::string>& unitNames);
    /// Some of the player's units always wear their default skin in battles.
    void FilterSomeSkinsOffList();

    /// A battle against an army that the server chooses for trying things out.
    static HttpC* GetDebugMatch(Corbeline::HttpCallback ok);
};

/// The same with the content.
class LevelData : public LevelMeta {
  public:
    RECORD(LevelData)
    Nullable<Bytes> data;

    static LevelData* CreateEmptyLevelData();

    // Take over another army, while whoever holds this record keeps it. Power, analytics and raid groups
    // stay.
    /// With its content, but without artifacts, elixirs and commander.
    void PassValueToPointer(const LevelData& value);
    void PassValueToPointer(const LevelMeta& value);

    /// Also keeps the skin's picture loaded instead of that of the one before, so the content's layer answers
    /// this.
    void SetSkin(const std::string& unitName, const std::string& skinId);
    /// What menus show of the unit in its skin.
    void KeepPictureLoaded(const std::string& unitName, bool keep) const;

    /// Fetches the content from the file host. Calls back with this record.
    HttpC* GetFromServerV2(Corbeline::RecordCallback<LevelData> callback);

  private:
    void PassArmy(const LevelMeta& value);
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

    /// The answer is such a record.
    HttpC* SendToServer(Corbeline::HttpCallback ok, Corbeline::HttpCallback fail) const;
};

/// Saves the armies for events.
class LevelUpdateDataSkirmish : public DataObject {
  public:
    RECORD(LevelUpdateDataSkirmish)
    std::vector<Ref<LevelMeta>> eventLevels;

    /// The answer is such a record.
    HttpC* SendToServer(Corbeline::HttpCallback ok, Corbeline::HttpCallback fail) const;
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
