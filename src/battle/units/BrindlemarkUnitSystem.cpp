/*
 * Keeps the lists of single units, groups and projectiles, and ticks them. AddUnit files an object
 * by its type under a new component, which is the key by which RemoveUnit takes it out again.
 * GamePlayUpdate steps groups, then units, then projectiles, and last settles the claims on
 * skeletons that ClaimSkeleton collected. TakeSeed and StartFrom save and restore the random state
 * and counters a fight depends on. Initialize has to run before the rest, since nearly everything
 * goes through s_system.
 */
#include "battle/units/BrindlemarkUnitSystem.h"

#include "base/Guard.h"
#include "base/Memory.h"
#include "base/Prefetch.h"
#include "base/Random.h"
#include "base/Walk.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/FilterEffects.h"
#include "battle/abilities/SpawnEffects.h"
#include "battle/abilities/TargetingModule.h"
#include "battle/artifacts/ArtifactEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/AnimationManager.h"
#include "battle/units/MovementModule.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitDatabase.h"
#include "battle/units/UnitGroup.h"
#include "content/AssetPacker.h"
#include "content/SoundManager.h"
#include "data/Cosmetics.h"
#include "engine/Skeleton.h"
#include "framework/ComponentPool.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/SortingAlgorithms.h"
#include "native/BodyPrefetch.h"

