#pragma once

#include <functional>

#include "backend/SampleGame.h"
#include "backend/Service.h"
#include "base/Document.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "engine/Files.h"
#include "support/Installation.h"
#include "support/KeptWorld.h"

namespace Brindlemark {

/// Before the game starts for the first time: gives its server a player who has come further, and what else
/// has happened.
inline void PrepareWorld(const std::function<void(Backend::World&)>& change) {
    Corbeline::Config::m_config = New<Corbeline::Configuration>();
    const Ref<Backend::SampleGame> game = Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
    game->hasBeginners = Installation::BeginsWithLessons();
    {
        Backend::Service service(game, Backend::ServerFolder());
        std::string session;
        const auto ask = [&](const char* method, const std::string& target, const Bytes& body) {
            const std::string hash = Corbeline::HashGenerator::GenerateHash(target, body);
            return service.Handle({method, target, "127.0.0.1:1", hash, session, body},
                                  DateTime::UtcNow().ToUnixMilliseconds());
        };
        const Document login = {{"playerId", ""}, {"name", "Ada"}, {"locale", "en-US"}};
        session =
            ReadBson(ask("POST", "/v2/auth/login?ts=1", WriteBson(login)).body).value()["sessionId"].AsText();
        ask("GET", "/v1/gameEvent/getEvents?ts=2", {});
    }
    change(*Backend::KeptWorld());
    Corbeline::Config::m_config = nullptr;
}
inline void PreparePlayer(const std::function<void(Data::PlayerData&)>& change) {
    PrepareWorld([&change](Backend::World& world) { change(*world.player); });
}

}  // namespace Brindlemark
