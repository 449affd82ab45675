/*
 * Exercises the file layer on real files and folders, then what rests on it: preferences, kept as
 * JSON in the persistent folder, and bundles, which pack named contents into one file. The
 * fixture's At and Text turn short names into paths and contents below that folder, and several
 * tests also count log lines. The tests of writing accept the old or the new content, but no
 * mixture and no leftover file.
 */
#include "engine/Files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "base/Crypto.h"
#include "engine/Bundle.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "engine/Sprite.h"
#include "support/Damage.h"
#include "support/Installation.h"
#include "support/LogReader.h"

namespace Engine {
namespace {

/// Reads what is logged.
class FilesTest : public testing::Test {
  protected:
    // The folder is asked for at each call, so after Files::SetPersistentFolder the same name
    // leads to another path.
    std::string At(const std::string& name) { return Files::PersistentFolder() + "/" + name; }
    std::string Text(const std::string& name) {
        const std::optional<Bytes> bytes = Files::Read(At(name));
        return bytes ? std::string(AsText(*bytes)) : "(none)";
    }

    // Members are made in this order and destroyed in reverse, so the log reader exists before the
    // installation and outlives it.
    LogReader m_log;
    const Installation m_installation;
};

TEST_F(FilesTest, FilesAndFoldersComeAndGo) {
    EXPECT_TRUE(Files::MakeFolder(At("Downloads/Bundles")));
    EXPECT_TRUE(Files::MakeFolder(At("Downloads/Bundles")));
    EXPECT_TRUE(Files::Write(At("Downloads/b.txt"), "two"));
    EXPECT_TRUE(Files::Write(At("Downloads/a.txt"), "one"));
    EXPECT_TRUE(Files::Write(At("Downloads/a.txt"), ""));
    EXPECT_TRUE(Files::Write(At("Downloads/Bundles/A.TXT"), "deep"));
    EXPECT_EQ(Text("Downloads/a.txt"), "");
    EXPECT_EQ(Text("Downloads/b.txt"), "two");
    EXPECT_EQ(Files::Size(At("Downloads/b.txt")), 3);
    EXPECT_FALSE(Files::Exists(At("Downloads/B.txt")));
    EXPECT_FALSE(Files::Exists(At("Downloads")));
    EXPECT_EQ(Files::List(At("Downloads")), (std::vector<std::string>{"a.txt", "b.txt"}));
    // Names are sorted by their bytes, path included: 'B' (66) comes before 'a' (97), so the
    // deeper file is first. Folders themselves are not listed.
    EXPECT_EQ(Files::List(At("Downloads"), true),
              (std::vector<std::string>{"Bundles/A.TXT", "a.txt", "b.txt"}));
    EXPECT_TRUE(Files::Delete(At("Downloads/a.txt")));
    EXPECT_TRUE(Files::Delete(At("Downloads/a.txt")));
    EXPECT_TRUE(Files::DeleteFolder(At("Downloads")));
    EXPECT_FALSE(Files::FolderExists(At("Downloads")));
    EXPECT_TRUE(Files::List(At("Downloads")).empty());
    EXPECT_TRUE(m_log.Lines().empty()) << m_log.Text();
}

TEST_F(FilesTest, FailuresAnswerAndLogOneLineEach) {
    Files::MakeFolder(At("folder"));
    Files::Write(At("file"), "x");
    EXPECT_FALSE(Files::Read(At("missing")));
    EXPECT_FALSE(Files::Read(At("folder")));
    EXPECT_FALSE(Files::Write(At("missing/file"), "x"));
    EXPECT_FALSE(Files::Write(At("folder"), "x"));
    EXPECT_FALSE(Files::MakeFolder(At("file/folder")));
    EXPECT_FALSE(Files::Delete(At("folder")));
    EXPECT_EQ(Files::Size(At("missing")), -1);
    // The six failing calls of Read, Write, MakeFolder and Delete account for these lines; Size
    // answers -1 for a missing file without adding one.
    ASSERT_EQ(m_log.Lines().size(), 6u);
    EXPECT_NE(m_log.Lines()[0].find(At("missing")), std::string::npos);
    EXPECT_EQ(Files::List(Files::PersistentFolder(), true), std::vector<std::string>{"file"})
        << "nothing left over";
}

TEST_F(FilesTest, LinksAndPipesStayWhatTheyAre) {
    Files::Write(At("level"), "old");
    // The target is relative, so it is looked up beside the link. Replacing the link with a new
    // file would leave "level" at "old"; the write has to go through it.
    std::filesystem::create_symlink("level", At("link"));
    EXPECT_TRUE(Files::Write(At("link"), "new"));
    EXPECT_EQ(Text("level"), "new");

    ASSERT_EQ(mkfifo(At("pipe").c_str(), 0600), 0);
    // With O_NONBLOCK this returns at once although nobody writes yet, and with a reader present
    // the write below can open the pipe. Otherwise this single thread would wait here for ever.
    const int reader = open(At("pipe").c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_TRUE(Files::Write(At("pipe"), "x"));
    char read = 0;
    EXPECT_EQ(::read(reader, &read, 1), 1);
    EXPECT_EQ(read, 'x');
    close(reader);
}

/// Whoever can read what the game keeps can play in its player's place.
TEST_F(FilesTest, OtherUsersOfTheMachineReadNothing) {
    // The mask belongs to the whole process, so it gets a known value here and its old one at the
    // end. Under 022, a file asked for with 0666 gets 0644.
    const mode_t mask = umask(022);
    const auto rightsOfOthers = [](const std::string& path) {
        struct stat file = {};
        EXPECT_EQ(stat(path.c_str(), &file), 0) << path;
        return file.st_mode & (S_IRWXG | S_IRWXO);
    };
    const std::string& folder = Files::PersistentFolder();
    chmod(folder.c_str(), 0755);
    mkdir(At("Settings").c_str(), 0755);  // by an older game
    // Two of the three exist already with 0755. MakeFolder has to close "Settings" to others, yet
    // leave the persistent folder itself as it is.
    for (const std::string& made : {folder, At("Settings"), At("Server")})
        Files::MakeFolder(made);
    Files::Write(At("id"), "secret");
    close(Files::Lock(At("game")));
    for (const char* name : {"Settings", "Server", "id", "game.lock"})
        EXPECT_EQ(rightsOfOthers(At(name)), 0u) << name;
    EXPECT_EQ(rightsOfOthers(folder), 055u) << "others may use it, too";

    // This path begins with the same characters as the folder but lies beside it, so a comparison
    // without the slash would mistake it for one inside. The usual 0644 leaves 044.
    const std::string elsewhere = folder + "-picture.png";
    Files::Write(elsewhere, "x");
    EXPECT_EQ(rightsOfOthers(elsewhere), 044u);
    Files::Delete(elsewhere);
    umask(mask);
}

TEST_F(FilesTest, ALockTellsWhetherAnotherHasIt) {
    const int first = Files::Lock(At("game"));
    // The lock belongs to the open descriptor, not to the process: even the same program is
    // refused until the first descriptor is closed.
    EXPECT_EQ(Files::Lock(At("game"), 0), Files::kInUse);
    close(first);
    const int second = Files::Lock(At("game"), 0);
    EXPECT_GE(second, 0);
    close(second);
    EXPECT_EQ(Files::Lock(At("nowhere/game"), 0), -1);
}

TEST_F(FilesTest, AWriteThatFailsHalfwayLeavesTheOldContent) {
    Files::Write(At("save"), "old");
    rlimit old;
    getrlimit(RLIMIT_FSIZE, &old);
    // The soft limit falls to 1000 bytes, too few for the 5000 below. The hard limit stays, as an
    // ordinary process could not raise it again.
    const rlimit small{1000, old.rlim_max};  // as on a full disk
    // Passing the limit raises SIGXFSZ, which by default ends the process. Ignored, it becomes a
    // write that fails, so this has to come before the limit is set.
    const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const bool written = Files::Write(At("save"), std::string(5000, 'n'));
    // The limit holds for any file the process writes, so it is lifted before the checks, and
    // before the signal gets its old effect back.
    setrlimit(RLIMIT_FSIZE, &old);
    std::signal(SIGXFSZ, oldHandler);
    EXPECT_FALSE(written);
    EXPECT_EQ(Text("save"), "old");
    EXPECT_EQ(Files::List(Files::PersistentFolder()).size(), 1u);
}

TEST_F(FilesTest, AReaderNeverSeesHalfAFile) {
    // The two differ in length and in letter, so a cut file, a mixture and a missing one,
    // "(none)", all fail the comparison.
    const std::string versions[] = {std::string(200000, 'a'), std::string(300000, 'b')};
    Files::Write(At("save"), versions[0]);
    // The thread's destructor asks it to stop and waits for it, also when an ASSERT leaves the
    // test early. Declared after versions, it goes while the strings still exist.
    std::jthread writer([&](std::stop_token stop) {
        for (int i = 0; !stop.stop_requested(); ++i)
            Files::Write(At("save"), versions[i % 2]);
    });
    for (int i = 0; i < 200; ++i) {
        const std::string seen = Text("save");
        ASSERT_TRUE(seen == versions[0] || seen == versions[1]) << seen.size();
    }
}

TEST_F(FilesTest, WritersOfOneFileTakeTurns) {
    const std::string versions[] = {std::string(200000, 'a'), std::string(300000, 'b')};
    // What an interrupted write left must neither hold up later writes nor survive them: the list
    // at the end holds "save" alone.
    Files::Write(At("save.unfinished"), "left by a killed process");
    std::vector<std::jthread> writers;
    for (const std::string& version : versions)
        writers.emplace_back([&] {
            for (int i = 0; i < 100; ++i)
                EXPECT_TRUE(Files::Write(At("save"), version));
        });
    // Destroying the threads joins them, so both have made their 100 writes before the result is
    // read.
    writers.clear();
    EXPECT_TRUE(Text("save") == versions[0] || Text("save") == versions[1]);
    EXPECT_EQ(Files::List(Files::PersistentFolder()), std::vector<std::string>{"save"});
}

TEST_F(FilesTest, PreferencesOutliveTheProgram) {
    EXPECT_EQ(Preferences::GetInt("muteSound", 1), 1);
    Preferences::SetInt("muteSound", 0);
    Preferences::SetText("install", "h\u00e9 \"1\"");
    Preferences::SetText("gone", "x");
    Preferences::Remove("gone");

    // A copy, since the setting is about to change. Going to another folder and back stands for a
    // restart: the values must return with their folder.
    const std::string folder = Files::PersistentFolder();
    Files::SetPersistentFolder(At("elsewhere"));
    EXPECT_FALSE(Preferences::Contains("install")) << "another folder has its own";
    Files::SetPersistentFolder(folder);
    EXPECT_EQ(Preferences::GetInt("muteSound", 1), 0);
    EXPECT_EQ(Preferences::GetText("install"), "h\u00e9 \"1\"");
    EXPECT_EQ(Preferences::GetText("muteSound", "none"), "none") << "a number is no text";
    EXPECT_FALSE(Preferences::Contains("gone"));
    EXPECT_TRUE(m_log.Lines().empty());
}

TEST_F(FilesTest, DamagedPreferencesBeginAnew) {
    // The JSON breaks off after the colon. Reading it costs one log line and gives the caller's
    // default; the next SetInt writes a complete document again.
    Files::Write(At("preferences.json"), "{\"muteSound\": ");
    EXPECT_EQ(Preferences::GetInt("muteSound", 7), 7);
    EXPECT_EQ(m_log.Lines().size(), 1u);
    Preferences::SetInt("muteSound", 1);
    EXPECT_EQ(Text("preferences.json"), "{\n  \"muteSound\": 1\n}");
}

TEST_F(FilesTest, BundlesGiveTheirFilesByNameAndInOrder) {
    const Bytes picture{1, 0, 2};
    const std::vector<Bundle::Entry> entries{{"orc.png", Bundle::Kind::Texture, picture},
                                             {"orc.atlas", Bundle::Kind::Text, AsBytes("page")},
                                             {"empty.txt", Bundle::Kind::Text, {}}};
    ASSERT_TRUE(Bundle::Write(At("orc.bundle"), entries));
    const Ref<Bundle> bundle = Bundle::Open(At("orc.bundle"));
    ASSERT_TRUE(bundle);
    ASSERT_EQ(bundle->Entries().size(), 3u);
    EXPECT_EQ(bundle->Entries()[1].name, "orc.atlas");
    EXPECT_EQ(bundle->Entries()[0].kind, Bundle::Kind::Texture);
    EXPECT_EQ(AsText(bundle->Find("orc.png")->content), AsText(picture));
    EXPECT_TRUE(bundle->Find("empty.txt")->content.empty());
    EXPECT_EQ(bundle->Find("orc"), nullptr);
    EXPECT_FALSE(Bundle::Write(At("twice.bundle"), {entries[0], entries[0]}));
}

TEST_F(FilesTest, BundlesGiveAssetsThatGoWithThem) {
    const Bytes picture = New<Texture>(8, 4)->ToPng();
    constexpr std::string_view kFrames = R"({"frames": [
        {"filename": "orc-run_2.png", "frame": {"x": 0, "y": 0, "w": 4, "h": 4}},
        {"filename": "orc-run_1.png", "frame": {"x": 4, "y": 0, "w": 4, "h": 4}}]})";
    // The frames in orc.json come before their picture orc.png, so loading a sprite must not
    // depend on the order of entries.
    ASSERT_TRUE(Bundle::Write(At("orc.bundle"), {{"bad.png", Bundle::Kind::Texture, AsBytes("no picture")},
                                                 {"orc.atlas", Bundle::Kind::Text, AsBytes("page")},
                                                 {"orc.json", Bundle::Kind::Sprites, AsBytes(kFrames)},
                                                 {"orc.png", Bundle::Kind::Texture, picture}}));
    const Ref<Bundle> bundle = Bundle::Open(At("orc.bundle"));
    const std::vector<Ref<Asset>> all = bundle->LoadAll();
    std::string names;
    for (const Ref<Asset>& asset : all)
        names += std::string(asset->TypeName()) + ":" + asset->Name() + " ";
    // The order is that of the entries and, within orc.json, of its frames: run_2 before run_1.
    // Sprites and textures drop ".png", while the text keeps ".atlas". The unreadable picture is
    // left out and causes the one log line checked below.
    EXPECT_EQ(names, "TextAsset:orc.atlas Sprite:orc-run_2 Sprite:orc-run_1 Texture:orc ");
    EXPECT_EQ(static_cast<TextAsset*>(all[0].Get())->Text(), "page");
    EXPECT_EQ(static_cast<Sprite*>(all[1].Get())->GetTexture(), all[3].Get());
    EXPECT_EQ(bundle->Load("orc.png"), all[3].Get());
    EXPECT_EQ(bundle->Load("orc"), nullptr);
    ASSERT_EQ(m_log.Lines().size(), 1u);
    EXPECT_NE(m_log.Lines()[0].find("orc.bundle/bad"), std::string::npos) << m_log.Lines()[0];

