/*
 * Drives the level editor with simulated fingers, keys and wheel, and checks what becomes of the
 * level. Each test starts with a new level of two stones and a running EditorState; in the frames
 * run by Step the editor takes in the input, moves the selection through gizmos and records undo
 * steps. Results are read at two ends: from the graph nodes, which are the level's data, and from
 * the bodies of the Stones assembled from them. Level, undo steps and editor settings are static,
 * so SetUp and TearDown have to reset them between tests.
 */
#include "editor/Assemblage.h"
#include "editor/DrawSolution.h"
#include "editor/EditorState.h"
#include "editor/Gizmo.h"
#include "editor/UndoManager.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "physics/ChipmunkProS.h"
#include "support/Framework.h"
#include "ui/core/UIManager.h"

using namespace Corbeline;
using Engine::Key;
using Engine::Input::FingerDown, Engine::Input::FingerMove, Engine::Input::FingerUp;

namespace {

/// A stone on the field that can be touched, with a body.
class Stone final : public Assemblage {
  public:
    TYPE_NAME(Test.Stone)
    void Construct(GraphElement* element) {
        Assemblage::Construct(element);
        TransformC* tc = TransformS::AddComponent(m_entity, element->m_position, element->m_rotation);
        // The body hangs on this transform, so that PlaceOfStone can read through it where the
        // stone stands.
        m_body = ChipmunkProS::AddKinematicBody(tc, {ucpCircleShape(2)});
        CreateGraphElementTouchArea(2.0f);
        CreateGraphElementTouchArea(8.0f);  // has one already
    }
    Handle<ChipmunkBodyC> m_body;
};
// Nodes name their class as text, "Test.Stone", so these have to be registered before a level is
// assembled.
constexpr AssemblageMaker kStones[] = {AssemblageClass<Stone>()};

class EditorTest : public ScreenTest {
  protected:
    void SetUp() override {
        ScreenTest::SetUp();
        UIManager::Initialize();
        ChipmunkProS::Initialize();
        AddAssemblageClasses(kStones);
        // These are static and would keep what an earlier test left in them. With discrete moves
        // off, a stone goes where it is dragged and not to a grid.
        EditorState::m_discreteMove = false;
        EditorState::m_currentTool = EditorTool::None;
        EditorState::m_zoomCurrent = 50;
        EditorState::m_editorCameraPos = Vector2(0);
        EditorState::m_editorCameraIsFixed = false;
        // The level comes first because Layer() reads it, and the stones are added before it is
        // assembled so that they get their Stone objects with it. A field of 30 by 20 reaches from
        // -15 to 15 and from -10 to 10, which is where drags end.
        LevelManager::NewLevel(30, 20);
        m_stone = AddStone(Layer(), {0, 0, 0});
        m_other = AddStone(Layer(), {10, 5, 0});
        LevelManager::AssembleCurrentLevel();
        m_machine = New<StateMachine>();
        m_editor = New<EditorState>();
        m_machine->ChangeState(m_editor);
        // Lets the new state start before a test sends any input.
        Step(2);
    }
    void TearDown() override {
        // The state goes before the level and the UI that it works on. The undo steps are dropped
        // too: they refer to nodes of this level, and the tests count them from zero.
        m_machine->Destroy();
        m_machine = nullptr;
        m_editor = nullptr;
        m_stone = m_other = nullptr;
        UndoManager::Purge();
        LevelManager::DestroyCurrentLevel();
        UIManager::Shutdown();
        ScreenTest::TearDown();
        ChipmunkProS::Shutdown();
    }
    void DuringStates() override {
        // There is no machine until SetUp makes one, and none again once TearDown has let go of
        // it. Physics runs after the editor within the same frame.
        if (m_machine) m_machine->Update();
        ChipmunkProS::Update(Main::m_dt);
    }

    static LevelLayer* Layer() { return LevelManager::m_currentLevel->m_currentLayer; }
    // Adds only the node; its Stone appears when the level or the node itself is assembled. The
    // position is a place in the level even for a node below another one, not an offset from the
    // parent.
    static GraphNode* AddStone(GraphNode* parent, Vector3 position) {
        auto* node = New<GraphNode>(GraphNodeType::Normal, "Stone");
        node->m_position = position;
        node->m_assembleClassType = "Test.Stone";
        parent->AddElement(node);
        return node;
    }

