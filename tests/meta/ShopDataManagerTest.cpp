#include "meta/player/ShopDataManager.h"

#include "base/Guard.h"
#include "data/GameConfig.h"
#include "data/Shop.h"
#include "meta/LobbyTest.h"
#include "meta/player/NotificationManager.h"
#include "meta/shop/ShopCards.h"
#include "net/IAPManager.h"

namespace Brindlemark {
namespace {

using Corbeline::DataObject;
using Data::ShopData;

/// A lobby at noon, whose player has rank 3 and 100 gold.
class ShopTest : public LobbyTest {
  protected:
    void SetUp() override {
        LobbyTest::SetUp();
        GameRules::Set(R"({"inventoryConfig": {"maxAutoRollResourceAmount": 100},
            "raidRationsConfig": {"maxAmount": 3}, "energyRationsConfig": {"maxAmount": 5}, "etherealRationsConfig": {}})");
        GameRules::SetTime("2024-03-05T12:00:00Z");
        NotificationManager::LoadAllNotifications();
        EnterLobby(
            R"({"rank": 3, "resources": {"coins": 100, "autoRolls": 95, "portraits": ["knight"], "banners": ["linen"]}})");
        ShopDataManager::Init(m_lobbyGame->m_lobby);
        m_isOpen = true;
    }
    void TearDown() override {
        m_isOpen = false;
        ShopDataManager::Shutdown();
        LobbyTest::TearDown();
    }
    void DuringStates() override {
        NetTest::DuringStates();
        if (m_isOpen) ShopDataManager::Execute();
    }

    void Open(const char* json) {
        Answer<ShopData>(json);
        EXPECT_TRUE(StepUntil(&ShopDataManager::IsShopDataAvailable));
    }
    int Requests() const { return static_cast<int>(m_server.Requests().size()); }
    void WaitForRequest(int number) {
        EXPECT_TRUE(StepUntil([&] { return Requests() == number && HttpS::LiveComponents().empty(); }));
        Step();
    }
    static std::string Items() {
        std::string ids;
        ShopDataManager::CurrentShopData()->ForEachItem(
            [&](int, const PurchasableItem& item) { ids += item.identifier + " "; });
        return ids;
    }

    bool m_isOpen = false;
};

TEST_F(ShopTest, OpensASecondAfterItsCatalogueHasCome) {
    AnswerGarbage();
    EXPECT_TRUE(StepUntil([] { return Popup(); })) << "nobody can go on without a catalogue";
    EXPECT_FALSE(ShopDataManager::CurrentShopData());
    Answer<ShopData>(R"({"offerShop": [{"items": [{"identifier": "pack"}]}]})");
    Popup()->PressButton();
    EXPECT_TRUE(StepUntil(&ShopDataManager::CurrentShopData));
    Step(50);
    EXPECT_FALSE(ShopDataManager::IsShopDataAvailable());
    Step(20);
    EXPECT_TRUE(ShopDataManager::IsShopDataAvailable());
    EXPECT_EQ(Items(), "pack ");
}

TEST_F(ShopTest, IsLoadedAnewWhenTheServerChangesIt) {
    Open(R"({"nextRefreshDate": "2024-03-05T13:00:00Z", "offerShop": [{"items": [{"identifier": "old"}]}]})");
    GameRules::SetTime("2024-03-05T13:00:58Z");
    Step(5);
    EXPECT_EQ(Requests(), 1) << "a minute later than it said";

    AnswerGarbage();
    GameRules::SetTime("2024-03-05T13:01:01Z");
    WaitForRequest(2);
    EXPECT_FALSE(Popup());
    EXPECT_EQ(Items(), "old ");
    GameRules::SetTime("2024-03-05T13:01:20Z");
    Step(5);
    EXPECT_EQ(Requests(), 2);

    Answer<ShopData>(
        R"({"nextRefreshDate": "2024-03-02T13:00:00Z", "offerShop": [{"items": [{"identifier": "new"}]}]})");
    GameRules::SetTime("2024-03-05T13:01:22Z");
    WaitForRequest(3);
    EXPECT_EQ(Items(), "new ");
    GameRules::SetTime("2024-03-05T14:00:00Z");
    Step(5);
    EXPECT_EQ(Requests(), 3) << "a date of long ago is none";
}

/// The server refuses until the fight is over when another device has logged in.
TEST_F(ShopTest, IsSeldomAskedForInAFight) {
    Open(R"({"nextRefreshDate": "2024-03-05T13:00:00Z"})");
    const ScopedValue fighting(Corbeline::FailureManager::s_isFighting, +[] { return true; });
    Refuse("SESSION_ERROR");
    GameRules::SetTime("2024-03-05T13:01:01Z");
    WaitForRequest(2);
    Step();
    EXPECT_TRUE(HttpS::LiveComponents().empty());
}

TEST_F(ShopTest, DoesNotChangeUnderAPurchase) {
    Open(R"({"offerShop": [
        {"identifier": "a", "endTime": "2024-03-05T13:00:00Z", "items": [{"identifier": "single"}]},
        {"identifier": "b", "endTime": "2024-03-05T13:00:00Z", "items": [{"identifier": "one"}, {"identifier": "two"}]},
        {"identifier": "c", "items": [{"identifier": "forever"}]}]})");
    ShopDataManager::InvalidateShopDataExpirationDate();
    Answer<ShopData>(R"({"offerShop": [{"items": [{"identifier": "new"}]}]})");
    Step();
    Corbeline::IAPManager::m_inProgress = true;
    WaitForRequest(2);
    GameRules::SetTime("2024-03-05T13:00:02Z");
    Step(5);
    EXPECT_EQ(Items(), "single one two forever ");

    ShopDataManager::InvalidateShopDataExpirationDate();
    Step(5);
    EXPECT_EQ(Requests(), 2);
    Corbeline::IAPManager::m_inProgress = false;
    Step();
    EXPECT_EQ(Items(), "new ");
    WaitForRequest(3);
}

