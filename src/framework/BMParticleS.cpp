/*
 * Flies groups of particles to a target and tells a progress object of their arrivals.
 * BMParticleS::Update steps each group in the pool; the group's own Update then sends out the
 * particles that are due, moves them along their curves and hands the whole list to the paused
 * particle system. The vectors particles and pData share their indexes, so they have to grow
 * together. Initialize has to run before anything uses the pool.
 */
#include "framework/BMParticleS.h"

#include <cmath>

#include <glm/geometric.hpp>

#include "base/Numbers.h"
#include "base/VisualRandom.h"
#include "engine/Camera.h"
#include "engine/Template.h"
#include "framework/ComponentPool.h"
#include "framework/Main.h"

using Engine::Particle;
using Engine::ParticleSystem;
using Engine::SceneObject;

// --- ParticleProgress

int ParticleProgress::ChangeSinceLastQuery() {
    // Rounds up to whole resources. With 3 particles for 10 resources, the arrivals give 3.33,
    // 6.67 and 10, so the totals are 4, 7 and 10 and the changes 4, 3 and 3.
    const int arrived =
        m_isParticleAmountRelative ? TruncToInt32(std::ceil(GetRelativeAmount())) : m_finished;
    // Only the difference from what was told before is returned, so a second call without new
    // arrivals gives 0.
    const int change = std::min(arrived, m_actualResources) - totalCalculator;
    totalCalculator += change;
    return change;
}

// --- TweenParticleSystem

TweenParticleSystem::TweenParticleSystem(Vector3 _startPos, Vector3 _targetPos, int _amount, float _duration,
                                         float _emitTimeframe, const Engine::ObjectTemplate* _template,
                                         float _particleSize, float _spawnAreaWidth, float _spawnAreaHeight,
                                         TweenStyle _tweenStyle, const Engine::Camera* _camera)
    : m_startPos(_startPos - Vector3(0, 0, 15)),
      m_targetPos(_targetPos + Vector3(0, 0, 2)),
      m_amount(_amount),
      m_duration(_duration),
      m_emitTimeframe(std::max(_emitTimeframe, 0.01f)),
      m_spawnArea(_spawnAreaWidth, _spawnAreaHeight),
      m_tweenStyle(_tweenStyle) {
    m_goInstance = _template ? _template->Instantiate() : SceneObject::Create();
    m_goInstance->SetPosition(m_startPos);
    m_goInstance->SetLayerOfAll(_camera->Owner()->Layer());
    ps = m_goInstance->Find<ParticleSystem>();
    if (!ps) ps = m_goInstance->Add<ParticleSystem>();
    ps->Pause();  // the group moves the particles
    // The mean of m_size and m_size times the aspect. With m_size 10 and aspect 1.5 it is 12.5,
    // and a _particleSize of 0.1 then gives a size of 1.
    const float averageHalf = (_camera->m_size + _camera->m_size * _camera->Aspect()) * 0.5f;
    ps->m_size[0] = averageHalf * _particleSize * 0.8f;
    ps->m_sizeByAxis = false;
    ps->m_maximum = m_amount;
    particles.reserve(static_cast<size_t>(std::max(m_amount, 0)));
    pData.reserve(particles.capacity());
}

// Move reads m_targetPos in each step, which is why particles in flight change their end at once.
// Their control points stay as they were made for the former target.
void TweenParticleSystem::SendParticles(Vector3 _targetPos) {
    m_targetPos = _targetPos + Vector3(0, 0, 2);
    m_isPaused = false;
}

void TweenParticleSystem::AddFinishedCallback(Finished _callback) {
    const auto end = m_finishedCallbacks.end();
    if (std::find(m_finishedCallbacks.begin(), end, _callback) == end)
        m_finishedCallbacks.push_back(std::move(_callback));
}

void TweenParticleSystem::SetRandomRotation(float _maxRotationPerSecond) {
    m_maxRotationPerSecond = _maxRotationPerSecond;
    m_randomRotation = true;
}

