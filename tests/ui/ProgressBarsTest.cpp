/*
 * Checks values that tell listeners of their changes, the logic of bars, and the widgets that show
 * them. Values keep two numbers, the current one and the one that is shown, and each has its own
 * callbacks. Bars move either at once or step by step through tweens, and their callbacks write
 * into a list of notes, so that the order of calls can be compared as text. The fixtures at the
 * end draw on a larger screen and compare it with stored pictures.
 */
#include "support/LogReader.h"
#include "support/Picture.h"
#include "ui/UITest.h"
#include "ui/core/BarLogic.h"
#include "ui/core/ObservableValue.h"
#include "ui/draw/Drawers.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UICProgressBar.h"
#include "ui/widgets/UICRadialProgresser.h"

using Corbeline::UICProgressBar;
using enum RelativeTo;

namespace {

class Values : public testing::Test {
  protected:
    void TearDown() override {
        m_notes = nullptr;
        // This fixture isn't a UITest, so it ends the frame itself, after the notes are let go.
        EndFrame();
    }

    // Makes a listener that notes both kinds of change under its name. The shown value is cut to a
    // whole number, so 6.7 is noted as 6.
    DefaultValueListener* Listener(const std::string& name) {
        return New<DefaultValueListener>(
            DefaultValueListener::Changed(
                m_notes, [this, name](ObservableValue* value) { m_notes->Add(name + value->ToString()); }),
            DefaultValueListener::Changed(m_notes, [this, name](ObservableValue* value) {
                m_notes->Add(name + "shows " + std::to_string(static_cast<int>(value->GetUIValue())));
            }));
    }

