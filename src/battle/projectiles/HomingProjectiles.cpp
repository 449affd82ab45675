/*
 * Holds projectiles that end by reaching a unit or by running out of time, not by finding
 * something in their way. The homing kind steers at its target's current place in each tick and
 * applies its effects on contact. The wave kind moves along its line, even past the end, and
 * applies its effects on a timer until its lifetime is over. Its bubble variant keeps that flight
 * and replaces the drawing and the ending through Float and End. HomingProjectiles offers all
 * three as a table of makers.
 */
#include <algorithm>
#include <cmath>

#include "battle/abilities/Ability.h"
#include "battle/projectiles/ArcFlight.h"
#include "battle/projectiles/LineProjectiles.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "engine/Renderer.h"
#include "framework/Easing.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/ToolBox.h"
#include "framework/TransformS.h"

namespace Brindlemark {

namespace {

/// Chases its target, faster and faster, and never misses.
class HomingProjectile final : public FlyingProjectile {
  public:
    PROJECTILE(HomingProjectile)
    HomingProjectile() {
        m_idleSortingOrder = 45;
        m_hasHitSound = true;
        // With fading off, Disable hides the object at once, whatever it is told.
        m_fades = false;
    }
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("maxVelocity", m_maxVelocity);
        values.Read("linearAcceleration", m_linearAcceleration);
        values.Read("startSpeed", m_startSpeed);
    }
    void CreateGFX() override {
        Projectile::CreateGFX();
        m_projectile->p_object->SetLocalRotation(FromEuler({-45, 0, 0}));
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        // The direct target has to be set before this call. The base version of Disable is used
        // because no flight has begun, so no hit particles or sound are played.
        if (!CanReachTarget()) return Projectile::Disable(true);
        Appear(false);
        // From here on m_start is the current place on the ground, not the origin: Fly overwrites
        // it with each step.
        m_start = ArcFlight::From(start + startOffset, end, m_highPoint).ground;
        m_end = end;
        // Measured once for the flight, while the target's position is read anew in each tick.
        m_targetHeight = 2 * m_directTarget->m_looks.GetSpriteHalfHeight();
        m_currentVelocity = m_startSpeed;
        Launch(m_start);
    }

  private:
    bool CanReachTarget() const {
        return m_directTarget && !m_directTarget->m_removed && m_directTarget->m_graphicsTransformC;
    }
    void Fly() override {
        // A target lost on the way ends the flight where it is, with the usual hit particles and
        // sound but without applying effects.
        if (!CanReachTarget()) return Disable(true);
        const Vector2 place = m_start;
        // Aims at 60 percent of the sprite's height above the target's position: a half height of
        // 1 gives a height of 2 and an aim 1.2 higher.
        const Vector2 aim = Vector2(m_directTarget->m_graphicsTransformC->transform->Position()) +
                            Vector2(0, 0.6f * m_targetHeight);
        // With the default values it goes from 5 to 100 in 1.9 seconds. The unit's multiplier
        // comes after this cap, so the real speed can exceed m_maxVelocity.
        m_currentVelocity =
            std::min(m_currentVelocity + Main::m_gameDeltaTime * m_linearAcceleration, m_maxVelocity);
        const float speed = m_currentVelocity * (m_unit ? m_unit->m_projectileSpeedMultiplier : 1);
        const float step = Main::m_gameDeltaTime * speed, distance = glm::distance(place, aim);
        // Goes the share step / distance of the rest: a step of 2 at a distance of 10 covers a
        // fifth. A step that would reach or pass the aim lands on it instead, which also keeps a
        // distance of zero out of the division.
        if (distance > step) {
            m_start = Vector3(place + (aim - place) * (step / distance), 0);
            return MoveTo(m_start);
        }
        MoveTo(Vector3(aim, 0));
        // The hit list is built by hand with the target as its one entry. There is no search and
        // no Validate here, so shields on the way are not asked.
        TargetList hits{UnitApply(m_directTarget.Get(), Vector3(place, 0), Vector3(aim, 0))};
        hits.front().projectile = this;
        ApplyEffectsTo(Vector3(place, 0), Vector3(aim, 0), hits);
        if (m_alive) Disable(true);
    }

    float m_maxVelocity = 100, m_linearAcceleration = 50, m_startSpeed = 5;
    float m_targetHeight = 0, m_currentVelocity = 0;
};

/// Rolls on and on, and does something again and again to what it passes.
class WaveProjectile : public LineProjectile {
  public:
    PROJECTILE(WaveProjectile)
    WaveProjectile() { m_disableShadow = true; }
    void ReadValues(Values& values) override {
        Projectile::ReadValues(values);
        values.Read("effectTickRate", m_effectTickRate);
        values.Read("projectileLifeTime", m_projectileLifeTime);
        values.Read("flipTheSprite", m_flipTheSprite);
        // Set again after reading, so the shadow stays off whatever the values say.
        m_disableShadow = true;
        m_rotateProjectile = false;  // it only turns to where it goes
    }
    void ShootProjectile(Vector3 start, Vector3 end, Vector3 startOffset) override {
        LineProjectile::ShootProjectile(start, end, startOffset);
        m_delay = DelayFor(glm::distance(Vector2(start), Vector2(end)));
        // The timer starts below zero and Fly adds the same delay to the lifetime, so the number
        // of effects stays about the same. With a rate of 0.5, a lifetime of 3 and a delay of 1,
        // they come from 1.5 to 4 seconds instead of from 0.5 to 3: six either way.
        m_effectTicTimer = -m_delay;
        m_totalLifeTime = 0;
        if (!m_renderer) return;
        m_renderer->m_color = ToolBox::HexToColor(m_enemy ? "E07E9E" : "5ED6E5");
        if (m_enemy && m_flipTheSprite) m_renderer->m_flipX = true;
    }

