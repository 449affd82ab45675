#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "backend/core/SampleGame.h"
#include "backend/server/Service.h"
#include "base/Crypto.h"
#include "base/Document.h"
#include "base/Text.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "engine/Files.h"
#include "support/Installation.h"

namespace Backend {

/// A player's game that talks to the service without a network, at a time that the test sets.
class BackendTest : public testing::Test {
  protected:
    void SetUp() override {
        Corbeline::Config::m_config = New<Corbeline::Configuration>();
        m_game = SampleGame::Load(GameFolder());
        Restart();
    }
    void TearDown() override {
        m_service.reset();
        m_game = nullptr;
        Corbeline::Config::m_config = nullptr;
    }

    static std::string GameFolder() { return Engine::Files::ShippedFolder() + "/game"; }

    /// What was not on the disk is lost.
    void Restart() {
        m_service.reset();
        m_service = std::make_unique<Service>(m_game.Get(), m_folder, std::map<std::string, Bytes>(), m_key);
    }

    Request Signed(const std::string& method, const std::string& target, Bytes body = {}) const {
        const std::string signature = Corbeline::HashGenerator::GenerateHash(target, body);
        return {method, target, "127.0.0.1:1", signature, m_session, std::move(body), m_key};
    }

    /// Sends a request with the time, as games do, and answers what came back.
    Document Ask(const std::string& path, const Document& body = {}) {
        const std::string target =
            path + (path.find('?') == path.npos ? "?" : "&") + "ts=" + std::to_string(m_asked++);
        const Request request =
            body.IsNull() ? Signed("GET", target) : Signed("POST", target, WriteBson(body));
        const std::string channel = "player:" + PlayerOf(m_session);
        const size_t known = m_service->Connections().LastMessages(channel).size();
        const Answer answer = m_service->Handle(request, m_now);
        m_error = answer.playError;
        m_messages.clear();
        const std::vector<std::string> all = m_service->Connections().LastMessages(channel);
        for (size_t i = known; i < all.size(); ++i)
            m_messages.push_back(ReadBson(Base64Decode(Split(all[i], '"')[1]).value()).value());
        return ReadBson(answer.body).value_or(Document());
    }

    Document Login() {
        const Document player =
            Ask("/v2/auth/login", {{"playerId", ""}, {"name", "Ada"}, {"locale", "en-US"}});
        m_session = player["sessionId"].AsText();
        return player;
    }

    /// Fights a ranked battle to an end; 1 and 0 for a victory.
    Document Fight(const std::string& own, const std::string& others);

    Ref<SampleGame> m_game;
    std::unique_ptr<Service> m_service;
    const Installation m_installation;
    const std::string m_folder = Engine::Files::PersistentFolder();
    std::string m_key = "the game's";  ///< empty for a server that others use, too
    std::string m_session;
    std::string m_error;               ///< of the last answer
    std::vector<Document> m_messages;  ///< that came with it
    int64_t m_now = 1'800'000'000'000;
    int m_asked = 100'000;  ///< sorts as text, as the times of games do
};

}  // namespace Backend
