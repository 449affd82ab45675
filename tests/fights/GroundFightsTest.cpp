/*
 * Tests ground that can be painted and worn away: painting it in the editor, storing and loading
 * it, fighting around it and clearing it up. One fixture sets up the interface and the kind of
 * rock, and a second adds an editor that is driven by simulated keys and fingers at several screen
 * sizes. Ground lives in the static layers of AutoGeometryManager, where a value of about 200 or
 * more is solid rock. Leaving a battle has to empty those layers, and this is checked after each
 * test.
 */
#include <cmath>
#include <iostream>

#include "Battlefield.h"
#include "Long.h"
#include "editor/EditorState.h"
#include "framework/CameraS.h"
#include "level/LevelSerializer.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/AutoGeometryNode.h"
#include "tools/ground/GroundBrushes.h"
#include "ui/core/UIManager.h"

namespace Brindlemark {
namespace {

using namespace Corbeline;
using EndResult = BattleFight::EndResult;

/// Rock that battles wear away.
class SoftRock final : public AutoGeometryElement {
  public:
    TYPE_NAME(Test.SoftRock)
    SoftRock() { m_destructible = true; }
};
constexpr Maker<AutoGeometryElement> kKinds[] = {MakerOf<AutoGeometryElement, SoftRock>()};

struct PaintingState final : EditorState {
    void Construct() {
        EditorState::Construct();
        m_drawSolution = New<AutoGeometryDrawSolution>();
    }
};

class GroundFights : public Battlefield {
  protected:
    // The rock's kind is registered before any test loads a level that contains it.
    void SetUp() override {
        Battlefield::SetUp();
        UIManager::Initialize();
        AddGroundKinds(kKinds);
    }
    void TearDown() override {
        // The battle goes first, as it owns the ground. Then no layer may be left, and the
        // interface and the base follow in the reverse order of SetUp.
        LeaveBattle();
        EXPECT_TRUE(AutoGeometryManager::m_layers.empty());
        UIManager::Shutdown();
        Battlefield::TearDown();
    }

    // The level must already contain a ground node, since callers use the result without checking
    // for null.
    AutoGeometryNode* Ground() const {
        return dynamic_cast<AutoGeometryNode*>(
            m_battle->m_currentLevel->m_currentLayer->GetElement(AutoGeometryNode::kName));
    }
    /// They begin far enough from the middle for a rock between them.
    void FightWithNewcomers() {
        constexpr float kBack = 5;
        for (const Side side : {Side::Left, Side::Right})
            AddArmy(m_game->newArmy, 1, side, kBack);
        Start();
    }
};

/// On a wide screen, a tablet and a phone.
class PaintedGround : public GroundFights, public testing::WithParamInterface<std::pair<int, int>> {
  protected:
    // Set in the constructor because the test framework runs SetUp after it, and the size has to
    // be known by then.
    PaintedGround() { std::tie(m_screenWidth, m_screenHeight) = GetParam(); }

    // The editor keeps its tool, zoom and camera in static members, so they are reset each time.
    // Otherwise the places that a finger touches would depend on the last use.
    void OpenEditor() {
        EditorState::m_discreteMove = false;
        EditorState::m_currentTool = EditorTool::None;
        EditorState::m_zoomCurrent = 40;
        EditorState::m_editorCameraPos = Vector2(0);
        EditorState::m_editorCameraIsFixed = false;
        CameraS::m_mainCamera->m_orthographic = false;
        m_machine = New<StateMachine>();
        m_machine->ChangeState(New<PaintingState>());
        Step(2);
    }
    void CloseEditor() {
        m_machine->Destroy();
        m_machine = nullptr;
        Step(2);
    }
    // Updates the editor along with the other states, as long as one is open.
    void DuringStates() override {
        if (m_machine) m_machine->Update();
        Battlefield::DuringStates();
    }
    void TearDown() override {
        // A test that stops early may leave the editor open. It has to go before the ground that
        // it edits.
        if (m_machine) CloseEditor();
        GroundFights::TearDown();
    }

