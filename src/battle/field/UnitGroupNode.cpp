/*
 * Holds what is stored of one unit group and keeps it in step with the UnitGroup that stands on
 * the field. Construct or a reading Store fills the node, and Assemble builds the UnitGroup from
 * it. Changes of skills and level are kept in the node first and passed on only while such a group
 * exists. A node in the level's current layer is also listed with that level, until Clear or
 * Unlink lets go of it.
 */
#include "battle/field/UnitGroupNode.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "level/StoredKeys.h"

namespace Brindlemark {

void UnitGroupNode::Construct(const UnitGroupData* groupData, Vector3 pos, int upgradeLevel,
                              std::string inventoryID, const Skills& skills, std::string ownerId) {
    GraphNode::Construct(GraphNodeType::Normal, kName);
    SetClasses();
    m_width = m_height = 1;
    m_disabledAtStart = false;
    m_position = {pos.x, pos.y, 0};
    m_groupData = groupData;
    m_groupName = groupData->name;
    m_upgradeLevel = m_boostedUpgradeLevel = upgradeLevel;
    m_inventoryId = std::move(inventoryID);
    m_ownerId = std::move(ownerId);
    SetSkillStatus(skills);
}

void UnitGroupNode::SetClasses() {
    m_assembleClassType = "Brindlemark.UnitGroup";
    m_gizmoType = "Brindlemark.UnitGroupGizmo";
}

void UnitGroupNode::Store(StoredKeys& keys) {
    GraphNode::Store(keys);
    keys.Key("ownerId", m_ownerId);
    keys.Key("groupName", m_groupName);
    keys.Optional("formationSeed", m_formationSeed);
    keys.Optional("inventoryId", m_inventoryId);
    keys.Optional("upgradeLevel", m_upgradeLevel);
    keys.Optional("rotated", m_rotated);
    // Writing ends here. Only the group's name is stored, so a reader has to look its data up
    // again, and a name that the database doesn't know is refused.
    if (!keys.IsReading()) return;
    if (m_groupName == "Brute") m_groupName = "Brutes";  // as it was called once
    m_groupData = UnitDatabase::GetUnitGroup(m_groupName);
    if (!m_groupData) keys.Refuse("there is no unit group " + m_groupName);
    m_position.z = 0;
    SetClasses();
}

// Lets go of the level without telling it, unlike Clear.
void UnitGroupNode::Unlink() {
    GraphNode::Unlink();
    m_level = nullptr;
}

// The level given is the plain one; a boost stays out of it.
Ref<UnitGroupLevelInfo> UnitGroupNode::GetAsLevelInfo() const {
    auto* info = New<UnitGroupLevelInfo>();
    info->positionX = m_position.x;
    info->positionY = m_position.y;
    info->unitType = m_groupName;
    info->unitLevel = m_upgradeLevel;
    info->formationSeed = m_formationSeed;
    info->inventoryId = m_inventoryId;
    return info;
}

// Null before Assemble, which is why the callers below test it.
UnitGroup* UnitGroupNode::GetUnitGroup() const {
    for (const Ref<IAssemblage>& assembled : m_assembledClasses)  // its units are there, too
        if (auto* group = dynamic_cast<UnitGroup*>(assembled.Get())) return group;
    return nullptr;
}

void UnitGroupNode::SetSkillStatus(const Skills& skills) {
    // Kept even when no group stands yet, since Assemble hands these skills to the group that it
    // creates.
    m_skillsOnUnitGroup = skills;
    if (UnitGroup* group = GetUnitGroup())
        group->AddNewSkillsAndTomesToUnitAndApplyAnyInEditorEffectsInTheMeanWhile(m_skillsOnUnitGroup);
}

void UnitGroupNode::SetFreshNewSkillStatus(const Skills& skills) {
    if (UnitGroup* group = GetUnitGroup()) group->m_tomesAttachedToGroup.clear();
    SetSkillStatus(skills);
}

void UnitGroupNode::SetUpgradeLevel(int upgradeLevel, int boostedLevel, bool upgradeEffects, bool forceUpg,
                                    bool onlyRedrawPlaque, bool ableToUpgrade) {
    const bool sameLevel = upgradeLevel == -1 || upgradeLevel == m_upgradeLevel;
    const bool sameBoost = boostedLevel == -1 || boostedLevel == m_boostedUpgradeLevel;
    // With both levels at 3, a call with 3 and -1 ends here unless forced, while 3 and 5 goes on
    // and stores the boost of 5.
    if (!forceUpg && sameLevel && sameBoost) return;
    if (boostedLevel >= 1) m_boostedUpgradeLevel = boostedLevel;
    m_upgradeLevel = upgradeLevel;
    if (UnitGroup* group = GetUnitGroup())
        group->SetUpgradeLevel(m_upgradeLevel, boostedLevel, upgradeEffects, onlyRedrawPlaque, ableToUpgrade);
}

void UnitGroupNode::SetCollision(bool status) {
    if (UnitGroup* group = GetUnitGroup()) group->SetCollision(status);
}

void UnitGroupNode::Assemble() {
    GraphElement::Assemble();
    UnitGroup::Options options;
    options.upgradeLevel = m_upgradeLevel;
    options.boostedUpgradeLevel = m_boostedUpgradeLevel;
    auto* group = New<UnitGroup>(this, m_groupData.Get(), options);
    group->AddNewSkillsAndTomesToUnitAndApplyAnyInEditorEffectsInTheMeanWhile(m_skillsOnUnitGroup);
    m_assembledClasses.push_back(group);
    auto* level = dynamic_cast<BrindlemarkLevel*>(group->m_level.Get());
    // What is only shown beside the player's army, as a raid's boss and its escort, doesn't belong to it.
    if (!level || m_parentElement != level->m_currentLayer) return;
    // Set only for listed nodes, so that Clear reports just those whose assembly was reported.
    m_level = level;
    m_level->AddItem(m_assembleClassType);
    m_level->UnitNodeAssembled(this);
}

void UnitGroupNode::Clear(bool isReset) {
    if (m_level) m_level->UnitNodeDisposed(this);
    // A second Clear finds no level and doesn't report the node again.
    m_level = nullptr;
    GraphNode::Clear(isReset);
}

}  // namespace Brindlemark
