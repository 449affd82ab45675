#include "base/Log.h"
#include "physics/PhysicsTest.h"
#include "support/LogReader.h"
#include "tools/ToolScene.h"
#include "tools/physics/ChipmunkBuilders.h"
#include "tools/physics/ChipmunkShapes.h"
#include "tools/physics/CmbMeshBinder.h"

using namespace ChipmunkEditor;
using Engine::SceneObject;

namespace {

class ScenePhysics : public PhysicsTest {
  protected:
    void SetUp() override {
        AddToolComponents();
        PhysicsTest::SetUp();
    }
    void TearDown() override {
        PhysicsTest::TearDown();
        FreeUnusedAssets();
    }
    static SceneObject* At(Vector2 place, SceneObject* parent = nullptr, float degrees = 0) {
        SceneObject* object = SceneObject::Create("Thing");
        object->SetPosition({place, 0});
        object->SetEuler({0, 0, degrees});
        if (parent) object->SetParent(parent);
        return object;
    }
    static ChipmunkBody* BodyAt(Vector2 place, SceneObject* parent = nullptr, float degrees = 0) {
        ChipmunkBody* body = At(place, parent, degrees)->Add<ChipmunkBody>();
        body->Owner()->Add<ChipmunkCircleShape>();
        return body;
    }
    static void Build(const std::vector<ChipmunkBody*>& bodies) {
        ChipmunkBody::Build(bodies, [] { return EntityManager::AddEntity(); }, true);
    }
    template <class Joint>
    static Joint* Join(ChipmunkBody* a, ChipmunkBody* b) {
        Joint* joint = a->Owner()->Add<Joint>();
        joint->m_bodyB = b;
        return joint;
    }
};

TEST_F(ScenePhysics, LaysShapesOnTheirBodies) {
    SceneObject* body = At({10, 0});
    SceneObject* side = At({10, 2}, body, 90);

    ChipmunkBoxShape* box = body->Add<ChipmunkBoxShape>();
    box->m_center = {1, 0};
    box->m_size = {2, 1};
    EXPECT_EQ(box->CreateShape(body).verts,
              (std::vector<Vector2>{{0, -0.5f}, {2, -0.5f}, {2, 0.5f}, {0, 0.5f}}));

    ChipmunkSegmentShape* segment = side->Add<ChipmunkSegmentShape>();
    segment->m_center = {1, 0};
    const std::vector<Vector2> ends = segment->CreateShape(body).verts;
    EXPECT_LT(glm::distance(ends[0], {0.5f, 3}), 0.001f) << "turned, and two further up";
    EXPECT_LT(glm::distance(ends[1], {-0.5f, 3}), 0.001f);

    ChipmunkCircleShape* circle = side->Add<ChipmunkCircleShape>();
    side->SetLocalScale({2, -3, 1});
    EXPECT_FLOAT_EQ(circle->CreateShape(body).radius, 1.5f);
    EXPECT_EQ(circle->CreateShape(body).offset, Vector2(0)) << "wherever its object is";

    ChipmunkPolyShape* polygon = body->Add<ChipmunkPolyShape>();
    polygon->SetVerts({{0, 0}, {2, 0}, {1, 0.5f}, {2, 2}, {0, 2}});
    EXPECT_EQ(polygon->Hull().size(), 4);
    EXPECT_EQ(polygon->Verts().size(), 5);
    EXPECT_EQ(polygon->CreateShape(body).verts.size(), 4);
}

TEST_F(ScenePhysics, BuildsBodiesThatTheirObjectsFollow) {
    ChipmunkBody* outer = BodyAt({0, 0});
    ChipmunkBody* inner = BodyAt({3, 0}, outer->Owner());
    EXPECT_EQ(inner->Position(), Vector2(0));
    outer->CreateChipmunkComponents(EntityManager::AddEntity());
    EXPECT_EQ(outer->m_prefabBodies.size(), 2);
    EXPECT_EQ(outer->m_bodyShapes.size(), 1) << "the inner body has the other one";
    EXPECT_FLOAT_EQ(ucpBodyGetMass(inner->m_body->body), 11) << "that of a new body and the shape's";

    ucpBodySetVel(inner->m_body->body, {6, 0});
    Step(60);
    EXPECT_NEAR(inner->Owner()->Position().x, 9, 0.2);
    EXPECT_EQ(outer->Owner()->Position().x, 0);

    inner->SetPosition({20, 1});
    EXPECT_EQ(Vector2(inner->Owner()->Position()), Vector2(20, 1));
    Step();
    EXPECT_LT(glm::distance(Vector2(inner->Owner()->Position()), inner->Position()), 0.01f);

    inner->Owner()->DestroyNow();
    EXPECT_EQ(ucpGetTotalBodyCount(), 1);
    EXPECT_EQ(ChipmunkProS::GetBodyByShape(outer->m_bodyShapes[0]->m_shape), outer->m_body);
}

TEST_F(ScenePhysics, PushesWhatAPlacedBodyMeets) {
    ChipmunkBody* pusher = BodyAt({0, 0});
    pusher->m_bodyType = ChipmunkBody::ChipmunkBodyType::Kinematic;
    Build({pusher});
    Engine::Time::Advance(0);
    pusher->SetPosition({1, 0});
    EXPECT_EQ(ucpBodyGetVel(pusher->m_body->body), Vector2(0)) << "no time has passed";
    Engine::Time::Advance(0.5f);
    pusher->SetPosition({3, 0});
    EXPECT_LT(glm::distance(ucpBodyGetVel(pusher->m_body->body), {2 / Engine::Time::Delta(), 0}), 0.01f);
}

TEST_F(ScenePhysics, ChangesBuiltJointsAndRebuildsWhereItMust) {
    ChipmunkBody *a = BodyAt({0, 0}, nullptr, 90), *b = BodyAt({4, 0});
    ChipmunkPinJoint* pin = Join<ChipmunkPinJoint>(a, b);
    ChipmunkDampedSpring* spring = Join<ChipmunkDampedSpring>(a, b);
    ChipmunkGrooveJoint* groove = Join<ChipmunkGrooveJoint>(a, b);
    EXPECT_EQ(spring->GetCurrentLength(), 0);
    Build({a, b});
    EXPECT_LT(glm::distance(pin->Outline()[0], {-0.5f, 0}), 0.001f) << "points turn with the joint's object";
    EXPECT_NEAR(spring->GetCurrentLength(), 0.5f, 0.001f);

    const Handle<ChipmunkConstraintC> before = pin->m_constraint;
    EXPECT_TRUE(pin->Set("anchr1", Vector2(0, 2)));
    EXPECT_TRUE(!before && pin->m_constraint);
    EXPECT_LT(glm::distance(pin->Outline()[0], {-2, 0}), 0.001f);
    EXPECT_EQ(ucpGetTotalConstraintCount(), 3);

    const Handle<ChipmunkConstraintC> same = groove->m_constraint;
    EXPECT_TRUE(groove->Set("grooveA", Vector2(5, 6)));
    EXPECT_EQ(ucpGrooveJointGetGrooveA(groove->m_constraint->constraint), Vector2(5, 6));
    EXPECT_EQ(groove->m_constraint, same);
    EXPECT_FALSE(groove->Set("grooveA", 1.0f)) << "it is a point";
    EXPECT_FALSE(groove->Set("ratio", 1.0f));
}

TEST_F(ScenePhysics, LeavesJointsOutThatHaveNoSecondBody) {
    ChipmunkBody *a = BodyAt({0, 0}), *unbuilt = BodyAt({4, 0});
    Join<ChipmunkPinJoint>(a, nullptr);
    Join<ChipmunkGearJoint>(a, unbuilt);
    const LogReader log;
    Build({a});
    EXPECT_EQ(ucpGetTotalConstraintCount(), 0);
    EXPECT_EQ(log.Lines().size(), 2);
    EXPECT_NE(log.Text().find("Thing"), std::string::npos);
}

TEST_F(ScenePhysics, LaysChainsWhileNoGameRuns) {
    const auto link = Ref(Engine::Resources::Load<Engine::ObjectTemplate>("physics/Link"));
    ChipmunkChainCreator* chain = At({100, 0})->Add<ChipmunkChainCreator>();
    chain->m_gameObject = link;
    ASSERT_TRUE(chain->ShouldCreateNew());
    chain->CreateChain();
    EXPECT_FALSE(chain->ShouldCreateNew());
    ASSERT_EQ(chain->m_chain.size(), 3);
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(chain->m_chain[static_cast<size_t>(i)]->Position().x,
                    100 + 33.3333f * static_cast<float>(i - 1), 0.01);
    EXPECT_FALSE(chain->m_chain[0]->Find<ChipmunkPivotJoint>());
    const ChipmunkPivotJoint* joint = chain->m_chain[2]->Find<ChipmunkPivotJoint>();
    ASSERT_TRUE(joint);
    EXPECT_NEAR(joint->m_pivot.x, -16.667f, 0.01);
    EXPECT_EQ(joint->m_bodyB->Owner(), chain->m_chain[1]);

    chain->m_numberOfLinks = 4;
    EXPECT_TRUE(chain->ShouldCreateNew());
    const int objects = Engine::Scene::ObjectCount();
    chain->CreateChain();
    EXPECT_EQ(Engine::Scene::ObjectCount(), objects + 2) << "the old links are gone";
}

TEST_F(ScenePhysics, LaysTheEdgesOfAWheelAroundTheOrigin) {
    ChipmunkSoftWheelCreator* wheel = At({7, 7})->Add<ChipmunkSoftWheelCreator>();
    wheel->edgeGo = Engine::Resources::Load<Engine::ObjectTemplate>("physics/Rim");
    wheel->number = 4;
    wheel->Build();
    const std::vector<ChipmunkBody*> edges = wheel->Owner()->FindAll<ChipmunkBody>();
    ASSERT_EQ(edges.size(), 4);
    const Vector2 places[] = {{0, 50}, {-50, 0}, {0, -50}, {50, 0}};
    for (size_t i = 0; i < 4; ++i)
        EXPECT_LT(glm::distance(Vector2(edges[i]->Owner()->Position()), places[i]), 0.01f);
    EXPECT_EQ(wheel->firstEdge, edges[0]);
    EXPECT_EQ(wheel->lastEdge, edges[3]);
}

TEST_F(ScenePhysics, DrivesMotors) {
    ChipmunkBody *wheel = BodyAt({0, 0}), *base = BodyAt({4, 0});
    base->m_bodyType = ChipmunkBody::ChipmunkBodyType::Static;
    ChipmunkMotorController* controller = At({0, 0})->Add<ChipmunkMotorController>();
    controller->m_motors = {Join<ChipmunkSimpleMotor>(wheel, base), nullptr};
    controller->SimpleUpdateMotors(true, false);  // not built yet
    Build({wheel, base});
    const auto turnIn = [&](bool forward, bool backward) {
        controller->SimpleUpdateMotors(forward, backward);
        Step(30);
        const float before = ucpBodyGetAngle(wheel->m_body->body);
        Step(60);
        return (ucpBodyGetAngle(wheel->m_body->body) - before) * kRadiansToDegrees;
    };
    EXPECT_NEAR(turnIn(true, false), 500, 5);
    EXPECT_NEAR(turnIn(false, false), 500, 5) << "it goes on, with little force";
    EXPECT_NEAR(turnIn(false, true), -200, 5);
    EXPECT_NEAR(turnIn(true, true), 0, 1);
    EXPECT_TRUE(controller->m_motors[0]->Set("rate", 90.0f));
    EXPECT_NEAR(turnIn(false, false), 90, 2) << "a setting of the joint itself";
}

TEST_F(ScenePhysics, BendsMeshesAfterBodies) {
    ChipmunkBody *left = BodyAt({-1, 0}), *right = BodyAt({1, 0});
    Build({left, right});
    PrefabC* prefab = PrefabS::AddComponent(PhysicsTest::At({0, 0, 0}), Vector3(0), "Mesh", false);
    const Ref<Engine::Mesh> mesh = prefab->p_mesh;
    mesh->m_positions = {{-1, 1, 0}, {0, 0, 0}, {1, 1, 5}};
    mesh->m_triangles = {0, 1, 2};
    CmbMeshBinder binder;
    EXPECT_EQ(binder.FindBindPointForVertex(Vector3(0)), -1);
    binder.Bind(prefab);
    binder.AddBindPoint(left->m_body, Vector2(0));
    binder.AddBindPoint(right->m_body, Vector2(0));
    binder.Bind(prefab);
    EXPECT_EQ(binder.BindPoints()[0].m_vertexIndices, (std::vector<size_t>{0, 1}))
        << "the first of two as near";

    left->SetPosition({-1, 3});
    right->SetPosition({2, 0});
    binder.UpdateMesh();
    EXPECT_EQ(mesh->m_positions, (std::vector<Vector3>{{-1, 4, 0}, {0, 3, 0}, {2, 1, 5}}));
    left->Owner()->DestroyNow();
    right->SetPosition({1, 0});
    binder.UpdateMesh();
    EXPECT_EQ(mesh->m_positions, (std::vector<Vector3>{{-1, 4, 0}, {0, 3, 0}, {1, 1, 5}}));
}

}  // namespace
