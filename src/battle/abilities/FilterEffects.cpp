#include "battle/abilities/FilterEffects.h"

#include "base/Random.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/UnitQuestions.h"
#include "framework/Entity.h"
#include "framework/TimerS.h"

namespace Brindlemark {

namespace {

/// Leaves the one target that needs help most: one in a bad state, else one that is hurt. It goes around the
/// list backwards, from `start` on. Who was turned by more than a condition can't be freed.
void KeepOneInNeed(TargetList& targets, size_t start, bool enemy, bool onlyFreeAndLiving) {
    const size_t count = targets.size();
    size_t chosen = count;
    for (size_t k = count; k > 0; --k) {
        const size_t i = (start + k - 1) % count;
        const Unit* unit = targets[i].unit;
        if (!unit || (onlyFreeAndLiving && unit->m_dead)) continue;
        const Buff* control = unit->m_buffManager->GetBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID);
        const bool inNeed = unit->m_enemy == enemy
                                ? !control && unit->m_buffManager->HasBuffWithTag(BuffTag::CONDITION_TAG_ID)
                                : control && control->m_condition;
        if (inNeed) {
            chosen = i;
            break;
        }
        if (unit->m_enemy == enemy && unit->m_uli.health < unit->m_uli.maxHealth &&
            !(onlyFreeAndLiving && control))
            chosen = i;
    }
    if (chosen == count) {
        targets.clear();
    } else {
        const UnitApply kept = targets[chosen];
        targets.assign(1, kept);
    }
}

/// Takes units out of the targets. The last one takes the place of each, so their order changes.
template <class Away>
void RemoveBySwap(TargetList& targets, Away away) {
    for (size_t i = targets.size(); i-- > 0;) {
        if (!targets[i].unit || !away(targets[i].unit.Get())) continue;
        if (i + 1 < targets.size()) targets[i] = targets.back();
        targets.pop_back();
    }
}

UnitApply JustUnit(Unit* unit) {
    UnitApply entry(unit, Vector3(0), Vector3(0));
    entry.start = false;
    entry.linkCount = 0;
    return entry;
}

void KillItself(Unit* unit) {
    unit->m_uli.health = 0;
    unit->Die(unit, DamageType::Undefined, false, false, true);
}

class AddApplierToTargetList final : public Effect {
  public:
    EFFECT(AddApplierToTargetList)
    void Apply(Vector3, Vector3, TargetList& targets) override { targets.push_back(JustUnit(m_applier)); }
};

class ClearTargets final : public Effect {
  public:
    EFFECT(ClearTargets)
    void Apply(Vector3, Vector3, TargetList& targets) override { targets.clear(); }
};

/// Leaves those whom healing helps. While there are none near, the ability waits, and its unit goes to the
/// closest one.
class FilterToWounded final : public Effect {
  public:
    EFFECT(FilterToWounded)
    void ReadValues(Values& values) override { values.Read("searchRange", m_searchRange); }
    void Initialize(Unit* applier, Unit* target, Buff* buff, Ability* ability) override {
        Effect::Initialize(applier, target, buff, ability);
        if (ability) ability->m_blockedByEffect = true;  // asks before each use
    }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        std::erase_if(targets, [](const UnitApply& target) { return !NeedsHealing(target.unit); });
        if (m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;
    }
    bool GetAbilityBlocking() override {
        const TargetEffect* search = Search();
        if (!search) return false;
        if (FindWounded(search->m_range, search->m_maxResults)) return false;
        constexpr int kTicksBetweenSearches = 20, kMostFound = 100;
        if (++m_ticks % kTicksBetweenSearches != 0) return true;
        if (Unit* wounded = FindWounded(m_searchRange, kMostFound)) m_applier->m_target = wounded;
        return true;
    }

