#include "engine/SceneObject.h"

#include "Scenes.h"
#include "engine/Camera.h"

extern "C" size_t __sanitizer_get_current_allocated_bytes();

namespace Engine {
namespace {

using SceneObjectTest = SceneTest;

constexpr Vector3 kPoints[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

std::array<Vector3, 4> PointsOf(const SceneObject* object) {
    std::array<Vector3, 4> points;
    std::transform(std::begin(kPoints), std::end(kPoints), points.begin(),
                   [object](Vector3 point) { return object->PointToWorld(point); });
    return points;
}

void ExpectNear(Vector3 a, Vector3 b, const char* what) {
    EXPECT_LT(glm::distance(a, b), 1e-3f)
        << what << ": " << a.x << " " << a.y << " " << a.z << " and " << b.x << " " << b.y << " " << b.z;
}

TEST_F(SceneObjectTest, WorldValuesFollowEveryChangeAtOnce) {
    SceneObject* rig = SceneObject::Create("Rig");
    SceneObject* arm = SceneObject::Create("Arm");
    SceneObject* hand = SceneObject::Create("Hand");
    arm->SetParent(rig);
    hand->SetParent(arm);
    hand->SetLocalPosition({1, 0, 0});
    const uint32_t before = hand->PlaceVersion();
    rig->SetLocalEuler({0, 0, 90});
    ExpectNear(hand->Position(), {0, 1, 0}, "turned");
    EXPECT_NE(hand->PlaceVersion(), before);
    arm->SetLocalScale({2, 2, 2});
    ExpectNear(hand->Position(), {0, 2, 0}, "scaled");
    ExpectNear(hand->PointToLocal({0, 4, 0}), {1, 0, 0}, "to local");
    hand->SetPosition({5, 5, 5});
    rig->SetPosition({1, 0, 0});
    ExpectNear(hand->Position(), {6, 5, 5}, "moved");
    ExpectNear(hand->WorldScale(), {2, 2, 2}, "world scale");
    hand->SetEuler({0, 0, 350});
    ExpectNear(hand->Euler(), {0, 0, 350}, "angles");
}

TEST_F(SceneObjectTest, KeepsItsPlaceInTheWorldUnderAnotherParent) {
    struct Place {
        Vector3 position, angles, scale;
    };
    const Place parents[] = {
        {{3, -2, 5}, {0, 0, 0}, {1, 1, 1}},    {{3, -2, 5}, {20, 130, 70}, {1, 1, 1}},
        {{0, 0, 0}, {-45, 0, 10}, {3, 3, 3}},  {{1, 2, 3}, {0, 0, 30}, {-1, 1, 1}},
        {{1, 2, 3}, {10, 20, 30}, {2, -2, 2}}, {{0, 0, 0}, {0, 0, 90}, {-1, -1, -1}},
    };
    const auto make = [](const Place& place, SceneObject* parent) {
        SceneObject* object = SceneObject::Create();
        object->SetParent(parent);
        object->SetLocalPosition(place.position);
        object->SetLocalEuler(place.angles);
        object->SetLocalScale(place.scale);
        return object;
    };
    for (const Place& from : parents) {
        for (const Place& to : parents) {
            SceneObject* child = make({{1, 1, 1}, {15, 25, 35}, {0.5f, 2, -1}}, make(from, nullptr));
            const auto points = PointsOf(child);
            const Vector3 scale = child->WorldScale();
            child->SetParent(make(to, nullptr));
            for (size_t i = 0; i < points.size(); ++i)
                ExpectNear(PointsOf(child)[i], points[i], "point");
            ExpectNear(child->WorldScale(), scale, "scale");
        }
    }
}

TEST_F(SceneObjectTest, TurnsUnderAMirroredParent) {
    SceneObject* parent = SceneObject::Create();
    SceneObject* child = SceneObject::Create();
    child->SetParent(parent);
    child->SetLocalEuler({0, 0, 30});
    parent->SetLocalScale({-1, 1, 1});
    ExpectNear(child->Euler(), {0, 0, 330}, "seen in the mirror");
    child->SetEuler({10, 20, 30});
    ExpectNear(child->Euler(), {10, 20, 30}, "set in the mirror");
}

TEST_F(SceneObjectTest, WhatIsPlacedUnderScaleZeroComesBackWhole) {
    SceneObject* parent = SceneObject::Create();
    parent->SetLocalScale(Vector3(0));
    SceneObject* child = SceneObject::Create();
    child->SetPosition({3, 0, 0});
    child->SetParent(parent);
    parent->SetLocalScale(Vector3(1));
    ExpectNear(child->Position(), {3, 0, 0}, "position");
    ExpectNear(child->WorldScale(), {1, 1, 1}, "scale");
}

TEST_F(SceneObjectTest, KeepsTheOrderOfItsChildren) {
    SceneObject* parent = SceneObject::Create();
    for (const char* name : {"a", "b", "c", "d", "e"})
        SceneObject::Create(name)->SetParent(parent);
    const auto names = [parent] {
        std::string text;
        for (const Ref<SceneObject>& child : parent->Children())
            text += child->Name();
        return text;
    };
    parent->FindChild("b")->DestroyNow();
    parent->FindChild("d")->DestroyNow();
    EXPECT_EQ(names(), "ace");
    parent->FindChild("a")->SetParent(nullptr);
    SceneObject::Create("f")->SetParent(parent);
    parent->FindChild("c")->DestroyNow();
    EXPECT_EQ(names(), "ef");
    SceneObject::Create("g")->SetParent(parent->FindChild("f"));
    EXPECT_EQ(parent->FindChild("f/g")->Parent(), parent->Child(1));
    parent->DetachChildren();
    EXPECT_EQ(parent->ChildCount(), 0);
    EXPECT_EQ(Scene::Find("g")->Parent()->Name(), "f");
}

/// There is always one at the root, and nobody asks for them all.
TEST_F(SceneObjectTest, LeavesNoGapBehind) {
    SceneObject* last = SceneObject::Create();
    const size_t before = __sanitizer_get_current_allocated_bytes();
    for (int i = 0; i < 20000; ++i) {
        SceneObject* next = SceneObject::Create();
        std::exchange(last, next)->DestroyNow();
        EndFrame();
    }
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), before + 10000);
}

TEST_F(SceneObjectTest, CanNotHangUnderItself) {
    LogReader log;
    SceneObject* parent = SceneObject::Create("Knot");
    SceneObject* child = SceneObject::Create();
    child->SetParent(parent);
    parent->SetParent(child);
    EXPECT_EQ(parent->Parent(), nullptr);
    EXPECT_EQ(log.Lines().size(), 1u);
}

// --- Components

std::string g_steps;

/// Writes down its steps: "c" created, "e" enabled, "s" start, "u" update, "l" late update, "d" disabled, "x"
/// destroyed.
class Recorder : public Component {
  public:
    COMPONENT(Recorder)
    std::string m_name;
    Delegate<void()> m_onUpdate, m_onDestroyed;
    Handle<SceneObject> m_target;
    Handle<Recorder> m_other;

