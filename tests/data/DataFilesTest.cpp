#include "base/Crypto.h"
#include "base/Document.h"
#include "base/ThreadPool.h"
#include "data/FileVersions.h"
#include "data/HashGenerator.h"
#include "data/InstallationTest.h"
#include "data/Members.h"
#include "data/RecordTasks.h"

namespace Files = Engine::Files;

namespace Corbeline {
namespace {

class Note : public DataObject {
  public:
    RECORD(Note)
    std::string text;
};
RECORD_MEMBERS(Note, DataObject, text)

class DataFiles : public InstallationTest {
  protected:
    static std::string Load(const std::string& file, bool encrypted) {
        const Note* note = DataObject::LoadFromDisk<Note>(file, encrypted);
        return note ? note->text : "(none)";
    }
    static void Restart() {
        FileVersions::Shutdown();
        Config::Shutdown();
        EndFrame();
        Config::Initialize();
        FileVersions::Initialize();
    }
    void TearDown() override {
        FileVersions::Shutdown();
        InstallationTest::TearDown();
    }
};

TEST_F(DataFiles, EncryptedFilesOpenOnlyUnchangedAndOnTheirInstallation) {
    Note* note = New<Note>();
    note->text = "secret plan";
    ASSERT_TRUE(note->SaveToDisk("Notes/old/plan", true));
    const std::string path = Files::PersistentFolder() + "/Brindlemark/Notes/old/plan";
    const Bytes first = Files::Read(path).value();
    EXPECT_EQ(first.size(), note->ToBSON().size() + 32);
    EXPECT_EQ(Load("Notes/old/plan", true), "secret plan");

    ASSERT_TRUE(note->SaveToDisk("Notes/old/plan", true));
    EXPECT_NE(Files::Read(path).value(), first);
    EXPECT_EQ(Load("Notes/old/plan", true), "secret plan");

    for (size_t i = 0; i < first.size(); ++i) {
        Bytes changed = first;
        changed[i] ^= 1;
        ASSERT_TRUE(DataObject::SaveToDisk(changed, "changed", false));
        EXPECT_EQ(Load("changed", true), "(none)") << i;
    }
    for (const size_t size : {0, 5, 16, 31}) {
        ASSERT_TRUE(DataObject::SaveToDisk(ByteView(first).first(size), "short", false));
        EXPECT_EQ(Load("short", true), "(none)") << size;
    }
    Config::m_deviceId = NewGuid();
    EXPECT_EQ(Load("Notes/old/plan", true), "(none)");
}

TEST_F(DataFiles, PlainFilesHoldTheDocument) {
    Note* note = New<Note>();
    note->text = "open";
    ASSERT_TRUE(note->SaveToDisk("note", false));
    EXPECT_EQ(DataObject::LoadBytesFromDisk("note"), note->ToBSON());
    EXPECT_EQ(Load("note", false), "open");
    EXPECT_EQ(Load("note", true), "(none)");
    EXPECT_EQ(Load("Nowhere/note", false), "(none)");
}

TEST_F(DataFiles, ReadyMadeTasksReadAndWriteRecords) {
    using Records = SerializationBackgroundThreadTaskFunctions;
    using Stored = StreamingAssetsBackgroundThreadTaskFunctions;
    const auto run = [](auto work) { return SharedThreadPool().Run(std::move(work)).get(); };
    const auto make = [] {
        Ref<Note> note = New<Note>();
        note->text = "slow";
        return note;
    };
    const Bytes bson = run(Records::SerializeObjectIntoBsonInBackgroundThread(make()));
    EXPECT_EQ(run(Records::DeserializeBsonByteArrayInBackgroundThread<Note>(bson))->text, "slow");
    EXPECT_TRUE(run(Records::SerializeObjectIntoBsonInBackgroundThread(nullptr)).empty());
    EXPECT_FALSE(run(Records::DeserializeBsonByteArrayInBackgroundThread<Note>({1, 2})));
    EXPECT_TRUE(run(Stored::WriteObjectAsBsonToStreamingAssets(make(), "note")));
    EXPECT_EQ(run(Stored::ReadObjectFromStreamingAssets<Note>("note"))->text, "slow");
}

TEST_F(DataFiles, TheDeviceKeepsItsIdentifier) {
    const std::string id = Config::m_deviceId;
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(ReadBson(DataObject::LoadBytesFromDisk(".cbdid").value()), (Document{{"id", id}}));
    Restart();
    EXPECT_EQ(Config::m_deviceId, id);

    for (const Bytes& unreadable : {Bytes{1, 2, 3}, WriteBson(Document{{"name", "x"}})}) {
        ASSERT_TRUE(DataObject::SaveToDisk(unreadable, ".cbdid", false));
        Restart();
        EXPECT_EQ(Config::m_deviceId.size(), 36u);
        EXPECT_NE(Config::m_deviceId, id);
    }
    const std::string newId = Config::m_deviceId;
    Restart();
    EXPECT_EQ(Config::m_deviceId, newId);
}

TEST_F(DataFiles, SignaturesAndKeysAreThoseOfTheServer) {
    Config::m_config->SIGNING_SECRET = "secret";
    Config::m_config->SAVE_SALT = "salt";
    const std::string address = "/v1/player?ts=2024-03-05T07:08:09.123Z";
    EXPECT_EQ(HashGenerator::GenerateHash(address),
              "3affc9396c4b2cb8596b60beac486101c47700fce8537c9e6e474866073c5fee");
    EXPECT_EQ(HashGenerator::GenerateHash(address, Bytes{5, 0, 0, 0, 0}),
              "988fce6430fa0c15808ae0250ca39d2d75afe456337088cbae3cb2b692d05c22");
    EXPECT_EQ(HashGenerator::GenerateHash(AsBytes(address)), HashGenerator::GenerateHash(address));
    EXPECT_EQ(HexText(HashGenerator::SaltedBytes("device")),
              "b56959980341ac6458ab5932efeec5830bc322c2a76e429a79202fdbeba1f3fe");
}

TEST_F(DataFiles, TheRegistryKnowsWhichDownloadsAreStale) {
    Engine::Platform::Info().applicationVersion = "1.5";
    Restart();
    EXPECT_EQ(FileVersions::GetClientVersion(), "1.5");
    EXPECT_TRUE(FileVersions::VersionIsNewer("0", "en-US.i18n"));
    EXPECT_FALSE(DataObject::LoadBytesFromDisk("fileVersions"));

    for (const char* file : {"en-US.i18n", "AssetBundles/units", "lost", "unsaved"})
        ASSERT_TRUE(DataObject::SaveToDisk(Bytes{1}, std::string("Downloads/") + file, false));
    FileVersions::AddFileVersion("en-US.i18n", "1.9", "ab12", false);
    FileVersions::AddFileVersion("lost", "3", "cd", false);
    FileVersions::AddFileVersion("units", "2", "ef", true);
    FileVersions::AddFileVersion("unsaved", "2", "ef", false);
    Files::Delete(DataFilePath("Downloads/lost"));
    Engine::Platform::Info().applicationVersion = "1.6";
    Restart();

    EXPECT_EQ(FileVersions::GetClientVersion(), "1.6");
    EXPECT_EQ(FileVersions::GetFileClientVersion("units"), "1.5");
    EXPECT_EQ(FileVersions::GetFileVersion("en-US.i18n"), "1.9");
    EXPECT_TRUE(FileVersions::GetFileVersion("unsaved").IsNull());
    EXPECT_TRUE(FileVersions::FileExists("unsaved"));
    EXPECT_TRUE(FileVersions::HasAnyWithExtension(".i18n"));
    EXPECT_FALSE(FileVersions::HasAnyWithExtension(".bank"));
    EXPECT_TRUE(FileVersions::HashMatch("en-US.i18n", "ab12"));
    EXPECT_FALSE(FileVersions::HashMatch("en-US.i18n", "AB12"));
    EXPECT_FALSE(FileVersions::HashMatch("unsaved", ""));

    const struct {
        const char *file, *version;
        bool isNewer;
    } cases[] = {{"en-US.i18n", "1.10", true}, {"en-US.i18n", "1.9.0", false},
                 {"units", "2.0", false},      {"units", "", false},
                 {"lost", "3", true},          {"unsaved", "2", true}};
    for (const auto& [file, version, isNewer] : cases)
        EXPECT_EQ(FileVersions::VersionIsNewer(version, file), isNewer) << file << " " << version;
}

}  // namespace
}  // namespace Corbeline
