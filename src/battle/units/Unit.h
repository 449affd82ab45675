#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/Log.h"
#include "battle/abilities/AbilityTrigger.h"
#include "battle/units/UnitAbilityQueue.h"
#include "battle/units/UnitBase.h"
#include "battle/units/UnitBody.h"
#include "battle/units/UnitCallbacks.h"
#include "battle/units/UnitColors.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitImmunities.h"
#include "battle/units/UnitLooks.h"
#include "battle/units/UnitModifiers.h"
#include "battle/units/UnitRangeRings.h"
#include "battle/units/UnitSounds.h"
#include "battle/units/UnitState.h"
#include "battle/units/UnitTomes.h"

namespace Brindlemark {

class IndicatorHandler;
class SideDependantUnitValues;
enum class IndicatorTypes;

/// One fighting figure. What is special about a part of its life is a class of its own, in a header that is
/// called like it; here is the list of them, and what they all turn around: orders, targets, abilities,
/// health.
///
/// Others keep units that are dead or have left: `m_removed` says so, and then nothing happens to them.
class Unit final : public UnitBase, public UnitState, public UnitModifiers {
  public:
    TYPE_NAME(Unit)

    // --- Its parts. What each tick reads of them is in UnitState; what changes its stats, in UnitModifiers.

    UnitBody m_body{*this};                  ///< what it bumps into others with
    UnitImmunities m_immunities{*this};      ///< conditions and blows that it withstands
    UnitCallbacks m_callbacks;               ///< whom it tells of blows, deeds and its death
    UnitTomes m_tomes{*this};                ///< what its group has learned
    UnitAbilityQueue m_abilityQueue{*this};  ///< of units whose abilities take turns
    UnitLooks m_looks{*this};                ///< its figure, with shadow and aura
    UnitColors m_colors{*this};              ///< flashes, tints, opacity
    UnitSounds m_sounds;
    UnitRangeRings m_rangeRings{*this};  ///< while armies are arranged

    // --- Making and ending it (UnitConstruction.cpp)

    /// `pos` is its place in the group, for the left side.
    void Construct(GraphElement* graphElement, const UnitData* unitData, UnitGroup* parent, Vector2 pos,
                   int unitLevel, bool overrideSide, bool forceAsEnemy, bool useOppositeSideLevelSkinConfig);
    void Destroy() override;
    void CreatePhysics() override;
    void SwitchTeam() override;
    /// The unit that an object, or a shape that was found, belongs to; or none.
    static Unit* From(Object* object) {
        return object && object->TypeName() == kTypeName ? static_cast<Unit*>(object) : nullptr;
    }
    static Unit* FromShape(ucpShapeId shape) {
        const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(shape);
        return body ? From(body->customObject) : nullptr;
    }
    /// It joins a running battle, with its sounds and what awaits those who do.
    void AddToOnSpawnEffects();
    void SetRaidBossStartPosition();
    /// What a maintainer wants to know of it.
    std::string DescribeState() const;

    UnitLevelInfo m_uli;  ///< health and strength
    Ref<Data::SkinDataObject> m_skin;
    int unitMovementType = 0;
    int16_t m_unitId = 0;
    bool m_isRangedUnit = false;
    bool m_buffer = false;
    int m_gender = 0;
    Ref<SideDependantUnitValues> m_sideDependantValues;
    bool m_useOppositeSideLevelSkinConfig = false;
    bool m_teamSwitched = false;

    // --- Its life in a battle (UnitUpdate.cpp)

    static constexpr float AIR_VELOCITY_DAMP_POW = 0.000064f, PUSH_VELOCITY_DAMP_POW = 0.000001f;
    static constexpr float MAX_KNOCK_VELOCITY = 15, MAX_PUSH_VELOCITY = 11;
    static constexpr float GRAVITY = 54.6f, JUMP_HEIGHT = 6;

    void StartBattle() override;
    void StartHaka() override;
    void EndBattle() override;
    ChipmunkBodyC* GetBody() override { return m_cmb; }
    float GetVelocity() override;
    void GamePlayUpdate();
    /// In each tick after the battle.
    void BattleEndCelebrationUpdate();
    /// In each frame while armies are arranged.
    void EditorUpdate();
    void SetMoving(bool value);
    void SetIdling(bool value) { m_idling = value; }
    bool IsStopped() const;
    void PlayRunAnim();
    void PlayAnimation(std::string_view animationName);
    bool CanMove() const;
    bool CanRandomMove() const;
    bool CanTarget() const;
    static bool UnitIsInAir(UnitLocomotionState state) {
        return state != UnitLocomotionState::Normal && state != UnitLocomotionState::Stopped;
    }
    /// What is left of a speed after dt seconds.
    static float Damp(float source, float smoothing, float dt);
    /// Of its figure, with all that it carries. Heights are negative upwards.
    void SetHeight(float z);

