#include "Long.h"
#include "base/Document.h"
#include "base/Guard.h"
#include "battle/field/BrindlemarkLevel.h"
#include "common/Settings.h"
#include "content/I18n.h"
#include "data/ClientConfig.h"
#include "data/Config.h"
#include "data/Match.h"
#include "framework/HttpS.h"
#include "framework/ServerTime.h"
#include "main/MainRoad.h"
#include "main/TroubledServer.h"
#include "meta/battle/ModeBattles.h"
#include "meta/events/SkirmishBattleState.h"
#include "meta/events/SkirmishMenu.h"
#include "meta/player/EventConfigDataLoader.h"
#include "net/AnalyticsS.h"
#include "net/ServerUrls.h"

extern "C" size_t __sanitizer_get_current_allocated_bytes();

namespace Brindlemark {
namespace {

constexpr char kSearch[] = "/v6/match/ranked", kResult[] = "/v7/match/ranked";

class Outages : public MainRoad {
  protected:
    void SetUp() override {
        MainRoad::SetUp();
        m_player.WaitForState<MenuState>();
        m_realServer = Corbeline::Config::m_config->SERVER_BASE;
    }

    static int64_t CountReports() {
        return std::ranges::count_if(HttpS::LiveComponents(), [](const HttpC* request) {
            return request->url.find("/sendEvent?") != std::string::npos;
        });
    }
    /// The popup stands there, and nothing piles up behind it. At midnight the game asks for the new day.
    void LetAnHourPass() {
        m_player.Wait(60);
        s_logged = 0;
        SetLogSink(+[](LogLevel, std::string_view) { ++s_logged; });
        const size_t memory = __sanitizer_get_current_allocated_bytes();
        const int64_t reports = CountReports();
        m_player.Wait(WholeOrShort(3600, 120));
        EXPECT_LT(__sanitizer_get_current_allocated_bytes(), memory + (1 << 20));
        EXPECT_LE(s_logged, 5);
        EXPECT_EQ(CountReports(), reports) << "all would go out at once";
        SetLogSink(&FailWithErrors);
    }
    void GoOn(const std::string& button) {
        m_player.Tap(button);
        m_player.WaitUntilGone(button);
        ComeHome();
        WaitForAnswers();
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    }

    std::string m_realServer;

  private:
    static inline std::atomic<int> s_logged;
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Outages, kWide);

TEST_P(Outages, ChangeNothingBehindThePopups) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    const Headers sessionError = {{"play_status", "ERROR"}, {"play_error", "SESSION_ERROR"}};
    const struct {
        const char* name;
        TestAnswer answer;
        const char *path, *button;
    } outages[] = {
        {"maintenance in the search", {.status = 503}, kSearch, "Retry"},
        {"broken off at the result", {.status = 0}, kResult, "Retry"},
        {"another session", {.headers = sessionError}, kSearch, "OK"},
    };
    for (const auto& [name, answer, path, button] : outages) {
        SCOPED_TRACE(name);
        TroubledServer server(m_realServer, answer, path);
        const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
        m_player.WaitForState<MenuState>();
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        m_player.WaitFor(button);
        LetAnHourPass();
        server.MendAll();
        GoOn(button);
    }
}

/// Who closes the game before has surrendered.
TEST_P(Outages, ShowTheirPopupAfterTheFight) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    TroubledServer server(m_realServer, {.status = 0}, "");
    server.Refuse();
    const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    AnalyticsS::Initialize(server.Address(), 1);  // reports each second
    m_player.WaitUntil([&] { return server.Count("/v1/clientAnalytics/sendEvent") > 8; }, "two lost reports");
    EXPECT_FALSE(m_player.Sees("Retry"));

    // Without any answer one is always under way, and the result waits for it.
    TroubledServer silent(m_realServer, {.delay = 1000}, "");
    silent.Refuse();
    AnalyticsS::Initialize(silent.Address(), 1);
    const ScopedValue patience(HttpS::m_localTimeOut, 1.0);
    m_player.WaitUntil([&] { return silent.HadTrouble(); }, "a report");
    DefeatOpponent();
    m_player.WaitFor("Retry");
    EXPECT_TRUE(m_player.Sees(I18n::Translate("battle_result_is_kept")));
    TakePicture("popup_result_is_kept");
    silent.MendAll();
    server.MendAll();
    GoOn("Retry");
}

