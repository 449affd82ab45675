/*
 * Lays out chains and wheels from copies of a template, and steers motors that are already built.
 * The chain and the wheel only add joint components and set their m_bodyB; m_bodyA and the physics
 * constraint come later, when the bodies are built. The chain checks on creation and at updates
 * whether it has to be laid anew, while the wheel is laid whenever Build is called. The motor
 * controller writes straight to existing constraints and passes over motors that have none.
 */
#include "tools/physics/ChipmunkBuilders.h"

#include "engine/Scene.h"
#include "framework/Main.h"

using namespace ChipmunkEditor;
using namespace ChipmunkProWrapper;
using Engine::SceneObject;

// --- Chains

bool ChipmunkChainCreator::ShouldCreateNew() const {
    if (Main::m_currentGame || !m_gameObject) return false;
    if (!m_linkGameObject) return true;
    // With m_numberOfLinks at 2 the chain is whole at 3 entries; raising it to 4 asks for 5 and so
    // for a new chain. Below 2 a differing count is ignored, and moved end points don't start a
    // rebuild either.
    const bool hasAll = static_cast<int>(m_chain.size()) == m_numberOfLinks + 1;
    return (m_numberOfLinks >= 2 && !hasAll) || m_gameObject != m_linkGameObject;
}

void ChipmunkChainCreator::CreateChain() {
    for (SceneObject* link : m_chain) {
        if (link) link->DestroyNow();
    }
    m_chain.clear();
    m_linkGameObject = m_gameObject;
    // The default ends, 100 apart, with 2 links give a step of 33.3 and centres at -33.3, 0 and
    // 33.3 from this object.
    const Vector3 step = (m_endPoint - m_startPoint) / static_cast<float>(m_numberOfLinks + 1);
    const Vector3 half = step / 2.0f, first = Owner()->Position() + m_startPoint + half;
    ChipmunkBody* before = nullptr;
    for (int i = 0; i <= m_numberOfLinks; ++i) {
        SceneObject* link = m_gameObject->Instantiate();
        link->SetPosition(first + step * static_cast<float>(i));
        m_chain.emplace_back(link);
        ChipmunkBody* body = link->Find<ChipmunkBody>();
        if (before && body) {
            ChipmunkPivotJoint* joint = link->Add<ChipmunkPivotJoint>();
            joint->m_bodyB = before;
            // The pivot lies half a step back, between this link and the one before. Joint points
            // are in the link's own coordinates, so its scale is divided out: 16.7 at scale 2
            // becomes -8.3.
            joint->m_pivot = Vector2(-half) / Vector2(link->LocalScale());
        }
        before = body;
    }
}

void ChipmunkChainCreator::OnCreated() {
    if (ShouldCreateNew()) CreateChain();
}

void ChipmunkChainCreator::OnUpdate() {
    if (ShouldCreateNew()) CreateChain();
}

void ChipmunkChainCreator::AfterCopy(const Engine::CopiedParts&) {
    // The listed links belong to the creator that was copied; kept here, they would be destroyed
    // by the copy's next CreateChain.
    m_chain.clear();
    m_linkGameObject = nullptr;
}

void ChipmunkChainCreator::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("link", m_gameObject);
    fields.Read("start", m_startPoint);
    fields.Read("end", m_endPoint);
    fields.Read("numberOfLinks", m_numberOfLinks);
}

// --- Soft wheels

void ChipmunkSoftWheelCreator::Build() {
    if (!edgeGo) return;
    SceneObject* edges = SceneObject::Create("Edges");
    edges->SetParent(Owner());
    for (int i = 0; i < number; ++i) {
        SceneObject* spoke = SceneObject::Create("edgeParent");
        spoke->SetParent(edges);
        SceneObject* edge = edgeGo->Instantiate();
        edge->SetPosition({0, distance, 0});
        edge->SetRotation(kNoRotation);
        edge->SetParent(spoke);
        // Turning the spoke after the piece has become its child carries the piece around: with 8
        // pieces, 45 degrees further each time.
        spoke->SetEuler({0, 0, 360.0f / static_cast<float>(number) * static_cast<float>(i)});
        ChipmunkBody* body = edge->FindInHierarchy<ChipmunkBody>();
        if (i == 0) firstEdge = body;
        lastEdge = body;
        if (!body) continue;

        const Vector2 place(edge->LocalPosition());
        ChipmunkDampedSpring* spring = spoke->Add<ChipmunkDampedSpring>();
        // Both ends start at the same point, so with a rest length of 0 the spring draws the piece
        // back to its place.
        spring->m_anchr1 = spring->m_anchr2 = place;
        spring->m_stiffness = stiffness;
        spring->m_damping = damping;
        ChipmunkGrooveJoint* groove = spoke->Add<ChipmunkGrooveJoint>();
        groove->m_grooveA = Vector2(spoke->Position());
        groove->m_grooveB = groove->m_anchr2 = place;
        ChipmunkRotaryLimitJoint* limit = spoke->Add<ChipmunkRotaryLimitJoint>();
        // Equal bounds leave the piece no play in its angle.
        limit->m_min = limit->m_max = 0;
        for (ChipmunkConstraint* joint : std::initializer_list<ChipmunkConstraint*>{spring, groove, limit})
            joint->m_bodyB = body;
    }
}

void ChipmunkSoftWheelCreator::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("edge", edgeGo);
    fields.Read("distance", distance);
    fields.Read("number", number);
    fields.Read("stiffness", stiffness);
    fields.Read("damping", damping);
}

// --- Motors

void ChipmunkMotorController::SimpleUpdateMotors(bool forward, bool backward) const {
    for (ChipmunkSimpleMotor* motor : m_motors)
        SimpleUpdateMotor(forward, backward, motor);
}

void ChipmunkMotorController::SimpleUpdateMotor(bool forward, bool backward,
                                                ChipmunkSimpleMotor* motor) const {
    if (!motor || !motor->m_constraint) return;
    const ucpConstraintId joint = motor->m_constraint->constraint;
    // The rate stays as last set; only the force drops.
    if (!forward && !backward) return ucpConstraintSetMaxForce(joint, 100);
    const float rate = forward && backward ? 0 : forward ? m_forwardMaxRate : m_backwardMaxRate;
    ucpConstraintSetMaxForce(joint, m_maxForce);
    ucpSimpleMotorSetRate(joint, rate * kDegreesToRadians);
}

void ChipmunkMotorController::AfterCopy(const Engine::CopiedParts& parts) {
    for (Handle<ChipmunkSimpleMotor>& motor : m_motors)
        motor = parts.Of(motor.Get());
}

void ChipmunkMotorController::ReadFields(const Engine::TemplateFields& fields) {
    fields.Read("motors", m_motors);
    fields.Read("forwardMaxRate", m_forwardMaxRate);
    fields.Read("backwardMaxRate", m_backwardMaxRate);
    fields.Read("maxForce", m_maxForce);
}
