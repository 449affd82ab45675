/*
 * Goes through the menu between battles and checks what its tabs, popups, tooltips and resource
 * bar show. The Menu fixture waits for MenuState and keeps it in m_menu, through which the tests
 * reach widgets and change the player's data directly; m_player then taps and reads the screen as
 * a player would. Changes to the data become visible only after a step or a wait, so checks follow
 * one of these. Two fixtures derive from Menu for tests that need a phone's screen or just one
 * wide screen.
 */
#include "battle/field/BrindlemarkLevel.h"
#include "battle/units/BrindlemarkUnitSystem.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitGroup.h"
#include "common/GameManager.h"
#include "content/I18n.h"
#include "content/LanguageManager.h"
#include "data/Player.h"
#include "data/Rations.h"
#include "engine/Camera.h"
#include "framework/CameraS.h"
#include "framework/Entity.h"
#include "framework/ServerTime.h"
#include "main/CutTexts.h"
#include "meta/army/ArmyEditState.h"
#include "meta/battle/BattleState.h"
#include "meta/lobby/BaseState.h"
#include "meta/lobby/EdgeButtons.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SettingsState.h"
#include "meta/widgets/TemporaryResourceBar.h"
#include "meta/widgets/UIMenuComponents.h"
#include "support/PlayedGame.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/widgets/Popups.h"

namespace Brindlemark {
namespace {

using Tab = MenuState::SubMenuState;

/// The menu between battles.
class Menu : public PlayedScreens {
  protected:
    void SetUp() override {
        PlayedScreens::SetUp();
        m_menu = m_player.WaitForState<MenuState>();
        m_player.Wait(1);
    }
    // The reference is let go before the base class tears the game down, or the fixture would keep
    // the menu alive beyond it.
    void TearDown() override {
        m_menu = nullptr;
        PlayedScreens::TearDown();
    }
    // The tab's value serves as index, so the buttons have to lie in the bar in the order of
    // SubMenuState.
    UIComponent* TabButton(int tab) const {
        return m_menu->m_menu->m_tabbedContainer->m_tabs->m_childs[static_cast<size_t>(tab)];
    }
    static int UnitCount() { return BrindlemarkUnitSystem::Get().m_singleUnits.Count(); }
    /// In the order in which the style sheet has them.
    std::string Resources() const {
        std::string names;
        // Puts a space after each name, the last one included, so expected lists have to end with
        // a space: "coins gems eternite ".
        for (const auto& [name, look] : BMUIConfig::ResourceUIDatas())
            if (m_menu->m_menu->m_menuUIComponents->m_resourceBar->HasResource(name)) names += name + " ";
        return names;
    }

    Ref<MenuState> m_menu;
};

INSTANTIATE_TEST_SUITE_P(Screens, Menu, kWideAndTablet);

TEST_P(Menu, ShowsWhatEachTabNeeds) {
    const struct {
        int tab;
        const char *name, *resources;
        bool hasArmy;
    } tabs[] = {
        {Tab::EVENT, "events", "coins gems eternite ", false},
        {Tab::RAID, "raids", "coins gems eternite ", false},
        {Tab::SHOP, "shop", "coins gems eternite energyRations ", true},
        {Tab::BATTLE, "battle", "coins gems eternite ", true},
    };
    // Counted on the tab with which the menu opens. Events and raids must have no units on the
    // field, and the shop after them has to bring back this same number.
    const int units = UnitCount();
    // A limit of 100 leaves power unused, which makes the hint on the battle tab appear.
    m_menu->m_maxArmyPower->SetCurrentValue(100);
    for (const auto& [tab, name, resources, hasArmy] : tabs) {
        SCOPED_TRACE(name);
        m_player.Tap(TabButton(tab));
        m_player.Wait(2);
        EXPECT_EQ(Resources(), resources);
        EXPECT_EQ(UnitCount(), hasArmy ? units : 0);
        EXPECT_EQ(m_player.Sees("Clan raids begin at rank 4."), tab == Tab::RAID);
        EXPECT_FALSE(m_player.Sees("No active units on the field."));
        EXPECT_EQ(m_player.Sees("Army power not fully used."), tab == Tab::BATTLE);
        TakePicture(std::string("menu_") + name);
    }
    // The army is ready for a battle, wherever the player has been.
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitForState<BattleState>();
}

TEST_P(Menu, LeadsToTheSettingsFromEachTab) {
    for (const int tab : {Tab::SAGA, Tab::EVENT, Tab::RAID, Tab::SHOP, Tab::BATTLE}) {
        m_player.Tap(TabButton(tab));
        m_player.Wait(1);
        // The button is looked up anew on each tab through the active state.
        m_player.Tap(Main::m_currentGame->GetActiveStateOfType<BaseState>()->Find(LobbyControl::Settings));
        m_player.WaitForState<SettingsState>();
        m_player.Press(Engine::Key::Escape);
        // The settings have to be gone before the next round taps a tab that they would cover.
        m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<SettingsState>(); },
                           "the end of the settings");
    }
}

