#include "backend/Realm.h"
#include "backend/Service.h"
#include "benchmarks/Ratio.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "data/Player.h"
#include "engine/Files.h"
#include "support/Installation.h"

namespace {

constexpr int64_t kStart = 1'800'000'000'000;

/// A server whose players claim the camp's gold, one after the other.
class BusyServer {
  public:
    BusyServer(Backend::SampleGame* game, const std::string& folder, int players) {
        {
            Backend::Service server(game, folder);
            const Bytes login = WriteBson({{"playerId", ""}, {"name", "Ada"}, {"locale", "en-US"}});
            m_sessions = {ReadBson(Ask(server, "POST", "/v2/auth/login?ts=0", "", login))
                              .value()["sessionId"]
                              .AsText()};
        }
        Backend::Realm realm(folder);
        realm.Open(kStart);
        const Backend::World& first = *realm.Find<Backend::World>(Backend::PlayerOf(m_sessions[0]));
        for (int i = 1; i < players; ++i) {
            const std::string id = "player" + std::to_string(i);
            Backend::World& world = realm.Add<Backend::World>(id, first.DeepCopy<Backend::World>());
            world.player->playerId = id;
            m_sessions.push_back(world.player->sessionId = Backend::NewSession(id));
        }
        realm.Keep();
        EndFrame();
        m_server = std::make_unique<Backend::Service>(game, folder);
    }
    void Claim() {
        constexpr size_t kAreAbout = 100;
        const size_t player = static_cast<size_t>(m_claims) % std::min(m_sessions.size(), kAreAbout);
        Ask(*m_server, "GET", "/v2/inventory/claimGold?amount=1&ts=" + std::to_string(++m_claims),
            m_sessions[player]);
    }

  private:
    Bytes Ask(Backend::Service& server, const char* method, const std::string& target,
              const std::string& session, const Bytes& body = {}) const {
        const std::string signature = Corbeline::HashGenerator::GenerateHash(target, body);
        return server
            .Handle({method, target, "127.0.0.1:1", signature, session, body}, kStart + m_claims * 100'000)
            .body;
    }

    int m_claims = 0;
    std::vector<std::string> m_sessions;
    std::unique_ptr<Backend::Service> m_server;
};

constexpr int kCalls = 2000;
const bool s_request = CompareTimes(
    "server_request",
    [] {
        Corbeline::Config::m_config = New<Corbeline::Configuration>();
        const auto installation = std::make_shared<Installation>();
        const std::string folder = Engine::Files::PersistentFolder();
        const Ref<Backend::SampleGame> game =
            Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
        const auto many = std::make_shared<BusyServer>(game, folder + "/many", 10'000);
        const auto one = std::make_shared<BusyServer>(game, folder + "/one", 1);
        return Contest{[installation, game, many] { many->Claim(); }, [one] { one->Claim(); }};
    },
    kCalls);

}  // namespace