    // The references in all still exist, yet the assets go with their bundle: holding a Ref does
    // not keep one alive.
    bundle->Destroy();
    for (const Ref<Asset>& asset : all)
        EXPECT_FALSE(Alive(asset)) << asset->Name();
    EXPECT_EQ(bundle->Load("orc.png"), nullptr);
}

/// The server may send a newer one while the game shows what is in the old one.
TEST_F(FilesTest, BundlesStayAsTheyWereOpened) {
    const auto write = [&](Color32 color) {
        const Ref<Texture> picture = New<Texture>(90, 90);
        picture->SetPixels(0, 0, 90, 90, std::vector<Color32>(90 * 90, color));
        const Bytes noise(static_cast<size_t>(color.r) * 1000);  // moves the picture to another place
        return Bundle::Write(At("orc.bundle"), {{"noise.txt", Bundle::Kind::Text, noise},
                                                {"orc.png", Bundle::Kind::Texture, picture->ToPng()}});
    };
    constexpr Color32 kOld{200, 0, 0, 255}, kNew{1, 0, 0, 255};
    ASSERT_TRUE(write(kOld));
    const Ref<Bundle> bundle = Bundle::Open(At("orc.bundle"));
    ASSERT_TRUE(write(kNew));
    const Ref<Texture> picture = dynamic_cast<Texture*>(bundle->Load("orc.png"));
    ASSERT_TRUE(picture);
    // The second round follows ForgetPixels, so the pixels have to be fetched again and must still
    // be those of the old bundle.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(picture->Pixel(5, 5), kOld);
        picture->ForgetPixels();
    }
}

