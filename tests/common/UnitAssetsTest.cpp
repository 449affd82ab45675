/*
 * Checks how units get their looks: finding a skin in its bundle, building skeletons from sprites
 * plus atlas and rig texts, and making animations from sprite names. UnitAssets reaches bundles
 * through three function pointers, which the fixture points at an in-memory table that logs every
 * reference taken. UnitGraphics keeps what has been made, so tests that want a fresh start must
 * shut it down or clear its atlases first.
 */
#include "common/GameManager.h"

#include "engine/Platform.h"
#include "engine/Resources.h"
#include "support/Assets.h"
#include "support/Framework.h"

namespace Brindlemark {
namespace {

using Engine::Sprite;
using Engine::Texture;

/// Bundles by name, and what was asked of them: "+name" is a reference.
struct Bundles {
    static inline std::map<std::string, UnitAssets::BundleContent, std::less<>> s_content;
    static inline std::string s_log;

    static bool Contains(std::string_view name) { return s_content.contains(name); }
    // A bundle that is found comes with a reference, so the log shows it without a separate
    // AddReference(). A missing one gives empty content and logs nothing.
    static UnitAssets::BundleContent Get(std::string_view name) {
        const auto found = s_content.find(name);
        if (found == s_content.end()) return {};
        AddReference(name);
        return found->second;
    }
    static void AddReference(std::string_view name) { s_log += "+" + std::string(name) + " "; }
};

class UnitAssetsTest : public testing::Test {
  protected:
    void SetUp() override {
        UnitAssets::s_containsBundle = &Bundles::Contains;
        UnitAssets::s_getBundleContent = &Bundles::Get;
        UnitAssets::s_addBundleReference = &Bundles::AddReference;
        UseDevice(false);
    }
    void TearDown() override {
        Engine::Platform::Info() = m_device;
        GameManager::Shutdown();
        Bundles::s_content.clear();
        Bundles::s_log.clear();
        UnitAssets::s_containsBundle = nullptr;
        UnitAssets::s_getBundleContent = nullptr;
        UnitAssets::s_addBundleReference = nullptr;
        // Comes last, because the table of bundles holds its sprites and textures until it is
        // cleared.
        FreeUnusedAssets();
    }

    // Processors and memory stay the same; the height of the screen alone, 720 or 900, makes the
    // device slow or not.
    static void UseDevice(bool isLowEnd) {
        Engine::PlatformInfo& device = Engine::Platform::Info();
        device.processors = 8;
        device.memoryMegabytes = 8000;
        device.SetScreen(1600, isLowEnd ? 720 : 900);
    }

    static Texture* MakeTexture(const char* name) {
        Texture* texture = New<Texture>(64, 32);
        texture->SetName(name);
        return texture;
    }
    static Engine::TextAsset* MakeText(const char* name, std::string_view text) {
        auto* asset = New<Engine::TextAsset>(Bytes(AsBytes(text).begin(), AsBytes(text).end()));
        asset->SetName(name);
        return asset;
    }
    // The texture is 64 by 32, as the atlas text says. One sprite carries the suffix "(Clone)",
    // which must not keep it from matching the part "body".
    static UnitAssets::BundleContent MakeRig() {
        Texture* texture = MakeTexture("orc");
        return {MakeText("orc.atlas", kAtlas), MakeText("orc.rig", kRig),
                New<Sprite>(texture, Rect{0, 0, 20, 10}, "head"),
                New<Sprite>(texture, Rect{20, 2, 30, 30}, "body(Clone)")};
    }

