/*
 * Sets up what the participants of a battle share: the entry in the unit system, the side, the
 * running battle, the level and the links within a group. Construct() and Initialize() both start
 * from a graph element and look for an active BattleFight, which may be null. AddChild() and
 * RemoveChild() keep parent, children and siblings in step; Destroy() and Unlink() take those
 * links apart.
 */
#include "battle/units/UnitBase.h"

#include "battle/field/BrindlemarkLevel.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/UnitGroup.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "level/LevelManager.h"

namespace Brindlemark {

namespace {

template <class T>
T* ActiveState() {
    return Main::m_currentGame ? Main::m_currentGame->GetActiveStateOfType<T>() : nullptr;
}

// Whatever is not a group node, null included, counts as the player's.
bool IsOnEnemySide(GraphElement* element) {
    const auto* node = dynamic_cast<UnitGroupNode*>(element);
    return node && node->m_enemy;
}

}  // namespace

void UnitBase::Construct(GraphElement* graphElement, bool overrideSide, bool forceAsEnemy) {
    Assemblage::Initialize(graphElement);
    m_unitC = BrindlemarkUnitSystem::AddUnit(m_entity, this);
    m_enemy = overrideSide ? forceAsEnemy : IsOnEnemySide(graphElement);
    m_battleState = ActiveState<BattleFight>();
    if (m_battleState && !m_battleState->m_ended && m_enemy && m_battleState->m_opponentLevel)
        m_level = m_battleState->m_opponentLevel;
    // Unlike in Initialize(), a battle in its EDITING state counts as editing, too.
    m_editing = !m_enemy && (!m_battleState || m_battleState->m_subState == BattleSubState::EDITING);
}

void UnitBase::Initialize(GraphElement* graphElement) {
    Assemblage::Initialize(graphElement);
    m_children.clear();
    m_siblings.clear();
    m_unitC = BrindlemarkUnitSystem::AddUnit(m_entity, this);
    m_enemy = IsOnEnemySide(graphElement);
    m_battleState = ActiveState<BattleFight>();
    m_editing = !m_battleState && !m_enemy;
    if (m_battleState) m_level = m_enemy ? m_battleState->m_opponentLevel : m_battleState->m_currentLevel;
}

void UnitBase::CreatePhysics() {
    m_battleState = ActiveState<BattleFight>();
    m_editing = false;
}

void UnitBase::AddChild(UnitBase* unit) {
    unit->m_parent = dynamic_cast<UnitGroup*>(this);
    // The links are made before the unit joins m_children, or it would become its own sibling.
    // With A and B present, both gain C, and C gains A and B.
    for (const Ref<UnitBase>& child : m_children)
        child->AddSibling({unit});
    unit->AddSibling(m_children);
    m_children.push_back(unit);
}

void UnitBase::RemoveChild(UnitBase* unit) {
    unit->m_parent = nullptr;
    const auto place = std::find(m_children.begin(), m_children.end(), unit);
    if (place != m_children.end()) m_children.erase(place);
    for (const Ref<UnitBase>& child : m_children)
        child->RemoveSibling(unit);
}

void UnitBase::AddSibling(const std::vector<Ref<UnitBase>>& units) {
    m_siblings.insert(m_siblings.end(), units.begin(), units.end());
}

void UnitBase::RemoveSibling(UnitBase* unit) {
    const auto place = std::find(m_siblings.begin(), m_siblings.end(), unit);
    if (place != m_siblings.end()) m_siblings.erase(place);
}

void UnitBase::Destroy() {
    // RemoveChild() also clears m_parent and takes this unit out of the other members' sibling
    // lists.
    if (m_parent) m_parent->RemoveChild(this);
    Assemblage::Destroy();
    Retire();
}

void UnitBase::Unlink() {
    Assemblage::Unlink();
    m_battleState = nullptr;
    m_children.clear();
    m_siblings.clear();
    m_parent = nullptr;
}

}  // namespace Brindlemark
