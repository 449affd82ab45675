#include "tools/physics/ChipmunkBody.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "tools/physics/ChipmunkConstraints.h"
#include "tools/physics/ChipmunkShapes.h"

using namespace ChipmunkProWrapper;

namespace ChipmunkEditor {

Matrix4 ChipmunkBase::BodyRelativeMatrix(const Engine::SceneObject* body) const {
    const Matrix4& toWorld = Owner()->ToWorld();
    if (!body) return toWorld;
    return glm::scale(Matrix4(1), body->LocalScale()) * glm::inverse(body->ToWorld()) * toWorld;
}

// --- Building

void ChipmunkBody::Build(const std::vector<ChipmunkBody*>& bodies,
                         const std::function<Entity*()>& entityOfNext, bool creatingWithScene) {
    for (ChipmunkBody* body : bodies)
        body->CreateTransformC(entityOfNext(), creatingWithScene);
    for (ChipmunkBody* body : bodies)
        body->CreateChipmunkBody();
    for (ChipmunkBody* body : bodies)
        body->AddShapesToBody();
    for (ChipmunkBody* body : bodies)
        body->CreateConstraints();
}

void ChipmunkBody::CreateChipmunkComponents(Entity* entity) {
    const std::vector<ChipmunkBody*> bodies = Owner()->FindAll<ChipmunkBody>(false);
    m_prefabBodies.assign(bodies.begin(), bodies.end());
    Build(bodies, [entity] { return entity; }, false);
}

TransformC* ChipmunkBody::CreateTransformC(Entity* entity, bool creatingWithScene) {
    const bool isDetached = Owner()->Parent() != nullptr;
    if (isDetached) Owner()->SetParent(nullptr);
    m_TC = TransformS::AddComponent(entity);
    TransformS::SetTransform(m_TC, Owner()->Position(), Owner()->LocalEuler());
    if (creatingWithScene || isDetached)
        m_prefab = PrefabS::AddInstantiatedComponent(m_TC, Owner(), Vector3(0), "");
    return m_TC;
}

ChipmunkBodyC* ChipmunkBody::CreateChipmunkBody() {
    switch (m_bodyType) {
        case ChipmunkBodyType::Dynamic:
            m_body = ChipmunkProS::AddDynamicBody(m_TC);
            break;
        case ChipmunkBodyType::Kinematic:
            m_body = ChipmunkProS::AddKinematicBody(m_TC);
            break;
        case ChipmunkBodyType::Static:
            m_body = ChipmunkProS::AddStaticBody(m_TC);
            break;
    }
    return m_body;
}

void ChipmunkBody::AddShapesToBody() {
    m_bodyShapes.clear();
    for (ChipmunkShape* shape : Owner()->FindAll<ChipmunkShape>(false)) {
        const ucpBodyId body = m_body->body;
        shape->m_body = m_body;
        shape->m_shape = ChipmunkProS::AddShapeToBody(m_body, shape->CreateShape(Owner()),
                                                      ucpBodyGetMass(body), ucpBodyGetMoment(body));
        m_bodyShapes.emplace_back(shape);
    }
}

void ChipmunkBody::CreateConstraints() {
    m_bodyConstraints.clear();
    for (ChipmunkConstraint* joint : Owner()->FindAll<ChipmunkConstraint>(false)) {
        joint->m_bodyA = this;
        joint->CreateChipmunkConstraint();
        m_bodyConstraints.emplace_back(joint);
    }
}

// --- Living

Vector2 ChipmunkBody::Position() const {
    return m_body ? ucpBodyGetPos(m_body->body) : Vector2(0);
}

void ChipmunkBody::SetPosition(Vector2 value) {
    if (m_prefab) {
        TransformS::SetGlobalPosition(m_TC, Vector3(value, 0));  // the object hangs there
    } else {
        Owner()->SetPosition(Vector3(value, 0));
    }
    if (!m_body) return;
    const ucpBodyId body = m_body->body;
    const float seconds = Engine::Time::Delta();
    if (m_body->m_isKinematic)
        ucpBodySetVel(body, seconds > 0 ? (value - ucpBodyGetPos(body)) / seconds : Vector2(0));
    ucpBodySetPos(body, value);
    ucpSpaceReindexShapesForBody(body);
}

void ChipmunkBody::DestroyAllChipmunkConstraints() {
    while (!m_bodyConstraints.empty()) {
        if (ChipmunkConstraint* joint = m_bodyConstraints.back()) joint->Destroy();
        m_bodyConstraints.pop_back();
    }
}

void ChipmunkBody::OnDestroyed() {
    DestroyAllChipmunkConstraints();
    ChipmunkProS::RemoveBody(m_body);
    m_body = nullptr;
}

void ChipmunkBody::AfterCopy(const Engine::CopiedParts&) {
    m_TC = nullptr;
    m_body = nullptr;
    m_prefab = nullptr;
    m_bodyShapes.clear();
    m_bodyConstraints.clear();
    m_prefabBodies.clear();
}

void ChipmunkBody::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("bodyType", m_bodyType, {"Dynamic", "Kinematic", "Static"});
}

}  // namespace ChipmunkEditor
