/*
 * Carries a sprite and its ground shadow through a flight, looks for hits on the way and ends the
 * flight with particles, sound and a fade. Appear makes a used projectile visible again, and
 * Launch places it and hands it to ProjectileManager. While it is alive, Update runs Fly in each
 * tick, and Fly can give its next place to FlyOrHit, which either moves there or checks the
 * stretch since m_lastCheckPos. Once Disable has ended the flight, Update copies the fade to the
 * sprite until the listener from StartFade hides it.
 */
#include "battle/projectiles/FlyingProjectile.h"

#include <algorithm>
#include <cmath>

#include "battle/abilities/TargetEffect.h"
#include "battle/units/Unit.h"
#include "content/SoundManager.h"
#include "engine/Renderer.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/ParticleEffectManager.h"
#include "framework/PrefabS.h"
#include "framework/SpriteAnimator.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"

namespace Brindlemark {

namespace {

constexpr int kSortingOrderInFlight = 55;

/// The turn about the view's axis of a way on the ground, in degrees.
float Heading(Vector2 way) {
    return glm::degrees(std::atan2(way.y, way.x));
}

}  // namespace

void FlyingProjectile::Update() {
    if (m_alive) {
        // Checked sets this to 0, so four ticks just move and the fifth one searches, as HIT_TICKS
        // is 5. Arrival brings the search forward.
        ++m_curTick;
        Fly();
    } else if (m_fadeTween && m_renderer) {
        m_renderer->m_color.a = m_fadeTween->currentValue.x;
    }
}

void FlyingProjectile::Appear(bool withShadow) {
    // A fade left from the last flight would otherwise go on and hide the object in its end
    // listener, in the middle of the new flight.
    TweenS::RemoveAllTweensFromEntity(m_entity);
    m_fadeTween = nullptr;
    m_projectile->p_object->SetActive(true);
    if (m_shadow) m_shadow->Owner()->SetActive(withShadow && !m_disableShadow);
    if (!m_renderer) return;
    m_renderer->m_sortingOrder = kSortingOrderInFlight;
    m_renderer->m_color.a = 1;
}

void FlyingProjectile::Launch(Vector3 place) {
    TransformS::SetGlobalPosition(m_TC, place);
    ClearTrails();  // it may have lain on the ground until now
    m_alive = true;
    if (m_anim) m_anim->PlayAnimation();
    ProjectileManager::AddLiveProjectile(this);
}

float FlyingProjectile::Advance(float step) {
    // The cap makes the last step end exactly at the goal: with 8 of 10 done, a step of 3 gives 10
    // and the answer 1. A way of no length counts as done, and a distance still below zero answers
    // 0.
    m_currentDistance = std::min(m_currentDistance + step, m_flightDistance);
    return m_flightDistance > 0 ? std::max(m_currentDistance / m_flightDistance, 0.0f) : 1;
}

void FlyingProjectile::TurnTowards(Vector3 place) {
    const Vector3 way = place - m_TC->transform->Position();
    // No direction can be taken from a zero way, so the old rotation stays.
    if (way == Vector3(0)) return;
    Vector3 angles = ToEuler(LookRotation(way, {0, 1, 1}));
    angles.z -= 90;
    TransformS::SetRotation(m_TC, angles);
}

void FlyingProjectile::ColorShadow(float height) {
    // The alpha runs from 0.3 near the ground to 0.05 high up. Heights up to 6.3 give 0.3, a
    // height of 7.2 gives 0.2, and from 8.55 on it stays at 0.05.
    if (m_shadow) m_shadow->m_color.a = 1 - std::clamp(std::abs(height / 9), 0.7f, 0.95f);
}

void FlyingProjectile::TurnShadow(Vector3 place) {
    if (m_shadow) m_shadow->Owner()->SetLocalRotation(FromEuler({0, 0, Heading(m_end - place)}));
}

void FlyingProjectile::Spin(float degrees) {
    // Flights to the left add degrees, others subtract them. The sum is kept here, and only the z
    // angle of the object is replaced.
    m_zRot += m_end.x < m_start.x ? degrees : -degrees;
    Engine::SceneObject* object = m_projectile->p_object;
    Vector3 angles = ToEuler(object->LocalRotation());
    angles.z = m_zRot;
    object->SetLocalRotation(FromEuler(angles));
}

void FlyingProjectile::MoveTo(Vector3 place) {
    TransformS::SetGlobalPosition(m_TC, place);
    if (m_shadow) m_shadow->Owner()->SetPosition({place.x, place.y, 0});
}

void FlyingProjectile::FindHits(Vector3 from, Vector3 to, TargetList& hits) {
    SetLayers(to.z, from.z);
    if (m_targetingEffect) m_targetingEffect->Apply(from, to, hits);
}

bool FlyingProjectile::Validate(TargetList& hits, Vector3 place, bool changeEndWhenHit) {
    // Without hits, arrival alone decides. A shield is shown the stretch from m_lastCheckPos to
    // the new place, so this has to run before Checked overwrites that start.
    bool stopped = HasArrived();
    for (size_t i = 0; i < hits.size(); ++i) {
        const Ref<Projectile> shield = hits[i].projectile;
        if (shield) {
            UnitApply self(this, m_lastCheckPos, place);
            stopped = shield->ValidateHit(self, changeEndWhenHit);
        } else {
            stopped = true;
        }
    }
    return stopped;
}

void FlyingProjectile::Checked(Vector3 place) {
    m_lastCheckPos = place;
    m_curTick = 0;
}

void FlyingProjectile::FlyOrHit(Vector3 place, const HitCheck& how) {
    if (!IsTimeToCheck()) {
        MoveTo(place);
        return;
    }
    TargetList hits;
    const Vector3 last = m_lastCheckPos;
    if (how.backwards) {
        FindHits(place, last, hits);
    } else {
        FindHits(last, place, hits);
    }
    const bool isHit = Validate(hits, place, how.changeEndWhenHit);
    // This happens when a shield has let it pass at the very end of its way: the flight is over,
    // but nothing counts as hit.
    if (!isHit && HasArrived()) hits.clear();
    if ((isHit || HasArrived()) && m_alive) {
        if (how.effectsBackwards) {
            ApplyEffectsTo(place, last, hits);
        } else {
            ApplyEffectsTo(last, place, hits);
        }
        // The effects may already have ended the flight, and a second Disable would repeat
        // particles and sound. After a hit it vanishes at once; without one it may lie there and
        // fade.
        if (m_alive) Disable(!hits.empty() || m_hideImmediate);
    } else {
        MoveTo(place);
    }
    Checked(place);
}

void FlyingProjectile::Disable(bool hide) {
    const Vector3 place = m_TC->transform->Position();
    Engine::SceneObject* object = m_projectile->p_object;
    if (m_shadow) m_shadow->Owner()->SetActive(false);
    if (m_renderer) m_renderer->m_sortingOrder = m_idleSortingOrder;
    for (const std::string& effect : {m_constantParticleEffect, m_constantParticleEffectTwo})
        if (!effect.empty()) ParticleEffectManager::RemoveEffectFromUnit(object, effect);
    if (!HitParticles().empty()) ParticleEffectManager::PlayEffectAtPosition(HitParticles(), place);
    if (!m_hitSoundEffect.empty()) SoundManager::PlaySingleShot("/" + m_hitSoundEffect, place);
    if (hide || !m_fades) {
        object->SetActive(false);
    } else {
        StartFade();
    }
    Projectile::Disable(hide);
}

void FlyingProjectile::StartFade() {
    m_fadeTween = TweenS::AddTween(m_entity, TweenStyle::ExpoIn, 1.0f, 0.0f, 1.5f, 0.5f);
    TweenS::AddTweenEndEventListener(m_fadeTween, {this, [this](TweenC* tween) {
                                                       TweenS::RemoveComponent(tween);
                                                       // Update reads this handle in each tick after the
                                                       // flight, so it must be cleared together with the
                                                       // tween.
                                                       m_fadeTween = nullptr;
                                                       m_projectile->p_object->SetActive(false);
                                                   }});
}

}  // namespace Brindlemark
