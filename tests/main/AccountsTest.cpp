#include "app/Settings.h"
#include "content/I18n.h"
#include "main/MainRoad.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/player/PlayerInventoryData.h"
#include "meta/settings/SettingsState.h"
#include "meta/widgets/Badges.h"

namespace Brindlemark {
namespace {

class Accounts : public MainRoad {
  protected:
    void OpenSettings() {
        m_player.WaitForState<MenuBattleState>();
        m_player.Wait(2);
        m_player.Tap("ACTION_SETTINGS");
        m_player.WaitForState<SettingsState>();
        m_player.Wait(1);
    }
    void ChooseAccount(const std::string& name) {
        m_player.Tap("Change account");
        m_player.Tap(name);
        m_player.Tap("Confirm");
    }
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
    OpenSettings();
    const std::string first = Self().playerId, name = Self().name;
    Lobby()->m_inventory->SellFragments("WolfGroup", 2);
    const int coins = Lobby()->m_inventory->m_coins->GetCurrentValue();
    EXPECT_NE(coins, 600);
    m_player.Tap("Change account");
    m_player.WaitFor("New Profile");
    TakePicture("settings_accounts");
    m_player.Tap(name);
    m_player.Tap("Confirm");
    m_player.WaitFor("Music");  // that was nobody else

    ChooseAccount("New Profile");
    WaitForPlayer([&](const std::string& id) { return id != first; });
    const std::string second = Self().playerId, secondName = Self().name;
    EXPECT_EQ(Self().resources->coins, 600);
    EXPECT_EQ(CountUnseenNews(Self()), 3);

    OpenSettings();
    ChooseAccount(name);
    WaitForPlayer([&](const std::string& id) { return id == first; });
    EXPECT_EQ(Self().resources->coins, coins) << "also what was sold last";
    EXPECT_EQ(Stored()->playerId, first);

    OpenSettings();
    ChooseAccount(secondName);
    WaitForPlayer([&](const std::string& id) { return id == second; });
}

}  // namespace
}  // namespace Brindlemark