TEST_P(Menu, PutsTheShopAsideWhileTheArmyIsEdited) {
    m_player.Tap(TabButton(Tab::SHOP));
    m_player.Wait(2);
    // The number of texts stands for the shop's content: it has to be the same before and after
    // the editor.
    const auto countTexts = [&] {
        const std::vector<std::string> texts = m_player.Texts();
        return std::ssize(texts) - std::ranges::count(texts, "!");  // badges may come meanwhile
    };
    const auto before = countTexts();
    const UnitGroup* group = m_menu->m_lobby->m_currentLevel->GetAllUnitGroups().front();
    // Turns the place of the first unit group in the world into a point on the screen. The touch
    // is held for 0.4, and it has to open the editor although the shop is on show.
    m_player.TapAt(Vector2(CameraS::m_mainCamera->WorldToScreen(group->m_TC->transform->Position())), 0.4);
    m_player.WaitForState<ArmyEditState>();
    TakePicture("menu_editor_over_shop");
    EXPECT_TRUE(m_menu->m_menu->m_tabbedContainer->m_contentContainer->m_hidden);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntil([] { return !Main::m_currentGame->GetActiveStateOfType<ArmyEditState>(); },
                       "the end of the editor");
    m_player.Wait(1);
    TakePicture("menu_shop_again");
    EXPECT_EQ(countTexts(), before);
}

TEST_P(Menu, ExplainsWhatThePlayerHas) {
    m_player.Tap(m_menu->m_menu->m_menuUIComponents->m_resourceBar->GetResource("gems"));
    m_player.WaitFor("Tooltip");
    TakePicture("menu_resource_tooltip");
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("Tooltip");
}

/// Screens that cover the lobby show what the player has, too.
TEST_P(Menu, LendsItsResourceBar) {
    const UICResourceBar& bar = *m_menu->m_menu->m_menuUIComponents->m_resourceBar;
    // The bar's own camera, kept to tell at the end whether the bar has come back to the menu.
    const Handle<Engine::Camera> camera = bar.m_camera;
    // Opens a black screen that fades when it is closed and lends it the menu's bar. Which screen
    // has the bar can be read from the bar's camera.
    const auto open = [this] {
        auto* view = New<Corbeline::UIRootContainer>(m_menu.Get(), false, false);
        view->SetDrawHandler(&UIDrawHandlers::BlackBackgroundDrawhandler);
        view->CoverAll();
        view->FadeWhenClosed();
        New<TemporaryResourceBar>(*m_menu, view);
        view->Update();
        return view;
    };
    auto* first = open();
    EXPECT_EQ(bar.m_camera, first->m_camera);
    TakePicture("menu_lent_resources");
    first->Destroy();
    EXPECT_EQ(bar.m_camera, first->m_camera);  // else it would be dark until the screen has faded
    // Opened while the first screen still fades. When that one is finally retired, it must not
    // take the bar away from the second.
    auto* second = open();
    // The Ref keeps the first screen's object, so that it can still be asked after it has been
    // retired.
    m_player.WaitUntil([first = Ref(first)] { return first->IsRetired(); }, "the end of the first screen");
    EXPECT_EQ(bar.m_camera, second->m_camera);
    // Ends without fading, so the bar has to be back at the menu's camera right away.
    second->DestroyNow();
    EXPECT_EQ(bar.m_camera, camera);

    // With the menu's bar gone there is nothing to lend, and the third screen has to manage
    // without it. From here on the reference bar must not be used.
    m_menu->m_menu->m_menuUIComponents->DestroyResourceBar();
    auto* third = open();
    TakePicture("menu_own_resources");
    third->DestroyNow();
}

