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
        if (m_maxResults > 1) m_pickFromPool = false;
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        targets.clear();
        Tilt(from, to);
        const Vector3 end = End(from, to);
        const UnitApply* best = nullptr;
        float bestAlpha = 0;
        TargetList touched;
        const auto hits = Touched(from, end);
        touched.reserve(hits.size());
        for (const ucpSegmentQueryInfo& hit : hits) {
            const ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(hit.shape);
            Object* owner = body ? body->customObject.Get() : nullptr;
            const Vector3 point(hit.point, 0);
            Unit* unit = Unit::From(owner);
            auto* projectile = unit ? nullptr : dynamic_cast<Projectile*>(owner);
            if (projectile) {
                touched.push_back(Entry(projectile, from, end, point));
            } else if (unit && MayTarget(unit)) {
                touched.push_back(Entry(unit, from, end, point));
            } else {
                continue;
            }
            if (!m_pickFromPool) continue;
            // What shields the others comes first, then the nearest.
            if (!best || projectile || hit.alpha < bestAlpha) {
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
        return !(unit->m_charmedTarget && unit->m_charmedTarget == m_applier) &&
               !HasAnyTag(unit, m_ignoreUnitTags);
    }
    virtual UnitApply Entry(Unit* unit, Vector3 from, Vector3 end, Vector3 point) const {
        return {unit, m_invertedPositions ? end : from, point};
    }
    UnitApply Entry(Projectile* projectile, Vector3 from, Vector3 end, Vector3 point) const {
        return {projectile, m_invertedPositions ? end : from, point};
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
    UnitApply Entry(Unit* unit, Vector3 from, Vector3 end, Vector3 point) const override {
        if (m_invertedPositions) return {unit, end, from};
        return {unit, from, point};
    }
};

/// As long as its range, wherever the attack goes.
class TargetFixedLineEffect final : public TargetLineBase {
  public:
    EFFECT(TargetFixedLineEffect)

  private:
    Vector3 End(Vector3 from, Vector3 to) const override {
        const float length = glm::distance(from, to);
        return length > 0.00001f ? from + (to - from) * (m_range / length) : from;
    }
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
