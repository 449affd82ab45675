#include <signal.h>
#include <unistd.h>

#include <map>

#include "Long.h"
#include "backend/Backend.h"
#include "backend/server/LocalServer.h"
#include "base/Random.h"
#include "data/Inventory.h"
#include "data/Player.h"
#include "support/KeptAccount.h"
#include "support/SecondPlayer.h"

namespace Backend {

using Brindlemark::Data::PlayerData;
namespace {

/// On one server, over the network.
class TwoPlayersTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        m_service.reset();
        m_game = nullptr;
        m_server = std::make_unique<LocalServer>(m_folder);
        const auto make = [&](const char* name) {
            return std::make_unique<SecondPlayer>(name, m_server->Address(), m_server->Key());
        };
        m_bela = make("Bela");
        m_ada = make("Ada");
    }
    void TearDown() override {
        m_ada.reset();
        m_bela.reset();
        m_server.reset();
        BackendTest::TearDown();
    }

    /// Changes what they have meanwhile.
    void StartAgain(const std::function<void(PlayerData& ada, PlayerData& bela)>& change = {}) {
        m_server.reset();
        if (change) {
            Realm realm(m_folder);
            realm.Open(DateTime::UtcNow().ToUnixMilliseconds());
            change(*realm.Edit<Account>(m_ada->Id())->player, *realm.Edit<Account>(m_bela->Id())->player);
            realm.Keep();
        }
        EndFrame();
        m_server = std::make_unique<LocalServer>(m_folder);
        for (const auto& player : {&m_ada, &m_bela}) {
            (*player)->m_address = m_server->Address();
            (*player)->m_key = m_server->Key();
        }
    }
    /// Ada's. Only who is invited comes into it. Answers its id.
    std::string FoundClan() {
        StartAgain([](PlayerData& ada, PlayerData& bela) {
            ada.resources->coins = 5000;
            ada.rank = 3;
            ada.resources->fragments = {{"ArcherGroup", 0}};
            bela.resources->fragments = {{"ArcherGroup", 50}};
        });
        const Document clan = m_ada->Ask("/v1/team/create", {{"name", "Night Owls"},
                                                             {"clanTag", "OWL"},
                                                             {"joinType", 3},
                                                             {"location", "DE"},
                                                             {"joinReq", 0},
                                                             {"desc", ""},
                                                             {"bannerID", "clan_banner_002"}});
        EXPECT_EQ(m_ada->m_error, "");
        return clan["team"]["id"].AsText();
    }
    void LetBelaIn() {
        m_ada->Ask("/v1/team/invite?playerId=" + m_bela->Id());
        const Document invitations = m_bela->Ask("/v1/team/getInvites");
        m_bela->Ask("/v1/team/acceptInvite?inviteId=" + invitations["data"][0]["_id"].AsObjectId().Text());
        EXPECT_EQ(m_bela->m_error, "");
    }

    std::unique_ptr<LocalServer> m_server;
    std::unique_ptr<SecondPlayer> m_ada, m_bela;
};

TEST_F(TwoPlayersTest, HearAtOnceWhatIsMeantForThemAndNothingElse) {
    const std::string clan = FoundClan();
    EXPECT_TRUE(m_ada->Listen("clan:" + clan));
    EXPECT_FALSE(m_bela->Listen("clan:" + clan)) << "not a member yet";
    EXPECT_FALSE(m_bela->Listen("player:" + m_ada->Id()));
    LetBelaIn();
    EXPECT_EQ(m_ada->Hear("invitationAccepted")["playerName"].AsText(), "Bela");
    ASSERT_TRUE(m_bela->Listen("clan:" + clan));

    m_ada->Ask("/v1/team/chat/send", {{"message", "Hello!"}});
    EXPECT_EQ(m_bela->Hear("message", 1)["content"].AsText(), "Hello!");
    const std::string request =
        m_ada->Ask("/v1/team/request?unitGroupName=ArcherGroup")["_id"].AsObjectId().Text();
    EXPECT_EQ(m_bela->Hear("fragmentRequest", 1)["_id"].AsText(), request);
    const int64_t epoch = m_ada->Ask("/v2/inventory/claimGold?amount=1")["resources"]["epochMs"].AsInt64();
    m_bela->Ask("/v1/team/donateMany?amount=3&requestId=" + request);
    const Document update = m_ada->Hear("fragmentRequestUpdate", 1);
    EXPECT_EQ(update["id"].AsText(), request);
    EXPECT_EQ(update["donors"][m_bela->Id()]["dons"].AsInt32(), 3);
    EXPECT_GT(update["epochMs"].AsInt64(), epoch) << "the game would take the gift for an old one";
    const Document resources = m_ada->Ask("/v2/inventory/claimGold?amount=1")["resources"];
    EXPECT_EQ(resources["fragments"]["ArcherGroup"].AsInt32(), 3);
    EXPECT_LE(update["epochMs"].AsInt64(), resources["epochMs"].AsInt64()) << "it would count it twice";

    m_ada->Ask("/v1/team/kick", {{"playerId", m_bela->Id()}, {"reason", "Snores."}});
    EXPECT_EQ(m_bela->Hear("kicked", 1)["operatorName"].AsText(), "Ada");
    m_ada->Ask("/v1/team/chat/send", {{"message", "Gone."}});
    EXPECT_EQ(m_ada->Hear("message", 1)["content"].AsText(), "Gone.");
    EXPECT_TRUE(m_bela->Hear("message", 1).IsNull());
}

TEST_F(TwoPlayersTest, LoseAndDoubleNothingWhenTheServerIsKilled) {
    FoundClan();
    LetBelaIn();
    std::string give = "/v1/team/donateMany?amount=1&requestId=" +
                       m_ada->Ask("/v1/team/request?unitGroupName=ArcherGroup")["_id"].AsObjectId().Text();
    Random chance(1);
    const int lives = WholeOrShort(100, 5);
    constexpr int kMost = 5;  // that one may give for a request
    for (int life = 0; life < lives; ++life) {
        // The game sends the same bytes again when no answer comes.
        const std::string say = "/v1/team/chat/send?ts=" + std::to_string(life);
        const Document message = {{"message", std::to_string(life)}};
        const Ref<Engine::WebRequest> said = m_bela->Send(say, message),
                                      given = m_bela->Send(give + "&ts=" + std::to_string(life));
        usleep(static_cast<useconds_t>(chance.Range(0, 20'000)));
        kill(m_server->ProcessId(), SIGKILL);
        StartAgain();
        for (const Ref<Engine::WebRequest>& again :
             {m_bela->Send(say, message), m_bela->Send(give + "&ts=" + std::to_string(life))})
            ASSERT_TRUE(WaitUntil([&] { return again->IsDone(); }));
    }
    std::map<std::string, int> heard;
    const Document history = m_ada->Ask("/v1/team/chat/get");
    for (const Document& entry : history["data"].AsArray())
        heard[entry["content"].AsText()] += entry["playerId"].AsText() == m_bela->Id();
    for (int life = 0; life < lives; ++life)
        EXPECT_EQ(heard[std::to_string(life)], 1) << life;
    const auto archers = [](SecondPlayer& player) {
        const Document answer = player.Ask("/v2/inventory/claimGold?amount=0");
        return answer["resources"]["fragments"]["ArcherGroup"].AsInt32();
    };
    EXPECT_EQ(archers(*m_ada), std::min(lives, kMost));
    EXPECT_EQ(archers(*m_bela), 50 - std::min(lives, kMost));
}

}  // namespace
}  // namespace Backend
