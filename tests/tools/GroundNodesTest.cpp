#include <climits>

#include "Long.h"
#include "base/Guard.h"
#include "editor/EditorState.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "physics/ChipmunkProS.h"
#include "support/Damage.h"
#include "support/Framework.h"
#include "support/LogReader.h"
#include "tools/AutoGeometryManager.h"
#include "tools/ground/AutoGeometryNode.h"
#include "tools/ground/GroundBrushes.h"
#include "tools/ground/TileEngine.h"
#include "tools/ground/TileEngineNode.h"

using namespace Corbeline;

namespace {

class SoftRock final : public AutoGeometryElement {
  public:
    TYPE_NAME(Test.SoftRock)
    SoftRock() { m_destructible = true; }
};
constexpr Maker<AutoGeometryElement> kKinds[] = {MakerOf<AutoGeometryElement, SoftRock>()};

class GroundNodesTest : public ScreenTest {
  protected:
    void SetUp() override {
        ScreenTest::SetUp();
        ChipmunkProS::Initialize();
        AddGroundClasses();
        AddGroundKinds(kKinds);
        EditorState::m_currentTool = EditorTool::None;
    }
    void TearDown() override {
        LevelManager::DestroyCurrentLevel();
        EditorState::m_currentTool = EditorTool::None;
        EXPECT_TRUE(AutoGeometryManager::m_layers.empty());
        ScreenTest::TearDown();
        ChipmunkProS::Shutdown();
        EndFrame();
    }
    void DuringStates() override {
        AutoGeometryManager::Update();
        TileEngine::Update();
    }

    static LevelLayer* Layer() { return LevelManager::m_currentLevel->m_currentLayer; }
    static AutoGeometryNode* Ground() {
        return dynamic_cast<AutoGeometryNode*>(Layer()->GetElement(AutoGeometryNode::kName));
    }
    static Mask& Stored() { return Ground()->ActiveLayer()->m_data; }
    static Bytes Store() { return LevelSerializer::SerializeLevelToBytes(LevelManager::m_currentLevel); }

    /// A field of 30 x 17 with a boulder in its middle.
    static void NewLevel(AutoGeometryElement* kind) {
        LevelManager::NewLevel(30, 17);
        Layer()->AddElement(New<AutoGeometryNode>(kind));
        LevelManager::AssembleCurrentLevel();
        Ground()->Paint(Brush(7, false, 1, 0.8f), {0, 0}, AGDrawMode::ADD);
    }
};

}  // namespace

TEST_F(GroundNodesTest, LevelsKeepTheirGround) {
    for (const bool isSoft : {false, true}) {
        NewLevel(isSoft ? New<SoftRock>() : New<AutoGeometryElement>());
        const Mask mask = Stored();
        EXPECT_GT(mask.At(15, 8), 200);
        ASSERT_TRUE(LevelManager::LoadLevel(Store(), true));
        ASSERT_EQ(AutoGeometryManager::m_layers.size(), 1u);
        EXPECT_EQ(AutoGeometryManager::m_layers[0]->GetMask(), mask);
        EXPECT_EQ(AutoGeometryManager::GetLayerAtWorldPos({0, 0}, 0), AutoGeometryManager::m_layers[0]);
        EXPECT_FALSE(AutoGeometryManager::GetLayerAtWorldPos({9, 0}, 0));

        Ground()->Paint(Brush(7, false, 1, 0.8f), {3, 0}, AGDrawMode::ADD);
        EXPECT_EQ(Stored() != mask, isSoft) << "only what can be destroyed can also be painted again";
        const Ref<GraphElement> copy = Ground()->DeepCopy();
        EXPECT_EQ(dynamic_cast<AutoGeometryNode&>(*copy).ActiveLayer()->m_data, Stored());
        copy->Dispose();
    }
}

