/*
 * Moves UI components through time, frame by frame, and checks how they fade, scale, swing, slide,
 * close and wait under covers. Callbacks write words into one shared list of notes; Take returns
 * them joined by commas and empties the list, so a check sees just what came since the last Take.
 * Buttons hang on one root container that belongs to one state, and the player finds them by their
 * label. The player moves the clock through the fixture's Step, so waits and taps both let tweens
 * run on.
 */
#include "support/Picture.h"
#include "support/Player.h"
#include "ui/UITest.h"
#include "ui/draw/UIPainter.h"
#include "ui/widgets/Covers.h"
#include "ui/widgets/ForEver.h"

using namespace Corbeline;
using Brindlemark::UIScreenFader;
using enum RelativeTo;

namespace {

class Motion : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        m_state = New<State>();
        m_notes = New<Notes>();
        m_screen = New<UIRootContainer>(m_state);
    }
    void TearDown() override {
        // The state exits while the notes and the screen are still held, so a callback that this
        // sets off can still reach them. The references go before the base fixture tears down.
        m_state->Exit();
        m_state = nullptr;
        m_notes = nullptr;
        m_screen = nullptr;
        UITest::TearDown();
    }
    Delegate<void()> Noting(const std::string& what) {
        // The word is captured by value, since the call may come many frames after the argument is
        // gone.
        return {m_notes, [this, what] { m_notes->Add(what); }};
    }
    // Here x runs from 0 at the left edge to 1 at the right. On a screen 400 wide, a button of 60
    // covers 0 to 60, 170 to 230 or 340 to 400 for 0, 0.5 and 1, so three of them stay apart. The
    // layout at the end lets a caller tap or measure at once.
    UICButton* AddButton(const char* name, float x) {
        auto* button = Add<UICButton>(
            m_screen, {.width = 60 * World, .height = 40 * World, .align = {.x = x}}, Noting(name));
        button->SetText(name, UIConfig::GetButtonFontData());
        m_screen->Update();
        return button;
    }

    Ref<State> m_state;
    Ref<Notes> m_notes;
    Ref<UIRootContainer> m_screen;
    Player m_player{[this] { Step(); }};
};

TEST_F(Motion, FadesAllThatIsOnAComponentWhateverItIsDrawnWith) {
    auto* panel = Add<UICanvas>(m_screen, {.width = 0.8 * ParentWidth, .height = 0.8 * ParentHeight});
    panel->SetDrawHandler(UIDrawHandlers::Filled("804020"));
    auto* inner = Add<UICanvas>(panel, {.width = 0.5 * ParentWidth, .height = 0.5 * ParentHeight});
    // This colour brings its own alpha, 80 of ff, so the fade of the panel has to be combined with
    // it and not replace it.
    inner->SetDrawHandler(UIDrawHandlers::Filled("ffffff80"));
    Add<UICText>(inner, {}, "Text", UIConfig::GetButtonFontData());
    Add<UICButton>(panel, {.height = 0.2 * ParentHeight, .align = {.y = 0}}, Noting("button"));
    m_screen->Update();
    panel->FadeTo({.to = 0.5f, .seconds = 0.1f});
    Step(20);
    EXPECT_TRUE(PictureTest::LooksLike("faded"));
}

TEST_F(Motion, GoesOnlyWithTheLastChangeAndTellsItsEnd) {
    UICButton* button = AddButton("a", 0.5f);
    // The next ScaleTo takes the place of this one, and the callback of a replaced tween is
    // dropped, not called early.
    button->ScaleTo({.to = 3, .seconds = 1, .then = Noting("never")});
    Step(10);
    // The start value holds from the call on, also during the delay: the scale is 1 at once,
    // whatever the first tween had reached. Delay and growth end after 0.1 + 0.1 seconds.
    button->ScaleTo({.to = 2, .from = 1, .seconds = 0.1f, .after = 0.1f, .then = Noting("grown")});
    EXPECT_EQ(button->m_TC->transform->LocalScale().x, 1);
    Step(30);
    EXPECT_EQ(button->m_TC->transform->LocalScale().x, 2);
    EXPECT_EQ(m_notes->Take(), "grown");
    // Opacity is 0 before any frame has passed, so the button can't flash up whole before it fades
    // in.
    button->Appear({.seconds = 1});
    EXPECT_EQ(button->m_TC->transform->Opacity(), 0);
}

