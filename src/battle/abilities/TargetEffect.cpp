/*
 * Finds units near a point with physics queries and turns them into a target list. Initialize sets
 * the applier, builds the shape filter and settles the range; Apply then runs the query and drops
 * units by tags, charm, buffs or faction. The plain circle starts afresh at each Apply, while the
 * sticky one keeps its targets between calls and searches only when it has room. The Valkyrie
 * variant also runs that search ahead of use to decide whether its ability is blocked.
 */
#include "battle/abilities/TargetEffect.h"

#include <cmath>

#include "battle/abilities/Ability.h"
#include "battle/abilities/BuffManager.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitFactions.h"
#include "data/Cosmetics.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

void TargetEffect::ReadValues(Values& values) {
    values.ReadCount("maxResults", m_maxResults);
    // The value from data is kept apart because TargetCircleEffect works out m_range from it at
    // each Initialize. Scaling m_range itself would compound: 4 at 1.5 would give 6, then 9.
    values.Read("range", m_originalRange);
    m_range = m_originalRange;
    values.Read("targetMask", m_targetMask);
    values.Read("invertedPositions", m_invertedPositions);
    values.Read("useApplierGroup", m_useApplierGroup);
    values.Read("ignoreUnitTags", m_ignoreUnitTags);
    values.ReadBits("factionFilter", m_factionFilter);
    values.ReadBits("factionInclusionFilter", m_factionInclusionFilter);
    values.Read("useAttackPower", m_useAttackPower);
}

void TargetEffect::Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) {
    Effect::Initialize(applier, target, applyingBuff, applyingAbility);
    // Has to follow Effect::Initialize, since the filter is built from m_applier. The call also
    // reaches overrides, which add masks of their own.
    CreateTargetFilter();
}

void TargetEffect::CreateTargetFilter() {
    // Chipmunk rejects shapes that share a non-zero group, so with m_useApplierGroup the query
    // passes over the applier's group. Group 0 means no group and rejects nobody.
    m_filter = {m_useApplierGroup && m_applier ? m_applier->m_body.m_collisionGroup : 0,
                CollisionLayers::TargetingSensorLayer,
                CollisionMaskTable::GetCollisionMask(m_targetMask, m_applier, false)};
}

bool TargetEffect::Accepts(const Unit* unit) const {
    // Factions are compared as bits: a unit must share none with m_factionFilter and at least one
    // with m_factionInclusionFilter. A bitmap of 6 passes with filter 1 and inclusion 2, but fails
    // with filter 4.
    return !HasCharmed(unit, m_applier) && !(m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles) &&
           !HasAnyTag(unit, m_ignoreUnitTags) &&
           !UnitFactionHelpers::IsThereOverlapInFactionBitmaps(unit->unitFactionBitmap, m_factionFilter) &&
           UnitFactionHelpers::IsThereOverlapInFactionBitmaps(unit->unitFactionBitmap,
                                                              m_factionInclusionFilter);
}

// Follows the line through both points to the height targetZ, past the end point if need be. From
// (0, 0, 4) to (8, 0, 2) with targetZ 0, the factor is -4 / -2 = 2 and the result is (16, 0, 0).
Vector3 TargetEffect::InterpolateToGround(Vector3 from, Vector3 to, float targetZ) {
    float height = to.z - from.z;
    // Avoids a division by zero for a level line. If that line already lies at targetZ, the factor
    // is 0 and the result is the starting point.
    if (height == 0) height = 0.001f;
    return from + (to - from) * ((targetZ - from.z) / height);
}

void TargetEffect::CheckForAndActivateAoEArtifactTotalTargetAmountEffect(int targetAmount) {
    if (!m_applier || !m_applier->m_sideDependantValues) return;
    const SideDependantUnitValues& side = *m_applier->m_sideDependantValues;
    // The threshold is inclusive: with 5 set, 5 targets are enough.
    if (side.m_aoeTargetTresholdAchievedCallback &&
        targetAmount >= side.m_aoeTargetAmountToProcArtifactEffect)
        side.m_aoeTargetTresholdAchievedCallback(m_applier);
}

