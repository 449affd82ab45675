/*
 * Implements effects that put new units on the battlefield: skeletons from corpses, groups placed
 * or thrown by a spawner, and copies of the applier or its targets. An effect first reads its
 * values, is then initialized with an applier, and does its work in Apply. New groups get their
 * side, level and place through UnitGroup::Options, and their units are adjusted afterwards
 * through ForEachUnit. Placement and chance draw on the shared random generator, so the order of
 * draws and seedings is part of the result. SpawnEffects at the end hands out the makers of these
 * effects.
 */
#include "battle/abilities/SpawnEffects.h"

#include <algorithm>
#include <numbers>

#include "base/Crypto.h"
#include "base/Memory.h"
#include "base/Numbers.h"
#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/field/BrindlemarkLevel.h"
#include "battle/modes/BattleFight.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "content/SoundManager.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "level/LevelManager.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

// The physics body is asked first; a unit without one falls back to its transform.
Vector2 BodyPlaceOf(const Unit* unit) {
    return unit->m_cmb ? ucpBodyGetPos(unit->m_cmb->body) : Vector2(unit->m_TC->transform->Position());
}

// Null when the unit's graph element is not a UnitGroupNode, so callers have to test the result.
UnitGroupNode* NodeOf(const Unit* unit) {
    return dynamic_cast<UnitGroupNode*>(unit->m_graphElement.Get());
}

/// The level of units that this one calls.
int LevelOfSpawned(const Unit* unit) {
    // The node's boosted level wins over the level of the parent group; a unit with neither gives
    // 0.
    if (const UnitGroupNode* node = NodeOf(unit)) return node->m_boostedUpgradeLevel;
    return unit->m_parent ? unit->m_parent->LevelUsedForUnitInfo() : 0;
}

// A multiplier of zero or less means there is no bonus, and the summoned unit then keeps the value
// it already has.
void MakeSummonedStronger(Unit* summoned, const Unit* by) {
    const float multiplier = by->m_sideDependantValues->m_solarPulseSummonedDamageMultiplier;
    if (multiplier > 0) summoned->m_summonedDamageMultiplier = multiplier;
}

// Calls tell for the group's children. The cast is unchecked, so the children must be of class
// Unit.
template <class Tell>
void ForEachUnit(const UnitGroup* group, Tell tell) {
    // The list is copied with its references, so tell may add units to the group or remove them
    // without upsetting the loop or destroying a unit in use.
    const std::vector<Ref<UnitBase>> units = group->m_children;
    for (const Ref<UnitBase>& unit : units)
        tell(static_cast<Unit*>(unit.Get()));
}

}  // namespace

/// How many groups the battle's spawners have drawn so far: each is drawn with a seed of its own.
struct DrawnGroups {
    // Shared by the battle's SpawnUnits effects through BattleMemory. GetSpawnableUnitGroups
    // raises it with each draw, and SpawnUnits::ReadValues sets it back to zero.
    int count = 0;
};

// Formation is off, so the given place counts for the group's units as it is; callers add a little
// scatter themselves where they want it.
UnitGroup::Options OnSideOf(const Unit* unit, int level, Vector2 place) {
    UnitGroup::Options options;
    options.upgradeLevel = options.boostedUpgradeLevel = level;
    options.position = place;
    options.useFormation = false;
    options.enemy = unit->m_enemy;
    return options;
}

// Removed and moving units do not block. Edges that just touch do not count as overlap, because
// the comparisons are strict.
bool IsInTheWay(const Unit* unit, Vector2 place, float halfWidth) {
    if (unit->m_removed || unit->m_data->movementType != "static") return false;
    const Vector2 way = place - Vector2(unit->m_TC->transform->Position());
    Vector2 half = Vector2(unit->m_data->colliderSizeWidth, unit->m_data->colliderSizeHeight) / 2.0f;
    // A collider that is not a rectangle is treated as a circle with the width as its diameter.
    if (unit->m_data->colliderShape != "rect") return glm::length(way) < halfWidth + half.x;
    const UnitGroupNode* node = NodeOf(unit);
    // A rotated group has width and height exchanged. A 2 by 1 rectangle against a half width of
    // 0.5 blocks within 1.5 in x and 1 in y; rotated, within 1 in x and 1.5 in y.
    if (node && node->m_rotated) std::swap(half.x, half.y);
    return std::abs(way.x) < halfWidth + half.x && std::abs(way.y) < halfWidth + half.y;
}