    // Holds for the camera as it stands now; a pixel has to be worked out again once the view has
    // moved.
    static Vector2 PixelOf(Vector3 place) { return Vector2(CameraS::m_mainCamera->WorldToScreen(place)); }
    void Tap(Vector2 pixel) {
        FingerDown(0, pixel);
        // The editor has to see the finger down in a frame of its own before it goes up.
        Step(2);
        FingerUp(0, pixel);
        Step(2);
    }
    /// Slowly, so that the gizmo has caught up.
    void Drag(Vector2 from, Vector2 to) {
        FingerDown(0, from);
        Step(2);
        for (int i = 1; i <= 10; ++i) {
            FingerMove(0, from + (to - from) * (static_cast<float>(i) / 10));
            Step();
        }
        // The finger rests at its goal meanwhile, so that lifting it does not cut the move short.
        Step(60);
        FingerUp(0, to);
        Step(2);
    }
    // The buttons move with their gizmo and are seen by the UI camera, not the main one, so their
    // pixel is looked up anew after a move.
    static Vector2 ButtonPixel(const char* name) {
        for (const Entity* entity : EntityManager::GetEntitiesByTag("TransformGizmo")) {
            for (const TransformC* tc : EntityManager::GetComponentsByEntity<TransformC>(entity)) {
                if (tc->transform->Name() == name)
                    return Vector2(CameraS::m_uiCamera->WorldToScreen(tc->transform->Position()));
            }
        }
        // ASSERT macros need a function that returns nothing, so the failure is noted here and the
        // test goes on with a pixel of no meaning.
        ADD_FAILURE() << "no " << name;
        return Vector2(0);
    }
    // Gives ids and not pointers, because an element that was removed and brought back by undo is
    // found again under its old id.
    static std::vector<uint32_t> Selected() {
        std::vector<uint32_t> ids;
        for (const Ref<GraphElement>& element : GizmoManager::GetSelection())
            ids.push_back(element->m_id);
        return ids;
    }
    // The place of the body, while m_position is that of the node; the tests compare both to see
    // that they agree. The node must have been assembled, or at(0) throws.
    static Vector3 PlaceOfStone(const GraphElement* node) {
        return dynamic_cast<Stone*>(node->m_assembledClasses.at(0).Get())->m_body->TC->transform->Position();
    }

    Ref<StateMachine> m_machine;
    Ref<EditorState> m_editor;
    Ref<GraphNode> m_stone, m_other;
};

void ExpectNear(Vector3 place, Vector3 expected, float tolerance = 0.1f) {
    EXPECT_LT(glm::distance(place, expected), tolerance) << place.x << " " << place.y << " " << place.z;
}

}  // namespace

TEST_F(EditorTest, ATapSelectsADragMovesAndATapOnTheGroundDeselects) {
    Tap(PixelOf({0, 0, 0}));
    EXPECT_EQ(Selected(), std::vector{m_stone->m_id});
    EXPECT_TRUE(m_stone->m_selected);
    ASSERT_EQ(GizmoManager::GetParentGizmos().size(), 1u);

    Drag(PixelOf({0, 0, 0}), PixelOf({6, -4, 0}));
    ExpectNear(m_stone->m_position, {6, -4, 0});
    ExpectNear(PlaceOfStone(m_stone), {6, -4, 0});
    EXPECT_TRUE(LevelManager::m_currentLevel->m_changed);

    // The goal lies outside the field, so the stone stops in its corner.
    Drag(PixelOf({6, -4, 0}), PixelOf({40, 30, 0}));
    ExpectNear(m_stone->m_position, {15, 10, 0});

    Tap(PixelOf({-12, -8, 0}));
    EXPECT_TRUE(Selected().empty());
    EXPECT_TRUE(GizmoManager::GetParentGizmos().empty());
    ExpectNear(PlaceOfStone(m_stone), {15, 10, 0});

    // Selecting, two moves and deselecting are one step each. That is why the first undo brings
    // back the selection and only the second moves the stone.
    ASSERT_EQ(UndoManager::m_steps.size(), 4u);
    UndoManager::Undo();
    EXPECT_EQ(Selected(), std::vector{m_stone->m_id});
    UndoManager::Undo();
    ExpectNear(PlaceOfStone(m_stone), {6, -4, 0});
    UndoManager::Undo();
    ExpectNear(PlaceOfStone(m_stone), {0, 0, 0});
    UndoManager::Redo();
    ExpectNear(PlaceOfStone(m_stone), {6, -4, 0});
}

