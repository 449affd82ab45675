/*
 * Runs the Chipmunk world and keeps its bodies and their components together. Initialize must come
 * before bodies are made, as they are kept in the registry. A new body takes its place from its
 * transform; from then on Update steps the space, tells the collision handlers and only then
 * brings the transforms after the bodies. The native body holds its component's index and the
 * component holds the native id, so each can be found from the other. Shape entries keep copies of
 * categories and mask, which switching an entity off and on relies on.
 */
#include "physics/ChipmunkProS.h"

#include <cmath>
#include <limits>

#include "base/Guard.h"
#include "base/Prefetch.h"
#include "framework/Entity.h"
#include "framework/Main.h"
#include "framework/TransformS.h"
#include "physics/Registry.h"

using namespace ChipmunkProWrapper;
using namespace Physics;

// --- The world

void ChipmunkProS::Initialize() {
    // The registry also serves as the sign that there is a world: without it, Update and Free do
    // nothing.
    if (!g_registry) {
        g_registry = std::make_unique<Registry>();
        ucpInitialize();
    }
    ucpSpaceSetGravity({0, -400});
    ucpSpaceSetCollisionBias(0.001f);
}

void ChipmunkProS::Free() {
    if (g_registry && All().bodies.Count() == 0 && All().constraints.Count() == 0) Shutdown();
}

void ChipmunkProS::Shutdown() {
    g_registry.reset();
    ucpFree();
}

// --- Body components

void ChipmunkBodyC::Reset() {
    BasicComponent::Reset();
    TC = nullptr;
    // This only forgets the id. The native body is taken out of the world by RemoveBody, which
    // must have run before.
    body = {};
    m_mass = 0;
    m_isDynamic = m_isKinematic = m_isStatic = false;
    m_isDisabled = m_isSleeping = m_isBeingRemoved = false;
    m_hasTurned = true;
    // Lets Update place the transform of a new static body once.
    m_updateStaticVisuals = true;
    Unlink();
}

void ChipmunkBodyC::Unlink() {
    shapes.clear();
    m_collisionHandlers.clear();
    customObject = nullptr;
    customComponent = nullptr;
}

void ChipmunkBodyC::RemoveFromSystem(bool) {
    ChipmunkProS::RemoveBody(this);
}

void ChipmunkBodyC::OnEntityActivity(const ActivitySwitch& how) {
    const bool isOn = !m_isDisabled;
    // A static body that is on stays on, whatever happens to its entity. A switch to the state
    // that the body is already in must stop here too, or the values saved below would be
    // overwritten with those of a disabled body.
    if (!how.physics || how.active == isOn || (isOn && m_isStatic)) return;
    m_isDisabled = !how.active;
    if (m_isDisabled) {
        m_savedGravity = ucpBodyGetGravity(body);
        m_savedMoment = ucpBodyGetMoment(body);
    }
    if (m_isDynamic) ucpBodySetGravity(body, m_isDisabled ? Vector2(0) : m_savedGravity);
    // A disabled body stays in the space. With an infinite moment nothing can turn it, and with no
    // layers its shapes touch nothing.
    ucpBodySetMoment(body, m_isDisabled ? std::numeric_limits<float>::infinity() : m_savedMoment);
    ucpBodyResetForces(body);
    ucpBodySetVel(body, Vector2(0));
    ucpBodySetAngVel(body, 0);
    for (const ChipmunkBodyShape& shape : shapes) {
        if (!shape.shapePtr) continue;
        // Switching on writes back the copies in the entry, so whoever changes the layers of a
        // shape must change these too.
        ucpShapeSetLayers(shape.shapePtr, m_isDisabled ? 0 : shape.categories, m_isDisabled ? 0 : shape.mask);
    }
}

// --- Making bodies

