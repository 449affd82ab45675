#pragma once

#include <array>
#include <deque>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "base/Log.h"
#include "battle/abilities/AbilityTrigger.h"
#include "battle/units/FloatArrayWithIDs.h"
#include "battle/units/ITomeEffect.h"
#include "battle/units/UnitBase.h"
#include "battle/units/UnitCallbacks.h"
#include "battle/units/UnitData.h"
#include "battle/units/UnitState.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"
#include "physics/CollisionTypes.h"

class PrefabC;
class TweenC;

namespace Engine {
class Material;
class Renderer;
class SpriteRenderer;
}  // namespace Engine

namespace Brindlemark {

class AnimationManager;
class BuffManager;
class Effect;
class HealthBar;
class IndicatorHandler;
class MovementModule;
class SideDependantUnitValues;
class TargetingModule;
enum class IndicatorTypes;
struct StackedTomeEffectDataObjects;

namespace Data {
class BattleStatsData;
class InventorySkill;
class SkinDataObject;
class TomeDataObject;
}  // namespace Data

/// A renderer that keeps its place in the drawing order before or behind the unit's body.
struct UnitAttachedRenderer {
    Handle<Engine::Renderer> m_renderer;
    int m_sortingOrderRelativeToParent = 0;
};

/// One fighting figure. Its parts stand in source files of their own: how it is made (UnitConstruction), how
/// it looks (UnitLooks, UnitColors), its body (UnitPhysics), what it lives through in a tick (UnitUpdate),
/// abilities and callbacks (UnitAbilities), where it goes (UnitTargeting), damage (UnitDamage), death
/// (UnitDeath), stats (UnitStats, UnitImmunities, UnitStatistics) and tomes (UnitTomes).
///
/// Others keep units that are dead or have left: `m_removed` says so, and then nothing happens to them.
class Unit final : public UnitBase, public UnitState {
  public:
    TYPE_NAME(Unit)
    static constexpr int SHADOW_DEFAULT_SORTING_ORDER = 40;
    static constexpr float DAMAGE_FLASH_LENGHT = 0.35f, DAMAGE_FLASH_REDCHANNEL_VAL = 0.75f,
                           DAMAGE_FLASH_MIN_REAPPLY_TIME = 0.25f;
    static constexpr float RESURRECT_COLOR_INTENSITY = 0.9f, RESURRECT_FLASH_DURATION = 1.1f;
    static constexpr float EDITOR_MODE_UPGRADE_SCALING_DECAY_PER_SECOND = 0.33f,
                           EDITOR_MODE_UPGRADE_SCALING_SIZE_NORMAL = 1.25f,
                           EDITOR_MODE_UPGRADE_SCALING_SIZE_MAJOR = 1.5f;
    static constexpr const char* ETHEREAL_FACTION_DEATH_PARTICLE_NAME = "DeathEthereal";
    static constexpr float ETHEREL_FACTION_SHADOW_ALPHA = 0.7f;
    static constexpr float INTERVAL_BETWEEN_QUEUE = 0.5f;  ///< between abilities that take turns
    static constexpr float GROUND_VELOCITY_DAMP = 0.001f, AIR_VELOCITY_DAMP_POW = 0.000064f,
                           PUSH_VELOCITY_DAMP_POW = 0.000001f, DEAD_VELOCITY_DAMP = 0.315f,
                           DEAD_UNROLLABLE_DAMP = 0.1f;
    static constexpr float MAX_KNOCK_VELOCITY = 15, MAX_PUSH_VELOCITY = 11;
    static constexpr float GRAVITY = 54.6f, JUMP_HEIGHT = 6;
    static constexpr int BACKUP_TICKS = 4;

    // --- Making and ending it

    /// `pos` is its place in the group, for the left side.
    void Construct(GraphElement* graphElement, const UnitData* unitData, UnitGroup* parent, Vector2 pos,
                   int unitLevel, bool overrideSide, bool forceAsEnemy, bool useOppositeSideLevelSkinConfig);
    void Destroy() override;
    /// The unit that an object, or a shape that was found, belongs to; or none.
    static Unit* From(Object* object) {
        return object && object->TypeName() == kTypeName ? static_cast<Unit*>(object) : nullptr;
    }
    static Unit* FromShape(ucpShapeId shape) {
        const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(shape);
        return body ? From(body->customObject) : nullptr;
    }
    uint32_t GetGroup() const { return m_collisionGroup; }
    /// What a maintainer wants to know of it.
    std::string DescribeState() const;

