/*
 * Chooses targets by place or by chance: the applier itself, those near a point, the farthest,
 * random ones, or one at a time for a unit that casts. The circle searches fill the list from a
 * physics query and drop units by tags, buffs, skin or side. TargetNearbyEffect works out its
 * range in Initialize, from the attack power or the configured range, so that has to come before
 * Apply. DruidEffectQuery keeps state between ticks: it searches, stores its target, and drives an
 * ability of the applier with it until that is no longer in use.
 */
#include <cmath>

#include "base/Random.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/FilterEffects.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitFactions.h"
#include "data/Cosmetics.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/TransformS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

class TargetSelfEffect final : public TargetEffect {
  public:
    EFFECT(TargetSelfEffect)
    void CreateTargetFilter() override {}
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_invertedPositions) std::swap(from, to);
        // Appended: entries already in the list stay.
        targets.emplace_back(m_applier.Get(), from, to);
    }
};

/// The base of effects that choose within a circle. It grows with the applier's strength, or with what the
/// side's artifacts do for attacks on areas.
class TargetNearbyEffect : public TargetEffect {
  public:
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (!applier) return;
        // Starts from m_originalRange, not from m_range, so a second call doesn't apply the area
        // factor twice. An attack power of 10 and a factor of 1.2 give 5 * 1.2 = 6.
        m_range = (m_useAttackPower ? GetRangeByAttackPower(applier->m_uli.attackPower) : m_originalRange) *
                  AreaFactor();
    }
    float GetRangeByAttackPower(int attackPower) const override {
        return static_cast<float>(attackPower) * 0.5f;
    }

  protected:
    float AreaFactor() const {
        const bool hasSide = m_applier && m_applier->m_sideDependantValues;
        return hasSide ? m_applier->m_sideDependantValues->m_aoeRangeMultiplier : 1;
    }
};

/// Keeps those of the targets that are near.
class TargetOnHitTargetIfWithinRange final : public TargetNearbyEffect {
  public:
    EFFECT(TargetOnHitTargetIfWithinRange)
    void Apply(Vector3 from, Vector3 /*to*/, TargetList& targets) override {
        // The distance runs to the edge of the unit's first shape, not to its centre, so a large
        // unit counts as near sooner. Units without a body are dropped.
        std::erase_if(targets, [&](const UnitApply& target) {
            if (!target.unit || !target.unit->m_cmb) return true;
            ucpPointQueryInfo info;
            return !(ucpShapePointQuery(target.unit->m_cmb->shapes.front().shapePtr, from, info) <= m_range);
        });
    }
};

/// Chooses the farthest unit, then the next, and so on. When there are too few, the last one is chosen again.
class TargetFarthestEffect final : public TargetEffect {
  public:
    EFFECT(TargetFarthestEffect)
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("particleEffect", m_particleEffect);
        m_checkIgnoredBuffTags = TagIds(values, "checkIgnoredBuffTags");
        // Without maxTargets one unit is still chosen, but out of up to 99 found shapes.
        if (!values.Has("maxTargets")) m_maxResults = 99;
        values.ReadCount("maxTargets", m_maxTargets);
        values.Read("doNotTargetSelf", m_doNotTargetSelf);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_useAttackPower && applier) m_range = static_cast<float>(applier->m_uli.attackPower) * 0.5f;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        const auto found = FindNear(from, m_range, m_filter, m_maxResults);
        const int passes = std::min(static_cast<int>(found.size()), m_maxTargets);
        // Kept from pass to pass, which is how the last choice gets repeated. With three shapes
        // found, two of them eligible, and m_maxTargets at 3, the third pass finds nobody new and
        // adds the second unit again. If nobody was eligible at all, it stays null and nothing is
        // added.
        Unit* farthest = nullptr;
        Vector2 point(0);
        for (int pass = 0; pass < passes; ++pass) {
            float distance = 0;
            for (const ucpPointQueryInfo& hit : found) {
                Unit* unit = Unit::FromShape(hit.shape);
                if (!unit || !MayPick(unit, targets)) continue;
                const float its = SquaredDistance(unit->m_TC->transform->Position(), from);
                // Squares compare just as distances do. As distance starts at 0, a unit standing
                // exactly at from is passed over.
                if (its <= distance) continue;
                distance = its;
                farthest = unit;
                point = hit.point;
            }
            if (farthest) targets.emplace_back(farthest, m_invertedPositions ? to : from, Vector3(point, 0));
        }
        // Plays at the centre even when nobody was found.
        if (!m_particleEffect.empty()) ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, from);
    }

  private:
    bool MayPick(const Unit* unit, const TargetList& picked) const {
        // Compares skins, not units, so with doNotTargetSelf others in the applier's skin drop out
        // too.
        return !(m_doNotTargetSelf && m_applier && unit->m_skin == m_applier->m_skin) &&
               !HasCharmed(unit, m_applier) &&
               !unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags) &&
               !HasAnyTag(unit, m_ignoreUnitTags) && unit->m_invisible <= 0 &&
               std::ranges::none_of(picked, [unit](const UnitApply& other) { return other.unit == unit; });
    }
    std::string m_particleEffect;
    std::vector<int> m_checkIgnoredBuffTags;
    int m_maxTargets = 1;
    bool m_doNotTargetSelf = false;
};

