#include "data/Artifacts.h"
#include "engine/Mesh.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"
#include "meta/Widgets.h"
#include "meta/artifacts/SecondaryEffects.h"
#include "meta/collection/ArtifactCards.h"
#include "meta/field/Breeze.h"
#include "meta/widgets/Carousel.h"
#include "meta/widgets/Dividers.h"
#include "meta/widgets/Effects.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/ProgressBars.h"
#include "meta/widgets/Slider.h"
#include "meta/widgets/UILevelIndicator.h"
#include "support/Picture.h"
#include "support/Player.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Popups.h"
#include "ui/widgets/UISlicedAndMirroredFrame.h"
#include "ui/widgets/UISpriteEffects.h"

using namespace Brindlemark;
using Corbeline::UICButton;
using enum RelativeTo;

namespace {

UIPlace At(double x, double y, double width, double height) {
    return {.width = width * World, .height = height * World, .offset = {x, y, World}};
}

class SmallWidgets : public WidgetsTest {
  protected:
    SmallWidgets() {
        m_screenWidth = 1200;
        m_screenHeight = 700;
    }
    void SetUp() override {
        WidgetsTest::SetUp();
        m_state = New<State>();
        m_state->SetAction("AMOUNT", State::Action(m_state, [this](const std::string&, const Any& data) {
                               m_told.push_back(data.As<ValueChangedParameter>()->value);
                           }));
        m_screen = New<Corbeline::UIRootContainer>(m_state);
    }
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        m_screen = nullptr;
        WidgetsTest::TearDown();
    }
    static int Frames(double seconds) { return static_cast<int>(std::lround(seconds / Main::m_dt)); }

    Ref<State> m_state;
    Ref<Corbeline::UIRootContainer> m_screen;
    std::vector<int> m_told;
    Player m_player{[this] { Step(); }};
};

TEST_F(SmallWidgets, LookRight) {
    int y = 300;
    for (const auto& [color, isWood] : {std::pair("825326", true), {"ece3c5", false}}) {
        auto* ground = Add<UICanvas>(m_screen, At(-400, y, 360, 60));
        ground->SetDrawHandler(UIDrawHandlers::Filled(color));
        if (isWood) {
            New<UIWoodenDivider>(Add<UICanvas>(ground, {.height = 0.5 * ParentHeight, .align = {.y = 0}}));
        } else {
            New<UIPaperDivider>(Add<UICanvas>(ground, {.height = 0.5 * ParentHeight, .align = {.y = 0}}));
        }
        y -= 80;
    }
    New<UICategoryDivider>(Add<UICanvas>(m_screen, At(-400, 140, 360, 40)));
    New<UICategoryDivider>(Add<UICanvas>(m_screen, At(-400, 100, 360, 40)), "transparent_divider_top_side",
                           "transparent_divider_top_middle");

    int x = -150;
    for (const auto& [level, isGrey] :
         {std::pair(0, false), {12, false}, {50, false}, {260, false}, {12, true}}) {
        Add<UILevelIndicator>(m_screen, At(x, 280, 90, 90), level, isGrey);
        x += 110;
    }

    auto* panel = Add<UICanvas>(m_screen, At(-40, 100, 300, 160));
    New<UISlicedAndMirroredFrame>(panel, SpriteS::GetFrame("tooltip_background"));
    auto* large = Add<UICanvas>(m_screen, At(200, 100, 100, 200));
    New<UISlicedAndMirroredFrame>(large, SpriteS::GetFrame("tooltip_background"), 2.0f);

    for (const int value : {1, 6, 10}) {
        auto* slider =
            Add<UISlider>(m_screen, At(-400, 10 - 12 * value, 360, 40), UISlider::Range{1, 10}, "");
        auto* count = Add<Corbeline::UICTextFitted>(m_screen, At(-170, 10 - 12 * value, 80, 40), "",
                                                    BMUIConfig::GetDefaultWhiteFontWithOutlineAndShadow());
        slider->SetCountText(count, true);
        slider->SetValue(value);
    }

    x = 330;
    for (const UICRotatingHighlightEffect::Look look : {UICRotatingHighlightEffect::Look{.startPhase = 0.5f},
                                                        {.isClockwise = false, .startPhase = 0.25f}}) {
        auto* sprite = Add<Corbeline::UICSpriteFitted>(
            m_screen, At(x, 130, 100, 100), SpriteS::GetFrame("rank_progression_reward_background"));
        New<UICRotatingHighlightEffect>(sprite, sprite, look)->StartEffect();
        x += 120;
    }
    Add<UILock>(m_screen, At(330, 0, 90, 90));
    auto* breaking = Add<UILock>(m_screen, At(450, 0, 90, 90));
    auto* broken = Add<UICanvas>(m_screen, At(560, 0, 90, 90));

    auto* bar = Add<UISimpleProgressBarChunk>(m_screen, At(-400, -200, 360, 40));
    bar->SetProgressbarProperties(1, 0, {"#7ec8ff", "#2a5f9e", "#214d7c"}, {"#ffe58f", "#f3b840", "#c07a22"});
    bar->ShineWhenFull();

    auto* tab = Add<UICanvas>(m_screen, At(-100, -200, 110, 140));
    tab->SetDrawHandler({UIConfig::WoodMaterial(), &UIMaterial::ButtonDrawHandler});
    New<UICSidetabHighlighter>(tab, "#7fd0ff", true);
    m_screen->Update();
    breaking->Break();
    Step(Frames(0.45));
    auto* splinters = New<UICLockBreakParticles>(broken);
    splinters->Update();
    SeedParticles();
    for (Engine::ParticleSystem* system : splinters->m_TC->transform->FindAll<Engine::ParticleSystem>())
        system->Simulate(0.15f);
    EXPECT_TRUE(PictureTest::LooksLike("small_widgets"));
}