    /// Rubs over a place with a finger while a drawing key is down.
    void Rub(Engine::Key tool, Vector2 place, int rounds) {
        // The finger circles with a radius of 1 around a point one less in x and y than the place.
        // For {0, 0}, step 0 touches (0, -1). Ten steps of 0.6 make up 6 radians, not quite a full
        // turn.
        const auto pixelOf = [&](int step) {
            const float angle = static_cast<float>(step) * 0.6f;
            const Vector2 at = place + Vector2(std::cos(angle), std::sin(angle)) - 1.0f;
            return Vector2(CameraS::m_mainCamera->WorldToScreen(Vector3(at, 0)));
        };
        // The key goes down a step before the finger and up after it, so the whole stroke falls
        // within the time the tool is chosen.
        Engine::Input::KeyDown(tool);
        Step();
        Engine::Input::FingerDown(0, pixelOf(0));
        Step(2);
        for (int step = 1; step < rounds * 10; ++step) {
            Engine::Input::FingerMove(0, pixelOf(step));
            Step();
        }
        Engine::Input::FingerUp(0, pixelOf(rounds * 10 - 1));
        Step(2);
        Engine::Input::KeyUp(tool);
        Step();
    }

    Ref<StateMachine> m_machine;
};

TEST_P(PaintedGround, IsStoredAndFoughtOn) {
    m_battle->m_currentLevel->m_currentLayer->AddElement(New<AutoGeometryNode>(New<SoftRock>()));
    Ground()->Assemble();
    OpenEditor();
    // As the checks below show, the left Shift key adds rock and the left Alt key takes it away.
    Rub(Engine::Key::LeftShift, {0, 0}, 3);
    AutoGeometryLayer* rock = AutoGeometryManager::m_layers.at(0);
    EXPECT_GT(rock->ReadDataFromWorldPos({0, 0}), 200);
    // Lies at the edge of the rock, within reach of the next stroke, while {0, -1} is out of reach
    // and must stay solid.
    const uint8_t before = rock->ReadDataFromWorldPos({0, 3});
    Rub(Engine::Key::LeftAlt, {0, 5}, 2);
    EXPECT_LT(rock->ReadDataFromWorldPos({0, 3}), before);
    EXPECT_GT(rock->ReadDataFromWorldPos({0, -1}), 200);
    CloseEditor();
    const Mask painted = rock->GetMask();
    const Bytes stored = LevelSerializer::SerializeLevelToBytes(m_battle->m_currentLevel);
    // Called by hand to throw away everything live, so that the ground below can come from the
    // stored bytes alone. SetUp has to follow, because the framework calls TearDown once more at
    // the end.
    TearDown();
    SetUp();

    NewBattle(stored);
    // Fetched again, as the old layer went with the old battle.
    rock = AutoGeometryManager::m_layers.at(0);
    EXPECT_EQ(rock->GetMask(), painted);
    // Loaded ground must still be open to editing, not just to fighting.
    OpenEditor();
    Rub(Engine::Key::LeftShift, {0, -3}, 1);
    CloseEditor();
    EXPECT_NE(rock->GetMask(), painted);

    // Taken before the fight, to be compared with the worn rock and again with the reverted one.
    const Mask whole = rock->GetMask();
    Ground()->SaveGroundBeforePlay();
    FightWithNewcomers();
    int inRock = 0, stopped[2] = {};
    std::set<const Unit*> passed;
    for (int tick = 0; tick < 5 * 60 * 60 && !m_battle->m_ended; ++tick) {
        Tick();
        // Takes a bite out of the rock in mid-battle, so the armies also have to cope with ground
        // that changes under way.
        if (tick == 600) rock->PaintWithBrush(Brush(4, false, 1, 0.5f), {0, 1}, AGDrawMode::SUB, true);
        const auto& units = BrindlemarkUnitSystem::Get().m_singleUnits;
        for (const Unit* unit : units) {
            if (unit->m_dead || !unit->m_cmb) continue;
            constexpr uint32_t kStopped =
                CollisionLayers::PlayerGroundLayer | CollisionLayers::EnemyGroundLayer;
            if (!(unit->m_cmb->shapes.at(0).categories & kStopped)) continue;  // priests walk through
            const Vector2 place = ChipmunkProWrapper::ucpBodyGetPos(unit->m_cmb->body);
            // Counts units per tick, so a single soldier inside the rock for a single tick is
            // enough to fail.
            inRock += rock->ReadDataFromWorldPos(place) >= 200;
            // Counts ticks spent within 5 of the middle, which shows that each side got as far as
            // the rock.
            stopped[unit->m_enemy] += glm::length(place) < 5;
            // The left army starts at negative x and the right one at positive x, so crossing 0
            // means having got past the middle.
            if (unit->m_enemy ? place.x < 0 : place.x > 0) passed.insert(unit);
        }
    }
    EXPECT_TRUE(m_battle->m_ended);
    EXPECT_EQ(inRock, 0);
    EXPECT_GT(stopped[0], 0);
    EXPECT_GT(stopped[1], 0);
    EXPECT_GT(passed.size(), 0u) << "they go round it";
    EXPECT_NE(rock->GetMask(), whole);
    Ground()->RevertGroundFromPlay();
    EXPECT_EQ(rock->GetMask(), whole);
}

INSTANTIATE_TEST_SUITE_P(Screens, PaintedGround,
                         testing::Values(std::pair(1600, 900), std::pair(1200, 900), std::pair(1900, 900)));

// Neither army may gain by ground. The rock is the left army's in half of the battles, and mirrored, the
// right one's in the others.
TEST_F(GroundFights, EndWithAWinner) {
    const Bytes level = LevelWithRock(m_rank, {0, 0}, 6);
    const int battles = WholeOrShort(40, 2);
    for (const bool hasGround : {false, true}) {
        int left = 0, right = 0;
        for (int battle = 0; battle < battles; ++battle) {
            const bool isLefts = battle % 2 == 0;
            // Empty bytes stand for a side without ground. In battle 0 the left army brings the
            // rock, in battle 1 the right one, and on the bare field neither does.
            NewBattle(hasGround && isLefts ? level : Bytes(), hasGround && !isLefts ? level : Bytes());
            FightWithNewcomers();
            const EndResult result = FightToTheEnd();
            left += result == EndResult::Victory;
            right += result == EndResult::Defeat;
        }
        // A battle without a winner would be missing from the sum. How the victories are shared
        // out is printed, not checked, since chance plays a part.
        EXPECT_EQ(left + right, battles);
        std::cout << (hasGround ? "around a rock" : "on the bare field") << ": left " << left << ", right "
                  << right << "\n";
    }
}

TEST_F(GroundFights, LeaveNothingBehind) {
    // Starts from the same seed each time, so two calls give the same digest unless something from
    // an earlier battle has an influence.
    const auto fight = [&] {
        BrindlemarkUnitSystem::StartFrom({});
        FightWithNewcomers();
        Tick(900);
        return Digest();
    };
    NewBattle();
    const uint64_t before = fight();
    NewBattle();
    // Counted on a fresh field before any army is added, and compared below at the same point.
    const int bodies = ChipmunkProWrapper::ucpGetTotalBodyCount();

    // The opponent's was stored on a larger field, and as the left army's.
    NewBattle(LevelWithRock(m_rank, {-3, 4}, 6), LevelWithRock(9, {-3, -4}, 8));
    // The next line reads the second layer, so both must exist.
    ASSERT_EQ(AutoGeometryManager::m_layers.size(), 2u);
    // The right army's rock was stored at x = -3 and must now lie at 3, mirrored in x while y
    // stays the same.
    EXPECT_GT(AutoGeometryManager::m_layers[1]->ReadDataFromWorldPos({3, -4}), 200);
    FightWithNewcomers();
    EXPECT_NE(FightToTheEnd(), EndResult::InProgress);
    NewBattle();
    EXPECT_TRUE(AutoGeometryManager::m_layers.empty());
    EXPECT_EQ(ChipmunkProWrapper::ucpGetTotalBodyCount(), bodies);
    // The battle with two rocks in between must leave no trace, down to the last bit of the
    // digest.
    EXPECT_EQ(fight(), before);
}

}  // namespace
}  // namespace Brindlemark
