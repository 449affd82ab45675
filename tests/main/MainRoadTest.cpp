#include "Long.h"
#include "base/Random.h"
#include "content/I18n.h"
#include "data/Config.h"
#include "data/Match.h"
#include "data/Player.h"
#include "framework/Entity.h"
#include "main/Game.h"
#include "main/TroubledServer.h"
#include "meta/battle/BattleState.h"
#include "meta/battle/UIBattleState.h"
#include "meta/lobby/MenuState.h"
#include "meta/lobby/UIMainMenu.h"
#include "native/ChipmunkProWrapper.h"
#include "support/PlayedGame.h"
#include "ui/widgets/UIHoldToConfirmButton.h"

namespace Brindlemark {
namespace {

/// From the lobby to a ranked battle and back.
class MainRoad : public PlayedScreens {
  protected:
    BattleState* BeginBattle() {
        m_player.WaitForState<MenuState>();
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
        return m_player.WaitForState<BattleState>();
    }
    void WaitFor(const BattleState* battle, BattleSubState state) {
        m_player.WaitUntil([&] { return battle->m_subState >= state; }, "the battle");
    }
    void ComeHome() {
        while (!m_player.Sees("SCROLL CANVAS")) {
            if (m_player.CanTouch("Reward screen")) m_player.Tap("Reward screen");
            m_player.Wait(0.5);
        }
        m_player.Wait(3);  // the camp rolls home
    }
    /// Answers what it has brought.
    Ref<Data::MatchResponseDataObject> LookAtResult(const BattleState* battle) {
        WaitFor(battle, BattleSubState::RESULTS);
        m_player.WaitUntil([&] { return battle->m_matchResultData; }, "the server's answer");
        const Ref<Data::MatchResponseDataObject> result = battle->m_matchResultData;
        ComeHome();
        return result;
    }
    static Data::PlayerData& Self() { return *static_cast<Game*>(Main::m_currentGame.Get())->m_playerData; }
};

INSTANTIATE_TEST_SUITE_P(Screens, MainRoad, kWideAndTablet);

class WholeRoad : public MainRoad {};
INSTANTIATE_TEST_SUITE_P(Screens, WholeRoad, kAllScreens);

TEST_P(WholeRoad, LeadsThroughABattleAndBack) {
    m_player.WaitForState<MenuState>();
    TakePicture("road_1_lobby");
    const int gold = Self().resources->coins;
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::COUNTDOWN);
    m_player.Wait(0.3);
    TakePictureNow("road_2_countdown");
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(5);
    TakePictureNow("road_3_battle");
    WaitFor(battle, BattleSubState::RESULTS);
    m_player.Wait(0.6);
    TakePictureNow("road_4_result");
    m_player.WaitFor("Reward screen");
    m_player.Wait(3);
    TakePictureNow("road_5_rewards");
    const Ref<Data::MatchResponseDataObject> result = LookAtResult(battle);
    EXPECT_EQ(Self().mmr, result->newPlayerRating);
    EXPECT_EQ(Self().resources->coins, gold + result->battleGoldGain);
    TakePicture("road_6_lobby");
}

/// What is left of a battle would add up.
TEST_P(MainRoad, BattlesFollowOneAnother) {
    int entities = 0, bodies = 0;
    for (int battles = 1; battles <= WholeOrShort(50, 3); ++battles) {
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        if (battles == 2) m_player.Hold(battle->m_menu->m_surrenderButton->m_clearButton, 2);
        const Ref<Data::MatchResponseDataObject> result = LookAtResult(battle);
        if (battles == 2) {
            EXPECT_NE(result->result, "win");
        }
        if (battles == 1) {
            entities = EntityManager::LiveCount();
            bodies = ChipmunkProWrapper::ucpGetTotalBodyCount();
        }
    }
    EXPECT_EQ(EntityManager::LiveCount(), entities);
    EXPECT_EQ(ChipmunkProWrapper::ucpGetTotalBodyCount(), bodies);
}

/// No battle waits for good for what the server doesn't say.
TEST_P(MainRoad, GoesOnWhenTheServerIsWellAgain) {
    m_player.WaitForState<MenuState>();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    const std::string realServer = address;
    for (const char* path : {"/v6/match/ranked", "/v7/match/ranked"}) {
        for (const TestAnswer& trouble : {TestAnswer{.status = 503}, TestAnswer{.body = "nonsense"}}) {
            SCOPED_TRACE(std::string(path) + " " + trouble.body);
            TroubledServer server(realServer, trouble, path);
            address = server.Address();
            BeginBattle();
            m_player.WaitFor("Retry");
            server.MendAll();
            m_player.Tap("Retry");
            m_player.WaitUntilGone("Retry");
            ComeHome();
            address = realServer;
        }
    }
}

/// As when the season has changed during a battle.
TEST_P(MainRoad, StartsAnewWhenItHasTo) {
    BattleState* battle = BeginBattle();
    battle->m_restartRequired = true;
    WaitFor(battle, BattleSubState::RESULTS);
    const std::string button = I18n::Translate("SeasonChangePopupButton");
    while (!m_player.Sees(button)) {
        if (m_player.CanTouch("Reward screen")) m_player.Tap("Reward screen");
        m_player.Wait(0.5);
    }
    m_player.Wait(1);
    m_player.Tap(button);
    m_player.WaitUntilGone(button);
    m_player.WaitForState<MenuState>();
}

TEST_P(MainRoad, GoesOnAfterThePlayerWasAway) {
    const auto leaveForAWhile = [this] {
        Main::m_currentGame->OnApplicationPause(true);
        Step(5);
        Main::m_currentGame->OnApplicationPause(false);
        m_player.Wait(2);
    };
    m_player.WaitForState<MenuState>();
    leaveForAWhile();
    const BattleState* battle = BeginBattle();
    leaveForAWhile();
    WaitFor(battle, BattleSubState::BATTLE);
    leaveForAWhile();
    const int ticks = battle->m_ticks;
    m_player.Wait(1);
    EXPECT_EQ(battle->m_ticks, ticks) << "the fight waits behind the settings";
    m_player.Press(Engine::Key::Escape);
    LookAtResult(battle);
}

/// Whatever is touched, there is a way back to the lobby.
TEST_P(MainRoad, SurvivesChildren) {
    for (int child = 0; child < WholeOrShort(50, 1); ++child) {
        SCOPED_TRACE(child);
        m_player.WaitForState<MenuState>();
        Random random(child);
        for (int touch = 0; touch < 200; ++touch) {
            Vector2 place(random.Range(0, m_screenWidth), random.Range(0, m_screenHeight));
            const Vector2 way = random.InsideUnitCircle() * (random.Value() < 0.5f ? 0.0f : 40.0f);
            Engine::Input::FingerDown(0, place);
            for (int frames = random.Range(1, 10); frames > 0; --frames) {
                Step();
                Engine::Input::FingerMove(0, place += way);
            }
            Engine::Input::FingerUp(0, place);
            Step(random.Range(1, 60));
        }
        const auto isBack = [this] {
            if (m_player.Sees("SCROLL CANVAS") && m_player.CanTouch("SCROLL CANVAS")) return true;
            const MenuState* menu = Main::m_currentGame->GetActiveStateOfType<MenuState>();
            const UIComponent* battles =
                menu && menu->m_menu ? menu->m_menu->m_tabbedContainer->m_tabs->m_childs.front() : nullptr;
            if (m_player.Sees("Retry"))
                m_player.Tap("Retry");  // frames can be faster than the server
            else if (m_player.CanTouch("Reward screen"))
                m_player.Tap("Reward screen");
            else if (battles && m_player.CanTouch(battles))
                m_player.Tap(battles);  // from another tab
            else if (!Main::m_currentGame->GetActiveStateOfType<BattleState>() ||
                     static_cast<Game*>(Main::m_currentGame.Get())->paused)
                m_player.Press(Engine::Key::Escape);
            Step(30);
            return false;
        };
        m_player.WaitUntil(isBack, "the way back to the lobby");
    }
}

}  // namespace
}  // namespace Brindlemark