TEST_F(EditorTest, UndoInADragTakesItBack) {
    const Vector2 middle = PixelOf({0, 0, 0});
    Tap(middle);
    FingerDown(0, middle);
    Step(2);
    FingerMove(0, middle + Vector2(40, 0));
    Step(10);
    EXPECT_GT(m_stone->m_position.x, 1);
    // The finger is still down, 40 pixels off. The frame after the undo would show if it pulled
    // the stone along again.
    UndoManager::Undo();
    Step();
    ExpectNear(PlaceOfStone(m_stone), {0, 0, 0});
    FingerUp(0, middle + Vector2(40, 0));
    Step(2);
    // The tap and the drag that was taken back, which stays in the list; lifting the finger adds
    // no third.
    EXPECT_EQ(UndoManager::m_steps.size(), 2u);
}

TEST_F(EditorTest, ButtonsTurnCopyRemoveAndFlip) {
    Tap(PixelOf({0, 0, 0}));
    // These pixels serve for both drags, which works because the first one leaves the stone at
    // angle 0.
    const Vector2 button = ButtonPixel("GizmoRotateTC"), middle = PixelOf({0, 0, 0});
    // Only the direction from the middle counts: twice as far on the same line is no turn, while
    // (50, 50) lies a quarter turn away from the button.
    Drag(button, middle + (button - middle) * 2.0f);
    EXPECT_NEAR(m_stone->m_rotation.z, 0, 1) << "straight away from the middle";
    Drag(button, middle + Vector2(50, 50));
    EXPECT_NEAR(m_stone->m_rotation.z, 90, 1);

    Tap(ButtonPixel("GizmoFlipTC"));
    EXPECT_TRUE(m_stone->m_flipped);
    UndoManager::Undo();
    EXPECT_FALSE(m_stone->m_flipped);

    Tap(ButtonPixel("GizmoCopyTC"));
    ASSERT_EQ(Layer()->m_childElements.size(), 3u);
    // The copy is put at the front of the layer. It stands 15 from the stone on a diagonal: 15 *
    // 0.707 = 10.6.
    const Ref<GraphElement> copy = Layer()->m_childElements[0];
    EXPECT_EQ(Selected(), std::vector{copy->m_id});
    ExpectNear(copy->m_position, Vector3(10.6f, -10.6f, 0), 0.2f);
    EXPECT_EQ(copy->m_assembledClasses.size(), 1u);

    Tap(ButtonPixel("GizmoRemoveTC"));
    EXPECT_EQ(Layer()->m_childElements.size(), 2u);
    EXPECT_TRUE(Selected().empty());
    // The first undo brings the removed copy back, selected and assembled. The second takes back
    // the copying together with the change of selection, so the stone is selected again.
    UndoManager::Undo();
    EXPECT_EQ(Selected(), std::vector{copy->m_id});
    EXPECT_EQ(Layer()->GetElement(copy->m_id)->m_assembledClasses.size(), 1u);
    UndoManager::Undo();
    EXPECT_EQ(Layer()->m_childElements.size(), 2u);
    EXPECT_EQ(Selected(), std::vector{m_stone->m_id});
    // Copies and removes once more, which ends at two elements again.
    UndoManager::Redo();
    UndoManager::Redo();
    EXPECT_EQ(Layer()->m_childElements.size(), 2u);
}

