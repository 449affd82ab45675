#pragma once

#include <string>
#include <vector>

#include "base/Delegate.h"
#include "engine/Particles.h"
#include "framework/Component.h"
#include "framework/Easing.h"

namespace Engine {
class Camera;
class ObjectTemplate;
}  // namespace Engine

/// Something on its way to a counter, which asks each frame how much of it has arrived.
class IResourceProgress : public Object {
  public:
    virtual bool IsDone() const = 0;
    /// What has arrived since the last call.
    virtual int ChangeSinceLastQuery() = 0;
    /// What hasn't been told yet, also what is still on its way.
    virtual int Remaining() const = 0;
};

/// Counts the particles that arrive, or the share of an amount that they stand for.
class ParticleProgress final : public IResourceProgress {
  public:
    TYPE_NAME(ParticleProgress)
    ParticleProgress(int totalParticles, std::string tag)
        : m_totalParticles(totalParticles), m_actualResources(totalParticles), m_tag(std::move(tag)) {}
    ParticleProgress(int totalParticles, std::string tag, int actualResources)
        : m_totalParticles(totalParticles),
          m_actualResources(actualResources),
          m_tag(std::move(tag)),
          m_isParticleAmountRelative(true) {}

    bool IsDone() const override { return m_finished == m_totalParticles; }
    /// Over a whole flight the changes add up to exactly the amount.
    int ChangeSinceLastQuery() override;
    int Remaining() const override { return m_actualResources - totalCalculator; }
    float GetRelativeAmount() const { return GetProgress() * static_cast<float>(m_actualResources); }
    bool AllSpawned() const { return m_spawned == m_totalParticles; }
    float GetSpawnedProgress() const { return ShareOf(m_spawned); }
    float GetProgress() const { return ShareOf(m_finished); }

    const int m_totalParticles;
    /// What the particles stand for.
    const int m_actualResources;
    int m_finished = 0, m_spawned = 0;
    const std::string m_tag;

  private:
    float ShareOf(int particles) const {
        return static_cast<float>(particles) / static_cast<float>(m_totalParticles);
    }

    const bool m_isParticleAmountRelative = false;
    int totalCalculator = 0;  // what was told already
};

/// Particles that fly along curves to one point, such as resources that go to their counter. They all set out
/// within a time and need the same time each. It moves by Update, which BMParticleS calls for it.
class TweenParticleSystem final : public Object {
  public:
    TYPE_NAME(TweenParticleSystem)
    using Finished = Delegate<void()>;

    /// The template's own particle system gives the particles their looks; without one, nothing is seen.
    /// Their size is a share of the view. They set out from an area around the start.
    TweenParticleSystem(Vector3 _startPos, Vector3 _targetPos, int _amount, float _duration,
                        float _emitTimeframe, const Engine::ObjectTemplate* _template, float _particleSize,
                        float _spawnAreaWidth, float _spawnAreaHeight, TweenStyle _tweenStyle,
                        const Engine::Camera* _camera);

    /// To another target, also those on their way; goes on after a pause.
    void SendParticles(Vector3 _targetPos);
    void Pause() { m_isPaused = true; }
    /// Called when the last particle arrives or the group ends before; only when there is a progress object.
    void AddFinishedCallback(Finished _callback);

    /// Turns each particle by chance when it sets out.
    void SetRandomSpawnRotation() { m_randomSpawnRotation = true; }
    /// Lets each particle spin, in degrees for each second.
    void SetRandomRotation(float _maxRotationPerSecond);

    /// Made by the first call; _realValue is the amount that the particles stand for, or -1.
    ParticleProgress* GetProgressObject(std::string _tag, int _realValue = -1);

    /// Answers true in the step after the last arrival.
    bool Update(float _dt);
    /// What flies counts as arrived.
    void Destroy();

    /// How far around the start particles set out, as a share of the area, and how much their ways differ.
    float m_randomLocationDistance = 0.25f;
    /// How far the ways bend to the side.
    float m_offsetStrength = 800;
    /// In degrees.
    Vector2 m_randomSpawnRotationRange{0, 360};

  private:
    struct ParticleData {
        Vector3 startPos, controlPoint1, controlPoint2;
        float rotationPerSecond;
        float startDelay;  // when it set out, on the group's clock
        bool hasArrived = false;
    };

    void Emit(float dt);
    void AddParticle(float startDelay);
    ParticleData GetNewParticleData(float startDelay) const;
    void Move(size_t index, float dt);
    void InvokeFinishedCallbacks();
    void Unlink() override { m_finishedCallbacks.clear(); }

    Vector3 m_startPos, m_targetPos;
    const int m_amount;
    const float m_duration, m_emitTimeframe;
    const Vector2 m_spawnArea;
    const TweenStyle m_tweenStyle;
    float m_currentTime = 0;
    bool m_isPaused = false;
    bool m_randomSpawnRotation = false, m_randomRotation = false;
    float m_maxRotationPerSecond = 180;

    Handle<Engine::SceneObject> m_goInstance;
    Handle<Engine::ParticleSystem> ps;
    Engine::Particle particleTemplate;
    std::vector<Engine::Particle> particles;  // those that have set out
    std::vector<ParticleData> pData;          // of the same particles
    int m_killed = 0;

    Ref<ParticleProgress> m_progressObject;
    std::vector<Finished> m_finishedCallbacks;
};

namespace Brindlemark {

/// Keeps a group of particles on an entity; they go together.
class BMParticleC final : public BasicComponent {
  public:
    TYPE_NAME(BMParticleC)
    BMParticleC() : BasicComponent(ComponentType::CustomParticle) {}
    Ref<TweenParticleSystem> m_ps;

    void RemoveFromSystem(bool removeSharedMaterials) override;

  private:
    void Unlink() override { m_ps = nullptr; }
};

class BMParticleS {
  public:
    static void Initialize();
    static void Shutdown();

    static BMParticleC* AddTweenParticleSystem(Entity* _entity, TweenParticleSystem* _ps);
    /// Ends the group.
    static void RemoveUIParticle(BMParticleC* _c);

    /// Once per frame, after the states. Removes the groups that have finished.
    static void Update();

    static int LiveCount();
};

}  // namespace Brindlemark
