/*
 * Checks the life of UI components: how they hang under parents, hide, disable, draw, tween out
 * and end, even when one is destroyed in the middle of a walk over its tree. The tests build small
 * trees with New or Add, drive them by hand with Update, Step or UIManager::Update, and read the
 * members back. Destroy may wait for an out-tween while DestroyNow doesn't, so some tests count
 * the frames until IsRetired. UIManager::m_uiComponents lists the roots, and its size shows
 * whether something was left behind.
 */
#include "ui/UITest.h"
#include "ui/core/UIDrawer.h"
#include "ui/widgets/Blocks.h"

using enum RelativeTo;

namespace {

TweenC* OutTween(UIComponent* c, float seconds) {
    return TweenS::AddTransformTween(c->m_TC, TweenedProperty::Scale, TweenStyle::Linear, Vector3(0), seconds,
                                     0, true);
}
// The half frame keeps the end of the tween off a frame boundary, where rounding could shift the
// count by one. The same goes for the 9.5 below.
TweenC* ShortTween(UIComponent* c) {
    return OutTween(c, 1.5f * Main::m_dt);
}
TweenC* LongTween(UIComponent* c) {
    return OutTween(c, 9.5f * Main::m_dt);
}

class Components : public UITest {
  protected:
    /// How many frames later a component ends.
    int FramesUntilDestroyed(const UIComponent* component) {
        // The Ref lets IsRetired be read after the component has ended.
        const Ref<const UIComponent> held = component;
        int frames = 0;
        // An already retired component gives 0. One that doesn't end gives 50, so the test fails
        // instead of hanging here.
        for (; !held->IsRetired() && frames < 50; ++frames)
            Step();
        return frames;
    }