    // --- Its life in a battle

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
    void UpdateShadowTransparencyWhenInAir(float graphicTransformZ);
    /// Of its body, with all that it carries. Heights are negative upwards.
    void SetHeight(float z);

    // --- Abilities

    void InterruptAbilities(Ability* exception, bool markBlocked);
    void InterruptAbilityByName(std::string_view abilityName);
    void UnInterruptAbilityByName(std::string_view abilityName);
    bool HasAbility(std::string_view abilityName) const;
    /// All of that name. Answers how many there were. What sets them off may go on to do so.
    int RemoveAbility(std::string_view abilityName, bool withTriggers = true);
    virtual void TriggerAbilities();
    void AbilityComplete(Ability* ability, bool forceStop = false);
    /// That buff has ended.
    void AbilityComplete(std::string_view buffName);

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

    // --- Modules

    MovementModule* GetMovementModule();
    TargetingModule* GetTargetingModule();
    /// The unit's own module is kept for later.
    void ReplaceMovementModule(MovementModule* newModule);
    void ReplaceTargetingModule(TargetingModule* newModule);
    void BringBackOriginalMovementModule();
    void BringBackOriginalTargetingModule();

    // --- Where it goes, and whom it fights

    /// Finds m_targetPos for a unit without a target.
    void GetTargetPos();
    void GetTargetPosForUnitsWithTargetFilter();
    float GetTargetingRange() const;
    void AssignNewFormationPos(Vector2 formationPos) { m_formationPos = formationPos; }
    void SetForcedTarget(Unit* forcedTarget, float duration, bool untimedTarget);
    void UpdateForcedTarget();

    // --- Buffs

    bool AddBuff(const std::string& buffName, Unit* applier, float customDuration = 0,
                 bool useCustom = false);
    void AddBuffIgnoringTheFactTHatUnitMayBeDead(const std::string& buffName, Unit* applier);
    void RemoveBuff(const std::string& buffName);
    void RemoveBuffWithTag(int tag);
    void RegisterTriggersForBuffSpecialCases(const std::string& buffName, Unit* target, Unit* applier,
                                             bool buffDidApply);
    void RegisterBuffSingleTriggers(Unit* target, Unit* applier, const std::vector<int>& buffTags);
    void RegisterBuffMultipleTriggers(const std::vector<int>& buffTags, const std::vector<Ref<Unit>>& targets,
                                      Unit* applier);

    // --- Damage and healing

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

    // --- Death and return

    void Die(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage,
             bool allowAvoidingDeath);
    /// The dying is over; what is left lies on the field.
    void Kill(bool spawnCorpseIfPossible);
    void KillWithCorpse() { Kill(true); }
    void KillWithoutCorpse() { Kill(false); }
    void SpawnCorpse();
    void Resurrect(Unit* applier, float healthPercentage);
    void SetResurrectColorFlash();
    /// Eaten alive.
    void ConsumeAliveUnit(Unit* applier);
    /// Leaves the battle for good, corpse and all.
    void Disable();
    void EmergencyKill() override;
    void RegisterKillTriggers(Unit* killer, bool instaKill, bool killWithReflect);

    // --- Callbacks. A Remove takes out all that are equal.

