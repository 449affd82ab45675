/*
 * Compares a server of 10,000 players with one of a single player under the same calls, which
 * shows whether a start, a search, a battle or a request gets dearer as players are added.
 * BusyServer lets one player log in and join a clan by ordinary requests, stops the service,
 * multiplies her account and clan directly in storage, and starts the service again on the result.
 * Requests go through Ask, which signs them with the current session and moves a simulated clock
 * on.
 */
#include <google/protobuf/util/delimited_message_util.h>

#include <sstream>

#include "RealtimeMessages.pb.h"
#include "backend/clans/Clans.h"
#include "backend/server/Service.h"
#include "backend/storage/Realm.h"
#include "base/Crypto.h"
#include "benchmarks/Ratio.h"
#include "data/Config.h"
#include "data/HashGenerator.h"
#include "data/Player.h"
#include "engine/Files.h"
#include "support/Installation.h"

namespace {

using namespace Backend;
using namespace Centrifugo::Messages;

constexpr int64_t kStart = 1'800'000'000'000;
// The first kIdle copied players are the ones that listen, and a new clan begins after every
// kInClan copies.
constexpr int kMany = 10'000, kIdle = 1000, kInClan = 40;

Ref<SampleGame> LoadGame() {
    return SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
}

// The parameters are serialized into the command, and the command is then written with its length
// in front.
std::string FrameOf(MethodType method, const google::protobuf::MessageLite& parameters) {
    Command command;
    command.set_id(1);
    command.set_method(method);
    command.set_params(parameters.SerializeAsString());
    std::ostringstream stream;
    google::protobuf::util::SerializeDelimitedToOstream(command, &stream);
    return stream.str();
}

/// A server with that many players, mostly in clans. Some of their games do nothing but listen.
class BusyServer {
  public:
    // The service starts twice. The first start yields an account and a clan for Fill to copy; the
    // service is then gone before Fill opens the same folder, and the second start works on what
    // Fill has kept.
    BusyServer(SampleGame* game, std::string folder, int players) : m_folder(std::move(folder)) {
        Start(game);
        const Document clans = Ask("POST", "/v1/team/search", WriteBson({{"joinType", 1}, {"text", "Ford"}}));
        const std::string clan = clans["data"][0]["id"].AsText();
        Ask("GET", "/v1/team/join?teamId=" + clan);
        m_server.reset();
        Fill(clan, players);
        Start(game);
    }

    /// Until the first player is there.
    void Start(SampleGame* game) {
        // Assigning alone would build the new service while the old one still lives on the same
        // folder.
        m_server.reset();
        m_server = std::make_unique<Service>(game, m_folder, std::map<std::string, Bytes>(), "key");
        const Bytes login = WriteBson({{"playerId", ""}, {"name", "Ada"}, {"locale", "en-US"}});
        m_session = Ask("POST", "/v2/auth/login", login)["sessionId"].AsText();
    }
    /// The games of others, which do nothing else from then on.
    void ListenIdly() {
        // The exchange empties the list, so the sessions connect in the first Claim only. With a
        // single player the list is empty from the beginning.
        for (const std::string& session : std::exchange(m_idle, {}))
            Listen(session);
    }
    void Claim() {
        ListenIdly();
        // This still uses the time of the previous request, as Ask moves the clock on only
        // afterwards.
        m_server->DoWhatIsDue(m_now);
        Ask("GET", "/v2/inventory/claimGold?amount=1");
    }
    void Search() {
        Ask("GET", "/v1/team/findPlayer?query=mar");
        Ask("POST", "/v1/team/search", WriteBson({{"text", "Ford"}}));
    }
    void Fight() {
        const std::string id =
            Ask("GET", "/v6/match/ranked?autoRoll=false&rollOffer=false")["match"]["id"].AsText();
        // The counter goes up first, so the first battle sends the hash of id + "1" for the player
        // and of id + "0" for the opponent, and the second battle swaps them.
        const char* const own = ++m_battles % 2 ? "1" : "0";
        Ask("POST", "/v7/match/ranked",
            WriteBson({{"id", id},
                       {"playerValue", Sha256Hex(id + own)},
                       {"opponentValue", Sha256Hex(id + (*own == '1' ? "0" : "1"))},
                       {"usedMana", 1}}));
    }

