/*
 * Builds a squad of units from its definition and level, places them by a Formation and steers
 * them as one. Construct sets up the level data, then the formation, then the units; changes of
 * level go through the same steps again by way of ReplaceUnits. During a battle GamePlayUpdate
 * looks now and then for a target that the squad shares, while orders such as StartBattle are
 * passed on to the units one by one. m_childAliveCount and m_children tie this together: the first
 * gates the search, and the group ends itself when the second runs empty outside a rebuild.
 */
#include "battle/units/UnitGroup.h"

#include "base/Walk.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Formation.h"
#include "battle/units/StaggeredRanks.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "data/Inventory.h"
#include "data/Tomes.h"
#include "editor/GizmoManager.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

void UnitGroup::Construct(GraphElement* graphElement, const UnitGroupData* groupData,
                          const Options& options) {
    UnitBase::Construct(graphElement, options.enemy.has_value(), options.enemy.value_or(false));
    m_data = groupData;
    m_upgradeLevel = options.upgradeLevel;
    m_boostedLevel = options.boostedUpgradeLevel;
    m_uniqueIndentifier = BattleFight::GetUniqueEffectID();
    // Both levels must be set by now, since the higher one picks the data: level 5 with a boost to
    // 8 reads level 8, and a boost of -1 leaves 5.
    m_group = m_data->GetLevelInfo(LevelUsedForUnitInfo());
    m_unit = UnitDatabase::GetUnit(m_data->unitName);
    if (!m_unit) {
        LogOnce(LogLevel::Warning,
                "unit group " + m_data->name + " has an unknown unit: " + m_data->unitName);
        // A blank UnitData keeps m_unit from being null for the reads below and in CreateUnit.
        m_unit = New<UnitData>();
        m_group.unitCount = 0;
    }
    m_searchGrouptTarget = !m_unit->structure && !m_unit->trap;

    const Vector3 place = graphElement ? graphElement->m_position : Vector3(0);
    const bool mirrored = graphElement && graphElement->m_flipped;
    // A flipped element stands on the mirrored side, so x = 120 becomes -120. A position in the
    // options is taken unchanged.
    m_groupPos = options.position.value_or(Vector2(mirrored ? -place.x : place.x, place.y));
    m_TC = TransformS::AddComponent(m_entity, Vector3(m_groupPos, 0));
    m_TC->transform->SetName(m_data->name + "Group");

    if (options.unitCount >= 1) m_group.unitCount = options.unitCount;
    // Caps the count by the physics bodies still free, after the override so that it is capped
    // too. If 10 were left and a unit took 3, 3 units would fit. The inner max keeps the upper
    // bound from falling below 0, which std::clamp requires.
    const int bodiesLeft = BrindlemarkUnitSystem::MAX_PHYSIC_BODY_COUNT - ucpGetTotalBodyCount();
    m_group.unitCount = std::clamp(m_group.unitCount, 0,
                                   std::max(bodiesLeft / BrindlemarkUnitSystem::PHYSIC_BODIES_PER_UNIT, 0));
    SetupFormation();
    for (int slot = 0; slot < m_group.unitCount; ++slot) {
        Unit* unit = CreateUnit(slot, options);
        unit->AddToOnSpawnEffects();
        ++m_childAliveCount;
    }
    CreateSpriteTC();

    // Spreads the searches of different groups over the ticks. With CUMULATOR at 10 the tick
    // starts at 70, so the first update searches and leaves 11; the next search comes 49 updates
    // later, and from then on one every 60.
    m_targetTick = CUMULATOR + REFRESH_TICKS;
    CUMULATOR = (CUMULATOR + 1) % REFRESH_TICKS;
    if (!m_children.empty()) m_filter = static_cast<Unit*>(m_children.front().Get())->m_baseTargetingFilter;
    if (!graphElement) return;
    if (m_editing) {
        CreateEditPhysics();
        EnableTouches();
    }
    graphElement->m_isFlippable = graphElement->m_isCopyable = false;
    graphElement->m_isRotateable = m_data->HasTag("rotateable");
}