    using OnDamageCallback = Delegate<void(float amount, DamageType type)>;
    using OnDamageArtifactCallback = Delegate<void(Unit* unit, Unit* applier)>;
    using OnHealCallback = Delegate<void(float amount)>;
    void AddOnDamageCallback(OnDamageCallback c) { m_onDamageCallbacks.push_back(std::move(c)); }
    void RemoveAddOnDamageCallBack(const OnDamageCallback& c) { std::erase(m_onDamageCallbacks, c); }
    void AddOnDamageArtifactCallback(OnDamageArtifactCallback c) {
        m_onDamageArtifactCallbacks.push_back(std::move(c));
    }
    void AddHealCallback(OnHealCallback c) { m_onHealCallback.push_back(std::move(c)); }
    void AddOnDamageDealtCallback(BeforeDamageCallback c) {
        m_beforeDamageDealtCallbacks.push_back(std::move(c));
    }
    void RemoveBeforeDamageCallback(const BeforeDamageCallback& c) {
        std::erase(m_beforeDamageDealtCallbacks, c);
    }
    void AddModifyDealthDamageCallback(ModifyDamageCallback c) {
        m_modifyDealthDamageCallbacks.push_back(std::move(c));
    }
    void AddDamageDealthCallback(DamageCausedCallback c) { m_damageDealtCallbacks.push_back(std::move(c)); }
    void AddBeforeCheckIfProceedWithDeathActually(CheckBeforeDeathIfActuallyDiedCallback c) {
        m_checkBeforeDeathIfActuallyDiedCallback.push_back(std::move(c));
    }
    void AddBeforeDeathCallback(AfterDeathCallback c) { m_beforeDeathCallback.push_back(std::move(c)); }
    void AddAfterDeathCallback(AfterDeathCallback c) { m_afterDeathCallback.push_back(std::move(c)); }
    void RemoveAfterDeathCallback(const AfterDeathCallback& c) { std::erase(m_afterDeathCallback, c); }
    void AddOnKillCallback(Artifacts::UnitOnKillCallback c) { m_unitOnKillCallback.push_back(std::move(c)); }
    void AddAfterAttackCallback(Artifacts::AfterAttackCallback c) {
        m_afterAttackCallbacks.push_back(std::move(c));
    }
    void RemoveAfterAttackCallback(const Artifacts::AfterAttackCallback& c) {
        std::erase(m_afterAttackCallbacks, c);
    }

    // --- Stats as they are now, with all modifiers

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
    /// Of abilities that shoot, and of those that data says; or of all.
    void AddUnitRange(float amount, bool ofAllAbilities = false);
    void RecalculateAuraSize();
    /// How far the middle of its figure, which leans back, is up the screen: without the scale of its kind,
    /// and with it.
    float GetSpriteHalfHeight() const;
    float GetDrawnHalfHeight() const;
    void UpdateBossHeart(float current, float max);

    // --- Immunities. Rates of 1 and more make immune. Ids are those of what gives or takes them.

    void AddMindControlImmunityRate(float amount);
    void RemoveMindControlImmunityRate(float amount);
    void AddBurnImmunityRate(float amount);
    void RemoveBurnImmunityRate(float amount);
    void AddFreezeImmunityRate(float amount);
    void RemoveFreezeImmunityRate(float amount);
    void AddPlagueImmunityRate(float amount);
    void RemovePlagueImmunityRate(float amount);
    void AddFearImmunityRate(float amount);
    void RemoveFearImmunityRate(float amount);
    void AddDemoralziedImmunityRate(float amount);
    void RemoveDemoralizedImmunityRate(float amount);
    void AddCharmImmunityRate(float amount);
    void RemoveCharmImmunityRate(float amount);
    float GetEffectivePlagueImmunityRate() const;
    float GetEffectiveBurnImmunityRate() const;
    float GetEffectiveFreezeImmunityRate() const;
    float GetEffectiveFearImmunityRate() const;
    float GetEffectiveDemoralizedImmunityRate() const;
    float GetEffectiveCharmImmunityRate() const;
    float GetEffectiveMCImmunityRate() const;
    void AddStunImmunityRate(float amount);
    /// Against being pushed and stunned. A second one under the same id takes the place of the first.
    void AddForceImmunityRate(float amount, int applierTomeId);
    void RemoveForceImmunityRate(int applierTomeId);
    void AddPureForceResistance(float amount) { m_forceImmunityRate += amount; }
    void RemovePureForceResistance(float amount) { m_forceImmunityRate -= amount; }
    void AddSlowReductionRate(float amount, int applierTomeId);
    void RemoveSlowReductionRate(int applierTomeId);
    void AddBuffIgnoreTag(int tag, int effectId);
    void RemoveBuffIgnoreTag(int tag, int effectId);

    // --- Body and layers