  private:
    // Counts from 1 because the first player exists already: 10,000 players take 9,999 copies, and
    // one player takes none.
    void Fill(const std::string& clanId, int players) {
        Realm realm(m_folder);
        realm.Open(m_now);
        const std::string first = realm.Find<Commons>("")->ownPlayer;
        const Ref<Account> ada = realm.Find<Account>(first)->DeepCopy<Account>();
        const Ref<Clan> hers = realm.Find<Clan>(clanId)->DeepCopy<Clan>();
        Clan* clan = nullptr;
        for (int i = 1; i < players; ++i) {
            const std::string id = "player" + std::to_string(i);
            if (i % kInClan == 1) {
                const std::string number = std::to_string(100'000 + i);
                // The number replaces as many leading characters of the id, so its length stays
                // the same: for i = 41, "abcdefgh" would become "100041gh". The id has to have at
                // least these six characters, or substr throws. As 1 % 40 is 1, the first round
                // makes a clan before any member needs it.
                clan = &realm.Add<Clan>(number + clanId.substr(number.size()), hers->DeepCopy<Clan>());
                clan->team->id = number + clanId.substr(number.size());
                clan->team->name = "Clan " + number;
                // Only the new clan is emptied. `hers` must keep its members, since each new
                // member is copied from the first player's entry there.
                clan->members.clear();
            }
            auto* member = hers->Find(first)->DeepCopy<Member>();
            member->id = id;
            clan->members.emplace_back(member);
            realm.Add<Standing>(id).clan = clan->Id();
            Account& account = realm.Add<Account>(id, ada->DeepCopy<Account>());
            account.player->playerId = id;
            account.player->name = "Player " + std::to_string(i);
            // Spreads the ratings over 0 to 999 points above the first player's.
            account.player->mmr += i % 1000;
            account.player->sessionId = NewSession(id, "");
            if (i <= kIdle) m_idle.push_back(account.player->sessionId);
            // Storage is written after every 500 copies; what follows the last full 500 is kept
            // behind the loop.
            if (i % 500 != 0) continue;
            realm.Keep();
            EndFrame();
        }
        realm.Keep();
        EndFrame();
    }

    // Connects with the session as token, then subscribes to the player's own channel. The
    // callback drops whatever the server sends.
    void Listen(const std::string& session) {
        Messaging& messaging = m_server->Connections();
        const int connection = messaging.Connect([](const Bytes&) {});
        TokenRequest token;
        token.set_token(session);
        ChannelRequest channel;
        channel.set_channel("player:" + PlayerOf(session));
        messaging.Receive(connection, AsBytes(FrameOf(MethodType::Connect, token)));
        messaging.Receive(connection, AsBytes(FrameOf(MethodType::Subscribe, channel)));
    }

    // The signature covers the path with its time and the body, so both must be final before it is
    // made. The first login goes to "/v2/auth/login?ts=1800000010000"; a path that has a query
    // already gets "&ts=" instead. A refusal throws, so that refused requests are not timed as if
    // they had worked.
    Document Ask(const char* method, const std::string& path, const Bytes& body = {}) {
        m_now += 10'000;
        const std::string target =
            path + (path.find('?') == path.npos ? "?" : "&") + "ts=" + std::to_string(m_now);
        const std::string signature = Corbeline::HashGenerator::GenerateHash(target, body);
        const Answer answer =
            m_server->Handle({method, target, "127.0.0.1:1", signature, m_session, body, "key"}, m_now);
        if (!answer.playError.empty()) throw std::runtime_error(path + " is answered " + answer.playError);
        return ReadBson(answer.body).value();
    }

    const std::string m_folder;
    // Start does not set it back, so a restarted service sees time go on from the last request.
    int64_t m_now = kStart;
    int m_battles = 0;
    std::string m_session;
    std::vector<std::string> m_idle;
    std::unique_ptr<Service> m_server;
};

/// The same on a server with many players as on one with a single player.
bool CompareServers(const char* name, void (*use)(BusyServer& server), int calls) {
    return CompareTimes(
        name,
        [use] {
            Corbeline::Config::m_config = New<Corbeline::Configuration>();
            const auto installation = std::make_shared<Installation>();
            const std::string folder = Engine::Files::PersistentFolder();
            const Ref<SampleGame> game = LoadGame();
            const auto many = std::make_shared<BusyServer>(game, folder + "/many", kMany);
            const auto one = std::make_shared<BusyServer>(game, folder + "/one", 1);
            // The installation and the game are captured only to keep them alive as long as the
            // servers are in use.
            return Contest{[installation, game, use, many] { use(*many); }, [use, one] { use(*one); }};
        },
        calls);
}

// Both sides load the game in each call, which adds the same work to each and draws the ratio
// towards one.
const bool s_start = CompareServers("server_start", [](BusyServer& server) { server.Start(LoadGame()); }, 20);
const bool s_search = CompareServers("server_search", [](BusyServer& server) { server.Search(); }, 200);
const bool s_battle = CompareServers("server_battle", [](BusyServer& server) { server.Fight(); }, 200);
const bool s_request = CompareServers("server_request", [](BusyServer& server) { server.Claim(); }, 1000);

}  // namespace