TEST_F(GroundNodesTest, GroundStaysInTheMiddleWhenTheFieldGrows) {
    NewLevel(New<AutoGeometryElement>());
    const Mask mask = Stored();
    const auto readWithField = [](int width, int height) {
        Layer()->m_layerWidth = width;
        Layer()->m_layerHeight = height;
        ASSERT_TRUE(LevelManager::LoadLevel(Store(), true));
    };
    readWithField(51, 29);
    EXPECT_EQ(Stored(), Centred(mask, 51, 29));
    EXPECT_EQ(AutoGeometryManager::m_layers.at(0)->GetMask().width, 51);
    readWithField(30, 17);
    EXPECT_EQ(Stored(), mask);
}

TEST_F(GroundNodesTest, GroundComesBackWithItsLevel) {
    NewLevel(New<AutoGeometryElement>());
    Ground()->Paint(Brush(6, false, 1, 0.8f), {-8, 3}, AGDrawMode::ADD);
    auto* tiles = New<TileEngineNode>(10, 4);
    tiles->m_bytes[3] = 1;
    Layer()->AddElement(tiles);
    tiles->Assemble();
    const Mask mask = Stored();
    LevelManager::ClearCurrentLevel(false);  // as a battle ends
    EXPECT_TRUE(AutoGeometryManager::m_layers.empty());
    LevelManager::ResetCurrentLevel();
    ASSERT_EQ(AutoGeometryManager::m_layers.size(), 1u);
    EXPECT_EQ(AutoGeometryManager::m_layers[0]->GetMask(), mask);
    EXPECT_EQ(tiles->m_bytes[3], 1);

    for (GraphElement* element : {Layer()->m_childElements[0].Get(), Layer()->m_childElements[1].Get()})
        element->Flipped();
    ASSERT_EQ(AutoGeometryManager::m_layers.size(), 1u);
    EXPECT_GT(AutoGeometryManager::m_layers[0]->ReadDataFromWorldPos({8, 3}), 200);
    EXPECT_EQ(AutoGeometryManager::m_layers[0]->ReadDataFromWorldPos({-8, 3}), 0);
    EXPECT_EQ(tiles->m_bytes[6], 1);
}

TEST_F(GroundNodesTest, WhatIsNoGroundIsRefusedOrLeftOut) {
    const auto withField = [](int width, int height) {
        return [=] {
            Layer()->m_layerWidth = width;
            Layer()->m_layerHeight = height;
        };
    };
    const auto withMask = [](size_t size) {
        return [=] {
            Stored().width = 0;
            Stored().bytes.resize(size);
        };
    };
    const auto withTiles = [](int width, int height, size_t size) {
        return [=] {
            auto* tiles = New<TileEngineNode>(1, 1);
            tiles->m_levelWidth = width;
            tiles->m_levelHeight = height;
            tiles->m_bytes.resize(size);
            Layer()->AddElement(tiles);
        };
    };
    const struct {
        const char* why;
        bool isRead;
        std::function<void()> change;
    } kCases[] = {
        {"doesn't fit its field of 0, 17", true, withField(0, 17)},
        {"doesn't fit its field of 30, -1", true, withField(30, -1)},
        {"doesn't fit its field of", true, withField(INT_MIN, INT_MIN)},
        {"doesn't fit its field of", true, withField(INT_MAX, INT_MAX)},
        {"doesn't fit its field of", true, withField(30 * 17, 1025)},
        {"doesn't fit its field of 30, 17", true, withMask(30 * 17 - 1)},
        {"doesn't fit its field of 30, 17", true, withMask(30 * 17 + 1)},
        {"no ground of the kind Test.Lava", true, [] { Ground()->ActiveLayer()->m_name = "Test.Lava"; }},
        {"tiles are no grid", false, withTiles(0, 4, 0)},
        {"tiles are no grid", false, withTiles(-1, -1, 1)},
        {"tiles are no grid", false, withTiles(INT_MIN, 2, 0)},
        {"tiles are no grid", false, withTiles(5, 5, 24)},
    };
    for (const auto& [why, isRead, change] : kCases) {
        SCOPED_TRACE(why);
        NewLevel(New<AutoGeometryElement>());
        change();
        const Mask stored = Stored();
        LogReader log;
        EXPECT_EQ(LevelManager::LoadLevel(Store(), true), isRead);
        EXPECT_NE(log.Text().find(why), std::string::npos) << log.Text();
        Step(4);
        if (!isRead) continue;
        EXPECT_TRUE(AutoGeometryManager::m_layers.empty());
        EXPECT_EQ(Stored().bytes, stored.bytes) << "it may come from a newer game";
    }

    // How many kinds there are stands between the class of their list and the first one.
    for (const uint8_t count : {11, 255}) {
        NewLevel(New<AutoGeometryElement>());
        Bytes bytes = Store();
        constexpr uint8_t kCount[] = {2, 0, 0, 0, 1, 0, 0, 0, 5};
        const auto place = std::search(bytes.begin(), bytes.end(), std::begin(kCount), std::end(kCount));
        ASSERT_NE(place, bytes.end());
        place[4] = count;
        LogReader log;
        EXPECT_FALSE(LevelManager::LoadLevel(bytes, true));
        EXPECT_NE(log.Text().find("too many kinds of ground"), std::string::npos) << log.Text();
    }
}