    void CreatePhysics() override;
    void RecreatePhysicsForEarthWardenStoneMode(bool kinematic);
    /// After each change of what the layers depend on.
    void UpdateCollisionShapeFilter(bool forceZero);
    void SetCollisionType(int type);
    void ForceCollisionLayerToUnTargetableCollisionWall();
    void ForceCollisionShapeFilterToLevelBoundsLayer();
    void ForceUnitToAirLayer();
    void CreateTargetingFilter();
    void SwitchTeam() override;

    // --- Looks

    void ReInitGFX();
    void ChangeSkin(Data::SkinDataObject* skin);
    void ChangeSkinDuringBattle(Data::SkinDataObject* skin);
    void ChangeRigSkinDuringBattle(Data::SkinDataObject* skin);
    void CreateShadow(float width, float height, Vector3 offset, TransformC* parent);
    void UpdateShadowAlphaLimit();
    void ChangeGraphicalScale(float newScale);
    void CreateRangeVisuals();
    void DeleteRangeVisuals();
    void SetDrawingOrders(int order);
    void SetBattleDrawingOrders() { SetDrawingOrders(0); }
    void ShowHealthBarDuringSlowDown();
    /// Sounds and effects of a unit that joins a running battle.
    void AddToOnSpawnEffects();
    void SetRaidBossStartPosition();

    /// Answers whether the fill colour changed.
    bool UpdateVisualColors(float deltaTime);
    /// Channel 1 and 2 are tints, 3 is the opacity.
    void SetVisuals(int colorIndex, float value, float duration, const std::string& materialName,
                    bool instant, Effect* applyingEffect);
    void EnableUnitRendering(bool enabled);
    void FlashUnit();
    void StartUpgradeAndFlashAnimation(float targetScale);
    void SetAlpha(float alpha);
    void SetAlphaImmediately(float alpha);
    void MakeHealthDisappearAfterSlowdown();
    void MakeHealthBarInvisibleInstant();
    void RemoveHPBar();
    void AddIndicator(IndicatorTypes type, int id);
    void RemoveIndicator(IndicatorTypes type, int id);

    // --- Statistics of the battle, by group

    using StatEntries = OrderedMap<int, Ref<Data::BattleStatsData>>;
    void UpdateBattleStatsData(Unit* applier, float amount, StatEntries& entries, bool isDamageDealt);
    static void UpdateBattleStatsHealingData(Unit* applier, float amount, StatEntries& entries);
    static void UpdateBattleStatsKillCountsData(Unit* applier, StatEntries& entries);
    static void UpdateBattleStatsDamageAbsorbedData(Unit* applier, float amount, StatEntries& entries);

    // --- Tomes

    void InitializeTomesForBattle(UnitGroup* parentUnitGroup);
    /// Adds tomes during a battle.
    std::vector<EffectEntry> InitializeGRBTomes(const std::map<int, Ref<Data::InventorySkill>>& skills);
    void ActivateAfterAttackTomeAbilities(std::optional<float> damageDealt);

    // ================================================================ State. What each tick reads of it is
    // in UnitState.

    // --- What it is
    int m_ownType = 0, m_enemyType = 0;  ///< collision types
    UnitLevelInfo m_uli;
    Ref<Data::SkinDataObject> m_skin;
    int unitMovementType = 0;
    int16_t m_unitId = 0;
    bool m_isRangedUnit = false;
    bool m_buffer = false;
    int m_gender = 0;
    Ref<SideDependantUnitValues> m_sideDependantValues;

    // --- Its body
    uint32_t m_collisionGroup = 0;         ///< its own shapes never touch, nor do its queries find them
    ucpShapeFilter m_baseTargetingFilter;  ///< to whom it goes when it has no target
    bool m_flying = false;
    float m_pushVel = 0;
    Vector2 m_pushVelocity{0};
    std::unordered_map<int, float> m_groundedEffects, m_slowReductionEffects;  ///< by id

    // --- Where it goes, and whom it fights
    Ref<TargetingModule> m_targetingMemory;  ///< its own, while another is in use
    Ref<MovementModule> m_movementMemory;
    Vector2 m_startPlace{0};    ///< where the fight has found it
    Vector2 m_formationPos{0};  ///< its place in the group
    int m_backupTargeting = BACKUP_TICKS;
    Vector2 m_backupTarget{0};
    Ref<Unit> m_lastAttackedTarget;
    std::vector<Ref<Unit>> m_charmerTargets;  ///< charmed by this one
    bool m_teamSwitched = false;

