#pragma once

#include <functional>

#include "backend/core/Call.h"
#include "backend/core/SampleGame.h"
#include "backend/server/LocalServer.h"
#include "backend/server/Service.h"
#include "base/Document.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "engine/Files.h"
#include "support/Installation.h"
#include "support/KeptAccount.h"

namespace Brindlemark {

/// What the clock of the game's own server shows.
inline DateTime ServersNow() {
    return DateTime::UtcNow() + TimeSpan::FromSeconds(Backend::LocalServer::s_hoursAhead * 3600.0);
}

/// The game's own server before the game starts, as the player who was prepared.
class ServerToBe {
  public:
    ServerToBe() {
        Corbeline::Config::m_config = New<Corbeline::Configuration>();
        const Ref<Backend::SampleGame> game =
            Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
        game->hasBeginners = Installation::BeginsWithLessons();
        m_service = std::make_unique<Backend::Service>(game, Backend::ServerFolder(),
                                                       std::map<std::string, Bytes>(), kKey);
    }
    ~ServerToBe() {
        m_service = nullptr;
        Corbeline::Config::m_config = nullptr;
    }
    Document Ask(const char* method, const std::string& target, const Document& question = {}) {
        const Bytes body = *method == 'P' ? WriteBson(question) : Bytes();
        const std::string hash = Corbeline::HashGenerator::GenerateHash(target, body);
        return ReadBson(m_service
                            ->Handle({method, target, "127.0.0.1:1", hash, m_session, body, kKey},
                                     ServersNow().ToUnixMilliseconds())
                            .body)
            .value_or(Document());
    }
    void LogIn(const std::string& player = "") {
        const Document login = {{"playerId", player}, {"name", "Ada"}, {"locale", "en-US"}};
        m_session = Ask("POST", "/v2/auth/login?ts=1", login)["sessionId"].AsText();
    }
    void GoOnAs(const std::string& session) { m_session = session; }

  private:
    static constexpr const char* kKey = "the game's";
    std::unique_ptr<Backend::Service> m_service;
    std::string m_session;
};

/// Before the game starts for the first time: gives its server a player who has come further, and what else
/// has happened.
inline void PrepareAccount(const std::function<void(Backend::Account&)>& change) {
    {
        ServerToBe server;
        server.LogIn();
        server.Ask("GET", "/v1/gameEvent/getEvents?ts=2");
    }
    change(*Backend::KeptAccount());
}
/// The prepared player leads a clan from now on. Answers its id.
inline std::string PrepareClan() {
    const std::string session = Backend::ReadAccount()->player->sessionId;
    ServerToBe server;
    server.GoOnAs(session);
    const Document clan = {{"name", "Night Owls"},
                           {"clanTag", "OWL"},
                           {"joinType", 1},
                           {"location", "DE"},
                           {"joinReq", 0},
                           {"desc", ""},
                           {"bannerID", "clan_banner_002"}};
    return server.Ask("POST", "/v1/team/create?ts=3", clan)["team"]["id"].AsText();
}
inline void PreparePlayer(const std::function<void(Data::PlayerData&)>& change) {
    PrepareAccount([&change](Backend::Account& account) { change(*account.player); });
}
/// A raid of the world, or of a clan, that began an hour ago and lasts so many milliseconds more. The
/// sample's own ones pause, for a whole day each week.
inline Backend::RaidProgress* InRaid(const Backend::Account& account, int64_t timeLeft,
                                     const std::string& clan = "") {
    auto* raid = New<Backend::RaidProgress>();
    const int64_t now = ServersNow().ToUnixMilliseconds();
    raid->clan = clan;
    raid->start = now - 3'600'000;
    raid->end = now + timeLeft;
    raid->starRating = 1;
    raid->results->playerId = account.player->playerId;
    raid->results->tries = 1;
    return raid;
}
/// For the prepared player: it has the rating at which the rank begins, and no new rank is shown first.
inline void RiseTo(Data::PlayerData& player, int rank) {
    const Ref<Backend::SampleGame> game = Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
    while (Backend::RankAt(*game->definitions, player.mmr) < rank)
        ++player.mmr;
    player.topRewardMmr = player.mmr;
    player.rank = rank;
}

}  // namespace Brindlemark
