#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/Document.h"
#include "base/Text.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "engine/WebRequest.h"
#include "net/Realtime.h"
#include "net/URL.h"
#include "support/TestServer.h"

/// Another player on the server of the test's game, without a screen. They ask and listen over the network:
///
///     SecondPlayer bela("Bela");
///     bela.Ask("/v1/team/join?teamId=" + clan);
///     bela.Listen("clan:" + clan);
///     EXPECT_EQ(bela.Hear("message")["content"].AsText(), "Hello!");
class SecondPlayer {
  public:
    /// Where the test's game plays, unless something else is said. That game must have begun.
    explicit SecondPlayer(const std::string& name,
                          std::string server = Corbeline::Config::m_config->SERVER_BASE,
                          std::optional<std::string> key = {})
        : m_address(std::move(server)), m_key(std::move(key)) {
        const Document player =
            Ask("/v2/auth/login", {{"playerId", "new"}, {"name", name}, {"locale", "en-US"}});
        m_id = player["playerId"].AsText();
        m_session = player["sessionId"].AsText();
    }
    ~SecondPlayer() {
        if (m_connection) m_connection->Destroy();
    }
    SecondPlayer(const SecondPlayer&) = delete;

    const std::string& Id() const { return m_id; }

    /// Without a body it is a question. The address has its time.
    Ref<Engine::WebRequest> Send(const std::string& target, const Document& body = {}) const {
        const Bytes bytes = body.IsNull() ? Bytes() : WriteBson(body);
        Ref<Engine::WebRequest> request =
            New<Engine::WebRequest>(m_address + target, body.IsNull() ? "GET" : "POST", bytes);
        request->SetHeader("PLAY_HASH", Corbeline::HashGenerator::GenerateHash(target, bytes));
        request->SetHeader("SESSION_ID", m_session);
        request->SetHeader("SERVER_KEY", m_key.value_or(Corbeline::URL::s_serverKey));
        request->Send();
        return request;
    }
    /// The same, with the answer.
    Document Ask(const std::string& path, const Document& body = {}) {
        const Ref<Engine::WebRequest> request = Send(
            path + (path.find('?') == path.npos ? "?" : "&") + "asked=" + std::to_string(m_asked++), body);
        EXPECT_TRUE(WaitUntil([&] { return request->IsDone(); })) << path;
        m_error = request->Header("play_error").Value();
        return ReadBson(request->Body()).value_or(Document());
    }

    /// Answers whether they may.
    bool Listen(const std::string& channel) {
        if (!m_connection) {
            const std::string url = ReplaceAll(m_address, "http", "ws") + "/connection/websocket";
            m_connection = New<Connection>(url, m_session, Delegate<void()>(), 3600);
        }
        const Ref<Centrifugo::Subscription> subscription = New<Centrifugo::Subscription>(channel);
        subscription->PublicationEvent = {m_heard, &Heard::Take};
        m_connection->Subscribe(subscription);
        constexpr double kPatience = 2;
        const bool isHeard =
            Wait([&] { return subscription->ChannelStatus == Centrifugo::SubscriptionState::SUBSCRIBED; },
                 kPatience);
        if (!isHeard) m_connection->Unsubscribe(channel);
        return isHeard;
    }
    /// The next message of that kind; what came before it is forgotten. Null when none comes.
    Document Hear(const std::string& kind, double seconds = 10) {
        Document heard;
        Wait(
            [&] {
                std::vector<Document>& all = m_heard->messages;
                const auto isIt = [&](const Document& message) { return message["type"].AsText() == kind; };
                const auto next = std::ranges::find_if(all, isIt);
                if (next == all.end()) return false;
                heard = *next;
                all.erase(all.begin(), next + 1);
                return true;
            },
            seconds);
        return heard;
    }

    std::string m_error;  ///< of the last answer
    std::string m_address;
    std::optional<std::string>
        m_key;  ///< none for that of the game's own server, which has a new one each time

  private:
    using Connection = Centrifugo::CentrifugoWebsocketProtobuf;
    struct Heard : Object {
        void Take(const std::string& text) { messages.push_back(ReadJson(text).value()); }
        std::vector<Document> messages;
    };

    bool Wait(const std::function<bool()>& condition, double seconds) {
        return WaitUntil(
            [&] {
                m_connection->Update();
                return condition();
            },
            seconds);
    }

    std::string m_id, m_session;
    const Ref<Heard> m_heard = New<Heard>();
    Ref<Connection> m_connection;
    int m_asked = 0;
};
