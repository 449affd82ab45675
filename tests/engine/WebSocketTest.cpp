#include "engine/WebSocket.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/Text.h"
#include "support/TestServer.h"

namespace Engine {

namespace {

/// Keeps what a socket reports, as lines of text.
struct Listener : Object {
    explicit Listener(const std::string& address) : m_socket(New<WebSocket>(address)) {
        m_socket->m_opened = {this, &Listener::OnOpened};
        m_socket->m_binaryReceived = {this, &Listener::OnBinary};
        m_socket->m_textReceived = {this, &Listener::OnText};
        m_socket->m_closed = {this, &Listener::OnClosed};
        m_socket->m_failed = {this, &Listener::OnFailed};
    }
    void OnOpened() { m_events.push_back("opened"); }
    void OnBinary(const Bytes& bytes) { m_events.push_back("binary " + HexText(bytes)); }
    void OnText(const std::string& text) { m_events.push_back("text " + text); }
    void OnClosed(const std::string& reason) { m_events.push_back("closed " + reason); }
    void OnFailed(const std::string& error) {
        m_events.push_back(error.empty() ? "no error text" : "failed");
    }

    /// Lets frames go by until that much has happened.
    std::vector<std::string> Wait(size_t count) {
        WaitUntil([&] {
            m_socket->Update();
            return m_events.size() >= count;
        });
        return m_events;
    }
    void Drop() {
        m_socket = nullptr;
        EndFrame();
    }

    Ref<WebSocket> m_socket;
    std::vector<std::string> m_events;
};

using Events = std::vector<std::string>;

TEST(WebSocket, SendsAndReceivesFramesInOrder) {
    TestServer server({}, [](const TestFrame& frame) { return std::vector{frame, TestFrame{"+", false}}; });
    Ref<Listener> listener = New<Listener>(server.Address("/connection?format=protobuf", "ws"));
    listener->m_socket->SendBinary({1});
    EXPECT_EQ(listener->Wait(1), Events{"opened"});
    const Bytes large(100000, 7);
    listener->m_socket->SendBinary(large);
    listener->m_socket->SendBinary({0, 255});
    EXPECT_EQ(listener->Wait(5),
              (Events{"opened", "binary " + HexText(large), "text +", "binary 00ff", "text +"}));
    listener->m_socket->SendBinary({'l', 'a', 's', 't'});
    listener->m_socket->Close();
    EXPECT_TRUE(WaitUntil([&] {
        listener->m_socket->Update();
        return listener->m_events.back() == "closed ";
    }));
    EXPECT_EQ(server.Frames().back(), (TestFrame{"last", true}));
    listener->Drop();
}

TEST(WebSocket, TellsOnceHowItEnded) {
    TestServer server;
    std::string nobody;
    {
        TestServer gone;
        nobody = gone.Address("/", "ws");
    }
    const auto nothing = [](TestServer&, WebSocket&) {};
    struct Case {
        std::string address;
        std::function<void(TestServer&, WebSocket&)> act;
        Events events;
    };
    const std::string good = server.Address("/", "ws");
    const Case cases[] = {
        {good, [](TestServer& s, WebSocket&) { s.CloseSockets("restart"); }, {"opened", "closed restart"}},
        {good, [](TestServer& s, WebSocket&) { s.BreakSockets(); }, {"opened", "failed"}},
        {nobody, nothing, {"failed"}},
        {"nonsense", nothing, {"failed"}},
        {server.Address(), nothing, {"failed"}},
    };
    for (const Case& expected : cases) {
        Ref<Listener> listener = New<Listener>(expected.address);
        listener->Wait(1);
        if (listener->m_socket->IsOpen()) WaitUntil([&] { return server.SocketCount() == 1; });
        expected.act(server, *listener->m_socket);
        listener->Wait(expected.events.size());
        listener->m_socket->Close();
        listener->m_socket->Update();
        EXPECT_EQ(listener->m_events, expected.events) << expected.address;
        listener->Drop();
    }
}

TEST(WebSocket, MayBeClosedOrDroppedAtAnyTime) {
    TestServer server;
    Ref<Listener> listener = New<Listener>(server.Address("/", "ws"));
    listener->m_socket->Close();
    EXPECT_EQ(listener->Wait(1), Events{"closed "});
    listener->Drop();

    for (int moment = 0; moment < 20; ++moment) {
        listener = New<Listener>(server.Address("/", moment % 2 ? "ws" : "wss"));
        const auto update = [&] {
            listener->m_socket->Update();
            return false;
        };
        WaitUntil(update, moment * 0.003);
        if (moment % 3 == 0) listener->m_socket->Close();
        listener->Drop();
    }
}

struct DropsItself : Object {
    void OnOpened() { m_socket = nullptr; }
    Ref<WebSocket> m_socket;
};

TEST(WebSocket, AListenerMayDropItsSocket) {
    TestServer server;
    Ref<DropsItself> owner = New<DropsItself>();
    owner->m_socket = New<WebSocket>(server.Address("/", "ws"));
    owner->m_socket->m_opened = {owner, &DropsItself::OnOpened};
    EXPECT_TRUE(WaitUntil([&] {
        if (owner->m_socket) owner->m_socket->Update();
        return !owner->m_socket;
    }));
}

TEST(WebSocket, ChecksCertificates) {
    TestServer server({}, [](const TestFrame& frame) { return std::vector{frame}; });
    const std::string address = server.Address("/", "wss");
    Ref<Listener> listener = New<Listener>(address);
    EXPECT_EQ(listener->Wait(1), Events{"failed"}) << "nobody vouches for the server";
    listener->Drop();

    setenv("SSL_CERT_FILE", server.CertificateFile().c_str(), 1);
    listener = New<Listener>(ReplaceAll(address, "localhost", "127.0.0.1"));
    EXPECT_EQ(listener->Wait(1), Events{"failed"}) << "the certificate is another host's";
    listener->Drop();

    listener = New<Listener>(address);
    EXPECT_EQ(listener->Wait(1), Events{"opened"});
    listener->m_socket->SendBinary({1, 2});
    EXPECT_EQ(listener->Wait(2), (Events{"opened", "binary 0102"}));
    listener->Drop();
    unsetenv("SSL_CERT_FILE");
}

}  // namespace
}  // namespace Engine