    Ref<Notes> m_notes = New<Notes>();
};

TEST_F(Values, TellAllWhoListenAlsoWhenTheyComeAndGo) {
    const Ref<ObservableValue> gold = New<ObservableValue>(5);
    const Ref<DefaultValueListener> last = Listener("last ");
    // Leaves when it hears of a change, or brings another one.
    const Ref<DefaultValueListener> guest = New<DefaultValueListener>();
    // The list of listeners changes while it is being told. With 5 the guest, who comes first,
    // takes itself off, and the next one must not be skipped. With 6 it adds another listener, who
    // still hears of that same change.
    guest->SetValueChangedActions({m_notes,
                                   [&](ObservableValue* value) {
                                       if (*value == 6) return value->AddListener(Listener("new "));
                                       value->RemoveListener(guest.Get());
                                   }},
                                  {});
    gold->AddListener(guest.Get());
    gold->AddListener(last.Get());
    gold->SetCurrentValue(5);
    EXPECT_EQ(m_notes->Take(), "last 5") << "the same value is told, too, and nobody is passed over";
    gold->AddListener(guest.Get());
    gold->SetCurrentValue(6);
    EXPECT_EQ(m_notes->Take(), "last 6, new 6");
    // A new current value doesn't move the shown one; that takes a call of its own.
    EXPECT_EQ(gold->GetUIValue(), 5);
    gold->SetUIValue(6.7);
    EXPECT_EQ(m_notes->Take(), "last shows 6, new shows 6");
    // The callback holds references to locals of this test, so it is cleared before they go.
    guest->SetValueChangedActions({}, {});
}

// A listener that counts its calls and never takes itself off. Retire is made public here, so that
// a test can retire the object while it is still listed.
struct ForgetfulPopup final : Object, IValueListener {
    TYPE_NAME(ForgetfulPopup)
    using Object::Retire;
    void CurrentValueChanged(ObservableValue*) override { ++m_calls; }
    void UIValueChanged(ObservableValue*) override {}
    int m_calls = 0;
};

TEST_F(Values, TellOfThoseWhoForgotToTakeThemselvesOff) {
    LogReader log;
    const Ref<ObservableValue> gold = New<ObservableValue>(5);
    const Ref<ForgetfulPopup> popup = New<ForgetfulPopup>();
    gold->AddListener(popup.Get());
    gold->SetCurrentValue(6);
    EXPECT_EQ(log.Text(), "");
    // The reference keeps the object readable after this, so its count can be checked. From here
    // on it must not be called; the log gets its type name instead.
    popup->Retire();
    gold->SetCurrentValue(7);
    EXPECT_NE(log.Text().find("ForgetfulPopup"), std::string::npos) << log.Text();
    EXPECT_EQ(popup->m_calls, 1);
}

TEST_F(Values, LeaveWhatIsShownToTheirController) {
    // Only remembers the target, so the test can see that nothing moves the shown value until the
    // controller reports back.
    struct Slow : Object, IUIValueController {
        void ChangeUIValue(ObservableValue*, double target) override { m_target = target; }
        void AddResourceProgress(IResourceProgress*) override {}
        double m_target = 0;
    };
    const Ref<ObservableValue> gold = New<ObservableValue>(5);
    const Ref<Slow> slow = New<Slow>();
    gold->m_uiValueController = slow.Get();
    // With a controller set, this passes the wish on to it instead of changing the value.
    gold->SetUIValue(9);
    EXPECT_EQ(slow->m_target, 9);
    EXPECT_EQ(gold->GetUIValue(), 5);
    gold->UpdateUIValueFromController(7);
    EXPECT_EQ(gold->GetUIValue(), 7);
    // Start, wanted end and current value: a change that would pass the current value stops at it,
    // upwards (5 to 10) as well as downwards (9 to 4).
    EXPECT_EQ(ObservableValue::ClampUIValueChangeToCurrentValue(5, 10, 7), 7);
    EXPECT_EQ(ObservableValue::ClampUIValueChangeToCurrentValue(9, 4, 7), 7);
}

TEST_F(Values, BarsSayWhatWasTooMuch) {
    const Ref<ResourceBarLogic> bar = New<ResourceBarLogic>(5, 10);
    bar->d_barFullDelegate = {m_notes, [&](int over) { m_notes->Add("full " + std::to_string(over)); }};
    bar->d_barEmptyDelegate = {m_notes, [&](int over) { m_notes->Add("empty " + std::to_string(over)); }};
    // From 5 the steps give 9, then 13, which is cut to 10 with 3 too much, then 7, then -2, which
    // is cut to 0. What was too much keeps its sign.
    for (const int change : {4, 4, -3, -9})
        bar->Increase(change);
    EXPECT_EQ(m_notes->Take(), "full 3, empty -2");
    EXPECT_EQ(bar->CurrentValue(), 0);
}

TEST_F(Values, RankUpOneByOne) {
    // 5 is past the first threshold, 3, hence rank 1. 4 more make 9 and miss the second one; 5
    // more reach 10. After that even 100 leave the rank at 2.
    const Ref<ProgressBarLogic> progress = New<ProgressBarLogic>(5, std::vector{3, 10, 20});
    EXPECT_EQ(progress->CurrentRank(), 1);
    EXPECT_FALSE(progress->AnticipateProgress(4));
    progress->Increase(5);
    EXPECT_EQ(progress->CurrentRank(), 2);
    progress->Increase(100);
    EXPECT_EQ(progress->CurrentRank(), 2);
    // Without thresholds there is no rank to reach, so the answer is false for any progress.
    EXPECT_FALSE(New<ProgressBarLogic>(5, std::vector<int>())->AnticipateProgress(1));
}

class Bars : public UITest {
  protected:
    void TearDown() override {
        m_notes = nullptr;
        UITest::TearDown();
    }
    Delegate<void()> NotingThat(const std::string& what) {
        return {m_notes, [this, what] { m_notes->Add(what); }};
    }
    // Written as current>target/maximum, so that one comparison covers all three.
    static std::string StateOf(const UICProgressBar* bar) {
        return std::to_string(bar->CurrentValue()) + ">" + std::to_string(bar->TargetValue()) + "/" +
               std::to_string(bar->MaxValue());
    }

