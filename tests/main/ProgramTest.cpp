/*
 * Steps the whole program frame by frame and checks how it starts, what it asks the server for,
 * how it gets over failures, and what a pause or the back key does. Most tests first step to the
 * lobby, then change shared state directly, such as the server's address, a state machine or the
 * clock, and step on to see what follows. Replaced SDK parts and time limits are held by scoped
 * values, which put the former ones back at the end of their block.
 */
#include <gtest/gtest.h>

#include "base/Guard.h"
#include "base/Text.h"
#include "common/Splash.h"
#include "data/Config.h"
#include "data/FileVersions.h"
#include "data/GameConfig.h"
#include "data/Player.h"
#include "engine/Files.h"
#include "engine/Sdk.h"
#include "engine/WebRequest.h"
#include "framework/Entity.h"
#include "framework/EventS.h"
#include "framework/HttpS.h"
#include "main/BrindlemarkMain.h"
#include "main/Game.h"
#include "main/TroubledServer.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/startup/SyncMetagameState.h"
#include "net/FailureManager.h"
#include "net/IAPManager.h"
#include "net/LoginState.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

class Programs : public PlayedGame {
  protected:
    Programs() { m_screenWidth = 400, m_screenHeight = 300; }

    /// Answers after how many frames the condition held, or -1.
    int StepUntil(const std::function<bool()>& condition) {
        constexpr double kLongestSeconds = 60;  // the server needs its time, however fast the frames are
        int frames = 0;
        // When the condition fails, the comma expression steps one frame, counts it and yields
        // false, so WaitUntil asks again. A condition that holds at once gives 0, which is why
        // success is tested with >= 0.
        const auto holds = [&] { return condition() || (Step(), ++frames, false); };
        return WaitUntil(holds, kLongestSeconds) ? frames : -1;
    }

    static Game* TheGame() { return static_cast<Game*>(Main::m_currentGame.Get()); }
    // Null while there is no game or no lobby in it, so conditions can ask from the first frame
    // on.
    static LobbyBaseState* Lobby() {
        return TheGame() ? TheGame()->GetActiveStateOfType<LobbyBaseState>() : nullptr;
    }
};

struct Breadcrumbs : Engine::CustomerSupport {
    void AddBreadcrumb(const std::string& text) override { m_all += text + "\n"; }
    std::string m_all;
};

TEST_F(Programs, GoFromTheLogosToTheLobby) {
    Breadcrumbs breadcrumbs;
    // Declared after breadcrumbs and so destroyed before it: the SDK never keeps a pointer to an
    // object that is gone.
    const ScopedValue<Engine::CustomerSupport*> replaced(Engine::Sdk::support, &breadcrumbs);
    const int logos = StepUntil([] { return TheGame() != nullptr; });
    // 2.7 seconds at 60 frames each are 162 frames, so 152 to 172 will pass.
    EXPECT_NEAR(logos, 2.7 * 60, 10);
    EXPECT_TRUE(SplashCamera::Instance) << "the maker's logo stays until the game shows something";

    // One frame only shows the scene, the next starts the game; its own frames come after that.
    Step();
    EXPECT_FALSE(TheGame()->GetCurrentState());
    EXPECT_EQ(Main::m_gameTicks, 0);
    Step();
    EXPECT_EQ(Main::m_gameTicks, 1);

    EXPECT_GT(StepUntil([] { return Lobby() != nullptr; }), 30);
    EXPECT_FALSE(SplashCamera::Instance);
    EXPECT_LT(StepUntil([] { return !Engine::Scene::Find("Quillane"); }), 30) << "the logo has faded";
    // The order shows the nesting, too: PreloaderState comes and goes while
    // CheckClientVersionState still stands, and LoginState and StartUpState are left only after
    // the sync.
    EXPECT_EQ(breadcrumbs.m_all,
              "Enter: LoginState\nEnter: StartUpState\nEnter: CheckClientVersionState\n"
              "Enter: PreloaderState\nExit: PreloaderState\n"
              "Exit: CheckClientVersionState\nEnter: AuthenticatePlayerState\nExit: AuthenticatePlayerState\n"
              "Enter: SyncMetagameState\nExit: SyncMetagameState\n"
              "Exit: LoginState\nExit: StartUpState\nEnter: BaseState\n"
              "Enter: MenuState\nEnter: MenuBattleState\n");
}