// --- The undead

void ChangeUnitToSkeleton::ReadValues(Values& values) {
    // s_lastRead is static and outlives the effect that filled it, so the sound is cleared first;
    // otherwise an effect without one would play that of the effect read before.
    s_lastRead.sound.clear();
    values.Read("skeletonUnitGroup", s_lastRead.group);
    values.Read("spawnParticleEffect", s_lastRead.particles);
    values.Read("spawnSuccessfulSoundEffect", s_lastRead.sound);
    m_undead = s_lastRead;
    values.ReadCount("minSpawnedSkeletonCount", m_minSpawnedSkeletonCount);
    values.ReadCount("maxSpawnedSkeletonCount", m_maxSpawnedSkeletonCount);
    values.Read("skeletonConversionChance", m_skeletonConversionChance);
}

// Without an applier in a group node the level keeps its default of 1.
void ChangeUnitToSkeleton::Initialize(Unit* applier, Unit* target, Buff* applyingBuff,
                                      Ability* applyingAbility) {
    Effect::Initialize(applier, target, applyingBuff, applyingAbility);
    if (applier && NodeOf(applier)) m_level = LevelOfSpawned(applier);
}

// Forgetting the corpses also drops the references that kept them alive.
void ChangeUnitToSkeleton::Unlink() {
    Effect::Unlink();
    m_corpsesInTheField.clear();
}

// Walks the targets from last to first. The index is tested against the size again on each pass
// because raising a unit may shorten the list. A corpse is remembered before its roll, so one that
// failed gets no second chance, and a missing undead group ends the whole run.
void ChangeUnitToSkeleton::Apply(Vector3, Vector3, TargetList& targets) {
    if (!Present(m_applier)) return;
    for (size_t i = targets.size(); i-- > 0;) {
        const Ref<Unit> corpse = i < targets.size() ? targets[i].unit : nullptr;
        if (corpse && m_corpsesInTheField.insert(corpse).second && !Raise(corpse)) return;
    }
}

// True means that Apply may go on with the next corpse, even if nothing rose from this one.
bool ChangeUnitToSkeleton::Raise(Unit* corpse) {
    const SideDependantUnitValues& side = *m_applier->m_sideDependantValues;
    // The roll stands first in the condition and is thus made for inactive corpses too; exchanging
    // the two tests would change the number of rolls. With a chance of 0.3, a roll of 0.4 raises
    // nothing.
    if (RollNext(Main::m_gameTicks) > m_skeletonConversionChance || !corpse->m_corpseIsActive) return true;
    const bool isOther = RollNext(Main::m_gameTicks) < side.m_alternativeSkeletonGroupSummonChance;
    const UnitGroupData* undead =
        UnitDatabase::GetUnitGroup(isOther ? "SkeletonGroupWithCorpse" : m_undead.group);
    if (!undead) return false;
    // This is tested after both rolls, so a corpse that may not rise still uses them up.
    if (corpse->m_removed || !corpse->m_dead || corpse->m_buffManager->HasBuff("PreventSkeleton"))
        return true;

    // The count has a seed of its own, derived from the game tick; the seeding after it starts a
    // new sequence for the scatter.
    const int count = SeedNext(int64_t{Main::m_gameTicks} + 7521)
                          .Range(m_minSpawnedSkeletonCount, m_maxSpawnedSkeletonCount);
    SeedNext();
    Vector3 place = corpse->m_TC->transform->Position();
    // Shifts the place slightly so that skeletons do not stand exactly on one point: a value of
    // 0.75 moves it by 0.25 * 0.12 = 0.03.
    place.x += (SharedRandom().Value() - 0.5f) * 0.12f;
    place.y += (SharedRandom().Value() - 0.5f) * 0.12f;
    UnitGroup::Options options = OnSideOf(m_applier, m_level, place);
    options.useOppositeSideSkinConfiguration = m_applier->m_teamSwitched;
    options.unitCount = count;
    auto* group = New<UnitGroup>(m_applier->m_graphElement.Get(), undead, options);
    if (m_applier->m_parent) group->m_mainSpawnerUnitIdentifier = m_applier->m_parent->m_uniqueIndentifier;

    // With a chance of 0.25 to keep the corpse, a roll of 0.2 leaves it in place and a roll of 0.3
    // disables it.
    if (RollNext() >= side.m_noCorpseConsumedChance) corpse->Disable();
    ForEachUnit(group, [this](Unit* unit) { MakeSummonedStronger(unit, m_applier); });
    m_undead.ShowRising(place);
    return true;
}

