/*
 * Checks animated unit figures used as widgets: how they fit a box, change animations, hold their
 * asset bundle, wear skins and look in a row of panels. The fixture loads the bundles and points
 * UnitAssets at their manager, so a figure can be made from a name such as "archer". Tests build a
 * figure, let frames pass, then read its skeleton animation or compare a picture. Bundles and both
 * pointers are static, so TearDown must undo what SetUp sets.
 */
#include "common/UnitAssets.h"
#include "content/AssetBundleManager.h"
#include "content/Content.h"
#include "engine/Skeleton.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/widgets/Lists.h"
#include "ui/widgets/UIRig.h"

using Brindlemark::UnitAssets;
using Corbeline::AssetBundleManager;
using enum RelativeTo;

namespace {

class Rigs : public Installed<UITest> {
  protected:
    Rigs() {
        m_screenWidth = 800;
        m_screenHeight = 450;
    }
    void SetUp() override {
        Installed<UITest>::SetUp();
        AssetBundleManager::Initialize();
        AssetBundleManager::LoadAssetBundles();
        UnitAssets::s_containsBundle = &AssetBundleManager::ContainsBundle;
        UnitAssets::s_getBundleContent = &AssetBundleManager::GetResources;
        CameraS::m_mainCamera->m_background = {0.42f, 0.56f, 0.3f, 1};
    }
    // The UI goes first, while the bundles its figures draw from are still loaded; the manager
    // shuts down once UnitAssets no longer points to it.
    void TearDown() override {
        UIManager::DestroyUI();
        UnitAssets::s_containsBundle = nullptr;
        UnitAssets::s_getBundleContent = nullptr;
        Brindlemark::UnitGraphics::Shutdown();
        AssetBundleManager::Shutdown();
        Installed<UITest>::TearDown();
    }

    // A fixed sixtieth of a second per call, instead of real time, brings an animation to the same
    // pose in each run; 300 calls are five seconds.
    void AfterSystems() override {
        Engine::Time::Advance(1 / 60.0f);
        Engine::Scene::Update();
    }

    static const Engine::ObjectTemplate* Template(std::string_view text) {
        return Engine::Resources::Read<Engine::ObjectTemplate>(
            {"Figure", ".template", Bytes(text.begin(), text.end())});
    }

