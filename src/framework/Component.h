#pragma once

#include "framework/Pool.h"

class Entity;

/// Which system a component belongs to.
enum class ComponentType {
    CameraTarget = 0,
    ChipmunkBody = 1,
    ChipmunkConstraint = 2,
    Event = 3,
    Prefab = 4,
    Sound = 5,
    Sprite = 6,
    TextMesh = 7,
    Timer = 8,
    TouchArea = 9,
    Transform = 10,
    Tween = 11,
    Projector = 12,
    Http = 13,
    ScriptHook = 14,
    None = 15,
    Unit = 30,
    CustomParticle = 31,
};

/// How a whole entity is switched on or off.
struct ActivitySwitch {
    bool active = true;
    bool visibility = false;        ///< also hide or show what it draws
    bool physics = false;           ///< also take its bodies out of the simulation
    bool prefabs = false;           ///< also pause particles and animations
    bool tcChildren = false;        ///< also switch the entities of its transform's children
    bool affectTouchAreas = false;  ///< also switch its touch areas
    bool setWasActive = false;      ///< force every component and make this its own state
};

/// The base of what is attached to entities. Each kind is owned by a static system, which takes its
/// components from a pool, attaches them, steps them every frame and takes them back; keep them by Handle.
class BasicComponent : public IPoolable {
  public:
    explicit BasicComponent(ComponentType componentType) : m_componentType(componentType) {}

    /// Takes part in its system's work. Follows the entity's activity.
    bool m_active = false;
    /// The component's own state, which switches of the whole entity respect.
    bool m_wasActive = false;
    /// By which its creator finds it again on the entity.
    int m_identifier = -1;
    Handle<Entity> p_entity;
    const ComponentType m_componentType;

    /// Subclasses call this first.
    void Reset() override {
        m_active = m_wasActive = false;
        m_identifier = -1;
        p_entity = nullptr;
    }

    /// Has the owning system detach the component and take it back. The default hands it to the current game,
    /// which knows the game's own kinds.
    virtual void RemoveFromSystem(bool removeSharedMaterials);

    /// The entity is shown or hidden; what was hidden on its own stays so.
    virtual void OnEntityVisibility(bool visible) {}

    /// The entity is switched; m_active has changed already.
    virtual void OnEntityActivity(const ActivitySwitch& how) {}
};

using IComponent = BasicComponent;