TEST_F(Motion, SwingsAndSpinsForEver) {
    UICButton *star = AddButton("star", 0), *wheel = AddButton("wheel", 1);
    SwingForEver(star->ScaleTo({.to = 3, .seconds = 1}), TweenStyle::QuadIn);
    SpinForEver(wheel, -4);
    // The waits add up to 0.5, 1.5, 2.5 and 22.5 seconds. The star grows from 1 to 3 in one second
    // and returns in the next by QuadIn, which after half its time has gone a quarter of the way:
    // 3 - 0.25 * 2 = 2.5. The wheel turns -90 degrees a second, so 1.5 seconds make -135, read as
    // 225.
    const struct {
        double wait;
        float size, angle;
    } cases[] = {{0.5, 2, 315}, {1, 2.5f, 225}, {1, 2, 135}, {20, 2, 135}};
    for (const auto& [wait, size, angle] : cases) {
        m_player.Wait(wait);
        EXPECT_NEAR(star->m_TC->transform->LocalScale().x, size, 0.1f);
        EXPECT_NEAR(wheel->m_TC->transform->LocalEuler().z, angle, 3);
    }
}

TEST_F(Motion, LayoutsLeaveWhatSlidesWhereItIs) {
    UICButton* button = AddButton("button", 0);
    const auto height = [&] { return button->m_TC->transform->LocalPosition().y; };
    const float place = height();
    // The button stands 80 below its place, and a layout keeps that distance instead of putting it
    // back.
    button->StandAway({0, -80});
    button->Update();
    EXPECT_EQ(height(), place - 80);
    button->Slide({.seconds = 1, .style = TweenStyle::Linear});
    m_player.Wait(0.5);
    button->Update();
    EXPECT_NEAR(height(), place - 40, 3);
    // The place rises by 10 while half of the 80 is still to go, which gives 10 - 40 = -30. The
    // slide then ends at the new place, not at the one it started for.
    button->Place({.offset = {0, 10, World}});
    button->Update();
    EXPECT_NEAR(height(), place - 30, 3) << "its place has moved";
    m_player.Wait(0.6);
    EXPECT_EQ(height(), place + 10);

    // This tween is started past the component's own methods; a layout has to leave the position
    // to it all the same.
    TweenS::AddTransformTween(button->m_TC, TweenedProperty::Position, TweenStyle::Linear,
                              button->m_TC->transform->LocalPosition() + Vector3(100, 0, 0), 1, 0, true);
    m_player.Wait(0.5);
    const float x = button->m_TC->transform->LocalPosition().x;
    button->Update();
    EXPECT_EQ(button->m_TC->transform->LocalPosition().x, x);
}

/// A touch on what has opened it closes it, and doesn't open it again; the second one of a double tap does
/// neither.
TEST_F(Motion, ClosesByATouchOnItsOpener) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    UICButton* sign = AddButton("sign", 0);
    m_player.Tap("sign");
    const Handle<UICButton> explanation = AddButton("explanation", 1);
    explanation->CloseOnTouchElsewhere(sign);
    // Drops the note of the tap that stands for the opening, so that the later checks see new taps
    // only.
    m_notes->Take();
    m_player.Wait(0.1);
    // This tap comes within the 0.3 seconds, so it counts as the second one of a double tap: the
    // explanation stays, and the sign isn't told either.
    m_player.Tap("sign");
    EXPECT_TRUE(explanation);
    m_player.Wait(0.3);
    m_player.Tap("sign");
    m_player.Wait(0.1);
    EXPECT_FALSE(explanation);
    EXPECT_EQ(m_notes->Take(), "");
    m_player.Tap("sign");
    EXPECT_EQ(m_notes->Take(), "sign");
}

/// What that opens would lie below it.
TEST_F(Motion, ClosesAtOnceByAnotherButton) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    UICButton* sign = AddButton("sign", 0);
    AddButton("other", 0.5f);
    const Handle<UICButton> explanation = AddButton("explanation", 1);
    explanation->CloseOnTouchElsewhere(sign);
    m_notes->Take();
    m_player.Wait(0.1);
    // The 0.3 seconds hold back touches on the opener only. Another button closes the explanation
    // without delay and still gets its own tap.
    m_player.Tap("other");
    EXPECT_FALSE(explanation);
    EXPECT_EQ(m_notes->Take(), "other");
}

TEST_F(Motion, ClosesAfterATimeOrAtATouchElsewhere) {
    const Handle<UICButton> timed = AddButton("timed", 0), touched = AddButton("touched", 1);
    timed->CloseAfter(0.5f);
    timed->FadeWhenClosed(0.2f);
    touched->CloseOnTouchElsewhere();
    m_player.Tap("touched");
    EXPECT_EQ(m_notes->Take(), "touched");
    ASSERT_TRUE(touched && timed);
    // The middle of the lower or upper edge, between the two buttons at the sides. The tap before
    // it was on the component itself and so closed nothing.
    m_player.TapAt({200, 20});
    EXPECT_FALSE(touched);
    // The waits of 0.4 and 0.3 seconds, with the frames of the taps, span the 0.5 until closing
    // and the 0.2 of fading. The handle stays valid until the fade is over.
    m_player.Wait(0.4);
    ASSERT_TRUE(timed) << "it still fades";
    m_player.Wait(0.3);
    EXPECT_FALSE(timed);
}

