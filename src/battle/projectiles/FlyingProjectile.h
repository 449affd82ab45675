#pragma once

#include <span>

#include "base/Factory.h"
#include "battle/projectiles/Projectile.h"

namespace Brindlemark {

/// The base of projectiles that are seen as a sprite on its way, with a shadow on the ground below.
class FlyingProjectile : public Projectile {
  public:
    void Update() override;
    void Disable(bool hide) override;

  protected:
    /// In each tick of the flight.
    virtual void Fly() = 0;

    /// Shows it again, at the start of a flight.
    void Appear(bool withShadow = true);
    /// The flight begins there.
    void Launch(Vector3 place);
    /// The rest of the way is one tick shorter, or over; from 0 to 1.
    float Advance(float step);
    void TurnTowards(Vector3 place);
    void ColorShadow(float height);
    void TurnShadow(Vector3 place);
    void Spin(float degrees);
    void MoveTo(Vector3 place);

    /// How a kind looks for what is in its way.
    struct HitCheck {
        bool backwards = false;         ///< it searches from the new place to the last one
        bool effectsBackwards = false;  ///< and its effects take the way like that
        bool changeEndWhenHit = false;  ///< shields may move the place where it ends
    };
    /// Flies on to a place, or ends on the way there: when it hits something, or has arrived.
    void FlyOrHit(Vector3 place, const HitCheck& how);
    /// From time to time, and at the end of the way.
    bool IsTimeToCheck() const { return m_curTick >= HIT_TICKS || HasArrived(); }
    bool HasArrived() const { return m_currentDistance >= m_flightDistance; }
    void FindHits(Vector3 from, Vector3 to, TargetList& hits);
    /// Asks shields; answers whether it is stopped.
    bool Validate(TargetList& hits, Vector3 place, bool changeEndWhenHit);
    void Checked(Vector3 place);

    /// The effect that shows where a flight ended, and its sound.
    virtual const std::string& HitParticles() const { return m_hitParticleEffect; }

    int m_curTick = 3;  ///< since it last looked for hits
    int m_idleSortingOrder = 40;
    bool m_fades = true;

  private:
    void StartFade();

    static constexpr int HIT_TICKS = 5;
    Handle<TweenC> m_fadeTween;
    float m_zRot = 0;  // of its spin, in degrees
};

// --- The kinds that data can name. Each family has its table at the end of its source file.

using ProjectileMakers = std::span<const Maker<Projectile>>;
ProjectileMakers ArcProjectiles();
ProjectileMakers BeamProjectiles();
ProjectileMakers LineProjectiles();
ProjectileMakers HomingProjectiles();
ProjectileMakers RollingProjectiles();
ProjectileMakers ShieldProjectiles();
std::vector<Maker<Projectile>> AllProjectiles();

}  // namespace Brindlemark
