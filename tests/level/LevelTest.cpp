/*
 * Checks levels made of nodes and connections: how they are stored and read back, which bytes are
 * refused, and how triggers, resources, copies and disposal work on them. The fixture registers a
 * small assemblage class, sets the id counter to 0 before a test and destroys the current level
 * after it. Tests build a level through LevelManager::NewLevel and AddNode, may send it through
 * LevelSerializer and LevelManager::LoadLevel, and then look at the current layer. Level and
 * counter are static members of LevelManager, so a load replaces what Layer() gives, and elements
 * have to be fetched again.
 */
#include "Long.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "level/LevelSerializer.h"
#include "level/StoredKeys.h"
#include "level/StoredLevel.h"
#include "support/Damage.h"
#include "support/Framework.h"
#include "support/LogReader.h"

namespace {

// Huts that stand now: Construct adds one, Destroy takes one away. TearDown expects 0, so a level
// that leaves a hut behind fails the test that made it.
int g_huts = 0;

/// What stands on the field for nodes of these tests.
class Hut final : public IAssemblage {
  public:
    TYPE_NAME(Test.Hut)
    void Construct(GraphElement* element) {
        m_graphElement = element;
        ++g_huts;
    }
    // Empty, as the tests look at the position and transform of the node, not of its hut.
    void SyncPositionToGraphElementPosition() override {}
    void Destroy() override {
        --g_huts;
        Retire();
    }

  private:
    // Undoes the link that Construct made, so that the hut no longer points to an element.
    void Unlink() override { m_graphElement = nullptr; }
};

// A node asks for this class by the name in TYPE_NAME, put into m_assembleClassType.
// "Test.Unknown", used below, isn't registered here.
constexpr AssemblageMaker kHuts[] = {AssemblageClass<Hut>()};

/// Counts what its nodes tell.
class CountingLevel final : public Level {
  public:
    TYPE_NAME(Test.CountingLevel)
    void AddItem(const std::string&) override { ++m_items; }
    // Names are ignored, so a removal without a matching addition would drive the count below
    // zero.
    void RemoveItem(const std::string&) override { --m_items; }
    void ClearItems() override { m_items = 0; }
    int m_items = 0;
};

class LevelTest : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        AddAssemblageClasses(kHuts);
        // The counter is static and outlives a level, so without this the ids in a test would
        // depend on what ran before it.
        LevelManager::m_uniqueID = 0;
    }
    void TearDown() override {
        // The level has to go before the huts are counted, because its nodes keep theirs until
        // then. The framework is taken down last.
        LevelManager::DestroyCurrentLevel();
        EXPECT_EQ(g_huts, 0);
        FrameworkTest::TearDown();
    }

    // Makes a normal node and hands it to its parent. Place and width are set before AddElement,
    // so the parent receives a node that already has them; the height stays as the constructor
    // leaves it.
    static GraphNode* AddNode(GraphNode* parent, const char* name, Vector3 position) {
        auto* node = New<GraphNode>(GraphNodeType::Normal, name);
        node->m_position = position;
        node->m_width = 2;
        parent->AddElement(node);
        return node;
    }
    // Looks the layer up afresh at each call, since a load or UseLayer can put another one in its
    // place. Needs a current level.
    static GraphNode* Layer() { return LevelManager::m_currentLevel->m_currentLayer; }
};

}  // namespace

