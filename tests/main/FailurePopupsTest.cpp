/*
 * Plays the game against a server that fails on purpose and checks that players are told what is
 * wrong and find the way on that is left to them. A TroubledServer is built on the address in
 * SERVER_BASE and then takes its place there, so the order of the two steps matters. It gives a
 * prepared answer until MendAll, after which a tap on the popup's button should lead back into the
 * game. For bans and outdated games the popup has to stay instead, and a replaced address opener
 * catches where the tap leads.
 */
#include "base/Guard.h"
#include "content/I18n.h"
#include "content/Pages.h"
#include "data/ClientConfig.h"
#include "data/Config.h"
#include "data/Quests.h"
#include "engine/Platform.h"
#include "framework/HttpS.h"
#include "main/TroubledServer.h"
#include "meta/camp/MenuBattleState.h"
#include "meta/gacha/GachaState.h"
#include "meta/lobby/LobbyBaseState.h"
#include "meta/widgets/PopupFrames.h"
#include "meta/widgets/Tooltips.h"
#include "net/FailureManager.h"
#include "net/URL.h"
#include "support/PlayedGame.h"
#include "ui/widgets/Covers.h"

namespace Brindlemark {
namespace {

/// The game on a screen of 16:9 and on one of 4:3.
class FailurePopups : public PlayedScreens {
  protected:
    /// From the first request on.
    void StartWith(TestAnswer trouble, const std::string& path = "") {
        // Until the config is loaded there is no address to replace, and m_config would be null
        // below.
        m_player.WaitUntil([] { return Corbeline::Config::m_config != nullptr; });
        m_server = std::make_unique<TroubledServer>(Corbeline::Config::m_config->SERVER_BASE, trouble, path);
        Corbeline::Config::m_config->SERVER_BASE = m_server->Address();
    }

