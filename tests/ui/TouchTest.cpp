#include "base/Guard.h"
#include "engine/Collider.h"
#include "engine/Sdk.h"
#include "ui/UITest.h"

using enum RelativeTo;

namespace {

class Taps : public UITest {
  protected:
    struct Screen : State {
        void Press(const std::string& action, const Any& data) {
            m_notes->Add(action + ":" + data.Get<std::string>());
            if (m_destroys) m_destroys->Destroy();
        }
        void Unlink() override {
            State::Unlink();
            m_notes = nullptr;
            m_destroys = nullptr;
        }
        Ref<Notes> m_notes = New<Notes>();
        Ref<UIComponent> m_destroys;
    };

    void SetUp() override {
        UITest::SetUp();
        m_screen = New<Screen>();
        m_notes = m_screen->m_notes;
        m_screen->SetAction("BUY", State::Action(m_screen, &Screen::Press));
        m_root = New<UIComponent>(nullptr);
        m_root->m_state = m_screen;
        m_button =
            Add<UIComponent>(New<UIComponent>(m_root), {.width = 100 * World, .height = 40 * World}, true);
        m_button->SetHitStateActionCall("BUY", "sword");
        m_button->SetHitAction({m_notes, [this] { m_notes->Add("hit"); }});
        m_button->SetReleaseAction({m_notes, [this](bool inside) { m_notes->Add(inside ? "in" : "out"); }});
        m_root->Update();
    }

    void TearDown() override {
        m_root = m_button = nullptr;
        m_screen->Exit();
        m_screen = nullptr;
        m_notes = nullptr;
        UITest::TearDown();
    }

    void TapAt(Vector2 pixel, int framesToNext) {
        Engine::Input::FingerDown(0, pixel);
        Step();
        Engine::Input::FingerUp(0, pixel);
        Step(framesToNext);
    }

    Ref<Screen> m_screen;
    Ref<Notes> m_notes;
    Ref<UIComponent> m_root, m_button;
};

TEST_F(Taps, CallTheStatesAction) {
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");

    auto* selector = New<UIComponent>(m_root);
    selector->AddListener(m_button);
    selector->SendToListeners("bow");
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:bow, hit, in");
    selector->Destroy();
    EXPECT_TRUE(m_button->m_senders.empty());

    m_button->m_automaticHitStateActionCall = false;
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "hit, in");
    m_button->m_automaticHitStateActionCall = true;
    m_root->m_state = nullptr;
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "hit, in") << "nobody owns the screen";
    m_button->Disable();
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "");
}

/// What closes can have lost its camera already.
TEST_F(Taps, CountBesideWhatHasNoCamera) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    auto* closing = Add<UIComponent>(m_root, {.width = 20 * World, .height = 20 * World}, true);
    m_root->Update();
    closing->m_TAC->m_camera = nullptr;
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");
}

/// As the second tap of a double tap, on what the first one has opened.
TEST_F(Taps, CountOnlyOnWhatWasThereAMomentBefore) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "") << "it has just appeared";
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");

    const auto change = [&](const char* what, const std::function<void()>& then) {
        then();
        Step();
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "") << what;
        Step(20);
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << what;
    };
    change("moved", [&] {
        m_button->Place({.offset = {0, 60, World}});
        m_root->Update();
    });
    change("covered", [&] {
        Engine::Camera* other = CameraS::AddCamera("cover", true, Engine::Camera::Clear::DepthOnly);
        TouchAreaS::SetTouchCameraFilter(other);
        Step(3);
        TouchAreaS::RemoveTouchCameraFilter();
        CameraS::RemoveCamera(other);
    });
    change("hidden", [&] {
        m_button->Hide();
        Step(3);
        m_button->Show();
    });
    m_button->Place({.offset = {0, 62, World}});
    m_root->Update();
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "the finger was on it all the time";
}