void TargetCircleEffect::ReadValues(Values& values) {
    TargetEffect::ReadValues(values);
    values.Read("particleEffect", m_particleEffect);
    values.Read("particleInstance", m_particleInstance);
    values.Read("attackPowerRangeMultiplier", m_attackPowerRangeMultiplier);
    values.Read("findClosest", m_findClosest);
    values.Read("doNotTargetSelf", m_doNotTargetSelf);
    values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
    m_checkIgnoredBuffTags = TagIds(values, "checkIgnoredBuffTags");
    m_filterBuffTags = TagIds(values, "filterUnitWithBuffTags");
}

void TargetCircleEffect::Initialize(Unit* applier, Unit* target, Buff* applyingBuff,
                                    Ability* applyingAbility) {
    TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
    const bool hasSide = applier && applier->m_sideDependantValues;
    if (m_useAttackPower && applier) {
        // Uses the attack power at this moment; later changes count only after another Initialize.
        // The base call above must come first, because the method reads m_applier.
        m_range = GetRangeByAttackPower(applier->m_uli.attackPower);
    } else {
        m_range = m_originalRange * (hasSide ? applier->m_sideDependantValues->m_aoeRangeMultiplier : 1);
    }
    // An entity from an earlier Initialize is kept, so repeated calls do not pile up entities.
    if (!m_particleInstance || m_particleEffect.empty() || m_tc) return;
    m_tc = EntityManager::AddEntityWithTC("rectArea");
    m_pe = PrefabS::AddComponent(m_tc, Vector3(0), ParticleEffectManager::GetAsset(m_particleEffect));
}

// Attack power 20, a range multiplier of 0.1 and an area multiplier of 1.5 give a range of 3.
// Without side values the area multiplier counts as 1.
float TargetCircleEffect::GetRangeByAttackPower(int attackPower) const {
    const bool hasSide = m_applier && m_applier->m_sideDependantValues;
    return (hasSide ? m_applier->m_sideDependantValues->m_aoeRangeMultiplier : 1) *
           m_attackPowerRangeMultiplier * static_cast<float>(attackPower);
}

void TargetCircleEffect::Destroy() {
    if (m_tc) EntityManager::RemoveEntity(m_tc->p_entity);
    m_tc = nullptr;
    TargetEffect::Destroy();
}

void TargetCircleEffect::Apply(Vector3 from, Vector3 to, TargetList& targets) {
    targets.clear();
    const Vector3 centre = InterpolateToGround(from, to, 0);
    for (const ucpPointQueryInfo& hit : NearShapes(centre, m_range, m_filter, m_maxResults)) {
        Unit* unit = Unit::FromShape(hit.shape);
        // Self is told by m_skin, so every unit whose m_skin equals the applier's is passed over.
        if (!unit || !Accepts(unit) || unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags) ||
            HasAnyBuff(unit, m_filterBuffTags) ||
            (m_doNotTargetSelf && m_applier && unit->m_skin == m_applier->m_skin))
            continue;
        // A hit point may come back as NaN, which would spoil any position worked out from it, so
        // the body's position stands in.
        const Vector2 point = std::isnan(hit.point.x) ? ucpBodyGetPos(unit->m_cmb->body) : hit.point;
        targets.emplace_back(unit, m_invertedPositions ? to : centre, Vector3(point, 0));
    }
    if (m_findClosest && targets.size() > 1) {
        // Closeness is measured from the starting point, not from the centre of the circle. On a
        // tie the earlier hit wins.
        const auto closest = std::ranges::min_element(targets, {}, [&](const UnitApply& target) {
            return std::min(SquaredDistance(target.unit->m_TC->transform->Position(), from), 999999.0f);
        });
        // Copied first, because assign must not be given a reference to an element of the list it
        // overwrites.
        const UnitApply kept = *closest;
        targets.assign(1, kept);
    }
    // Counts what is left after m_findClosest, so at most 1 in that case.
    CheckForAndActivateAoEArtifactTotalTargetAmountEffect(static_cast<int>(targets.size()));

    // The effect's own particle entity is moved and replayed; without one, a particle effect is
    // played at the spot. Both happen even when nobody was hit.
    if (m_pe) {
        TransformS::SetPosition(m_tc, centre);
        PrefabS::PlayParticleSystems(m_pe);
    } else if (!m_particleEffect.empty()) {
        ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, centre);
    }
}

