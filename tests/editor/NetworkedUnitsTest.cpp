/*
 * Sends walking units through recorded snapshots and checks what arrives on the receiving side.
 * The tests create units by type name, record with ServerSnapshotManager, take a snapshot relative
 * to the last acknowledged one, and feed its bytes to ApplySnapshot, after which UnitS::Update
 * moves what is shown. Units, level and recordings are global state, so the fixture sets them up
 * anew for each test, and the long test does so once more between its two halves. Numbers of
 * snapshots and of units both count from 0, and the tests rely on it.
 */
#include "editor/NetworkedUnits.h"

#include "base/Numbers.h"
#include "framework/Main.h"
#include "level/LevelClasses.h"
#include "level/LevelManager.h"
#include "support/Damage.h"
#include "support/Framework.h"

namespace Corbeline {
namespace {

using Realtime::ServerSnapshot, Realtime::ServerSnapshotManager;

/// Walks, and counts its steps.
class Walker final : public Unit {
  public:
    TYPE_NAME(Test.Walker)
    Entry GetSnapshotData() const override { return Document::Array{TypeName(), m_place, m_steps, m_name}; }
    /// Where it is shown, between two snapshots.
    double ShownPlace() const {
        // Needs two snapshots. Index 1 is the place, which GetSnapshotData puts second. An
        // interpolation of 0.25 between 2 and 4 shows 2 + 0.25 * 2 = 2.5.
        const double from = m_snapshots[0][1].AsDouble(), to = m_snapshots[1][1].AsDouble();
        return from + m_interpolation * (to - from);
    }
    double m_place = 0;
    int m_steps = 0;
    std::string m_name = "walker";
};
/// Stands on levels, but is nothing that a server sends.
class Stone final : public Assemblage {
  public:
    TYPE_NAME(Test.PlainStone)
};
// Both are registered, so a stone is refused for what it is and not for an unknown name.
constexpr AssemblageMaker kClasses[] = {AssemblageClass<Walker>(), AssemblageClass<Stone>()};

class NetworkedUnitsTest : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        AddAssemblageClasses(kClasses);
        Begin();
    }
    void TearDown() override {
        End();
        FrameworkTest::TearDown();
    }
    /// One process plays the server first and its client then.
    static void Begin() {
        UnitS::Initialize();
        LevelManager::NewLevel(30, 20);
        Main::m_gameTicks = 0;
    }
    static void End() {
        LevelManager::DestroyCurrentLevel();
        UnitS::Shutdown();
        EndFrame();
    }
    static Walker* AddWalker() { return static_cast<Walker*>(UnitS::CreateUnitByType("Test.Walker")); }
    static Walker* Find(int id) {
        // Null when no unit has that id. The cast is unchecked and holds because the tests create
        // no units but walkers.
        return static_cast<Walker*>(UnitS::GetUnitByServerId(static_cast<uint32_t>(id)));
    }
};

TEST_F(NetworkedUnitsTest, FollowTheServerOverALinkThatLosesEveryThirdSnapshot) {
    constexpr int kSnapshots = 100, kTicksEach = 3, kSecondBorn = 20, kFirstGone = 60;
    struct Sent {
        Bytes bytes;  ///< none when it got lost
        std::vector<Document> units;
    };
    std::vector<Sent> sent;
    size_t wholeSize = 0, differenceSize = 0;
    AddWalker();
    for (int i = 0, acknowledged = -1; i < kSnapshots; ++i) {
        Main::m_gameTicks += kTicksEach;
        if (i == kSecondBorn) AddWalker();
        if (i == kFirstGone) Find(0)->m_graphElement->Dispose();
        for (const Ref<Unit>& unit : UnitS::Units()) {
            auto& walker = static_cast<Walker&>(*unit);
            if (i % 10 < 7) walker.m_place += 0.5;  // and rests
            ++walker.m_steps;
        }
        ServerSnapshotManager::RecordSnapshot();
        Sent& now = sent.emplace_back();
        for (int id = 0; id < 2; ++id)
            now.units.push_back(Find(id) ? Find(id)->GetSnapshotData() : Document());
        // A lost snapshot is recorded, but acknowledged stays behind. Snapshot 3 is therefore a
        // difference to 1 and not to 2, and the empty bytes make the client skip 2.
        if (i % 3 == 2) continue;
        now.bytes = *ServerSnapshotManager::GetSnapshot(acknowledged, 7)->data;
        (acknowledged < 0 ? wholeSize : differenceSize) = now.bytes.size();
        acknowledged = i;
        EndFrame();
    }
    // The whole size is from snapshot 0, the other from 99, the last one delivered. Both hold a
    // single walker, since the first is gone from 60 on.
    EXPECT_LT(differenceSize, wholeSize);

    End();
    Begin();
    for (const Sent& now : sent) {
        if (now.bytes.empty()) continue;
        const auto* snapshot = DataObject::FromBytes<ServerSnapshot>(now.bytes);
        ASSERT_TRUE(snapshot);
        EXPECT_EQ(ServerSnapshotManager::ApplySnapshot(*snapshot), snapshot->snapshotNumber);
        EXPECT_LT(ServerSnapshotManager::ApplySnapshot(*snapshot), snapshot->snapshotNumber + 1)
            << "comes twice";
        for (int id = 0; id < 2; ++id) {
            SCOPED_TRACE(IntText(snapshot->snapshotNumber) + ": " + IntText(id));
            ASSERT_EQ(Find(id) != nullptr, !now.units[static_cast<size_t>(id)].IsNull());
            if (!Find(id)) continue;
            // Most of the bytes hold differences, yet the client must end up with the full entry
            // as the server had it.
            EXPECT_EQ(Find(id)->m_snapshots.back(), now.units[static_cast<size_t>(id)]);
        }
        // What is shown lies behind, and never jumps.
        for (int tick = 0; tick < kTicksEach; ++tick) {
            // Shows a time nine ticks back, which is three recordings. A walker gets at most 3 *
            // 0.5 = 1.5 further in them, so 2.5 leaves some room.
            Main::m_realtimeRenderTick = static_cast<float>(snapshot->snapshotGameTicks - 9 + tick);
            UnitS::Update();
            if (!Find(1) || Find(1)->m_snapshots.size() <= 2) continue;
            EXPECT_NEAR(Find(1)->ShownPlace(), Find(1)->m_snapshots.back()[1].AsDouble(), 2.5);
        }
        EndFrame();
    }
    EXPECT_EQ(UnitS::Units().size(), 1u);
}

