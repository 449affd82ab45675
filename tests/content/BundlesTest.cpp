#include "base/Crypto.h"
#include "content/AssetBundleManager.h"
#include "content/AssetPacker.h"
#include "content/BundleReference.h"
#include "content/Content.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "engine/Bundle.h"
#include "engine/Skeleton.h"
#include "support/GameRules.h"

namespace Files = Engine::Files;
using Brindlemark::AssetPacker;
using Brindlemark::UnitAssets;
using Brindlemark::UnitGraphics;
using Corbeline::AssetBundleManager;
using Corbeline::BundleReference;
using Corbeline::FileVersions;
using Engine::Texture;

namespace {

/// With the bundles that the game came with, and "badge", which was downloaded.
class Bundles : public ContentTest {
  protected:
    void SetUp() override {
        ContentTest::SetUp();
        UseDevice(900);
        AssetBundleManager::Initialize();
        AssetBundleManager::m_assetbundleUnloadedEvent.Add(
            {m_listener, [](const std::string& name) { s_unloaded += name + ";"; }});
        s_unloaded.clear();
        WriteBundle("badge", "Badge.png", Texture(8, 8).ToPng());
    }
    void TearDown() override {
        AssetBundleManager::Shutdown();
        ContentTest::TearDown();
    }
    void AfterSystems() override { AssetBundleManager::Update(); }

    static void UseDevice(int screenHeight) {
        Engine::PlatformInfo& device = Engine::Platform::Info();
        device.processors = 8;
        device.memoryMegabytes = 8000;
        device.SetScreen(1600, screenHeight);
    }
    static std::string PathOf(const std::string& name) {
        return Downloads("AssetBundles/" + name + ".bundle_android");
    }
    static void WriteBundle(const std::string& name, const std::string& file, const Bytes& content) {
        Engine::Bundle::Write(PathOf(name), {{file, Engine::Bundle::Kind::Texture, content}});
        Files::Write(PathOf(name) + ".manifest", "Version: 3\nAssets:\n- Assets/Pictures/" + file + "\n");
    }