namespace {

void SetKind(ChipmunkBodyC* body, ucpBodyType type) {
    body->m_isDynamic = type == ucpBodyType::DYNAMIC;
    body->m_isKinematic = type == ucpBodyType::KINEMATIC;
    body->m_isStatic = type == ucpBodyType::STATIC;
}

ucpBodyId AddNativeBody(ucpBodyType type, int componentIndex) {
    switch (type) {
        case ucpBodyType::DYNAMIC:
            return ucpAddBody(1, 1, componentIndex);
        case ucpBodyType::KINEMATIC:
            return ucpAddKinematicBody(componentIndex);
        default:
            return ucpAddStaticBody(componentIndex);
    }
}

ChipmunkBodyC* AddBody(ucpBodyType type, TransformC* tc, const std::vector<ucpShape>& shapes,
                       IComponent* customComponent) {
    ChipmunkBodyC* component = All().bodies.AddItem();
    // Has to come before the shapes, because AddShapeToBody gives mass only to a body that is
    // marked as dynamic.
    SetKind(component, type);
    component->TC = tc;
    component->customComponent = customComponent;
    component->body = AddNativeBody(type, component->m_index);
    ucpBodySetPos(component->body, Vector2(tc->transform->Position()));
    const float angle = tc->transform->Euler().z;
    // Brings the angle from 0 to 360 degrees into the range around zero: 350 becomes -10, while
    // 180 stays.
    ucpBodySetAngle(component->body, (angle > 180 ? angle - 360 : angle) * kDegreesToRadians);
    for (const ucpShape& shape : shapes) {
        // The first shape counts from 0, so that the mass and moment that the native body was made
        // with are left out. Shapes with masses 2 and 3 give 0 + 2 and then 2 + 3 = 5.
        const bool isFirst = component->shapes.empty();
        ChipmunkProS::AddShapeToBody(component, shape, isFirst ? 0 : ucpBodyGetMass(component->body),
                                     isFirst ? 0 : ucpBodyGetMoment(component->body));
    }
    EntityManager::AddComponentToEntity(tc->p_entity, component);
    return component;
}

float MomentOf(const ucpShape& shape) {
    switch (shape.shapeType) {
        case ucpShapeType::Circle:
            return ucpMomentForCircle(shape.mass, shape.innerRadius, shape.radius, shape.offset);
        case ucpShapeType::Poly:
            return ucpMomentForPoly(shape.mass, shape.verts, shape.offset, shape.radius);
        default:
            return ucpMomentForSegment(shape.mass, shape.verts[0], shape.verts[1], 0);
    }
}

ucpShapeId AddNativeShape(ucpBodyId body, const ucpShape& shape) {
    switch (shape.shapeType) {
        case ucpShapeType::Circle:
            return ucpCircleShapeNew(body, shape.radius, shape.offset, shape.collisionType);
        case ucpShapeType::Poly:
            return ucpPolyShapeNew(body, shape.verts, ucpTransform(shape.offset.x, shape.offset.y),
                                   shape.radius, shape.collisionType);
        default:
            return ucpSegmentShapeNew(body, shape.verts[0] + shape.offset, shape.verts[1] + shape.offset,
                                      shape.radius, shape.collisionType);
    }
}

}  // namespace

ChipmunkBodyC* ChipmunkProS::AddDynamicBody(TransformC* tc, const std::vector<ucpShape>& shapes,
                                            IComponent* customComponent) {
    return AddBody(ucpBodyType::DYNAMIC, tc, shapes, customComponent);
}

ChipmunkBodyC* ChipmunkProS::AddKinematicBody(TransformC* tc, const std::vector<ucpShape>& shapes,
                                              IComponent* customComponent) {
    return AddBody(ucpBodyType::KINEMATIC, tc, shapes, customComponent);
}

ChipmunkBodyC* ChipmunkProS::AddStaticBody(TransformC* tc, const std::vector<ucpShape>& shapes,
                                           IComponent* customComponent) {
    return AddBody(ucpBodyType::STATIC, tc, shapes, customComponent);
}

ucpShapeId ChipmunkProS::AddShapeToBody(ChipmunkBodyC* cmb, const ucpShape& shape, float currentMass,
                                        float currentMoment) {
    if (cmb->m_isDynamic) {
        cmb->m_mass = currentMass + shape.mass;
        ucpBodySetMass(cmb->body, cmb->m_mass);
        ucpBodySetMoment(cmb->body, currentMoment + MomentOf(shape));
    }
    // A shape without a mask of its own gets its categories as mask: categories 4 then go with
    // mask 4.
    const uint32_t mask = shape.mask.value_or(shape.categories);
    const ucpShapeId id = AddNativeShape(cmb->body, shape);
    // Noted even if the native shape could not be made, so the entries match the shapes that were
    // asked for. Loops over them must skip those with an empty shapePtr.
    cmb->shapes.push_back({id, shape.categories, mask, shape.tag});
    if (!id) return id;
    ucpSpaceAddShape(id);
    ucpShapeSetSensor(id, shape.sensor);
    ucpShapeSetElasticity(id, shape.elasticity);
    ucpShapeSetFriction(id, shape.friction);
    ucpShapeSetFilter(id, {shape.group, shape.categories, mask});
    ucpShapeSetSurfaceVelocity(id, shape.surfaceVelocity);
    return id;
}