    bool m_flying = false;
    float m_pushVel = 0;
    Vector2 m_pushVelocity{0};
    Vector2 m_startPlace{0};  ///< where the fight has found it

    // --- Where it goes, and whom it fights (UnitTargeting.cpp)

    static constexpr int BACKUP_TICKS = 4;

    void CreateTargetingFilter();
    /// Finds m_targetPos for a unit without a target.
    void GetTargetPos();
    void GetTargetPosForUnitsWithTargetFilter();
    float GetTargetingRange() const;
    void AssignNewFormationPos(Vector2 formationPos) { m_formationPos = formationPos; }
    void SetForcedTarget(Unit* forcedTarget, float duration, bool untimedTarget);
    void UpdateForcedTarget();

    MovementModule* GetMovementModule();
    TargetingModule* GetTargetingModule();
    /// The unit's own module is kept for later.
    void ReplaceMovementModule(MovementModule* newModule);
    void ReplaceTargetingModule(TargetingModule* newModule);
    void BringBackOriginalMovementModule();
    void BringBackOriginalTargetingModule();

    Ref<TargetingModule> m_targetingMemory;  ///< its own, while another is in use
    Ref<MovementModule> m_movementMemory;
    ucpShapeFilter m_baseTargetingFilter;  ///< to whom it goes when it has no target
    Vector2 m_formationPos{0};             ///< its place in the group
    int m_backupTargeting = BACKUP_TICKS;
    Vector2 m_backupTarget{0};
    Ref<Unit> m_lastAttackedTarget;
    std::vector<Ref<Unit>> m_charmerTargets;  ///< charmed by this one

    // --- Abilities, listed by what sets them off (UnitAbilities.cpp)

    virtual void TriggerAbilities();
    void InterruptAbilities(Ability* exception, bool markBlocked);
    void InterruptAbilityByName(std::string_view abilityName);
    void UnInterruptAbilityByName(std::string_view abilityName);
    bool HasAbility(std::string_view abilityName) const;
    /// All of that name. Answers how many there were. What sets them off may go on to do so.
    int RemoveAbility(std::string_view abilityName, bool withTriggers = true);

    void AddStartAbility(Ability* ability);
    void AddAlwaysTriggerAbility(Ability* ability);
    void AddNoTriggerAbility(Ability* ability);
    void AddOnHealAbility(Ability* ability);
    void AddDeathAbility(const AbilityTrigger& trigger) { m_onDeathAbilities.push_back(trigger); }
    void AddDamageAbility(const AbilityTrigger& trigger) { m_onDamageAbilities.push_back(trigger); }
    void AddHitAbility(const AbilityTrigger& trigger) { m_onHitAbilities.push_back(trigger); }
    /// Used when the unit touches a shape of that type.
    void AddCollisionHandlerAbility(Ability* ability, int collisionType);
    void CollisionHandler(const ucpCollisionPair& pair, ucpCollisionPhase phase);
    static bool CollisionTypeForLateTrigger(int collisionType);
    /// Whether the ability passes over the other unit when they touch.
    static bool IsIgnoredOnCollision(const Ability& ability, const Unit* other);

    std::vector<AbilityTrigger> m_onDeathAbilities, m_onDamageAbilities, m_onHitAbilities;
    std::vector<Ref<Ability>> m_noTriggerAbilities, m_onHealAbilities;
    std::map<int, std::vector<Ref<Ability>>> m_onCollisionAbilities;  ///< by collision type
    std::vector<int> m_lateCreateCollisionHandlers;                   ///< types that wait for the body
    float m_effectRange = 0, m_projectileRange = 0, m_flatRangeModifiers = 0;
    float m_auraScale = 1;
    int m_currentAlternatingIndex = 0;  ///< of effects that take turns

    // --- Buffs (UnitBuffs.cpp; the BuffManager has them)

    bool AddBuff(const std::string& buffName, Unit* applier, float customDuration = 0,
                 bool useCustom = false);
    void AddBuffIgnoringTheFactTHatUnitMayBeDead(const std::string& buffName, Unit* applier);
    void RemoveBuff(const std::string& buffName);
    void RemoveBuffWithTag(int tag);
    /// It takes no more buffs with that tag, until all who asked for it take it back under their ids.
    void AddBuffIgnoreTag(int tag, int effectId);
    void RemoveBuffIgnoreTag(int tag, int effectId);

    // --- Stats as they are now, with all modifiers (UnitStats.cpp)