    static constexpr char kAtlas[] =
        "orc.png\nsize:64,32\nfilter:Linear,Linear\nbody\nbounds:1,2,30,30\noffsets:1,2,40,50\nhead\nbounds:"
        "0,0,20,10";
    static constexpr char kRig[] =
        "size 40 60\nbone root - 0 0\nslot body root\nslot head root\nskin heavy\n"
        "part body body 0 20 40 40\npart head head 0 50 20 20\nanimation Idle 1 loops\ny root 0:0 0.5:3 "
        "1:0\n";
    // Copied when the fixture is constructed, before SetUp() changes the device, so that
    // TearDown() can put it back.
    const Engine::PlatformInfo m_device = Engine::Platform::Info();
};

TEST_F(UnitAssetsTest, FindSkinsInTheirBundles) {
    Texture* texture = MakeTexture("knight");
    Bundles::s_content["knight"] = {New<Sprite>(texture, Rect{0, 0, 8, 8}, "a")};
    Bundles::s_content["knight_sd"] = Bundles::s_content["knight"];
    Bundles::s_content["orc"] = MakeRig();
    Bundles::s_content["orc_sd"] = MakeRig();
    // The name before the dash is the bundle, and a slow device takes the one ending in "_sd",
    // while realAssetName never shows that ending. A name with a dash counts as a rig even if its
    // bundle is missing, as with "elf-tall".
    const struct {
        const char* skin;
        bool isLowEnd;
        const char* realName;
        bool isRig, isFound;
        const char* references;
    } cases[] = {
        {"knight", false, "knight", false, true, "+knight "},
        {"knight", true, "knight", false, true, "+knight_sd "},
        {"orc-heavy", false, "orc", true, true, "+orc "},
        {"orc-heavy", true, "orc", true, true, "+orc_sd "},
        {"elf-tall", false, "elf", true, false, ""},
        {"", false, "", false, false, ""},
    };
    for (const auto& expected : cases) {
        UseDevice(expected.isLowEnd);
        // Without this, the skin kept from the previous case would be used again and the other
        // device's bundle never asked for.
        UnitGraphics::Shutdown();
        // Both rounds must log exactly one reference, since each skin that is handed out holds its
        // bundle.
        for (int time = 0; time < 2; ++time) {  // the second time from what was kept
            Bundles::s_log.clear();
            const UnitAssets::Skin skin = UnitAssets::ParseSkinAsset(expected.skin);
            EXPECT_EQ(skin.realAssetName, expected.realName);
            EXPECT_EQ(skin.isRig, expected.isRig) << expected.skin;
            EXPECT_EQ(skin.texture != nullptr, expected.isFound) << expected.skin;
            EXPECT_EQ(skin.isBundleReferenced, expected.isFound) << expected.skin;
            EXPECT_EQ(Bundles::s_log, expected.references) << expected.skin;
        }
    }

    UseDevice(false);
    const UnitAssets::Skin packed = UnitAssets::ParseSkinAsset("knight");
    // From here on the skin's texture passes for the packed one, which needs no bundle to stay
    // open.
    UnitAssets::s_packedTexture = packed.texture;
    EXPECT_FALSE(UnitAssets::ParseSkinAsset("knight").isBundleReferenced)
        << "its sprites were copied out of the bundle";
}

TEST_F(UnitAssetsTest, KeepFiguresOfMenusApartFromUnitsOnSlowDevices) {
    Bundles::s_content["orc"] = MakeRig();
    Bundles::s_content["orc_sd"] = MakeRig();
    UseDevice(true);
    // Menus ask for the full bundle even on a slow device, whereas the unit below gets "orc_sd".
    // Sharing one texture would leave the unit without it when the menu closes.
    const UnitAssets::Skin figure = UnitAssets::ParseUIRigSkinAsset("orc-heavy");
    const UnitAssets::Skin unit = UnitAssets::ParseSkinAsset("orc-heavy");
    EXPECT_NE(unit.texture, figure.texture) << "its bundle closes with the menu";
    EXPECT_EQ(Bundles::s_log, "+orc +orc_sd ");
}

TEST_F(UnitAssetsTest, MakeSkeletonsOfSpritesWhereverTheyLie) {
    Bundles::s_content["orc"] = MakeRig();
    EXPECT_EQ(UnitAssets::ParseUIRigSkinAsset("orc-heavy").texture->Name(), "orc");
    const Engine::SkeletonData* skeleton = UnitGraphics::GetRuntimeSkeletonAsset("orc");
    ASSERT_TRUE(skeleton);
    EXPECT_TRUE(skeleton->FindSkin("heavy"));
    EXPECT_TRUE(skeleton->HasAnimation("Idle"));
    // The atlas is written anew from where the sprites lie, with y counted from the other edge:
    // head is at 32 - 0 - 10 = 22 and body at 32 - 2 - 30 = 0. Only the offsets of body come from
    // the old atlas text; its old bounds are ignored.
    EXPECT_EQ(*UnitGraphics::GetRuntimeRigAtlasData("orc"),
              "orc\nsize: 64,32\nhead\nbounds:0,22,20,10\nbody\nbounds:20,0,30,30\noffsets:1,2,40,50\n");

    Texture* packed = MakeTexture("GeneratedTexture");
    // The same parts at other places of another texture, as after packing.
    const SpriteList sprites = {New<Sprite>(packed, Rect{30, 0, 30, 30}, "body"),
                                New<Sprite>(packed, Rect{0, 0, 20, 10}, "head")};
    UnitAssets::ParseRigData("orc", sprites);
    EXPECT_EQ(UnitGraphics::GetRuntimeSkeletonAsset("orc"), skeleton) << "it is made once";
    // Parsing again changes nothing while the first result is kept. Once it is cleared, the
    // skeleton is built on the packed texture.
    UnitGraphics::ClearRigAtlasDatas();
    UnitAssets::ParseRigData("orc", sprites);
    EXPECT_EQ(UnitGraphics::GetRuntimeSkeletonAsset("orc")->Atlas()->GetTexture(), packed);
}

TEST_F(UnitAssetsTest, MakeAnimationsOfSpriteNames) {
    // The animation is named by the text between the last dash and the underscore, with a capital,
    // and its frames are sorted by number: 2, 7, 12, where text order would put 12 first.
    // "(Clone)" is ignored, and names without a dash, an underscore or a number are skipped.
    const struct {
        std::vector<const char*> sprites;
        const char* animations;
    } cases[] = {
        {{"archer-walk_12(Clone)", "archer-walk_2", "archer-idle_1", "archer-walk_7"},
         "Walk 2 7 12; Idle 1; "},
        {{"a-b-run_3", "shadow", "x-y", "x-y_z", "a-run_1"}, "Run 1 3; "},
        {{"archer-walk_1", "archer-walk_2"}, ""},
    };
    for (const auto& expected : cases) {
        // Every case uses the name "archer", so the animations of the previous one have to go
        // first.
        UnitGraphics::Shutdown();
        SpriteList sprites;
        for (const char* name : expected.sprites)
            sprites.emplace_back(New<Sprite>(nullptr, Rect{}, name));
        UnitGraphics::AddSpriteData("archer", sprites);
        std::string made;
        // Success is expected exactly when the case lists animations.
        EXPECT_EQ(UnitAssets::CreateSpriteAnimation("archer"), expected.animations[0] != 0);
        if (const SpriteAnimations* animations = UnitGraphics::GetAnimations("archer")) {
            for (const auto& [name, animation] : *animations) {
                made += name;
                for (const SpriteData& frame : animation.sprites)
                    made += " " + std::to_string(frame.index);
                made += "; ";
            }
        }
        EXPECT_EQ(made, expected.animations);
        EXPECT_FALSE(UnitAssets::CreateSpriteAnimation("archer")) << "there are animations already";
    }
}

}  // namespace
}  // namespace Brindlemark