    static inline std::string s_unloaded;
    Ref<Object> m_listener = New<Object>();
};

TEST_F(Bundles, CloseSomeTimeAfterTheirLastReference) {
    AssetBundleManager::LoadAssetBundles();
    const std::vector<Ref<Engine::Asset>> soldier = AssetBundleManager::GetResources("soldier");
    ASSERT_FALSE(soldier.empty());
    AssetBundleManager::AddBundleRef("soldier");
    for (int i = 0; i < 3; ++i)
        AssetBundleManager::RemoveBundleRef("soldier");
    Step(599);
    EXPECT_FALSE(AssetBundleManager::GetResources("soldier").empty()) << "called back in the last moment";
    Step(2);
    EXPECT_FALSE(soldier.front()->IsRetired());

    AssetBundleManager::RemoveBundleRef("soldier");
    Step(599);
    EXPECT_EQ(s_unloaded, "");
    Step();
    EXPECT_EQ(s_unloaded, "soldier;");
    EXPECT_TRUE(soldier.front()->IsRetired());
    EXPECT_FALSE(AssetBundleManager::GetResources("soldier").empty()) << "opened again";
    AssetBundleManager::UnloadAllBundles();
    EXPECT_EQ(s_unloaded, "soldier;soldier;");
}

TEST_F(Bundles, AreThereWithoutRoomForTheirCopies) {
    // Nothing can be written there.
    Files::MakeFolder(PathOf("soldier"));
    Files::MakeFolder(PathOf("archer") + ".manifest");
    AssetBundleManager::LoadAssetBundles();
    for (const char* name : {"soldier", "archer"})
        EXPECT_FALSE(AssetBundleManager::GetResources(name).empty()) << name;
}

TEST_F(Bundles, StayOpenAsLongAsAReferenceLasts) {
    AssetBundleManager::LoadAssetBundles();
    const std::vector<Ref<Engine::Asset>> soldier = AssetBundleManager::GetResources("soldier");
    ASSERT_FALSE(soldier.empty());
    BundleReference first = BundleReference::ToBundle("soldier"), held;
    held = std::move(first);
    first = {};
    Step(601);
    EXPECT_FALSE(soldier.front()->IsRetired());
    held = {};
    Step(600);
    EXPECT_TRUE(soldier.front()->IsRetired());
}

TEST_F(Bundles, GiveSingleAssets) {
    AssetBundleManager::LoadAssetBundles();
    const Ref<Texture> badge = AssetBundleManager::GetResource<Texture>("Badge.png");
    ASSERT_TRUE(badge);
    AssetBundleManager::SetBundlesDisableUnloadingFlag("Badge.png", true);
    AssetBundleManager::RemoveBundleRefForResource("Badge.png");
    Step(3601);
    EXPECT_FALSE(badge->IsRetired());
    AssetBundleManager::SetBundlesDisableUnloadingFlag("Badge.png", false);
    AssetBundleManager::SetResourceBundleTickerToZero("Badge.png");
    Step();
    EXPECT_TRUE(badge->IsRetired());
    EXPECT_EQ(s_unloaded, "") << "nobody asked for it by the bundle's name";
}

TEST_F(Bundles, StayOpenForTheSkinsThatAnArmyWears) {
    using Brindlemark::GameRules;
    GameRules rules;
    GameRules::Set(R"({"units": [{"name": "SpearmanUnit", "defaultSkin": "plain"}],
                       "skins": [{"skinID": "plain", "isLive": true, "uiAssetName": "Plain"},
                                 {"skinID": "honoured", "isLive": true, "uiAssetName": "Badge"}]})");
    AssetBundleManager::LoadAssetBundles();
    const Ref<Texture> badge = AssetBundleManager::GetResource<Texture>("Badge.png");
    const Ref<Brindlemark::Data::LevelData> army = New<Brindlemark::Data::LevelData>();
    army->SetSkin("SpearmanUnit", "honoured");
    AssetBundleManager::RemoveBundleRefForResource("Badge.png");
    Step(3601);
    EXPECT_FALSE(badge->IsRetired());
    army->SetSkin("SpearmanUnit", "plain");
    Step(3601);
    EXPECT_TRUE(badge->IsRetired());
    EXPECT_EQ(army->skins->At("SpearmanUnit"), "plain");
}

TEST_F(Bundles, OfLaterGamesAreReplacedByThoseOfUsualOpponents) {
    using Brindlemark::GameRules;
    GameRules rules;
    GameRules::Set(
        R"({"units": [{"name": "Known", "defaultSkin": "plain"}, {"name": "Later", "defaultSkin": "plain"},
                                 {"name": "Unheard", "defaultSkin": "bare"}],
                       "skins": [{"skinID": "plain", "isLive": true, "assetName": "soldier-1"},
                                 {"skinID": "rival_plain", "isLive": true, "assetName": "soldier-2"},
                                 {"skinID": "bare", "isLive": true, "assetName": "soldier-3"},
                                 {"skinID": "crowned", "isLive": true, "assetName": "crowned-1"}]})");
    AssetBundleManager::LoadAssetBundles();
    const Ref<Brindlemark::Data::LevelData> army = New<Brindlemark::Data::LevelData>();
    army->skins.Edit().Set("Later", "crowned");
    army->skins.Edit().Set("Unheard", "of");
    AssetPacker::ReplaceMissingSkins(*army, {"Known", "Later", "Unheard", "Unknown"});
    EXPECT_FALSE(army->skins->Contains("Known"));
    EXPECT_EQ(army->skins->At("Later"), "rival_plain");
    EXPECT_EQ(army->skins->At("Unheard"), "bare");
}

TEST_F(Bundles, AreFoundByTheirAssetWhenTheyCameLate) {
    AssetBundleManager::LoadAssetBundles();
    WriteBundle("crown", "Crown.png", Texture(8, 8).ToPng());
    EXPECT_EQ(AssetBundleManager::GetResource<Texture>("Crown.png"), nullptr);
    FileVersions::AddFileVersion("crown.bundle_android", "1", "", false);
    EXPECT_NE(AssetBundleManager::GetResource<Texture>("Crown.png"), nullptr);
}

