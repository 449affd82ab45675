#include "common/Settings.h"
#include "framework/ServerTime.h"
#include "main/MainRoad.h"
#include "meta/battle/ModeBattles.h"
#include "meta/player/EventConfigDataLoader.h"
#include "meta/raids/RaidTab.h"
#include "net/LoginState.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

/// One player, who goes on playing elsewhere. The other device has played before.
class OtherDevices : public MainRoad {
  protected:
    void SetUp() override {
        PrepareAccount([](Backend::Account& account) {
            account.player->rank = 8;
            account.player->mmr = account.player->topRewardMmr = 1200;
            constexpr int64_t kHour = 3'600'000;
            account.worldRaid = InRaid(account, 5 * kHour);
        });
        MainRoad::SetUp();
        WaitForHome();
        m_device.emplace("Bela");
        m_session = Settings::SessionOf(Self().playerId);
        PlayElsewhere();
        StartAnew();
    }
    void PlayElsewhere() {
        const Document login{
            {"playerId", Self().playerId}, {"sessionId", m_session}, {"name", "Ada"}, {"locale", "en-US"}};
        m_session = m_device->Ask("/v2/auth/login", login)["sessionId"].AsText();
    }
    bool IsTold() const { return m_player.Sees("Session error"); }
    /// The player reads it once.
    void LogInAgain(const Ref<LobbyBaseState>& before) {
        m_player.WaitFor("Session error");
        m_player.Tap("OK");
        m_player.WaitUntil([&] { return before->IsRetired(); }, "the new start");
        WaitForHome();
        m_player.Wait(2);
        EXPECT_FALSE(IsTold());
    }

    void OpenHunt() {
        GoToEvents();
        m_player.Tap("Event hunt");
        m_player.Wait(1);
    }
    void ChooseSagaArmy() {
        GoToSaga();
        m_player.Wait(1);
        Lobby()->CallAction(ModeBattles::ACTION_NEXT_SAGA_BATTLE);
        m_player.WaitFor("Start battle");
        m_player.Wait(1);
    }
    void MeetBoss() {
        Lobby()->GoTo({.kind = LobbyPlace::Battles, .mode = GameMode::GRB});
        m_player.WaitForState<RaidScreen>();
        m_player.WaitFor("I'm ready!");
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(1);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    }
    /// All waves, where there are several.
    void WinUntilTold() {
        const auto isTold = [this] {
            const auto* battle = TheGame().GetActiveStateOfType<BattleState>();
            if (IsTold()) return true;
            if (battle && battle->m_subState == BattleSubState::BATTLE) DefeatOpponent();
            LookAtRewards();
            return false;
        };
        m_player.WaitUntil(isTold, "the end of the fight");
    }

    std::optional<SecondPlayer> m_device;
    std::string m_session;  ///< the other device's
};
INSTANTIATE_TEST_SUITE_P(WideScreen, OtherDevices, kWide);

/// Wherever the player comes upon it.
TEST_P(OtherDevices, LeadToANewLogin) {
    const struct {
        const char* name;
        std::function<void()> prepare, ask;
    } cases[] = {
        {"battle", [] {}, [this] { m_player.Flick("SCROLL CANVAS", {0, -0.5f}); }},
        {"hunt", [this] { OpenHunt(); }, [this] { m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE); }},
        {"an unpaid fight", [this] { ChooseSagaArmy(); }, [this] { m_player.Tap("Start battle"); }},
        {"clans", [] {}, [this] { m_player.Tap("ACTION_ENTER_CLAN_STATE"); }},
    };
    for (const auto& [name, prepare, ask] : cases) {
        SCOPED_TRACE(name);
        const Ref<LobbyBaseState> before = Lobby();
        prepare();
        WaitForAnswers();
        PlayElsewhere();
        ask();
        m_player.WaitFor("Session error");
        const auto* battle = TheGame().GetActiveStateOfType<BattleState>();
        EXPECT_FALSE(battle && battle->m_started) << "in vain";
        LogInAgain(before);
    }
}

