/*
 * Checks which names the game reports to the analytics when a player taps through the lobby, the
 * shop and the camp. A Listener takes the place of the analytics for the length of the test and
 * collects place and name of each reported interaction. The test visits one screen after another,
 * returns to the home screen with ComeBack in between, and at the end compares everything
 * collected with the full list of expected names.
 */
#include <set>

#include "base/Guard.h"
#include "data/Shop.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "main/MainRoad.h"
#include "meta/widgets/PlayerBanner.h"
#include "meta/widgets/UIMenuComponents.h"

namespace Brindlemark {
namespace {

/// Walks through the newer lobby while the analytics listen.
class TapNames : public MainRoad {
  protected:
    // Joins place and name with a space, as in "home_screen clan". The set drops repeats, so it
    // does not matter how often something was tapped, nor in which order.
    struct Listener : Engine::Analytics {
        void SetUserProperty(const std::string&, const std::string&) override {}
        void LogEvent(const std::string& name, const Engine::SdkParameters& parameters) override {
            // Other events are ignored, so they cannot disturb the comparison at the end.
            if (name != "ui_interaction") return;
            std::map<std::string, std::string> told;
            for (const auto& [key, value] : parameters)
                told[key] = value;
            // A parameter that was not sent is read as empty text, so the name still lands in the
            // set and makes the comparison fail.
            names.insert(told["ui_location"] + " " + told["ui_name"]);
        }
        std::set<std::string> names;
    };

    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.uiState = "new";
            RiseTo(player, 7);
        });
        // Calls PlayedScreens directly, so any set-up of MainRoad's own is left out.
        PlayedScreens::SetUp();
    }
    /// Closes whatever has opened.
    void ComeBack() {
        // Home is reached when the fight button can be touched, that is, when nothing covers it.
        // Otherwise each try presses Escape once and waits a second, so several screens on top of
        // each other are closed one by one.
        const auto isHome = [this] {
            const UIComponent* fight = Lobby()->Find(LobbyControl::Fight);
            if (fight && m_player.CanTouch(fight)) return true;
            m_player.Press(Engine::Key::Escape);
            m_player.Wait(1);
            return false;
        };
        m_player.WaitUntil(isHome, "the home screen");
    }
    // Skips what cannot be touched without complaint, since not everything need be there. If a
    // needed tap is left out, its name is missing from the set at the end. The wait lets the
    // screen settle after the tap before.
    void TapWhatIsThere(std::initializer_list<const char*> things) {
        for (const char* thing : things) {
            m_player.Wait(0.7);
            if (m_player.CanTouch(thing)) m_player.Tap(thing);
        }
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, TapNames, testing::Values(PlayedOn{1600, 900, true}));

TEST_P(TapNames, TellWherePlayersGo) {
    // Claims to have opened the address without doing so, so the test does not leave the game for
    // a browser.
    Engine::Platform::SetAddressOpener([](const std::string&) { return true; });
    Listener listener;
    // Declared after the listener and therefore undone before it: the old analytics are back in
    // place when the listener is destroyed.
    const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &listener);
    GoToStart();
    ComeBack();
    // Set only once the player is at home, since it changes the data of the running game.
    Self().configWebshop = New<WebShopConfig>();
    Self().configWebshop->showWebshopButton = true;
    Self().configWebshop->webshopLink = "https://localhost/";
    for (const LobbyControl control : {LobbyControl::SeasonPath, LobbyControl::Clan, LobbyControl::Quests,
                                       LobbyControl::Rank, LobbyControl::Modes, LobbyControl::Commander}) {
        // The control is looked up anew each time, so no pointer is kept from before a visit to
        // another screen.
        m_player.Tap(Lobby()->Find(control));
        m_player.Wait(1.5);
        ComeBack();
    }
    m_player.Tap(Lobby()->Components()->m_playerBanner->m_banner.Get());
    m_player.Wait(1);
    ComeBack();
    for (const char* option : {"Settings", "Messages", "Web shop"}) {
        m_player.Tap(Lobby()->Find(LobbyControl::Options));
        m_player.Tap(option);
        m_player.Wait(1);
        if (std::string_view(option) == "Web shop") m_player.Tap(option);  // the page that explains it
        ComeBack();
    }
    m_player.Tap(Lobby()->Find(LobbyControl::Shop));
    // The tabs have to be there first, because TapWhatIsThere would pass over them.
    m_player.WaitFor("gachas");
    TapWhatIsThere({"gachas", "cosmetics", "resources", "deals", "ACTION_OPEN_WEBSHOP"});
    ComeBack();
    GoToCamp();
    m_player.Wait(2);
    TapWhatIsThere({"Pool of bonusRP", "Pool of autoRolls", "ACTION_WATCH_AD_GOLD", "Ad cart"});

    const std::set<std::string> names = {"commander_screen commander_scroll_1",  // the one that is shown

                                         "hamburger_menu news",
                                         "hamburger_menu settings",
                                         "hamburger_menu webshop",
                                         "home_screen clan",
                                         "home_screen commander",
                                         "home_screen fight",
                                         "home_screen gamemode",
                                         "home_screen hamburger_menu",
                                         "home_screen news",
                                         "home_screen quest",
                                         "home_screen player_profile",
                                         "home_screen season_path",
                                         "home_screen settings",
                                         "home_screen store",
                                         "home_screen trophy_progression",
                                         "home_screen webshop",
                                         "main_screen WebshopButton",
                                         "pvp_screen bonus_xp",
                                         "pvp_screen free_reward_ad",
                                         "pvp_screen roll_token",
                                         "shop_screen cosmetics",
                                         "shop_screen offer",
                                         "shop_screen resources",
                                         "shop_screen wagons",
                                         "shop_screen webshop"};
    // Both sets must be equal: a name that is missing fails as well as one that is new.
    EXPECT_EQ(listener.names, names);
    // The opener is shared by the whole process and would otherwise stay for the tests that
    // follow.
    Engine::Platform::SetAddressOpener(nullptr);
}

}  // namespace
}  // namespace Brindlemark