// The sound gets the crowd's size as a fraction of 320, so 80 living units give 0.25. The cast
// keeps this from being an integer division.
void ChangeUnitToSkeleton::Undead::ShowRising(Vector3 place) const {
    ParticleEffectManager::PlayEffectAtPosition(particles, place);
    if (!sound.empty())
        SoundManager::PlaySingleShotWithParameter(
            "/" + sound, place, "UnitAmount", static_cast<float>(BattleFight::CurrentAliveUnitCount) / 320);
}

// --- Spawners

void SpawnUnits::ReadDirection(Values& values, const std::string& key, Range& direction) {
    // One bound alone fixes the direction to that value: only a Min of 0.5 gives 0.5 to 0.5. With
    // neither key isFixed stays false, and Direction rolls freely instead.
    values.Read(key + "Max", direction.max);
    direction.min = direction.max;
    values.Read(key + "Min", direction.min);
    if (!values.Has(key + "Max")) direction.max = direction.min;
    direction.isFixed = values.Has(key + "Max") || values.Has(key + "Min");
}

void SpawnUnits::ReadValues(Values& values) {
    values.Read("maxGroupAliveCount", m_maxGroupAliveCount);
    values.ReadCount("unitCount", m_unitCount);
    values.Read("unitGroupNames", m_unitGroupNames);
    values.Read("spawnType", m_spawnType);
    values.Read("spawnFlying", m_spawnFlying);
    values.Read("offsetX", m_offsetX);
    values.Read("offsetY", m_offsetY);
    values.Read("offsetZ", m_offsetZ);
    values.Read("startHeight", m_startHeight);
    ReadDirection(values, "spawnDirX", m_directionX);
    ReadDirection(values, "spawnDirY", m_directionY);
    values.Read("flyingForceMin", m_flyingForceMin);
    values.Read("flyingForceMax", m_flyingForceMax);
    values.Read("cloneUnit", m_cloneUnit);
    // Resets the counter shared by the battle's spawners, so the seeds for drawn groups start over
    // from the session's first one.
    BattleMemory::Of<DrawnGroups>().count = 0;
}

void SpawnUnits::Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) {
    Effect::Initialize(applier, target, applyingBuff, applyingAbility);
    // This generator belongs to the effect and is seeded by its id. It supplies the flying force
    // when there is no applier.
    m_random.Seed(m_effectUniqueID);
    // Must come before the groups are settled below, since FixedGroups reads these names.
    if (m_cloneUnit && applier && applier->m_parent) m_unitGroupNames = {applier->m_parent->m_data->name};
    // Chance has chosen when the battle was prepared: those are taken at the first use.
    const bool isDrawn = m_spawnType == "random" || m_spawnType == "randomSeeded";
    // An empty list is the sign for SpawnBesideApplier to fetch the drawn groups. Without an
    // applier there is no spawner id to look them up by, so the fixed names are used.
    m_spawnableUnitGroups = applier && isDrawn ? std::vector<std::string>() : FixedGroups();
}