void TargetCircleEffect::MakeCircleChipmunkQuery(TargetList& targets, int maxResults, Vector3 from,
                                                 float range, const ucpShapeFilter& filter) {
    MakeCircleChipmunkQuery(targets, maxResults, from, from, range, filter, {}, false, -1);
}

// Works from its arguments alone, without the charm, buff and applier checks of Apply. The circle
// lies around the starting point itself, which is not projected to the ground.
void TargetCircleEffect::MakeCircleChipmunkQuery(TargetList& targets, int maxResults, Vector3 from,
                                                 Vector3 to, float range, const ucpShapeFilter& filter,
                                                 const std::vector<std::string>& ignoreUnitTags,
                                                 bool invertedPositions, int unitFactionFilter) {
    targets.clear();
    for (const ucpPointQueryInfo& hit : NearShapes(from, range, filter, maxResults)) {
        Unit* unit = Unit::FromShape(hit.shape);
        if (!unit || HasAnyTag(unit, ignoreUnitTags) || IsOf(unit, unitFactionFilter)) continue;
        targets.emplace_back(unit, invertedPositions ? to : from, Vector3(hit.point, 0));
    }
}

namespace {

/// Keeps the units of a circle as targets until they get away.
class TargetCircleStickyEffect : public TargetEffect {
  public:
    EFFECT(TargetCircleStickyEffect)

    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("particleEffect", m_particleEffect);
        m_checkIgnoredBuffTags = TagIds(values, "checkIgnoredBuffTags");
        // Without maxTargets in the data, m_maxTargets stays 1 and the query asks for one result,
        // whatever maxResults said.
        if (values.Has("maxTargets")) {
            values.ReadCount("maxTargets", m_maxTargets);
        } else {
            m_maxResults = 1;
        }
        // Copied before the read, so that data without a mask of its own goes on holding targets
        // by the mask that found them.
        m_continueTargettingCheckMask = m_targetMask;
        values.Read("continueTargettingCheckMask", m_continueTargettingCheckMask);
    }

    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_useAttackPower && applier) m_range = GetRangeByAttackPower(applier->m_uli.attackPower);
        // Targets held from an earlier use must not carry over to a new applier.
        m_targets.clear();
    }

    // Half the attack power, without the area multiplier that the plain circle applies: 10 gives
    // 5.
    float GetRangeByAttackPower(int attackPower) const override {
        return static_cast<float>(attackPower) * 0.5f;
    }

    void CreateTargetFilter() override {
        TargetEffect::CreateTargetFilter();
        m_continueMask =
            CollisionMaskTable::GetCollisionMask(m_continueTargettingCheckMask, m_applier, false);
    }

    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Dropping comes before searching, so that freed places can be filled in the same call.
        // With 3 places and 3 held units, one death leaves 2 and starts a search; with all 3 still
        // valid there is neither search nor particle effect.
        std::erase_if(m_targets, [&](const UnitApply& held) { return !IsStillTarget(held.unit, from); });
        if (static_cast<int>(m_targets.size()) < m_maxTargets) {
            FindMore(from, to);
            if (!m_particleEffect.empty())
                ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, from);
        }
        // The list is copied, so the caller may change its own without touching the held one. Held
        // entries keep the positions from when they were found.
        targets = m_targets;
    }

  protected:
    // Asked both when a unit is found and while it is held, so a changed answer drops a held
    // target at the next Apply.
    virtual bool MayTarget(const Unit* unit) const { return true; }

  private:
    void Unlink() override {
        TargetEffect::Unlink();
        m_targets.clear();
    }

    bool IsStillTarget(const Unit* unit, Vector2 from) const {
        // Removed and dead units are ruled out first, before their body and shapes are looked at.
        if (unit->m_removed || unit->m_dead || !MayTarget(unit) ||
            !(unit->m_cmb->shapes.front().categories & m_continueMask))
            return false;
        // Distance is taken to the unit's position, but the query finds its edge, so a little over
        // half the longer side is added. A 2 by 4 unit at range 3 is held within 2.2 + 3 = 5.2;
        // found by its edge at 3, its centre may be 5 away and it still stays.
        const float reach =
            std::max(unit->m_data->colliderSizeWidth, unit->m_data->colliderSizeHeight) * 0.55f + m_range;
        return SquaredDistance(unit->m_TC->transform->Position(), from) < reach * reach &&
               !unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags);
    }

    void FindMore(Vector3 from, Vector3 to) {
        for (const ucpPointQueryInfo& hit : NearShapes(from, m_range, m_filter, m_maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            // These checks stand in for Accepts, so the faction filters have no say here.
            if (!unit || HasCharmed(unit, m_applier) ||
                unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags) ||
                HasAnyTag(unit, m_ignoreUnitTags) || !MayTarget(unit))
                continue;
            if (static_cast<int>(m_targets.size()) >= m_maxTargets) return;
            // A unit already held, or hit through a second shape, must not take up another place.
            if (std::ranges::find(m_targets, unit, [](const UnitApply& held) { return held.unit.Get(); }) ==
                m_targets.end())
                m_targets.emplace_back(unit, m_invertedPositions ? to : from, Vector3(hit.point, 0));
        }
    }

    std::string m_particleEffect;
    std::vector<int> m_checkIgnoredBuffTags;
    int m_maxTargets = 1;
    std::string m_continueTargettingCheckMask;
    uint32_t m_continueMask = 0;
    TargetList m_targets;
};

