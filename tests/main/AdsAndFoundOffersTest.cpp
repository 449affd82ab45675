#include "backend/core/SampleGame.h"
#include "base/Document.h"
#include "base/Guard.h"
#include "common/GameManager.h"
#include "data/Ads.h"
#include "data/Season.h"
#include "framework/TouchAreaS.h"
#include "main/ShopScreens.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/gacha/GachaState.h"
#include "meta/offers/RollOfferState.h"
#include "net/IAPManager.h"
#include "net/TestStore.h"

namespace Brindlemark {
namespace {

class AdsAndFoundOffers : public ShopScreens {
  protected:
    void LookAtGoods() {
        m_player.WaitForState<GachaState>();
        m_player.Wait(0.5);
        for (const std::string& text : m_player.Texts())
            EXPECT_FALSE(text.starts_with("Next reward in")) << "first the player sees this one";
        OpenChests();
    }
    /// The next search finds that one of the sample's offers, which costs money if the store has a product.
    void SendOffer(size_t index, const std::string& productId = "") {
        ChangeAccount([&](Backend::Account& account) {
            const Ref<Backend::SampleGame> game =
                Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
            account.foundOffer = game->rollOffers.at(index);
            if (!productId.empty()) {
                PurchasableItem& item = account.foundOffer->items.front();
                item.currency = "iap";
                item.iapId = productId;
                item.shopItemType = "dynamicOffer";
            }
            account.player->resources->gems = 500;
            account.player->resources->coins = 500;
        });
    }
    void Search() {
        m_player.WaitUntil(&ShopDataManager::IsShopDataAvailable, "the shop");
        m_player.Wait(1);
        m_player.Flick("SCROLL CANVAS", {0, -0.5f});
    }
};

INSTANTIATE_TEST_SUITE_P(Screens, AdsAndFoundOffers, kAllScreens);

TEST_P(AdsAndFoundOffers, BringWhatThePedlarShows) {
    m_player.WaitForState<MenuState>();
    m_player.Wait(1);
    const int count = static_cast<int>(Self().adSequence->rewards.size());
    for (int i = 0; i < count; ++i) {
        SCOPED_TRACE(i);
        const Data::AdRewardDataObject reward = *Self().adSequence->rewards[static_cast<size_t>(i)];
        const int before = Self().resources->coins;
        m_player.Tap("Ad cart");
        m_player.WaitForState<AdSequenceState>();
        m_player.Wait(0.5);
        if (i == 1) TakePicture("ads_in_a_row");
        const UIComponent* ad = m_player.WaitFor("Ad " + std::to_string(i + 1));
        const Vector2 top = PixelOf(ad) + Vector2(0, ad->GetActualHeight() / 2), near(0, 20);
        TouchAreaS::AwaitPause(true);  // as after chests
        m_player.TapAt(top + near);
        EXPECT_FALSE(TouchAreaS::IsTouchable(ad->m_TAC, top - near)) << "who taps on there begins none";
        m_player.Tap("Ad " + std::to_string(i + 1));
        WatchAd();
        LookAtGoods();
        WaitForAnswers();
        EXPECT_EQ(Self().adSequence->index, i + 1);
        if (reward.name == "coins") {
            EXPECT_EQ(Self().resources->coins, before + reward.amount);
        }
        m_player.Wait(1);
        if (i > 0) break;
        // The next one takes a while.
        m_player.Tap("Ad cart");
        m_player.Wait(0.5);
        m_player.Tap("Ad 2");
        m_player.Wait(1);
        EXPECT_FALSE(Corbeline::AdManager::IsShowing());
        TakePicture("ads_wait");  // a message lies over the texts
        m_player.Press(Engine::Key::Escape);
        m_player.Wait(0.5);
        ChangeAccount([](Backend::Account& account) {
            account.player->adSequence->lastActivity = DateTime::UtcNow() - TimeSpan::FromSeconds(3600);
        });
        m_player.WaitForState<MenuState>();
        m_player.Wait(1);
    }
}

TEST_P(AdsAndFoundOffers, AreBoughtOrLeft) {
    constexpr size_t kArmoury = 2, kVeterans = 3;
    constexpr int kPrice = 90, kSometimesInChest = 5;
    SendOffer(kArmoury);
    Search();
    m_player.WaitForState<RollOfferState>();
    m_player.Wait(1.5);
    TakePictureNow("offer_found_0");
    m_player.Wait(1);
    TakePicture("offer_found_1");
    m_player.Tap("Royal shipment");
    m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
    m_player.Wait(1);
    TakePicture("offer_found_2_open");
    const Vector2 price = PixelOf(m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE));
    m_player.Tap(RollOfferState::ACTION_CONFIRM_PURCHASE);
    LookAtGoods();
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    WaitForAnswers();
    const int gems = Self().resources->gems;
    EXPECT_TRUE(gems == 500 - kPrice || gems == 500 - kPrice + kSometimesInChest) << gems;