void SpawnUnits::Unlink() {
    Effect::Unlink();
    m_spawnedGroups.clear();
}

/// When there are too few names, the last one counts more than once.
std::vector<std::string> SpawnUnits::FixedGroups() const {
    // Without names there is no last one to repeat, and back() on an empty vector is undefined.
    if (m_unitGroupNames.empty()) return {};
    std::vector<std::string> groups(m_unitGroupNames);
    // Also shortens the list when there are more names than units. A and B with a count of 4
    // become A, B, B, B; with a count of 1 just A remains.
    groups.resize(static_cast<size_t>(m_unitCount), m_unitGroupNames.back());
    return groups;
}

// Draws m_unitCount names, with repeats possible. The two random types differ in their seeds and
// in their candidates; other types return the fixed list and leave spawnId untouched.
std::vector<std::string> SpawnUnits::GetSpawnableUnitGroups(int rank, int encounter,
                                                            std::string& spawnId) const {
    const bool isSeeded = m_spawnType == "randomSeeded";
    if (m_spawnType != "random" && !isSeeded) return FixedGroups();
    spawnId = NewGuid();
    std::vector<std::string> candidates = m_unitGroupNames;
    // Seeded draws skip this filter, so their result does not depend on what the player has
    // unlocked.
    if (!isSeeded)
        std::erase_if(candidates, [&](const std::string& name) {
            return !UnitDatabase::GetUnitGroup(name) || !GameManager::IsUnitUnlocked(name, rank, encounter);
        });
    std::vector<std::string> groups;
    if (candidates.empty()) return groups;
    // A reference into the battle's memory, so the count goes on from one spawner to the next.
    int& drawn = BattleMemory::Of<DrawnGroups>().count;
    for (int i = 0; i < m_unitCount; ++i) {
        if (isSeeded) {
            // A session start of 1000 with 2 groups drawn before gives the seed 1002. The sum is
            // made in 64 bits and then wrapped, which avoids signed overflow.
            SharedRandom().Seed(Wrap32(int64_t{GameManager::SessionStartEpochTime} + drawn));
        } else {
            SeedNext();
        }
        ++drawn;
        groups.push_back(candidates[RandomIndex(candidates.size())]);
    }
    return groups;
}

// A missing applier and one that is no longer present are different cases: the first spawns around
// a place, the second does nothing.
void SpawnUnits::Apply(Vector3 from, Vector3 to, TargetList&) {
    if (!m_applier) return SpawnAround(to, from.x, from.y);
    if (Present(m_applier)) SpawnBesideApplier();
}

