#pragma once

#include "engine/Template.h"
#include "tools/physics/ChipmunkConstraints.h"

/// Lays copies of a link between two points, each hanging on the one before. It works while no game runs, and
/// before the scene's bodies are built.
class ChipmunkChainCreator final : public Engine::Component {
  public:
    COMPONENT(ChipmunkChainCreator)

    Ref<Engine::ObjectTemplate> m_gameObject;
    /// From this object's place.
    Vector3 m_startPoint{-50, 0, 0}, m_endPoint{50, 0, 0};
    /// The chain has one more.
    int m_numberOfLinks = 2;
    std::vector<Handle<Engine::SceneObject>> m_chain;

    bool ShouldCreateNew() const;
    void CreateChain();

  private:
    void OnCreated() override;
    void OnUpdate() override;
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;

    /// What the chain was built from.
    Ref<Engine::ObjectTemplate> m_linkGameObject;
};

/// Builds a wheel of pieces around a hub. Each can give way along its spoke. The pieces are laid around the
/// world's origin, wherever the hub is.
class ChipmunkSoftWheelCreator final : public Engine::Component {
  public:
    COMPONENT(ChipmunkSoftWheelCreator)

    Ref<Engine::ObjectTemplate> edgeGo;
    float distance = 50;
    int number = 0;
    float stiffness = 3000, damping = 40;
    Handle<ChipmunkEditor::ChipmunkBody> firstEdge, lastEdge;

    void Build();

  private:
    void ReadFields(const Engine::TemplateFields& fields) override;
};

class ChipmunkController : public Engine::Component {};

/// Drives motors forwards and backwards.
class ChipmunkMotorController final : public ChipmunkController {
  public:
    COMPONENT(ChipmunkMotorController)

    std::vector<Handle<ChipmunkEditor::ChipmunkSimpleMotor>> m_motors;
    /// Degrees per second.
    float m_forwardMaxRate = 500, m_backwardMaxRate = -200;
    float m_maxForce = 5555555;

    /// Both commands at once hold the motors still; without any they turn on, with little force.
    void SimpleUpdateMotors(bool forward, bool backward) const;
    void SimpleUpdateMotor(bool forward, bool backward, ChipmunkEditor::ChipmunkSimpleMotor* motor) const;

  private:
    void AfterCopy(const Engine::CopiedParts& parts) override;
    void ReadFields(const Engine::TemplateFields& fields) override;
};
