/*
 * Keeps an army as nodes in the current layer of a level and sizes the field by the army's rank.
 * LoadLevel replaces the current level, fills the layer from stored groups, boosts them if asked,
 * sets the size, assembles if asked, and finally clamps the places to the edit area. Most queries
 * start from GetUnitGroupNodes, which reads the layer anew, whereas m_unitNodes holds just the
 * nodes reported through UnitNodeAssembled. The cost and the two flags about the army are set
 * together by UpdateArmyCost, which adding or removing a single group calls.
 */
#include "battle/field/BrindlemarkLevel.h"

#include <cmath>

#include "base/Walk.h"
#include "battle/field/SpawnPointGizmo.h"
#include "battle/field/SpawnerGroupNode.h"
#include "battle/field/UnitGroupGizmo.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/GameManager.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "level/StoredKeys.h"

namespace Brindlemark {

namespace {

constexpr float kEditWidth = 14, kHeight = 17, kPadding = 2, kGrowthPerZoomStep = 0.175f;
constexpr int kBoostBudget = 3;  // in cost of groups

// The fraction of the rank is cut off before the table is read, so 3.9 counts as 3. Rank 3 has
// zoom 3 and gives 1 + 0.175 * 2 = 1.35; rank 1 gives exactly 1, so the constants above are the
// sizes at rank 1.
float RankFactor(float armyRank) {
    return 1 + kGrowthPerZoomStep *
                   (BrindlemarkLevel::TranslateRankToZoomLevelMpl(static_cast<int>(armyRank)) - 1);
}

// The tag may be on the group or on its unit; without unit data the group's tag alone decides.
bool IsSpawner(const UnitGroupData* group, const UnitData* unit) {
    return group->HasTag("spawner") || (unit && unit->unitTags.contains("spawner"));
}

UnitGroupNode* MakeNode(const UnitGroupLevelInfo& info, const UnitGroupNode::Skills& skills,
                        const std::string& ownerId) {
    // Both the group and its unit must be known. Callers skip a null node, so one unknown entry
    // doesn't stop the rest of the army from loading.
    const UnitGroupData* group = UnitDatabase::GetUnitGroup(info.unitType);
    if (!group || !UnitDatabase::GetUnit(group->unitName)) {
        LogOnce(LogLevel::Warning, "an army has an unknown unit group: " + info.unitType);
        return nullptr;
    }
    auto* node = New<UnitGroupNode>(group, Vector3(info.positionX, info.positionY, 0), info.unitLevel,
                                    info.inventoryId, skills, ownerId);
    node->m_formationSeed = info.formationSeed;
    // The sign of the seed carries the rotation: -5 means rotated, and the seed itself stays -5.
    node->m_rotated = info.formationSeed < 0;
    return node;
}

}  // namespace

void BrindlemarkLevel::Destroy() {
    Level::Destroy();
}

// The size of the edit area isn't among these keys; SetLevelSize works it out from the rank.
void BrindlemarkLevel::Store(StoredKeys& keys) {
    keys.Optional("areaWidth", m_areaWidth);
    keys.Optional("areaHeight", m_areaHeight);
    Level::Store(keys);
}

void BrindlemarkLevel::AddClasses() {
    static constexpr Maker<Level> kLevels[] = {LevelClass<Level, BrindlemarkLevel>()};
    static constexpr Maker<GraphElement> kNodes[] = {LevelClass<GraphElement, UnitGroupNode>(),
                                                     LevelClass<GraphElement, SpawnerGroupNode>()};
    static constexpr Corbeline::GizmoMaker kGizmos[] = {Corbeline::GizmoClass<UnitGroupGizmo>(),
                                                        Corbeline::GizmoClass<SpawnPointGizmo>()};
    AddLevelClasses(kLevels);
    AddElementClasses(kNodes);
    Corbeline::GizmoManager::AddGizmoClasses(kGizmos);
}

void BrindlemarkLevel::Unlink() {
    Level::Unlink();
    // Both containers hold Refs to nodes, so they are emptied here to let go of them.
    m_unitNodes.Clear();
    m_nodes.clear();
}

// Ranks outside the table take its ends: -1 counts as 0 and 9 as 6. Ranks 4 and 5 share a zoom of
// 4, so the field has the same size for both.
float BrindlemarkLevel::TranslateRankToZoomLevelMpl(int armyRank) {
    constexpr float kZoom[] = {0.75f, 1, 2, 3, 4, 4, 5};
    return kZoom[std::clamp(armyRank, 0, 6)];
}

int BrindlemarkLevel::TranslateRankToZoomLevel(int armyRank) {
    // Cuts off the fraction, so rank 0 gives zoom level 0, while the sizes are worked out with the
    // full 0.75.
    return static_cast<int>(TranslateRankToZoomLevelMpl(armyRank));
}

float BrindlemarkLevel::LayerWidthByRank(float armyRank) {
    // Two edit areas with the padding between them: 2 * 14 + 2 = 30 at rank 1, and 40.5 at rank 3.
    return (2 * kEditWidth + kPadding) * RankFactor(armyRank);
}

float BrindlemarkLevel::LayerHeightByRank(float armyRank) {
    return kHeight * RankFactor(armyRank);
}

float BrindlemarkLevel::EditWidthByRank(float armyRank) {
    return kEditWidth * RankFactor(armyRank);
}

float BrindlemarkLevel::EditHeightByRank(float armyRank) {
    return kHeight * RankFactor(armyRank);
}

void BrindlemarkLevel::SetLevelSize(float armyRank) {
    m_areaWidth = LayerWidthByRank(armyRank);
    m_areaHeight = LayerHeightByRank(armyRank);
    m_editWidth = EditWidthByRank(armyRank);
    m_editHeight = EditHeightByRank(armyRank);
    for (const Ref<LevelLayer>& layer : m_layers) {
        // Layers count in whole units and are rounded up, so they cover the whole area: a width of
        // 40.5 becomes 41.
        layer->m_layerWidth = static_cast<int>(std::ceil(m_areaWidth));
        layer->m_layerHeight = static_cast<int>(std::ceil(m_areaHeight));
    }
}

BrindlemarkLevel* BrindlemarkLevel::LoadLevel(const SlimUnits& unitsOnLevel,
                                              const std::vector<Ref<Data::UnitSkill>>& skills,
                                              const std::string& playerName, float playerRank, bool assemble,
                                              bool activateBoosting) {
    LevelManager::DestroyCurrentLevel();
    LevelManager::m_uniqueID = 0;
    EntityManager::Update();
    // Whole numbers only, so 40.5 becomes 40 here; SetLevelSize puts in the exact size below.
    auto* level = New<BrindlemarkLevel>(static_cast<int>(LayerWidthByRank(playerRank)),
                                        static_cast<int>(LayerHeightByRank(playerRank)));
    LevelManager::NewLevel(level);
    // Boosting happens in here and so before the groups are assembled.
    level->AddSlimUnitGroupsToLevel(unitsOnLevel, skills, playerName, activateBoosting, false);
    level->SetLevelSize(playerRank);
    if (assemble) LevelManager::AssembleCurrentLevel();
    // Comes last, because it needs the edit size from SetLevelSize and, if the level was
    // assembled, the bounds of the real groups. Without assembling, the nodes' own positions are
    // clamped.
    level->ClampPositionOfAllUnitGroupsToEditArea();
    return level;
}

void BrindlemarkLevel::AddSlimUnitGroupsToLevel(const SlimUnits& slimUnits,
                                                const std::vector<Ref<Data::UnitSkill>>& allLevelSkills,
                                                const std::string& ownerId, bool boostUnits,
                                                bool ascendingOrderForIndexes) {
    // Starting empty means that the boost below counts only the groups of this call, not those of
    // an army added before.
    m_nodes.clear();
    for (const auto& units : Backwards(slimUnits)) {
        UnitGroupNode::Skills skills;
        for (const Ref<Data::UnitSkill>& skill : allLevelSkills) {
            // The skills of the whole army come in one list; each group picks its own by inventory
            // id. Two skills for the same slot leave the later one.
            if (skill->unitId != units->inventoryId) continue;
            auto* learned = New<Data::InventorySkill>();
            learned->tomeId = skill->skillId;
            skills[skill->slot] = learned;
        }
        UnitGroupNode* node = MakeNode(*units, skills, ownerId);
        if (!node) continue;
        m_nodes.push_back(node);
        m_currentLayer->AddElement(node);
    }
    // Whether units are boosted at all is up to the server.
    constexpr int kAnyRank = 1000;
    if (boostUnits) BoostUnitsInList(kAnyRank, GetSortedUnitList(m_nodes, ascendingOrderForIndexes));
}

void BrindlemarkLevel::AddRaidUnitGroupsToLevel(
    const std::vector<Ref<Data::BossEncounterUnitGroupLevelInfo>>& slimUnits, const std::string& ownerId) {
    // These groups get no skills and no boost, and they don't go into m_nodes.
    m_isRaidBossLevel = true;
    for (const auto& units : Backwards(slimUnits))
        if (UnitGroupNode* node = MakeNode(*units->levelInfo, {}, ownerId)) m_currentLayer->AddElement(node);
}

// Makes a new list each time, so callers such as RemoveAllUnits can take nodes out of the layer
// while they loop over the result. Empty when there is no current layer.
BrindlemarkLevel::Nodes BrindlemarkLevel::GetUnitGroupNodes() const {
    Nodes nodes;
    if (!m_currentLayer) return nodes;
    for (const Ref<GraphElement>& child : m_currentLayer->m_childElements)
        if (auto* node = dynamic_cast<UnitGroupNode*>(child.Get())) nodes.push_back(node);
    return nodes;
}

BrindlemarkLevel::SlimUnits BrindlemarkLevel::GetSlimUnits() const {
    SlimUnits units;
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        if (!node->m_groupData->ignoreLevelSaving) units.push_back(node->GetAsLevelInfo());
    return units;
}

UnitGroupNode* BrindlemarkLevel::AddUnitGroup(const UnitGroupData* unitItemData, int level, Vector3 worldPos,
                                              const std::string& ownerId, const std::string& inventoryID,
                                              const UnitGroupNode::Skills& skills) {
    auto* node = New<UnitGroupNode>(unitItemData, worldPos, level, inventoryID, skills, ownerId);
    m_currentLayer->AddElement(node);
    // Assembled at once, whether or not the level is, unlike in the overload without skills.
    node->Assemble();
    UpdateArmyCost();
    return node;
}

UnitGroupNode* BrindlemarkLevel::AddUnitGroup(const UnitGroupData* unitItemData, int level, Vector3 worldPos,
                                              const std::string& ownerId, const std::string& inventoryID) {
    auto* node =
        New<UnitGroupNode>(unitItemData, worldPos, level, inventoryID, UnitGroupNode::Skills(), ownerId);
    // Must be set for groups that a battle adds: RemoveAllUnits goes by m_isRemovable and so
    // leaves them standing.
    node->m_isSelectable = node->m_isRemovable = node->m_isMoveable = false;
    m_currentLayer->AddElement(node);
    if (m_assembled) node->Assemble();  // else it comes with all others
    UpdateArmyCost();
    return node;
}

void BrindlemarkLevel::RemoveUnitGroup(UnitGroupNode* node) {
    node->Removed();
    node->Dispose();
    ItemChanged();
    // Counted at the end, since the cost is the sum over the nodes that are still in the layer.
    UpdateArmyCost();
}

void BrindlemarkLevel::RemoveAllUnits() {
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        if (node->m_isRemovable) RemoveUnitGroup(node);
}

void BrindlemarkLevel::RemoveAllGameModeSpecificUnitsFromArmy() {
    // Goes by the owner and ignores m_isRemovable, so it also takes groups that RemoveAllUnits
    // leaves.
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        if (node->m_ownerId == UnitGroupNode::kExtraUnit) RemoveUnitGroup(node);
}

Vector3 BrindlemarkLevel::ClampUnitPositionToValidPositionsInsideLevelBounds(Vector3 position,
                                                                             const UnitGroup* group) const {
    const UnitGroup::LevelBounds2D bounds = group ? group->GetEditBoundSize() : UnitGroup::LevelBounds2D();
    return ClampToEditArea(position, {bounds.xMin, bounds.yMin}, {bounds.xMax, bounds.yMax});
}

Vector3 BrindlemarkLevel::ClampToEditArea(Vector3 position, Vector2 from, Vector2 to) const {
    // Unlike std::clamp this has a defined result even if low is above high, as happens when a
    // group is larger than the area. With low 1 and high -1, a value of 0 gives 1 and a value of 2
    // gives -1.
    const auto clamp = [](float value, float low, float high) {
        return value < low ? low : std::min(value, high);
    };
    // The 1 is half of the padding, which keeps groups off the middle line at x = 0. At rank 1,
    // something reaching from (-2, -1.5) to (2, 1.5) may have x from -1 - 14 + 2 = -13 to -1 - 2 =
    // -3, and y from -7 to 7.
    return {clamp(position.x, -1 - m_editWidth - from.x, -1 - to.x),
            clamp(position.y, -m_editHeight / 2 - from.y, m_editHeight / 2 - to.y), position.z};
}

void BrindlemarkLevel::ClampPositionOfAllUnitGroupsToEditArea() {
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes()) {
        UnitGroup* group = node->GetUnitGroup();
        // The transform of the group leads if there is one, as it may have moved away from the
        // node. The result is written to the node, its transform and the group, so that all three
        // agree afterwards.
        const Vector3 place = ClampUnitPositionToValidPositionsInsideLevelBounds(
            group ? group->m_TC->transform->Position() : node->m_position, group);
        node->m_position = place;
        if (node->m_TC) TransformS::SetGlobalPosition(node->m_TC, place);
        if (group) group->SetPosition(place);
    }
}

