/*
 * Checks popups and loading screens over other content: which touches they keep away, how they
 * share out their height, which tab they open and which action a button calls. Taps and callbacks
 * end up in one list of notes, where Take reads and empties it. The popups are made on the
 * fixture's state, directly or through a root container, and are destroyed before what lies
 * beneath is used again.
 */
#include "ui/widgets/Popups.h"

#include "framework/EventS.h"
#include "support/Player.h"
#include "ui/UITest.h"

using namespace Corbeline;
using enum RelativeTo;

namespace {

class Popups : public UITest {
  protected:
    void SetUp() override {
        UITest::SetUp();
        m_state = New<State>();
        m_notes = New<Notes>();
    }
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        m_notes = nullptr;
        UITest::TearDown();
    }
    Delegate<void()> Noting(const std::string& what) {
        return {m_notes, [this, what] { m_notes->Add(what); }};
    }
    /// A screen of rows that scroll; each notes when it is tapped.
    UIContainerScrollableVertical* AddRows() {
        auto* screen = New<UIRootContainer>(m_state);
        auto* rows = New<UIContainerScrollableVertical>(screen);
        for (const char* name : {"one", "two", "three", "four", "five", "six"}) {
            // Six rows of 0.3 screens make 1.8 screens, so the list has to scroll and the last row
            // can't be seen at first.
            auto* row = Add<UICButton>(rows->m_uiAnchor, {.height = 0.3 * ScreenHeight}, Noting(name));
            row->SetText(name, UIConfig::GetButtonFontData());
        }
        screen->Update();
        return rows;
    }

    Ref<State> m_state;
    Ref<Notes> m_notes;
    Player m_player{[this] { Step(); }};
};

TEST_F(Popups, KeepTouchesFromWhatLiesBeneath) {
    const auto* rows = AddRows();
    m_player.Tap("one");
    EXPECT_EQ(m_notes->Take(), "one");

    const Ref<UINoticePopup> popup = New<UINoticePopup>(
        m_state, UINoticePopup::Notice{"Connection error", {"Please try again."}, "Retry"}, Noting("retry"));
    popup->CoverAll();
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch("one") || m_player.CanTouch("two") || m_player.CanTouch("three"));
    // A flick that begins on the button is no tap on it, and it must not scroll the rows beneath
    // either.
    m_player.Flick("Retry", {0, 0.5});
    // The same by hand, with a finger that is drawn across nearly the whole height.
    Engine::Input::FingerDown(0, {200, 280});
    Step(2);
    Engine::Input::FingerMove(0, {200, 20});
    Step(2);
    Engine::Input::FingerUp(0, {200, 20});
    Step(10);
    EXPECT_EQ(rows->ScrollPosition(), Vector2(0));
    EXPECT_EQ(m_notes->Take(), "");
    m_player.Tap("Retry");
    EXPECT_EQ(m_notes->Take(), "retry");

    popup->Destroy();
    m_player.Flick("two", {0, 0.5});
    m_player.Wait(1);
    // The same flick that did nothing under the popup scrolls now, which shows that the earlier
    // check wasn't empty.
    EXPECT_GT(rows->ScrollPosition().y, 0);
    m_player.Tap("six");
    EXPECT_EQ(m_notes->Take(), "six");
}

TEST_F(Popups, LetGoOfWhatIsHeldBeneath) {
    AddRows();
    const UIComponent* row = m_player.WaitFor("one");
    // The text may be found on a part of the button, but the button itself is what shrinks, so
    // this climbs to it.
    while (!dynamic_cast<const UICButton*>(row))
        row = row->m_parent;
    const auto size = [row] { return row->m_TC->transform->LocalScale().x; };
    Engine::Input::FingerDown(0, PixelOf(row));
    Step(10);
    EXPECT_LT(size(), 1);
    // Something covers the row while the finger is still down. The row has to grow back to its
    // full size, and lifting the finger at the same place must not count as a tap.
    New<UIRootContainer>(m_state, false, false)->CoverAll();
    Step(2);
    Engine::Input::FingerUp(0, PixelOf(row));
    Step(60);
    EXPECT_EQ(size(), 1);
    EXPECT_EQ(m_notes->Take(), "");
}

