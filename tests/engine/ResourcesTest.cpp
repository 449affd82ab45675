#include "engine/Resources.h"

#include "Long.h"
#include "Scenes.h"
#include "engine/Font.h"
#include "engine/Material.h"
#include "engine/Template.h"
#include "engine/Texture.h"
#include "support/Damage.h"

namespace Engine {
namespace {

/// A kind whose files are all damaged.
struct Broken : Asset {
    TYPE_NAME(Broken)
    static constexpr std::string_view kEndings[] = {".none", ".atlas"};
    static Broken* Read(const AssetSource& source) {
        EXPECT_EQ(source.Name() + std::string(source.ending), "archer.atlas");
        throw std::runtime_error("line 2");
    }
};

TEST(Resources, SharesWhatIsHeldAndForgetsTheRest) {
    Ref<Texture> archer = Resources::Load<Texture>("units/archer");
    ASSERT_TRUE(archer);
    EXPECT_EQ(archer->Name(), "archer");
    Handle<Texture> soldier = Resources::Load<Texture>("units/soldier");
    EXPECT_TRUE(soldier);
    Resources::UnloadUnused();
    EndFrame();
    EXPECT_FALSE(soldier);
    EXPECT_EQ(Resources::Load<Texture>("units/archer"), archer.Get());

    archer->Destroy();
    const Ref<Texture> again = Resources::Load<Texture>("units/archer");
    EXPECT_NE(again.Get(), archer.Get()) << "what was emptied is read anew";
    Resources::Unload(again);
    EXPECT_NE(Resources::Load<Texture>("units/archer"), again.Get());
    Resources::UnloadUnused();
}

TEST(Resources, TakesOverWhatWorkersHaveRead) {
    LogReader log;
    for (const char* path : {"units/archer", "units/soldier", "units/hydra"})
        Resources::LoadAhead<Texture>(path);
    const Texture* archer = Resources::Load<Texture>("Units/archer");
    ASSERT_TRUE(archer);
    EXPECT_EQ(archer->Name(), "archer");
    EXPECT_EQ(Resources::Load<Texture>("units/archer"), archer);
    EXPECT_EQ(Resources::Load<Texture>("units/hydra"), nullptr);
    EXPECT_EQ(log.Lines(), std::vector<std::string>{R"(Texture "units/hydra" is missing)"});
    Resources::UnloadAhead();  // what nobody has asked for
    Resources::UnloadUnused();
}

/// Knows how often it was read.
struct Counted : Asset {
    TYPE_NAME(Counted)
    static constexpr std::string_view kEndings[] = {".png"};
    static inline std::atomic<int> s_reads = 0;
    static Counted* Read(const AssetSource&) {
        ++s_reads;
        return New<Counted>();
    }
};

TEST(Resources, KeepsWhatIsReadAheadUntilItsTurn) {
    Resources::LoadAhead<Counted>("units/archer");
    Resources::UnloadUnused();
    EXPECT_TRUE(Resources::Load<Counted>("units/archer"));
    EXPECT_EQ(Counted::s_reads, 1);
    Resources::UnloadUnused();
}

TEST(Resources, SaysOnceWhatIsMissingOrDamaged) {
    LogReader log;
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Resources::Load<Texture>("units/unicorn"), nullptr);
        EXPECT_EQ(Resources::Load<ObjectTemplate>("units/archer"), nullptr) << "of another kind";
        EXPECT_EQ(Resources::Load<Texture>("units/../units/archer"), nullptr) << "paths stay in the folder";
        EXPECT_EQ(Resources::Load<Broken>("units/archer"), nullptr);
    }
    const std::vector<std::string> expected = {
        R"(Texture "units/unicorn" is missing)",
        R"(ObjectTemplate "units/archer" is missing)",
        R"(Texture "units/../units/archer" is missing)",
        R"(Broken "units/archer" is damaged: line 2)",
    };
    EXPECT_EQ(log.Lines(), expected);
}

/// Reads damaged versions of a shipped file; answers how many could still be read.
template <class T>
int ReadDamaged(std::string_view path) {
    AssetSource sound;
    EXPECT_TRUE(Resources::ReadSource(path, T::kEndings, sound));
    Random random(7);
    int read = 0;
    for (int i = 0; i < WholeOrShort(20000, 400); ++i) {
        AssetSource damaged = sound;
        damaged.bytes = Damaged(sound.bytes, random);
        read += Resources::Read<T>(damaged) != nullptr;
        if (i % 50 == 0) EndFrame();
    }
    return read;
}

TEST(Resources, NoDamageBreaksTheReaders) {
    const LogReader log;
    EXPECT_GT(ReadDamaged<Material>("materials/Line"), 0);
    EXPECT_GT(ReadDamaged<Shader>("shaders/Unlit"), 0);
    EXPECT_GT(ReadDamaged<FontAsset>("fonts/HurmeRegularSDF"), 0);
    for (int i = 0; i < 4; ++i) {  // fonts hold materials, those hold shaders ...
        EndFrame();
        Resources::UnloadUnused();
    }
}

class SceneLoadTest : public SceneTest {
  protected:
    static void Frame() {
        Scene::DestroyMarked();
        EndFrame();
    }
};

TEST_F(SceneLoadTest, WaitsUntilItMayBegin) {
    SceneObject::Create("Boot");
    SceneObject::Create("Logo")->m_survivesSceneChange = true;
    constexpr std::string_view kLobby = R"({"name": "Lobby"})";
    ObjectTemplate* lobby =
        Resources::Read<ObjectTemplate>({"scenes/lobby", ".template", Bytes(kLobby.begin(), kLobby.end())});
    Resources::Keep(ObjectTemplate::kTypeName, "scenes/lobby", lobby);
    Ref<SceneLoad> load = SceneLoad::Begin("scenes/lobby", true);
    for (int i = 0; i < 3; ++i)
        Frame();
    EXPECT_TRUE(Scene::Find("Boot") && !load->IsDone());
    load->Activate();
    Frame();
    EXPECT_TRUE(load->IsDone());
    EXPECT_EQ(Scene::Find("Boot"), nullptr);
    EXPECT_TRUE(Scene::Find("Logo") && Scene::Find("Lobby"));
    Resources::Unload(lobby);
}

TEST_F(SceneLoadTest, AMissingOneLeavesTheSceneAsItIs) {
    LogReader log;
    SceneObject::Create("Boot");
    Ref<SceneLoad> load = SceneLoad::Begin("scenes/nowhere");
    Frame();
    EXPECT_TRUE(load->IsDone() && Scene::Find("Boot"));
    EXPECT_EQ(log.Lines().size(), 1u);
}

}  // namespace
}  // namespace Engine
