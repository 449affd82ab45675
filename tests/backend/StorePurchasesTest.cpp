/*
 * Adds one item sold for money to the game's shop and checks when a payment turns into gems. Open
 * starts a purchase and gives its id, Grant reports a payment for that id, and Gems logs in again
 * to read the balance. The isPaid callback decides which receipts count as paid.
 */
#include "backend/Backend.h"
#include "data/Gacha.h"
#include "data/Inventory.h"
#include "data/Metagame.h"
#include "data/Player.h"
#include "data/Shop.h"
#include "data/StorePurchases.h"

namespace Backend {
namespace {

/// A store that sells gems for money.
class StorePurchasesTest : public BackendTest {
  protected:
    void SetUp() override {
        BackendTest::SetUp();
        Brindlemark::PurchasableItem gems;
        gems.identifier = "manyGems";
        gems.uiCategory = "resource";
        gems.currency = "iap";
        // Grant sends this same text as its productId.
        gems.iapId = "gems_500";
        auto* content = New<Brindlemark::Data::PlayerInventoryItem>();
        content->category = "resource";
        content->name = "gems";
        content->amount = 500;
        gems.content.emplace_back(content);
        Items().push_back(gems);
        // Takes the place of the real store: the receipt "paid" passes and others, such as
        // "forged", fail.
        m_game->isPaid = [](const Corbeline::IAPPurchase& purchase) {
            return purchase.receiptData == "paid";
        };
        m_player = Login();
    }
    // Returns the game's own list, so changes take effect in the shop at once. The resource shop
    // must have at least one entry.
    std::vector<Brindlemark::PurchasableItem>& Items() {
        return m_game->definitions->shopData->resourceShop.front()->items;
    }
    // Gives an empty id when the item can't be bought.
    std::string Open() { return Ask("/v4/shop/initIap?itemId=manyGems&platform=Test")["id"].AsText(); }
    Document Grant(const std::string& id, const std::string& transaction, const char* receipt = "paid") {
        return Ask("/v4/shop/purchaseIap", {{"id", id},
                                            {"playerId", m_player["playerId"].AsText()},
                                            {"productId", "gems_500"},
                                            {"price", 4.5},
                                            {"currencyCode", "USD"},
                                            {"transactionId", transaction},
                                            {"receiptData", receipt}});
    }
    int Gems() { return Login()["resources"]["gems"].AsInt32(); }
    Document m_player;
};

TEST_F(StorePurchasesTest, GrantEachPaymentOnce) {
    const int gems = Gems();
    const std::string id = Open();
    // A client may repeat a payment whose answer it missed. Each repeat is answered with the 500
    // gems, but the balance rises once: 100 would become 600 and stay there, even after a restart.
    for (int times = 0; times < 3; ++times) {
        const Document answer = Grant(id, "T1");
        EXPECT_EQ(answer["claimData"]["claimedGachas"][0]["addedResources"][0]["amount"].AsInt32(), 500);
        EXPECT_EQ(answer["iap"]["shopItemId"].AsText(), "manyGems");
        Restart();
        EXPECT_EQ(Gems(), gems + 500);
    }
    Grant(id, "T2");
    EXPECT_EQ(m_error, "PURCHASE_IAP_ERROR") << "a second payment for the same purchase";
    Grant(Open(), "T3", "forged");
    EXPECT_EQ(m_error, "PURCHASE_VERIFICATION_ERROR");
    // An id that was not opened for this player is refused, even with a good receipt.
    Grant("somebody else's", "T4");
    EXPECT_EQ(m_error, "PURCHASE_PLAYER_ID_MISMATCH_ERROR");
    EXPECT_EQ(Gems(), gems + 500);
    const Document all = Login()["purchaseData"];
    // Three reports of T1 count as one purchase worth 4.5, not 13.5, and the refused ones add
    // nothing.
    EXPECT_EQ(all["count"].AsInt32(), 1);
    EXPECT_EQ(all["dollarValue"].AsDouble(), 4.5);
}

TEST_F(StorePurchasesTest, KeepWhatThePlayerPaidFor) {
    const int gems = Gems();
    const std::string id = Open();
    // Removes the item that SetUp put last, after the purchase was opened but before it is paid.
    Items().pop_back();
    Grant(id, "T1");
    EXPECT_EQ(Gems(), gems + 500) << "the shop doesn't sell it any more";
    EXPECT_EQ(Open(), "");
}

TEST_F(StorePurchasesTest, AreNotForSaleForAnythingElse) {
    Ask("/v4/shop/purchase?itemId=manyGems");
    EXPECT_EQ(m_error, "VALIDATION_ERROR");
    // The receipt is still "paid", but without a callback to confirm it the purchase is refused.
    m_game->isPaid = nullptr;
    Grant(Open(), "T1");
    EXPECT_EQ(m_error, "PURCHASE_VERIFICATION_ERROR") << "nobody says that it was paid";
}

}  // namespace
}  // namespace Backend