TEST_F(LevelTest, ALevelComesBackAsItWasStoredAndStandsOnTheField) {
    LevelManager::NewLevel(36, 20);
    GraphNode* village = AddNode(Layer(), "Village", {-10, 0, 0});
    village->m_assembleClassType = "Test.Hut";
    village->m_flipped = true;
    village->m_gizmoType = "Test.HutGizmo";
    // Lies within the village, so it isn't among the elements of the layer that are counted below.
    GraphNode* well = AddNode(village, "Well", {-9, 1, 0});
    well->m_nodeType = GraphNodeType::Child;
    GraphNode* mill = AddNode(Layer(), "Mill", {10, 0, 0});
    mill->m_assembleClassType = "Test.Unknown";
    auto* road = New<GraphConnection>(village, mill);
    road->m_label.m_label = "grain";
    road->m_label.m_labelType = LabelType::Dice;
    Layer()->AddElement(road);
    // Added after the road, yet expected before it among the village's outputs, as connections for
    // states go first.
    Layer()->AddElement(New<StateConnection>(village, mill));
    auto* gate = New<GraphSlotNode>(GraphNodeType::Slot, "Gate", Vector3(1, 2, 3), Vector3(0, 0, 90));
    // One id is below zero, to see that the sign survives.
    gate->m_externalNodeIds = {7, -8};
    Layer()->AddElement(gate);
    // Noted now because loading builds new objects: the village is then found by its id, and the
    // counter is compared with the highest id so far.
    const uint32_t villageId = village->m_id, highestId = LevelManager::m_uniqueID;
    LevelManager::m_currentLevel->m_settings.Set("weather", "rain");
    const Bytes bytes = LevelSerializer::SerializeLevelToBytes(LevelManager::m_currentLevel);
    // Stream and bytes are two ways out of the serializer and must give the same content.
    EXPECT_EQ(LevelSerializer::SerializeLevelToStream(LevelManager::m_currentLevel).str(), AsText(bytes));

    ASSERT_TRUE(LevelManager::LoadLevel(bytes, true));
    EXPECT_EQ(LevelManager::m_currentLevel->m_settings,
              (OrderedMap<std::string, std::string>{{"weather", "rain"}}));
    // A new element must not get an id that a loaded one already has, so the counter may not fall
    // behind.
    EXPECT_GE(LevelManager::GetUniqueId(), highestId);
    EXPECT_EQ(LevelManager::m_currentLevel->m_currentLayer->m_layerWidth, 36);
    // Village, mill, road, state connection and gate make 5. The newest element stands first,
    // which puts the first one added at the back.
    ASSERT_EQ(Layer()->m_childElements.size(), 5u);
    EXPECT_EQ(Layer()->m_childElements.back()->m_name, "Village");  // the oldest
    village = dynamic_cast<GraphNode*>(Layer()->GetElement(villageId));
    ASSERT_TRUE(village);
    EXPECT_EQ(village->m_position, Vector3(-10, 0, 0));
    EXPECT_TRUE(village->m_flipped);
    EXPECT_EQ(village->m_gizmoType, "Test.HutGizmo");
    EXPECT_EQ(village->m_TC->transform->Position(), Vector3(-10, 0, 0));
    // Loading with true also assembles: the hut stands without a call to AssembleCurrentLevel.
    EXPECT_EQ(g_huts, 1);
    ASSERT_TRUE(village->GetElement("Well"));
    EXPECT_EQ(village->GetElement("Well")->m_parentElement, village);

    mill = dynamic_cast<GraphNode*>(Layer()->GetElement("Mill"));
    // The unknown class name is dropped, but the mill still counts as assembled and the load
    // succeeds.
    EXPECT_TRUE(mill->m_assembled);
    EXPECT_EQ(mill->m_assembleClassType, "");
    ASSERT_EQ(village->m_outputs.size(), 2u);
    EXPECT_EQ(village->m_outputs[0]->m_connectionType, ConnectionType::State);
    EXPECT_EQ(village->m_outputs[1]->m_end, mill);
    EXPECT_EQ(village->m_outputs[1]->m_label.m_label, "grain");
    EXPECT_EQ(village->m_outputs[1]->m_label.m_labelType, LabelType::Dice);
    gate = dynamic_cast<GraphSlotNode*>(Layer()->GetElement("Gate"));
    ASSERT_TRUE(gate);
    EXPECT_EQ(gate->m_externalNodeIds, (std::vector<int>{7, -8}));
    EXPECT_EQ(gate->m_rotation, Vector3(0, 0, 90));

    // After clearing, the node itself can still be read, but its hut and m_TC are gone. The
    // entities are counted after one Step.
    LevelManager::ClearCurrentLevel(false);
    EXPECT_EQ(g_huts, 0);
    EXPECT_FALSE(village->m_TC);
    Step();
    EXPECT_EQ(EntityManager::LiveCount(), 0);
}