    // --- Abilities and tomes
    std::map<int, std::vector<Ref<Ability>>> m_onCollisionAbilities;  ///< by collision type
    std::vector<int> m_lateCreateCollisionHandlers;                   ///< types that wait for the body
    std::vector<AbilityTrigger> m_onDeathAbilities, m_onDamageAbilities, m_onHitAbilities;
    std::vector<Ref<Ability>> m_noTriggerAbilities, m_onHealAbilities;
    std::vector<Ref<ITomeEffect>> m_afterAttackEffects, m_afterDamageEffects, m_onMatchStartEffects,
        m_preMatchStartEffects;
    float m_effectRange = 0;
    float m_projectileRange = 0;
    float m_flatRangeModifiers = 0;
    float m_auraScale = 1;
    std::deque<Ref<Ability>> _abilityQueue;  ///< of units whose abilities take turns
    Ref<Ability> _currentQueuingAbility;
    float _deltaQueueIntervalTimer = 0;
    int m_currentAlternatingIndex = 0;

    // --- Who hears of it
    std::vector<OnDamageCallback> m_onDamageCallbacks;
    std::vector<OnDamageArtifactCallback> m_onDamageArtifactCallbacks;
    std::vector<OnHealCallback> m_onHealCallback;
    Delegate<void()> m_onDeathCleanUpAction;
    std::vector<AfterDeathCallback> m_afterDeathCallback, m_beforeDeathCallback;
    std::vector<Artifacts::UnitOnKillCallback> m_unitOnKillCallback;
    std::vector<CheckBeforeDeathIfActuallyDiedCallback> m_checkBeforeDeathIfActuallyDiedCallback;
    std::vector<ModifyDamageCallback> m_modifyDealthDamageCallbacks;
    std::vector<DamageCausedCallback> m_damageDealtCallbacks;
    std::vector<Artifacts::AfterAttackCallback> m_afterAttackCallbacks;
    std::vector<BeforeDamageCallback> m_beforeDamageDealtCallbacks;

    // --- Damage
    Ref<Unit> m_a;  ///< who is hitting it
    bool m_petrified = false;
    bool m_immuneToEnemyProjectiles = false;
    bool m_shareDamage = false;
    std::vector<Ref<Unit>> m_damageSharedTargets;
    float m_remainingMainDamageMultiplier = 0, m_sharedDamageMultiplier = 0;
    float m_damageTransferMultiplier = 0;
    std::unordered_map<int16_t, float> m_targetsAndDamageValues;  ///< by unit id
    std::unordered_set<Ref<Unit>> m_sanityDamagers;
    float m_currentBossHeart = 0, m_maxBossHeart = 0;

    // --- What changes its stats
    FloatArrayWithIDs m_attackPowerMultipliers{3}, m_abilityPotencyMultipliers{3},
        m_reduceMeleeDamageMultipliers{3}, m_reduceRangedDamageMultipliers{3},
        m_reduceAllTypeDamageMultipliers{3}, m_reduceSanityDamageMultipliers{3},
        m_ownFactionReduceDamageMultiplier{3}, m_reduceFactionDamageMultipliers{3}, m_maxHealthMultipliers{3},
        m_healingModifiers{3};
    std::vector<std::string> m_ignoreUnitsForFactionBonus;
    bool m_checkOriginalFaction = false;
    float m_healingToOtherReduction = 0;
    float m_freezeImmunityRate = 0, m_fearImmunityRate = 0, m_mindControlImmunityRate = 0,
          m_burnImmunityRate = 0, m_forceImmunityRate = 0, m_plagueImmunityRate = 0, m_stunImmunityRate = 0,
          m_demoralizedImmunityRate = 0, m_charmImmunityRate = 0;
    float m_critChance = 0;
    float m_projectileSpeedMultiplier = 1;
    float m_maxDamageFromSingleHitRelativeToMaxHP = 100;
    float m_conditionAvoidanceChance = 0, m_allDamageAvoidedChance = 0,
          m_meleeAndRangedAndUndefinedDamageAvoidanceChance = 0;
    float m_abilityAndMovementSpeedDebuffResistance = 0;
    float m_piercingChance = 0;
    float m_stormChargeDamagePower = 0;
    float m_outgoingBuffDurationMultiplier = 0;
    float m_plaguehealthRegenerateBoost = 0, m_plagueSpeedBoost = 0;
    float m_summonedDamageMultiplier = 0;

