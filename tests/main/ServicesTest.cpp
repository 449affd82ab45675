/*
 * Plays the game against a test server and checks what passes between the two and the desktop:
 * reported events, reminders, requests sent while the window is hidden, and messages from the
 * support. The tests drive the fixture's m_player and m_program, then read what the server has
 * written to events.jsonl or keeps in the account. An account is prepared before the first wait
 * for a state. The tests that compare the whole event list or count requests first wait for
 * answers, since both change while requests are under way.
 */
#include "data/Gacha.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "engine/Time.h"
#include "engine/WebRequest.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "main/PreparedPlayer.h"
#include "main/ShopScreens.h"
#include "net/Metrics.h"
#include "net/PushNotificationManager.h"
#include "net/SupportManager.h"
#include "net/services/BusNotifications.h"
#include "net/services/TestDesktop.h"

namespace Brindlemark {
namespace {

/// What reaches the game from outside, and what it tells there.
class Services : public ShopScreens {
  protected:
    /// The server's list: names, and what each tells beside player, device and moment. Ids that are new each
    /// time stand as "*".
    static std::string Events() {
        // Fields with these names stay out of the text, so the expected list holds what is
        // particular to an event. A field that is neither named here nor expected makes the
        // comparison fail.
        constexpr std::string_view kOfAll[] = {"language",
                                               "ab_analytics_id",
                                               "abTest",
                                               "first_account",
                                               "autoplay",
                                               "season_pass",
                                               "current_rank",
                                               "platform",
                                               "app_id",
                                               "environment",
                                               "device_id",
                                               "event_id",
                                               "app_version",
                                               "device_model",
                                               "device_category",
                                               "device_resolution",
                                               "client_timestamp_local",
                                               "client_timestamp_utc",
                                               "user_id",
                                               "country",
                                               "season_number",
                                               "MMR"};
        std::string events;
        std::ifstream file(Backend::ServerFolder() + "/events.jsonl");
        for (std::string line; std::getline(file, line);) {
            const Document event = ReadJson(line).value();
            const Document::Fields& values = event["values"].AsFields();
            // user_id is among the names left out of the text, so a wrong player would go
            // unnoticed without this check.
            EXPECT_EQ(event["values"]["user_id"].AsText(), Self().playerId);
            if (event["eventName"].AsText().starts_with("LAUNCH_")) continue;  // once while the program runs
            events += event["eventName"].AsText();
            for (const auto& [name, value] : values) {
                // An id is told by its length alone: a fixed value of 36 characters would turn
                // into "*" as well.
                const bool isId = value.AsText().size() == 36;
                // A quest_id of forceOfNature adds " quest_id=forceOfNature" behind the event's
                // name, while platform adds nothing.
                if (std::ranges::count(kOfAll, name) == 0)
                    events += " " + name + "=" + (isId ? "*" : value.AsText());
            }
            events += "\n";
        }
        return events;
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Services, kWide);

// The whole text is compared, so the order of the steps counts as much as their events. After the
// purchase the list goes straight on to the pause: opening chests and settings must report
// nothing.
TEST_P(Services, TellWhatPlayersDo) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    LookAtResult(battle);
    OpenShop();
    m_player.Tap("resources");
    Find("goldSmall");
    m_player.Tap("goldSmall");
    m_player.Tap("ACTION_CONFIRM_PURCHASE");
    m_player.Wait(2);
    OpenChests();
    m_player.Tap("ACTION_SETTINGS");
    m_player.WaitFor("Settings");
    LeaveForAWhile();
    // The list is read from the server's file, and the last events may still be on their way
    // there.
    WaitForAnswers();
    EXPECT_EQ(Events(),
              "fh_session_start fh_session_id=* fh_request_succeeded=False\n"
              "fh_user_group_assigned fh_user_group=0\n"
              "quest_complete quest_id=forceOfNature\n"
              "shop_entered\n"
              "shop_offer_tab_opened offer_id_1=season_pass offer_id_2=starterPack "
              "offer_id_3=campaignBundle offer_id_4=ironBundle\n"
              "ui_interaction ui_action=click ui_location=shop_screen ui_name=resources ui_type=button\n"
              "popup_offer_shown popup_offer_type=shop_offer popup_offer_id=goldSmall\n"
              "popup_purchase popup_offer_type=shop_offer popup_offer_id=goldSmall\n"
              "fh_game_pause\n"
              "fh_game_resume\n");
}

// The file is read right after OnQuit, without a wait, so the event has to be with the server by
// the time OnQuit returns.
TEST_P(Services, HearOfTheEnd) {
    m_player.WaitForState<MenuState>();
    Metrics::SendQuitEvent();
    HttpS::Update();  // the frame ends, and with it the game
    m_program.OnQuit();
    std::ifstream file(Backend::ServerFolder() + "/events.jsonl");
    const std::string events(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(events.find("fh_game_quit"), std::string::npos);
}

// Keeps the channel of each message it receives, with a semicolon behind it, so that order and
// repeats show: one message gives "wagon;", the same one twice "wagon;wagon;".
struct Witness : Object {
    void OnMessage(const Any& data) {
        m_seen += data.As<Corbeline::MessageReceivedData>()->data.At("channel") + ";";
    }
    std::string m_seen;
};

TEST_P(Services, RemindPlayersBehindOtherWindows) {
    // Whoever looks at the game sees the gold pile there.
    PrepareAccount([](Backend::Account& account) { account.player->lastGoldPileClaim = 0; });
    TestDesktop desktop;
    Corbeline::BusNotifications notifications(desktop.Socket());
    // Locals go in reverse order: the replacement ends before the notifications it points to, and
    // those end before the desktop whose socket they were given.
    const ScopedValue<Engine::Notifications*> replaced(Engine::Sdk::notifications, &notifications);
    m_player.WaitForState<MenuState>();
    const Ref<Witness> witness = New<Witness>();
    // The subscription is tied to the entity of the state that is current now, so it has to follow
    // the wait for MenuState.
    EventS::SubscribeToEvent(
        TheGame().GetCurrentState()->m_stateEntity, Corbeline::PushNotificationManager::EVENT_SOURCE,
        Corbeline::PushNotificationManager::MESSAGE_RECEIVED, {witness, &Witness::OnMessage});
    // Lets 0.1 seconds of play pass before it reads the server's account, so repeated calls move
    // the game on instead of asking the same moment again.
    const auto wasTold = [&](const char* channel) {
        m_player.Wait(0.1);
        return Backend::ReadAccount()->reminded.Find(channel) != nullptr;
    };
    // The reminder about the gold pile is used up while the window is in front. The chest's is
    // then the one notice to be counted below.
    EXPECT_TRUE(WaitUntil([&] { return wasTold("resource"); }));
    m_player.Wait(1);

    m_program.OnPauseChanged(true);
    EndServer();
    Backend::KeptAccount()->player->gachaSlots[0]->state = "timerRunning";
    // Runs one round behind other windows: time, hidden game, end of frame, notifications,
    // desktop. A message can thus go from the game's side to the desktop within a round. The calls
    // after the click want the round and ignore the answer.
    const auto isShown = [&] {
        Engine::Time::Advance(0.25f);
        m_program.OnHidden();
        EndFrame();
        notifications.Update();
        desktop.Update();
        return !desktop.m_notices.empty();
    };
    ASSERT_TRUE(WaitUntil(isShown, 20));
    // This has to stop the test on failure, because the next lines take the first notice.
    ASSERT_EQ(desktop.m_notices.size(), 1u);
    EXPECT_EQ(desktop.m_notices[0].title, "A chest is ready");

    desktop.Click(desktop.m_notices[0].id);
    isShown();
    isShown();
    // The click has been passed on by now, but the game is still paused and must not have handed
    // the message to its listeners.
    EXPECT_EQ(witness->m_seen, "");
    m_program.OnPauseChanged(false);
    Step(2);
    // The message is held back while the login after the return is running, and comes once when
    // that is over.
    EXPECT_TRUE(TheGame().m_reloginStateMachine->GetCurrentState());
    EXPECT_EQ(witness->m_seen, "") << "the game still comes up to date";
    m_player.WaitUntil([&] { return !witness->m_seen.empty(); }, "the message");
    EXPECT_EQ(witness->m_seen, "wagon;");
}

/// What asks the server by itself waits until they come back, and then goes out at once.
TEST_P(Services, AskForLittleWhileTheirWindowIsHiddenForDays) {
    m_player.WaitForState<MenuState>();
    // The requests of the start must be over before the count begins, or they would add to the two
    // expected below.
    m_player.Wait(2);
    WaitForAnswers();
    m_program.OnPauseChanged(true);
    Engine::Time::Advance(0);
    // Three days in steps of a minute make 4320 rounds. A request repeated every minute would
    // bring thousands, so a count of two shows that such timers rest.
    for (int minute = 0; minute < 3 * 24 * 60; ++minute) {
        Main::m_EPOCHSeconds += 60;
        TheGame().UpdateHidden();
        EndFrame();
    }
    EXPECT_EQ(HttpS::RequestCount(), 2) << "the pause itself, and a new token for messages";
    m_program.OnPauseChanged(false);
    m_player.WaitUntil([] { return !TheGame().m_reloginStateMachine->GetCurrentState(); }, "the login");
    WaitForAnswers();
}

// Stands outside the test because the address opener below captures nothing.
std::string g_page;

TEST_P(Services, TellThatTheSupportHasWritten) {
    PrepareAccount([](Backend::Account& account) { account.readSupportMessages = 0; });
    m_player.WaitForState<MenuState>();
    constexpr const char* kBadge = "Support badge";
    EXPECT_FALSE(m_player.Sees(kBadge));
    m_player.WaitUntil([&] { return m_player.Sees(kBadge); }, "a message");
    m_player.TakePicture("lobby_support_badge");
    m_player.Tap("ACTION_SETTINGS");
    const UIComponent* button = m_player.WaitFor("Support");
    // The lobby has a badge of the same name. Sharing a camera with the Support button shows that
    // the one found belongs to the settings.
    EXPECT_EQ(m_player.WaitFor(kBadge)->m_camera, button->m_camera) << "there, too";
    TakePicture("settings_support_badge");
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        g_page = address;
        return true;
    });
    m_player.Tap("Support");
    m_player.WaitUntil([] { return !g_page.empty(); }, "the support's page");
    // The badge goes before the page is fetched below, so opening the address is enough to clear
    // it.
    m_player.WaitUntilGone(kBadge);
    Engine::Platform::SetAddressOpener(nullptr);
    const Ref<Engine::WebRequest> page = New<Engine::WebRequest>(g_page);
    page->Send();
    WaitUntil([&] { return page->IsDone(); });
    EXPECT_NE(page->Text().find("Welcome, commander!"), std::string::npos) << page->Text();
    EXPECT_NE(page->Text().find("Does anything cost real money?"), std::string::npos);
    // Later answers from the server must not bring the badge back.
    m_player.Wait(31);
    EXPECT_FALSE(m_player.Sees(kBadge));
}

}  // namespace
}  // namespace Brindlemark