TEST_F(LevelTest, LevelsOfOtherProgramsAreRead) {
    ASSERT_TRUE(LevelManager::LoadLevel(StoredLevel().Write(), true));
    ASSERT_EQ(Layer()->m_childElements.size(), 2u);
    // The first in the stored list has the id 40, the second 39. Its x was written as NaN, and (50
    // + 30) / 4 gives the radius 20.
    const GraphElement& node = *Layer()->m_childElements[0];
    EXPECT_EQ(node.m_name, "N20");
    EXPECT_EQ(node.m_position, Vector3(0, 5, 0)) << "what is no number is 0";
    EXPECT_EQ(node.m_radius, 20) << "a quarter of width and height";
    EXPECT_TRUE(node.m_flipped);
    EXPECT_EQ(Layer()->m_childElements[1]->m_id, 39u);
    // The highest stored id is 40, so the counter goes on at 41. A second load gives 41 again
    // instead of counting on from there.
    EXPECT_EQ(LevelManager::m_uniqueID, 41u);
    ASSERT_TRUE(LevelManager::LoadLevel(StoredLevel().Write(), false));
    EXPECT_EQ(LevelManager::m_uniqueID, 41u) << "each level counts anew";
}

TEST_F(LevelTest, WhatIsNoSoundLevelIsRefusedAndTheOldOneStays) {
    Level* old = LevelManager::NewLevel(10, 10);
    LevelManager::AssembleCurrentLevel();
    const uint32_t ids = LevelManager::m_uniqueID;

    // Starts from a sound level each time and makes one change, so that a refusal can be traced to
    // it.
    const auto with = [](auto change) {
        StoredLevel level;
        change(level);
        return level.Write();
    };
    using L = StoredLevel;
    // The text must occur in the log, so a case checks the reason as well as the refusal. A
    // negative id points to the enumeration inside an element, 0 is written as none, and 99
    // belongs to no record. In the last case the layer's own list is emptied, since the node would
    // otherwise stand in two places and be refused for that instead.
    const struct {
        const char* why;
        Bytes bytes;
    } kCases[] = {
        {"cut off", {}},
        {"no header", Bytes{6, 1, 2}},
        {"two places", with([](L& l) { l.inNode = {L::kSecondNode}; })},
        {"two places", with([](L& l) { l.inNode = {L::kNode}; })},
        {"two places", with([](L& l) { l.inNode = {L::kLayer}; })},
        {"missing", with([](L& l) { l.inNode = {99}; })},
        {"elements has something else", with([](L& l) { l.inNode = {0}; })},
        {"GraphElementType", with([](L& l) { l.inNode = {-L::kLayer}; })},
        {"class Level", with([](L& l) { l.inNode = {L::kLevel}; })},
        {"class Player.Secret", with([](L& l) { l.nodeClass = "Player.Secret"; })},
        {"no pY", with([](L& l) { l.lackingKey = "pY"; })},
        {"no layer", with([](L& l) { l.layers = {}; })},
        {"layer is something else", with([](L& l) {
             l.layers = {L::kNode};
             l.inLayer = {};
         })},
    };
    // A refused load must leave the level and the id counter untouched, or later ids might clash
    // with those of the level that stays.
    for (const auto& [why, bytes] : kCases) {
        LogReader log;
        EXPECT_FALSE(LevelManager::LoadLevel(bytes, true)) << why;
        EXPECT_NE(log.Text().find(why), std::string::npos) << log.Text();
        EXPECT_EQ(LevelManager::m_currentLevel, old);
        EXPECT_EQ(LevelManager::m_uniqueID, ids);
    }

    GraphNode* node = Layer();
    // Every node goes into the one before, which makes a nest of 40. It can be written, but
    // reading it back is refused.
    for (int i = 0; i < 40; ++i)
        node = AddNode(node, "Deep", Vector3(0));
    EXPECT_FALSE(LevelSerializer::DeSerializeLevelFromBytes(LevelSerializer::SerializeLevelToBytes(old)));
    EXPECT_FALSE(LevelSerializer::DeSerializeLevelFromFile("/nowhere"));
}