TEST_F(EditorTest, LinksGoToTheNearestNodeWithinReach) {
    Tap(PixelOf({0, 0, 0}));
    // The goal misses the middle of m_other at {10, 5} by about 2.2, more than the radius 2 of its
    // circle, so the link has to find a node near by.
    Drag(ButtonPixel("GizmoLinkTC"), PixelOf({8, 4, 0}));
    ASSERT_EQ(m_stone->m_outputs.size(), 1u);
    EXPECT_EQ(m_stone->m_outputs[0]->m_end, m_other);
    EXPECT_EQ(m_stone->m_outputs[0]->m_parentElement, Layer());
    EXPECT_FALSE(m_other->m_selected);
    EXPECT_TRUE(Selected().empty());

    Tap(PixelOf({0, 0, 0}));
    Drag(PixelOf({0, 0, 0}), PixelOf({-6, -4, 0}));
    // Asks m_inputs at each call, because undoing a removal may put another link object there.
    const auto linkStart = [&] { return m_other->m_inputs.at(0)->m_points.front(); };
    ExpectNear(linkStart(), {-6, -4, 0});
    Tap(ButtonPixel("GizmoRemoveTC"));
    // Removing a node also takes its links from the nodes at their other ends.
    EXPECT_TRUE(m_other->m_inputs.empty());
    UndoManager::Undo();
    ASSERT_EQ(m_other->m_inputs.size(), 1u);
    // The link has to start at the element that is in the level now, so that one is looked up by
    // its id.
    EXPECT_EQ(m_other->m_inputs[0]->m_start, Layer()->GetElement(m_stone->m_id));
    UndoManager::Undo();
    ExpectNear(linkStart(), {0, 0, 0});
}

TEST_F(EditorTest, ANodeTakesThoseBelowItAlong) {
    const Ref<GraphNode> inner = AddStone(m_stone, {4, 0, 0});
    // The level has been assembled already, so a node added now has to be assembled by itself.
    inner->Assemble();
    // A tap on the inner stone selects the outer one, and the drag then moves both: {4, 0} goes by
    // {-6, -4} to {-2, -4}.
    Tap(PixelOf({4, 0, 0}));
    Drag(PixelOf({0, 0, 0}), PixelOf({-6, -4, 0}));
    ExpectNear(inner->m_position, {-2, -4, 0});
    ExpectNear(PlaceOfStone(inner), {-2, -4, 0});
    const Vector2 button = ButtonPixel("GizmoRotateTC"), middle = PixelOf({-6, -4, 0});
    Drag(button, middle + Vector2(50, 50));  // by a quarter
    // The offset (4, 0) from the outer stone turns into (0, 4), and {-6, -4} plus that is {-6, 0}.
    ExpectNear(inner->m_position, {-6, 0, 0});
    EXPECT_NEAR(inner->m_rotation.z, 90, 1);
    // Deselects, to see that the inner stone keeps its place when no gizmo holds it any more.
    Tap(PixelOf({12, -8, 0}));
    Step();
    ExpectNear(PlaceOfStone(inner), {-6, 0, 0});
    for (int i = 0; i < 3; ++i)  // the tap, the turn, the move
        UndoManager::Undo();
    ExpectNear(inner->m_position, {4, 0, 0});
    ExpectNear(PlaceOfStone(inner), {4, 0, 0});
}

TEST_F(EditorTest, DrawingEndsWithItsKey) {
    const auto press = [](Key key) {
        Engine::Input::KeyDown(key);
        Engine::Input::KeyUp(key);
    };
    // The key is up again before a frame has run, so no tool may be left on without a key that
    // could end it.
    press(Key::LeftShift);  // within one frame
    Step(3);
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::None);

    Engine::Input::KeyDown(Key::LeftAlt);
    Step();
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::DrawSub);
    Engine::Input::KeyDown(Key::Z);
    Engine::Input::KeyUp(Key::LeftAlt);
    Step(2);
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::None) << "also while the view zooms";
    Engine::Input::KeyUp(Key::Z);
}

TEST_F(EditorTest, OneTopElementIsSelected) {
    GraphNode* inner = AddStone(m_stone, {2, 0, 0});
    // An element stands for the topmost node above it, and one node is selected at a time: of the
    // two given here, the last one wins.
    GizmoManager::SetSelection({m_other, inner});
    EXPECT_EQ(Selected(), std::vector{m_stone->m_id});
    // The inner stone stands for the outer one here too, and below also when it comes to whether
    // it may be selected.
    GizmoManager::RemoveFromSelection(inner);
    EXPECT_TRUE(Selected().empty());
    m_stone->m_isSelectable = false;
    GizmoManager::AddToSelection(inner);
    EXPECT_TRUE(Selected().empty());

    GizmoManager::SetSelection({m_other});
    // Creates the gizmo right away, so that there is one to clear up when the level is replaced.
    GizmoManager::Update();
    LevelManager::NewLevel(10, 10);
    Step();
    EXPECT_TRUE(Selected().empty());
    EXPECT_TRUE(GizmoManager::GetParentGizmos().empty());
}

