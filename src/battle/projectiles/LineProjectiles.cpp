/*
 * Moves projectiles along a straight segment and settles what a hit means: the plain one uses the
 * shared flight, one goes on through its targets, one turns to the next target, and one is only a
 * fading flash. Init gives the range and the targeting effect, so it has to run before
 * ShootProjectile, which fixes the start, the end and the flight distance. After that, Fly asks
 * NextPlace for a position and turns the sprite with Show. The two variants with their own Fly
 * then search the stretch since m_lastCheckPos. What they remember of a shot is cleared when
 * shooting or disabling, so the same object can be shot again.
 */
#include "battle/projectiles/LineProjectiles.h"

#include "battle/UnitVector.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/modes/BattleFight.h"
#include "battle/projectiles/StretchedLine.h"
#include "battle/units/Unit.h"
#include "content/ResourceManager.h"
#include "data/Abilities.h"
#include "engine/Line.h"
#include "engine/Template.h"
#include "framework/Debug.h"
#include "framework/Easing.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

namespace Brindlemark {

void LineProjectile::Init(Unit* unit, int index, ShootProjectileBase* shootingEffect,
                          Ability* applyingAbility) {
    FlyingProjectile::Init(unit, index, shootingEffect, applyingAbility);
    if (applyingAbility) {
        m_range = applyingAbility->m_abilityRange;
    } else if (unit) {
        m_range = unit->m_baseAbilityRange;
    }
    // Projectile::InitTargetingEffect switches this on, so it can only be switched off once the
    // base Init has created the effect.
    if (m_targetingEffect) m_targetingEffect->m_invertedPositions = false;
}

// Read again for each shot, so a change of the ability's range counts from the next shot on.
// Without an ability the range taken in Init stays.
void LineProjectile::UpdateRange() {
    if (m_applyingAbility) m_range = m_applyingAbility->m_abilityRange;
}

void LineProjectile::ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) {
    UpdateRange();
    Appear();
    // The range counts from the shooter, not from the bow that the arrow leaves.
    m_start = start + startOffset;
    // The dot product is the part of the way back to the shooter that lies along the flight. With
    // start (0, 0), offset (1, 0), end (10, 0) and range 8, back is (-1, 0) and way is (1, 0), so
    // length is -1 + 8 = 7 and the flight ends at x = 8, which is 8 from the shooter. An offset at
    // right angles to the flight changes nothing. The end given only sets the direction, not the
    // distance.
    const Vector2 back = start - m_start, way = UnitVector(Vector2(end - m_start));
    const float length = glm::dot(UnitVector(back), way) * glm::length(back) + m_range;
    m_end = Vector3(Vector2(m_start) + way * length, 0);
    if (!m_constantParticleEffect.empty())
        ParticleEffectManager::AddEffectForUnit(m_projectile->p_object, m_unit, Vector3(0),
                                                m_constantParticleEffect);
    // The first search for hits has to begin where the flight does, not where an earlier shot was
    // last checked.
    m_lastCheckPos = m_start;
    // One step below zero, to make up for the step that the first NextPlace adds, so that the
    // flight is first shown at its start.
    m_currentDistance = -Step();
    m_flightDistance = glm::distance(m_start, m_end);
    Launch(m_start);
}

Vector3 LineProjectile::NextPlace() {
    // Advance gives the share of the flight that is done, which serves as the mixing factor: 0 is
    // m_start and 1 is m_end.
    return glm::mix(m_start, m_end, Advance(Step()));
}

void LineProjectile::Show(Vector3 place) {
    constexpr float kSpin = 4;  // degrees for a tick
    if (m_noRotation) {
        TransformS::SetRotation(m_TC, Vector3(0));
    } else {
        TurnTowards(place);
    }
    ColorShadow(place.z);
    TurnShadow(place);
    if (m_rotateProjectile) Spin(kSpin);
}

void LineProjectile::Fly() {
    const Vector3 place = NextPlace();
    Show(place);
    FlyOrHit(place, {});
}