// --- Removing bodies

void ChipmunkProS::RemoveBody(ChipmunkBodyC* c) {
    // The handlers called below may ask for the same body's removal again; m_isBeingRemoved ends
    // that here.
    if (!c || !c->body || c->m_isBeingRemoved) return;
    if (All().isHandlingCollisions) {
        All().removeQueue.push_back(c);
        return;
    }
    c->m_isBeingRemoved = true;
    // Drops older events, so that HandleCollisionEvents below tells only of the contacts that this
    // removal ends.
    ucpClearCollisionLists();
    RemoveConstraintsFromBody(c);
    ucpBodyRemoveShapes(c->body);
    // The native shapes are gone, but the entries stay for handlers that read their tags. Without
    // an id, the filter setters pass them over.
    for (ChipmunkBodyShape& shape : c->shapes)
        shape.shapePtr = {};
    HandleCollisionEvents();
    RemoveAllCollisionHandlers(c);
    // Up to here GetBodyByIndex still finds the body, which the handlers need. Emptying the id
    // ends that.
    ucpRemoveBody(std::exchange(c->body, {}));
    EntityManager::RemoveComponentFromEntity(c);
    All().bodies.RemoveItem(c);
}

// --- The step

namespace {

/// Takes over the transform's scale.
void ScaleBody(const ChipmunkBodyC* c, const Engine::SceneObject& object, float present) {
    const float scale = object.WorldScale().z;
    if (scale == present) return;
    ucpBodySetScale(c->body, scale);
    ucpSpaceReindexShapesForBody(c->body);
}

/// Answers whether it turned.
bool PlaceTransform(TransformC* tc, const Engine::SceneObject& object, Vector2 position, float degrees) {
    // The world is flat, so the object keeps its own depth.
    TransformS::SetGlobalPosition(tc, Vector3(position, object.Position().z));
    // All that hangs below turns, too, which takes long. Most bodies only tremble.
    constexpr float kLeastTurn = 0.00001f;
    const Vector3 angles(0, 0, degrees);
    const Quaternion is = object.Rotation(), shall = FromEuler(angles);
    // A turn about z alone has x and y at 0, so a tilt counts as a difference and is straightened.
    // Near angle 0 the limit is about 0.001 degrees. It compares with the transform and not with
    // the last step, so skipped turns add up until they are carried out.
    if (std::abs(is.z - shall.z) + std::abs(is.w - shall.w) + std::abs(is.x) + std::abs(is.y) <= kLeastTurn)
        return false;
    TransformS::SetGlobalRotation(tc, angles);
    return true;
}

void FollowDynamicBody(ChipmunkBodyC* c, const ucpBodyPlace& place) {
    c->m_isSleeping = place.isSleeping;
    c->m_hasTurned = false;
    if (c->m_isSleeping) return;
    TransformC* tc = c->TC;
    const Engine::SceneObject& object = *tc->transform;
    ScaleBody(c, object, place.scale);
    c->m_hasTurned = PlaceTransform(tc, object, place.position, place.angle * kRadiansToDegrees);
}

/// The shorter way from one angle to another, above -180 and up to 180 degrees.
float TurnBetween(float from, float to) {
    // From 350 to 10: -340 plus a full turn is 20. From 10 to 350: 340 is more than a half turn,
    // so it becomes -20.
    const float turn = to - from - std::floor((to - from) / 360) * 360;
    return turn > 180 ? turn - 360 : turn;
}

/// A kinematic body pushes in the next step as if it had moved in this one from where its transform still is.
void FollowPlacedBody(ChipmunkBodyC* c, const ucpBodyPlace& place, float dt) {
    constexpr float kLeastMove = 0.0001f;
    const bool isKinematic = place.type == ucpBodyType::KINEMATIC;
    TransformC* tc = c->TC;
    const Engine::SceneObject& object = *tc->transform;
    const float degrees = place.angle * kRadiansToDegrees;
    const Vector2 move = place.position - Vector2(object.Position());
    const float turn = TurnBetween(object.Euler().z, degrees);
    const bool hasTurned = std::abs(turn) > kLeastMove;
    ScaleBody(c, object, place.scale);
    c->m_hasTurned = false;
    if (isKinematic) {
        const bool hasMoved = std::abs(move.x) > kLeastMove || std::abs(move.y) > kLeastMove;
        // With a time scale of 1, a move of 2 in a dt of 0.02 gives a speed of 100. This comes
        // before the return below, so that a body that has stopped also loses its speed. A dt of 0
        // gives none, instead of a division by zero.
        ucpBodySetVel(c->body, hasMoved && dt > 0 ? move / dt * Main::m_timeScale : Vector2(0));
        ucpBodySetAngVel(c->body, hasTurned && dt > 0 ? turn * kDegreesToRadians / dt : 0);
    }
    if (move == Vector2(0) && !hasTurned) return;
    if (!isKinematic) ucpSpaceReindexShapesForBody(c->body);
    c->m_hasTurned = PlaceTransform(tc, object, place.position, degrees);
}

/// What the next bodies need, a step further each time.
void PrefetchNext(const DynamicArray<ChipmunkBodyC>& bodies, int i) {
    const int count = bodies.Count();
    // Each stage reads what an earlier one fetched: the component nine bodies ahead, its
    // TransformC three rounds later, and the scene object behind that three rounds after.
    if (i + 9 < count) Prefetch(bodies.At(i + 9), sizeof(ChipmunkBodyC));
    if (i + 6 < count) Prefetch(bodies.At(i + 6)->TC.Get(), sizeof(TransformC));
    if (i + 3 >= count) return;
    if (const TransformC* tc = bodies.At(i + 3)->TC)
        Prefetch(tc->transform.Get(), sizeof(Engine::SceneObject) / 2);
}

}  // namespace

