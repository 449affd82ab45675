#include "backend/server/LocalServer.h"
#include "common/Economy.h"
#include "common/GameManager.h"
#include "common/RankLadders.h"
#include "data/ClientConfig.h"
#include "data/Events.h"
#include "data/Inventory.h"
#include "data/Level.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Quests.h"
#include "data/Shop.h"
#include "engine/Files.h"
#include "net/Net.h"

namespace Data = Brindlemark::Data;
using namespace Corbeline;

namespace {

/// The game's own requests to the server that it starts.
class GameRequestsTest : public NetTest {
  protected:
    struct Keeper : Object {
        void OnOk(HttpC* c) { m_body = c->request->Body(); }
        std::optional<Bytes> m_body;
    };

    void SetUp() override {
        NetTest::SetUp();
        Config::m_config = New<Configuration>();
        m_server = std::make_unique<Backend::LocalServer>(Engine::Files::PersistentFolder() + "/Server");
        Config::m_config->SERVER_BASE = m_server->Address();
        URL::s_serverKey = m_server->Key();
    }
    void TearDown() override {
        m_server.reset();
        NetTest::TearDown();
    }

    /// Waits for the answer and reads it as the game does.
    template <class T, class Send>
    T* Answer(Send send) {
        const Ref<Keeper> keeper = New<Keeper>();
        send(HttpCallback{keeper.Get(), &Keeper::OnOk});
        EXPECT_TRUE(WaitUntil([&] {
            Step();
            return keeper->m_body.has_value() || Popup();
        }));
        EXPECT_EQ(PopupTitle(), "");
        return DataObject::FromBytes<T>(keeper->m_body.value_or(Bytes()));
    }
    template <class T>
    T* Get(std::string_view key, HttpTags tags = {}) {
        return Answer<T>(
            [&](HttpCallback ok) { GET(New<URL>(Config::m_serverUrls->Get(key)), ok, {.queueTags = tags}); });
    }
    template <class T>
    T* Post(std::string_view key, const DataObject& body) {
        return Answer<T>(
            [&](HttpCallback ok) { POST(New<URL>(Config::m_serverUrls->Get(key)), body.ToBSON(), ok); });
    }

    std::unique_ptr<Backend::LocalServer> m_server;
};

using Urls = Brindlemark::ServerUrls;

TEST_F(GameRequestsTest, LeadFromTheVersionCheckToTheShop) {
    const Ref<ClientConfigData> config = Post<ClientConfigData>(Urls::CLIENT_AUTH, *New<ClientInfoModel>());
    ASSERT_TRUE(config.Get());
    EXPECT_GT(config->serverTime, 0);

    LoginData* login = New<LoginData>();
    login->name = "Ada";
    login->locale = "en-US";
    const Ref<Data::PlayerData> player = Post<Data::PlayerData>(Urls::PLAYER_LOGIN, *login);
    ASSERT_TRUE(player.Get());
    Settings::playerId = player->playerId;
    Settings::sessionId = player->sessionId;

    ASSERT_TRUE(Get<Data::EventListDataObject>(Urls::GET_EVENT_DATAS));
    const Ref<Data::MetaDataObject> definitions = Get<Data::MetaDataObject>(Urls::METAGAME);
    ASSERT_TRUE(definitions.Get());
    EXPECT_FALSE(definitions->groups.empty());
    using namespace Brindlemark;
    GameManager::SetMetagame(*definitions);
    EXPECT_GE(RankLadders::MaxRank(), player->rank);
    EXPECT_TRUE(RankLadders::LeagueThresholdDataIsAvailable());
    EXPECT_GE(Economy::MaxArmyCost(*player), player->levels.front()->armyPower);
    GameManager::Shutdown();
    const Ref<Data::FirstMatchMeta> battle = Get<Data::FirstMatchMeta>(Urls::MATCH_SHOWMATCH);
    ASSERT_TRUE(battle.Get());
    EXPECT_FALSE(battle->levelA->level->unitGroupsOnSlide.IsNull());
    const Ref<Data::ShopData> shop = Get<Data::ShopData>(Urls::SHOP_ALL);
    ASSERT_TRUE(shop.Get());
    EXPECT_FALSE(shop->purchases.IsEmpty());

    const Ref<Data::AchievementDataObject> report = New<Data::AchievementDataObject>();
    report->AddAchievementData(std::string(Data::AchievementDataObject::KEYS[0]), "battle");
    Answer<Data::PlayerData>([&](HttpCallback ok) { report->Send(ok); });

    // Taps on "upgrade" leave as one request.
    const std::string unit = player->resources->units.front()->inventoryId;
    const Ref<Data::PlayerData> upgraded = Answer<Data::PlayerData>([&](HttpCallback ok) {
        Brindlemark::RequestBundleManager::SetBundleSentOkCallback(ok);
        Brindlemark::RequestBundleManager::SendBundleableRequest(Urls::UNIT_UPGRADE,
                                                                 {{"id", unit}, {"newLevel", 2}});
    });
    ASSERT_TRUE(upgraded.Get());
    EXPECT_EQ(upgraded->resources->units.front()->unitLevel, 2);
}

}  // namespace