TEST_F(ShopTest, DoesNotSellAgainWhatWasBoughtWhileItWasLoaded) {
    constexpr const char* kBefore =
        R"({"purchases": {"once": {"purchasesLeft": 1}}, "offerShop": [{"items": [{"identifier": "once"}]}]})";
    const auto isBought = [] {
        const ShopData& shop = *ShopDataManager::CurrentShopData();
        return ShopDataManager::GetShopItemAvailabilityState(*shop.GetItemWithOfferPopupId("once")).isBought;
    };
    for (const bool hasCome : {true, false}) {
        Open(kBefore);
        const int before = Requests();
        ShopDataManager::InvalidateShopDataExpirationDate();
        Step();
        Corbeline::IAPManager::m_inProgress = true;
        if (hasCome) WaitForRequest(before + 1);
        ShopDataManager::UpdateShopManagerDataAfterPurchase("once");
        Corbeline::IAPManager::m_inProgress = false;
        Answer<ShopData>(R"({"offerShop": [{"items": [{"identifier": "new"}]}]})");
        EXPECT_TRUE(isBought());
        EXPECT_TRUE(StepUntil([&] { return Items() == "new " || !isBought(); }));
        EXPECT_EQ(Items(), "new ") << hasCome;
        ShopDataManager::Init(m_lobbyGame->m_lobby);
    }
}

TEST_F(ShopTest, TakesBackOffersThatHaveEnded) {
    Open(R"({"offerShop": [
        {"identifier": "a", "endTime": "2024-03-05T13:00:00Z", "items": [{"identifier": "single"}]},
        {"identifier": "b", "endTime": "2024-03-05T13:00:00Z", "items": [{"identifier": "one"}, {"identifier": "two"}]},
        {"identifier": "c", "items": [{"identifier": "forever"}]}]})");
    std::string removed;
    EventS::SubscribeToEvent(
        m_lobbyGame->m_lobby->m_stateEntity, ShopDataManager::EVENT_SOURCE,
        ShopDataManager::REMOVE_SHOP_ITEM_EVENT,
        {m_inventory, [&removed](EventC*, const Any& id) { removed += id.Get<std::string>(); }});
    NotificationManager::AddShopItemNotification(0, "single");
    NotificationManager::AddShopItemNotification(0, "forever");
    GameRules::SetTime("2024-03-05T13:00:02Z");
    Step(3);
    EXPECT_EQ(Items(), "one two forever ");
    EXPECT_EQ(removed, "a");
    EXPECT_EQ(NotificationManager::GetShopTabNotificationCount(0), 1) << "an offer that is gone isn't new";
}

TEST_F(ShopTest, FillsFreeChestsAgain) {
    Open(R"({"wagonShop": [{"items": [
        {"identifier": "soon", "uiCategory": "dailyWagon", "isClaimable": false, "resetTime": 1709643600000},
        {"identifier": "later", "uiCategory": "dailyWagon", "isClaimable": false, "resetTime": 1709643660000},
        {"identifier": "never", "uiCategory": "dailyWagon", "isClaimable": false}]}]})");
    const auto isFull = [](const char* id) {
        return ShopDataManager::CurrentShopData()->GetItemWithOfferPopupId(id)->isClaimable.value();
    };
    GameRules::SetTime("2024-03-05T13:00:10Z");
    Step();
    EXPECT_FALSE(isFull("soon")) << "the server has 10 seconds";
    GameRules::SetTime("2024-03-05T13:00:11Z");
    Step();
    EXPECT_TRUE(isFull("soon"));
    EXPECT_FALSE(isFull("later"));
    EXPECT_FALSE(isFull("never"));
    EXPECT_TRUE(NotificationManager::IsShopItemNew(1, "soon"));
    EXPECT_EQ(NotificationManager::GetAllShopNotifications(), 1);
}

