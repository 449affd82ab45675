#pragma once

#include "base/Delegate.h"
#include "framework/Component.h"
#include "physics/Shapes.h"

class TransformC;
namespace Engine {
class SceneObject;
}

/// Hears of two shapes that touch or part. A body's own handler finds its body as A; the types stay in the
/// order in which they were reported.
using CollisionDelegate = Delegate<void(const ucpCollisionPair&, ucpCollisionPhase)>;

using CollisionPhases = std::initializer_list<ucpCollisionPhase>;

/// Whom to tell when shapes of two types meet.
struct CollisionRegistration {
    int typeA, typeB;
    ucpCollisionPhase phase;
    CollisionDelegate handler;
};

/// An entity's body. Once it is made the body leads, and the transform follows it.
class ChipmunkBodyC final : public BasicComponent {
  public:
    TYPE_NAME(ChipmunkBodyC)
    ChipmunkBodyC() : BasicComponent(ComponentType::ChipmunkBody) {}

    Handle<TransformC> TC;
    ucpBodyId body;
    /// In the order in which they were added.
    std::vector<ChipmunkBodyShape> shapes;
    /// Of all shapes of a dynamic body.
    float m_mass = 0;
    bool m_isDynamic = false, m_isKinematic = false, m_isStatic = false;
    /// Its entity was switched off with its physics.
    bool m_isDisabled = false;
    bool m_isSleeping = false;
    /// In the last step, and its transform with it.
    bool m_hasTurned = true;

    /// What the body belongs to (a unit, a projectile, a part of the level): its creator sets it, and those
    /// who touch or find the body read it.
    Ref<Object> customObject;
    Handle<IComponent> customComponent;

    /// Changed by ChipmunkProS only.
    std::vector<CollisionRegistration> m_collisionHandlers;

    void Reset() override;
    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityActivity(const ActivitySwitch& how) override;

  private:
    friend class ChipmunkProS;
    void Unlink() override;

    bool m_updateStaticVisuals = true;
    bool m_isBeingRemoved = false;

    // What it goes back to when it is switched on.
    Vector2 m_savedGravity{0};
    float m_savedMoment = 1;
};

/// Ties two bodies together.
class ChipmunkConstraintC final : public BasicComponent {
  public:
    TYPE_NAME(ChipmunkConstraintC)
    ChipmunkConstraintC() : BasicComponent(ComponentType::ChipmunkConstraint) {}

    ucpConstraintId constraint;
    Handle<ChipmunkBodyC> bodyA, bodyB;

    void RemoveFromSystem(bool removeSharedMaterials) override;
    void OnEntityActivity(const ActivitySwitch& how) override;
};

/// The world of rigid bodies. Its settings, and all that goes on while it runs (pushes, speeds, places,
/// queries), are in ChipmunkProWrapper, by the ids that the components hold.
class ChipmunkProS {
  public:
    /// Makes the world. One that is there already goes on with all that is in it, and only gets its first
    /// settings back.
    static void Initialize();
    /// Frees the world if it is empty; else nothing happens.
    static void Free();
    /// Frees the world with all that is in it.
    static void Shutdown();

    /// Moves the world on by seconds of game time, tells the handlers what touched, and brings the transforms
    /// after the bodies.
    static void Update(float dt);

    // --- Bodies begin at their transform's place in the world, turned as it is about z.

    static ChipmunkBodyC* AddDynamicBody(TransformC* tc, const std::vector<ucpShape>& shapes = {},
                                         IComponent* customComponent = nullptr);
    /// Moved with ucpBodySetPos and ucpBodySetAngle; what it touches there is pushed.
    static ChipmunkBodyC* AddKinematicBody(TransformC* tc, const std::vector<ucpShape>& shapes = {},
                                           IComponent* customComponent = nullptr);
    static ChipmunkBodyC* AddStaticBody(TransformC* tc, const std::vector<ucpShape>& shapes = {},
                                        IComponent* customComponent = nullptr);
    /// Gives a dynamic body the shape's mass and moment on top of the current ones.
    static ucpShapeId AddShapeToBody(ChipmunkBodyC* cmb, const ucpShape& shape, float currentMass,
                                     float currentMoment);
    /// Its handlers hear of the contacts that end by this, and can still read the body. While contacts are
    /// being handled, the body stays as it is until all handlers have been called.
    static void RemoveBody(ChipmunkBodyC* c);

    /// A body that stops being dynamic stands still, and has no gravity from then on.
    static void SetBodyType(ChipmunkBodyC* cmb, ucpBodyType bodyType);
    static void SetBodyShapeGroup(ChipmunkBodyC* body, uint32_t group);
    static void SetBodyShapeCategories(ChipmunkBodyC* body, uint32_t categories);
    static void SetBodyShapeMask(ChipmunkBodyC* body, uint32_t mask);
    static void SetBodyShapeFilter(ChipmunkBodyC* body, uint32_t mask, uint32_t categories);
    static void SetShapeFilter(ChipmunkBodyShape& shape, uint32_t mask, uint32_t categories);
    static void SetBodyGravity(ChipmunkBodyC* body, Vector2 gravity);
    /// Dampings are the share of the speed that is left after a tick.
    static void SetBodyLinearDamp(ChipmunkBodyC* body, Vector2 linearDamp);
    static void SetBodyAngularDamp(ChipmunkBodyC* body, float angularDamp);

