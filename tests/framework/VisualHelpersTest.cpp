#include "framework/VisualHelpers.h"

#include "engine/Line.h"
#include "engine/Template.h"
#include "framework/SpriteAnimator.h"
#include "support/Framework.h"

using namespace Engine;

namespace {

using SpriteAnimators = ScreenTest;
using VisualHelpers = ScreenTest;

Sprite* NewSprite(const std::string& name) {
    return New<Sprite>(nullptr, Rect{0, 0, 1, 1}, name);
}

SpriteAnimations g_archer;

const SpriteAnimations* FindAnimations(const std::string& assetName) {
    if (assetName != "archer") return nullptr;
    for (const auto& [name, count] : {std::pair("Walk", 9), {"Attack", 3}}) {
        SpriteAnimation animation{name, {}};
        for (int i = 0; i < count; ++i)
            animation.sprites.push_back({NewSprite(name + std::to_string(i)), i});
        g_archer.Set(name, animation);
    }
    return &g_archer;
}

struct Recorder : Object {
    void OnEnd() { ++m_ends; }
    int m_ends = 0;
};

TEST_F(SpriteAnimators, PlayMovementsOfAnAtlas) {
    SpriteAnimator::s_findAnimations = FindAnimations;
    SceneObject* object = SceneObject::Create();
    const SpriteRenderer* shown = object->Add<SpriteRenderer>();
    SpriteAnimator* animator = object->Add<SpriteAnimator>();
    const Ref<Recorder> recorder = New<Recorder>();
    animator->FPS = 10;
    animator->SetAnimationEndEvent("Walk", {recorder, &Recorder::OnEnd});
    animator->SetAnimationEndEvent("Attack", {recorder, &Recorder::OnEnd});
    animator->Initialize("nobody");
    animator->PlayAnimation("Walk", true);
    EXPECT_FALSE(shown->m_sprite);
    animator->Initialize("archer");

    animator->PlayAnimation("Walk", true, false, 0.5f);
    EXPECT_EQ(shown->m_sprite->Name(), "Walk4");
    EXPECT_NEAR(animator->GetTimeLeft(), 0.4f, 1e-5);
    animator->UpdateAnimation(0.25f);
    EXPECT_EQ(shown->m_sprite->Name(), "Walk6") << "several frames at once";
    animator->UpdateAnimation(0.26f);
    EXPECT_EQ(shown->m_sprite->Name(), "Walk0");
    EXPECT_EQ(recorder->m_ends, 0) << "what loops has no end";

    animator->UpdateAnimation(0.5f);
    animator->PlayAnimation("Attack", false, true);
    EXPECT_EQ(shown->m_sprite->Name(), "Attack2") << "no further than its last frame";
    animator->PlayAnimation("Attack", false);
    animator->SetAnimationSpeed(2);
    animator->UpdateAnimation(0.149f);
    EXPECT_EQ(recorder->m_ends, 0);
    animator->UpdateAnimation(0.002f);
    animator->UpdateAnimation(0.002f);
    EXPECT_TRUE(animator->animationEnded);
    EXPECT_EQ(recorder->m_ends, 2) << "again and again";
    EXPECT_EQ(shown->m_sprite->Name(), "Attack2");
    animator->StopAnimation();
    animator->UpdateAnimation(1);
    EXPECT_EQ(recorder->m_ends, 2);
    animator->SetFrame("Walk");
    EXPECT_EQ(shown->m_sprite->Name(), "Walk0");

    SceneObject* copy = object->Copy();
    copy->Find<SpriteAnimator>()->PlayAnimation("Attack", true);
    EXPECT_EQ(copy->Find<SpriteRenderer>()->m_sprite->Name(), "Attack0");
    EXPECT_EQ(shown->m_sprite->Name(), "Walk0");
    SpriteAnimator::s_findAnimations = nullptr;
    g_archer.Clear();
}

SceneObject* FromTemplate(std::string_view text) {
    [[maybe_unused]] static const bool isKnown = (AddComponentClasses(FrameworkComponents()), true);
    AssetSource source{"thing", ".template", {}};
    source.bytes = Bytes(text.begin(), text.end());
    return ObjectTemplate::Read(source)->Instantiate();
}

void Tick(int count = 1) {
    for (int i = 0; i < count; ++i) {
        Main::AdvanceClock();
        Scene::Update();
    }
}

TEST_F(VisualHelpers, ShowTheSpriteOfAThreshold) {
    const struct {
        const char* thresholds;
        float value;
        const char* shown;
    } cases[] = {
        {"[100, 50]", 120, ""},        {"[100, 50]", 70, "coin"},   {"[100, 50]", 50, "gem"},
        {"[100, 50]", 0, "food"},      {"[100, 50]", -5, "food"},   {"[0, 50, 100]", 100, "food"},
        {"[0, 50, 100]", -1, ""},      {"[0, 50, 100]", 99, "gem"}, {"[9, 8, 7, 6]", 6, "food"},
        {"[0, 50, 100]", 500, "food"},
    };
    for (const auto& [thresholds, value, expected] : cases) {
        SceneObject* object = FromTemplate(std::string(R"({"components": [{"class": "SpriteRenderer"},
                {"class": "ThresholdSpriteChanger", "sprites": ["ui/kit#coin", "ui/kit#gem", "ui/kit#food"],
                 "thresholds": )") + thresholds +
                                           "}]}");
        object->Find<ThresholdSpriteChanger>()->SetSpriteByThreshold(value);
        const Sprite* shown = object->Find<SpriteRenderer>()->m_sprite;
        EXPECT_EQ(shown ? shown->Name() : "", expected) << thresholds << " at " << value;
    }
}

TEST_F(VisualHelpers, RunInGameTime) {
    SceneObject* object = FromTemplate(R"({"components": [{"class": "SpriteRenderer"},
        {"class": "SingleSpriteAnimation", "sprites": ["ui/kit#coin", "ui/kit#gem", "ui/kit#food"]},
        {"class": "SimpleAlphaChanger", "curve": [[0, 1], [1, 0]], "startTime": 0.5},
        {"class": "SimpleTransformScaler", "curve": [[0, 1], [1, 3]]}]})");
    const SpriteRenderer* shown = object->Find<SpriteRenderer>();
    SingleSpriteAnimation* animation = object->Find<SingleSpriteAnimation>();
    SpriteRenderer* shadow = SceneObject::Create()->Add<SpriteRenderer>();
    animation->SetShadowRenderer(shadow);
    Tick(2);
    EXPECT_FALSE(shown->m_sprite);
    animation->PlayAnimation();
    Tick();
    EXPECT_EQ(shown->m_sprite->Name(), "gem");
    EXPECT_EQ(shadow->m_sprite->Name(), "gem");
    Main::SetTimeScale(0.5f);
    Tick(2);
    EXPECT_EQ(shown->m_sprite->Name(), "food");
    Main::SetTimeScale(1);
    Tick();
    EXPECT_EQ(shown->m_sprite->Name(), "coin");
    animation->Stop();
    Tick();
    EXPECT_EQ(shown->m_sprite->Name(), "coin");
    EXPECT_NEAR(shown->m_color.a, 0.5f - 6 * Main::m_dt, 1e-4);
    EXPECT_NEAR(object->LocalScale().y, 1 + 12 * Main::m_dt, 1e-4);
}