ParticleProgress* TweenParticleSystem::GetProgressObject(std::string _tag, int _realValue) {
    if (m_progressObject) return m_progressObject;
    // An amount equal to the particle count needs no scaling, so the plain counter serves. Once
    // the object exists, later calls return it and ignore both arguments.
    if (_realValue == -1 || _realValue == m_amount) {
        m_progressObject = New<ParticleProgress>(m_amount, std::move(_tag));
    } else {
        m_progressObject = New<ParticleProgress>(m_amount, std::move(_tag), _realValue);
    }
    return m_progressObject;
}

TweenParticleSystem::ParticleData TweenParticleSystem::GetNewParticleData(float startDelay) const {
    Random& random = VisualRandom();
    const float reach = m_randomLocationDistance;
    // The same two numbers place the start and set the bend below, so how far a particle swings
    // out depends on where it sets out.
    const float a = random.Range(-reach, reach), b = random.Range(-reach, reach);
    const float c = random.Range(-0.25f, 0.25f);
    const Vector3 start = m_startPos + Vector3(a * m_spawnArea.x, b * m_spawnArea.y, c);
    const Vector3 way = m_targetPos - start;
    const Vector3 direction(way.x, way.y, start.z);
    const float length = glm::length(direction);
    // A vector without length can't be normalized; zero leaves the way unbent.
    const Vector3 n = length > 1e-5f ? direction / length : Vector3(0);
    const Vector3 bend = Vector3(n.y, n.x, n.z) * (m_offsetStrength * (b * n.x + a * n.y));
    const float spin = m_randomRotation ? random.Range(-m_maxRotationPerSecond, m_maxRotationPerSecond) : 0;
    // The control points lie at one and two thirds of the way. The second is pushed to the
    // opposite side by a third of the bend: a bend of 3 moves the first by 3 and the second by -1.
    return {start, start + way * 0.333f + bend, start + way * 0.666f - bend / 3.0f, spin, startDelay};
}

void TweenParticleSystem::AddParticle(float startDelay) {
    Particle& particle = particles.emplace_back(particleTemplate);
    particle.seed = static_cast<uint32_t>(VisualRandom().Range(0, 2147483647));
    if (m_randomSpawnRotation)
        particle.rotation.z =
            VisualRandom().Range(m_randomSpawnRotationRange.x, m_randomSpawnRotationRange.y);
    // Has to follow each addition to particles, since Move uses one index for both vectors.
    pData.push_back(GetNewParticleData(startDelay));
}

void TweenParticleSystem::Emit(float dt) {
    // The system itself emits the first particle, and the copy taken here is the pattern for all
    // later ones. Update returns before this when m_amount is 0 or less, so one particle is never
    // too many.
    if (particles.empty()) {
        ps->Emit(1);
        particleTemplate = ps->Particles().at(0);
        particles.push_back(particleTemplate);
        pData.push_back(GetNewParticleData(m_currentTime - dt));
    }
    const int spawned = static_cast<int>(particles.size());
    // With 10 particles in 1 second and the clock at 0.35, 3.5 are due; if 1 has set out, 2.5 is
    // cut to 2 more. The constructor keeps m_emitTimeframe at 0.01 or above, so this never divides
    // by zero.
    const float due = m_currentTime / m_emitTimeframe * static_cast<float>(m_amount);
    const int count = std::min(m_amount - spawned, TruncToInt32(due - static_cast<float>(spawned)));
    // Spreads the departures over the step, so that those of one frame don't fly as a clump. For 2
    // particles, a step of 0.1 and the clock at 0.35, they set out at 0.35 and 0.30.
    for (int i = 0; i < count; ++i)
        AddParticle(m_currentTime - static_cast<float>(i) / static_cast<float>(count) * dt);
    if (m_progressObject) m_progressObject->m_spawned = static_cast<int>(particles.size());
}

void TweenParticleSystem::Move(size_t index, float dt) {
    Particle& particle = particles[index];
    ParticleData& data = pData[index];
    if (data.hasArrived) return;
    const float time = m_currentTime - data.startDelay;
    if (time >= m_duration) {
        // The flag has each arrival counted once. The entry stays in both vectors, which keeps the
        // indexes valid, and its negative life sets it apart from those in flight, whose life is
        // held at 0 or above.
        data.hasArrived = true;
        particle.life = -1;
        ++m_killed;
        return;
    }
    particle.position = Easing::curveTween(m_tweenStyle, time, m_duration, data.startPos, m_targetPos,
                                           data.controlPoint1, data.controlPoint2);
    // Whatever life the template gives, a particle is there until it arrives.
    particle.life = std::max(particle.life - dt, 0.0f);
    particle.rotation.z += data.rotationPerSecond * dt;
}

