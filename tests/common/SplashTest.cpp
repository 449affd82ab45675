/*
 * Builds splash screens from JSON templates and steps frames to see that they finish, fade and
 * keep quiet as asked. Make() turns the text into objects and Run() lets time pass, so the checks
 * depend on the number of frames between them. The camera and the completion event are reached
 * through static members, which outlive a single test's objects.
 */
#include "common/Splash.h"

#include "engine/Application.h"
#include "engine/Preferences.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "support/Framework.h"

using namespace Engine;

namespace {

struct Witness : Object {
    void OnComplete() { ++m_completed; }
    int m_completed = 0;
};

class SplashTest : public FrameworkTest {
  protected:
    void SetUp() override {
        FrameworkTest::SetUp();
        Time::Reset();
        // SetUp runs for every test, but the static variable adds the component classes only once
        // per process.
        static const bool areClassesKnown = (AddComponentClasses(SplashComponents()), true);
        ASSERT_TRUE(areClassesKnown);
    }
    void TearDown() override {
        // Otherwise the muted round of the last test would silence whatever runs next.
        Preferences::Remove("muteSound");
        FrameworkTest::TearDown();
        Audio::Close();
        // The template has to be let go before unused assets are freed, or it would still count as
        // used.
        m_template = nullptr;
        FreeUnusedAssets();
    }
    SceneObject* Make(std::string_view text) {
        m_template =
            Resources::Read<ObjectTemplate>({"Splash", ".template", Bytes(text.begin(), text.end())});
        return m_template->Instantiate();
    }
    static void Run(int frames) {
        for (int i = 0; i < frames; ++i)
            StepFrame(nullptr);
    }
    Ref<ObjectTemplate> m_template;
};

TEST_F(SplashTest, GoesOnWithoutALogo) {
    const Ref<Witness> witness = New<Witness>();
    const Delegate<void()> listener(witness, &Witness::OnComplete);
    PelbrookLogoAnimation::OnSplashAnimationComplete.Add(listener);
    Make(R"({"components": [{"class": "PelbrookLogoAnimation", "animation": "Intro", "holdDelay": 0.1}]})");
    Run(3);
    EXPECT_EQ(witness->m_completed, 0);
    Run(10);
    EXPECT_EQ(witness->m_completed, 1);
    // The event is static and would keep the listener after this test.
    PelbrookLogoAnimation::OnSplashAnimationComplete.Remove(listener);

    SceneObject* alone = Make(R"({"components": [{"class": "SplashCamera"}]})");
    // A handle turns false when its object goes, whereas the plain pointer could not be checked
    // then.
    const Handle<SceneObject> camera = alone;
    SplashCamera::Instance->FadeOut();
    Run(1);
    EXPECT_FALSE(camera);
}

TEST_F(SplashTest, FadesItsPiecesThenGoes) {
    // With no start delay and equal shortest and longest flash times, the length of the flash is
    // fixed, and 20 frames are enough to reach the last color.
    Make(R"({"children": [
        {"name": "Camera", "components": [{"class": "SplashCamera", "logo": "Logo", "surroundings": ["Sky"]}]},
        {"name": "Sky", "components": [{"class": "SpriteRenderer"}]},
        {"name": "Logo",
         "components": [{"class": "QuillaneLogoFlasher", "maxStartDelay": 0, "minFlashTime": 0.1, "maxFlashTime": 0.1,
                         "letterColors": [{"colors": [[0, "#000000"], [1, "#FF0000"]]}]}],
         "children": [
            {"name": "Letter A", "components": [{"class": "SpriteRenderer", "material": "materials/Sprite"}]},
            {"name": "Other", "components": [{"class": "SpriteRenderer", "material": "materials/Sprite"}]}]}]})");
    const Handle<SceneObject> logo = Scene::Find("Logo"), sky = Scene::Find("Sky");
    Run(20);
    const auto colorOf = [&](const char* name) {
        return logo->FindChild(name)->Find<Renderer>()->SharedMaterial()->MainColor();
    };
    // Both pieces name the same material, yet only the letter turns red, so it must have a
    // material of its own by now.
    EXPECT_EQ(colorOf("Letter A"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(colorOf("Other"), kWhite);

    Scene::Clear();
    EXPECT_TRUE(logo) << "it survives the change to the game's scene";
    SplashCamera::Instance->FadeOut();
    // The instance is given up as soon as the fade begins, while the pieces live on until it ends.
    EXPECT_FALSE(SplashCamera::Instance);
    // Eighteen frames are about half of the fade; after 38 everything is gone.
    Run(18);
    EXPECT_NEAR(colorOf("Letter A").a, 0.5f, 0.01f);
    EXPECT_NEAR(sky->Find<SpriteRenderer>()->m_color.a, 0.5f, 0.05f);
    Run(20);
    EXPECT_FALSE(logo);
    EXPECT_EQ(Scene::ObjectCount(), 0);
}

TEST_F(SplashTest, KeepsQuietForThosePlayersWhoWantIt) {
    for (const int muted : {0, 1}) {
        Preferences::SetInt("muteSound", muted);
        SceneObject* logo = Make(R"({"components": [{"class": "SoundSource", "sound": "splash/quillane"},
                                                    {"class": "QuillaneLogoFlasher"}]})");
        // No frame runs between Make() and this check, so the preference must already count while
        // the objects are being made.
        EXPECT_EQ(logo->Find<SoundSource>()->IsPlaying(), muted == 0);
    }
}

}  // namespace