TEST_F(GroundNodesTest, DamagedGroundDoesNoHarm) {
    NewLevel(New<SoftRock>());
    auto* tiles = New<TileEngineNode>(12, 7);
    Layer()->AddElement(tiles);
    const Bytes sound = Store();
    LogReader log;
    Random random(1);
    int read = 0;
    const int count = WholeOrShort(10000, 500);
    for (int i = 0; i < count; ++i) {
        if (LevelManager::LoadLevel(Damaged(sound, random), true)) {
            ++read;
            if (AutoGeometryNode* ground = Ground())
                ground->Paint(Brush(9, true, 1, 1), {random.Range(-20, 20), 0}, AGDrawMode::SUB);
        }
        Step();
        if (i % 100 == 0) log.Clear();
    }
    EXPECT_GT(read, count / 20);
    EXPECT_LT(read, count);
}

// --- Tiles

namespace {

int ShownTiles() {
    size_t corners = 0;
    for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots())
        for (const Engine::MeshRenderer* renderer : root->FindAll<Engine::MeshRenderer>(false))
            if (renderer->GetMesh() && renderer->GetMesh()->Name() == "Tiles")
                corners += renderer->GetMesh()->m_positions.size();
    return static_cast<int>(corners / 4);
}

}  // namespace

TEST_F(GroundNodesTest, TilesUnderTheBrushAreFilledAndShown) {
    for (const auto& [width, height] : {std::pair(10, 10), std::pair(12, 7)}) {
        LevelManager::NewLevel(30, 17);
        auto* tiles = New<TileEngineNode>(width, height);
        Layer()->AddElement(tiles);
        LevelManager::AssembleCurrentLevel();
        for (const int size : {1, 3, 5}) {
            for (int y = -1; y <= height; ++y) {
                for (int x = -1; x <= width; ++x) {
                    SCOPED_TRACE(testing::Message() << width << " " << size << " at " << x << " " << y);
                    // The place that belongs to tile (x, y) lies in the row above the one that shows it.
                    const Vector2 place(static_cast<float>(x) + 0.5f - static_cast<float>(width) / 2,
                                        static_cast<float>(height) / 2 - static_cast<float>(y) - 1.5f);
                    ASSERT_EQ(TileEngine::GetTileAtWorldPosition(place), (IntVector2{x, y}));
                    const auto isUnder = [size](int tile, int from) {
                        return tile >= from && tile < from + size;
                    };
                    int expected = 0;
                    Bytes filled(tiles->m_bytes.size());
                    for (int row = 0; row < height; ++row) {
                        for (int column = 0; column < width; ++column) {
                            if (!isUnder(column, x - (size + 1) / 2) || !isUnder(row, y - size / 2)) continue;
                            filled[static_cast<size_t>(column + row * width)] = 1;
                            ++expected;
                        }
                    }
                    const Brush brush(static_cast<float>(size), true, 1, 1);
                    EditorState::m_currentTool = EditorTool::Select;
                    TileEngine::PaintTilesWithBrush(place, brush);
                    EXPECT_EQ(tiles->m_bytes, Bytes(tiles->m_bytes.size()));
                    EditorState::m_currentTool = EditorTool::DrawAdd;
                    TileEngine::PaintTilesWithBrush(place, brush);
                    EXPECT_EQ(tiles->m_bytes, filled);
                    Step();
                    EXPECT_EQ(ShownTiles(), expected);
                    EditorState::m_currentTool = EditorTool::DrawSub;
                    TileEngine::PaintTilesWithBrush(place, brush);
                    EXPECT_EQ(tiles->m_bytes, Bytes(tiles->m_bytes.size()));
                }
            }
        }
        Step();
        EXPECT_EQ(ShownTiles(), 0);
    }
}