void ChipmunkProS::Update(float dt) {
    if (!g_registry) return;
    ucpClearCollisionLists();
    ucpSpaceStep(dt);
    HandleCollisionEvents();

    const DynamicArray<ChipmunkBodyC>& bodies = All().bodies;
    for (int i = 0; i < bodies.Count(); ++i) {
        PrefetchNext(bodies, i);
        ChipmunkBodyC* c = bodies.At(i);
        if (!c->m_active) continue;
        Guarded("transform of a body", [&] {
            const ucpBodyPlace place = ucpBodyGetPlace(c->body);
            if (place.type == ucpBodyType::DYNAMIC) return FollowDynamicBody(c, place);
            // A static body is followed once and then left alone until its flag is set again.
            // Dynamic bodies return above and keep the flag, so one that is later made static
            // still gets its transform placed.
            if (place.type == ucpBodyType::KINEMATIC || c->m_updateStaticVisuals)
                FollowPlacedBody(c, place, dt);
            c->m_updateStaticVisuals = false;
        });
    }
}

// --- Settings of bodies

void ChipmunkProS::SetBodyType(ChipmunkBodyC* cmb, ucpBodyType bodyType) {
    // Otherwise its last speed would stay with it as a kinematic body. Going back to dynamic
    // doesn't restore the gravity; the caller has to set it.
    if (cmb->m_isDynamic && bodyType != ucpBodyType::DYNAMIC) {
        ucpBodySetVel(cmb->body, Vector2(0));
        ucpBodySetAngVel(cmb->body, 0);
        ucpBodySetGravity(cmb->body, Vector2(0));
        ucpBodyResetForces(cmb->body);
    }
    ucpBodySetType(cmb->body, bodyType);
    SetKind(cmb, bodyType);
}

void ChipmunkProS::SetBodyShapeGroup(ChipmunkBodyC* body, uint32_t group) {
    for (const ChipmunkBodyShape& shape : body->shapes) {
        if (!shape.shapePtr) continue;
        ucpShapeFilter filter = ucpShapeGetFilter(shape.shapePtr);
        // The group has no copy in the entry, since OnEntityActivity changes only categories and
        // mask.
        filter.group = group;
        ucpShapeSetFilter(shape.shapePtr, filter);
    }
}

