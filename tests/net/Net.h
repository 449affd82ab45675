/*
 * Gives tests of requests a whole small client: a configuration, a failure handler whose popups a
 * test can press, and a listener that logs callbacks. A test makes a TestServer, passes it to
 * UseServer, and then sends requests with Ok and Error as callbacks. Each step also updates the
 * failure and bundle managers through the two hooks. Answers count as good when they are signed
 * with the same secret that SetUp puts into the configuration.
 */
#pragma once

#include "base/Crypto.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "data/DataObject.h"
#include "data/HashGenerator.h"
#include "engine/Files.h"
#include "engine/WebRequest.h"
#include "net/FailureManager.h"
#include "net/RequestBundleManager.h"
#include "net/Requests.h"
#include "net/ServerUrls.h"
#include "support/EmptyGame.h"
#include "support/Framework.h"

namespace Corbeline {

/// A game that only counts how often it restarts.
class RestartingGame final : public EmptyGame {
  public:
    // Adds 1 for a restart and 0 for an ordinary login.
    void Login(bool restart) override { m_restarts += restart; }

    int m_restarts = 0;
};

/// Its popups are pressed by tests.
class TestFailureHandler final : public FailureHandler {
    FailurePopup* Show(FailurePopup::Kind kind, const FailureText& text, RetryAction buttonAction) override {
        // The action is handed to the popup and runs only when the popup does so, which lets a
        // test look at the failure before the retry.
        return New<FailurePopup>(kind, text, std::move(buttonAction));
    }
};

/// Requests to a server that signs its answers. Their callbacks write into a log.
class NetTest : public FrameworkTest {
  protected:
    struct Listener : Object {
        void OnOk(HttpC* c) { m_log += "ok " + std::string(c->request->Text()) + ";"; }
        // An error carries either the request or a text, so the request is tried first and the
        // text is taken only without one.
        void OnError(const Any& error) {
            m_log += "error " + (error.As<HttpC>() ? "with the request" : error.Get<std::string>()) + ";";
        }
        std::string m_log;
    };

    void SetUp() override {
        FrameworkTest::SetUp();
        Config::m_config = New<Configuration>();
        Config::m_config->SIGNING_SECRET = kSecret;
        Config::m_serverUrls = New<Brindlemark::ServerUrls>();
        Main::m_currentGame = m_game;
        FailureManager::m_handler = New<TestFailureHandler>();
        Brindlemark::RequestBundleManager::Initialize();
    }

    void TearDown() override {
        // The managers go before the settings and the configuration, so they never run without
        // them.
        Brindlemark::RequestBundleManager::Shutdown();
        FailureManager::Shutdown();
        Settings::Shutdown();
        Config::Shutdown();
        Main::m_currentGame = m_game = nullptr;
        m_listener = nullptr;
        FrameworkTest::TearDown();
    }

    void DuringStates() override { FailureManager::Update(); }
    void AfterSystems() override { Brindlemark::RequestBundleManager::Update(); }

    void UseServer(const TestServer& server) { Config::m_config->SERVER_BASE = server.Address(""); }

    /// What the real server answers when all is well. May run on the server's thread.
    static TestAnswer Signed(const TestRequest& request, const std::string& body) {
        return {
            .body = body,
            .headers = {{"play_status", "OK"}, {"play_hash", Sha256Hex(body + request.target + kSecret)}}};
    }

    HttpCallback Ok() { return {m_listener, &Listener::OnOk}; }
    ErrorCallback Error() { return {m_listener, &Listener::OnError}; }

    /// The popup on the screen, if any.
    static FailurePopup* Popup() { return FailureManager::m_handler->m_message; }
    // Works without a popup too, whereas the result of Popup must be checked before use.
    static std::string PopupTitle() { return Popup() ? Popup()->m_text.title : ""; }

    static constexpr char kSecret[] = "secret";
    Ref<RestartingGame> m_game = New<RestartingGame>();
    Ref<Listener> m_listener = New<Listener>();
};

}  // namespace Corbeline