namespace Brindlemark {

namespace {

// The registry is declared last and so destroyed first, while the pool that its keys point into
// still stands.
struct System {
    ComponentPool<BMUnitC> components;
    BrindlemarkUnitSystem::Registry registry;
};
std::unique_ptr<System> s_system;

template <class Value>
BMUnitC* Register(Entity* entity, Value* owner, UnitTypeBrindlemark type,
                  KeyedPackedArray<BMUnitC*, Ref<Value>>& list) {
    BMUnitC* component = s_system->components.pool.AddItem();
    component->m_unitType = type;
    EntityManager::AddComponentToEntity(entity, component);
    list.Add(component, owner);
    return component;
}

// Gives each entry one random number, sorts by it from high to low and refills the list. The
// numbers are drawn before the sort, so that comparisons stay consistent. The result follows from
// the generator's state and the order before, so the same two give the same order again.
template <class Value>
void Shuffle(KeyedPackedArray<BMUnitC*, Ref<Value>>& list) {
    struct Element {
        BMUnitC* key;
        Ref<Value> value;
        float randomOrder;
    };
    std::vector<Element> elements(static_cast<size_t>(list.Count()));
    for (int i = list.Count() - 1; i >= 0; --i)
        elements[static_cast<size_t>(i)] = {list.KeyAt(i), list.At(i), SharedRandom().Value()};
    SortingAlgorithms::QuickSort(elements, 0, list.Count() - 1, [](const Element& a, const Element& b) {
        return a.randomOrder > b.randomOrder;
    });
    list.Clear();
    for (const Element& element : elements)
        list.Add(element.key, element.value);
}

/// Fetches what the next units' ticks will read. It lies in many places, and each can be fetched only once
/// the pointer that leads there has come.
void PrefetchNext(const KeyedPackedArray<BMUnitC*, Ref<Unit>>& units, int i) {
    constexpr size_t kFront = 128;  // of large objects, where the things lie that ticks read
    // Removals during a tick may have shortened the list, so the position is brought back inside
    // it. Near the start of the list the stages drop out one by one.
    i = std::min(i, units.Count() - 1);
    // The unit at position 10 is fetched in stages: itself when 16 is up, its modules and list of
    // abilities at 14, the abilities and rig at 12, its track and physics body at 11. Each stage
    // follows pointers that an earlier one brought in, so their order matters.
    if (i >= 6) {
        const Unit* unit = units.At(i - 6);
        Prefetch(static_cast<const Flippable*>(unit), sizeof(Flippable));
        Prefetch(&unit->m_battleState, sizeof(unit->m_battleState));
        Prefetch(static_cast<const UnitState*>(unit), sizeof(UnitState));
    }
    if (i >= 4) {
        const UnitState& unit = *units.At(i - 4);
        Prefetch(unit.m_targeting.Get(), sizeof(TargetingModule));
        Prefetch(unit.m_movement.Get(), sizeof(MovementModule));
        Prefetch(unit.m_buffManager.Get(), kFront);
        Prefetch(unit.m_animation.Get(), kFront);
        Prefetch(unit.m_abilities.data(), unit.m_abilities.size() * sizeof(Ref<Ability>));
        Prefetch(static_cast<const UnitState*>(unit.m_target.Get()), 1);
    }
    if (i >= 2) {
        const UnitState& unit = *units.At(i - 2);
        for (const Ref<Ability>& ability : unit.m_abilities)
            Prefetch(ability.Get(), kFront);
        Prefetch(unit.m_cmb.Get(), sizeof(ChipmunkBodyC));
        if (unit.m_animation) Prefetch(unit.m_animation->m_rig.Get(), sizeof(Engine::SkeletonAnimation));
        if (unit.m_target) Prefetch(unit.m_target->m_cmb.Get(), sizeof(ChipmunkBodyC));
    }
    if (i >= 1) {
        const UnitState& unit = *units.At(i - 1);
        const Engine::SkeletonAnimation* rig = unit.m_animation ? unit.m_animation->m_rig.Get() : nullptr;
        if (rig) Prefetch(rig->Current(0), sizeof(Engine::SkeletonTrack));
        if (unit.m_cmb) ChipmunkProWrapper::ucpBodyPrefetch(unit.m_cmb->body);
        const ChipmunkBodyC* target = unit.m_target ? unit.m_target->m_cmb.Get() : nullptr;
        if (target) Prefetch(target->shapes.data(), 1);
    }
}

/// From the last to the first. What one of them does may take others out, so the last position can lie behind
/// the end by then.
template <class Value, class Step>
void StepAll(KeyedPackedArray<BMUnitC*, Ref<Value>>& list, Step step) {
    for (int i = list.Count() - 1; i >= 0; --i) {
        // If the tick at position 4 of five items leaves only two, positions 3 and 2 are passed
        // over and the walk goes on at 1.
        if (i >= list.Count()) continue;
        Value* item = list.At(i);
        Guarded(item, "tick", [&] { step(item); });
    }
}

void RaiseClaimed(const DeathKnightSkeletonClaimEntry& claim, const UnitGroupData* undead) {
    bool enemy = claim.enemyClaimantAmount > 0;
    // With claims from both sides the counter decides, and even values favour the enemy. The
    // counter is part of BattleSeed, so a restored fight decides alike.
    if (enemy && claim.playerClaimantAmount > 0)
        enemy = BrindlemarkUnitSystem::m_skeletonClaimRandomVal++ % 2 == 0;
    if (claim.m_unit->m_removed) return;

    // An amount is a level counted from 1, with 0 for no claim: an amount of 3 raises a group at
    // upgrade level 2.
    const int level = (enemy ? claim.enemyClaimantAmount : claim.playerClaimantAmount) - 1;
    const Vector3 position = claim.m_unit->m_TC->transform->Position();
    UnitGroup::Options options;
    options.upgradeLevel = options.boostedUpgradeLevel = level;
    options.position = position;
    options.useFormation = false;
    options.enemy = enemy;
    New<UnitGroup>(claim.m_spawnParentGraphElement.Get(), undead, options);
    claim.m_unit->Disable();
    ChangeUnitToSkeleton::s_lastRead.ShowRising(position);
}

void ResolveClaims() {
    auto& claims = s_system->registry.m_skeletonClaims;
    if (claims.Count() == 0) return;
    const UnitGroupData* undead = UnitDatabase::GetUnitGroup(ChangeUnitToSkeleton::s_lastRead.group);
    // The claims are kept in this case and tried again on the next update.
    if (!undead) return;
    for (int i = claims.Count() - 1; i >= 0; --i)
        RaiseClaimed(claims.At(i), undead);
    claims.Clear();
}

}  // namespace

void BrindlemarkUnitSystem::Initialize() {
    s_system = std::make_unique<System>();
    ForgetBattle();
}

void BrindlemarkUnitSystem::Shutdown() {
    // Battle memory goes while the lists still exist. reset() empties s_system before it destroys
    // the System, so a RemoveUnit called during that returns at its null test.
    BattleMemory::Clear();
    s_system.reset();
}

BrindlemarkUnitSystem::Registry& BrindlemarkUnitSystem::Get() {
    return s_system->registry;
}

BMUnitC* BrindlemarkUnitSystem::AddUnit(Entity* entity, UnitBase* unit) {
    Registry& registry = Get();
    // The object's real type chooses the list. Only single units get an id, and what is none of
    // the three gets no component but null.
    if (auto* single = dynamic_cast<Unit*>(unit)) {
        BMUnitC* component =
            Register(entity, single, UnitTypeBrindlemark::SingleUnit, registry.m_singleUnits);
        AddUnitIndex(single);
        return component;
    }
    if (auto* projectile = dynamic_cast<Projectile*>(unit))
        return Register(entity, projectile, UnitTypeBrindlemark::Projectile, registry.m_projectiles);
    if (auto* group = dynamic_cast<UnitGroup*>(unit))
        return Register(entity, group, UnitTypeBrindlemark::UnitGroup, registry.m_unitGroups);
    return nullptr;
}

void BrindlemarkUnitSystem::RemoveUnit(BasicComponent* component) {
    auto* unit = dynamic_cast<BMUnitC*>(component);
    if (!unit || !s_system) return;
    switch (unit->m_unitType) {
        case UnitTypeBrindlemark::SingleUnit:
            Get().m_singleUnits.RemoveIfExists(unit);
            break;
        case UnitTypeBrindlemark::UnitGroup:
            Get().m_unitGroups.RemoveIfExists(unit);
            break;
        case UnitTypeBrindlemark::Projectile:
            Get().m_projectiles.RemoveIfExists(unit);
            break;
    }
    // Comes last, because the component is the key by which the lists above are searched.
    s_system->components.Remove(unit);
}

void BrindlemarkUnitSystem::AddUnitIndex(Unit* unit) {
    unit->m_unitId = m_rollingUnitId++;
}

void BrindlemarkUnitSystem::ResetUnitIds() {
    m_rollingUnitId = 0;
}

void BrindlemarkUnitSystem::IndexUnits() {
    // Ids go on from the counter, so ResetUnitIds has to come first if they are to start at 0.
    // Three units then get 0, 1 and 2 from the last position to the first.
    for (Unit* unit : Backwards(Get().m_singleUnits))
        AddUnitIndex(unit);
}

int BrindlemarkUnitSystem::GetIncrementingRandomSeed() {
    // Runs up to 99999 and then starts at 0 again.
    m_incrementingRandomSeed = (m_incrementingRandomSeed + 1) % 100000;
    return m_incrementingRandomSeed;
}

BrindlemarkUnitSystem::BattleSeed BrindlemarkUnitSystem::TakeSeed() {
    // The values must stand in the order of BattleSeed's fields. StartFrom puts the same ones
    // back, so a counter added here has to be added there too, or a restored fight could run
    // differently.
    return {SharedRandom().State(),
            m_incrementingRandomSeed,
            Main::m_gameTicks,
            MovementSway::m_movementRandomSeed,
            UnitGroup::CUMULATOR,
            TargetingModule::CUMULATOR,
            BattleFight::Effect_Rolling_Identity,
            m_skeletonClaimRandomVal,
            TargetingModule::RandomIncrementer,
            FilterToOneTargetWithConditionOrInjury::RandomIndex};
}

void BrindlemarkUnitSystem::StartFrom(const BattleSeed& seed) {
    SharedRandom().SetState(seed.generator);
    m_incrementingRandomSeed = seed.incrementingSeed;
    Main::m_gameTicks = seed.gameTicks;
    MovementSway::m_movementRandomSeed = seed.movementSeed;
    UnitGroup::CUMULATOR = seed.targetStagger;
    TargetingModule::CUMULATOR = seed.moduleStagger;
    BattleFight::Effect_Rolling_Identity = seed.effectId;
    m_skeletonClaimRandomVal = seed.skeletonClaims;
    TargetingModule::RandomIncrementer = seed.randomTarget;
    FilterToOneTargetWithConditionOrInjury::RandomIndex = seed.targetInNeed;
}

void BrindlemarkUnitSystem::ReverseUnitOrdering() {
    // The order becomes random, not reversed. Seeding ties it to the counter and also resets the
    // shared generator for whatever draws later. Both shuffles draw from one stream, so swapping
    // them would change both orders. Groups keep theirs.
    SharedRandom().Seed(GetIncrementingRandomSeed());
    Shuffle(Get().m_singleUnits);
    Shuffle(Get().m_projectiles);
}

void BrindlemarkUnitSystem::GamePlayUpdate() {
    Registry& registry = Get();
    StepAll(registry.m_unitGroups, [](UnitGroup* group) { group->GamePlayUpdate(); });
    // StepAll passes no position, so this counts down beside it for PrefetchNext.
    int turn = registry.m_singleUnits.Count();
    StepAll(registry.m_singleUnits, [&](Unit* unit) {
        PrefetchNext(registry.m_singleUnits, --turn);
        unit->m_updated = false;
        unit->GamePlayUpdate();
    });
    StepAll(registry.m_projectiles, [](Projectile* projectile) { projectile->Update(); });
    // Comes after the three walks, so that no list is being stepped while groups are created, and
    // claims made by both sides in one update can meet.
    ResolveClaims();
}

void BrindlemarkUnitSystem::MenuUpdate() {
    Registry& registry = Get();
    StepAll(registry.m_unitGroups, [](UnitGroup* group) { group->EditModeUpdate(); });
    StepAll(registry.m_singleUnits, [](Unit* unit) { unit->EditorUpdate(); });
}

void BrindlemarkUnitSystem::ClaimSkeleton(Unit* unit, GraphElement* element, bool enemy, uint8_t level) {
    auto& claims = Get().m_skeletonClaims;
    DeathKnightSkeletonClaimEntry* claim = claims.Find(unit);
    // The first claim makes the entry and sets the element under which the group will rise. A
    // later claim by the same side overwrites its level and does not add to it.
    if (!claim) claim = &claims.Add(unit, {unit, element});
    (enemy ? claim->enemyClaimantAmount : claim->playerClaimantAmount) = level;
}

void BrindlemarkUnitSystem::ActivateOnceOnStartArtifactEffects(
    const Artifacts::TeamArtifactEffectListing& player, const Artifacts::TeamArtifactEffectListing& enemy,
    BattleFight* state) {
    Artifacts::TakeEffects(enemy.m_onceOnStartArtifactEffects, nullptr, state);
    Artifacts::TakeEffects(player.m_onceOnStartArtifactEffects, nullptr, state);
    // Moved out first, so that each runs once and one that registers another does not change the
    // list being walked.
    const auto callbacks = std::move(Get().m_onceOnStartArtifactCallbacks);
    for (const auto& callback : Backwards(callbacks))
        Guarded("battle's start", [&] { callback(state); });
}

void BrindlemarkUnitSystem::ActivateOnStartArtifactEffects(const Artifacts::TeamArtifactEffectListing& player,
                                                           const Artifacts::TeamArtifactEffectListing& enemy,
                                                           BattleFight* state) {
    // Those who die of it leave gaps, which the last ones fill; so this goes backwards.
    auto& units = Get().m_singleUnits;
    for (int i = units.Count() - 1; i >= 0; --i) {
        // One effect can take out several units, which leaves i behind the end until it has come
        // down far enough.
        if (i >= units.Count()) continue;
        Unit* unit = units.At(i);
        Artifacts::TakeEffects((unit->m_enemy ? enemy : player).m_playerOnStartArtifactEffects, unit, state);
    }
}

void BrindlemarkUnitSystem::ForgetBattle() {
    // This also drops the tweens that BattleTweenProcessor keeps there. The counters in BattleSeed
    // are not reset here.
    BattleMemory::Clear();
    Registry& registry = Get();
    registry.m_playerArtifactEffects = New<Artifacts::TeamArtifactEffectListing>();
    registry.m_enemyArtifactEffects = New<Artifacts::TeamArtifactEffectListing>();
    registry.m_onceOnStartArtifactCallbacks.clear();
    registry.m_cooldownArtifactEffects.clear();
    registry.m_afterBattleCleanUpActions.clear();
    registry.m_battleCelebrationUpdateActions.clear();
}

void BrindlemarkUnitSystem::ReInitUnitGFX(const std::set<std::string>& assetNames) {
    for (Unit* unit : Backwards(Get().m_singleUnits)) {
        if (unit->m_skin && assetNames.contains(unit->m_skin->assetName)) unit->m_looks.ReInitGFX();
    }
}

void BrindlemarkUnitSystem::ReInitUnitGFX(const std::vector<PackedAsset>& packedAssets) {
    for (const PackedAsset& asset : packedAssets) {
        for (Unit* unit : Backwards(Get().m_singleUnits)) {
            if (!unit->m_skin) continue;
            // A rig may match by the skin's skeleton name, and any asset by the skin's asset name.
            // A unit that matches two assets is set up twice.
            if ((asset.m_isRig && asset.m_assetName == unit->m_skin->spineAssetName) ||
                asset.m_assetName == unit->m_skin->assetName)
                unit->m_looks.ReInitGFX();
        }
    }
}

}  // namespace Brindlemark
