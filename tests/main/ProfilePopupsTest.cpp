/*
 * Opens the list of accounts over a running lobby, checks its order, and taps through choosing and
 * deleting. Open gives the popup a delegate bound to m_chosen, so a confirmed choice arrives there
 * as an id, and an id that is still empty means nothing was chosen. The lobby has to stand first,
 * because the popup is built on the current state.
 */
#include "meta/settings/ProfilePopups.h"

#include "common/Settings.h"
#include "data/Player.h"
#include "meta/lobby/LobbyBaseState.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

struct Chosen : Object {
    void Choose(Corbeline::BackupProfileData* account) { m_id = account->playerId; }
    std::string m_id;
};

/// The list of accounts over the lobby.
class ProfilePopups : public PlayedScreens {
  protected:
    using Profile = Corbeline::BackupProfileData;

    void TearDown() override {
        // Dropped before the base class tears down, since gtest destroys the fixture's own members
        // only after TearDown has run.
        m_chosen = nullptr;
        PlayedScreens::TearDown();
    }
    // A day of 0 leaves lastLogin unset and an empty id leaves the name empty, which together make
    // the entry of the new player. Each day adds 86,400,000 milliseconds, so the higher day is the
    // later login.
    static Profile* Account(const std::string& id, int day, bool isLoading = false) {
        auto* account = New<Data::BackupProfileData>();
        account->playerId = id;
        account->name = id.empty() ? "" : "Player " + id.substr(0, 16);
        if (day > 0)
            account->lastLogin = DateTime::FromUnixMilliseconds(1'700'000'000'000 + day * 86'400'000LL);
        account->rank = 7;
        account->resources = New<Corbeline::PlayerResources>();
        account->resources->coins = 12'500;
        account->resources->gems = 340;
        account->isLoading = isLoading;
        return account;
    }
    UISelectBackupPopup* Open(const ProfileChoice& options = {}) {
        m_player.WaitForState<LobbyBaseState>();
        m_player.WaitFor("SCROLL CANVAS");
        State* screen = Main::m_currentGame->GetCurrentState();  // which hears of the back key
        const std::vector<Ref<Profile>> accounts{Account("", 0), Account(Settings::playerId, 1),
                                                 Account("old", 2), Account("late", 3, true)};
        return New<UISelectBackupPopup>(screen, accounts, Delegate<void(Profile*)>(m_chosen, &Chosen::Choose),
                                        options);
    }

    Ref<Chosen> m_chosen = New<Chosen>();
};

INSTANTIATE_TEST_SUITE_P(Screens, ProfilePopups, kWideAndTablet);

TEST_P(ProfilePopups, ListTheNewPlayerAndThenTheLatest) {
    m_player.WaitForState<LobbyBaseState>();
    WaitForAnswers();
    // With the queue stopped, the account that is still loading keeps waiting for its details
    // during this test.
    HttpS::StopQueue();
    const Handle<UISelectBackupPopup> popup = Open();
    std::string order;
    for (const UICBackupButton* button : popup->m_buttons)
        order += button->m_backup->playerId + " ";
    // The leading space belongs to the new player, whose id is empty. The rest follow by falling
    // day: 3, 2, 1.
    EXPECT_EQ(order, " late old " + Settings::playerId.Get() + " ");
    TakePicture("profiles");

    m_player.Tap("Player late");
    EXPECT_FALSE(m_player.Sees("Use this profile?")) << "its details are yet to come";
    m_player.Tap("Player old");
    m_player.Tap("Confirm");
    EXPECT_EQ(m_chosen->m_id, "old");
}

TEST_P(ProfilePopups, AskTwiceBeforeAnAccountIsDeleted) {
    const Handle<UISelectBackupPopup> popup = Open();
    m_player.Tap("New profile");
    m_player.WaitFor("Use this profile?");
    EXPECT_FALSE(m_player.Sees("Delete")) << "there is nothing to delete";
    m_player.Press(Engine::Key::Escape);
    EXPECT_FALSE(m_player.Sees("Use this profile?"));

    m_player.Tap("Player old");
    m_player.WaitFor("Delete");
    TakePicture("profiles_confirmation");
    m_player.Tap("Delete");
    // Cancel takes back only the deletion, so Delete can be tapped again from the same popup.
    m_player.Tap("Cancel");
    m_player.Tap("Delete");
    m_player.WaitFor("Cancel");
    TakePicture("profiles_deletion");
    m_player.Tap("Delete");
    m_player.WaitUntilGone("Use this profile?");
    EXPECT_FALSE(m_player.Sees("Player old"));
    EXPECT_EQ(popup->m_buttons.size(), 2u) << "the server doesn't know the one that was late";
    EXPECT_EQ(m_chosen->m_id, "");
}

}  // namespace
}  // namespace Brindlemark
