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
class FailurePopups : public PlayedGame, public testing::WithParamInterface<std::pair<int, int>> {
  protected:
    FailurePopups() { std::tie(m_screenWidth, m_screenHeight) = GetParam(); }
    /// From the first request on.
    void StartWith(TestAnswer trouble) {
        m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; });
        m_server = std::make_unique<TroubledServer>(Corbeline::Config::m_config->SERVER_BASE, trouble, "");
        Corbeline::Config::m_config->SERVER_BASE = m_server->Address();
    }
    void TakePicture(const std::string& name) {
        m_player.TakePicture(name + (m_screenWidth * 9 == m_screenHeight * 16 ? "" : "_tablet"));
    }

    std::unique_ptr<TroubledServer> m_server;
    ScopedValue<double> m_impatience{HttpS::m_localTimeOut, 1};
};

INSTANTIATE_TEST_SUITE_P(Screens, FailurePopups, testing::Values(std::pair(1600, 900), std::pair(1200, 900)));

TEST_P(FailurePopups, LetPlayersTryAgain) {
    StartWith({.status = 0});
    m_player.WaitFor("Retry");
    m_player.Wait(1);
    TakePicture("popup_connection");
    m_server->Mend();
    m_player.Tap("Retry");
    m_player.WaitForState<LobbyBaseState>();
}

}  // namespace
}  // namespace Brindlemark