TEST_F(NetworkedUnitsTest, SendWhatAClientLacks) {
    EXPECT_FALSE(ServerSnapshotManager::GetSnapshotDelta(0));
    EXPECT_TRUE(ServerSnapshotManager::GetSnapshot(0, 1)->data.IsNull());
    Walker* walker = AddWalker();
    // After 40 recordings and one more the newest number is 40. From 9 a difference is sent and
    // from 8 a whole entry, so 32 recordings are kept, 9 to 40. In a difference null means
    // unchanged, which covers a move of 1e-7 too; the step count is written even when it is the
    // same.
    const struct {
        const char* name;
        int acknowledged;
        double moves;
        const char* entry;
    } cases[] = {{"nothing yet", -1, 1, R"(["Test.Walker",2.0,0,"walker"])"},
                 {"too long ago", 8, 1, R"(["Test.Walker",2.0,0,"walker"])"},
                 {"not yet", 41, 1, R"(["Test.Walker",2.0,0,"walker"])"},
                 {"the oldest", 9, 1, R"(["Test.Walker",2.0,0,null])"},
                 {"rests", 39, 0, R"(["Test.Walker",null,0,null])"},
                 {"hardly moves", 39, 1e-7, R"(["Test.Walker",null,0,null])"}};
    for (const auto& [name, acknowledged, moves, entry] : cases) {
        // Clear starts the numbers at 0 again, on which the acknowledged numbers of the table
        // depend.
        ServerSnapshotManager::Clear();
        walker->m_place = 1;
        for (int i = 0; i < 40; ++i)
            ServerSnapshotManager::RecordSnapshot();
        walker->m_place += moves;
        ServerSnapshotManager::RecordSnapshot();
        EXPECT_EQ(WriteJson(*ServerSnapshotManager::GetSnapshotDelta(acknowledged)->data.Find(0)), entry)
            << name;
    }
}

TEST_F(NetworkedUnitsTest, DamagedSnapshotsMakeNothingElse) {
    AddWalker();
    ServerSnapshotManager::RecordSnapshot();
    const Bytes sound = *ServerSnapshotManager::GetSnapshot(-1, 0)->data;
    for (const char* name : {"Test.PlainStone", "Test.Nobody", ""}) {
        EXPECT_FALSE(UnitS::CreateUnitByType(name)) << name;
    }
    // One element, the walker: the refused names have left nothing on the layer.
    const size_t elements = LevelManager::m_currentLevel->m_currentLayer->m_childElements.size();
    EXPECT_EQ(elements, 1u);
    Random random(1);
    // Damage may leave a snapshot that can still be read. No result is expected of it, except that
    // applying it and updating the units afterwards ends well. The fixed seed repeats the same
    // damage in each run.
    for (int i = 0; i < 3000; ++i) {
        const Bytes damaged = Damaged(sound, random);
        if (const auto* snapshot = DataObject::FromBytes<ServerSnapshot>(damaged))
            ServerSnapshotManager::ApplySnapshot(*snapshot);
        UnitS::Update();
        EndFrame();
    }
}

}  // namespace
}  // namespace Corbeline