  private:
    void Write(char step) { g_steps += m_name + step + " "; }
    void OnCreated() override { Write('c'); }
    void OnEnabled() override { Write('e'); }
    void OnStart() override { Write('s'); }
    void OnUpdate() override {
        Write('u');
        if (m_onUpdate) m_onUpdate();
    }
    void OnLateUpdate() override { Write('l'); }
    void OnDisabled() override { Write('d'); }
    void OnDestroyed() override {
        Write('x');
        if (m_onDestroyed) m_onDestroyed();
    }
    void AfterCopy(const CopiedParts& parts) override {
        m_target = parts.Of(m_target.Get());
        m_other = parts.Of(m_other.Get());
    }
    void Unlink() override { m_onUpdate = m_onDestroyed = nullptr; }
};

class ComponentTest : public SceneTest {
  protected:
    ComponentTest() { g_steps.clear(); }

    static Recorder* Make(const char* name, SceneObject* parent = nullptr) {
        SceneObject* object = SceneObject::Create(name);
        object->SetParent(parent);
        Recorder* recorder = object->Add<Recorder>();
        recorder->m_name = name;
        return recorder;
    }

    static void Frame() {
        Time::Advance(0.1f);
        Scene::Update();
        Scene::DestroyMarked();
        EndFrame();
    }