/// Chooses others than the one that the unit fights. While there are none near, the ability waits.
class ValkyrieSecondaryTargetingEffect final : public TargetCircleStickyEffect {
  public:
    EFFECT(ValkyrieSecondaryTargetingEffect)

    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetCircleStickyEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;  // asks before each use
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Set again at each use, so the next one has to pass GetAbilityBlocking anew.
        if (m_applyingAbility) m_applyingAbility->m_blockedByEffect = true;
        if (!Present(m_applier)) return targets.clear();
        // Taken afresh at each call and regardless of m_useApplierGroup, so the applier's current
        // group is left out of the search.
        m_filter.group = m_applier->m_body.m_collisionGroup;
        TargetCircleStickyEffect::Apply(from, to, targets);
    }
    bool GetAbilityBlocking() override {
        if (!Present(m_applier)) return true;
        const Vector3 place = m_applier->m_TC->transform->Position();
        TargetList others;
        // A full Apply, not just a look: units found here stay held, and the use that follows
        // starts from them. It may also play the particle effect.
        Apply(place, place, others);
        return others.empty();
    }

  private:
    // Reads m_applier unchecked, so it may run only after the Present check in Apply. A held unit
    // that becomes the one the applier fights is dropped at the next call.
    bool MayTarget(const Unit* unit) const override {
        return unit != m_applier->m_target && unit->m_data->name != "ValkyrieUnit" &&
               !IsOf(unit, UnitTypes::CONSTRUCT);
    }
};

}  // namespace

// TargetCircleEffect is declared in the header, but the other two are local and reached from
// elsewhere through this list.
EffectMakers TargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {MakerOf<Effect, TargetCircleEffect>(),
                                                 MakerOf<Effect, TargetCircleStickyEffect>(),
                                                 MakerOf<Effect, ValkyrieSecondaryTargetingEffect>()};
    return kEffects;
}

}  // namespace Brindlemark