TEST_P(Menu, ShowsTheSeasonsElixirWhileItWorks) {
    // Sets the end relative to the server's time, by which the menu tells how much is left.
    const auto setLeft = [this](double seconds) {
        m_menu->m_playerData->autoElixirExpiration =
            Corbeline::ServerTime::UtcNow() + TimeSpan::FromSeconds(seconds);
    };
    // The same name goes to the game as the elixir in effect and to the test as what to look for
    // on the screen.
    const std::string elixir = GameManager::autoElixirId = "autoHealthBoostElixir";
    EXPECT_FALSE(m_player.Sees(elixir));
    setLeft(72 * 3600);
    m_player.WaitFor(elixir);
    TakePicture("menu_elixir");
    m_player.Tap(elixir);
    m_player.WaitFor("Tooltip");
    TakePicture("menu_elixir_tooltip");
    m_player.Press(Engine::Key::Escape);
    // Two seconds are left, so the elixir has to vanish by itself, without another change to the
    // data.
    setLeft(2);
    m_player.WaitUntilGone(elixir);

    Corbeline::LanguageManager::SetLocale("ru-RU");  // has the longest times
    // 71 hours are 2 days and 23 hours. The text for them must fit in the longest language, and
    // CutText() is empty if nothing is cut off.
    setLeft(71 * 3600);
    m_player.WaitFor(elixir);
    m_player.Wait(1);
    EXPECT_EQ(CutText(), "");
}

TEST_P(Menu, AsksBeforeItIsLeft) {
    const std::string stay = I18n::Translate("button_cancel");
    m_player.Press(Engine::Key::Escape);
    TakePicture("menu_leave");
    // The question can be closed in two ways, by its cancel button and by a second press of
    // Escape, and both are tried.
    m_player.Tap(stay);
    m_player.WaitUntilGone(stay);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitFor(stay);
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone(stay);
    m_player.Tap(TabButton(Tab::RAID));  // what lies beneath takes touches again
    m_player.WaitFor("Clan raids begin at rank 4.");
}

TEST_P(Menu, SaysThatANewSeasonHasBegun) {
    // Sets the lobby's flag directly, in place of a season that really changes.
    m_menu->m_lobby->m_startsAnew = true;
    TakePicture("menu_season");
    m_player.Tap("OK");
    // m_menu still holds the old menu, which is how its end can be seen. The new one is found by
    // the wait that follows and isn't stored.
    m_player.WaitUntil([this] { return m_menu->IsRetired(); }, "the end of the old menu");
    m_player.WaitForState<MenuState>();
    m_player.WaitUntilGone("OK");
    m_player.Tap("SCROLL CANVAS");
}

/// Whose notch may lie over the right half of the tabs.
class MenuOnPhone : public Menu {};

// Runs the tests written for MenuOnPhone and not those of Menu, since a derived fixture doesn't
// inherit them.
INSTANTIATE_TEST_SUITE_P(Phone, MenuOnPhone, testing::Values(PlayedOn{1900, 900}));

TEST_P(MenuOnPhone, HasItsLocksBesideTheIcons) {
    for (const int tab : {Tab::EVENT, Tab::RAID}) {
        const UIComponent* button = TabButton(tab);
        // The lock is taken to be the button's last child. The type is asserted first, so that
        // another child in that place stops the test and isn't measured.
        const UIComponent* lock = button->m_childs.back();
        ASSERT_EQ(lock->TypeName(), Corbeline::UICSpriteFitted::kTypeName);
        // Positive when the lock lies to the right of the button's position. On a button 200 wide
        // it has to stay below 20; to the left there is no limit.
        const float toRight = lock->m_TC->transform->Position().x - button->m_TC->transform->Position().x;
        EXPECT_LT(toRight, 0.1f * button->m_actualWidth);
    }
    TakePicture("menu_locks");
}

/// What the screen's size doesn't change.
class MenuOnAnyScreen : public Menu {};

