#include <algorithm>
#include <limits>

#include "battle/BattleRandom.h"
#include "battle/UnitVector.h"
#include "battle/abilities/Amounts.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/SensorArea.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/projectiles/Projectile.h"
#include "battle/units/UnitGroup.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

Vector3 PlaceOf(const UnitBase* unit) {
    return unit->m_TC->transform->Position();
}

/// The projectile that the shape belongs to, such as a shield; none for others.
Projectile* LiveProjectile(ucpShapeId shape) {
    const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(shape);
    auto* projectile = body ? dynamic_cast<Projectile*>(body->customObject.Get()) : nullptr;
    return projectile && projectile->m_alive ? projectile : nullptr;
}

Unit* LiveUnit(ucpShapeId shape) {
    Unit* unit = Unit::FromShape(shape);
    return unit && !unit->m_dead ? unit : nullptr;
}

bool IsListed(const TargetList& targets, const Unit* unit) {
    return std::ranges::any_of(targets, [unit](const UnitApply& target) { return target.unit == unit; });
}

/// The base of effects that choose a chain of units: the next one stands in a cone that begins at the last
/// one and points on.
class TargetChainBase : public TargetEffect {
  public:
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("arc", m_arc);
        values.Read("subRange", m_subRange);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_useAttackPower && applier) m_range = GetRangeByAttackPower(applier->m_uli.attackPower);
        m_cone.Create(SensorArea::Cone(m_subRange, m_arc));
    }
    float GetRangeByAttackPower(int attackPower) const override {
        return static_cast<float>(attackPower) * 0.5f;
    }
    void Destroy() override {
        m_cone.Remove();
        TargetEffect::Destroy();
    }

  protected:
    std::vector<ucpPointQueryInfo> InCone(Vector3 place, float angle) const {
        constexpr int kMostResults = 50;
        return m_cone.Find(place, angle, m_filter, kMostResults);
    }

  private:
    float m_arc = 0, m_subRange = 0;
    SensorArea m_cone;
};

/// Chooses one chain, or by chance a unit of a certain role for a critical hit.
class TargetConeChainEffect final : public TargetChainBase {
  public:
    EFFECT(TargetConeChainEffect)
    void ReadValues(Values& values) override {
        TargetChainBase::ReadValues(values);
        values.Read("critChance", m_critChance);
        std::vector<std::string> roles;
        values.Read("appliesTo", roles);
        for (const std::string& role : roles)
            m_appliesTo.push_back(UnitRoleHelpers::GetUnitRoleFromString(role));
    }
    void CreateTargetFilter() override {
        TargetChainBase::CreateTargetFilter();
        m_filter.group = 0;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        ucpPointQueryInfo nearest;
        if (!ucpSpacePointQueryNearest(from, m_range, m_filter, nearest)) return;
        const Vector3 start = m_invertedPositions ? to : from, point(nearest.point, 0);
        Unit* first = LiveUnit(nearest.shape);
        if (!first) {
            if (Projectile* shield = LiveProjectile(nearest.shape))
                targets.emplace_back(shield, start, point);
            return;
        }
        if (!MayTarget(first)) return;
        const float angle = AngleTowards(from, to);
        const float roll = RollInTick();
        const bool isCritical = !m_appliesTo.empty() && roll <= m_critChance;
        if (Unit* victim = isCritical ? FindCritTargetInCone(from, angle) : nullptr) {
            targets.emplace_back(victim, start, PlaceOf(victim));
            targets.back().critDamage = true;
            return;
        }
        targets.emplace_back(first, start, point);
        GetChain(PlaceOf(first), angle, targets);
        targets.front().linkCount = static_cast<int>(targets.size());
    }