/// Never picks units in the applier's own skin.
class TargetRandomInsideCircle final : public TargetNearbyEffect {
  public:
    EFFECT(TargetRandomInsideCircle)
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("minAcceptedRange", m_minRange);
        values.ReadCount("maxTargets", m_maxTargets);
    }
    void Apply(Vector3 from, Vector3 /*to*/, TargetList& targets) override {
        targets.clear();
        const auto found = FindNear(from, m_range * AreaFactor(), m_filter, m_maxResults);
        const size_t count = found.size();
        const int picks = std::min(static_cast<int>(count), m_maxTargets);
        for (int pick = 0; pick < picks; ++pick) {
            SeedNext();
            // The search starts at a random entry and goes once round the list: with five entries
            // and a start of 3 it tries 3, 4, 0, 1, 2 and takes the first that may be picked. When
            // none may, the pass adds nothing.
            const size_t start = RandomIndex(count);
            for (size_t i = 0; i < count; ++i) {
                const ucpPointQueryInfo& hit = found[(start + i) % count];
                // Turns the circle into a ring. The distance is negative inside a shape, so even a
                // minimum of 0 leaves out units that stand over the centre.
                Unit* unit = hit.distance > m_minRange ? Unit::FromShape(hit.shape) : nullptr;
                if (!unit || !MayPick(unit, targets)) continue;
                // Aims at the body's position and not at the nearest point of the shape.
                targets.emplace_back(unit, from, Vector3(ucpBodyGetPos(unit->m_cmb->body), 0));
                break;
            }
        }
        CheckForAndActivateAoEArtifactTotalTargetAmountEffect(static_cast<int>(targets.size()));
    }

  private:
    bool MayPick(const Unit* unit, const TargetList& picked) const {
        return !(m_applier && unit->m_skin == m_applier->m_skin) && !unit->m_removed &&
               !HasCharmed(unit, m_applier) && !HasAnyTag(unit, m_ignoreUnitTags) &&
               std::ranges::none_of(picked, [unit](const UnitApply& other) { return other.unit == unit; });
    }
    float m_minRange = 0;
    int m_maxTargets = 1;
};

/// Everybody of the own side, and enemies in all of the named states.
class TargetVoidboundEffect final : public TargetNearbyEffect {
  public:
    EFFECT(TargetVoidboundEffect)
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        m_checkIgnoredBuffTags = TagIds(values, "checkIgnoredBuffTags");
        m_filterBuffTags = TagIds(values, "filterSpecialEnemyWithBuffTags");
        values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
    }
    // Goes back past the half per point of TargetNearbyEffect to the formula of TargetEffect.
    // Initialize still multiplies the result by the area factor.
    float GetRangeByAttackPower(int attackPower) const override {
        return TargetEffect::GetRangeByAttackPower(attackPower);
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        const Vector3 centre = InterpolateToGround(from, to, 0);
        for (const ucpPointQueryInfo& hit : FindNear(centre, m_range, m_filter, m_maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (!unit || unit == m_applier || (m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles) ||
                HasCharmed(unit, m_applier) || unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags) ||
                HasAnyTag(unit, m_ignoreUnitTags))
                continue;
            // The own side passes without the tags. An enemy needs every tag in the list, so an
            // empty list lets all enemies through; without an applier the sides aren't compared.
            if (m_applier && unit->m_enemy != m_applier->m_enemy &&
                !std::ranges::all_of(m_filterBuffTags,
                                     [&](int tag) { return unit->m_buffManager->HasBuffWithTag(tag); }))
                continue;
            // A NaN here would spread to whatever is reckoned from the point, so the body's
            // position takes its place.
            const Vector2 point = std::isnan(hit.point.x) ? ucpBodyGetPos(unit->m_cmb->body) : hit.point;
            targets.emplace_back(unit, m_invertedPositions ? to : centre, Vector3(point, 0));
        }
    }

  private:
    std::vector<int> m_checkIgnoredBuffTags, m_filterBuffTags;
};