/// It waits for what the fight itself has told before.
TEST_P(Outages, TellOfTheResultThatWaits) {
    for (const char* path : {"/v1/match/ranked/begin", "/v1/quest"}) {
        SCOPED_TRACE(path);
        TroubledServer silent(m_realServer, {.delay = 1000}, path);
        const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, silent.Address());
        const ScopedValue patience(HttpS::m_localTimeOut, 1.0);
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        DefeatOpponent();
        m_player.WaitFor(I18n::Translate("battle_result_is_kept"));
        silent.MendAll();
        GoOn("Retry");
    }
}

/// The host has ended the server before midnight.
TEST_P(Outages, CoverNoFightWhenANewDayBegins) {
    auto server = std::make_unique<TroubledServer>(m_realServer, TestAnswer(), "none");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server->Address());
    const int port = server->Port();
    TheGame().Login(true);  // learns where the real-time connection is
    m_player.Wait(1);
    m_player.WaitForState<MenuState>();
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    server.reset();
    m_player.Wait(0.5);
    constexpr int64_t kDay = 86'400'000;
    const int64_t now = Corbeline::ServerTime::Epoch(), midnight = (now / kDay + 1) * kDay;
    for (const int seconds : {15, 90}) {
        Corbeline::ServerTime::Sync(midnight + seconds * 1000);
        m_player.Wait(3);
    }
    EXPECT_EQ(battle->m_subState, BattleSubState::BATTLE);
    EXPECT_FALSE(m_player.Sees("Retry"));
    DefeatOpponent();
    m_player.WaitFor(I18n::Translate("battle_result_is_kept"));
    Corbeline::ServerTime::Sync(now);
    server = std::make_unique<TroubledServer>(m_realServer, TestAnswer(), "none", port);
    GoOn("Retry");
}

/// What fails meanwhile brings a popup that knows of no result.
TEST_P(Outages, TellOfTheResultThatComesBeneathTheirPopup) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    TroubledServer server(m_realServer, {.status = 0}, "");
    server.Refuse();
    const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    Corbeline::GET(Corbeline::EndpointURL(ServerUrls::ROLL_OFFER_DECLINE), {&TheGame(), [](HttpC*) {}});
    m_player.WaitFor("Retry");
    EXPECT_FALSE(m_player.Sees(I18n::Translate("battle_result_is_kept")));
    DefeatOpponent();
    m_player.WaitFor(I18n::Translate("battle_result_is_kept"));
    server.MendAll();
    GoOn("Retry");
}

/// The battle begins beneath the popup then.
TEST_P(Outages, EndAlsoWhenTheyBeganOnTheWayToABattle) {
    TroubledServer server(m_realServer, {.status = 0}, "");
    server.Refuse();
    const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    m_player.WaitFor("SCROLL CANVAS");
    Lobby()->m_currentLevel->armyPower = 0;  // the lobby tells so before the battle
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    AnalyticsS::Initialize(server.Address(), 60);
    AnalyticsS::SendEvent("flick");
    m_player.WaitFor("Retry");
    m_player.WaitForState<BattleState>();
    m_player.Tap("Retry");
    m_player.WaitUntilGone("Retry");
    m_player.WaitFor("Retry");
    server.MendAll();
    GoOn("Retry");
}

/// The host has ended the server for today, and the winner closes the game.
TEST_P(Outages, LeaveVictoriesToTheNextStart) {
    const struct {
        const char* name;
        bool isHeard, isOver;
        int wins;
    } cases[] = {{"never heard of it", false, false, 1},
                 {"has counted it", true, false, 1},
                 {"has ended the battle since", false, true, 0}};
    for (const auto& [name, isHeard, isOver, wins] : cases) {
        SCOPED_TRACE(name);
        const int before = Self().wins;
        {
            TroubledServer server(m_realServer, {.status = 0}, kResult);
            if (!isHeard) server.Refuse();
            const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
            const BattleState* battle = BeginBattle();
            WaitFor(battle, BattleSubState::BATTLE);
            m_player.Wait(1);
            DefeatOpponent();
            m_player.WaitFor("Retry");
        }
        m_program.OnQuit();
        Engine::Scene::Reset();
        if (isOver) Backend::KeptAccount()->match = nullptr;
        m_program.OnStart();
        m_player.WaitForState<MenuState>();  // nothing is told before
        m_realServer = Corbeline::Config::m_config->SERVER_BASE;
        EXPECT_EQ(Self().wins, before + wins);
        EXPECT_EQ(Self().losses, 0);
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
    }
}

