#pragma once

#include <set>
#include <string>
#include <vector>

#include "battle/abilities/UnitApply.h"

namespace Brindlemark {

class Effect;

namespace Data {
class AbilityDataObject;
class EffectDataObject;
}  // namespace Data

/// Something that a unit does: it winds up, its effects run on one list of targets, and then it cools down.
/// Triggered abilities are set off by what happens to the unit, all others as soon as they can be used.
class Ability : public Object {
  public:
    TYPE_NAME(Ability)
    static constexpr const char* ON_START_ABILITY_TRIGGER_CONDITION_NAME = "onStart";

    /// Without a unit it is one that the player casts.
    void Construct(Unit* unit, const Data::AbilityDataObject* data);
    /// One effect, for those who give a unit something more to do.
    void Construct(Unit* unit, float cooldown, const Data::EffectDataObject* effect);
    void Destroy();

    void ParseTriggers(const std::string& triggers);
    /// Again when the unit has changed sides or come back from the dead.
    void ParseOnCollisionTypes();

    /// Once per tick: cools down, and is used when it can be. Without targets the effects find their own.
    void Update(TargetList* targets = nullptr);
    /// While other abilities have their turn.
    void UpdateQueueAbility();
    void JustUpdateCooldown();

    bool CanUseAbility();
    void CheckEffectBlocking();
    /// Winds up further or takes effect.
    void UseAbility(TargetList* targets = nullptr);
    /// At once, whatever the state.
    void UseAbility(Vector3 from, Vector3 to, TargetList* targets = nullptr);
    void AbilityRemoveEffects(TargetList* targets = nullptr);
    void Interrupt(bool markBlocked = false);
    void ResetCooldown() { m_currentCooldown = m_currentTime = 0; }
    void EndCooldown() { m_currentCooldown = m_cooldown; }
    void SetSound(bool state);
    /// In front of those that are sorted behind it.
    void InsertEffect(Effect* effect);
    /// Adds an effect where there is one of those types: among its own, or else to what it shoots.
    void AddEffectBeside(const std::set<std::string>& types, const Data::EffectDataObject* added);

    // --- What each tick reads lies in front, side by side.
    bool m_affectMoving = false;  ///< the unit has to stand still for it
    bool m_blockMovement = false;
    bool m_inUse = false;  ///< winding up
    bool m_used = false;
    bool m_singleUse = false;
    bool m_requireTarget = false;
    bool m_trigger = false;
    bool m_noTriggerUpdate = false;
    bool m_preventAbilityFromBeingUsed = false;
    bool m_ignoreSpeedMultiplier = false, m_ignoreBerserkingSpeedMultiplier = false;
    bool m_animatedAbility = false, m_animationPlayed = false;
    bool m_blockedByEffect = false;
    bool m_checkPrevention = false;
    bool m_checkCooldownBeforeUse = false;
    Ref<Unit> m_unit;
    float m_speedMultiplier = 1;
    float m_abilityRange = 0, m_abilityMinRange = 0;
    // Seconds; those without "base" follow the unit's speed.
    float m_abilitySpeed = 0, m_baseAbilitySpeed = 0;  ///< of winding up
    float m_currentCooldown = 0;                       ///< counts up to m_cooldown
    float m_cooldown = 0, m_baseCooldown = 0;
    float m_currentTime = 0;  ///< since it began to wind up
    float m_animationLeftTimer = 0;
    Vector2 m_ownPos{0};
    Vector2 m_lastLiveTargetPos{0};
    std::string m_audioAbilityLoop;

    // --- The rest
    std::vector<Ref<Effect>> m_effects;
    std::string m_name;
    std::string m_audioAbilitySingle, m_audioAbilitySingleGroup;
    int m_aliveThreshold = 0;
    std::string m_animationName;
    std::vector<std::string> m_onCollisionTypes, m_ignoreUnitTagsOnCollision;
    bool m_aoeAbility = false;          ///< works on an area
    float m_phaseHealthPercentage = 0;  ///< up to which a raid boss doesn't use it
    std::string m_associateBuff;        ///< its turn ends with that buff
    float m_baseAbilityRange = 0;       ///< without what tomes and artifacts add
    bool m_rangeOfThisAbilityCanBeIncreased = false, m_rangeOfThisAbilityCanNeverBeChanged = false;

  protected:
    void Unlink() override;

  private:
    void RescaleBySpeed();
    void PlayIdle();
    void TakeEffect(TargetList* targets);
    void AnimationPlayed();
    bool CanPlaySingle() const;
    void AddToGroup();

    TargetList m_targets;
};

}  // namespace Brindlemark