TEST_F(LevelTest, DamagedLevelsDoNoHarm) {
    LevelManager::NewLevel(36, 20);
    GraphNode* a = AddNode(Layer(), "A", {-10, 0, 0});
    GraphNode* b = AddNode(Layer(), "B", {10, 0, 0});
    a->m_assembleClassType = "Test.Hut";
    AddNode(b, "C", {9, 0, 0});
    Layer()->AddElement(New<GraphConnection>(a, b));
    // Two sources get damaged: one from the serializer itself, one laid out as other programs
    // write it.
    const Bytes sound[] = {LevelSerializer::SerializeLevelToBytes(LevelManager::m_currentLevel),
                           StoredLevel().Write()};

    LogReader log;
    // The fixed seed gives the same damage in the next run, so that a failure can be repeated.
    Random random(1);
    int read = 0, refused = 0;
    const int count = WholeOrShort(300'000, 1000);
    while (read + refused < count) {
        const Bytes bytes = Damaged(sound[random.Range(0, 2)], random);
        if (LevelManager::LoadLevel(bytes, true)) {
            ++read;
            // Damage that reading lets through must also survive use. Layer() can be relied on
            // here, because a level without a layer isn't read.
            LevelManager::Update();
            Layer()->Trigger();
            LevelManager::ResetCurrentLevel();
        } else {
            ++refused;
        }
        Step();
        // Refusals write to the log, which would otherwise grow for the whole run.
        if ((read + refused) % 100 == 0) log.Clear();
    }
    // If nearly all levels were read, or nearly all refused, one of the two paths would hardly be
    // tested.
    EXPECT_GT(read, 50);
    EXPECT_GT(refused, 50);
}

TEST_F(LevelTest, ConnectionsFollowTheirEnds) {
    LevelManager::NewLevel(100, 100);
    GraphNode* a = AddNode(Layer(), "A", {0, 0, 0});
    GraphNode* b = AddNode(Layer(), "B", {20, 0, 0});
    auto* connection = New<GraphConnection>(a, b);
    Layer()->AddElement(connection);
    // With edges 2 away from each middle, the way between them is 16 long, and 2 + 0.75 * 16 = 14.
    // The points below run from middle to middle instead.
    EXPECT_EQ(connection->m_position, Vector3(14, 0, 0)) << "three quarters of the way between the edges";
    EXPECT_EQ(connection->m_points, (std::vector<Vector3>{{0, 0, 0}, {20, 0, 0}}));
    connection->m_points = {{2, 0, 0}, {10, 0, 0}, {10, 8, 0}};
    // The path is 8 + 8 = 16 long and three quarters of it are 12: 8 lead to the corner at (10,
    // 0), the other 4 up to (10, 4).
    EXPECT_EQ(connection->GetPosition(), Vector3(10, 4, 0));
    connection->m_labelPos = 1;
    EXPECT_EQ(connection->GetPosition(), Vector3(2, 0, 0)) << "the end of the path counts as its start";
    // A path without length must give its point; dividing by that length would give no number.
    connection->m_points = {Vector3(5), Vector3(5)};
    EXPECT_EQ(connection->GetPosition(), Vector3(5));

    // Those for states come first, in their order.
    auto* first = New<StateConnection>(a, b);
    auto* second = New<StateConnection>(a, b);
    for (GraphElement* added : {first, second})
        Layer()->AddElement(added);
    // The plain connection was there first, but moves behind both state connections.
    // m_stateOutputCount tells how many of those there are, so it falls when one is disposed of.
    EXPECT_EQ(a->m_outputs, (std::vector<Ref<GraphConnection>>{first, second, connection}));
    first->Dispose();
    EXPECT_EQ(a->m_stateOutputCount, 1);

    GraphNode* c = AddNode(Layer(), "C", {0, 20, 0});
    // A connection has one end: giving it to c as an input takes it away from b, which keeps the
    // second alone.
    c->AddInput(connection);
    EXPECT_EQ(connection->m_end, c);
    EXPECT_EQ(b->m_inputs, (std::vector<Ref<GraphConnection>>{second}));

    // Disposing of a node takes its connections along, also out of the lists at their other ends.
    // The layer keeps c before b, the newest first.
    a->Dispose();
    EXPECT_TRUE(b->m_inputs.empty());
    EXPECT_TRUE(c->m_inputs.empty());
    EXPECT_EQ(Layer()->m_childElements, (std::vector<Ref<GraphElement>>{c, b}));
}

TEST_F(LevelTest, TriggersThatRunInCirclesEnd) {
    LevelManager::NewLevel(100, 100);
    GraphNode* a = AddNode(Layer(), "A", {0, 0, 0});
    GraphNode* b = AddNode(Layer(), "B", {20, 0, 0});
    // Both nodes start enabled, so that a disabled one doesn't break the circle before it closes.
    a->m_disabledAtStart = b->m_disabledAtStart = false;
    Layer()->AddElement(New<GraphConnection>(a, b));
    Layer()->AddElement(New<GraphConnection>(b, a));
    LevelManager::AssembleCurrentLevel();
    // There is nothing to compare: the test passes when this call returns.
    a->Trigger();
}

TEST_F(LevelTest, ResourcesFlowWhenTheirNodesAreTriggered) {
    LevelManager::NewLevel(100, 100);
    const auto add = [&] {
        auto* node = New<ResourceGraphNode>(GraphNodeType::Normal);
        node->m_disabledAtStart = false;
        Layer()->AddElement(node);
        return node;
    };
    ResourceGraphNode *well = add(), *mill = add(), *town = add();
    auto* pipe = New<ResourceConnection>(well, mill);
    // The pipe carries a quarter of what the well has: 8 * 0.25 = 2 on the first pull, 6 * 0.25 =
    // 1.5 on the next.
    pipe->m_label.m_value = 0.25f;
    Layer()->AddElement(pipe);
    Layer()->AddElement(New<ResourceConnection>(mill, town));
    LevelManager::AssembleCurrentLevel();
    well->m_resourceCount = 8;
    mill->m_triggerMode = TriggerMode::Automatic;
    mill->m_triggerInterval = 0.5;
    mill->m_pullMode = PullMode::PullAndTriggerAllOrNone;
    town->m_pullMode = PullMode::PullAllOrNone;
    Main::m_gameDeltaTime = 0.125f;
    // The mill acts on the first update and then not before the fourth, when 4 * 0.125 = 0.5
    // seconds, its whole interval, have passed. What it pulls goes straight on to the town, so it
    // stays at 0 itself. The numbers are exact in binary, which allows EXPECT_EQ.
    const struct {
        int updates;
        float well, mill, town;
    } cases[] = {{1, 6, 0, 2}, {2, 6, 0, 2}, {1, 4.5f, 0, 3.5f}};
    for (const auto& [updates, inWell, inMill, inTown] : cases) {
        for (int i = 0; i < updates; ++i)
            mill->Update();
        EXPECT_EQ(well->m_resourceCount, inWell);
        EXPECT_EQ(mill->m_resourceCount, inMill);
        EXPECT_EQ(town->m_resourceCount, inTown);
    }
    // A town that asks for more than there is gets nothing.
    mill->m_resourceCount = 0.5f;
    // The town was given no automatic mode, so its flag is set by hand before the update.
    town->m_triggerFlag = true;
    town->Update();
    EXPECT_EQ(town->m_resourceCount, 3.5f);

    const Bytes bytes = LevelSerializer::SerializeLevelToBytes(LevelManager::m_currentLevel);
    ASSERT_TRUE(LevelManager::LoadLevel(bytes, true));
    const auto* stored = dynamic_cast<const ResourceGraphNode*>(Layer()->GetElement(mill->m_id));
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->m_pullMode, PullMode::PullAndTriggerAllOrNone);
    EXPECT_EQ(stored->m_triggerInterval, 0.5);
}