INSTANTIATE_TEST_SUITE_P(WideScreen, MenuOnAnyScreen, kWide);

TEST_P(MenuOnAnyScreen, IsTheSameAfterThePlayerWasAway) {
    // Counted before the raids clear the field, to see later that the army comes back even if the
    // player was away in between.
    const int units = UnitCount();
    m_player.Tap(TabButton(Tab::RAID));
    m_player.WaitFor("Clan raids begin at rank 4.");
    LeaveForAWhile();
    m_player.Wait(1);
    EXPECT_TRUE(m_player.Sees("Clan raids begin at rank 4."));
    m_player.Tap(TabButton(Tab::BATTLE));
    m_player.Wait(1);
    EXPECT_EQ(UnitCount(), units);
}

TEST_P(MenuOnAnyScreen, ShowsRationsThatComeIn) {
    const DateTime now = Corbeline::ServerTime::UtcNow();
    // Three rations dated now stay three. The same three dated a day ago, 86400 seconds, have to
    // show as 20, although the stored amount is still 3.
    for (const auto& [lastTime, amount] :
         {std::pair(now, 3), std::pair(now - TimeSpan::FromSeconds(86400), 20)}) {
        auto* rations = New<Data::SagaEnergyRations>();
        rations->amount = 3;
        rations->dt = lastTime;
        m_menu->m_playerData->resources->energyRations = rations;
        Step();
        EXPECT_EQ(m_menu->m_inventory->m_energyRations->GetUIValue(), amount);
    }
}

/// Where there is room for them.
TEST_P(MenuOnAnyScreen, TellsHowManyRationsComeIn) {
    m_player.Tap(TabButton(Tab::SHOP));
    m_player.Wait(1);
    // With 3 rations the tooltip speaks of "2 more", with 19 of "One more", and with 20 it tells
    // nothing, as no more come in.
    for (const auto& [amount, expected] : {std::pair(3, "2 more"), {19, "One more"}, {20, ""}}) {
        auto* rations = New<Data::SagaEnergyRations>();
        rations->amount = amount;
        rations->dt = Corbeline::ServerTime::UtcNow();
        m_menu->m_playerData->resources->energyRations = rations;
        Step();
        m_player.Tap(m_menu->m_menu->m_menuUIComponents->m_resourceBar->GetResource("energyRations"));
        m_player.WaitFor("Tooltip");
        // Keeps what stands before " in ", so the changing time doesn't matter: "2 more in 4h"
        // becomes "2 more". It stays empty if no text speaks of more.
        std::string told;
        for (const std::string& text : m_player.Texts())
            if (text.find(" more in ") != std::string::npos) told = text.substr(0, text.find(" in "));
        EXPECT_EQ(told, expected) << amount;
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone("Tooltip");
    }
}

/// Until they know it, and when they ask for it.
TEST_P(MenuOnAnyScreen, ShowsHowABattleBegins) {
    // Looks for the tag among the menu's direct children; a hand deeper in the tree wouldn't be
    // found.
    const auto showsHand = [this] {
        return std::ranges::any_of(m_menu->m_menu->m_childs, [](const UIComponent* child) {
            return EntityManager::EntityHasTag(child->m_entity, "Hand");
        });
    };
    // Without wins and losses the player counts as new. The way over the shop lets the battle tab
    // open afresh with these numbers.
    m_menu->m_playerData->wins = m_menu->m_playerData->losses = 0;
    m_player.Tap(TabButton(Tab::SHOP));
    m_player.Wait(1);
    EXPECT_FALSE(showsHand());
    m_player.Tap(TabButton(Tab::BATTLE));
    m_player.Wait(1);
    EXPECT_TRUE(showsHand());
    m_menu->m_playerData->wins = 1;
    m_player.Tap(TabButton(Tab::SHOP));
    m_player.Wait(1);
    m_player.Tap(TabButton(Tab::BATTLE));
    m_player.Wait(1);
    EXPECT_FALSE(showsHand());
    // The battle tab is already open, and tapping it again asks for the hand, which then shows in
    // spite of the win.
    m_player.Tap(TabButton(Tab::BATTLE));
    m_player.Wait(1);
    EXPECT_TRUE(showsHand());
}

}  // namespace
}  // namespace Brindlemark