    /// The steps since the last call.
    static std::string Steps() { return std::exchange(g_steps, ""); }
};

TEST_F(ComponentTest, StepsComeInOrder) {
    Recorder* a = Make("a");
    EXPECT_EQ(Steps(), "c e ");
    Frame();
    Frame();
    EXPECT_EQ(Steps(), "as au al au al ");
    a->SetEnabled(false);
    Frame();
    a->SetEnabled(true);
    Frame();
    EXPECT_EQ(Steps(), "ad ae au al ");
    a->Owner()->Destroy();
    EXPECT_EQ(Steps(), "");
    Frame();
    EXPECT_EQ(Steps(), "au al ad ax ");
}

TEST_F(ComponentTest, WorksOnlyWhileAllParentsAreActive) {
    Recorder* parent = Make("p");
    Recorder* child = Make("c", parent->Owner());
    Steps();
    parent->Owner()->SetActive(false);
    EXPECT_EQ(Steps(), "pd cd ");
    child->Owner()->SetActive(false);
    parent->Owner()->SetActive(true);
    EXPECT_EQ(Steps(), "pe ");
    Frame();
    EXPECT_EQ(Steps(), "ps pu pl ");
    child->Owner()->SetActive(true);
    child->Owner()->SetParent(nullptr);
    parent->Owner()->SetActive(false);
    EXPECT_TRUE(child->IsWorking());
    child->Owner()->SetParent(parent->Owner());
    EXPECT_FALSE(child->IsWorking());
}

TEST_F(ComponentTest, WhatIsMadeInAFrameStartsBeforeItIsDrawn) {
    Recorder* a = Make("a");
    a->m_onUpdate = {a, [a] {
                         a->m_onUpdate = nullptr;
                         Make("b");
                     }};
    Steps();
    Frame();
    EXPECT_EQ(Steps(), "as au c e bs al bl ");
    Frame();
    EXPECT_EQ(Steps(), "au bu al bl ");
}

TEST_F(ComponentTest, AStepMayDestroyAnything) {
    Recorder* a = Make("a");
    Recorder* b = Make("b");
    Make("c", b->Owner());
    Frame();
    Steps();
    a->m_onUpdate = {a, [a, b = Handle<Recorder>(b)] {
                         b->Owner()->DestroyNow();
                         EXPECT_FALSE(b);
                         a->Owner()->DestroyNow();
                     }};
    Frame();
    EXPECT_EQ(Steps(), "au bd cd bx cx ad ax ");
    EXPECT_EQ(Scene::ObjectCount(), 0);
}

TEST_F(ComponentTest, TheLastStepMayDestroyParentsAndMakeChildren) {
    Recorder* parent = Make("p");
    Recorder* child = Make("c", parent->Owner());
    Handle<SceneObject> parentObject = parent->Owner(), childObject = child->Owner();
    child->m_onDestroyed = {child, [&] {
                                EXPECT_EQ(childObject->Parent(), parentObject.Get());
                                Make("n", childObject);
                                parentObject->DestroyNow();
                            }};
    Steps();
    childObject->DestroyNow();
    EXPECT_EQ(Steps(), "cd cx c pd px nx ");
    EXPECT_FALSE(parentObject);
    EXPECT_FALSE(childObject);
    EXPECT_EQ(Scene::ObjectCount(), 0);
}

TEST_F(ComponentTest, AnErrorIsLoggedOnceAndStopsNobodyElse) {
    LogReader log;
    for (const char* name : {"a", "b"}) {
        Recorder* recorder = Make(name);
        recorder->m_onUpdate = {recorder, [recorder] { recorder->m_target->Name(); }};
    }
    Steps();
    Frame();
    Frame();
    EXPECT_EQ(Steps(), "as bs au bu al bl au bu al bl ");
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(log.Lines()[0], "Recorder::OnUpdate: read through an empty handle");
}

TEST_F(ComponentTest, LeavesItsObjectAtOnce) {
    Recorder* a = Make("a");
    SceneObject* object = a->Owner();
    Handle<Recorder> handle = a;
    a->Destroy();
    EXPECT_FALSE(handle);
    EXPECT_EQ(object->Find<Recorder>(), nullptr);
    EXPECT_EQ(a->Owner(), nullptr);
    Steps();
    Frame();
    EXPECT_EQ(Steps(), "");
}

TEST_F(ComponentTest, CopiesLeadToCopies) {
    Recorder* outside = Make("o");
    Recorder* a = Make("a", outside->Owner());
    Recorder* b = Make("b", a->Owner());
    a->m_target = b->Owner();
    a->m_other = b;
    b->m_other = outside;
    b->Owner()->SetLocalPosition({1, 2, 3});
    b->Owner()->SetActive(false);
    Steps();
    SceneObject* copy = a->Owner()->Copy();
    EXPECT_EQ(Steps(), "ac bc ae ");
    EXPECT_EQ(copy->Name(), "a(Clone)");
    EXPECT_EQ(copy->Parent(), outside->Owner());
    Recorder* copiedA = copy->Find<Recorder>();
    Recorder* copiedB = copy->Child(0)->Find<Recorder>();
    EXPECT_NE(copiedB, b);
    EXPECT_EQ(copiedA->m_other.Get(), copiedB);
    EXPECT_EQ(copiedA->m_target.Get(), copiedB->Owner());
    EXPECT_EQ(copiedB->m_other.Get(), outside);
    ExpectNear(copiedB->Owner()->Position(), {1, 2, 3}, "place");
    Frame();
    EXPECT_EQ(Steps(), "os as as ou au au ol al al ");
}

TEST_F(ComponentTest, CallsBackLater) {
    Recorder* a = Make("a");
    std::string calls;
    const auto note = [&](char name) { return Delegate<void()>(a, [&calls, name] { calls += name; }); };
    a->CallAfterFrames(2, note('2'));
    a->CallAfterFrames(0, note('0'));
    a->CallAfterFrames(1, note('1'));
    a->CallAfterSeconds(0.25f, note('s'));
    Recorder* b = Make("b");
    b->CallAfterFrames(1, note('!'));
    b->Owner()->Destroy();
    Scene::DestroyMarked();
    std::string frames;
    for (int i = 0; i < 4; ++i) {
        Frame();
        frames += std::exchange(calls, "") + "|";
    }
    EXPECT_EQ(frames, "10|2|s||");
}

TEST_F(ComponentTest, TwoFormsOfSearch) {
    Recorder* parent = Make("p");
    Recorder* child = Make("c", parent->Owner());
    child->Owner()->SetActive(false);
    SceneObject* empty = SceneObject::Create("empty");
    empty->SetParent(child->Owner());
    EXPECT_EQ(parent->Owner()->FindAll<Recorder>().size(), 2u);
    EXPECT_EQ(parent->Owner()->FindAll<Recorder>(false).size(), 1u);
    EXPECT_EQ(empty->FindInParents<Recorder>(), child);
    EXPECT_EQ(empty->FindInHierarchy<Component>(), nullptr);
}

/// A mirror: lets its own camera draw before it is drawn itself.
class Mirror : public Component {
  public:
    COMPONENT(Mirror)
    Handle<Camera> m_camera;

