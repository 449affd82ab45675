/*
 * Sweeps a thick segment through the physics space and turns the units and projectiles it touches
 * into targets. The shared Apply tilts the line, asks the derived class for its end, queries the
 * space and then either hands over everything that qualifies or picks a single entry. The derived
 * classes decide where the line ends, which units qualify and which two places an entry carries.
 * ReadValues has to come before Apply, because it settles whether picking is on.
 */
#include "battle/UnitVector.h"
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/projectiles/Projectile.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// What a thick line touches: units, and projectiles such as shields.
class TargetLineBase : public TargetEffect {
  public:
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.ReadLeniently("lineWidth", m_lineWidth);
        values.Read("pickFromPool", m_pickFromPool);
        // Picking yields a single entry, so it gives way when the effect wants another number of
        // results.
        if (m_maxResults != 1) m_pickFromPool = false;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        // Tilted before End is asked, so a line of fixed length takes its direction from the
        // tilted points.
        Tilt(from, to);
        const Vector3 end = End(from, to);
        const UnitApply* best = nullptr;
        float bestAlpha = 0;
        TargetList touched;
        const auto hits = Touched(from, end);
        // best points into this list. There is at most one entry per hit, so with the room
        // reserved here no growth moves the entries.
        touched.reserve(hits.size());
        for (const ucpSegmentQueryInfo& hit : hits) {
            const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(hit.shape);
            Object* owner = body ? body->customObject.Get() : nullptr;
            const Vector3 point(hit.point, 0);
            Unit* unit = Unit::From(owner);
            auto* projectile = unit ? nullptr : dynamic_cast<Projectile*>(owner);
            const auto [origin, hitPlace] = Places(from, end, point, projectile && m_pickFromPool);
            if (projectile) {
                touched.emplace_back(projectile, origin, hitPlace);
            } else if (unit && MayTarget(unit)) {
                touched.emplace_back(unit, origin, hitPlace);
            } else {
                continue;
            }
            if (!m_pickFromPool) continue;
            // What shields the others comes first, then the nearest.
            if (!best || projectile || hit.alpha < bestAlpha) {
                // alpha is the share of the way along the line. With a unit at 0.2 and then a
                // projectile at 0.6, the projectile still wins, and the loop ends there.
                best = &touched.back();
                bestAlpha = hit.alpha;
            }
            if (projectile) break;
        }
        if (!m_pickFromPool) {
            targets = std::move(touched);
        } else if (best) {
            targets.push_back(*best);
        }
    }

  protected:
    virtual Vector3 End(Vector3 from, Vector3 to) const = 0;
    virtual bool MayTarget(const Unit* unit) const {
        return !HasCharmed(unit, m_applier) && !HasAnyTag(unit, m_ignoreUnitTags);
    }
    /// Where an entry has its blow from, and where it takes it.
    virtual std::pair<Vector3, Vector3> Places(Vector3 from, Vector3 end, Vector3 point,
                                               bool /*isPickedProjectile*/) const {
        return {m_invertedPositions ? end : from, point};
    }

  private:
    /// Lines that run level or upright miss shapes that they only touch.
    static void Tilt(Vector3& from, Vector3& to) {
        constexpr float kTilt = 0.01f;
        if (Approximately(from.y, to.y)) {
            from.y += kTilt;
            to.y -= kTilt;
        } else if (Approximately(from.x, to.x)) {
            from.x += kTilt;
            to.x -= kTilt;
        }
    }
    std::vector<ucpSegmentQueryInfo> Touched(Vector2 start, Vector2 end) const {
        constexpr int kPool = 5;
        // A pick gets up to five candidates, so a unit that MayTarget refuses can be passed over.
        // A single result without picking looks at the first hit alone, and a refusal there leaves
        // no target.
        if (m_maxResults != 1 || m_pickFromPool)
            return Find<ucpSegmentQueryInfo>(m_pickFromPool ? kPool : m_maxResults, [&](auto results) {
                return ucpSpaceSegmentQuery(start, end, m_lineWidth, m_filter, results);
            });
        ucpSegmentQueryInfo first;
        if (!ucpSpaceSegmentQueryFirst(start, end, m_lineWidth, m_filter, first)) return {};
        return {first};
    }

    float m_lineWidth = 0.1f;
    bool m_pickFromPool = false;
};

class TargetLineEffect final : public TargetLineBase {
  public:
    EFFECT(TargetLineEffect)
    void ReadValues(Values& values) override {
        TargetLineBase::ReadValues(values);
        values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
    }

  private:
    Vector3 End(Vector3 /*from*/, Vector3 to) const override { return to; }
    bool MayTarget(const Unit* unit) const override {
        return TargetLineBase::MayTarget(unit) &&
               !(m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles);
    }
    std::pair<Vector3, Vector3> Places(Vector3 from, Vector3 end, Vector3 point,
                                       bool isPickedProjectile) const override {
        // Inverted, a unit is struck from the line's end towards its start, whereas a picked
        // projectile keeps the point where it was touched.
        if (!m_invertedPositions) return {from, point};
        return {end, isPickedProjectile ? point : from};
    }
};

/// As long as its range, wherever the attack goes.
class TargetFixedLineEffect final : public TargetLineBase {
  public:
    EFFECT(TargetFixedLineEffect)

  private:
    // From (0, 0) towards (3, 4) with a range of 10 the line ends at (6, 8).
    Vector3 End(Vector3 from, Vector3 to) const override { return from + UnitVector(to - from) * m_range; }
};

}  // namespace

EffectMakers LineTargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, TargetFixedLineEffect>(),
        MakerOf<Effect, TargetLineEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