TEST_F(LevelTest, TheLongestChainsAreNoDanger) {
    LevelManager::NewLevel(100, 100);
    GraphElement* last = AddNode(Layer(), "A", {0, 0, 0});
    // Each connection leads into the element before it, down to A. A walk that calls itself for
    // every link would go 4000 calls deep, be it in storing, triggering or disposal.
    for (int i = 0; i < 4000; ++i) {
        auto* connection = New<GraphConnection>("Chain");
        Layer()->AddElement(connection);
        last->AddInput(connection);
        last = connection;
    }
    const Bytes bytes = LevelSerializer::SerializeLevelToBytes(LevelManager::m_currentLevel);
    ASSERT_TRUE(LevelManager::LoadLevel(bytes, true));
    // The newest element is the far end of the chain, so the trigger starts as many links away
    // from A as there are.
    Layer()->m_childElements.front()->Trigger();
    Layer()->GetElement("A")->Dispose();
    EXPECT_TRUE(Layer()->m_childElements.empty());
}

TEST_F(LevelTest, CopiesKeepIdsAndWhatIsNotStored) {
    LevelManager::NewLevel(100, 100);
    GraphNode* a = AddNode(Layer(), "A", {0, 0, 0});
    GraphNode* inner = AddNode(a, "Inner", {1, 0, 0});
    GraphNode* other = AddNode(a, "Other", {9, 0, 0});
    auto* connection = New<GraphConnection>(inner, other);
    connection->m_label.m_value = 0.25f;
    a->AddElement(connection);
    // Two of these flags are expected in the copy, but m_isSelectable is true again there.
    a->m_isRotateable = inner->m_isCopyable = a->m_isSelectable = false;
    inner->m_maxDistanceFromParent = 30;

    auto* copy = dynamic_cast<GraphNode*>(a->DeepCopy());
    ASSERT_TRUE(copy);
    // The copy has no parent that would dispose of it, hence the call at the end.
    EXPECT_FALSE(copy->m_parentElement);
    EXPECT_EQ(copy->m_id, a->m_id);
    EXPECT_FALSE(copy->m_isRotateable);
    EXPECT_TRUE(copy->m_isSelectable);
    const auto* innerCopy = dynamic_cast<GraphNode*>(copy->GetElement(inner->m_id));
    ASSERT_TRUE(innerCopy);
    EXPECT_FALSE(innerCopy->m_isCopyable);
    EXPECT_EQ(innerCopy->m_maxDistanceFromParent, 30);
    // The connection between the two children is copied with them and hangs on the copied node.
    ASSERT_EQ(innerCopy->m_outputs.size(), 1u);
    EXPECT_EQ(innerCopy->m_outputs[0]->m_label.m_value, 0.25f);
    copy->Dispose();
}