TEST_F(SmallWidgets, SlidersTellEachChangeOnce) {
    auto* slider = Add<UISlider>(m_screen, At(0, 0, 400, 50), UISlider::Range{1, 10}, "AMOUNT");
    auto* minus = Add<UICButton>(m_screen, At(-300, 0, 50, 50));
    auto* plus = Add<UICButton>(m_screen, At(300, 0, 50, 50));
    slider->SetMinusAndPlusButton(minus, plus);
    m_screen->Update();
    EXPECT_FALSE(m_player.CanTouch(minus)) << "it begins at the lowest value";
    m_player.TapAt({600, 350});
    EXPECT_EQ(slider->Value(), 6) << "5.5 goes to the even one";
    m_player.Tap(plus);
    m_player.Tap(minus);
    EXPECT_EQ(m_told, (std::vector{6, 7, 6}));
    m_player.Drag(slider, {1, 0});
    EXPECT_EQ(slider->Value(), 10);
    EXPECT_FALSE(m_player.CanTouch(plus));
    m_player.Tap(minus);
    m_player.Hold(plus, 0.1);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch(plus));
    EXPECT_EQ(plus->m_TC->transform->LocalScale(), Vector3(1)) << "the tap that ends it lets it go, too";
    m_player.Hold(minus, 1);
    EXPECT_LE(slider->Value(), 6) << "it goes on while it is held";
    const int before = slider->Value();
    m_player.Hold(plus, 0.25);
    EXPECT_EQ(slider->Value(), before + 1) << "a slow tap is one step, too";
    m_player.Hold(plus, 3);
    m_player.Tap(minus);
    m_player.Wait(0.5);
    EXPECT_EQ(slider->Value(), 9) << "a button that was held to the end is let go there";

    for (const UISlider::Range range : {UISlider::Range{7, 7}, {1, 1}, {0, 0}, {5, 2}}) {
        slider->SetRange(range);
        EXPECT_EQ(slider->Value(), range.min);
        EXPECT_FALSE(m_player.CanTouch(minus) || m_player.CanTouch(plus)) << range.min;
    }
}

TEST_F(SmallWidgets, CarouselsForgetAThumbOnceAnotherOneTouchesThem) {
    constexpr float kHeight = 350;
    auto* row = New<UICarousel>(m_screen, UICarousel::Form{.count = 3, .width = 0.5});
    for (int i = 0; i < 3; ++i)
        Add<UICButton>(row->AddPlace(), {.margins = 0.1});
    m_screen->Update();
    m_player.Wait(0.5);
    Engine::Input::FingerDown(0, {600, kHeight});
    for (const float x : {550.0f, 450.0f, 350.0f, 300.0f}) {
        Step();
        Engine::Input::FingerMove(0, {x, kHeight});
    }
    Step();
    Engine::Input::FingerDown(1, {900, kHeight});
    Step(2);
    Engine::Input::FingerUp(0, {300, kHeight});
    Engine::Input::FingerUp(1, {900, kHeight});
    m_player.Wait(0.3);
    EXPECT_NEAR(row->ScrollPosition().x, 0.5, 0.01) << "the swipe has brought the second one";
    Engine::Input::FingerDown(0, {800, kHeight});
    Step(3);
    Engine::Input::FingerMove(0, {801, kHeight});
    Step();
    Engine::Input::FingerUp(0, {801, kHeight});
    m_player.Wait(2);
    EXPECT_NEAR(row->ScrollPosition().x, 0.5, 0.01) << "a tap leaves it there";
}