    static const Engine::SkeletonAnimation& AnimationOf(const UISkeleton* figure) {
        return *figure->m_character->p_skeletalAnimation;
    }
    // Track 0 must exist here. A looping Idle gives "Idle, again and again", a single Attack just
    // "Attack".
    static std::string Playing(const UISkeleton* figure) {
        const Engine::SkeletonTrack* track = AnimationOf(figure).Current(0);
        return track->AnimationName() + (track->IsLooping() ? ", again and again" : "");
    }
};

TEST_F(Rigs, FitTheirBoxOrFillIt) {
    auto* root = New<UICanvas>(nullptr);
    // The archer is as wide as it is high, so in 300 x 200 the height limits it to 200 x 200. The
    // final false below gives up that ratio for the whole box.
    auto* fitted = Add<UIBundleSpline>(root, {.width = 300 * World, .height = 200 * World}, "archer");
    auto* stretched =
        Add<UIBundleSpline>(root, {.width = 300 * World, .height = 200 * World}, "archer", "", "", false);
    root->Update();
    EXPECT_EQ(PlaceOf(fitted), "0 0 200 200");
    EXPECT_EQ(PlaceOf(stretched), "0 0 300 200");

    const Engine::SkeletonData& data = *AnimationOf(fitted).Data();
    // Size times import scale is what the figure measures at scale 1; the box divided by that is
    // the scale that fills each axis. The fitted figure takes the smaller one twice.
    const Vector2 full = Vector2(300, 200) / (Vector2(data.Width(), data.Height()) * data.ImportScale());
    const Vector3 one = AnimationOf(fitted).Owner()->LocalScale();
    EXPECT_FLOAT_EQ(one.x, std::min(full.x, full.y));
    EXPECT_FLOAT_EQ(one.y, one.x);
    EXPECT_EQ(Vector2(AnimationOf(stretched).Owner()->LocalScale()), full);
    EXPECT_EQ(AnimationOf(fitted).Owner()->LocalPosition(), Vector3(0, -50, 0));
    EXPECT_FLOAT_EQ(fitted->GetAssetWidthToHeightRatio(), data.Width() / data.Height());
}

TEST_F(Rigs, GoOnWithWhatTheyDidBefore) {
    auto* archer = New<UIBundleSpline>(nullptr, "archer", "archer-1", "Idle");
    EXPECT_EQ(Playing(archer), "Idle, again and again");
    archer->PlayOneTimeAnimation("Attack");
    EXPECT_EQ(Playing(archer), "Attack");
    Step(5);
    // The first attack still runs after five frames, so Run is not taken up and Idle returns. The
    // same call after the attack has ended does lead to Run.
    archer->PlayOneTimeAnimation("Attack", "Run");
    Step(300);
    EXPECT_EQ(Playing(archer), "Idle, again and again") << "a second attack doesn't change what comes after";

    archer->PlayOneTimeAnimation("Attack", "Run");
    Step(300);
    EXPECT_EQ(Playing(archer), "Run, again and again");
    archer->SetLoopingAnimation("Juggle");
    EXPECT_EQ(Playing(archer), "Run, again and again");
}

TEST_F(Rigs, KeepTheirBundleOpen) {
    const Ref<Notes> notes = New<Notes>();
    AssetBundleManager::m_assetbundleUnloadedEvent.Add(
        {notes, [&](const std::string& bundle) { notes->Add(bundle); }});
    auto* archer = New<UIBundleSpline>(nullptr, "archer");
    const auto wait = [] {
        for (int i = 0; i < 700; ++i) {
            AssetBundleManager::Update();
            EndFrame();
        }
    };
    wait();
    EXPECT_EQ(notes->Take(), "");
    archer->Destroy();
    wait();
    EXPECT_EQ(notes->Take(), "archer");

    auto* nobody = New<UIBundleSpline>(nullptr, "nobody", "", "Idle");
    nobody->PlayOneTimeAnimation("Attack");
    nobody->Update();
    EXPECT_EQ(nobody->CurrentAlpha(), 1);
    // The event is static and its handler refers to a local variable, so it must be emptied before
    // the test returns; TearDown still shuts the manager down after that.
    AssetBundleManager::m_assetbundleUnloadedEvent.Clear();
}

TEST_F(Rigs, WearSeveralSkins) {
    constexpr std::string_view kArcher =
        R"({"children": [{"components": [{"class": "SkeletonAnimation", "skeleton": "units/archer"}]}]})";
    auto* rig = New<UIRig>(nullptr, Template(kArcher), "archer-1", "Idle");
    const Engine::SkeletonAnimation& animation = AnimationOf(rig);
    const auto parts = [&] {
        return std::ranges::count_if(animation.Skin()->m_parts, &Engine::SkeletonSkin::Part::present);
    };
    EXPECT_EQ(animation.Skin()->Name(), "archer-1");
    const auto all = parts();
    rig->EnableSkins({"", "archer-1", "hat"});
    EXPECT_EQ(animation.Skin()->Name(), "character-combined");
    EXPECT_EQ(parts(), all);
    rig->DisableSkins();
    EXPECT_EQ(parts(), 0);

    // An empty template brings no skeleton, so these calls must pass without one and the ratio
    // falls back to 1.
    auto* plain = New<UIRig>(nullptr, Template("{}"), "archer-1", "Idle");
    plain->EnableSkins({"archer-1"});
    plain->PlayOneTimeAnimation("Attack");
    plain->Update();
    EXPECT_EQ(plain->GetAssetWidthToHeightRatio(), 1);
}

TEST_F(Rigs, StandInPanels) {
    auto* row = New<UIFixedWidthHList>(nullptr);
    row->SetMargins({0.03, ScreenHeight});
    for (const char* name : {"archer", "giant", "firemage"}) {
        auto* panel = Add<UICanvas>(row, {.width = 1 * Siblings});
        panel->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ContentBoxDrawHandler});
        auto* figure =
            Add<UIBundleSpline>(panel, {.height = 0.55 * ParentHeight, .align = {.y = 0.1f}, .depth = -5},
                                name, std::string(name) + "-1", "Idle");
        // The new panel is already counted, so two means the giant.
        if (row->m_childs.size() == 2) figure->SetAlpha(0.5f);
    }
    row->Update();
    Step(10);
    EXPECT_TRUE(PictureTest::LooksLike("widgets_figures"));
}

}  // namespace