    float GetAttackPower(DamageType type) const;
    float GetAbilitySpeedMultiplier(bool ignoreBerserkingSpeedBuff) const;
    float GetAbilityPotencyLinearPercentage() const;
    float GetAbilityPotencyLinear() const;
    float GetAbilityPotencyExpodential() const;
    struct Speed {
        float speed, multiplier;
    };
    Speed GetMovementSpeed() const;
    /// Rolls; 2 for a critical hit.
    float GetCritMultiplier() const;
    void AddOrReplaceAbilitySpeedMultiplier(float val, int id);
    void AddOrReplaceMovementSpeedMultiplier(float val, int id);
    /// A second one under the same id takes the place of the first.
    void AddSlowReductionRate(float amount, int applierTomeId);
    void RemoveSlowReductionRate(int applierTomeId);
    /// Of abilities that shoot, and of those that data says; or of all.
    void AddUnitRange(float amount, bool ofAllAbilities = false);
    void RecalculateAuraSize();

    // --- Damage and healing, and what shows them above its head (UnitDamage.cpp)

    bool Damage(float amount, Unit* applier, DamageType damageType, bool isReflectDamage = false,
                bool isCharmTransferDamage = false) override;
    void Heal(float amount, Unit* healer, bool ignoreModifiers = false, bool isFactionHeal = false);
    void DamageSanity(int amount, Unit* applier);
    void RemoveFromSanityDamgers(Unit* applier);
    void ChangeMaxHealthByAmountAndRetainHealthToMaxHealthPercentage(int oldMaxHealth, int newMaxHealth);
    void AddMaxHealthMultiplierAndRetainHealthPercentage(float change, int healthMultiplierID);
    void RemoveMaxHealthAdjustementAndRetainHealthPercentage(int healthMultiplierID);
    /// Adds to the health, and nobody hears of it.
    void InvisibleDamage(int amount);
    void UpdateBossHeart(float current, float max);

    void ShowHealthBarDuringSlowDown();
    void MakeHealthDisappearAfterSlowdown();
    void MakeHealthBarInvisibleInstant();
    void RemoveHPBar();
    void AddIndicator(IndicatorTypes type, int id);
    void RemoveIndicator(IndicatorTypes type, int id);

    Ref<Unit> m_a;  ///< who is hitting it
    bool m_petrified = false;
    bool m_immuneToEnemyProjectiles = false;
    bool m_shareDamage = false;  ///< the next blow, with these:
    std::vector<Ref<Unit>> m_damageSharedTargets;
    float m_remainingMainDamageMultiplier = 0, m_sharedDamageMultiplier = 0;
    float m_damageTransferMultiplier = 0;                         ///< to the one that it is charmed with
    std::unordered_map<int16_t, float> m_targetsAndDamageValues;  ///< by unit id
    std::unordered_set<Ref<Unit>> m_sanityDamagers;
    float m_currentBossHeart = 0, m_maxBossHeart = 0;
    Ref<IndicatorHandler> m_indicators;

    // --- Death and return (UnitDeath.cpp)

    static constexpr const char* ETHEREAL_FACTION_DEATH_PARTICLE_NAME = "DeathEthereal";

    void Die(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage,
             bool allowAvoidingDeath);
    /// The dying is over; what is left lies on the field.
    void Kill(bool spawnCorpseIfPossible);
    void KillWithCorpse() { Kill(true); }
    void KillWithoutCorpse() { Kill(false); }
    void SpawnCorpse();
    void Resurrect(Unit* applier, float healthPercentage);
    /// Eaten alive.
    void ConsumeAliveUnit(Unit* applier);
    /// Leaves the battle for good, corpse and all.
    void Disable();
    void EmergencyKill() override;

    Handle<PrefabC> m_corpse;  ///< none for those who leave nothing
    bool m_corpseIsActive = false, m_disableCorpseSpawn = false, m_rollableCorpse = false;

  protected:
    void Unlink() override;

  private:
    // Making it
    void ChooseSkinAndSideValues();
    void CreateTransforms(UnitGroup* parent);
    void KeepInsideField();
    void CreateHealthBar();
    /// Answers the shortest time between two uses of an ability that the unit has to stand still for.
    float GetAbilities();
    void RegisterCollisionHandler(int collisionType);

    // A tick
    void ShowColorChanges();
    void UseStartAbilities();
    float AnimationSpeed() const;
    void Locomote();
    void Walk();
    void PushedUpdate();
    void KnockedUpdate();
    void UpdateJumping();
    void Face(float direction);
    void UpdateFlippedState();  ///< also notes for an achievement who has crossed the middle
    void Act();
    void UseLateCollisionTriggers();
    void RollCorpse();
    void PlaceSkull();
    void UpdateAnimationTimeScaleAndSkullPosition(float animationSpeed);
    void PoseHaka(float startPos);
    void HakaBeat(int beat);
    void Celebrate();

    // Damage and death
    void ReactToDamage(float amount, Unit* applier, DamageType damageType);
    void DieForGood(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage);

    std::vector<Ref<Ability>> m_removedAbilities;  // what they have sent out may still fly
};

}  // namespace Brindlemark