namespace {

/// Goes through all that is in its way, and hits each once.
class PiercingLineProjectile final : public LineProjectile {
  public:
    PROJECTILE(PiercingLineProjectile)
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("lineWidth", m_lineWidth);
        // Set after the shared values are read, so this kind turns along its way whatever the data
        // says.
        m_noRotation = false;
    }
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        LineProjectile::Init(unit, index, shootingEffect, applyingAbility);
        // Replaces the range that the base Init took from the ability or the unit. The empty
        // UpdateRange below keeps ShootProjectile from putting the ability's range back.
        m_range = kRange;
        m_allowShieldDisable = false;
    }
    void InitTargetingEffect() override {
        auto* data = New<Data::EffectDataObject>();
        data->effectID = m_name + "LineEffect";
        data->effectType = "TargetLineEffect";
        // Up to 50 results, where the shared targeting effect asks for one, because a single
        // stretch can hold many targets.
        data->values = {{"maxResults", "50"}, {"targetMask", m_targetMask}};
        if (!m_lineWidth.empty()) data->values.Set("lineWidth", m_lineWidth);
        m_targetingEffect = dynamic_cast<TargetEffect*>(Effect::GetEffect(data, m_unit));
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        // Whoever was hit by the previous shot may be hit again by this one.
        m_hitTargets.clear();
        LineProjectile::ShootProjectile(start, end, startOffset);
    }

  private:
    static constexpr float kRange = 120;

    void UpdateRange() override {}
    void Fly() override {
        const Vector3 place = NextPlace(), last = m_lastCheckPos;
        Show(place);
        const bool checks = IsTimeToCheck();
        TargetList hits;
        if (checks) {
            FindHits(last, place, hits);
            // The predicate has effects of its own: IsNew remembers the target, plays the
            // particles and validates projectiles. It must therefore run just once for each hit.
            std::erase_if(hits, [&](UnitApply& hit) { return !IsNew(hit, place); });
        }
        MoveTo(place);
        // A tick with new hits skips the test for arrival, so the projectile ends in a tick that
        // brings none.
        if (!hits.empty()) {
            ApplyEffectsTo(last, place, hits);
        } else if (HasArrived()) {
            Disable(m_hideImmediate);
        }
        if (checks) Checked(place);
    }
    bool IsNew(UnitApply& hit, Vector3 place) {
        // Units and projectiles share one set, so both are turned into the common base before the
        // lookup.
        const Ref<Object> target =
            hit.projectile ? static_cast<Object*>(hit.projectile.Get()) : hit.unit.Get();
        // The insertion fails for a target that is already known, which is how a unit that spans
        // several checks is hit only once.
        if (!m_hitTargets.insert(target).second) return false;
        if (hit.projectile) {
            UnitApply self(this, m_lastCheckPos, place);
            // The answer is not used: a projectile in the way stays among the hits and does not
            // stop the flight.
            hit.projectile->ValidateHit(self, false);
        } else if (!m_hitParticleEffect.empty()) {
            ParticleEffectManager::PlayEffectAtPosition(m_hitParticleEffect, hit.to);
        }
        return true;
    }
    void Unlink() override {
        LineProjectile::Unlink();
        m_hitTargets.clear();
    }

    std::string m_lineWidth;
    std::unordered_set<Ref<Object>> m_hitTargets;
};

