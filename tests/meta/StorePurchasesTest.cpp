#include "meta/shop/StorePurchases.h"

#include "app/BmState.h"
#include "data/Gacha.h"
#include "net/IAPManager.h"
#include "net/Net.h"
#include "net/TestStore.h"

namespace Brindlemark {
namespace {

using Corbeline::IAPManager;

/// The store still has a payment that the server refuses.
class StorePurchases : public Corbeline::NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        UseServer(m_server);
        m_realStore = std::exchange(Engine::Sdk::store, &m_store);
        m_screen = New<BmState>(IBmState{});
        m_store.Take("old");
        m_product->iapId = "gems_500";
        m_product->shopItemId = "manyGems";
        IAPManager::Initialize({m_product});
    }
    void TearDown() override {
        m_screen->Exit();
        m_screen = nullptr;
        IAPManager::Shutdown();
        Engine::Sdk::store = m_realStore;
        m_store.m_events = {};
        m_product = nullptr;
        NetTest::TearDown();
    }

    TestAnswer Serve(const TestRequest& request) {
        const std::lock_guard lock(m_mutex);
        Document answer;
        if (request.target.find("initIap") != std::string::npos) {
            m_asked += "new;";
            answer = {{"id", "new"}, {"productId", "gems_500"}};
        } else {
            const std::string id = ReadBson(AsBytes(request.body)).value()["id"].AsText();
            m_asked += "goods of " + id + ";";
            if (id == "old")
                return {.body = "",
                        .headers = {{"play_status", "ERROR"}, {"play_error", "PURCHASE_IAP_ERROR"}}};
            answer = {{"claimData", Document::Fields()}, {"iap", {{"id", id}}}};
        }
        return Signed(request, std::string(AsText(WriteBson(answer))));
    }

    std::mutex m_mutex;
    std::string m_asked;
    TestServer m_server{[this](const TestRequest& request) { return Serve(request); }};
    Corbeline::TestStore m_store;
    Engine::Store* m_realStore = nullptr;
    Ref<Corbeline::ServerProduct> m_product = New<Corbeline::ServerProduct>();
    Ref<BmState> m_screen;
};

TEST_F(StorePurchases, BeginOnceOlderOnesAreSettled) {
    std::string bought;
    const auto done = [&](Corbeline::FinishedPurchase* purchase, bool) {
        bought = purchase ? purchase->iap->id : "nothing";
    };
    EXPECT_TRUE(BuyInStore(m_screen, m_product, {m_screen, done}));
    StepUntil([&] { return !bought.empty(); });
    EXPECT_EQ(bought, "new");
    const std::lock_guard lock(m_mutex);
    EXPECT_EQ(m_asked, "goods of old;new;goods of new;");
}

}  // namespace
}  // namespace Brindlemark