TEST_F(EditorTest, GridAndDistanceFromTheParentLimitMoves) {
    // Makes two inherited functions public, so that they can be checked without a drag.
    struct Probe final : ChildGizmo {
        using ChildGizmo::DiscreteMove, ChildGizmo::LimitPosition;
    };
    GraphNode* inner = AddStone(m_stone, {5, 0, 0});
    inner->m_minDistanceFromParent = 4;
    inner->m_maxDistanceFromParent = 8;
    inner->Assemble();
    auto* gizmo = New<Probe>(GraphElements{inner});
    // x and y are rounded down, also below zero: -0.2 becomes -1 and not 0. z is kept.
    EXPECT_EQ(gizmo->DiscreteMove({-0.2f, 1.9f, 3}), Vector3(-1, 1, 3));
    // The parent stands at the origin. A place too near or too far is moved along its own
    // direction to distance 4 or 8; one at 6 is left alone.
    ExpectNear(gizmo->LimitPosition({0, 2, 0}), {0, 4, 0}, 1e-3f);
    ExpectNear(gizmo->LimitPosition({-14, 0, 0}), {-8, 0, 0}, 1e-3f);
    ExpectNear(gizmo->LimitPosition({6, 0, 0}), {6, 0, 0}, 1e-3f);
    gizmo->Destroy();
}

TEST_F(EditorTest, OnlyTheLastStepsCanBeUndone) {
    const auto move = [&](float x) {
        const Vector3 before = m_stone->m_position;
        m_stone->m_position.x = x;
        // The action enters itself into the UndoManager when it is made. It is told only the old
        // place, so the stone has to be at the new one by then.
        New<MoveUndoAction>(GraphElements{m_stone}, std::vector{before});
    };
    for (int i = 1; i <= 11; ++i)
        move(static_cast<float>(i));
    // Ten steps are kept, so of the eleven moves the one from 0 to 1 is lost and x ends at 1. The
    // undos left over do nothing.
    for (int i = 0; i < 20; ++i)
        UndoManager::Undo();
    EXPECT_EQ(m_stone->m_position.x, 1);
    UndoManager::Redo();
    UndoManager::Redo();
    // The two redos led to 3. A new move drops the steps that could still be redone, so the next
    // redo changes nothing.
    move(20);
    UndoManager::Redo();
    EXPECT_EQ(m_stone->m_position.x, 20);
    UndoManager::Undo();
    EXPECT_EQ(m_stone->m_position.x, 3);
    // From 1 to 2, from 2 to 3 and from 3 to 20; the last one is undone but still in the list.
    EXPECT_EQ(UndoManager::m_steps.size(), 3u);
}

TEST_F(EditorTest, OneFingerMovesTheViewAndTwoZoomIt) {
    // Gives the place in the level under a pixel, with the zoom as the depth from the camera.
    const auto under = [](Vector2 pixel) {
        return CameraS::m_mainCamera->ScreenToWorld({pixel, EditorState::m_zoomCurrent});
    };
    FingerDown(0, {100, 200});
    Step(2);
    FingerMove(0, {140, 200});
    Step();
    // Taken after the first move, when the view follows the finger already. From then on this
    // place has to stay under it.
    const Vector3 grabbed = under({140, 200});
    FingerMove(0, {180, 160});
    Step(60);
    ExpectNear(under({180, 160}), grabbed);
    FingerUp(0, {180, 160});
    Step(2);
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::None);
    EXPECT_TRUE(UndoManager::m_steps.empty());

    const auto pinch = [&](float from, float to) {
        // The middle stays where it is, so that only the distance between the fingers changes.
        const Vector2 middle(200, 60);
        FingerDown(0, middle - Vector2(from, 0));
        FingerDown(1, middle + Vector2(from, 0));
        Step(2);
        for (int i = 1; i <= 20; ++i) {
            const Vector2 apart(Lerp(from, to, static_cast<float>(i) / 20), 0);
            FingerMove(0, middle - apart);
            FingerMove(1, middle + apart);
            Step(2);
        }
        for (int finger : {0, 1})
            FingerUp(finger, middle);
        Step(3);
    };
    pinch(40, 80);
    // SetUp left the zoom at 50; fingers that end twice as far apart bring the camera nearer.
    EXPECT_LT(EditorState::m_zoomCurrent, 40);
    EditorState::m_editorCameraIsFixed = true;
    const float zoom = EditorState::m_zoomCurrent;
    pinch(40, 80);
    EXPECT_EQ(EditorState::m_zoomCurrent, zoom);
}