    SendOffer(kVeterans);
    Search();
    m_player.WaitForState<RollOfferState>();
    m_player.Press(Engine::Key::Escape);
    m_player.Tap("Royal shipment");
    m_player.Wait(1.4);
    m_player.TapAt(price);  // there is nothing yet
    m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
    m_player.Wait(0.7);
    m_player.TapAt(price);
    m_player.Press(Engine::Key::Escape);
    EXPECT_FALSE(m_player.Sees(RollOfferState::ACTION_NO_THANKS_PRESSED)) << "first they look at it";
    m_player.WaitFor(RollOfferState::ACTION_NO_THANKS_PRESSED);
    m_player.Wait(1);
    TakePicture("offer_found_3_targeted");
    m_player.Tap(RollOfferState::ACTION_NO_THANKS_PRESSED);
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    EXPECT_EQ(Self().resources->coins, 500);
    EXPECT_EQ(Self().resources->gems, 500) << "however calmly somebody taps on";
    BeginBattle();
}

TEST_P(AdsAndFoundOffers, CostNoAutoRoll) {
    SendOffer(3);
    ChangeAccount([](Backend::Account& account) {  // the next search finds another one
        account.searches = 9;
        account.hasFought = true;
    });
    WaitForHome();
    Self().topSeason = New<Data::SeasonRecord>();
    Self().topSeason->mmr = 1000;  // no new reward ends the rolling
    const int before = Self().resources->autoRolls;
    GameManager::EnableAutoplay();
    Search();
    const Ref<State> first = m_player.WaitForState<RollOfferState>();
    m_player.Tap("Royal shipment");
    m_player.Tap(RollOfferState::ACTION_NO_THANKS_PRESSED);
    m_player.WaitUntil([&] { return first->IsRetired(); }, "the next roll");
    m_player.WaitForState<RollOfferState>();
    GameManager::DisableAutoplay();
    EXPECT_EQ(Lobby()->m_inventory->m_autoRolls->GetCurrentValue(), before);
    WaitForAnswers();
    EXPECT_EQ(Stored()->resources->autoRolls, before);
}

class AdsOnAnyScreen : public AdsAndFoundOffers {};
INSTANTIATE_TEST_SUITE_P(WideScreen, AdsOnAnyScreen, kWide);

TEST_P(AdsOnAnyScreen, PayForAFoundOffer) {
    constexpr size_t kPicture = 1;
    for (const bool isWatched : {false, true}) {
        SCOPED_TRACE(isWatched);
        SendOffer(kPicture);
        Search();
        m_player.Tap("Royal shipment");
        m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
        TakePicture("offer_found_4_for_ad");
        m_player.Tap(RollOfferState::ACTION_CONFIRM_PURCHASE);
        if (isWatched) {
            WatchAd();
            LookAtGoods();
        } else {
            m_player.Tap("Close");
        }
        m_player.WaitForState<MenuState>();
        m_player.Wait(3);
        WaitForAnswers();
        EXPECT_EQ(Self().resources->gems >= 515, isWatched);
        EXPECT_EQ(Self().resources->coins > 500, isWatched);
        EXPECT_EQ(AccountOf(Self()), AccountInBackend());
        EXPECT_FALSE(Backend::ReadAccount()->foundOffer);
    }
}

TEST_P(AdsOnAnyScreen, DoubleTheGoldOfAVictory) {
    WaitForHome();
    const int before = Self().resources->coins;
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    DefeatOpponent();
    const int gold = WaitForResult(battle)->battleGoldGain;
    ASSERT_GT(gold, 0);
    m_player.Tap("2x");
    WatchAd();
    m_player.WaitFor("+" + std::to_string(2 * gold));
    TakePictureNow("ads_double_gold");
    EXPECT_FALSE(m_player.Sees("2x"));
    ComeHome();
    EXPECT_EQ(Self().resources->coins, before + 2 * gold);
    EXPECT_EQ(AccountOf(Self()), AccountInBackend());
}

TEST_P(AdsOnAnyScreen, LetThoseGoWhoPlayOnAnotherDevice) {
    constexpr size_t kGift = 0;  // can't be declined
    constexpr const char* kTake = RollOfferState::ACTION_CONFIRM_PURCHASE;
    SendOffer(kGift);
    Search();
    m_player.Tap("Royal shipment");
    m_player.WaitFor(kTake);
    std::string session = Settings::sessionId;
    for (int i = 0; i < 2; ++i) {  // the first login leaves this one's session as it is
        const std::string shown = session;
        auto* login = New<Corbeline::LoginData>();
        login->playerId = Settings::playerId;
        login->sessionId = shown;
        const auto isIn = [&](HttpC* c) { session = Corbeline::AnswerOf<Data::PlayerData>(c)->sessionId; };
        login->SendToServer({.ok = {&TheGame(), isIn}});
        m_player.WaitUntil([&] { return session != shown; }, "the other device");
    }
    m_player.Tap(kTake);
    m_player.WaitFor("Session error");
    m_player.Tap("OK");
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    Search();
    m_player.Tap("Royal shipment");
    m_player.Tap(kTake);
    LookAtGoods();
    m_player.WaitForState<MenuState>();
}

class DearFoundOffer : public AdsAndFoundOffers {};
INSTANTIATE_TEST_SUITE_P(WideScreen, DearFoundOffer, kBothLobbies);

TEST_P(DearFoundOffer, WaitsWhileThePlayerFetchesGems) {
    constexpr size_t kArmoury = 2;
    SendOffer(kArmoury);
    SetMoney(10, 0);
    GoToCamp();
    Search();
    m_player.WaitForState<RollOfferState>();
    m_player.Wait(2);
    m_player.Tap("Royal shipment");
    m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
    m_player.Wait(1);
    m_player.Tap(RollOfferState::ACTION_CONFIRM_PURCHASE);
    m_player.Tap("ACTION_GO_TO_SHOP");
    m_player.WaitForState<ShopSubMenuState>();
    m_player.Wait(1);
    if (GetParam().isSecondLobby) {
        m_player.Press(Engine::Key::Escape);  // whose shop leads back
        m_player.WaitForState<MenuBattleState>();
    }
    GoToCamp();
    Search();
    m_player.WaitForState<RollOfferState>();
}

class FoundOfferForMoney : public AdsAndFoundOffers {};
INSTANTIATE_TEST_SUITE_P(WideScreen, FoundOfferForMoney, kWide);

TEST_P(FoundOfferForMoney, WaitsUntilItIsPaid) {
    constexpr size_t kArmoury = 2;
    constexpr int kGems = 321;
    constexpr const char* kBuy = RollOfferState::ACTION_CONFIRM_PURCHASE;
    Corbeline::TestStore store;
    const ScopedValue<Engine::Store*> replaced(Engine::Sdk::store, &store);
    SendOffer(kArmoury, store.m_product.id);
    const Ref<Corbeline::ServerProduct> product = New<Corbeline::ServerProduct>();
    product->iapId = store.m_product.id;
    Corbeline::IAPManager::Initialize({product});
    const auto open = [&] {
        Search();
        m_player.Tap("Royal shipment");
        m_player.WaitFor(kBuy);
        EXPECT_EQ(m_player.TextOf(kBuy), store.m_product.priceText);
    };
    open();
    store.m_failure = Engine::PurchaseFailure::UserCancelled;
    m_player.Tap(kBuy);
    m_player.Tap("OK");
    store.m_failure.reset();
    store.m_isDeferred = true;
    m_player.Tap(kBuy);
    m_player.Tap("OK");
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);

    // The game's own server has nobody to ask whether it was paid.
    const Document goods = {{"category", "resource"}, {"name", "gems"}, {"amount", kGems}};
    const Document chest = {{"addedResources", Document::Array{goods}}};
    const Document answer = {{"claimData", {{"claimedGachas", Document::Array{chest}}}}};
    std::string& address = Corbeline::Config::m_config->SERVER_BASE;
    TroubledServer server(address,
                          {.body = std::string(AsText(WriteBson(answer))),
                           .headers = {{"play_status", "OK"}, {"play_hash", ""}}},
                          "/v4/shop/purchaseIap");
    const ScopedValue troubled(address, server.Address());
    store.m_isDeferred = false;
    open();
    m_player.Tap(kBuy);
    m_player.WaitForState<GachaState>();
    m_player.WaitFor("+" + std::to_string(kGems));
    OpenChests();
    m_player.WaitForState<MenuState>();
    EXPECT_EQ(store.m_unconfirmed.size(), 1u) << "only the one that waits for approval";
    Corbeline::IAPManager::Shutdown();
}

}  // namespace
}  // namespace Brindlemark