TEST_F(LevelTest, TheCurrentLevelIsAssembledAnewFromItsFirstLayer) {
    auto* level = New<CountingLevel>(30, 20);
    LevelManager::NewLevel(level);
    AddNode(Layer(), "A", Vector3(0))->m_assembleClassType = "Test.Hut";
    level->m_layers.push_back(New<LevelLayer>(LevelLayerType::ReplaceAll, 10, 10));
    // The second layer has no nodes, so assembling it builds no hut. Resetting goes back to the
    // first layer, where the hut's node is.
    level->UseLayer(1);
    LevelManager::AssembleCurrentLevel();
    EXPECT_EQ(g_huts, 0);
    LevelManager::ResetCurrentLevel();
    EXPECT_EQ(g_huts, 1);
    EXPECT_EQ(level->m_items, 1);
    // A reset must leave the item counted once; disposal takes it off again.
    Layer()->GetElement("A")->Reset();
    EXPECT_EQ(level->m_items, 1);
    Layer()->GetElement("A")->Dispose();
    EXPECT_EQ(level->m_items, 0);

    // The second call finds nothing left and must do no harm. An index of -1 means that no layer
    // is current.
    level->Destroy();
    level->Destroy();
    EXPECT_EQ(level->m_currentLayerIndex, -1);
    EXPECT_TRUE(level->m_layers.empty());
}