TEST_F(Motion, MeasuresWideScreensDifferently) {
    const auto widthAt = [this](int width, int height) {
        UIManager::ScreenWidth = width;
        UIManager::ScreenHeight = height;
        auto* thing = Add<UICanvas>(
            m_screen, {.width = Between(100, 200) * World, .height = Between(10, 20, 30) * World});
        m_screen->Update();
        return std::pair(std::lround(thing->m_actualWidth), std::lround(thing->m_actualHeight));
    };
    // Widths follow the ratio of the sides and stop at their limits. 157 fits a straight line from
    // 100 at 4:3 to 200 at 19:9: 16:9 lies 0.444 / 0.778 = 0.57 of the way. With three values the
    // middle one belongs to 16:9, and 26 fits a line from there to 21:9.
    EXPECT_EQ(widthAt(400, 300), std::pair(100L, 10L));
    EXPECT_EQ(widthAt(1900, 900), std::pair(200L, 26L));
    EXPECT_EQ(widthAt(1600, 900), std::pair(157L, 20L));
    EXPECT_EQ(widthAt(3000, 900), std::pair(200L, 30L));
}

TEST_F(Motion, CoversHoldTouchesAndTheBackKeyUntilTheyAreGone) {
    AddButton("below", 0.5f);
    auto* cover = New<UIScreenFader>(m_state);
    const Handle<UIScreenFader> there = cover;
    cover->FadeOutAndIn(Noting("changed"), Noting("seen"));
    // True means that somebody took the key. The cover takes it without closing, and once it is
    // gone the same call gives false.
    EXPECT_TRUE(UIManager::PressBack(m_state));
    EXPECT_FALSE(m_player.CanTouch("below"));
    Step(4);
    EXPECT_EQ(m_notes->Take(), "") << "it is black first";
    Step(3);
    EXPECT_EQ(m_notes->Take(), "changed");
    EXPECT_FALSE(m_player.CanTouch("below"));
    m_player.Wait(0.3);
    EXPECT_EQ(m_notes->Take(), "seen");
    EXPECT_FALSE(there);
    EXPECT_FALSE(UIManager::PressBack(m_state));
    m_player.Tap("below");
    EXPECT_EQ(m_notes->Take(), "below");
}

TEST_F(Motion, CoversMakeTheChangeHoweverTheyEnd) {
    auto* cover = New<UIScreenFader>(m_state);
    cover->FadeOutAndIn(Noting("changed"), Noting("seen"));
    Step();
    // Ended after a single frame, the cover still makes both calls in their order, so a caller can
    // count on the change.
    cover->DestroyNow();
    EXPECT_EQ(m_notes->Take(), "changed, seen");

    cover = New<UIScreenFader>(m_state);
    // A change that throws must not leave the cover lying there; the tap below needs a free way to
    // the button.
    cover->FadeOutAndIn({m_notes, [] { throw std::runtime_error("no such screen"); }});
    m_player.Wait(1);
    AddButton("below", 0.5f);
    m_player.Tap("below");
}

TEST_F(Motion, PopupsUnderACoverWaitForItsEnd) {
    AddButton("below", 0);
    // Stays null until the change has run, so the assertion below also proves that the popup was
    // made under the cover.
    Ref<UIRootContainer> popup;
    New<UIScreenFader>(m_state)->FadeOutAndIn({m_notes, [&] {
                                                   popup = New<UIRootContainer>(m_state);
                                                   popup->CoverAll();
                                                   popup->SetBackAction(Noting("closed"));
                                                   Add<UICButton>(popup, {}, Noting("popup"));
                                                   popup->Update();
                                               }});
    Step(9);
    ASSERT_TRUE(popup);
    m_player.TapAt({200, 150});
    EXPECT_TRUE(UIManager::PressBack(m_state));
    EXPECT_EQ(m_notes->Take(), "");
    m_player.Wait(0.3);
    m_player.TapAt({200, 150});
    // The back action only notes the key. The popup stays and goes on covering the button below
    // until it is destroyed.
    EXPECT_TRUE(UIManager::PressBack(m_state));
    EXPECT_EQ(m_notes->Take(), "popup, closed");
    EXPECT_FALSE(m_player.CanTouch("below"));
    popup->DestroyNow();
    popup = nullptr;
    EXPECT_TRUE(m_player.CanTouch("below"));
}

}  // namespace