  private:
    bool MayTarget(const Unit* unit) const {
        return !HasCharmed(unit, m_applier) && !HasAnyTag(unit, m_ignoreUnitTags);
    }
    bool HasRole(const Unit* unit) const {
        const UnitGroupData* group = unit->m_parent ? unit->m_parent->m_data.Get() : nullptr;
        return !group || std::ranges::find_first_of(group->unitRoles, m_appliesTo) != group->unitRoles.end();
    }
    Unit* FindCritTargetInCone(Vector3 from, float angle) const {
        Unit* victim = nullptr;
        float distance = std::numeric_limits<float>::max();
        for (const ucpPointQueryInfo& hit : InCone(from, angle)) {
            Unit* unit = LiveUnit(hit.shape);
            if (!unit || hit.distance >= distance || !MayTarget(unit) || !HasRole(unit)) continue;
            victim = unit;
            distance = hit.distance;
        }
        return victim;
    }
    /// The chain ends at the first shield.
    void GetChain(Vector3 place, float angle, TargetList& targets) const {
        while (static_cast<int>(targets.size()) < m_maxResults) {
            Unit* next = nullptr;
            Projectile* shield = nullptr;
            float distance = std::numeric_limits<float>::max();
            for (const ucpPointQueryInfo& hit : InCone(place, angle)) {
                shield = LiveProjectile(hit.shape);
                if (shield) break;
                Unit* unit = LiveUnit(hit.shape);
                if (!unit || hit.distance >= distance || IsListed(targets, unit) || !MayTarget(unit))
                    continue;
                next = unit;
                distance = hit.distance;
            }
            if (shield) {
                targets.emplace_back(shield, place, PlaceOf(shield));
            } else if (next) {
                targets.emplace_back(next, place, PlaceOf(next));
            } else {
                return;
            }
            targets.back().start = false;
            if (shield) return;
            angle = AngleTowards(place, PlaceOf(next));
            place = PlaceOf(next);
        }
    }

    float m_critChance = 0;
    std::vector<UnitRoles> m_appliesTo;
};

/// Chooses a chain that forks: from each unit to two others, three times.
class TargetForkedConeChainEffect final : public TargetChainBase {
  public:
    EFFECT(TargetForkedConeChainEffect)
    void ReadValues(Values& values) override {
        TargetChainBase::ReadValues(values);
        values.Read("useTargetListForFirstTargetPosition", m_useTargetListForFirstTargetPosition);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (!Present(m_applier)) return targets.clear();
        m_filter.group = m_applier->m_body.m_collisionGroup;
        Vector2 start = from, end;
        if (m_useTargetListForFirstTargetPosition) {
            const Unit* aim = targets.empty() ? nullptr : Present(targets.front().unit);
            if (!aim) return;
            start = targets.front().from;
            end = ucpBodyGetPos(aim->m_cmb->body) + 0.1f * SharedRandom().InsideUnitCircle();
        } else {
            end = start + UnitVector(Vector2(to - from)) * m_range;
        }
        targets.clear();
        ucpSegmentQueryInfo hit;
        if (!ucpSpaceSegmentQueryFirst(start, end, 0.1f, m_filter, hit)) return;
        if (Unit* first = LiveUnit(hit.shape)) {
            targets.emplace_back(first, from, Middle(first));
            DoTheForkedQuery(targets, AngleTowards(from, Middle(first)));
        } else if (Projectile* shield = LiveProjectile(hit.shape)) {
            HitShield(shield, from, from + Vector3(0, m_applier->m_looks.GetSpriteHalfHeight(), 0), targets);
        }
    }

  private:
    static constexpr int GENERATION_MAX_AMOUNT = 3, FORK_AMOUNT = 2;
    struct Fork {
        Vector2 from;
        Vector3 graphicalStartPoint;
        float angle;
        int generation;
    };

    /// The middle of the figure as it is seen, and not the place where it stands.
    static Vector3 Middle(const Unit* unit) {
        const float half = unit->m_looks.GetSpriteHalfHeight();
        return PlaceOf(unit) + Vector3(0, half, -half);
    }
    void DoTheForkedQuery(TargetList& targets, float angle) {
        const Unit* first = targets.front().unit;
        std::vector<Fork> forks{{PlaceOf(first), Middle(first), angle, 2}};
        for (size_t i = 0; i < forks.size(); ++i)
            FindNextTargetAndFork(Fork(forks[i]), targets, forks);
    }
    void FindNextTargetAndFork(const Fork& fork, TargetList& targets, std::vector<Fork>& forks) {
        const auto hits = InCone(Vector3(fork.from, 0), fork.angle);
        for (int branch = 0; branch < FORK_AMOUNT; ++branch) {
            Unit* best = nullptr;
            Projectile* shield = nullptr;
            float distance = std::numeric_limits<float>::max();
            for (size_t i = hits.size(); i-- > 0 && !shield;) {
                if (hits[i].distance >= distance) continue;
                shield = LiveProjectile(hits[i].shape);
                Unit* unit = LiveUnit(hits[i].shape);
                if (!unit || IsListed(targets, unit)) continue;
                best = unit;
                distance = hits[i].distance;
            }
            if (shield) {
                HitShield(shield, fork.graphicalStartPoint, fork.graphicalStartPoint, targets);
            } else if (best) {
                targets.emplace_back(best, fork.graphicalStartPoint, Middle(best));
                if (fork.generation < GENERATION_MAX_AMOUNT)
                    forks.push_back({PlaceOf(best), Middle(best), AngleTowards(fork.from, PlaceOf(best)),
                                     fork.generation + 1});
            }
        }
    }
    void HitShield(Projectile* shield, Vector3 from, Vector3 seenFrom, TargetList& targets) const {
        const float damage =
            m_applier->GetAttackPower(DamageType::Undefined) * m_applier->GetCritMultiplier();
        if (const auto point = shield->HitShieldOnPoint(TruncToInt32(damage), from, m_applier))
            targets.emplace_back(static_cast<Unit*>(nullptr), seenFrom, *point);
    }