    static bool IsTouchable(const UIComponent* component) { return component->m_TAC->m_active; }
};

TEST_F(Components, StandUnderTheirParentAndMoveToAnother) {
    auto* first = New<UIComponent>(nullptr);
    auto* second = New<UIComponent>(nullptr, false, "", CameraS::m_mainCamera);
    auto* child = New<UIComponent>(first);
    auto* below = New<UIComponent>(child);
    EXPECT_EQ(below->m_camera, CameraS::m_uiCamera);
    // A unit other than the default shows what a change of parent does to it: Parent(second) keeps
    // it, while DetachFromParent turns it into ScreenWidth, as a root has no parent to measure by.
    child->SetWidth(0.5f, ParentHeight);

    child->Parent(second);
    EXPECT_EQ(below->GetRoot(), second);
    EXPECT_EQ(below->m_camera, CameraS::m_mainCamera);
    EXPECT_EQ(child->m_TC->parent, second->m_TC);
    EXPECT_EQ(child->m_widthRelativeTo, ParentHeight);
    EXPECT_TRUE(first->m_childs.empty());

    child->DetachFromParent();
    EXPECT_EQ(child->m_widthRelativeTo, ScreenWidth);
    EXPECT_EQ(UIManager::m_uiComponents.size(), 3u) << "it has become a root";
    // A root that is made a root again must not be listed twice: first, second and child stay
    // three.
    child->Parent(nullptr);
    EXPECT_EQ(UIManager::m_uiComponents.size(), 3u);
}

TEST_F(Components, ComeBackWithTheParentThatHidThem) {
    auto* parent = New<UIComponent>(nullptr);
    auto* child = New<UIComponent>(parent, true);
    auto* shy = New<UIComponent>(parent);
    parent->Update();
    // Hidden by its own call before the parent is, so the parent's Show must leave it alone. A
    // repeated Hide has nothing to do and returns null.
    shy->Hide();
    EXPECT_EQ(shy->Hide(), nullptr);
    parent->Hide();
    // Built under a hidden parent, it takes over the hidden state and is released by the same Show
    // as child.
    auto* late = New<UIComponent>(parent);
    EXPECT_TRUE(child->m_hidden && late->m_hidden && !child->m_entity->m_visible && !IsTouchable(child));
    parent->Show();
    EXPECT_TRUE(!child->m_hidden && !late->m_hidden && child->m_entity->m_visible && IsTouchable(child));
    EXPECT_TRUE(shy->m_hidden) << "it was hidden on its own";

    parent->Hide(false);
    EXPECT_FALSE(child->m_hidden);
}

TEST_F(Components, StayVisibleWhileDisabled) {
    auto* parent = New<UIComponent>(nullptr);
    auto* child = New<UIComponent>(parent, true);
    parent->Update();
    parent->Disable();
    EXPECT_TRUE(child->m_disabled && child->m_entity->m_visible && !IsTouchable(child));
    // Hidden and disabled are separate states that both block touch, so Enable on the parent alone
    // doesn't make child touchable again.
    child->Hide();
    parent->Enable();
    EXPECT_FALSE(IsTouchable(child)) << "it is still hidden";
    child->Show();
    EXPECT_TRUE(IsTouchable(child));
}

/// Draws itself between two layouts, as a card does that is filled late.
class LateCard final : public UIComponent {
  public:
    using UIComponent::Draw;
};

TEST_F(Components, KeepHiddenWhatIsDrawnMeanwhile) {
    auto* component = New<LateCard>(nullptr);
    component->SetDrawHandler({component, &UIComponent::DrawHandler});
    // Comes before the first layout, when there is no mesh yet to switch off. What Update and Draw
    // build later has to take over the hidden state.
    component->Hide();
    component->Update();
    component->Draw();
    const auto meshes = EntityManager::GetComponentsByEntity<PrefabC>(component->m_entity);
    ASSERT_EQ(meshes.size(), 1u) << "the second layout replaces what the first one drew";
    EXPECT_FALSE(meshes[0]->p_object->IsActive());
    component->Show();
    EXPECT_TRUE(meshes[0]->p_object->IsActive());
}

TEST_F(Components, WaitForTheirOutTween) {
    // A tween of 1.5 frames gives 3 and one of 9.5 gives 11: the frames begun, 2 and 10, plus one.
    // In the last case the component's own tween decides, and the longer one below doesn't prolong
    // it.
    const struct {
        const char* what;
        UITweenDelegate own, below;
        int frames;
    } cases[] = {
        {"none", {}, {}, 0},
        {"its own", ShortTween, {}, 3},
        {"that of a child", {}, LongTween, 11},
        {"its own, which ends first", ShortTween, LongTween, 3},
    };
    for (const auto& [what, own, below, frames] : cases) {
        auto* component = New<UIComponent>(nullptr, true);
        // The lower tween sits two levels down, so the search for it has to pass a middle
        // component that has none.
        auto* child = New<UIComponent>(New<UIComponent>(component), true);
        if (own) component->SetTweenOut(own);
        if (below) child->SetTweenOut(below);
        component->Update();
        component->Destroy();
        EXPECT_TRUE(frames == 0 || !(IsTouchable(component) || IsTouchable(child))) << what;
        EXPECT_EQ(FramesUntilDestroyed(component), frames) << what;
    }
    EXPECT_TRUE(UIManager::m_uiComponents.empty());
}

TEST_F(Components, EndWhenTheAwaitedTweenIsTakenAway) {
    auto* component = New<UIComponent>(nullptr);
    auto* child = New<UIComponent>(component);
    child->SetTweenOut(LongTween);
    component->Destroy();
    // With the child gone there is nothing left to wait for, and the component has to notice that
    // in the next frame instead of staying for good.
    child->DestroyNow();
    EXPECT_EQ(FramesUntilDestroyed(component), 1);

    component = New<UIComponent>(nullptr);
    component->SetTweenOut(LongTween);
    component->Destroy();
    Step();
    component->Destroy();
    EXPECT_TRUE(component->IsRetired()) << "the second call doesn't wait";
}

TEST_F(Components, LoseAllOrSomeOfTheirChildren) {
    auto* parent = New<UIComponent>(nullptr);
    for (int i = 0; i < 5; ++i)
        New<UIComponent>(parent)->m_identifier = std::to_string(i);
    const auto left = [&] {
        std::string names;
        for (const UIComponent* child : parent->m_childs)
            names += child->m_identifier;
        return names;
    };
    parent->m_childs[4]->MoveToIndexAtParentsChildList(0);
    EXPECT_EQ(left(), "40123");
    // Both ends of a range belong to it, and a bad range is refused as a whole: 5 is past the last
    // index 4, so not even 1 to 4 are destroyed, and 2 to 1 runs backwards.
    parent->DestroyChildren(-1);
    parent->DestroyChildren(1, 5);
    parent->DestroyChildren(2, 1);
    EXPECT_EQ(left(), "40123") << "these aren't ranges of children";
    parent->DestroyChildren(1, 2);
    EXPECT_EQ(left(), "423");
    // Index 1 is now the child named 2. A single argument means from there to the end, so 3 goes
    // at once while 2 stays listed until its tween is over or it is destroyed again.
    parent->m_childs[1]->SetTweenOut(LongTween);
    parent->DestroyChildren(1);
    EXPECT_EQ(left(), "42") << "one waits for its tween";
    parent->DestroyChildren();
    EXPECT_EQ(left(), "");
}

TEST_F(Components, TakeTheirCameraAlong) {
    const size_t cameras = CameraS::m_cameras.size();
    auto* root = New<UIComponent>(nullptr);
    auto* child = New<UIComponent>(root);
    root->SetCamera(CameraS::AddCamera("first", true, Engine::Camera::Clear::DepthOnly), true);
    // The component owns a camera passed with true, so the second one replaces and removes the
    // first: the count is up by one, not two.
    root->SetCamera(CameraS::AddCamera("second", true, Engine::Camera::Clear::DepthOnly), true);
    EXPECT_EQ(CameraS::m_cameras.size(), cameras + 1);
    EXPECT_EQ(child->GetUniqueCameraFromParentHierarchy(), root->m_camera);
    child->Destroy();
    EXPECT_EQ(CameraS::m_cameras.size(), cameras + 1);
    root->Destroy();
    EXPECT_EQ(CameraS::m_cameras.size(), cameras);
}

/// Destroys itself, its parent or its whole tree in one of the steps that call it. Its siblings count their
/// own.
struct Fuse : UIComponent {
    // Burns first, so the base step still runs on a component that may just have been destroyed.
    void Step() override {
        ++m_steps;
        if (m_burnsIn == "step") Burn();
        UIComponent::Step();
    }
    void ArrangeContents() override {
        ++m_layouts;
        if (m_burnsIn == "layout") Burn();
    }
    void Burn() {
        if (m_burns) m_burns->Destroy();
    }
    void BurnOnDraw(UIComponent*) {
        if (m_burnsIn == "drawing") Burn();
    }
    TweenC* BurnOnTween(UIComponent*) {
        if (m_burnsIn == "in-tween") Burn();
        return nullptr;
    }
    // m_burns may hold the fuse itself or a component above it, which closes a ring of Refs.
    // Clearing it here opens the ring, so that they can be freed.
    void Unlink() override {
        UIComponent::Unlink();
        m_burns = nullptr;
    }