TEST_F(Popups, GiveTheContentWhatHeaderAndFooterLeave) {
    auto* screen = New<UIRootContainer>(m_state);
    auto* popup = New<Corbeline::UIPopup>(screen);
    auto* content = New<UIContainer>(popup);
    popup->m_content = content;
    popup->Place({.height = 270 * World, .margins = {0, 0, 6, 6, World}});
    popup->Update();
    // The margins of 6 above and below leave 270 - 12 = 258.
    EXPECT_EQ(PlaceOf(content), "0 0 270 258");

    popup->m_header = New<UIHeaderTitle>(popup, "Title");
    popup->m_header.Component()->SetHeight(30, World);
    popup->m_footer = New<UIFooter>(popup);
    popup->m_footer.Component()->SetHeight(15, World);
    popup->Update();
    EXPECT_NEAR(content->m_actualHeight, 270 - 12 - 45, 0.1);
    // Header and footer take 30 + 15 = 45. Of these, 15 lie below the content, and 15 / 45 is a
    // third.
    EXPECT_NEAR(content->m_verticalAlign, 1.0 / 3, 0.001);
    // The header's middle less half of its height of 30: its lower edge, where the content has to
    // begin.
    const float top = popup->m_header.Component()->m_TC->transform->Position().y - 15;
    EXPECT_NEAR(content->m_TC->transform->Position().y + content->m_actualHeight / 2, top, 0.1);
}

TEST_F(Popups, ShowTheActiveTabAtOnce) {
    auto* screen = New<UIRootContainer>(m_state);
    for (const bool isTitle : {false, true}) {
        const Ref<UIPopupTabs> popup =
            isTitle ? New<UIPopupTitleTabs>(screen, nullptr, 1) : New<UIPopupTabs>(screen, nullptr, 1);
        for (const char* name : {"Army", "Clan", "Saga"}) {
            const TabsControl::CreateContent create(m_notes,
                                                    [this, name](UIComponent*) { m_notes->Add(name); });
            popup->AddTab(create, name, name);
        }
        screen->Update();
        // The last argument of the popup, 1, names the active tab. Its content alone is made at
        // the first layout.
        EXPECT_EQ(m_notes->Take(), "Clan");
        // The number 2 opens the third tab, and a number given as text works, too. 7 is beyond the
        // last tab and an empty value names none, so both are passed over.
        for (const Any& number : {Any(2), Any("0"), Any(7), Any()})
            EventS::SendEvent(UIPopupTabs::EVENT_SOURCE, UIPopupTabs::EVENT_CHANGE_TAB, number);
        Step(2);
        EXPECT_EQ(m_notes->Take(), "Saga, Army") << "all but numbers names no tab";
        // The events name no single popup, so this one has to be gone before the next round sends
        // them again.
        popup->DestroyNow();
    }
}

TEST_F(Popups, LoadingScreensCoverAllUnlessTheyLetTouchesThrough) {
    AddRows();
    for (const bool letTouchesThrough : {false, true}) {
        const Ref<UILoadingScreen> screen =
            New<UILoadingScreen>(m_state, false, !letTouchesThrough, letTouchesThrough);
        Step();
        EXPECT_EQ(m_player.CanTouch("one"), letTouchesThrough);
        screen->Destroy();
    }
}

TEST_F(Popups, CallTheirStatesActions) {
    for (const char* action : {UITextPopup::ACTION_OK, UIOldVersionMessage::ACTION_CONTINUE,
                               UIPopupFilePermission::ACTION_PROCEED})
        m_state->SetAction(action, State::Action(m_notes, &Notes::Add));
    const std::string text = "A text of several lines that tells players all that there is to know.";
    const auto press = [this](UIRootContainer* popup, const char* button) {
        // Laid out first, so that the button can be tapped, and destroyed before the next popup is
        // made.
        popup->Update();
        m_player.Tap(button);
        popup->DestroyNow();
        return m_notes->Take();
    };
    EXPECT_EQ(press(New<UITextPopup>(m_state, text, "Title", true), "OK"), UITextPopup::ACTION_OK);
    EXPECT_EQ(press(New<UIOldVersionMessage>(m_state, "Old", text, "Go on"), "Go on"),
              UIOldVersionMessage::ACTION_CONTINUE);
    EXPECT_EQ(press(New<UIPopupFilePermission>(m_state), "Proceed"), UIPopupFilePermission::ACTION_PROCEED);
}

}  // namespace