TEST_F(ShopTest, SellsOnceWhatThePlayerHasEarned) {
    Open(R"({"offerShop": [{"displayOrder": 5, "items": [{"identifier": "old"}]}]})");
    const Ref<ShopData> earned = DataObject::FromJSON<ShopData>(
        R"({"offerShop": [{"displayOrder": 1, "items": [{"identifier": "earned"}]}]})");
    for (int times = 0; times < 2; ++times)
        ShopDataManager::AddOffers(earned->offerShop);
    EXPECT_EQ(Items(), "earned old ");
    EXPECT_TRUE(NotificationManager::IsShopItemNew(0, "earned"));
    const ShopData& shop = *ShopDataManager::CurrentShopData();
    EXPECT_TRUE(shop.offerPopups.Contains("earned"));
    const auto state = [&shop] {
        return ShopDataManager::GetShopItemAvailabilityState(*shop.GetItemWithOfferPopupId("earned"));
    };
    EXPECT_FALSE(state().isBought);
    ShopDataManager::UpdateShopManagerDataAfterPurchase("earned");
    EXPECT_TRUE(state().isBought);
}

TEST_F(ShopTest, PointsToTheFirstCosmeticWagonThatCanBePaid) {
    Open(R"({"cosmeticsShop": [{"items": [
        {"identifier": "cosmeticWagon", "currency": "eternite", "price": 50, "unlocksAtRank": 1}]}]})");
    EXPECT_FALSE(NotificationManager::IsShopItemNew(2, "cosmeticWagon"));
    m_player->resources->eternite = 50;
    m_inventory->ResourcesSync();
    EXPECT_TRUE(NotificationManager::IsShopItemNew(2, "cosmeticWagon"));
}

TEST_F(ShopTest, KnowsWhatThePlayerCanBuy) {
    Open(R"({"purchases": {"last": {"purchasesLeft": 1}, "none": {"purchasesLeft": 0}}})");
    const struct {
        const char *item, *state;
    } cases[] = {
        {R"("currency": "coins", "price": 100)", "room affordable available"},
        {R"("currency": "coins", "price": 101)", "room available"},
        {R"("currency": "iap", "price": 999)", "room affordable available"},
        {R"("unlocksAtRank": 4)", "room affordable"},
        {R"("isClaimable": false)", "room affordable"},
        {R"("isClaimable": true)", "room affordable available"},
        {R"("oneTimePurchase": true, "identifier": "last")", "room affordable available"},
        {R"("oneTimePurchase": true, "identifier": "none")", "room affordable available bought"},
        {R"("identifier": "last")", "room affordable available"},
        {R"("identifier": "none")", "room affordable available bought"},
        {R"("uiCategory": "directShard", "currentSequenceIndex": 2, "sequenceLength": 2)",
         "room affordable bought"},
        {R"("uiCategory": "starterPack", "currentSequenceIndex": 2, "sequenceLength": 2)",
         "room affordable available bought"},
        {R"("uiCategory": "starterPack", "currentSequenceIndex": 1, "sequenceLength": 2)",
         "room affordable available"},
        {R"("content": [{"category": "resource", "name": "autoRolls", "amount": 5}])",
         "room affordable available"},
        {R"("content": [{"category": "resource", "name": "autoRolls", "amount": 5}], "extraAmount": 1)",
         "affordable available"},
        {R"("content": [{"category": "raidRations", "amount": 3}])", "room affordable available"},
        {R"("content": [{"category": "raidRations", "amount": 4}])", "affordable available"},
        {R"("content": [{"category": "resource", "name": "energyRations", "amount": 5}])",
         "room affordable available"},
        {R"("content": [{"category": "resource", "name": "energyRations", "amount": 6}])",
         "affordable available"},
        {R"("content": [{"category": "portrait", "name": "knight"}])", "affordable available"},
        {R"("content": [{"category": "portrait", "name": "witch"}])", "room affordable available"},
        {R"("content": [{"category": "banner", "name": "linen"}])", "affordable available"},
        {R"("content": [{"category": "portrait", "name": "knight"}, {"category": "resource", "name": "coins"}])",
         "room affordable available"},
    };
    for (const auto& [json, expected] : cases) {
        const Ref<ShopData> shop =
            DataObject::FromJSON<ShopData>(std::string(R"({"offerShop": [{"items": [{)") + json + "}]}]}");
        const auto [hasRoom, canAfford, isAvailable, isBought] =
            ShopDataManager::GetShopItemAvailabilityState(shop->offerShop.front()->items.front());
        std::string state;
        for (const auto& [is, word] : {std::pair(hasRoom, "room"), std::pair(canAfford, "affordable"),
                                       std::pair(isAvailable, "available"), std::pair(isBought, "bought")}) {
            if (is) state += (state.empty() ? "" : " ") + std::string(word);
        }
        EXPECT_EQ(state, expected) << json;
    }
}

/// 1400 * 1.4 is a little less than 1960 here.
TEST_F(ShopTest, TellsHowMuchGoldIsFreeInRoundNumbers) {
    const ScopedValue byRank(GameConfig::goldMultiplier, std::vector{1.0, 1.4});
    ShopOffer offer{.rank = 1};
    offer.item.extraAmount = 200;
    offer.item.useRewardGoldMultiplier = true;
    offer.content.emplace_back(New<GenericItemData>("resource", "coins", 0, 1400));
    EXPECT_EQ(offer.AmountOf(0), 2240);
    EXPECT_EQ(offer.AmountOf(0, false), 1960);
    EXPECT_EQ(offer.ExtraOf(0), 280);
}

}  // namespace
}  // namespace Brindlemark
