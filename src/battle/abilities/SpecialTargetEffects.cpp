/*
 * Effects that choose the targets of an ability by editing the given TargetList in place, so
 * whoever reads the list next sees their choice. Some put the unit's own target, random units or
 * the boss in it, and one collects the units around a hit and runs nested effects on them. Another
 * leaves the list alone and hands single targets to abilities of the applier. An effect that lacks
 * a unit it needs gives up quietly.
 */
#include <algorithm>
#include <cmath>

#include "base/Random.h"
#include "battle/BattleRandom.h"
#include "battle/abilities/AbilityLookup.h"
#include "battle/abilities/CollisionMaskTable.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/modes/BattleFight.h"
#include "content/SoundManager.h"
#include "framework/ParticleEffectManager.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// Chooses the one that the unit fights already, if the ability reaches it.
class ChangeTargetToUnitsMovementTarget final : public TargetEffect {
  public:
    EFFECT(ChangeTargetToUnitsMovementTarget)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        // Cleared before the checks, so a missing unit or one out of reach leaves an empty list,
        // not the old targets.
        targets.clear();
        Unit* target = Present(m_applier) ? Present(m_applier->m_target) : nullptr;
        if (!target || !m_applyingAbility) return;
        const Vector2 place = target->m_TC->transform->Position(),
                      own = m_applier->m_TC->transform->Position();
        const float size = std::max(target->m_data->colliderSizeWidth, target->m_data->colliderSizeHeight);
        // Measures to about the edge of the collider: with a larger side of 2 and positions 6
        // apart, 6 - 1.1 = 4.9 is within an ability range of 5.
        if (glm::distance(place, own) - 0.55f * size <= m_applyingAbility->m_abilityRange)
            targets.emplace_back(target, Vector3(0), Vector3(0));
    }
};

/// Replaces the targets by as many others, anywhere on the field. Some may be chosen more than once.
class FindNewTargetOnMapForEachSuppliedTarget final : public TargetEffect {
  public:
    EFFECT(FindNewTargetOnMapForEachSuppliedTarget)
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        const size_t count = targets.size();
        targets.clear();
        if (count == 0 || !Present(m_applier) || !m_applier->m_battleState) return;
        constexpr float kWholeField = 500;
        const BattleFight& battle = *m_applier->m_battleState;
        const int foes = m_applier->m_enemy ? battle.m_ownUnitCount : battle.m_enemyUnitCount;
        const auto found = FindNear(ucpBodyGetPos(m_applier->m_cmb->body), kWholeField, m_filter, foes);
        if (found.empty()) return;
        SeedNext();
        for (size_t i = 0; i < count; ++i) {
            // Each draw is independent, so three supplied targets and two found shapes repeat a
            // shape at least once. A shape without a unit is not drawn again, so the list can end
            // shorter than count.
            if (Unit* unit = Unit::FromShape(found[RandomIndex(found.size())].shape))
                targets.emplace_back(unit, from, to);
        }
    }
};

/// Has effects of its own on those around the first target.
class SearchEnemyAndApplyEffectsBasedOnHitPosition final : public Effect {
  public:
    EFFECT(SearchEnemyAndApplyEffectsBasedOnHitPosition)
    void ReadValues(Values& values) override {
        values.Read("particleEffect", m_particleEffect);
        values.Read("hitSoundEffect", m_hitSoundEffect);
        values.Read("targetMask", m_targetMask);
        values.ReadCount("maxResults", m_maxResults);
        values.Read("range", m_range);
        values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
        values.Read("effectList", m_onApplyEffects);
        values.ReadBits("factionFilter", m_factionFilter);
        values.ReadBits("factionInclusionFilter", m_factionInclusionFilter);
        m_checkIgnoredBuffTags = TagIds(values, "checkIgnoredBuffTags");
        m_filterBuffTags = TagIds(values, "filterUnitWithBuffTags");
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        Effect::Initialize(applier, target, applyingBuff, applyingAbility);
        // Follows the base call because the filter is built from m_applier. At this point
        // m_effects may still hold the effects of an earlier Initialize; they are dropped right
        // after.
        SwitchTeam();
        m_effects.clear();
        for (const std::string& id : m_onApplyEffects)
            m_effects.emplace_back(
                GetEffect(id, "effect " + m_name, applier, target, applyingBuff, applyingAbility));
    }
    void SwitchTeam() override {
        // Without an applier the group is 0, which in Chipmunk means no group, so no shape is left
        // out for its group.
        m_filter = {m_applier ? m_applier->m_body.m_collisionGroup : 0, CollisionLayers::TargetingSensorLayer,
                    CollisionMaskTable::GetCollisionMask(m_targetMask, m_applier, false)};
        for (const Ref<Effect>& effect : m_effects)
            effect->SwitchTeam();
    }
    void Apply(Vector3, Vector3 to, TargetList& targets) override {
        const Unit* first = targets.empty() ? nullptr : Present(targets.front().unit);
        if (!first) return;
        const Vector3 centre(ucpBodyGetPos(first->m_cmb->body), 0);
        targets.clear();
        for (const ucpPointQueryInfo& hit : NearShapes(centre, m_range, m_filter, m_maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (!unit || !MayTarget(unit)) continue;
            // A hit can come back without a usable point; the position of the unit's body then
            // takes its place.
            const Vector2 point = std::isnan(hit.point.x) ? ucpBodyGetPos(unit->m_cmb->body) : hit.point;
            targets.emplace_back(unit, centre, Vector3(point, 0));
        }
        // The nested effects share one list, so each sees what the one before it left there. The
        // index and the copied Ref keep the loop valid if an effect leads to Unlink, which empties
        // m_effects.
        for (size_t i = 0; i < m_effects.size(); ++i)
            Ref<Effect>(m_effects[i])->Apply(centre, to, targets);
        // Played even when nobody around qualified, since the centre is the first target and not a
        // unit that was found.
        if (!m_particleEffect.empty()) ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, centre);
        if (!m_hitSoundEffect.empty()) SoundManager::PlaySingleShot("/" + m_hitSoundEffect, centre);
    }
    void Destroy() override {
        for (const Ref<Effect>& effect : m_effects)
            effect->Destroy();
        Effect::Destroy();
    }

