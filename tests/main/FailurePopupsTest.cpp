#include "base/Guard.h"
#include "content/I18n.h"
#include "data/Config.h"
#include "engine/Platform.h"
#include "framework/HttpS.h"
#include "main/TroubledServer.h"
#include "meta/lobby/LobbyBaseState.h"
#include "net/FailureManager.h"
#include "support/PlayedGame.h"

namespace Brindlemark {
namespace {

/// The game on a screen of 16:9 and on one of 4:3.
class FailurePopups : public PlayedScreens {
  protected:
    /// From the first request on.
    void StartWith(TestAnswer trouble) {
        m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; });
        m_server = std::make_unique<TroubledServer>(Corbeline::Config::m_config->SERVER_BASE, trouble, "");
        Corbeline::Config::m_config->SERVER_BASE = m_server->Address();
    }

    std::unique_ptr<TroubledServer> m_server;
    ScopedValue<double> m_impatience{HttpS::m_localTimeOut, 1};
};

INSTANTIATE_TEST_SUITE_P(Screens, FailurePopups, kWideAndTablet);

TEST_P(FailurePopups, LetPlayersTryAgain) {
    StartWith({.status = 0});
    m_player.WaitFor("Retry");
    TakePicture("popup_connection");
    m_server->MendAll();
    m_player.Tap("Retry");
    m_player.Wait(0.2);
    TakePicture("splash");
    m_player.WaitForState<LobbyBaseState>();
}

TEST_P(FailurePopups, ExplainWhatIsWrong) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    const auto error = [](const char* code) {
        return Headers{{"play_status", "ERROR"}, {"play_error", code}};
    };
    const struct {
        const char* name;
        TestAnswer answer;
        const char *title, *button;
    } failures[] = {
        {"maintenance", {.status = 503}, "Server maintenance", "Retry"},
        {"session", {.headers = error("SESSION_ERROR")}, "Session error", "Ok"},
        {"season", {.headers = error("SEASON_CHANGED")}, "SeasonChangePopupTitle", "SeasonChangePopupButton"},
    };
    m_player.WaitForState<LobbyBaseState>();
    const std::string realServer = Corbeline::Config::m_config->SERVER_BASE;
    for (const auto& failure : failures) {
        SCOPED_TRACE(failure.name);
        TroubledServer server(realServer, failure.answer, "/v2/auth/login");
        Corbeline::Config::m_config->SERVER_BASE = server.Address();
        Main::m_currentGame->Login(true);
        m_player.WaitFor(I18n::Translate(failure.title));
        TakePicture(std::string("popup_") + failure.name);
        server.MendAll();
        m_player.Tap(I18n::Translate(failure.button));
        m_player.WaitForState<LobbyBaseState>();
        m_player.WaitUntilGone(I18n::Translate(failure.title));
        WaitForAnswers();
    }
}

TEST_P(FailurePopups, LeaveBannedPlayersNothingButTheSupport) {
    static std::string opened;
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    StartWith({.body = "PLAYER_BANNED:#4711",
               .headers = {{"play_status", "ERROR"}, {"play_error", "PLAYER_BANNED"}}});
    m_player.WaitFor(I18n::Translate("Your player tag is ") + "#4711");
    TakePicture("popup_banned");
    m_player.Tap("Contact support");
    EXPECT_EQ(opened, I18n::Translate("https://varnhold.example/support"));
    m_player.Wait(5);
    EXPECT_TRUE(m_player.CanTouch("Contact support"));
    Engine::Platform::SetAddressOpener(nullptr);
}

}  // namespace
}  // namespace Brindlemark
