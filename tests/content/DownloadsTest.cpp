#include "base/Crypto.h"
#include "content/ByteArrayDiskCache.h"
#include "content/Content.h"
#include "content/Downloads.h"
#include "content/WebTextureService.h"
#include "data/ClientConfig.h"
#include "engine/Audio.h"
#include "net/Net.h"

namespace Files = Engine::Files;
using Engine::Texture;

namespace Corbeline {
namespace {

class Downloading : public Installed<NetTest> {
  protected:
    static FileMetaModel* MakeFile(const std::string& name, std::string_view content = "text") {
        FileMetaModel* file = New<FileMetaModel>();
        file->name = name;
        file->version = "2";
        file->data.assign(content.begin(), content.end());
        return file;
    }
    static std::string Read(const std::string& file) {
        const std::string path = Downloads(file);
        return Files::Exists(path) ? std::string(AsText(*Files::Read(path))) : "(none)";
    }
};

TEST_F(Downloading, BringsFilesToTheirPlaceOneByOne) {
    TestServer server([](const TestRequest& request) {
        return TestAnswer{.body = request.target.substr(0, request.target.find('?'))};
    });
    std::vector<Ref<FileMetaModel>> files;
    for (const char* name : {"en-US.i18n", "orc.bundle_android", "orc.bundle_android.manifest"}) {
        files.emplace_back(MakeFile(name));
        files.back()->url = server.Address(std::string("/") + name);
    }
    BackgroundDownloader::StartDownloads(files);
    EXPECT_TRUE(StepUntil([] { return FileVersions::FileExists("orc.bundle_android.manifest"); }));
    EXPECT_EQ(Read("en-US.i18n"), "/en-US.i18n");
    EXPECT_EQ(Read("AssetBundles/orc.bundle_android"), "/orc.bundle_android");
    EXPECT_TRUE(FileVersions::HashMatch("en-US.i18n", Md5Hex(AsBytes("/en-US.i18n"))));
    EXPECT_FALSE(FileVersions::VersionIsNewer("2", "en-US.i18n"));
}

TEST_F(Downloading, RefusesWhatCantBeKept) {
    for (const char* name : {"", "..", "../escape.txt", "a/b.txt", "a\\\\b.txt"}) {
        DownloadHandler::HandleFile(MakeFile(name));
        EXPECT_FALSE(FileVersions::FileExists(name)) << name;
    }
    EXPECT_FALSE(Files::Exists(Downloads("../escape.txt")));

    DownloadHandler::HandleFile(MakeFile("news.txt", "\xFF\xFE"));
    EXPECT_EQ(Read("news.txt"), "(none)") << "no text";
    Files::MakeFolder(Downloads("full.png"));  // nothing can be written there
    DownloadHandler::HandleFile(MakeFile("full.png"));
    EXPECT_FALSE(FileVersions::FileExists("full.png"));
}

TEST_F(Downloading, TakesFilesOfTheGameUntilTheServerHasNewerOnes) {
    const std::string shipped = Files::ShippedFolder() + "/streaming/Game.bank",
                      copy = Downloads("Game.bank");
    EXPECT_EQ(StreamingAssetManager::GetStreamingAssetPath("Game.bank"), shipped);
    EXPECT_EQ(StreamingAssetManager::SaveBytesAndReturnPath("Game.bank"), copy);
    EXPECT_EQ(Files::Size(copy), Files::Size(shipped));
    EXPECT_EQ(StreamingAssetManager::GetStreamingAssetPath("Game.bank"), copy);
    EXPECT_EQ(StreamingAssetManager::GetStreamingAssetPath("Other.bank"), "");

    DownloadHandler::HandleFile(MakeFile("Game.bank"));
    EXPECT_EQ(StreamingAssetManager::SaveBytesAndReturnPath("Game.bank"), copy);
    EXPECT_EQ(Read("Game.bank"), "text");
    Files::Delete(copy);
    EXPECT_EQ(StreamingAssetManager::GetStreamingAssetPath("Game.bank"), "") << "the game's own is too old";
}

TEST_F(Downloading, ReplacesWhatWasDamaged) {
    StreamingAssetManager::SaveBytesAndReturnPath("Game.bank");
    DownloadHandler::HandleFile(MakeFile("en-US.i18n"));
    DownloadHandler::HandleFile(MakeFile("ko-KR.i18n"));
    for (const char* file : {"Game.bank", "en-US.i18n"})
        Files::Write(Downloads(file), "damaged");
    DownloadHandler::RemoveDamaged();
    EXPECT_TRUE(FileVersions::VersionIsNewer("2", "en-US.i18n")) << "it is fetched again";
    EXPECT_FALSE(FileVersions::VersionIsNewer("2", "ko-KR.i18n"));
    StreamingAssetManager::SaveBytesAndReturnPath("Game.bank");
    EXPECT_GT(Files::Size(Downloads("Game.bank")), 100'000);
}

TEST_F(Downloading, CopiesAgainWhatAPowerCutLeftUnregistered) {
    DownloadHandler::HandleFile(MakeFile("en-US.i18n"));  // saves the registry
    Files::Write(Downloads("Game.bank"), "");
    FileVersions::Initialize();
    StreamingAssetManager::SaveBytesAndReturnPath("Game.bank");
    EXPECT_GT(Files::Size(Downloads("Game.bank")), 100'000);
}

// --- Caches

TEST_F(Downloading, CachesKeepWhatWasUsedLast) {
    const auto bytes = AsBytes("content");
    ByteArrayDiskCache cache("pictures", 3);
    for (const char* key : {"a", "b", "c", "a"})
        cache.AddItem(key, bytes);
    cache.Touch("a");
    cache.AddItem("empty", {});
    cache.AddItem("d", bytes);
    EXPECT_FALSE(cache.HasItem("b"));
    EXPECT_EQ(cache.GetItemCount(), 3);

    ByteArrayDiskCache again("pictures", 3);
    again.AddItem("e", bytes);
    EXPECT_FALSE(again.HasItem("c"));
    EXPECT_EQ(AsText(*again.GetContent("a")), "content");
    again.RemoveItem("a");
    EXPECT_FALSE(again.GetContent("a"));
    again.Clear();
    EXPECT_EQ(ByteArrayDiskCache("pictures", 3).GetItemCount(), 0);
}

class WebPictures : public Downloading {
  protected:
    struct User : Object {
        void OnPicture(Texture* texture) {
            ++m_calls;
            m_texture = texture;
        }
        int m_calls = 0;
        Ref<Texture> m_texture;
    };

    void SetUp() override {
        Downloading::SetUp();
        WebTextureService::Initialize();
    }
    void TearDown() override {
        WebTextureService::Shutdown();
        for (const Ref<User>& user : {m_ann, m_ben})
            user->m_texture = nullptr;
        Downloading::TearDown();
    }
    void DuringStates() override { WebTextureService::Update(); }

    static Texture* Load(const std::string& url, User* user) {
        return WebTextureService::LoadImage(url, {user, &User::OnPicture});
    }
    static void Remove(const std::string& url, User* user) {
        WebTextureService::RemoveTextureReference(url, {user, &User::OnPicture});
    }
    static TestAnswer Picture(int width) { return {.body = std::string(AsText(Texture(width, 4).ToPng()))}; }

    Ref<User> m_ann = New<User>(), m_ben = New<User>();
};

TEST_F(WebPictures, AreFetchedOnceForAllTheirUsers) {
    const std::string picture = Picture(8).body;
    TestServer server([&](const TestRequest&) { return TestAnswer{.body = picture}; });
    const std::string url = server.Address("/img/a-b.png");
    EXPECT_EQ(Load(url, m_ann), nullptr);
    EXPECT_EQ(Load(url, m_ben), nullptr);
    EXPECT_TRUE(StepUntil([&] { return m_ben->m_calls > 0; }));
    EXPECT_EQ(m_ann->m_texture, m_ben->m_texture);
    EXPECT_EQ(Load(url, m_ann), m_ann->m_texture.Get());
    EXPECT_EQ(m_ann->m_calls, 1);
    Remove(url, m_ann);
    Remove(url, m_ben);
    Remove(url, m_ben);
    EXPECT_FALSE(m_ann->m_texture->IsRetired());
    Remove(url, m_ann);
    EXPECT_TRUE(m_ann->m_texture->IsRetired());

    const Texture* fromDisk = Load(url, m_ann);
    ASSERT_TRUE(fromDisk);
    EXPECT_EQ(fromDisk->Width(), 8);
    EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(WebPictures, ThatNobodyWaitsForComeOneByOne) {
    const std::string picture = Picture(8).body;
    std::atomic<bool> isAnswered = false, isDue = false;
    TestServer server([&](const TestRequest& request) {
        const bool isQuestion = request.target == "/question",
                   isWanted = request.target.starts_with("/wanted");
        return TestAnswer{.body = picture, .isDue = isQuestion ? &isAnswered : isWanted ? nullptr : &isDue};
    });
    const auto waitForRequests = [&](size_t count) {
        EXPECT_TRUE(StepUntil([&] { return server.Requests().size() >= count; }));
        EXPECT_EQ(server.Requests().size(), count);
        return server.Requests().back().target;
    };
    HttpS::AddGetComponent(server.Address("/question"));
    for (const char* name : {"/a", "/wanted", "/a", "/b"})
        WebTextureService::PreDiskCacheImage(server.Address(name));
    waitForRequests(1);
    Load(server.Address("/wanted"), m_ann);
    EXPECT_TRUE(StepUntil([&] { return m_ann->m_calls > 0; }));
    waitForRequests(2);
    isAnswered = true;
    EXPECT_EQ(waitForRequests(3), "/a");
    Load(server.Address("/wanted/too"), m_ben);
    EXPECT_TRUE(StepUntil([&] { return m_ben->m_calls > 0; }));
    EXPECT_EQ(waitForRequests(4), "/wanted/too");
    isDue = true;
    EXPECT_EQ(waitForRequests(5), "/b");
}

TEST_F(WebPictures, AreFetchedAgainAfterAFailure) {
    const std::string pictures[] = {Picture(8).body, Picture(16).body};
    std::atomic<int> status = 500;
    TestServer server([&](const TestRequest& request) {
        const bool isLonger = request.target.ends_with("-x.png");  // else only by what file names can't hold
        return TestAnswer{.status = status, .body = pictures[isLonger]};
    });
    const std::string url = server.Address("/x.png"), other = server.Address("/-x.png");
    WebTextureService::PreDiskCacheImage(url);
    Load(url, m_ann);
    EXPECT_TRUE(StepUntil([&] { return server.Requests().size() == 1; }));
    Step(5);
    status = 200;
    EXPECT_TRUE(StepUntil([&] {
        Remove(url, m_ann);
        return Load(url, m_ann) || m_ann->m_calls > 0;
    }));
    Load(other, m_ben);
    EXPECT_TRUE(StepUntil([&] { return m_ben->m_calls > 0; }));
    EXPECT_EQ(m_ben->m_texture->Width(), 16);

    // What lies on the disk may be damaged.
    WebTextureService::Shutdown();
    const std::string folder = DataFilePath("Cache/WebTextureDiskCache/");
    for (const std::string& file : Files::List(folder)) {
        if (file != "filelist.txt") Files::Write(folder + file, "damaged");
    }
    WebTextureService::Initialize();
    m_ann->m_calls = 0;
    EXPECT_EQ(Load(url, m_ann), nullptr);
    EXPECT_TRUE(StepUntil([&] { return m_ann->m_calls > 0; }));
}

}  // namespace
}  // namespace Corbeline