  private:
    static bool NeedsHealing(const Unit* unit) {
        // Enemies whom the own side has won over would be set free.
        if (!unit || unit->m_buffManager->HasBuffWithTag(BuffTag::MIND_CONTROLLED_TAG_ID)) return false;
        return unit->m_uli.health < unit->m_uli.maxHealth ||
               unit->m_buffManager->HasBuffWithTag(BuffTag::CONDITION_TAG_ID);
    }
    /// What finds the ability's targets.
    const TargetEffect* Search() const {
        if (!m_applier || !m_applyingAbility) return nullptr;
        for (const Ref<Effect>& effect : m_applyingAbility->m_effects)
            if (const auto* search = dynamic_cast<const TargetEffect*>(effect.Get())) return search;
        return nullptr;
    }
    Unit* FindWounded(float range, int maxResults) const {
        const Vector2 place = m_applier->m_TC->transform->Position();
        Unit* closest = nullptr;
        float best = std::numeric_limits<float>::max();
        for (const ucpPointQueryInfo& hit : FindNear(place, range, Search()->m_filter, maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (!NeedsHealing(unit) || hit.distance >= best || !Search()->Accepts(unit)) continue;
            best = hit.distance;
            closest = unit;
        }
        return closest;
    }

    float m_searchRange = 0;
    int m_ticks = 0;
};

/// Takes units of a faction out of the targets if they are on the applier's side.
class FilterUnitsOfAFactionAway final : public Effect {
  public:
    EFFECT(FilterUnitsOfAFactionAway)
    void ReadValues(Values& values) override { values.Read("targetFaction", m_targetFaction); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!m_applier) return;
        RemoveBySwap(targets, [this](const Unit* unit) {
            return unit->m_enemy == m_applier->m_enemy && IsOf(unit, m_targetFaction);
        });
    }

  private:
    int m_targetFaction = 0;
};

/// Leaves those who are still enemies when the effects before it have won some over.
class FilterToEnemies final : public Effect {
  public:
    EFFECT(FilterToEnemies)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!m_applier) return;
        RemoveBySwap(targets, [this](const Unit* unit) { return unit->m_enemy == m_applier->m_enemy; });
    }
};

class FilterUnitsOfOwnSideOnlyFromTargetList final : public Effect {
  public:
    EFFECT(FilterUnitsOfOwnSideOnlyFromTargetList)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!m_applier) return;
        RemoveBySwap(targets, [this](const Unit* unit) { return unit->m_enemy != m_applier->m_enemy; });
    }
};

class IfHealthBelowThresholdAddApplierToTargetList final : public Effect {
  public:
    EFFECT(IfHealthBelowThresholdAddApplierToTargetList)
    void ReadValues(Values& values) override { values.Read("healthThreshold", m_healthThreshold); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        targets.clear();
        if (m_applier && m_healthThreshold >= m_applier->m_uli.health / m_applier->m_uli.maxHealth)
            targets.push_back(JustUnit(m_applier));
    }

  private:
    float m_healthThreshold = 0.25f;
};

class IfTargetFoundKillSelf final : public Effect {
  public:
    EFFECT(IfTargetFoundKillSelf)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!targets.empty() && m_applier) KillItself(m_applier);
    }
};

/// Kills the applier after a while without targets.
class IfNoTargetFoundKillSelf final : public Effect {
  public:
    EFFECT(IfNoTargetFoundKillSelf)
    void ReadValues(Values& values) override { values.Read("delay", m_delay); }
    void Apply(Vector3, Vector3, TargetList& targets) override {
        if (!targets.empty()) {
            TimerS::RemoveComponent(m_timer);
            m_timer = nullptr;
        } else if (!m_timer && m_applier && !m_applier->m_dead && m_target) {
            m_timer = TimerS::AddComponent(m_target->m_entity, "selfKillTimer", 0, m_delay, false,
                                           {this, &IfNoTargetFoundKillSelf::KillSelf});
        }
    }

  private:
    void KillSelf(TimerC* timer) {
        TimerS::RemoveComponent(timer);
        KillItself(m_applier);
    }
    float m_delay = 0;
    Handle<TimerC> m_timer;
};

}  // namespace

void FilterToOneTargetWithConditionOrInjury::Apply(Vector3 /*from*/, Vector3 /*to*/, TargetList& targets) {
    if (targets.empty() || !m_applier) return;
    const int last = std::max(static_cast<int>(targets.size()) - 1, 1);
    KeepOneInNeed(targets, static_cast<size_t>(SharedRandom().Range(0, last)), m_applier->m_enemy, false);
}

void FilterToOneTargetWithConditionOrInjury::ApplyFilter(TargetList& targets, bool enemy) {
    if (targets.empty()) return;
    KeepOneInNeed(targets, ++RandomIndex % targets.size(), enemy, true);
}

EffectMakers FilterEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, AddApplierToTargetList>(),
        MakerOf<Effect, ClearTargets>(),
        MakerOf<Effect, FilterToEnemies>(),
        MakerOf<Effect, FilterToOneTargetWithConditionOrInjury>(),
        MakerOf<Effect, FilterToWounded>(),
        MakerOf<Effect, FilterUnitsOfAFactionAway>(),
        MakerOf<Effect, FilterUnitsOfOwnSideOnlyFromTargetList>(),
        MakerOf<Effect, IfHealthBelowThresholdAddApplierToTargetList>(),
        MakerOf<Effect, IfNoTargetFoundKillSelf>(),
        MakerOf<Effect, IfTargetFoundKillSelf>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
