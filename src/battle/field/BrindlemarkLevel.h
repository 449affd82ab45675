#pragma once

#include <set>

#include "base/Delegate.h"
#include "base/OrderedMap.h"
#include "battle/field/UnitGroupNode.h"
#include "level/Level.h"

namespace Brindlemark {

class SpawnerGroupNode;
class Unit;
namespace Data {
struct RaidBossSpawnPointData;
class BossEncounterUnitGroupLevelInfo;
class UnitSkill;
}  // namespace Data

/// An army on its half of the battlefield. All positions are those of the left half; an opponent's are
/// mirrored when the army is put onto the field.
class BrindlemarkLevel final : public Level {
  public:
    TYPE_NAME(Brindlemark.BrindlemarkLevel)
    using Nodes = std::vector<Ref<UnitGroupNode>>;
    using SlimUnits = std::vector<Ref<UnitGroupLevelInfo>>;
    static constexpr const char* LEVEL_EVENT_SOURCE = "LEVEL_EVENT_SOURCE";
    static constexpr const char* BOOST_LEVEL_UPDATE_EVENT = "BOOST_LEVEL_UPDATE_EVENT";

    void Construct(int width, int height) { Level::Construct(width, height); }
    void Destroy() override;
    void Store(StoredKeys& keys) override;
    /// From then on stored levels may hold armies; called once, when the game starts.
    static void AddClasses();

    // --- Its size grows with the rank that the army has.
    static float LayerWidthByRank(float armyRank);
    static float LayerHeightByRank(float armyRank);
    static float EditWidthByRank(float armyRank);
    static float EditHeightByRank(float armyRank);
    static int TranslateRankToZoomLevel(int armyRank);
    static float TranslateRankToZoomLevelMpl(int armyRank);
    void SetLevelSize(float armyRank);

    /// Replaces the current level by an army as it is stored.
    static BrindlemarkLevel* LoadLevel(const SlimUnits& unitsOnLevel,
                                       const std::vector<Ref<Data::UnitSkill>>& skills,
                                       const std::string& playerName, float playerRank, bool assemble,
                                       bool activateBoosting);
    void AddSlimUnitGroupsToLevel(const SlimUnits& slimUnits,
                                  const std::vector<Ref<Data::UnitSkill>>& allLevelSkills,
                                  const std::string& ownerId, bool boostUnits, bool ascendingOrderForIndexes);
    void AddRaidUnitGroupsToLevel(const std::vector<Ref<Data::BossEncounterUnitGroupLevelInfo>>& slimUnits,
                                  const std::string& ownerId);
    /// The army as it is stored.
    SlimUnits GetSlimUnits() const;

    /// Groups that a kind of battle adds: they stay where they are.
    UnitGroupNode* AddUnitGroup(const UnitGroupData* unitItemData, int level, Vector3 worldPos,
                                const std::string& ownerId, const std::string& inventoryID);
    UnitGroupNode* AddUnitGroup(const UnitGroupData* unitItemData, int level, Vector3 worldPos,
                                const std::string& ownerId, const std::string& inventoryID,
                                const UnitGroupNode::Skills& skills);
    /// In the middle of the field's height.
    SpawnerGroupNode* AddSpawnerGroup(Vector3 position);
    std::vector<Data::RaidBossSpawnPointData> GetSpawnPoints() const;
    void RemoveUnitGroup(UnitGroupNode* node);
    void RemoveAllUnits();
    void RemoveAllGameModeSpecificUnitsFromArmy();
    void ClampPositionOfAllUnitGroupsToEditArea();
    /// The nearest place within the edit area that has room for the group.
    Vector3 ClampUnitPositionToValidPositionsInsideLevelBounds(Vector3 position,
                                                               const UnitGroup* group) const;
    /// The same for something that reaches from `from` to `to` around its place.
    Vector3 ClampToEditArea(Vector3 position, Vector2 from, Vector2 to) const;

    int UpdateArmyCost();
    /// From now on it is the army on the right.
    void MarkAsOpponent();

    // --- Boosting: the lowest groups of an army fight at its average level.
    Nodes GetSortedUnitListFromCurrentLayer(bool ascendingOrderForIndexes) const;
    Nodes GetSortedUnitList(Nodes list, bool ascendingOrderForIndexes) const;
    /// Answers how much of the boost was used. With `canUpgrade`, plaques show arrows where it says so.
    int BoostUnitsInList(int rank, const Nodes& sortedList,
                         const Delegate<bool(UnitGroupNode*)>& canUpgrade = {});
    static int CalculateAverageUpgradeLevel(const Nodes& list);

    // --- Groups that are on the field.
    void UnitNodeAssembled(UnitGroupNode* node);
    void UnitNodeDisposed(UnitGroupNode* node);
    int GetUnitCount(const std::string& unitGroupName) const;
    UnitGroupNode* GetUnitNode(const std::string& unitGroupName, std::string_view id) const;
    Nodes GetUnitGroupNodes() const;
    std::vector<Ref<UnitGroup>> GetAllUnitGroups() const;
    std::vector<Ref<Unit>> GetAllUnits() const;
    Unit* GetBossUnitOnLevel() const;
    void CreateUnitPhysics();
    void RemoveHealthBars();
    /// The level of each group above it. With `canUpgrade`, arrows show which could have a higher one.
    void CreateUpgradeLevelPlaques(const Delegate<bool(UnitGroupNode*)>& canUpgrade = {});
    void RemoveUpgradeLevelPlaques(bool tweenOut);

    /// All units that may come onto the field from here, also those that others spawn.
    std::set<std::string> GetUnitNames(int rank, int encounter);

    OrderedMap<std::string, Nodes> m_unitNodes;  ///< on the field, by group
    bool m_isValidArmy = false;                  ///< it has somebody who can win
    bool m_hasHealers = false;                   ///< or who only helps others to
    bool m_isRaidBossLevel = false;
    float m_editWidth = 0, m_editHeight = 0;  ///< where the player may put groups
    float m_areaWidth = 0, m_areaHeight = 0;  ///< the whole battlefield
    int armyPower = 0;

  protected:
    void Unlink() override;

  private:
    int CalculateArmyCost();
    int BoostLowestUnits(const Nodes& list, int levelToBoostTo);
    void AddAndSearchSpawnables(const UnitGroupData* groupData, int rank, int encounter,
                                std::set<std::string>& unitNames);

    Nodes m_nodes;  // of the last army that was added
};

}  // namespace Brindlemark
