#pragma once

#include "engine/Mesh.h"
#include "tools/physics/ChipmunkBuilders.h"

// What only the scene "physics" needs.

/// Shows the shapes of all bodies, and the joints between them.
class ChipmunkOutlines final : public Engine::Component {
  public:
    COMPONENT(ChipmunkOutlines)

  private:
    void OnStart() override;
    void OnLateUpdate() override;
};

/// Hangs the first link of a chain on the body of this object.
class ChainHook final : public Engine::Component {
  public:
    COMPONENT(ChainHook)

  private:
    void OnCreated() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    Handle<ChipmunkChainCreator> m_chain;
};

/// A car on soft wheels that the arrow keys drive.
class SoftWheelCar final : public Engine::Component {
  public:
    COMPONENT(SoftWheelCar)

  private:
    void OnCreated() override;
    void OnUpdate() override;
    void ReadFields(const Engine::TemplateFields& fields) override;
    std::vector<Handle<ChipmunkSoftWheelCreator>> m_wheels;
};