bool TweenParticleSystem::Update(float _dt) {
    if (m_isPaused) return false;
    m_currentTime += _dt;
    // Tested before anything moves, so the step with the last arrival still hands its particles to
    // the system and answers false.
    if (m_killed >= m_amount) return true;
    const int killedBefore = m_killed;
    Emit(_dt);
    for (size_t i = 0; i < particles.size(); ++i)
        Move(i, _dt);
    ps->SetParticles(particles);
    // Progress changes only in a step with an arrival, so later steps don't report the end again.
    if (m_killed == killedBefore || !m_progressObject) return false;
    m_progressObject->m_finished = m_killed;
    if (m_progressObject->IsDone()) InvokeFinishedCallbacks();
    return false;
}

void TweenParticleSystem::InvokeFinishedCallbacks() {
    while (!m_finishedCallbacks.empty()) {
        // Each callback leaves the list before it runs, the newest first. One that ends the group
        // or adds another callback therefore finds the list in order, and none is run twice.
        const Finished callback = std::move(m_finishedCallbacks.back());
        m_finishedCallbacks.pop_back();
        Guarded("end of flying particles", [&callback] { callback(); });
    }
}

void TweenParticleSystem::Destroy() {
    if (m_goInstance) m_goInstance->Destroy();
    // Taking the progress object out first makes a nested Destroy, called from a callback, skip
    // this block. Setting the full count lets the counter still collect what was in flight. If
    // Update has run the callbacks already, the list is empty here.
    if (const Ref<ParticleProgress> progress = std::exchange(m_progressObject, nullptr)) {
        progress->m_finished = m_amount;
        InvokeFinishedCallbacks();
    }
    Retire();
}

// --- BMParticleS

namespace Brindlemark {

namespace {

std::unique_ptr<ComponentPool<BMParticleC>> g_flyingParticles;

ComponentPool<BMParticleC>& AllFlyingParticles() {
    // Reached when the pool is used before Initialize or after Shutdown.
    if (!g_flyingParticles) ThrowNone("flying particle system");
    return *g_flyingParticles;
}

}  // namespace

void BMParticleC::RemoveFromSystem(bool) {
    BMParticleS::RemoveUIParticle(this);
}

void BMParticleS::Initialize() {
    g_flyingParticles = std::make_unique<ComponentPool<BMParticleC>>();
}

void BMParticleS::Shutdown() {
    g_flyingParticles.reset();
}

BMParticleC* BMParticleS::AddTweenParticleSystem(Entity* _entity, TweenParticleSystem* _ps) {
    BMParticleC* component = AllFlyingParticles().pool.AddItem();
    component->m_ps = _ps;
    EntityManager::AddComponentToEntity(_entity, component);
    return component;
}

void BMParticleS::RemoveUIParticle(BMParticleC* _c) {
    if (!_c || !_c->p_entity) return;
    // The group is taken out before the component leaves the pool, and the local Ref keeps it
    // alive through Destroy, whose callbacks may run other code.
    const Ref<TweenParticleSystem> group = std::exchange(_c->m_ps, nullptr);
    AllFlyingParticles().Remove(_c);
    if (group) group->Destroy();
}

void BMParticleS::Update() {
    AllFlyingParticles().Pass([](DynamicArray<BMParticleC>& pool) {
        // Counts down, so that removing the current component doesn't make the loop skip one with
        // a lower index.
        for (int i = pool.Count() - 1; i >= 0; --i) {
            BMParticleC* component = pool.At(i);
            // Holds the group during its Update, since a callback in there may remove this very
            // component.
            const Ref<TweenParticleSystem> group = component->m_ps;
            bool hasFinished = false;
            Guarded("flying particles", [&] { hasFinished = group && group->Update(Main::m_gameDeltaTime); });
            if (hasFinished) RemoveUIParticle(component);
        }
    });
}

int BMParticleS::LiveCount() {
    return AllFlyingParticles().pool.Count();
}

}  // namespace Brindlemark
