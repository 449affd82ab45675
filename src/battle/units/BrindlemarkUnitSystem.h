#pragma once

#include <set>
#include <string>
#include <vector>

#include "base/Delegate.h"
#include "base/Memory.h"
#include "framework/Component.h"
#include "framework/KeyedPackedArray.h"

class GraphElement;

namespace Brindlemark {

class BattleFight;
class Projectile;
class Unit;
class UnitBase;
class UnitGroup;
struct PackedAsset;

namespace Artifacts {
class ArtifactEffect;
class TeamArtifactEffectListing;
}  // namespace Artifacts

enum class UnitTypeBrindlemark { SingleUnit, UnitGroup, Projectile };

/// Leads from an entity to the unit, group or projectile that it stands for.
class BMUnitC final : public BasicComponent {
  public:
    TYPE_NAME(BMUnitC)
    BMUnitC() : BasicComponent(ComponentType::Unit) {}
    UnitTypeBrindlemark m_unitType = UnitTypeBrindlemark::SingleUnit;
};

/// A dead unit that one or both sides want to raise as one of the undead.
struct DeathKnightSkeletonClaimEntry {
    Ref<Unit> m_unit;
    Ref<GraphElement> m_spawnParentGraphElement;
    uint8_t enemyClaimantAmount = 0;  ///< the claim's level; 0 for no claim
    uint8_t playerClaimantAmount = 0;
};

/// Everything that fights, and its steps. Units are stepped from the last to the first of m_singleUnits; one
/// that leaves has its place taken by the last one, and new ones are stepped from the next tick on.
class BrindlemarkUnitSystem {
  public:
    static constexpr int MAX_PHYSIC_BODY_COUNT = 2990;
    static constexpr int PHYSIC_BODIES_PER_UNIT = 2;

    static void Initialize();
    static void Shutdown();

    /// None for what is neither a unit, a group nor a projectile.
    static BMUnitC* AddUnit(Entity* entity, UnitBase* unit);
    static void RemoveUnit(BasicComponent* component);
    static void AddUnitIndex(Unit* unit);
    static void ResetUnitIds();
    static void IndexUnits();

    /// A number that differs at each call, from 0 to 99999. Battles seed the shared generator with it before
    /// each roll. It goes on from battle to battle.
    static int GetIncrementingRandomSeed();
    /// Shuffles units and projectiles, so that no side is always first.
    static void ReverseUnitOrdering();

    /// A tick of a battle.
    static void GamePlayUpdate();
    /// A tick while armies are arranged.
    static void MenuUpdate();

    static void ClaimSkeleton(Unit* unit, GraphElement* element, bool enemy, uint8_t level);

    static void ActivateOnceOnStartArtifactEffects(const Artifacts::TeamArtifactEffectListing& player,
                                                   const Artifacts::TeamArtifactEffectListing& enemy,
                                                   BattleFight* state);
    static void ActivateOnStartArtifactEffects(const Artifacts::TeamArtifactEffectListing& player,
                                               const Artifacts::TeamArtifactEffectListing& enemy,
                                               BattleFight* state);
    /// Before a battle and after it: no artifact, callback or anything in BattleMemory is left of the last
    /// one.
    static void ForgetBattle();

    /// The graphics of these skins were loaded anew.
    static void ReInitUnitGFX(const std::set<std::string>& assetNames);
    static void ReInitUnitGFX(const std::vector<PackedAsset>& packedAssets);

    /// What a battle depends on beside its armies. A battle that starts from the same seed comes out the
    /// same.
    struct BattleSeed {
        uint64_t generator = 0;
        int incrementingSeed = 0, gameTicks = 0, movementSeed = 0, targetStagger = 0, moduleStagger = 0,
            effectId = 0;
        uint32_t skeletonClaims = 0;
        int randomTarget = 0;
        uint16_t targetInNeed = 0;
    };
    /// Taken before the armies are made.
    static BattleSeed TakeSeed();
    static void StartFrom(const BattleSeed& seed);

    struct Registry {
        KeyedPackedArray<BMUnitC*, Ref<Unit>> m_singleUnits{50};
        KeyedPackedArray<BMUnitC*, Ref<Projectile>> m_projectiles{50};
        KeyedPackedArray<BMUnitC*, Ref<UnitGroup>> m_unitGroups{50};
        KeyedPackedArray<Unit*, DeathKnightSkeletonClaimEntry> m_skeletonClaims{10};
        Ref<Artifacts::TeamArtifactEffectListing> m_playerArtifactEffects, m_enemyArtifactEffects;
        /// Once when a battle starts.
        std::vector<Delegate<void(BattleFight*)>> m_onceOnStartArtifactCallbacks;
        /// In each tick of a battle.
        std::vector<Ref<Artifacts::ArtifactEffect>> m_cooldownArtifactEffects;
        std::vector<Delegate<void()>> m_afterBattleCleanUpActions;
        /// In each tick while the winners celebrate.
        std::vector<Delegate<void()>> m_battleCelebrationUpdateActions;
    };
    /// Between Initialize and Shutdown.
    static Registry& Get();

    static inline int m_incrementingRandomSeed = 0;
    static inline uint32_t m_skeletonClaimRandomVal = 0;
    static inline int16_t m_rollingUnitId = 0;
    /// Dragon stones that stand, and all that were placed in this battle.
    static inline BattleMemory::Value<int> DragonStoneAliveCount, DragonStoneInitializedAmount;
};

}  // namespace Brindlemark