TEST_F(Programs, FetchFilesAndDefinitionsOnlyOnce) {
    // Looks at the live requests once a frame and notes the last part of each path at its first
    // sight, without the query: "/v1/meta?ts=1" would become "meta". It ends when the lobby stands
    // and has asked for its shop.
    const auto callsOfStart = [&] {
        std::vector<std::string> calls;
        StepUntil([&] {
            if (!TheGame() || !TheGame()->GetCurrentState()) return false;
            for (const HttpC* request : HttpS::LiveComponents()) {
                const std::string path = Split(Split(request->url, '?')[0], '/').back();
                if (std::ranges::find(calls, path) == calls.end()) calls.push_back(path);
            }
            return Lobby() && std::ranges::count(calls, "shop") > 0;
        });
        return calls;
    };
    using Calls = std::vector<std::string>;
    EXPECT_EQ(callsOfStart(), (Calls{"check", "zh-TW.i18n", "ru-RU.i18n", "ko-KR.i18n", "en-US.i18n", "login",
                                     "sendEvent", "getEvents", "meta", "pushToken", "shop"}));
    const std::string player = TheGame()->m_playerData->playerId;
    EXPECT_FALSE(Brindlemark::GameConfig::m_rankConfigs.empty());

    // Starts the program a second time within the test. What the first run stored is still there,
    // so the four language files and meta drop out, and eleven calls become six. The player and
    // the rank definitions must be there all the same.
    TearDown();
    SetUp();
    EXPECT_EQ(callsOfStart(), (Calls{"check", "login", "sendEvent", "getEvents", "pushToken", "shop"}));
    EXPECT_EQ(TheGame()->m_playerData->playerId, player);
    EXPECT_FALSE(Brindlemark::GameConfig::m_rankConfigs.empty());
}

TEST_F(Programs, ComeThroughAllTroublesOfTheServer) {
    using Kind = Corbeline::FailurePopup::Kind;
    // Entries that leave out the last two fields expect a connection failure, and their empty path
    // puts the trouble on all requests.
    const struct {
        const char* name;
        TestAnswer answer;
        Kind popup = Kind::ConnectionFailure;
        const char* onlyPath = "";
    } troubles[] = {
        {"stopped", {.status = 0}},
        {"in maintenance", {.status = 503}, Kind::ServerMaintenance},
        {"answers garbage", {.body = "garbage"}},
        {"closes in the middle", {.body = "halfhalf", .breaks = true}},
        {"signs wrongly", {.body = "changed", .headers = {{"play_status", "OK"}, {"play_hash", "0"}}}},
        {"very slow", {.delay = 60}, Kind::ConnectionFailure, "/v2/auth/login"},
    };
    StepUntil([] { return Lobby() != nullptr; });
    const std::string player = TheGame()->m_playerData->playerId;
    const std::string realServer = Corbeline::Config::m_config->SERVER_BASE;
    // A reference to the handler's own field, so it follows each popup that comes or goes during
    // the loops.
    const Ref<Corbeline::FailurePopup>& popup = Corbeline::FailureManager::m_handler->m_message;
    for (const auto& trouble : troubles) {
        SCOPED_TRACE(trouble.name);
        // Four seconds are short enough to give up on an answer that takes 60; the other troubles
        // keep 20.
        const ScopedValue<double> patience(HttpS::m_localTimeOut, trouble.answer.delay > 0 ? 4 : 20);
        TroubledServer server(realServer, trouble.answer, trouble.onlyPath);
        Corbeline::Config::m_config->SERVER_BASE = server.Address();
        // Forgets what the first start has fetched, so that the next login needs the definitions
        // and the language file from the server again and meets the trouble there, too.
        SyncMetagameState::m_meta = nullptr;
        Engine::Files::Delete(Corbeline::DataFilePath("localConfigurations"));
        Corbeline::FileVersions::AddFileVersion("en-US.i18n", "0", "", false);

        // Held by a reference, so the old lobby stays alive and a new one can't be taken for it
        // when the two are compared.
        const Ref<State> oldLobby = Lobby();
        TheGame()->Login(true);
        const auto isInLobby = [&] { return Lobby() && Lobby() != oldLobby; };
        std::set<std::string> mended;
        // Each round ends at the new lobby or at a popup other than the loading one. If neither
        // comes in time, StepUntil answers -1 and the loop ends, and the check after it fails.
        while (StepUntil([&] { return isInLobby() || (popup && popup->m_kind != Kind::Loading); }) >= 0 &&
               !isInLobby()) {
            EXPECT_EQ(popup->m_kind, trouble.popup);
            // Mending comes before the button, whose retry would otherwise meet the same trouble.
            // Only the last answer is kept, and it has to name all the paths expected below.
            mended = server.Mend();
            popup->PressButton();
        }
        EXPECT_TRUE(isInLobby());
        EXPECT_EQ(mended, *trouble.onlyPath ? std::set<std::string>{trouble.onlyPath}
                                            : (std::set<std::string>{
                                                  "/v3/auth/check", "/files/en-US.i18n", "/v2/auth/login",
                                                  "/v1/gameEvent/getEvents", "/v1/meta",
                                                  "/v1/player/pushToken", "/v1/clientAnalytics/sendEvent"}));
        EXPECT_EQ(TheGame()->m_playerData->playerId, player);
        // What the lobby has asked for by now has this trouble, too, and would bring it into the next round.
        HttpS::ClearAllRequests();
        Corbeline::FailureManager::m_handler->DestroyMessage();
    }
}

// Writes down what it is told in order, with a space after each, so that one comparison finds a
// missing, doubled or misplaced call.
struct Witness : Object {
    void OnEvent(EventC* event, const Any&) { m_seen += event->m_event + " "; }
    void OnBack(const std::string&) { m_seen += "back "; }
    std::string m_seen;
};

