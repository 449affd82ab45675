/*
 * Lets the first touch drag dynamic bodies. A kinematic mouse body follows the pointer, and a
 * pivot joint ties the grabbed body to it. Grabbing takes two updates: the one in which the touch
 * begins only notes the target, and a later one adds the joint. The end of the touch removes both.
 */
#include "tools/physics/ChipmunkDebugDrag.h"

#include "engine/Input.h"
#include "engine/Pointer.h"
#include "engine/Template.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"

using namespace ChipmunkProWrapper;
using Engine::TouchPhase;

namespace ChipmunkEditor {

namespace {

const Engine::Touch* FirstTouch() {
    const std::vector<Engine::Touch>& touches = Engine::Input::Touches();
    return touches.empty() ? nullptr : &touches.front();
}

}  // namespace

// Finds where the ray meets the plane z = 0; a parallel ray gives nothing. From (0, 0, -10) along
// (0.5, 0, 1) the quotient is -10, so the result is (5, 0, 0).
std::optional<Vector3> ChipmunkDebugDrag::CastRayToPlane(const Engine::Camera::Ray& ray) {
    if (ray.direction.z == 0) return std::nullopt;
    return ray.origin - ray.direction * (ray.origin.z / ray.direction.z);
}

std::optional<Vector2> ChipmunkDebugDrag::GetPosition(Vector2 screenPoint) {
    const Engine::Camera* camera = Engine::Camera::Main();
    const std::optional<Vector3> point =
        camera ? CastRayToPlane(camera->ScreenRay(screenPoint)) : std::nullopt;
    return point ? std::optional(Vector2(*point)) : std::nullopt;
}

void ChipmunkDebugDrag::OnUpdate() {
    if (!mouseBody || !mouseBody->m_body) MakeMouseBody();
    FollowPointer();
    const Engine::Touch* touch = FirstTouch();
    if (touch && touch->phase == TouchPhase::Began) {
        Grab();
    } else if (touch && (touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Canceled)) {
        // Dropping the target too keeps a tap that ends before the next update from leaving a
        // joint behind.
        ChipmunkProS::RemoveConstraint(mouseConstraint);
        mouseConstraint = nullptr;
        m_nextTarget = nullptr;
    } else if (m_nextTarget) {
        NextFrameAddJoint(m_nextTarget);
        m_nextTarget = nullptr;
    }
}

void ChipmunkDebugDrag::MakeMouseBody() {
    mouseBody = Engine::SceneObject::Create("Mouse")->Add<ChipmunkBody>();
    mouseBody->m_bodyType = ChipmunkBody::ChipmunkBodyType::Kinematic;
    mouseBody->CreateTransformC(EntityManager::AddEntity(), false);
    mouseBody->CreateChipmunkBody();
}

void ChipmunkDebugDrag::FollowPointer() {
    const Engine::Touch* touch = FirstTouch();
    // Without a camera or a hit the mouse body is given no new position.
    if (const auto position = GetPosition(touch ? touch->position : Engine::Input::Pointer()))
        mouseBody->SetPosition(*position);
}

void ChipmunkDebugDrag::Grab() {
    ucpShapeFilter all;
    all.ucpShapeFilterAll();
    ucpPointQueryInfo info;
    const ucpShapeId shape = ucpSpacePointQueryNearest(mouseBody->Position(), fingerThickness, all, info);
    ChipmunkBodyC* body = ChipmunkProS::GetBodyByShape(shape);
    // Only the nearest shape counts: if it belongs to a body that isn't dynamic, nothing is
    // grabbed, even with a dynamic one in reach.
    if (body && body->m_isDynamic) m_nextTarget = body;
}

void ChipmunkDebugDrag::NextFrameAddJoint(ChipmunkBodyC* target) {
    // The pivot is made once and used again for later grabs.
    if (!m_pivotTC)
        m_pivotTC = TransformS::AddComponent(mouseBody->m_TC->p_entity, mouseBody->Owner()->Position());
    ChipmunkProS::RemoveConstraint(mouseConstraint);
    mouseConstraint = ChipmunkProS::AddPivotJoint(mouseBody->m_body, target, m_pivotTC);
    // A finite force lets the joint give way when the dragged body is blocked.
    ucpConstraintSetMaxForce(mouseConstraint->constraint, 1000000);
}

void ChipmunkDebugDrag::OnDestroyed() {
    if (mouseBody) mouseBody->Owner()->Destroy();
}

void ChipmunkDebugDrag::AfterCopy(const Engine::CopiedParts&) {
    // These belong to the original; a copy that kept mouseBody would steer it and destroy it with
    // itself.
    mouseBody = nullptr;
    mouseConstraint = nullptr;
    m_pivotTC = nullptr;
    m_nextTarget = nullptr;
}

void ChipmunkDebugDrag::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("fingerThickness", fingerThickness);
}

}  // namespace ChipmunkEditor