/// Stands at its place in the formation, or with all others on one spot.
Unit* UnitGroup::CreateUnit(int slot, const Options& options) {
    const Vector2 place =
        m_formation->m_formationPositions[static_cast<size_t>(slot)] - m_formation->m_offset;
    Vector2 start = place;
    if (!options.useFormation) {
        // A small random shift keeps the units from starting on exactly the same point. Their
        // formation place is still stored below.
        start.x = SharedRandom().Range(-0.05f, 0.05f);
        start.y = SharedRandom().Range(-0.05f, 0.05f);
    }
    auto* unit = New<Unit>(m_graphElement.Get(), m_unit.Get(), this, start, LevelUsedForUnitInfo(),
                           options.enemy.has_value(), options.enemy.value_or(false),
                           options.useOppositeSideSkinConfiguration);
    unit->m_formationPos = place;
    AddChild(unit);
    if (m_formation->m_looseFormation) unit->m_formationPos = Vector2(0);
    // Units in hidden slots stand back only before the fighting; one made during a battle stays
    // where it is, as do structures.
    const bool isFighting = unit->m_battleState && unit->m_battleState->m_started;
    if (m_formation->IsHidden(slot) && !m_unit->structure && !isFighting) StandBack(*unit);
    return unit;
}

void UnitGroup::SetupFormation() {
    m_formation = Formation::Create(this);
    if (auto* node = dynamic_cast<UnitGroupNode*>(m_graphElement.Get()))
        node->m_formationSeed = m_formation->m_formationSeed;
}

// Formation::Create gets the group itself, so the count is swapped in for that call and put back
// afterwards. The units that exist aren't touched.
void UnitGroup::SetupFormationUsingOverridenUnitAmount(int count) {
    const int own = std::exchange(m_group.unitCount, count);
    SetupFormation();
    m_group.unitCount = own;
}

void UnitGroup::GamePlayUpdate() {
    if (m_childAliveCount >= 1 && !m_battleEnded) {
        // The tick is raised first, so it also advances while no search is due. A failed search
        // leaves it unreduced, and the next update tries again.
        if (++m_targetTick >= REFRESH_TICKS && m_searchGrouptTarget && !SearchTarget()) return;
    }
    UpdateUpgradeAlphaTween();
}

// Needs m_childAliveCount of at least 1 because it divides by it; GamePlayUpdate checks that
// before it searches.
Vector2 UnitGroup::MiddleOfLiving() const {
    Vector2 sum(0);
    for (const Ref<UnitBase>& child : m_children) {
        const auto* unit = static_cast<const Unit*>(child.Get());
        if (!unit->m_dead && unit->m_cmb) sum += ucpBodyGetPos(unit->m_cmb->body);
    }
    return sum / static_cast<float>(m_childAliveCount);
}

/// False when nobody of the group is left on its side.
bool UnitGroup::SearchTarget() {
    // The leader lends the group its targeting filter, so one that was removed or changed sides is
    // replaced by the last child still on the group's side.
    if (!m_groupLeader || m_groupLeader->m_removed || m_groupLeader->m_enemy != m_enemy) {
        for (const Ref<UnitBase>& child : Backwards(m_children)) {
            if (child->m_enemy != m_enemy) continue;
            m_groupLeader = static_cast<Unit*>(child.Get());
            break;
        }
        if (!m_groupLeader) return false;
    }
    m_groupPos = MiddleOfLiving();
    m_filter = m_groupLeader->m_baseTargetingFilter;
    m_groupTarget = Vector2(0);
    m_groupTargetFound = false;
    // Looks straight ahead first, along the group's own y to the enemy's end of the field: towards
    // negative x for the enemy, positive x otherwise. Only if nothing is hit does the nearest
    // shape within 100, in any direction, count.
    const Vector2 farEnd(m_enemy ? -BattleFight::m_areaWidth : BattleFight::m_areaWidth, m_groupPos.y);
    ucpSegmentQueryInfo ahead;
    ucpShapeId shape = ucpSpaceSegmentQueryFirst(m_groupPos, farEnd, 5, m_filter, ahead);
    if (!shape) {
        ucpPointQueryInfo near;
        shape = ucpSpacePointQueryNearest(m_groupPos, 100, m_filter, near);
    }
    const Unit* target = shape ? Unit::FromShape(shape) : nullptr;
    if (target && !target->m_dead) {
        m_groupTarget = ucpBodyGetPos(target->m_cmb->body);
        m_groupTargetFound = true;
    }
    // Subtracting instead of setting 0 keeps the group's own offset from the other groups: 71
    // becomes 11.
    m_targetTick -= REFRESH_TICKS;
    return true;
}