TEST_F(Bundles, RefuseWhatIsMissingOrDamagedByName) {
    Files::Write(PathOf("broken"), "VHBUNDLE and no more");
    Files::Write(PathOf("broken") + ".manifest", "- Assets/broken.png\n");
    Files::Write(PathOf("gone") + ".manifest", "- Assets/gone.png\n");
    AssetBundleManager::LoadAssetBundles();
    const std::pair<const char*, const char*> cases[] = {
        {"", "NULL BUNDLE NAME WHEN GETTING RESOURCES"},
        {"unheard", "BUNDLE NOT FOUND IN ASSET BUNDLES: unheard"},
        {"broken", "broken.bundle_android"},
        {"gone", "gone.bundle_android"},
    };
    for (const auto& [name, line] : cases) {
        EXPECT_TRUE(AssetBundleManager::GetResources(name).empty()) << name;
        EXPECT_EQ(Logged(line), 1) << name;
        AssetBundleManager::RemoveBundleRef(name);
    }
    Step(601);
    AssetBundleManager::UnloadAllBundles();
    EXPECT_EQ(s_unloaded, "");
}

TEST_F(Bundles, OfTheGameAreCopiedAnewAfterAnUpdateOnly) {
    const std::string path = PathOf("soldier");
    const auto start = [&] {
        AssetBundleManager::Initialize();
        AssetBundleManager::LoadAssetBundles();
        return Files::Size(path);
    };
    const int64_t size = start();
    EXPECT_GT(size, 1000);
    EXPECT_TRUE(FileVersions::HashMatch("soldier.bundle_android", Md5Hex(*Files::Read(path))))
        << "the build's digest is that of the copy";
    Files::Write(path, "changed");
    EXPECT_EQ(start(), 7);

    StopFiles();
    Engine::Platform::Info().applicationVersion = "1.1.0";
    StartFiles();
    EXPECT_EQ(start(), size);

    Files::Write(path, "changed");
    FileVersions::AddFileVersion("soldier.bundle_android", "3", "", true);
    StopFiles();
    Engine::Platform::Info().applicationVersion = "1.2.0";
    StartFiles();
    EXPECT_EQ(start(), 7) << "the server's is newer";
}

// --- The texture of a battle

class Packing : public Bundles {
  protected:
    void SetUp() override {
        Bundles::SetUp();
        ASSERT_TRUE(Engine::Graphics::OpenOffScreen(16, 16));
        AssetBundleManager::LoadAssetBundles();
        m_packer = Engine::SceneObject::Create()->Add<AssetPacker>();
        m_packer->Reset();
        AssetPacker::s_reInitUnitGFX = {m_listener, [](const std::vector<Brindlemark::PackedAsset>& assets) {
                                            for (const Brindlemark::PackedAsset& asset : assets)
                                                s_done += asset.m_assetName + ",";
                                        }};
        m_packer->FirstPackCompleted = {m_listener, [] { s_done += "first;"; }};
        m_packer->CreatePackCompleted = {m_listener, [] { s_done += "all;"; }};
        s_done.clear();
    }
    void TearDown() override {
        AssetPacker::s_reInitUnitGFX = nullptr;
        Bundles::TearDown();
        Engine::Graphics::Close();
    }
    void DuringStates() override { Engine::Scene::Update(); }

    /// As the device has them, with a pixel of what is around the sprite.
    static std::vector<Engine::Color32> PixelsOf(const Engine::Sprite& sprite) {
        const Rect rect = sprite.PixelRect();
        const int width = static_cast<int>(rect.width) + 2, height = static_cast<int>(rect.height) + 2;
        const Ref<Engine::Texture> copy = New<Engine::Texture>(width, height);
        Engine::Graphics::Copy(*sprite.GetTexture(),
                               {rect.x - 1, rect.y - 1, rect.width + 2, rect.height + 2}, *copy, 0, 0);
        return copy->Pixels(0, 0, width, height);
    }

    static inline std::string s_done;
    Handle<AssetPacker> m_packer;
};