TEST_F(Programs, ComeUpToDateOnceAfterAPause) {
    StepUntil([] { return Lobby() != nullptr; });
    const Ref<State> lobby = Lobby();
    const Ref<Witness> witness = New<Witness>();
    for (const char* event :
         {Corbeline::LoginState::EVENT_START_RELOGIN, Corbeline::LoginState::EVENT_RELOGIN_FINISHED})
        EventS::SubscribeToEvent(lobby->m_stateEntity, Corbeline::LoginState::EVENT_SOURCE, event,
                                 {witness, &Witness::OnEvent});
    m_program.OnPauseChanged(true);
    m_program.OnPauseChanged(false);
    StepUntil([&] { return witness->m_seen.find("FINISHED") != std::string::npos; });
    // Another second of frames gives an unwanted second re-login the time to show up in m_seen.
    Step(60);
    EXPECT_EQ(witness->m_seen, "EVENT_START_RELOGIN EVENT_RELOGIN_FINISHED ");
    EXPECT_EQ(Lobby(), lobby) << "the screen stays while the game comes up to date beside it";
    // The re-login after a pause runs in a state machine of its own, which is empty again when it
    // is done. Login(true) below replaces the lobby instead.
    EXPECT_FALSE(TheGame()->m_reloginStateMachine->GetCurrentState());

    TheGame()->Login(true);
    EXPECT_GE(StepUntil([&] { return Lobby() && Lobby() != lobby; }), 0) << "a restart ends in a new lobby";
}

struct Events : Engine::Analytics {
    void LogEvent(const std::string& name, const Engine::SdkParameters&) override { m_all += name + " "; }
    std::string m_all;
};

TEST_F(Programs, DecideWhatAReturnMeans) {
    StepUntil([] { return Lobby() != nullptr; });
    Corbeline::FailureHandler& failures = *Corbeline::FailureManager::m_handler;
    // 179 and 181 seconds lie on either side of the limit: only the longer absence starts a new
    // session. The other cases stay away for 181 as well, so it is their own state that holds the
    // session back; a running re-login even drops the resume event.
    const struct {
        const char* name;
        std::function<void()> before, after;
        double secondsAway;
        const char* events;
    } cases[] = {
        {"short", {}, {}, 179, "fh_game_pause fh_game_resume "},
        {"long", {}, {}, 181, "fh_game_pause fh_game_resume fh_session_start "},
        {"re-login runs", [] { TheGame()->m_reloginStateMachine->ChangeState(New<State>()); },
         [] { TheGame()->m_reloginStateMachine->Destroy(); }, 181, "fh_game_pause "},
        {"failure popup", [&] { failures.ShowMessage({}); }, [&] { failures.DestroyMessage(); }, 181,
         "fh_game_pause fh_game_resume "},
        {"purchase", [] { Corbeline::IAPManager::m_inProgress = true; },
         [] { Corbeline::IAPManager::m_inProgress = false; }, 181, "fh_game_pause fh_game_resume "},
        {"advertisement",
         [] { Lobby()->m_subStateMachine->ChangeStateImmediately(New<AdSequenceState>(Lobby())); },
         [] { Lobby()->m_subStateMachine->ClearState(); }, 181, "fh_game_pause fh_game_resume "},
    };
    for (const auto& expected : cases) {
        Step();
        if (expected.before) expected.before();
        // ChangeState leaves the switch to an update, so this makes the state from before()
        // current ahead of the pause.
        TheGame()->m_reloginStateMachine->Update();
        Events events;
        const ScopedValue<Engine::Analytics*> replaced(Engine::Sdk::analytics, &events);
        TheGame()->OnApplicationPause(true);
        // Moves the game's clock forward, so nobody has to wait three minutes.
        Main::m_EPOCHSeconds += expected.secondsAway;
        TheGame()->OnApplicationPause(false);
        // Waits for as many characters as are expected. The step after it lets an event too many
        // appear, which the exact comparison would then find.
        StepUntil([&] { return events.m_all.size() >= std::string_view(expected.events).size(); });
        Step();
        EXPECT_EQ(events.m_all, expected.events) << expected.name;
        // All cases share one lobby, so each has to undo what it set up.
        if (expected.after) expected.after();
    }
}

TEST_F(Programs, GiveTheBackKeyToTheInnermostScreen) {
    StepUntil([] { return Lobby() != nullptr; });
    const Ref<Witness> witness = New<Witness>();
    State* inner = New<State>();
    inner->SetAction("Back", State::Action(witness, &Witness::OnBack));
    // The new state goes into the lobby's own state machine. The game then names it as the current
    // state instead of the lobby, and the back key has to reach its action.
    Lobby()->m_subStateMachine->ChangeState(inner);
    Step();
    EXPECT_EQ(TheGame()->GetCurrentState(), inner);
    Engine::Input::KeyDown(Engine::Key::Escape);
    Step(3);
    // One key press over three frames must call the action just once.
    EXPECT_EQ(witness->m_seen, "back ");
}

}  // namespace
}  // namespace Brindlemark