/// They go on over midnight and behind the settings, and their results count.
TEST_P(OtherDevices, InterruptNoFight) {
    using Account = Backend::Account;
    const struct {
        const char* name;
        std::function<void()> begin;
        BattleSubState moment;
        std::function<size_t(const Account&)> results;
    } cases[] = {
        {"ranked, about to begin", [this] { BeginBattle(); }, BattleSubState::COUNTDOWN,
         [](const Account& account) { return account.player->wins; }},
        {"ranked", [this] { BeginBattle(); }, BattleSubState::BATTLE,
         [](const Account& account) { return account.player->wins; }},
        {"hunt",
         [this] {
             OpenHunt();
             m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE);
         },
         BattleSubState::BATTLE, [](const Account& account) { return account.huntBattle.empty(); }},
        {"skirmish",
         [this] {
             GoToEvents();
             m_player.Tap("Event skirmish");
             m_player.Wait(2);
             Lobby()->CallAction(ModeBattles::ACTION_START_SKIRMISH,
                                 EventConfigDataLoader::Skirmish()->CurrentDay());
         },
         BattleSubState::BATTLE,
         [](const Account& account) { return account.skirmish->completedChallenges.size(); }},
        {"raid", [this] { MeetBoss(); }, BattleSubState::BATTLE,
         [](const Account& account) { return !account.worldRaid->isFighting; }},
        {"saga",
         [this] {
             ChooseSagaArmy();
             m_player.Tap("Start battle");
         },
         BattleSubState::BATTLE, [](const Account& account) { return account.player->saga->index; }},
    };
    for (const auto& [name, begin, moment, results] : cases) {
        SCOPED_TRACE(name);
        const Ref<LobbyBaseState> before = Lobby();
        begin();
        const auto* battle = m_player.WaitForState<BattleState>();
        m_player.WaitUntil([&] { return battle->m_subState == moment; }, "the battle");
        WaitForAnswers();
        PlayElsewhere();
        m_player.WaitUntil([&] { return battle->m_subState == BattleSubState::BATTLE; }, "the fight");
        const size_t known = results(*Backend::ReadAccount());
        constexpr int64_t kDay = 86'400'000;
        const int64_t now = Corbeline::ServerTime::Epoch();
        Corbeline::ServerTime::Sync((now / kDay + 1) * kDay + 15'000);
        m_player.Wait(3);
        Corbeline::ServerTime::Sync(now);
        LeaveForAWhile();
        EXPECT_FALSE(Corbeline::LoginState::m_loggingIn);
        EXPECT_FALSE(IsTold());
        m_player.Press(Engine::Key::Escape);
        WinUntilTold();
        LogInAgain(before);
        EXPECT_EQ(results(*Backend::ReadAccount()), known + 1);
    }
}

/// Players can open the clans over it.
TEST_P(OtherDevices, LetNobodyWaitInAFight) {
    const Ref<LobbyBaseState> before = Lobby();
    WaitFor(BeginBattle(), BattleSubState::BATTLE);
    WaitForAnswers();
    PlayElsewhere();
    m_player.Tap("ACTION_ENTER_CLAN_STATE");
    m_player.WaitFor(I18n::Translate("session_server_error_description"));
    m_player.Tap("OK");
    m_player.Wait(1);
    m_player.Press(Engine::Key::Escape);
    WinUntilTold();
    LogInAgain(before);
    EXPECT_EQ(Self().wins, 1);
}

/// The line has died in it, and the player goes on elsewhere before the game's next start.
TEST_P(OtherDevices, LoseNoVictoryThatWaits) {
    const int wins = Self().wins;
    {
        std::string& address = Corbeline::Config::m_config->SERVER_BASE;
        TroubledServer server(address, {.status = 0}, "/v7/match/ranked");
        server.Refuse();
        const ScopedValue troubled(address, server.Address());
        WaitFor(BeginBattle(), BattleSubState::BATTLE);
        m_player.Wait(1);
        DefeatOpponent();
        m_player.WaitFor("Retry");
    }
    PlayElsewhere();
    m_program.OnQuit();
    Engine::Scene::Reset();
    m_program.OnStart();
    WaitForHome();
    EXPECT_EQ(Self().wins, wins + 1);
    EXPECT_EQ(Self().losses, 0);
    EXPECT_FALSE(IsTold());
}

}  // namespace
}  // namespace Brindlemark
