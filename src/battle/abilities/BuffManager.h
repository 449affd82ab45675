#pragma once

#include <algorithm>
#include <array>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "battle/abilities/Buff.h"
#include "battle/units/UnitCallbacks.h"
#include "framework/KeyedPackedArray.h"

namespace Brindlemark {

/// How a buff is given.
struct BuffOptions {
    std::optional<float> duration;  ///< else the buff's own
    bool isReflected = false;
    float customValue = 0;  ///< for the buff's effects
};

/// The buffs that a unit has. It decides which ones take hold, and for how long.
class BuffManager : public Object {
  public:
    TYPE_NAME(BuffManager)
    explicit BuffManager(Unit* unit) : m_unit(unit) {}
    void Destroy() { Retire(); }

    using Options = BuffOptions;
    /// False when it didn't take hold. One that the unit resists completely counts as applied.
    bool AddBuff(const std::string& buffName, Unit* applier, const Options& options = {});
    bool AddBuff(const std::string& buffName, Artifacts::ArtifactEffect* applier,
                 const Options& options = {});
    /// Once per tick.
    void Update();
    void RemoveBuff(const std::string& buffName, bool applyOnRemoveEffects = true);
    void RemoveBuffsWithTag(int tag);
    /// The unit has died.
    void RemoveAllBuffs();

    bool HasBuff(const std::string& name) { return m_buffs.Contains(name); }
    bool HasBuffWithTag(int tag) const { return !m_taggedBuffs[static_cast<size_t>(tag)].empty(); }
    bool HasIgnoreTag(int tag) const { return m_ignoreTagsField >> tag & 1; }
    bool HasAnyIgnoreTag(const std::vector<int>& tags) const {
        return m_ignoreTagsField != 0 &&
               std::ranges::any_of(tags, [this](int tag) { return HasIgnoreTag(tag); });
    }
    Buff* GetBuffWithTag(int tag);
    Unit* GetApplierOfBuff(int tag);
    int GetIgnoreTagField() const { return m_ignoreTagsField; }

    /// Buffs with that tag end, and none is taken until all who asked for it take it back.
    void AddIgnoreTag(int ignoreTag, int effectId);
    void RemoveIgnoreTag(int ignoreTag, int effectId);

  private:
    // In front, with the buffs: each tick reads them.
    bool m_breakUpdate = false;
    int m_ignoreTagsField = 0;

  public:
    KeyedPackedArray<std::string, Ref<Buff>> m_buffs{4};
    using ArtifactEffects = std::vector<Ref<Artifacts::ArtifactEffect>>;
    ArtifactEffects m_onFreezeTryApplyEffects, m_onFreezeRemoveEffects, m_onBurnTryApplyEffects,
        m_onBurnRemoveEffects, m_onMindControlRemoveEffects, m_onPlagueTryApplyEffects;
    std::vector<BuffAppliedSuccesfullyCallback> buffAppliedSuccesfullyCallbacks;

  protected:
    void Unlink() override;

  private:
    bool AddBuff(const std::string& buffName, Unit* unitApplier, Artifacts::ArtifactEffect* artifactApplier,
                 const Options& options);
    /// False: the unit avoided it.
    bool CheckForConditionAvoidanceArtifact(const BuffData* data, Unit* applier, bool reflected);
    /// Answers whether the unit can resist such a buff at all.
    bool GetResistedDuration(float& duration, const BuffData* data, Unit* applier);
    /// True: refuse it.
    bool DuplicateSpecialHandling(const BuffData* data, bool applierEnemyStatus);
    Buff* GetCurrentBuff(const BuffData* data);
    void ForgetTags(const Buff& buff);
    void LetGo(Buff* buff);

    std::array<std::set<int>, BuffTag::Count> m_ignoredTags;             // who asked for it, by tag
    std::array<std::vector<std::string>, BuffTag::Count> m_taggedBuffs;  // names, by tag
    std::vector<Ref<Buff>> m_endedBuffs;  // whose effects have left something that still works
    Ref<Unit> m_unit;
};

}  // namespace Brindlemark
