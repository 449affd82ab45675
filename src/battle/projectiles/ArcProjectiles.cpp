/*
 * Works out and flies shots that rise and come down along half a circle. ShootProjectile picks
 * particles, has ArcFlight::From find where the half circle would have begun, and launches. Fly
 * then turns the distance covered into a place and hands it to Show, where the two concrete
 * projectiles differ in how they turn their picture, treat their shadow and hit. ArcProjectiles
 * offers makers for both.
 */
#include <algorithm>
#include <cmath>

#include "battle/projectiles/ArcFlight.h"
#include "battle/projectiles/FlyingProjectile.h"
#include "battle/units/Unit.h"
#include "engine/Renderer.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"

namespace Brindlemark {

ArcFlight ArcFlight::From(Vector3 start, Vector3 end, float highPoint) {
    const float height = highPoint != 0 ? std::min(std::abs(start.z / highPoint), 1.0f) : 0;
    // The launch height as a share of the peak is the sine of the angle already covered. The way
    // left is (1 + cosine) / 2 of the full width, hence the inverse factor. For start.z = -1,
    // highPoint = 2 and 10 units to go, the angle is 30 degrees, the width about 10.72 and flown
    // about 0.72.
    const float angle = std::asin(height), cosine = std::cos(angle);
    const Vector2 way = Vector2(start - end) * (2 / (1 + cosine));
    return {.ground = Vector3(Vector2(end) + way, 0),
            .distance = glm::length(way),
            .flown = (1 - cosine) / 2 * glm::length(way),
            .startAngle = angle};
}

namespace {

/// Flies high and comes down where the shot was aimed.
class ArcProjectileBase : public FlyingProjectile {
  public:
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        ChooseParticles();
        Appear();
        // ChooseParticles must have run, since the answer can depend on the index that it sets.
        const std::string& particles = FlightParticles();
        if (!particles.empty())
            ParticleEffectManager::AddEffectForUnit(m_projectile->p_object, m_unit, Vector3(0), particles);
        const Vector3 launch = start + startOffset;
        const ArcFlight flight = ArcFlight::From(launch, end, m_highPoint);
        m_startAngle = flight.startAngle;
        m_flightDistance = flight.distance;
        m_start = flight.ground;
        m_end = end;
        m_lastCheckPos = {m_start.x, m_start.y, launch.z};
        // One step short of the launch place, so the value can be negative; Fly limits the share
        // to 0 for that.
        m_currentDistance = flight.flown - Step();
        Launch(m_start);
    }

  protected:
    ArcProjectileBase() { m_hasHitSound = true; }

    void Fly() override {
        // Slower at the top.
        const float before = m_flightDistance > 0 ? std::max(m_currentDistance / m_flightDistance, 0.0f) : 1;
        // The factor is 1 at both ends and 0.75 halfway.
        const float t = Advance((std::abs(2 * before - 1) * 0.25f + 0.75f) * Step());
        Vector3 place = glm::mix(m_start, m_end, t);
        // At t = 1 the angle is pi and the sine 0, so the shot ends on the ground whatever the
        // height of m_end.
        place.z = -m_highPoint * std::sin(glm::mix(m_startAngle, std::numbers::pi_v<float>, t));
        Show(place);
    }
    virtual void Show(Vector3 place) = 0;
    virtual void ChooseParticles() {}
    virtual const std::string& FlightParticles() const { return m_constantParticleEffect; }

  private:
    float m_startAngle = 0;  // of the half circle, where the flight begins
};

class ArcProjectile final : public ArcProjectileBase {
  public:
    PROJECTILE(ArcProjectile)
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("rotationSpeed", m_rotationSpeed);
        values.Read("alternateParticles", m_alternateParticles);
    }

  private:
    static constexpr float kSpin = 240;  // degrees for a second

    void Show(Vector3 place) override {
        TurnTowards(place);
        ColorShadow(place.z);
        if (m_shadow) {
            // Wider the higher the shot flies: 0.5 at half the peak, held between 0.175 near the
            // ground and 0.775 at the top.
            const float width = m_highPoint != 0 ? std::abs(place.z / m_highPoint) : 0;
            m_shadow->Owner()->SetLocalScale({std::clamp(width, 0.175f, 0.775f), 1, 1});
            TurnShadow(place);
        }
        if (m_rotateProjectile) Spin(kSpin * m_rotationSpeed * Main::m_gameDeltaTime);
        FlyOrHit(place, {.backwards = true, .effectsBackwards = true, .changeEndWhenHit = true});
    }
    /// The shooter's projectiles take turns.
    void ChooseParticles() override {
        // Goes 0, 1, 0 with alternateParticles; without it the index goes back to 0, which selects
        // the first set.
        if (m_unit)
            m_unit->m_currentAlternatingIndex = m_alternateParticles && m_unit->m_currentAlternatingIndex < 1;
    }
    bool IsSecond() const { return m_unit && m_unit->m_currentAlternatingIndex == 1; }
    const std::string& FlightParticles() const override {
        return IsSecond() ? m_constantParticleEffectTwo : m_constantParticleEffect;
    }
    const std::string& HitParticles() const override {
        return IsSecond() ? m_hitParticleEffectTwo : m_hitParticleEffect;
    }
    float m_rotationSpeed = 1;
    bool m_alternateParticles = false;
};

/// Always shows the same side.
class FlatArcProjectile final : public ArcProjectileBase {
  public:
    PROJECTILE(FlatArcProjectile)
    FlatArcProjectile() { m_idleSortingOrder = 45; }
    void CreateGFX() override {
        Projectile::CreateGFX();
        m_projectile->p_object->SetLocalRotation(FromEuler({-45, 0, 0}));
    }

  private:
    void Show(Vector3 place) override {
        ColorShadow(place.z);
        if (m_rotateProjectile) Spin(240 * Main::m_gameDeltaTime);
        FlyOrHit(place, {.backwards = true});
    }
};

}  // namespace

ProjectileMakers ArcProjectiles() {
    static constexpr Maker<Projectile> kProjectiles[] = {
        MakerOf<Projectile, ArcProjectile>(),
        MakerOf<Projectile, FlatArcProjectile>(),
    };
    return kProjectiles;
}

}  // namespace Brindlemark