TEST_F(GroundNodesTest, TilesBelongToTheLevelThatShowsThem) {
    const auto newLevel = [] {
        Ref<Level> level = New<Level>(30, 17);
        Ref<TileEngineNode> tiles = New<TileEngineNode>(10, 4);
        EXPECT_EQ(tiles->m_bytes, Bytes(40));
        tiles->m_bytes[3] = 1;
        level->m_currentLayer->AddElement(tiles);
        level->m_currentLayer->Assemble();
        return level;
    };
    const Ref<Level> first = newLevel(), second = newLevel();
    Step();
    EXPECT_EQ(ShownTiles(), 1);
    first->Destroy();
    Step();
    EXPECT_EQ(ShownTiles(), 1);
    second->Destroy();
    Step();
    EXPECT_EQ(ShownTiles(), 0);
}

// --- Brushes

namespace {

class Sand final : public AutoGeometryElement {
  public:
    TYPE_NAME(Test.Sand)
    Sand() { m_drawFx = "effects/dust"; }
};

}  // namespace

TEST_F(GroundNodesTest, BrushesFollowTheFinger) {
    constexpr std::string_view kDust = R"({"components": [{"class": "ParticleSystem"}]})";
    const Ref<Engine::ObjectTemplate> dust = Engine::Resources::Read<Engine::ObjectTemplate>(
        {"effects/dust", ".template", Bytes(kDust.begin(), kDust.end())});
    Engine::Resources::Keep(Engine::ObjectTemplate::kTypeName, "effects/dust", dust);
    EditorState::m_zoomCurrent = EditorState::m_zoomMin;
    CameraS::m_mainCamera->m_size = 10;
    const auto pixelOf = [](Vector2 place) {
        return Vector2(CameraS::m_mainCamera->WorldToScreen(Vector3(place - 1.0f, 0)));
    };
    const auto painted = [] {
        return std::ranges::count_if(Stored().bytes, [](uint8_t byte) { return byte > 0; });
    };
    for (const bool hasGrid : {true, false}) {
        SCOPED_TRACE(hasGrid);
        LevelManager::NewLevel(30, 17);
        Layer()->AddElement(New<AutoGeometryNode>(New<Sand>()));
        LevelManager::AssembleCurrentLevel();
        const int entities = EntityManager::LiveCount();
        EditorState::m_discreteMove = hasGrid;
        EditorState::m_currentTool = EditorTool::DrawAdd;
        Ref<AutoGeometryDrawSolution> brush = New<AutoGeometryDrawSolution>();
        brush->Initialize();
        brush->StartDraw(pixelOf({0, 0}));
        brush->Draw(pixelOf({0.2f, 0}), 1, Engine::TouchType::Direct);
        EXPECT_EQ(painted(), 0) << "it has hardly moved";
        EXPECT_GT(EntityManager::LiveCount(), entities) << "but can be seen";
        EXPECT_EQ(EntityManager::GetEntitiesByTag("DestroyMe").size(), 1u);
        brush->Draw(pixelOf({1, 0}), 1, Engine::TouchType::Direct);
        EXPECT_GT(painted(), 8);
        const uint8_t weak = *std::ranges::max_element(Stored().bytes);
        brush->Draw(pixelOf({3, 0}), 0.1f, Engine::TouchType::Direct);
        brush->EndDraw();
        EXPECT_LT(weak, 140);
        Step(10);
        EXPECT_EQ(EntityManager::GetEntitiesByTag("DestroyMe").size(), 1u) << "dust comes down slowly";
        Step(70);
        EXPECT_TRUE(EntityManager::GetEntitiesByTag("DestroyMe").empty());
    }
    EditorState::m_discreteMove = true;
}