// Children may leave while they are told something.
template <class Tell>
void UnitGroup::ForEachUnit(Tell tell) {
    const std::vector<Ref<UnitBase>> children = m_children;
    for (const Ref<UnitBase>& child : children)
        tell(static_cast<Unit*>(child.Get()));
}

void UnitGroup::StartBattle() {
    ForEachUnit([](Unit* unit) { unit->StartBattle(); });
}

void UnitGroup::StartHaka() {
    ForEachUnit([](Unit* unit) { unit->StartHaka(); });
}

void UnitGroup::StartCelebration() {
    ForEachUnit([](Unit* unit) { unit->EndBattle(); });
}

void UnitGroup::CreatePhysics() {
    // The body used for arranging goes before the units get their battle bodies.
    if (m_editCmb) ChipmunkProS::RemoveBody(m_editCmb);
    m_editCmb = nullptr;
    UnitBase::CreatePhysics();
    DisableTouches();
    ForEachUnit([](Unit* unit) { unit->CreatePhysics(); });
}

void UnitGroup::ChangeUnitSkin(Data::SkinDataObject* skin) {
    ForEachUnit([skin](Unit* unit) { unit->m_looks.ChangeSkin(skin); });
}

void UnitGroup::ReInitGFX() {
    ForEachUnit([](Unit* unit) { unit->m_looks.ReInitGFX(); });
}

void UnitGroup::SetUnitsAlpha(float alpha) {
    ForEachUnit([alpha](Unit* unit) { unit->m_colors.SetAlpha(alpha); });
}

void UnitGroup::SetUnitsAlphaImmediately(float alpha) {
    ForEachUnit([alpha](Unit* unit) { unit->m_colors.SetAlphaImmediately(alpha); });
}

void UnitGroup::FlashUnits() {
    ForEachUnit([](Unit* unit) { unit->m_colors.FlashUnit(); });
}

void UnitGroup::RemoveChild(UnitBase* unit) {
    UnitBase::RemoveChild(unit);
    // The last unit to leave takes the group with it, except in ReplaceUnits, where the list is
    // empty only until the new units are made.
    if (m_children.empty() && !m_isRebuilding) Destroy();
}

void UnitGroup::Destroy() {
    if (IsRetired()) return;
    RemovePlaque();
    Retire();  // from here on units that leave don't end it once more
    ForEachUnit([](Unit* unit) { unit->Destroy(); });
    UnitBase::Destroy();
}

void UnitGroup::Unlink() {
    UnitBase::Unlink();
    m_tomesAttachedToGroup.clear();
    m_formation = nullptr;
    m_groupLeader = nullptr;
}

// Gives the remaining units the first places in child order: with 2 of 5 dead, the other 3 get
// places 0 to 2. Units that switched sides don't count as the group's own. With nobody left the
// old formation stays.
void UnitGroup::RecalculateFormation() {
    std::vector<Unit*> fighting;
    for (const Ref<UnitBase>& child : m_children) {
        auto* unit = static_cast<Unit*>(child.Get());
        if (!unit->m_dead && !unit->m_teamSwitched) fighting.push_back(unit);
    }
    m_childAliveCount = static_cast<int>(fighting.size());
    m_groupDead = fighting.empty();
    if (m_groupDead) return;
    m_formation->ReCalculateFormation(m_childAliveCount);
    const auto& places = m_formation->m_formationPositions;
    for (size_t i = 0; i < std::min(fighting.size(), places.size()); ++i)
        fighting[i]->AssignNewFormationPos(places[i] - m_formation->m_offset);
}

Unit* UnitGroup::AddUnitToGroup(Vector3 forcedPos) {
    auto* unit = New<Unit>(m_graphElement.Get(), m_unit.Get(), this, Vector2(forcedPos),
                           LevelUsedForUnitInfo(), false, false, false);
    AddChild(unit);
    unit->m_formationPos = Vector2(0);
    // Adds a place for the newcomer to the formation's list. m_group.unitCount isn't raised, so a
    // later ReplaceUnits won't make this unit again.
    m_formation->m_formationPositions.emplace_back(0, 0);
    ++m_childAliveCount;
    unit->AddToOnSpawnEffects();
    return unit;
}