  private:
    void OnWillDraw(Camera& camera) override {
        g_steps += Owner()->Name() + (&camera == m_camera.Get() ? "m " : "w ");
        if (m_camera && &camera != m_camera.Get()) Scene::WillDraw(*m_camera);
    }
};

TEST_F(ComponentTest, HearsOfTheCamerasThatWillDrawIt) {
    Camera* eye = SceneObject::Create()->Add<Camera>();
    Camera* glass = SceneObject::Create()->Add<Camera>();
    eye->m_layers = 1 << 0 | 1 << 2;
    glass->m_layers = 1 << 1 | 1 << 2;
    for (const auto& [name, layer] : {std::pair("a", 0), std::pair("b", 1), std::pair("c", 2)}) {
        SceneObject* object = SceneObject::Create(name);
        object->SetLayer(layer);
        Mirror* mirror = object->Add<Mirror>();
        if (layer == 0) mirror->m_camera = glass;
    }
    Scene::WillDraw(*eye);
    EXPECT_EQ(Steps(), "aw bw cw cw ");
    Scene::Find("c")->SetActive(false);
    Frame();
    Scene::WillDraw(*eye);
    EXPECT_EQ(Steps(), "aw bw ");
}

TEST_F(ComponentTest, SomeObjectsSurviveAChangeOfTheScene) {
    SceneObject* logo = Make("logo")->Owner();
    logo->m_survivesSceneChange = true;
    Make("menu");
    Scene::Clear();
    EXPECT_EQ(Scene::Roots().size(), 1u);
    EXPECT_EQ(Scene::Find("logo"), logo);
    EXPECT_EQ(Scene::Find("menu"), nullptr);
}

}  // namespace
}  // namespace Engine