TEST_F(SmallWidgets, ColourChangesLeaveTheirEndHoweverTheyEnd) {
    auto* sprite = Add<Corbeline::UICSpriteFitted>(m_screen, At(0, 0, 90, 90), SpriteS::GetFrame("lock"));
    const auto brightness = [&] { return sprite->m_overrideMaterial->m_properties.Float("_Brightness"); };
    auto* effect = New<UICTweeningColorEffect>(m_screen, sprite, TweenStyle::Linear, 1.0f, 0.5f);
    effect->StartEffect({.brightness = 1}, {.brightness = 0.5f});
    m_screen->Update();
    Step(Frames(0.45));
    EXPECT_FLOAT_EQ(brightness(), 1) << "it waits";
    Step(Frames(0.55));
    EXPECT_NEAR(brightness(), 0.75f, 0.03f);
    effect->DestroyNow();
    EXPECT_FLOAT_EQ(brightness(), 0.5f);
    effect = New<UICTweeningColorEffect>(m_screen, sprite, TweenStyle::Linear, 1.0f);
    effect->StartEffect({}, {.brightness = 0.2f});
    sprite->DestroyNow();
    Step(Frames(2));
}

/// Wherever their parent stands.
TEST_F(SmallWidgets, ShadesLieOverTheRightHalfOfTheScreen) {
    auto* parent = New<UICanvas>(m_screen);
    parent->Place(At(250, 20, 500, 600));
    auto* shade = New<UIMainMenuBGDarkener>(parent, BackgroundDarkenerState::MENU_SCREEN_HALF_GRADIENT);
    m_screen->Update();
    float left = 600, right = -600;
    for (const PrefabC* part : EntityManager::GetComponentsByEntity<PrefabC>(shade->m_entity)) {
        const auto bounds = part->p_mesh->LocalBounds();
        left = std::min(left, shade->m_TC->transform->Position().x + bounds.min.x);
        right = std::max(right, shade->m_TC->transform->Position().x + bounds.max.x);
    }
    EXPECT_NEAR(left, -30, 1);
    EXPECT_NEAR(right, 600, 1);
}

TEST_F(SmallWidgets, ArtifactsTellHowTheirEffectsChange) {
    GameRules::Set(R"({"artifactConfig": {"secondaryPowerUnlockTiers": [1]}})");
    I18n::SetLocale("en-US", {{"speed_secondary_effect_description", "{0}{2}"}});
    const Ref<Artifacts::ArtifactSecondaryEffectMetaData> effect =
        New<Artifacts::ArtifactSecondaryEffectMetaData>();
    effect->effectId = "speed";
    effect->valueUIType = "integer";
    effect->stepIncrement = 1;
    effect->maxStepsPerTier = {10, 20};
    const Ref<Artifacts::ArtifactInventoryItem> item = New<Artifacts::ArtifactInventoryItem>();
    const auto attune = [](int tier, int roll) {
        auto* values = New<Artifacts::ArtifactAttunementValues>();
        values->tier = tier;
        values->rolls = {roll};
        return values;
    };
    item->tier = 2;
    item->attunements = attune(1, 5000);
    auto* row = Add<UIArtifactSecondaryEffectRow>(m_screen, At(0, 0, 600, 90), effect, 0);
    m_screen->Update();
    const struct {
        int tier, roll;
        const char* arrow;
    } kOffers[] = {{2, 7000, "upgrade_stat_arrow"},
                   {2, 3000, "downgrade_stat_arrow"},
                   {1, 3000, "downgrade_stat_arrow"}};  // rolled before the artifact rose
    for (const auto& [tier, roll, arrow] : kOffers) {
        item->pendingAttunements = attune(tier, roll);
        row->ShowOffer(*item);
        EXPECT_NE(TextsOf(row).find("\"" + std::string(arrow)), std::string::npos) << TextsOf(row);
    }
    effect->valueUIType = "percentage";
    row->ShowOffer(*item);
    for (const char* value : {"1000%", "600%"})
        EXPECT_NE(TextsOf(row).find(value), std::string::npos) << TextsOf(row);
    effect->valueUIType = "integer";

    // What chance could give counts up from the tier before.
    const auto shows = [&](const char* range) { return TextsOf(row).find(range) != std::string::npos; };
    row->ShowAccepted(*item, 1);
    EXPECT_TRUE(TextsOf(row).starts_with("10 ")) << TextsOf(row);
    EXPECT_TRUE(shows("(0-10")) << TextsOf(row);
    Step(Frames(1.4));
    EXPECT_FALSE(shows("(0-10") || shows("(0-20")) << TextsOf(row);
    Step(Frames(1.2));
    EXPECT_TRUE(shows("(0-20")) << TextsOf(row);
}