int BrindlemarkLevel::CalculateArmyCost() {
    m_isValidArmy = m_hasHealers = false;
    int cost = 0;
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes()) {
        // Extra units add to the cost but touch neither flag, so an army made up of them alone
        // isn't valid.
        cost += node->m_groupData->cost;
        if (node->m_ownerId == UnitGroupNode::kExtraUnit) continue;  // helps, but is nobody's army
        const UnitData* unit = UnitDatabase::GetUnit(node->m_groupData->unitName);
        // One group sets one of the two flags: structures, traps, uncounted units and those
        // without unit data set m_hasHealers, all others m_isValidArmy. A mixed army ends with
        // both set.
        const bool canWin = unit && !unit->structure && !unit->trap && !unit->doNotCountTowardsWinCondition;
        (canWin ? m_isValidArmy : m_hasHealers) = true;
    }
    return cost;
}

int BrindlemarkLevel::UpdateArmyCost() {
    armyPower = CalculateArmyCost();
    return armyPower;
}

SpawnerGroupNode* BrindlemarkLevel::AddSpawnerGroup(Vector3 position) {
    // Clamps the unit groups, not the new spawner, whose x is taken as given.
    ClampPositionOfAllUnitGroupsToEditArea();
    auto* node = New<SpawnerGroupNode>(Vector3(position.x, 0, 0));
    m_currentLayer->AddElement(node);
    node->Assemble();
    return node;
}