TEST_F(VisualHelpers, LetALineFadeFromItsStart) {
    SceneObject* object =
        FromTemplate(R"({"components": [{"class": "LineRenderer"}, {"class": "LineTrail"}]})");
    const LineRenderer* line = object->Find<LineRenderer>();
    EXPECT_FALSE(line->IsEnabled());
    object->Find<LineTrail>()->SetPoints({0, 0, 0}, {10, 0, 0});
    EXPECT_EQ(line->m_points.size(), 11u);
    Main::m_gameDeltaTime = 0.06f;
    for (int i = 0; i < 10; ++i)
        Scene::Update();
    ASSERT_EQ(line->m_points.size(), 1u);
    EXPECT_EQ(line->m_points[0].x, 10);
    EXPECT_TRUE(line->IsEnabled());
    Scene::Update();
    EXPECT_FALSE(line->IsEnabled());
}

TEST_F(VisualHelpers, MoveAndKeepMaterials) {
    SceneObject* object = FromTemplate(R"({"components": [{"class": "LineRenderer"},
        {"class": "ChainProjectileAnimation", "step": [0.25, 0], "stepTime": 0.03},
        {"class": "LateMaterialChanger"}, {"class": "DynamicAnimation"}]})");
    LineRenderer* line = object->Find<LineRenderer>();
    const Ref<Material> chain = New<Material>(Shader::Find("Sprites/Default"));
    line->SetSharedMaterial(chain);
    Tick(4);
    EXPECT_EQ(chain->TextureOffset("_MainTex"), Vector2(0.5f, 0));
    EXPECT_NEAR(std::abs(object->Forward().z), 1, 1e-4) << "it only rolls";

    const Ref<Material> kept = New<Material>(Shader::Find("Sprites/Default"));
    object->Find<LateMaterialChanger>()->m_currentSharedMaterial = kept;
    object->SetLayer(CameraS::m_mainCameraLayer);
    Graphics::DrawFrame();
    EXPECT_EQ(line->SharedMaterial(), kept);
}

}  // namespace