    std::string m_burnsIn;
    Ref<UIComponent> m_burns;
    int m_steps = 0, m_layouts = 0;
};

TEST_F(Components, MayBeDestroyedByTheirOwnSteps) {
    // Twelve rounds: four places to burn times three targets, where 0 is the fuse, 1 its parent
    // and 2 the root.
    for (const std::string burnsIn : {"step", "layout", "drawing", "in-tween"}) {
        for (const int target : {0, 1, 2}) {
            SCOPED_TRACE(burnsIn + " " + std::to_string(target));
            auto* root = New<UIComponent>(nullptr);
            auto* parent = New<UIComponent>(root);
            auto* fuse = New<Fuse>(parent);
            auto* sibling = New<Fuse>(parent);
            auto* other = New<Fuse>(root);
            fuse->m_burnsIn = burnsIn;
            fuse->m_burns = std::vector<UIComponent*>{fuse, parent, root}[static_cast<size_t>(target)];
            fuse->SetDrawHandler({fuse, &Fuse::BurnOnDraw});
            fuse->SetTweenIn({fuse, &Fuse::BurnOnTween});

            const Ref<UIComponent> held = root;
            // Update leads to the layout and drawing burns, TweenIn to the in-tween one and
            // UIManager::Update to the step one. A survivor has one layout and one step after
            // these three calls.
            root->Update();
            root->TweenIn();
            UIManager::Update();
            EXPECT_TRUE(fuse->IsRetired());
            EXPECT_EQ(root->IsRetired(), target == 2);
            // Nobody else is left out or called twice.
            const auto isServed = [](const Fuse* c) { return c->m_steps == 1 && c->m_layouts == 1; };
            EXPECT_TRUE(target > 0 || isServed(sibling));
            EXPECT_TRUE(target > 1 || isServed(other));
            root->Destroy();
            Step();
        }
    }
    EXPECT_EQ(EntityManager::LiveCount(), 1) << "that of the cameras";
}

TEST_F(Components, MissNoStepWhenOneTakesEarlierOnesAlong) {
    struct Leader : UIComponent {
        void Step() override {
            // The leader at index 1 removes index 0 and itself during the walk over the children,
            // so next falls from index 2 to 0. A walk that simply counted on would miss it.
            m_elder->DestroyNow();
            DestroyNow();
        }
        Handle<UIComponent> m_elder;
    };
    auto* root = New<UIComponent>(nullptr);
    auto* elder = New<UIComponent>(root);
    New<Leader>(root)->m_elder = elder;
    auto* next = New<Fuse>(root);
    UIManager::Update();
    EXPECT_EQ(next->m_steps, 1);
}

TEST_F(Components, GoOnWhenOneOfThemFails) {
    struct Broken : UIComponent {
        void Step() override { throw std::runtime_error("broken on purpose"); }
        void UpdateSize() override { Step(); }
    };
    auto* root = New<UIComponent>(nullptr);
    New<Broken>(root);
    auto* sibling = New<Fuse>(root);
    root->Update();
    UIManager::Update();
    // Steps count as tens and layouts as ones, so 11 means one of each, although Broken comes
    // first and throws in both walks.
    EXPECT_EQ(sibling->m_steps * 10 + sibling->m_layouts, 11);
}

TEST_F(Components, IgnoreWhatComesAfterTheirEnd) {
    const Ref<UICanvas> canvas = New<UICanvas>(nullptr, true);
    canvas->Update();
    canvas->Destroy();
    canvas->Destroy();
    // The first pass runs right after the end, the second when a frame has gone by.
    for (int i = 0; i < 2; ++i) {
        canvas->SetSize(1, 1);
        canvas->Hide();
        canvas->Show();
        Add<UICanvas>(canvas, {.width = 0.5 * ParentWidth}, true)->Update();
        canvas->Update();
        canvas->TweenIn();
        Step();
        EXPECT_TRUE(UIManager::m_uiComponents.empty()) << "what a late answer built has gone, too";
    }
}

/// Draws by a name in the notes.
struct Pen : IUIDrawer {
    Pen(Notes* notes, std::string name) : m_notes(notes), m_name(std::move(name)) {}
    void Draw(UIComponent*) override { m_notes->Add(m_name); }
    void Destroy() override { m_notes->Add("no " + m_name); }
    Ref<Notes> m_notes;
    std::string m_name;
};

TEST_F(Components, AreDrawnByTheirHandlerAndDrawer) {
    Ref<Notes> notes = New<Notes>();
    auto* component = New<UIComponent>(nullptr);
    component->SetDrawHandler({notes, [notes = notes.Get()](UIComponent*) { notes->Add("old"); }});
    // Replaces the first handler, so "old" isn't noted. The plain pointer in the lambda stays
    // valid because the local notes outlives the component.
    component->SetDrawHandler({notes, [notes = notes.Get()](UIComponent*) { notes->Add("handler"); }});
    component->m_drawer =
        New<DrawerCombiner>(std::vector<Ref<IUIDrawer>>{New<Pen>(notes, "face"), New<Pen>(notes, "bevel")});
    component->Update();
    EXPECT_EQ(notes->Take(), "handler, face, bevel");
    component->Destroy();
    EXPECT_EQ(notes->Take(), "no face, no bevel");
}

struct Footer : UICanvas, Corbeline::IFooter {
    // Reads the container's anchor, so the container has to be constructed before its footer.
    void Construct(Corbeline::IContainer* container) { UICanvas::Construct(container->m_uiAnchor); }
    void EnableButtons() override { Enable(); }
    void DisableButtons() override { Disable(); }
};

struct Panel : UICanvas, Corbeline::IContainer, Corbeline::IPopup {
    // Bases are built in the order they are listed, so UICanvas and IContainer exist when Self()
    // is passed to IPopup.
    Panel() : IPopup(Self()) {}
    void Construct() {
        UICanvas::Construct(nullptr);
        m_uiAnchor = New<UICanvas>(this);
    }
};

TEST_F(Components, AreElementsOfPopups) {
    auto* panel = New<Panel>();
    panel->m_footer = Add<Footer>(panel, {.height = 0.1 * ParentHeight});
    EXPECT_EQ(panel->m_footer.Component()->m_parent, panel->m_uiAnchor);
    panel->m_footer->DisableButtons();
    EXPECT_TRUE(panel->m_footer.Component()->m_disabled);
    // An element that wasn't set tests as false, and using it throws instead of following a null
    // pointer.
    EXPECT_FALSE(panel->m_header);
    EXPECT_THROW(panel->m_header->Tabs(), std::exception);
}

}  // namespace