void ChipmunkProS::SetBodyShapeCategories(ChipmunkBodyC* body, uint32_t categories) {
    for (ChipmunkBodyShape& shape : body->shapes) {
        if (!shape.shapePtr) continue;
        ucpShapeSetLayers(shape.shapePtr, categories, ucpShapeGetFilter(shape.shapePtr).mask);
        shape.categories = categories;
    }
}

void ChipmunkProS::SetBodyShapeMask(ChipmunkBodyC* body, uint32_t mask) {
    for (ChipmunkBodyShape& shape : body->shapes) {
        if (!shape.shapePtr) continue;
        ucpShapeSetLayers(shape.shapePtr, ucpShapeGetFilter(shape.shapePtr).categories, mask);
        shape.mask = mask;
    }
}

void ChipmunkProS::SetBodyShapeFilter(ChipmunkBodyC* body, uint32_t mask, uint32_t categories) {
    for (ChipmunkBodyShape& shape : body->shapes)
        SetShapeFilter(shape, mask, categories);
}

void ChipmunkProS::SetShapeFilter(ChipmunkBodyShape& shape, uint32_t mask, uint32_t categories) {
    if (!shape.shapePtr) return;
    // The native call takes categories first, this method the mask. Both have the same type, so
    // the compiler won't notice a swap.
    ucpShapeSetLayers(shape.shapePtr, categories, mask);
    shape.categories = categories;
    shape.mask = mask;
}

void ChipmunkProS::SetBodyGravity(ChipmunkBodyC* body, Vector2 gravity) {
    ucpBodySetGravity(body->body, gravity);
}

void ChipmunkProS::SetBodyLinearDamp(ChipmunkBodyC* body, Vector2 linearDamp) {
    // Chipmunk counts damping by the second, so the share for one tick is raised to the number of
    // ticks: 0.9 at 60 ticks a second leaves about 0.0018. A value of 1 stays 1 and slows nothing.
    ucpBodySetLinearDamp(body->body, glm::pow(linearDamp, Vector2(Main::m_logicFPS)));
}

void ChipmunkProS::SetBodyAngularDamp(ChipmunkBodyC* body, float angularDamp) {
    ucpBodySetAngularDamp(body->body, std::pow(angularDamp, static_cast<float>(Main::m_logicFPS)));
}

// --- Looking bodies up

ChipmunkBodyC* ChipmunkProS::GetBodyByIndex(int componentIndex) {
    if (componentIndex < 0 || componentIndex >= All().bodies.Length()) return nullptr;
    ChipmunkBodyC* body = All().bodies.InSlot(componentIndex);
    // The slot of a removed body has no native id any more, so an index from an old event gives
    // null.
    return body->body ? body : nullptr;
}

ChipmunkBodyC* ChipmunkProS::GetBodyByShape(ucpShapeId shape) {
    return shape ? GetBodyByIndex(ucpGetBodyComponentIndexByShape(shape)) : nullptr;
}

ChipmunkBodyShape* ChipmunkProS::GetBodyShapeByTag(ChipmunkBodyC* c, std::string_view tag) {
    for (ChipmunkBodyShape& shape : c->shapes) {
        // An empty tag finds nothing, even if a shape has no tag. Of several with the same tag,
        // the first added wins. The pointer leads into the vector, so adding a shape can make it
        // invalid.
        if (!tag.empty() && shape.tag == tag) return &shape;
    }
    return nullptr;
}

bool ChipmunkProS::IsCrushing(const ChipmunkBodyC* c, float forceTolerance, float crushTolerance) {
    const float all = ucpBodyGetForceMagnitudeSum(c->body);
    // Forces of 100 and 60 from opposite sides add up to 160 but leave only 40, so 1 - 40 / 160 =
    // 0.75 cancels out. Forces from one side give 0. With a forceTolerance of 0 or more, the first
    // test also keeps the division from a sum of zero.
    return all > forceTolerance && 1 - ucpvlength(ucpBodyGetForceVectorSum(c->body)) / all > crushTolerance;
}
