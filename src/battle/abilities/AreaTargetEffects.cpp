/*
 * Finds an ability's targets with a sensor shaped like a cone or a rectangle. Initialize scales
 * the range, gets the outline from the subclass and builds the sensor and a mesh from it, with a
 * particle instance if the data asks for one. Apply then replaces the incoming target list with
 * the units that the sensor finds from the attack's start towards its end, and plays the
 * particles. Values have to be read before Initialize, because the outline is fixed there.
 */
#include "battle/abilities/EffectTypes.h"
#include "battle/abilities/SensorArea.h"
#include "battle/abilities/TargetEffect.h"
#include "battle/abilities/TargetQueries.h"
#include "battle/units/SideDependantUnitValues.h"
#include "battle/units/UnitFactions.h"
#include "engine/Mesh.h"
#include "engine/Template.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "ui/draw/DebugDraw.h"
#include "ui/draw/GGData.h"

namespace Brindlemark {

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
        // The range has to be final before Outline reads it. Scaling starts from m_originalRange,
        // so a second Initialize doesn't multiply twice: 10 with a multiplier of 1.5 gives 15 each
        // time.
        if (applier && applier->m_sideDependantValues)
            m_range = m_originalRange * applier->m_sideDependantValues->m_aoeRangeMultiplier;
        const std::vector<Vector2> outline = Outline();
        m_area.Create(outline);
        if (!m_area.m_tc) return;
        m_mesh = GeometryGenerator::GenerateFlatMesh(GGData(outline));
        if (m_particleInstance && !m_particleEffect.empty())
            m_pe = PrefabS::AddComponent(m_area.m_tc, Vector3(0),
                                         ParticleEffectManager::GetAsset(m_particleEffect));
    }
    void Apply(Vector3 from, Vector3 to, TargetList& targets) override {
        // Both positions are copied out before the list is cleared below, since first refers into
        // it.
        if (m_useFirstSuppliedTargetAsTargetPosition && !targets.empty()) {
            const UnitApply& first = targets.front();
            std::tie(from, to) = std::pair(first.from, first.to);
        }
        // From here on the list is output only; without a sensor the caller gets it back empty.
        targets.clear();
        if (!m_area.m_tc) return;
        const float angle = AngleTowards(from, to);
        for (const ucpPointQueryInfo& hit : m_area.Find(from, angle, m_filter, m_maxResults)) {
            Unit* unit = Unit::FromShape(hit.shape);
            // A shape without a unit is skipped. An entry leads from the attack's start to the
            // unit's own position, or from the attack's end if m_invertedPositions is set.
            if (unit && MayTarget(unit))
                targets.emplace_back(unit, m_invertedPositions ? to : from,
                                     unit->m_TC->transform->Position());
        }
        CheckForAndActivateAoEArtifactTotalTargetAmountEffect(static_cast<int>(targets.size()));
        // This reads the sensor's position, so it has to follow the search that puts the sensor
        // there. It runs even when nobody was hit.
        ShowParticles(glm::degrees(angle));
    }
    void Destroy() override {
        m_area.Remove();
        TargetEffect::Destroy();
    }

  protected:
    /// The corners of the shape, which begins at the origin and points up.
    virtual std::vector<Vector2> Outline() const = 0;
    virtual bool MayTarget(const Unit* unit) const {
        return !HasCharmed(unit, m_applier) && !HasAnyTag(unit, m_ignoreUnitTags);
    }

    float m_particleEffectStartPointXOffset = 0;
    bool m_useFirstSuppliedTargetAsTargetPosition = false;

  private:
    // An instance made in Initialize is turned with the sensor and replayed; otherwise the effect
    // plays at the sensor's place. If an instance was asked for but doesn't exist, nothing plays.
    void ShowParticles(float degrees) {
        const Vector3 rotation(0, 0, degrees);
        if (m_pe) {
            TransformS::SetRotation(m_area.m_tc, rotation);
            PrefabS::PlayParticleSystems(m_pe);
        } else if (!m_particleInstance && !m_particleEffect.empty()) {
            Vector3 place = m_area.m_tc->transform->Position();
            const bool flipped = m_applier && m_applier->m_flipped;
            // The offset is mirrored for a flipped applier: 10 at x = 100 gives 110, or 90 when
            // flipped.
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
    SensorArea m_area;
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
    std::vector<Vector2> Outline() const override { return SensorArea::Cone(m_range, m_arc); }
    bool MayTarget(const Unit* unit) const override {
        // m_factionFilter excludes here: a unit that shares a faction with it is left out.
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
        // A width or range of zero or less gives no corners. Otherwise the centre lies half the
        // range up, so a range of 10 covers y from 0 to 10.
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