    // --- Looks
    Ref<IndicatorHandler> m_indicators;
    Handle<TransformC> m_graphicsTransformBaseTC;
    Handle<PrefabC> m_prefab, m_corpse;
    std::vector<Handle<PrefabC>> m_extraPrefabs;
    Handle<Engine::Renderer> m_renderer;
    std::vector<UnitAttachedRenderer> m_attachedRenderer;
    Ref<Engine::Material> m_baseMat;
    Handle<Engine::SpriteRenderer> m_shadow;
    float m_shadowAlphaLimit = 1;
    Handle<TweenC> m_alphaTween;
    std::array<float, 4> m_colorMaxValues{}, m_colorDurations{};
    std::array<bool, 4> m_colorChangeInstant{};
    std::array<Ref<Effect>, 4> m_colorEffect;
    float m_graphicalScale = 1;
    Vector2 m_originalScale{1, 1};
    Vector3 m_idleOffset{0};
    bool m_useOppositeSideLevelSkinConfig = false;
    bool m_assetReferenced = false;  ///< the skin's bundle
    bool m_corpseIsActive = false, m_disableCorpseSpawn = false, m_rollableCorpse = false;
    Handle<Entity> m_rangeVisualEntity;
    Handle<TransformC> m_rangeTC;

    // --- Sounds
    std::string m_movementLoop, m_scatterLoop, m_deathSound, m_damageSound = "/UnitDamage", m_musicSound;
    bool m_audioSingleMove = false;
    bool m_inSoundLoop = false, m_inAliveLoop = false;

  protected:
    void Unlink() override;

  private:
    // Construction
    void ChooseSkinAndSideValues();
    void ReadSkinValues();
    void CreateTransforms(UnitGroup* parent);
    void KeepInsideField();
    void CreateHealthBar();
    void CreateAura();
    void AdjustSize(const UnitGroup* parent);
    void SetCollisionTypes();
    /// Answers the shortest time between two uses of an ability that the unit has to stand still for.
    float GetAbilities();

    // Looks
    void InitGraphics();
    void InitPrefab(const std::string& assetName, const std::string& spineAssetName, bool rig);
    void SetupRendererAndAnim(const std::string& assetName, bool isRig);
    void ChangeRigSkin();
    void ChangeSpriteSkin();
    void ReleaseSkinBundle();
    void CreateRangeVisuals(float range);

    // Body
    ucpShape GetCollisionShape(float width, float height, bool sensor) const;
    ucpShape GetDeadBodyShape(float width, bool sensor) const;
    void CreateBody(bool kinematic);
    void RemoveBody();
    void RegisterCollisionHandler(int collisionType);
    /// Of the first shape; the others touch nothing.
    void SetMainShapeFilter(uint32_t mask, uint32_t categories);
    void SetDamping(float damp);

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
    void UpdateCooldownTomes();
    void UseLateCollisionTriggers();
    void RollCorpse();
    void PlaceSkull();
    void UpdateAnimationTimeScaleAndSkullPosition(float animationSpeed);
    void UpdateAbilityQueue();
    void PoseHaka(float startPos);
    void HakaBeat(int beat);
    void Celebrate();

    // Damage and death
    void ReactToDamage(float amount, Unit* applier, DamageType damageType);
    void DieForGood(Unit* killer, DamageType damageType, bool isInstaKill, bool isReflectDamage);

    // Tomes
    void AddEffectToActivationTables(const std::string& activationType, ITomeEffect* effect,
                                     const StackedTomeEffectDataObjects& entry);

    std::vector<Ref<Ability>> m_removedAbilities;  // what they have sent out may still fly
};

}  // namespace Brindlemark
