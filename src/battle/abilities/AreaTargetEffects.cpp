#include <cmath>

#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitFactions.h"
#include "engine/Mesh.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "physics/ChipmunkProS.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

using namespace ChipmunkProWrapper;

namespace {

/// Everybody in a shape that begins where the attack comes from and points where it goes. The shape is a
/// sensor of its own, which is put there for each search.
class TargetShapeEffect : public TargetEffect {
  public:
    void ReadValues(Values& values) override {
        TargetEffect::ReadValues(values);
        values.Read("particleEffect", m_particleEffect);
        values.Read("particleInstance", m_particleInstance);
        values.Read("useRotationForParticles", m_useRotationForParticles);
    }
    void Initialize(Unit* applier, Unit* target, Buff* applyingBuff, Ability* applyingAbility) override {
        TargetEffect::Initialize(applier, target, applyingBuff, applyingAbility);
        if (applier && applier->m_sideDependantValues)
            m_range = m_originalRange * applier->m_sideDependantValues->m_aoeRangeMultiplier;
        RemoveArea();
        const std::vector<Vector2> outline = Outline();
        if (outline.size() < 3) return;
        m_tc = EntityManager::AddEntityWithTC("targetArea");
        m_tc->forceRotation = true;
        const ucpShapeSettings settings{.mass = 1, .collisionType = CollisionType::Sensor, .sensor = true};
        m_cmb = ChipmunkProS::AddKinematicBody(m_tc, {ucpPolyShape(outline, settings)});
        m_mesh = GeometryGenerator::GenerateFlatMesh(GGData(outline));
        if (m_particleInstance && !m_particleEffect.empty())
            m_pe = PrefabS::AddComponent(m_tc, Vector3(0), ParticleEffectManager::GetAsset(m_particleEffect));
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        if (m_useFirstSuppliedTargetAsTargetPosition && !targets.empty()) {
            const UnitApply& first = targets.front();
            std::tie(from, to) = std::pair(first.from, first.to);
        }
        targets.clear();
        if (!m_cmb) return;
        const float angle = std::atan2(from.x - to.x, to.y - from.y);
        TransformS::SetGlobalPosition(m_tc, from);
        ucpBodySetPos(m_cmb->body, from);
        ucpBodySetAngle(m_cmb->body, angle);
        const ucpShapeId shape = m_cmb->shapes.front().shapePtr;
        ucpShapeSetFilter(shape, m_filter);
        const auto found = Find<ucpPointQueryInfo>(m_maxResults, [&](std::span<ucpPointQueryInfo> results) {
            return ucpSpaceShapeQuery(shape, results);
        });
        for (const ucpPointQueryInfo& hit : found) {
            Unit* unit = Unit::FromShape(hit.shape);
            if (unit && MayTarget(unit))
                targets.emplace_back(unit, m_invertedPositions ? to : from,
                                     unit->m_TC->transform->Position());
        }
        CheckForAndActivateAoEArtifactTotalTargetAmountEffect(static_cast<int>(targets.size()));
        ShowParticles(glm::degrees(angle));
    }
    void Destroy() override {
        RemoveArea();
        TargetEffect::Destroy();
    }

  protected:
    /// Runs up from the origin.
    virtual std::vector<Vector2> Outline() const = 0;
    virtual bool MayTarget(const Unit* unit) const {
        return !(unit->m_charmedTarget && unit->m_charmedTarget == m_applier) &&
               !HasAnyTag(unit, m_ignoreUnitTags);
    }

    float m_particleEffectStartPointXOffset = 0;
    bool m_useFirstSuppliedTargetAsTargetPosition = false;

  private:
    void RemoveArea() {
        if (m_tc) EntityManager::RemoveEntity(m_tc->p_entity);
        m_tc = nullptr;
        m_cmb = nullptr;
        m_mesh = nullptr;
    }
    void ShowParticles(float degrees) {
        const Vector3 rotation(0, 0, degrees);
        if (m_pe) {
            TransformS::SetRotation(m_tc, rotation);
            PrefabS::PlayParticleSystems(m_pe);
        } else if (!m_particleInstance && !m_particleEffect.empty()) {
            Vector3 place = m_tc->transform->Position();
            const bool flipped = m_applier && m_applier->m_flipped;
            place.x += flipped ? -m_particleEffectStartPointXOffset : m_particleEffectStartPointXOffset;
            ParticleEffectManager::PlayEffectAtPosition(m_particleEffect, place, rotation, m_mesh,
                                                        m_useRotationForParticles);
        }
    }
    void Unlink() override {
        TargetEffect::Unlink();
        m_mesh = nullptr;
    }

    std::string m_particleEffect;
    bool m_particleInstance = false, m_useRotationForParticles = false;
    Handle<TransformC> m_tc;
    Handle<ChipmunkBodyC> m_cmb;
    Handle<PrefabC> m_pe;
    Ref<Engine::Mesh> m_mesh;
};

/// Breaths and sweeps.
class TargetConeEffect : public TargetShapeEffect {
  public:
    EFFECT(TargetConeEffect)
    void ReadValues(Values& values) override {
        TargetShapeEffect::ReadValues(values);
        values.Read("arc", m_arc);
        values.Read("particleEffectStartPointXOffset", m_particleEffectStartPointXOffset);
        values.Read("useFirstSuppliedTargetAsTargetPosition", m_useFirstSuppliedTargetAsTargetPosition);
        values.Read("ignoreMonsterHunter", m_ignoreMonsterHunter);
    }

  protected:
    std::vector<Vector2> Outline() const override {
        const float arc = std::min(m_arc, 360.0f);
        const int segments = static_cast<int>(std::ceil(arc));
        if (!(segments >= 2)) return {};
        std::vector<Vector2> outline = DebugDraw::GetArc(m_range, segments, arc, 90 - arc / 2);
        outline.insert(outline.begin(), Vector2(0));
        return outline;
    }
    bool MayTarget(const Unit* unit) const override {
        return TargetShapeEffect::MayTarget(unit) &&
               !(m_ignoreMonsterHunter && unit->m_immuneToEnemyProjectiles) &&
               !UnitFactionHelpers::IsThereOverlapInFactionBitmaps(unit->unitFactionBitmap, m_factionFilter);
    }

  private:
    float m_arc = 0;  // degrees
};

class TargetClosesUnitsFromConeQuery final : public TargetConeEffect {
  public:
    EFFECT(TargetClosesUnitsFromConeQuery)
};

/// Charges and beams.
class TargetRectEffect final : public TargetShapeEffect {
  public:
    EFFECT(TargetRectEffect)
    void ReadValues(Values& values) override {
        TargetShapeEffect::ReadValues(values);
        values.Read("width", m_width);
    }

  private:
    std::vector<Vector2> Outline() const override {
        if (!(m_width > 0 && m_range > 0)) return {};
        return DebugDraw::GetRect(m_width, m_range, {0, m_range / 2});
    }
    float m_width = 1;
};

}  // namespace

EffectMakers AreaTargetEffects() {
    static constexpr Maker<Effect> kEffects[] = {
        MakerOf<Effect, TargetClosesUnitsFromConeQuery>(),
        MakerOf<Effect, TargetConeEffect>(),
        MakerOf<Effect, TargetRectEffect>(),
    };
    return kEffects;
}

}  // namespace Brindlemark
