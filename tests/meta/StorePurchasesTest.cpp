#include "meta/shop/StorePurchases.h"

#include "common/BmState.h"
#include "data/Gacha.h"
#include "net/IAPManager.h"
#include "net/Net.h"
#include "net/TestStore.h"

namespace Brindlemark {
namespace {

using Corbeline::IAPManager;

/// The store still has a payment that the server refuses.
class StorePurchases : public Corbeline::StoreTest {
  protected:
    void SetUp() override {
        StoreTest::SetUp();
        UseServer(m_server);
        m_screen = New<BmState>(IBmState{});
        m_store.Take("old");
        IAPManager::Initialize({m_product});
    }
    void TearDown() override {
        m_screen->Exit();
        m_screen = nullptr;
        StoreTest::TearDown();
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