std::vector<Data::RaidBossSpawnPointData> BrindlemarkLevel::GetSpawnPoints() const {
    std::vector<Data::RaidBossSpawnPointData> points;
    if (!m_currentLayer) return points;
    for (const GraphElement* element : m_currentLayer->GetElements(SpawnerGroupNode::kName))
        if (const auto* node = dynamic_cast<const SpawnerGroupNode*>(element))
            points.push_back(node->GetAsSpawnPointData());
    return points;
}

void BrindlemarkLevel::MarkAsOpponent() {
    // All unit nodes are marked before the first Flipped() call, so whatever that call reads from
    // them is already set. The stored positions aren't mirrored here.
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        node->m_flipped = node->m_enemy = true;
    for (const Ref<GraphElement>& element : m_currentLayer->m_childElements)
        element->Flipped();  // the ground that the army brings lies on its side, too
}

BrindlemarkLevel::Nodes BrindlemarkLevel::GetSortedUnitListFromCurrentLayer(
    bool ascendingOrderForIndexes) const {
    Nodes nodes = GetSortedUnitList(GetUnitGroupNodes(), ascendingOrderForIndexes);
    std::erase_if(nodes, [](const auto& node) { return node->m_groupData->HasTag("cantSelect"); });
    return nodes;
}

BrindlemarkLevel::Nodes BrindlemarkLevel::GetSortedUnitList(Nodes list, bool ascendingOrderForIndexes) const {
    const auto& children = m_currentLayer->m_childElements;
    // Lowest level first, then by place in the layer. With levels 5, 3, 3 at places 0, 1, 2 the
    // order is 1, 2, 0 when ascending and 2, 1, 0 otherwise, since the place is negated. The sort
    // isn't stable, but no two nodes of the layer share a place, so the order is fixed.
    std::ranges::sort(list, {}, [&](const Ref<UnitGroupNode>& node) {
        const auto index = std::ranges::find(children, Ref<GraphElement>(node)) - children.begin();
        return std::pair(node->m_upgradeLevel, ascendingOrderForIndexes ? index : -index);
    });
    return list;
}

