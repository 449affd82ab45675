/*
 * Builds a unit from its data and takes it apart again. Construct settles the skin and side values
 * first, then makes transforms, graphics and health bar, then the body when a battle is past
 * editing, and at last buffs, abilities, movement and targeting. Destroy takes these parts down
 * and Unlink drops the references to them. SwitchTeam moves a finished unit to the other side and
 * has to keep the unit counts of the battle and the group in step with m_enemy.
 */
#include "base/VisualRandom.h"
#include "base/Walk.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/Effect.h"
#include "battle/abilities/EtherealVisuals.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/field/UnitGroupNode.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/BattleTweenProcessor.h"
#include "battle/units/DebugShapes.h"
#include "battle/units/Formation.h"
#include "battle/units/HealthBar.h"
#include "battle/units/MovementModule.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitFactions.h"
#include "battle/units/UnitGroup.h"
#include "common/Settings.h"
#include "data/Cosmetics.h"
#include "data/Level.h"
#include "framework/Entity.h"
#include "framework/Main.h"

namespace Brindlemark {

namespace {

// Gives null when there is no current game, so the result has to be tested.
const IBmState* OpenScreen() {
    return Main::m_currentGame ? Main::m_currentGame->GetActiveStateOfType<IBmState>() : nullptr;
}

}  // namespace

// The order of the steps matters. The transforms need m_data and m_formationPos, the health bar
// needs the transform and the level values in m_uli, and the targeting rate needs the shortest use
// time that GetAbilities returns.
void Unit::Construct(GraphElement* graphElement, const UnitData* unitData, UnitGroup* parent, Vector2 pos,
                     int unitLevel, bool overrideSide, bool forceAsEnemy,
                     bool useOppositeSideLevelSkinConfig) {
    UnitBase::Construct(graphElement, overrideSide, forceAsEnemy);
    m_parent = parent;
    m_useOppositeSideLevelSkinConfig = useOppositeSideLevelSkinConfig;
    // Entity 0 gets group 100 and entity 3 gets 400, so units on different entities differ and the
    // first does not get 0, which means "no group" in Chipmunk.
    m_body.m_collisionGroup = static_cast<uint32_t>(m_entity->m_index) * 100 + 100;
    m_looseFormation = parent->m_formation->m_looseFormation;
    if (graphElement) graphElement->m_assembledClasses.push_back(this);
    m_data = unitData;
    unitFactionBitmap = originalUnitFactionBitmap = parent->m_data->unitFactionBitmap;
    unitMovementType = unitData->GetMovementTypeInt();
    m_uli = unitData->GetLevelInfo(unitLevel);
    ChooseSkinAndSideValues();
    m_body.SetCollisionTypes();
    // Comes after SetCollisionTypes so that the sensor type has the last word.
    if (m_data->noCollisionsNoTargeting) m_body.m_ownType = CollisionType::Sensor;
    m_looks.ReadSkinValues();
    m_buffer = m_data->buffer;
    m_friendlyUnitFactionTargettingFilter = m_data->friendlyFactionTargetingFilter;
    m_cooldownTomeEffectTimeMultiplier = m_data->activateOnMatchStartTomesManually ? 0 : 1;
    // The formation is mirrored for the enemy: (2, 1) becomes (-2, 1).
    m_formationPos = {m_enemy ? -pos.x : pos.x, pos.y};

    CreateTransforms(parent);
    m_looks.InitGraphics();
    m_looks.ShowIdleEffect();
    // A random starting point keeps the idle animations of a group from moving in step.
    const float start = VisualRandom().Value();
    if (m_enemy && !m_data->preventFlip) {
        m_flipped = true;
        m_animation->FlipX(true);
    }
    if (m_data->randomFlip) m_animation->FlipX(VisualRandom().Range(0, 2) == 1);
    m_animation->Play("Idle", true, false, start);
    CreateHealthBar();
    m_animation->SetColor(m_fillColor);

    // In a battle that is being edited the unit gets no body here and is not counted for its side,
    // since CreatePhysics does both.
    if (m_battleState && m_battleState->m_subState != BattleSubState::EDITING) CreatePhysics();
    m_buffManager = New<BuffManager>(this);
    const float shortestUse = GetAbilities();
    m_movement = GetMovementModule();
    m_targeting = GetTargetingModule();
    // Units with quick abilities look for targets at a rate that suits them, counted in ticks of a
    // sixtieth of a second. A shortest use of 0.11 seconds gives 6 ticks; 0.02 gives 1, which is
    // raised to 2. Above 0.3 seconds REFRESH_TICKS stays as the module has it.
    if (m_targeting && shortestUse <= 0.3f)
        m_targeting->REFRESH_TICKS = std::max(2, TruncToInt32(shortestUse / 0.016666668f));
    m_looks.CreateAura();
    if (m_editing && graphElement && graphElement->m_selected) m_rangeRings.CreateRangeVisuals();
    m_looks.AdjustSize(parent);
    if (m_sideDependantValues && m_sideDependantValues->m_applyEtherealVisualEffectsAtCreation)
        AddEtherealVisualOnlyVersionToUnit(this);
    if (g_debugDraw) AddDebugShapes(*this);

    m_takesTurns = m_data->unitTags.contains("queue");
    if (m_takesTurns) m_abilityQueue.Fill();
}

void Unit::ChooseSkinAndSideValues() {
    const Data::LevelMeta* level = nullptr;
    if (m_battleState) {
        if (!m_useOppositeSideLevelSkinConfig)
            m_sideDependantValues =
                m_enemy ? m_battleState->m_opponentSideValues : m_battleState->m_playerSideValues;
        // An enemy without the flag and an own unit with it take the opponent's skins; the other
        // two cases take the player's.
        const bool skinsOfOpponent = m_enemy != m_useOppositeSideLevelSkinConfig;
        level = skinsOfOpponent ? m_battleState->m_opponentLevelData.Get()
                                : m_battleState->m_currentLevelData.Get();
    } else if (const auto* screen = OpenScreen(); screen && !m_enemy) {
        level = screen->m_currentLevelData;
    }
    // Reached in a battle too when the opposite-side flag is set, because the choice above is then
    // skipped. CreatePhysics later puts in the values of the unit's real side.
    if (!m_sideDependantValues) m_sideDependantValues = SideDependantUnitValues::InEditor();

    // Without level data, or without an entry for this unit, the default skin is used.
    const std::string* chosen = level ? level->skins->Find(m_data->name) : nullptr;
    m_skin = UnitDatabase::GetSkin(chosen ? *chosen : m_data->defaultSkinId);
}

void Unit::CreateTransforms(UnitGroup* parent) {
    const Vector3 place(m_formationPos, 0);
    m_TC = TransformS::AddComponent(m_entity, place);
    m_TC->transform->SetName(m_data->name);
    TransformS::ParentComponent(m_TC, parent->m_TC, place);
    // Only a unit that joins a battle already under way is pulled back into the field; before the
    // start it stays where it was placed.
    if (m_battleState && m_battleState->m_started) KeepInsideField();
    m_looks.CreateTransforms();
}

// Compares the centre of the unit with the edge and, when it lies outside, moves it in by half its
// collider. On a field 10 high, a unit 1 high at y 6 ends at 4.5, and one at -6 ends at -4.5,
// since copysign keeps the side.
void Unit::KeepInsideField() {
    const auto* node = dynamic_cast<UnitGroupNode*>(m_graphElement.Get());
    Vector2 half(
        m_data->colliderSizeWidth / 2,
        (m_data->colliderSizeHeight > 0 ? m_data->colliderSizeHeight : m_data->colliderSizeWidth) / 2);
    // A rotated group node turns the collider by a quarter, so width and height change places.
    if (node && node->m_rotated) std::swap(half.x, half.y);
    const Vector2 edge(BattleFight::m_areaWidth / 2, BattleFight::m_areaHeight / 2);
    Vector3 place = m_TC->transform->Position();
    // The scatter keeps those who are put back from standing on one point.
    if (std::abs(place.y) > edge.y) {
        place.y = std::copysign(edge.y - half.y, place.y);
        place.x += SharedRandom().Range(-0.01f, 0.01f);
        place.z = 0;
    }
    if (std::abs(place.x) > edge.x) {
        place.x = std::copysign(edge.x - half.x, place.x);
        place.y += SharedRandom().Range(-0.01f, 0.01f);
        place.z = 0;
    }
    TransformS::SetGlobalPosition(m_TC, place);
}

// Units turned away here get neither a bar nor indicators, so code that uses m_healthBar or
// m_indicators must test for null.
void Unit::CreateHealthBar() {
    if (m_data->boss || m_data->doNotShowHealthBar ||
        (m_battleState && !m_battleState->UnitsHaveHealthBars()))
        return;
    const float offset = m_data->hitpointsBarVerticalOffset;
    m_healthBar = New<HealthBar>(m_TC, Vector3(0, offset, -offset), m_uli.maxHealth, m_enemy,
                                 ToLower(m_data->hitpointsBarType) == "elite");
    // A unit made while the slowdown is setting in shows its bar at once.
    if (m_battleState && BattleFight::m_slowDownState == SlowDownState::Slowing)
        ShowHealthBarDuringSlowDown();
    m_indicators = New<IndicatorHandler>(m_TC, Vector3(0, offset + 0.47f, -0.47f - offset));
}

// A second call does nothing once the unit is retired. m_removed is set before the parts go, so
// that Damage, Heal and FlashUnit leave the unit alone if something calls them on the way.
void Unit::Destroy() {
    if (IsRetired()) return;
    m_removed = true;
    BattleTweenProcessor::RemoveAllTweensRelatedToUnit(this);
    if (m_buffManager) m_buffManager->Destroy();
    // Abilities already taken from the unit are still held in m_removedAbilities and have to be
    // destroyed as well.
    for (const auto* abilities : {&m_abilities, &m_removedAbilities})
        for (const Ref<Ability>& ability : *abilities)
            ability->Destroy();
    if (m_healthBar) m_healthBar->Destroy();
    if (m_indicators) m_indicators->DestroyAllIndicators();
    m_looks.Destroy();
    m_rangeRings.DeleteRangeVisuals();
    if (m_animation) m_animation->Destroy();
    // The remembered module is destroyed along with the current one; either may be null.
    for (const Ref<MovementModule>& module : {m_movement, m_movementMemory})
        if (module) module->Destroy();
    for (const Ref<TargetingModule>& module : {m_targeting, m_targetingMemory})
        if (module) module->Destroy();
    UnitBase::Destroy();
}

// Must come after Destroy, which finds the abilities, modules, bar and animation through the very
// members that are emptied here.
void Unit::Unlink() {
    UnitBase::Unlink();
    m_targeting = m_targetingMemory = nullptr;
    m_movement = m_movementMemory = nullptr;
    m_abilities.clear();
    m_removedAbilities.clear();
    m_onCollisionAbilities.clear();
    for (auto* triggers : {&m_onDeathAbilities, &m_onDamageAbilities, &m_onHitAbilities})
        triggers->clear();
    for (auto* abilities :
         {&m_onStartAbilities, &m_noTriggerAbilities, &m_alwaysTickAbilities, &m_onHealAbilities})
        abilities->clear();
    m_abilityQueue.Clear();
    m_callbacks = {};
    m_tomes.Clear();
    m_target = m_charmedTarget = m_lastAttackedTarget = m_forcedTarget = m_a = nullptr;
    m_charmerTargets.clear();
    m_damageSharedTargets.clear();
    m_sanityDamagers.clear();
    m_colors.ForgetEffects();
    m_animation = nullptr;
    m_healthBar = nullptr;
    m_indicators = nullptr;
}

std::string Unit::DescribeState() const {
    // Unlink clears m_animation, so a unit that has been taken apart gives an empty text.
    if (!m_data || !m_animation) return {};
    const Vector3 place = m_TC ? m_TC->transform->Position() : Vector3(0);
    std::string text = "Name : " + m_data->name + " isDead : " + (m_dead ? "true" : "false") +
                       " Health : " + FloatText(m_uli.health) + "/" + FloatText(m_uli.maxHealth) +
                       " Current animation : " + m_animation->m_currentAnimation +
                       " Current override animation : " + m_animation->m_currentOverrideAnimation +
                       ", Target : " + (m_target && m_target->m_data ? m_target->m_data->name : "NULL") +
                       " Position (" + FloatText(place.x) + ", " + FloatText(place.y) + ", " +
                       FloatText(place.z) + ")\nBuffs on unit : \n";
    // The lists in this text run from the last entry to the first.
    for (const Buff* buff : Backwards(m_buffManager->m_buffs))
        text += buff->m_name + "\n";
    text += "Abilities on unit : \n";
    for (const Ref<Ability>& ability : Backwards(m_abilities))
        text += ability->m_name + "\n";
    const auto list = [&text](const char* title, const auto& modifiers) {
        text += std::string(title) + " on unit : \n";
        for (int i = modifiers.Count() - 1; i >= 0; --i)
            text += FloatText(modifiers.At(i)) + "\n";
    };
    list("Attack power multipliers", m_attackPowerMultipliers);
    list("Ranged defence multipliers", m_reduceRangedDamageMultipliers);
    list("Melee defence multipliers", m_reduceMeleeDamageMultipliers);
    list("Ability potency multipliers", m_abilityPotencyMultipliers);
    list("Movement speed multipliers", m_movementSpeedModifiers);
    list("Ability speed multipliers", m_abilitySpeedMultipliers);
    return text;
}

void Unit::AddToOnSpawnEffects() {
    // Before the start this does nothing, so the spawn effects are applied here just to units that
    // arrive during the battle.
    if (!m_battleState || !m_battleState->m_started) return;
    m_sounds.AddToBattle();
    m_battleState->ApplyOnSpawnEffects(this);
}

void Unit::SetRaidBossStartPosition() {
    // Moves the whole group rather than the unit, which keeps its place in the formation.
    Vector3 place = m_parent->m_TC->transform->LocalPosition();
    place.y = -3;
    TransformS::SetPosition(m_parent->m_TC, place);
}

void Unit::CreatePhysics() {
    m_rangeRings.DeleteRangeVisuals();
    UnitBase::CreatePhysics();
    if (!m_battleState) return;
    m_body.CreateBody(m_data->movementType == "static");
    // The start place is taken while the unit has not started, so making the body again later does
    // not overwrite it.
    if (!m_started) m_startPlace = ChipmunkProWrapper::ucpBodyGetPos(m_cmb->body);
    // Damage and Heal go by these counts to tell whether the battle goes on. A second call for the
    // same unit would count it twice.
    if (!m_data->doNotCountTowardsWinCondition)
        ++(m_enemy ? m_battleState->m_enemyUnitCount : m_battleState->m_ownUnitCount);
    // Handlers asked for earlier wait in this list. The exchange empties it before the loop, so a
    // later call does not register them again.
    for (const int type : std::exchange(m_lateCreateCollisionHandlers, {}))
        RegisterCollisionHandler(type);
    m_sideDependantValues = m_enemy ? m_battleState->m_opponentSideValues : m_battleState->m_playerSideValues;
}

void Unit::SwitchTeam() {
    m_enemy = !m_enemy;
    // m_enemy is already flipped here, so the old side is the opposite one. With 5 own units and 3
    // enemies, an own unit that changes over leaves 4 and 4.
    if (!m_data->doNotCountTowardsWinCondition && !m_dead && m_battleState) {
        (m_enemy ? m_battleState->m_ownUnitCount : m_battleState->m_enemyUnitCount) -= 1;
        (m_enemy ? m_battleState->m_enemyUnitCount : m_battleState->m_ownUnitCount) += 1;
    }
    if (m_parent && !m_dead) {
        // Leaving takes one from the group and coming back returns it: 3, then 2, then 3.
        // m_teamSwitched tells which way it goes and is read here but not changed, so the caller
        // has to keep it right.
        m_parent->m_childAliveCount += m_teamSwitched ? 1 : -1;
        m_parent->m_groupDead = m_parent->m_childAliveCount < 1;
    }
    m_uli.sanityDamage = 0;
    // Targets and links chosen for the old side no longer hold, and the filters below are made
    // anew for the new one.
    m_target = m_charmedTarget = m_forcedTarget = nullptr;
    m_charmerTargets.clear();
    m_damageSharedTargets.clear();

    m_body.SetCollisionTypes();
    CreateTargetingFilter();
    if (m_data->targetingType == "targetAnyClosest") m_friendlyUnitFactionTargettingFilter = 2;
    m_body.UpdateCollisionShapeFilter(false);
    m_body.SetCollisionType(m_body.m_ownType);
    // Emptied before the abilities parse their collision types again, or entries made for the old
    // side would stay.
    m_onCollisionAbilities.clear();
    for (const Ref<Ability>& ability : m_abilities)
        ability->ParseOnCollisionTypes();
    for (const Ref<Ability>& ability : m_abilities)
        for (const Ref<Effect>& effect : ability->m_effects)
            effect->SwitchTeam();
    if (m_targeting) m_targeting->ResetTimer();
    if (m_healthBar) m_healthBar->SwitchTeam(m_enemy);
    BringBackOriginalMovementModule();
    BringBackOriginalTargetingModule();
}

}  // namespace Brindlemark