/// Whoever taps on through what lay there before buys nothing.
TEST_F(Taps, PayGemsOnlyAfterAPauseOrElsewhere) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    const auto tapWhenFree = [&] {
        TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Never);
        Step(20);
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");
    };
    tapWhenFree();
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::AfterEnds);
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "gold is spent quickly";

    tapWhenFree();
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Always);
    for (int tap = 0; tap < 4; ++tap) {
        Step(50);
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "in") << tap;
    }
    Step(60);
    for (int tap = 0; tap < 2; ++tap) {
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "it was there all the time";
    }
    tapWhenFree();
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Always);
    Step(20);
    TapAt(PixelOf(m_button) + Vector2(40, 0), 1);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "the finger has gone elsewhere";

    Step(60);
    Engine::Input::FingerDown(0, {10, 10});
    Step();
    Engine::Input::FingerMove(0, PixelOf(m_button));
    Step();
    Engine::Input::FingerUp(0, PixelOf(m_button));
    Step(2);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "a list was moved there";

    TouchAreaS::Disable();
    Tap(m_button);
    TouchAreaS::Enable();
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "in") << "that was no pause";

    const ScopedValue savingPower(Main::m_ticksPerFrame, 2);
    tapWhenFree();
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Always);
    Step(31);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "a second has fewer frames";
}

/// In whatever currency, and however long somebody taps on, be it with both thumbs, and slips.
TEST_F(Taps, PayNothingFromTheEndOfAChestToAPause) {
    const ScopedValue<float> seeing(TouchAreaS::m_moment, 0.3f);
    const Vector2 place = PixelOf(m_button);
    const auto tapWithThumbs = [&] {
        for (const float side : {-1.0f, 1.0f})
            TapAt(place + side * Vector2(25, 0), 40);
    };
    for (const NeedsPause when : {NeedsPause::AfterEnds, NeedsPause::Always}) {
        TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Never);
        Step(20);
        tapWithThumbs();
        EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in, BUY:sword, hit, in");
        TouchAreaS::AwaitPause();
        TouchAreaS::SetNeedsPause(m_button->m_TAC, when);
        Step(18);
        tapWithThumbs();
        tapWithThumbs();
        EXPECT_EQ(m_notes->Take(), "in, in, in, in");
        Tap(m_button, {0, -60});
        Step(18);
        tapWithThumbs();
        EXPECT_EQ(m_notes->Take(), "out, in, in");
        Step(20);
        for (int tap = 0; tap < 2; ++tap) {
            Tap(m_button);
            EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "nobody has tapped for a second";
        }
    }
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Never);
    Step(20);
    Tap(m_button);
    TouchAreaS::AwaitPause();
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in, BUY:sword, hit, in") << "it is free";
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::AfterEnds);
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "in");
    TapAt(place + Vector2(40, 0), 1);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "the finger has gone elsewhere";

    Step(60);
    TouchAreaS::AwaitPause(true);
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Never);
    Step(20);
    Tap(m_button);
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::AfterEnds);
    Step(20);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in, in") << "the price has come where it was tapped";

    Step(60);
    TouchAreaS::AwaitPause(true);
    TouchAreaS::SetNeedsPause(m_button->m_TAC, NeedsPause::Always);
    Tap(m_button);
    Step(40);
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "in") << "the first tap was on its way when it opened";
}

TEST_F(Taps, MayDestroyWhatTheyHit) {
    for (const bool all : {false, true}) {
        TearDown();
        SetUp();
        m_screen->m_destroys = all ? m_root : m_button;
        Tap(m_button);
        EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in") << "what was asked for is still done";
        EXPECT_TRUE(m_button->IsRetired());
    }
}

TEST_F(Taps, EndAsDragsWhereSomethingScrolls) {
    Tap(m_button, {30, 0});
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");
    m_root->PreventChildrenHit(true);
    Tap(m_button, {30, 0});
    EXPECT_EQ(m_notes->Take(), "in");
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "BUY:sword, hit, in");
    Tap(m_button, {100, 0});
    EXPECT_EQ(m_notes->Take(), "out");
}

