#include "common/Settings.h"
#include "framework/ServerTime.h"
#include "main/MainRoad.h"
#include "meta/battle/ModeBattles.h"
#include "support/SecondPlayer.h"

namespace Brindlemark {
namespace {

/// One player, who goes on playing elsewhere.
class OtherDevices : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.rank = 8;
            player.mmr = player.topRewardMmr = 1200;
        });
        MainRoad::SetUp();
        WaitForHome();
        m_player.Wait(2);
    }
    /// The second login there is one with the session of the first, which ends this game's.
    static void PlayElsewhere() {
        SecondPlayer device("Ada");
        Document login{{"playerId", Self().playerId}, {"name", "Ada"}, {"locale", "en-US"}};
        std::string session = Settings::SessionOf(Self().playerId);
        for (int i = 0; i < 2; ++i) {
            login.Set("sessionId", session);
            session = device.Ask("/v2/auth/login", login)["sessionId"].AsText();
        }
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
};
INSTANTIATE_TEST_SUITE_P(WideScreen, OtherDevices, kWide);

/// Whatever the screens make of the error.
TEST_P(OtherDevices, LeadToANewLogin) {
    const auto openHunt = [this] {
        GoToEvents();
        m_player.Tap("Event hunt");
        m_player.Wait(1);
    };
    const struct {
        const char* name;
        std::function<void()> prepare, ask;
    } cases[] = {
        {"battle", [] {}, [this] { m_player.Flick("SCROLL CANVAS", {0, -0.5f}); }},
        {"hunt", openHunt, [this] { m_player.Tap(ModeBattles::ACTION_START_HUNT_BATTLE); }},
        {"clans", [] {}, [this] { m_player.Tap("ACTION_ENTER_CLAN_STATE"); }},
    };
    for (const auto& [name, prepare, ask] : cases) {
        SCOPED_TRACE(name);
        const Ref<LobbyBaseState> before = Lobby();
        prepare();
        WaitForAnswers();
        PlayElsewhere();
        ask();
        LogInAgain(before);
    }
}

/// It goes on over midnight, and its result counts.
TEST_P(OtherDevices, InterruptNoFight) {
    const Ref<LobbyBaseState> before = Lobby();
    const int wins = Self().wins;
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::COUNTDOWN);
    PlayElsewhere();
    WaitFor(battle, BattleSubState::BATTLE);
    constexpr int64_t kDay = 86'400'000;
    const int64_t now = Corbeline::ServerTime::Epoch();
    Corbeline::ServerTime::Sync((now / kDay + 1) * kDay + 15'000);
    m_player.Wait(3);
    EXPECT_FALSE(IsTold());
    Corbeline::ServerTime::Sync(now);
    DefeatOpponent();
    LogInAgain(before);
    EXPECT_EQ(Self().wins, wins + 1);
}

}  // namespace
}  // namespace Brindlemark
