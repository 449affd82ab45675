/*
 * Plays through changing accounts on one device and linking them to Facebook, on the running game.
 * The tests tap what is on the screen, wait for the game to catch up, and compare the player in
 * the lobby, the stored player and the static settings. Accounts holds the shared steps, and the
 * classes below it add a crowded list, other languages, the link, and a network whose answers the
 * test gives by hand. Much of what is checked is static state that lives longer than a player's
 * session and must not pass from one player to the next.
 */
#include "base/Guard.h"
#include "common/FtueManager.h"
#include "common/GameManager.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/Gacha.h"
#include "data/Shop.h"
#include "engine/Sdk.h"
#include "framework/HttpS.h"
#include "main/MainRoad.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/battle/ModeBattles.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/news/ReviewState.h"
#include "meta/player/ArmySlots.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SettingsState.h"
#include "meta/shop/MenuShopState.h"
#include "meta/shop/ShopTabs.h"
#include "meta/widgets/Badges.h"
#include "net/FacebookManager.h"
#include "net/PersistentData.h"
#include "support/Damage.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

// The steps go together in this order: OpenSettings from the menu, ChooseAccount in the settings,
// WaitForPlayer until the change is done.
class Accounts : public MainRoad {
  protected:
    /// No name that the game makes up is as short, so that new players are never called the same.
    void SetUp() override {
        // The player is named before MainRoad::SetUp runs. Tests pick accounts by tapping their
        // names, so two equal ones couldn't be told apart.
        PreparePlayer([](Data::PlayerData& player) { player.name = "Ada"; });
        MainRoad::SetUp();
    }
    // Waits for the menu first, so it can follow directly on a change of player or language. The
    // pauses let the screens settle before the next tap.
    void OpenSettings() {
        m_player.WaitForState<MenuBattleState>();
        m_player.Wait(2);
        m_player.Tap("ACTION_SETTINGS");
        m_player.WaitForState<SettingsState>();
        m_player.Wait(1);
    }
    // Needs the open settings and returns right after the last tap, while the change may still be
    // going on.
    void ChooseAccount(const std::string& name) {
        m_player.Tap("Change account");
        m_player.Tap(name);
        m_player.Tap("Confirm");
    }
    // A matching id isn't enough: during the change the lobby can be missing or still hold the
    // data of the player before. So it must exist, which is checked before it is used, and share
    // its player data with the game.
    void WaitForPlayer(const std::function<bool(const std::string& id)>& isThem) {
        m_player.WaitUntil(
            [&] {
                return isThem(Self().playerId) && Lobby() && Lobby()->m_playerData == TheGame().m_playerData;
            },
            "the other player");
        m_player.WaitForState<MenuBattleState>();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, Accounts, kAllScreens);

TEST_P(Accounts, TakeTurnsOnOneDevice) {
    constexpr auto kLastTab = ShopTab::resources;
    m_player.WaitForState<MenuBattleState>();
    m_player.Wait(2);
    Lobby()->GoTo({.kind = LobbyPlace::Shop, .shopTab = kLastTab});
    m_player.WaitForState<MenuShopState>();
    // The shop remembers the tab last visited, which gives the first player something that the
    // second must not find.
    EXPECT_EQ(ShopTabs::FirstTab(), static_cast<int>(kLastTab));
    Lobby()->GoTo({});
    OpenSettings();
    // Copies, because Self() is somebody else after the change.
    const std::string first = Self().playerId, name = Self().name;
    Lobby()->m_inventory->SellFragments("WolfGroup", 2);
    const int coins = Lobby()->m_inventory->m_coins->GetCurrentValue();
    // A new player starts with 600 coins, so the first one needs another sum for the comparisons
    // below to mean anything.
    EXPECT_NE(coins, 600);
    m_player.Tap("Change account");
    m_player.WaitFor("New profile");
    TakePicture("settings_accounts");
    // Choosing the player who is already there must lead back to the settings without a change.
    m_player.Tap(name);
    m_player.Tap("Confirm");
    m_player.WaitFor("Music");  // that was nobody else

    // Kept for the end: looking at another army slot must not alter the army that is stored.
    const std::string army = Stored()->activeArmy;
    Lobby()->m_inventory->m_armySlots->ChangeArmySlotIndex(1);  // looks at another one
    // These three are static and belong to the first player. They are set by hand right before the
    // change, which has to clear them.
    GameManager::autoElixirId = "autoHealthBoostElixir";
    RequestReviewState::s_isDue = true;
    GameManager::m_ftueManager->m_gift = New<Data::ClaimedPlayerGachaData>();
    ChooseAccount("New profile");
    WaitForPlayer([&](const std::string& id) { return id != first; });
    EXPECT_EQ(*GameManager::autoElixirId, "") << "the first player's elixir";
    EXPECT_FALSE(RequestReviewState::s_isDue) << "the first player was to be asked";
    EXPECT_FALSE(*GameManager::m_ftueManager->m_gift) << "the first player's gift";
    EXPECT_EQ(ShopTabs::FirstTab(), 0);
    const std::string second = Self().playerId, secondName = Self().name;
    EXPECT_EQ(Self().resources->coins, 600);
    EXPECT_EQ(CountUnseenNews(Self()), 3);

    OpenSettings();
    ChooseAccount(name);
    WaitForPlayer([&](const std::string& id) { return id == first; });
    EXPECT_EQ(Self().resources->coins, coins) << "also what was sold last";
    EXPECT_EQ(Stored()->playerId, first);
    // The look at slot 1 happened before the change, so this would differ if leaving had stored
    // it.
    EXPECT_EQ(Stored()->activeArmy, army) << "which others meet";

    OpenSettings();
    ChooseAccount(secondName);
    WaitForPlayer([&](const std::string& id) { return id == second; });
}

class CrowdedDevice : public Accounts {};
INSTANTIATE_TEST_SUITE_P(Screens, CrowdedDevice, kAllScreens);

TEST_P(CrowdedDevice, HasRoomForLongNames) {
    m_player.WaitForState<MenuBattleState>();
    // Both names are 16 characters long: one of a broad letter, one of Korean syllables.
    const std::string wide(16, 'W'), hangul = "강철호랑강철호랑강철호랑강철호랑";
    // Nine more players fill the list. One name has the form of a size tag, which would show as
    // huge text if it were obeyed.
    for (const std::string& name :
         {std::string("Bea"), std::string("Cleo"), std::string("Dan"), std::string("Eve"),
          std::string("Finn"), std::string("Жанна д'Арк"), std::string("<size=500%>X"), hangul, wide}) {
        const SecondPlayer other(name);
        auto* backup = New<Corbeline::BackupData>();
        backup->playerId = other.Id();
        backup->name = name;
        backup->lastLogin = DateTime::UtcNow();
        // The backup puts the player on the device's list without playing as them first.
        Corbeline::PersistentData::SaveBackup(*backup);
    }
    // 0 during the round with the wide name, 1 during the Korean one; it picks the ending of the
    // picture names.
    int picture = 0;
    const auto take = [&](const std::string& place) {
        TakePicture("popup_long_name_" + place + (picture == 0 ? "" : "_hangul"));
        // Pictures alone don't fail a test, so the places of the texts are checked as well.
        m_player.ExpectTextsInPlace();
    };
    for (const std::string& name : {wide, hangul}) {
        OpenSettings();
        m_player.Tap("Change account");
        m_player.WaitFor("New profile");
        m_player.Wait(1);
        take("accounts");
        m_player.Tap(name);
        m_player.WaitFor("Confirm");
        m_player.Wait(0.5);
        take("choice");
        m_player.Tap("Confirm");
        // The id isn't at hand here, but the name is enough, as no two of these players share it.
        WaitForPlayer([&](const std::string&) { return Self().name == name; });
        m_player.Wait(2);
        TakePicture("long_name_lobby" + std::string(picture ? "_hangul" : ""));
        OpenSettings();
        take("settings");
        m_player.Press(Engine::Key::Escape);
        m_player.WaitForState<MenuBattleState>();
        // A match shows the name in battle too. It is won at once and left by the way home, so
        // that the next round finds the menu again.
        Lobby()->m_modeBattles->StartFriendlyMatch("The Hollow Crown");
        const auto* battle = m_player.WaitForState<FriendlyMatchBattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        m_player.Wait(0.5);
        TakePicture("long_name_battle" + std::string(picture ? "_hangul" : ""));
        DefeatOpponent();
        WaitFor(battle, BattleSubState::RESULTS);
        m_player.Wait(1);
        m_player.Tap("Way home");
        ++picture;
    }
}

class AccountsInAllLanguages : public Accounts {};
INSTANTIATE_TEST_SUITE_P(Screens, AccountsInAllLanguages, kWide);

TEST_P(AccountsInAllLanguages, CanBeRead) {
    // The button for languages shows the current one, so this has to follow each change.
    std::string spoken = "English";
    for (const std::string language : {"Русский", "한국어", "繁體中文"}) {
        OpenSettings();
        m_player.Tap(spoken);
        m_player.Tap(language);
        // Choosing a language starts the game anew, which closes the settings; without this wait
        // the next step could still meet the old screen.
        m_player.WaitUntil([] { return !TheGame().GetActiveStateOfType<SettingsState>(); }, "a new start");
        spoken = language;
        OpenSettings();
        TakePicture("popup_settings_" + Settings::language.Get());
        // Actions and translated texts are tapped from here on, because English labels are no
        // longer on the screen.
        m_player.Tap(SettingsState::ACTION_ACCOUNT_CHANGE);
        m_player.WaitFor(I18n::Translate("New Profile"));
        m_player.Wait(1);
        TakePicture("popup_accounts_" + Settings::language.Get());
        m_player.Tap(Self().name);
        m_player.WaitFor(I18n::Translate("Delete"));
        m_player.Wait(0.5);
        TakePicture("popup_account_" + Settings::language.Get());
        // This is the current player, so confirming returns to the settings.
        m_player.Tap(I18n::Translate("Confirm"));
        m_player.Tap(SettingsState::ACTION_CHANGE_PLAYER_NAME);
        m_player.WaitFor("ChangeNamePopup");
        m_player.Wait(0.5);
        TakePicture("popup_name_" + Settings::language.Get());
        // The first Escape closes the popup, the second the settings. Waiting between them keeps
        // both from hitting the popup.
        m_player.Press(Engine::Key::Escape);
        m_player.WaitUntilGone("ChangeNamePopup");
        m_player.Press(Engine::Key::Escape);
    }
}

class OutsideAccount : public Accounts {
  protected:
    // Needs the open settings and a player without a link, since the same button ends a link that
    // exists.
    void Connect() {
        m_player.Tap(SettingsState::ACTION_FACEBOOK);
        m_player.WaitFor("Connected");
        m_player.WaitUntilGone("One moment");
    }
    // Asks the stored player, not the screen, so it shows what was really saved.
    static std::string LinkOf() { return Stored()->socialIds->facebookId; }
    /// In the list of players.
    int64_t CountConnected() { return std::ranges::count(m_player.Texts(), "Connected to Facebook"); }
};
INSTANTIATE_TEST_SUITE_P(Screens, OutsideAccount, kAllScreens);

TEST_P(OutsideAccount, GoesToWhomThePlayerChooses) {
    OpenSettings();
    const std::string first = Self().playerId, name = Self().name;
    Connect();
    TakePicture("settings_connected");
    const std::string person = LinkOf();
    EXPECT_FALSE(person.empty());
    EXPECT_EQ(Settings::facebookName, "Robin A");
    EXPECT_EQ(Corbeline::FacebookManager::m_friends.size(), 2u);
    // A second tap ends the link. The screen may show this before it is stored, so the stored link
    // is waited for separately.
    m_player.Tap(SettingsState::ACTION_FACEBOOK);
    m_player.WaitFor("Not connected");
    m_player.WaitUntil([] { return LinkOf().empty(); }, "the end of the link");
    Connect();

    // Another player on the device has the same person there.
    ChooseAccount("New profile");
    WaitForPlayer([&](const std::string& id) { return id != first; });
    const std::string second = Self().playerId, secondName = Self().name;
    OpenSettings();
    EXPECT_TRUE(m_player.Sees("Not connected"));
    // The person already belongs to the first player, so instead of connecting, the game asks
    // which of the two accounts to go on with.
    m_player.Tap(SettingsState::ACTION_FACEBOOK);
    m_player.WaitFor(name);
    EXPECT_TRUE(m_player.Sees("Current account"));
    EXPECT_EQ(CountConnected(), 1);
    TakePicture("settings_two_players");
    m_player.Press(Engine::Key::Escape);  // neither
    m_player.WaitFor("Not connected");
    EXPECT_EQ(LinkOf(), "");

    // Choosing the first player changes to them and leaves the link where it was.
    m_player.Tap(SettingsState::ACTION_FACEBOOK);
    m_player.Tap(name);
    m_player.Tap("Confirm");
    WaitForPlayer([&](const std::string& id) { return id == first; });
    EXPECT_EQ(LinkOf(), person);

    OpenSettings();
    ChooseAccount(secondName);
    WaitForPlayer([&](const std::string& id) { return id == second; });
    OpenSettings();
    m_player.Tap("Change account");
    m_player.WaitFor("Connected to Facebook");
    m_player.Press(Engine::Key::Escape);
    // Now the second player is chosen: they stay in the game and the link moves over to them.
    m_player.Tap(SettingsState::ACTION_FACEBOOK);
    m_player.Tap(secondName);
    m_player.Tap("Confirm");
    m_player.WaitFor("Connected");
    EXPECT_EQ(LinkOf(), person);
    EXPECT_EQ(Self().playerId, second);
    m_player.Tap("Change account");
    m_player.WaitFor(name);
    m_player.Wait(1);
    EXPECT_EQ(CountConnected(), 1) << "the first player isn't any more";
    TakePicture("settings_accounts_connected");
}

/// A network that answers when and what the test wants.
struct SlowNetwork final : Engine::SocialNetwork {
    bool IsSupported() override { return true; }
    bool IsInitialized() override { return true; }
    // Keeps the callback instead of answering, and a later call replaces it. As IsLoggedIn says
    // no, the game has to come through here.
    void LogIn(const std::vector<std::string>&, const Delegate<void(bool)>& done) override { m_done = done; }
    bool IsLoggedIn() override { return false; }
    void Get(const std::string&, const Delegate<void(const std::string*)>& done) override { m_read = done; }
    Delegate<void(bool)> m_done;
    Delegate<void(const std::string*)> m_read;
};

class TroubledAccount : public OutsideAccount {};
INSTANTIATE_TEST_SUITE_P(Screens, TroubledAccount, kWide);

TEST_P(TroubledAccount, LetsTheGameGoOn) {
    OpenSettings();
    SlowNetwork network;
    // Declared after the network, so it is destroyed first and puts the old one back while this
    // one still exists.
    const ScopedValue<Engine::SocialNetwork*> replaced(Engine::Sdk::social, &network);
    const auto begin = [&] {
        m_player.Tap(SettingsState::ACTION_FACEBOOK);
        m_player.WaitFor("One moment");
    };
    begin();
    TakePicture("popup_settings_processing");
    network.m_done(false);
    m_player.WaitUntilGone("One moment");
    // Empty, not JSON, a list instead of an object, an id that is a number, and an empty id with
    // odd permissions. After each, the waiting must end.
    for (const char* answer : {"", "no JSON", "[]", R"({"id": 5})", R"({"id": "", "permissions": 3})"}) {
        begin();
        // Has to come before m_read is used: a successful login makes the game call Get, which
        // sets it.
        network.m_done(true);
        const std::string json = answer;
        network.m_read(&json);
        m_player.WaitUntilGone("One moment");
    }
    // The player doesn't wait, and somebody else's id is no login.
    const std::string forged = R"({"id": "100200300400501", "first_name": "Robin", "last_name": ""})";
    begin();
    m_player.Press(Engine::Key::Escape);
    m_player.WaitUntilGone("One moment");
    // The answer to a login that the player has already left.
    network.m_done(true);
    begin();
    network.m_done(true);
    network.m_read(&forged);
    m_player.Tap("OK");
    m_player.WaitUntilGone("One moment");
    begin();
    // Leaves the settings while the login is still open, so the answer below finds its screen
    // gone.
    m_player.WaitForState<SettingsState>()->CallAction(SettingsState::ACTION_EXIT);
    m_player.Wait(0.5);
    network.m_done(true);
    m_player.Wait(0.5);
    // After all these attempts nothing may be linked or remembered.
    EXPECT_EQ(LinkOf(), "");
    EXPECT_EQ(Settings::facebookId, "");
    EXPECT_EQ(Settings::facebookName, "");
    network.m_done = {};
    network.m_read = {};
}

TEST_P(TroubledAccount, BearsDamagedAnswers) {
    m_player.WaitForState<MenuBattleState>();
    SlowNetwork network;
    const ScopedValue<Engine::SocialNetwork*> replaced(Engine::Sdk::social, &network);
    const std::string person = R"({"id": "7", "first_name": "Robin", "last_name": "Ж", "permissions":
        {"data": [{"permission": "user_friends", "status": "granted"}]}})",
                      friends = R"({"data": [{"id": "8", "name": "Ada", "installed": true}, {"id": "9"}]})";
    // The same id as in the sound answer, so that the person read is the one already known.
    Settings::facebookId = "7";
    Random random(7);
    const auto answer = [&](const std::string& sound) {
        const Bytes bytes = Damaged(AsBytes(sound), random);
        const std::string damaged(AsText(bytes));
        // A copy, because answering can lead to another Get, which replaces m_read while the call
        // is still running.
        const auto read = network.m_read;
        read(&damaged);
    };
    // Login and answers are driven without the screen. The person's answer comes first and the
    // friends' second, and cancelling and clearing the requests keeps a round from reaching into
    // the next.
    for (int i = 0; i < 2000; ++i) {
        Corbeline::FacebookManager::Login({}, {});
        network.m_done(true);
        answer(person);
        answer(friends);
        Corbeline::FacebookManager::Cancel();
        HttpS::ClearAllRequests();
    }
    EXPECT_EQ(Settings::facebookId, "7");
    EXPECT_EQ(Settings::facebookName, "");
    EXPECT_EQ(LinkOf(), "");
    // The setting is static, so it is put back for the tests that follow.
    Settings::facebookId = "";
    network.m_done = {};
    network.m_read = {};
}

}  // namespace
}  // namespace Brindlemark