TEST_F(Taps, ShowForAFrame) {
    const Vector2 pixel = PixelOf(m_button);
    const auto frame = [&] {
        TouchAreaS::Update();
        const std::string flags = std::string(m_button->m_began ? "began " : "") +
                                  (m_button->m_end ? "end " : "") + (m_button->m_hit ? "hit " : "") +
                                  (m_button->m_isDown ? "down" : "");
        UIManager::Update();
        return flags;
    };
    const struct {
        void (*act)(Vector2);
        const char* flags;
    } trace[] = {
        {[](Vector2 at) { Engine::Input::FingerDown(0, at); }, "began down"},
        {[](Vector2) {}, "down"},
        {[](Vector2 at) { Engine::Input::FingerMove(0, at + Vector2(0, 100)); }, "end "},
        {[](Vector2 at) { Engine::Input::FingerMove(0, at); }, "began down"},
        {[](Vector2 at) { Engine::Input::FingerUp(0, at); }, "end hit "},
        {[](Vector2) {}, ""},
    };
    for (const auto& [act, flags] : trace) {
        act(pixel);
        Engine::Input::BeginFrame();
        EXPECT_EQ(frame(), flags);
    }
}

TEST_F(Taps, FindAnAreaOfTheRightSize) {
    const auto size = [&] { return Vector2(m_button->m_TAC->m_collider->GetMesh()->LocalBounds().Size()); };
    m_button->SetTouchAreaSizeMultipler(1.5f);
    m_root->Update();
    EXPECT_EQ(size(), Vector2(150, 60));

    m_button->SetTouchableOff();
    m_button->Place({.width = 20 * World});
    m_root->Update();
    EXPECT_EQ(size(), Vector2(30, 60)) << "it is there until it is removed";
    m_button->RemoveTouchAreas();
    m_root->Update();
    EXPECT_FALSE(m_button->m_TAC);

    m_button->m_TAC = TouchAreaS::AddCircleArea(m_button->m_TC, "round", 1, m_button->m_camera);
    m_root->Update();
    EXPECT_NEAR(size().x, 60, 1e-3f);
}

TEST_F(Taps, AreClippedLikeTheirParents) {
    m_root->SetTouchable();
    m_root->Update();
    TouchAreaS::SetClip(m_root->m_TAC, 0, 180, 0, 300);
    m_root->ChildrenInheritParentClip();
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "") << "the button's middle lies outside";
    m_button->Parent(New<UIComponent>(nullptr));
    m_button->GetRoot()->Update();
    Tap(m_button);
    EXPECT_EQ(m_notes->Take(), "hit, in");
}

TEST_F(Taps, AreReportedToTheAnalytics) {
    struct Listener : Engine::Analytics {
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            text = name;
            for (const auto& [key, value] : parameters)
                text += " " + key + "=" + value;
        }
        std::string text;
    } listener;
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &listener);
    Tap(m_button);
    EXPECT_EQ(listener.text, "");
    m_button->SetAnalyticsParams("buy", "shop", "sword", "button");
    Tap(m_button);
    EXPECT_EQ(listener.text, "ui_interaction ui_action=buy ui_location=shop ui_name=sword ui_type=button");
}

/// A canvas that scrolls, as the toolkit's do.
struct Scroller : UICanvas {
    bool IsDerivedScrollableCanvas() const override { return true; }
    void StopScrollInertia() override { m_inertia = 0; }
    float m_inertia = 5;
};

TEST_F(Taps, OnOneScrollerHoldTheOthers) {
    auto* outer = New<Scroller>(m_root);
    auto* middle = New<UICanvas>(outer);
    auto* inner = New<Scroller>(middle);
    outer->FreezeChildrenScroll();
    EXPECT_TRUE(inner->m_scrollFrozen && !middle->m_scrollFrozen);
    inner->FreezeParentScroll();
    EXPECT_TRUE(outer->m_scrollFrozen && middle->m_scrollFrozen);
    outer->UnfreezeChildrenScroll();
    inner->UnfreezeParentScroll();
    EXPECT_TRUE(outer->m_scrollFrozen && inner->m_scrollFrozen) << "until their next step";
    EXPECT_EQ(outer->m_inertia + inner->m_inertia, 0);
    Step();
    EXPECT_FALSE(outer->m_scrollFrozen || middle->m_scrollFrozen || inner->m_scrollFrozen);
}

}  // namespace