// Expects a formation set up for m_group.unitCount, because CreateUnit reads a place for every
// slot without a check. Unlike Construct, it doesn't call AddToOnSpawnEffects for the new units.
void UnitGroup::ReplaceUnits() {
    // RemoveChild changes m_children, so the loop walks a copy.
    const std::vector<Ref<UnitBase>> old = m_children;
    m_isRebuilding = true;
    for (const Ref<UnitBase>& child : Backwards(old)) {
        RemoveChild(child);
        child->Destroy();
    }
    m_childAliveCount = 0;
    for (int slot = 0; slot < m_group.unitCount; ++slot) {
        CreateUnit(slot, {});
        ++m_childAliveCount;
    }
    m_isRebuilding = false;
}

void UnitGroup::RecreateUnits() {
    SetupFormation();
    ReplaceUnits();
}

void UnitGroup::SetUpgradeLevel(int level, int boostedLevel, bool upgradeEffects, bool onlyRedrawPlaque,
                                bool ableToUpgrade) {
    // Both flags compare with the old levels and so must be set before these are overwritten.
    m_levelJustChanged = level > 0 && level != m_upgradeLevel;
    m_boostedLevelJustChanged = boostedLevel > 0 && boostedLevel != m_boostedLevel;
    if (level > 0) m_upgradeLevel = level;
    if (boostedLevel > 0) m_boostedLevel = boostedLevel;
    // Also brings back the definition's unitCount, which is why ForceMergeIfNeeded runs again
    // after the units are replaced.
    m_group = m_data->GetLevelInfo(LevelUsedForUnitInfo());
    SetupFormation();
    if (upgradeEffects || onlyRedrawPlaque) CreateUpgradePlaque(ableToUpgrade, false, false);
    ReplaceUnits();
    if (upgradeEffects) {
        // Multiples of 10 get the major size: 20 does, 21 doesn't.
        const float scale = IsUnitLevelAMajorThreshold(level)
                                ? UnitLooks::EDITOR_MODE_UPGRADE_SCALING_SIZE_MAJOR
                                : UnitLooks::EDITOR_MODE_UPGRADE_SCALING_SIZE_NORMAL;
        ForEachUnit([scale](Unit* unit) { unit->m_looks.StartUpgradeAndFlashAnimation(scale); });
    }
    ForceMergeIfNeeded();
    if (m_editing && !Corbeline::GizmoManager::GetSelection().empty()) CreateEditPhysics();
}

namespace {

// Empty slots and tome ids that the database doesn't know count as no merge tome.
bool HasMergeTome(const std::map<int, Ref<Data::InventorySkill>>& tomes) {
    return std::ranges::any_of(tomes, [](const auto& slot) {
        const Data::TomeDataObject* tome =
            slot.second ? UnitDatabase::FindTome(slot.second->tomeId) : nullptr;
        return tome && tome->family == "merge";
    });
}

}  // namespace

void UnitGroup::AddNewSkillsAndTomesToUnitAndApplyAnyInEditorEffectsInTheMeanWhile(
    const std::map<int, Ref<Data::InventorySkill>>& newSkillsOnUnitGroup) {
    // Must be read before the clear. The effect is applied or removed only when the merge tome
    // comes or goes, so keeping it calls neither. The map passed in must not be the group's own,
    // or the clear would empty it.
    const bool hadMerge = HasMergeTome(m_tomesAttachedToGroup);
    m_tomesAttachedToGroup.clear();
    for (const auto& [slot, skill] : newSkillsOnUnitGroup) {
        if (!skill) continue;
        auto* own = New<Data::InventorySkill>();
        own->tomeId = skill->tomeId;
        m_tomesAttachedToGroup[slot] = own;
    }
    const bool hasMerge = HasMergeTome(m_tomesAttachedToGroup);
    if (hasMerge && !hadMerge) MergeUnitEffect::ApplyEffectToUnitGroup(this);
    if (!hasMerge && hadMerge) MergeUnitEffect::RemoveEffectsFromUnitGroup(this);
}

// Applies the merge even though the tomes haven't changed, as after a rebuild. A group of one unit
// has nothing to merge and is skipped.
void UnitGroup::ForceMergeIfNeeded() {
    if (m_group.unitCount > 1 && HasMergeTome(m_tomesAttachedToGroup))
        MergeUnitEffect::ApplyEffectToUnitGroup(this);
}

}  // namespace Brindlemark
