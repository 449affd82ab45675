#include "base/Guard.h"
#include "content/I18n.h"
#include "framework/HttpS.h"
#include "main/MainRoad.h"
#include "meta/battle/ExhibitionBattles.h"
#include "meta/battle/ModeBattles.h"
#include "meta/news/MessageCenter.h"
#include "meta/news/ReviewState.h"
#include "meta/settings/SettingsState.h"

namespace Brindlemark {
namespace {

/// What players do about their account, the news and others, while the server doesn't do what it should.
class ScreensInTrouble : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) { player.resources->gems = 5000; });
        MainRoad::SetUp();
    }
    void OpenSettings() {
        m_player.Tap("ACTION_SETTINGS");
        m_player.WaitForState<SettingsState>();
        m_player.Wait(1);
    }
    void LoadMoreNews() {
        m_player.Tap(Lobby()->Find(LobbyControl::MessageCenter));
        m_player.WaitForState<MessageCenterState>();
        for (int i = 0; i < 20 && !m_player.CanTouch("Load more"); ++i)
            m_player.Drag("ContainerVerticalScroll", {0, 0.4f});
        m_player.Tap("Load more");
    }
    void TakeReviewReward() {
        auto* menu = m_player.WaitForState<MenuState>();
        menu->m_subStateMachine->ChangeStateImmediately(New<RequestReviewState>(*menu));
        m_player.Tap("Yes");
        m_player.Tap("OK");
    }
    void ChangeName() {
        OpenSettings();
        m_player.Tap("Change name");
        m_player.WaitFor("ChangeNamePopup");
        m_player.Wait(0.5);
        m_player.Type(m_nextName += "a");
        m_player.Tap("Change name");
    }
    void Connect() {
        OpenSettings();
        if (m_player.Sees("Connected")) {  // the server did it, though its answer was lost
            m_player.Tap(SettingsState::ACTION_FACEBOOK);
            m_player.WaitFor("Not connected");
            m_player.WaitUntilGone("One moment");
        }
        m_player.Tap(SettingsState::ACTION_FACEBOOK);
    }

    /// Nothing lies over the lobby, and nobody waits any more.
    bool IsFree() const { return m_player.CanTouch("SCROLL CANVAS") && HttpS::LiveComponents().empty(); }
    /// Wherever the game asks.
    void GoOn() {
        for (const char* button : {"Retry", "OK", "Way home"})
            if (m_player.CanTouch(button)) {
                m_player.Tap(button);
                m_player.Wait(1);
            }
    }
    /// Leaves what is open.
    void ComeHome() {
        const auto isHome = [this] {
            if (IsFree()) return true;
            GoOn();
            const auto* battle = TheGame().GetActiveStateOfType<BattleState>();
            if (battle && battle->m_subState == BattleSubState::BATTLE) DefeatOpponent();
            if (!battle && !m_player.Sees("Retry")) m_player.Press(Engine::Key::Escape);
            m_player.Wait(1);
            return false;
        };
        m_player.WaitUntil(isHome, "the lobby");
    }

    std::string m_nextName = "Ann";
};
INSTANTIATE_TEST_SUITE_P(WideScreen, ScreensInTrouble, kWide);

TEST_P(ScreensInTrouble, CanBeLeftOrTriedAgain) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    const Headers refused = {{"play_status", "ERROR"}, {"play_error", "FATAL_ERROR"}, {"play_hash", ""}};
    const struct {
        const char* name;
        TestAnswer answer;
    } troubles[] = {
        {"maintenance", {.status = 503}},
        {"broken off", {.status = 0}},
        {"rubbish", {.body = "rubbish"}},
        {"refused", {.headers = refused}},
    };
    const struct {
        const char* path;
        std::function<void()> ask;
        const char* after = "";  ///< what the player sees once it is over, with an answer or without
    } scenes[] = {
        {"/v1/news/getMore", [this] { LoadMoreNews(); }, "Load more"},
        {"/v1/review/accept", [this] { TakeReviewReward(); }, "How many stars would you give?"},
        {"/v1/player/paidChangeName", [this] { ChangeName(); }},
        {"/v1/player/social", [this] { Connect(); }},
        {"/v1/exhibition/getOpponent",
         [] { Lobby()->m_modeBattles->StartFriendlyMatch("The Hollow Crown"); }},
    };
    m_player.WaitForState<MenuBattleState>();
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    std::vector<std::unique_ptr<TroubledServer>> servers;
    for (const auto& [name, answer] : troubles) {
        for (const auto& [path, ask, after] : scenes) {
            SCOPED_TRACE(std::string(name) + " at " + path);
            m_player.Wait(3);
            // Who logs in there is told to report to that address.
            TroubledServer& server =
                *servers.emplace_back(std::make_unique<TroubledServer>(address, answer, path));
            const ScopedValue troubled(address, server.Address());
            ask();
            const auto isOver = [&] {
                // Some screens go on by themselves.
                return server.HadTrouble() &&
                       (m_player.Sees("Retry") || m_player.Sees("OK") || HttpS::LiveComponents().empty());
            };
            m_player.WaitUntil(isOver, "the trouble");
            server.MendAll();
            const auto isThere = [&] {
                GoOn();
                return !*after || m_player.Sees(after);
            };
            m_player.WaitUntil(isThere, after);
            ComeHome();
        }
    }
}

}  // namespace
}  // namespace Brindlemark
