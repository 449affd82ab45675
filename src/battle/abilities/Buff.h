#pragma once

#include <string>
#include <vector>

#include "battle/abilities/UnitApply.h"

namespace Brindlemark {

class BattleFight;
class Effect;

namespace Artifacts {
class ArtifactEffect;
}
namespace Data {
class BuffDataObject;
}

/// What a buff is, for those who protect from it or look for it.
namespace BuffTag {
enum : int {
    CONDITION_TAG_ID = 1,
    MIND_CONTROLLED_TAG_ID,
    BURN_TAG_ID,
    GROUNDED_TAG_ID,
    INVISIBLE_TAG_ID,
    SLOWED_TAG_ID,
    FROZEN_CONDITION_TAG_ID,
    STUN_TAG_ID,
    PLAGUE_TAG_ID,
    REVERSE_PLAGUE_SLOW_TAG_ID,
    ONE_HIT_DAMAGE_MULTIPLIER_ID,
    BLEED_TAG_ID,
    EXTRA_PLAGUE,
    FEAR_TAG_ID,
    DEMORALIZED_TAG_ID,
    CHARM_TAG_ID,
    TELEPORT_TAG_ID,
};
inline constexpr int Count = 18;
}  // namespace BuffTag

/// A kind of buff, by its name in the unit database.
class BuffData : public Object {
  public:
    TYPE_NAME(BuffData)
    static constexpr const char* REVERSE_PLAGUE_SLOW_BUFF_NAME = "ReversePlagueSlow";
    static constexpr const char* EMPOWER_ELEMENTS_BUFF_NAME = "EmpowerElements";

    explicit BuffData(const Data::BuffDataObject* data);
    /// 0 for an unknown name.
    static int GetBuffTagIntID(std::string_view buffTag);
    bool HasTag(int tag) const { return tags >> tag & 1; }

    std::string name;
    float duration = 0;
    double tickInterval = 0;
    int maxStacks = 0;
    bool enemyOnly = false;
    int tags = 0;  ///< bit n for tag n
    std::vector<int> tagsList;
    bool keepTickTimerWhenStackingBuffs = false;
    bool unending = false;
    bool condition = false;
    bool allowDeadApply = false;
    bool doNotRemoveOnUnitDeath = false;
    bool doNotRemoveIfImmortal = false;
    bool applyOnRemoveEffectsUponDeathRemoval = true;
    std::vector<std::string> onApplyEffects, onTickEffects, onRemoveEffects;
};

/// A state that a unit is in for a while: it has effects when it begins or stacks, at each tick, and when it
/// ends. BuffManager makes them.
class Buff : public Object {
  public:
    TYPE_NAME(Buff)
    static Buff* Create(const BuffData* data, Unit* applier, Unit* target, float duration);
    static Buff* Create(const BuffData* data, Artifacts::ArtifactEffect* applier, Unit* target,
                        float duration);
    /// On the whole battle.
    static Buff* Create(const BuffData* data, BattleFight* state);
    /// Without its effects.
    Buff(const BuffData* data, Unit* applier, Unit* target, float duration);
    void Destroy();

    /// Adds a stack, also when it runs already.
    void Apply();
    /// Once per tick; true when it ended.
    bool Update();
    void Remove(bool applyOnRemoveEffects = true);
    /// Something that it left on the unit is still at work after its end.
    bool WorksOn() const;
    void SetApplier(Unit* newApplier);
    /// The greatest number for one that never ends.
    float GetDuration() const;

    Ref<Unit> m_applier;
    Ref<Artifacts::ArtifactEffect> m_applyingArtifact;
    Ref<Unit> m_target;
    float m_duration;  ///< seconds that are left
    float m_tickInterval;
    float m_currentTime = 0;
    float m_customValueSetPerBuffInstance = 0;
    int m_maxStacks;
    int m_stacks = 0;
    std::string m_name;
    std::vector<int> m_tagsList;
    int m_tags;
    bool doNotRemoveOnUnitDeath, m_doNotRemoveIfImmortal, applyOnRemoveEffectsUponDeathRemoval;
    int m_rank = 0;  ///< the applier's level
    std::vector<Ref<Effect>> m_onApplyEffects, m_onTickEffects, m_onRemoveEffects;
    bool m_removed = false;
    bool m_unending;
    bool m_condition;

  protected:
    void Unlink() override;

  private:
    void Tick();
    void RunEffects(const std::vector<Ref<Effect>>& effects, Vector3 from, bool takeBack);
    void MakeEffects(const BuffData* data);
};

}  // namespace Brindlemark