int BrindlemarkLevel::BoostUnitsInList(int rank, const Nodes& sortedList,
                                       const Delegate<bool(UnitGroupNode*)>& canUpgrade) {
    // Drops an earlier boost first, so calling this again doesn't build on the last result.
    for (const Ref<UnitGroupNode>& node : sortedList)
        node->m_boostedUpgradeLevel = node->m_upgradeLevel;
    if (!GameManager::IsUnitBoostingActive(rank)) return 0;
    // The list must have the lowest levels first, as the budget is spent from its front. The
    // average is taken from the levels without boost.
    const int used = BoostLowestUnits(sortedList, CalculateAverageUpgradeLevel(sortedList));
    // Done for every node, also those that got no boost, so that their earlier boosted level is
    // replaced as well.
    for (const Ref<UnitGroupNode>& node : sortedList)
        node->SetUpgradeLevel(node->m_upgradeLevel, node->m_boostedUpgradeLevel, false, true, true,
                              canUpgrade && canUpgrade(node));
    return used;
}

int BrindlemarkLevel::CalculateAverageUpgradeLevel(const Nodes& list) {
    if (list.empty()) return 0;
    int sum = 0;
    for (const Ref<UnitGroupNode>& node : list)
        sum += node->m_upgradeLevel;
    const int count = static_cast<int>(list.size());
    // Rounds up: levels 3, 4, 4 give (11 + 2) / 3 = 4, where plain division would give 3. An empty
    // list has left above, as it would divide by zero.
    return (sum + count - 1) / count;
}