void SpawnUnits::SpawnBesideApplier() {
    // Holds the applier for the whole call, whatever the new groups set off.
    const Ref<Unit> applier = m_applier;
    m_level = LevelOfSpawned(applier);
    // Groups drawn by chance are looked up once by the node's spawner id and then kept for later
    // uses.
    if (m_spawnableUnitGroups.empty()) {
        const UnitGroupNode* node = NodeOf(applier);
        const auto* chosen = node ? UnitDatabase::GetSpawnerUnitGroups(node->m_spawnerId) : nullptr;
        if (chosen) m_spawnableUnitGroups = *chosen;
    }
    const bool hasCap = m_maxGroupAliveCount > 0;
    const auto isFull = [&] { return static_cast<int>(m_spawnedGroups.size()) >= m_maxGroupAliveCount; };
    // A cap of -1 means no limit, while 0 allows no groups. A positive cap is tested once per use,
    // before the loop over the names.
    if (m_maxGroupAliveCount != -1 && (!hasCap || isFull())) return;

    const std::vector<std::string> names = m_spawnableUnitGroups;
    for (const std::string& name : names) {
        const UnitGroupData* data = UnitDatabase::GetUnitGroup(name);
        if (!data) continue;
        const UnitData* unit = UnitDatabase::GetUnit(data->unitName);
        // The sideways offset is mirrored for a flipped applier, so that it stays on the same side
        // relative to where the unit faces.
        Vector2 place =
            BodyPlaceOf(applier) + Vector2(applier->m_flipped ? -m_offsetX : m_offsetX, m_offsetY);
        const auto scatter = [&place](float x, float y) {
            place.x += SharedRandom().Range(-x, x);
            place.y += SharedRandom().Range(-y, y);
        };
        // Static units that arrive flying get a wide scatter, and the small one is added on top,
        // for up to 2.55 in x and 4.05 in y.
        if (m_spawnFlying && unit && unit->movementType == "static") scatter(2.5f, 4);
        scatter(0.05f, 0.05f);

        UnitGroup::Options options = OnSideOf(applier, m_level, place);
        // The two flags cancel out: an applier that switched teams and already uses the opposite
        // side's skins calls units with the normal ones.
        options.useOppositeSideSkinConfiguration =
            applier->m_teamSwitched != applier->m_useOppositeSideLevelSkinConfig;
        const Ref<UnitGroup> group = New<UnitGroup>(applier->m_graphElement.Get(), data, options);
        TransformS::Move(group->m_TC, {0, 0, m_offsetZ});
        // Passes on the first spawner in a chain. If group 7 spawns a group and that one spawns
        // another, both carry 7. A negative identifier means that the group has no spawner itself.
        if (const UnitGroup* own = applier->m_parent)
            group->m_mainSpawnerUnitIdentifier = own->m_mainSpawnerUnitIdentifier >= 0
                                                     ? own->m_mainSpawnerUnitIdentifier
                                                     : own->m_uniqueIndentifier;
        m_spawnedGroups.push_back(group);
        Throw(group);
        // The new group is already in the list here, so the ability is blocked as soon as the last
        // free place is taken.
        if (hasCap && isFull() && m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;
    }
}

// Drops the record of earlier groups and rolls a place and a level for each new one.
void SpawnUnits::SpawnAround(Vector3 place, float radius, float level) {
    m_spawnedGroups.clear();
    const Level* field = LevelManager::m_currentLevel;
    // Levels are rolled between the given one and two above it, held within 1 and the highest
    // upgrade level. A level of 3 with a maximum of 4 gives the bounds 3 and 4.
    const int lowest = TruncToInt32(std::max(level, 1.0f));
    const int highest = TruncToInt32(std::min(level + 2, static_cast<float>(Economy::MaxUpgradeLevel())));
    for (const std::string& name : m_spawnableUnitGroups) {
        const UnitGroupData* data = UnitDatabase::GetUnitGroup(name);
        if (!data) continue;
        SeedNext();
        UnitGroup::Options options;
        options.position = Vector2(place) + radius * SharedRandom().InsideUnitCircle();
        options.upgradeLevel = options.boostedUpgradeLevel = SharedRandom().Range(lowest, highest);
        auto* group = New<UnitGroup>(field ? field->m_currentLayer.Get() : nullptr, data, options);
        m_spawnedGroups.push_back(group);
        Throw(group);
    }
}

void SpawnUnits::Throw(const UnitGroup* group) {
    if (!m_spawnFlying) return;
    // Units without m_cmb have no body to throw, but they still get the applier's damage
    // multiplier.
    ForEachUnit(group, [this](Unit* unit) {
        if (unit->m_cmb) Throw(unit);
        if (m_applier) MakeSummonedStronger(unit, m_applier);
    });
}

/// Where to throw a unit along one axis. `drawn` is what was rolled within the range.
float SpawnUnits::Direction(const Range& range, float drawn, bool mirrored) const {
    // Reached when no direction was configured; the rolled value passed in is then ignored and a
    // new one is drawn.
    const float furthest = m_applier ? 5 : 1;
    if (!range.isFixed) return SharedRandom().Range(-furthest, furthest);
    return mirrored ? -drawn : drawn;
}

// Lifts the unit's graphics to the start height, puts the unit into the knocked state and gives
// its body a sideways velocity.
void SpawnUnits::Throw(Unit* unit) {
    const ucpBodyId body = unit->m_cmb->body;
    // A kinematic body is stopped and left where it is, without height, force or animation.
    if (unit->m_cmb->m_isKinematic) return ucpBodySetVel(body, Vector2(0));

    Vector3 place = unit->m_graphicsTransformC->transform->LocalPosition();
    place.z = m_startHeight;
    TransformS::SetPosition(unit->m_graphicsTransformC, place);
    // Both values are drawn before Direction may draw more, even if they go unused. Moving these
    // lines would change the random sequence for what follows.
    const float x = SharedRandom().Range(m_directionX.min, m_directionX.max);
    const float y = SharedRandom().Range(m_directionY.min, m_directionY.max);
    Vector2 direction;
    direction.x = Direction(m_directionX, x, m_applier && m_applier->m_flipped);
    direction.y = Direction(m_directionY, y, false);

    unit->m_locomotionState = UnitLocomotionState::Knocked;
    // Adds to the existing vertical speed. Without an applier the force comes from the effect's
    // own generator: 20 to 24 with a draw of 0.5 gives 22.
    unit->m_knockVel += m_applier ? SharedRandom().Range(m_flyingForceMin, m_flyingForceMax)
                                  : m_flyingForceMin + (m_flyingForceMax - m_flyingForceMin) *
                                                           static_cast<float>(m_random.NextDouble());
    unit->m_inAir = true;
    if (!unit->m_dead) unit->m_animation->Play("Fly", true);
    unit->m_body.UpdateCollisionShapeFilter(false);
    // With an applier the factor is 3 to 5, so units keep to the chosen direction. Without one it
    // lies between -3 and 3 and may turn the direction round.
    ucpBodySetVel(body, direction * SharedRandom().Range(m_applier ? 3.0f : -3.0f, m_applier ? 5.0f : 3.0f));
}

// Clears out dead and empty groups, but just when the list has reached the cap. With a cap of 2
// and one dead group, that one is erased and the ability is free again; if nothing could be
// erased, it stays blocked.
bool SpawnUnits::GetAbilityBlocking() {
    if (m_maxGroupAliveCount <= 0 || static_cast<int>(m_spawnedGroups.size()) < m_maxGroupAliveCount)
        return false;
    return std::erase_if(m_spawnedGroups, [](const Ref<UnitGroup>& group) {
               return group->m_groupDead || group->m_children.empty();
           }) == 0;
}

namespace {

// --- Clones

/// Static units stand in each other's way.
bool IsOnStaticUnit(const Level* level, Vector2 place, float halfWidth) {
    // Without a level or a current layer there is nothing to collide with, so the place counts as
    // free.
    if (!level || !level->m_currentLayer) return false;
    for (const GraphElement* element : level->m_currentLayer->GetElements(UnitGroupNode::kName))
        for (const Ref<IAssemblage>& assembled : element->m_assembledClasses)
            if (const Unit* unit = Unit::From(assembled); unit && IsInTheWay(unit, place, halfWidth))
                return true;
    return false;
}

/// From the unit to a place for another one like it, in rings from the inside out.
std::optional<Vector2> FindFreeSpot(const Unit* unit, const Level* level) {
    // Ring 1 has 8 slots, ring 2 has 16, and so on. Four rings use 80 tries, so the search ends 20
    // slots into the fifth.
    constexpr int kTries = 100, kSlotsPerRing = 8;
    const float width = unit->m_data->colliderSizeWidth;
    // Keeps the whole unit inside the area: a field 20 wide and a unit 2 wide allow a middle up to
    // 9 from the centre.
    const Vector2 furthest = (Vector2(BattleFight::m_areaWidth, BattleFight::m_areaHeight) - width) / 2.0f;
    const Vector2 middle(unit->m_TC->transform->Position());
    // One random angle turns the rings as a whole, so clones do not start on the same side each
    // time.
    const float start = 2 * std::numbers::pi_v<float> * SharedRandom().Value();
    for (int tried = 0, ring = 1, slot = 0; tried < kTries; ++tried) {
        const int slots = kSlotsPerRing * ring;
        const float angle =
            start + 2 * std::numbers::pi_v<float> * static_cast<float>(slot) / static_cast<float>(slots);
        // The extra hundredth keeps neighbours from overlapping through rounding: a unit 2 wide is
        // put 2.02 away in the first ring.
        const Vector2 way =
            (static_cast<float>(ring) + 0.01f) * width * Vector2(std::cos(angle), std::sin(angle));
        const Vector2 place = middle + way;
        if (std::abs(place.x) <= furthest.x && std::abs(place.y) <= furthest.y &&
            !IsOnStaticUnit(level, place, width / 2))
            return way;
        // Stays in the ring until its slots are used up, then starts the next one, further out, at
        // slot 0.
        if (++slot < slots) continue;
        slot = 0;
        ++ring;
    }
    return std::nullopt;
}

/// A short way in any direction.
Vector2 OneStep() {
    return UnitVector(SharedRandom().InsideUnitCircle()) * 0.05f;
}

bool IsStatic(const Unit* unit) {
    return unit->m_data->movementType == "static";
}

/// The applier's group gets one more unit, and all of them other strengths.
class CloneUnitEffect : public Effect {
  public:
    EFFECT(CloneUnitEffect)
    void ReadValues(Values& values) override {
        values.Read("healthAddition", m_healthAddition);
        values.Read("damageMultiplier", m_damageMultiplier);
    }
    void Apply(Vector3, Vector3, TargetList&) override {
        const Ref<UnitGroup> group = Present(m_applier) ? m_applier->m_parent : nullptr;
        if (!group) return;
        const bool isMerged = group->m_mergeHasBeenApplied;
        // The group must be at its full count, or be merged with at most one unit left alive;
        // otherwise nothing is cloned or strengthened.
        if (group->m_childAliveCount != group->m_group.unitCount &&
            !(isMerged && group->m_childAliveCount <= 1))
            return;
        if (Unit* clone = AddClone(group); clone && isMerged) {
            // A merged unit stands for its whole group, so the clone gets matching values: a unit
            // count of 5 gives 4.
            const float others = static_cast<float>(group->m_group.unitCount - 1);
            clone->AddMaxHealthMultiplierAndRetainHealthPercentage(others, kMergeId);
            clone->m_attackPowerMultipliers.AddOrReplace(others, kMergeId);
        }
        // Runs after the clone has joined, so the clone is changed as well. It also runs when no
        // place was found for one.
        ForEachUnit(group, [this](Unit* unit) { ChangeStrength(unit); });
    }

  protected:
    void ChangeStrength(Unit* unit) const {
        // These entries go under the effect's own id and so stay apart from the merge entries
        // under kMergeId.
        unit->m_attackPowerMultipliers.AddOrReplace(m_damageMultiplier, m_effectUniqueID);
        unit->AddMaxHealthMultiplierAndRetainHealthPercentage(m_healthAddition, m_effectUniqueID);
    }

  private:
    static constexpr int kMergeId = BattleFight::MERGE_STAT_BUFFS_GLOBAL_BUFF_ID;

    /// None when there is no place.
    Unit* AddClone(UnitGroup* group) const {
        // Static units need a free spot of their own, whereas moving ones may start almost on top
        // of each other.
        const std::optional<Vector2> way =
            IsStatic(m_applier) ? FindFreeSpot(m_applier, m_applier->m_level) : OneStep();
        if (!way) return nullptr;
        Vector3 place = m_applier->m_TC->transform->LocalPosition() + Vector3(*way, 0);
        if (m_applier->m_enemy) place.x = -place.x;  // places in groups are those of the left side
        const Ref<Unit> clone = group->AddUnitToGroup(place);
        // The clone's tomes are set up first, because the lists of starting effects read below
        // belong to them.
        clone->m_tomes.InitializeTomesForBattle(group);
        for (const auto* effects :
             {&clone->m_tomes.m_onMatchStartEffects, &clone->m_tomes.m_preMatchStartEffects})
            for (size_t i = 0; i < effects->size(); ++i)
                (*effects)[i]->TakeEffect(clone, std::nullopt);
        return clone;
    }

    // Despite its name, m_healthAddition is passed on as a multiplier of the maximum health.
    float m_healthAddition = 0, m_damageMultiplier = 0;
};

/// Others like the targets fight for the applier.
class CloneEnemyEffect final : public CloneUnitEffect {
  public:
    EFFECT(CloneEnemyEffect)
    void ReadValues(Values& values) override {
        CloneUnitEffect::ReadValues(values);
        values.Read("index", m_index);
        values.Read("maxValue", m_value);
        values.Read("speedMultiplier", m_speedMultiplier);
        values.Read("cloneAllTargets", m_cloneAllTargets);
        values.Read("cloneGroup", m_cloneGroup);
        values.Read("materialName", m_materialName);
        values.Read("particleEffect", m_particleEffect);
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!Present(m_applier)) return;
        // Without m_cloneAllTargets the loop ends after the first target, even if that one is not
        // present and gives no clone.
        for (size_t i = 0; i < targets.size() && (i == 0 || m_cloneAllTargets); ++i)
            if (Unit* unit = Present(targets[i].unit)) Clone(unit);
    }

  private:
    void Clone(Unit* unit) {
        UnitGroupNode* node = NodeOf(unit);
        // The new group hangs under the target's node and takes its data from the target's parent,
        // so both are required.
        if (!node || !unit->m_parent) return;
        Vector2 place(unit->m_TC->transform->Position());
        if (IsStatic(unit)) {
            const std::optional<Vector2> way = FindFreeSpot(unit, m_applier->m_level);
            if (!way) return;
            place += *way;
            // Mirrors the place across the middle of the field: a target at x = 6 with an offset
            // of 2 gives -8.
            place.x = -place.x;  // in the other army
        } else {
            place += OneStep();
        }
        // The side is the applier's, but the level is the target's own, so a clone is as advanced
        // as its model.
        UnitGroup::Options options = OnSideOf(m_applier, node->m_upgradeLevel, place);
        options.unitCount = m_cloneGroup ? 0 : 1;
        const Ref<UnitGroup> group = New<UnitGroup>(node, unit->m_parent->m_data.Get(), options);
        if (m_applier->m_parent)
            group->m_mainSpawnerUnitIdentifier = m_applier->m_parent->m_uniqueIndentifier;
        ForEachUnit(group, [this](Unit* clone) {
            ChangeStrength(clone);
            clone->AddOrReplaceAbilitySpeedMultiplier(m_speedMultiplier, m_effectUniqueID);
            clone->AddOrReplaceMovementSpeedMultiplier(m_speedMultiplier, m_effectUniqueID);
            clone->m_colors.SetVisuals(m_index, m_value, 999, m_materialName, true, this);
            if (!m_particleEffect.empty())
                ParticleEffectManager::PlayEffectAtPosition(m_particleEffect,
                                                            clone->m_TC->transform->Position());
        });
    }

    int m_index = 0;
    float m_value = 0, m_speedMultiplier = 0;
    bool m_cloneAllTargets = false, m_cloneGroup = true;
    std::string m_materialName, m_particleEffect;
};

}  // namespace

EffectMakers SpawnEffects() {
    // Static, so that the table outlives the call even if the returned type merely refers to it.
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ChangeUnitToSkeleton>(),
        MakerOf<Effect, CloneEnemyEffect>(),
        MakerOf<Effect, CloneUnitEffect>(),
        MakerOf<Effect, SpawnUnits>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