  private:
    void Fly() override {
        // Unlike Advance this has no cap, so it flies on past m_end: 15 of a distance of 10 gives
        // t = 1.5, half a way beyond. A way of no length keeps it at the start.
        m_currentDistance += Step();
        const float t = m_flightDistance > 0 ? std::max(m_currentDistance / m_flightDistance, 0.0f) : 0;
        const Vector3 place = m_start + (m_end - m_start) * t;
        Show(place);
        m_effectTicTimer += Main::m_gameDeltaTime;
        m_totalLifeTime += Main::m_gameDeltaTime;
        if (m_effectTicTimer >= m_effectTickRate) {
            // Subtracting the rate instead of setting zero carries the surplus over, so long
            // frames do not shift the rhythm. At most one application happens in a tick.
            m_effectTicTimer -= m_effectTickRate;
            TargetList targets;
            ApplyEffectsTo(m_lastCheckPos, place, targets);
            // The effects may have ended the flight, and then it must neither move nor come to
            // End.
            if (!m_alive) return;
        }
        // Swings between 0.8 and 1.2 times m_highPoint, so a high point of 2 gives 1.6 to 2.4. The
        // raised place goes into m_lastCheckPos, where the next effects start and where the bubble
        // is drawn; the plain wave is moved to the place without it.
        const float bob = m_highPoint * (1 + 0.2f * std::sin(5 * m_totalLifeTime));
        m_lastCheckPos = {place.x, place.y + bob, place.z - bob};
        Float(place);
        if (m_totalLifeTime >= m_projectileLifeTime + m_delay) End();
    }
    /// Whoever reaches farther than usual stops farther away: it hurts as often out there, only later.
    float DelayFor(float distance) const {
        constexpr float kOutThere = 0.9f;  // of the usual range, since foes come closer meanwhile
        if (!m_applyingAbility || m_projectileSpeed <= 0) return 0;
        const float usual = m_applyingAbility->m_baseAbilityRange;
        // With a usual range of 10, an m_range of 15, a speed of 5 and a distance of 14, this is
        // min(14 - 9, 5) / 5 = 1 second. At a distance of 8 the difference is negative and the
        // delay 0.
        return std::max(std::min(distance - kOutThere * usual, m_range - usual), 0.0f) / m_projectileSpeed;
    }
    virtual void Float(Vector3 place) { MoveTo(place); }
    virtual void End() { Disable(true); }

    float m_effectTickRate = 0, m_projectileLifeTime = 0;  // seconds
    float m_effectTicTimer = 0, m_delay = 0;
    bool m_flipTheSprite = false;

  protected:
    float m_totalLifeTime = 0;
};

/// A bubble that drifts along and does the same, until it bursts.
class DirectContinouslyActivatingProjectile final : public WaveProjectile {
  public:
    PROJECTILE(DirectContinouslyActivatingProjectile)
    void ReadValues(Values& values) override {
        WaveProjectile::ReadValues(values);
        values.Read("destructionParticleEffect", m_destructionParticleEffect);
        values.Read("bubblePoppedSoundEffect", m_bubblePoppedSoundEffect);
    }
    void CreateGFX() override {
        WaveProjectile::CreateGFX();
        m_projectile->p_object->SetLocalRotation(kNoRotation);
    }
    void Disable(bool hide) override {
        // Plays however the flight ends, while the popping sound in End belongs to a lifetime that
        // has run out.
        if (!m_destructionParticleEffect.empty())
            ParticleEffectManager::PlayEffectAtPosition(m_destructionParticleEffect,
                                                        m_TC->transform->Position());
        WaveProjectile::Disable(hide);
    }

  private:
    void End() override {
        Disable(true);
        if (!m_bubblePoppedSoundEffect.empty())
            SoundManager::PlaySingleShot("/" + m_bubblePoppedSoundEffect, m_lastCheckPos);
    }
    /// It grows, and then one side swells while the other shrinks.
    void Float(Vector3) override {
        constexpr float kWobble = 0.5f, kFrequency = 4, kGrowthX = 0.4f, kGrowthY = 0.8f;
        const auto grown = [this](float length) {
            return Easing::tween(TweenStyle::ElasticOut, std::min(m_totalLifeTime / length, 1.0f), 1, 0, 1);
        };
        // Starts at 1 and falls to 0 after about 0.79 seconds, then returns. Fully grown, the y
        // scale goes from 1.5 to 1 while z goes from 1 to 1.5. Growth multiplies the whole y scale
        // but just the swelling part of z, so z starts from 1 and not from nothing.
        const float wobble = (std::cos(kFrequency * m_totalLifeTime) + 1) / 2;
        TransformS::SetRotation(m_TC, {-45, 0, 0});
        TransformS::SetScale(m_TC, {1, (1 + kWobble * wobble) * grown(kGrowthX),
                                    1 + kWobble * (1 - wobble) * grown(kGrowthY)});
        TransformS::SetGlobalPosition(m_TC, m_lastCheckPos);
    }

    std::string m_destructionParticleEffect, m_bubblePoppedSoundEffect;
};

}  // namespace

ProjectileMakers HomingProjectiles() {
    // Static, because the returned span points into this table and has to stay valid after the
    // call.
    static constexpr Maker<Projectile> kProjectiles[] = {
        MakerOf<Projectile, DirectContinouslyActivatingProjectile>(),
        MakerOf<Projectile, HomingProjectile>(),
        MakerOf<Projectile, WaveProjectile>(),
    };
    return kProjectiles;
}

}  // namespace Brindlemark