// With levels 1, 2, 2, 7 the target is 3. If the first three cost 2, 2 and 1, the first is boosted
// and leaves 1, the second is too dear, the third fits and leaves 0, so 3 is answered.
int BrindlemarkLevel::BoostLowestUnits(const Nodes& list, int levelToBoostTo) {
    int budget = kBoostBudget;
    for (const Ref<UnitGroupNode>& node : list) {
        if (budget == 0) break;
        // Goes on instead of stopping, because a cheaper group further back may still fit into
        // what is left.
        if (node->m_upgradeLevel >= levelToBoostTo || node->m_groupData->cost > budget) continue;
        node->m_boostedUpgradeLevel = levelToBoostTo;
        budget -= node->m_groupData->cost;
    }
    // Sent even when nothing was boosted, so listeners also learn of a 0.
    EventS::SendEvent(LEVEL_EVENT_SOURCE, BOOST_LEVEL_UPDATE_EVENT, kBoostBudget - budget);
    return kBoostBudget - budget;
}

void BrindlemarkLevel::UnitNodeAssembled(UnitGroupNode* node) {
    // There is no check for duplicates: a node reported twice counts twice in GetUnitCount, until
    // UnitNodeDisposed erases both entries.
    m_unitNodes[node->m_groupData->name].push_back(node);
}

void BrindlemarkLevel::UnitNodeDisposed(UnitGroupNode* node) {
    std::erase(m_unitNodes[node->m_groupData->name], Ref<UnitGroupNode>(node));
}

int BrindlemarkLevel::GetUnitCount(const std::string& unitGroupName) const {
    // Find gives null for a group that was never on the field, which counts as 0.
    const Nodes* nodes = m_unitNodes.Find(unitGroupName);
    return nodes ? static_cast<int>(nodes->size()) : 0;
}

UnitGroupNode* BrindlemarkLevel::GetUnitNode(const std::string& unitGroupName, std::string_view id) const {
    // Several nodes may share a group name, so the inventory id tells them apart; the first match
    // wins.
    if (const Nodes* nodes = m_unitNodes.Find(unitGroupName))
        for (const Ref<UnitGroupNode>& node : *nodes)
            if (node->m_inventoryId == id) return node;
    return nullptr;
}