/// Another device has played meanwhile, and left a battle. The victory that was kept here needs a new
/// session, and then another login, which no longer tells of that battle.
TEST_P(Outages, HideNoLeftBattle) {
    Settings::unsentResult = {{"server", Settings::server},
                              {"uri", "/v1/saga/completeMatch?ts=1"},
                              {"method", "GET"},
                              {"body", Bytes()}};
    m_program.OnQuit();
    Engine::Scene::Reset();
    {
        const Backend::KeptAccount account;
        account->player->sessionId = account->earlierSession = "another device's";
        account->leftBattle = New<Data::LeftBattleDataObject>();
    }
    m_program.OnStart();
    m_player.WaitFor("You left a battle");
}

class SkirmishOutages : public Outages {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.rank = 3; });
        Outages::SetUp();
    }
    /// Begins today's challenge, and answers its first battle.
    const SkirmishBattleState* BeginChallenge() {
        GoToEvents();
        m_player.Tap("Event skirmish");
        m_player.WaitForState<MenuSkirmishState>();
        m_player.Wait(2);
        Lobby()->CallAction(ModeBattles::ACTION_START_SKIRMISH,
                            EventConfigDataLoader::Skirmish()->CurrentDay());
        const auto* battle = m_player.WaitForState<SkirmishBattleState>();
        WaitFor(battle, BattleSubState::BATTLE);
        return battle;
    }
    /// Answers the next one.
    const SkirmishBattleState* WinWave(const Ref<const SkirmishBattleState>& battle) {
        DefeatOpponent();
        const auto isNext = [&] {
            LookAtRewards();
            const auto* now = TheGame().GetActiveStateOfType<SkirmishBattleState>();
            return now && now != battle;
        };
        m_player.WaitUntil(isNext, "the next wave");
        const auto* next = TheGame().GetActiveStateOfType<SkirmishBattleState>();
        WaitFor(next, BattleSubState::BATTLE);
        return next;
    }
    void GoHome() {
        const auto isThere = [this] {
            LookAtRewards();
            return Lobby() && Lobby()->Overlay();
        };
        m_player.WaitUntil(isThere, "the lobby");
        WaitForAnswers();
    }
};
INSTANTIATE_TEST_SUITE_P(WideScreen, SkirmishOutages, kWide);

/// The host ends the server in the first wave. Only the last one's result decides the day.
TEST_P(SkirmishOutages, CoverNoWave) {
    Ref<const SkirmishBattleState> battle = BeginChallenge();
    WaitForAnswers();
    TroubledServer server(m_realServer, {.status = 0}, "");
    server.Refuse();
    const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    for (int wave = 1; wave < SkirmishBattleState::WAVES; ++wave) {
        battle = WinWave(battle);
        m_player.Wait(4);
        EXPECT_FALSE(m_player.Sees("Retry")) << "in wave " << wave + 1;
    }
    EXPECT_GT(server.Count("/v1/skirmish/completeMatch"), 1);
    DefeatOpponent();
    m_player.WaitFor(I18n::Translate("battle_result_is_kept"));
    server.MendAll();
    m_player.Tap("Retry");
    GoHome();
    EXPECT_EQ(Backend::ReadAccount()->skirmish->completedChallenges.size(), 1u);
}

/// Another device has logged in meanwhile.
TEST_P(SkirmishOutages, KeepADayThatWasWonInAnEarlierSession) {
    const Ref<LobbyBaseState> before = Lobby();
    Ref<const SkirmishBattleState> battle = BeginChallenge();
    for (int wave = 1; wave < SkirmishBattleState::WAVES; ++wave)
        battle = WinWave(battle);
    TroubledServer server(m_realServer,
                          {.headers = {{"play_status", "ERROR"}, {"play_error", "SESSION_ERROR"}}},
                          "/v1/skirmish/complete");
    {
        const ScopedValue troubled(Corbeline::Config::m_config->SERVER_BASE, server.Address());
        DefeatOpponent();
        m_player.WaitFor("OK");
    }
    m_player.Tap("OK");
    m_player.WaitUntil([&] { return before->IsRetired(); }, "the new start");
    m_player.WaitForState<MenuState>();
    EXPECT_EQ(Backend::ReadAccount()->skirmish->completedChallenges.size(), 1u);
}