TEST_F(Packing, CopiesOneArmyAfterTheOther) {
    m_packer->AddAssetsToPack({"soldier-veteran", "unheard"}, false);
    m_packer->AddAssetsToPack({"soldier-recruit", "archer-1"}, true);
    Step(2);
    EXPECT_EQ(s_done, "soldier,unheard,first;");
    Step(2);
    EXPECT_EQ(s_done, "soldier,unheard,first;archer,");
    Step(3);
    EXPECT_EQ(s_done, "soldier,unheard,first;archer,all;");

    const Ref<Engine::Bundle> bundle = Engine::Bundle::Open(PathOf("soldier"));
    const Brindlemark::SpriteList* copies = UnitGraphics::GetSprites("soldier");
    ASSERT_TRUE(copies);
    int compared = 0;
    for (const Ref<Engine::Asset>& asset : bundle->LoadAll()) {
        const auto* original = dynamic_cast<Engine::Sprite*>(asset.Get());
        for (const Engine::Sprite* copy : *copies) {
            if (!original || copy->Name() != original->Name()) continue;
            EXPECT_EQ(PixelsOf(*copy), PixelsOf(*original)) << copy->Name();
            ++compared;
        }
    }
    EXPECT_GT(compared, 10);
    EXPECT_EQ(compared, static_cast<int>(copies->size()));
    EXPECT_NE(UnitGraphics::GetRuntimeSkeletonAsset("soldier"), nullptr);
    EXPECT_NE(UnitGraphics::GetSprites("unheard"), nullptr);
    EXPECT_EQ(s_unloaded, "") << "the copies stay";
    bundle->Destroy();
}

/// The army that is shown already changes over to the larger one.
TEST_F(Packing, MovesToALargerTextureWhenThereIsNoMoreRoom) {
    constexpr std::string_view kHalf = "_sd.bundle_android";  // all figures have one
    std::vector<std::string> all;
    for (const std::string& file : Files::List(Files::ShippedFolder() + "/streaming"))
        if (file.ends_with(kHalf) && !file.starts_with("rival_"))  // more than in any battle
            all.push_back(file.substr(0, file.size() - kHalf.size()) + "-1");
    m_packer->AddAssetsToPack({"soldier-1"}, false);
    Step(2);
    const Ref<Engine::Texture> first = UnitAssets::s_packedTexture;
    s_done.clear();
    m_packer->AddAssetsToPack(all, true);
    Step(20);  // it doubles some times
    EXPECT_GT(UnitAssets::s_packedTexture->Height(), first->Height());
    EXPECT_TRUE(s_done.starts_with("soldier,")) << s_done;
    EXPECT_TRUE(s_done.ends_with(",all;")) << s_done;
    for (const std::string& name : all) {
        const std::string figure = name.substr(0, name.find('-'));
        const Brindlemark::SpriteList* copies = UnitGraphics::GetSprites(figure);
        ASSERT_TRUE(copies && !copies->empty()) << name;
        EXPECT_EQ(copies->front()->GetTexture(), UnitAssets::s_packedTexture) << name;
        const Engine::SkeletonData* skeleton = UnitGraphics::GetRuntimeSkeletonAsset(figure);
        ASSERT_TRUE(skeleton) << name;
        EXPECT_EQ(skeleton->Atlas()->GetTexture(), UnitAssets::s_packedTexture) << name;
    }
}

TEST_F(Packing, TakesHalfSizePicturesOneByOneOnSlowDevices) {
    UseDevice(720);
    m_packer->AddAssetsToPack({"soldier-1", "archer-1"}, true);
    Step(2);
    EXPECT_EQ(s_done, "");
    Step(2);
    EXPECT_EQ(s_done, "soldier,archer,all;");
    const Ref<Engine::Bundle> full = Engine::Bundle::Open(PathOf("soldier"));
    const auto* atlas = static_cast<Engine::SpriteAtlas*>(full->Load("soldier.json"));
    for (const Engine::Sprite* sprite : *UnitGraphics::GetSprites("soldier"))
        EXPECT_EQ(sprite->Size() * 2.0f, atlas->Find(sprite->Name())->Size()) << sprite->Name();
    full->Destroy();
}

}  // namespace