std::vector<Ref<UnitGroup>> BrindlemarkLevel::GetAllUnitGroups() const {
    std::vector<Ref<UnitGroup>> groups;
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        if (UnitGroup* group = node->GetUnitGroup()) groups.push_back(group);
    return groups;
}

std::vector<Ref<Unit>> BrindlemarkLevel::GetAllUnits() const {
    std::vector<Ref<Unit>> units;
    for (const Ref<UnitGroup>& group : GetAllUnitGroups())
        for (const Ref<UnitBase>& child : group->m_children)
            if (auto* unit = dynamic_cast<Unit*>(child.Get())) units.push_back(unit);
    return units;
}

Unit* BrindlemarkLevel::GetBossUnitOnLevel() const {
    // The list of Refs is gone after the return, so the pointer is good only while the unit's
    // group still holds it. Null when there is no boss.
    for (const Ref<Unit>& unit : GetAllUnits())
        if (unit->m_data->boss) return unit;
    return nullptr;
}

void BrindlemarkLevel::CreateUnitPhysics() {
    for (const Ref<UnitGroup>& group : GetAllUnitGroups())
        group->CreatePhysics();
}

void BrindlemarkLevel::CreateUpgradeLevelPlaques(const Delegate<bool(UnitGroupNode*)>& canUpgrade) {
    // An empty canUpgrade counts as no for every group, so it is never called.
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes())
        if (UnitGroup* group = node->GetUnitGroup())
            group->CreateUpgradePlaque(canUpgrade && canUpgrade(node), true, false);
}

void BrindlemarkLevel::RemoveUpgradeLevelPlaques(bool tweenOut) {
    for (const Ref<UnitGroup>& group : GetAllUnitGroups())
        group->RemoveUpgradeIcon(tweenOut);
}

void BrindlemarkLevel::RemoveHealthBars() {
    for (const Ref<Unit>& unit : GetAllUnits())
        unit->RemoveHPBar();
}

// Does more than collect names: it also stores the spawn id in each spawner's node and registers
// its groups in UnitDatabase under that id, so calling it changes state.
std::set<std::string> BrindlemarkLevel::GetUnitNames(int rank, int encounter) {
    std::set<std::string> unitNames;
    for (const Ref<UnitGroupNode>& node : GetUnitGroupNodes()) {
        const UnitGroupData* group = node->m_groupData;
        const UnitData* unit = UnitDatabase::GetUnit(group->unitName);
        // Whether the name was new doesn't matter here, unlike in AddAndSearchSpawnables: two
        // nodes with the same spawner each need their own m_spawnerId.
        unitNames.insert(group->unitName);
        if (!unit || !IsSpawner(group, unit)) continue;
        const UnitData::Spawned spawned = unit->GetSpawnableUnitGroups(rank, encounter);
        node->m_spawnerId = spawned.spawnId;
        if (!spawned.spawnId.empty()) UnitDatabase::AddSpawnerUnitGroups(spawned.spawnId, spawned.groups);
        for (const std::string& name : spawned.groups)
            AddAndSearchSpawnables(UnitDatabase::GetUnitGroup(name), rank, encounter, unitNames);
    }
    return unitNames;
}

void BrindlemarkLevel::AddAndSearchSpawnables(const UnitGroupData* groupData, int rank, int encounter,
                                              std::set<std::string>& unitNames) {
    // The set of names also marks what was searched, which ends the recursion. If A spawns B and B
    // spawns A, the second visit to A finds its name there and returns.
    if (!groupData || !unitNames.insert(groupData->unitName).second) return;  // those who spawn each other
    const UnitData* unit = UnitDatabase::GetUnit(groupData->unitName);
    if (!unit || !IsSpawner(groupData, unit)) return;
    // Only names are gathered at this depth; spawn ids are kept just for spawners that stand in
    // the layer themselves.
    for (const std::string& name : unit->GetSpawnableUnitGroups(rank, encounter).groups)
        AddAndSearchSpawnables(UnitDatabase::GetUnitGroup(name), rank, encounter, unitNames);
}

}  // namespace Brindlemark