/// Looks for one target from time to time, and uses the unit's first untriggered ability on it until that is
/// done.
class DruidEffectQuery : public TargetEffect {
  public:
    EFFECT(DruidEffectQuery)
    void Apply(Vector3 from, Vector3 /*to*/, TargetList& targets) override {
        if (!m_applier || m_applier->m_noTriggerAbilities.empty()) return;
        const Ref<Ability> ability = m_applier->m_noTriggerAbilities.front();
        // While the ability runs there is no new search; it keeps the target it began with.
        if (m_casting) {
            Cast(ability);
            return;
        }
        ability->JustUpdateCooldown();
        ability->m_blockMovement = false;
        m_queryTimer -= Main::m_gameDeltaTime;
        // The timer goes on falling below 0 while the ability cools down, so the search comes on
        // the first tick that it is ready. A search that finds nobody costs another 0.25 seconds.
        if (m_queryTimer > 0 || ability->m_currentCooldown < ability->m_cooldown) return;
        m_queryTimer = QUERY_FREQUENCY;
        QueryForNewTargets(from, targets);
        m_cachedTargets.clear();
        if (targets.empty()) return;
        const Unit* unit = targets.front().unit;
        // The others in the list aren't tried in its place; the next search has to bring another.
        if (unit->m_dead && unit->m_buffManager->HasBuff("PreventSkeleton")) return;
        // Stored here, because the ability needs it on later ticks too, when targets may hold
        // something else.
        m_cachedTargets.push_back(UnitApply(targets.front()));
        m_casting = true;
        ability->Update(&m_cachedTargets);
    }

  protected:
    // Has to put the wanted target first, as Apply looks at the front alone. An empty list means
    // that nobody was found.
    virtual void QueryForNewTargets(Vector3 from, TargetList& targets) {
        Query(from, targets, static_cast<int>(UnitTypes::CONSTRUCT));
        FilterToOneTargetWithConditionOrInjury::ApplyFilter(targets, m_applier->m_enemy);
    }
    void Query(Vector3 from, TargetList& targets, int factionToLeaveOut) {
        TargetCircleEffect::MakeCircleChipmunkQuery(targets, m_maxResults, from, from, m_range, m_filter,
                                                    m_ignoreUnitTags, m_invertedPositions, factionToLeaveOut);
    }
    void Unlink() override {
        TargetEffect::Unlink();
        m_cachedTargets.clear();
    }

  private:
    static constexpr float QUERY_FREQUENCY = 0.25f;

    void Cast(Ability* ability) {
        ability->Update(&m_cachedTargets);
        // Apply doesn't look for the end in the tick that began the cast, so m_casting lasts until
        // the next tick at least.
        if (ability->m_inUse) return;
        m_cachedTargets.clear();
        m_casting = false;
    }

    float m_queryTimer = 0;
    TargetList m_cachedTargets;
    bool m_casting = false;
};

class NecromancerTargetingQuery final : public DruidEffectQuery {
  public:
    EFFECT(NecromancerTargetingQuery)

  private:
    // Passes -1 for the faction and doesn't narrow the list to one, so the front entry of the
    // circle query is used.
    void QueryForNewTargets(Vector3 from, TargetList& targets) override { Query(from, targets, -1); }
};

}  // namespace

EffectMakers PickTargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, DruidEffectQuery>(),         MakerOf<Effect, NecromancerTargetingQuery>(),
        MakerOf<Effect, TargetFarthestEffect>(),     MakerOf<Effect, TargetOnHitTargetIfWithinRange>(),
        MakerOf<Effect, TargetRandomInsideCircle>(), MakerOf<Effect, TargetSelfEffect>(),
        MakerOf<Effect, TargetVoidboundEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