TEST_F(FilesTest, DamagedBundlesAreRefusedWithTheirName) {
    ASSERT_TRUE(Bundle::Write(At("orc.bundle"), {{"orc.txt", Bundle::Kind::Text, AsBytes("grunt")}}));
    const Bytes sound = *Files::Read(At("orc.bundle"));
    std::vector<Bytes> damaged{{}, {sound.begin(), sound.end() - 1}, sound, sound};
    damaged[2][sound.size() - 4] ^= 1;
    damaged[3][0] ^= 1;
    for (const Bytes& bytes : damaged) {
        m_log.Clear();
        Files::Write(At("bad.bundle"), bytes);
        EXPECT_EQ(Bundle::Open(At("bad.bundle")), nullptr);
        ASSERT_EQ(m_log.Lines().size(), 1u);
        EXPECT_NE(m_log.Lines()[0].find("bad.bundle"), std::string::npos);
    }
    m_log.Clear();
    EXPECT_EQ(Bundle::Open(At("missing.bundle")), nullptr);
    EXPECT_EQ(m_log.Lines().size(), 1u);
}

TEST_F(FilesTest, NoDamageBreaksTheBundleReader) {
    ASSERT_TRUE(Bundle::Write(At("orc.bundle"), {{"orc.png", Bundle::Kind::Texture, AsBytes("picture")},
                                                 {"orc.txt", Bundle::Kind::Text, AsBytes("grunt")}}));
    const Bytes sound = *Files::Read(At("orc.bundle"));
    // The document begins after 8 bytes and a SHA-256 digest of 32, which makes 40.
    constexpr size_t kDocument = 40;
    Random random(1);
    int opened = 0;
    for (int i = 0; i < 3000; ++i) {
        // With a fresh digest, so that the damage reaches the reader behind it.
        const Bytes document = Damaged(ByteView(sound).subspan(kDocument), random);
        Bytes file(sound.begin(), sound.begin() + 8);
        for (const Bytes& part : {Sha256(document), document})
            file.insert(file.end(), part.begin(), part.end());
        std::ofstream(At("bad.bundle"), std::ios::binary) << AsText(file);
        const Ref<Bundle> bundle = Bundle::Open(At("bad.bundle"));
        opened += bundle != nullptr;
        for (size_t entry = 0; bundle && entry < bundle->Entries().size(); ++entry)
            Sha256(bundle->Entries()[entry].content);  // touches every byte
        EndFrame();
    }
    // Both outcomes have to occur often. If nothing opened, say because the digest did not fit,
    // the loop would only test the refusal; if nearly everything did, the damage would hardly be
    // noticed.
    EXPECT_GT(opened, 100);
    EXPECT_LT(opened, 2900);
}

}  // namespace
}  // namespace Engine