    /// The body that a collision pair names; none when it has been removed.
    static ChipmunkBodyC* GetBodyByIndex(int componentIndex);
    static ChipmunkBodyC* GetBodyByShape(ucpShapeId shape);
    static ChipmunkBodyShape* GetBodyShapeByTag(ChipmunkBodyC* c, std::string_view tag);
    /// Whether strong forces press on the body from several sides. From 0 to 1, `crushTolerance` is the share
    /// of them that may cancel out.
    static bool IsCrushing(const ChipmunkBodyC* c, float forceTolerance, float crushTolerance);

    // --- Polygons around what the mesh of an object looks like from the front, or from the side for
    // zyOrientation. A mesh that has no width there gives none.

    static std::vector<Vector2> GenerateCollisionVertexArrayFromGameObject(const Engine::SceneObject* object,
                                                                           bool zyOrientation, bool flipX);
    /// At the object's place under its parent, tagged with its name.
    static std::optional<ucpPolyShape> GeneratePolyShapeFromGameObject(const Engine::SceneObject* object,
                                                                       ucpShapeSettings settings,
                                                                       bool zyOrientation, bool flipX);
    /// One for each mesh on the object and below it. They share the mass by their areas.
    static std::vector<ucpShape> GeneratePolyShapesFromChildren(const Engine::SceneObject* parent,
                                                                const ucpShapeSettings& settings,
                                                                bool zyOrientation, bool flipX);

    // --- Handlers. Type A is that of the body's own shapes. A body has one handler for each phase and other
    // type: a new one takes the place of the old.

    static void AddCollisionHandler(ChipmunkBodyC* c, const CollisionDelegate& handler, int typeA, int typeB,
                                    CollisionPhases phases);
    static void RemoveCollisionHandler(ChipmunkBodyC* c, const CollisionDelegate& handler);
    static void RemoveAllCollisionHandlers(ChipmunkBodyC* c);
    /// Hears of all contacts of the two types. One that is registered for B and A hears of them too.
    static void AddGlobalCollisionHandler(const CollisionDelegate& handler, int typeA, int typeB,
                                          CollisionPhases phases);
    static void RemoveGlobalCollisionHandler(int typeA, int typeB, CollisionPhases phases);
    /// Over all phases.
    static int GetTotalCollisionDelegateCount();
    /// Tells the handlers what is waiting. Update and RemoveBody do this themselves; it is for who removes
    /// single shapes.
    static void HandleCollisionEvents();

    // --- Joints and springs come in two forms. One takes points on the bodies, and the entity that the
    // component is attached to. The other takes transforms that stand where the points are in the world: it
    // hangs them under the bodies and attaches the component to the anchor's entity, or to that of the first
    // anchor. A joint that needs no point takes an anchor only as its place, and leaves one that hangs
    // somewhere there.

    static ChipmunkConstraintC* AddDampedRotarySpring(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                      float restAngle, float stiffness, float damping);
    static ChipmunkConstraintC* AddDampedRotarySpring(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                      float restAngle, float stiffness, float damping);
    static ChipmunkConstraintC* AddDampedSpring(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                Vector2 anchor1, Vector2 anchor2, float restLength,
                                                float stiffness, float damping);
    static ChipmunkConstraintC* AddDampedSpring(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                                TransformC* anchor2, float restLength, float stiffness,
                                                float damping);
    static ChipmunkConstraintC* AddGearJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b, float phase,
                                             float ratio);
    static ChipmunkConstraintC* AddGearJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                             float phase, float ratio);
    /// The groove is on the first body, the anchor on the second.
    static ChipmunkConstraintC* AddGrooveJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                               Vector2 grooveStart, Vector2 grooveEnd, Vector2 anchor);
    static ChipmunkConstraintC* AddGrooveJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* grooveStart,
                                               TransformC* grooveEnd, TransformC* anchor);
    static ChipmunkConstraintC* AddPinJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                            Vector2 anchor1, Vector2 anchor2);
    static ChipmunkConstraintC* AddPinJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                            TransformC* anchor2);
    /// The pivot is a point of the world.
    static ChipmunkConstraintC* AddPivotJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                              Vector2 pivot);
    static ChipmunkConstraintC* AddPivotJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor);
    static ChipmunkConstraintC* AddPivotJoint2(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                               Vector2 anchor1, Vector2 anchor2);
    static ChipmunkConstraintC* AddPivotJoint2(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                               TransformC* anchor2);
    static ChipmunkConstraintC* AddRatchetJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                float phase, float ratchet);
    static ChipmunkConstraintC* AddRotaryLimitJointSimple(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                          float min, float max);
    static ChipmunkConstraintC* AddRotaryLimitJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                                    float min, float max);
    static ChipmunkConstraintC* AddSimpleMotorSimple(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                                     float rate, float maxForce);
    static ChipmunkConstraintC* AddSimpleMotor(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor,
                                               float rate, float maxForce);
    static ChipmunkConstraintC* AddSlideJoint(Entity* entity, ChipmunkBodyC* a, ChipmunkBodyC* b,
                                              Vector2 anchor1, Vector2 anchor2, float min, float max);
    static ChipmunkConstraintC* AddSlideJoint(ChipmunkBodyC* a, ChipmunkBodyC* b, TransformC* anchor1,
                                              TransformC* anchor2, float min, float max);
    static void RemoveConstraint(ChipmunkConstraintC* c);
    static void RemoveConstraintsFromBody(ChipmunkBodyC* c);
};