/// To switch on the network, for example. The fight waits behind the settings then.
TEST_P(Outages, EndAlsoForThoseWhoHaveLeftAFightForAWhile) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    TroubledServer server(m_realServer, {.status = 0}, "/v1/rolloffer/decline");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    Corbeline::GET(Corbeline::EndpointURL(ServerUrls::ROLL_OFFER_DECLINE), {&TheGame(), [](HttpC*) {}});
    m_player.WaitFor("Retry");
    LeaveForAWhile();
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitUntilGone("Retry");
    WaitForAnswers();
    EXPECT_TRUE(battle->m_paused);
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_FALSE(battle->m_paused);
}

/// The server's answer lies there while the game stands still in the background.
TEST_P(Outages, LeaveTheClockRight) {
    WaitForAnswers();
    TheGame().Login(false);
    while (!IsWaitingForServer())
        Step();
    std::this_thread::sleep_for(std::chrono::seconds(2));
    m_player.WaitUntil([] { return !TheGame().m_reloginStateMachine->GetCurrentState(); }, "the login");
    EXPECT_NEAR(static_cast<double>(Corbeline::ServerTime::DeviceOffset()) / 1000, 0, 0.5);
    WaitForAnswers();
}

/// "Contact support" itself leads out of the game.
TEST_P(Outages, LeaveBannedPlayersTheSupportInAFight) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    WaitForAnswers();
    TroubledServer server(m_realServer,
                          {.body = "PLAYER_BANNED:#4711",
                           .headers = {{"play_status", "ERROR"}, {"play_error", "PLAYER_BANNED"}}},
                          "/v1/rolloffer/decline");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    Corbeline::GET(Corbeline::EndpointURL(ServerUrls::ROLL_OFFER_DECLINE), {&TheGame(), [](HttpC*) {}});
    m_player.WaitFor("Contact support");
    LeaveForAWhile();
    EXPECT_TRUE(battle->m_paused);
    EXPECT_TRUE(m_player.CanTouch("Contact support"));
}

/// The store was opened, and the game came back without its new version.
TEST_P(Outages, LeaveOutdatedGamesTheStoreInAFight) {
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::COUNTDOWN);
    const Ref<Corbeline::ClientConfigData> newer = New<Corbeline::ClientConfigData>();
    newer->minimumClientVersion = "999.0";
    TroubledServer server(
        m_realServer,
        {.body = std::string(AsText(newer->ToBSON())), .headers = {{"play_status", "OK"}, {"play_hash", ""}}},
        "/v3/auth/check");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    LeaveForAWhile();
    m_player.WaitFor("Update");
    WaitFor(battle, BattleSubState::BATTLE);
    LeaveForAWhile();
    EXPECT_TRUE(battle->m_paused);
    EXPECT_TRUE(m_player.CanTouch("Update"));
}

/// Enter and Escape were meant for the popup.
TEST_P(Outages, LeaveHalfTypedTextsAsTheyAre) {
    const std::string name = Self().name;
    m_player.Tap("ACTION_SETTINGS");
    m_player.Tap("Change name");
    m_player.Type("Edd");
    WaitForAnswers();
    TroubledServer server(m_realServer, {.status = 0}, "/v1/rolloffer/decline");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server.Address());
    Corbeline::GET(Corbeline::EndpointURL(ServerUrls::ROLL_OFFER_DECLINE), {&TheGame(), [](HttpC*) {}});
    m_player.WaitFor("Retry");
    m_player.Press(Engine::Key::Enter);
    m_player.Wait(0.5);
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(0.5);
    server.MendAll();
    m_player.Tap("Retry");
    m_player.WaitUntilGone("Retry");
    WaitForAnswers();
    EXPECT_EQ(Self().name, name);
    ASSERT_TRUE(m_player.Sees("ChangeNamePopup"));
    m_player.Type("a");
    m_player.Press(Engine::Key::Enter);
    m_player.WaitUntil([] { return Self().name.ends_with("Edda"); }, "the new name");
}

/// Nobody listens at the address, for the real-time connection neither.
TEST_P(Outages, EndWhenTheServerComesBack) {
    auto server = std::make_unique<TroubledServer>(m_realServer, TestAnswer(), "none");
    const ScopedValue address(Corbeline::Config::m_config->SERVER_BASE, server->Address());
    const int port = server->Port();
    TheGame().Login(true);  // learns where the real-time connection is
    m_player.Wait(1);
    m_player.WaitForState<MenuState>();
    WaitForAnswers();
    server.reset();
    m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    m_player.WaitFor("Retry");
    LetAnHourPass();
    server = std::make_unique<TroubledServer>(m_realServer, TestAnswer(), "none", port);
    GoOn("Retry");
}

}  // namespace
}  // namespace Brindlemark