    Ref<Notes> m_notes = New<Notes>();
};

TEST_F(Bars, KeepTheirValuesWithinTheirRange) {
    // The start value is cut to the maximum as well, and the target begins at the current value.
    auto* bar = New<UICProgressBar>(nullptr, 25, 20);
    EXPECT_EQ(StateOf(bar), "20>20/20");
    EXPECT_TRUE(bar->IsFull());
    bar->IncreaseCurrentValue(-50);
    // Current value and target move apart: 20 - 13 = 7, while the current value is at 0.
    bar->IncreaseTargetValue(-13);
    EXPECT_EQ(StateOf(bar), "0>7/20");
    // Tells how far a value lies outside the range: above the maximum as a positive number, below
    // 0 as a negative one.
    EXPECT_EQ(bar->CalculateOverflow(25), 5);
    EXPECT_EQ(bar->CalculateOverflow(-3), -3);
    bar->m_clampValueToMax = false;
    bar->IncreaseCurrentValue(30);
    EXPECT_EQ(StateOf(bar), "30>7/20");

    // A maximum of 0 is allowed: the bar can be laid out and counts as full.
    auto* empty = New<UICProgressBar>(nullptr, 0, 0);
    empty->IncreaseCurrentValue(1);
    empty->Update();
    EXPECT_TRUE(empty->IsFull()) << "nothing fits";
}

TEST_F(Bars, FillStepByStep) {
    auto* bar = New<UICProgressBar>(nullptr, 5, 10);
    bar->m_currentValueChanged = {m_notes, [this](int value) { m_notes->Add(std::to_string(value)); }};
    bar->m_barFullAction = NotingThat("full");
    // The number of frames in a second, so that the test doesn't depend on the length of a frame.
    const float second = 1 / Main::m_dt;
    bar->IncreaseCurrentValueWithTween(4, 0.1f, 0, NotingThat("end"));
    // Each step changes the value at its beginning: at 0, 0.1, 0.2 and 0.3 seconds. The end is
    // told only when the time of the fourth step is over, hence not yet at 0.39.
    Step(static_cast<int>(0.39f * second));
    EXPECT_EQ(m_notes->Take(), "6, 7, 8, 9");
    Step(3);
    EXPECT_EQ(m_notes->Take(), "end") << "after 0.4 seconds";

    bar->IncreaseCurrentValueWithTween(-7, 0.1f, 0, NotingThat("first"));
    // Starting another tween finishes the running one first: the value goes straight to 9 - 7 = 2,
    // with a single note, and its callback is called before the new tween begins.
    bar->IncreaseTargetValueWithTween(5, 0.1f, NotingThat("second"));
    EXPECT_EQ(m_notes->Take(), "2, first") << "another change brings the first one to its end";
    bar->TweenToTargetValue(0.05f, NotingThat("third"));
    EXPECT_EQ(m_notes->Take(), "second");
    // Eight steps of 0.05 seconds lead from 2 to 10, which takes 0.4 seconds. The tween's own
    // callback comes before the one for a full bar.
    Step(static_cast<int>(0.45f * second));
    EXPECT_EQ(m_notes->Take(), "3, 4, 5, 6, 7, 8, 9, 10, third, full");
}

TEST_F(Bars, InARowFillOneAfterTheOther) {
    const auto statesOf = [](const Corbeline::UICProgressBarWithThresholds* row) {
        std::string text;
        for (const UICProgressBar* bar : row->m_subProgressBars)
            text += (text.empty() ? "" : " ") + StateOf(bar);
        return text;
    };
    // The thresholds are sums, so the single bars hold 10, 20 and 30. A total of 15 fills the
    // first and puts 5 into the second. The last has 30 of 60 steps and so half of the width of
    // 400.
    auto* row = New<Corbeline::UICProgressBarWithThresholds>(nullptr, 15, std::vector{10, 30, 60});
    row->CreateBarUI();
    row->Update();
    EXPECT_EQ(statesOf(row), "10>10/10 5>5/20 0>0/30");
    EXPECT_NEAR(row->m_subProgressBars[2]->m_actualWidth, 200, 0.1f) << "as wide as their steps are long";
    int last = 0;
    row->m_currentValueChanged = {row, [&](int value) { last = value; }};
    row->m_barFullAction = {m_notes, [this](int over) { m_notes->Add("full " + std::to_string(over)); }};
    // Each case goes on from the one before: 15, 22, 42, 7, then 67, which is cut to 60 with 7 too
    // much, and 55. A loss empties the last bars first.
    const struct {
        int change, value;
        const char *states, *notes;
    } cases[] = {{7, 22, "10>10/10 12>12/20 0>0/30", ""},
                 {20, 42, "10>10/10 20>20/20 12>12/30", ""},
                 {-35, 7, "7>7/10 0>0/20 0>0/30", ""},
                 {60, 60, "10>10/10 20>20/20 30>30/30", "full 7"},
                 {-5, 55, "10>10/10 20>20/20 25>25/30", ""}};
    for (const auto& [change, value, states, notes] : cases) {
        row->Increase(change);
        // Gives the tweens time to run through all bars of the row before the next change.
        Step(90);
        EXPECT_EQ(statesOf(row), states) << change;
        EXPECT_EQ(last, value) << change;
        EXPECT_EQ(m_notes->Take(), notes) << change;
    }
}

TEST_F(Bars, RingsFillWhileSomethingIsHeld) {
    auto* ring = New<Brindlemark::UICRadialProgresser>(nullptr);
    ring->m_increaseDuration = 0.6f;
    ring->m_decreaseDuration = 2;
    // The first start begins at 0.2, so 0.8 of 0.6 seconds remain: 0.48. The ring is not yet full
    // after 0.46 and is full after 0.52.
    ring->m_startProgressBoost = 0.2f;
    const auto steps = [](float seconds) { return static_cast<int>(seconds / Main::m_dt); };
    const Ref<UIComponent> picture = ring->m_childs.front();
    EXPECT_TRUE(picture->m_hidden);
    ring->StartProgressing(NotingThat("full"));
    Step(steps(0.46f));
    EXPECT_FALSE(picture->m_hidden);
    EXPECT_EQ(m_notes->Take(), "");
    Step(steps(0.06f));
    EXPECT_EQ(m_notes->Take(), "full");
    EXPECT_TRUE(picture->m_hidden) << "nothing is held any more";

    ring->StartProgressing(NotingThat("full"));
    // 0.3 of 0.6 seconds add 0.5 to the first 0.2.
    Step(steps(0.3f));  // to 0.7
    ring->StartRegressing();
    // Falling is slower: 0.4 of 2 seconds take away 0.2.
    Step(steps(0.4f));  // to 0.5
    EXPECT_EQ(m_notes->Take(), "");
    ring->StartProgressing(NotingThat("full"));
    // From 0.5 it takes 0.3 seconds more. If the head start were added again, the ring would be
    // full after 0.18, within this wait.
    Step(steps(0.26f));
    EXPECT_EQ(m_notes->Take(), "");
    Step(steps(0.1f));
    EXPECT_EQ(m_notes->Take(), "full") << "it went on from where it was";
}

/// A larger screen, to look at.
class WidgetLooks : public UITest {
  protected:
    WidgetLooks() {
        m_screenWidth = 640;
        m_screenHeight = 360;
    }
    void SetUp() override {
        UITest::SetUp();
        CameraS::m_mainCamera->m_background = Color{0.36f, 0.5f, 0.27f, 1};
    }
};

TEST_F(WidgetLooks, BarsRingsAndButtons) {
    using namespace Brindlemark;
    auto* screen = New<UICanvas>(nullptr);
    // The pairs cover a target equal to, above and below the current value, a full bar, and an
    // empty one with a wider border.
    constexpr struct {
        int current, target;
        float border;
    } kBars[] = {{5, 5, 0.1f}, {5, 8, 0.1f}, {6, 3, 0.1f}, {10, 10, 0.1f}, {0, 3, 0.2f}};
    float y = 0.96f;
    for (const auto& [current, target, border] : kBars) {
        auto* bar = Add<UICProgressBar>(
            screen,
            {.width = 0.4 * ParentWidth, .height = 0.08 * ParentHeight, .align = {.x = 0.03f, .y = y}},
            current, 10);
        bar->m_borderWidth = border;
        // The bar starts with its target at the current value, so only the difference is added;
        // for 6 and 3 it is -3.
        bar->IncreaseTargetValue(target - current);
        if (current == 6) bar->SetCountText(UIConfig::GetBodyFontData(nullptr, {.size = 0.06f}));
        y -= 0.12f;
    }
    for (int i = 0; i < 3; ++i) {
        auto* ring =
            Add<UICRadialProgressBar>(screen,
                                      {.width = 1 * OwnHeight,
                                       .height = 0.22 * ParentHeight,
                                       .align = {.x = 0.03f + 0.16f * static_cast<float>(i), .y = 0.05f}},
                                      "ffffff");
        ring->SetEndColor("ffae00");
        ring->SetProgressValue(0.3f * static_cast<float>(i + 1));
    }
    for (int i = 0; i < 11; ++i) {
        auto* button = Add<UICanvas>(
            screen, {.width = 0.22 * ParentWidth,
                     .height = 0.11 * ParentHeight,
                     .align = {.x = i % 2 ? 0.97f : 0.65f, .y = 0.96f - 0.18f * static_cast<float>(i / 2)}});
        const auto scheme = static_cast<ButtonColorScheme>(i);
        UIButtonDrawer::DrawButton(button, scheme);
        // Drawn a second time on purpose: the new drawing has to replace the old one, or shadows
        // would pile up as children. The last argument is false for button 1, which must end up
        // with no child.
        UIButtonDrawer::DrawButton(button, scheme, ButtonBevelSize::Large, ButtonEdgeSize::Medium, i != 1);
        EXPECT_EQ(button->m_childs.size(), i != 1 ? 1u : 0u) << "one shadow at most";
    }
    UIButtonDrawer::CreateExitButton(screen, {})
        ->Place({.width = 1 * OwnHeight, .height = 0.1 * ParentHeight, .align = {0.97f, 0.06f}});
    screen->Update();
    EXPECT_TRUE(PictureTest::LooksLike("widgets_bars"));
}

TEST_F(WidgetLooks, Drawers) {
    // Eight parts around a middle of 80 by 80 that has no picture. The solid drawer fills it, and
    // the combiner lists that one first, below the frame.
    AddPictures({{"panel_A", {728, 128, 40, 40}},
                 {"panel_B", {768, 128, 80, 40}},
                 {"panel_C", {848, 128, 40, 40}},
                 {"panel_D", {728, 168, 40, 80}},
                 {"panel_F", {848, 168, 40, 80}},
                 {"panel_G", {728, 248, 40, 40}},
                 {"panel_H", {768, 248, 80, 40}},
                 {"panel_I", {848, 248, 40, 40}}});
    auto* screen = New<UICanvas>(nullptr);
    auto* plain = Add<UICanvas>(
        screen, {.width = 0.45 * ParentWidth, .height = 0.4 * ParentHeight, .align = {0.05f, 0.9f}});
    auto* frame = New<Brindlemark::NineSliceDrawHandler>("panel_", 0.1f, ScreenHeight, 1);
    plain->m_drawer = New<DrawerCombiner>(std::vector<Ref<IUIDrawer>>{New<SolidDrawer>("7a5230"), frame});

    auto* cut = Add<UICanvas>(
        screen, {.width = 0.4 * ParentWidth, .height = 0.2 * ParentHeight, .align = {0.95f, 0.9f}});
    auto* button = New<ButtonDrawer>();
    button->m_color = "825326";
    button->m_bewelColors = UIConfig::WoodMaterial()->m_buttonBevelColors;
    cut->m_drawer = button;

    auto* shape = Add<UICanvas>(
        screen, {.width = 0.4 * ParentWidth, .height = 0.2 * ParentHeight, .align = {0.95f, 0.5f}});
    auto* gem = New<SolidDrawer>(kWhite);
    // Six corners make a hexagon, and the six colours below alternate between them. The plus turns
    // the lambda into a plain function pointer, which works only while it captures nothing.
    gem->getShape = +[](UIComponent* c) { return DebugDraw::GetCircle(c->m_actualHeight / 2, 6); };
    gem->m_colors = {kWhite, "ff0000", kWhite, "ff0000", kWhite, "ff0000"};
    shape->m_drawer = gem;

    auto* wall = Add<UICanvas>(
        screen, {.width = 0.9 * ParentWidth, .height = 0.3 * ParentHeight, .align = {0.5f, 0.05f}});
    auto* wood = New<ScrollableBackgroundDrawer>(UIConfig::WoodMaterial()->m_textureMaterial, kWhite);
    wall->m_drawer = wood;
    screen->Update();
    // Scrolled after the first layout; the next layout draws the wall again before the picture is
    // compared.
    wood->ScrollMaterial({0, -100});
    // Counted before the second layout, so that leftovers of the first one would show up as a
    // difference.
    const int shown = PrefabS::LiveCount();
    screen->Update();
    EXPECT_EQ(PrefabS::LiveCount(), shown) << "each layout draws anew";
    EXPECT_TRUE(PictureTest::LooksLike("widgets_drawers"));
    plain->Destroy();
    // One object for the solid ground and one for the frame, although the frame is made of eight
    // sprites.
    EXPECT_EQ(PrefabS::LiveCount(), shown - 2) << "the sprites became one mesh";
}

}  // namespace