/// Whose pressure is 0 when it lifts.
TEST_F(GroundNodesTest, AMousePaintsEachStrokeAsWideAsTheFirst) {
    const ScopedValue farAway(EditorState::m_zoomCurrent, EditorState::m_zoomMax);
    const ScopedValue noGrid(EditorState::m_discreteMove, false);
    EditorState::m_currentTool = EditorTool::DrawAdd;
    const Ref<AutoGeometryDrawSolution> brush = New<AutoGeometryDrawSolution>();
    std::vector<int64_t> strokes;
    for (int i = 0; i < 2; ++i) {
        LevelManager::NewLevel(60, 60);
        Layer()->AddElement(New<AutoGeometryNode>(New<AutoGeometryElement>()));
        LevelManager::AssembleCurrentLevel();
        if (i == 0) brush->Initialize();  // it finds the next level by itself
        const Vector2 middle(CameraS::m_mainCamera->WorldToScreen(Vector3(0)));
        brush->StartDraw(middle);
        for (const float pressure : {1, 0})
            brush->Draw(middle + Vector2(60, 0), pressure, Engine::TouchType::Direct);
        brush->EndDraw();
        strokes.push_back(std::ranges::count_if(Stored().bytes, [](uint8_t byte) { return byte > 0; }));
    }
    EXPECT_GT(strokes[0], 100);
    EXPECT_EQ(strokes[1], strokes[0]);
}

TEST_F(GroundNodesTest, SquareBrushesPaintWithFullStrength) {
    EditorState::m_discreteMove = false;
    EditorState::m_currentTool = EditorTool::DrawAdd;
    for (const bool isSquare : {false, true}) {
        auto* kind = New<AutoGeometryElement>();
        kind->m_rectBrush = isSquare;
        LevelManager::NewLevel(30, 17);
        Layer()->AddElement(New<AutoGeometryNode>(kind));
        LevelManager::AssembleCurrentLevel();
        Ref<AutoGeometryDrawSolution> brush = New<AutoGeometryDrawSolution>();
        brush->Initialize();
        const Vector2 middle(CameraS::m_mainCamera->WorldToScreen(Vector3(0)));
        brush->StartDraw(middle);
        brush->Draw(middle + Vector2(60, 0), 1, Engine::TouchType::Direct);
        brush->EndDraw();
        // Round ones paint with half of it.
        const int strongest = *std::ranges::max_element(Stored().bytes);
        EXPECT_GT(strongest, 60);
        EXPECT_EQ(strongest > 190, isSquare) << strongest;
    }
    EditorState::m_discreteMove = true;
}

TEST_F(GroundNodesTest, OneKindOfGroundGlows) {
    NewLevel(New<AutoGeometryElement>());
    Step();
    const auto glow = [] {
        for (const Ref<Engine::SceneObject>& root : Engine::Scene::Roots())
            for (const Engine::MeshRenderer* renderer : root->FindAll<Engine::MeshRenderer>(false))
                if (renderer->GetMesh() && renderer->GetMesh()->Name() == "Ground")
                    return renderer->SharedMaterial()->m_properties.GetColor("_Emission").r;
        return -1.0f;
    };
    const AutoGeometryLayer* layer = AutoGeometryManager::m_layers.at(0);
    AutoGeometryManager::HighlightLayer(layer, 0.8f, 0.5f);
    Step(15);
    EXPECT_NEAR(glow(), 0.4f, 0.05f);
    Step(17 + 60);
    EXPECT_NEAR(glow(), 0.4f, 0.05f) << "it pulses";
    Step(60);
    EXPECT_NEAR(glow(), 0.8f, 0.05f);
    AutoGeometryManager::HighlightLayer(nullptr, 0.8f, 0.1f);
    Step(20);
    EXPECT_EQ(glow(), 0);
    AutoGeometryManager::m_layers.at(0)->SetHighlight(1, 0, true);
    Step(12);
    EXPECT_GT(glow(), 0.8f);
    Step(20);
    EXPECT_EQ(glow(), 0);
}