TEST_F(EditorTest, KeysAndTheWheelZoomWithinLimits) {
    // A leads the zoom towards 0 and Z towards 1. Both stay down until shortly before the wheel is
    // turned.
    Engine::Input::KeyDown(Key::A);
    Step(200);
    EXPECT_EQ(EditorState::GetZoom(), 0);
    Engine::Input::KeyDown(Key::Z);
    Step();
    EXPECT_EQ(EditorState::GetZoom(), 0) << "A comes first";
    EditorState::m_editorCameraIsFixed = true;
    Step(200);
    EXPECT_EQ(EditorState::GetZoom(), 1) << "and does nothing while the camera is fixed";
    Engine::Input::KeyUp(Key::A);
    Engine::Input::KeyUp(Key::Z);
    EditorState::m_editorCameraIsFixed = false;
    // Both keys are up, so a change can only come from the wheel, and at 1 there is only room
    // downwards.
    Engine::Input::TurnWheel(1);
    Step(2);
    EXPECT_LT(EditorState::GetZoom(), 1);
}

TEST_F(EditorTest, StrokesGoToThePainter) {
    // Writes down starts and ends in their order but only counts the draws, whose number depends
    // on the frames.
    struct Painter final : DrawSolution {
        void Initialize() override {}
        void CreateBrush(float) override {}
        void StartDraw(Vector2) override { m_text += "start "; }
        void Draw(Vector2, float, Engine::TouchType) override { ++m_draws; }
        void EndDraw() override { m_text += "end"; }
        std::string m_text;
        int m_draws = 0;
    };
    struct PaintingState final : EditorState {
        void Construct() { EditorState::Construct(); }
        using EditorState::m_drawSolution;
    };
    // Held by the test too, so that its text can still be read after the state has been left.
    Ref<Painter> painter = New<Painter>();
    auto* state = New<PaintingState>();
    state->m_drawSolution = painter;
    m_machine->ChangeState(state);
    Step(2);
    Engine::Input::KeyDown(Key::LeftShift);
    Step();
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::DrawAdd);
    Drag({50, 50}, {90, 50});
    EXPECT_EQ(painter->m_text, "start end");
    EXPECT_GT(painter->m_draws, 10);
    Engine::Input::KeyUp(Key::LeftShift);
    Step();
    EXPECT_EQ(EditorState::m_currentTool, EditorTool::None);

    Engine::Input::KeyDown(Key::LeftShift);
    Step();
    FingerDown(0, {50, 50});
    Step(2);
    // The finger is still down, so the end of this stroke has to come from leaving the state.
    m_machine->ChangeState(New<EditorState>());
    Step();
    EXPECT_EQ(painter->m_text, "start endstart end") << "also when the screen goes first";
}

TEST_F(EditorTest, AnAssemblageLosesEachEntityOnce) {
    auto* stone = dynamic_cast<Stone*>(m_stone->m_assembledClasses.at(0).Get());
    Entity* extra = EntityManager::AddEntity();
    Entity* another = EntityManager::AddEntity();
    // With the stone's own entity the list now has three.
    stone->m_assembledEntities.insert(stone->m_assembledEntities.end(), {extra, another});
    stone->RemoveAssembledEntity(extra);
    EXPECT_EQ(stone->m_assembledEntities.size(), 2u);
    // Goes past the assemblage, whose list still names this entity although its place is then
    // taken by the next one. Destroy has to notice that and leave the next one alone.
    EntityManager::RemoveEntity(another, true, true);
    Entity* next = EntityManager::AddEntity();  // takes the free place
    stone->Destroy();
    EXPECT_TRUE(stone->m_assembledEntities.empty());
    Step();
    EXPECT_TRUE(next->m_active);
    // The stone is destroyed already, so its node lets go of it before TearDown destroys the
    // level.
    m_stone->m_assembledClasses.clear();
}