    bool m_useTargetListForFirstTargetPosition = false;
};

/// Chooses whom healing reaches that leaps from unit to unit, by chance and each time weaker. Friends must
/// have none of the named buffs, enemies all of them.
class TargetVoidboundChainEffect final : public TargetEffect {
  public:
    EFFECT(TargetVoidboundChainEffect)
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("subRange", m_subRange);
        m_filterBuffTags = TagIds(values, "filterUnitWithBuffTags");
        values.Read("maxChainValue", m_maxChainValue);
        values.Read("multiplier", m_multiplier);
        values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        if (!Present(m_applier)) return;
        const auto found = FindNear(InterpolateToGround(from, to, 0), m_range, m_filter, m_maxResults);
        float amount = m_applier->GetAbilityPotencyLinear() * (m_multiplier * m_applier->GetCritMultiplier());
        const auto first = std::ranges::find_if(found, [this](const ucpPointQueryInfo& hit) {
            const Unit* unit = LiveUnit(hit.shape);
            return unit && Qualifies(unit) && !HasCharmed(unit, m_applier);
        });
        if (first == found.end()) return;
        Unit* unit = LiveUnit(first->shape);
        unit->Heal(Truncated(amount), m_applier);
        targets.emplace_back(unit, m_invertedPositions ? to : from, Vector3(first->point, 0));
        while (static_cast<int>(targets.size()) < m_maxChainValue) {
            const Vector3 place = PlaceOf(unit);
            unit = PickNext(place, targets);
            if (!unit) break;
            amount -= amount * HEALING_DEGRADATION_PERCENTAGE;
            unit->Heal(Truncated(amount), nullptr);
            targets.emplace_back(unit, place, PlaceOf(unit));
            targets.back().start = false;
        }
        targets.front().linkCount = static_cast<int>(targets.size());
    }

  private:
    static constexpr float HEALING_DEGRADATION_PERCENTAGE = 0.1f;

    bool Qualifies(const Unit* unit) const {
        if (unit == m_applier || (m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles) ||
            HasAnyTag(unit, m_ignoreUnitTags))
            return false;
        const auto hasBuff = [unit](int tag) { return unit->m_buffManager->HasBuffWithTag(tag); };
        return unit->m_enemy == m_applier->m_enemy ? std::ranges::none_of(m_filterBuffTags, hasBuff)
                                                   : std::ranges::all_of(m_filterBuffTags, hasBuff);
    }
    /// Any of those who can be reached, but for the last one if there are several.
    Unit* PickNext(Vector3 place, const TargetList& targets) const {
        std::vector<Unit*> candidates;
        for (const ucpPointQueryInfo& hit : FindNear(place, m_subRange, m_filter, m_maxResults)) {
            Unit* unit = LiveUnit(hit.shape);
            if (unit && Qualifies(unit) && !IsListed(targets, unit)) candidates.push_back(unit);
        }
        if (candidates.empty()) return nullptr;
        const int pick = SharedRandom().Range(0, static_cast<int>(candidates.size()) - 1);
        return candidates[static_cast<size_t>(pick)];
    }

    float m_subRange = 0, m_multiplier = 1;
    std::vector<int> m_filterBuffTags;
    int m_maxChainValue = 0;
};

}  // namespace

EffectMakers ChainTargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, TargetConeChainEffect>(),
        MakerOf<Effect, TargetForkedConeChainEffect>(),
        MakerOf<Effect, TargetVoidboundChainEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