/// Turns from one target to the next; they share the damage.
class TargetChangingLineProjectile final : public LineProjectile {
  public:
    PROJECTILE(TargetChangingLineProjectile)
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("damageDistributionPercentage", m_damageDistributionPercentage);
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        m_lastHitTarget = nullptr;
        // Disable also clears the damage shares, so a shot that never starts leaves none behind on
        // the unit.
        if (!m_renderer) {
            Debug::LogImportantLiveError("Projectile " + m_name + ": its graphic has no sprite");
            return Disable(true);
        }
        LineProjectile::ShootProjectile(start, end, startOffset);
    }
    void ApplyEffects(const TargetList* targets) override {
        if (!targets || targets->empty()) return;
        // A copy, since TurnToNext works through the list over many later ticks.
        m_availableTargets = *targets;
        const size_t others = targets->size() - 1;
        const float mainShare = others == 0 ? 1 : m_damageDistributionPercentage;
        // What the main target leaves is split evenly. With four targets and a main share of 0.4,
        // the other three get (1 - 0.4) / 3 = 0.2 each. A lone target gets the full damage,
        // whatever the percentage.
        m_sharedDamagePerc = others == 0 ? 1 : (1 - mainShare) / static_cast<float>(others);
        for (const UnitApply& target : *targets) {
            if (!target.unit) continue;
            const bool isMain = &target == &targets->front();
            if (isMain) m_currentMainTarget = target.unit;
            // An entry that exists for this unit is kept, because emplace does not overwrite.
            if (m_unit)
                m_unit->m_targetsAndDamageValues.emplace(target.unit->m_unitId,
                                                         isMain ? mainShare : m_sharedDamagePerc);
        }
    }
    void Disable(bool hide) override {
        m_availableTargets.clear();
        // Index 0 is the main target, which the first flight is aimed at, so the first turn looks
        // from 1 on.
        m_currentTargetIndex = 1;
        m_lastHitTarget = m_currentMainTarget = nullptr;
        if (m_unit) m_unit->m_targetsAndDamageValues.clear();
        LineProjectile::Disable(hide);
    }

  private:
    void Fly() override {
        const Vector3 place = NextPlace(), last = m_lastCheckPos;
        Show(place);
        if (!IsTimeToCheck()) return MoveTo(place);
        TargetList hits;
        FindHits(last, place, hits);
        const bool arrived = HasArrived();
        bool isHit = arrived;
        for (UnitApply& hit : hits) {
            UnitApply self(this, last, place);
            if (hit.projectile) {
                // Inside the loop the last verdict counts, and it may take back the true that
                // arrival has set.
                isHit = hit.projectile->ValidateHit(self, false);
            } else if (hit.unit != m_lastHitTarget) {
                isHit = true;
            }
        }
        // Arrival starts isHit as true, so this holds only if ValidateHit refused. Strike then
        // still runs, with an empty list, so the projectile can turn or end.
        if (!isHit && arrived) hits.clear();
        if (isHit || arrived) {
            Strike(last, place, hits);
        } else {
            MoveTo(place);
        }
        Checked(place);
    }
    void Strike(Vector3 last, Vector3 place, TargetList& hits) {
        if (!m_alive) return;
        // Once it has turned away, the main target counts like the others.
        for (const UnitApply& hit : hits)
            if (hit.unit && hit.unit == m_currentMainTarget && m_currentTargetIndex >= 2 && m_unit)
                m_unit->m_targetsAndDamageValues[hit.unit->m_unitId] = m_sharedDamagePerc;
        ApplyEffectsTo(last, place, hits);
        // The effects may have ended the projectile. Going on would find an empty target list and
        // call Disable a second time.
        if (!m_alive) return;
        if (!TurnToNext(place)) Disable(!hits.empty() || m_hideImmediate);
    }
    /// Answers whether there is one. Passes over those who have left the battle meanwhile.
    bool TurnToNext(Vector3 place) {
        const auto hasLeft = [](const Unit* unit) { return !unit || unit->m_removed; };
        if (m_currentTargetIndex < m_availableTargets.size())
            m_lastHitTarget = m_availableTargets[m_currentTargetIndex - 1].unit;
        while (m_currentTargetIndex < m_availableTargets.size() &&
               hasLeft(m_availableTargets[m_currentTargetIndex].unit))
            ++m_currentTargetIndex;
        if (m_currentTargetIndex >= m_availableTargets.size()) return false;
        // The index moves past the chosen one. With targets A, B and C and B gone, the first turn
        // skips to C and leaves 3, so the next call finds nobody.
        const Unit* next = m_availableTargets[m_currentTargetIndex++].unit;
        const Vector2 way = UnitVector(Vector2(next->m_TC->transform->Position() - place));
        // Each leg is a new flight of the full range from here, so start, end, distance and the
        // step below zero are all set anew, as in ShootProjectile.
        m_start = place;
        m_end = Vector3(Vector2(place) + way * m_range, 0);
        m_currentDistance = -Step();
        m_flightDistance = glm::distance(m_start, m_end);
        return true;
    }
    void Unlink() override {
        LineProjectile::Unlink();
        m_availableTargets.clear();
        m_lastHitTarget = m_currentMainTarget = nullptr;
    }

    TargetList m_availableTargets;
    size_t m_currentTargetIndex = 1;  // of the next one
    Ref<Unit> m_lastHitTarget, m_currentMainTarget;
    float m_damageDistributionPercentage = 0, m_sharedDamagePerc = 0;
};

