#pragma once

#include <span>
#include <vector>

#include "base/Factory.h"
#include "engine/Curve.h"
#include "engine/Renderer.h"

// Small things that objects of templates do by themselves, in game time.

/// Lets the line on its object fade from its start to its end.
class LineTrail final : public Engine::Component {
  public:
    COMPONENT(LineTrail)
    /// In the world.
    void SetPoints(Vector3 _start, Vector3 _end);

    int m_maxSegments = 10;
    /// Seconds until the next segment goes.
    float m_segmentFadeTime = 0.05f;

  private:
    void OnCreated() override;
    void OnUpdate() override;
    void ReadFields(const Engine::TemplateFields& fields) override;

    bool m_fade = false;
    float m_timer = 0;
};

/// Moves the picture along the line on its object, and along all lines with the same material.
class ChainProjectileAnimation final : public Engine::Component {
  public:
    COMPONENT(ChainProjectileAnimation)

  private:
    void OnUpdate() override;
    void ReadFields(const Engine::TemplateFields& fields) override;

    Vector2 material1UVspeed{0};        // for each step
    float material1AnimationTimer = 0;  // seconds from step to step
    float m_currentTime1 = 0;
};

/// Something about its object follows a curve.
class CurveFollower : public Engine::Component {
  protected:
    virtual void Apply(float value) = 0;

  private:
    void OnStart() override;
    void OnUpdate() override;
    void ReadFields(const Engine::TemplateFields& fields) override;

    Engine::Curve curve;
    float startTime = 0, time = 0;
};

/// The opacity of its object's sprite does.
class SimpleAlphaChanger final : public CurveFollower {
  public:
    COMPONENT(SimpleAlphaChanger)

  private:
    void Apply(float alpha) override;
};

/// Its object's size does.
class SimpleTransformScaler final : public CurveFollower {
  public:
    COMPONENT(SimpleTransformScaler)

  private:
    void Apply(float scale) override { Owner()->SetLocalScale(Vector3(scale)); }
};

/// Has its object drawn with one material, whatever else gave it another since.
class LateMaterialChanger final : public Engine::Component {
  public:
    COMPONENT(LateMaterialChanger)
    Ref<Engine::Material> m_currentSharedMaterial;
    /// Goes into the material, when there is one.
    Ref<Engine::Texture> _mainTex;

  private:
    void OnWillDraw(Engine::Camera& camera) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};

/// Gives the particles on its object another chance each time.
class ParticleRandomSeed final : public Engine::Component {
  public:
    COMPONENT(ParticleRandomSeed)

  private:
    void OnStart() override;
};

/// Turns its object about its forward axis by another angle in each frame.
class DynamicAnimation final : public Engine::Component {
  public:
    COMPONENT(DynamicAnimation)

  private:
    void OnUpdate() override;
};

/// The framework's classes of components that object templates may name, for Engine::AddComponentClasses.
std::span<const Maker<Engine::Component>> FrameworkComponents();
