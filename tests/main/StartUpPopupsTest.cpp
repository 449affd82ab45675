/*
 * Plays a lobby and opens over it the popups that belong to the start of the game, takes their
 * pictures and checks what a tap, an event or a wait does to them. Popups made by hand report to a
 * counter in the fixture, while the messages are put into the player's data and the lobby has to
 * show them itself. NewTerms begins earlier, at the login, with an account whose terms are out of
 * date, and later runs the same question inside the lobby.
 */
#include "meta/startup/StartUpPopups.h"

#include "data/Match.h"
#include "engine/Sdk.h"
#include "framework/EventS.h"
#include "main/MainRoad.h"
#include "main/PreparedPlayer.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/startup/LoadingScreens.h"
#include "net/LoginState.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

// Counts the answers that reach it. It is an Object so that a Ref can own it and delegates can be
// bound to it.
struct Answers : Object {
    void Yes() { ++m_count; }
    int m_count = 0;
};

class StartUpPopups : public PlayedScreens {
  protected:
    void TearDown() override {
        // Let go before the base class tears down, so the fixture holds no object of its own while
        // the rest is taken apart.
        m_answers = nullptr;
        PlayedScreens::TearDown();
    }
    Ref<Answers> m_answers = New<Answers>();
};

INSTANTIATE_TEST_SUITE_P(Screens, StartUpPopups, kWideAndTablet);

TEST_P(StartUpPopups, AskAndWaitForTheAnswer) {
    State* lobby = m_player.WaitForState<LobbyBaseState>();
    const Delegate<void()> yes(m_answers, &Answers::Yes);
    // The backup popup is given no delegate. It answers through this action of its state, which
    // leads to the same counter, so the loop below can treat all popups alike.
    lobby->SetAction(AndroidLocalBackupPopup::ACTION_CONTINUE,
                     State::Action(m_answers, [this](const std::string&) { m_answers->Yes(); }));
    const Ref<Data::LeftBattleDataObject> battle = New<Data::LeftBattleDataObject>();
    battle->opponent = "Odda the <b>Miller</b>";
    battle->ratingLoss = 18;
    const struct {
        const char *name, *button;
        std::function<UIComponent*()> open;
    } popups[] = {
        {"old_version", "Update", [&] { return New<UIPopupOldClientVersion>(lobby, yes); }},
        {"download", "OK", [&] { return New<ContentDownloadConfirmation>(lobby, yes); }},
        {"terms", "Continue", [&] { return New<UITermsAndConditionsPopupStateLess>(lobby, yes); }},
        {"operations", "OK", [&] { return New<UIPopupOpsMessage>(lobby, "News", "All is well.", yes); }},
        {"left_battle", "OK", [&] { return New<UILeftBattlePopup>(lobby, *battle, yes); }},
        {"backup", "Continue", [&] { return New<AndroidLocalBackupPopup>(lobby); }},
    };
    int answers = 0;
    // Each popup is made only when its turn comes, because the table holds functions and not
    // popups.
    for (const auto& [name, button, open] : popups) {
        SCOPED_TRACE(name);
        const Ref<UIComponent> popup = open();
        TakePicture(std::string("popup_") + name);
        // Compares with the old value and then raises it: the first popup expects 0 before its tap
        // and 1 after it, the second 1 and 2. A popup that answers without being tapped, or twice,
        // fails.
        EXPECT_EQ(m_answers->m_count, answers++);
        m_player.Tap(button);
        EXPECT_EQ(m_answers->m_count, answers);
        // Several popups share a label such as OK, so the old one has to go before the next tap
        // looks for its button.
        popup->Destroy();
    }
}

TEST_P(StartUpPopups, BringWhatThoseWhoRunTheGameHaveToSay) {
    auto* lobby = m_player.WaitForState<LobbyBaseState>();
    for (const char* title : {"The bridge is closed", "The bridge is open"}) {
        auto* message = New<Corbeline::MessageData>();
        message->title = title;
        message->message = "The smith says so.";
        lobby->m_playerData->messages.push_back(message);
    }
    // Goes through the list in its order: the second title is waited for only after the first
    // message was closed with OK.
    for (const Ref<Corbeline::MessageData>& message : lobby->m_playerData->messages) {
        m_player.WaitFor(message->title.Value());
        m_player.Tap("OK");
        EXPECT_TRUE(message->hasRead);
    }
    // Gives the lobby time to show the last message again, which it must not do.
    m_player.Wait(2);
    EXPECT_FALSE(m_player.Sees("The bridge is open"));
}

TEST_P(StartUpPopups, SlideOutWhenTheStartIsOver) {
    State* lobby = m_player.WaitForState<LobbyBaseState>();
    // A Handle does not keep the banner alive and turns false once it is gone, which is what the
    // last check relies on.
    const Handle<AndroidPermissionsReminderPopup> banner = New<AndroidPermissionsReminderPopup>(lobby);
    TakePicture("popup_reminder");
    EXPECT_TRUE(m_player.CanTouch("Settings"));
    // Nobody taps the banner away; this event alone has to remove it within half a second.
    EventS::SendEvent(Corbeline::StartUpState::EVENT_SOURCE_START_UP_STATE,
                      Corbeline::StartUpState::EVENT_START_UP_FINISHED);
    m_player.Wait(0.5);
    EXPECT_FALSE(banner);
}

TEST_P(StartUpPopups, ShowThatTheGameIsWaiting) {
    State* lobby = m_player.WaitForState<LobbyBaseState>();
    // Counted before the popup opens. Destroy lets it fade, so its layer may stay for a moment and
    // the count is compared a second later.
    const size_t screens = UIManager::m_uiLayers.size();
    const Ref<BackgroundLoadingPopup> corner = New<BackgroundLoadingPopup>(lobby);
    TakePicture("loading_corner");
    corner->Destroy();
    m_player.Wait(1);
    EXPECT_EQ(UIManager::m_uiLayers.size(), screens) << "it has faded";
    const Handle<LoadingPopup> all = New<LoadingPopup>(lobby);
    TakePicture("loading_all");
    all->Destroy();
    m_player.Wait(1);
    EXPECT_FALSE(all);
}

/// Terms have changed since the player last played.
class NewTerms : public MainRoad {
  protected:
    void SetUp() override {
        // The account is changed before the base class sets up, so that the login already finds
        // the old terms.
        PrepareAccount([](Backend::Account& account) { account.acceptedTerms = 0; });
        MainRoad::SetUp();
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, NewTerms, kWide);

TEST_P(NewTerms, AreAcceptedOnce) {
    m_player.WaitForState<Corbeline::LoginState>();
    m_player.Tap("Continue");
    BmState* lobby = m_player.WaitForState<MenuState>();
    WaitForAnswers();
    EXPECT_EQ(Backend::ReadAccount()->acceptedTerms, 1);
    StartAnew();
    // Nothing was tapped since the new start, so the acceptance has to come from what was kept.
    EXPECT_TRUE(Self().dataGatheringAccepted);

    // The same within the game.
    lobby = m_player.WaitForState<MenuBattleState>();
    bool isOver = false;
    // The delegate writes to a local variable, so the test has to stay here until it was called.
    // Afterwards the state must have left the sub-state machine by itself.
    lobby->m_subStateMachine->ChangeStateImmediately(
        New<TermsAndConditionsState>(*lobby, Delegate<void()>(lobby, [&] { isOver = true; })));
    m_player.Tap("Continue");
    m_player.WaitUntil([&] { return isOver; }, "the server's answer");
    EXPECT_FALSE(lobby->m_subStateMachine->GetCurrentState());
}

}  // namespace
}  // namespace Brindlemark