/// A flash along a line. Its launcher says whom it hits.
class InstantDisappearingLineProjectile final : public Projectile {
  public:
    PROJECTILE(InstantDisappearingLineProjectile)
    void Init(Unit* unit, int index, ShootProjectileBase* shootingEffect, Ability* applyingAbility) override {
        Projectile::Init(unit, index, shootingEffect, applyingAbility);
        // Projectile::Init raises this flag for certain effect types, so it is lowered only
        // afterwards.
        m_aoeProjectile = false;
    }
    // With the launcher choosing the targets, no search is needed, and m_targetingEffect stays
    // null.
    void InitTargetingEffect() override {}
    void CreateGFX() override {
        Projectile::CreateGFX();
        if (m_shadow) m_shadow->Owner()->SetActive(false);
        m_line = m_projectile->p_object->Find<Engine::LineRenderer>();
        if (!m_line) return;
        m_line->m_sortingOrder = 54;
        // Kept unfaded, as the base for each call of SetAlpha.
        m_colors = m_line->m_colors;
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        m_currentLifeTime = 0;
        m_start = start + startOffset;
        m_end = end;
        m_projectile->p_object->SetActive(true);
        TransformS::SetGlobalPosition(m_TC, m_start);
        m_alive = true;
        if (m_line) m_line->m_points = StretchedLine(m_start, m_end);
        ProjectileManager::AddLiveProjectile(this);
    }
    void Update() override {
        if (!m_alive) return;
        m_currentLifeTime += Main::m_gameDeltaTime;
        // Negative while the line appears, then from 0 to 1 while it fades. At 0.095 seconds it is
        // (0.095 - 0.02) / 0.15 = 0.5, and after 0.17 seconds the flash ends.
        const float fading = (m_currentLifeTime - kAppearLength) / kDisappearLength;
        if (fading > 1 || (m_unit && m_unit->m_battleEnded)) return Disable(true);
        SetAlpha(fading > 0
                     ? Easing::tween(TweenStyle::QuadOut, 1 - fading, 1, 0, 1)
                     : Easing::tween(TweenStyle::CubicOut, m_currentLifeTime / kAppearLength, 1, 0, 1));
    }
    void ApplyEffects(const TargetList* targets) override {
        if (!m_alive || !targets) return;
        // The caller's list is const and stays whole; only the copy loses immune units and hits
        // without a unit.
        TargetList hits = *targets;
        std::erase_if(hits,
                      [](const UnitApply& hit) { return !hit.unit || hit.unit->m_immuneToEnemyProjectiles; });
        ApplyEffectsTo(m_start, m_end, hits);
    }
    void Disable(bool hide) override {
        m_projectile->p_object->SetActive(false);
        Projectile::Disable(hide);
    }

  private:
    static constexpr float kAppearLength = 0.02f, kDisappearLength = 0.15f;

    void SetAlpha(float alpha) {
        if (!m_line) return;
        // Starts from the stored colours each time, so fading does not pile up: a key of 0.8 at
        // alpha 0.5 gives 0.4, and the next call begins at 0.8 again.
        auto alphas = m_colors.Alphas();
        for (Engine::Gradient::AlphaKey& key : alphas)
            key.alpha *= alpha;
        m_line->m_colors = Engine::Gradient(m_colors.Colors(), alphas);
    }

    float m_currentLifeTime = 0;
    Handle<Engine::LineRenderer> m_line;
    Engine::Gradient m_colors;
};

}  // namespace

ProjectileMakers LineProjectiles() {
    // Static, because AllProjectiles takes the begin and the end of a family from two separate
    // calls, which must point into the same array.
    static constexpr Maker<Projectile> kProjectiles[] = {
        MakerOf<Projectile, InstantDisappearingLineProjectile>(),
        MakerOf<Projectile, LineProjectile>(),
        MakerOf<Projectile, PiercingLineProjectile>(),
        MakerOf<Projectile, TargetChangingLineProjectile>(),
    };
    return kProjectiles;
}

}  // namespace Brindlemark