  private:
    // Exclusion beats inclusion: a unit with faction bits 6 is refused by an m_factionFilter of 4,
    // even if m_factionInclusionFilter has bit 2. The defaults exclude no faction and admit all.
    bool MayTarget(const Unit* unit) const {
        const int factions = unit->unitFactionBitmap;
        return !(m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles) &&
               !unit->m_buffManager->HasAnyIgnoreTag(m_checkIgnoredBuffTags) &&
               !HasAnyBuff(unit, m_filterBuffTags) &&
               !UnitFactionHelpers::IsThereOverlapInFactionBitmaps(factions, m_factionFilter) &&
               UnitFactionHelpers::IsThereOverlapInFactionBitmaps(factions, m_factionInclusionFilter);
    }
    void Unlink() override {
        Effect::Unlink();
        m_effects.clear();
    }

    std::string m_particleEffect, m_hitSoundEffect, m_targetMask;
    int m_maxResults = 0;
    float m_range = 0;
    bool m_ignoreMonsterHunter = false;
    int m_factionFilter = 0, m_factionInclusionFilter = TargetEffect::kAllFactions;
    std::vector<int> m_checkIgnoredBuffTags, m_filterBuffTags;
    std::vector<std::string> m_onApplyEffects;
    std::vector<Ref<Effect>> m_effects;
};

/// The closest target goes to the first ability, the next one to the second, and so on.
class PickTwoOfTheClosestTargetsAndPassThemSeparatelyToAnAbility final : public Effect {
  public:
    EFFECT(PickTwoOfTheClosestTargetsAndPassThemSeparatelyToAnAbility)
    void ReadValues(Values& values) override {
        values.Read("abilityNames", m_abilityNames);
        values.ReadCount("amountOfTargets", m_amount);
    }
    void Apply(Vector3 from, Vector3, TargetList& targets) override {
        // Reversed first, so that the stable sort puts the later of two equally distant targets
        // ahead: A and B at 4 and C at 1 give C, B, A.
        TargetList closest(targets.rbegin(), targets.rend());
        std::ranges::stable_sort(
            closest, {}, [from](const UnitApply& target) { return SquaredDistance(target.to, from); });
        const size_t count = std::min({closest.size(), m_abilityNames.size(), static_cast<size_t>(m_amount)});
        // The applier is tested again in each round, because the ability used before may have
        // removed it.
        for (size_t i = 0; i < count && Present(m_applier); ++i) {
            TargetList one(1, closest[i]);
            // A name without an ability still uses up its target; the next name goes with the next
            // target.
            if (const Ref<Ability> ability = FirstNamed(m_applier->m_noTriggerAbilities, m_abilityNames[i]))
                ability->UseAbility(&one);
        }
    }

  private:
    std::vector<std::string> m_abilityNames;
    int m_amount = 2;
};

// Replaces the targets by the boss, or by nothing when there is none. The derived class shares the
// lookup but not the clearing.
class TargetBossOnLevel : public Effect {
  public:
    EFFECT(TargetBossOnLevel)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        targets.clear();
        if (Boss()) targets.emplace_back(m_boss.Get(), Vector3(0), Vector3(0));
    }

  protected:
    /// The first one that was found, as long as the battle lasts.
    const Unit* Boss() {
        // A failed search is not remembered, so a boss that appears later is still found.
        if (!m_boss) m_boss = FindBoss();
        return m_boss;
    }
    void Unlink() override {
        Effect::Unlink();
        m_boss = nullptr;
    }
    Ref<Unit> m_boss;
};

/// Adds the boss to the targets, unless hardly anything hurts it now.
class TargetBossIfNotImmune final : public TargetBossOnLevel {
  public:
    EFFECT(TargetBossIfNotImmune)
    void Apply(Vector3, Vector3, TargetList& targets) override {
        constexpr float kLeastDamage = 0.251f;
        // The list is not cleared, so earlier targets stay. The comparison is strict: 0.25 adds
        // nobody, 0.3 adds the boss.
        if (Boss() && m_boss->m_reduceAllTypeDamageMultipliers.m_rexpo > kLeastDamage)
            targets.emplace_back(m_boss.Get(), Vector3(0), Vector3(0));
    }
};

}  // namespace

EffectMakers SpecialTargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, ChangeTargetToUnitsMovementTarget>(),
        MakerOf<Effect, FindNewTargetOnMapForEachSuppliedTarget>(),
        MakerOf<Effect, PickTwoOfTheClosestTargetsAndPassThemSeparatelyToAnAbility>(),
        MakerOf<Effect, SearchEnemyAndApplyEffectsBasedOnHitPosition>(),
        MakerOf<Effect, TargetBossIfNotImmune>(),
        MakerOf<Effect, TargetBossOnLevel>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