    // Belongs to the fixture because the config goes on pointing to its address after StartWith
    // has returned.
    std::unique_ptr<TroubledServer> m_server;
};

INSTANTIATE_TEST_SUITE_P(Screens, FailurePopups, kWideAndTablet);

TEST_P(FailurePopups, LetPlayersTryAgain) {
    StartWith({.status = 0});
    m_player.WaitFor("Retry");
    TakePicture("popup_connection");
    // Mended before the tap, or the retry would meet the same failure again.
    m_server->MendAll();
    m_player.Tap("Retry");
    m_player.Wait(0.2);
    TakePicture("splash");
    m_player.WaitForState<LobbyBaseState>();
}

/// Whose server it is, the game sees by its key.
TEST_P(FailurePopups, TellFriendsThatTheirHostPlaysAlone) {
    using Corbeline::URL;
    StartWith({.status = 500, .headers = {{"play_status", "ERROR"}, {"play_error", "STORAGE_IN_USE"}}});
    const std::string key = URL::s_serverKey;
    m_player.WaitFor("The game is already running");
    // The server's answer stays the same for both popups. The key alone makes the difference, so
    // it is kept above and put back before the last retry.
    URL::s_serverKey.clear();
    m_player.Tap("Retry");
    m_player.WaitFor("Your host plays alone just now");
    TakePicture("popup_host_alone");
    URL::ChangeServerKey(key);
    m_server->MendAll();
    m_player.Tap("Retry");
    m_player.WaitForState<LobbyBaseState>();
}

TEST_P(FailurePopups, ExplainWhatIsWrong) {
    using Headers = std::vector<std::pair<std::string, std::string>>;
    // These failures are told by the headers alone. The rows that use them set no status, unlike
    // the one for maintenance.
    const auto error = [](const char* code) {
        return Headers{{"play_status", "ERROR"}, {"play_error", code}};
    };
    const struct {
        const char* name;
        TestAnswer answer;
        const char *title, *button;
    } failures[] = {
        {"maintenance", {.status = 503}, "Server maintenance", "Retry"},
        {"session", {.headers = error("SESSION_ERROR")}, "Session error", "OK"},
        {"season", {.headers = error("SEASON_CHANGED")}, "SeasonChangePopupTitle", "SeasonChangePopupButton"},
    };
    m_player.WaitForState<LobbyBaseState>();
    // Kept outside the loop, as each round overwrites SERVER_BASE. Otherwise the second server
    // would be built on the address of the first, which is gone by then.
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
        // Being in the lobby doesn't prove that the popup has closed, so its title has to vanish
        // too before the next round.
        m_player.WaitUntilGone(I18n::Translate(failure.title));
        // The server of this round is destroyed at the end of the loop body, so what is still
        // under way has to finish first.
        WaitForAnswers();
    }
}

// Something is opened first, then a request fails above it. Once the failure is answered and the
// lower layer closed, the lobby has to take touches again.
TEST_P(FailurePopups, CanBeAnsweredOverWhateverIsOpen) {
    auto* screen = m_player.WaitForState<MenuBattleState>();
    m_player.WaitFor("SCROLL CANVAS");
    m_player.Wait(2);
    const auto openPopup = [screen] {
        auto* popup = New<UIFramedPopup>(screen, PopupSize::ALERT_BOX_CENTER, "Popup");
        popup->AddText("It stays open.");
        popup->Open();
        return popup;
    };
    // Each answers how it goes again.
    using Close = std::function<void()>;
    // Opening returns the function that closes the layer again. It runs after the retry, so the
    // layer lies beneath the failure the whole time.
    const std::pair<const char*, std::function<Close()>> layers[] = {
        {"popup", [&] { return Close([popup = Handle<UIFramedPopup>(openPopup())] { popup->Close(); }); }},
        {"tooltip",
         [&] {
             const Handle<UIFramedPopup> popup = openPopup();
             New<UICToolTip>(popup->m_content, "On a popup.")->Open();
             return Close([popup] { popup->Close(); });
         }},
        {"cover",
         [&] { return Close([cover = Handle<Cover>(New<Cover>(screen))] { cover->DestroyNow(); }); }},
        {"reveal",
         [&] {
             // The popup closes right before the reveal opens, with no wait between the two.
             openPopup()->Close();
             return Close([reveal = Ref<GachaState>(GachaState::Open(screen))] { reveal->Close(); });
         }},
        {"frozen", [&] {
             const Handle<UIFramedPopup> popup = openPopup();
             popup->FreezeBackground();
             return Close([popup] { popup->Close(); });
         }}};
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    for (const auto& [name, open] : layers) {
        SCOPED_TRACE(name);
        TroubledServer server(address, {.status = 0}, "/v1/player/updateStreak");
        // Gives the real address back at the end of the round, for the next server to be built on.
        // Declared after the server, it is destroyed before it.
        const ScopedValue troubled(address, server.Address());
        const Close close = open();
        bool isAnswered = false;
        // The callback writes to a local variable of this round, which is one more reason to wait
        // for the answer before the round ends.
        Data::PlayerQuestDataObject::UpdateStreak({nullptr, [&isAnswered] { isAnswered = true; }}, {});
        m_player.WaitFor("Retry");
        // Escape must not dismiss the failure, as its button is still tapped afterwards.
        m_player.Press(Engine::Key::Escape);
        TakePicture(std::string("popup_over_") + name);
        server.MendAll();
        m_player.Tap("Retry");
        m_player.WaitUntil([&isAnswered] { return isAnswered; }, "the answer");
        m_player.WaitUntilGone("Retry");
        close();
        m_player.Wait(2);
        EXPECT_TRUE(m_player.CanTouch("SCROLL CANVAS"));
        WaitForAnswers();
    }
}

TEST_P(FailurePopups, LeaveBannedPlayersNothingButTheSupport) {
    // Static, so that the opener can write to it without capturing anything.
    static std::string opened;
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    // The header names the error, and the body adds the player's tag after the colon, which the
    // popup has to show.
    StartWith({.body = "PLAYER_BANNED:#4711",
               .headers = {{"play_status", "ERROR"}, {"play_error", "PLAYER_BANNED"}}},
              "/v2/auth/login");
    m_player.WaitFor(I18n::Translate("Your player tag is ") + "#4711");
    TakePicture("popup_banned");
    m_player.Tap("Contact support");
    EXPECT_EQ(opened, Corbeline::PageAddress("support_url"));
    m_player.Wait(5);
    EXPECT_TRUE(m_player.CanTouch("Contact support"));
    Engine::Platform::SetAddressOpener(nullptr);
}

/// They come back to the lobby, and the server has moved on meanwhile.
TEST_P(FailurePopups, LeaveOutdatedGamesNothingButTheStore) {
    static std::string opened;
    Engine::Platform::SetAddressOpener([](const std::string& address) {
        opened = address;
        return true;
    });
    m_player.WaitForState<MenuBattleState>();
    m_player.WaitFor("SCROLL CANVAS");
    const Ref<Corbeline::ClientConfigData> newer = New<Corbeline::ClientConfigData>();
    // The game has to find its own version below this one.
    newer->minimumClientVersion = "999.0";
    Corbeline::Configuration& config = *Corbeline::Config::m_config;
    // The answer itself is a success with the status OK. That the game is outdated follows from
    // the configuration in its body.
    TroubledServer server(
        config.SERVER_BASE,
        {.body = std::string(AsText(newer->ToBSON())), .headers = {{"play_status", "OK"}, {"play_hash", ""}}},
        "/v3/auth/check");
    config.SERVER_BASE = server.Address();
    config.STORE_ID = "https://store.example/varnhold";
    // Going away and coming back makes the game ask the server again, and now it meets the newer
    // configuration.
    Main::m_currentGame->OnApplicationPause(true);
    Main::m_currentGame->OnApplicationPause(false);
    m_player.WaitFor("Update");
    m_player.Press(Engine::Key::Escape);
    m_player.Wait(1);
    EXPECT_FALSE(m_player.CanTouch("SCROLL CANVAS"));
    TakePicture("popup_outdated");
    m_player.Tap("Update");
    EXPECT_EQ(opened, config.STORE_ID);
    m_player.Wait(1);
    EXPECT_TRUE(m_player.CanTouch("Update")) << "they may come back without the new version";
    Engine::Platform::SetAddressOpener(nullptr);
}

}  // namespace
}  // namespace Brindlemark
