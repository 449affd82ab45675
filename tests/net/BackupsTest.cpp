#include "base/Document.h"
#include "base/Guard.h"
#include "base/Numbers.h"
#include "engine/Sdk.h"
#include "net/GooglePlayManager.h"
#include "net/Net.h"
#include "net/PersistentData.h"

namespace Corbeline {
namespace {

/// A games account whose saves are in memory. It answers when the test lets it.
struct Cloud final : Engine::GamesAccount {
    bool IsSupported() override { return m_supported; }
    bool IsSignedIn() override { return m_signedIn; }
    void SignIn(const Delegate<void(bool)>& done) override { m_signIn = done; }
    void ListSaves(const Delegate<void(const std::vector<std::string>*)>& done) override {
        std::vector<std::string> names;
        for (const auto& [name, bytes] : m_saves)
            names.push_back(name);
        done(&names);
    }
    void ReadSave(const std::string& name, const Delegate<void(const Bytes*)>& done) override {
        done(name == m_unreadable ? nullptr : m_saves.Find(name));
    }
    void WriteSave(const std::string& name, const Bytes& bytes, const std::string&,
                   const Delegate<void(bool)>& done) override {
        m_saves.Set(name, bytes);
        if (m_answersWrites) done(true);
    }
    void DeleteSave(const std::string& name) override { m_saves.Remove(name); }
    std::string PlayerName() override { return "Ada"; }
    void IncrementAchievement(const std::string& id, int amount) override { m_told += id + IntText(amount); }
    void ReportAchievement(const std::string& id, double progress) override {
        m_told += " " + id + DoubleText(progress);
    }

    bool m_supported = true, m_signedIn = true, m_answersWrites = true;
    Delegate<void(bool)> m_signIn;
    OrderedMap<std::string, Bytes> m_saves;
    std::string m_unreadable, m_told;
};

struct Phone final : Engine::AndroidBridge {
    bool HasStoragePermission() override { return m_isAllowed; }
    std::string StoragePath() override { return Engine::Files::PersistentFolder() + "/shared"; }
    bool m_isAllowed = false;
};

class Backups : public NetTest {
  protected:
    void TearDown() override {
        End();
        NetTest::TearDown();
    }
    static void End() {
        PersistentData::Shutdown();
        GooglePlayManager::Shutdown();
    }
    static std::string Folder() { return Engine::Files::PersistentFolder() + "/.Backups"; }

    static void Save(const std::string& playerId, const std::string& name = "") {
        PersistentData::SaveBackup(*Account(playerId, name));
    }
    static BackupData* Account(const std::string& playerId, const std::string& name = "") {
        auto* data = New<BackupData>();
        data->playerId = playerId;
        data->name = name;
        return data;
    }
    /// As a new start finds them, in alphabetical order.
    static std::string Found() {
        End();
        PersistentData::Init();
        std::vector<std::string> found = Split(Trim(Listed()), ' ');
        std::ranges::sort(found);
        return Join(found, " ");
    }
    static std::string Listed() {
        std::string ids;
        for (const BackupProfileData* profile : PersistentData::GetBackups())
            ids += profile->playerId + profile->name + " ";
        return ids;
    }

    Cloud m_cloud;
    Phone m_phone;
    ScopedValue<Engine::GamesAccount*> m_games{Engine::Sdk::games, &m_cloud};
    ScopedValue<Engine::AndroidBridge*> m_android{Engine::Sdk::android, &m_phone};
};

TEST_F(Backups, OutlastTheGame) {
    m_cloud.m_supported = false;
    PersistentData::Init();
    EXPECT_TRUE(PersistentData::BackupsLoaded());
    Save("b");
    Save("a");
    Save("me");
    Save("a", "-renamed");
    EXPECT_EQ(Listed(), "b a me ") << "who is listed stays";

    Settings::playerId = "me";
    const std::string whole = Engine::Files::List(Folder())[0];
    Engine::Files::Write(Folder() + "/" + whole + "Dev", *Engine::Files::Read(Folder() + "/" + whole));
    Engine::Files::Write(Folder() + "/CorbelineDamaged", "nonsense");
    EXPECT_EQ(Found(), "a-renamed b");

    Settings::SetValue("bserver", "Bela's");
    Settings::server = "own";
    EXPECT_EQ(Listed(), "a-renamed ") << "this server would not know the other";
    Settings::server = "Bela's";
    PersistentData::DeleteBackup("b");
    EXPECT_EQ(Found(), "a-renamed");
}

TEST_F(Backups, AreOnceInTheSharedStorageWhenThePlayerAllowsIt) {
    m_cloud.m_supported = false;
    m_phone.m_isAllowed = true;
    PersistentData::Init();
    Save("a");
    EXPECT_EQ(Found(), "a");
    Engine::Files::DeleteFolder(Folder());
    EXPECT_EQ(Found(), "a") << "a new installation finds it there";
    m_phone.m_isAllowed = false;
    EXPECT_EQ(Found(), "");
}

TEST_F(Backups, AreCopiedToThePlacesThatLackThem) {
    for (const char* id : {"a", "b", "c"})
        m_cloud.m_saves.Set(id, Account(id)->ToBSON());
    m_cloud.m_unreadable = "b";
    m_cloud.m_signedIn = false;
    PersistentData::Init();
    EXPECT_FALSE(PersistentData::BackupsLoaded()) << "the player may still sign in";
    m_cloud.m_signedIn = true;
    GooglePlayManager::d_loginSuccess();
    EXPECT_TRUE(PersistentData::BackupsLoaded());
    EXPECT_EQ(Listed(), "a c ");
    m_cloud.m_supported = false;
    EXPECT_EQ(Found(), "a c") << "the device has them too";
}

TEST_F(Backups, DoNotWaitForWhoDoesNotSignIn) {
    m_cloud.m_signedIn = false;
    PersistentData::Init();
    GooglePlayManager::Login();
    m_cloud.m_signIn(false);
    EXPECT_TRUE(PersistentData::BackupsLoaded());
}

TEST_F(Backups, HaveAPlaceWhereAchievementsAreToldToo) {
    for (const char* id : {"", "giant"}) {
        GooglePlayManager::IncrementAchievement(id, 2);
        GooglePlayManager::ReportProgress(id, 50);
    }
    EXPECT_EQ(GooglePlayManager::GetUserName() + " " + m_cloud.m_told, "Ada giant2 giant50");
}

TEST_F(Backups, TellNoSession) {
    auto* player = New<PlayerData>();
    player->playerId = "a";
    player->sessionId = "secret";
    const Document document = ReadBson(New<BackupData>(*player)->ToBSON()).value();
    EXPECT_EQ(document["playerId"].AsText(), "a");
    EXPECT_TRUE(document.AsFields().Contains("sessionId"));
    EXPECT_EQ(document["sessionId"].AsText(), "");
}

}  // namespace
}  // namespace Corbeline