TEST_F(SmallWidgets, ArtifactsStayWhereTheyAreWhileTheyRise) {
    const Ref<Artifacts::ArtifactInventoryItem> item = New<Artifacts::ArtifactInventoryItem>();
    item->artifactId = "warHorn";
    auto* cell = Add<UIArtifactInventoryItem>(m_screen, At(0, 0, 200, 200), item, nullptr, true);
    m_screen->Update();
    cell->LevelUpTween();
    cell->SetEquippedStatus(false);  // whenever the army is looked at
    EXPECT_FALSE(cell->m_canBeDragged);
    Step(Frames(0.5));
    EXPECT_TRUE(cell->m_canBeDragged);
}

TEST_F(SmallWidgets, LocksBreakOnceAndOpenWhatTheyGuard) {
    auto* slot = Add<UICanvas>(m_screen, At(0, 0, 90, 90));
    const Handle<UILock> lock = New<UILock>(slot);
    int opened = 0;
    const Delegate<void()> open(m_state, [&opened] { ++opened; });
    m_screen->Update();
    lock->Wiggle();
    lock->Break(open);
    lock->Break(open);
    Step(Frames(0.9));
    EXPECT_TRUE(lock && opened == 0);
    Step(Frames(0.2));
    EXPECT_TRUE(!lock && opened == 1);

    const Handle<UILock> leftBehind = New<UILock>(slot);
    leftBehind->Break(open);
    slot->DestroyNow();
    Step(Frames(2));
    EXPECT_EQ(opened, 1);

    // What an artifact's tier opens isn't there before its lock has broken.
    GameRules::Set(R"({"artifactConfig": {"secondaryPowerUnlockTiers": [1]}})");
    const Ref<Artifacts::ArtifactInventoryItem> item = New<Artifacts::ArtifactInventoryItem>();
    auto* effect = Add<UIArtifactSecondaryEffectSlot>(m_screen, At(0, 0, 90, 90), "warHorn", 0);
    effect->UpdateStatus(*item);
    m_screen->Update();
    const std::string locked = TextsOf(effect);
    item->tier = 1;
    effect->UpdateStatus(*item);
    Step(Frames(0.9));
    EXPECT_EQ(TextsOf(effect), locked);
    Step(Frames(0.2));
    EXPECT_NE(TextsOf(effect), locked);
}

TEST_F(SmallWidgets, FlagsWaveAtTheSamePaceForDays) {
    const auto pass = [](float seconds) {
        Engine::Time::Advance(seconds);
        Engine::Scene::Update();
    };
    auto* camp = Engine::SceneObject::Create("camp")->Add<Engine::SpriteRenderer>();
    camp->m_sprite = New<Engine::Sprite>(nullptr, Rect(0, 0, 800, 480), "camp");
    auto* flag = static_cast<Engine::MeshRenderer*>(Breeze::AddTo(*camp, 8).back());
    for (int hour = 0; hour < 4 * 24; ++hour)
        pass(3600);
    const std::vector<Vector3>& corners = flag->GetMesh()->m_positions;
    float fastest = 0;
    for (int frame = 0; frame < 120; ++frame) {
        const float before = corners.back().y;
        pass(Main::m_dt);
        fastest = std::max(fastest, std::abs(corners.back().y - before));
    }
    EXPECT_NEAR(fastest, 7 * 4 * Main::m_dt, 0.01f);
    camp->Owner()->DestroyNow();
}

}  // namespace
