/*
 * Plays a small menu as a person would, by the words on the screen. A tapped tab sends its index
 * as an event; the fixture listens for the main menu's event, which brings the container to fill,
 * and Open builds the content of that tab there. The wall's button calls the state's action BUILD,
 * which raises the bar that Open made last.
 */
#include "framework/EventS.h"
#include "support/Player.h"
#include "ui/UITest.h"
#include "ui/widgets/Navigation.h"
#include "ui/widgets/UICProgressBar.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

using namespace Corbeline;
using enum RelativeTo;

namespace {

/// A menu with a bar of tabs, as the lobby has it: a camp to be named, and a wall to be built.
class Menu : public UITest {
  protected:
    using Bar = UINavigationTabsMainRight;

    Menu() {
        m_screenWidth = 800;
        m_screenHeight = 450;
    }
    void SetUp() override {
        UITest::SetUp();
        m_state = New<State>();
        // Raises the wall by 4, one step each 0.05 seconds, so 3 / 12 becomes 7 / 12 after about
        // 0.2 seconds.
        m_state->SetAction("BUILD", State::Action(m_state, [this](const std::string&) {
                               m_wall->IncreaseCurrentValueWithTween(4, 0.05f);
                           }));
        // Subscribed before the bar exists. No line here opens the first tab, so the bar's own
        // first event has to find a listener.
        EventS::SubscribeToEvent(
            m_state->m_stateEntity, Bar::EVENT_SOURCE_MAIN_MENU, Bar::EVENT_MAIN_MENU_CHANGE_TAB,
            {m_state, [this](EventC*, const Any& data) { Open(*data.As<ChangeTabEventData>()); }});
        auto* root = New<UIContainer>(nullptr);
        root->m_state = m_state;
        auto* bar = New<Bar>(root, UIConfig::WoodMaterial(), 0, 0.7f);
        for (const char* name : {"Camp", "Wall"}) {
            // The number of tabs so far is the index of the next one: 0 for the camp and 1 for the
            // wall, as Open expects.
            const int index = static_cast<int>(bar->m_tabs->m_childs.size());
            bar->AddTab({bar,
                         [index] {
                             EventS::SendEvent(Bar::EVENT_SOURCE, Bar::EVENT_CHANGE_TAB,
                                               New<ChangeTabEventData>(index));
                         }},
                        name, name);
        }
        root->Update();
    }
    void TearDown() override {
        m_state->Exit();
        m_state = nullptr;
        UITest::TearDown();
    }

    void Open(const ChangeTabEventData& tab) {
        // The old content goes first. A wall that is opened again is a new bar that starts at 3.
        tab.container->DestroyChildren();
        if (tab.mainTab == 0) {
            New<UIBlockStringInput>(tab.container, Keyboard::TextCallback(), "Name your camp", "Name");
        } else {
            m_wall = Add<UICProgressBar>(tab.container,
                                         {.width = 0.6 * ParentWidth, .height = 0.1 * ParentHeight}, 3, 12);
            m_wall->SetCountText(UIConfig::GetBodyFontData());
            auto* button = Add<Brindlemark::UIHoldToConfirmButton>(
                tab.container, {.height = 0.2 * ParentHeight, .align = {.y = 0.1f}}, "BUILD");
            auto* build = New<UICButton>(button);
            build->SetText("Build", UIConfig::GetBodyFontData());
            button->ProvideChildButton(build);
        }
        tab.container->Update();
    }

    Ref<State> m_state;
    Handle<UICProgressBar> m_wall;
    Player m_player{[this] { Step(); }};
};

TEST_F(Menu, CanBePlayed) {
    m_player.Tap("Name your camp");
    m_player.Type("Oakham");
    EXPECT_FALSE(m_player.CanTouch("Wall")) << "it is hidden while somebody types";
    m_player.Press(Engine::Key::Enter);
    m_player.WaitFor("Oakham");

    m_player.Tap("Wall");
    m_player.WaitFor("3 / 12");
    EXPECT_FALSE(m_player.Sees("Oakham"));
    m_player.Tap("Build");
    // A mere tap must change nothing, even a second later; only the hold of 0.8 seconds builds.
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("3 / 12")) << "it has to be held";
    m_player.Hold("Build", 0.8);
    m_player.WaitFor("7 / 12");
    m_player.Tap("Camp");
    m_player.WaitFor("Name your camp");
}

}  // namespace
