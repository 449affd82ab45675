#include "backend/core/SampleGame.h"
#include "common/GameManager.h"
#include "data/Ads.h"
#include "data/Season.h"
#include "main/ShopScreens.h"
#include "meta/ads/AdManager.h"
#include "meta/ads/AdSequenceState.h"
#include "meta/gacha/GachaState.h"
#include "meta/offers/RollOfferState.h"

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
    /// The next search finds that one of the sample's offers.
    void SendOffer(size_t index) {
        ChangeAccount([index](Backend::Account& account) {
            const Ref<Backend::SampleGame> game =
                Backend::SampleGame::Load(Engine::Files::ShippedFolder() + "/game");
            account.foundOffer = game->rollOffers.at(index);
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
    m_player.WaitFor(RollOfferState::ACTION_CONFIRM_PURCHASE);
    m_player.Press(Engine::Key::Escape);
    EXPECT_FALSE(m_player.Sees(RollOfferState::ACTION_NO_THANKS_PRESSED)) << "first they look at it";
    m_player.WaitFor(RollOfferState::ACTION_NO_THANKS_PRESSED);
    m_player.Wait(1);
    TakePicture("offer_found_3_targeted");
    m_player.Tap(RollOfferState::ACTION_NO_THANKS_PRESSED);
    m_player.WaitForState<MenuState>();
    m_player.Wait(3);
    EXPECT_EQ(Self().resources->coins, 500);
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

}  // namespace
}  // namespace Brindlemark
